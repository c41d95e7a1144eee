/*
 * Keeps one flat list of observers and sends a notice by copying the entries that match and
 * calling them in order, so a callback may observe, stop or send again meanwhile.
 */
#include "engine/notices.h"

#include <algorithm>

namespace engine {

Notices& Notices::getInstance() {
    static Notices* instance = new Notices;
    return *instance;
}

bool Notices::isObserving(const void* observer, const std::string& name) const {
    return std::any_of(m_observers.begin(), m_observers.end(),
                       [&](const Observer& each) { return each.observer == observer && each.name == name; });
}

void Notices::observe(const void* observer, const std::string& name, const Callback& callback) {
    if (!isObserving(observer, name)) m_observers.push_back({observer, name, callback});
}

void Notices::stopObserving(const void* observer, const std::string& name) {
    std::erase_if(m_observers,
                  [&](const Observer& each) { return each.observer == observer && each.name == name; });
}

void Notices::stopObserving(const void* observer) {
    std::erase_if(m_observers, [&](const Observer& each) { return each.observer == observer; });
}

void Notices::send(const std::string& name, Object* sender) {
    // Keeps the sender alive until the last callback has returned, even if one of them drops the
    // other references.
    Ref<Object> held(sender);
    std::vector<Observer> observers;
    std::copy_if(m_observers.begin(), m_observers.end(), std::back_inserter(observers),
                 [&](const Observer& each) { return each.name == name; });
    for (const Observer& each : observers) {
        // Asked again before each call, as an earlier callback may have removed this observer and
        // destroyed the object behind it.
        if (isObserving(each.observer, name)) each.callback(sender);
    }
}

}  // namespace engine
