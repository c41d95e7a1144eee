// What is shown at one time, and the full-window layers of which it is made.
#pragma once

#include "engine/node.h"

namespace engine {

// The root of a tree of nodes, as large as the window.
class Scene : public Node {
public:
    static Scene* create() { return make<Scene>(); }
    bool init() override;
};

// As large as the window, placed by its lower left corner, scaled and turned about its centre. With the touch
// switch on it receives touches through its four functions.
class Layer : public Node {
public:
    static Layer* create() { return make<Layer>(); }
    bool init() override;

    void setTouchEnabled(bool enabled);
    bool isTouchEnabled() const { return m_touchListener != nullptr; }
    void setSwallowsTouches(bool swallows);
    bool isSwallowsTouches() const { return m_swallows; }

    virtual bool onTouchBegan(const Touch& touch);
    virtual void onTouchMoved(const Touch& /*touch*/) {}
    virtual void onTouchEnded(const Touch& /*touch*/) {}
    virtual void onTouchCancelled(const Touch& /*touch*/) {}

private:
    Ref<TouchListener> m_touchListener;
    bool m_swallows = false;
};

}  // namespace engine
