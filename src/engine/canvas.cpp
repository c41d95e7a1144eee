/*
 * Draws nodes into a texture through a framebuffer of its own. open() makes the GPU objects on
 * first use; clear() and begin() then push the canvas as the renderer's target, and clear() or
 * end() pops it again. Each begin() therefore needs its end(), and nested ones must close in
 * reverse order.
 */
#include "engine/canvas.h"

#include <GLES3/gl3.h>

#include <utility>

namespace engine {

bool Canvas::init(int width, int height) {
    m_width = width;
    m_height = height;
    m_texture = Ref<Texture>::adopt(new Texture);
    // Failing here for an empty size is what makes create() answer null.
    return width > 0 && height > 0;
}

// The GPU's part is made when it is first needed in a context.
void Canvas::open() {
    if (m_framebuffer) return;
    m_texture->fill(m_width, m_height, nullptr);
    m_framebuffer = GpuName(GpuName::Kind::framebuffer);
    glBindFramebuffer(GL_FRAMEBUFFER, m_framebuffer);
    glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, m_texture->getGpuName(), 0);
    m_stencil = GpuName(GpuName::Kind::renderbuffer);
    glBindRenderbuffer(GL_RENDERBUFFER, m_stencil);
    // Nothing asks for depth, which takes four times the memory, but not every driver takes a stencil without
    // it.
    constexpr std::pair<GLenum, GLenum> kinds[] = {{GL_STENCIL_INDEX8, GL_STENCIL_ATTACHMENT},
                                                   {GL_DEPTH24_STENCIL8, GL_DEPTH_STENCIL_ATTACHMENT}};
    // The stencil alone is tried first, and the loop stops at the first format the driver accepts.
    // The combined attachment of the second try covers the stencil point too, so it replaces what
    // the first one left there.
    for (const auto& [format, attachment] : kinds) {
        glRenderbufferStorage(GL_RENDERBUFFER, format, m_width, m_height);
        glFramebufferRenderbuffer(GL_FRAMEBUFFER, attachment, GL_RENDERBUFFER, m_stencil);
        if (glCheckFramebufferStatus(GL_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE) break;
    }
}

void Canvas::clear(const Color4& color) {
    open();
    Renderer& renderer = Renderer::getInstance();
    renderer.pushTarget({m_framebuffer, m_width, m_height, {}, {}});
    renderer.clear(color);
    renderer.popTarget();
}

void Canvas::begin(const Rect& world, const Transform& transform) {
    // The texture was made without pixels, so the first drawing starts from a clear one. Later
    // calls don't clear, and pictures add up until clear() is called.
    if (!m_framebuffer) clear();
    Renderer& renderer = Renderer::getInstance();
    renderer.pushTarget({m_framebuffer, m_width, m_height, world, transform});
    renderer.beginPicture();
}

void Canvas::end() {
    Renderer& renderer = Renderer::getInstance();
    renderer.endPicture();
    renderer.popTarget();
}

void Canvas::draw(Node& node) {
    const Node* parent = node.getParent();
    // Undoes the place of the parent: a node at (10, 20) in a parent moved by (100, 50) stands at
    // (110, 70) in the world and lands on pixel (10, 20).
    begin(Rect(0, 0, m_width, m_height), parent ? parent->getWorldTransform().inverted() : Transform());
    node.visit(Renderer::getInstance());
    end();
}

Color4 Canvas::readPixel(int x, int y) const {
    if (!m_framebuffer || x < 0 || y < 0 || x >= m_width || y >= m_height) return {0, 0, 0, 0};
    uint8_t pixel[4] = {};
    glBindFramebuffer(GL_READ_FRAMEBUFFER, m_framebuffer);
    // In a canvas 100 high, y = 0 reads row 99.
    glReadPixels(x, m_height - 1 - y, 1, 1, GL_RGBA, GL_UNSIGNED_BYTE, pixel);  // its rows start at the top
    glBindFramebuffer(GL_READ_FRAMEBUFFER, 0);
    return {pixel[0], pixel[1], pixel[2], pixel[3]};
}

}  // namespace engine
