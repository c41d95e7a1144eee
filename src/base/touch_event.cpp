/*
 * Keeps at most one listener at the touch node and replaces it when the node or the mode changes.
 * Both kinds of listener hand their events to this object's virtual functions. The settings are
 * stored even while touches are disabled, and listen() applies them later.
 */
#include "base/touch_event.h"

#include "engine/touch.h"

using engine::MultiTouchListener;
using engine::TouchListener;

TouchEvent::~TouchEvent() {
    // The listener's callbacks point to this object, so they have to go with it.
    stopListening();
}

void TouchEvent::setTouchNode(engine::Node* node) {
    // Comes before the new node is stored: the listener is removed from the node in m_touchNode.
    stopListening();
    m_touchNode = node;
    if (m_touchEnabled) listen();
}

void TouchEvent::setTouchEnabled(bool enabled) {
    if (enabled == m_touchEnabled) return;
    m_touchEnabled = enabled;
    if (enabled) {
        listen();
    } else {
        stopListening();
    }
}

void TouchEvent::setTouchMode(TouchMode mode) {
    if (mode == m_touchMode) return;
    m_touchMode = mode;
    if (m_touchEnabled) listen();
}

void TouchEvent::setSwallowsTouches(bool swallows) {
    m_swallowsTouches = swallows;
    // Without a listener the cast gives null; the stored value then reaches the next one-by-one
    // listener through listen().
    if (auto* listener = dynamic_cast<TouchListener*>(m_listener.get())) listener->swallows = swallows;
}

void TouchEvent::listen() {
    stopListening();
    // The touches stay enabled without a node, and setTouchNode() catches up on listening.
    if (!m_touchNode) return;
    if (m_touchMode == TouchMode::oneByOne) {
        auto* listener = TouchListener::create();
        listener->swallows = m_swallowsTouches;
        listener->began = {this, &TouchEvent::onTouchBegan};
        listener->moved = {this, &TouchEvent::onTouchMoved};
        listener->ended = {this, &TouchEvent::onTouchEnded};
        listener->cancelled = {this, &TouchEvent::onTouchCancelled};
        m_touchNode->addTouchListener(listener);
        m_listener = listener;
    } else {
        auto* listener = MultiTouchListener::create();
        listener->began = {this, &TouchEvent::onTouchesBegan};
        listener->moved = {this, &TouchEvent::onTouchesMoved};
        listener->ended = {this, &TouchEvent::onTouchesEnded};
        listener->cancelled = {this, &TouchEvent::onTouchesCancelled};
        m_touchNode->addTouchListener(listener);
        m_listener = listener;
    }
}

void TouchEvent::stopListening() {
    if (m_listener) m_touchNode->removeListener(m_listener);
    m_listener = nullptr;
}
