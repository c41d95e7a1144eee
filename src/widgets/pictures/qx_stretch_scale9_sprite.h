// One picture behind other things, as large as it is told: its corners keep their size, the rest is
// stretched.
#pragma once

#include "engine/sliced_sprite.h"
#include "widgets/pictures/atlas_picture.h"
#include "widgets/widget.h"
#include "widgets/widget_touches.h"

class QXStretchScale9Sprite : public Widget<engine::SlicedSprite, ENT_STRETCH_SCALE9_SPRITE>,
                              public WidgetTouches {
public:
    static QXStretchScale9Sprite* create() { return engine::make<QXStretchScale9Sprite>(); }
    QXStretchScale9Sprite() : WidgetTouches(this, this, 49) {}

    void loadPIR(const std::string& id) { m_picture.load(id, {this, &QXStretchScale9Sprite::InitFrame}); }
    const std::string& getPicName() const { return m_picture.getId(); }

    // Touches are taken only for a function.
    void setTouchLua(const std::string& function) {
        WidgetTouches::setTouchLua(function);
        setTouchEnabled(!function.empty());
    }

private:
    void InitFrame(bool) { setFrame(m_picture.getFrame()); }

    AtlasPicture m_picture;
};

// The same without an id, for the pictures of buttons: shown whole, or grey.
class QXNormalScale9Sprite : public engine::SlicedSprite {
public:
    static QXNormalScale9Sprite* create() { return engine::make<QXNormalScale9Sprite>(); }
    static QXNormalScale9Sprite* createWithSpriteFrame(engine::Frame* frame) {
        auto* sprite = engine::make<QXNormalScale9Sprite>(frame);
        if (sprite) sprite->setSliced(false);
        return sprite;
    }

    bool getGray() const { return isGray(); }
    // Whether a place in the picture is on the visible part of it.
    bool isTouchTest(const engine::Vec2& point) const;
};
