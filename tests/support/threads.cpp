/*
 * Polls the network client, the animation cache and two kinds of pooled tasks until one pass finds
 * them all idle.
 */
#include "support/threads.h"

#include <chrono>
#include <stdexcept>
#include <thread>

#include "engine/task_pool.h"
#include "net/tcp_client.h"
#include "resource/zq_animation_cache.h"

using namespace std::chrono_literals;

static bool areIdle() {
    using engine::TaskPool;
    const TaskPool& tasks = TaskPool::getInstance();
    return c_tcp_client::getSingleton()->isIdle() && !ZQAnimationCache::getInstance().isDecoding() &&
           tasks.isIdle(TaskPool::Kind::pictures) && tasks.isIdle(TaskPool::Kind::other);
}

void waitForThreads() {
    // Real time, not the game's: a stuck thread ends the wait with an exception after a minute.
    const auto limit = std::chrono::steady_clock::now() + 60s;
    while (!areIdle()) {
        if (std::chrono::steady_clock::now() > limit)
            throw std::runtime_error("a thread of the client hangs");
        std::this_thread::sleep_for(50us);
    }
}
