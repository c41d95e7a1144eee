#include "render/actor_role.h"

bool CActorRole::pointInPolygon(const engine::Polygon& polygon, const engine::Vec2& point) {
    return polygon.contains(point);
}
