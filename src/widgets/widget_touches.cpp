/*
 * Turns touches on a node into script calls, for a tap on it or a touch that began beside it. The
 * listener is made on first need and starts switched off; setting a script's function switches it
 * on. Between the beginning of a touch and its end or cancellation, m_outsideFingers remembers
 * which fingers came down beside the widget.
 */
#include "widgets/widget_touches.h"

#include "base/clock.h"
#include "engine/control.h"
#include "lua/script.h"
#include "widgets/touch_finger.h"
#include "widgets/widget.h"

bool TapPace::accept() {
    constexpr uint32_t pause = 500;
    const uint32_t now = getCurSysTime();
    // After a tap at 1000, one at 1500 is refused and one at 1501 passes. A refused tap leaves
    // m_last alone, so quick tapping doesn't prolong the pause. The unsigned difference stays
    // right when the clock wraps round.
    if (m_last && now - *m_last <= pause) return false;
    m_last = now;
    return true;
}

WidgetTouches::WidgetTouches(engine::Node* node, const WidgetIdentity* widget, int reach)
    : m_node(node), m_widget(widget), m_reach(reach) {}

engine::TouchListener& WidgetTouches::listener() {
    if (!m_listener) {
        m_listener = engine::TouchListener::create();
        m_listener->began = {this, &WidgetTouches::onTouchBegan};
        m_listener->moved = {this, &WidgetTouches::onTouchMoved};
        m_listener->ended = {this, &WidgetTouches::onTouchEnded};
        m_listener->cancelled = {this, &WidgetTouches::onTouchCancelled};
        m_listener->swallows = true;
        m_listener->enabled = false;
        m_node->addTouchListener(m_listener);
    }
    return *m_listener;
}

void WidgetTouches::setTouchEnabled(bool enabled) {
    // Switching off touches that nobody asked for makes no listener.
    if (enabled || m_listener) listener().enabled = enabled;
}

void WidgetTouches::QXSetSwallowTouches(bool swallows) {
    listener().swallows = swallows;
    m_showsFinger = swallows;
}

void WidgetTouches::setTouchLua(const std::string& function) {
    m_tapLua = function;
    setTouchEnabled(true);
}

void WidgetTouches::setTouchOutsideLua(const std::string& function) {
    m_outsideLua = function;
    setTouchEnabled(true);
}

void WidgetTouches::callLua(const std::string& function) const {
    if (!function.empty()) LuaControl::GetInstance()->CallFunc(function, "%ui", m_widget->getThisHandleID());
}

bool WidgetTouches::onTouchBegan(const engine::Touch& touch) {
    if (!m_node->isShown()) return false;
    if (!m_node->containsWorldPoint(touch.location)) {
        if (m_outsideLua.empty()) return false;
        m_outsideFingers.push_back(touch.id);
        return true;
    }
    if (engine::Control::isCutOff(m_node, touch.location)) return false;
    if (m_showsFinger) widgets::showTouchFinger(true);
    onPressed();
    return true;
}

void WidgetTouches::onTouchEnded(const engine::Touch& touch) {
    const bool beganOutside = std::erase(m_outsideFingers, touch.id) > 0;
    // This comes before the test for visibility, so that a widget hidden under the finger still
    // leaves its pressed state.
    if (!beganOutside) onReleased();
    if (!m_node->isShown()) return;
    if (beganOutside) {
        callLua(m_outsideLua);
    } else if (!m_tapLua.empty() && static_cast<int>(touch.location.distance(touch.start)) <= m_reach &&
               m_pace.accept()) {
        // The condition asks the pace last because accept() records the tap; a drag beyond the
        // reach must not use up the half second.
        onTapped();
        callLua(m_tapLua);
    }
}

void WidgetTouches::onTouchCancelled(const engine::Touch& touch) {
    if (std::erase(m_outsideFingers, touch.id) == 0) onReleased();
}
