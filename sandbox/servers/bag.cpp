// Moving, splitting, tidying and using items. The client locks what it asks about, so every request is
// answered, a refused one with all as it was.
#include "proto/Game_Package.pb.h"
#include "proto/Game_skill.pb.h"
#include "sandbox/servers/rules.h"

namespace sandbox {

namespace {

// Moving.

// Where two items of one container lie now. Without a second one, its slot is named so that it is redrawn.
void tellPlaces(Player& player, const Item& first, const Item* second, int otherSlot) {
    // Slots and counts are read from the items themselves, so this must run after they have
    // changed, but before an emptied stack is erased. otherSlot counts only without a second item.
    player.send(ID_COMMAND_Package_ChangeItemPosInSameCon, [&](auto& places) {
        places.set_e_contype(containerOf(first));
        places.set_n64_serial_1(serialOf(first));
        places.set_n_posdst_1(slotOf(first));
        places.set_n_num_1(countOf(first));
        places.set_n64_serial_2(second ? serialOf(*second) : 0);
        places.set_n_posdst_2(second ? slotOf(*second) : otherSlot);
        places.set_n_num_2(second ? countOf(*second) : 0);
    });
}

// False when the two don't stack.
bool pour(Player& player, Item& from, Item& to, int most) {
    // Moves as much as most and the room in the target allow. With StackNumber 20, pouring 10 onto
    // 15 moves 5, leaves 5 behind and returns true. A full target, a different type or an unknown
    // one gives false.
    const auto* type = player.realm.lore.items.Get(typeOf(from));
    const bool isSame = type && typeOf(from) == typeOf(to);
    const int count = isSame ? std::min(most, type->StackNumber - countOf(to)) : 0;
    if (count <= 0) return false;
    from.mutable_item_info()->set_dw_num(countOf(from) - count);
    to.mutable_item_info()->set_dw_num(countOf(to) + count);
    tellPlaces(player, from, &to, 0);
    // from dangles after this, so a caller must not touch the item once pour has returned true.
    if (countOf(from) == 0) player.items.erase(serialOf(from));
    return true;
}

// The new stack is a copy with its own serial, count and slot, so it stays in the same container.
// Splitting 3 off 10 leaves 7. The caller has checked that the slot is empty and count is below
// the whole.
void split(Player& player, Item& item, int count, int slot) {
    const int64_t serial = player.realm.newSerial();
    // item is used again after this insertion, so player.items must be a container whose elements
    // stay in place, as in std::map.
    Item& part = player.items[serial] = item;
    part.mutable_item_info()->set_n64_serial(serial);
    part.mutable_item_info()->set_dw_num(count);
    part.mutable_item_info()->set_n16index(slot);
    item.mutable_item_info()->set_dw_num(countOf(item) - count);
    tellPlaces(player, item, &part, 0);
    player.send(ID_COMMAND_Package_AddNewItem,
                [&](auto& arrival) { *arrival.mutable_s_item() = part.item_info(); });
}

// An accepted target ends in one of three ways: a matching stack is filled up, an empty slot takes
// a part, or the whole item moves, swapping with whatever lies there. A refused target reports the
// old place.
void moveWithin(Player& player, const SIC_Package_C_ChangeItemPosInSameCon& request) {
    const int container = request.e_contype(), to = request.n_posdst();
    Item* item = findItem(player, request.n64_serial(), container);
    if (!item) return;
    const int from = slotOf(*item);
    Item* other = itemAt(player, container, to);
    // Zero or less asks for the whole stack, and so does more than there is.
    const int wanted = request.n_num(),
              count = wanted > 0 ? std::min(wanted, countOf(*item)) : countOf(*item);
    const bool isPlace =
        container == worn ? isWornAt(player.realm, *item, to) : to >= 0 && to < sizeOf(player, container);
    if (!isPlace || to == from) return tellPlaces(player, *item, nullptr, from);
    if (other && pour(player, *item, *other, count)) return;
    if (!other && count < countOf(*item)) return split(player, *item, count, to);
    putAt(*item, container, to);
    if (other) putAt(*other, container, from);
    tellPlaces(player, *item, other, from);
}

// A negative target slot asks for a free one; if there is none, -1 remains and is refused. Only
// moves between bag and storage are allowed, and an item in the target slot is exchanged, not
// stacked upon.
void moveBetween(Player& player, const SIC_Package_C_ChangeItemPosInDifferentCon& request) {
    const int source = request.e_contypesrc(), destination = request.e_contypedst();
    Item* item = findItem(player, request.n64_serial(), source);
    if (!item) return;
    const int from = slotOf(*item);
    const int to = request.n_posdst() >= 0 ? request.n_posdst() : freeSlot(player, destination).value_or(-1);
    Item* other = itemAt(player, destination, to);
    const bool isAllowed =
        (source == bag && destination == storage) || (source == storage && destination == bag);
    if (!isAllowed || to < 0 || to >= sizeOf(player, destination))
        return tellMove(player, source, destination, item, from, other, to, 1);
    putAt(*item, destination, to);
    if (other) putAt(*other, source, from);
    tellMove(player, source, destination, item, to, other, other ? from : -1);
}

// Tidying: first the stacks, then the order that the client chooses.

void stack(Player& player, const SIC_Package_C_StackItem& request) {
    // Remembered for reorder, which works on this container, so a stack request has to come first.
    const int container = player.tidiedContainer = request.e_contype();
    // Empties the last stacks into the first. With StackNumber 20 and stacks of 15, 10 and 8, the
    // 8 fills the first to 20 and its remaining 3 join the second, leaving 20 and 13.
    for (int from = sizeOf(player, container) - 1; from > 0; --from) {
        for (int to = 0; to < from; ++to) {
            // Looked up anew in each round, since pour may have erased the item.
            Item *item = itemAt(player, container, from), *other = itemAt(player, container, to);
            if (item && other) pour(player, *item, *other, countOf(*item));
        }
    }
    player.send(ID_COMMAND_Package_StackItem, [&](auto& done) { done.set_e_contype(container); });
}

// The request lists old slots in their new order: 4, 0, 2 puts the item of slot 4 into slot 0 and
// that of slot 0 into slot 1. The pointers are collected before the first move, because putAt
// changes what lies where.
void reorder(Player& player, const SIC_Package_C_ItemReorderWithIndex& request) {
    const int container = player.tidiedContainer;
    std::vector<Item*> order;
    for (int slot : request.n_listindex()) order.push_back(itemAt(player, container, slot));
    const std::set<Item*> named(order.begin(), order.end());
    const size_t count = sizeOf(player, container) - freeSlots(player, container);
    // With three items, the list 4, 4, 2 fails by its set of two, and one that names an empty slot
    // by the nullptr. Then nothing moves, as an unnamed item could end up sharing a slot.
    const bool namesAllOnce = order.size() == count && named.size() == count && !named.contains(nullptr);
    for (size_t slot = 0; namesAllOnce && slot < count; ++slot)
        putAt(*order[slot], container, static_cast<int>(slot));
    player.send(ID_COMMAND_Package_ItemReorderWithIndex, [&](auto& result) {
        result.set_dw_error(!namesAllOnce);
        result.set_e_contype(container);
        result.set_n_itemnum(request.n_listindex_size());
        result.mutable_i_index()->Add(request.n_listindex().begin(), request.n_listindex().end());
    });
}

// Using.

void carryAnywhere(Player& player) {
    const Map& map = *player.map;
    const int column = player.realm.random(0, map.ground.columns - 1);
    const int row = player.realm.random(0, map.ground.rows - 1);
    carry(player, map, {column, row});
}

// What an item does follows from the beginning of its key name; empty for one that does nothing.
std::function<void()> effectOf(Player& player, const ConfigTable::PackageData& type) {
    const int strength = type.KeyName.ends_with("_large") ? 200 : 50;
    const Map& village = player.realm.lore.maps.begin()->second;
    // Has to come before the test for "hp_", which this name also passes. Without a free slot
    // there is no effect, so use refuses and the bundle isn't spent.
    if (type.KeyName == "hp_bundle") {
        if (freeSlots(player) == 0) return nullptr;
        return
            [&player] { give(player, makeItem(player.realm, player.realm.lore.itemNamed("hp_small"), 6)); };
    }
    // strength is captured by value because the effect runs after this function has returned.
    if (type.KeyName.starts_with("hp_")) return [&player, strength] { heal(player, player, strength); };
    if (type.KeyName.starts_with("wine_")) return [&player] { heal(player, player, 30); };
    if (type.KeyName.starts_with("mp_"))
        return [&player, strength] {
            setVital(player, Attribute::mp, player.attributes[Attribute::mp] + strength);
        };
    if (type.KeyName.starts_with("return_")) return [&] { carry(player, village, startOf(village)); };
    if (type.KeyName.starts_with("random_")) return [&player] { carryAnywhere(player); };
    return nullptr;
}

// Of an item that lasts for several uses the client is told how often it was used, not how many are left.
void useUp(Player& player, Item& item, int uses) {
    st_db_Item_Info& info = *item.mutable_item_info();
    // With uses at 3, two calls raise nusetimes to 1 and 2, and the third takes one item away.
    // With 1 or less that happens at the first use.
    if (static_cast<int>(info.nusetimes()) + 1 >= uses) {
        takeAway(player, item, 1);
        return;
    }
    info.set_nusetimes(info.nusetimes() + 1);
    player.send(ID_COMMAND_Package_ItemRemove, [&](auto& removal) {
        removal.set_e_contype(info.econtype());
        removal.set_n64_serial(info.n64_serial());
        removal.set_n_index(info.n16index());
        removal.set_n_num(info.nusetimes());
    });
}

// The items of a group cool down together.
double& usableAt(Player& player, const ConfigTable::PackageData& type) {
    // The negative key keeps group 5 apart from the type with id 5 in the same table.
    return player.usableAt[type.CDGroup > 0 ? -type.CDGroup : type.TypeId];
}

// A missing item, an unknown type, a dead player and an item without effect all count as useless.
// The answer goes out first; only on success do cooldown, wear and effect follow. The effect holds
// no reference to the item, which useUp may have removed.
void use(Player& player, const SIC_Package_C_UseItem& request) {
    enum { used, useless, notReady };
    Item* item = findItem(player, request.n64_itemid(), bag);
    const auto* type = item ? player.realm.lore.items.Get(typeOf(*item)) : nullptr;
    const auto effect = type && !player.isDead() ? effectOf(player, *type) : nullptr;
    const int error = !effect ? useless : usableAt(player, *type) > player.realm.now ? notReady : used;
    player.send(ID_COMMAND_Package_UseItemResult, [&](auto& result) {
        result.set_dw_srcroleid(player.id);
        result.set_n64_itemid(request.n64_itemid());
        result.set_dw_dataid(type ? type->TypeId : 0);
        result.set_dw_error(error);
    });
    if (error) return;
    // CD is in milliseconds and now in seconds: 1500 blocks the item, or its group, for 1.5
    // seconds.
    usableAt(player, *type) = player.realm.now + type->CD / 1000.;
    useUp(player, *item, type->UseTime);
    effect();
}

// A skill takes the place of its lower level.
void learn(Player& player, const SIC_Skill_LearnedNewSkill& request) {
    constexpr int known = 1, wrongClass = 9;
    Item* book = findItem(player, request.n64_itemid(), bag);
    const int id = request.dw_skillid();
    const bool suits = book && suitsClass(player, *book);
    // An id is the skill times 100 plus the level: 1203 is skill 12 at level 3. It replaces 1202,
    // and is refused when 1203 or 1204 is already there.
    auto isSame = [id](int other) { return other / 100 == id / 100; };
    auto isKnown = [&](int other) { return isSame(other) && other >= id; };
    const bool learns =
        suits && player.realm.lore.skills.Get(id) && std::ranges::none_of(player.skills, isKnown);
    if (learns) {
        std::erase_if(player.skills, isSame);
        player.skills.insert(id);
        player.send(ID_COMMAND_Skill_AddOneSkill, [&](auto& added) {
            added.mutable_s_oneskill()->set_dw_id(id / 100);
            added.mutable_s_oneskill()->set_n_level(id % 100);
        });
    }
    player.send(ID_COMMAND_Skill_LearnedResult, [&](auto& result) {
        // known also stands for an id that the lore doesn't have, and wrongClass for a book that
        // isn't in the bag.
        result.set_dw_error(learns ? 0 : suits ? known : wrongClass);
        result.set_dw_skillid(id);
    });
    if (learns) takeAway(player, *book, 1);
}

void extend(Player& player, const SIC_Package_C_VolumeExtend& request) {
    constexpr int slots = 8, largest = 120, price = 10;
    int& size = request.n_type() == 0 ? player.bagSize : player.storageSize;
    Item* charm = findItem(player, request.n64_serial(), bag);
    // pay is reached only when the slots still fit and no charm was found, so a refusal for size
    // costs nothing. A size of 112 may grow to 120; 113 may not grow.
    const bool grows = size + slots <= largest && (charm || pay(player, Coin::yuanbao, price));
    if (!grows) tell(player, size + slots > largest ? "不能再扩充了。" : "元宝不够了。");
    if (grows) size += slots;
    if (grows && charm) takeAway(player, *charm, 1);
    player.send(ID_COMMAND_Package_VolumeExtend, [&](auto& result) {
        result.set_dw_error(!grows);
        result.set_n32_type(request.n_type());
        result.set_n_bagnum(size);
    });
}

}  // namespace

// Describes two halves: moved going from one container to the other, and other coming back.
// Without moved, the first half is empty and the second has other going the forward way. A missing
// item has serial -1, unlike the 0 in tellPlaces.
void tellMove(Player& player, int from, int to, const Item* moved, int movedSlot, const Item* other,
              int otherSlot, int error) {
    player.send(ID_COMMAND_Package_ChangeItemPosInDifferentCon, [&](auto& move) {
        move.set_i_errorid(error);
        move.set_e_contypesrc_1(from);
        move.set_e_contypedst_1(moved ? to : from);
        move.set_n_posdst_1(movedSlot);
        move.set_n64_serial_1(moved ? serialOf(*moved) : -1);
        move.set_n_num_1(moved ? countOf(*moved) : 0);
        move.set_e_contypesrc_2(moved ? to : from);
        move.set_e_contypedst_2(moved ? from : to);
        move.set_n_posdst_2(otherSlot);
        move.set_n64_serial_2(other ? serialOf(*other) : -1);
        move.set_n_num_2(other ? countOf(*other) : 0);
    });
}

// Connects each request with its function above. stack and reorder belong together, since they
// share tidiedContainer.
void addBagRules(Realm& realm) {
    realm.on(ID_COMMAND_Package_C_ChangeItemPosInSameCon, moveWithin);
    realm.on(ID_COMMAND_Package_C_ChangeItemPosInDifferentCon, moveBetween);
    realm.on(ID_COMMAND_Package_C_StackItem, stack);
    realm.on(ID_COMMAND_Package_C_ItemReorderWithIndex, reorder);
    realm.on(ID_COMMAND_Package_C_UseItem, use);
    realm.on(ID_COMMAND_Package_C_VolumeExtend, extend);
    realm.on(ID_COMMAND_Skill_C_LearnedNewSkill, learn);
}

}  // namespace sandbox
