// Draws a creature as frame animations of its parts.
#pragma once

#include "engine/frame.h"

class CActorRole {
public:
    // Whether a point lies on what is seen of a picture: in one of its triangles.
    static bool pointInPolygon(const engine::Polygon& polygon, const engine::Vec2& point);
};
