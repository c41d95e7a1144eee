/*
 * Keeps, for each event, the functions of the listening windows, and calls them on Dispatch.
 * Register and Unregister make their changes through one helper, which copies a list that a
 * running Dispatch holds.
 */
#include "lua/event_manage.h"

LuaEventManage* LuaEventManage::m_pLuaEventManage = nullptr;

LuaEventManage& LuaEventManage::getInstance() {
    if (!m_pLuaEventManage) m_pLuaEventManage = new LuaEventManage;
    return *m_pLuaEventManage;
}

void LuaEventManage::destroyInstance() {
    delete std::exchange(m_pLuaEventManage, nullptr);
}

// A dispatch that walks through the listeners holds them: it goes on with the old ones.
LuaEventManage::Listeners& LuaEventManage::change(std::shared_ptr<Listeners>& listeners) {
    // A count of 0 is a new event and gets an empty list; 1 means only m_events holds it, so it is
    // changed in place; 2 or more means a dispatch is under way, so a copy takes its place.
    if (listeners.use_count() != 1) {
        listeners = listeners ? std::make_shared<Listeners>(*listeners) : std::make_shared<Listeners>();
    }
    return *listeners;
}

void LuaEventManage::Register(const std::string& listener, const std::string& event,
                              const std::string& function) {
    change(m_events[event])[listener] = function;
}

void LuaEventManage::Unregister(const std::string& listener) {
    for (auto& [event, listeners] : m_events) {
        // Looking first spares a copy of lists without this listener. An emptied list stays under
        // its event.
        if (listeners->contains(listener)) change(listeners).erase(listener);
    }
}

void LuaEventManage::Dispatch(const std::string& event,
                              const std::function<void(const std::string& function)>& callback) {
    auto found = m_events.find(event);
    if (!callback || found == m_events.end()) return;
    // This second owner is what makes the helper copy; a mere reference would let a callback
    // change the map under the loop.
    const std::shared_ptr<Listeners> listeners = found->second;
    for (const auto& [listener, function] : *listeners) callback(function);
}
