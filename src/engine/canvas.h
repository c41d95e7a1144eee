// A texture that nodes are drawn into, and whose pixels can be read back. When the drawing context is lost it
// is empty until it is drawn into again.
#pragma once

#include "engine/node.h"
#include "engine/renderer.h"

namespace engine {

class Canvas : public Object {
public:
    // In pixels; null without any.
    static Canvas* create(int width, int height) { return make<Canvas>(width, height); }
    bool init(int width, int height);

    int getWidth() const { return m_width; }
    int getHeight() const { return m_height; }

    // Fills it with a colour, usually with none.
    void clear(const Color4& color = {0, 0, 0, 0});
    // Draws a node as it stands in its parent; a place there is the pixel of the same numbers.
    void draw(Node& node);
    // The same for whatever is visited between the two calls: shows a part of the world, after the transform.
    void begin(const Rect& world, const Transform& transform = {});
    void end();

    // The premultiplied colour of a pixel, counted from the lower left corner; none outside.
    Color4 readPixel(int x, int y) const;
    Texture* getTexture() const { return m_texture; }

private:
    void open();

    Ref<Texture> m_texture;
    int m_width = 0, m_height = 0;
    GpuName m_framebuffer, m_stencil;
};

}  // namespace engine
