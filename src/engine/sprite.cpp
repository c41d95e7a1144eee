/*
 * Maps a possibly trimmed, turned or mesh-shaped part of a texture onto the node's content area
 * and draws it. The picture setters, except for a null texture, end in show, which stores the
 * description and marks the vertices dirty if it differs. Drawing then goes from the untrimmed
 * picture to the content through toContent, and to the texture through toTexture. A quad is cached
 * in content space and placed in the world at each draw, whereas a mesh is cached in world space.
 */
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
    // Before setFrame, so that an anchor the frame brings replaces the centred one.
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
    if (texture) return show(texture, Rect({}, texture->getSize()), false, {}, texture->getSize(), nullptr);
    // Rectangle and content size remain. draw and vertexAt check for the missing texture before
    // toTexture or updateMesh would read its size.
    m_texture = nullptr;
    m_material.texture = nullptr;
}

void Sprite::setTextureRect(const Rect& rect, bool rotated) {
    show(m_texture, rect, rotated, {}, rect.size, nullptr);
}

void Sprite::show(Texture* texture, const Rect& rect, bool rotated, const Vec2& offset,
                  const Size& originalSize, const Frame::SharedPolygon& polygon) {
    // The offset runs from the centre of the untrimmed picture to that of the trimmed one. For 60
    // x 80 left of 100 x 100 and an offset of (5, 0), the corner is (25, 10).
    Vec2 corner((originalSize.width - rect.size.width) / 2 + offset.x,
                (originalSize.height - rect.size.height) / 2 + offset.y);
    // Ahead of the early return: showing the same picture again still undoes a content size set in
    // between.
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
    // Only the room is made here; updateMesh fills it at the next draw.
    m_meshVertices.resize(polygon ? polygon->vertices.size() : 0);
    setVerticesDirty();
}

void Sprite::updateCorners() {
    Rect trimmed = getTrimmedRect();
    Vec2 from = toContent(trimmed.origin), to = toContent({trimmed.maxX(), trimmed.maxY()});
    // Mirrored, the size turns negative: a picture from 25 to 85 in a width of 100 gives from 75,
    // to 15 and a width of -60. draw needs no special case for it.
    m_placed = {from, {to.x - from.x, to.y - from.y}};
    // Lower left, lower right, upper left, upper right, the same order in which draw fills the
    // quad.
    m_corners[0] = toTexture(trimmed.origin);
    m_corners[1] = toTexture({trimmed.maxX(), trimmed.minY()});
    m_corners[2] = toTexture({trimmed.minX(), trimmed.maxY()});
    m_corners[3] = toTexture({trimmed.maxX(), trimmed.maxY()});
    m_vertexColor = getVertexColor();
}

Vec2 Sprite::toTexture(const Vec2& inUntrimmedPicture) const {
    // Counts from the trimmed picture's lower left, while texels count downwards. m_rect keeps the
    // upright size even when turned. With origin (10, 20) and size 60 x 80, the lower left is
    // texel (10, 100) upright and (10, 20) turned.
    Vec2 in = inUntrimmedPicture - m_corner;
    // An atlas holds turned pictures lying on their right side.
    Vec2 texel = m_rect.origin + (m_rotated ? Vec2(in.y, in.x) : Vec2(in.x, m_rect.size.height - in.y));
    const Size& texture = m_texture->getSize();
    return {texel.x / texture.width, texel.y / texture.height};
}

Vec2 Sprite::toContent(const Vec2& inUntrimmedPicture) const {
    const Size& content = storedContentSize();
    Vec2 place = inUntrimmedPicture;
    if (content != m_originalSize) {
        // A picture without width has nothing to stretch, and the check avoids dividing by zero.
        place.x *= m_originalSize.width > 0 ? content.width / m_originalSize.width : 0;
        place.y *= m_originalSize.height > 0 ? content.height / m_originalSize.height : 0;
    }
    // Mirrored after stretching, as the content's width is used: 25 of 100 in a content of 200
    // becomes 50, then 150.
    if (isFlippedX()) place.x = content.width - place.x;
    if (isFlippedY()) place.y = content.height - place.y;
    return place;
}

void Sprite::updateMesh() {
    const Size& texture = m_texture->getSize();
    const Transform& world = getWorldTransform();
    Color4 color = getVertexColor();
    for (size_t i = 0; i < m_meshVertices.size(); ++i) {
        Vec2 place = world.apply(toContent(m_polygon->vertices[i]));
        // The frame's mesh coordinates are in texels, hence the division.
        const Vec2& inTexture = m_polygon->textureCoordinates[i];
        m_meshVertices[i] = {
            place.x, place.y, 0, color, inTexture.x / texture.width, inTexture.y / texture.height};
    }
}

void Sprite::draw(Renderer& renderer) {
    // Returns before takeChanges, so pending changes are still there once the texture has pixels.
    if (!m_material.texture || !m_material.texture->hasPixels()) {
        if (renderer.collectsArea()) drawArea(renderer);
        return;
    }
    Changes changes = takeChanges();
    if (m_polygon) {
        // Any change counts, movement included, as the mesh vertices contain the world transform.
        if (changes != unchanged) updateMesh();
        const auto& triangles = m_polygon->triangles;
        std::copy(
            m_meshVertices.begin(), m_meshVertices.end(),
            renderer.addTriangles(m_material, m_meshVertices.size(), triangles.data(), triangles.size()));
        return;
    }
    // The cached values don't depend on the world transform, which is applied below, so other
    // changes need no update here.
    if (changes & changed) updateCorners();
    const Transform& world = getWorldTransform();
    Vertex* quad = renderer.addQuad(m_material);
    Vec2 corner = world.apply(m_placed.origin);
    // The two sides are directions, so they take only the linear part of the transform; the
    // translation is already in corner.
    Vec2 across(world.a * m_placed.size.width, world.b * m_placed.size.width);
    Vec2 top = corner + Vec2(world.c * m_placed.size.height, world.d * m_placed.size.height);
    quad[0] = {corner.x, corner.y, 0, m_vertexColor, m_corners[0].x, m_corners[0].y};
    quad[1] = {corner.x + across.x, corner.y + across.y, 0, m_vertexColor, m_corners[1].x, m_corners[1].y};
    quad[2] = {top.x, top.y, 0, m_vertexColor, m_corners[2].x, m_corners[2].y};
    quad[3] = {top.x + across.x, top.y + across.y, 0, m_vertexColor, m_corners[3].x, m_corners[3].y};
}

void Sprite::drawArea(Renderer& renderer) const {
    const Size& size = storedContentSize();
    Vertex* vertex = renderer.addQuad({});
    // The whole content counts, including what was trimmed from a picture.
    for (const Vec2& corner : {Vec2(), Vec2(size.width, 0), Vec2(0, size.height), Vec2(size)}) {
        const Vec2 place = toWorld(corner);
        *vertex++ = {place.x, place.y, 0, {}, 0, 0};
    }
}

Rect Sprite::getPictureRect() const {
    Rect trimmed = getTrimmedRect();
    // Merging two empty rectangles gives a positive size even when flipping has swapped the
    // corners.
    return Rect(toContent(trimmed.origin), {}).merged({toContent({trimmed.maxX(), trimmed.maxY()}), {}});
}

Vertex Sprite::vertexAt(const Vec2& inContent) const {
    if (!m_texture) return {};
    const Size& content = storedContentSize();
    // Undoes toContent in reverse order, first the mirroring and then the stretching: 150 in a
    // flipped content of 200 becomes 50, then 25 of 100.
    Vec2 inPicture(isFlippedX() ? content.width - inContent.x : inContent.x,
                   isFlippedY() ? content.height - inContent.y : inContent.y);
    if (content.width > 0) inPicture.x *= m_originalSize.width / content.width;
    if (content.height > 0) inPicture.y *= m_originalSize.height / content.height;
    Vec2 place = getWorldTransform().apply(inContent), inTexture = toTexture(inPicture);
    return {place.x, place.y, 0, getVertexColor(), inTexture.x, inTexture.y};
}

}  // namespace engine
