/*
 * Sizes scenes and layers to the window when they are initialised, and ties a layer's touch
 * functions to a listener that exists only while touch is on. The listener pointer is itself the
 * switch that isTouchEnabled reads, so the swallow setting is kept apart in m_swallows and copied
 * into each new listener.
 */
#include "engine/scene.h"

#include "engine/view.h"

namespace engine {

static void coverWindow(Node& node) {
    node.setPlacedByCorner(true);
    node.setAnchorPoint({0.5f, 0.5f});
    node.setContentSize(View::getInstance().getWindowSize());
}

bool Scene::init() {
    coverWindow(*this);
    return true;
}

bool Layer::init() {
    coverWindow(*this);
    return true;
}

void Layer::setTouchEnabled(bool enabled) {
    if (enabled == isTouchEnabled()) return;
    if (!enabled) {
        removeListener(m_touchListener);
        m_touchListener = nullptr;
        return;
    }
    m_touchListener = TouchListener::create();
    m_touchListener->began = {this, &Layer::onTouchBegan};
    m_touchListener->moved = {this, &Layer::onTouchMoved};
    m_touchListener->ended = {this, &Layer::onTouchEnded};
    m_touchListener->cancelled = {this, &Layer::onTouchCancelled};
    m_touchListener->swallows = m_swallows;
    addTouchListener(m_touchListener);
}

void Layer::setSwallowsTouches(bool swallows) {
    m_swallows = swallows;
    if (m_touchListener) m_touchListener->swallows = swallows;
}

bool Layer::onTouchBegan(const Touch&) {
    return true;
}

}  // namespace engine
