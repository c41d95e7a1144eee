/*
 * Turns touches into a pressed look and callbacks. The listener made by setTouchEnabled brings a
 * touch to onTouchBegan, which takes it only if canPress agrees; moves then switch the highlight
 * as the finger leaves and returns, and endPress decides between ended and cancelled. At each step
 * the nearest control above is told before the control's own callback is called. m_highlighted and
 * m_pressLost carry the press from step to step, and showPressState picks the look.
 */
#include "engine/control.h"

#include "engine/frame_cache.h"
#include "engine/renderer.h"
#include "engine/texture_cache.h"

namespace engine {

bool Control::init() {
    setAnchorPoint({0.5f, 0.5f});
    setLookReachesProtected(true);
    return true;
}

// Switches.

void Control::setEnabled(bool enabled) {
    if (std::exchange(m_enabled, enabled) == enabled) return;
    // Cleared directly, so that the look changes once, below, and not twice.
    m_highlighted = false;
    showPressState();
}

void Control::setHighlighted(bool highlighted) {
    highlighted = highlighted && m_enabled;
    // A new press ends the loss of an earlier one.
    if (highlighted) m_pressLost = false;
    if (std::exchange(m_highlighted, highlighted) != highlighted) showPressState();
}

void Control::showPressState() {
    if (!m_enabled) {
        onPressStateChangedToDisabled();
    } else if (m_highlighted) {
        onPressStateChangedToPressed();
    } else {
        onPressStateChangedToNormal();
    }
}

void Control::setTouchEnabled(bool enabled) {
    if (enabled == isTouchEnabled()) return;
    if (!enabled) {
        removeListener(m_listener);
        m_listener = nullptr;
        losePress();
        return;
    }
    m_listener = TouchListener::create();
    m_listener->began = {this, &Control::onTouchBegan};
    m_listener->moved = {this, &Control::onTouchMoved};
    m_listener->ended = {this, &Control::onTouchEnded};
    m_listener->cancelled = {this, &Control::onTouchCancelled};
    // A value set while there was no listener has waited in m_swallows.
    m_listener->swallows = m_swallows;
    addTouchListener(m_listener);
}

void Control::setSwallowsTouches(bool swallows) {
    m_swallows = swallows;
    if (m_listener) m_listener->swallows = swallows;
}

void Control::onExit() {
    m_pressLost = false;
    setHighlighted(false);
    Node::onExit();
}

// Size.

void Control::setContentSize(const Size& size) {
    Node::setContentSize(size);
    arrange();
}

void Control::takePictureSize(const Size& size) {
    // A size that was never set gives way even when pictures aren't followed: a first picture of
    // 64 x 32 makes the control 64 x 32, and a later one of 100 x 100 is fitted into that.
    if (m_sizeFollowsPicture || storedContentSize() == Size()) {
        setContentSize(size);
    } else {
        arrange();
    }
}

// Touches.

bool Control::isPressable() const {
    if (!isShown()) return false;
    // Climbs until it meets a disabled control or runs out of controls; only the latter, a null,
    // means pressable.
    const Control* control = this;
    while (control && control->m_enabled) control = findControlAbove(control);
    return !control;
}

bool Control::isCutOff(const Node* node, const Vec2& world) {
    // Begins with the parent, so a node isn't asked whether it hides itself.
    const Node* around = node->getParent();
    while (around && !around->hides(world)) around = around->getParent();
    return around;
}

Control* Control::findControlAbove(const Node* node) {
    for (Node* above = node->getParent(); above; above = above->getParent()) {
        if (auto* control = dynamic_cast<Control*>(above)) return control;
    }
    return nullptr;
}

// What rules out most comes first.
bool Control::canPress(const Vec2& world) const {
    return isVisible() && isHit(world) && isPressable() && !isCutOff(world);
}

bool Control::onTouchBegan(const Touch& touch) {
    if (!canPress(touch.location)) return false;
    beginPress(touch);
    return true;
}

void Control::beginPress(const Touch& touch) {
    setHighlighted(true);
    tellAbove(TouchEvent::began, touch);
    m_touchCallback(this, TouchEvent::began);
}

void Control::losePress() {
    m_pressLost = true;
    setHighlighted(false);
}

void Control::onTouchMoved(const Touch& touch) {
    // After losePress the finger can't win the highlight back by returning.
    if (!m_pressLost) setHighlighted(isHit(touch.location));
    tellAbove(TouchEvent::moved, touch);
    m_touchCallback(this, TouchEvent::moved);
}

void Control::onTouchEnded(const Touch& touch) {
    endPress(TouchEvent::ended, touch);
}

void Control::onTouchCancelled(const Touch& touch) {
    endPress(TouchEvent::cancelled, touch);
}

void Control::endPress(TouchEvent event, const Touch& touch) {
    // Has to be worked out before the highlight goes. A finger lifted elsewhere, or after
    // losePress, gives the callback cancelled, while the control above gets the event as it came.
    bool pressed = m_highlighted && event == TouchEvent::ended && isHit(touch.location);
    m_pressLost = false;
    setHighlighted(false);
    tellAbove(event, touch);
    m_touchCallback(this, pressed ? TouchEvent::ended : TouchEvent::cancelled);
}

// The control above is held during the call: unless it claimed the touch itself, nothing else keeps it alive.
void Control::tellAbove(TouchEvent event, const Touch& touch) {
    if (const Ref<Control> above = findControlAbove(this)) above->onInnerTouch(this, event, touch);
}

void Control::onInnerTouch(Control* inner, TouchEvent event, const Touch& touch) {
    // Passes on the control that has the touch, not this one in between.
    if (const Ref<Control> above = findControlAbove(this)) above->onInnerTouch(inner, event, touch);
}

// Pictures.

Picture::Picture(const std::string& name) {
    if (name.empty()) return;
    Frame* frame = FrameCache::getInstance().find(name);
    // A file is tried only when no frame has the name; its whole texture then becomes the frame.
    Texture* texture = frame ? nullptr : TextureCache::getInstance().load(name);
    if (texture) frame = Frame::create(texture, Rect({}, texture->getSize()));
    Ref::operator=(frame);
}

bool PictureControl::init() {
    if (!Control::init()) return false;
    setTouchEnabled(true);
    return true;
}

void PictureControl::place(Node* piece) const {
    const Size& size = storedContentSize();
    piece->setAnchorPoint({0.5f, 0.5f});
    piece->setPosition(size.width / 2, size.height / 2);
    // Only the piece is scaled, around its middle: with a zoom of 0.1 a piece 100 wide shows as
    // 110, 5 more on either side, and the control keeps its size.
    piece->setScale(isHighlighted() ? 1 + m_pressZoom : 1);
}

// Container.

void Container::visit(Renderer& renderer) {
    if (!m_clips || !isVisible()) return Control::visit(renderer);
    renderer.beginClip(getWorldTransform().apply(Rect({}, storedContentSize())), getGlobalOrder());
    Control::visit(renderer);
    renderer.endClip();
}

}  // namespace engine
