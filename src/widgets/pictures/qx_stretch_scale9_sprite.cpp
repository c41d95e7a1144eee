/*
 * Tests a touch against the full content rectangle, then against the picture's polygon.
 */
#include "widgets/pictures/qx_stretch_scale9_sprite.h"

#include "base/node_helpers.h"

bool QXNormalScale9Sprite::isTouchTest(const engine::Vec2& point) const {
    return getPolygon() && engine::Rect({}, getContentSize()).contains(point) &&
           PointInThisPolygon(*getPolygon(), point);
}
