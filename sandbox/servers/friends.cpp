// Friends, the black list and enemies.
#include "proto/Game_Friend.pb.h"
#include "sandbox/servers/rules.h"

namespace sandbox {

namespace {

// What all records of the three lists share.
template <class Record>
void describe(const Player& player, Record& record) {
    // The template takes any message that has these six setters, so list entries and single
    // results share it. The id field is named differently from message to message, which is why
    // each caller sets it itself.
    record.set_w_name(player.name);
    record.set_n_level(player.level);
    record.set_e_classtype(player.profession);
    record.set_by_sex(player.sex);
    record.set_b_online(player.isPresent);
    record.set_i_power(powerOf(player));
}

// Answers the friends topic with three separate messages. An empty list is still sent, with a
// count of 0.
void sendLists(Player& player) {
    player.send(ID_COMMAND_FRIEND_SendFriendList, [&](auto& list) {
        for (const Player* other : player.friends) {
            // The reference points to the entry just appended inside the message, so filling it
            // fills the list and nothing has to be added afterwards.
            st_tagFriendInfo& record = *list.add_s_friendinfo();
            describe(*other, record);
            record.set_u_friendid(other->id);
            record.set_w_guild_name(guildNameOf(*other));
        }
        // The count is read from the finished list, so it has to come after the loop.
        list.set_n_num(list.s_friendinfo_size());
    });
    player.send(ID_COMMAND_FRIEND_SendBlackList, [&](auto& list) {
        for (const Player* other : player.shunned) {
            st_tagBlackInfo& record = *list.add_s_blackinfo();
            describe(*other, record);
            record.set_u_blackid(other->id);
        }
        list.set_n_num(list.s_blackinfo_size());
    });
    player.send(ID_COMMAND_FRIEND_SendEnemyList, [&](auto& list) {
        for (const Player* other : player.enemies) {
            st_tagEnemyInfo& record = *list.add_s_enemyinfo();
            describe(*other, record);
            record.set_dw_enemyid(other->id);
        }
        list.set_n_num(list.s_enemyinfo_size());
    });
}

// Another player, by id or else by name.
Player* otherOf(Player& player, int64_t id, const std::string& name = "") {
    // The id goes first; the name is tried only when the id finds nobody. The player himself comes
    // back as null, so a caller's null check also covers requests aimed at oneself.
    Player* other = player.realm.findPlayer(id);
    if (!other) other = player.realm.findPlayer(name);
    return other == &player ? nullptr : other;
}

// Friends.

void ask(Player& player, const SIC_Friend_MakeFriend& request) {
    Player* other = otherOf(player, request.dw_destroleid(), request.w_name());
    constexpr int unknown = 1, shunned = 6, away = 30;
    // The null test must stay first, since the later ones dereference the other player. The first
    // match wins: somebody who has shunned the asker and is also away yields 6, not 30. It is the
    // other player's black list that counts here, not the asker's.
    const int error = !other ? unknown : other->shunned.contains(&player) ? shunned : !other->link ? away : 0;
    if (error) {
        return player.send(ID_COMMAND_FRIEND_RoleMakeFriendResult,
                           [&](auto& refusal) { refusal.set_dw_error(error); });
    }
    // The question is noted under this command and the asker's id, the same pair that answer hands
    // to takeQuestion.
    noteQuestion(*other, ID_COMMAND_FRIEND_MakeFriendRequest, player.id);
    other->send(ID_COMMAND_FRIEND_MakeFriendRequest, [&](auto& question) {
        question.set_dw_scrid(player.id);
        question.set_w_name(player.name);
    });
}

// Works in one direction only, so answer calls it once for each side. A friend who is already in
// the set causes no second message. The same command carries refusals in ask, but here dw_error
// stays unset and the new friend is described.
void befriend(Player& player, Player& other) {
    if (!player.friends.insert(&other).second) return;
    player.send(ID_COMMAND_FRIEND_RoleMakeFriendResult, [&](auto& record) {
        describe(other, record);
        record.set_u_destroleid(other.id);
        record.set_w_guild_name(guildNameOf(other));
    });
}

void answer(Player& player, const CIS_Friend_MakeAnswer& request) {
    Player* asker = otherOf(player, request.dw_scrid());
    // The asker is tested first because his id is needed for the lookup. Without a matching
    // question from ask, nobody can make himself a friend by sending an answer alone.
    if (!asker || !takeQuestion(player, ID_COMMAND_FRIEND_MakeFriendRequest, asker->id)) return;
    asker->send(ID_COMMAND_FRIEND_MakeFriendAnswerResult, [&](auto& result) {
        result.set_w_targetname(player.name);
        result.set_b_agreed(request.b_agreed());
    });
    if (!request.b_agreed()) return;
    befriend(player, *asker);
    befriend(*asker, player);
}

// Ends the friendship on both sides by calling itself with the roles swapped. For friends A and B,
// the first call erases B from A's set, the second erases A from B's, and the third finds nothing
// to erase and stops.
void forget(Player& player, Player& other) {
    if (!player.friends.erase(&other)) return;
    player.send(ID_COMMAND_FRIEND_DelFriendResult, [&](auto& result) { result.set_u_destroleid(other.id); });
    forget(other, player);
}

void endFriendship(Player& player, const SIC_Friend_Deletefriend& request) {
    if (Player* other = otherOf(player, request.dw_id())) forget(player, *other);
}

// Serves both login and logout news, as the two messages have the same two setters.
template <class Command>
void tellFriends(Player& player, Command command) {
    sendToEach(player.friends, command, [&](auto& news) {
        news.set_dw_roleid(player.id);
        news.set_w_name(player.name);
    });
}

// The others.

void shun(Player& player, const SIC_Friend_AddToBlack& request) {
    Player* other = otherOf(player, request.dw_id(), request.w_name());
    // Shunning somebody twice changes nothing and sends nothing, because insert reports that he
    // was there already.
    if (!other || !player.shunned.insert(other).second) return;
    player.send(ID_COMMAND_FRIEND_MoveToBlackListResult, [&](auto& record) {
        describe(*other, record);
        record.set_u_destroleid(other->id);
    });
    // A shunned player can't stay a friend. This drops the friendship on both sides and tells
    // both, or does nothing if there was none.
    forget(player, *other);
}

void pardon(Player& player, const SIC_Friend_DeleteBlack& request) {
    // An unknown id gives a null pointer, which shun never inserts, so nothing is erased and no
    // reply is sent.
    if (!player.shunned.erase(otherOf(player, request.dw_id()))) return;
    player.send(ID_COMMAND_FRIEND_DeleteBlackListResult,
                [&](auto& result) { result.set_u_destroleid(request.dw_id()); });
}

void forgive(Player& player, const SIC_Friend_DeleteEnemy& request) {
    // Only the player's own set changes, since enmity is kept on one side: addEnemy writes to the
    // victim's set alone.
    if (!player.enemies.erase(otherOf(player, request.dw_id()))) return;
    player.send(ID_COMMAND_FRIEND_RemoveEnemyResult,
                [&](auto& result) { result.set_dw_destroleid(request.dw_id()); });
}

void trace(Player& player, const SIC_Friend_GetEnemyPos& request) {
    const Player* enemy = otherOf(player, request.dw_id());
    // Presence is checked before the map is used below for the position.
    if (!enemy || !enemy->isPresent) return tell(player, "对方不在线。");
    player.send(ID_COMMAND_FRIEND_GetEnemyPosition, [&](auto& place) {
        place.set_dw_roleid(enemy->id);
        place.set_dw_mapid(enemy->map->id);
        place.set_f_fx(enemy->map->centreOf(enemy->cell).x);
        // The map's centre point is flat, so its y goes out as the z coordinate.
        place.set_f_fz(enemy->map->centreOf(enemy->cell).y);
    });
}

}  // namespace

// Records the killer for the victim only. A killer who is already listed is not announced again.
void addEnemy(Player& victim, Player& killer) {
    if (!victim.enemies.insert(&killer).second) return;
    victim.send(ID_COMMAND_FRIEND_AddEnemy, [&](auto& record) {
        describe(killer, record);
        record.set_dw_destroleid(killer.id);
    });
}

void addFriendRules(Realm& realm) {
    realm.topics[Topic::friends] = sendLists;
    realm.on(ID_COMMAND_FRIEND_C_MakeFriend, ask);
    realm.on(ID_COMMAND_FRIEND_C_MakeAnswer, answer);
    realm.on(ID_COMMAND_FRIEND_C_Deletefriend, endFriendship);
    realm.on(ID_COMMAND_FRIEND_C_AddToBlack, shun);
    realm.on(ID_COMMAND_FRIEND_C_DeleteBlack, pardon);
    realm.on(ID_COMMAND_FRIEND_C_DeleteEnemy, forgive);
    realm.on(ID_COMMAND_FRIEND_C_GetEnemyPos, trace);
    // The lambdas supply the command, which a handler taking just a player couldn't pass to
    // tellFriends.
    realm.loaded.connect([](Player& player) { tellFriends(player, ID_COMMAND_FRIEND_LoginToFriend); });
    realm.left.connect([](Player& player) { tellFriends(player, ID_COMMAND_FRIEND_LogoutToFriend); });
}

}  // namespace sandbox
