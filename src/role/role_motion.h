// A creature's move or wait, and what follows it. Each creature has one and runs it again for every step, so
// that walking allocates nothing.
#pragma once

#include <optional>

#include "role/role.h"

class RoleMotion : public engine::IntervalAction {
public:
    static RoleMotion* create(Role* role) { return engine::make<RoleMotion>(role); }
    bool init(Role* role) {
        m_role = role;
        return true;
    }

    // In place of whatever the creature's node is doing. Without a destination it only waits.
    void start(float seconds, const std::optional<engine::Vec2>& destination, Role::Sequel then) {
        m_role->getNode()->stopAllActions();
        m_from = m_role->getPosition();
        m_to = destination;
        m_then = then;
        initWithDuration(seconds - m_headStart);
        m_role->getNode()->runAction(this);
    }

    void update(float progress) override {
        if (!m_to) return;
        const engine::Vec2 point = progress == 1 ? *m_to : m_from.lerp(*m_to, progress);
        m_role->setPosition(point.x, point.y);
    }

    void step(float seconds) override {
        IntervalAction::step(seconds);
        if (!isDone()) return;
        engine::Ref<Role> held(m_role);
        m_role->getNode()->stopAction(
            this);  // so that the sequel finds it standing, and may start this again
        // What follows at once gets the rest of this frame, and the next frame, which doesn't count for a new
        // action. Otherwise a role would fall behind its steps where frames are long.
        m_headStart = getTimeLeft() + seconds;
        if (m_then) (m_role->*m_then)();
        m_headStart = 0;
    }

private:
    Role* m_role = nullptr;  // holds this, and stops it before it goes
    engine::Vec2 m_from;
    std::optional<engine::Vec2> m_to;
    Role::Sequel m_then = nullptr;
    float m_headStart = 0;  // seconds
};
