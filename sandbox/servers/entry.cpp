// Coming into the world, what a client asks for then, and the ways out.
#include "proto/Game_Other.pb.h"
#include "proto/Game_Role.pb.h"
#include "proto/Game_skill.pb.h"
#include "proto/Game_word.pb.h"
#include "proto/game.pb.h"
#include "sandbox/servers/rules.h"

namespace sandbox {

namespace {

// The connection that plays a role lets go of it.
void unlink(Player& player) {
    for (Client& client : player.realm.clients) {
        if (client.player == &player) client.player = nullptr;
    }
    player.link = nullptr;
    player.isLoaded = false;
    player.seen.clear();
    player.seenLoot.clear();
}

void leave(Player& player) {
    unlink(player);
    if (!player.isPresent) return;
    vanish(player);
    player.realm.left(player);
}

// Everybody who sees a role knows its id. So it is let in only when its account has just chosen it at the
// login server, on the same device, and until it has loaded: a client that gets no answer asks again.
//
// That guards a role that is played, and one on its way in from whoever doesn't know the device's identifier,
// all that ties the two connections together. Desktops have none: there a stranger may come first in that
// moment. A map server that sends a role on to another has to tell that one whom to expect.
bool isExpected(const Player& player, const game::C2M_login_mapserver& request) {
    return player.realm.now < player.expectedUntil && player.expectedFrom == request.game_log().mac_address();
}

void enter(Client& client, const game::C2M_login_mapserver& request) {
    Realm& realm = client.realm;
    Player* player = realm.findPlayer(request.role_id());
    if (!player || !isExpected(*player, request)) return client.close();
    if (request.account_id() == realm.accounts.at("full").id) return client.send(ID_COMMAND_SERVER_PLAY_FULL);
    unlink(*player);
    client.player = player;
    player->link = &client;
    if (!player->isPresent) player->cell = freeCellNear(realm, *player->map, player->cell);
    player->isPresent = true;
    ++player->arrivals;
    sendPlace(*player);
}

// Topics.

void sendRole(Player& player) {
    player.states &= ~Player::riding;  // the answer can't name a mount
    player.send(ID_COMMAND_WORD_GetRoleInitStateAtti, [&](auto& role) {
        role.set_dw_roleid(player.id);
        role.set_w_rolename(player.name);
        role.set_n_level(player.level);
        role.set_e_classtype(player.profession);
        role.set_n_curlevelexp(player.experience);
        role.set_dw_state(player.isDead());
        role.set_e_pkstate(player.battleMode);
        role.set_dw_guildid(player.guild ? player.guild->id : 0);
        role.set_n_equiprating(powerOf(player));
        role.mutable_u_natt()->Add(player.attributes.begin(), player.attributes.end());
        describeLooks(player, role.mutable_s_roleavatar(), role.mutable_s_avatarequip());
        describeBuffs(player, &role);
    });
    player.send(ID_COMMAND_WORD_MoveSpeedChange, [&](auto& speeds) {
        speeds.set_dw_roleid(player.id);
        speeds.set_m_walkspeed(stepsPerMinute);
        speeds.set_m_runspeed(stepsPerMinute);
        speeds.set_m_ridewalkspeed(ridingStepsPerMinute);
        speeds.set_m_riderunspeed(ridingStepsPerMinute);
    });
    player.send(ID_COMMAND_WORD_GlobalData,
                [](auto& data) { data.set_str_info(R"({"pk_yellow":200,"pk_red":500})"); });
}

void sendSkills(Player& player) {
    player.send(ID_COMMAND_Skill_RoleSkillList, [&](auto& list) {
        for (int id : player.skills) {
            st_SkillMsgInfo* skill = list.add_s_skilldata();
            skill->set_dw_id(id / 100);
            skill->set_n_level(id % 100);
            skill->set_n_cooldown(waitFor(player, id));
        }
        list.set_n_num(list.s_skilldata_size());
    });
}

void sendHotKeys(Player& player) {
    player.send(ID_COMMAND_Other_HotKeys, [&](auto& list) {
        for (auto [key, value] : player.hotKeys) {
            st_ShortcutKey* entry = list.add_s_keydata();
            entry->set_dw_key(key);
            entry->set_dw_vaule(value);
        }
        list.set_n_count(list.s_keydata_size());
    });
}

void sendDayCounts(Player& player) {
    player.send(ID_COMMAND_WORD_RoleDayClear,
                [](auto& counts) { counts.mutable_by_dayclear()->Resize(40, 0); });
}

void sendVariables(Player& player) {
    player.send(ID_COMMAND_ROLE_CUSTOM_VAR_LOAD, [&](auto& list) { list.set_role_id(player.id); });
}

void sendActivities(Player& player) {
    player.send(ID_COMMAND_UPDATE_ACTIVITY_COUNT);
}

void sendTimings(Player& player) {
    player.send(ID_COMMAND_Role_GlobalVariable, [](auto& milliseconds) {
        milliseconds.set_dw_attack_time(535);
        milliseconds.set_dw_magic_time(600);
        milliseconds.set_dw_prepare_time(28);
        milliseconds.set_dw_attackend_time(368);
    });
}

void answerTopic(Player& player, const SIC_WORD_GetRoleInitStateAtti& request) {
    const auto topic = player.realm.topics.find(static_cast<Topic>(request.e_type()));
    if (topic != player.realm.topics.end()) topic->second(player);
}

// In the world.

void finishLoading(Player& player) {
    player.expectedUntil = 0;
    player.isLoaded = true;
    updateView(player);
    player.realm.loaded(player);
}

void keepHotKey(Player& player, const SIC_Other_SetHotKeys& request) {
    player.hotKeys[request.s_key().dw_key()] = request.s_key().dw_vaule();
}

void beat(Client& client) {
    client.send(ID_COMMAND_WORD_CS_heartbeat);
}

void tellTime(Player& player) {
    player.send(ID_COMMAND_WORD_CS_TickCount,
                [&](auto& time) { time.set_tick_count(1 + static_cast<int64_t>(player.realm.now * 1000)); });
}

}  // namespace

void expect(Player& player, const std::string& device) {
    constexpr double patience = 600;  // a phone loads slowly, and may be called meanwhile
    player.expectedFrom = device;
    player.expectedUntil = player.realm.now + patience;
}

void throwOut(Player& player) {
    player.expectedUntil = 0;
    if (!player.link) return;
    player.send(ID_COMMAND_WORD_GetOut, [](auto& word) {
        word.set_exit_type(1);
        word.set_dw_error(1);
    });
    leave(player);
}

// The role stays for a while, so that its player can come back.
void loseLink(Player& player) {
    constexpr double patience = 90;
    unlink(player);
    player.realm.after(patience, [&player, arrivals = player.arrivals] {
        if (player.arrivals == arrivals) leave(player);
    });
}

void addEntryRules(Realm& realm) {
    realm.on(ID_COMMAND_LoginMapServer, enter);
    realm.on(ID_COMMAND_WORD_C_GetRoleInitStateAtti, answerTopic);
    realm.on(ID_COMMAND_Other_C_LoadComplete, finishLoading);
    realm.on(ID_COMMAND_Other_C_SetHotKeys, keepHotKey);
    realm.on(ID_COMMAND_WORD_CS_heartbeat, beat);
    realm.on(ID_COMMAND_WORD_CS_TickCount, tellTime);
    realm.on(ID_COMMAND_WORD_C_ExitGame, leave);
    realm.topics.insert({{Topic::role, sendRole},
                         {Topic::belongings, sendBelongings},
                         {Topic::skills, sendSkills},
                         {Topic::hotKeys, sendHotKeys},
                         {Topic::dayCounts, sendDayCounts},
                         {Topic::variables, sendVariables},
                         {Topic::activities, sendActivities},
                         {Topic::timings, sendTimings}});
}

}  // namespace sandbox
