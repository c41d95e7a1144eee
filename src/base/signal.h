// An ordered list of listeners, all called when the signal is.
//
//     c_signal<int> levelChanged;
//     levelChanged.connect(this, &Bag::onLevelChanged);   // or any function object
//     levelChanged(12);
//
// Listeners may connect, disconnect and destroy the signal while it calls them: who was removed isn't called
// any more, who came new is called from the next time on.
#pragma once

#include <algorithm>
#include <memory>
#include <vector>

#include "engine/callback.h"

template <class... Arguments>
class c_signal {
public:
    using Listener = engine::Callback<void(Arguments...)>;

    c_signal() = default;
    ~c_signal() { clear(); }
    c_signal(const c_signal&) = delete;

    // Who connects twice is called twice. Disconnecting takes away the first of the same object and function.
    template <class Target, class Class>
    void connect(Target* target, void (Class::*method)(Arguments...)) {
        connect(Listener(target, method));
    }
    template <class Target, class Class>
    void disconnect(Target* target, void (Class::*method)(Arguments...)) {
        disconnect(Listener(target, method));
    }
    void connect(Listener listener) {
        auto changed = copy();
        changed->push_back(std::make_shared<Slot>(Slot{std::move(listener)}));
        m_slots = std::move(changed);
    }
    void disconnect(const Listener& listener) {
        auto changed = copy();
        auto found = std::find_if(changed->begin(), changed->end(),
                                  [&](const auto& slot) { return slot->listener == listener; });
        if (found == changed->end()) return;
        (*found)->connected = false;
        changed->erase(found);
        m_slots = std::move(changed);
    }
    void clear() {
        for (const auto& slot : *m_slots) slot->connected = false;
        m_slots = std::make_shared<Slots>();
    }
    bool empty() const { return m_slots->empty(); }

    void operator()(Arguments... arguments) const {
        auto slots = m_slots;  // stays when the list changes or the signal itself goes
        for (const auto& slot : *slots) {
            if (slot->connected) slot->listener(arguments...);
        }
    }

private:
    struct Slot {
        Listener listener;
        bool connected = true;
    };
    using Slots = std::vector<std::shared_ptr<Slot>>;

    std::shared_ptr<Slots> copy() const { return std::make_shared<Slots>(*m_slots); }

    std::shared_ptr<const Slots> m_slots = std::make_shared<Slots>();  // replaced, never changed
};
