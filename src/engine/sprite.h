// A picture in the scene: a frame of an atlas, a texture or a part of one.
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/drawn_node.h"
#include "engine/frame.h"

namespace engine {

class Sprite : public DrawnNode {
public:
    // Null when the file can't be read or the frame is null. A texture without pixels, or none, draws
    // nothing.
    static Sprite* create() { return make<Sprite>(); }
    static Sprite* create(const std::string& file) { return make<Sprite>(file); }
    static Sprite* create(Frame* frame) { return make<Sprite>(frame); }
    static Sprite* create(Texture* texture) { return make<Sprite>(texture); }
    static Sprite* create(Texture* texture, const Rect& rect) { return make<Sprite>(texture, rect); }

    // On a live sprite these also reset anchor, visibility, opacity, scale and position; all else stays.
    bool init() override;
    bool init(const std::string& file);
    bool init(Frame* frame);
    bool init(Texture* texture);
    bool init(Texture* texture, const Rect& rect);

    // The picture. Each sets the content size too; another content size stretches the picture.
    virtual void setFrame(Frame* frame);
    virtual void setTexture(Texture* texture);  // the whole of it; null leaves the size as it is
    void setTextureRect(const Rect& rect, bool rotated = false);
    Texture* getTexture() const { return m_texture; }
    const Rect& getTextureRect() const { return m_rect; }
    bool isTextureRectRotated() const { return m_rotated; }
    // The mesh of the frame; null for a rectangular picture.
    const Frame::SharedPolygon& getPolygon() const { return m_polygon; }

    void draw(Renderer& renderer) override;
    bool covers(const Vec2& world) const override { return containsWorldPoint(world); }

    // For nodes that draw parts of the picture themselves: how it is drawn, where in the content it lies
    // (what was trimmed is outside), and the vertex for a place there.
    const Material& getMaterial() const { return m_material; }
    Rect getPictureRect() const;
    Vec2 toContent(const Vec2& inUntrimmedPicture) const;
    Vertex vertexAt(const Vec2& inContent) const;

protected:
    const Size& getUntrimmedSize() const { return m_originalSize; }
    // The trimmed picture in the untrimmed one, from the lower left; and a place there in the texture, from 0
    // to 1.
    Rect getTrimmedRect() const { return {m_corner, m_rect.size}; }
    Vec2 toTexture(const Vec2& inUntrimmedPicture) const;

private:
    void drawArea(Renderer& renderer) const;
    void reset();
    void show(Texture* texture, const Rect& rect, bool rotated, const Vec2& offset, const Size& originalSize,
              const Frame::SharedPolygon& polygon);
    void updateCorners();
    void updateMesh();

    // The quad, known after a change: its place in the content (mirrored: of negative size), its corners in
    // the texture, its colour.
    Rect m_placed;
    Vec2 m_corners[4];
    Color4 m_vertexColor;
    Ref<Texture> m_texture;
    Frame::SharedPolygon m_polygon;
    std::vector<Vertex> m_meshVertices;
    Rect m_rect;    // as in a frame
    Vec2 m_corner;  // of the trimmed picture in the untrimmed one, from the lower left
    Size m_originalSize;
    bool m_rotated = false;
};

}  // namespace engine
