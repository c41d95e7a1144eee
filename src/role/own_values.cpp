/*
 * Compares the local player's current values with the last ones seen and passes on the
 * differences. `UpdateHpMpExp` runs life, magic and experience through a `Gauge` each, then
 * updates the interface and, after a loss of life or magic, the automatic protection.
 * `UpdatePlayerPower` does the same for a single number. Without a local player both return and
 * leave the stored values as they were.
 */
#include "role/own_values.h"

#include <utility>

#include "lua/event_manage.h"
#include "role/role_manager.h"
#include "skill/auto_game_set_mgr.h"
#include "widgets/cpp_lua.h"

OwnValues& OwnValues::getInstance() {
    static auto* instance = new OwnValues;
    return *instance;
}

// The stored numbers return to -1, so the next real values count as changed and are shown again.
// The level-up setting also returns to true.
void OwnValues::reset() {
    *this = {};
}

OwnValues::Change OwnValues::Gauge::take(int64_t newValue, int64_t newMaximum) {
    const int64_t before = std::exchange(value, newValue);
    const bool hasNewMaximum = std::exchange(maximum, newMaximum) != newMaximum;
    // A loss of 1 is no drop: 100 to 99 gives 100 < 100, false, but 100 to 98 gives 99 < 100,
    // true. The first comparison also keeps the addition from overflowing, as it runs only when
    // `newValue` is below `before`.
    const bool fell = newValue < before && newValue + 1 < before;
    return {.any = hasNewMaximum || before != newValue, .dropped = hasNewMaximum || fell};
}

void OwnValues::UpdateHpMpExp(float) {
    constexpr float atOnce = 10;  // seconds, more than the potions ever wait between two looks
    const LocalPlayer* player = RoleManager::getInstance().getLocalPlayer();
    if (!player) return;
    AutoGameSetMgr& settings = AutoGameSetMgr::getInstance();
    CppLua& lua = CppLua::getInstance();

    const Change life = m_life.take(player->getRoleHP(), player->getRoleHPMax());
    if (life.any) lua.UpdateNodeShowValue(m_life.value, m_life.maximum, ESV_HP);
    const Change magic = m_magic.take(player->getRoleMP(), player->getRoleMPMax());
    if (magic.any) lua.UpdateNodeShowValue(m_magic.value, m_magic.maximum, ESV_MP);

    if (life.any || magic.any)
        raiseLuaEvent(LuaEvent::UPDATE_AnyRoleHead_HP, "%s", std::to_string(player->getID()));
    if (life.any) raiseLuaEvent(LuaEvent::UPDATE_MYHead_HP, "");
    // Going back is tried only if the life potion call answers false.
    if (life.dropped && !settings.updateProtectDrugHP(atOnce)) settings.updateProtectBack(atOnce);
    if (magic.dropped) settings.updateProtectDrugMP(atOnce);

    if (m_experience.take(player->getCurLevelExp(), player->getMaxLevelExp()).any) {
        lua.UpdateNodeShowValue(m_experience.value, m_experience.maximum, ESV_EXP);
    }
}

// The power is the highest damage of the kind that the player's class deals.
void OwnValues::UpdatePlayerPower(float) {
    constexpr int highestDamage[] = {34, 36, 38};  // the attributes, for the classes 1 to 3
    const LocalPlayer* player = RoleManager::getInstance().getLocalPlayer();
    if (!player) return;
    const int profession = player->getRoleType();
    // Class 2 reads attribute 36. A class outside 1 to 3 has power 0, which is still shown the
    // first time because the stored value starts at -1.
    const int64_t power =
        profession >= 1 && profession <= 3 ? player->getAttribute(highestDamage[profession - 1]) : 0;
    if (std::exchange(m_llPower, power) != power)
        CppLua::getInstance().UpdateNodeShowValue(power, 0, ESV_POWER);
}
