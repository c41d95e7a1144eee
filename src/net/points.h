// Points and facings of the map travel as three numbers: x, a height that the game ignores, and y.
#pragma once

#include <cstdint>

#include "engine/geometry.h"

// Notes a point that a server sent with too few numbers.
class UpMgr {
public:
    static void CopyRolePosError(const char* what, int64_t creatureId);
};

namespace net {

template <class Numbers>
bool isPoint(const Numbers& numbers) {
    return numbers.size() >= 3;
}

// A short point is logged with `what` and the creature, and counts as (0, 0). So does one that is no number.
engine::Vec2 checkedPoint(float x, float y, const char* what, int64_t creatureId);
template <class Numbers>
engine::Vec2 readPoint(const Numbers& numbers, const char* what, int64_t creatureId = 0) {
    if (isPoint(numbers)) return checkedPoint(numbers[0], numbers[2], what, creatureId);
    UpMgr::CopyRolePosError(what, creatureId);
    return {};
}

template <class Numbers>
void writePoint(Numbers& numbers, const engine::Vec2& point, float height = 0) {
    numbers.Clear();
    for (float number : {point.x, height, point.y}) numbers.Add(number);
}

}  // namespace net
