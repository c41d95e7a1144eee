/*
 * Runs jobs on a fixed number of threads. add() puts a job at the back of the queue and wakes one
 * thread, which takes it from the front, counts it as under way and hands it to the step function.
 * end() raises a flag, wakes all threads and joins them.
 */
#include "resource/workers.h"

#include <chrono>
#include <utility>

namespace resource {

static constexpr std::chrono::milliseconds restAfterJob{1};  // leaves the processor to the main thread

void Workers::start() {
    std::lock_guard lock(m_mutex);
    if (!m_threads.empty()) return;
    m_ended = false;
    for (int i = 0; i < m_count; ++i) m_threads.emplace_back(&Workers::run, this);
}

void Workers::add(stThreadWork work) {
    {
        std::lock_guard lock(m_mutex);
        m_queue.push_back(std::move(work));
    }
    m_wake.notify_one();
}

std::optional<stThreadWork> Workers::take() {
    std::lock_guard lock(m_mutex);
    if (m_queue.empty()) return std::nullopt;
    stThreadWork work = std::move(m_queue.front());
    m_queue.pop_front();
    return work;
}

bool Workers::isIdle() const {
    std::lock_guard lock(m_mutex);
    return m_underWay == 0 && (m_queue.empty() || m_threads.empty());
}

void Workers::run() {
    while (true) {
        stThreadWork work;
        {
            std::unique_lock lock(m_mutex);
            m_wake.wait(lock, [this] { return m_ended || !m_queue.empty(); });
            if (m_ended) return;
            work = std::move(m_queue.front());
            m_queue.pop_front();
            ++m_underWay;
        }
        // Called without the lock, so a job may itself add further jobs here.
        if (work.instance) m_step(work);
        {
            std::lock_guard lock(m_mutex);
            --m_underWay;
        }
        std::this_thread::sleep_for(restAfterJob);
    }
}

void Workers::end() {
    std::vector<std::thread> threads;
    {
        std::lock_guard lock(m_mutex);
        m_ended = true;
        // Moved out and joined without the lock, because run() needs the mutex to see m_ended and
        // to count its job down.
        threads.swap(m_threads);
    }
    m_wake.notify_all();
    for (std::thread& thread : threads) thread.join();
    std::lock_guard lock(m_mutex);
    m_queue.clear();
}

}  // namespace resource
