// Trade between two players. Stacks change hands whole.
#include "proto/Game_Trade.pb.h"
#include "sandbox/servers/rules.h"

namespace sandbox {

namespace {

std::array<Player*, 2> both(Player& player) {
    return {&player, player.trade.partner};
}

void end(Player& player) {
    for (Player* side : both(player)) {
        side->trade = {};
        setState(*side, Player::trading, false);
    }
}

// False outside a trade. Every change of an offer unlocks both sides.
bool beginChange(Player& player) {
    if (!player.trade.partner) return false;
    for (Player* side : both(player)) side->trade.isLocked = side->trade.isConfirmed = false;
    return true;
}

void invite(Player& player, const SIC_Trade_Exchange_C_Request& request) {
    Player* other = player.realm.findPlayer(request.dw_dstid());
    if (!other || !other->link || other == &player || other->trade.partner || player.trade.partner)
        return tell(player, "现在无法交易。");
    noteQuestion(*other, ID_COMMAND_Trade_Exchange_Request, player.id);
    sendToEach(std::array{&player, other}, ID_COMMAND_Trade_Exchange_Request, [&](auto& invitation) {
        invitation.set_dw_srcid(player.id);
        invitation.set_role_name(player.name);
    });
}

void reply(Player& player, const SIC_Trade_Exchange_C_ResponseRequest& request) {
    constexpr int declined = 4;
    Player* inviter = player.realm.findPlayer(request.dw_dstid());
    if (!inviter || !takeQuestion(player, ID_COMMAND_Trade_Exchange_Request, inviter->id)) return;
    const bool begins =
        request.dw_error() == 0 && inviter->link && !inviter->trade.partner && !player.trade.partner;
    auto fill = [&](auto& result) {
        result.set_dw_error(begins ? 0 : declined);
        result.set_dw_srcid(inviter->id);
        result.set_dw_dstid(player.id);
    };
    if (!begins) return inviter->send(ID_COMMAND_Trade_Exchange_ResponseRequest, fill);
    player.trade.partner = inviter;
    inviter->trade.partner = &player;
    sendToEach(both(player), ID_COMMAND_Trade_Exchange_ResponseRequest, fill);
    for (Player* side : both(player)) setState(*side, Player::trading, true);
}

// Offers.

void addItem(Player& player, const SIC_Trade_Exchange_C_AddItem& request) {
    auto& serials = player.trade.serials;
    const Item* item = findItem(player, request.n64_serial(), bag);
    const auto slot = std::ranges::find(serials, 0);
    const bool isAdded = item && slot != serials.end() &&
                         !std::ranges::count(serials, request.n64_serial()) && beginChange(player);
    auto fill = [&](auto& offer) {
        offer.set_n_index(static_cast<int>(slot - serials.begin()));
        offer.set_dw_count(item ? countOf(*item) : 0);
    };
    player.send(ID_COMMAND_Trade_Exchange_AddItem_Src, [&](auto& offer) {
        fill(offer);
        offer.set_n64_serial(request.n64_serial());
        offer.set_dw_error(!isAdded);
    });
    if (!isAdded) return;
    *slot = request.n64_serial();
    player.trade.partner->send(ID_COMMAND_Trade_Exchange_AddItem_Dest, [&](auto& offer) {
        fill(offer);
        offer.set_dw_srcid(player.id);
        setItemOf(offer, player.realm, *item);
    });
}

void removeItem(Player& player, const SIC_Trade_Exchange_C_DelItem& request) {
    const auto slot = std::ranges::find(player.trade.serials, request.n64_serial());
    if (slot == player.trade.serials.end() || !beginChange(player)) return;
    *slot = 0;
    sendToEach(both(player), ID_COMMAND_Trade_Exchange_DelItem, [&](auto& removal) {
        removal.set_dw_srcid(player.id);
        removal.set_n64_serial(request.n64_serial());
    });
}

template <class Command>
void offerMoney(Player& player, Command command, Coin coin, int64_t& offered, int64_t amount) {
    if (!beginChange(player)) return;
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
    if (!player.trade.partner) return;
    sendToEach(both(player), ID_COMMAND_Trade_Exchange_Cancel,
               [&](auto& cancel) { cancel.set_dw_srcid(player.id); });
    end(player);
}

enum TradeError { agreed = 0, noRoom = 2, itemGone = 10, noMoney = 13 };

// What keeps the player's goods from his partner.
TradeError errorOfDelivery(Player& giver) {
    const Trade& offer = giver.trade;
    auto isThere = [&](int64_t serial) { return serial == 0 || findItem(giver, serial, bag); };
    if (!std::ranges::all_of(offer.serials, isThere)) return itemGone;
    if (offer.silver > giver.purse(Coin::silver) || offer.yuanbao > giver.purse(Coin::yuanbao))
        return noMoney;
    const int count = static_cast<int>(offer.serials.size() - std::ranges::count(offer.serials, 0));
    return count > freeSlots(*offer.partner) ? noRoom : agreed;
}

void confirm(Player& player) {
    Player* partner = player.trade.partner;
    if (!partner || !player.trade.isLocked || !partner->trade.isLocked) return;
    player.trade.isConfirmed = true;
    if (!partner->trade.isConfirmed) return;
    TradeError error = errorOfDelivery(player);
    if (!error) error = errorOfDelivery(*partner);
    sendToEach(both(player), ID_COMMAND_Trade_Exchange_Finish,
               [&](auto& result) { result.set_dw_error(error); });
    if (error == noRoom) {  // the trade goes on, so that the offers can change
        beginChange(player);
        return;
    }
    if (error) return end(player);

    // All is taken before anything is given, lest an arrival grow a stack that is about to leave.
    std::vector<std::pair<Player*, Item>> goods;
    for (Player* giver : both(player)) {
        const Trade& offer = giver->trade;
        for (int64_t serial : offer.serials) {
            if (serial != 0) goods.emplace_back(offer.partner, takeAway(*giver, *findItem(*giver, serial)));
        }
        for (auto [coin, amount] : {std::pair{Coin::silver, offer.silver}, {Coin::yuanbao, offer.yuanbao}}) {
            earn(*giver, coin, -amount);
            earn(*offer.partner, coin, amount);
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
    realm.left.connect(cancel);
    realm.loaded.connect(cancel);  // after a lost connection the client has forgotten its trade
}

}  // namespace sandbox
