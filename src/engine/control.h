// What the player presses: the common base of buttons, boxes, sliders, lists and their like.
#pragma once

#include "engine/frame.h"
#include "engine/node.h"

namespace engine {

// How a touch on a control goes on. Ended: lifted on the control; cancelled: lifted elsewhere, or taken away.
enum class TouchEvent { began, moved, ended, cancelled };

class Control : public Node {
public:
    using TouchCallback = Callback<void(Control*, TouchEvent)>;

    bool init() override;

    // A disabled control shows that and takes no touch, nor does any control inside it.
    virtual void setEnabled(bool enabled);
    bool isEnabled() const { return m_enabled; }
    void setTouchEnabled(bool enabled);
    bool isTouchEnabled() const { return m_listener != nullptr; }
    // Whether a touch that it takes goes no further.
    void setSwallowsTouches(bool swallows);
    bool isSwallowsTouches() const { return m_swallows; }
    // The look of being pressed.
    void setHighlighted(bool highlighted);
    bool isHighlighted() const { return m_highlighted; }

    void setTouchCallback(const TouchCallback& callback) { m_touchCallback = callback; }

    // Whether the control takes the size of each new picture, or keeps the one that was set. Pictures fill it
    // either way.
    void setSizeFollowsPicture(bool follows) { m_sizeFollowsPicture = follows; }
    bool isSizeFollowsPicture() const { return m_sizeFollowsPicture; }
    void setContentSize(const Size& size) override;

    // One touch, in the order of TouchEvent.
    virtual bool onTouchBegan(const Touch& touch);
    virtual void onTouchMoved(const Touch& touch);
    virtual void onTouchEnded(const Touch& touch);
    virtual void onTouchCancelled(const Touch& touch);

    // The steps by which a press is taken: it can be pressed as far as visibility and switches go, all the
    // way up; the place in the world is on it; no node around it hides that place.
    bool isPressable() const;
    virtual bool isHit(const Vec2& world) const { return containsWorldPoint(world); }
    bool isCutOff(const Vec2& world) const { return isCutOff(this, world); }
    static bool isCutOff(const Node* node, const Vec2& world);
    bool canPress(const Vec2& world) const;  // all of them
    // Takes the press: the control looks pressed, the controls around it learn of the touch, the callback is
    // called.
    void beginPress(const Touch& touch);
    // The touch belongs to somebody else from now on; here it will end as cancelled.
    virtual void losePress();
    // Whether it follows the finger itself, so that a list around it stays still.
    virtual bool keepsTouch() const { return false; }

    void onExit() override;

protected:
    // The three looks.
    virtual void onPressStateChangedToNormal() {}
    virtual void onPressStateChangedToPressed() {}
    virtual void onPressStateChangedToDisabled() {}
    void showPressState();  // the one that holds now

    // Places the pictures after a change of size.
    virtual void arrange() {}
    // For a new picture of this size.
    void takePictureSize(const Size& size);

    // Told of the touches on a control inside, which as a rule don't come here by themselves: a list scrolls
    // under a finger that came down on a button. Handed on upwards.
    virtual void onInnerTouch(Control* inner, TouchEvent event, const Touch& touch);

private:
    static Control* findControlAbove(const Node* node);
    void endPress(TouchEvent event, const Touch& touch);
    void tellAbove(TouchEvent event, const Touch& touch);

    Ref<TouchListener> m_listener;
    TouchCallback m_touchCallback;
    bool m_enabled = true;
    bool m_swallows = true;
    bool m_highlighted = false;
    bool m_pressLost = false;
    bool m_sizeFollowsPicture = true;
};

// What a control can show: a frame, the frame of a name in the frame cache, or else a picture file. Null when
// there is none.
class Picture : public Ref<Frame> {
public:
    Picture() = default;
    Picture(std::nullptr_t) {}
    Picture(Frame* frame) : Ref(frame) {}
    Picture(const Ref<Frame>& frame) : Ref(frame) {}
    Picture(const std::string& name);
    Picture(const char* name) : Picture(std::string(name)) {}
};

// A control made of pictures, which grows a little while it is pressed.
class PictureControl : public Control {
public:
    bool init() override;

    // By how much a press enlarges the control: 0.1 is a tenth.
    void setPressZoom(float zoom) { m_pressZoom = zoom; }
    float getPressZoom() const { return m_pressZoom; }

protected:
    // Puts a piece in the middle of the control, enlarged while the control is pressed.
    void place(Node* piece) const;

private:
    float m_pressZoom = 0.1f;
};

// A plain control with a size, to hold others. It may show only what lies inside its rectangle.
class Container : public Control {
public:
    static Container* create() { return make<Container>(); }

    void setClipping(bool clips) { m_clips = clips; }
    bool isClipping() const { return m_clips; }
    void visit(Renderer& renderer) override;
    bool hides(const Vec2& world) const override { return m_clips && !containsWorldPoint(world); }

private:
    bool m_clips = false;
};

}  // namespace engine
