// The consignment market. Lots don't run out; a bid stands until a higher one, or the full price, ends it.
#include <ctime>

#include "proto/Game_Trade.pb.h"
#include "sandbox/servers/rules.h"

namespace sandbox {

namespace {

enum Operation { adding = 1, takingBack, buying };
enum MarketError { gone = 1, noMoney, noRoom, refused };
enum PayType { forSilver, forYuanbao };
constexpr int byBids = 2;

// The client takes over the price that comes along.
void refuse(Player& player, Operation operation, MarketError error, int64_t serial) {
    const auto lot = player.realm.lots.find(serial);
    player.send(ID_COMMAND_Trade_Consign_Error, [&](auto& refusal) {
        refusal.set_n_optype(operation);
        refusal.set_dw_error(error);
        if (lot != player.realm.lots.end()) *refusal.mutable_price() = lot->second.price;
    });
}

Coin coinOf(const Lot& lot) {
    return lot.price.ipaytype() == forYuanbao ? Coin::yuanbao : Coin::silver;
}

// The prices come last, and also when there is nothing.
void sendLots(Player& player, const std::vector<const Lot*>& lots) {
    SIS_Trade_Consign_GetItem items;
    SIS_Trade_Consign_GetEquip equipment;
    SIS_Trade_Consign_GetPrice prices;
    for (const Lot* lot : lots) {
        if (isEquipment(player.realm, lot->item)) {
            *equipment.add_s_equipdata() = lot->item;
        } else {
            *items.add_s_itemdata() = lot->item.item_info();
        }
        *prices.add_s_price() = lot->price;
    }
    prices.set_b_finish(true);
    player.send(ID_COMMAND_Trade_Consign_GetItem, items);
    player.send(ID_COMMAND_Trade_Consign_GetEquip, equipment);
    player.send(ID_COMMAND_Trade_Consign_GetPrice, prices);
}

void list(Player& player) {
    std::vector<const Lot*> lots;
    for (const auto& [serial, lot] : player.realm.lots) lots.push_back(&lot);
    sendLots(player, lots);
}

void refundBid(Realm& realm, const Lot& lot) {
    if (Player* bidder = realm.findPlayer(lot.price.cur_jingjia_role_id()))
        earn(*bidder, coinOf(lot), lot.price.cur_jingjia_pirce());
}

// An order names the lot by its item's serial. The item leaves under a new one, so that a late order can't
// meet it again when it has changed, or is offered for another coin.
void close(int64_t serial, Player& receiver) {
    Realm& realm = receiver.realm;
    auto lot = realm.lots.extract(serial);
    refundBid(realm, lot.mapped());
    sendToEach(everybody(realm), ID_COMMAND_Trade_Jimai_delete_price,
               [&](auto& end) { end.set_n64_serial(serial); });
    lot.mapped().item.mutable_item_info()->set_n64_serial(realm.newSerial());
    give(receiver, lot.mapped().item);
}

void offer(Player& player, const SIC_Trade_Consign_C_AddItem& request) {
    Item* item = findItem(player, request.n64_serial(), bag);
    const bool isCoinKnown = request.u_paytype() == forSilver || request.u_paytype() == forYuanbao;
    if (!item || !isCoinKnown || request.dw_money() <= 0)
        return refuse(player, adding, refused, request.n64_serial());
    st_jimai_item_price price;
    price.set_ipaytype(request.u_paytype());
    price.set_dwprice(request.dw_money());
    price.set_jimai_type(request.jimai_type());
    price.set_cur_jingjia_pirce(request.jingjia_price());
    offerOnMarket(player, takeAway(player, *item), price);
}

void takeBack(Player& player, const SIC_Trade_Consign_C_DelItem& request) {
    const auto lot = player.realm.lots.find(request.n64_serial());
    if (lot == player.realm.lots.end()) return refuse(player, takingBack, gone, request.n64_serial());
    if (lot->second.seller != &player) return refuse(player, takingBack, refused, lot->first);
    if (freeSlots(player) == 0) return refuse(player, takingBack, noRoom, lot->first);
    close(lot->first, player);
}

void bid(Player& player, Lot& lot, int64_t amount) {
    const int64_t serial = lot.price.n64_serial();
    if (amount <= lot.price.cur_jingjia_pirce()) return refuse(player, buying, refused, serial);
    if (!pay(player, coinOf(lot), amount)) return refuse(player, buying, noMoney, serial);
    refundBid(player.realm, lot);
    lot.price.set_cur_jingjia_role_id(player.id);
    lot.price.set_cur_jingjia_role_name(player.name);
    lot.price.set_cur_jingjia_pirce(amount);
    sendToEach(everybody(player.realm), ID_COMMAND_Trade_Jimai_update_price,
               [&](auto& update) { *update.mutable_price_() = lot.price; });
}

void buy(Player& player, const SIC_Trade_Consign_C_BuyItem& request) {
    const auto found = player.realm.lots.find(request.n64_serial());
    if (found == player.realm.lots.end()) return refuse(player, buying, gone, request.n64_serial());
    Lot& lot = found->second;
    const int64_t price = lot.price.dwprice(), agreed = request.dw_money();
    if (lot.price.jimai_type() == byBids && agreed < price) return bid(player, lot, agreed);
    if (agreed != price) return refuse(player, buying, refused, found->first);
    if (freeSlots(player) == 0) return refuse(player, buying, noRoom, found->first);
    if (!pay(player, coinOf(lot), price)) return refuse(player, buying, noMoney, found->first);
    Mail proceeds{.title = "寄售成交", .text = player.name + "买下了你寄售的物品。"};
    (coinOf(lot) == Coin::yuanbao ? proceeds.yuanbao : proceeds.silver) = price;
    post(*lot.seller, proceeds);
    close(found->first, player);
}

}  // namespace

void offerOnMarket(Player& seller, Item item, st_jimai_item_price price) {
    constexpr int week = 7 * 24 * 3600;
    const int64_t serial = serialOf(item);
    putAt(item, market, 0);
    item.mutable_item_info()->set_dwownerid(seller.id);
    item.mutable_item_info()->set_w_rolename(seller.name);
    price.set_n64_serial(serial);
    price.set_jimai_time(std::time(nullptr) + week);
    sendLots(seller, {&(seller.realm.lots[serial] = {item, &seller, price})});
}

void addMarketRules(Realm& realm) {
    realm.on(ID_COMMAND_Trade_Consign_C_GetItem, list);
    realm.on(ID_COMMAND_Trade_Consign_C_AddItem, offer);
    realm.on(ID_COMMAND_Trade_Consign_C_DelItem, takeBack);
    realm.on(ID_COMMAND_Trade_Consign_C_BuyItem, buy);
}

}  // namespace sandbox
