// Calls functions every frame, every so many seconds, or once. A timer belongs to any object, named by its
// address, and is known by its member function or by a name.
#pragma once

#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/callback.h"

namespace engine {

using TimerCallback = Callback<void(float)>;

class Timers {
public:
    static constexpr int forever = -1;

    // Starts a timer; one that runs already goes on with the new interval and count. Interval 0 is every
    // frame, with the frame's time. Any other calls first after one whole interval, and after a long frame
    // once for each interval that passed, each time with the interval itself.
    void start(const void* target, const TimerCallback& callback, float interval = 0, int times = forever);
    void start(const void* target, const std::string& name, const TimerCallback& callback, float interval = 0,
               int times = forever);

    // Stopping what doesn't run does nothing.
    void stop(const void* target, const TimerCallback& callback);
    void stop(const void* target, const std::string& name);
    void stopAll(const void* target);
    bool isRunning(const void* target, const TimerCallback& callback) const;
    bool isRunning(const void* target, const std::string& name) const;

    // A paused object's timers, and those it starts meanwhile, keep their state and wait.
    void pause(const void* target);
    void resume(const void* target);

    void advance(float seconds);

private:
    struct Timer {
        const void* target;
        std::string name;
        TimerCallback callback;
        double interval;
        int times;
        double elapsed = 0;
        bool paused = false;
        bool stopped = false;
    };
    struct Target {
        std::vector<Timer*> timers;
        bool paused = false;
    };

    Timer* find(const void* target, const std::string& name, const TimerCallback& callback) const;
    void startTimer(const void* target, const std::string& name, const TimerCallback& callback,
                    float interval, int times);
    void stopTimer(Timer* timer);
    void run(Timer& timer, float seconds);
    void setPaused(const void* target, bool paused);

    std::vector<std::unique_ptr<Timer>> m_timers;  // in the order of their start
    std::unordered_map<const void*, Target> m_targets;
    bool m_anyStopped = false;
};

}  // namespace engine
