/*
 * Checks when a control takes a touch, and in which order its changes of look and its touch events
 * come. Pad writes both kinds into one log, so a single list shows how they interleave. Touches
 * come from the stage's tap, or step by step from Input where something has to happen between
 * press and release. The log has to outlive the touches, since the pad only points to it.
 */
#include "engine/control.h"

#include "support/stage.h"

using namespace engine;
using testing::ElementsAre;

namespace {

using Log = std::vector<std::string>;

// Writes down its looks and events.
class Pad : public Container {
public:
    static Pad* create(Log& log) {
        Pad* key = make<Pad>();
        // The hooks below write through this pointer, so it is set before the setters that might
        // change the state.
        key->m_log = &log;
        key->setContentSize({20, 20});
        key->setTouchEnabled(true);
        key->setTouchCallback([&log](Control*, TouchEvent event) {
            // The names stand in the order of TouchEvent's values, since the event's number picks
            // one.
            const char* names[] = {"began", "moved", "ended", "cancelled"};
            log.push_back(names[static_cast<int>(event)]);
        });
        return key;
    }

protected:
    void onPressStateChangedToNormal() override { m_log->push_back("normal"); }
    void onPressStateChangedToPressed() override { m_log->push_back("pressed"); }
    void onPressStateChangedToDisabled() override { m_log->push_back("disabled"); }

private:
    Log* m_log = nullptr;
};

}  // namespace

TEST(Control, TakesATouchOnlyWhereItCanBePressed) {
    struct Case {
        const char* name;
        std::function<void(Container& window, Container& frame, Control& key)> prepare;
        bool pressed;
    };
    // The last two cases shrink the frame to 10 x 10, so the tap at 20, 20 lies outside it. That
    // alone doesn't stop the touch; clipping does.
    const Case cases[] = {
        {"as it is", [](auto&, auto&, auto&) {}, true},
        {"fully transparent", [](auto&, auto&, Control& key) { key.setOpacity(0); }, true},
        {"hidden", [](auto&, auto&, Control& key) { key.setVisible(false); }, false},
        {"in something hidden", [](Container& window, auto&, auto&) { window.setVisible(false); }, false},
        {"disabled", [](auto&, auto&, Control& key) { key.setEnabled(false); }, false},
        {"in something disabled", [](Container& window, auto&, auto&) { window.setEnabled(false); }, false},
        {"not for touches", [](auto&, auto&, Control& key) { key.setTouchEnabled(false); }, false},
        {"elsewhere", [](auto&, auto&, Control& key) { key.setPosition(20, 40); }, false},
        {"outside of its frame",
         [](auto&, Container& frame, auto&) {
             frame.setContentSize({10, 10});
         },
         true},
        {"cut off by its frame",
         [](auto&, Container& frame, auto&) {
             frame.setContentSize({10, 10});
             frame.setClipping(true);
         },
         false},
    };
    Stage stage;
    for (const Case& test : cases) {
        SCOPED_TRACE(test.name);
        Ref<Container> window = Container::create(), frame = Container::create();
        Log log;
        Ref<Control> key = Pad::create(log);
        for (Container* around : {window.get(), frame.get()}) {
            around->setAnchorPoint({0, 0});
            around->setContentSize({64, 64});
        }
        key->setPosition(20, 20);
        stage.scene->addChild(window);
        window->addChild(frame);
        frame->addChild(key);
        test.prepare(*window, *frame, *key);
        // Disabling the key has already written a line, which isn't part of the tap.
        log.clear();
        stage.tap(20, 20);
        EXPECT_EQ(log, test.pressed ? Log({"pressed", "began", "normal", "ended"}) : Log());
        window->removeFromParent();
    }
}

TEST(Control, FollowsTheFinger) {
    Stage stage;
    Log log;
    Ref<Control> key = Pad::create(log);
    key->setPosition(20, 20);
    stage.scene->addChild(key);
    Input& input = Input::getInstance();
    auto take = [&] { return std::exchange(log, {}); };

    input.touchBegan(1, {20, 20});
    input.touchMoved(1, {50, 20});
    input.touchMoved(1, {22, 20});
    input.touchEnded(1, {22, 20});
    // Leaving and returning change the look before the move is told, and the release is an end
    // since the finger is back on the key.
    EXPECT_THAT(take(),
                ElementsAre("pressed", "began", "normal", "moved", "pressed", "moved", "normal", "ended"));

    input.touchBegan(1, {20, 20});
    input.touchMoved(1, {50, 20});
    input.touchEnded(1, {50, 20});
    // The look went back to normal when the finger left, so the release outside adds only the
    // cancellation.
    EXPECT_THAT(take(), ElementsAre("pressed", "began", "normal", "moved", "cancelled"));

    // Disabled under the finger: no click.
    input.touchBegan(1, {20, 20});
    key->setEnabled(false);
    input.touchEnded(1, {20, 20});
    key->setEnabled(true);
    EXPECT_THAT(take(), ElementsAre("pressed", "began", "disabled", "cancelled", "normal"));

    // Gone in its own callback, and destroyed with it.
    Control* last = key;
    // The test gives up its own hold, so the removal in the callback can destroy the control. The
    // callback still reads its captured log after that and has to survive until it returns. The
    // end of the touch isn't told any more, or the log would say so.
    key = nullptr;
    last->setTouchCallback([&](Control* control, TouchEvent event) {
        control->removeFromParent();
        log.push_back(event == TouchEvent::began ? "gone" : "still here");
    });
    stage.tap(20, 20);
    EXPECT_THAT(take(), ElementsAre("pressed", "normal", "gone"));
}
