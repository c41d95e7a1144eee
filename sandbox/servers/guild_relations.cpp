// Alliances and feuds between guilds, which their leaders decide. No city is besieged in the sandbox.
#include "proto/Game_guild.pb.h"
#include "sandbox/servers/rules.h"

namespace sandbox {

namespace {

// The values go out as the social type in sendRelations, so allied must stay 0 and hostile 1.
enum Relation { allied, hostile };

// The other guild, when the player leads one himself.
Guild* counterpart(Player& player, Guild* other) {
    // The player's guild is tested before its leader is asked for. A null guild from a failed
    // search, and the player's own guild, are turned down too, so callers can pass the result of
    // findGuild straight in and need just one null check.
    const bool may = player.guild && player.guild->getLeader() == &player && other && other != player.guild;
    if (!may) tell(player, "找不到这个帮会，或者你不是会长。");
    return may ? other : nullptr;
}

// Both guilds get the same content, so the fields name the two sides by role and not from the
// reader's point of view.
template <class Command, class Fill>
void tellBoth(const Guild& one, const Guild& other, Command command, Fill fill) {
    for (const Guild* guild : {&one, &other}) sendToEach(membersOf(*guild), command, fill);
}

// The member pointer picks the set to change, allies or foes, so ending an alliance and ending a
// feud share this code.
template <class Command>
void part(Player& player, int otherId, std::set<Guild*> Guild::*relation, Command command) {
    Guild* other = counterpart(player, findGuild(player.realm, otherId));
    if (!other) return;
    // Runs once for each side, with the roles swapped. If guild 3 parts from guild 7, 3 loses 7
    // and its members are sent the id 7; then 7 loses 3 and its members are sent 3.
    for (auto [guild, former] : {std::pair{player.guild, other}, {other, player.guild}}) {
        (guild->*relation).erase(former);
        sendToEach(membersOf(*guild), command, [id = former->id](auto& news) { news.set_guild_id(id); });
    }
}

void propose(Player& player, const SIC_GUILD_MakeFriend& request) {
    Guild* other = counterpart(player, findGuild(player.realm, request.w_guildname()));
    if (!other) return;
    // The question is noted for the other leader with the proposing guild's id, not the player's,
    // because answer looks it up by guild.
    noteQuestion(*other->getLeader(), ID_COMMAND_GUILD_MakeFriendRequest, player.guild->id);
    // The proposer gets a copy of his own proposal along with the other leader.
    sendToEach(std::array{&player, other->getLeader()}, ID_COMMAND_GUILD_MakeFriendRequest,
               [&](auto& proposal) {
                   proposal.set_guild_id(player.guild->id);
                   proposal.set_guild_name(player.guild->name);
               });
}

void answer(Player& player, const SIC_GUILD_MakeAnswer& request) {
    // The player's guild may be null here, but counterpart then returns null as well, and the
    // function leaves before own is used.
    Guild *own = player.guild, *asker = counterpart(player, findGuild(player.realm, request.guild_id()));
    if (!asker || !takeQuestion(player, ID_COMMAND_GUILD_MakeFriendRequest, asker->id)) return;
    asker->getLeader()->send(ID_COMMAND_GUILD_MakeFriendAnswerResult, [&](auto& result) {
        result.set_guild_id(own->id);
        result.set_guild_name(own->name);
        result.set_b_agree(request.b_agree());
    });
    // The asking leader has heard the answer by now, whether yes or no. Only a yes goes on to
    // change the guilds.
    if (!request.b_agree()) return;
    // Alliances are kept in both guilds' sets, and part relies on that when it erases both
    // entries.
    own->allies.insert(asker);
    asker->allies.insert(own);
    // Guild a is the one that asked and guild b the one that agreed.
    tellBoth(*own, *asker, ID_COMMAND_GUILD_MakeFriendResult, [&](auto& news) {
        news.set_a_guild_id(asker->id);
        news.set_a_guild_name(asker->name);
        news.set_b_guild_id(own->id);
        news.set_b_guild_name(own->name);
    });
}

// Unlike an alliance, a feud needs no consent: one leader's word enters it in both guilds at once.
void declareFeud(Player& player, const SIC_GUILD_MakeHostile& request) {
    Guild *own = player.guild, *other = counterpart(player, findGuild(player.realm, request.w_guildname()));
    if (!other) return;
    own->foes.insert(other);
    other->foes.insert(own);
    tellBoth(*own, *other, ID_COMMAND_GUILD_MakeHostileResult, [&](auto& news) {
        news.set_guild_id(own->id);
        news.set_guild_name(own->name);
        news.set_b_guild_id(other->id);
        news.set_b_guild_name(other->name);
    });
}

void endAlliance(Player& player, const SIC_GUILD_Deletefriend& request) {
    part(player, request.guild_id(), &Guild::allies, ID_COMMAND_GUILD_DelFriendResult);
}

void endFeud(Player& player, const SIC_GUILD_DelHostile& request) {
    part(player, request.guild_id(), &Guild::foes, ID_COMMAND_GUILD_DelHostileResult);
}

void listCities(Player& player) {
    // The reply has no content, but it still goes out as the answer to the request.
    player.send(ID_COMMAND_CITY_GUILD_LIST);
}

}  // namespace

// The member must have a guild, as it is dereferenced without a test; sendGuild checks this before
// calling.
void sendRelations(Player& member) {
    member.send(ID_COMMAND_GUILD_SocialGuildList, [&](auto& list) {
        for (Relation relation : {allied, hostile}) {
            for (const Guild* other : relation == allied ? member.guild->allies : member.guild->foes) {
                // A dissolved guild remains in the sets of its allies and foes with no members
                // left, so it is passed over here.
                if (other->members.empty()) continue;
                st_social_guild* entry = list.add_guild_list();
                entry->set_guild_id(other->id);
                entry->set_guild_name(other->name);
                entry->set_social_type(relation);
            }
        }
    });
}

void addGuildRelationRules(Realm& realm) {
    realm.on(ID_COMMAND_GUILD_C_MakeFriend, propose);
    realm.on(ID_COMMAND_GUILD_C_MakeAnswer, answer);
    realm.on(ID_COMMAND_GUILD_C_Deletefriend, endAlliance);
    realm.on(ID_COMMAND_GUILD_C_MakeHostile, declareFeud);
    realm.on(ID_COMMAND_GUILD_C_DelHostile, endFeud);
    realm.on(ID_COMMAND_CITY_GUILD_C_LIST, listCities);
}

}  // namespace sandbox
