/*
 * Turns the texts of a creature's table row into numbers once, at construction, with plain
 * defaults for an unknown type.
 */
#include "role/creature_info.h"

#include <cstdio>

CreatureInfo::CreatureInfo() : ConfigTable::CreatureInfo{} {
    monstersize = 100;
    color = {255, 255, 255};
}

CreatureInfo::CreatureInfo(const ConfigTable::CreatureInfo& row) : ConfigTable::CreatureInfo(row) {
    constexpr size_t shortestOffset = 7, shortestBound = 3;
    constexpr int leastWidth = 60, leastHeight = 40;

    if (offset.size() >= shortestOffset) {
        sscanf(offset.c_str(), "{%d,%d,%d", &offsets[0], &offsets[1], &offsets[2]);
    }
    if (bound.size() >= shortestBound) {
        int width = 0, height = 0;
        sscanf(bound.c_str(), "%d*%d", &width, &height);
        width = std::max(width, leastWidth);
        height = std::max(height, leastHeight);
        // A bound of "50*90" is widened to 60 by 90 and centred, so x runs from -30 to 30 for
        // every facing.
        touchRects.fill(engine::Rect(-(width / 2), 0, width, height));
    }
}
