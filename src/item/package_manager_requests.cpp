// The player's requests about his containers, and the locks that hold items until the server has answered.
#include <algorithm>

#include "base/failed_check.h"
#include "item/awaited.h"
#include "item/item_node_move_helper.h"
#include "item/notices.h"
#include "item/package_manager.h"
#include "item/store_mgr.h"
#include "proto/Game_Package.pb.h"
#include "role/role_manager.h"
#include "widgets/dialogs/message_box_ui.h"
#include "widgets/windows.h"

namespace {

// Notes the earlier lock state only when no request lock is running. An unlocked item that is
// locked twice before an answer keeps m_wasLockedBefore false, so withdrawLock still frees it;
// without the test the second call would record the first request's own lock. Each further lock
// renews the deadline, and unlocking sets it to 0, which means that nothing is pending.
void setLock(ItemDataInfo& item, bool locked) {
    if (item.m_lockedUntil == 0) item.m_wasLockedBefore = item.m_bLock;
    item.m_bLock = locked;
    item.m_lockedUntil = locked ? base::gameTime() + item::answerTimeout : 0;
}

// The layer on which this item follows the finger, or null.
ItemNodeMoveHelper* carrierOf(int64_t serial) {
    ItemNodeMoveHelper* carrier = ItemNodeMoveHelper::GetTouchNodeLayer();
    return carrier && carrier->GetCarryItemServerID() == serial ? carrier : nullptr;
}

}  // namespace

// Locks and marks.

void PackageManager::setLockAt(int kind, int16_t slot, bool locked, bool redraw) {
    // An empty slot has nothing to lock but is still redrawn when asked.
    if (ItemDataInfo* item = getItemWithConIndex(kind, slot)) setLock(*item, locked);
    if (redraw) updateUiWithConType(kind, slot);
}

void PackageManager::setLockOf(int kind, int64_t serial, bool locked, bool redraw) {
    // The lookup by serial yields only a const item, so its slot is handed to setLockAt, which
    // finds the changeable one.
    if (const ItemDataInfo* item = getItemWithCon64(kind, serial))
        setLockAt(kind, item->m_n16Index, locked, redraw);
}

void PackageManager::setLocks(int kind, bool locked, bool redraw) {
    const ItemMap* items = getItemMap(kind);
    if (!items) return;
    // setLockAt changes flags inside the entries and neither adds nor removes any, so it may be
    // called while walking the map.
    for (const auto& [slot, item] : *items) setLockAt(kind, slot, locked, redraw);
}

// Takes back the lock of a request that the server hasn't answered. A lock that the server had set stays.
void PackageManager::withdrawLock(int kind, ItemDataInfo& item) {
    item.m_bLock = item.m_wasLockedBefore;
    // With the deadline at 0, update() passes over the item from now on, and the next setLock
    // takes a fresh note of the state before it.
    item.m_lockedUntil = 0;
    updateUiWithConType(kind, item.m_n16Index);
}

// Counts locks of both kinds, those of pending requests and those set by the server. An unknown
// container has none.
bool PackageManager::hasLockItem(int kind) const {
    const Container* container = findContainer(kind);
    return container && std::any_of(container->items.begin(), container->items.end(),
                                    [](const auto& entry) { return entry.second.m_bLock; });
}

// Works by the game clock and not by the time step handed in. A deadline of 0 must be skipped, or
// every item without a request lock would be reset to an outdated m_wasLockedBefore.
void PackageManager::update(float) {
    const int64_t now = base::gameTime();
    for (auto& [kind, container] : m_containers) {
        for (auto& [slot, item] : container.items) {
            if (item.m_lockedUntil != 0 && now >= item.m_lockedUntil) withdrawLock(kind, item);
        }
    }
}

void PackageManager::SetItemTrade(int64_t serial, bool inTrade) {
    ItemDataInfo* item = getItemWith64(serial);
    if (!item) return;
    item->m_bTrade = inTrade;
    if (item->m_eConType == EICT_Bag && item->m_n16Index >= 0) UpdateLuaPackageOneBox2(item->m_n16Index);
}

// Moving.

// The NPC whom a request about a container names.
uint32_t PackageManager::getKeeperOf(int kind) {
    return kind == EICT_Storage ? StoreMgr::getInstance().getNpcId() : UINT32_MAX;
}

// Sends nothing for an empty source slot, an unchanged position or a bag slot whose occupant is
// locked, since that occupant may belong to another request.
void PackageManager::changeItemPosition(int kind, int16_t from, int16_t to, int count) {
    const ItemDataInfo* item = getItemWithConIndex(kind, from);
    if (!item || from == to) return;
    const ItemDataInfo* occupant = getItemWithConIndex(kind, to);
    if (kind == EICT_Bag && occupant && occupant->m_bLock) return;
    const int pair = EquipPos::firstOfPair(from);
    // Worn items can only change places within one pair, such as from one slot of the pair to the
    // other. A negative result marks a slot without a partner.
    if (kind == EICT_Equip && (pair < 0 || pair != EquipPos::firstOfPair(to))) return;

    SIC_Package_C_ChangeItemPosInSameCon request;
    request.set_e_contype(kind);
    request.set_n64_serial(item->m_n64Serial);
    request.set_n_num(count);
    request.set_n_posdst(to);
    request.set_dw_npcid(getKeeperOf(kind));
    lockItemByIndex(kind, from, false);
    lockItemByIndex(kind, to, true);
    net::send(ID_COMMAND_Package_C_ChangeItemPosInSameCon, request);
}

// Picks the request by the two containers; the first match wins. Worn equipment is tested before
// storage, so taking it off into storage goes through requestUnequip. The second set is tested
// after storage. The count isn't used here.
void PackageManager::changeItemPosition(int source, int destination, int16_t from, int16_t to, int) {
    if (source == destination) base::logFailedCheck();
    // Moves a slot of the first set to its counterpart in the second. Slot s below secondSet
    // becomes s + secondSet, while a slot that is already in the second set stays as it is.
    auto secondSetPosition = [](int16_t slot) -> int16_t {
        return slot < EquipPos::secondSet ? slot + EquipPos::secondSet : slot;
    };
    if (source == EICT_Equip) return requestUnequip(destination, from, to);
    if (destination == EICT_Equip) return equipFrom(source, from, to);
    if (source == EICT_Storage || destination == EICT_Storage)
        return requestStorageMove(source, destination, from, to);
    if (source == EICT_Equip2) return requestUnequip(destination, secondSetPosition(from), to);
    if (destination == EICT_Equip2) equipFrom(source, from, secondSetPosition(to));
}

// Only the source slot must hold an item. The item is named by its serial and the destination by
// its slot, which may be empty.
void PackageManager::requestStorageMove(int source, int destination, int16_t from, int16_t to) {
    constexpr uint32_t storageKeeper = 1002006;
    const ItemDataInfo* item = getItemWithConIndex(source, from);
    if (!item) return;
    SIC_Package_C_ChangeItemPosInDifferentCon request;
    request.set_e_contypesrc(source);
    request.set_n64_serial(item->m_n64Serial);
    request.set_e_contypedst(destination);
    request.set_n_posdst(to);
    request.set_dw_npcid(storageKeeper);
    request.set_dw_safe(0);
    net::send(ID_COMMAND_Package_C_ChangeItemPosInDifferentCon, request);
    lockItemByIndex(source, from, true);
    lockItemByIndex(destination, to, true);
}

void PackageManager::reorderPackage(int kind) {
    // A lock can belong to a request that still names a slot, and stacking could move its item
    // meanwhile.
    if (hasLockItem(kind)) return;
    SIC_Package_C_StackItem request;
    request.set_e_contype(kind);
    net::send(ID_COMMAND_Package_C_StackItem, request);
}

void PackageManager::extendPackage(int64_t serial, int type) {
    SIC_Package_C_VolumeExtend request;
    request.set_n64_serial(serial);
    request.set_n_type(type);
    net::send(ID_COMMAND_Package_C_VolumeExtend, request);
}

// Dropping.

void PackageManager::putDownBagItem(int64_t serial) {
    startDrop(serial);
}

void PackageManager::putDownBagItem(int16_t slot, int kind) {
    const ItemDataInfo* item = getItemWithConIndex(kind, slot);
    // The slot is locked as well while the player is still being asked, which is why DropCancel
    // has to take the lock back. The drop itself is looked up in the bag, so an item of another
    // container gives false and gets no lock.
    if (item && startDrop(item->m_n64Serial)) lockItemByIndex(kind, slot, true);
}

// True when the drop was sent, or the player is being asked to confirm it.
bool PackageManager::startDrop(int64_t serial) {
    LocalPlayer* player = RoleManager::getInstance().getLocalPlayer();
    // Either restriction is enough to forbid the drop. Without a local player the test is skipped.
    if (player && (!player->IsBuffCanEquip() || !player->IsBuffCanUseItem())) {
        item::tellForbidden(item::Forbidden::drop);
        if (ItemNodeMoveHelper* carrier = carrierOf(serial)) carrier->ReBackBox();
        return false;
    }
    const ItemDataInfo* item = getItemWithCon64(EICT_Bag, serial);
    if (!item) return false;
    if (!item->m_bBind) {
        sendDrop(serial);
        return true;
    }
    // The buttons' handlers take no arguments, so the serial waits here for DesideDrop or
    // DropCancel. There is room for one waiting drop only.
    m_n64DropSerial = serial;
    auto* question = MessageBoxUi::createWithTwoBtn("提示", "此物品是绑定的，丢弃后会消失。", "确定", "取消");
    question->okPressed().connect(this, &PackageManager::DesideDrop);
    question->cancelPressed().connect(this, &PackageManager::DropCancel);
    widgets::Windows::getInstance().showDialog(question);
    return true;
}

void PackageManager::DesideDrop() {
    // The serial is cleared before sending, so a second call finds 0 and sends nothing.
    if (m_n64DropSerial > 0) sendDrop(std::exchange(m_n64DropSerial, 0));
}

void PackageManager::DropCancel() {
    if (m_n64DropSerial <= 0) return;
    ItemDataInfo* item = getItemWithCon64(EICT_Bag, m_n64DropSerial);
    // Only a running request lock is withdrawn. With a deadline of 0, m_wasLockedBefore may be
    // outdated, and restoring it could undo a lock of the server.
    if (item && item->m_lockedUntil != 0) withdrawLock(EICT_Bag, *item);
    if (ItemNodeMoveHelper* carrier = carrierOf(m_n64DropSerial)) carrier->ReBackBox();
}

// Gives up a drop that waits for confirmation. The item is no longer carried, or its slot would stay empty.
void PackageManager::forgetDrop() {
    if (m_n64DropSerial <= 0) return;
    if (ItemNodeMoveHelper* carrier = carrierOf(std::exchange(m_n64DropSerial, 0))) carrier->ClearBox();
}

// A carried item has left its slot empty. It is locked, so that the slot shows it again if no answer comes.
void PackageManager::sendDrop(int64_t serial) {
    if (ItemNodeMoveHelper* carrier = carrierOf(serial)) {
        carrier->ClearBox();
        lockItemBy64(EICT_Bag, serial, false);
    }
    SIC_Package_C_PutdownItem request;
    request.set_n64_serial(serial);
    request.set_by_type(0);
    request.set_dw_safe(0);
    net::send(ID_COMMAND_Package_C_PutdownItem, request);
}
