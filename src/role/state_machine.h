// The state that an owner is in, and the one before. A state is one object for all owners that are in it.
#pragma once

#include "role/message_dispatcher.h"

template <class Owner>
class State {
public:
    virtual ~State() = default;

    virtual void Enter(Owner*) {}
    virtual void Execute(Owner*, float /*seconds*/) {}
    virtual void Exit(Owner*) {}
    virtual bool OnMessage(Owner* owner, const Telegram& telegram) = 0;
    virtual void resetTimeTick() {}
};

template <class Owner>
class StateMachine {
public:
    explicit StateMachine(Owner* owner) : m_owner(owner) {}

    // Null until the owner's first update.
    State<Owner>* current() const { return m_current; }
    State<Owner>* previous() const { return m_previous; }

    // Leaves the current state and enters the next. A first state is only set.
    void change(State<Owner>* next) {
        if (!next) return;
        if (!m_current) return setCurrent(next);
        m_previous = m_current;
        m_current->Exit(m_owner);
        m_current = next;
        next->Enter(m_owner);
    }
    void setCurrent(State<Owner>* state) { m_current = state; }  // without Exit and Enter

    // The global state runs before the current one, and is offered the telegrams that it refuses.
    void setGlobal(State<Owner>* state) { m_global = state; }

    void update(float seconds) {
        if (m_global) m_global->Execute(m_owner, seconds);
        if (m_current) m_current->Execute(m_owner, seconds);
    }

    bool handleMessage(const Telegram& telegram) {
        if (m_current && m_current->OnMessage(m_owner, telegram)) return true;
        return m_global && m_global->OnMessage(m_owner, telegram);
    }

private:
    Owner* m_owner;
    State<Owner>* m_current = nullptr;
    State<Owner>* m_previous = nullptr;
    State<Owner>* m_global = nullptr;
};
