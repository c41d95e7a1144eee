// Tells the windows what has changed: their bound slots and labels, and the flights of picked items.
#include <algorithm>

#include "engine/log.h"
#include "item/package_manager.h"
#include "item/pick_item_act_layer.h"
#include "lua/event_manage.h"
#include "widgets/cpp_lua.h"

namespace {

// Comes after the slots are redrawn: first the container's own label, then the nodes that listen
// for item changes.
void updateFill(EShowValue container) {
    CppLua::getInstance().UpdateNodeShowValue(0, 0, container);
    CppLua::getInstance().UpdateListenItemNode();
}

// A line of the warning, yellow below a fifth and red below a tenth; or none.
std::string wearWarning(const EquipTypeData& type, int useTimes) {
    // With a Durability of 50, a piece showing 10 gives no line, 9 down to 5 a yellow one and 4 or
    // less a red one. Both limits are exclusive.
    const int left = type.getShownDurability(useTimes);
    if (left >= type.Durability * 0.2) return "";
    const char* color = left < type.Durability * 0.1 ? "255,0,0" : "255,255,0";
    return engine::format("<*WordColour;%s;>%s %d/%d</n>", color, type.Name.c_str(), left, type.Durability);
}

}  // namespace

// Slots and labels.

void PackageManager::updateUiWithConType(int kind, int16_t slot) {
    // Kinds without a case, such as EICT_Horse, redraw nothing. A negative slot means no
    // particular one: the bag then refreshes as a whole, the storage not at all.
    switch (kind) {
        case EICT_Bag:
        case EICT_Bag2:
            if (slot < 0) return UpdateLuaPackageBlank();
            return UpdateLuaPackageOneBox2(slot);
        case EICT_Storage:
            if (slot >= 0) UpdateLuaStorageOneBox2(slot);
            return;
        case EICT_Equip:
            UpdateLuaEquip(slot);
            // The hat and the head are separate positions, so a change of the hat has to redraw
            // the head as well.
            if (slot == EquipPos::hat) UpdateLuaEquip(EquipPos::head);
            return;
        case EICT_Equip2:
            // A negative slot is passed on as it is. With the offset added it would name a real
            // position instead of asking for all of them.
            return UpdateLuaEquip(slot < 0 ? slot : slot + EquipPos::secondSet);
    }
}

void PackageManager::UpdateLuaEquip(int position) {
    CppLua& windows = CppLua::getInstance();
    windows.UpdateListenItemNode();
    UpdateEquipDurable();
    // Position 0 counts as "all" too, so a change in slot 0 of EICT_Equip redraws every worn slot.
    // The wear warning is rebuilt in either case.
    if (position < 1) {
        windows.UpdateEquipAllItem();
    } else {
        windows.UpdateEquipOneItem(position);
    }
}

void PackageManager::UpdateLuaPackage() {
    CppLua::getInstance().UpdateBagNode(0);
    updateFill(ESV_BAG);
}

void PackageManager::UpdateLuaPackageBlank() {
    // Differs from UpdateLuaPackage only in the 1 passed to UpdateBagNode.
    CppLua::getInstance().UpdateBagNode(1);
    updateFill(ESV_BAG);
}

void PackageManager::UpdateLuaPackageOneBox2(int16_t slot) {
    CppLua::getInstance().UpdateBagOneItem(slot);
    updateFill(ESV_BAG);
}

void PackageManager::UpdateLuaStorage() {
    CppLua& windows = CppLua::getInstance();
    windows.UpdateListenItemNode();
    windows.UpdateStoneNode(0);
    windows.UpdateNodeShowValue(0, 0, ESV_STORAGE);
}

void PackageManager::UpdateLuaStorageOneBox2(int16_t slot) {
    CppLua::getInstance().UpdateStoneOneItem(slot);
    updateFill(ESV_STORAGE);
}

void PackageManager::UpdatePlayerCapital() {
    // Relies on the labels from ESV_MONEY onwards being in the same order as the coins, without
    // gaps: coin 2 is label ESV_MONEY + 2.
    for (int coin = 0; coin < ECT_Count; ++coin)
        CppLua::getInstance().UpdateNodeShowValue(0, 0, ESV_MONEY + coin);
}

void PackageManager::UpdateEquipDurable() {
    std::string warning;
    for (int kind : {EICT_Equip, EICT_Equip2}) {
        // Both worn containers must exist by the time this runs.
        for (const auto& [slot, item] : *getItemMap(kind)) {
            // Slots outside the container's size and things that are not equipment have no wear to
            // show.
            if (slot < 0 || slot >= getConSize(kind) || !item.isEquipment()) continue;
            warning += wearWarning(getEquipTypeData(item.m_dwTypeId), item.m_nUseTimes);
        }
    }
    // Sent even when empty, so that the earlier warning goes away once the worn pieces are
    // repaired or taken off.
    LuaControl::GetInstance()->CallFunc("RoleHead.UpdateEquipDurable", "%s", warning);
}

void PackageManager::updateBagWeight() {
    ResetBagAllItemWeight();
    CppLua::getInstance().UpdateNodeShowValue(0, 0, ESV_WEIGHT);
}

void PackageManager::updateAllWeights() {
    ResetEquipAllWeight();
    ResetEquipAllBrawn();
    // Last, because it also refreshes the weight label, which is then drawn after all three sums
    // are renewed.
    updateBagWeight();
}

// For the shortcuts, which show how many of a type the bag holds.
void PackageManager::announceItemCount(int64_t serial, uint32_t typeId) {
    // Callers pass type 0 when no item was found, as onItemRemove does for consigned goods, so
    // getItemTypeData must have an answer for 0 too.
    const ItemTypeData& type = getItemTypeData(typeId);
    raiseLuaEvent(LuaEvent::UPDATE_SKILL_ITEM_COUNT, "%s%i%s%s", std::to_string(serial),
                  static_cast<int>(typeId), type.KeyName, type.Name);
}

// Flights.

void PackageManager::setPickItemLayer(PickItemActLayer* layer) {
    // Whoever sets the layer must set null before the layer goes away, since the calls below use
    // the pointer whenever it isn't null.
    m_pickItemLayer = layer;
}

PickItemActLayer* PackageManager::getPickItemLayer() const {
    return m_pickItemLayer;
}

void PackageManager::AddPickItemActData(int64_t id, int typeId, const engine::Vec2& position,
                                        int64_t amount) {
    // Without a layer the flight is dropped, not kept for a layer that is set later.
    if (m_pickItemLayer) m_pickItemLayer->AddPickItemActData(id, typeId, position, amount);
}

void PackageManager::UpdatePickItemBagPos() {
    if (m_pickItemLayer) m_pickItemLayer->UpdateBagPos();
}

void PackageManager::DeletePickItemActData(int64_t id) {
    if (m_pickItemLayer) m_pickItemLayer->DeletePickItemActData(id);
}

void PackageManager::PlayPickItemActData(int64_t id) {
    if (m_pickItemLayer) m_pickItemLayer->PlayPickItemActData(id);
}

void PackageManager::ClearAllItemAct() {
    if (m_pickItemLayer) m_pickItemLayer->ClearAllItemAct();
}
