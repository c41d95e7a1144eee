// The server's answers that move items: within a container, between two, and tidying.
#include <algorithm>

#include "item/awaited.h"
#include "item/package_manager.h"
#include "lua/event_manage.h"
#include "proto/Game_Package.pb.h"
#include "role/role_manager.h"
#include "widgets/previews.h"

namespace {

bool isWornIn(int kind) {
    return kind == EICT_Equip || kind == EICT_Equip2;
}

// Compared as texts: the type's place in the order, the type, and the slot.
std::string sortKey(const ItemDataInfo& item, const ItemTypeData& type) {
    // Negative indexes count as 0. The sub-index has room for two digits: 3 and 7 give 307, but a
    // sub-index of 100 would reach into the next OrderIndex.
    const int64_t order = int64_t{std::max(type.OrderIndex, 0)} * 100 + std::max(type.OrderSubIndex, 0);
    // The added numbers keep the parts equally long, because texts compare digit by digit: "12"
    // would come before "5", while "105" comes before "112". Place 307, type 42 and slot 5 give
    // "1307", "1000000042" and "105" in a row. This holds while the place stays below 9000 and the
    // slot between 0 and 899.
    return std::to_string(order + 1000) + std::to_string(item.m_dwTypeId + 1'000'000'000u) +
           std::to_string(item.m_n16Index + 100);
}

}  // namespace

// Forgets the order of the last tidying once its container has changed: the same answer is no repeat then.
void PackageManager::noteChange(const ItemMap* items) {
    // Compares the maps, not the kinds, so kinds that share a map count as one container.
    if (items == getItemMap(m_appliedOrder.first)) m_appliedOrder = {};
}

// Returns a copy, made before the removal, because found points at the entry that is about to go.
// The entry is removed by the slot noted in the item, so that slot must agree with the map's key.
std::optional<ItemDataInfo> PackageManager::takeOut(ItemMap& items, int64_t serial) {
    const ItemDataInfo* found = getItemWithMap64(&items, serial);
    if (!found) return std::nullopt;
    std::optional<ItemDataInfo> item = *found;
    removeItemWithIndex(&items, item->m_n16Index);
    return item;
}

// A move, swap, merge or split. A stack without pieces is gone; the new one of a split arrives by itself.
void PackageManager::onChangeItemPosInSameCon(const SIS_Package_ChangeItemPosInSameCon& message) {
    const int kind = message.e_contype();
    ItemMap* items = getItemMap(kind);
    if (!items) return;
    auto putBack = [items](std::optional<ItemDataInfo>& item, int16_t slot, int count) {
        // A count below 1 drops the item for good, as it is already out of the map. That is how a
        // merge ends: with 30 and 20 pieces becoming 0 and 50, only the second stack returns.
        if (!item || item->m_n64Serial < 1 || count < 1) return;
        item->m_n16Index = slot;
        item->m_nNum = count;
        items->insert_or_assign(slot, *item);
    };
    const int16_t slots[] = {static_cast<int16_t>(message.n_posdst_1()),
                             static_cast<int16_t>(message.n_posdst_2())};
    // Both items leave before either returns. In a swap of slots 3 and 5, putting the first into 5
    // at once would overwrite the second. If both serials are the same, the second search finds
    // nothing.
    std::optional<ItemDataInfo> first = takeOut(*items, message.n64_serial_1());
    std::optional<ItemDataInfo> second = takeOut(*items, message.n64_serial_2());
    // The message has no error field that is read here; a refusal shows in an answer that changes
    // nothing. Ten pieces in slot 4, answered with slot 4 and ten pieces, were not moved or split.
    // It must be checked before putBack writes the new slot and count.
    const bool isRefused = first && first->m_n16Index == slots[0] && first->m_nNum == message.n_num_1();
    if (isRefused) m_bSplitAction = false;  // no new stack comes
    putBack(first, slots[0], message.n_num_1());
    putBack(second, slots[1], message.n_num_2());

    // Runs before the early return below, so the locks go in the bag's other kinds as well.
    for (int16_t slot : slots) unLockItemByIndex(kind, slot, false);
    if (kind == EICT_BagAlias || kind == EICT_Bag2) return;  // the bag's slots don't follow these
    for (int16_t slot : slots) updateUiWithConType(kind, slot);
}

void PackageManager::onChangeItemPosInDifferentCon(const SIS_Package_ChangeItemPosInDifferentCon& message) {
    const int firstKind = message.e_contypedst_1(), secondKind = message.e_contypedst_2();
    const auto firstSlot = static_cast<int16_t>(message.n_posdst_1());
    const auto secondSlot = static_cast<int16_t>(message.n_posdst_2());
    // With an error nothing has moved, so only the locks in the two source containers are
    // released.
    if (message.i_errorid() >= 1) {
        unLockItemByIndex(message.e_contypesrc_1(), firstSlot, true);
        unLockItemByIndex(message.e_contypesrc_2(), secondSlot, true);
        return;
    }
    if (isWornIn(firstKind)) unLockItemBy64(firstKind, message.n64_serial_2(), true);
    ItemMap* firstSource = getItemMap(message.e_contypesrc_1());
    ItemMap* secondSource = getItemMap(message.e_contypesrc_2());
    // All four containers are checked before anything is taken out; an unknown target found later
    // would cost the player the item.
    if (!firstSource || !secondSource || !getItemMap(firstKind) || !getItemMap(secondKind)) return;

    auto put = [this](std::optional<ItemDataInfo>& item, int kind, int16_t slot, int count) {
        if (!item) return;
        item->m_eConType = kind;
        item->m_n16Index = slot;
        item->m_nNum = count;
        // Needs the new slot, already set above: weighEquipment decides by it whether the piece
        // counts as weight or as brawn.
        weighEquipment(*item);
        addNewItem(*item);
    };
    std::optional<ItemDataInfo> first = takeOut(*firstSource, message.n64_serial_1());
    std::optional<ItemDataInfo> second = takeOut(*secondSource, message.n64_serial_2());
    // Noted before put overwrites the item's slot with its new one.
    const int16_t leftSlot = first ? first->m_n16Index : firstSlot;
    put(first, firstKind, firstSlot, message.n_num_1());
    put(second, secondKind, secondSlot, message.n_num_2());

    unLockItemByIndex(firstKind, firstSlot, true);
    // A negative second slot means that the message names none; the slot that the first item left
    // is unlocked instead. If it came from slot 7, that is slot 7 of the second target container.
    unLockItemByIndex(secondKind, secondSlot >= 0 ? secondSlot : leftSlot, true);
    updateAllWeights();
    UpdateEquipDurable();
    // Comes last because announceMove looks the items up again and reads from them the containers
    // they lie in now.
    announceMove(message.n64_serial_1(), message.n64_serial_2());
}

// What is put on is the first item; what is only taken off comes as the second, without a first.
void PackageManager::announceMove(int64_t first, int64_t second) {
    auto find = [this](int64_t serial) { return serial >= 1 ? getItemWith64(serial) : nullptr; };
    int64_t wornSerial = 0, bagSerial = 0;
    // The first item is looked at last, so its serial wins if both lie in the same sort of
    // container. When 11 replaces 22 on the body, wornSerial is 11 and bagSerial 22. A serial of 0
    // tells the scripts that there is none.
    for (int64_t serial : {second, first}) {
        const ItemDataInfo* item = find(serial);
        if (item && isWornIn(item->m_eConType)) wornSerial = serial;
        if (item && item->m_eConType == EICT_Bag) bagSerial = serial;
    }

    const bool putsOn = first >= 1;
    const ItemDataInfo* subject = find(putsOn ? first : second);
    // Stays -1 if the item can't be found, and then no change of equipment is announced. With
    // serials 11 and 22 the event is "OnEquip" for the position of 11; with 0 and 22 it is
    // "OffEquip" for that of 22.
    const int position = subject ? getEquipTypeData(subject->m_dwTypeId).PosIndex : -1;
    if (position >= 0) {
        if (putsOn) withdrawRecommendation(first);
        raiseLuaEvent(LuaEvent::CHANGE_EQUIP, "%s%i%i", putsOn ? "OnEquip" : "OffEquip", position, 0);
    }

    if (LocalPlayer* player = RoleManager::getInstance().getLocalPlayer()) player->UpdateMyFabaoVisible();
    raiseLuaEvent(LuaEvent::UPDATE_SHOP, "%s%s%s", "UpdateTempBagChangePos_2", std::to_string(wornSerial),
                  std::to_string(bagSerial));
    widgets::Previews::ofSlots().requestStart();
    for (int64_t serial : {first, second}) {
        const ItemDataInfo* item = find(serial);
        if (item && getPackateForTypeid(item->m_dwTypeId)) announceItemCount(serial, item->m_dwTypeId);
    }
}

// Tidying: the server has merged the stacks, and the client proposes their order.
void PackageManager::onStackItem(const SIS_Package_StackItem& message) {
    const ItemMap* items = getItemMap(message.e_contype());
    if (!items) return;
    std::vector<std::pair<std::string, int16_t>> keys;
    for (const auto& [slot, item] : *items)
        keys.emplace_back(sortKey(item, getItemTypeData(item.m_dwTypeId)), slot);
    // The list's index is the new slot and its value the old one. If slot 0 holds "1500..." and
    // slot 1 "1200...", the proposal is 1, 0.
    std::sort(keys.begin(), keys.end());

    Order order{static_cast<int>(message.e_contype()), {}};
    for (const auto& [key, slot] : keys) order.second.push_back(slot);
    const int64_t now = base::gameTime();
    const auto [first, end] = m_proposedOrders.equal_range(order);
    // Only an identical proposal, with the same container and the same slots, holds back a new
    // one, and only until the timeout; an older one that was never answered doesn't block tidying.
    if (std::any_of(first, end, [now](const auto& sent) { return now - sent.second < item::answerTimeout; }))
        return;  // the server would shuffle the tidy slots again
    m_proposedOrders.emplace(order, now);

    SIC_Package_C_ItemReorderWithIndex request;
    request.set_dw_npcid(getKeeperOf(message.e_contype()));
    request.set_by_type(0);
    request.set_n_itemnum(static_cast<int>(keys.size()));
    for (int slot : order.second) request.add_n_listindex(slot);
    net::send(ID_COMMAND_Package_C_ItemReorderWithIndex, request);
}

// The answer names slots, not items: one that comes twice would shuffle and overwrite them. So a repeat is
// ignored, but only when nobody awaits it and the container is unchanged.
void PackageManager::onItemReorderWithIndex(const SIS_Package_ItemReorderWithIndex& message) {
    const Order order{static_cast<int>(message.e_contype()),
                      {message.i_index().begin(), message.i_index().end()}};
    // Takes out one matching proposal, not all of them, so two equal ones sent await two answers.
    // This comes before the error check, because a refused proposal has been answered too.
    const bool wasProposed = !m_proposedOrders.extract(order).empty();
    unLockItemByCon(message.e_contype(), hasLockItem(message.e_contype()));
    if (message.dw_error() != 0) {
        // A refusal without slots can't be matched to a proposal. Forgetting them all lets the
        // player tidy again at once instead of waiting for the timeout.
        if (order.second.empty()) m_proposedOrders.clear();
        return;
    }
    // Applying 1, 0 twice would swap the two items and swap them back.
    if (order == m_appliedOrder && !wasProposed) return;
    std::vector<Move> moves;
    // The size before the push is the new slot: 5, 2, 9 becomes 5 to 0, 2 to 1 and 9 to 2.
    for (int slot : order.second)
        moves.push_back({static_cast<int16_t>(slot), static_cast<int16_t>(moves.size())});
    reorder(message.e_contype(), moves);
    // Must follow reorder, whose call of noteChange would wipe it.
    m_appliedOrder = order;
}

// Here the answer gives the old and the new slot in pairs. Repeats are not looked for, and nothing
// is noted as applied; reorder forgets the last order if it was for this container.
void PackageManager::onItemReorderWithOrder(const SIS_Package_ItemReorderWithOrder& message) {
    unLockItemByCon(message.e_contype(), hasLockItem(message.e_contype()));
    if (message.dw_error() != 0) return;
    std::vector<Move> moves;
    for (const st_ItemOrder& entry : message.s_order()) {
        moves.push_back({static_cast<int16_t>(entry.n_oldindex()), static_cast<int16_t>(entry.n_newindex())});
    }
    reorder(message.e_contype(), moves);
}

// Works in two passes: all the moved entries are lifted out first, then set down. Moving them one
// by one would overwrite items whose own turn is still to come.
void PackageManager::reorder(int kind, const std::vector<Move>& moves) {
    ItemMap* items = getItemMap(kind);
    if (!items) return;
    noteChange(items);
    std::vector<ItemMap::node_type> lifted;
    for (const Move& move : moves) {
        ItemMap::node_type entry = items->extract(move.from);
        // The slot was empty, or an earlier move has already lifted its item.
        if (!entry) continue;
        // The key and the item's own slot change together; takeOut relies on their being equal.
        entry.key() = entry.mapped().m_n16Index = move.to;
        lifted.push_back(std::move(entry));
    }
    for (ItemMap::node_type& entry : lifted) {
        // Inserting a node fails if its key is taken, and the item would be lost with the node. So
        // an item that wasn't moved gives way, and of two moves to one slot the later wins.
        items->erase(entry.key());
        items->insert(std::move(entry));
    }
    if (kind == EICT_Storage) UpdateLuaStorage();
    if (kind == EICT_Bag) UpdateLuaPackage();
}
