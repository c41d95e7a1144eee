// A cell of the map.
#pragma once

#include <algorithm>
#include <cstdlib>

struct ZVMapPoint {
    int x = 0, y = 0;

    ZVMapPoint() = default;
    ZVMapPoint(int x, int y) : x(x), y(y) {}
    bool operator==(const ZVMapPoint&) const = default;

    // Steps from one to the other; a step may go aslant.
    int LineDistance(const ZVMapPoint& other) const {
        return std::max(std::abs(x - other.x), std::abs(y - other.y));
    }
};
