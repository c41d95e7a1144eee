// Points, polygons and circles in plain colours, which the node's own colour and opacity tint.
#pragma once

#include <vector>

#include "engine/drawn_node.h"

namespace engine {

class ShapeNode : public DrawnNode {
public:
    static ShapeNode* create() { return make<ShapeNode>(); }

    void addPoint(const Vec2& centre, float radius, const Color4& color) { addCircle(centre, radius, color); }
    // A convex polygon. The border reaches so far to both sides of the edge; a polygon without area still
    // shows it as a line.
    void addPolygon(const std::vector<Vec2>& corners, const Color4& fill, float borderWidth = 0,
                    const Color4& border = {});
    void addCircle(const Vec2& centre, float radius, const Color4& fill, float borderWidth = 0,
                   const Color4& border = {});
    void clear();

    void draw(Renderer& renderer) override;
    bool covers(const Vec2& world) const override;

private:
    struct Corner {
        Vec2 place;
        Color4 color;
    };
    // Each is handed over on its own, as its indices count from 0.
    struct Shape {
        size_t corners, indices;
        bool isSeen;  // a transparent one only counts in the shape of a clip
    };
    void addShape(const std::vector<Vec2>& corners, const Color4& color,
                  const std::vector<uint16_t>& triangles);
    void updateVertices();

    std::vector<Shape> m_shapes;
    std::vector<Corner> m_corners;
    std::vector<uint16_t> m_triangles;
    std::vector<Vertex> m_vertices;
};

}  // namespace engine
