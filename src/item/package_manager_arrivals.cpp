// The server's messages about items that come, change and go, and about the containers themselves.
#include "base/clock.h"
#include "engine/log.h"
#include "engine/view.h"
#include "item/consign_manager.h"
#include "item/ground_item_manager.h"
#include "item/package_manager.h"
#include "item/shop_mgr.h"
#include "lua/event_manage.h"
#include "proto/Game_Package.pb.h"
#include "role/role_manager.h"
#include "widgets/cpp_lua.h"
#include "widgets/qx_layer.h"
#include "widgets/windows.h"

namespace {

// EICT_Bag2 is drawn in the same window as EICT_Bag and feeds the same shortcuts, so both take the
// same path on arrival and removal.
bool isBagLike(int kind) {
    return kind == EICT_Bag || kind == EICT_Bag2;
}

// Does nothing while there is no local player.
void updateFabao() {
    if (LocalPlayer* player = RoleManager::getInstance().getLocalPlayer()) player->UpdateMyFabaoVisible();
}

}  // namespace

// Arrivals.

void PackageManager::onInitLocalPlayerItem(const SIS_Package_SetRoleInitAllItem& message) {
    // Both numbers are total sizes, not additions; onVolumeExtend later replaces them the same
    // way.
    setConSize(EICT_Bag, message.n_bagsize());
    setConSize(EICT_Storage, message.n_storesize());
    for (const st_db_Item_Info& record : message.s_itemdata()) {
        ItemDataInfo item;
        TranslationItemData(&record, item);
        addNewItem(item);
    }
    for (const st_db_Equip_info& record : message.s_equipdata()) {
        ItemDataInfo item;
        TranslationEquipData(&record, item);
        addNewItem(item);
    }
    // Set after both loops, so the flag stands for a finished list and not for one half filled.
    m_bInitItems = true;
    UpdateQuickItem(0, false);
    // One pass over the finished list. stackArrived, which reweighs the bag for each stack, is not
    // used here.
    updateAllWeights();
    updateFabao();

    // Windows that are open already, as after a lost connection, still show what was before.
    UpdateLuaPackage();
    UpdateLuaStorage();
    CppLua::getInstance().UpdateEquipAllItem();
}

void PackageManager::onAddStackItem(const SIS_Package_AddStackItem& message) {
    const auto slot = static_cast<int16_t>(message.n_index());
    ItemDataInfo* item = getItemWithConIndex(message.e_contype(), slot);
    // Serial and type are copied first because stackArrived may use the item, after which the
    // pointer is not read again.
    const int64_t serial = item ? item->m_n64Serial : 0;
    const uint32_t typeId = item ? item->m_dwTypeId : 0;
    if (item) {
        // The message carries the new total. With 5 held and 8 sent, the exchange stores 8 and
        // hands back 5, so the gain is 3. From 8 to 7 it is -1: the slot is redrawn, but no gain
        // is announced. The 64-bit type keeps the subtraction from overflowing.
        const int64_t gain = int64_t{message.n_num()} - std::exchange(item->m_nNum, message.n_num());
        stackArrived(message.e_contype(), slot, typeId);
        if (gain < 1) return;
        announceGain("AddItem", typeId, static_cast<int>(gain));
    }
    announceArrival("UpdateTempBagOneItem", serial, typeId);
}

void PackageManager::onAddNewItem(const SIS_Package_AddNewItem& message) {
    ItemDataInfo item;
    if (message.s_item().econtype() == EICT_Consign) {
        ConsignManager::getInstance().AddItemMsg(&message.s_item());
    } else {
        TranslationItemData(&message.s_item(), item);
        // Has to be asked before addNewItem, which fills the slot.
        const bool wasEmpty = GetItemNumber(item.m_eConType, item.m_n16Index) == 0;
        addNewItem(item);
        stackArrived(item.m_eConType, item.m_n16Index, item.m_dwTypeId);
        // A split puts part of a stack the player already has into an empty slot, so it is no
        // gain. The flag is taken back only when the slot was empty; an arrival in an occupied
        // slot leaves it set for the split still to come.
        if (wasEmpty && !std::exchange(m_bSplitAction, false))
            announceGain("AddItem", item.m_dwTypeId, item.m_nNum);
        callBagChange(item.m_n64Serial, item.m_dwTypeId);
    }
    announceArrival("UpdateTempBagAdd", item.m_n64Serial, item.m_dwTypeId);
}

void PackageManager::onAddNewEquip(const SIS_Package_AddNewEquip& message) {
    ItemDataInfo item;
    if (message.s_equipdata().item_info().econtype() == EICT_Consign) {
        ConsignManager::getInstance().AddEquipMsg(&message.s_equipdata());
    } else {
        TranslationEquipData(&message.s_equipdata(), item);
        addNewItem(item);
        const int kind = item.m_eConType;
        if (kind != EICT_BagAlias) updateUiWithConType(kind, item.m_n16Index);
        if (kind == EICT_Bag && !m_bNoNewEquipTip) AddNewEquipInfo(item.m_n64Serial);
        // The count is taken after addNewItem, so 1 means that this mount is the only one. It is
        // put on at once if none is worn; a second mount just stays in its container.
        if (kind == EICT_Horse && !getWorn(EquipPos::mount) && GetUsedCount(EICT_Horse) == 1) {
            equipRide(item.m_n64Serial);
        }
        updateAllWeights();
        // Equipment is announced with the count 0, as it doesn't come in stacks.
        announceGain("AddEquip", item.m_dwTypeId, 0);
        // Only pieces that arrive in a worn container can change what the player shows.
        if (kind == EICT_Equip || kind == EICT_Equip2) updateFabao();
    }
    callBagChange(item.m_n64Serial, item.m_dwTypeId);
    announceArrival("UpdateTempBagAdd", item.m_n64Serial, item.m_dwTypeId);
}

// A new stack, or one with another count. What was bought to be used is used at once.
void PackageManager::stackArrived(int kind, int16_t slot, uint32_t typeId) {
    // Called after the item is stored, since the redraw, the shortcuts and the weight all work
    // from the container's contents.
    if (kind == EICT_Storage) updateUiWithConType(kind, slot);
    if (isBagLike(kind)) {
        UpdateLuaPackageOneBox2(slot);
        UpdateQuickItem(typeId, false);
        // The sign is tested before the cast, because a negative number would turn into a large
        // unsigned type.
        if (m_buyUseTypeId > 0 && static_cast<uint32_t>(m_buyUseTypeId) == typeId) {
            // Cleared before the use, so that one purchase leads to one use even if using the item
            // brings another message about the same type.
            m_buyUseTypeId = 0;
            useBagItemWithInfo(getItemWithConIndex(kind, slot));
        }
    }
    updateBagWeight();
}

void PackageManager::announceGain(const char* what, uint32_t typeId, int count) {
    // The format must match the arguments in number and order: the kind of gain, the item's name
    // and the count.
    raiseLuaEvent(LuaEvent::UPDATE_IEC_MSG, "%s%s%i", what, getItemTypeData(typeId).Name, count);
}

void PackageManager::callBagChange(int64_t serial, uint32_t typeId) {
    // An empty name means that no script function is set to be called.
    if (m_strBagChangeEvent.empty()) return;
    LuaControl::GetInstance()->CallFunc(m_strBagChangeEvent, "%ll%i%i", serial, static_cast<int>(typeId),
                                        getItemTypeData(typeId).Type);
}

void PackageManager::announceArrival(const char* what, int64_t serial, uint32_t typeId) {
    ShopMgr::getInstance().ClearBuySecondHandItem();
    // As text the serial keeps all its digits; a double is exact only up to 2^53.
    raiseLuaEvent(LuaEvent::UPDATE_SHOP, "%s%i%s", what, 0, std::to_string(serial));
    announceItemCount(serial, typeId);
}

// Changes.

void PackageManager::onUpdateItem(const SIS_Package_UpdateItem& message) {
    // Changes outside the main bag are dropped here. Unlike an arrival, a change announces no gain
    // and doesn't touch the weight.
    if (message.s_item().econtype() != EICT_Bag) return;
    ItemDataInfo item;
    TranslationItemData(&message.s_item(), item);
    addNewItem(item);
    UpdateLuaPackageOneBox2(item.m_n16Index);
}

void PackageManager::onUpdateEquip(const SIS_Package_UpdateEquip& message) {
    ItemDataInfo item;
    TranslationEquipData(&message.s_equipdata(), item);
    item.m_nCustomVarTime = static_cast<int>(getCurSysTime());  // makes slots draw it anew
    addNewItem(item);
    // Both sets share one numbering in the window: slot 3 of EICT_Equip2 is position 3 +
    // secondSet, while slot 3 of EICT_Equip is position 3.
    if (item.m_eConType == EICT_Equip2) UpdateLuaEquip(item.m_n16Index + EquipPos::secondSet);
    if (item.m_eConType == EICT_Equip) UpdateLuaEquip(item.m_n16Index);
    if (item.m_eConType == EICT_Bag) UpdateLuaPackageOneBox2(item.m_n16Index);
}

// Removals.

void PackageManager::onItemRemove(const SIS_Package_ItemRemove& message) {
    const int64_t serial = message.n64_serial();
    uint32_t typeId = 0;
    if (message.e_contype() == EICT_Consign) {
        ConsignManager::getInstance().DelGoods(serial);
    } else {
        // A kind without a container leaves the type at 0, and that is what goes out below.
        if (getItemMap(message.e_contype())) {
            typeId = reduceItem(message);
            updateAllWeights();
        }
        GroundItemManager::getInstance().SetClearPickTipTime(0.5f);
    }
    // The tip closes even when only part of the stack is gone, since the number it shows is then
    // out of date.
    closeTipOf(serial);
    raiseLuaEvent(LuaEvent::UPDATE_SHOP, "%s%i%s", "UpdateTempBagDel", 1, std::to_string(serial));
    announceItemCount(serial, typeId);
}

void PackageManager::closeTipOf(int64_t serial) {
    // Zero marks that no item is touched, so serials below 1 must not match it.
    if (serial < 1 || m_n64TouchItemId != serial) return;
    m_n64TouchItemId = 0;
    widgets::Windows::getInstance().remove("QXItemTip");
}

// The number is what is left of a stack, or how often a lasting item was used. Answers the item's type.
uint32_t PackageManager::reduceItem(const SIS_Package_ItemRemove& message) {
    const int kind = message.e_contype();
    const auto slot = static_cast<int16_t>(message.n_index());
    ItemDataInfo* item = getItemWithConIndex(kind, slot);
    // The slot may hold another item by now. Unless the serial agrees too, nothing is changed and
    // the answer is 0.
    if (!item || item->m_n64Serial != message.n64_serial()) return 0;
    // Copied before the removal, which may end the life of what the pointer refers to.
    const uint32_t typeId = item->m_dwTypeId;
    // With a UseTime below 2, a number of 3 means three pieces left and goes to m_nNum. With a
    // UseTime of 10, the same 3 goes to m_nUseTimes and the count stays. A number below 1 removes
    // the item in either case.
    if (message.n_num() < 1) {
        removeItemWithIndex(kind, slot);
        withdrawRecommendation(message.n64_serial());
        if (isBagLike(kind)) UpdateQuickItem(typeId, false);
    } else {
        (getItemTypeData(typeId).UseTime < 2 ? item->m_nNum : item->m_nUseTimes) = message.n_num();
    }
    updateUiWithConType(kind, slot);
    if (kind == EICT_Horse && typeId != 0) {
        raiseLuaEvent(LuaEvent::UPDATE_HORSE_EVENT, "%s%i%i", "DiscardHorse", static_cast<int>(typeId), 0);
    }
    return typeId;
}

void PackageManager::onItemPutDownFail(const SIS_Package_PutdownFail& message) {
    if (message.dw_error() == 0) return;
    // The message is read for its serial alone, so both containers that may hold the locked item
    // are tried.
    unLockItemBy64(EICT_Bag, message.n64_serial(), true);
    unLockItemBy64(EICT_Bag3, message.n64_serial(), false);
    raiseLuaEvent(LuaEvent::CHATFRAME_OTHERINFO, "%s%i%i", "Package_PutdownFailError",
                  static_cast<int>(message.dw_error()), 0);
}

// The containers.

// A refusal that names no size doesn't take the slots away.
void PackageManager::onVolumeExtend(const SIS_Package_VolumeExtend& message) {
    // An error with the number 0 ends here; an error with 40 still sets the size to 40.
    if (message.dw_error() != 0 && message.n_bagnum() < 1) return;
    if (message.n32_type() == extendsBag) {
        setConSize(EICT_Bag, message.n_bagnum());
        UpdateLuaPackage();
    } else if (message.n32_type() == extendsStorage) {
        setConSize(EICT_Storage, message.n_bagnum());
        UpdateLuaStorage();
    }
}

// The bag opens in the right half of the screen, the storage beside it.
void PackageManager::onOpenStore() {
    const engine::Size screen = engine::View::getInstance().getWindowSize();
    // On a screen of 1600 by 900 the bag goes to 800 - 30 = 770 and 450 - 320 = 130, the storage
    // to 120 and 132.
    auto fromMiddle = [](float length, int offset) { return static_cast<int>(length / 2 + offset); };
    G_LoadLuaFileForce("QXBag", "", "", "QXBag");
    if (QXLayer* bag = CppLua::getInstance().GetUsedLayer("QXBag")) {
        // With both windows open, a touch in the storage lies outside the bag and would otherwise
        // close it.
        bag->SetTouchOutsideClose(false);
        engine::Node* frame = bag->getMainFrame();
        // The parent's height is needed for placing from the top, so a frame without a parent
        // stays where it was loaded.
        if (frame && frame->getParent()) {
            widgets::placeFromTop(*frame, widgets::sizeOf(*frame->getParent()).height,
                                  fromMiddle(screen.width, -30), fromMiddle(screen.height, -320));
        }
    }
    const std::string place =
        engine::format("%d#%d", fromMiddle(screen.width, -680), fromMiddle(screen.height, -318));
    G_LoadLuaFileForce("QXStorage", place, "", "QXStorage");
}
