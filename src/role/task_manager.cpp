/*
 * Reports a tap on a person to the scripts, at most once per pause, and remembers the last one
 * without a scripted dialog.
 */
#include "role/task_manager.h"

#include "base/clock.h"
#include "role/creature_info.h"
#include "role/role_manager.h"
#include "widgets/cpp_lua.h"

TaskManager& TaskManager::GetInstance() {
    static auto* instance = new TaskManager;
    return *instance;
}

bool TaskManager::DoNPCScript(uint32_t npcTypeId, int64_t npcId) {
    constexpr uint32_t pause = 500;  // milliseconds
    const uint32_t now = getCurSysTime();
    // Unsigned subtraction survives the clock's wrap: from 4294967200 to 100 is 196 milliseconds,
    // so that tap is still ignored.
    if (now - m_lastTap <= pause) return false;
    m_lastTap = now;

    const Role* npc = RoleManager::getInstance().findRoleOny(npcId);
    // A hidden person swallows the tap; an unknown one is still reported.
    if (npc && !npc->isVisible()) return true;
    CppLua::getInstance().SndLuaNpcMsg(0, npcTypeId, static_cast<uint32_t>(npcId));
    if (!IsLuaNpc(static_cast<int>(npcTypeId))) m_questNpc = static_cast<uint32_t>(npcId);
    return true;
}

bool TaskManager::IsLuaNpc(int typeId) const {
    constexpr int scriptedFunction = 14;
    return typeId != 0 && typeId != -1 &&
           RoleManager::getInstance().getCreatureInfo(typeId).funtype == scriptedFunction;
}
