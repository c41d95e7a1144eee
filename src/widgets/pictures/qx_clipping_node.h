// Widgets that show their children only inside a shape, or only outside it. They clip the drawing only: a
// child takes touches also where it isn't seen.
#pragma once

#include "engine/clipping.h"
#include "engine/control.h"
#include "engine/shape_node.h"
#include "widgets/widget.h"

class QXUISprite;

// The shape is made of rectangles, circles and the opaque parts of other nodes.
class QXClippingNode : public Widget<engine::Control, ENT_CLIPPING_NODE> {
public:
    static QXClippingNode* create() { return engine::make<QXClippingNode>(); }
    bool init() override;

    // An empty shape, with the threshold 0.5.
    void initStencil();
    // The rectangle or circle at the origin replaces the other rectangles and circles.
    void setHoldSize(const engine::Size& size);
    void setHoldRadius(float radius);
    void addHoldSize(const engine::Vec2& corner, const engine::Size& size);
    void addHoldRadius(const engine::Vec2& centre, float radius);
    void addHoldNode(engine::Node* node) { m_shape->addChild(node); }

    void setAlphaThreshold(float threshold) { m_stencil->setAlphaThreshold(threshold); }
    void setInverted(bool inverted) { m_stencil->setInverted(inverted); }
    bool isInverted() const { return m_stencil->isInverted(); }

    void visit(engine::Renderer& renderer) override;

protected:
    bool hasShape() const { return m_hasFigures || m_shape->getChildrenCount() > 0; }

private:
    engine::Ref<engine::Stencil> m_stencil;
    engine::Ref<engine::ShapeNode> m_shape;
    bool m_hasFigures = false;  // rectangles or circles
};

// The shape is a picture, named by its id.
class QXPicClippingNode : public Widget<engine::ClippingNode, ENT_PIC_CLIPPING_NODE> {
public:
    static QXPicClippingNode* create(const std::string& picture, bool inverted) {
        return engine::make<QXPicClippingNode>(picture, inverted);
    }
    bool init(const std::string& picture, bool inverted);

    void SetStencilPic(const std::string& picture);  // the node keeps its size
    QXUISprite* GetStencil() const;                  // null when a script has removed it

    bool hides(const engine::Vec2&) const override { return false; }

private:
    engine::Size loadStencil(const std::string& picture);
};
