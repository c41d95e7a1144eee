#include "sandbox/servers/lore.h"

#include <cmath>
#include <stdexcept>

#include "base/file_tools.h"
#include "engine/property_list.h"

namespace sandbox {

namespace {

std::string readWhole(const std::string& path) {
    const auto text = base::readFile(path);
    if (!text) throw std::runtime_error(path + " can't be read.");
    return *text;
}

class TableFiles : public IXmlLoader {
public:
    explicit TableFiles(std::string folder) : m_folder(std::move(folder)) {}

    bool Load(const char* name, bool) override {
        m_text = readWhole(m_folder + "xml/" + name);
        return true;
    }
    const char* GetXmlBuffer() override { return m_text.c_str(); }
    void OnError(const char* text) override { throw std::runtime_error(text); }

private:
    std::string m_folder, m_text;
};

Map readMap(const std::string& folder, const ConfigTable::MapInfo& row) {
    Map map{.id = row.id, .name = row.mapname, .allowsDuels = row.canPk != 0};
    const std::string key = std::to_string(row.id);
    auto file = [&](MapData::File which) {
        return engine::PropertyList::parse(readWhole(folder + MapData::pathOf(which, key, row.mapcopy)));
    };
    const engine::PropertyList base = file(MapData::File::base);
    if (map.ground.read(base, key) != FileHealth::good)
        throw std::runtime_error("The map " + key + " is damaged.");
    map.objects.read(base, key);
    if (key != row.mapcopy) map.objects.read(file(MapData::File::own), key);
    return map;
}

}  // namespace

engine::Vec2 Map::centreOf(const ZVMapPoint& cell) const {
    return {(cell.x + 0.5f) * ground.tileWidth, (cell.y + 0.5f) * ground.tileHeight};
}

ZVMapPoint Map::cellAt(float x, float y) const {
    auto count = [](float pixels, int size) {
        return std::abs(pixels) < 1e7f ? int(std::floor(pixels / size)) : -1;
    };
    return {count(x, ground.tileWidth), count(y, ground.tileHeight)};
}

Lore::Lore(const std::string& dataFolder) {
    const std::string folder = dataFolder + "/";
    TableFiles files(folder);
    ConfigTable::MapInfoConfig mapRows;
    for (config::AnyTable* table :
         std::initializer_list<config::AnyTable*>{&items, &equipment, &creatures, &skills, &buffs, &shops,
                                                  &shopItems, &experience, &titles, &mapRows}) {
        table->Load(files, false);
    }
    for (const auto& row : mapRows.rows()) maps[row.id] = readMap(folder, row);
}

const Map* Lore::findMap(const std::string& nameOrId) const {
    for (const auto& [id, map] : maps) {
        if (map.name == nameOrId || std::to_string(id) == nameOrId) return &map;
    }
    return nullptr;
}

int Lore::itemNamed(const std::string& keyName) const {
    for (const auto& row : items.rows()) {
        if (row.KeyName == keyName) return row.TypeId;
    }
    throw std::runtime_error("No item is called " + keyName + ".");
}

}  // namespace sandbox
