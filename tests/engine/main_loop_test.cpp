/*
 * Runs the main loop frame by frame and compares what happened, in order, with a list of short
 * strings. Scenes and callbacks write into one vector, which is declared before the Stage because
 * scenes also write to it when they are destroyed. In a frame, timers come first, then posted
 * calls, then updates, and objects nobody keeps go at its end. The last test needs no loop: it
 * advances its Timers by hand.
 */
#include "engine/main_loop.h"

#include "support/stage.h"

using namespace engine;
using testing::ElementsAre;

namespace {

// Notes what happens to it, in one list for all.
struct Witness : Scene {
    static Ref<Witness> create(std::vector<std::string>& told, const std::string& name) {
        Witness* witness = make<Witness>();
        witness->told = &told;
        witness->name = name;
        return witness;
    }
    ~Witness() override { told->push_back(name + " gone"); }
    void onEnter() override {
        Scene::onEnter();
        bool running = MainLoop::getInstance().getRunningScene() == this;
        told->push_back(name + (running ? " in" : " in too early"));
    }
    void onExit() override {
        told->push_back(name + " out");
        Scene::onExit();
    }
    void update(float) override { told->push_back(name + " update"); }

    std::vector<std::string>* told;
    std::string name;
};

}  // namespace

TEST(MainLoop, ReplacesScenesAtTheNextFrame) {
    std::vector<std::string> told;
    Stage stage;
    stage.loop.replaceScene(Witness::create(told, "first"));
    stage.loop.replaceScene(Witness::create(told, "second"));
    EXPECT_THAT(told, ElementsAre());
    stage.frame();
    // Of two requests before one frame the later wins, and first goes without having entered or
    // left.
    EXPECT_THAT(told, ElementsAre("second in", "first gone"));

    told.clear();
    Ref<Witness> kept = Witness::create(told, "kept");
    kept->startUpdates();
    stage.loop.replaceScene(kept);
    stage.frame();
    EXPECT_THAT(told, ElementsAre("second out", "second gone", "kept in", "kept update"));

    told.clear();
    // Without a scene to follow, kept leaves but lives on through the test's own reference. When
    // it returns it is updated again without another startUpdates.
    stage.loop.replaceScene(nullptr);
    stage.frame();
    stage.loop.replaceScene(kept);
    stage.frame();
    EXPECT_THAT(told, ElementsAre("kept out", "kept in", "kept update"));
    kept = nullptr;
}

TEST(MainLoop, RunsAFrameInItsOrder) {
    std::vector<std::string> told;
    Stage stage;
    Ref<Witness> scene = Witness::create(told, "scene");
    stage.loop.replaceScene(scene);
    stage.frame();
    told.clear();
    scene->startUpdates();
    int owner = 0;
    stage.loop.getTimers().start(
        &owner,
        [&](float) {
            told.push_back("timer");
            stage.loop.post([&] {
                told.push_back("posted");
                // Posted while posted calls run, so it waits: the first frame ends without it and
                // the second has it before the update. The timer was started for one call and
                // isn't heard again.
                stage.loop.post([&] { told.push_back("next frame's"); });
            });
        },
        0, 1);
    stage.frame();
    EXPECT_THAT(told, ElementsAre("timer", "posted", "scene update"));
    stage.frame();
    EXPECT_THAT(told, ElementsAre("timer", "posted", "scene update", "next frame's", "scene update"));
}

TEST(MainLoop, ObjectsLiveToTheFramesEnd) {
    std::vector<std::string> told;
    Stage stage;
    stage.loop.post([&] { Witness::create(told, "loose"); });
    stage.loop.post([&] { told.push_back("still there"); });
    stage.frame();
    EXPECT_THAT(told, ElementsAre("still there", "loose gone"));

    Node* elsewhere = nullptr;
    // Made on another thread, the node isn't let go at the end of the loop's frame, so the test
    // has to release it itself.
    std::thread([&] { elsewhere = Node::create(); }).join();
    stage.frame();
    EXPECT_EQ(elsewhere->getReferenceCount(), 1);  // the maker's own
    elsewhere->release();
}

TEST(Timers, CatchUpAndEndFromInside) {
    Timers timers;
    int owner = 0;
    std::vector<float> calls;
    struct Counter : Object {
        void tick(float) {
            if (++ticks == 3) timers->stop(this, {this, &Counter::tick});
        }
        Timers* timers;
        int ticks = 0;
    } counter;
    counter.timers = &timers;

    timers.start(
        &owner, "interval", [&](float seconds) { calls.push_back(seconds); }, 0.25f);
    timers.start(&counter, {&counter, &Counter::tick}, 0.1f);
    timers.advance(0.2f);
    EXPECT_THAT(calls, ElementsAre());
    EXPECT_EQ(counter.ticks, 2);
    // The interval has seen 0.8 seconds now: three calls of 0.25, with 0.05 left over. The counter
    // would have six more ticks due but stops itself from inside its third.
    timers.advance(0.6f);
    EXPECT_THAT(calls, ElementsAre(0.25f, 0.25f, 0.25f));
    EXPECT_EQ(counter.ticks, 3);
    EXPECT_FALSE(timers.isRunning(&counter, {&counter, &Counter::tick}));

    timers.pause(&owner);
    timers.start(
        &owner, "once",
        [&](float) {
            calls = {};
            // Started under the name of the timer that is just running, and with no interval to
            // wait for, it still leaves the current advance alone: calls is empty after that one
            // and holds 7 after the next.
            timers.start(
                &owner, "once", [&](float) { calls = {7}; }, 0, 1);
        },
        0, 1);
    timers.advance(1);
    // The owner is paused, and a timer started meanwhile waits as well.
    EXPECT_EQ(calls.size(), 3);
    timers.stop(&owner, "interval");
    timers.stop(&owner, "interval");
    timers.resume(&owner);
    timers.advance(1);
    EXPECT_THAT(calls, ElementsAre());
    timers.advance(1);
    timers.advance(1);
    EXPECT_THAT(calls, ElementsAre(7));
}
