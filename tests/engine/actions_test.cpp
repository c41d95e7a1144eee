/*
 * Runs actions on nodes of a small stage, whose frames are given their length by hand, and checks
 * how the nodes look or what was logged in which order. Values are compared half way and at the
 * end. Probes write down their start, progress and stop, which shows how sequences, groups and
 * repetitions pass on the time that a member leaves over. Further tests play pictures on a sprite
 * and let a step stop, replace or remove what is running. Nothing moves between frames, so each
 * check follows the frame that it is about.
 */
#include "engine/actions.h"

#include "engine/sprite.h"
#include "support/pictures.h"

using namespace engine;
using testing::ElementsAre;

namespace {

using Log = std::vector<std::string>;

// Writes down what happens to it.
class Probe : public IntervalAction {
public:
    static Probe* create(Log& log, const std::string& name, float seconds) {
        return make<Probe>(log, name, seconds);
    }
    // The log is neither copied nor owned. It has to outlive the action, because stop() still
    // writes to it.
    bool init(Log& log, const std::string& name, float seconds) {
        m_log = &log;
        m_name = name;
        return initWithDuration(seconds);
    }
    void startWithTarget(Node* target) override {
        IntervalAction::startWithTarget(target);
        m_log->push_back(m_name + " starts");
    }
    // Progress runs from 0 to 1. Two decimals keep the expected texts short and free of rounding
    // noise.
    void update(float progress) override {
        char text[40];
        // A name too long for the buffer is cut off.
        std::snprintf(text, sizeof(text), "%s %.2f", m_name.c_str(), progress);
        m_log->push_back(text);
    }
    void stop() override {
        IntervalAction::stop();
        m_log->push_back(m_name + " stops");
    }

private:
    Log* m_log = nullptr;
    std::string m_name;
};

Call* call(std::function<void()> function) {
    return Call::create(std::move(function));
}

}  // namespace

TEST(Actions, ReachTheirValuesExactly) {
    // The defaults are the state that each node is given below, so a case names only what its
    // action changes, and {} means that nothing has changed.
    struct Look {
        Vec2 position{10, 10};
        float rotation = 30;
        Vec2 scale{1, 1};
        int opacity = 255;
        bool visible = true;
        bool operator==(const Look&) const = default;
    };
    struct Case {
        const char* name;
        // Builds a new action for each call, as every case runs once with two seconds and once
        // with none.
        std::function<Action*(float seconds)> make;
        Look halfWay, end;
    };
    const Vec2 there(20, 50);
    // Some values half way: the jump is at 30 on its straight line plus its full height of 8,
    // which is 38. The turn from 30 to 750 is at 390, so full turns aren't cut short. The fade is
    // at 127.5, which is rounded to 128.
    const Case cases[] = {
        {"move to", [&](float s) { return MoveTo::create(s, there); }, {{15, 30}}, {there}},
        {"move by",
         [&](float s) {
             return MoveBy::create(s, {4, -6});
         },
         {{12, 7}},
         {{14, 4}}},
        {"two moves by",
         [&](float s) {
             // Both members move the same node at once. Each adds its own share, (2, 0) and (0, 1)
             // half way, instead of overwriting what the other did.
             return Together::create({MoveBy::create(s, {4, 0}), MoveBy::create(s, {0, 2})});
         },
         {{12, 11}},
         {{14, 12}}},
        {"jump", [&](float s) { return JumpTo::create(s, there, 8, 1); }, {{15, 38}}, {there}},
        {"rotate to", [&](float s) { return RotateTo::create(s, 750); }, {{10, 10}, 390}, {{10, 10}, 750}},
        {"rotate by", [&](float s) { return RotateBy::create(s, -40); }, {{10, 10}, 10}, {{10, 10}, -10}},
        {"scale",
         [&](float s) { return ScaleTo::create(s, 3, 0); },
         {{10, 10}, 30, {2, 0.5f}},
         {{10, 10}, 30, {3, 0}}},
        {"fade out",
         [&](float s) { return FadeTo::out(s); },
         {{10, 10}, 30, {1, 1}, 128},
         {{10, 10}, 30, {1, 1}, 0}},
        {"delay, then hide",
         [&](float s) {
             // Hiding takes no time and comes only when the delay is over, so half way nothing has
             // changed.
             return Sequence::create({Delay::create(s), Hide::create()});
         },
         {},
         {{10, 10}, 30, {1, 1}, 255, false}},
        {"eased",
         [&](float s) {
             // Half way the curve is at 1 - 2^-5 = 31/32, and 31/32 of the way from 10 to 42 is
             // 31, which gives 41.
             return Ease::create(Ease::Curve::exponentialOut, MoveTo::create(s, {10, 42}));
         },
         {{10, 41}},
         {{10, 42}}},
        {"a sequence, eased",
         [&](float s) {
             // The curve bends the time of the whole sequence, not of each member. Half way it
             // stands at 1 - cos(45°) = 0.2929, still within the first move: 10 + 10 * 0.5858 =
             // 15.858, the same as 10 + 20 * 0.2929.
             return Ease::create(Ease::Curve::sineIn, Sequence::create({MoveTo::create(s / 2, {10, 20}),
                                                                        MoveTo::create(s / 2, {10, 30})}));
         },
         {{10, 10 + 20 * 0.29289323f}},
         {{10, 30}}},
    };
    Stage stage;
    for (const Case& test : cases) {
        for (float seconds : {2.f, 0.f}) {
            SCOPED_TRACE(std::string(test.name) + " in " + std::to_string(seconds));
            Ref<Node> node = Node::create();
            stage.scene->addChild(node);
            node->setPosition(10, 10);
            node->setRotation(30);
            auto look = [&] {
                return Look{node->getPosition(),
                            node->getRotation(),
                            {node->getScaleX(), node->getScaleY()},
                            node->getOpacity(),
                            node->isVisible()};
            };
            node->runAction(test.make(seconds));
            // Half of the two seconds. An action without length is already at its end after this
            // frame.
            stage.frame(1);
            if (seconds > 0) {
                // Eased heights aren't exact in floating point, so y alone is compared with a
                // tolerance. It is then replaced by the expected value, and all the rest has to be
                // equal.
                EXPECT_NEAR(look().position.y, test.halfWay.position.y, 0.001);
                Look rounded = look();
                rounded.position.y = test.halfWay.position.y;
                EXPECT_EQ(rounded, test.halfWay);
                // Runs far past the end, 8 seconds in all, to see that the values stop at their
                // goal and don't overshoot.
                stage.frame(7);
            }
            EXPECT_EQ(look(), test.end);
            EXPECT_EQ(node->getRunningActionsCount(), 0u);
        }
    }
}

TEST(Actions, MembersRunByTheirOwnTime) {
    Log log;
    Stage stage;
    Ref<Node> node = Node::create();
    stage.scene->addChild(node);
    auto probe = [&](const char* name, float seconds) { return Probe::create(log, name, seconds); };
    auto say = [&](const char* text) { return call([&log, text] { log.push_back(text); }); };
    // Returns the log and leaves it empty, so each check sees only what came since the last one.
    auto take = [&] { return std::exchange(log, {}); };

    // One long frame crosses the first members and lands inside the last.
    node->runAction(Sequence::create({probe("a", 1), probe("none", 0), say("hello"), probe("b", 4)}));
    stage.frame(0.5f);
    EXPECT_THAT(take(), ElementsAre("a starts", "a 0.50"));
    // The 2.5 seconds are shared out: "a" needs 0.5 to finish, "none" and the call need nothing,
    // and the remaining 2 are half of the 4 that "b" takes.
    stage.frame(2.5f);
    EXPECT_THAT(take(), ElementsAre("a 1.00", "a stops", "none starts", "none 1.00", "none stops", "hello",
                                    "b starts", "b 0.50"));
    // Only the member that is running is stopped. Those before it have had their stop already.
    node->stopAllActions();
    EXPECT_THAT(take(), ElementsAre("b stops"));

    // A group is as long as its longest member, here 2 seconds, so 0.5 of the 2.5 are left for
    // "next".
    node->runAction(
        Sequence::create({Together::create({probe("long", 2), probe("short", 1)}), probe("next", 1)}));
    stage.frame(2.5f);
    EXPECT_THAT(take(), ElementsAre("long starts", "long 1.00", "long stops", "short starts", "short 1.00",
                                    "short stops", "next starts", "next 0.50"));
    node->stopAllActions();
    take();

    node->runAction(Sequence::create({Repeat::create(probe("r", 1), 2), say("done")}));
    // The first round takes 1 second and the second begins with the 0.5 left over.
    stage.frame(1.5f);
    EXPECT_THAT(take(), ElementsAre("r starts", "r 1.00", "r stops", "r starts", "r 0.50"));
    // Ends the second round exactly, and what follows still comes in the same frame.
    stage.frame(0.5f);
    EXPECT_THAT(take(), ElementsAre("r 1.00", "r stops", "done"));

    // Endless repetition of something that takes no time comes once a frame.
    node->runAction(Repeat::endless(say("again")));
    stage.frames(2, 5);
    EXPECT_THAT(take(), ElementsAre("again", "again"));
}

TEST(Actions, PlayFrames) {
    Stage stage(4, 4);
    std::vector<Ref<Frame>> frames;
    for (char letter : std::string("rgb"))
        frames.emplace_back(Frame::create(textureOf({std::string(1, letter)}), Rect(0, 0, 1, 1)));
    Ref<Sprite> sprite = Sprite::create();
    // The middle of the pixel (1, 1), which the picture of one pixel then covers.
    sprite->setPosition(1.5f, 1.5f);
    stage.scene->addChild(sprite);
    sprite->runAction(Repeat::create(FrameAnimation::create(frames, 0.2f), 2));
    std::string seen;
    for (int i = 0; i < 7; ++i) {
        // The first step is half a picture long, so each look falls in the middle of one: at 0.1,
        // 0.3, 0.5 and so on. Two rounds of three pictures end after 1.2 seconds, and the look at
        // 1.3 finds the last picture still there.
        stage.frame(i == 0 ? 0.1f : 0.2f);
        seen += shown(stage, 1, 1, 1, 1).front();
    }
    EXPECT_EQ(seen, "rgbrgbb");
}

// The step runs inside a sequence, in an endless repetition, in a group, so all three are at work
// when it takes their action away. "side" has to be stopped once, and "later" must not start,
// which is why no expected log names it.
TEST(Actions, AStepMayStopStartAndRemove) {
    struct Case {
        const char* name;
        std::function<void(Node& node, Log& log)> step;
        Log log;
    };
    const Case cases[] = {
        {"stops all",
         [](Node& node, Log&) { node.stopAllActions(); },
         {"side starts", "side 0.10", "side stops"}},
        {"stops all and starts another",
         [](Node& node, Log& log) {
             node.stopAllActions();
             // The new action has to survive the stop of the others and begin at 0.00.
             node.runAction(Probe::create(log, "new", 1));
         },
         {"side starts", "side 0.10", "side stops", "new starts", "new 0.00"}},
        {"removes the node",
         [](Node& node, Log&) { node.removeFromParent(); },
         {"side starts", "side 0.10", "side stops"}},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.name);
        Log log;
        Stage stage;
        // Removing the node from the scene may therefore end it while its own step is still
        // running.
        Node* node = Node::create();  // held by the scene alone
        stage.scene->addChild(node);
        stage.frame();
        Action* side = Probe::create(log, "side", 1);
        Action* later = Probe::create(log, "later", 1);
        node->runAction(Together::create(
            {side, Repeat::endless(Sequence::create({call([&, node] { test.step(*node, log); }), later}))}));
        stage.frames(2);
        EXPECT_EQ(log, test.log);
    }

    bool later = false;
    Stage stage;
    // Unlike in the cases above, the test holds the node, so it can still be looked at after its
    // removal.
    Ref<Node> node = Node::create();
    stage.scene->addChild(node);
    node->runAction(Sequence::create({RemoveSelf::create(), call([&] { later = true; })}));
    stage.frames(2);
    EXPECT_EQ(node->getParent(), nullptr);
    EXPECT_EQ(node->getRunningActionsCount(), 0u);
    EXPECT_FALSE(later);
    // Only the reference of this test is left: neither the scene nor the sequence that was cut
    // short holds the node any longer.
    EXPECT_EQ(node->getReferenceCount(), 1);
}
