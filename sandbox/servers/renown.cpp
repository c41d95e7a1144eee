// What players know of each other's standing: titles, the ranking, and a look at their equipment.
#include "proto/Game_Role.pb.h"
#include "proto/Game_Title.pb.h"
#include "proto/Game_word.pb.h"
#include "proto/game.pb.h"
#include "sandbox/servers/rules.h"

namespace sandbox {

namespace {

// The numbers go out to the client as they are, in the title list and in showTitle: 0, 1 and 2. A
// new state belongs at the end.
enum TitleState { owned, shown, hidden };

// The wish to hide counts for the worn title alone; the rest are merely owned, whatever hidesTitle
// says.
TitleState stateOf(const Player& player, int title) {
    return title != player.wornTitle ? owned : player.hidesTitle ? hidden : shown;
}

// Titles. Everybody has the table's first one, and the others are free.

void listTitles(Player& player) {
    const auto& rows = player.realm.lore.titles.rows();
    // Asking for the list is also what grants the first title: the set takes it once, however
    // often the list is asked for, and from then on wearTitle accepts it.
    if (!rows.empty() && rows.front().Type == 0) player.titles.insert(rows.front().id);
    player.send(ID_COMMAND_Title_RoleTitleList, [&](auto& list) {
        list.set_dw_roleid(player.id);
        for (int id : player.titles) {
            st_TitleData* title = list.add_s_title();
            title->set_dw_titleid(id);
            title->set_dw_time("0");
            title->set_dw_state(stateOf(player, id));
        }
        list.set_dw_titlenum(list.s_title_size());
    });
}

// Reads the state from the player as he is now, so wornTitle and hidesTitle must be changed before
// the call. Title 0 stands for none and sends nothing.
void showTitle(Player& player, int title) {
    if (title == 0) return;
    sendToEach(view(player), ID_COMMAND_Title_ChangeTitleBroad, [&](auto& change) {
        change.set_dw_roleid(player.id);
        change.set_dw_titleid(title);
        change.set_n_index(stateOf(player, title));
    });
}

void takeTitleOff(Player& player) {
    // The exchange clears wornTitle before showTitle runs, so the old title goes out as owned, no
    // longer as shown or hidden.
    showTitle(player, std::exchange(player.wornTitle, 0));
    reckonAttributes(player);
}

void wearTitle(Player& player, const SIC_Title_UseTitle& request) {
    if (!player.titles.contains(request.dw_titleid())) {
        return player.send(ID_COMMAND_Title_UseTitle, [](auto& refusal) { refusal.set_dw_error(1); });
    }
    // The old title goes first, since clients hear of one title at a time: from 3 to 5 they get 3
    // as owned, then 5 as shown.
    takeTitleOff(player);
    // Must come before showTitle, or a new title would go out as hidden because the last one was.
    player.hidesTitle = false;
    showTitle(player, player.wornTitle = request.dw_titleid());
    reckonAttributes(player);
}

void hideTitle(Player& player, const SIC_Title_ShowActiveTitle& request) {
    // Attributes needn't be reckoned anew: they follow wornTitle only, so a hidden title still
    // gives its values.
    player.hidesTitle = !request.b_show();
    showTitle(player, player.wornTitle);
}

void buyTitle(Player& player, const SIC_Title_BuyTitle& request) {
    // The row is looked up first, so that an unknown id never gets into the set. The insert is
    // itself the purchase, and fails for a title he already has.
    if (!player.realm.lore.titles.Get(request.dw_titleid()) ||
        !player.titles.insert(request.dw_titleid()).second) {
        return player.send(ID_COMMAND_Title_BuyTitleResult, [](auto& refusal) { refusal.set_dw_error(1); });
    }
    player.send(ID_COMMAND_Title_GetNewTitles, [&](auto& title) {
        title.set_dw_roleid(player.id);
        title.set_dw_titleid(request.dw_titleid());
    });
}

// Others.

// Type 0 ranks everybody, the others one class.
void rank(Player& player, const game::SIC_role_level_rank& request) {
    constexpr size_t places = 50;
    const int type = request.type_();
    std::vector<const Player*> best;
    for (const Player& other : player.realm.players) {
        if (!other.isDeleted && (type == 0 || type == other.profession)) best.push_back(&other);
    }
    // Equals stay in the order of the realm's list, so the ranking doesn't shuffle from one
    // request to the next.
    std::ranges::stable_sort(best, std::greater(), &Player::level);
    // The smaller of the two sizes, because a resize upwards would add null pointers, which the
    // loop below would follow.
    best.resize(std::min(best.size(), places));
    player.send(ID_COMMAND_ROLE_LEVEL_RANK, [&](auto& ranking) {
        ranking.set_type_(type);
        for (const Player* other : best) {
            auto* entry = ranking.add_list_();
            entry->set_role_id(other->id);
            entry->set_role_name(other->name);
            entry->set_role_level(other->level);
            entry->set_role_class(other->profession);
            entry->set_role_sex(other->sex);
            entry->set_guild_name(guildNameOf(*other));
        }
    });
}

void lookAt(Player& player, const SIC_Role_C_GetRoleEquipInfo& request) {
    const Player* other = player.realm.findPlayer(request.dw_roleid());
    if (!other || !other->isPresent) return player.send(ID_COMMAND_Role_RemoteRoleEquipOffline);
    player.send(ID_COMMAND_Role_GetRoleEquipInfo, [&](auto& look) {
        look.set_dw_role_id(other->id);
        look.set_level(other->level);
        look.set_guild_name(guildNameOf(*other));
        look.set_fight_value(powerOf(*other));
        look.mutable_att_value()->Add(other->attributes.begin(), other->attributes.end());
        // Without a place for clothes it fills in only sex, class and hair; the loop below sends
        // the worn pieces in full.
        describeLooks(*other, look.mutable_avatar(), nullptr);
        for (const auto& [serial, item] : other->items) {
            if (containerOf(item) != worn) continue;
            *look.add_equip_list() = item;
            // One entry for each piece, to keep both lists equally long.
            look.add_equip_changed_color(0);
        }
    });
}

}  // namespace

void addRenownRules(Realm& realm) {
    realm.on(ID_COMMAND_Title_C_GetAllTitles, listTitles);
    realm.on(ID_COMMAND_Title_C_UseTitle, wearTitle);
    // The same function is the first step of wearTitle, so a change here touches both.
    realm.on(ID_COMMAND_Title_C_StopTitle, takeTitleOff);
    realm.on(ID_COMMAND_Title_C_ShowActiveTitle, hideTitle);
    realm.on(ID_COMMAND_Title_C_BuyTitle, buyTitle);
    realm.on(ID_COMMAND_C_ROLE_LEVEL_RANK, rank);
    realm.on(ID_COMMAND_Role_C_GetRoleEquipInfo, lookAt);
}

}  // namespace sandbox
