// Stalls: what players offer stays in their bags until somebody buys it.
#include "base/date_time.h"
#include "proto/Game_Trade.pb.h"
#include "sandbox/servers/rules.h"

namespace sandbox {

namespace {

// Offers lie in slots 0 to 31. The client hears this number when it starts a stall, and addOffer()
// refuses a slot outside the range.
constexpr int slots = 32;
// These go to the buyer as dw_error. The value of sold must stay 0, since buy() takes anything
// else as a refusal.
enum SaleError { sold = 0, noSilver = 30, bagFull = 31, soldOut = 40 };

// Null both for an id that belongs to no player and for a player whose stall isn't open, so
// customers' requests need only one check.
Player* keeperOf(Realm& realm, int64_t id) {
    Player* keeper = realm.findPlayer(id);
    return keeper && keeper->states & Player::keepingStall ? keeper : nullptr;
}

// The keeper.

void start(Player& player) {
    // Drops the offers and the title of an earlier stall before the keeper lays out new ones.
    player.stall = {};
    player.send(ID_COMMAND_Trade_Stall_Start, [](auto& result) { result.set_by_maxindex(slots); });
}

void addOffer(Player& player, const SIC_Trade_Stall_C_AddItem& request) {
    const int slot = request.by_index();
    // An offer only notes serial and price. Laying something in a used slot replaces the offer
    // that was there.
    const bool isAdded = findItem(player, request.n64_serial(), bag) && slot >= 0 && slot < slots &&
                         request.n64_unitprice() > 0;
    if (isAdded)
        player.stall.offers[slot] = {static_cast<int64_t>(request.n64_serial()),
                                     static_cast<int64_t>(request.n64_unitprice())};
    player.send(ID_COMMAND_Trade_Stall_AddItem, [&](auto& result) { result.set_dw_error(!isAdded); });
}

void removeOffer(Player& player, const SIC_Trade_Stall_C_DelItem& request) {
    // erase() counts what it removed, so an empty slot gives 0 and the client gets error 1.
    const bool wasThere = player.stall.offers.erase(request.by_index());
    player.send(ID_COMMAND_Trade_Stall_DelItem, [&](auto& result) { result.set_dw_error(!wasThere); });
}

void setTitle(Player& player, const SIC_Trade_Stall_C_Title& request) {
    player.stall.title = request.w_data();
    player.send(ID_COMMAND_Trade_Stall_Title);
}

void open(Player& player) {
    player.send(ID_COMMAND_Trade_Stall_SetFinish, [&](auto& result) { result.set_dw_roleid(player.id); });
    // From here on keeperOf() finds the player, which titles, lists and purchases depend on.
    setState(player, Player::keepingStall, true);
}

void close(Player& player) {
    player.stall = {};
    sendToEach(view(player), ID_COMMAND_Trade_Stall_Close,
               [&](auto& end) { end.set_dw_stallroleid(player.id); });
    setState(player, Player::keepingStall, false);
}

void closeIfOpen(Player& player) {
    // Bound to leaving and loading, where most players may have no stall: without this check their
    // surroundings would hear of a closing that never was.
    if (player.states & Player::keepingStall) close(player);
}

// Customers.

void sendTitles(Player& player, const SIC_Trade_Stall_C_GetAllTitle& request) {
    for (int64_t id : request.dw_stallroleid()) {
        const Player* keeper = keeperOf(player.realm, id);
        // One message goes out for each open stall; for other ids the client hears nothing.
        if (!keeper) continue;
        player.send(ID_COMMAND_Trade_Stall_GetAllTitle, [&](auto& sign) {
            sign.set_dw_stallroleid(id);
            sign.set_w_title(keeper->stall.title);
        });
    }
}

void sendOffers(Player& player, const SIC_Trade_Stall_C_GetItemList& request) {
    Player* keeper = keeperOf(player.realm, request.dw_stallroleid());
    player.send(ID_COMMAND_Trade_Stall_GetItemList, [&](auto& list) {
        list.set_dw_stallroleid(request.dw_stallroleid());
        list.set_dw_error(!keeper);
        if (!keeper) return;
        for (const auto& [slot, offer] : keeper->stall.offers) {
            // The item may have left the bag since it was offered, so it is looked up anew. A
            // missing one is skipped, which can leave gaps between the slots listed.
            const Item* item = findItem(*keeper, offer.serial, bag);
            if (!item) continue;
            st_MsgStallGoods* goods = list.add_s_itemdata();
            goods->set_by_index(slot);
            goods->set_n64_unitprice(offer.price);
            goods->set_by_item(!isEquipment(player.realm, *item));
            setItemOf(*goods, player.realm, *item);
        }
        // Counts what was listed, not the offers: three offers with one item gone give 2.
        list.set_by_num(list.s_itemdata_size());
    });
}

void sendLog(Player& player, const SIC_Trade_Stall_C_GetSellLog& request) {
    player.send(ID_COMMAND_Trade_Stall_GetSellLog,
                [&](auto& log) { log.set_dw_stallroleid(request.dw_stallroleid()); });
}

SaleError errorOfPaying(Player& player, int64_t price, int count) {
    if (freeSlots(player) == 0) return bagFull;
    // Dividing avoids a product that could overflow, and rounding down changes nothing: 100 silver
    // for 3 pieces gives 33, enough for a price of 33 but not of 34. The count must be above 0,
    // which buy() checks first.
    return player.purse(Coin::silver) / count < price ? noSilver : sold;
}

// An order names what its buyer saw: meanwhile the keeper may have laid something else there.
void buy(Player& player, const SIC_Trade_Stall_C_Buy& request) {
    Player* keeper = keeperOf(player.realm, request.dw_stallroleid());
    const int slot = request.by_index(), count = request.n_num();
    // A keeper can't buy from himself. contains() comes first because [] would add an empty offer
    // to the slot.
    const bool isOffered = keeper && keeper != &player && keeper->stall.offers.contains(slot);
    const Stall::Offer offer = isOffered ? keeper->stall.offers[slot] : Stall::Offer();
    const bool isAgreed =
        isOffered && offer.serial == request.n64_serial() && offer.price == request.n64_unitprice();
    Item* item = isAgreed ? findItem(*keeper, offer.serial, bag) : nullptr;
    // Of 5 pieces, an order for 3 leaves 2 and one for 6 leaves -1, the same as when no item was
    // found. Anything below 0 ends as soldOut.
    const int left = item ? countOf(*item) - count : -1;
    const SaleError error = count > 0 && left >= 0 ? errorOfPaying(player, offer.price, count) : soldOut;
    player.send(ID_COMMAND_Trade_Stall_Buy, [&](auto& result) { result.set_dw_error(error); });
    if (error) return;

    // The news reads the item's type, so it goes out before takeAway() touches the item.
    keeper->send(ID_COMMAND_Trade_Stall_BuyItem, [&](auto& sale) {
        sale.set_dw_roleid(player.id);
        sale.set_dw_time(GetCurrentDWORDTime());
        sale.set_dw_dataid(typeOf(*item));
        sale.set_n_number(count);
        sale.set_n64_price(offer.price);
    });
    // errorOfPaying() has shown that price times count is no more than the buyer's silver, so the
    // product fits.
    earn(player, Coin::silver, -offer.price * count);
    give(player, takeAway(*keeper, *item, count));
    earn(*keeper, Coin::silver, offer.price * count);
    // While pieces are left the offer keeps its slot and price; at 0 the slot becomes free.
    if (left == 0) keeper->stall.offers.erase(slot);
    sendToEach(std::array{&player, keeper}, ID_COMMAND_Trade_Stall_BuyRefresh, [&](auto& rest) {
        rest.set_dw_stallroleid(keeper->id);
        rest.set_by_index(slot);
        rest.set_n_num(left);
    });
}

}  // namespace

void addStallRules(Realm& realm) {
    realm.on(ID_COMMAND_Trade_Stall_C_Start, start);
    realm.on(ID_COMMAND_Trade_Stall_C_AddItem, addOffer);
    realm.on(ID_COMMAND_Trade_Stall_C_DelItem, removeOffer);
    realm.on(ID_COMMAND_Trade_Stall_C_Title, setTitle);
    realm.on(ID_COMMAND_Trade_Stall_C_SetFinish, open);
    realm.on(ID_COMMAND_Trade_Stall_C_Close, close);
    realm.on(ID_COMMAND_Trade_Stall_C_GetAllTitle, sendTitles);
    realm.on(ID_COMMAND_Trade_Stall_C_GetItemList, sendOffers);
    realm.on(ID_COMMAND_Trade_Stall_C_GetSellLog, sendLog);
    realm.on(ID_COMMAND_Trade_Stall_C_Buy, buy);
    realm.left.connect(closeIfOpen);
    realm.loaded.connect(closeIfOpen);
}

}  // namespace sandbox
