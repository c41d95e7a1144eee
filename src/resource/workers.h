// Threads that do the jobs of one queue, in the order in which they came.
#pragma once

#include <condition_variable>
#include <deque>
#include <mutex>
#include <optional>
#include <string>
#include <thread>
#include <vector>

#include "resource/thread_instance.h"

struct stThreadWork {
    CThreadInstance* instance = nullptr;
    std::string key;
};

namespace resource {

class Workers {
public:
    using Step = void (*)(const stThreadWork&);
    Workers(int count, Step step) : m_count(count), m_step(step) {}

    // A second start changes nothing. Jobs may be added before.
    void start();
    void add(stThreadWork work);
    std::optional<stThreadWork> take();
    bool isIdle() const;  // no job is under way, and none waits for a thread that was started
    // Waits for the jobs under way and drops the others.
    void end();

private:
    void run();

    const int m_count;
    const Step m_step;
    mutable std::mutex m_mutex;  // for all below
    std::condition_variable m_wake;
    std::deque<stThreadWork> m_queue;
    int m_underWay = 0;
    bool m_ended = false;
    std::vector<std::thread> m_threads;
};

}  // namespace resource
