/*
 * Takes time off the running cool-downs of the items in the bag: the time left is first worked out
 * once for each type, then set for all types, and only then are the bag and the Lua listeners
 * told.
 */
#include "item/item_cool_downs.h"

#include "base/clock.h"
#include "item/package_manager.h"
#include "lua/event_manage.h"
#include "widgets/cpp_lua.h"

void item::shortenCoolDowns(float seconds) {
    constexpr int ofItem = 1, shortest = 1;  // what is over ends in the next frame, in all its slots
    CppLua& windows = CppLua::getInstance();
    std::map<uint32_t, int> shortened;
    for (const auto& [slot, held] : *PackageManager::getInstance().getItemMap(EICT_Bag)) {
        const int end = windows.GetItemEndCD(held.m_dwTypeId);
        // The unsigned difference stays right when the clock wraps around; -1 counts as no
        // cool-down.
        const int left = end == -1 ? 0 : static_cast<int>(static_cast<uint32_t>(end) - getCurSysTime());
        if (left < 1) continue;
        // In milliseconds: 5000 left less 2 seconds gives 3000, less 5 or more gives 1. Several
        // slots of one type share an entry.
        shortened[held.m_dwTypeId] =
            seconds * 1000 < left ? left - static_cast<int>(seconds * 1000) : shortest;
    }
    if (shortened.empty()) return;
    for (const auto& [typeId, left] : shortened)
        windows.AddItemCD(typeId, static_cast<int>(getCurSysTime() + left));
    windows.UpdateBagNode(0);
    for (const auto& [typeId, left] : shortened)
        raiseLuaEvent(LuaEvent::UPDATE_SKILL_CD, "%i%i%i", ofItem, static_cast<int>(typeId), left);
}
