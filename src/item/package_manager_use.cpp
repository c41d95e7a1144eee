// Using items, and the cool-downs that follow.
#include "base/clock.h"
#include "config/code_texts.h"
#include "config/string_mgr.h"
#include "item/notices.h"
#include "item/package_manager.h"
#include "lua/event_manage.h"
#include "map/map_manager.h"
#include "net/points.h"
#include "play/auto_action_mgr.h"
#include "proto/Game_Package.pb.h"
#include "proto/Game_skill.pb.h"
#include "role/progress_bars.h"
#include "role/role_manager.h"
#include "skill/skill_manager.h"
#include "widgets/cpp_lua.h"
#include "widgets/dialogs/tips.h"

namespace {

// Numbers of texts, except that firstUseError is a base to which the server's error code is added.
enum Text {
    noWeapon = 2122,
    luckAtMost = 2123,
    bookOfOtherClass = 2149,
    skillKnown = 2150,
    skillOutOfReach = 2151,
    skillLearnt = 2153,  // its name follows
    noneInBag = 13299,   // follows the item's name
    firstUseError = 101000,
};

void learnFromBook(int64_t serial, const ItemTypeData& book) {
    SIC_Skill_LearnedNewSkill request;
    // In a skill book, special_value_1 is the id of the skill that it teaches.
    request.set_dw_skillid(book.special_value_1);
    request.set_dw_npcid(UINT32_MAX);
    request.set_n64_itemid(serial);
    net::send(ID_COMMAND_Skill_C_LearnedNewSkill, request);
}

void repairWith(int64_t serial) {
    SIC_Package_C_UseRepairItem request;
    request.set_n64_itemid(serial);
    net::send(ID_COMMAND_Package_C_UseRepairItem, request);
}

// Ends the player's walking when a used item calls for it. The automatic actions are only put to
// sleep, and only if they are running, whereas the route and the automatic run are dropped.
void stopWalking(LocalPlayer& player) {
    MapManager::getInstance().SetJoyInCD();
    AutoActionMgr& automatic = AutoActionMgr::getInstance();
    if (automatic.isRuning()) automatic.SetSleep(0.5f);
    player.setAutoRun(false);
    player.clearRoute();
    MapManager::getInstance().reloadAstarFinder();
}

}  // namespace

// Requests.

bool PackageManager::useBagItemWithInfo(const ItemDataInfo* item) {
    // The result says whether a request went out, not whether the server accepted it. Null is
    // allowed, so the callers below can pass on a failed lookup directly.
    if (!item || (localPlayer() && localPlayer()->isStiffTime())) return false;
    const ItemTypeData& type = getItemTypeData(item->m_dwTypeId);
    switch (type.Type) {
        case ItemKind::bagExtension:
            extendPackage(item->m_n64Serial, extendsBag);
            return true;
        case ItemKind::skillBook:
            learnFromBook(item->m_n64Serial, type);
            return true;
        case ItemKind::repair:
            repairWith(item->m_n64Serial);
            return true;
        case ItemKind::luck:
            return useLuckItem(item->m_n64Serial);
        default:
            return useGenericItem(*item, type);
    }
}

bool PackageManager::useLuckItem(int64_t serial) {
    constexpr int mostLuck = 7;
    const ItemDataInfo* weapon = getWorn(EquipPos::weapon);
    // Settled without asking the server: a weapon with luck 6 still sends the request, while one
    // with 7 gets the tip, as does an empty weapon slot.
    if (!weapon || weapon->m_nLuck >= mostLuck) {
        showTip(weapon ? luckAtMost : noWeapon);
        return false;
    }
    SIC_Package_C_EquipLuckChange request;
    request.set_n64_itemid(serial);
    net::send(ID_COMMAND_Package_C_EquipLuckChange, request);
    return true;
}

// The sound and the interruptions don't wait for the answer, so they happen even if the server
// then refuses. The type must be the one that belongs to the item.
bool PackageManager::useGenericItem(const ItemDataInfo& item, const ItemTypeData& type) {
    LocalPlayer* player = localPlayer();
    if (!player || player->isDead()) return false;
    playSoundEffect(&type, ItemSound::use);
    useDrugItem_AutoProtece(&item);
    if (type.IsInterruptFinding != 0) {
        // Noted only for items that stop the walk. onItemUsedResult compares it when the use
        // fails, to see whether this item had interrupted the player.
        m_nLastUseTypeId = item.m_dwTypeId;
        stopWalking(*player);
    }
    if (type.IsInterruptAttack != 0) SkillManager::getInstance().setHangUp(false, 0);
    ProgressBars::getInstance().StopUseItemProgress();
    return true;
}

// Sends the bare request with the player as the target, without the sound, the interruptions or
// the test for death that useGenericItem adds.
void PackageManager::useDrugItem_AutoProtece(const ItemDataInfo* item) {
    const LocalPlayer* player = localPlayer();
    if (!item || !player) return;
    SIC_Package_C_UseItem request;
    net::writePoint(*request.mutable_v_fsrcpos(), player->getPosition());
    request.set_dw_targetroleid(player->getID());
    request.set_n64_itemid(item->m_n64Serial);
    request.set_dw_serial(0);
    net::send(ID_COMMAND_Package_C_UseItem, request);
}

void PackageManager::useBagItemWithIndex(int16_t slot) {
    useBagItemWithInfo(getItemWithConIndex(EICT_Bag, slot));
}

void PackageManager::useBagItemWithServerID(int64_t serial) {
    useBagItemWithInfo(getItemWithCon64(EICT_Bag, serial));
}

// The fallback is a bundle that holds the wanted type, which is used when it has come out of it.
int PackageManager::useBagItemWithType(uint32_t typeId, uint32_t fallbackTypeId) {
    // Gives 1 only if a request for the wanted type itself went out. Opening the bundle gives 0,
    // as does having neither.
    if (const ItemDataInfo* item = getItemWithConType(EICT_Bag, typeId)) return useBagItemWithInfo(item);
    if (const ItemDataInfo* bundle =
            fallbackTypeId != 0 ? getItemWithConType(EICT_Bag, fallbackTypeId) : nullptr) {
        // Set before the bundle is used. UpdateQuickItem uses the wanted type once it is told of
        // that type.
        m_nWaitTypeId = typeId;
        useBagItemWithInfo(bundle);
    } else {
        showTip("[" + getItemTypeData(typeId).Name + "]" + config::text(noneInBag));
    }
    return 0;
}

// The slot may still know the item by a serial that the server has replaced, once or twice.
void PackageManager::P_BagUseItem(int64_t serial) {
    // A result below 1 means that there is no newer serial. If 5 was replaced by 9 and 9 by 12,
    // the two rounds lead from 5 to 12.
    for (int change = 0; change < 2 && GetTempToTruleID(serial) >= 1; ++change)
        serial = GetTempToTruleID(serial);
    const ItemDataInfo* item = getItemWith64(serial);
    LocalPlayer* player = localPlayer();
    if (!item || !player) return;
    if (item->isEquipment()) {
        // Wearing and using are forbidden by separate restrictions, so each branch asks about its
        // own and shows its own notice.
        if (!player->IsBuffCanEquip()) return item::tellForbidden(item::Forbidden::wear);
        changEquip(serial, false);
    } else {
        if (!player->IsBuffCanUseItem()) return item::tellForbidden(item::Forbidden::use);
        // Types with RightclickUse 0 are passed over without a notice.
        if (getItemTypeData(item->m_dwTypeId).RightclickUse != 0) useBagItemWithServerID(serial);
    }
}

// Answers.

void PackageManager::onItemUsedResult(const SIS_Package_UseItemResult& message) {
    const ItemDataInfo* item = getItemWith64(message.n64_itemid());
    // The item may be gone when the answer comes. Type 0 then stands in, and its lookup still
    // gives a readable record.
    const uint32_t typeId = item ? item->m_dwTypeId : 0;
    const ItemTypeData& type = getItemTypeData(typeId);
    if (message.dw_error() != 0) {
        // The reason is shown only for types whose FailureTip is 1.
        if (static_cast<int>(typeId) >= 1 && type.FailureTip == 1) showErrorInfoByUseItem(message.dw_error());
        if (m_nLastUseTypeId == typeId) RoleManager::getInstance().StartTouchRunPosTime();
        return;
    }
    UpdateUseItemData(message.n64_itemid());
    LocalPlayer* player = localPlayer();
    // The answer names the role that used the item. Only the player's own use, while he is
    // visible, ends his fighting, path finding and aim.
    if (player && player->getID() == static_cast<int64_t>(message.dw_srcroleid()) && player->isVisible()) {
        if (type.IsInterruptAttack != 0) SkillManager::getInstance().setHangUp(false, 0);
        if (type.IsInterruptFinding != 0) MapManager::getInstance().SetAutoFindMap(false);
        player->CancelClickAim();
    }
    updateBagWeight();
}

void PackageManager::showErrorInfoByUseItem(uint32_t code) {
    constexpr uint32_t silent = 33;
    // Code 5 shows text 101005, and code 33 shows nothing.
    if (code != silent) showTip(static_cast<int>(firstUseError + code));
}

// The other types of the item's group cool down with it, each for its own time.
void PackageManager::UpdateUseItemData(int64_t serial) {
    // Looks in the bag only. If the used item is no longer there, no cool-down starts and
    // UpdateQuickItem isn't called.
    const ItemDataInfo* used = getItemWithCon64(EICT_Bag, serial);
    if (!used) return;
    const uint32_t typeId = used->m_dwTypeId;
    const int group = getItemTypeData(typeId).CDGroup;
    CppLua& windows = CppLua::getInstance();
    // The map can't be null, since the used item was just found in it.
    for (const auto& [slot, item] : *getItemMap(EICT_Bag)) {
        const ItemTypeData& type = getItemTypeData(item.m_dwTypeId);
        // A group of 0 or less is no group, so then only items of the used type itself cool down.
        if (item.m_dwTypeId != typeId && (group <= 0 || type.CDGroup != group)) continue;
        // What is passed on is the time at which the cool-down ends. At time 1000, a used type
        // with CD 10 ends at 1010, and another of its group with CD 30 at 1030.
        windows.AddItemCD(item.m_dwTypeId, static_cast<int>(getCurSysTime() + type.CD));
    }
    windows.UpdateBagCD();
    UpdateQuickItem(typeId, true);
}

void PackageManager::UpdateQuickItem(uint32_t typeId, bool wasUsed) {
    if (m_nWaitTypeId != 0 && m_nWaitTypeId == typeId) {
        // The wait is cleared before the use, so that it is served once. The fallback of 0 keeps
        // this use from opening another bundle. No Lua event is raised in this case.
        useBagItemWithType(std::exchange(m_nWaitTypeId, 0), 0);
        return;
    }
    constexpr int ofItem = 1;
    raiseLuaEvent(LuaEvent::UPDATE_SKILL_CD, "%i%i%i", ofItem, static_cast<int>(typeId), wasUsed ? -1 : 0);
}

void PackageManager::onSkillLearnedResult(const SIS_Skill_LearnedResult& message) {
    // Each row holds the first and the last code of a range and its text. A code in no row finds 0
    // and shows nothing.
    constexpr CodeTexts refusals[] = {
        {1, 1, skillKnown}, {8, 8, skillOutOfReach}, {9, 9, bookOfOtherClass}, {11, 11, skillOutOfReach}};
    if (message.dw_error() == 0) {
        showTip(config::text(skillLearnt) +
                SkillManager::getInstance().getSkillNameByID(message.dw_skillid()));
    } else if (const int text = findTextId(refusals, message.dw_error())) {
        showTip(text);
    }
}
