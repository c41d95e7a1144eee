/*
 * Reads a map's files into a zone of cells and lists of objects, and holds sizes and places within
 * limits. MapData::load leads through it: the base file comes first, then the map's own one, and
 * the sounds last, as they are counted against the cells. A flawed file is noted and used; a
 * useless one ends the load, except for sounds that aren't needed. Finished zones are shared
 * through MapXMLArea, so later loads of the same base take the ground from there and read only
 * objects.
 */
#include "map/map_file.h"

#include <charconv>
#include <limits>

#include "engine/files.h"
#include "engine/log.h"
#include "engine/property_list.h"

using engine::PropertyList;

namespace {

// Larger numbers can't be meant, and would overflow when they are turned into pixels or keys.
constexpr int largestTile = 1024, longestSide = 32767, mostCells = 4096 * 4096;
constexpr int farthestCell = 500000, farthestPixel = largestTile * longestSide;

// The first N numbers of a text such as "{3,4}"; those that are missing are 0.
template <size_t N>
std::array<int, N> numbersIn(std::string_view text, int limit) {
    // "{3, 4}" gives 3 and leaves ", 4}"; the comma lets the loop go on to 4. Anything else after
    // a number ends the reading, so "{3;4}" gives 3 and 0.
    std::array<int, N> numbers{};
    for (size_t i = 0; i < N && text.starts_with(i == 0 ? '{' : ','); ++i) {
        text.remove_prefix(std::min(text.find_first_not_of(' ', 1), text.size()));
        const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), numbers[i]);
        // from_chars leaves the number as it was when it overflows, which would pass for a 0.
        if (error == std::errc::result_out_of_range) numbers[i] = limit;
        numbers[i] = std::clamp(numbers[i], -limit, limit);
        text.remove_prefix(end - text.data());
    }
    return numbers;
}

// Cuts the text before the next separator off and answers it.
std::string_view takePiece(std::string_view& text, char separator) {
    // Without a separator the whole text is the piece and nothing is left. A text that isn't empty
    // gets shorter with each call, so loops that run until it is empty end.
    const std::string_view piece = text.substr(0, text.find(separator));
    text.remove_prefix(std::min(piece.size() + 1, text.size()));
    return piece;
}

// The entries PREFIX0, PREFIX1, ... below a count, in this order. The count may lie, so it drives no loop.
std::map<int, const PropertyList*> numberedEntries(const PropertyList& holder, std::string_view prefix,
                                                   int count) {
    // Sorted by number, frame-10 follows frame-9, which the order of the keys as texts wouldn't
    // give. The pointers lead into the holder and last no longer than it does.
    std::map<int, const PropertyList*> entries;
    for (const auto& [key, entry] : holder.getDictionary()) {
        if (!key.starts_with(prefix) || entry.getKind() != PropertyList::Kind::dictionary) continue;
        // Stays -1 when no number follows the prefix, and the entry is passed over.
        int number = -1;
        std::from_chars(key.data() + prefix.size(), key.data() + key.size(), number);
        if (number >= 0 && number < count) entries.emplace(number, &entry);
    }
    return entries;
}

ZMPAreaInfo readObject(const PropertyList& frame, bool isPicture) {
    ZMPAreaInfo object;
    object.type = frame["type"].getInt();
    object.hidden = frame["HideTP"].getInt() > 0;
    object.TPname = frame["TPname"].getText();
    object.name = frame["name"].getText();
    const auto [x1, y1, x2, y2] = numbersIn<4>(frame["rect"].getText(), farthestCell);
    // The corners may come in any order: {5,9,2,3} becomes {2,3,5,9}, so x1 <= x2 and y1 <= y2
    // hold from here on.
    object.rect = {std::min(x1, x2), std::min(y1, y2), std::max(x1, x2), std::max(y1, y2)};
    if (isPicture) {
        object.offset = {frame["offsetx"].getFloat(), frame["offsety"].getFloat()};
        if (frame.has("scaleNum")) object.scale = frame["scaleNum"].getFloat();
        object.flipX = frame["flipx"].getInt() > 0;
        object.flipY = frame["flipy"].getInt() > 0;
        object.rotation = frame["rotateAngel"].getFloat();
    }
    for (const auto& [number, entry] : numberedEntries(frame, "Custom-", frame["CustomSize"].getInt())) {
        if (entry->has("name") && entry->has("value"))
            object.custom[(*entry)["name"].getText()] = (*entry)["value"].getText();
    }
    return object;
}

}  // namespace

// The ground.

FileHealth ZMPAreaZone::read(const PropertyList& file, const std::string& nameForLog) {
    const auto [width, height] = numbersIn<2>(file["MapTitleSize"].getText(), farthestCell);
    const auto [across, up] = numbersIn<2>(file["MapSize"].getText(), farthestCell);
    // The sides are checked before they are multiplied: 32767 * 32767 still fits an int, while
    // 500000 * 500000 wouldn't.
    if (std::min({width, height, across, up}) < 1 || std::max(width, height) > largestTile ||
        std::max(across, up) > longestSide || across * up > mostCells) {
        engine::log("%s is no map: %d x %d cells of %d x %d", nameForLog.c_str(), across, up, width, height);
        return FileHealth::useless;
    }
    tileWidth = width;
    tileHeight = height;
    columns = across;
    rows = up;
    hideMonster = file["HideMonster"].getInt();
    version = file["MapMakeVersion"].getText();
    cells.assign(columns * rows, 0);
    // Needs the columns and the cleared cells from above. Flags are added to a cell, so it can be
    // in several lists; countFreeCells has to wait for the blocked ones.
    const int outside = markCells(file["sme_Block"], block) + markCells(file["sme_Alpha"], alpha) +
                        markCells(file["sme_Flying"], blockFlying);
    readMasks(file["sme_Mask"]);
    countFreeCells();
    if (outside == 0) return FileHealth::good;
    engine::log("%s names %d cells outside the map", nameForLog.c_str(), outside);
    return FileHealth::flawed;
}

// Entries count by their cell numbers, so one beyond the end of a row lands in the next.
int ZMPAreaZone::markCells(const PropertyList& list, CellFlag flag) {
    int outside = 0;
    for (std::string_view rest = list["date"].getText(); !rest.empty();) {
        const std::string_view entry = takePiece(rest, '|');
        if (entry.empty()) continue;
        const auto [x, y] = numbersIn<2>(entry, farthestCell);
        if (!contains({x, y})) ++outside;
        // In a map of 10 columns and 5 rows, {12,3} counts as outside but marks number 42, which
        // is {2,4}. 64 bits, because a y of 500000 times the columns can exceed an int.
        const int64_t number = x + int64_t(y) * columns;
        if (number >= 0 && number < cellCount()) cells[number] |= flag;
    }
    return outside;
}

void ZMPAreaZone::readMasks(const PropertyList& list) {
    // One mask is kept for each corner, the last one named, and the list comes out sorted by x,
    // then y.
    std::map<std::pair<int, int>, stuMaskRect> byCorner;
    for (std::string_view rest = list["date"].getText(); !rest.empty();) {
        const std::string_view entry = takePiece(rest, '|');
        if (entry.empty()) continue;
        const auto [x, y, width, height] = numbersIn<4>(entry, farthestPixel);
        byCorner[{x, y}] = {x, y, width, height};
    }
    masks.clear();
    for (const auto& [corner, mask] : byCorner) masks.push_back(mask);
}

// Call it after read, which sets the number of cells. Sounds beyond that number are ignored; when
// there are fewer, those found are kept and the file counts as flawed.
FileHealth ZMPAreaZone::readSounds(std::string_view text, const std::string& nameForLog) {
    constexpr int fieldsBeforeSounds = 6;
    for (int field = 0; field < fieldsBeforeSounds; ++field) takePiece(text, '|');
    m_sounds.clear();
    m_sounds.reserve(cells.size());
    for (std::string_view rest = takePiece(text, '|'); !rest.empty() && m_sounds.size() < cells.size();) {
        std::string_view piece = takePiece(rest, ',');
        piece.remove_prefix(std::min(piece.find_first_not_of(" \r\n"), piece.size()));
        // Stays 0 for a piece without a number, so that the later ones keep their cells.
        uint16_t kind = 0;
        std::from_chars(piece.data(), piece.data() + piece.size(), kind);
        m_sounds.push_back(kind);
    }
    if (m_sounds.size() == cells.size()) return FileHealth::good;
    engine::log("%s has sounds for %zu of %zu cells", nameForLog.c_str(), m_sounds.size(), cells.size());
    return FileHealth::flawed;
}

int ZMPAreaZone::soundOf(const ZVMapPoint& cell) const {
    if (m_sounds.empty()) return 0;
    const size_t number = contains(cell) ? numberOf(cell) : 0;
    // A cell outside the map, or one with sound 0, takes that of the first cell: with sounds 7, 0,
    // 3, cell 1 answers 7 and cell 2 answers 3.
    return number < m_sounds.size() && m_sounds[number] != 0 ? m_sounds[number] : m_sounds.front();
}

// Regions lie three to a row from the cell 0,0 on. 10 columns give a width of 4: 0 to 3, 4 to 7
// and 8 to 9. With 2 columns the third region is empty, its right edge left of its left one, and
// loops over it don't run.
ZVMapRect ZMPAreaZone::regionRect(int region) const {
    const int width = columns / 3 + 1, height = rows / 3 + 1;
    const int left = region % 3 * width, bottom = region / 3 * height;
    return {left, bottom, std::min(left + width, columns) - 1, std::min(bottom + height, rows) - 1};
}

void ZMPAreaZone::countFreeCells() {
    m_freeCells = {};
    for (int region = 0; region < regionCount; ++region) {
        const ZVMapRect rect = regionRect(region);
        for (int y = rect.y1; y <= rect.y2; ++y) {
            for (int x = rect.x1; x <= rect.x2; ++x) m_freeCells[region] += !has({x, y}, block);
        }
    }
}

// Walks the region in the order and with the test of countFreeCells, so an index from 0 to below
// that count finds a cell; others get {-1, -1}. Only free cells use up the index.
ZVMapPoint ZMPAreaZone::freeCell(int region, int index) const {
    const ZVMapRect rect = regionRect(region);
    for (int y = rect.y1; y <= rect.y2; ++y) {
        for (int x = rect.x1; x <= rect.x2; ++x) {
            if (!has({x, y}, block) && index-- == 0) return {x, y};
        }
    }
    return {-1, -1};
}

// Objects.

std::string ZMPAreaInfo::customValue(const std::string& key) const {
    auto found = custom.find(key);
    return found == custom.end() ? "" : found->second;
}

// Adds to the lists without clearing them, so a second file's objects follow those of the first.
FileHealth MapObjects::read(const PropertyList& file, const std::string& nameForLog) {
    if (file.getKind() != PropertyList::Kind::dictionary) return FileHealth::useless;
    const std::pair<const char*, std::vector<ZMPAreaInfo>*> lists[] = {
        {"sme_tag_area", &areas},
        {"sme_tag_trigger", &triggers},
        {"sme_tag_unit", &units},
        {"sme_tag_waypoing", &waypoints},
        {"sme_tag_topenv", &topEnvironment},
        {"sme_tag_underenv", &underEnvironment},
        {"sme_tag_mask", &masks}};
    FileHealth health = FileHealth::good;
    for (const auto& [key, list] : lists) {
        const int count = file[key]["datesize"].getInt();
        const auto frames = numberedEntries(file[key]["frames"], "frame-", count);
        // A count of 3 with only frame-0 and frame-2 gives two objects and a flawed file.
        if (static_cast<int>(frames.size()) != count) {
            engine::log("%s counts %d of %s and holds %zu", nameForLog.c_str(), count, key, frames.size());
            health = FileHealth::flawed;
        }
        if (list == &topEnvironment && count > 0) list->emplace_back();
        const bool arePictures = list == &underEnvironment || list == &masks;
        for (const auto& [number, frame] : frames) list->push_back(readObject(*frame, arePictures));
    }
    return health;
}

// Hidden areas are left out unless freeRun is asked for. The answers point into areas and are good
// only until that list changes.
std::vector<const ZMPAreaInfo*> MapObjects::areasOf(ZMPAreaInfo::AreaType type) const {
    std::vector<const ZMPAreaInfo*> found;
    for (const ZMPAreaInfo& area : areas) {
        if (area.type == type && (!area.hidden || type == ZMPAreaInfo::freeRun)) found.push_back(&area);
    }
    return found;
}

// Files.

std::string MapData::pathOf(File file, const std::string& key, const std::string& baseName) {
    // With key "k" and base "b", the own file is "map/k/k.map" and the sounds are "map/b/b.md".
    const std::string& name = file == File::own ? key : baseName;
    return "map/" + name + "/" + name + (file == File::sounds ? ".md" : ".map");
}

bool MapData::isUsable(File file, const std::string& fullPath) {
    if (file == File::sounds) return engine::Files::getInstance().size(fullPath) > 0;
    const PropertyList content = PropertyList::load(fullPath);
    if (file == File::own) return content.getKind() == PropertyList::Kind::dictionary;
    // Read into a zone that is thrown away, so the ground passes the same checks as in load.
    return ZMPAreaZone().read(content, fullPath) != FileHealth::useless;
}

std::optional<MapData> MapData::load(const std::string& key, const std::string& baseName, File& lacking,
                                     bool needsSounds) {
    MapData data;
    // Hands one file to its reader; false when it is of no use.
    const auto read = [&](File file, const auto& reader) {
        const std::string path = engine::Files::getInstance().fullPath(pathOf(file, key, baseName));
        const FileHealth health = path.empty() ? FileHealth::useless : reader(path);
        if (health == FileHealth::flawed) data.flawed.push_back(file);
        if (health == FileHealth::useless) lacking = file;
        return health != FileHealth::useless;
    };
    data.zone = MapXMLArea::getInstance().getZMPZone(baseName);
    // Null when the ground is shared already; then readBase reads only the objects, and the sounds
    // aren't read again.
    const auto newZone = data.zone ? nullptr : std::make_shared<ZMPAreaZone>();
    const auto readBase = [&](const std::string& path) {
        const PropertyList file = PropertyList::load(path);
        // The worse of the two results counts, which relies on FileHealth rising from good to
        // useless.
        return std::max(data.objects.read(file, path),
                        newZone ? newZone->read(file, path) : FileHealth::good);
    };
    const auto readOwn = [&](const std::string& path) {
        return data.objects.read(PropertyList::load(path), path);
    };
    const auto readSounds = [&](const std::string& path) {
        // newZone is there, as load returns before this step when the zone was shared.
        return newZone->readSounds(engine::Files::getInstance().readText(path), path);
    };

    if (!read(File::base, readBase)) return std::nullopt;
    // When both names are the same, so is the file, and reading it again would double its objects.
    if (key != baseName && !read(File::own, readOwn)) return std::nullopt;
    if (!newZone) return data;
    // read stands first, so lacking names the sounds even when the map is answered without them.
    if (!read(File::sounds, readSounds) && needsSounds) return std::nullopt;
    // Handed on only when it is fully read, as other threads may get it from MapXMLArea at once.
    data.zone = newZone;
    MapXMLArea::getInstance().add(baseName, newZone);
    return data;
}

MapXMLArea& MapXMLArea::getInstance() {
    static auto* instance = new MapXMLArea;
    return *instance;
}

// The answer shares ownership, so a zone in use outlives clear and its replacement by add.
std::shared_ptr<const ZMPAreaZone> MapXMLArea::getZMPZone(const std::string& baseName) const {
    std::lock_guard lock(m_mutex);
    auto found = m_zones.find(baseName);
    return found == m_zones.end() ? nullptr : found->second;
}

void MapXMLArea::add(const std::string& baseName, std::shared_ptr<const ZMPAreaZone> zone) {
    std::lock_guard lock(m_mutex);
    m_zones[baseName] = std::move(zone);
}

void MapXMLArea::clear() {
    std::lock_guard lock(m_mutex);
    m_zones.clear();
}
