/*
 * Lets one item follow the finger and turns the place of its release into a request. AcceptItem
 * remembers the item's serial and the handle of its slot and shows the box; SetNewPos moves it;
 * DoItem then requests a move, drops the item on the ground or puts it back. Neither the item nor
 * its slot is held by pointer: both are looked up again when needed, since either may be gone by
 * then.
 */
#include "item/item_node_move_helper.h"

#include "item/package_manager.h"
#include "item/qx_item_node.h"
#include "widgets/lists/scrolling_area.h"
#include "widgets/qx_layer.h"
#include "widgets/windows.h"

using engine::Vec2;

namespace {

enum Bindings { bagSlots, equipmentSlots, storageSlots };  // CppLua::GetBindNodeLayer

// The number that the item's own slot bears in a window.
int boxOf(const ItemDataInfo& item) {
    // Slot 3 of EICT_Equip2 gives 103, which is EquipPos::secondBody; in other containers the
    // index is already the number.
    return item.m_n16Index + (item.m_eConType == EICT_Equip2 ? EquipPos::secondSet : 0);
}

}  // namespace

ItemNodeMoveHelper::ItemNodeMoveHelper() = default;

bool ItemNodeMoveHelper::init() {
    if (!engine::Layer::init()) return false;
    addChild(m_box = QXItemNode::create());
    m_box->SetCarryBox(true);
    m_box->setVisible(false);
    s_current = this;
    return true;
}

ItemNodeMoveHelper::~ItemNodeMoveHelper() {
    // A newer layer may have taken over s_current in its init, and the old one must not clear
    // that.
    if (s_current == this) s_current = nullptr;
}

// Carrying.

// An item that still waits for the answer to its drop goes back first.
bool ItemNodeMoveHelper::CheckAllowAccept(int64_t) {
    // A visible box is a drag still in progress, so a second one is refused. A hidden one may
    // still remember an item whose serial and handle AcceptItem would overwrite.
    if (m_box->isVisible()) return false;
    ReBackBox();
    return true;
}

void ItemNodeMoveHelper::AcceptItem(int64_t serial, int handle, const Vec2& position, int slotIndex) {
    m_serial = serial;
    m_originHandle = handle;
    m_box->RegisterHandle();
    m_box->setBoxID(slotIndex);
    m_box->InitItemWithID(serial);
    m_box->setVisible(true);
    SetNewPos(position);
}

void ItemNodeMoveHelper::SetNewPos(const Vec2& position) {
    m_box->setPosition(position);
}

// Letting go. The item's slot stays empty only while a request about it is under way.

void ItemNodeMoveHelper::DoItem(const Vec2& position) {
    PackageManager& items = PackageManager::getInstance();
    const ItemDataInfo* item = getCarriedItem();
    if (!item) return ClearBox();
    if (const QXItemNode* target = findTarget(*item, position)) {
        requestMove(*item, *target);
        // requestMove reports nothing back, so the lock on the record tells whether a request is
        // under way. If no free slot was found, for instance, none was sent.
        if (item->m_lockedUntil != 0) return ClearBox();
        return ReBackBox();
    }
    if (item->m_eConType != EICT_Bag || GetSideBagLayer(position)) return ReBackBox();
    // Hidden and not cleared: the serial and the handle must outlast the drop, so that ReBackBox
    // can still return the item.
    HideBox();
    items.putDownBagItem(item->m_n64Serial);
}

// The server may have given it a new serial on the way.
const ItemDataInfo* ItemNodeMoveHelper::getCarriedItem() {
    PackageManager& items = PackageManager::getInstance();
    // A result below 1 leaves the old serial in force; a new one is stored, so that later lookups
    // start from it.
    if (const int64_t newSerial = items.GetTempToTruleID(m_serial); newSerial >= 1) m_serial = newSerial;
    return items.getItemWith64(m_serial);
}

QXItemNode* ItemNodeMoveHelper::findTarget(const ItemDataInfo& item, const Vec2& point) {
    auto among = [&](Bindings slots) {
        return FindOutItemNode(point, CppLua::getInstance().GetBindNodeLayer(slots));
    };
    const int container = item.m_eConType;
    const bool isStored = container == EICT_Bag || container == EICT_Storage;
    // Bag slots are tried first, then storage, then equipment. Worn pieces can go only to bag
    // slots, and only equipment from the bag can be put on: a sword from the storage finds no
    // target over an equipment slot. Items of other containers find none anywhere.
    QXItemNode* target =
        isStored || container == EICT_Equip || container == EICT_Equip2 ? among(bagSlots) : nullptr;
    if (!target && isStored) target = among(storageSlots);
    if (!target && container == EICT_Bag && item.isEquipment()) target = among(equipmentSlots);
    return target;
}

// What comes from another container doesn't push an item out of the bag or the storage: it takes a free slot.
void ItemNodeMoveHelper::requestMove(const ItemDataInfo& item, const QXItemNode& target) {
    PackageManager& items = PackageManager::getInstance();
    const int source = item.m_eConType, destination = target.getConType();
    int slot = target.getBoxID();
    if (source == destination)
        return items.changeItemPosition(source, item.m_n16Index, static_cast<int16_t>(slot), 0);
    // Equipment slots are left out of this: their number says where a piece is worn, so an
    // occupied one is still requested as it is.
    if ((destination == EICT_Bag || destination == EICT_Storage) && target.get_Item_Server_id() >= 1) {
        slot = items.getBlankSpace(destination, 0);
    }
    if (slot >= 0)
        items.changeItemPosition(source, destination, item.m_n16Index, static_cast<int16_t>(slot), 0);
}

QXItemNode* ItemNodeMoveHelper::FindOutItemNode(const Vec2& point, const SlotTable* bindings) {
    if (!bindings) return nullptr;
    for (const auto& [window, bound] : *bindings) {
        for (QXItemNode* slot : bound.vecItemNode) {
            if (slot->IsLock() || slot->IsBlock() || !slot->IsMouseInIcon2(point)) continue;
            // A slot may contain the point without being on show, such as one scrolled out of its
            // list, and must not catch the item then.
            if (slot->isEntered() && ScrollingArea::shows(*slot, point)) return slot;
        }
    }
    return nullptr;
}

QXLayer* ItemNodeMoveHelper::GetSideBagLayer(const Vec2& point) {
    const widgets::Windows& windows = widgets::Windows::getInstance();
    for (const std::string& name : windows.getNames()) {
        auto* window = CppLua::getInstance().cast<QXLayer>(windows.find(name));
        if (window && window->IsMouseInWndWithPos(point)) return window;
    }
    return nullptr;
}

// Ending it.

void ItemNodeMoveHelper::ReBackBox() {
    // Both lookups must come before ClearBox, which zeroes the serial and the handle they use.
    const ItemDataInfo* item = getCarriedItem();
    auto* origin = CppLua::getInstance().find<QXItemNode>(m_originHandle);
    ClearBox();
    // By now the item may have moved or the slot may stand for another place. Filling it
    // regardless would show the item where it doesn't lie.
    if (item && origin && origin->getBoxID() == boxOf(*item) && origin->getConType() == item->m_eConType) {
        origin->InitItemWithID(item->m_n64Serial);
    }
}

void ItemNodeMoveHelper::ClearBox() {
    m_serial = 0;
    m_originHandle = 0;
    HideBox();
}

void ItemNodeMoveHelper::HideBox() {
    m_box->setBlank(false);
    m_box->setVisible(false);
}
