/*
 * Taps on two overlapping nodes and records which callbacks arrive. Each node registers itself as
 * its own touch target. The test then changes swallowing, mode and the enabled state and looks at
 * both records after each step, finally doing so while a finger is down.
 */
#include "base/touch_event.h"

#include "support/stage.h"

// A node that writes down its touches.
class Touched : public engine::Node, public TouchEvent {
public:
    static Touched* create() { return engine::make<Touched>(); }

    // Accepting the touch is what makes the moved and ended calls follow.
    bool onTouchBegan(const engine::Touch&) override { return told("began"); }
    void onTouchMoved(const engine::Touch&) override { told("moved"); }
    void onTouchEnded(const engine::Touch&) override { told("ended"); }
    void onTouchesBegan(const Touches&) override { told("all began"); }
    void onTouchesEnded(const Touches&) override { told("all ended"); }

    std::vector<std::string> calls;

private:
    bool told(const char* what) {
        calls.push_back(what);
        return true;
    }
};

using Calls = std::vector<std::string>;

TEST(TouchEvent, FollowsItsSwitches) {
    Stage stage;
    Touched* below = Touched::create();
    Touched* node = Touched::create();
    stage.scene->addChild(below);
    stage.scene->addChild(node);
    // Clears both records first, so the result holds just this tap.
    auto tapped = [&] {
        below->calls.clear();
        node->calls.clear();
        stage.tap(1, 1);
        return node->calls;
    };
    for (Touched* each : {below, node}) {
        each->setTouchNode(each);
        each->setTouchEnabled(true);
        // Switching on twice must not register twice, or each call would be recorded double.
        each->setTouchEnabled(true);
    }
    EXPECT_EQ(tapped(), (Calls{"began", "ended"}));
    EXPECT_EQ(below->calls, (Calls{"began", "ended"}));
    // The node was added last and lies on top, so it is asked first and can keep the tap from the
    // one below.
    node->setSwallowsTouches(true);
    EXPECT_EQ(tapped(), (Calls{"began", "ended"}));
    EXPECT_EQ(below->calls, Calls{});

    // Changed while touches are on, and it applies to the very next tap.
    node->setTouchMode(TouchEvent::TouchMode::allAtOnce);
    EXPECT_EQ(tapped(), (Calls{"all began", "all ended"}));
    node->setTouchEnabled(false);
    EXPECT_EQ(tapped(), Calls{});

    // The switch may turn and the node may go in the middle of a touch.
    node->setTouchMode(TouchEvent::TouchMode::oneByOne);
    node->setTouchEnabled(true);
    // Sent by hand instead of tapped, to leave the touch open during the changes.
    engine::Input::getInstance().touchBegan(1, {1, 1});
    node->setSwallowsTouches(false);
    engine::Input::getInstance().touchMoved(1, {2, 2});
    EXPECT_EQ(node->calls, (Calls{"began", "moved"}));
    stage.scene->removeChild(node);
    stage.frame();
    // The touch ends after its node has left. The record isn't read any more, since the node may
    // be destroyed.
    engine::Input::getInstance().touchEnded(1, {2, 2});
}
