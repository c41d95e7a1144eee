// Every change of a player's items and money, and the message that tells of it.
#include "base/date_time.h"
#include "proto/Game_Package.pb.h"
#include "proto/game.pb.h"
#include "sandbox/servers/rules.h"

namespace sandbox {

namespace {

// An attribute takes twelve bytes: its id and its value, little-endian.
void addAttribute(Item& item, int32_t id, int64_t value) {
    // A value of 0 leaves no entry, so a missing id stands for 0.
    if (value == 0) return;
    item.mutable_equipattitionalatt()->append(reinterpret_cast<const char*>(&id), sizeof id);
    item.mutable_equipattitionalatt()->append(reinterpret_cast<const char*>(&value), sizeof value);
}

// Looks for a bag stack of the same type that can take the whole arrival, which isn't split over
// several stacks. With a StackNumber of 99, a stack of 95 takes 4 more, but 5 would make 100, so
// it is passed over. Null when nothing fits or the type isn't in lore.items.
Item* stackWithRoomFor(Player& player, const st_db_Item_Info& arriving) {
    const auto* type = player.realm.lore.items.Get(arriving.dw_data_id());
    for (auto& [serial, item] : player.items) {
        const st_db_Item_Info& stack = item.item_info();
        if (type && stack.econtype() == bag && stack.dw_data_id() == arriving.dw_data_id() &&
            static_cast<int>(stack.dw_num() + arriving.dw_num()) <= type->StackNumber)
            return &item;
    }
    return nullptr;
}

}  // namespace

// Items.

Item makeItem(Realm& realm, int typeId, int count) {
    Item item;
    st_db_Item_Info& info = *item.mutable_item_info();
    info.set_n64_serial(realm.newSerial());
    info.set_dw_data_id(typeId);
    info.set_dw_num(count);
    info.set_bybind(1);
    info.set_gain_time(std::to_string(static_cast<uint32_t>(GetCurrentDWORDTime())));
    if (const auto* type = realm.lore.equipment.Get(typeId)) {
        addAttribute(item, leastAttack, type->ZAtcMin + type->FAtcMin + type->DAtcMin);
        addAttribute(item, mostAttack, type->ZActMax + type->FAtcMax + type->DAtcMiax);
        addAttribute(item, leastDefence, type->WFangMin);
        addAttribute(item, mostDefence, type->WFangMax);
        addAttribute(item, leastMagicDefence, type->MFangMin);
        addAttribute(item, mostMagicDefence, type->MFangMax);
        addAttribute(item, accuracy, type->Hit);
        addAttribute(item, agility, type->Miss);
        addAttribute(item, Attribute::maxHp, type->Life);
        addAttribute(item, Attribute::maxMp, type->Mafa);
        item.set_byluck(type->Luck);
        // Ten points for each point of upper attack and of WFangMax, one for each of Life: 20, 10
        // and 50 give 350.
        item.set_nrating(static_cast<int>(
            10 * (type->ZActMax + type->FAtcMax + type->DAtcMiax + type->WFangMax) + type->Life));
    }
    return item;
}

bool isEquipment(const Realm& realm, const Item& item) {
    return realm.lore.equipment.Get(typeOf(item)) != nullptr;
}

// The pointer leads into player.items and holds until that item is erased. An item that lies in
// another container than the one asked for counts as not found.
Item* findItem(Player& player, int64_t serial, std::optional<int> container) {
    const auto found = player.items.find(serial);
    if (found == player.items.end()) return nullptr;
    return !container || containerOf(found->second) == *container ? &found->second : nullptr;
}

Item* itemAt(Player& player, int container, int slot) {
    for (auto& [serial, item] : player.items) {
        if (containerOf(item) == container && slotOf(item) == slot) return &item;
    }
    return nullptr;
}

// Other containers get 0, so freeSlot finds nothing in them and freeSlots falls below zero: three
// worn items give -3.
int sizeOf(const Player& player, int container) {
    constexpr int horses = 10;
    return container == bag       ? player.bagSize
           : container == storage ? player.storageSize
           : container == stable  ? horses
                                  : 0;
}

int freeSlots(Player& player, int container) {
    auto isInside = [container](const auto& entry) { return containerOf(entry.second) == container; };
    return sizeOf(player, container) - static_cast<int>(std::ranges::count_if(player.items, isInside));
}

std::optional<int> freeSlot(Player& player, int container) {
    for (int slot = 0; slot < sizeOf(player, container); ++slot) {
        if (!itemAt(player, container, slot)) return slot;
    }
    return {};
}

// Changes just the item's own record: it doesn't check whether the slot is taken, and tells the
// client nothing.
void putAt(Item& item, int container, int slot) {
    item.mutable_item_info()->set_econtype(container);
    item.mutable_item_info()->set_n16index(slot);
}

// Tries to grow a stack in the bag first, then to fill a free slot. False means that there was no
// slot, and then the player has neither changed nor been told anything.
bool give(Player& player, Item item) {
    st_db_Item_Info& info = *item.mutable_item_info();
    if (Item* stack = stackWithRoomFor(player, info)) {
        st_db_Item_Info& grown = *stack->mutable_item_info();
        // The stack keeps its serial and the arriving one is dropped. The client gets the new
        // total, not the difference: 10 more on 40 are sent as 50.
        grown.set_dw_num(grown.dw_num() + info.dw_num());
        player.send(ID_COMMAND_Package_AddStackItem, [&](auto& change) {
            change.set_n64_serial(grown.n64_serial());
            change.set_e_contype(bag);
            change.set_n_index(grown.n16index());
            change.set_n_num(grown.dw_num());
        });
        return true;
    }
    const auto* equipment = player.realm.lore.equipment.Get(info.dw_data_id());
    const Container container = equipment && equipment->PosIndex == horseSlot ? stable : bag;
    const std::optional<int> slot = freeSlot(player, container);
    if (!slot) return false;
    putAt(item, container, *slot);
    // `info` refers into the local copy, so place and owner have to be written before that copy
    // goes into the map.
    info.set_dwownerid(player.id);
    player.items[info.n64_serial()] = item;
    if (equipment) {
        player.send(ID_COMMAND_Package_AddNewEquip,
                    [&](auto& arrival) { *arrival.mutable_s_equipdata() = item; });
    } else {
        player.send(ID_COMMAND_Package_AddNewItem, [&](auto& arrival) { *arrival.mutable_s_item() = info; });
    }
    return true;
}

// Takes pieces out of an item in player.items and returns them as an item of their own. When
// nothing is left the entry is erased, and the caller mustn't use `item` any more.
Item takeAway(Player& player, Item& item, int count) {
    st_db_Item_Info& info = *item.mutable_item_info();
    Item taken = item;
    // Asking for more than there is takes everything: 8 out of 5 leaves 0, and the returned copy
    // still counts 5.
    const int left = std::max(0, static_cast<int>(info.dw_num()) - count);
    player.send(ID_COMMAND_Package_ItemRemove, [&](auto& removal) {
        removal.set_e_contype(info.econtype());
        removal.set_n64_serial(info.n64_serial());
        removal.set_n_index(info.n16index());
        removal.set_n_num(left);
    });
    if (left == 0) {
        player.items.erase(serialOf(taken));
        return taken;
    }
    info.set_dw_num(left);
    // Both parts live on, so the one taken needs its own serial: 3 out of 10 leaves 7 under the
    // old serial.
    taken.mutable_item_info()->set_n64_serial(player.realm.newSerial());
    taken.mutable_item_info()->set_dw_num(count);
    return taken;
}

// Money.

void earn(Player& player, Coin coin, int64_t amount) {
    constexpr int yuanbaoType = 4;
    if (amount == 0) return;
    // The amount may be negative, which is how pay takes money. Whether the balance covers it is
    // checked there, not here.
    const int64_t now = player.purse(coin) += amount;
    if (coin == Coin::yuanbao) {
        player.send(ID_COMMAND_Package_ChangeYuanbao, [&](auto& change) {
            change.set_n_curyuanbao(now);
            change.set_n_changeyuanbao(amount);
            change.set_money_type(yuanbaoType);
        });
    } else if (coin == Coin::boundYuanbao) {
        player.send(ID_COMMAND_Package_ChangeBagCoin2, [&](auto& change) {
            change.set_n_curcoin_2(now);
            change.set_n_changecoin_2(amount);
        });
    } else {
        player.send(ID_COMMAND_Package_ChangeSilver, [&](auto& change) {
            change.set_n64_cursilver(now);
            change.set_n64_changesilver(amount);
            change.set_b_bind(coin == Coin::boundSilver);
        });
    }
}

bool pay(Player& player, Coin coin, int64_t amount) {
    // A negative amount would add money once its sign is turned. With 100 in the purse, 120 is
    // refused and changes nothing, while 30 reaches earn as -30 and the client hears of 70 left.
    if (amount < 0 || player.purse(coin) < amount) return false;
    earn(player, coin, -amount);
    return true;
}

void sendBelongings(Player& player) {
    player.send(ID_COMMAND_Package_SetRoleInitAllItem, [&](auto& all) {
        all.set_n_bagsize(player.bagSize);
        all.set_n_storesize(player.storageSize);
        for (const auto& [serial, item] : player.items) addItemTo(all, player.realm, item);
    });
    player.send(ID_COMMAND_Package_InitAllMoney, [&](auto& money) {
        money.set_n64_bagsilver(player.purse(Coin::silver));
        money.set_n64_baibaoyuanbao(player.purse(Coin::yuanbao));
        money.set_n64_bagcoin_1(player.purse(Coin::boundSilver));
        money.set_n64_bagcoin_2(player.purse(Coin::boundYuanbao));
    });
    player.send(ID_COMMAND_ROLE_MONEY_LIST, [&](auto& others) {
        others.set_role_id(player.id);
        others.set_role_age(18);
    });
}

}  // namespace sandbox
