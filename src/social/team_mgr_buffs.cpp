// The buffs of every creature. Nothing ticks: who reads a list brings its times up to date.
#include <algorithm>

#include "base/clock.h"
#include "lua/event_manage.h"
#include "map/db_buffer.h"
#include "map/map_manager.h"
#include "role/role_manager.h"
#include "social/team_mgr.h"

// Integer division drops the level: 1203 is type 12, level 3.
static int typeOf(const BufferData& buff) {
    return buff.nBuffID / 100;
}

// In a creature's state only the duration -2 means "endless"; in a message about one buff any negative one
// does.
void InitSetBuffData(Role* role, sVecBuffData& list, int count, const tagBuffMsgInfo* entries) {
    constexpr int endless = -2;
    const int64_t now = timeout_gettime();
    for (int i = 0; i < count; ++i) {
        const tagBuffMsgInfo& entry = entries[i];
        const int id = static_cast<int>(entry.dwBuffTypeID);
        // Full time left means the buff has just begun, so its effect starts; otherwise it was
        // already running and is resumed. The role is used unchecked here, so callers must pass a
        // real one.
        if (entry.nPersistTimeLeft == entry.nMaxPersistTime) {
            role->addEffectBufferID(id, false);
        } else {
            role->continueMagicShield(id);
        }
        list.push_back(
            {id, entry.nPersistTimeLeft, entry.nMaxPersistTime, now, entry.nMaxPersistTime == endless});
    }
}

void TeamMgr::InitBuffData(Role* role, int count, const tagBuffMsgInfo* entries) {
    if (!role || count <= 0) return;
    sVecBuffData buffs;
    InitSetBuffData(role, buffs, count, entries);
    // The new list replaces the old one completely, so a buff that the state does not mention is
    // gone afterwards.
    m_mapRoleBuff[role->getID()] = std::move(buffs);
    role->updateRolleColor();
}

void TeamMgr::AddBuffData(int64_t roleId, int buffId, int timeLeft, int maxTime) {
    const BufferData renewed{buffId, timeLeft, maxTime, timeout_gettime(), maxTime < 0};
    // Creates an empty list for a creature not yet known. IsHadBuff only reads the map, so the
    // reference stays good.
    sVecBuffData& buffs = m_mapRoleBuff[roleId];
    // The whole id is compared, level included. If 1203 is present, 1203 is renewed in place,
    // while 1204 is added beside it.
    if (!IsHadBuff(roleId, buffId, false)) return buffs.push_back(renewed);
    std::replace_if(
        buffs.begin(), buffs.end(), [&](const auto& buff) { return buff.nBuffID == buffId; }, renewed);
}

void TeamMgr::RemoveBuffData(int64_t roleId, int buffId) {
    auto role = m_mapRoleBuff.find(roleId);
    if (role == m_mapRoleBuff.end()) return;
    sVecBuffData& buffs = role->second;
    auto found =
        std::find_if(buffs.begin(), buffs.end(), [&](const auto& buff) { return buff.nBuffID == buffId; });
    // The creature keeps its entry even when its last buff goes, so GetBuffData then returns an
    // empty list and not null.
    if (found != buffs.end()) buffs.erase(found);
}

void TeamMgr::DeleteAllBuffData() {
    // Clearing comes before the events, so scripts that read the buffs find none. Without a local
    // player the lists are still cleared, but no event is raised.
    m_mapRoleBuff.clear();
    if (!RoleManager::getInstance().getLocalPlayer()) return;
    raiseLuaEvent(LuaEvent::UPDATE_MY_Buff, "");
    raiseLuaEvent(LuaEvent::UPDATE_SelectRoleHead_Buff, "");
}

const sVecBuffData* TeamMgr::GetBuffData(int64_t roleId) {
    auto role = m_mapRoleBuff.find(roleId);
    if (role == m_mapRoleBuff.end()) return nullptr;
    const int64_t now = timeout_gettime();
    for (BufferData& buff : role->second) {
        if (buff.bForever) continue;
        // Subtracts the seconds since the last update. 30 left at time 1000 and read at 1012 gives
        // 18; read again at 1050 it would be -20 and becomes 0. An expired buff stays in the list
        // until it is removed.
        buff.nTimeLeft =
            static_cast<int>(std::clamp<int64_t>(buff.nTimeLeft + buff.tUpdateTime - now, 0, INT32_MAX));
        // Without this, the next read would subtract the same seconds again.
        buff.tUpdateTime = now;
    }
    return &role->second;
}

// 0 can mean that the buff is absent or that it has run out. For an endless buff the stored time
// comes back unchanged.
int TeamMgr::GetBuffLeftTime(int64_t roleId, int buffId) {
    const sVecBuffData* buffs = GetBuffData(roleId);
    if (!buffs) return 0;
    auto found =
        std::find_if(buffs->begin(), buffs->end(), [&](const auto& buff) { return buff.nBuffID == buffId; });
    return found == buffs->end() ? 0 : found->nTimeLeft;
}

int TeamMgr::getBufferID(int64_t roleId, int type) const {
    auto role = m_mapRoleBuff.find(roleId);
    if (role == m_mapRoleBuff.end()) return 0;
    for (const BufferData& buff : role->second) {
        // If several levels of a type are present, the first in the list wins, not the highest.
        if (typeOf(buff) == type) return buff.nBuffID;
    }
    return 0;
}

// For buff 1203 both value 12 by type and value 1203 by id are true. Time is not looked at, so a
// buff that has run out counts until it is removed.
bool TeamMgr::IsHadBuff(int64_t roleId, int value, bool byType) const {
    auto role = m_mapRoleBuff.find(roleId);
    return role != m_mapRoleBuff.end() &&
           std::any_of(role->second.begin(), role->second.end(),
                       [&](const auto& buff) { return (byType ? typeOf(buff) : buff.nBuffID) == value; });
}

bool TeamMgr::IsShowBuff(int buffId) {
    const stuDBBuffer* buff = MapManager::getInstance().getBufferForDB(buffId);
    // An id that the buff table does not know is treated as hidden.
    return buff && buff->Show != 0;
}
