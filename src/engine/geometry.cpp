/*
 * Holds the longer calculations on transforms, triangles and segments, none of which keeps any
 * state. The tests for triangles and segments rest on the sign of a cross product, which tells on
 * which side of a line a point lies.
 */
#include "engine/geometry.h"

namespace engine {

Transform Transform::inverted() const {
    float determinant = a * d - b * c;
    // What has no area has no place for any point: they all land far outside.
    if (determinant == 0) return {0, 0, 0, 0, -1e9f, -1e9f};
    float factor = 1 / determinant;
    // Scaling by 2 with a shift of 10 becomes scaling by 0.5 with a shift of -5.
    return {d * factor,
            -b * factor,
            -c * factor,
            a * factor,
            (c * ty - d * tx) * factor,
            (b * tx - a * ty) * factor};
}

Rect Transform::apply(const Rect& rect) const {
    Vec2 corner = apply(rect.origin);
    // The edges as vectors from the moved corner; only their negative parts push the left or lower
    // side outwards. A 4 by 2 rectangle at the origin, turned 90 degrees counter-clockwise, has
    // edges (0, 4) and (-2, 0), so it starts at x = -2 and is 2 by 4.
    Vec2 right(a * rect.size.width, b * rect.size.width), up(c * rect.size.height, d * rect.size.height);
    float left = corner.x + std::min(0.f, right.x) + std::min(0.f, up.x);
    float bottom = corner.y + std::min(0.f, right.y) + std::min(0.f, up.y);
    return {left, bottom, std::abs(right.x) + std::abs(up.x), std::abs(right.y) + std::abs(up.y)};
}

// On the same side of all three edges, whichever way round they run.
bool triangleContains(const Vec2& a, const Vec2& b, const Vec2& c, const Vec2& point) {
    // Otherwise all three products would be zero for any point on the line of a flat triangle, and
    // it would count as inside.
    if ((b - a).cross(c - a) == 0) return false;
    const float ab = (b - a).cross(point - a), bc = (c - b).cross(point - b), ca = (a - c).cross(point - c);
    return (ab >= 0 && bc >= 0 && ca >= 0) || (ab <= 0 && bc <= 0 && ca <= 0);
}

bool segmentsIntersect(const Vec2& a, const Vec2& b, const Vec2& c, const Vec2& d) {
    auto side = [](const Vec2& from, const Vec2& to, const Vec2& point) {
        return (to - from).cross(point - from);
    };
    auto within = [](const Vec2& from, const Vec2& to, const Vec2& point) {
        return std::min(from.x, to.x) <= point.x && point.x <= std::max(from.x, to.x) &&
               std::min(from.y, to.y) <= point.y && point.y <= std::max(from.y, to.y);
    };
    float first = side(a, b, c), second = side(a, b, d), third = side(c, d, a), fourth = side(c, d, b);
    if (((first > 0 && second < 0) || (first < 0 && second > 0)) &&
        ((third > 0 && fourth < 0) || (third < 0 && fourth > 0))) {
        return true;
    }
    // Zero only means that a point is on the other segment's line, so its place along it decides:
    // (0,0)-(2,0) and (3,0)-(5,0) don't meet.
    return (first == 0 && within(a, b, c)) || (second == 0 && within(a, b, d)) ||
           (third == 0 && within(c, d, a)) || (fourth == 0 && within(c, d, b));
}

}  // namespace engine
