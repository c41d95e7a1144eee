// What the settings do by themselves: potions in time, and shouts.
#include "base/clock.h"
#include "base/text.h"
#include "item/package_manager.h"
#include "role/role_manager.h"
#include "skill/auto_game_set_mgr.h"
#include "social/chat_mgr.h"

namespace {

bool useIfNeeded(BaoHuData& entry, int64_t value, int64_t most) {
    if (!entry.iInvate || !entry.iStartUp || !entry.iItemTypeID) return false;
    const int64_t now = timeout_gettime(), sinceUse = now - entry.llLastUseTime;
    if (sinceUse >= 0 && sinceUse < entry.iDelayTime)
        return false;  // a clock that was set back delays nothing
    const bool isPercentage = entry.iValueType != 0;
    const int64_t level = isPercentage ? static_cast<int64_t>(Get100_Percent(value, most)) : value;
    // Without some equipment, all the life may be less than the amount that the player has set.
    const int64_t threshold = isPercentage ? entry.iValueNum : std::min<int64_t>(entry.iValueNum, most);
    if (level >= threshold) return false;

    PackageManager& items = PackageManager::getInstance();
    if (items.getItemNumber(EICT_Bag, entry.iItemTypeID) < 1) return false;
    if (items.useBagItemWithType(entry.iItemTypeID, 0) == 0) return false;  // the player is stiff or dead
    entry.llLastUseTime = now;
    return true;
}

// At most one item is used: that of the first entry in need of it.
bool protect(AutoGameSetMgr::Protections& entries, int first, int end, int64_t value, int64_t most) {
    return std::any_of(entries.begin() + first, entries.begin() + end,
                       [&](BaoHuData& entry) { return useIfNeeded(entry, value, most); });
}

bool isDue(float& waited, float seconds) {
    constexpr float interval = 0.5f;
    if ((waited += seconds) < interval) return false;
    waited = 0;
    return true;
}

}  // namespace

bool AutoGameSetMgr::updateProtectDrugHP(float seconds) {
    const LocalPlayer* player = RoleManager::getInstance().getLocalPlayer();
    return player && isDue(m_fProtectHPTime, seconds) &&
           protect(m_vecBaoHuData, firstForLife, firstForMana, player->getRoleHP(), player->getRoleHPMax());
}

bool AutoGameSetMgr::updateProtectDrugMP(float seconds) {
    const LocalPlayer* player = RoleManager::getInstance().getLocalPlayer();
    return player && isDue(m_fProtectMPTime, seconds) &&
           protect(m_vecBaoHuData, firstForMana, firstForEscape, player->getRoleMP(), player->getRoleMPMax());
}

void AutoGameSetMgr::updateProtectBack(float) {
    const LocalPlayer* player = RoleManager::getInstance().getLocalPlayer();
    if (player)
        protect(m_vecBaoHuData, firstForEscape, protectionCount, player->getRoleHP(), player->getRoleHPMax());
}

// The lines that are switched on take turns.
void AutoGameSetMgr::updateTalk(float seconds) {
    if (GetTalkBegin() != 1) {
        m_iTalkCountdown = m_iTalkLastLine = 0;
        return;
    }
    constexpr int longestInterval = 1000000;  // seconds; the file may hold any number
    if (m_iTalkCountdown < 1) m_iTalkCountdown = std::clamp(GetTalkDelayTime(), 0, longestInterval) * 1000;
    m_iTalkCountdown = static_cast<int>(m_iTalkCountdown - seconds * 1000);
    if (m_iTalkCountdown >= 1) return;

    for (int step = 1; step <= shoutLines; ++step) {
        const int line = (m_iTalkLastLine + step) % shoutLines;
        if (switchOr0(GameSwitch::firstShoutLine + line) == 0 || m_Talk_OneInfo[line].empty()) continue;
        m_iTalkLastLine = line;
        return ChatMgr::getInstance().Send_Chat(m_Talk_OneInfo[line], SEND_CHANNEL_NEAR);
    }
}
