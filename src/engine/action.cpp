/*
 * Keeps the time of actions: a step turns elapsed seconds into a progress for update(), and an
 * instant action makes its single call with 1.
 */
#include "engine/action.h"

#include <algorithm>

namespace engine {

bool IntervalAction::initWithDuration(float seconds) {
    m_duration = std::max(0.f, seconds);
    m_elapsed = 0;
    m_done = false;
    return true;
}

void IntervalAction::startWithTarget(Node* target) {
    Action::startWithTarget(target);
    m_elapsed = 0;
    m_done = false;
}

void IntervalAction::step(float seconds) {
    if (m_done) return;
    m_elapsed += seconds;
    // Set before update(), which may itself end the action by setDone(). With a duration of 0 it
    // also avoids the division.
    m_done = m_elapsed >= m_duration;
    update(m_done ? 1 : m_elapsed / m_duration);
}

void InstantAction::startWithTarget(Node* target) {
    Action::startWithTarget(target);
    m_done = false;
}

void InstantAction::step(float seconds) {
    if (m_done) return;
    m_done = true;
    // The work takes no time, so the whole step is left over.
    m_timeLeft = seconds;
    update(1);
}

}  // namespace engine
