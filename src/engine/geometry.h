// Points, sizes, rectangles, colours and flat transforms, in design units with y growing upwards.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>

namespace engine {

struct Size {
    float width = 0, height = 0;

    bool operator==(const Size&) const = default;
    Size operator*(float factor) const { return {width * factor, height * factor}; }
};

struct Vec2 {
    float x = 0, y = 0;

    Vec2() = default;
    Vec2(float x, float y) : x(x), y(y) {}
    explicit Vec2(const Size& size) : x(size.width), y(size.height) {}

    bool operator==(const Vec2&) const = default;
    Vec2 operator+(const Vec2& other) const { return {x + other.x, y + other.y}; }
    Vec2 operator-(const Vec2& other) const { return {x - other.x, y - other.y}; }
    Vec2 operator-() const { return {-x, -y}; }
    Vec2 operator*(float factor) const { return {x * factor, y * factor}; }
    Vec2 operator/(float divisor) const { return {x / divisor, y / divisor}; }
    Vec2& operator+=(const Vec2& other) { return *this = *this + other; }
    Vec2& operator-=(const Vec2& other) { return *this = *this - other; }

    float length() const { return std::sqrt(x * x + y * y); }
    float distance(const Vec2& other) const { return (*this - other).length(); }
    float dot(const Vec2& other) const { return x * other.x + y * other.y; }
    float cross(const Vec2& other) const { return x * other.y - y * other.x; }
    float angle() const { return std::atan2(y, x); }  // radians, counter-clockwise from the right
    Vec2 normalized() const {
        float size = length();
        return size > 0 ? *this / size : Vec2();
    }
    Vec2 lerp(const Vec2& to, float part) const { return *this + (to - *this) * part; }
};

struct Vec3 {
    float x = 0, y = 0, z = 0;

    bool operator==(const Vec3&) const = default;
    Vec3 operator+(const Vec3& other) const { return {x + other.x, y + other.y, z + other.z}; }
    Vec3 operator-(const Vec3& other) const { return {x - other.x, y - other.y, z - other.z}; }
    Vec3 operator*(float factor) const { return {x * factor, y * factor, z * factor}; }
};

struct Rect {
    Vec2 origin;
    Size size;

    Rect() = default;
    Rect(float x, float y, float width, float height) : origin(x, y), size{width, height} {}
    Rect(const Vec2& origin, const Size& size) : origin(origin), size(size) {}

    bool operator==(const Rect&) const = default;
    float minX() const { return origin.x; }
    float minY() const { return origin.y; }
    float midX() const { return origin.x + size.width / 2; }
    float midY() const { return origin.y + size.height / 2; }
    float maxX() const { return origin.x + size.width; }
    float maxY() const { return origin.y + size.height; }

    // The edges belong to the rectangle.
    bool contains(const Vec2& point) const {
        return point.x >= minX() && point.x <= maxX() && point.y >= minY() && point.y <= maxY();
    }
    bool intersects(const Rect& other) const {
        return maxX() >= other.minX() && other.maxX() >= minX() && maxY() >= other.minY() &&
               other.maxY() >= minY();
    }
    // What two rectangles share; without size where they share nothing.
    Rect intersection(const Rect& other) const {
        float left = std::max(minX(), other.minX()), bottom = std::max(minY(), other.minY());
        return {left, bottom, std::max(0.f, std::min(maxX(), other.maxX()) - left),
                std::max(0.f, std::min(maxY(), other.maxY()) - bottom)};
    }
    // The smallest rectangle around both.
    Rect merged(const Rect& other) const {
        float left = std::min(minX(), other.minX()), bottom = std::min(minY(), other.minY());
        return {left, bottom, std::max(maxX(), other.maxX()) - left, std::max(maxY(), other.maxY()) - bottom};
    }
};

struct Color3 {
    uint8_t r = 255, g = 255, b = 255;

    bool operator==(const Color3&) const = default;
};

// As a node's colour it leaves the picture as it is, which is why a colour that isn't given is white.
inline constexpr Color3 white{255, 255, 255};

struct Color4 {
    uint8_t r = 255, g = 255, b = 255, a = 255;

    Color4() = default;
    Color4(uint8_t r, uint8_t g, uint8_t b, uint8_t a) : r(r), g(g), b(b), a(a) {}
    explicit Color4(const Color3& color, uint8_t a = 255) : r(color.r), g(color.g), b(color.b), a(a) {}

    bool operator==(const Color4&) const = default;
    Color4 premultiplied() const {
        auto scale = [this](uint8_t value) { return static_cast<uint8_t>((value * a + 127) / 255); };
        return {scale(r), scale(g), scale(b), a};
    }
};

// x' = a*x + c*y + tx, y' = b*x + d*y + ty.
struct Transform {
    float a = 1, b = 0, c = 0, d = 1, tx = 0, ty = 0;

    bool operator==(const Transform&) const = default;
    Vec2 apply(const Vec2& point) const {
        return {a * point.x + c * point.y + tx, b * point.x + d * point.y + ty};
    }
    // First `inner`, then this one.
    Transform operator*(const Transform& inner) const {
        return {a * inner.a + c * inner.b,        b * inner.a + d * inner.b,
                a * inner.c + c * inner.d,        b * inner.c + d * inner.d,
                a * inner.tx + c * inner.ty + tx, b * inner.tx + d * inner.ty + ty};
    }
    // A transform that flattens everything has no way back; it answers the identity.
    Transform inverted() const;
    // The smallest upright rectangle around the transformed one.
    Rect apply(const Rect& rect) const;
};

// Edges are inside; a triangle without area holds nothing.
bool triangleContains(const Vec2& a, const Vec2& b, const Vec2& c, const Vec2& point);

// Whether the segments a-b and c-d meet.
bool segmentsIntersect(const Vec2& a, const Vec2& b, const Vec2& c, const Vec2& d);

}  // namespace engine
