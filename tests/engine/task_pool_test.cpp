/*
 * Gives work to the pool and runs frames on the main thread, where the completions are called. The
 * second test closes the main loop in the middle of the work.
 */
#include "engine/task_pool.h"

#include <atomic>

#include "support/frames.h"

using engine::MainLoop;
using engine::TaskPool;
using Kind = TaskPool::Kind;

TEST(TaskPool, DoesTheWorkOfAKindInOrderAndCompletesOnTheMainThread) {
    MainLoop& loop = MainLoop::getInstance();
    // The workers write to worked without a lock. That holds only because tasks of one kind run
    // one after another.
    std::vector<int> worked, done;
    for (int i = 0; i < 100; ++i) {
        TaskPool::getInstance().run(
            Kind::other,
            [&, i] {
                EXPECT_FALSE(loop.isMainThread());
                worked.push_back(i);
            },
            [&, i] {
                EXPECT_TRUE(loop.isMainThread());
                done.push_back(i);
            });
    }
    ASSERT_TRUE(framesUntil([&] { return done.size() == 100; }));
    EXPECT_EQ(worked, done);
    EXPECT_TRUE(std::is_sorted(done.begin(), done.end()));
}

TEST(TaskPool, ClosingWaitsForWhatRunsAndDropsTheRest) {
    std::atomic<bool> began = false, ended = false;
    // Its count tells whether a task that never ran was destroyed along with what it had captured.
    auto held = std::make_shared<int>();
    TaskPool& pool = TaskPool::getInstance();
    pool.run(Kind::other, [&] {
        began = true;
        // Long enough that close() comes while this task still runs and has to wait for it.
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
        ended = true;
    });
    pool.run(Kind::other, [held] { ADD_FAILURE() << "began after the end"; });
    while (!began) std::this_thread::yield();
    MainLoop::getInstance().close();
    EXPECT_TRUE(ended);
    EXPECT_EQ(held.use_count(), 1);

    // After closing, the pool must take new work and complete it.
    bool again = false;
    pool.run(
        Kind::other, [] {}, [&] { again = true; });
    EXPECT_TRUE(framesUntil([&] { return again; }));
    MainLoop::getInstance().close();
}
