#include "engine/sprite.h"

#include "engine/texture_cache.h"

namespace engine {

void Sprite::reset() {
    setAnchorPoint({0.5f, 0.5f});
    setVisible(true);
    setOpacity(255);
    setScale(1);
    setPosition(Vec2());
}

bool Sprite::init() {
    reset();
    show(nullptr, {}, false, {}, {}, nullptr);
    return true;
}

bool Sprite::init(const std::string& file) {
    Texture* texture = TextureCache::getInstance().load(file);
    return texture && Sprite::init(texture);
}

bool Sprite::init(Frame* frame) {
    if (!frame) return false;
    reset();
    setFrame(frame);
    return true;
}

bool Sprite::init(Texture* texture) {
    return Sprite::init(texture, Rect({}, texture ? texture->getSize() : Size()));
}

bool Sprite::init(Texture* texture, const Rect& rect) {
    reset();
    show(texture, rect, false, {}, rect.size, nullptr);
    return true;
}

void Sprite::setFrame(Frame* frame) {
    if (!frame) return;
    show(frame->getTexture(), frame->getRect(), frame->isRotated(), frame->getOffset(),
         frame->getOriginalSize(), frame->getPolygon());
    if (frame->getAnchorPoint()) setAnchorPoint(*frame->getAnchorPoint());
}

void Sprite::setTexture(Texture* texture) {
    if (texture == m_texture) return;
    Rect whole({}, texture ? texture->getSize() : Size());
    show(texture, whole, false, {}, whole.size, nullptr);
}

void Sprite::setTextureRect(const Rect& rect, bool rotated) {
    show(m_texture, rect, rotated, {}, rect.size, nullptr);
}

void Sprite::show(Texture* texture, const Rect& rect, bool rotated, const Vec2& offset,
                  const Size& originalSize, const Frame::SharedPolygon& polygon) {
    Vec2 corner((originalSize.width - rect.size.width) / 2 + offset.x,
                (originalSize.height - rect.size.height) / 2 + offset.y);
    setContentSize(originalSize);
    if (texture == m_texture && rect == m_rect && rotated == m_rotated && corner == m_corner &&
        originalSize == m_originalSize && polygon == m_polygon)
        return;
    if (texture != m_texture) m_texture = texture;
    m_material.texture = texture;
    m_rect = rect;
    m_rotated = rotated;
    m_corner = corner;
    m_originalSize = originalSize;
    m_polygon = polygon;
    m_meshVertices.resize(polygon ? polygon->vertices.size() : 0);
    setVerticesDirty();
}

Sprite::Placing Sprite::getPlacing() const {
    const Size& content = storedContentSize();
    float scaleX = 1, scaleY = 1;
    if (content != m_originalSize) {
        scaleX = m_originalSize.width > 0 ? content.width / m_originalSize.width : 0;
        scaleY = m_originalSize.height > 0 ? content.height / m_originalSize.height : 0;
    }
    Placing placing{{m_corner.x * scaleX, m_corner.y * scaleY},
                    {m_rect.size.width * scaleX, m_rect.size.height * scaleY},
                    {},
                    {},
                    {}};
    const Size& texture = m_texture->getSize();
    float unitX = 1 / texture.width, unitY = 1 / texture.height;
    float x = m_rect.origin.x * unitX, y = m_rect.origin.y * unitY;
    if (m_rotated) {
        placing.textureCorner = {x, y};
        placing.textureAcross = {0, m_rect.size.width * unitY};
        placing.textureUp = {m_rect.size.height * unitX, 0};
    } else {
        placing.textureCorner = {x, y + m_rect.size.height * unitY};
        placing.textureAcross = {m_rect.size.width * unitX, 0};
        placing.textureUp = {0, -m_rect.size.height * unitY};
    }
    if (isFlippedX()) {
        placing.corner.x = content.width - placing.corner.x - placing.size.width;
        placing.textureCorner += placing.textureAcross;
        placing.textureAcross = -placing.textureAcross;
    }
    if (isFlippedY()) {
        placing.corner.y = content.height - placing.corner.y - placing.size.height;
        placing.textureCorner += placing.textureUp;
        placing.textureUp = -placing.textureUp;
    }
    return placing;
}

void Sprite::updateQuad() {
    Placing placing = getPlacing();
    const Transform& world = getWorldTransform();
    Color4 color = Color4(getDisplayedColor(), getDisplayedOpacity()).premultiplied();
    Vec2 corner = world.apply(placing.corner);
    Vec2 across(world.a * placing.size.width, world.b * placing.size.width);
    Vec2 up(world.c * placing.size.height, world.d * placing.size.height);
    auto vertex = [&](Vec2 at, Vec2 inTexture) {
        return Vertex{at.x, at.y, 0, color, inTexture.x, inTexture.y};
    };
    m_vertices[0] = vertex(corner, placing.textureCorner);
    m_vertices[1] = vertex(corner + across, placing.textureCorner + placing.textureAcross);
    m_vertices[2] = vertex(corner + up, placing.textureCorner + placing.textureUp);
    m_vertices[3] =
        vertex(corner + across + up, placing.textureCorner + placing.textureAcross + placing.textureUp);
}

Vec2 Sprite::toContent(const Vec2& inUntrimmedPicture) const {
    const Size& content = storedContentSize();
    Vec2 place = inUntrimmedPicture;
    if (content != m_originalSize) {
        place.x *= m_originalSize.width > 0 ? content.width / m_originalSize.width : 0;
        place.y *= m_originalSize.height > 0 ? content.height / m_originalSize.height : 0;
    }
    if (isFlippedX()) place.x = content.width - place.x;
    if (isFlippedY()) place.y = content.height - place.y;
    return place;
}

void Sprite::updateMesh() {
    const Size& texture = m_texture->getSize();
    const Transform& world = getWorldTransform();
    Color4 color = Color4(getDisplayedColor(), getDisplayedOpacity()).premultiplied();
    for (size_t i = 0; i < m_meshVertices.size(); ++i) {
        Vec2 place = world.apply(toContent(m_polygon->vertices[i]));
        const Vec2& inTexture = m_polygon->textureCoordinates[i];
        m_meshVertices[i] = {
            place.x, place.y, 0, color, inTexture.x / texture.width, inTexture.y / texture.height};
    }
}

void Sprite::draw(Renderer& renderer) {
    if (!m_texture || !m_texture->hasPixels()) return;
    bool changed = takeVerticesDirty();
    if (m_polygon) {
        if (changed) updateMesh();
        const auto& triangles = m_polygon->triangles;
        std::copy(
            m_meshVertices.begin(), m_meshVertices.end(),
            renderer.addTriangles(m_material, m_meshVertices.size(), triangles.data(), triangles.size()));
    } else {
        if (changed) updateQuad();
        std::copy_n(m_vertices, 4, renderer.addQuad(m_material));
    }
}

Rect Sprite::getPictureRect() const {
    if (!m_texture) return {};
    Placing placing = getPlacing();
    return {placing.corner, placing.size};
}

Vertex Sprite::vertexAt(const Vec2& inContent) const {
    if (!m_texture) return {};
    Placing placing = getPlacing();
    Vec2 place = getWorldTransform().apply(inContent), from = inContent - placing.corner;
    Vec2 inTexture = placing.textureCorner;
    if (placing.size.width > 0) inTexture += placing.textureAcross * (from.x / placing.size.width);
    if (placing.size.height > 0) inTexture += placing.textureUp * (from.y / placing.size.height);
    return {place.x,     place.y,    0, Color4(getDisplayedColor(), getDisplayedOpacity()).premultiplied(),
            inTexture.x, inTexture.y};
}

}  // namespace engine
