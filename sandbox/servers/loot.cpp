// Things on the ground. They lie there for two minutes.
#include "proto/Game_Other.pb.h"
#include "proto/Game_Package.pb.h"
#include "sandbox/servers/rules.h"

namespace sandbox {

namespace {

enum PickError { picked = 0, bagFull = 1, gone = 2, tooFar = 7, notYours = 8 };

int secondsKept(const Loot& loot) {
    return loot.owner ? std::max(0, static_cast<int>(std::ceil(loot.keptUntil - loot.owner->realm.now))) : 0;
}

bool isKeptFrom(const Player& player, const Loot& loot) {
    return secondsKept(loot) > 0 && loot.owner != &player &&
           (!player.team || player.team != loot.owner->team);
}

void describe(int64_t serial, const Loot& loot, SIS_Other_DropItemData* data) {
    constexpr uint32_t noTeam = 4294967295;
    data->set_n64_serial(serial);
    data->set_dw_ownerid(loot.owner ? loot.owner->id : -1);
    data->set_dw_teamid(loot.owner && loot.owner->team ? loot.owner->team->id : noTeam);
    data->set_by_quality(secondsKept(loot));
    data->set_dw_dataid(typeOf(loot.item));
    data->set_n_num(countOf(loot.item));
    data->set_n_mapid(loot.map->id);
    setPoint(data->mutable_f_pos(), loot.map->centreOf(loot.cell));
}

bool isInSight(const Player& player, const Loot& loot) {
    return player.isLoaded && player.map == loot.map && player.cell.isDistance(loot.cell, 15);
}

void remove(Realm& realm, int64_t serial) {
    realm.loot.erase(serial);
    for (Player& player : realm.players) {
        if (!player.seenLoot.erase(serial)) continue;
        player.send(ID_COMMAND_Other_RoleGroundItemDisappear,
                    [&](auto& list) { list.add_n64_serial(serial); });
    }
}

SIS_Other_RolePickupItem judge(Player& player, int64_t serial, int reach) {
    const auto found = player.realm.loot.find(serial);
    SIS_Other_RolePickupItem result;
    result.set_dw_roleid(player.id);
    result.set_n64_serial(serial);
    if (found == player.realm.loot.end()) {
        result.set_dw_error(gone);
    } else if (found->second.map != player.map || !player.cell.isDistance(found->second.cell, reach)) {
        result.set_dw_error(tooFar);
    } else if (isKeptFrom(player, found->second)) {
        result.set_dw_error(notYours);
    } else {
        const bool isMoney = typeOf(found->second.item) == moneyType;
        result.set_dw_error(isMoney || freeSlots(player) > 0 ? picked : bagFull);
    }
    return result;
}

void handOver(Player& player, const SIS_Other_RolePickupItem& result) {
    const auto found = player.realm.loot.find(result.n64_serial());
    if (result.dw_error() != picked || found == player.realm.loot.end()) return;
    const Item& item = found->second.item;
    if (typeOf(item) == moneyType) {
        earn(player, Coin::silver, countOf(item));
    } else if (!give(player, item)) {
        return;
    }
    remove(player.realm, result.n64_serial());
}

void pickUp(Player& player, const SIC_Package_C_PickupItem& request) {
    constexpr int charge = 3;  // the role still slides there when the servers have it at the end
    const SIS_Other_RolePickupItem result = judge(player, request.n64_serial(), charge);
    player.send(ID_COMMAND_Other_RolePickupItem, result);
    handOver(player, result);
}

void letPetPickUp(Player& player, const SIC_Package_C_PickupItem_batch& request) {
    SIS_Other_RolePickupItem_batch results;
    for (int64_t serial : request.n64_serial()) *results.add_list_() = judge(player, serial, 15);
    player.send(ID_COMMAND_Other_RolePickupItem_batch, results);
    for (const auto& result : results.list_()) handOver(player, result);
}

void putDown(Player& player, const SIC_Package_C_PutdownItem& request) {
    if (Item* item = findItem(player, request.n64_serial(), bag)) {
        return drop(player.realm, takeAway(player, *item), *player.map, player.cell);
    }
    player.send(ID_COMMAND_Package_PutdownFail, [&](auto& refusal) {
        refusal.set_n64_serial(request.n64_serial());
        refusal.set_dw_error(1);
    });
}

}  // namespace

// It gets a serial of its own for the ground, so that an item that is dropped twice isn't removed too early.
void drop(Realm& realm, const Item& item, const Map& map, const ZVMapPoint& near, const Player* owner) {
    constexpr double seconds = 120, secondsForOwner = 30;
    const int64_t serial = realm.newSerial();
    const ZVMapPoint cell = freeCellNear(realm, map, near);
    const Loot& loot = realm.loot[serial] = {item, &map, cell, owner, realm.now + secondsForOwner};
    for (Player& player : realm.players) {
        if (!isInSight(player, loot)) continue;
        player.seenLoot.insert(serial);
        player.send(ID_COMMAND_Other_DropItemData, [&](auto& data) {
            describe(serial, loot, &data);
            data.set_n_create(1);
        });
    }
    realm.after(seconds, [&realm, serial] { remove(realm, serial); });
}

void showLoot(Player& player) {
    SIS_Other_DropItemBatch found;
    for (const auto& [serial, loot] : player.realm.loot) {
        if (isInSight(player, loot) && player.seenLoot.insert(serial).second)
            describe(serial, loot, found.add_s_item());
    }
    found.set_n_count(found.s_item_size());
    if (found.n_count() > 0) player.send(ID_COMMAND_Other_DropItemBatch, found);
}

void addLootRules(Realm& realm) {
    realm.on(ID_COMMAND_Package_C_PickupItem, pickUp);
    realm.on(ID_COMMAND_Package_C_PickupItem_batch, letPetPickUp);
    realm.on(ID_COMMAND_Package_C_PutdownItem, putDown);
}

}  // namespace sandbox
