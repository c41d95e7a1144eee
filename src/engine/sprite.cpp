#include "engine/sprite.h"

namespace engine {

bool Sprite::init() {
    setAnchorPoint({0.5f, 0.5f});
    return true;
}

bool Sprite::init(Texture* texture) {
    return texture && init(texture, Rect({}, texture->getSize()));
}

bool Sprite::init(Texture* texture, const Rect& rect) {
    if (!texture || !init()) return false;
    setTexture(texture);
    setTextureRect(rect);
    return true;
}

void Sprite::setTexture(Texture* texture) {
    m_texture = texture;
    m_material.texture = texture;
    setVerticesDirty();
}

void Sprite::setTextureRect(const Rect& rect) {
    m_rect = rect;
    setContentSize(rect.size);
    setVerticesDirty();
}

void Sprite::draw(Renderer& renderer) {
    if (!m_texture || !m_texture->hasPixels() || getDisplayedOpacity() == 0) return;
    const Transform& world = getWorldTransform();
    if (takeVerticesDirty()) {
        Color4 color = Color4(getDisplayedColor(), getDisplayedOpacity()).premultiplied();
        const Size& whole = m_texture->getSize();
        float left = m_rect.minX() / whole.width, right = m_rect.maxX() / whole.width;
        float top = m_rect.minY() / whole.height, bottom = m_rect.maxY() / whole.height;
        if (isFlippedX()) std::swap(left, right);
        if (isFlippedY()) std::swap(top, bottom);
        const Size& size = storedContentSize();
        Vec2 corner(world.tx, world.ty);
        Vec2 across(world.a * size.width, world.b * size.width),
            up(world.c * size.height, world.d * size.height);
        auto vertex = [&](Vec2 at, float u, float v) { return Vertex{at.x, at.y, 0, color, u, v}; };
        m_vertices[0] = vertex(corner, left, bottom);
        m_vertices[1] = vertex(corner + across, right, bottom);
        m_vertices[2] = vertex(corner + up, left, top);
        m_vertices[3] = vertex(corner + across + up, right, top);
    }
    std::copy_n(m_vertices, 4, renderer.addQuad(m_material));
}

}  // namespace engine
