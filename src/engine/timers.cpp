/*
 * Runs timed callbacks from advance, in the order in which the timers were started. m_timers owns
 * the timers, while m_targets finds them by the address of their object, which serves only as a
 * key. Stopping unlinks a timer from its target at once but merely marks it; advance deletes the
 * marked ones after its loop, so a callback may stop any timer, its own included.
 */
#include "engine/timers.h"

#include <algorithm>

namespace engine {

Timers::Timer* Timers::find(const void* target, const std::string& name,
                            const TimerCallback& callback) const {
    auto found = m_targets.find(target);
    if (found == m_targets.end()) return nullptr;
    for (Timer* timer : found->second.timers) {
        // A named timer is known by its name alone, an unnamed one by its callback, so the two
        // never match each other.
        if (name.empty() ? timer->name.empty() && timer->callback == callback : timer->name == name)
            return timer;
    }
    return nullptr;
}

void Timers::start(const void* target, const TimerCallback& callback, float interval, int times) {
    start(target, "", callback, interval, times);
}

void Timers::start(const void* target, const std::string& name, const TimerCallback& callback, float interval,
                   int times, Object* held) {
    if (!callback || times == 0) return;
    Timer* timer = find(target, name, callback);
    if (timer) {
        // The elapsed time stays: 0.8 seconds into an interval of 1, a change to 0.5 makes the
        // timer due when it next runs.
        timer->callback = callback;
        timer->interval = interval;
        timer->times = times;
        return;
    }
    Target& owner = m_targets[target];
    m_timers.push_back(
        std::make_unique<Timer>(Timer{target, name, callback, interval, times, held, m_clock.nextStart()}));
    timer = m_timers.back().get();
    timer->paused = owner.paused;
    owner.timers.push_back(timer);
}

void Timers::stop(const void* target, const TimerCallback& callback) {
    if (Timer* timer = find(target, "", callback)) stopTimer(timer);
}

void Timers::stop(const void* target, const std::string& name) {
    if (Timer* timer = name.empty() ? nullptr : find(target, name, nullptr)) stopTimer(timer);
}

void Timers::stopTimer(Timer* timer) {
    timer->stopped = m_anyStopped = true;
    auto owner = m_targets.find(timer->target);
    if (owner == m_targets.end()) return;
    std::erase(owner->second.timers, timer);
    // A paused target keeps its empty entry, so that timers it starts later wait too.
    if (owner->second.timers.empty() && !owner->second.paused) m_targets.erase(owner);
}

void Timers::stopAll(const void* target) {
    auto owner = m_targets.find(target);
    if (owner == m_targets.end()) return;
    for (Timer* timer : owner->second.timers) timer->stopped = m_anyStopped = true;
    // A pause is forgotten with the entry.
    m_targets.erase(owner);
}

bool Timers::isRunning(const void* target, const TimerCallback& callback) const {
    return find(target, "", callback) != nullptr;
}

bool Timers::isRunning(const void* target, const std::string& name) const {
    return !name.empty() && find(target, name, nullptr) != nullptr;
}

void Timers::pause(const void* target) {
    setPaused(target, true);
}
void Timers::resume(const void* target) {
    setPaused(target, false);
}

void Timers::setPaused(const void* target, bool paused) {
    auto found = m_targets.find(target);
    if (found == m_targets.end()) {
        if (paused) m_targets[target].paused = true;
        return;
    }
    found->second.paused = paused;
    for (Timer* timer : found->second.timers) {
        // Only timers that were paused get a new start, so resuming twice changes nothing.
        if (std::exchange(timer->paused, paused) && !paused) timer->clockStart = m_clock.nextStart();
    }
    if (!paused && found->second.timers.empty()) m_targets.erase(found);
}

void Timers::advance(float seconds) {
    // By index: callbacks start and stop timers. Those started now wait for the next frame.
    for (size_t i = 0, count = m_timers.size(); i < count; ++i) run(*m_timers[i], seconds);
    if (!m_anyStopped) return;
    std::erase_if(m_timers, [](const auto& timer) { return timer->stopped; });
    m_anyStopped = false;
}

void Timers::run(Timer& timer, float seconds) {
    if (timer.stopped || timer.paused) return;
    const bool everyFrame = timer.interval <= 0;
    const Ref<Object> held(timer.held);
    seconds = m_clock.charge(timer.clockStart, seconds);
    timer.elapsed += seconds;
    // With an interval of 0.5 and 0.25 elapsed, a frame of 1 second makes 1.25: two calls, and
    // 0.25 stays. A callback may stop or pause the timer, so both are asked again.
    while (!timer.stopped && !timer.paused && (everyFrame || timer.elapsed >= timer.interval)) {
        if (!everyFrame) timer.elapsed -= timer.interval;
        // Stopped before its last call, so that the callback can start the same timer afresh.
        if (timer.times > 0 && --timer.times == 0) stopTimer(&timer);
        timer.callback(everyFrame ? seconds : static_cast<float>(timer.interval));
        if (everyFrame) break;
    }
}

}  // namespace engine
