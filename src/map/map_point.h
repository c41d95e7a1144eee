// Cells of a map, rectangles of cells and the eight directions. Columns grow to the right, rows upwards.
#pragma once

#include <algorithm>
#include <cstdint>
#include <cstdlib>
#include <string>

#include "engine/geometry.h"

namespace engine {
class Texture;
}

// Clockwise from up. Servers and scripts use the same numbers.
enum eOctDir : int32_t {
    DIR_UP,
    DIR_UP_RIGHT,
    DIR_RIGHT,
    DIR_DOWN_RIGHT,
    DIR_DOWN,
    DIR_DOWN_LEFT,
    DIR_LEFT,
    DIR_UP_LEFT,
    DIR_NONE,
};
constexpr int octDirCount = 8;

struct ZVMapPoint {
    int x = 0, y = 0;

    constexpr ZVMapPoint() = default;
    constexpr ZVMapPoint(int x, int y) : x(x), y(y) {}
    // Rounds a cell given as two floats. For a position in pixels ask the map.
    explicit ZVMapPoint(const engine::Vec2& cell)
        : x(static_cast<int>(cell.x + 0.5)), y(static_cast<int>(cell.y + 0.5)) {}

    bool operator==(const ZVMapPoint&) const = default;
    ZVMapPoint operator+(const ZVMapPoint& other) const { return {x + other.x, y + other.y}; }
    ZVMapPoint operator-(const ZVMapPoint& other) const { return {x - other.x, y - other.y}; }
    ZVMapPoint operator*(const ZVMapPoint& other) const { return {x * other.x, y * other.y}; }

    // The number of steps to another cell, where a diagonal step counts as one.
    int LineDistance(const ZVMapPoint& other) const {
        return std::max(std::abs(x - other.x), std::abs(y - other.y));
    }
    int LineDistanceMin(const ZVMapPoint& other) const {
        return std::min(std::abs(x - other.x), std::abs(y - other.y));
    }
    bool isDistance(const ZVMapPoint& other, int steps) const { return LineDistance(other) <= steps; }

    bool isOn(const ZVMapPoint& other) const { return *this == other; }
    bool isNear(const ZVMapPoint& other) const { return isDistance(other, 1); }  // the same cell counts
    bool isAround(const ZVMapPoint& other) const { return isNear(other); }
    // Exactly two cells away in one of the eight directions: the reach of a thrust.
    bool isCiSha(const ZVMapPoint& other) const {
        return LineDistance(other) == 2 && LineDistanceMin(other) != 1;
    }
};

// One step in a direction; (0, 0) for any number that is no direction.
constexpr ZVMapPoint stepOf(int direction) {
    constexpr ZVMapPoint steps[octDirCount] = {{0, 1},  {1, 1},   {1, 0},  {1, -1},
                                               {0, -1}, {-1, -1}, {-1, 0}, {-1, 1}};
    return direction >= 0 && direction < octDirCount ? steps[direction] : ZVMapPoint();
}

// Both corners belong to the rectangle. It does not order them itself.
struct ZVMapRect {
    int x1 = 0, y1 = 0, x2 = 0, y2 = 0;

    ZVMapRect() = default;
    ZVMapRect(int x1, int y1, int x2, int y2) : x1(x1), y1(y1), x2(x2), y2(y2) {}
    bool operator==(const ZVMapRect&) const = default;

    void SetMapRect(int left, int bottom, int right, int top) { *this = {left, bottom, right, top}; }
    bool PointInRect(const ZVMapPoint& cell) const {
        return x1 <= cell.x && cell.x <= x2 && y1 <= cell.y && cell.y <= y2;
    }
};

// For nodes that want to hear of their pictures' arrival.
class ICallAnimationCache {
public:
    virtual void OnLoadProgress(std::string) {}
    virtual void OnLoadEndForImage(engine::Texture*) {}

protected:
    ~ICallAnimationCache() = default;
};
