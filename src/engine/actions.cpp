/*
 * Changes nodes over time and combines actions into larger ones. Simple actions set a node's state
 * from the progress in update(). Compound ones pass seconds to their members through runMember(),
 * which starts a member when its turn comes and hands back the time it left over; run() decides
 * which member is next. Ease drives one action by update() alone, with a bent progress, so a
 * compound inside it turns that progress back into seconds.
 */
#include "engine/actions.h"

#include <algorithm>
#include <numbers>

#include "engine/sprite.h"

namespace engine {

bool MoveBy::init(float seconds, const Vec2& offset) {
    m_offset = offset;
    return initWithDuration(seconds);
}

void MoveBy::startWithTarget(Node* target) {
    IntervalAction::startWithTarget(target);
    m_from = m_last = target->getPosition();
}

void MoveBy::update(float progress) {
    Node* node = getTarget();
    if (!node) return;
    // Shifting the start lets several moves add up: if another action pushes the node by 5, the
    // end lies 5 further too.
    m_from += node->getPosition() - m_last;  // what others moved it since
    node->setPosition(m_from + m_offset * progress);
    m_last = node->getPosition();
}

bool JumpTo::init(float seconds, const Vec2& position, float height, int jumps) {
    m_height = height;
    m_jumps = std::max(1, jumps);
    return MoveTo::init(seconds, position);
}

void JumpTo::update(float progress) {
    MoveTo::update(progress);
    Node* node = getTarget();
    if (!node || progress == 1) return;
    float leap = progress * m_jumps;
    leap -= std::floor(leap);
    // The parabola is 0 at both ends of a leap and m_height in its middle: with 2 jumps, progress
    // 0.25 gives leap 0.5, and 4 * 0.5 * 0.5 is 1.
    node->setPosition(node->getPosition() + Vec2(0, 4 * m_height * leap * (1 - leap)));
}

bool RotateBy::init(float seconds, float degrees) {
    m_by = degrees;
    return RotateTo::init(seconds, 0);
}

void RotateBy::startWithTarget(Node* target) {
    RotateTo::startWithTarget(target);
    // The end depends on where the turn starts, so it replaces the 0 from init() only now.
    m_to = m_from + m_by;
}

void FadeTo::write(Node& node, const float& value) const {
    // Clamped before the cast, as an eased progress may lead outside 0 to 255.
    node.setOpacity(static_cast<uint8_t>(std::clamp(std::round(value), 0.f, 255.f)));
}

bool FrameAnimation::init(const std::vector<Ref<Frame>>& frames, float secondsPerFrame) {
    m_frames = frames;
    return initWithDuration(secondsPerFrame * frames.size());
}

void FrameAnimation::update(float progress) {
    auto* sprite = dynamic_cast<Sprite*>(getTarget());
    if (!sprite || m_frames.empty()) return;
    // Of 4 frames, progress 0.5 shows index 2; progress 1 gives 4, which the next line limits to
    // 3. Ease may pass a negative progress, hence the max.
    size_t index = static_cast<size_t>(std::max(0.f, progress) * m_frames.size());
    sprite->setFrame(m_frames[std::min(index, m_frames.size() - 1)]);
}

void Show::update(float) {
    if (getTarget()) getTarget()->setVisible(true);
}

void Hide::update(float) {
    if (getTarget()) getTarget()->setVisible(false);
}

bool Call::init(const Callback<void()>& callback) {
    m_callback = callback;
    return true;
}

void Call::update(float) {
    m_callback();
}

bool RemoveSelf::init(bool cleanup) {
    m_cleanup = cleanup;
    return true;
}

void RemoveSelf::update(float) {
    if (getTarget()) getTarget()->removeFromParent(m_cleanup);
}

// Actions made of others.

void CompoundAction::addMember(Action* action) {
    if (action) m_members.push_back({action});
}

float CompoundAction::durationOf(const Action* action) {
    auto* interval = dynamic_cast<const IntervalAction*>(action);
    return interval ? interval->getDuration() : 0;
}

void CompoundAction::startWithTarget(Node* target) {
    IntervalAction::startWithTarget(target);
    // Counts starts and stops alike, so code that has called a member can tell whether the
    // compound was stopped or restarted meanwhile.
    ++m_starts;
    for (Member& member : m_members) member.running = member.done = false;
    m_passed = m_timeLeft = 0;
    m_done = false;
}

void CompoundAction::stop() {
    ++m_starts;
    for (Member& member : m_members) {
        // The flag is cleared first, so that a stop() that comes back here doesn't stop the member
        // twice.
        if (std::exchange(member.running, false)) member.action->stop();
    }
    IntervalAction::stop();
}

void CompoundAction::step(float seconds) {
    if (m_done) return;
    unsigned start = m_starts;
    bool done = run(seconds);
    if (start != m_starts) return;  // stopped by one of the members, and perhaps started again
    m_done = done;
    m_timeLeft = seconds;
}

void CompoundAction::update(float progress) {
    // The last step is given the whole duration, so that rounding leaves no member unfinished.
    float seconds = progress >= 1 ? getDuration() : progress * getDuration() - m_passed;
    // A curve such as backIn may run backwards. Members can't, so they wait until the progress has
    // passed m_passed again.
    if (seconds < 0) return;
    m_passed += seconds;
    step(seconds);
}

bool CompoundAction::runMember(Member& member, float& seconds) {
    unsigned start = m_starts;
    // Started only now, so that a member of a sequence finds the node as the ones before it left
    // it.
    if (!std::exchange(member.running, true)) member.action->startWithTarget(getTarget());
    member.action->step(seconds);
    // False also means that the compound was stopped or restarted; the member's flags then belong
    // to the new start and must not be touched.
    if (start != m_starts || !member.action->isDone()) return false;
    seconds = member.action->getTimeLeft();
    member.running = false;
    member.action->stop();
    return start == m_starts;
}

bool Sequence::init(const std::vector<Action*>& actions) {
    float duration = 0;
    for (Action* action : actions) {
        addMember(action);
        duration += durationOf(action);
    }
    return initWithDuration(duration);
}

bool Sequence::run(float& seconds) {
    for (Member& member : m_members) {
        if (member.done) continue;
        // What one member leaves goes to the next: with members of 1 and 2 seconds, a step of 1.5
        // gives the second one 0.5.
        if (!runMember(member, seconds)) return false;
        member.done = true;
    }
    return true;
}

bool Together::init(const std::vector<Action*>& actions) {
    float duration = 0;
    for (Action* action : actions) {
        addMember(action);
        duration = std::max(duration, durationOf(action));
    }
    return initWithDuration(duration);
}

bool Together::run(float& seconds) {
    unsigned start = m_starts;
    float leftOver = seconds;
    bool done = true;
    for (Member& member : m_members) {
        if (member.done) continue;
        float left = seconds;
        member.done = runMember(member, left);
        if (start != m_starts) return false;
        // The member that ends last decides: after a step of 2.5, members of 1 and 2 seconds leave
        // 1.5 and 0.5, so 0.5 is passed on.
        if (member.done) leftOver = std::min(leftOver, left);
        done = done && member.done;
    }
    seconds = leftOver;
    return done;
}

bool Repeat::init(Action* action, int times) {
    if (!action) return false;
    addMember(action);
    m_times = times;
    return initWithDuration(times == forever ? INFINITY : durationOf(action) * times);
}

void Repeat::startWithTarget(Node* target) {
    CompoundAction::startWithTarget(target);
    m_count = 0;
}

bool Repeat::run(float& seconds) {
    while (m_times == forever || m_count < m_times) {
        float before = seconds;
        // runMember() clears `running` at the end of a round, so the next call starts the action
        // anew with the time left over.
        if (!runMember(m_members.front(), seconds)) return false;
        ++m_count;
        // A round that took no time, such as one of instant actions, would loop here without end;
        // the next one waits for the next step.
        if (m_times == forever && seconds >= before) return false;
    }
    return true;
}

bool Ease::init(Curve curve, IntervalAction* action) {
    // An endless action has no progress that could be bent.
    if (!action || !std::isfinite(action->getDuration())) return false;
    m_action = action;
    m_curve = curve;
    return initWithDuration(action->getDuration());
}

void Ease::startWithTarget(Node* target) {
    IntervalAction::startWithTarget(target);
    m_action->startWithTarget(target);
}

void Ease::stop() {
    m_action->stop();
    IntervalAction::stop();
}

static float bend(Ease::Curve curve, float progress) {
    // Keeps both ends exact; exponentialIn would otherwise give about 0.001 at 0.
    if (progress <= 0 || progress >= 1) return progress;
    switch (curve) {
        case Ease::Curve::sineIn:
            return 1 - std::cos(progress * std::numbers::pi_v<float> / 2);
        case Ease::Curve::exponentialIn:
            return std::exp2(10 * (progress - 1));
        case Ease::Curve::backIn:
            return progress * progress * (2.7f * progress - 1.7f);  // a tenth of the way back at first
        case Ease::Curve::sineOut:
            // The out curves are the in curves turned around: at 0.5 exponentialIn gives 2^-5,
            // about 0.03, and exponentialOut 0.97.
            return 1 - bend(Ease::Curve::sineIn, 1 - progress);
        case Ease::Curve::exponentialOut:
            return 1 - bend(Ease::Curve::exponentialIn, 1 - progress);
        case Ease::Curve::backOut:
            return 1 - bend(Ease::Curve::backIn, 1 - progress);
    }
    return progress;
}

void Ease::update(float progress) {
    m_action->update(bend(m_curve, progress));
}

}  // namespace engine
