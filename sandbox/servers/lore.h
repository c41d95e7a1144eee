// What the servers know of the game: their own copy of the sandbox's tables and maps, apart from the
// client's, which may live in the same process.
#pragma once

#include <map>
#include <string>

#include "config/tables.h"
#include "map/map_file.h"

namespace sandbox {

struct Map {
    // Positions on the wire are the centres of cells, in pixels.
    engine::Vec2 centreOf(const ZVMapPoint& cell) const;
    ZVMapPoint cellAt(float x, float y) const;

    int id = 0;
    std::string name;
    bool allowsDuels = false;
    ZMPAreaZone ground;
    MapObjects objects;
};

struct Lore {
    explicit Lore(const std::string& dataFolder);  // a table or a map that can't be read is thrown

    const Map* findMap(const std::string& nameOrId) const;
    // By the key names of the tables, so that the rules don't depend on numbers. Unknown ones are thrown.
    int itemNamed(const std::string& keyName) const;

    ConfigTable::PackageDataConfig items;
    ConfigTable::EquipDataConfig equipment;
    ConfigTable::CreatureInfoConfig creatures;
    ConfigTable::SkillDataConfig skills;
    ConfigTable::BufferConfig buffs;
    ConfigTable::ShopConfig shops;
    ConfigTable::ShopItemConfig shopItems;
    ConfigTable::PlayerMaxExpConfig experience;
    ConfigTable::TitleDataConfig titles;
    std::map<int, Map> maps;  // new roles begin on the first
};

}  // namespace sandbox
