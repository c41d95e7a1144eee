// What a node does over time. A node runs its actions while it is in the running scene.
#pragma once

#include <algorithm>
#include <cstdint>

#include "engine/object.h"

namespace engine {

class Node;

class Action : public Object {
public:
    static constexpr int noTag = -1;

    int getTag() const { return m_tag; }
    void setTag(int tag) { m_tag = tag; }
    // Null before the start and after the stop.
    Node* getTarget() const { return m_target; }

    // An action is started once on its node, stepped every frame until it is done, then stopped; stopped as
    // well when somebody ends it early. Overrides call the base.
    virtual void startWithTarget(Node* target) { m_target = target; }
    virtual void stop() { m_target = nullptr; }
    virtual void step(float seconds) = 0;
    virtual bool isDone() const = 0;
    // Sets the state that belongs to a part of the way, from 0 to 1.
    virtual void update(float /*progress*/) {}

    // The time of the last step that was left over after the end; the next action of a sequence starts with
    // it.
    virtual float getTimeLeft() const { return 0; }

private:
    friend class Node;

    Node* m_target = nullptr;
    uint64_t m_clockStart = 0;  // the first frame whose time counts for it
    int m_tag = noTag;
};

// Takes a number of seconds and is told its progress. With no duration it ends with its first step.
class IntervalAction : public Action {
public:
    bool initWithDuration(float seconds);
    float getDuration() const { return m_duration; }
    float getElapsed() const { return m_elapsed; }

    void startWithTarget(Node* target) override;
    void step(float seconds) override;
    bool isDone() const override { return m_done; }
    float getTimeLeft() const override { return m_done ? std::max(0.f, m_elapsed - m_duration) : 0; }

protected:
    // Ends the action with the step that is being made, however much time is left.
    void setDone() { m_done = true; }
    // For actions whose length is that of the actions inside them.
    void setDuration(float seconds) { m_duration = seconds; }

private:
    float m_duration = 0;
    float m_elapsed = 0;
    bool m_done = false;
};

// Does its whole work, update(1), in one step.
class InstantAction : public Action {
public:
    bool init() { return true; }
    void startWithTarget(Node* target) override;
    void step(float seconds) override;
    bool isDone() const override { return m_done; }
    float getTimeLeft() const override { return m_timeLeft; }

private:
    float m_timeLeft = 0;
    bool m_done = false;
};

}  // namespace engine
