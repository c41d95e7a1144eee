// The cells from which a skill reaches a monster, for automatic fighting.
#pragma once

#include "map/map_point.h"

namespace CastCells {

// How far from the monster a skill is cast, by AutoFight::Distance or its own range; 0 when it isn't learned.
int reachOf(int runStrategy, int skillType);

// Of the cells so many steps from the monster, the free one nearest to the player; (0, 0) when there is none.
// They are the whole square around it, or only the eight on the lines through it.
ZVMapPoint onRing(const ZVMapPoint& player, const ZVMapPoint& monster, int steps);
ZVMapPoint onLines(const ZVMapPoint& player, const ZVMapPoint& monster, int steps);

// The thrust needs a free cell two steps from the monster, and a player who isn't next to it.
bool canThrust(const ZVMapPoint& player, const ZVMapPoint& monster);

}  // namespace CastCells
