// What ends with a connection, a map or a role's visit, and what goes on.
#include "base/file_tools.h"
#include "engine/log.h"
#include "engine/renderer.h"
#include "item/stall_mgr.h"
#include "map/map_manager.h"
#include "net/client_state.h"
#include "net/tcp_client.h"
#include "play/auto_action_mgr.h"
#include "proto/game.pb.h"
#include "render/actor_role.h"
#include "render/effect_item.h"
#include "resource/audio_player.h"
#include "role/pick_pet.h"
#include "role/role_fabao_node.h"
#include "role/role_head_blood_ui.h"
#include "role/role_states.h"
#include "skill/auto_game_set_mgr.h"
#include "skill/skill_manager.h"
#include "social/team_mgr.h"
#include "support/in_world.h"
#include "widgets/pictures/qx_anim_node.h"
#include "widgets/texts/qx_label.h"
#include "world/world.h"

namespace {

// SetUp adds the table rows for 71 and 72, so rooting and blindness must keep the same numbers as
// the BufferId values there.
enum Buff { shield = 1, poison = 2, disguise = 3, rooting = 71, blindness = 72, greyName = 1000045 };
constexpr int64_t endlessEffect = 7302200000;

// One field in protobuf's text form. It fits into a role's state as well as behind the role id in
// addBuff, and the blank at its end lets several be strung together.
std::string buff(int id) {
    return engine::format("s_buff {dw_bufftypeid: %d n_persisttimeleft: 500 n_maxpersisttime: 600} ", id);
}

std::string addBuff(int64_t roleId, int id) {
    return "ID_COMMAND_Role_AddBuffer dw_roleid: " + std::to_string(roleId) + " " + buff(id) + "\n";
}

// The parameter is a single string with its fields parted by #. addEffect(7, 3) gives
// '7#7302200000#0#0#0#3'. With 0 loops the effect goes on until something ends it, whereas 3 loops
// run out by themselves.
std::string addEffect(int64_t roleId, int loops) {
    return "ID_COMMAND_Other_C_LuaNotify key: 'add_player_effect' str_parameter: '" + std::to_string(roleId) +
           "#" + std::to_string(endlessEffect) + "#0#0#0#" + std::to_string(loops) + "'\n";
}

std::string describe(const engine::Color3& color) {
    return engine::format("%d,%d,%d", color.r, color.g, color.b);
}

// The visible nodes of a kind, at any depth.
template <class Kind>
std::vector<Kind*> shownBelow(engine::Node* parent) {
    std::vector<Kind*> found;
    for (engine::Node* child : parent->getChildren()) {
        // A hidden node hides its whole subtree, so a visible child below it isn't found either.
        // The parent that was passed in is neither checked nor counted.
        if (!child->isVisible()) continue;
        if (auto* wanted = dynamic_cast<Kind*>(child)) found.push_back(wanted);
        // A node that matches is searched further, since nodes of the same kind can be nested. The
        // pointers are only borrowed and mustn't outlive the tree.
        std::ranges::copy(shownBelow<Kind>(child), std::back_inserter(found));
    }
    return found;
}

// Most tests put something on the role, take one of three ways to a new connection, let the role
// arrive and look at what is left. compareWithFresh does this for all three ways against a role
// that has just entered. Tests that care about a single way call changeServer, loseConnection or
// beThrownOut themselves, and then arrive or its steps one by one.
class Forgetting : public InWorld {
protected:
    using Facts = std::map<std::string, std::string>;

    void SetUp() override {
        program.write("upd/Script/QXRelifeAsk.lua", "QXRelifeAsk = {main = function() end}");
        addRows("Buffer", R"(<content BufferId="71" EffectType="7" ContinuedParam_1="1"/>
                             <content BufferId="72" EffectType="56" ContinuedParam_1="1"/>)");
    }
    // Writes a full copy of the sandbox's table, with the rows before its closing tag, under upd.
    // Each call starts from the sandbox's table again, so a second call for the same table would
    // drop the rows of the first: give all rows of a table in one call.
    void addRows(const std::string& table, const std::string& rows) {
        std::string text = base::readFile(sourceFolder() + "/sandbox/data/xml/" + table + ".xml").value();
        program.write("upd/xml/" + table + ".xml", text.insert(text.rfind("</root>"), rows));
    }

    // The ways to a new connection. Each ends when the map server has been asked to let the role in.
    void loseConnection() {
        server.cut();
        // The box shows that the client has noticed the cut. Only then may the link state be set
        // by hand, or the client's own handling of the loss could come after it.
        ASSERT_TRUE(program.until([&] { return program.isShown("XJ_OUTLINE_MESSAGEBOX"); }));
        ClientState::getInstance().setLinkState(LinkState::relinkMapServer);  // the login server has agreed
        c_tcp_client::getSingleton()->connect("127.0.0.1", server.port());
        awaitLogin();
    }
    // The other server is the same test server: the message carries its own port, so the client
    // leaves and comes back to it over a new connection.
    void changeServer() {
        server.say("ID_W2M_CHANGE_MAP_RET role_id: 500001 svr_ip: '127.0.0.1' svr_port: " +
                   std::to_string(server.port()));
        awaitLogin();
    }
    void beThrownOut() {
        leave();
        connect();
    }
    // The requests are taken away once the login is among them. Otherwise the next call would find
    // this old login and return before the new one has come.
    void awaitLogin() {
        ASSERT_TRUE(program.until([&] { return server.has(ID_COMMAND_LoginMapServer); }));
        server.takeAll();
    }
    // Keeps the order of a real arrival: the map, then whatever the server says in between, then
    // the role's state. beforeState is for messages that the state is expected to overrule.
    void arrive(int mapId, const std::string& stateFields, const std::string& beforeState = "") {
        sendMap(mapId);
        ASSERT_TRUE(program.until([] { return !ClientState::getInstance().m_bMapChanging; }));
        hear(beforeState);
        sendState(stateFields);
        waitForPictures();
        engine::Renderer::getInstance().setDrawing(false);
    }

    // All that a server can put on the role.
    void burden() {
        // 0 loops, so that the effect can't run out before the way back and pass for a forgotten
        // one.
        std::string messages = addEffect(ownId, 0);
        for (int id : {shield, poison, disguise, rooting, blindness, greyName})
            messages += addBuff(ownId, id);
        hear(messages + R"(ID_COMMAND_Role_SetBattleState dw_roleid: 500001 e_state: 5
            ID_COMMAND_Role_EquipChange dw_roleid: 500001 s_equipdata {dw_dataid: 3002 by_displaypos: 7}
            ID_COMMAND_Role_BeginRide dw_roleid: 500001 dw_typeid: 3009
            ID_COMMAND_Other_C_LuaMessage str_filename: 'set_ghost' str_funname: 'open'
            ID_COMMAND_WORD_NicknameColor ul_roleId: 500001 ul_red: 9 ul_alpha: 100
            ID_COMMAND_GUILD_INFO_MEMBER s_base {dw_id: 3 w_name: 'ours'}
            ID_COMMAND_GUILD_WAR_UPDATE guild_war_ {guild_id_1: 4 guild_id_2: 3 end_time: 2000000000}
            ID_COMMAND_WORD_S_PickPetCreate owner_id: 500001 pettype: 5001 speed: 120
            ID_COMMAND_START_AUTO_RUN start_: 1)");
        // The order to ride is only the beginning: isRider becomes true later than isRiding, when
        // the mount is really there. Without the wait, a test would forget a mount that had never
        // come.
        ASSERT_TRUE(program.until([] { return player().isRider(); }));
        play(1.2f);
        // Proves that the burden has arrived. If the messages had done nothing, the role would
        // look fresh on its return and the comparison would pass without testing anything.
        ASSERT_EQ(facts()["name's colour"], "0,0,255");
    }

    // Turns all that can be seen of the role into text under a name, so that values of different
    // types can be compared in one loop and a failure names what differs. The role needs its body,
    // its name row and its pet object, so call it only after an arrival.
    static Facts facts() {
        using testing::PrintToString;
        LocalPlayer& own = player();
        const QXLabel& name = *own.getHeadUi()->getRow(RoleHeadBloodUi::nameRow);
        const CActorRole& body = *own.getActor(ActorPart::body);
        const LocalPickPet& pet = *RoleManager::getInstance().getLocalPickPet();
        MapManager& maps = MapManager::getInstance();
        std::vector<int> stored, effects;
        // A buff is kept in two places, with the TeamMgr for the scripts and with the role for its
        // effects. Both are asked for the same six ids, because one could forget a buff that the
        // other still has.
        for (int id : {shield, poison, disguise, rooting, blindness, greyName}) {
            if (TeamMgr::getInstance().IsHadBuff(ownId, id, false)) stored.push_back(id);
            if (own.HadEffectBufferID(id)) effects.push_back(id);
        }
        return {
            {"buffs", PrintToString(std::set(own.getBuffersId().begin(), own.getBuffersId().end()))},
            {"buffs for the scripts", PrintToString(stored)},
            {"buffs' effects", PrintToString(effects)},
            {"server's effects", PrintToString(shownBelow<QXAnimNode>(own.getNode()).size())},
            {"avatar", PrintToString(own.GetAvatar())},
            {"body", body.GetLookKey()},
            {"body's colour", describe(body.getColor())},
            {"body's opacity", PrintToString(int{body.getOpacity()})},
            {"treasures", PrintToString(shownBelow<RoleFabaoNode>(maps.getWorldLayer()).size())},
            {"name", name.getString()},
            {"name's colour", describe(name.getColor())},
            {"name's opacity and height",
             PrintToString(std::pair(int{name.getOpacity()}, name.getPositionY()))},
            {"may walk", PrintToString(own.IsBuffCanWalk())},
            {"dark", PrintToString(maps.IsDark())},
            {"translucent", PrintToString(own.getRoleState(EState::translucent))},
            {"dead", PrintToString(std::tuple(own.isInState<LocalPlayerStateDead>(), own.IsPlayerDeadView(),
                                              World::getInstance().GetChildLayer("QXRelifeAsk") != nullptr))},
            {"pet", PrintToString(pet.IsWork() || (pet.isVisible() && pet.getNode()->getParent()))},
            {"fights automatically", PrintToString(fightsAutomatically())},
            {"music", AudioPlayer::getSigletonPtr()->getMusicName()},
        };
    }
    // Two managers can make the role fight by itself. Either one is enough to count, so a false
    // means that both are at rest.
    static bool fightsAutomatically() {
        return AutoGameSetMgr::getInstance().GetAutoFight() || AutoActionMgr::getInstance().isRuning();
    }

    // The role enters fresh, and then comes back on each way, with the same map and state every time.
    void compareWithFresh(int mapId, const std::string& stateFields, const std::function<void()>& before) {
        connect();
        arrive(mapId, stateFields);
        // Taken before anything has been put on the role, this is the measure for all three
        // rounds. A later change to what is sent on arrival must go to both calls of arrive.
        Facts fresh = facts();
        const std::pair<const char*, void (Forgetting::*)()> ways[] = {
            {"after a lost connection", &Forgetting::loseConnection},
            {"from another server", &Forgetting::changeServer},
            {"after being thrown out", &Forgetting::beThrownOut}};
        for (const auto& [name, way] : ways) {
            SCOPED_TRACE(name);
            // The rounds follow each other in one running program. The last one may have left the
            // role dead or on the second map, so it is revived and taken back to the first map
            // before the next burden.
            hear("ID_COMMAND_WORD_RoleRevive dw_roleid: 500001");
            sendMap(firstMap);
            settle();
            before();
            (this->*way)();
            arrive(mapId, stateFields);
            // facts always returns the same names, so the lookup in fresh finds each of them.
            // EXPECT lets the loop go on and report every difference, not just the first.
            for (const auto& [what, value] : facts()) EXPECT_EQ(value, fresh[what]) << what;
        }
    }
    void die() { hear("ID_COMMAND_WORD_RoleDead dw_roleid: 500001"); }
};

TEST_F(Forgetting, WhoComesBackWithoutBuffsIsLikeOneWhoEntersFresh) {
    compareWithFresh(firstMap, "i_pkvalue: 600", [&] { burden(); });
}

// The state names four of the six buffs. Rooting and blindness are missing from it, so they must
// go, while the others must look as if they had just been given and not as if they were there
// twice.
TEST_F(Forgetting, WhoComesBackWithBuffsToAnotherMapIsLikeOneWhoEntersFresh) {
    compareWithFresh(secondMap, buff(shield) + buff(poison) + buff(disguise) + buff(greyName),
                     [&] { burden(); });
}

// The role is dead when the connection ends, but the state on its return says nothing of death.
// The dead state, the dead view and the window that asks about revival must all be gone.
TEST_F(Forgetting, WhoWasRevivedMeanwhileIsLikeOneWhoEntersFresh) {
    compareWithFresh(firstMap, "", [&] {
        burden();
        die();
    });
}

// The reverse of the test before: the role leaves alive and the state with dw_state 1 tells of its
// death, so no message of dying ever comes.
TEST_F(Forgetting, WhoHasDiedMeanwhileIsLikeOneWhoEntersDead) {
    compareWithFresh(firstMap, "dw_state: 1", [&] { burden(); });
}

TEST_F(Forgetting, TheRolesStateNamesAllItsBuffs) {
    connect();
    arrive(firstMap, buff(shield));
    const Facts fresh = facts();
    changeServer();
    // Poison, disguise and greyName arrive after the map but before the state, which names the
    // shield alone. The state is taken as the full list, so these three must vanish again.
    arrive(firstMap, buff(shield),
           addBuff(ownId, poison) + addBuff(ownId, disguise) + addBuff(ownId, greyName));
    EXPECT_EQ(facts(), fresh);
}

TEST_F(Forgetting, AStallAndAChargedStrikeEndWithTheConnection) {
    enter();
    hear("ID_COMMAND_Role_SetState dw_roleid: 500001 n64_state: 1024\n" + addBuff(ownId, 1010401));
    player().setStallName("杂货");
    listen("UPDATE_SKILL_BUFFSHOW");
    changeServer();
    arrive(firstMap, "");
    EXPECT_EQ(player().GetStallName(), "");
    // The event ends with 0 for a strike that is no longer charged and with the skill's id, which
    // is the buff's id without its last two digits: 1010401 becomes 10104.
    EXPECT_THAT(heard(), testing::EndsWith(",0,10104)"));
}

TEST_F(Forgetting, AMountOnItsWayEndsWithTheConnection) {
    enter();
    hear("ID_COMMAND_Role_BeginRide dw_roleid: 500001 dw_typeid: 3009");
    // The role is already riding in name, but the mount's pictures are still on their way. If the
    // order outlived the connection, the mount would turn up during the five seconds below.
    ASSERT_TRUE(player().isRiding());
    changeServer();
    arrive(firstMap, "");
    play(5);  // longer than its pictures and their bar take
    EXPECT_FALSE(player().isRider());
}

TEST_F(Forgetting, WhatIsSwitchedLastsAsLongAsTheVisit) {
    program.write("upd/Script/QXNewEquipTipUI.lua", "QXNewEquipTipUI = {main = function() end}");
    TeamMgr& team = TeamMgr::getInstance();
    PackageManager& items = PackageManager::getInstance();
    auto switches = [&] {
        // The fourth switch shows only in what it does. A new bag with one piece of equipment gets
        // a recommendation, unless the tips are switched off and the list stays empty.
        hear(R"(ID_COMMAND_Package_SetRoleInitAllItem n_bagsize: 9
            ID_COMMAND_Package_AddNewEquip s_equipdata {item_info {econtype: 1 n64_serial: 9 dw_data_id: 3001}})");
        return std::vector{SkillManager::getInstance().getHangUp(), team.IsAllowTeam(),
                           team.IsGuildAllowTeam(), items.getRecommendList().empty()};
    };
    enter();
    hear("ID_COMMAND_WORD_HangUpSet ul_open: 1");
    team.SetAllowTeam(true);
    team.SetGuildAllowTeam(true);
    items.SetNoNewEquipTip(true);
    changeServer();
    arrive(firstMap, "");
    // Here the ways differ: a change of servers belongs to the same visit and keeps the switches,
    // while being thrown out ends the visit and resets all four.
    EXPECT_THAT(switches(), testing::Each(true));
    beThrownOut();
    arrive(firstMap, "");
    EXPECT_THAT(switches(), testing::Each(false));
}

TEST_F(Forgetting, EachServerHasItsOwnClock) {
    World& world = World::getInstance();
    auto takeClock = [&](int64_t tick) {
        // The client asks for the clock first, as the server's tick is the answer to that request.
        world.DoSendTickCount();
        hear("ID_COMMAND_WORD_CS_TickCount tick_count: " + std::to_string(tick));
        play(1.1f);
    };
    enter();
    takeClock(90'000'000);
    hear("ID_COMMAND_WORD_S_Cheat role_id: 500001 cheat_type: 1");
    takeClock(90'001'000);
    EXPECT_GE(world.GetServetTick(), 80'000'000);
    changeServer();
    arrive(firstMap, "");
    // The old server's tick says nothing about the new one, so the clock stands at 0 until the new
    // server has told its own.
    EXPECT_EQ(world.GetServetTick(), 0);

    // A freeze takes its minute on the clock of the server that counts now.
    for (const auto& [tick, isFrozen] : {std::pair{5'000, true}, {40'000, true}, {90'000, false}}) {
        takeClock(tick);
        EXPECT_EQ(MapManager::getInstance().GetJoyCheatSleep(), isFrozen) << tick;
    }
}

TEST_F(Forgetting, AStrikeStaysChargedOnAnotherServerWhileItsBuffLasts) {
    constexpr int fireStrike = 1010401;
    enter();
    hear("ID_COMMAND_Skill_AddOneSkill s_oneskill {dw_id: 10104 n_level: 1}\n" + addBuff(ownId, fireStrike));
    ASSERT_TRUE(player().HadLieYan(fireStrike));
    listen("UPDATE_SKILL_BUFFSHOW");
    changeServer();
    arrive(secondMap, buff(fireStrike));
    EXPECT_TRUE(player().HadLieYan(fireStrike));
    // The scripts must be told again that the strike is charged, hence the 1 before the skill's
    // id. On the next server the state leaves the buff out, and the charge ends.
    EXPECT_THAT(heard(), testing::EndsWith(",1,10104)"));
    changeServer();
    arrive(firstMap, "");
    EXPECT_FALSE(player().CanLieYan());
}

TEST_F(Forgetting, WhatStopsAutomaticFightingCallsOffItsStart) {
    enter();
    const std::pair<const char*, std::function<void()>> stops[] = {
        {"another map", [&] { sendMap(secondMap); }},
        {"a stall", [&] { StallMgr::getInstance().PrepareBaitan(); }},
        {"death", [&] { die(); }}};
    for (const auto& [name, stop] : stops) {
        hear("ID_COMMAND_START_AUTO_RUN start_: 1");
        // The stop follows the order at once, before settle lets the program run on. What is
        // tested is a start that is still pending, not a fight already under way.
        stop();
        settle();
        EXPECT_FALSE(fightsAutomatically()) << name;
    }
    // The last stop has killed the role on the second map. It has to live and stand on the first
    // map again, or the next order would be refused for the wrong reason.
    hear("ID_COMMAND_WORD_RoleRevive dw_roleid: 500001");
    sendMap(firstMap);
    hear("ID_COMMAND_START_AUTO_RUN start_: 1");
    settle();
    EXPECT_TRUE(AutoActionMgr::getInstance().isRuning()) << "ordered after the change of maps";

    changeServer();
    // Said before arrive has sent the map, so the order reaches a role that isn't in the world
    // yet. It must not be kept and carried out after the arrival.
    server.say("ID_COMMAND_START_AUTO_RUN start_: 1");
    arrive(firstMap, "");
    EXPECT_FALSE(fightsAutomatically()) << "ordered before the way back has led to the map";
}

// As it would be told in play, and only what has gone or changed.
TEST_F(Forgetting, TheScriptsHearWhatTheWayBackHasChanged) {
    program.write("upd/Script/QXNewEquipTipUI.lua", "QXNewEquipTipUI = {main = function() end}");
    addRows("TitleData", R"(<content id="3" Type="0"/>)");
    // Things that a new server may confirm. If it does, the scripts hear nothing about them; if it
    // doesn't, they hear that each has gone.
    const std::string mayStay = R"(ID_COMMAND_FRIEND_MakeFriendRequest dw_scrid: 7
        ID_COMMAND_Team_SetLeader dw_roleid: 500001 dw_teamid: 31
        ID_COMMAND_Team_SetInfo dw_teamid: 31 dw_leader_id: 7
        ID_COMMAND_GUILD_INFO_MEMBER s_base {dw_id: 3 w_name: 'ours'}
        ID_COMMAND_Email_InformNewMail dw_mailid: 5
        ID_COMMAND_Role_SetBattleMode e_pkstate: 2
        ID_COMMAND_Title_RoleTitleList dw_roleid: 500001 s_title {dw_titleid: 3 dw_state: 1})";
    const std::string isForgotten = R"(
        ID_COMMAND_Trade_Exchange_Request dw_srcid: 7
        ID_COMMAND_Team_InviteYouJoin dw_leaderid: 7 dw_destroleid: 500001
        ID_COMMAND_GUILD_MakeFriendRequest guild_id: 4
        ID_COMMAND_Trade_Stall_Start
        ID_COMMAND_Trade_Stall_GetItemList dw_stallroleid: 7
        ID_COMMAND_Trade_Stall_GetSellLog dw_stallroleid: 7
        ID_COMMAND_Trade_Consign_GetItem s_itemdata {n64_serial: 9 dw_data_id: 1001}
        ID_COMMAND_Skill_PetState n_istate: 1
        ID_COMMAND_WORD_SingleRoleAttChange e_type: 40 n_value: 5
        ID_COMMAND_WORD_ChangeRoleLevel dw_roleid: 500001 n_level: 9)";  // shown one by one
    // before is heard on the old connection, state and after on the new one, and told is all the
    // events that the scripts may get from the return. An attribute is told as a difference:
    // number 40 had risen by 5, so its loss reads (40,-5), whereas the level is told as the new
    // value, 1.
    const struct {
        const char* name;
        std::string before, state, after, told;
    } cases[] = {
        {"nothing", "", "", "", ""},
        {"all is told anew", mayStay, "dw_guildid: 3 e_pkstate: 2", R"(
            ID_COMMAND_Team_SetInfo dw_teamid: 31 dw_leader_id: 7
            ID_COMMAND_FRIEND_MakeFriendRequest dw_scrid: 8
            ID_COMMAND_Title_RoleTitleList dw_roleid: 500001 s_title {dw_titleid: 3 dw_state: 1}
            ID_COMMAND_Email_GetMailList s_mail {s_mailinfo {dw_id: 5}}
            ID_COMMAND_Email_ReadMail dw_mailid: 5)",
         "UPDATE_TEAM_LIST(TurnPageOne) UPDATE_RED_POINT_TIP(8,1) UPDATE_RED_POINT_TIP(9,0)"},
        {"all has gone", mayStay + isForgotten, "", R"(
            ID_COMMAND_Title_RoleTitleList dw_roleid: 500001 s_title {dw_titleid: 3} s_title {dw_titleid: 1 dw_state: 1}
            ID_COMMAND_Email_GetMailList)",
         "UPDATE_ROLE_ATTRI(40,-5) UPDATE_ModeChange_MsgEvent(0) UPDATE_ROLE_LEVEl(1) "
         "Guild_MsgEvent(RecvFire,500001,) "
         "UPDATE_TITLE_EVENT(StopTitle,3,500001) UPDATE_TITLE_EVENT(ActNewTitle,1,500001) "
         "UPDATE_TITLE_EVENT(UseTitle,1,500001) UPDATE_TITLE_EVENT(ShowTitle,1,1) UPDATE_RED_POINT_TIP(9,0) "
         "UPDATE_RED_POINT_TIP(3,0) UPDATE_RED_POINT_TIP(6,0) UPDATE_RED_POINT_TIP(8,0) "
         "UPDATE_RED_POINT_TIP(11,0) Stall_MsgEvent(RecvClose,500001) Stall_MsgEvent(RecvClose,7) "
         "Consign_UpdateAllItems(DownLoadComplete,0,0) UPDATE_PET_STATE(2) UPDATE_TEAM_LIST()"},
        {"the bag", R"(ID_COMMAND_Package_SetRoleInitAllItem n_bagsize: 9
            ID_COMMAND_Package_AddNewEquip s_equipdata {item_info {econtype: 1 n64_serial: 9 dw_data_id: 3001}})",
         "", "", "UPDATE_NEW_EQUIP_TIP()"},
    };
    enter();
    engine::Renderer::getInstance().setDrawing(false);
    // heard reports only events that are listened to here. An event missing from this list could
    // be sent wrongly without any case noticing.
    for (const char* event :
         {"UPDATE_RED_POINT_TIP", "UPDATE_TEAM_LIST", "Guild_MsgEvent", "Stall_MsgEvent",
          "Consign_UpdateAllItems", "UPDATE_NEW_EQUIP_TIP", "UPDATE_ModeChange_MsgEvent",
          "UPDATE_TITLE_EVENT", "UPDATE_ROLE_LEVEl", "UPDATE_ROLE_ATTRI", "UPDATE_PET_STATE"}) {
        listen(event);
    }
    for (const bool isLost : {true, false}) {
        for (const auto& [name, before, state, after, told] : cases) {
            SCOPED_TRACE(std::string(name) + (isLost ? ", a lost connection" : ", another server"));
            hear(before);
            play(2);
            // Empties the record of what the preparations have told, so that only the way back is
            // compared.
            heard();
            isLost ? loseConnection() : changeServer();
            sendMap();
            play(0.2f);
            EXPECT_EQ(heard(), "") << "the server doesn't take requests yet";
            sendState(state);
            hear(after);
            play(6);
            EXPECT_EQ(heard(), told);
            // The role and the TeamMgr each keep a team. They must agree even where the new server
            // sends only the team's info and doesn't repeat the role's own message with number 31.
            EXPECT_EQ(player().m_nTeamID, TeamMgr::getInstance().getTeamId() != 0 ? 31 : Role::noTeam);
        }
    }
    hear(mayStay + isForgotten);
    heard();
    beThrownOut();
    arrive(firstMap, "");
    play(6);
    EXPECT_EQ(heard(), "") << "the next visit has nothing to lose";
}

TEST_F(Forgetting, AttributesThatComeBehindTheStateAreNotLostMeanwhile) {
    // The state lists the attributes by position, here the ids 0 to 84. Numbers 100 and 101 lie
    // beyond it and follow in a message of their own.
    constexpr int listed = 85;
    enter();
    hear("ID_COMMAND_WORD_SingleRoleAttChange e_type: 100 n_value: 5");
    std::string state = "ID_COMMAND_WORD_GetRoleInitStateAtti n_level: 1 e_classtype: 1";
    for (int id = 0; id < listed; ++id) state += " u_natt: " + std::to_string(player().getAttribute(id));
    listen("UPDATE_ROLE_ATTRI");
    changeServer();
    sendMap();
    hear(state);
    // Attribute 100 is still unconfirmed at this point. Telling its loss now would show a drop by
    // 5 and then a rise by 5, though nothing has changed. Only 101, which goes from 0 to 2, is
    // worth an event.
    EXPECT_EQ(heard(), "");
    hear(
        "ID_COMMAND_WORD_MutipleRoleAttChange s_attvalue {e_type: 100 n_value: 5} "
        "s_attvalue {e_type: 101 n_value: 2}");
    EXPECT_EQ(heard(), "UPDATE_ROLE_ATTRI(101,2)");
}

TEST_F(Forgetting, AnOpenTradeIsCancelledByAChangeOfServers) {
    enter();
    listen("Exchange_MsgEvent");
    // The first change of servers is the counterproof: without an open trade there is nothing to
    // cancel, and nothing may be told.
    changeServer();
    arrive(firstMap, "");
    EXPECT_EQ(heard(), "");
    hear("ID_COMMAND_Trade_Exchange_ResponseRequest dw_srcid: 7 dw_dstid: 500001");
    changeServer();
    arrive(firstMap, "");
    EXPECT_EQ(heard(), "Exchange_MsgEvent(RecvCancel,0,0)");
}

TEST_F(Forgetting, BuffsGoWithTheirCreatures) {
    enter(buff(shield));
    const std::string ends[] = {"ID_COMMAND_WORD_RemoveRemote dw_roleid: [7, 8]",
                                "ID_COMMAND_WORD_goto_new_map dw_mapid: 1001 dw_submapid: 3",
                                "ID_COMMAND_WORD_goto_new_map dw_mapid: 1002"};
    // Each end takes the creatures away, so 7 and 8 are added anew in every round. Number 8 is
    // known only by its id from a message about standing, yet its buff must go as well. The role's
    // own buff stays throughout.
    for (const std::string& end : ends) {
        SCOPED_TRACE(end);
        addPlayer(7, {1, 0}, buff(poison));
        hear("ID_COMMAND_WORD_SynchronizeStand dw_roleid: 8\n" + addBuff(8, poison) + end);
        EXPECT_FALSE(TeamMgr::getInstance().GetBuffData(7));
        EXPECT_FALSE(TeamMgr::getInstance().GetBuffData(8)) << "a placeholder";
        EXPECT_TRUE(TeamMgr::getInstance().GetBuffData(ownId));
    }
}

TEST_F(Forgetting, TheServersEffectOnTheRoleGoesOnAfterAChangeOfMaps) {
    enter();
    auto effects = [] { return shownBelow<QXAnimNode>(player().getNode()); };
    // Exactly one effect, and it moves. A second copy made by the change of maps would fail here
    // just like one that stands still.
    auto plays = [&] { return effects().size() == 1 && effects()[0]->getRunningActionsCount() > 0; };
    // The second round begins with the endless effect of the first still on the role. As no effect
    // may be left at its end, the order with 3 loops has to replace the endless one and not join
    // it.
    for (const auto& [loops, mapId] : {std::pair{0, secondMap}, {3, firstMap}}) {
        hear(addEffect(ownId, loops));
        ASSERT_TRUE(program.until(plays));
        sendMap(mapId);
        ASSERT_TRUE(program.until([] { return !ClientState::getInstance().m_bMapChanging; }));
        play(3);
        EXPECT_EQ(plays(), loops == 0);
        EXPECT_EQ(effects().empty(), loops != 0);
    }
}

TEST_F(Forgetting, TheTreasureIsIdleOnANewMap) {
    addRows("DisplayData", R"(<content Id="4001" AnimFile="28001" FamelAnimFile="28001"/>)");
    enter();
    hear("ID_COMMAND_Role_EquipChange dw_roleid: 500001 s_equipdata {dw_dataid: 4001 by_displaypos: 7}");
    const auto& nodes = MapManager::getInstance().getWorldLayer()->getChildren();
    auto found =
        std::ranges::find_if(nodes, [](engine::Node* node) { return dynamic_cast<RoleFabaoNode*>(node); });
    ASSERT_NE(found, nodes.end());
    // The reference keeps the treasure alive while the old map is cleared away, so that the same
    // node can be looked at afterwards.
    const engine::Ref<engine::Node> treasure = *found;
    auto shown = [&] { return shownBelow<QXAnimNode>(treasure).at(0)->strGetImageName(); };
    // The change is asked for again on each pass until the picture has really switched. The idle
    // picture is the table's 28001 with five zeros behind it; the other one begins with 28501.
    ASSERT_TRUE(program.until([&] {
        player().changeFabaoEffect(true);
        return shown() == "2850100000";
    }));
    sendMap(secondMap);
    settle();
    play(1);
    EXPECT_EQ(shown(), "2800100000");
}

TEST_F(Forgetting, AnNpcThatCameWithTheNewMapShowsItsEffects) {
    addRows("CreatureInfo", R"(<content AnimaterId="9001" AnimaterFileName="12001" EnterEffect="glow"
                                        imageFile="7302200000" imageIsAni="1"/>)");
    addRows("RoleEffect", R"(<content id="glow" key="1" name="7000100000" count="4" time="100"/>
                             <content id="glow" key="3" name="7000100000" count="4" time="100" bRepeat="1"/>)");
    enter();
    addNpc(800001, {1, 0}, 9001);
    auto picturePlays = [] {
        return shownBelow<QXAnimNode>(role(800001)->getNode()).at(0)->getRunningActionsCount() > 0;
    };
    // Shows that the picture plays on the old map, so a standstill later on can only come from the
    // change.
    ASSERT_TRUE(program.until(picturePlays));
    sendMap(secondMap);
    // The creature with the same id comes back while the map is still changing, before settle. Its
    // effects have to survive the end of that change.
    addNpc(800001, {1, 0}, 9001);
    settle();
    EXPECT_EQ(shownBelow<CEffectItem>(MapManager::getInstance().getWorldLayer()).size(), 1u);
    EXPECT_TRUE(picturePlays());
}

}  // namespace
