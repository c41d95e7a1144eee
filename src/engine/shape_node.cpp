/*
 * Keeps filled shapes as coloured corners in the node's own space and turns them into world-space
 * vertices when drawn. Circles become polygons, and a polygon becomes a triangle fan plus, if a
 * border is wanted, a second shape laid over it. The shape list stores lengths only, so drawing
 * and hit testing walk it in step with the corner and triangle arrays, and all three must keep the
 * same order. Vertices are rebuilt in draw, after something has marked them dirty.
 */
#include "engine/shape_node.h"

#include <cmath>
#include <numbers>

namespace engine {

void ShapeNode::addShape(const std::vector<Vec2>& corners, const Color4& color,
                         const std::vector<uint16_t>& triangles) {
    // A polygon of two corners yields no fill triangles and so leaves no fill shape behind.
    if (triangles.empty()) return;
    m_shapes.push_back({corners.size(), triangles.size(), color.a != 0});
    for (const Vec2& corner : corners) m_corners.push_back({corner, color});
    m_triangles.insert(m_triangles.end(), triangles.begin(), triangles.end());
    setVerticesDirty();
}

// Where the border's sides lie beside a corner: both edges pushed aside by the same width meet there.
static Vec2 asideOf(const Vec2& before, const Vec2& corner, const Vec2& after) {
    auto normal = [](const Vec2& from, const Vec2& to) {
        Vec2 along = (to - from).normalized();
        return Vec2(-along.y, along.x);
    };
    Vec2 first = normal(before, corner), second = normal(corner, after);
    // The sum of both unit normals divided by 1 + cosine reaches the point where the shifted edges
    // meet. On a straight run it is the normal itself; at a right angle, (0, 1) and (-1, 0) give
    // (-1, 1). The floor of 0.25 limits the length where the edges nearly turn back.
    return (first + second) / std::max(1 + first.dot(second), 0.25f);  // a very sharp corner is cut off
}

void ShapeNode::addPolygon(const std::vector<Vec2>& corners, const Color4& fill, float borderWidth,
                           const Color4& border) {
    // Repeated neighbours are dropped, as an edge without length has no direction for asideOf: A,
    // A, B, C, A becomes A, B, C.
    std::vector<Vec2> outline;
    for (const Vec2& corner : corners) {
        if (outline.empty() || corner != outline.back()) outline.push_back(corner);
    }
    while (outline.size() > 1 && outline.back() == outline.front()) outline.pop_back();
    size_t count = outline.size();
    // The border takes two corners for each one here, so 16384 gives indices up to 32767, which
    // fit into uint16_t.
    if (count < 2 || count > 16384) return;

    std::vector<uint16_t> triangles;
    // A fan around corner 0, hence the need for a convex outline: four corners give 0, 1, 2 and 0,
    // 2, 3.
    for (size_t i = 2; i < count; ++i) {
        for (size_t corner : {size_t(0), i - 1, i}) triangles.push_back(static_cast<uint16_t>(corner));
    }
    addShape(outline, fill, triangles);
    if (borderWidth <= 0) return;

    std::vector<Vec2> sides;
    for (size_t i = 0; i < count; ++i) {
        // A line has no edge that leads back.
        const Vec2& before = count == 2 ? outline[i] * 2 - outline[1 - i] : outline[(i + count - 1) % count];
        Vec2 aside = asideOf(before, outline[i], outline[(i + 1) % count]) * borderWidth;
        sides.push_back(outline[i] + aside);
        sides.push_back(outline[i] - aside);
    }
    triangles.clear();
    for (size_t i = 0; i < (count == 2 ? 1 : count); ++i) {
        // Corner i owns entries 2i and 2i + 1 of sides. The modulo closes the ring: in a triangle
        // the last edge runs from entry 4 back to 0.
        size_t from = 2 * i, to = 2 * ((i + 1) % count);
        for (size_t side : {from, from + 1, to, to, from + 1, to + 1})
            triangles.push_back(static_cast<uint16_t>(side));
    }
    addShape(sides, border, triangles);
}

void ShapeNode::addCircle(const Vec2& centre, float radius, const Color4& fill, float borderWidth,
                          const Color4& border) {
    // One corner per unit of radius within these limits: radius 5 gives 12, 40 gives 40, 200 gives
    // 90. With radius 0 all corners coincide and addPolygon adds nothing.
    int count = std::clamp(static_cast<int>(radius), 12, 90);
    std::vector<Vec2> corners;
    for (int i = 0; i < count; ++i) {
        float angle = 2 * std::numbers::pi_v<float> * i / count;
        corners.push_back(centre + Vec2(std::cos(angle), std::sin(angle)) * radius);
    }
    addPolygon(corners, fill, borderWidth, border);
}

void ShapeNode::clear() {
    // The old m_vertices stay, but draw goes by m_shapes, which is now empty.
    m_shapes.clear();
    m_corners.clear();
    m_triangles.clear();
}

void ShapeNode::updateVertices() {
    const Transform& world = getWorldTransform();
    Color4 look(getDisplayedColor(), getDisplayedOpacity());
    // 255 leaves a channel as it is; 128 tinted by 128 gives 64.
    auto tinted = [](uint8_t own, uint8_t tint) { return static_cast<uint8_t>(own * tint / 255); };
    m_vertices.clear();
    for (const Corner& corner : m_corners) {
        const Color4& own = corner.color;
        Color4 color(tinted(own.r, look.r), tinted(own.g, look.g), tinted(own.b, look.b),
                     tinted(own.a, look.a));
        Vec2 place = world.apply(corner.place);
        m_vertices.push_back({place.x, place.y, 0, color.premultiplied(), 0, 0});
    }
}

bool ShapeNode::covers(const Vec2& world) const {
    const Vec2 point = toNode(world);
    const Corner* corners = m_corners.data();
    const uint16_t* index = m_triangles.data();
    for (const Shape& shape : m_shapes) {
        // The index pointer ends where the next shape's triangles begin, so only the corners need
        // advancing below. Transparent shapes count here as well.
        for (const uint16_t* end = index + shape.indices; index != end; index += 3) {
            if (triangleContains(corners[index[0]].place, corners[index[1]].place, corners[index[2]].place,
                                 point))
                return true;
        }
        corners += shape.corners;
    }
    return false;
}

void ShapeNode::draw(Renderer& renderer) {
    if (takeVerticesDirty()) updateVertices();
    const Vertex* vertex = m_vertices.data();
    const uint16_t* triangles = m_triangles.data();
    for (const Shape& shape : m_shapes) {
        if (shape.isSeen || renderer.collectsArea()) {
            std::copy_n(vertex, shape.corners,
                        renderer.addTriangles(m_material, shape.corners, triangles, shape.indices));
        }
        // Both pointers advance for a skipped shape too, or the next one would be drawn with the
        // wrong corners.
        vertex += shape.corners;
        triangles += shape.indices;
    }
}

}  // namespace engine
