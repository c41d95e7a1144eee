#include "render/actor_role.h"

bool CActorRole::pointInPolygon(const engine::Polygon& polygon, const engine::Vec2& point) {
    for (size_t i = 0; i + 2 < polygon.triangles.size(); i += 3) {
        const engine::Vec2& a = polygon.vertices[polygon.triangles[i]];
        const engine::Vec2& b = polygon.vertices[polygon.triangles[i + 1]];
        const engine::Vec2& c = polygon.vertices[polygon.triangles[i + 2]];
        // On the same side of all three edges, whichever way round they run.
        float ab = (b - a).cross(point - a), bc = (c - b).cross(point - b), ca = (a - c).cross(point - c);
        if ((ab >= 0 && bc >= 0 && ca >= 0) || (ab <= 0 && bc <= 0 && ca <= 0)) return true;
    }
    return false;
}
