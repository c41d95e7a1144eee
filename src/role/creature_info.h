// What is known about a type of creature that is no player: its row of the creature table, and what the row's
// texts say. RoleManager::getCreatureInfo keeps one for each type, for the life of the process.
#pragma once

#include "config/tables.h"
#include "map/map_point.h"

struct CreatureInfo : ConfigTable::CreatureInfo {
    CreatureInfo();  // of an unknown type: no names, white, full size
    explicit CreatureInfo(const ConfigTable::CreatureInfo& row);

    std::array<int, 3> offsets{};                        // the first three numbers of `offset`
    std::array<engine::Rect, octDirCount> touchRects{};  // by facing, from `bound`; empty without one
};
