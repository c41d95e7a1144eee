/*
 * Clips the drawing of a node's children by a stencil. QXClippingNode collects its figures in
 * m_shape, and visit puts the drawing of the widget between the stencil's beginClip and endClip.
 * QXPicClippingNode leaves the clipping to its base class and only supplies a picture as the
 * shape. init must run before figures are added, since it creates the stencil and the shape.
 */
#include "widgets/pictures/qx_clipping_node.h"

#include "widgets/pictures/qx_ui_sprite.h"

using engine::Size;
using engine::Vec2;

static const engine::Color4 opaque{0, 0, 0, 255};

bool QXClippingNode::init() {
    if (!Control::init()) return false;
    setLookReachesProtected(false);  // a faded widget keeps its shape
    m_stencil = engine::Stencil::create();
    addProtectedChild(m_stencil);
    initStencil();
    return true;
}

// Starts from a new ShapeNode, so earlier figures and nodes from addHoldNode drop out, and a
// changed threshold goes back to 0.5.
void QXClippingNode::initStencil() {
    m_shape = engine::ShapeNode::create();
    m_hasFigures = false;
    m_stencil->setShape(m_shape);
    m_stencil->setAlphaThreshold(0.5f);
}

void QXClippingNode::setHoldSize(const Size& size) {
    m_shape->clear();
    addHoldSize({}, size);
}

void QXClippingNode::setHoldRadius(float radius) {
    m_shape->clear();
    addHoldRadius({}, radius);
}

void QXClippingNode::addHoldSize(const Vec2& corner, const Size& size) {
    m_hasFigures = true;
    m_shape->addPolygon(
        {corner, corner + Vec2(size.width, 0), corner + Vec2(size), corner + Vec2(0, size.height)}, opaque);
}

void QXClippingNode::addHoldRadius(const Vec2& centre, float radius) {
    m_hasFigures = true;
    m_shape->addCircle(centre, radius, opaque);
}

void QXClippingNode::visit(engine::Renderer& renderer) {
    // Leaves before beginClip, so that a begun clip is always ended.
    if (!isVisible()) return;
    m_stencil->beginClip(renderer);
    Control::visit(renderer);
    m_stencil->endClip(renderer);
}

// With a picture.

bool QXPicClippingNode::init(const std::string& picture, bool inverted) {
    if (!ClippingNode::init(QXUISprite::create())) return false;
    setInverted(inverted);
    setAlphaThreshold(0.5f);
    setContentSize(loadStencil(picture));
    return true;
}

void QXPicClippingNode::SetStencilPic(const std::string& picture) {
    if (GetStencil()) loadStencil(picture);
}

QXUISprite* QXPicClippingNode::GetStencil() const {
    return dynamic_cast<QXUISprite*>(getShape());
}

Size QXPicClippingNode::loadStencil(const std::string& picture) {
    QXUISprite& stencil = *GetStencil();
    stencil.loadPIR(picture);
    const Size own = stencil.getContentSize();
    // Neither side goes below 16: a picture of 200 by 8 gives a stencil of 200 by 16, placed at
    // (100, 8).
    const Size size{std::max(own.width, 16.f), std::max(own.height, 16.f)};
    stencil.setSize(size);
    stencil.setPosition(Vec2(size) / 2);
    return size;
}
