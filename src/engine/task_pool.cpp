/*
 * Runs work on background threads, one for each kind, and hands the completion back through the
 * main loop. Tasks of one kind run one after another in the order they were added. A mutex guards
 * each worker's queue, working flag and thread handle, and the handle also serves as the stop
 * signal.
 */
#include "engine/task_pool.h"

#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

#include "engine/main_loop.h"

namespace engine {

struct TaskPool::Task {
    std::function<void()> work;
    std::function<void()> done;
};

// One thread and what waits for it. The thread starts with the first task.
class TaskPool::Worker {
public:
    void add(std::shared_ptr<Task> task) {
        std::lock_guard lock(m_mutex);
        m_waiting.push_back(std::move(task));
        if (!m_thread.joinable()) {
            // Started under the lock: the new thread blocks on the mutex until m_thread holds it.
            // Otherwise it could find another id there and take itself for stopped.
            m_thread = std::thread([this] { work(); });
            MainLoop::getInstance().atClose([this] { stop(); });
        }
        m_wake.notify_one();
    }

    bool isIdle() {
        std::lock_guard lock(m_mutex);
        // Idle means that the work is finished; its done function may still be waiting in the main
        // loop.
        return m_waiting.empty() && !m_isWorking;
    }

private:
    void stop() {
        // Emptying m_thread tells the thread to stop. Tasks still waiting are dropped without work
        // or done being called.
        std::thread thread;
        std::deque<std::shared_ptr<Task>> dropped;
        {
            std::lock_guard lock(m_mutex);
            std::swap(m_thread, thread);
            std::swap(m_waiting, dropped);
        }
        m_wake.notify_all();
        // Joined without the lock, which the thread needs to notice the stop. A task already
        // running is finished first.
        thread.join();
    }

    void work() {
        // A thread is stopped by taking it out of m_thread, where a later task may put another.
        auto isStopped = [this] { return m_thread.get_id() != std::this_thread::get_id(); };
        std::unique_lock lock(m_mutex);
        while (true) {
            m_wake.wait(lock, [&] { return isStopped() || !m_waiting.empty(); });
            if (isStopped()) return;
            std::shared_ptr<Task> task = std::move(m_waiting.front());
            m_waiting.pop_front();
            m_isWorking = true;
            // Released during the work, so that add and isIdle don't have to wait for it.
            lock.unlock();
            task->work();
            // Posted before m_isWorking is cleared, so a worker seen as idle has already handed
            // over its last done.
            MainLoop::getInstance().post([task = std::move(task)] {
                if (task->done) task->done();
            });
            lock.lock();
            m_isWorking = false;
        }
    }

    std::mutex m_mutex;
    std::condition_variable m_wake;
    std::deque<std::shared_ptr<Task>> m_waiting;
    bool m_isWorking = false;
    std::thread m_thread;
};

TaskPool& TaskPool::getInstance() {
    // Not deleted, so no worker is destroyed at exit while its thread is still joinable, which
    // would end the program.
    static TaskPool* instance = new TaskPool;
    return *instance;
}

TaskPool::TaskPool() {
    for (auto& worker : m_workers) worker = std::make_unique<Worker>();
}

void TaskPool::run(Kind kind, std::function<void()> work, std::function<void()> done) {
    m_workers[static_cast<size_t>(kind)]->add(std::make_shared<Task>(Task{std::move(work), std::move(done)}));
}

bool TaskPool::isIdle(Kind kind) const {
    return m_workers[static_cast<size_t>(kind)]->isIdle();
}

}  // namespace engine
