// The picture of a creature's body, with the looks that it takes on the map: lit up when it is chosen, grey,
// or outlined.
#pragma once

#include "widgets/pictures/zv_sprite_with_hue.h"

class QXBaseSprite : public ZVSpriteWithHue {
public:
    static QXBaseSprite* create() { return engine::make<QXBaseSprite>(); }
    static QXBaseSprite* createWithSpriteFrame(engine::Frame* frame) {
        return engine::make<QXBaseSprite>(frame);
    }
    static QXBaseSprite* createWithTexture(engine::Texture* texture) {
        return engine::make<QXBaseSprite>(texture);
    }

    void setSpriteFrame(engine::Frame* frame) { setFrame(frame); }
    void setDisplayFrame(engine::Frame* frame) { setFrame(frame); }
    void ResetTexture(engine::Texture* texture) { init(texture); }
    void clearTexture2D() { setTexture(nullptr); }

    void setGray(bool on);  // ends the outlined look, too
    bool getGray() const { return m_gray; }
    virtual void setHightlight(bool on);
    virtual void setHslMode(int mode);  // 128: outlined; others change nothing

    // For the kinds of creatures: what being chosen and being grey means to them.
    virtual void setSelect(bool) {}
    virtual void addGray(bool) {}

    // A program that draws an edge around the picture, with its values, to be put on a sprite.
    engine::ShaderValues* getStrokeProgramState(float outlineSize, const engine::Color3& outlineColor,
                                                const engine::Size& textureSize,
                                                const engine::Color3& foregroundColor) const;

    // Whether a place in the picture is on the visible part of it.
    bool isTouchTest(const engine::Vec2& point) const;

private:
    bool m_gray = false;
};
