// Work off the main thread, with its completion on the main thread. Each kind of work has a thread of its
// own, which does one task after another in the order they were given. When the main loop closes, the tasks
// that run are waited for and the others dropped.
#pragma once

#include <array>
#include <functional>
#include <memory>

namespace engine {

class TaskPool {
public:
    enum class Kind { pictures, sounds, other, count };

    static TaskPool& getInstance();

    // From any thread. Both functions are destroyed on the main thread, so they may hold engine objects.
    void run(Kind kind, std::function<void()> work, std::function<void()> done = nullptr);
    // Whether all work of this kind is done; its completions may still wait for the next frame.
    bool isIdle(Kind kind) const;

private:
    struct Task;
    class Worker;

    TaskPool();

    std::array<std::unique_ptr<Worker>, static_cast<size_t>(Kind::count)> m_workers;
};

}  // namespace engine
