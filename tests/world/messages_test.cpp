// What the server's messages do to the creatures, the player and the interface.
#include "item/package_manager.h"
#include "map/map_manager.h"
#include "net/client_state.h"
#include "play/auto_action_mgr.h"
#include "proto/Game_Other.pb.h"
#include "proto/Game_word.pb.h"
#include "proto/game.pb.h"
#include "render/actor_role.h"
#include "role/monster.h"
#include "role/pick_pet.h"
#include "role/role_head_blood_ui.h"
#include "role/role_states.h"
#include "role/task_manager.h"
#include "skill/auto_game_set_mgr.h"
#include "skill/skill_manager.h"
#include "social/chat_mgr.h"
#include "social/team_mgr.h"
#include "support/in_world.h"
#include "widgets/notices/qx_vertical_msg_board_ui.h"
#include "widgets/texts/qx_label.h"
#include "world/world.h"

using testing::ElementsAre;
using testing::IsEmpty;

// Tests in this fixture start in an entered world with one monster three cells to the right of the
// player and one other player two cells up or down. They feed the client server messages written
// as text through hear(), then look at three things: the roles themselves, the script events
// collected by listen() and heard(), and the commands the client sent back.
class WorldMessages : public InWorld {
protected:
    // The own player is 500001 in the messages below. A pet made from an announcement or a record
    // is found under the negative id of its owner, so role(-other) is the pet of 500002.
    static constexpr int64_t monster = 900001, other = 500002;

    void SetUp() override {
        // The script takes the place of the window that asks how to go on after death. It stores
        // its argument in the global Heard, so a test can read with heard() which name the client
        // handed over.
        program.write("upd/Script/QXRelifeAsk.lua",
                      "QXRelifeAsk = {main = function(killer) Heard = 'killed by ' .. killer end}");
        enter();
        addMonster(monster, {3, 0});
        addPlayer(other, {0, 2});
        settle();
        // The result is dropped on purpose: taking the list empties it, so a test sees just the
        // commands that it causes itself.
        sentCommands();
    }
    // Gives a place as message text, counted in cells from the start cell. Tests can so name
    // places relative to the player without knowing where the start lies.
    static std::string cell(int x, int y) { return point(startCell + ZVMapPoint(x, y)); }
    // Compares for exact equality with the middle of the cell, so a role that is still on its way,
    // or stops a little beside it, doesn't count as arrived.
    bool reaches(int64_t id, int x, int y) {
        return program.until([&] { return role(id)->getPosition() == middle(startCell + ZVMapPoint(x, y)); },
                             10);
    }
    // Reading the lines doesn't take them away. A later call in the same test returns the earlier
    // lines too, so expectations on the whole list cover all that was said since the start.
    static std::vector<std::string> chatLines() {
        std::vector<std::string> texts;
        for (const s_receive_chat_info& line : ChatMgr::getInstance().getWaitingLines())
            texts.push_back(line.text);
        return texts;
    }

    World& world = World::getInstance();
    RoleManager& roles = RoleManager::getInstance();
};

TEST_F(WorldMessages, OthersWalkRunAndJump) {
    // Three steps arrive together. The speed of 100 becomes a moveSpeed of 117 for the other
    // player, while the absurd 10000 leaves the monster at 70. The third names the own player, who
    // must not be moved by it.
    hear("ID_COMMAND_WORD_SynchronizeWalk dw_roleid: 500002 f_fxzspeed: 100 f_srcpos: " + cell(0, 2) +
         " f_dstpos: " + cell(1, 2) +
         "\nID_COMMAND_WORD_SynchronizeWalk dw_roleid: 900001 f_fxzspeed: 10000 f_srcpos: " + cell(3, 0) +
         " f_dstpos: " + cell(3, 1) +
         "\nID_COMMAND_WORD_SynchronizeWalk dw_roleid: 500001 f_fxzspeed: 100 f_srcpos: " + cell(0, 0) +
         " f_dstpos: " + cell(1, 0));
    EXPECT_EQ(role(other)->getAttribute(Attribute::moveSpeed), 117);
    EXPECT_EQ(role(monster)->getAttribute(Attribute::moveSpeed), 70);
    EXPECT_TRUE(reaches(other, 1, 2));
    EXPECT_TRUE(reaches(monster, 3, 1));
    EXPECT_EQ(player().getMapTitlePoint(), startCell) << "the own steps are only echoed";

    // A run at 100 gives the monster the same 117 as a walk does. The teleport carries no source
    // and no speed, just the place to end at.
    hear("ID_COMMAND_WORD_SynchronizeRun dw_roleid: 900001 f_fxzspeed: 100 f_srcpos: " + cell(3, 1) +
         " f_dstpos: " + cell(5, 1) + "\nID_COMMAND_WORD_SynchronizeTeleport dw_roleid: 500002 f_dstpos: " +
         cell(-4, 0) + "\nID_COMMAND_WORD_changeface dw_roleid: 900001 f_faceto: [0, 0, 1]");
    EXPECT_EQ(role(monster)->getAttribute(Attribute::moveSpeed), 117);
    EXPECT_TRUE(reaches(other, -4, 0));
    // Waits instead of checking at once, because the order to turn arrives together with the order
    // to run. In f_faceto a positive z means up.
    EXPECT_TRUE(program.until([] { return role(monster)->getRoleDir() == DIR_UP; }, 10));
}

TEST_F(WorldMessages, APlaceholderStandsForWhoMovesUnannounced) {
    // Neither 7 nor 8 has been announced, so the client knows a way but not whether a player or a
    // monster goes it. The walk of 8 starts and ends at the same point, the edge case of a way
    // without length.
    hear(
        "ID_COMMAND_WORD_SynchronizeRun dw_roleid: 7 f_fxzspeed: 100 f_curtime: 0.25 f_srcpos: [900, 0, 400] "
        "f_dstpos: [996, 0, 400]\n"
        "ID_COMMAND_WORD_SynchronizeWalk dw_roleid: 8 f_fxzspeed: 100 f_curtime: 1 f_srcpos: [900, 0, 400] "
        "f_dstpos: [900, 0, 400]");
    ASSERT_TRUE(roles.findProxy(7) && roles.findProxy(8));
    // Role 7 stands at the end of its run, 996, and not at 900 where it started. For role 8 both
    // ends are 900, and the missing direction must not spoil its place.
    EXPECT_EQ(role(7)->getPosition(), engine::Vec2(996, 400));
    EXPECT_EQ(role(8)->getPosition(), engine::Vec2(900, 400));
    // The full records come later and settle what the two are. Each must replace the placeholder
    // under the same id, so that findProxy() no longer finds one while role() returns the real
    // creature.
    addPlayer(7, {1, 1});
    addMonster(8, {2, 2});
    EXPECT_FALSE(roles.findProxy(7) || roles.findProxy(8));
    EXPECT_TRUE(role(7)->IsPlayer() && role(8)->IsMonster());
}

TEST_F(WorldMessages, TheServerCorrectsThePlayer) {
    hear("ID_COMMAND_WORD_movefailed f_curpos: " + cell(1, 1));
    EXPECT_EQ(player().getMapTitlePoint(), startCell + ZVMapPoint(1, 1));
    // With this switch off the same message has no effect: the player stays at (1, 1), where the
    // first correction put him, and doesn't go to (2, 2).
    MapManager::getInstance().setTestBlock(false);
    hear("ID_COMMAND_WORD_movefailed f_curpos: " + cell(2, 2));
    EXPECT_EQ(player().getMapTitlePoint(), startCell + ZVMapPoint(1, 1));

    // An order to turn the own player counts only with i_bechange set. The wait before the first
    // check matters: without it the test would also pass if the turn merely came a little later.
    hear("ID_COMMAND_WORD_changeface dw_roleid: 500001 f_faceto: [1, 0, 0]");
    play(0.3f);
    EXPECT_NE(player().getRoleDir(), DIR_LEFT);
    hear("ID_COMMAND_WORD_changeface dw_roleid: 500001 f_faceto: [1, 0, 0] i_bechange: 1");
    play(0.3f);
    // The x of f_faceto runs against that of the map: 1 means left here, while a cast towards a
    // cell with a larger x, in a later test, turns the caster to the right.
    EXPECT_EQ(player().getRoleDir(), DIR_LEFT);

    // The walking speed arrives as a fraction and is rounded, not cut off: 119.9995 becomes 120,
    // where cutting would give 119.
    hear(
        "ID_COMMAND_WORD_S_updateMoveFalePos role_1_id: 900001 pos_1_x: 700 pos_1_z: 300 dir_1_x: 1\n"
        "ID_COMMAND_WORD_MoveSpeedChange m_walkspeed: 119.9995");
    EXPECT_EQ(role(monster)->getPosition(), engine::Vec2(700, 300));
    EXPECT_EQ(player().getAttribute(Attribute::walkSpeed), 120);
}

TEST_F(WorldMessages, PlacesInWholeNumbersAreMeasuredLikeTheOthers) {
    // The third case moves the pet of the other player, so that pet has to exist first.
    hear("ID_COMMAND_WORD_S_PickPetCreate owner_id: 500002 pettype: 5001 speed: 120");
    // Each message carries one coordinate far outside the map, up to the limits of 32 bits and, in
    // the last case, beyond them. The whole place then becomes (0, 0): in the first case even the
    // harmless x of 9 is given up, not just the z of -2147483648.
    const std::pair<int64_t, const char*> cases[] = {
        {ownId, "ID_COMMAND_WORD_S_updateMoveFalePos role_1_id: 500001 pos_1_x: 9 pos_1_z: -2147483648"},
        {monster, "ID_COMMAND_WORD_S_updateMoveFalePos role_2_id: 900001 pos_2_x: 1000000000 pos_2_z: 9"},
        {-other, "ID_COMMAND_WORD_CS_PickPetMove owner_id: 500002 pettype: 5001 iFast: 1 pos_z: 2147483647"},
        {other, "ID_COMMAND_WORD_SingleRemoteAttChange dw_roleid: 500002 e_type: 10002 n_value: -9000000000"},
    };
    for (const auto& [id, message] : cases) {
        hear(message);
        EXPECT_EQ(role(id)->getPosition(), engine::Vec2()) << message;
    }
}

TEST_F(WorldMessages, RecordsMakeRenewAndRemoveCreatures) {
    // One record fills many values at once. The state 0x1000400 holds two flags, and each
    // attribute keeps its own bit in place: 0x400 for stall and 0x1000000 for coPractice, not 1.
    // The pet type in the record also creates the pet, which is found as -42.
    addPlayer(
        42, {1, 1},
        R"(n64_rolestate: 0x1000400 dw_teamid: 6 n_viplevel: 2 u_curacttitleid: 65536 dw_pick_pet_type_id: 5001
                             s_avatarequip {s_avatarequip {dw_dataid: 3001 by_displaypos: 11}})");
    // The reference is kept over the next message to show that the same object is changed and not
    // replaced. After RemoveRemote it must not be used any more, which is why the test then asks
    // role(42) again.
    auto& newcomer = static_cast<Player&>(*role(42));
    EXPECT_EQ(newcomer.getAttribute(Attribute::stall), 0x400);
    EXPECT_EQ(newcomer.getAttribute(Attribute::coPractice), 0x1000000);
    EXPECT_EQ(newcomer.getAttribute(Attribute::moveSpeed), 100);
    EXPECT_EQ(newcomer.m_nTeamID, 6u);
    EXPECT_EQ(newcomer.getVIPLevel(), 2);
    ASSERT_TRUE(role(-42));

    // For a player who is already there this message only marks him as an offline robot. The level
    // of 50 that it brings isn't taken; he keeps his 3.
    hear("ID_COMMAND_WORD_RemoteRoleStateOutLine s_roledata {dw_id: 42 n_level: 50}");
    EXPECT_TRUE(newcomer.isOfflineRobot());
    EXPECT_EQ(newcomer.getLevel(), 3);
    // The list also names 43, who doesn't exist; that must not stop the removal of 42. His pet
    // leaves with him without being named.
    hear("ID_COMMAND_WORD_RemoveRemote dw_roleid: [42, 43]");
    EXPECT_FALSE(role(42) || role(-42));

    addMonster(monster, {5, 5}, 3001, "n_level: 4 dw_rstate: 1");
    EXPECT_EQ(role(monster)->getLevel(), 1) << "the dead aren't announced";
    // A record for a living monster renews its values but not its place: the level becomes 4, yet
    // it stays at (3, 0) although the record says (5, 5).
    addMonster(monster, {5, 5}, 3001, "n_level: 4");
    EXPECT_EQ(role(monster)->getLevel(), 4);
    EXPECT_EQ(role(monster)->getMapTitlePoint(), startCell + ZVMapPoint(3, 0));

    // Death takes a while to show, hence the wait. For a dead monster a new record means a new
    // life, and this time its place is taken as well, so it stands at (5, 5).
    hear("ID_COMMAND_WORD_RoleDead dw_roleid: 900001");
    ASSERT_TRUE(program.until([] { return role(monster)->isDead(); }));
    addMonster(monster, {5, 5});
    EXPECT_FALSE(role(monster)->isDead());
    EXPECT_EQ(role(monster)->getMapTitlePoint(), startCell + ZVMapPoint(5, 5));
}

TEST_F(WorldMessages, ARobotShowsOnlyItsEndlessBuffs) {
    // The robot comes into being through this message alone. Of its two buffs the one with 30 as
    // its longest time is dropped, and the one with -2 is kept.
    hear(
        R"(ID_COMMAND_WORD_RemoteRoleStateOutLine s_roledata {dw_id: 42 e_classtype: 1 f_pos: [900, 0, 400] f_faceTo: [1, 0, 0]
            s_buff {dw_bufftypeid: 7001 n_maxpersisttime: 30} s_buff {dw_bufftypeid: 7101 n_maxpersisttime: -2}})");
    EXPECT_THAT(role(42)->getBuffersId(), ElementsAre(7101));
}

TEST_F(WorldMessages, WhoArrivesHasOnlyTheBuffsThatHeBrings) {
    // Nobody with the id 42 is in sight, but the buff is remembered under that id. When his record
    // arrives without buffs it replaces what was remembered, so an old buff can't cling to him.
    hear(
        "ID_COMMAND_Role_AddBuffer dw_roleid: 42 s_buff {dw_bufftypeid: 1 n_persisttimeleft: 9 "
        "n_maxpersisttime: 9}");
    EXPECT_TRUE(TeamMgr::getInstance().IsHadBuff(42, 1, false)) << "of a teammate out of sight";
    addPlayer(42, {2, 0});
    EXPECT_FALSE(TeamMgr::getInstance().IsHadBuff(42, 1, false));
}

TEST_F(WorldMessages, WhatNoServerShouldSendChangesNothing) {
    // A monster with the id of the own player must not take his place; the checks of life,
    // position and the number of roles below would notice it.
    addMonster(ownId, {4, 4});
    hear(R"(ID_COMMAND_WORD_GetRemoteCreatureState s_creaturedata {dw_id: 5 e_cretype: 9}
            ID_COMMAND_BROADCAST_MESSAGE message_ {pos_: 2 content_: "a" times_: 2000000000}
            ID_COMMAND_WORD_CreatureCallResult dw_creatureid: 500002 dw_targetid: 1
            ID_COMMAND_VIP_INFO role_id: 900001 vip_level: 3
            ID_COMMAND_WORD_RoleDayClear by_dayclear: [1, 1]
            ID_COMMAND_WORD_CS_TickCount tick_count: 5
            ID_COMMAND_AllRoleInfo
            ID_COMMAND_SelectRoleResult sz_ip: "127.0.0.1" dw_port: 9)");
    // Every message of the world once more, without any field.
    for (int command = 1001; command <= 1076; ++command) {
        // Messages of these two kinds name no role, so an empty one would still be an order to the
        // own player. They are left out because they may rightly change him.
        const bool isOwn =
            command == ID_COMMAND_WORD_movefailed || command == ID_COMMAND_WORD_MoveSpeedChange;
        if (!isOwn) server.sendBytes(sandbox::GameServer::frame(command, ""));
    }
    // Sends nothing new, but lets the client take in the raw frames before anything is checked.
    hear("");
    // The broadcast above asks for two billion repetitions. Not one may reach the chat.
    EXPECT_THAT(chatLines(), testing::Not(testing::Contains("a")));
    play(0.5f);
    EXPECT_EQ(player().getRoleHP(), 200);
    EXPECT_EQ(player().getMapTitlePoint(), startCell);
    // The two are the monster and the other player: getRoles() doesn't count the own one. Creature
    // 5 with its unknown kind and the empty records have added nobody.
    EXPECT_EQ(roles.getRoles().size(), 2u);
    // The tick of 5 came without a question from the client, so it isn't taken as the server's
    // time.
    EXPECT_EQ(world.GetServetTick(), 0);
    EXPECT_EQ(ClientState::getInstance().getLinkState(), LinkState::mapServer);
}

TEST_F(WorldMessages, RefusedCastsAreExplainedOnce) {
    // The id of a skill is that of its type with two more digits: 1010201 belongs to the type
    // 10102. Refusals are told for the type that is set here as the one cast by hand.
    SkillManager::getInstance().addSkill(1010201, true);
    SkillManager::getInstance().SetJoyStickSkillTypeID(10102);
    const std::string name = SkillManager::getInstance().getSkillDataByType(10102)->skillName + " ";
    listen("UPDATE_IEC_MSG");
    // The text depends on the code. Code 7 leaves out the skill's name, 13 adds the MP that the
    // skill needs, and 6 and 63 give the name alone, with the blank that follows it.
    const std::pair<int, std::string> cases[] = {
        {7, "技能使用失败"},
        {11, name + "技能施放距离不符"},
        {13, name + "当前MP不足" + std::to_string(SkillManager::getInstance().GetSkillTypeData(1010201)->MP)},
        {4, name + "技能正在冷却"},
        {6, name},
        {63, name}};
    for (const auto& [code, text] : cases) {
        hear(
            "ID_COMMAND_WORD_skill dw_srcroleid: 500001 dw_tarroleid: 900001 dw_skillid: 1010201 "
            "dw_errorcode: " +
            std::to_string(code));
        EXPECT_EQ(heard(), "UPDATE_IEC_MSG(SkillError," + text + ",0)");
    }
    // Code 7 was explained in the loop, so the silence here comes from the skill: 1010101 has the
    // type 10101.
    hear("ID_COMMAND_WORD_skill dw_srcroleid: 500001 dw_skillid: 1010101 dw_errorcode: 7");
    EXPECT_EQ(heard(), "") << "not the skill that the player casts by hand";
}

TEST_F(WorldMessages, OthersCastsAndBlowsAreShown) {
    const std::string cast =
        "ID_COMMAND_WORD_skill dw_srcroleid: 500002 dw_tarroleid: 900001 dw_skillid: 1010101 v_srcpos: " +
        cell(0, 2);
    // The target lies far outside the map. The cast is ignored as a whole, so the caster keeps
    // standing; the next one differs only in its target and does start an action.
    hear(cast + " v_dstpos: [-20000, 0, -20000]");
    play(0.1f);
    EXPECT_TRUE(role(other)->isStandStatus());
    hear(cast + " v_dstpos: " + cell(1, 2));
    play(0.1f);
    EXPECT_FALSE(role(other)->isStandStatus());
    EXPECT_EQ(role(other)->getRoleDir(), DIR_RIGHT);

    listen("UPDATE_FaceAct");
    // Neither healing oneself nor hitting a monster changes the face in the interface. Only the
    // third message does, where the player loses life through another.
    hear(
        "ID_COMMAND_WORD_RoleHpChange dw_roleid: 500001 dw_srcroleid: 500001 n_hpchange: 5\n"
        "ID_COMMAND_WORD_RoleHpChange dw_roleid: 900001 dw_srcroleid: 500001 n_hpchange: -5");
    EXPECT_EQ(heard(), "");
    hear("ID_COMMAND_WORD_RoleHpChange dw_roleid: 500001 dw_srcroleid: 900001 n_hpchange: -5");
    EXPECT_EQ(heard(), "UPDATE_FaceAct(FaceActChace,7,0)");
    EXPECT_EQ(player().getRoleHP(), 200) << "only attributes change life";

    RoleHeadBloodUi& head = *role(monster)->getHeadUi();
    head.SetShowHideValue(false, false, false, true);
    // Life goes to 46 and then to 45, so the second value is a change whatever the monster had
    // before. The number over its head must be hidden again after it.
    for (const std::string life : {"46", "45"})
        hear("ID_COMMAND_WORD_SingleRemoteAttChange dw_roleid: 900001 e_type: 9 n_value: " + life);
    EXPECT_FALSE(head.getNumber()->isVisible());
    for (const std::string harmless : {"b_miss: true", "n_hpchange: 5"}) {
        hear("ID_COMMAND_WORD_RoleHpChange dw_roleid: 900001 dw_srcroleid: 500001 " + harmless);
        EXPECT_FALSE(head.getNumber()->isVisible()) << harmless << ": no change of life might hide it again";
    }

    // This is a move that the own player obeys too, unlike the walk in the first test, which is
    // merely an echo of his own steps.
    hear("ID_COMMAND_WORD_SpecialMoveSkill dw_roleid: 900001 e_type: 0 v_destpos: " + cell(5, 0) +
         "\nID_COMMAND_WORD_SpecialMoveSkill dw_roleid: 500001 e_type: 2 v_destpos: " + cell(-2, 0));
    EXPECT_TRUE(reaches(monster, 5, 0));
    EXPECT_TRUE(reaches(ownId, -2, 0));
}

TEST_F(WorldMessages, DeathAsksHowToGoOnAndRevivalEndsIt) {
    // The killer's name comes from different places: a monster's from the role in the world, a
    // player's from w_name. Id 0 gives no name, and neither does id 6, who isn't in the world,
    // though his message carries one.
    const std::pair<std::string, std::string> killers[] = {
        {"dw_srcroleid: 0", ""},
        {"dw_srcroleid: 900001", role(monster)->getNameUtf8()},
        {"dw_srcroleid: 500002 w_name: \"霜\"", "霜"},
        {"dw_srcroleid: 6 w_name: \"霜\"", ""}};
    for (const auto& [fields, name] : killers) {
        hear("ID_COMMAND_WORD_RoleDead dw_roleid: 500001 " + fields);
        EXPECT_EQ(heard(), "killed by " + name);
        EXPECT_TRUE(player().isDead());
        // While the player is dead, the others are shown in a view of their own. It ends shortly
        // after the revival and not in the same moment, hence the play() before the last check.
        EXPECT_TRUE(role(other)->IsPlayerDeadView());
        // Two messages that must not end the death: the removal of bodies, which would take away
        // the own figure, and a revival with an error, after which the player still has to choose.
        hear(
            "ID_COMMAND_WORD_CreatureDeathBobyDisappear dw_id: 500001\nID_COMMAND_WORD_RoleRevive dw_roleid: "
            "500001 dw_error: 56");
        EXPECT_TRUE(world.GetChildLayer("QXRelifeAsk") && player().getNode()->getParent());
        // Without an error the revival closes the window and brings the player back. Each round so
        // begins with a living player, which the next killer needs.
        hear("ID_COMMAND_WORD_RoleRevive dw_roleid: 500001");
        EXPECT_FALSE(player().isDead() || world.GetChildLayer("QXRelifeAsk"));
        play(0.3f);
        EXPECT_FALSE(role(other)->IsPlayerDeadView());
    }

    // The bodies are treated differently: the message removes a dead player at once, while the
    // dead monster is still there after it.
    hear("ID_COMMAND_WORD_RoleDead dw_roleid: 500002\nID_COMMAND_WORD_RoleDead dw_roleid: 900001");
    ASSERT_TRUE(program.until([] { return role(other)->isDead() && role(monster)->isDead(); }));
    hear(
        "ID_COMMAND_WORD_CreatureDeathBobyDisappear dw_id: "
        "500002\nID_COMMAND_WORD_CreatureDeathBobyDisappear dw_id: 900001");
    EXPECT_FALSE(role(other));
    EXPECT_TRUE(role(monster));
}

TEST_F(WorldMessages, AttributesReachTheScriptsWhenTheyChange) {
    // Events of all four names end up in one text, in the order in which they were raised. The
    // table below can therefore check their order and that none is raised twice.
    for (const char* event :
         {"UPDATE_ROLE_ATTRI", "UPDATE_MYHead_HP", "UPDATE_AnyRoleHead_HP", "UPDATE_IEC_MSG"})
        listen(event);
    const std::string one = "ID_COMMAND_WORD_SingleRoleAttChange ",
                      batch = "ID_COMMAND_WORD_MutipleRoleAttChange ";
    // The rows build on each other and can't be reordered. The first sets attribute 40 to 6 and
    // raises an event; the second repeats the value and raises none. Life drops from 200 to 150,
    // and its event carries the difference of -50, not the new value.
    const struct {
        std::string message, events;
        int attribute;
        int64_t value;
    } cases[] = {
        {one + "e_type: 40 n_value: 6", "UPDATE_ROLE_ATTRI(40,6)", 40, 6},
        {one + "e_type: 40 n_value: 6", "", 40, 6},
        {one + "e_type: 7 n_value: 6", "", 7, 6},
        {one + "e_type: 125 n_value: 6", "", 125, 0},
        {one + "e_type: 9 n_value: 150",
         "UPDATE_ROLE_ATTRI(9,-50) UPDATE_AnyRoleHead_HP(500001) UPDATE_MYHead_HP()", 9, 150},
        {one + "e_type: 11 n_value: 60", "UPDATE_AnyRoleHead_HP(500001)", 11, 60},
        {one + "e_type: 32 n_value: 50", "", Attribute::rideWalkSpeed, 3},
        {batch + "s_attvalue {e_type: 32 n_value: 50}", "", Attribute::rideWalkSpeed, 0},
        {one + "e_type: 29 n_value: 800", "", 29, 16667},
        {batch + "s_attvalue {e_type: 29 n_value: 800} s_attvalue {e_type: 73 n_value: 10}",
         "UPDATE_ROLE_ATTRI(73,10)", 29, 800},
        {"ID_COMMAND_WORD_MutipleRemoteAttChange dw_roleid: 500001 s_value {e_type: 9 n_value: 1}", "", 9,
         150},
        {"ID_COMMAND_WORD_MutipleRemoteAttChange dw_roleid: 900001 s_value {e_type: 9 n_value: 1}",
         "UPDATE_AnyRoleHead_HP(900001)", 9, 150},
        {"ID_COMMAND_WORD_ChangeRoleExp n_exp: 45 n_change: 15", "UPDATE_IEC_MSG(EXP,15,0)", 9, 150},
    };
    // Type 29 shows how the two messages differ: a single change converts 800 to 16667, a batch
    // stores 800 as it is. Type 32 with 50 likewise gives a rideWalkSpeed of 3 or 0. The rows
    // about others and about experience check that the player's life stays at 150.
    for (const auto& expected : cases) {
        hear(expected.message);
        EXPECT_EQ(heard(), expected.events) << expected.message;
        EXPECT_EQ(player().getAttribute(expected.attribute), expected.value) << expected.message;
    }
    EXPECT_EQ(role(monster)->getRoleHP(), 1);
    EXPECT_EQ(player().getCurLevelExp(), 45);

    // Going from 10 to 12 is told in the chat as a gain of 2. The way back to 10 is silent, and so
    // was the batch in the table that first brought the 10.
    hear(one + "e_type: 73 n_value: 12\n" + one + "e_type: 73 n_value: 10");
    EXPECT_THAT(chatLines(), ElementsAre("声望增加了2点"));
}

TEST_F(WorldMessages, LevelsComeOneByOneOrAtOnce) {
    listen("UPDATE_ROLE_LEVEl");
    hear("ID_COMMAND_WORD_ChangeRoleLevel dw_roleid: 500001 n_level: 3");
    // The level must not jump: right after the message it is still 1, and it reaches 3 while time
    // passes.
    EXPECT_EQ(player().getLevel(), 1);
    EXPECT_TRUE(program.until([] { return player().getLevel() == 3; }));
    heard();
    // With the staged rise switched off the level is 5 at once, with a single event. The heard()
    // before it drops the events of the first rise.
    world.SetCyclePlayLevelUp(false);
    hear(
        "ID_COMMAND_WORD_ChangeRoleLevel dw_roleid: 500001 n_level: 5\nID_COMMAND_WORD_ChangeRoleLevel "
        "dw_roleid: 900001 n_level: 5");
    EXPECT_EQ(heard(), "UPDATE_ROLE_LEVEl(5)");
    EXPECT_EQ(role(monster)->getLevel(), 1);
}

TEST_F(WorldMessages, SmallMessagesKeepTheRolesValues) {
    // Each message holds one thing to keep and most hold a trap: a variable of another role, one
    // of the kind that is cleared right after, and an activity named twice, where the later count
    // of 5 wins.
    hear(
        R"(ID_COMMAND_ROLE_CUSTOM_VAR_LOAD role_id: 500001 var_list_ {sz_key: "day" dw_value: 3 clear_type: 1} var_list_ {sz_key: "small_head_id" sz_value: "4#5" clear_type: 2}
            ID_COMMAND_ROLE_CUSTOM_VAR_LOAD role_id: 500002 var_list_ {sz_key: "foreign"}
            ID_COMMAND_CLEAR_CUSTOMVAR clear_type: 2
            ID_COMMAND_UPDATE_ACTIVITY_COUNT list_ {activity_id: 1 activity_count: 2} list_ {activity_id: 1 activity_count: 5}
            ID_COMMAND_MODIFY_ROLE_NAME role_id: 500002 new_name: "霜降"
            ID_COMMAND_CALL_NAME role_id: 500001 call_name: "侠"
            ID_COMMAND_Role_GlobalVariable dw_attack_time: 500)");
    EXPECT_THAT(*world.GetRoleCustomVar(), ElementsAre(testing::Key("day")));
    // The head comes from the first number of "4#5". It outlives the clearing of the variable that
    // brought it.
    EXPECT_EQ(player().GetPlayerHeadID(), 4);
    EXPECT_THAT(*world.GetActivityData(), ElementsAre(testing::Pair(1, 5)));
    EXPECT_EQ(role(other)->getName(), "霜降");
    EXPECT_EQ(player().GetCallName(), "侠");
    // The message counts in thousandths: 500 becomes 0.5 seconds.
    EXPECT_EQ(Role::gRoleAttackTime, 0.5f);

    const std::string flags = "ID_COMMAND_WORD_RoleDayClear by_dayclear: [0,0,0,0,0,0,0,0,0,0,0,0,258,1]\n";
    // Entry 13 starts at 0, so the first message changes it to 1. The second repeats it, and the
    // line in the chat must not appear again.
    player().setRoleDayClearInfo(13, 0);
    hear(flags + flags);
    EXPECT_THAT(chatLines(), ElementsAre("今日的奖励已经领取"));
    // Entry 12 arrives as 258, which doesn't fit a byte; its lowest eight bits are 2, since 258 =
    // 256 + 2.
    EXPECT_EQ(player().getRoleDayClearInfo(12), 2);
}

TEST_F(WorldMessages, ACallNameKeepsAllItsLines) {
    // In this raw string the two backslashes reach the message text, where they stand for one. The
    // field therefore holds a backslash and an n, and it is the client that has to turn them into
    // a line break.
    const std::string field =
        R"(call_name: "<天下第一刀客>\\n青石镇的守护者;\\n落叶林的征服者\\n林下石窟的主人")";
    hear("ID_COMMAND_CALL_NAME role_id: 500001 " + field);
    // The same name arrives by both ways, in a message of its own and in a player's record, and
    // has to look the same over both heads.
    addPlayer(42, {1, 1}, field);
    for (int64_t id : {ownId, int64_t{42}}) {
        EXPECT_EQ(role(id)->getHeadUi()->getRow(RoleHeadBloodUi::callNameRow)->getString(),
                  "<天下第一刀客>\n青石镇的守护者;\n落叶林的征服者\n林下石窟的主人");
    }
    // An endless name is cut, so that neither the interface nor the memory has to carry 9000
    // letters.
    hear("ID_COMMAND_CALL_NAME role_id: 500001 call_name: '" + std::string(9000, 'x') + "'");
    EXPECT_LT(player().GetCallName().size(), 2000u);
}

TEST_F(WorldMessages, TheServerStartsAndStopsAutomaticFighting) {
    AutoActionMgr& autoFight = AutoActionMgr::getInstance();
    const std::string start = "ID_COMMAND_START_AUTO_RUN start_: 1\n",
                      stop = "ID_COMMAND_START_AUTO_RUN start_: 0\n";
    hear(start);
    play(0.1f);
    EXPECT_TRUE(autoFight.isRuning() && player().HadAutoFightPower());
    // Three orders within one delivery: the last one holds, and the start between them must not
    // come through later. Stopping also takes back the setting for automatic fighting.
    hear(stop + start + stop);
    play(0.1f);
    EXPECT_FALSE(autoFight.isRuning() || player().HadAutoFightPower() ||
                 AutoGameSetMgr::getInstance().GetAutoFight());
}

TEST_F(WorldMessages, PickPetsFollowTheirOwners) {
    const std::string create =
        "ID_COMMAND_WORD_S_PickPetCreate pettype: 5001 speed: 120 pet_name: \"豆\" owner_id: ";
    // The own pet is an object apart, while that of another is a role. Announcing the latter twice
    // still gives one, so the count of 3 is the monster, the other player and his pet.
    hear(create + "500001\n" + create + "500002\n" + create + "500002");
    LocalPickPet& own = *roles.getLocalPickPet();
    EXPECT_TRUE(own.IsWork() && own.getMapTitlePoint().isNear(startCell));
    EXPECT_THAT(own.getName(), testing::EndsWith("(豆)"));
    EXPECT_EQ(roles.getRoles().size(), 3u);

    // Removing the own pet puts it out of work and hides it but doesn't destroy it; that is why
    // the reference taken above can still be asked afterwards.
    hear(
        "ID_COMMAND_WORD_CS_PickPetMove owner_id: 500002 pettype: 5001 iFast: 1 pos_x: 900 pos_z: 500\n"
        "ID_COMMAND_WORD_S_PickPetDel owner_id: 500001");
    EXPECT_EQ(role(-other)->getPosition(), engine::Vec2(900, 500));
    EXPECT_FALSE(own.IsWork() || own.isVisible());

    hear(create + "77\nID_COMMAND_WORD_CS_PickPetMove owner_id: 77 pettype: 5001");
    EXPECT_FALSE(role(-77)) << "its owner isn't there";
}

TEST_F(WorldMessages, TheOwnPetShowsWhereOthersAreHidden) {
    const std::string create = "ID_COMMAND_WORD_S_PickPetCreate pettype: 5001 speed: 120 owner_id: ",
                      ownRecord =
                          "ID_COMMAND_WORD_RemoteRoleState s_roledata {dw_id: 500001 dw_pick_pet_type_id: "
                          "5001}\n";
    AutoGameSetMgr::getInstance().SetAutoGameFunEvent(GameSwitch::hidePickPets, 1);
    // Looks at the role and at the picture of its body, because hiding either of them would make
    // the pet invisible.
    auto isShown = [](Role* pet) { return pet->isVisible() && pet->getActor(ActorPart::body)->isShown(); };
    // The player's own record creates a pet too, under -ownId. The setting hides that of the other
    // player but must spare this one.
    hear(ownRecord + create + "500002");
    settle();
    play(0.5f);
    EXPECT_TRUE(isShown(role(-ownId)));
    EXPECT_FALSE(isShown(role(-other)));
    hear(create + "500001");
    settle();
    play(0.5f);
    EXPECT_TRUE(isShown(roles.getLocalPickPet()));
}

TEST_F(WorldMessages, ThePlayerHasOnePetAtMostWhateverAnnouncesIt) {
    const std::string
        create = "ID_COMMAND_WORD_S_PickPetCreate owner_id: 500001 pettype: 5001 speed: 120\n",
        remove = "ID_COMMAND_WORD_S_PickPetDel owner_id: 500001\n",
        record = "ID_COMMAND_WORD_RemoteRoleState s_roledata {dw_id: 500001 dw_pick_pet_type_id: 5001}\n";
    // The two announcements, in either order, must leave a single pet. The last case makes one
    // from the record alone and removes it with the message meant for the other kind.
    const std::pair<std::string, int> cases[] = {
        {create + record, 1}, {record + create, 1}, {record, 1}, {record + remove, 0}};
    for (const auto& [messages, pets] : cases) {
        hear(remove + messages);
        // Adds two truths as numbers: the separate own pet at work, and the pet made from the
        // record. A sum of 2 would mean that both walk beside the player.
        EXPECT_EQ(roles.getLocalPickPet()->IsWork() + (role(-ownId) != nullptr), pets) << messages;
    }
}

TEST_F(WorldMessages, APetsNameIsCutLikeItsOwners) {
    const std::string name(300, 'x');
    // The first pet gets the long name directly. The second has none of its own in the record, so
    // its owner's name is used. Both must come out equally short, or the same name would look
    // different on the two.
    hear("ID_COMMAND_WORD_S_PickPetCreate owner_id: 500001 pettype: 5001 pet_name: '" + name +
         "'\nID_COMMAND_WORD_RemoteRoleState s_roledata {dw_id: 42 dw_pick_pet_type_id: 5001 w_name: '" +
         name + "'}");
    const std::string shown = "小狐(" + role(42)->getName() + ")";
    EXPECT_EQ(roles.getLocalPickPet()->getName(), shown);
    EXPECT_EQ(role(-42)->getName(), shown);
}

TEST_F(WorldMessages, ClocksAreComparedAndAFreezeEndsByTheServers) {
    MapManager& map = MapManager::getInstance();
    // Lets the world run in steps of one second and counts how often the client sent its clock
    // meanwhile. Taking the list empties it, so each call counts its own span alone.
    auto pass = [&](int seconds) {
        while (seconds-- > 0) world.update(1);
        const std::vector<int> sent = sentCommands();
        return std::ranges::count(sent, int{ID_COMMAND_WORD_CS_TickCount});
    };
    auto reply = [&](int tick) { hear("ID_COMMAND_WORD_CS_TickCount tick_count: " + std::to_string(tick)); };
    EXPECT_EQ(pass(10), 0);
    world.SetServerCheck(true);
    // The first clock goes out in the first second after the check is switched on. The next six
    // seconds bring two more, that is one every three seconds.
    EXPECT_EQ(pass(1), 1);
    EXPECT_EQ(pass(6), 2);

    hear("ID_COMMAND_WORD_S_Cheat role_id: 500002 cheat_type: 1");
    EXPECT_FALSE(map.GetJoyCheatSleep());
    hear(
        "ID_COMMAND_WORD_S_Cheat role_id: 500001 cheat_type: 1\nID_COMMAND_WORD_S_Prison role_id: 500001 "
        "cheat_type: 1 _time: 20");
    EXPECT_EQ(server.receive(ID_COMMAND_WORD_CS_TickCount).tick_count(), 0);
    // The first reply, 100000, marks the begin of the freeze of 20 seconds. At 115000 fifteen have
    // passed and it holds; at 125000 it is over, though the client itself has lived through just
    // three seconds.
    for (const auto& [tick, frozen] : {std::pair{100000, true}, {115000, true}, {125000, false}}) {
        reply(tick);
        pass(1);
        EXPECT_EQ(map.GetJoyCheatSleep(), frozen) << tick;
    }

    // The 7 sets how long the client waits before it sends its clock again: six seconds pass
    // without one, and the three after them bring one.
    hear("ID_COMMAND_WORD_S_Prison role_id: 500001 cheat_type: 0 _time: 7");
    EXPECT_EQ(pass(6), 0);
    EXPECT_EQ(pass(3), 1);
}

TEST_F(WorldMessages, EstimatesGiveAHastyClientAway) {
    RateCheck check;
    check.send();
    const int64_t start = timeout_gettime() + 10;
    // The reply is taken ten seconds after the question. The estimate lies five seconds, half of
    // that way, below the tick in the reply: 495000 instead of 500000.
    check.takeReply(500000, start);  // slow, but the first
    const int64_t base = check.estimate(start);
    EXPECT_NEAR(base, 495000, 500);
    // The object remembers earlier questions, so the order of the rows matters: second 3 gives
    // 3000 at first, but 8000 once second 8 has been asked about.
    const std::pair<int, int> cases[] = {{3, 3000}, {4, 4000}, {5, 10000}, {8, 8000}, {3, 8000}, {1, 11000}};
    for (const auto& [second, ahead] : cases)
        EXPECT_EQ(check.estimate(start + second) - base, ahead) << second;
    check.takeReply(900000, start);
    EXPECT_EQ(check.estimate(start + 20) - base, 20000) << "one as slow doesn't count";
}

TEST(Notice, ItsTailSetsSpeedAndQueue) {
    // The tail starts at the last "||<", so in "a||<PS=1>b||<PL=0>" the earlier mark stays in the
    // text and its speed isn't read. A value that is empty or not closed leaves the default, while
    // one that is no number makes the speed 0. The tail is cut from the text in all these cases.
    const std::tuple<std::string, std::string, float, int> cases[] = {
        {"a", "a", 4, 2},       {"a||<PS=6.5><PL=1>", "a", 6.5, 1},
        {"a||<", "a", 4, 2},    {"a||<PS=1>b||<PL=0>", "a||<PS=1>b", 4, 0},
        {"||<PS=>", "", 4, 2},  {"a||<PS=x>", "a", 0, 2},
        {"a||<PS=9", "a", 4, 2}};
    for (const auto& [sent, text, speed, queue] : cases) {
        Notice notice{sent, 2, 4};
        notice.readTail();
        EXPECT_EQ(std::tie(notice.text, notice.speed, notice.queue), std::tie(text, speed, queue)) << sent;
    }
}

TEST_F(WorldMessages, NoticesReachTheirPlacesAsOftenAsTheyAsk) {
    listen("UPDATE_IEC_MSG");
    // The first notice is to be shown twice, so its text, with the colour before it and without
    // the tail, stands in the chat two times. The second gives no number of times and is never
    // shown.
    hear(R"(ID_COMMAND_BROADCAST_MESSAGE message_ {pos_: 2 colour_: "<c>" content_: "a||<PS=2>" times_: 2}
            ID_COMMAND_BROADCAST_MESSAGE message_ {pos_: 0 content_: "b"}
            ID_COMMAND_Other_error_string show_pos: 0 str_info: "c"
            ID_COMMAND_Other_error_string show_pos: 4 str_info: "d"
            ID_COMMAND_Other_error_string show_pos: 1 str_info: "for a board that isn't there")");
    EXPECT_THAT(chatLines(), ElementsAre("<c>a", "<c>a", "c"));
    EXPECT_EQ(heard(), "UPDATE_IEC_MSG(other,d,0)");

    auto* board = QXVerticalMsgBoardUI::create(400, 200, 0, 5, 20);
    world.getScene()->addChild(board);
    world.BindWaitVerticalBoardUI(board);
    hear(
        R"(ID_COMMAND_Other_ServerNotice notice {str_info: "维护" n_showpos: 1 n_turntimes: 1} notice {str_info: "从不" n_showpos: 1})");
    play(1.3f);
    EXPECT_TRUE(program.isShown("<WordColour=#FFFFFF>维护"));
    EXPECT_FALSE(program.isShown("从不"));
    // The board was bound to the world and is now gone. The message after it has to be dropped
    // quietly; reaching for the old board would crash here.
    board->removeFromParent();
    play(0.1f);
    world.PlayWaitVerticalMsg("for a board that is gone");

    NoticeQueue queue;
    // Two showings with an interval of 2: the first pass shows it, two passes are skipped and the
    // fourth shows it again. Since the chat keeps its lines, the counts add up and stay at 2.
    queue.add({.notice = {"again"}, .place = NoticePlace::chat, .remaining = 2, .interval = 2});
    std::vector<long> shown;
    for (int pass = 0; pass < 8; ++pass) {
        queue.pass();
        const std::vector<std::string> lines = chatLines();
        shown.push_back(std::ranges::count(lines, "again"));
    }
    EXPECT_THAT(shown, ElementsAre(1, 1, 1, 2, 2, 2, 2, 2));
}

TEST_F(WorldMessages, ScriptsChangeHowCreaturesLook) {
    auto notify = [&](const std::string& key, const std::string& parameters) {
        hear("ID_COMMAND_Other_C_LuaNotify key: \"" + key + "\" str_parameter: \"" + parameters + "\"");
    };
    roles.SetFootPrintData(2, 77);
    // The parameters are joined by "#", the role first. The second message writes its key in
    // capitals and asks for a level without data, so the level stays at 2.
    notify("change_footprint", "500002#2");
    notify("CHANGE_FOOTPRINT", "500002#3");
    EXPECT_EQ(role(other)->GetFootPrintLevel(), 2);

    notify("add_player_effect", "500002#77#1");
    EXPECT_FALSE(roles.GetRoleEffectData(other)) << "for that player's eyes alone";
    // Nobody with the id 42 is there, yet the effect is stored under that id with its offset of
    // (5, 6).
    notify("add_player_effect", "42#77#0#5#6#3");
    ASSERT_TRUE(roles.GetRoleEffectData(42));
    EXPECT_EQ(roles.GetRoleEffectData(42)->offset, engine::Vec2(5, 6));
    notify("del_player_effect", "42#77");
    EXPECT_FALSE(roles.GetRoleEffectData(42));

    // A reference, so the second message is seen through it as well. A scale of 0 counts as 1, the
    // 3 doesn't hide the body as the 1 does, and a missing delay becomes -1.
    const Monster::DeathEffect& death = static_cast<Monster*>(role(monster))->getOtherDeadInfo();
    notify("deathbody_explode", "900001#burst#10#20#0#3");
    EXPECT_EQ(std::tie(death.name, death.offset, death.scale, death.hidesBody, death.delay),
              std::tuple("burst", engine::Vec2(10, 20), 1.f, false, -1.f));
    notify("deathbody_explode", "900001#burst#0#0#2#1#0.5");
    EXPECT_EQ(std::tie(death.scale, death.hidesBody, death.delay), std::tuple(2.f, true, 0.5f));
}

TEST_F(WorldMessages, APhoneIsBoundOnceTheServerAgrees) {
    EXPECT_FALSE(world.SendBindPhone("", "1"));
    EXPECT_TRUE(world.SendBindPhone("138", "4711"));
    EXPECT_EQ(server.receive(ID_COMMAND_BIND_PHONE).ver_code(), "4711");
    // The refusal must not forget the number from the request: the later answer without an error
    // binds 138 although no new request was made.
    hear("ID_COMMAND_BIND_PHONE_RET error_: 2");
    EXPECT_TRUE(program.isShown("您输入的验证码错误"));
    EXPECT_EQ(world.GetBindPhone(), "");
    hear("ID_COMMAND_BIND_PHONE_RET error_: 0");
    EXPECT_EQ(world.GetBindPhone(), "138");
    EXPECT_FALSE(world.SendBindPhone("139", "1"));
}

TEST_F(WorldMessages, APersonIsReportedAtMostTwiceASecond) {
    TaskManager& tasks = TaskManager::GetInstance();
    // The steps of 500 and 501 pass the largest 32-bit value, which lies 100 away. The pause has
    // to come out right across that point: 500 is still too early, 501 is enough.
    base::setGameTime(UINT32_MAX - 100);  // the clock is about to wrap
    const int64_t start = base::gameTime();
    for (const auto& [later, taken] : {std::pair{0, true}, {500, false}, {501, true}}) {
        base::setGameTime(start + later);
        EXPECT_EQ(tasks.DoNPCScript(2001, 800001), taken) << later;
    }
    EXPECT_EQ(server.receive(ID_COMMAND_Other_C_LuaNPC).dw_npcid(), 800001u);
    EXPECT_THAT(sentCommands(), ElementsAre(int{ID_COMMAND_Other_C_LuaNPC}));

    // Two seconds later the pause can't be the reason for silence. The call still reports success
    // for the hidden monster, but nothing goes to the server.
    base::setGameTime(start + 2000);
    role(monster)->setVisiable(false);
    EXPECT_TRUE(tasks.DoNPCScript(3001, monster));
    EXPECT_THAT(sentCommands(), IsEmpty());
}
