// One picture of an atlas: where it lies in a texture, how it was turned and trimmed there, and the mesh that
// is drawn when it isn't a rectangle.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/geometry.h"
#include "engine/object.h"
#include "engine/property_list.h"
#include "engine/texture.h"

namespace engine {

// Triangles that cover the visible part of a picture.
struct Polygon {
    std::vector<Vec2> vertices;            // in the untrimmed picture, from its lower left corner
    std::vector<Vec2> textureCoordinates;  // in pixels of the texture, from its upper left corner
    std::vector<uint16_t> triangles;       // indices, three for each
    Rect rect;                             // around the vertices

    // From the rows of numbers that atlases store: x and y in turn, from the upper left corner. Rows that
    // don't belong together give an empty polygon.
    static Polygon create(const Size& originalSize, const std::vector<int>& vertices,
                          const std::vector<int>& textureCoordinates, const std::vector<int>& triangles);
    bool isEmpty() const { return triangles.empty(); }

    bool contains(const Vec2& point) const;  // in one of its triangles
    // What lies within a rectangle, with its vertices counted from a new origin.
    Polygon cut(const Rect& part, const Vec2& newOrigin) const;
    void addVertex(const Vec2& vertex, const Vec2& inTexture);
};

class Frame : public Object {
public:
    // The texture may be null. The rectangle counts from the texture's upper left corner; its size is that of
    // the picture as shown, also when the atlas holds it turned by 90 degrees clockwise. The offset leads
    // from the centre of the untrimmed picture to that of the trimmed one.
    static Frame* create(Texture* texture, const Rect& rect) { return make<Frame>(texture, rect); }
    static Frame* create(Texture* texture, const Rect& rect, bool rotated, const Vec2& offset,
                         const Size& originalSize) {
        return make<Frame>(texture, rect, rotated, offset, originalSize);
    }
    // From an entry of the "frames" of a property list of format 0 to 3; null for any other
    // and for an entry that says nothing.
    static Frame* create(Texture* texture, const PropertyList& entry, int format) {
        return make<Frame>(texture, entry, format);
    }
    bool init(Texture* texture, const Rect& rect);
    bool init(Texture* texture, const Rect& rect, bool rotated, const Vec2& offset, const Size& originalSize);
    bool init(Texture* texture, const PropertyList& entry, int format);

    Texture* getTexture() const { return m_texture; }
    void setTexture(Texture* texture) { m_texture = texture; }
    const Rect& getRect() const { return m_rect; }
    void setRect(const Rect& rect) { m_rect = rect; }
    bool isRotated() const { return m_rotated; }
    const Vec2& getOffset() const { return m_offset; }
    const Size& getOriginalSize() const { return m_originalSize; }

    // Null for a rectangular picture. Frames and sprites share it.
    using SharedPolygon = std::shared_ptr<const Polygon>;
    const SharedPolygon& getPolygon() const { return m_polygon; }
    void setPolygon(Polygon polygon);
    void clearPolygon() { m_polygon = nullptr; }

    // Where a sprite that shows the frame puts its anchor, if the atlas says so.
    const std::optional<Vec2>& getAnchorPoint() const { return m_anchor; }
    void setAnchorPoint(const Vec2& anchor) { m_anchor = anchor; }
    // The part that a 9-slice sprite stretches in both directions, from the upper left corner of the
    // untrimmed picture; without size when the atlas says nothing.
    const Rect& getCentre() const { return m_centre; }
    void setCentre(const Rect& centre) { m_centre = centre; }

    // Copies: the whole, or what lies in a part measured from the upper left corner of the untrimmed picture.
    // A cut picture is as large as the part; a masked one stays as large as it was, and empty outside the
    // part.
    virtual Frame* clone() const;
    Frame* cut(const Rect& part) const;
    Frame* mask(const Rect& part) const;

private:
    Frame* withPart(const Rect& part, const Rect& whole) const;

    Ref<Texture> m_texture;
    Rect m_rect;
    bool m_rotated = false;
    Vec2 m_offset;
    Size m_originalSize;
    SharedPolygon m_polygon;
    std::optional<Vec2> m_anchor;
    Rect m_centre;
};

}  // namespace engine
