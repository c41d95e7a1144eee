// What the files of a map hold, read into plain values: no nodes, any thread.
//
//     map/B/B.map   the base file: the ground and objects; maps that are copies of one another share it
//     map/K/K.map   the map's own file: more objects
//     map/B/B.md    what each cell sounds like under the feet
#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "map/map_point.h"

namespace engine {
class PropertyList;
}

// Where the picture of something that hides creatures lies, in pixels.
struct stuMaskRect {
    int x = 0, y = 0, width = 0, height = 0;
};

// What is wrong with a file is logged. A flawed one names cells outside the map or counts more than it holds;
// it is read as far as it makes sense.
enum class FileHealth { good, flawed, useless };

// The ground of a map.
class ZMPAreaZone {
public:
    enum CellFlag : uint8_t { block = 1, alpha = 2, blockFlying = 4 };
    static constexpr int regionCount = 9;

    FileHealth read(const engine::PropertyList& baseFile, const std::string& nameForLog);
    FileHealth readSounds(std::string_view soundFile, const std::string& nameForLog);

    int cellCount() const { return static_cast<int>(cells.size()); }
    int numberOf(const ZVMapPoint& cell) const { return cell.x + cell.y * columns; }
    bool contains(const ZVMapPoint& cell) const {
        return cell.x >= 0 && cell.y >= 0 && cell.x < columns && cell.y < rows;
    }
    bool has(const ZVMapPoint& cell, CellFlag flag) const {
        return contains(cell) && (cells[numberOf(cell)] & flag);
    }
    bool isBlock(const ZVMapPoint& cell) const { return !contains(cell) || has(cell, block); }
    int soundOf(const ZVMapPoint& cell) const;  // that of the first cell where it has none

    // The ground in 3 x 3 regions, counted from the lower left, row by row, and the cells without a wall.
    ZVMapRect regionRect(int region) const;
    int freeCellsIn(int region) const { return m_freeCells[region]; }
    ZVMapPoint freeCell(int region, int index) const;

    int hideMonster = 0;
    int tileWidth = 60, tileHeight = 40;
    int columns = 0, rows = 0;
    std::string version;         // of the editor that wrote it
    std::vector<uint8_t> cells;  // their flags, row by row from the bottom
    std::vector<stuMaskRect> masks;

private:
    int markCells(const engine::PropertyList& list, CellFlag flag);  // answers how many lie outside
    void readMasks(const engine::PropertyList& list);
    void countFreeCells();

    std::vector<uint16_t> m_sounds;  // by cell number; may end early
    std::array<int, regionCount> m_freeCells{};
};

// One object of a map.
struct ZMPAreaInfo {
    enum AreaType { transfer = 2, zoneEffect = 9, siege = 17, freeRun = 18 };

    std::string customValue(const std::string& key) const;  // empty when there is none

    std::string name;    // of a unit: its creature type; of a trigger: its animation
    std::string TPname;  // of a trigger: its label; of the others: their animation
    bool hidden = false;
    int type = 0;
    ZVMapRect rect;
    std::map<std::string, std::string> custom;

    // Of pictures.
    engine::Vec2 offset;
    float scale = 1;
    bool flipX = false, flipY = false;
    float rotation = 0;  // radians
};

struct MapObjects {
    // Adds those of a file.
    FileHealth read(const engine::PropertyList& file, const std::string& nameForLog);
    // Those of a type that take effect: hidden ones don't, except for running freely.
    std::vector<const ZMPAreaInfo*> areasOf(ZMPAreaInfo::AreaType type) const;

    std::vector<ZMPAreaInfo> areas, triggers, units, waypoints, topEnvironment, underEnvironment, masks;
};

// The full path of a file of the maps: its downloaded copy, else the one that the search paths find; or
// empty.
std::string findMapFile(const std::string& name);

// Everything about one map.
struct MapData {
    enum class File { base, own, sounds };

    // Reads the files of a map. When one is missing or useless the answer is empty, and `lacking` names it.
    static std::optional<MapData> load(const std::string& key, const std::string& baseName, File& lacking,
                                       bool needsSounds = false);
    static std::string pathOf(File file, const std::string& key, const std::string& baseName);
    static bool isUsable(File file, const std::string& fullPath);

    std::shared_ptr<const ZMPAreaZone> zone;
    MapObjects objects;
    std::vector<File> flawed;
};

// The grounds that have been read, by base name. They never change, so any thread may use them.
class MapXMLArea {
public:
    static MapXMLArea& getInstance();

    std::shared_ptr<const ZMPAreaZone> getZMPZone(
        const std::string& baseName) const;  // null until it is read
    void add(const std::string& baseName, std::shared_ptr<const ZMPAreaZone> zone);

private:
    mutable std::mutex m_mutex;
    std::map<std::string, std::shared_ptr<const ZMPAreaZone>> m_zones;
};
