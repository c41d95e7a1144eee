// The picture of a window, named by its id. It can be placed, sized and coloured before it has arrived, shows
// all of itself or a part, and answers taps.
#pragma once

#include "widgets/pictures/atlas_picture.h"
#include "widgets/pictures/zv_sprite_with_hue.h"
#include "widgets/widget.h"
#include "widgets/widget_touches.h"

class QXUISprite : public Widget<ZVSpriteWithHue, ENT_UI_SPRITE>, public WidgetTouches {
public:
    static QXUISprite* create() { return engine::make<QXUISprite>(); }
    // With a picture, in its own size or stretched to another one.
    static QXUISprite* create(const std::string& id, const engine::Size& size = {});
    QXUISprite();

    // Picture. Without a size it has its own, which is known at once when the picture is listed. What was
    // shown before stays until the new one arrives.
    void loadPIR(const std::string& id, const engine::Size& size = {});
    engine::Size getContentSize() const override;
    const std::string& getPicName() const { return m_picture.getId(); }
    static engine::Frame* GetPIRPic(const std::string& id) { return AtlasPicture::find(id); }
    void setClipRect(const engine::Rect& part);  // in pixels, from the upper left corner
    void setGray(bool gray);
    bool getGray() const { return isGray(); }

    // The size as shown: the picture is scaled to it, now or when it arrives. One that was placed by its
    // upper left corner keeps that on arrival.
    void setSize(const engine::Size& size);

    // A place from the parent's upper left corner, y downwards, taken when the picture arrives late.
    void SetWindowsPos(bool on, const engine::Vec2& position);
    bool IsWindowPos() const { return m_hasWindowPosition; }

    // Touches, besides those of every picture: a function for the finger's coming down, the sound of a tap,
    // and a picture that grows under the finger.
    void SetTouchBeginLua(const std::string& function) { m_touchBeginLua = function; }
    void setSoundKey(int sound) { m_sound = sound; }
    void SetTouchAction(bool grows) { m_growsPressed = grows; }
    void SetTouchScale(float more) { m_pressedScale = more > -1 ? more : -0.9f; }

private:
    void InitFrame(bool late);
    void fitTo(const engine::Size& size);
    engine::Vec2 wayToCorner() const;
    void onPressed() override;
    void onReleased() override;
    void onTapped() override;
    void scaleTo(const engine::Vec2& scale);

    AtlasPicture m_picture;
    engine::Size m_naturalSize{1, 1};  // published as the node's user data
    // Sizes that wait for the picture: that of loadPIR, and that of setSize, which wins.
    engine::Size m_requestedSize, m_deferredSize;
    engine::Vec2 m_baseScale{1, 1};
    bool m_isPending = true;
    bool m_hasWindowPosition = false;
    engine::Vec2 m_windowPosition;
    std::string m_touchBeginLua;
    int m_sound = clickSound;
    bool m_growsPressed = false;
    float m_pressedScale = 0.2f;
};
