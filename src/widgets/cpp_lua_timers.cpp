// Timers of the scripts' windows.
#include "lua/script.h"
#include "widgets/cpp_lua.h"
#include "widgets/qx_layer.h"

bool CppLua::RegistTimeEvent(QXLayer* window, const std::string& function, float interval, int id,
                             uint32_t node, int count) {
    if (!window || function.empty()) return false;
    const uint32_t handle = window->RegisterHandle();
    // A positive id is unique within its window: with 5 taken, another 5 is refused whatever its
    // function. Timers with id 0 clash only if node and function are equal too.
    auto isSame = [&](const sTimeFucEvent& timer) {
        if (timer.window != handle || timer.nID != id) return false;
        return id > 0 || (timer.nNodeID == node && timer.strLuaFunc == function);
    };
    if (std::any_of(m_vecTimeEvent.begin(), m_vecTimeEvent.end(), isSame)) return false;
    if (std::any_of(m_vecAddTimeEvent.begin(), m_vecAddTimeEvent.end(), isSame)) return false;
    // Waits in a second list, since the caller may be a script inside the loop of DoTimeEvent(),
    // where growing the first list could invalidate the reference in use.
    m_vecAddTimeEvent.push_back({handle, id, node, function, interval, interval, count});
    return true;
}

// Only marks the timers; DoTimeEvent() erases them after its loop, so that indexes don't shift
// during a call.
template <class Condition>
void CppLua::markTimers(QXLayer* window, Condition condition) {
    if (!window) return;
    const uint32_t handle = window->getThisHandleID();
    for (sTimeFucEvent& timer : m_vecTimeEvent) {
        if (timer.window == handle && condition(timer)) timer.bDelete = m_bTimeEventDirty = true;
    }
}

void CppLua::UnRegistTimeEvent(QXLayer* window, const std::string& function) {
    markTimers(window, [&](auto& timer) { return timer.strLuaFunc == function; });
}

void CppLua::UnRegistTimeWithID(QXLayer* window, int id) {
    markTimers(window, [&](auto& timer) { return timer.nID == id; });
}

void CppLua::UnRegistTimeWithNode(QXLayer* window, int64_t node) {
    markTimers(window, [&](auto& timer) { return timer.nNodeID == node; });
}

void CppLua::UnRegistTimeWithLayer(QXLayer* window) {
    markTimers(window, [](auto&) { return true; });
}

// An id or node of 0 or less, or an empty function, matches any timer.
void CppLua::UnRegistTimeWithEx(QXLayer* window, int id, const std::string& function, int64_t node) {
    markTimers(window, [&](auto& timer) {
        return (id <= 0 || timer.nID == id) && (function.empty() || timer.strLuaFunc == function) &&
               (node <= 0 || timer.nNodeID == node);
    });
}

// The functions may add and remove timers, close windows and leave the world.
void CppLua::DoTimeEvent(float seconds) {
    std::move(m_vecAddTimeEvent.begin(), m_vecAddTimeEvent.end(), std::back_inserter(m_vecTimeEvent));
    m_vecAddTimeEvent.clear();
    for (size_t i = 0; i < m_vecTimeEvent.size(); ++i) {
        sTimeFucEvent& timer = m_vecTimeEvent[i];
        if (timer.bDelete) continue;
        if (!IsTrueNodeType(GetNodeHandleID(timer.window), ENT_LAYER)) {
            timer.bDelete = m_bTimeEventDirty = true;
            continue;
        }
        timer.fLeftTime -= seconds;
        // Fires below zero, not at it: an interval of 1 with frames of 0.25 calls in the fifth.
        // The overshoot is dropped, and a long frame makes one call, not several.
        if (timer.fLeftTime >= 0) continue;
        timer.fLeftTime = timer.fInterval;
        ++timer.nDoCount;
        // Marked before the call, since ClearAllData() may empty the list during it. With a count
        // of 3, the third call still goes out.
        if (timer.nCount > 0 && timer.nDoCount >= timer.nCount) timer.bDelete = m_bTimeEventDirty = true;
        // A copy, because the script may destroy the timer while its name is in use.
        const std::string function = timer.strLuaFunc;
        LuaControl::GetInstance()->CallFunc(function, "%i%ui%i", timer.nID, timer.nNodeID, timer.nDoCount);
    }
    if (!std::exchange(m_bTimeEventDirty, false)) return;
    std::erase_if(m_vecTimeEvent, [](const sTimeFucEvent& timer) { return timer.bDelete; });
}
