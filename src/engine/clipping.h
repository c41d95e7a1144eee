// Drawing that shows only inside a shape, or only outside it. Any node can be the shape: a picture, a
// drawing, with children and actions of its own.
#pragma once

#include "engine/node.h"
#include "engine/renderer.h"

namespace engine {

// The shape itself, for nodes that clip inside their own visit. It is a protected child of such a node, so it
// moves, enters and exits with it, and is seen only through what it clips:
//
//     m_stencil->beginClip(renderer);
//     Node::visit(renderer);
//     m_stencil->endClip(renderer);
class Stencil : public Node {
public:
    static Stencil* create() { return make<Stencil>(); }

    // The shape, in the owner's space; null for none, which clips nothing.
    void setShape(Node* shape);
    Node* getShape() const { return getChildrenCount() > 0 ? getChildren().front() : nullptr; }
    // Shows what lies outside.
    void setInverted(bool inverted) { m_inverted = inverted; }
    bool isInverted() const { return m_inverted; }
    // Below 1 only what is more opaque belongs to the shape; at 1 all of its area does, whatever its opacity.
    void setAlphaThreshold(float threshold) { m_alphaThreshold = threshold; }
    float getAlphaThreshold() const { return m_alphaThreshold; }

    void beginClip(Renderer& renderer);
    void endClip(Renderer& renderer);
    void visit(Renderer& /*renderer*/) override {}  // switched off: only the clip draws the shape
    // For the owner's own `hides`, so that touches are cut off like the picture.
    bool hides(const Vec2& world) const override;

private:
    // While the shape is drawn into the stencil.
    struct Shape final : DrawGroup {
        explicit Shape(Stencil& stencil) : stencil(stencil) {}
        void beginDrawing(Renderer& renderer) override;
        void endDrawing(Renderer& renderer) override;
        Stencil& stencil;
        uint8_t bit = 0;
    };
    // While shape and content are drawn.
    struct Clip final : DrawGroup {
        void beginDrawing(Renderer& renderer) override { around = renderer.getStencil(); }
        void endDrawing(Renderer& renderer) override { renderer.setStencil(around); }
        Renderer::StencilState around;
    };

    Shape m_shape{*this};
    Clip m_clip;
    bool m_inverted = false;
    float m_alphaThreshold = 1;
};

// Clips its children.
class ClippingNode : public Node {
public:
    static ClippingNode* create(Node* shape = nullptr) { return make<ClippingNode>(shape); }
    bool init() override;
    bool init(Node* shape);

    void setShape(Node* shape) { m_stencil->setShape(shape); }
    Node* getShape() const { return m_stencil->getShape(); }
    void setInverted(bool inverted) { m_stencil->setInverted(inverted); }
    bool isInverted() const { return m_stencil->isInverted(); }
    void setAlphaThreshold(float threshold) { m_stencil->setAlphaThreshold(threshold); }
    float getAlphaThreshold() const { return m_stencil->getAlphaThreshold(); }

    void visit(Renderer& renderer) override;
    bool hides(const Vec2& world) const override { return m_stencil->hides(world); }

private:
    Ref<Stencil> m_stencil;
};

}  // namespace engine
