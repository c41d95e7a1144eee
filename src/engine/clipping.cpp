/*
 * Clips by means of the stencil, giving nested clippings bits of their own as long as some are
 * free. beginClip opens an outer group and, inside it, one for the shape; the owner then visits
 * its content, and endClip closes the outer group. In drawing, the outer group keeps and restores
 * the stencil state around it, while the inner one picks a bit, has the shape write it and makes
 * the content ask for it.
 */
#include "engine/clipping.h"

#include <algorithm>
#include <limits>

namespace engine {

void Stencil::setShape(Node* shape) {
    if (shape && shape == getShape()) return;
    removeAllChildren();
    addChild(shape);
}

void Stencil::beginClip(Renderer& renderer) {
    if (!getShape()) return;
    renderer.beginGroup(&m_clip, getParent() ? getParent()->getGlobalOrder() : 0);
    // The shape is drawn before all that it clips.
    renderer.beginGroup(&m_shape, -std::numeric_limits<float>::infinity());
    const bool collectedArea = renderer.collectsArea();
    renderer.setCollectsArea(m_alphaThreshold >= 1);
    // Stencil's own visit is empty, so the base's is named.
    Node::visit(renderer);
    renderer.setCollectsArea(collectedArea);
    renderer.endGroup();
}

static bool treeCovers(const Node& node, const Vec2& world) {
    if (!node.isVisible()) return false;
    const Node::Children& children = node.getChildren();
    return node.covers(world) || std::any_of(children.begin(), children.end(),
                                             [&](const Node* child) { return treeCovers(*child, world); });
}

// An inverted shape with an alpha threshold may have holes through which the picture shows, so it hides no
// touches.
bool Stencil::hides(const Vec2& world) const {
    if (!getShape()) return false;
    const bool covered = treeCovers(*getShape(), world);
    return m_inverted ? covered && m_alphaThreshold >= 1 : !covered;
}

void Stencil::endClip(Renderer& renderer) {
    if (getShape()) renderer.endGroup();
}

void Stencil::Shape::beginDrawing(Renderer& renderer) {
    const Renderer::StencilState& around = stencil.m_clip.around;
    // The lowest free bit: taken 0b011 gives 0b100, and taken 0xFF gives 0 once cut to 8 bits.
    bit = ~around.taken & (around.taken + 1);
    if (bit == 0) bit = 0x80;  // the stencil has 8 bits: deeper clippings share the last one
    uint8_t taken = around.taken | bit;
    // The bit starts as the opposite of what the shape writes, so it ends up set where content may
    // show, inverted or not.
    renderer.fillStencil(bit, stencil.m_inverted ? bit : 0);
    renderer.setStencil({taken, 0, bit, stencil.m_inverted ? uint8_t(0) : bit, stencil.m_alphaThreshold});
}

void Stencil::Shape::endDrawing(Renderer& renderer) {
    // Built on the state around, so the outer bits stay asked for and a nested clipping shows only
    // where it overlaps the outer ones.
    Renderer::StencilState inside = stencil.m_clip.around;
    inside.taken |= bit;
    inside.asked |= bit;
    renderer.setStencil(inside);
}

bool ClippingNode::init() {
    m_stencil = Ref<Stencil>::adopt(new Stencil);
    addProtectedChild(m_stencil);
    return true;
}

bool ClippingNode::init(Node* shape) {
    ClippingNode::init();
    setShape(shape);
    return true;
}

void ClippingNode::visit(Renderer& renderer) {
    if (!isVisible()) return;
    m_stencil->beginClip(renderer);
    Node::visit(renderer);
    m_stencil->endClip(renderer);
}

}  // namespace engine
