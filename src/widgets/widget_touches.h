// The touches on a picture of a window, and what scripts hear of them: a tap, or a touch beside it. A widget
// is touched where the player sees it: not when it is hidden, nor where a list around it cuts it off.
#pragma once

#include <optional>
#include <string>
#include <vector>

#include "engine/node.h"

class WidgetIdentity;

// Lets one tap through in half a second of the game's clock.
class TapPace {
public:
    bool accept();

private:
    std::optional<uint32_t> m_last;
};

class WidgetTouches {
public:
    // The scripts' functions, called with the widget's handle. Setting one switches the touches on.
    void setTouchLua(const std::string& function);
    void setTouchOutsideLua(const std::string& function);

    void setTouchEnabled(bool enabled);
    bool getTouchEnabled() const { return m_listener && m_listener->enabled; }
    // Whether the widget keeps its touches from what lies below. If so, it has the map show the mark under
    // the finger.
    void QXSetSwallowTouches(bool swallows);

    virtual bool onTouchBegan(const engine::Touch& touch);
    virtual void onTouchMoved(const engine::Touch&) {}
    virtual void onTouchEnded(const engine::Touch& touch);
    virtual void onTouchCancelled(const engine::Touch& touch);

protected:
    // The finger may move this far in a tap.
    WidgetTouches(engine::Node* node, const WidgetIdentity* widget, int reach);
    ~WidgetTouches() = default;

    // What the widget itself does: a finger came down on it, left it or was taken away, made a tap.
    virtual void onPressed() {}
    virtual void onReleased() {}
    virtual void onTapped() {}
    void callLua(const std::string& function) const;

private:
    engine::TouchListener& listener();

    engine::Node* m_node;
    const WidgetIdentity* m_widget;
    engine::Ref<engine::TouchListener> m_listener;  // null until somebody asks for touches
    std::string m_tapLua, m_outsideLua;
    std::vector<int> m_outsideFingers;  // those that came down beside the widget
    bool m_showsFinger = false;
    int m_reach;
    TapPace m_pace;
};
