// Gives a class that is also a node the touches at that node, through virtual functions.
#pragma once

#include <vector>

#include "engine/node.h"

class TouchEvent {
public:
    enum class TouchMode { oneByOne, allAtOnce };
    using Touches = std::vector<engine::Touch>;

    TouchEvent() = default;
    TouchEvent(const TouchEvent&) = delete;
    TouchEvent& operator=(const TouchEvent&) = delete;

    // The node whose place in the scene counts. It isn't owned and has to outlive the enabled touches.
    void setTouchNode(engine::Node* node);
    engine::Node* getTouchNode() const { return m_touchNode; }

    // All three may change at any time.
    void setTouchEnabled(bool enabled);
    bool isTouchEnabled() const { return m_touchEnabled; }
    virtual void setTouchMode(TouchMode mode);
    virtual TouchMode getTouchMode() const { return m_touchMode; }
    virtual void setSwallowsTouches(bool swallows);
    virtual bool isSwallowsTouches() const { return m_swallowsTouches; }

    // One by one: a touch that is claimed goes on to the other three.
    virtual bool onTouchBegan(const engine::Touch&) { return true; }
    virtual void onTouchMoved(const engine::Touch&) {}
    virtual void onTouchEnded(const engine::Touch&) {}
    virtual void onTouchCancelled(const engine::Touch&) {}

    // All at once.
    virtual void onTouchesBegan(const Touches&) {}
    virtual void onTouchesMoved(const Touches&) {}
    virtual void onTouchesEnded(const Touches&) {}
    virtual void onTouchesCancelled(const Touches&) {}

protected:
    ~TouchEvent();

private:
    void listen();
    void stopListening();

    engine::Node* m_touchNode = nullptr;
    engine::Ref<engine::Object> m_listener;  // while the touches are enabled
    bool m_touchEnabled = false;
    bool m_swallowsTouches = false;
    TouchMode m_touchMode = TouchMode::oneByOne;
};
