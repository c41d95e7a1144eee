// What nodes can do over time: move, turn, grow, fade, wait and call, one after the other or together.
#pragma once

#include <cmath>
#include <vector>

#include "engine/action.h"
#include "engine/callback.h"
#include "engine/frame.h"
#include "engine/geometry.h"
#include "engine/node.h"

namespace engine {

// Carries a value of the node evenly from where it stands at the start to the one given, which it meets
// exactly.
template <class Value>
class ChangeAction : public IntervalAction {
public:
    bool init(float seconds, const Value& to) {
        m_to = to;
        return initWithDuration(seconds);
    }
    void startWithTarget(Node* target) override {
        IntervalAction::startWithTarget(target);
        m_from = read(*target);
    }
    void update(float progress) override {
        if (Node* node = getTarget())
            write(*node, progress == 1 ? m_to : m_from + (m_to - m_from) * progress);
    }

protected:
    virtual Value read(const Node& node) const = 0;
    virtual void write(Node& node, const Value& value) const = 0;

    Value m_from{}, m_to{};
};

class MoveTo : public ChangeAction<Vec2> {
public:
    static MoveTo* create(float seconds, const Vec2& position) { return make<MoveTo>(seconds, position); }

protected:
    Vec2 read(const Node& node) const override { return node.getPosition(); }
    void write(Node& node, const Vec2& value) const override { node.setPosition(value); }
};

// Several of them on one node add up.
class MoveBy : public IntervalAction {
public:
    static MoveBy* create(float seconds, const Vec2& offset) { return make<MoveBy>(seconds, offset); }
    bool init(float seconds, const Vec2& offset);
    void startWithTarget(Node* target) override;
    void update(float progress) override;

private:
    Vec2 m_offset, m_from, m_last;
};

// Moves in so many equal leaps over the straight way.
class JumpTo : public MoveTo {
public:
    static JumpTo* create(float seconds, const Vec2& position, float height, int jumps) {
        return make<JumpTo>(seconds, position, height, jumps);
    }
    bool init(float seconds, const Vec2& position, float height, int jumps);
    void update(float progress) override;

private:
    float m_height = 0;
    int m_jumps = 1;
};

// Straight to the angle given, however many turns away it is.
class RotateTo : public ChangeAction<float> {
public:
    static RotateTo* create(float seconds, float degrees) { return make<RotateTo>(seconds, degrees); }

protected:
    float read(const Node& node) const override { return node.getRotation(); }
    void write(Node& node, const float& value) const override { node.setRotation(value); }
};

class RotateBy : public RotateTo {
public:
    static RotateBy* create(float seconds, float degrees) { return make<RotateBy>(seconds, degrees); }
    bool init(float seconds, float degrees);
    void startWithTarget(Node* target) override;

private:
    float m_by = 0;
};

class ScaleTo : public ChangeAction<Vec2> {
public:
    static ScaleTo* create(float seconds, float scale) { return make<ScaleTo>(seconds, Vec2(scale, scale)); }
    static ScaleTo* create(float seconds, float scaleX, float scaleY) {
        return make<ScaleTo>(seconds, Vec2(scaleX, scaleY));
    }

protected:
    Vec2 read(const Node& node) const override { return {node.getScaleX(), node.getScaleY()}; }
    void write(Node& node, const Vec2& value) const override { node.setScale(value.x, value.y); }
};

// To an opacity from 0 to 255.
class FadeTo : public ChangeAction<float> {
public:
    static FadeTo* create(float seconds, uint8_t opacity) { return make<FadeTo>(seconds, opacity); }
    static FadeTo* in(float seconds) { return create(seconds, 255); }
    static FadeTo* out(float seconds) { return create(seconds, 0); }

protected:
    float read(const Node& node) const override { return node.getOpacity(); }
    void write(Node& node, const float& value) const override;
};

class Delay : public IntervalAction {
public:
    static Delay* create(float seconds) { return make<Delay>(seconds); }
    bool init(float seconds) { return initWithDuration(seconds); }
};

// Shows one frame after the other on a sprite, and stays at the last.
class FrameAnimation : public IntervalAction {
public:
    static FrameAnimation* create(const std::vector<Ref<Frame>>& frames, float secondsPerFrame) {
        return make<FrameAnimation>(frames, secondsPerFrame);
    }
    bool init(const std::vector<Ref<Frame>>& frames, float secondsPerFrame);
    void update(float progress) override;

private:
    std::vector<Ref<Frame>> m_frames;
};

// Steps that take no time.

class Show : public InstantAction {
public:
    static Show* create() { return make<Show>(); }
    void update(float progress) override;
};

class Hide : public InstantAction {
public:
    static Hide* create() { return make<Hide>(); }
    void update(float progress) override;
};

class Call : public InstantAction {
public:
    static Call* create(const Callback<void()>& callback) { return make<Call>(callback); }
    bool init(const Callback<void()>& callback);
    void update(float progress) override;

private:
    Callback<void()> m_callback;
};

// Takes the node from its parent. With clean-up that ends its actions, the steps after this one too.
class RemoveSelf : public InstantAction {
public:
    static RemoveSelf* create(bool cleanup = true) { return make<RemoveSelf>(cleanup); }
    bool init(bool cleanup = true);
    void update(float progress) override;

private:
    bool m_cleanup = true;
};

// Runs other actions, its members, each by its own clock. A member is started at its turn and stopped at its
// end; when the whole is stopped, those that run are stopped and the others never start.
class CompoundAction : public IntervalAction {
public:
    void startWithTarget(Node* target) override;
    void stop() override;
    void step(float seconds) override;
    bool isDone() const override { return m_done; }
    float getTimeLeft() const override { return m_timeLeft; }
    // Runs on to a part of the whole duration, under an easing. Time never runs back.
    void update(float progress) override;

protected:
    struct Member {
        Ref<Action> action;
        bool running = false;
        bool done = false;
    };
    void addMember(Action* action);                 // null adds nothing
    static float durationOf(const Action* action);  // instant ones and those that end by themselves: 0

    // Steps the members. Answers whether all is done; then `seconds` becomes the time that was left over.
    virtual bool run(float& seconds) = 0;
    // The same for one member. False as well when the whole was stopped meanwhile.
    bool runMember(Member& member, float& seconds);

    std::vector<Member> m_members;
    unsigned m_starts = 0;  // tells a run from the next; counts starts and stops

private:
    float m_passed = 0;  // by update
    float m_timeLeft = 0;
    bool m_done = false;
};

// One after the other.
class Sequence : public CompoundAction {
public:
    static Sequence* create(const std::vector<Action*>& actions) { return make<Sequence>(actions); }
    bool init(const std::vector<Action*>& actions);

protected:
    bool run(float& seconds) override;
};

// All at once, until the last is done.
class Together : public CompoundAction {
public:
    static Together* create(const std::vector<Action*>& actions) { return make<Together>(actions); }
    bool init(const std::vector<Action*>& actions);

protected:
    bool run(float& seconds) override;
};

// The same action again and again; what takes no time is repeated once a frame when that goes on forever.
class Repeat : public CompoundAction {
public:
    static constexpr int forever = -1;

    static Repeat* create(Action* action, int times) { return make<Repeat>(action, times); }
    static Repeat* endless(Action* action) { return create(action, forever); }
    bool init(Action* action, int times);
    void startWithTarget(Node* target) override;

protected:
    bool run(float& seconds) override;

private:
    int m_times = forever;
    int m_count = 0;
};

// Bends the time of another action: slow at its start (in) or at its end (out). Back first swings the other
// way, or beyond the end.
class Ease : public IntervalAction {
public:
    enum class Curve { sineIn, sineOut, exponentialIn, exponentialOut, backIn, backOut };

    // Null for an endless action.
    static Ease* create(Curve curve, IntervalAction* action) { return make<Ease>(curve, action); }
    bool init(Curve curve, IntervalAction* action);
    void startWithTarget(Node* target) override;
    void stop() override;
    void update(float progress) override;

private:
    Ref<IntervalAction> m_action;
    Curve m_curve = Curve::sineIn;
};

}  // namespace engine
