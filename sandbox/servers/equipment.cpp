// Wearing, taking off, caring for weapons, and horses.
#include "item/item_data_info.h"
#include "proto/Game_Package.pb.h"
#include "proto/Game_Role.pb.h"
#include "sandbox/servers/rules.h"

namespace sandbox {

namespace {

// The client has words for the last four.
enum WearError {
    // Zero has to stay the value for success: callers test it with !error, and it goes to the
    // client as it is in dw_error.
    noError = 0,
    impossible = 1,
    levelTooLow = 9,
    wrongSex = 10,
    wrongClass = 11,
    wrongPlace = 100
};
// Requested positions from here on mean the second set. wear divides them by this number: 103
// becomes slot 3 of secondSet, while a plain 3 is slot 3 of worn.
constexpr int secondSetStart = 100;

// Fits any command whose result has a serial and an error. The horse handlers pass a bool, so a
// failure goes out as 1, the same number as impossible.
template <class Command>
void answer(Player& player, Command command, int64_t serial, int error) {
    player.send(command, [&](auto& result) {
        result.set_n64_serial(serial);
        result.set_dw_error(error);
    });
}

// Called after the move. The attributes are reckoned for every slot, even one without a display
// position, which nobody else is told about.
void showChange(Player& player, int slot) {
    reckonAttributes(player);
    if (displayPositionOf(slot) < 0) return;
    // The slot is looked up afresh, so the same code serves wearing and taking off; an empty slot
    // is sent as data id 0.
    const Item* item = itemAt(player, worn, slot);
    sendToEach(view(player), ID_COMMAND_Role_EquipChange, [&](auto& change) {
        change.set_dw_roleid(player.id);
        change.mutable_s_equipdata()->set_by_displaypos(displayPositionOf(slot));
        change.mutable_s_equipdata()->set_dw_dataid(item ? typeOf(*item) : 0);
    });
}

// What was in the slot takes the item's place.
void putOn(Player& player, Item& item, int container, int slot) {
    // The item's place and the slot's old content must both be read before the first putAt,
    // because the old item is sent to the place that the new one leaves.
    const int source = containerOf(item), from = slotOf(item);
    Item* old = itemAt(player, container, slot);
    putAt(item, container, slot);
    if (old) putAt(*old, source, from);
    tellMove(player, source, container, &item, slot, old, old ? from : -1);
}

// False when there is no room.
bool takeOff(Player& player, Item& item, int container, int wantedSlot) {
    // The wanted slot counts only if it lies within the container and is empty. Otherwise the
    // first answer of freeSlot is used, so a wish of -1 means any slot.
    const bool isFree =
        wantedSlot >= 0 && wantedSlot < sizeOf(player, container) && !itemAt(player, container, wantedSlot);
    const std::optional<int> slot = isFree ? wantedSlot : freeSlot(player, container);
    if (!slot) return false;
    const int source = containerOf(item), from = slotOf(item);
    putAt(item, container, *slot);
    // As in putOn, the first item and slot describe the worn side and the second pair the storage
    // side. Here nothing arrives on the worn side, hence the null.
    tellMove(player, source, container, nullptr, from, &item, *slot);
    return true;
}

// The first failing test decides the answer. An item that wasn't found, or has no entry among the
// equipment, gives impossible, so noError also promises that item isn't null.
WearError errorOfWearing(const Player& player, const Item* item, int position) {
    const auto* type = item ? player.realm.lore.equipment.Get(typeOf(*item)) : nullptr;
    if (!type) return impossible;
    if (!isWornAt(player.realm, *item, position)) return wrongPlace;
    if (!suitsClass(player, *item)) return wrongClass;
    // The required level itself is enough: an item of level 30 is refused at 29 and accepted at
    // 30.
    if (type->Level > player.level) return levelTooLow;
    // A Sex of -1 suits everybody.
    return type->Sex != -1 && type->Sex != player.sex ? wrongSex : noError;
}

void wear(Player& player, const SIC_Package_C_OnEquip& request) {
    // Only the bag is searched, so something already worn counts as not found.
    Item* item = findItem(player, request.n64_serial(), bag);
    const int position = request.e_posdst();
    const WearError error = errorOfWearing(player, item, position);
    if (!error)
        putOn(player, *item, position >= secondSetStart ? secondSet : worn, position % secondSetStart);
    answer(player, ID_COMMAND_Package_OnEquipResult, request.n64_serial(), error);
    if (!error) showChange(player, position);
}

void unwear(Player& player, const SIC_Package_C_OnUnequip& request) {
    Item* item = findItem(player, request.n64_serial(), worn);
    if (!item) item = findItem(player, request.n64_serial(), secondSet);
    // Read before takeOff changes the item's slot, since showChange needs the one that was
    // emptied.
    const int slot = item ? slotOf(*item) : 0;
    // Horses are refused here because unsaddle takes them off and makes the rider dismount. A full
    // bag leads to the same answer, and the item stays on.
    const bool isOff = item && slot != horseSlot && takeOff(player, *item, bag, request.n_bagpos());
    answer(player, ID_COMMAND_Package_OnUnequipResult, request.n64_serial(), isOff ? noError : impossible);
    if (isOff) showChange(player, slot);
}

// Weapons.

void bless(Player& player, const SIC_Package_C_EquipLuckChange& request) {
    constexpr uint32_t mostLuck = 7;
    Item *oil = findItem(player, request.n64_itemid(), bag), *weapon = itemAt(player, worn, weaponSlot);
    // Luck may rise from 6 to 7, but a weapon at 7 is refused and the oil is kept.
    const bool works = oil && weapon && weapon->byluck() < mostLuck;
    if (works) weapon->set_byluck(weapon->byluck() + 1);
    player.send(ID_COMMAND_Package_EquipLuckChangeShow, [&](auto& result) {
        // Success is sent as error 0 and a change of 1, failure as error 1 and a change of 0.
        result.set_dw_error(!works);
        result.set_i_curluck(works ? weapon->byluck() : 0);
        result.set_i_changeluck(works);
    });
    if (!works) return;
    player.send(ID_COMMAND_Package_UpdateEquip,
                [&](auto& update) { *update.mutable_s_equipdata() = *weapon; });
    takeAway(player, *oil, 1);
    reckonAttributes(player);
}

void repair(Player& player, const SIC_Package_C_UseRepairItem& request) {
    Item *tool = findItem(player, request.n64_itemid(), bag), *weapon = itemAt(player, worn, weaponSlot);
    // Nothing is used up if either the tool or the weapon is missing.
    if (!tool || !weapon) return tell(player, "没有可以修理的武器。");
    player.send(ID_COMMAND_Package_DurabilityChange,
                [&](auto& change) { change.set_n64_serial(serialOf(*weapon)); });
    takeAway(player, *tool, 1);
}

// Horses.

void mount(Player& player) {
    const Item* horse = itemAt(player, worn, horseSlot);
    if (!horse) return tell(player, "还没有选用坐骑。");
    // Riding is one bit among the states, so it is added here and cleared in dismount without
    // touching the others.
    player.states |= Player::riding;
    sendToEach(view(player), ID_COMMAND_Role_BeginRide, [&](auto& ride) {
        ride.set_dw_roleid(player.id);
        ride.set_dw_typeid(typeOf(*horse));
        ride.set_n_level(1);
    });
}

void saddle(Player& player, const SIC_Package_C_Equip_ride& request) {
    Item* horse = findItem(player, request.n64_itemid(), stable);
    // A horse already in the slot changes places with the new one and goes to the stable.
    if (horse) putOn(player, *horse, worn, horseSlot);
    answer(player, ID_COMMAND_Package_EquipRide, request.n64_itemid(), !horse);
}

void unsaddle(Player& player, const SIC_Package_C_UnEquip_ride& request) {
    Item* horse = findItem(player, request.n64_itemid(), worn);
    // No particular place in the stable is asked for; if it is full, the horse stays on and the
    // rider mounted.
    const bool isOff = horse && takeOff(player, *horse, stable, -1);
    if (isOff) dismount(player);
    answer(player, ID_COMMAND_Package_UnEquipRide, request.n64_itemid(), !isOff);
}

}  // namespace

void dismount(Player& player) {
    // Does nothing for someone on foot, so unsaddle and cast can call it without asking first.
    if (!(player.states & Player::riding)) return;
    player.states &= ~Player::riding;
    sendToEach(view(player), ID_COMMAND_Role_StopRide, [&](auto& end) { end.set_dw_roleid(player.id); });
}

bool suitsClass(const Player& player, const Item& item) {
    const auto* type = player.realm.lore.items.Get(typeOf(item));
    // A vocation of 0 suits every class. An item of unknown type suits none.
    return type && (type->vocation == 0 || type->vocation == player.profession);
}

// Rings and bracelets fit either position of their pair.
bool isWornAt(const Realm& realm, const Item& item, int position) {
    const auto* type = realm.lore.equipment.Get(typeOf(item));
    if (!type) return false;
    const int pair = EquipPos::firstOfPair(position);
    // A negative pair means that the position has no partner. Without that test, two different
    // single positions could match merely because both gave the same negative number.
    return type->PosIndex == position || (pair >= 0 && pair == EquipPos::firstOfPair(type->PosIndex));
}

void addEquipmentRules(Realm& realm) {
    realm.on(ID_COMMAND_Package_C_OnEquip, wear);
    realm.on(ID_COMMAND_Package_C_OnUnequip, unwear);
    realm.on(ID_COMMAND_Package_C_EquipLuckChange, bless);
    realm.on(ID_COMMAND_Package_C_UseRepairItem, repair);
    realm.on(ID_COMMAND_Package_C_Equip_ride, saddle);
    realm.on(ID_COMMAND_Package_C_UnEquip_ride, unsaddle);
    // These two handlers take no request, which lets dismount serve both as a rule and as a
    // function for others.
    realm.on(ID_COMMAND_WORD_C_BeginRide, mount);
    realm.on(ID_COMMAND_WORD_C_CancelRide, dismount);
}

}  // namespace sandbox
