/*
 * Draws the layer as one quad of its stored size, with the node's vertex colour at each corner.
 */
#include "engine/color_layer.h"

namespace engine {

bool ColorLayer::init(const Color4& color) {
    setColor({color.r, color.g, color.b});
    setOpacity(color.a);
    return Layer::init();
}

void ColorLayer::draw(Renderer& renderer) {
    const Size& size = storedContentSize();
    Vertex* quad = renderer.addQuad({});
    // The corners are transformed here, so the vertices hold world places.
    for (const Vec2& corner : {Vec2(), Vec2(size.width, 0), Vec2(0, size.height), Vec2(size)}) {
        Vec2 place = getWorldTransform().apply(corner);
        *quad++ = {place.x, place.y, 0, getVertexColor(), 0, 0};
    }
}

}  // namespace engine
