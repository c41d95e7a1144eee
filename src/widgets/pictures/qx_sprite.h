// A picture of the resource packages, which may still be loading: it has its size at once, and shows as soon
// as it can.
#pragma once

#include "engine/sprite.h"
#include "resource/qx_sprite_frame.h"

class QXSprite : public engine::Sprite {
public:
    // An unknown name gives an empty one, a null frame gives null.
    static QXSprite* create(const std::string& name = "");
    static QXSprite* createWithSpriteFrame(QXSpriteFrame* frame);
    static QXSprite* createWithTexture(QXTexture2D* texture) { return engine::make<QXSprite>(texture); }

    void setSpriteFrame(QXSpriteFrame* frame);
    void setDisplayFrame(QXSpriteFrame* frame) { setSpriteFrame(frame); }
    void ResetTexture(QXTexture2D* texture) { init(texture); }
    void clearTexture2D() { setTexture(nullptr); }

    bool getGray() const { return isGray(); }
    // Whether a place in the picture is on the visible part of it.
    bool isTouchTest(const engine::Vec2& point) const;

    void draw(engine::Renderer& renderer) override;

private:
    void updateLoad(float);
    bool showLoaded();

    engine::Ref<QXSpriteFrame> m_pending;  // asked for, not yet shown
};
