// Buying from and selling to the game itself: shops, second-hand goods, the mall, and topping up.
#include "proto/Game_Package.pb.h"
#include "proto/Game_Trade.pb.h"
#include "proto/game.pb.h"
#include "sandbox/servers/rules.h"

namespace sandbox {

namespace {

// listSecondHand adds it and buySecondHand adds it again to compare, so both must use the same
// number.
constexpr int64_t secondHandStart = 1'000'000'000;  // added to a serial
constexpr size_t mostSecondHand = 20;

// Null when the creature keeps no shop; buy and sell both count on that.
const ConfigTable::Shop* shopOf(const Native& keeper) {
    return keeper.realm.lore.shops.Get(keeper.type->funid);
}

bool buys(const ConfigTable::Shop& shop, const ConfigTable::PackageData& type) {
    // The marks around list and number keep 2 from being found in 12: "3#12" becomes "#3#12#",
    // which has no "#2#".
    return shop.usedSaleType == 1 ||
           ("#" + shop.usedSaleList + "#").find("#" + std::to_string(type.Type) + "#") != std::string::npos;
}

// Of one piece, as the client shows it by the rows 25 to 27 of the table Miscellaneous.
int64_t worthOf(const Realm& realm, const Item& item) {
    constexpr int perPoint = 10;
    const auto* type = realm.lore.items.Get(typeOf(item));
    if (!type) return 0;
    const auto* gear = realm.lore.equipment.Get(typeOf(item));
    // With a price of 50, a UseTime of 10 and nusetimes at 4, the piece is worth 56.
    if (!gear) return type->price + type->UseTime - static_cast<int>(item.item_info().nusetimes());
    const int64_t points =
        gear->ZActMax + gear->FAtcMax + gear->DAtcMiax + gear->WFangMax + gear->MFangMax + item.byluck();
    // A price of 200, a durability of 30 and 8 points make 310. Only the upper ends of the ranges
    // count, and luck.
    return type->price + gear->Durability + perPoint * points;
}

// Tells the player why not.
bool sellTo(Player& player, const Item& item, Coin coin, int64_t price) {
    const bool isCovered = player.purse(coin) >= price;
    // The order keeps goods and money together: the purse is looked at first, then the item must
    // find room, and only then is the money taken. A full bag thus costs nothing, and an empty
    // purse gives nothing.
    if (isCovered && give(player, item)) return pay(player, coin, price);
    tell(player, isCovered ? "背包已满。" : "钱不够了。");
    return false;
}

// Shops.

void buy(Player& player, const SIC_Trade_Shop_C_BuyEquip& request) {
    const Native* keeper = npcNear(player, request.npc_id());
    const ConfigTable::Shop* shop = keeper ? shopOf(*keeper) : nullptr;
    for (const auto& article : player.realm.lore.shopItems.rows()) {
        // A missing keeper or shop matches no article, so it ends in the same refusal as goods
        // that aren't sold here.
        if (!shop || article.shopid != shop->shopid ||
            article.itemid != static_cast<int>(request.dw_data_id()))
            continue;
        const Item item = makeItem(player.realm, article.itemid, std::max(1, article.itemnum));
        // The price is for the whole lot of itemnum pieces, not for each. The first fitting row
        // decides, and the search ends there.
        sellTo(player, item, shop->bind ? Coin::boundSilver : Coin::silver, article.sellprice);
        return;
    }
    tell(player, "这里不卖这件东西。");
}

void sell(Player& player, const SIC_Trade_Shop_C_SellToNPC& request) {
    // These numbers are sent to the client: 0, 1, 4, 5 and 6.
    enum { sold, noKeeper, noShop = 4, noItem, notBought };
    Realm& realm = player.realm;
    const Native* keeper = npcNear(player, request.npc_id());
    const ConfigTable::Shop* shop = keeper ? shopOf(*keeper) : nullptr;
    // Looks in the bag only, so what is worn must be taken off before it can be sold.
    Item* item = findItem(player, request.item_id(), bag);
    // The tests stand in this order because the last one follows both shop and item, which the
    // earlier ones have found not to be null.
    const int error = !keeper                                              ? noKeeper
                      : !shop                                              ? noShop
                      : !item                                              ? noItem
                      : !buys(*shop, *realm.lore.items.Get(typeOf(*item))) ? notBought
                                                                           : sold;
    player.send(ID_COMMAND_Trade_Shop_SellToNPC, [&](auto& result) {
        result.set_dw_error_code(error);
        result.set_dw_npc_id(request.npc_id());
    });
    if (error) return;
    // From here on the item is the realm's, and the pointer into the player's belongings must not
    // be used again; the price is reckoned from the new place.
    realm.secondHand.push_back(takeAway(player, *item));
    // Half the worth of a piece, rounded down before it is multiplied: four pieces worth 15 bring
    // 4 * 7 = 28, not 30.
    earn(player, Coin::silver,
         worthOf(realm, realm.secondHand.back()) / 2 * countOf(realm.secondHand.back()));
    // The oldest goes for good once there are more than 20.
    if (realm.secondHand.size() > mostSecondHand) realm.secondHand.pop_front();
}

void listSecondHand(Player& player, const SIC_Trade_Shop_ScendHanedItem& request) {
    player.send(ID_COMMAND_SHOP_SCENDITEM, [&](auto& list) {
        list.set_npc_id(request.npc_id());
        // There is one list for the whole realm: each keeper shows the same, and the seller
        // himself may buy his things back.
        for (const Item& item : player.realm.secondHand) {
            st_scendHand_item* entry = list.add_item_list();
            entry->set_item_id(secondHandStart + serialOf(item));
            if (isEquipment(player.realm, item)) {
                *entry->mutable_equip_info() = item;
            } else {
                *entry->mutable_item_info() = item.item_info();
            }
        }
    });
}

void buySecondHand(Player& player, const SIS_Trade_Shop_buyScendHanedItem& request) {
    Realm& realm = player.realm;
    const auto found = std::ranges::find_if(realm.secondHand, [&](const Item& item) {
        return secondHandStart + serialOf(item) == static_cast<int64_t>(request.item_id());
    });
    if (found == realm.secondHand.end()) return tell(player, "这件东西已经卖掉了。");
    // A copy, as the offer must stay as it was if the sale fails. The new serial below goes to the
    // copy alone, so the listed number can still be used for another try.
    Item item = *found;
    item.mutable_item_info()->set_n64_serial(realm.newSerial());
    // The full worth, not the half that sell pays: the four pieces that brought 28 cost 60.
    if (sellTo(player, item, Coin::silver, worthOf(realm, item) * countOf(item)))
        realm.secondHand.erase(found);
}

// The mall has all that is of use: equipment on its second sheet, the rest on the first. The number of an
// article counts from 100 on, in the order of all items.

constexpr int firstArticle = 100;

// Not what can only be sold, or serves for nothing here.
bool isInMall(const ConfigTable::PackageData& type) {
    constexpr int material = 2, voucher = 3, gem = 4;
    return type.TypeId != moneyType && type.Type != material && type.Type != voucher && type.Type != gem;
}

int mallPriceOf(const ConfigTable::PackageData& type) {
    // Rounded down, but at least 1: a price of 99 gives 1, and 250 gives 3. The list and the
    // purchase both ask here, so they can't differ.
    return 1 + type.price / 100;
}

void openMall(Player& player) {
    constexpr uint32_t noRank = 4294967295;
    const Lore& lore = player.realm.lore;
    player.send(ID_COMMAND_Trade_Mall_ItemList, [&](auto& list) {
        int row = -1;
        for (const auto& type : lore.items.rows()) {
            // Counts before the test, so rows that the mall leaves out keep their number too. That
            // lets buyInMall get from an article straight to its row: article 107 is row 7.
            ++row;
            if (!isInMall(type)) continue;
            st_MallItemProto* entry = list.add_by_data();
            entry->set_dw_dataid(type.TypeId);
            entry->set_n_kind(lore.equipment.Get(type.TypeId) != nullptr);
            entry->set_by_rank(noRank);
            st_MallItemProtoBase* terms = entry->mutable_s_itembasedata();
            terms->set_dw_id(firstArticle + row);
            terms->set_n_pricetype(static_cast<int>(Coin::yuanbao));
            terms->set_n_price(mallPriceOf(type));
            terms->set_n_saleprice(mallPriceOf(type));
            terms->set_by_num(1);
            terms->set_by_indexinserver(row);
        }
        list.set_n_itemnum(list.by_data_size());
    });
}

void buyInMall(Player& player, const SIC_Trade_Mall_C_BuyItem& request) {
    constexpr uint32_t noArticle = 1, otherPrice = 13, bagFull = 4294967196, noMoney = 4294967096;
    const auto& types = player.realm.lore.items.rows();
    // A number below 100 wraps round to a huge one, and so fails the test against the size of the
    // table.
    const size_t row = request.dw_dataid() - firstArticle;
    // The size is tested before types[row] is read. The index that comes back counts from 1:
    // article 107 must come with 8, although openMall sends 7.
    const bool isArticle = row < types.size() && request.by_index() == row + 1 && isInMall(types[row]);
    const auto* type = isArticle ? &types[row] : nullptr;
    // A client that saw another price is refused rather than charged something it didn't expect.
    if (!type || request.n_price() != mallPriceOf(*type)) {
        return player.send(ID_COMMAND_Trade_Mall_BuyItem,
                           [&](auto& result) { result.set_dw_error(type ? otherPrice : noArticle); });
    }
    // A purchase is at most one stack. The inner max is for rows with a StackNumber of 0, since
    // clamp needs an upper bound not below the lower one.
    const int count = std::clamp<int>(request.n_buycount(), 1, std::max(1, type->StackNumber));
    // Wants a free slot in the bag and in the stable alike, whatever is bought.
    const bool hasRoom = freeSlots(player) > 0 && freeSlots(player, stable) > 0;
    // Pays only once room is found, and the item is made only once it is paid. The product is
    // reckoned in 64 bits so that a large count can't overflow it.
    const bool isPaid = hasRoom && pay(player, Coin::yuanbao, int64_t(mallPriceOf(*type)) * count);
    if (isPaid) give(player, makeItem(player.realm, type->TypeId, count));
    player.send(ID_COMMAND_Trade_Mall_BuyItem, [&](auto& result) {
        result.set_dw_error(isPaid ? 0 : hasRoom ? noMoney : bagFull);
    });
}

// Nobody pays in the sandbox: two seconds after its order the money is there.
void topUp(Player& player, const game::SIC_qx_pay_ask& request) {
    player.send(ID_COMMAND_QX_PAY_RET, [&](auto& order) {
        order.set_pay_type(request.pay_type());
        order.set_scoretype(request.scoretype());
        order.set_pre_pay_id("order-" + std::to_string(player.realm.newSerial()));
        order.set_pay_sign("sandbox-sign");
        order.set_pay_nonce_str("sandbox-nonce");
    });
    // The order is answered at once and the money follows. The request is copied, because the
    // handler's reference would be gone by then; the player is held by reference and must still be
    // in the realm when the time comes.
    player.realm.after(2, [&player, request] {
        // Goes into the purse directly rather than by earn, as this message also says that the
        // money was bought.
        player.purse(Coin::yuanbao) += request.pay_count();
        player.send(ID_COMMAND_Package_ChangeYuanbao, [&](auto& change) {
            change.set_n_curyuanbao(player.purse(Coin::yuanbao));
            change.set_n_changeyuanbao(request.pay_count());
            change.set_b_billyuanbao(1);
            change.set_money_type(request.scoretype());
        });
    });
}

}  // namespace

void addShopRules(Realm& realm) {
    realm.on(ID_COMMAND_Trade_Shop_C_BuyEquip, buy);
    realm.on(ID_COMMAND_Trade_Shop_C_SellToNPC, sell);
    realm.on(ID_COMMAND_SHOP_C_SCENDITEM, listSecondHand);
    // Its request type begins with SIS, as the answers' types do elsewhere, but here it comes from
    // the client.
    realm.on(ID_COMMAND_SHOP_BUY_SCENDHANDITEM, buySecondHand);
    realm.on(ID_COMMAND_Trade_Mall_C_open, openMall);
    realm.on(ID_COMMAND_Trade_Mall_C_BuyItem, buyInMall);
    realm.on(ID_COMMAND_QX_PAY_ASK, topUp);
}

}  // namespace sandbox
