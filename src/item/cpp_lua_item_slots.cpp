// Item slots that follow the player's containers.
#include "item/package_manager.h"
#include "item/qx_item_node.h"
#include "widgets/cpp_lua.h"
#include "widgets/qx_layer.h"

namespace {

using Slots = std::vector<engine::Ref<QXItemNode>>;

// A copy of the bound slots: filling a slot calls scripts, which may open and close windows.
Slots slotsOf(const SlotTable& table, bool onlyVisible = false) {
    // Windows come in the table's order, and the slots of a window in the order in which they were
    // bound. A slot bound twice stands here twice.
    Slots all;
    for (const auto& [window, bound] : table) {
        // Visibility is asked while the copy is made, so a window that a script hides later in the
        // caller's loop still gets its slots updated.
        if (onlyVisible && !window->isVisible()) continue;
        all.insert(all.end(), bound.vecItemNode.begin(), bound.vecItemNode.end());
    }
    return all;
}

void startCoolDown(QXItemNode& slot) {
    const uint32_t typeId = slot.get_item_type_id();
    const int end = CppLua::getInstance().GetItemEndCD(typeId);
    // GetItemEndCD gives -1 for a type without a recorded cool-down, so `end > 0` rejects both
    // that and a zero. Type 0 stops before its data is looked up.
    if (typeId != 0 && end > 0) slot.RunItemCD(PackageManager::getInstance().getItemTypeData(typeId).CD, end);
}

// Shows an item, an empty place, or a place that the container doesn't have.
void show(QXItemNode& slot, const ItemDataInfo* item, EItemConType container, int index) {
    // In a container of 40 places, box 39 without an item becomes blank and box 40 is blocked.
    if (item) {
        slot.InitItemWithID(item->m_n64Serial);
        startCoolDown(slot);
    } else if (index < PackageManager::getInstance().getConSize(container)) {
        slot.setBlank(false);
    } else {
        slot.setBlock();
    }
}

// With `blankOnly`, slots whose place holds an item are left as they are, and just the empty and
// the blocked ones are drawn again.
void updateContainer(const SlotTable& table, EItemConType container, bool blankOnly) {
    PackageManager& items = PackageManager::getInstance();
    for (const auto& slot : slotsOf(table)) {
        if (slot->getConType() != container) continue;
        const auto index = static_cast<int16_t>(slot->getBoxID());
        // The item is looked up anew for each slot, because the scripts run for the slot before
        // may have changed the container. A place beyond the container's size isn't asked for; its
        // null lets show() block the slot.
        const ItemDataInfo* item =
            index < items.getConSize(container) ? items.getItemWithConIndex(container, index) : nullptr;
        if (!item || !blankOnly) show(*slot, item, container, index);
    }
}

// Slots are matched by box number alone, so the caller must pass the table that belongs to the
// container. The loop goes on after a match, since several windows may show the same place.
void updateOneSlot(const SlotTable& table, EItemConType container, int16_t index) {
    if (index < 0) return;
    for (const auto& slot : slotsOf(table)) {
        if (slot->getBoxID() != index) continue;
        show(*slot, PackageManager::getInstance().getItemWithConIndex(container, index), container, index);
    }
}

// Worn items have no blocked places: an empty position is passed on as serial 0. Slots bound for
// another container are skipped.
void showEquipment(QXItemNode& slot) {
    if (slot.getConType() != EICT_Equip && slot.getConType() != EICT_Equip2) return;
    const auto index = static_cast<int16_t>(slot.getBoxID());
    const ItemDataInfo* item = PackageManager::getInstance().getWorn(index);
    slot.InitItemWithID(item ? item->m_n64Serial : 0);
}

}  // namespace

// Bindings.

void CppLua::bindSlot(SlotTable& table, QXLayer* window, QXItemNode* slot) {
    if (!window || !slot) return;
    // The first slot of a window creates its entry in the table, which stays until
    // forgetBindingsOf or forgetAllBindings removes it.
    table[window].vecItemNode.push_back(slot);
    m_nodes[slot].isBound = true;
}

// Kind 0 is the bag, 1 the equipment and 2 the storage. The other two slot tables can't be reached
// this way, and another number gives null.
const SlotTable* CppLua::GetBindNodeLayer(int kind) const {
    const SlotTable* const tables[] = {&m_mapBagNode, &m_mapEquipNode, &m_mapStorageNode};
    return kind < 0 || kind > 2 ? nullptr : tables[kind];
}

// The node is only compared by address. It may stand in several tables and windows, so all of them
// are searched; a window's entry remains even when its list becomes empty.
void CppLua::forgetBindings(const engine::Object* node) {
    for (auto& windows : m_mapShowValue) {
        for (auto& [window, bound] : windows) {
            std::erase_if(bound, [&](const sProgressLabel& binding) { return binding.pNode == node; });
        }
    }
    for (SlotTable* table :
         {&m_mapBagNode, &m_mapEquipNode, &m_mapStorageNode, &m_mapListenItem, &m_mapOtherEquipNode}) {
        for (auto& [window, bound] : *table) {
            std::erase_if(bound.vecItemNode, [&](const QXItemNode* slot) { return slot == node; });
        }
    }
}

void CppLua::forgetBindingsOf(QXLayer* window) {
    for (auto& windows : m_mapShowValue) windows.erase(window);
    for (SlotTable* table :
         {&m_mapBagNode, &m_mapEquipNode, &m_mapStorageNode, &m_mapListenItem, &m_mapOtherEquipNode}) {
        table->erase(window);
    }
}

// The values shown last are reset too. Until a value differs from these defaults, its widgets keep the texts
// that the scripts gave them.
void CppLua::forgetAllBindings() {
    for (auto& windows : m_mapShowValue) windows.clear();
    // These defaults take part in the comparisons of UpdateNodeShowValue: a first level of 1
    // equals the default and draws nothing, while a 2 does.
    m_shownPairs.fill({0, 1});
    m_shownLevel = m_shownPower = 1;
    m_shownName.clear();
    for (SlotTable* table :
         {&m_mapBagNode, &m_mapEquipNode, &m_mapStorageNode, &m_mapListenItem, &m_mapOtherEquipNode})
        table->clear();
    m_mapItemCD.clear();
    m_mapItemEffect.clear();
    m_bStopNodeEffect = false;
}

// Containers.

void CppLua::UpdateBagNode(int blankOnly) {
    updateContainer(m_mapBagNode, EICT_Bag, blankOnly != 0);
}

void CppLua::UpdateStoneNode(int blankOnly) {
    updateContainer(m_mapStorageNode, EICT_Storage, blankOnly != 0);
}

void CppLua::UpdateBagOneItem(int16_t index) {
    updateOneSlot(m_mapBagNode, EICT_Bag, index);
}

void CppLua::UpdateStoneOneItem(int16_t index) {
    updateOneSlot(m_mapStorageNode, EICT_Storage, index);
}

void CppLua::UpdateEquipAllItem() {
    for (const auto& slot : slotsOf(m_mapEquipNode)) showEquipment(*slot);
}

void CppLua::ReplayEquipAllItem() {
    // The second table is copied after the first one's slots have been replayed, so it includes
    // what their scripts bound or closed.
    for (const SlotTable* table : {&m_mapEquipNode, &m_mapOtherEquipNode}) {
        for (const auto& slot : slotsOf(*table)) slot->ReplayEquipView();
    }
}

void CppLua::UpdateEquipOneItem(int position) {
    // Only slots in visible windows are refreshed here; UpdateEquipAllItem also reaches the hidden
    // ones.
    for (const auto& slot : slotsOf(m_mapEquipNode, true)) {
        if (slot->getBoxID() == static_cast<int16_t>(position)) showEquipment(*slot);
    }
}

// These slots follow an item by its serial, not by its place. An item that is no longer found
// leaves a blank slot, and slots without an item or serial stay untouched.
void CppLua::UpdateListenItemNode() {
    for (const auto& slot : slotsOf(m_mapListenItem)) {
        const int64_t serial = slot->get_Item_Server_id();
        if (!slot->HadItem() || serial == 0) continue;
        if (const ItemDataInfo* item = PackageManager::getInstance().getItemWith64(serial)) {
            slot->initWithItem(item);
        } else {
            slot->setBlank(false);
        }
    }
}

void CppLua::UpdateAllItemNodeNewID(int64_t oldSerial, int64_t newSerial) {
    for (const auto& slot : slotsOf(m_mapBagNode)) slot->ChangeOldServerID(oldSerial, newSerial);
}

// Cool-downs.

int CppLua::GetItemEndCD(uint32_t typeId) const {
    auto found = m_mapItemCD.find(typeId);
    return found == m_mapItemCD.end() ? -1 : found->second;
}

void CppLua::UpdateBagCD() {
    for (const auto& slot : slotsOf(m_mapBagNode)) {
        // A slot whose cool-down already runs is skipped, so that it isn't started again.
        if (!slot->IsInCD() && slot->getConType() == EICT_Bag) startCoolDown(*slot);
    }
}

// Effects.

void CppLua::AddItemPirEffect(engine::Node* slot) {
    if (!m_bStopNodeEffect) m_mapItemEffect.insert(slot);
}

void CppLua::DoItemPriEffect(float) {
    if (m_mapItemEffect.empty()) return;
    // One slot leaves the queue at each call, so 30 waiting slots need 30 calls. It is taken out
    // before its effect starts, so whatever the effect adds to the queue can't disturb this step.
    engine::Node* node = m_mapItemEffect.extract(m_mapItemEffect.begin()).value();
    if (auto* slot = cast<QXItemNode>(node)) slot->InitPriItemNodeEffect();
}
