// What the files of a map hold, read into plain values: no nodes, any thread.
//
// A map's row in the table MapInfo names its key K (mapid) and its base B (mapcopy), often the same:
//     map/B/B.map   the base file: the ground and objects; maps that are copies of one another share it
//     map/K/K.map   the map's own file: more objects; read only when K isn't B
//     map/B/B.md    what each cell sounds like under the feet; may be missing
// Beside the base file lie the ground's picture in squares of 1023 pixels, "COLUMN_ROW.jpg", and its small
// copies "mini.jpg" and "minix2.jpg". Cells, squares and pixels count from the lower left, from 0.
//
// A ".map" is a property list. The ground:
//     MapSize          "{COLUMNS,ROWS}"
//     MapTitleSize     "{WIDTH,HEIGHT}" of a cell, in pixels
//     sme_Block        walls. This and the next three hold one text, "date": here cells, "{X,Y}|{X,Y}"
//     sme_Flying       cells that stop what flies; nothing asks for them
//     sme_Alpha        cells in which creatures are translucent, unless MapMakeVersion is "1.0.1"
//     sme_Mask         "{X,Y,WIDTH,HEIGHT}|..." in pixels: pictures "data/X_Y.png" that lie over creatures
//     HideMonster      above 0: the mini map never takes a monster's marker back
// The lists of objects. Each holds its count in "datesize", and "frame-0", "frame-1", ... in "frames":
//     sme_tag_area     areas of a "type": 2 and 3 are safe; see also ZMPAreaInfo::AreaType
//     sme_tag_trigger  ways to the map that the custom value "MapName" names
//     sme_tag_unit     where NPCs stand
//     sme_tag_underenv animations on the ground
//     sme_tag_mask     translucent pictures, drawn in order with the creatures
//     sme_tag_waypoing and sme_tag_topenv are read and not used
// An object has "rect" ("{X1,Y1,X2,Y2}" in cells), "name", "TPname", "HideTP" (see ZMPAreaInfo), and as many
// "Custom-0", "Custom-1", ... with a "name" and a "value" as "CustomSize" says. Pictures also have "offsetx",
// "offsety", "scaleNum", "flipx", "flipy" and "rotateAngel".
//
// A ".md" is a text: six values that aren't read, each ended by "|", then for each cell, row by row, a Type
// of the table WalkSound. 0 stands for that of the first cell.
//
// A map of 3 x 2 cells with two walls and a safe area, and its sounds:
//     <plist version="1.0"><dict>
//       <key>MapSize</key><string>{3,2}</string>
//       <key>MapTitleSize</key><string>{60,40}</string>
//       <key>sme_Block</key><dict><key>date</key><string>{2,0}|{2,1}</string></dict>
//       <key>sme_tag_area</key><dict>
//         <key>datesize</key><string>1</string>
//         <key>frames</key><dict><key>frame-0</key><dict>
//           <key>type</key><string>2</string>
//           <key>rect</key><string>{0,0,1,1}</string>
//         </dict></dict>
//       </dict>
//     </dict></plist>
//
//     1001|3|2|60|40|0|1,1,2,1,1,2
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

    // Null until the ground is read.
    std::shared_ptr<const ZMPAreaZone> getZMPZone(const std::string& baseName) const;
    void add(const std::string& baseName, std::shared_ptr<const ZMPAreaZone> zone);
    void clear();  // other files count from now on

private:
    mutable std::mutex m_mutex;
    std::map<std::string, std::shared_ptr<const ZMPAreaZone>> m_zones;
};
