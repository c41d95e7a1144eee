// What keeps a player from other dealings.
#pragma once

#include "role/player.h"

// He sits at co-practice, keeps a stall, or trades with another player.
inline bool isSeatedOrTrading(const Player& player) {
    return player.isInRoleStateAny(Attribute::coPractice) || player.isInRoleStateAny(Attribute::stall) ||
           player.isInRoleStateAny(Attribute::trading);
}
