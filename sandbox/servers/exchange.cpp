// Trade between two players.
#include "proto/Game_Trade.pb.h"
#include "sandbox/servers/rules.h"

namespace sandbox {

namespace {

// The client has words for all but the third.
enum TradeError {
    // Zero is success and is tested as such. Of the errors found on confirming, only noRoom lets
    // the trade go on.
    agreed = 0,
    declined = 1,
    noRoom = 2,
    away = 3,
    busy = 4,
    tooFar = 7,
    noSuchItem = 9,
    noMoney = 13,
    bound = 14
};

// Valid only within a trade, as the second pointer is null outside one. Callers check the partner
// first.
std::array<Player*, 2> both(Player& player) {
    return {&player, player.trade.partner};
}

void end(Player& player) {
    // The pair is built once, before the loop, so clearing the first side's partner doesn't lose
    // the second side. Resetting the trade also drops offers, money, lock and confirmation.
    for (Player* side : both(player)) {
        side->trade = {};
        setState(*side, Player::trading, false);
    }
}

// False outside a trade. Every change of an offer unlocks both sides.
bool beginChange(Player& player) {
    if (!player.trade.partner) return false;
    // Neither side can be held to a confirmation given for other offers: after a change both must
    // lock and confirm again.
    for (Player* side : both(player)) side->trade.isLocked = side->trade.isConfirmed = false;
    return true;
}

// The invited player is passed as an id, not a reference, because invite also answers when nobody
// with that id was found.
void answer(Player& receiver, const Player& inviter, int64_t invited, int error) {
    receiver.send(ID_COMMAND_Trade_Exchange_ResponseRequest, [&](auto& result) {
        result.set_dw_error(error);
        result.set_dw_srcid(inviter.id);
        result.set_dw_dstid(invited);
    });
}

void invite(Player& player, const SIC_Trade_Exchange_C_Request& request) {
    constexpr int reach = 15;
    Player* other = player.realm.findPlayer(request.dw_dstid());
    if (other == &player) return;
    // The order matters: the first case rules out a null other, which the later ones dereference.
    const TradeError error = !other || !other->link                         ? away
                             : other->trade.partner || player.trade.partner ? busy
                             : !player.isNear(*other, reach)                ? tooFar
                                                                            : agreed;
    if (error) return answer(player, player, request.dw_dstid(), error);
    // No trade begins yet. The noted question is what reply looks for, so an answer to an
    // invitation that was never made is ignored.
    noteQuestion(*other, ID_COMMAND_Trade_Exchange_Request, player.id);
    sendToEach(std::array{&player, other}, ID_COMMAND_Trade_Exchange_Request, [&](auto& invitation) {
        invitation.set_dw_srcid(player.id);
        invitation.set_role_name(player.name);
    });
}

void reply(Player& player, const SIC_Trade_Exchange_C_ResponseRequest& request) {
    Player* inviter = player.realm.findPlayer(request.dw_dstid());
    if (!inviter || !takeQuestion(player, ID_COMMAND_Trade_Exchange_Request, inviter->id)) return;
    // Any error other than 0 is a refusal, and only the inviter hears of it.
    if (request.dw_error() != 0) return answer(*inviter, *inviter, player.id, declined);
    // Checked again, since either player may have begun another trade, or the inviter lost his
    // link, after the invitation.
    const TradeError error = !inviter->link                                   ? away
                             : inviter->trade.partner || player.trade.partner ? busy
                                                                              : agreed;
    if (error) return answer(player, *inviter, player.id, error);
    // Both partners must be set before both() is used below.
    player.trade.partner = inviter;
    inviter->trade.partner = &player;
    for (Player* side : both(player)) {
        answer(*side, *inviter, player.id, agreed);
        setState(*side, Player::trading, true);
    }
}

// Offers.

void addItem(Player& player, const SIC_Trade_Exchange_C_AddItem& request) {
    constexpr uint32_t boundForGood = 2;
    auto& offers = player.trade.offers;
    const int64_t serial = request.n64_serial();
    const Item* item = findItem(player, serial, bag);
    // A serial of 0 marks an empty offer, so this finds the first free place.
    const auto slot = std::ranges::find(offers, 0, &Trade::Offer::serial);
    // With no place left, or the item already offered, the request is dropped without an answer. A
    // request for serial 0 ends here too, as it equals the empty places.
    if (slot == offers.end() || std::ranges::count(offers, serial, &Trade::Offer::serial)) return;
    const int count = static_cast<int>(request.dw_num());
    // The count must lie between 1 and the size of the stack: 5 out of a stack of 3 gives
    // noSuchItem. A number too large for int turns negative in the cast and is refused as well.
    const TradeError error = !item || count < 1 || count > countOf(*item) ? noSuchItem
                             : item->item_info().bybind() == boundForGood ? bound
                                                                          : agreed;
    // A refused item leaves the locks as they are; only a valid one unlocks both sides.
    if (!error && !beginChange(player)) return;
    auto fill = [&](auto& offer) {
        offer.set_n_index(static_cast<int>(slot - offers.begin()));
        offer.set_dw_count(count);
    };
    player.send(ID_COMMAND_Trade_Exchange_AddItem_Src, [&](auto& offer) {
        fill(offer);
        offer.set_n64_serial(serial);
        offer.set_dw_error(error);
    });
    // Only a valid offer is stored. The goods themselves stay in the bag until both have
    // confirmed.
    if (error) return;
    *slot = {serial, count};
    player.trade.partner->send(ID_COMMAND_Trade_Exchange_AddItem_Dest, [&](auto& offer) {
        fill(offer);
        offer.set_dw_srcid(player.id);
        // A copy, so that the partner sees the offered number while the real stack keeps its own:
        // 3 out of 10 are shown as 3.
        Item shown = *item;
        shown.mutable_item_info()->set_dw_num(count);
        setItemOf(offer, player.realm, shown);
    });
}

void removeItem(Player& player, const SIC_Trade_Exchange_C_DelItem& request) {
    const auto slot = std::ranges::find(player.trade.offers, request.n64_serial(), &Trade::Offer::serial);
    // An item that isn't on offer changes nothing, and the locks hold.
    if (slot == player.trade.offers.end() || !beginChange(player)) return;
    *slot = {};
    sendToEach(both(player), ID_COMMAND_Trade_Exchange_DelItem, [&](auto& removal) {
        removal.set_dw_srcid(player.id);
        removal.set_n64_serial(request.n64_serial());
    });
}

// offered refers to the player's own silver or yuanbao in the trade. Each call replaces the former
// amount and moves no money.
template <class Command>
void offerMoney(Player& player, Command command, Coin coin, int64_t& offered, int64_t amount) {
    if (!beginChange(player)) return;
    // With 500 in the purse, a request for 800 becomes 500 and one for -5 becomes 0. Both sides
    // are sent this corrected amount.
    offered = std::clamp<int64_t>(amount, 0, player.purse(coin));
    sendToEach(both(player), command, [&](auto& offer) {
        offer.set_dw_srcid(player.id);
        offer.set_n64_money(offered);
    });
}

void offerSilver(Player& player, const SIC_Trade_Exchange_C_Money& request) {
    offerMoney(player, ID_COMMAND_Trade_Exchange_Money, Coin::silver, player.trade.silver,
               request.n64_money());
}

void offerYuanbao(Player& player, const SIC_Trade_Exchange_C_yuanbao& request) {
    offerMoney(player, ID_COMMAND_Trade_Exchange_yuanbao, Coin::yuanbao, player.trade.yuanbao,
               request.n64_yuanbao());
}

// The end.

void lock(Player& player) {
    if (!player.trade.partner) return;
    player.trade.isLocked = true;
    sendToEach(both(player), ID_COMMAND_Trade_Exchange_Lock,
               [&](auto& lock) { lock.set_dw_srcid(player.id); });
}

void cancel(Player& player) {
    // Also runs for every player who leaves or loads, most often perhaps without a trade, and then
    // does nothing.
    if (!player.trade.partner) return;
    sendToEach(both(player), ID_COMMAND_Trade_Exchange_Cancel,
               [&](auto& cancel) { cancel.set_dw_srcid(player.id); });
    // Must come after the message, which still needs the partner.
    end(player);
}

// Whether the giver can still deliver: goods may have left the bag and money the purse since they
// were offered.
TradeError errorOfDelivery(Player& giver) {
    const Trade& trade = giver.trade;
    int count = 0;
    for (const Trade::Offer& offer : trade.offers) {
        if (offer.serial == 0) continue;
        const Item* item = findItem(giver, offer.serial, bag);
        if (!item || countOf(*item) < offer.count) return noSuchItem;
        ++count;
    }
    if (trade.silver > giver.purse(Coin::silver) || trade.yuanbao > giver.purse(Coin::yuanbao))
        return noMoney;
    // Each offer is reckoned as one slot, and slots that the partner's own goods will leave aren't
    // counted: 3 offers against 2 free slots give noRoom.
    return count > freeSlots(*trade.partner) ? noRoom : agreed;
}

void confirm(Player& player) {
    Player* partner = player.trade.partner;
    if (!partner || !player.trade.isLocked || !partner->trade.isLocked) return;
    // The first confirmation is only remembered; the second one carries out the exchange.
    player.trade.isConfirmed = true;
    if (!partner->trade.isConfirmed) return;
    TradeError error = errorOfDelivery(player);
    if (!error) error = errorOfDelivery(*partner);
    sendToEach(both(player), ID_COMMAND_Trade_Exchange_Finish,
               [&](auto& result) { result.set_dw_error(error); });
    if (error == noRoom) {  // the trade goes on, so that the offers can change
        // Keeps the offers but clears locks and confirmations on both sides.
        beginChange(player);
        return;
    }
    // Nothing has been moved at this point, so ending the trade leaves both with what they had.
    if (error) return end(player);

    // All is taken before anything is given, lest an arrival grow a stack that is about to leave.
    std::vector<std::pair<Player*, Item>> goods;
    for (Player* giver : both(player)) {
        const Trade& trade = giver->trade;
        for (auto [serial, count] : trade.offers) {
            if (serial == 0) continue;
            // errorOfDelivery has just found each of these items in sufficient number, which is
            // why the result of findItem is dereferenced unchecked.
            goods.emplace_back(trade.partner, takeAway(*giver, *findItem(*giver, serial), count));
        }
        // Money can pass at once, as each amount was checked against the giver's own purse,
        // without counting what the other side pays.
        for (auto [coin, amount] : {std::pair{Coin::silver, trade.silver}, {Coin::yuanbao, trade.yuanbao}}) {
            earn(*giver, coin, -amount);
            earn(*trade.partner, coin, amount);
        }
    }
    for (const auto& [receiver, item] : goods) give(*receiver, item);
    end(player);
}

}  // namespace

void addExchangeRules(Realm& realm) {
    realm.on(ID_COMMAND_Trade_Exchange_C_Request, invite);
    realm.on(ID_COMMAND_Trade_Exchange_C_ResponseRequest, reply);
    realm.on(ID_COMMAND_Trade_Exchange_C_AddItem, addItem);
    realm.on(ID_COMMAND_Trade_Exchange_C_DelItem, removeItem);
    realm.on(ID_COMMAND_Trade_Exchange_C_Money, offerSilver);
    realm.on(ID_COMMAND_Trade_Exchange_C_yuanbao, offerYuanbao);
    realm.on(ID_COMMAND_Trade_Exchange_C_Lock, lock);
    realm.on(ID_COMMAND_Trade_Exchange_C_Cancel, cancel);
    realm.on(ID_COMMAND_Trade_Exchange_C_Finish, confirm);
    // Frees the partner, who would otherwise stay bound to a player who has left.
    realm.left.connect(cancel);
    realm.loaded.connect(cancel);  // after a lost connection the client has forgotten its trade
}

}  // namespace sandbox
