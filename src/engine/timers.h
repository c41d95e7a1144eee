// Calls functions every frame, every so many seconds, or once. A timer belongs to any object, named by its
// address, and is known by its member function or by a name.
#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/callback.h"

namespace engine {

using TimerCallback = Callback<void(float)>;

// Counts the frames, so that nothing is charged for time before it started. A frame is given the seconds
// since the one before it began; so what starts inside a frame counts from the frame after the next.
class FrameClock {
public:
    void beginFrame() { ++m_frame, m_inFrame = true; }
    void endFrame() { m_inFrame = false; }

    // The first frame whose seconds count for something that starts now.
    uint64_t nextStart() const { return m_inFrame ? m_frame + 2 : 0; }
    float charge(uint64_t start, float seconds) const { return m_frame >= start ? seconds : 0; }

private:
    uint64_t m_frame = 0;
    bool m_inFrame = false;
};

class Timers {
public:
    static constexpr int forever = -1;

    // Starts a timer; one that runs already goes on with the new interval and count. Interval 0 is every
    // frame, with the frame's time. Any other calls first after one whole interval, and after a long frame
    // once for each interval that passed, each time with the interval itself.
    void start(const void* target, const TimerCallback& callback, float interval = 0, int times = forever);
    void start(const void* target, const std::string& name, const TimerCallback& callback, float interval = 0,
               int times = forever, Object* held = nullptr);  // held while it is called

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
    FrameClock& getClock() { return m_clock; }

private:
    struct Timer {
        const void* target;
        std::string name;
        TimerCallback callback;
        double interval;
        int times;
        Object* held;
        uint64_t clockStart;
        double elapsed = 0;
        bool paused = false;
        bool stopped = false;
    };
    struct Target {
        std::vector<Timer*> timers;
        bool paused = false;
    };

    Timer* find(const void* target, const std::string& name, const TimerCallback& callback) const;
    void stopTimer(Timer* timer);
    void run(Timer& timer, float seconds);
    void setPaused(const void* target, bool paused);

    std::vector<std::unique_ptr<Timer>> m_timers;  // in the order of their start
    std::unordered_map<const void*, Target> m_targets;
    bool m_anyStopped = false;
    FrameClock m_clock;
};

}  // namespace engine
