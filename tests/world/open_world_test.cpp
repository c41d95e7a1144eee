// Opening, running and closing the world, and the ways to other maps and servers.
#include "base/settings.h"
#include "engine/renderer.h"
#include "item/ground_item_manager.h"
#include "item/package_manager.h"
#include "login/login.h"
#include "map/map_manager.h"
#include "net/client_state.h"
#include "net/tcp_client.h"
#include "proto/Game_word.pb.h"
#include "proto/game.pb.h"
#include "skill/skill_manager.h"
#include "support/in_world.h"
#include "widgets/cpp_lua.h"
#include "widgets/qx_layer.h"
#include "world/world.h"

using testing::Contains;
using testing::ElementsAre;
using testing::IsEmpty;
using testing::Not;

// These tests take the client through the whole life of a world: entry, changes of map and server,
// and closing. Many of them split the entry into connect(), sendMap() and sendState() so that
// something can happen in between. A change of map runs over several frames, and what arrives
// meanwhile belongs to the new place, which is what much of the checking is about.
class OpenWorld : public InWorld {
protected:
    // Waits for both conditions, the end of the change and the loaded map. A failed ASSERT_TRUE
    // leaves this helper alone; the test that called it goes on.
    void finishMapChange() {
        ASSERT_TRUE(program.until([&] { return !state.m_bMapChanging && maps.isMapLoaded(); }));
    }
    // The test server names its own port as that of the next one, so the client leaves it and
    // comes back to it. The login is only looked for and not taken, so a test can still receive
    // and examine it.
    void changeServer() {
        server.say("ID_W2M_CHANGE_MAP_RET role_id: 500001 svr_ip: \"127.0.0.1\" svr_port: " +
                   std::to_string(server.port()));
        ASSERT_TRUE(program.until([&] { return server.has(ID_COMMAND_LoginMapServer); }));
    }
    // Takes nine requests, as many as the client sends on entering, and keeps their order. With
    // fewer of them waiting, a receive() would have nothing to return.
    std::vector<int> askedBlocks() {
        std::vector<int> blocks;
        for (int i = 0; i < 9; ++i)
            blocks.push_back(server.receive(ID_COMMAND_WORD_C_GetRoleInitStateAtti).e_type());
        return blocks;
    }
    // Ties the window to a person by id. 0 means that it belongs to nobody, like the bag, and must
    // not be closed when the player walks away.
    QXLayer* openWindow(const std::string& name, uint32_t npcId) {
        QXLayer* window = openScriptWindow(name);
        window->SetNPCID(npcId);
        return window;
    }

    World& world = World::getInstance();
    MapManager& maps = MapManager::getInstance();
    ClientState& state = ClientState::getInstance();
};

TEST_F(OpenWorld, EnteringAsksForEverythingOnceAndInOrder) {
    // The second round shows that leaving resets what was already asked: the client has to send
    // the whole list anew, neither less nor twice.
    for (int round = 0; round < 2; ++round) {
        connect();
        sendMap();
        server.take(ID_COMMAND_SEND_IP_MACHINEID);
        sendState();
        std::vector<int> expected{ID_COMMAND_REWARD_GET_REWARD};
        expected.insert(expected.end(), 9, ID_COMMAND_WORD_C_GetRoleInitStateAtti);
        expected.insert(expected.end(), {1470, 2413, 2010, 2904, 5235, 5236});
        EXPECT_EQ(sentCommands(), expected);

        // The requests were answered by nobody, but the entry is over. A further state of the role
        // must change nothing and must not set off the requests again.
        hear("ID_COMMAND_WORD_GetRoleInitStateAtti n_level: 9");
        EXPECT_EQ(player().getLevel(), 1) << "a state that nobody asked for";
        EXPECT_THAT(sentCommands(), IsEmpty());
        program.frame();
        leave();
    }
}

TEST_F(OpenWorld, TheRolesStateBecomesItsAttributes) {
    enter(
        "n64_rolestate: 2 e_pkstate: 3 n_meili: 17 i_pkvalue: 40 n_totalrecharge: 68 dw_guildid: 5 "
        "w_rolename: '<青岚>'");
    EXPECT_THAT(askedBlocks(), ElementsAre(2, 7, 1, 5, 6, 4, 13, 9, 16));
    using namespace Attribute;
    // The role's state of 2 shows up in inCombat as the bit itself, not as 1.
    const std::pair<int, int64_t> expected[] = {
        {hp, 200},   {profession, 1}, {sex, 1},  {inCombat, 2},        {battleMode, 3},
        {charm, 17}, {pkValue, 40},   {hair, 1}, {rideWalkSpeed, 150}, {walkSpeed, 100}};
    for (const auto& [id, value] : expected) EXPECT_EQ(player().getAttribute(id), value) << id;
    EXPECT_EQ(player().getName(), "‹青岚›") << "as in every list of players";
    EXPECT_EQ(player().getGuildID(), 5u);
    EXPECT_EQ(player().getCurLevelExp(), 30);
    EXPECT_EQ(PackageManager::getInstance().getTotalRecharge(), 68);
}

TEST_F(OpenWorld, WhoEntersDeadIsAskedHowToGoOn) {
    // The window is opened from a script, so a script of that name must exist; an empty main is
    // enough.
    program.write("upd/Script/QXRelifeAsk.lua", "QXRelifeAsk = {main = function() end}");
    enter("dw_state: 1");
    EXPECT_TRUE(world.GetChildLayer("QXRelifeAsk"));
    EXPECT_EQ(player().getRoleHP(), 0);
}

TEST_F(OpenWorld, TakesTheScriptsSettings) {
    // Values come as numbers or as text, and "90.7" is cut to 90. A name that the table lacks
    // raises an error instead of giving nil, so the reading has to get over it and still take the
    // settings that are there.
    program.write("upd/Script/GameLogic.lua", R"(
        GameLogic = {}
        function LoadGameLogicSetFun() end
        LuaGlobal = setmetatable({CyclePlayLevelUp = 0, BackgroundWaitTime = "90.7", AttactOptType = 1, SkillLimit = "10101,10203"},
                                 {__index = function(_, name) error("no " .. name) end}))");
    enter();
    EXPECT_FALSE(world.IsCyclePlayLevelUp());
    EXPECT_EQ(state.getEnterBackgroundWaitTime(), 90);
    EXPECT_EQ(player().getAttactOptType(), 1);
    // A list limits the skills that it names, not all of them; the two questions must be answered
    // differently.
    EXPECT_TRUE(SkillManager::getInstance().IsCheckSkillLimit());
    EXPECT_FALSE(SkillManager::getInstance().IsCheckAllSkillLimit());
    leave();
    // Leaving brings back the default, so the settings of one world don't reach into the next.
    EXPECT_TRUE(world.IsCyclePlayLevelUp());
}

TEST_F(OpenWorld, ClosingLeavesNothingBehind) {
    size_t fewestObjects[5] = {};  // in each ten rounds; pictures on their way make the count waver
    for (int round = 0; round < 50; ++round) {
        connect();
        sendMap();
        sendState();
        addMonster(900001, {2, 0});
        addNpc(800001, {-2, 0});
        addPlayer(500002, {0, 2}, "dw_pick_pet_type_id: 5001");
        // Fills the places that are easily forgotten on closing: a placeholder for a role never
        // announced, the own pet, the activities and the role's variables.
        hear(R"(ID_COMMAND_WORD_SynchronizeRun dw_roleid: 7 f_srcpos: [900, 0, 400] f_dstpos: [948, 0, 400]
                ID_COMMAND_WORD_S_PickPetCreate owner_id: 500001 pettype: 5001 speed: 120
                ID_COMMAND_UPDATE_ACTIVITY_COUNT list_ {activity_id: 1 activity_count: 2}
                ID_COMMAND_ROLE_CUSTOM_VAR_LOAD role_id: 500001 var_list_ {sz_key: "a"})");
        openWindow("bag", 0);
        // Holds the scene beyond its closing. At the end this reference has to be the last one; a
        // higher count means that something still clings to the old world.
        const engine::Ref<engine::Scene> scene = world.getScene();
        if (round == 0) waitForPictures();
        engine::Renderer::getInstance().setDrawing(round % 10 ==
                                                   0);  // the films of the screens between are slow
        program.frame(0.05f);
        if (round % 2 == 1) sendMap(secondMap);  // thrown out in the middle of a change
        // The order arrives in two ways: in odd rounds hear() lets the client take it in at once,
        // in even ones it is just sent and is met while waiting below.
        if (round % 2 == 1)
            hear("ID_COMMAND_WORD_GetOut exit_type: 1");
        else
            server.say("ID_COMMAND_WORD_GetOut exit_type: 1");
        ASSERT_TRUE(program.until([&] { return !world.IsInitLuaLayerOK(); }));
        program.frame();
        server.takeAll();

        ASSERT_EQ(scene->getReferenceCount(), 1) << "round " << round;
        EXPECT_FALSE(state.m_bMapChanging);
        EXPECT_THAT(*world.GetActivityData(), IsEmpty());
        EXPECT_THAT(*world.GetRoleCustomVar(), IsEmpty());
        EXPECT_THAT(RoleManager::getInstance().getRoles(), IsEmpty());
        size_t& fewest = fewestObjects[round / 10];
        // A 0 means that nothing was measured in these ten rounds yet, so it has to count as the
        // largest value; otherwise the minimum would stay 0.
        fewest = std::min(fewest ? fewest : SIZE_MAX, engine::Object::getLiveCount());
    }
    // Compares the rounds 40 to 49 with the rounds 20 to 29, which leaves the first ones time to
    // fill caches. Twenty rounds lie between them, so a steady leak of one object would exceed the
    // allowance of 10.
    EXPECT_LT(fewestObjects[4], fewestObjects[2] + 10) << "one object a round would make 20";
}

TEST_F(OpenWorld, TheReturnToTheChoiceOfARoleTakesSixtyFrames) {
    enter();
    sentCommands();
    world.returnToSelectRole();
    // Calls update() directly, because the frames have to be counted exactly: five are silent, the
    // sixth tells the server, and the sixtieth cuts the connection.
    for (int frame = 1; frame <= 5; ++frame) world.update(0.017f);
    EXPECT_THAT(sentCommands(), IsEmpty());
    world.update(0.017f);
    const auto notice = server.receive(ID_COMMAND_WORD_C_ExitGame);
    EXPECT_EQ(notice.owner_id(), ownId);
    EXPECT_EQ(notice.exit_type(), 2);
    for (int frame = 7; frame <= 59; ++frame) world.update(0.017f);
    EXPECT_EQ(state.m_nGameState, GameState::world);
    world.update(0.017f);
    EXPECT_FALSE(c_tcp_client::getSingleton()->is_connected());
    play(0.2f);
    EXPECT_TRUE(program.isShown("SelectRoleLayerUI"));
    EXPECT_FALSE(world.IsInitLuaLayerOK());
}

TEST_F(OpenWorld, BeingThrownOutLeadsWhereTheServerSays) {
    enter();
    // Type 0 leaves the player in the world and only keeps the error of 4 for the login; type 2
    // leads to the choice of a role.
    hear("ID_COMMAND_WORD_GetOut exit_type: 0 dw_error: 4");
    EXPECT_EQ(Login::getInstance().GetOutInfo(), 4u);
    EXPECT_EQ(state.m_nGameState, GameState::world);
    hear("ID_COMMAND_WORD_GetOut exit_type: 2");
    play(0.2f);
    EXPECT_TRUE(program.isShown("SelectRoleLayerUI"));
}

TEST_F(OpenWorld, ThrownOutTogetherWithTheRolesStateItClosesAllTheSame) {
    for (const char* exit : {"1", "2"}) {
        connect();
        sendMap();
        // Both messages are taken in together, so the order to leave meets a world that is just
        // opening. It is still open right afterwards and has to close in the frames that follow.
        hear(std::string("ID_COMMAND_WORD_GetRoleInitStateAtti e_classtype: 1\n") +
             "ID_COMMAND_WORD_GetOut exit_type: " + exit);
        ASSERT_TRUE(world.isOpen());
        play(0.2f);
        EXPECT_FALSE(world.isOpen()) << exit;
        EXPECT_FALSE(RoleManager::getInstance().getLocalPlayer());
    }
    enter();
    EXPECT_TRUE(program.isShown("SceneWorld"));
}

TEST_F(OpenWorld, WalkingAwayClosesAPersonsWindowAndDropsTheTarget) {
    enter();
    addNpc(800001, {1, 0});
    addMonster(900001, {0, 1});
    world.SetLeaveNPCDistance(7);
    openWindow("talk", 800001);
    openWindow("ghost", 800002);
    openWindow("bag", 0);
    RoleManager::getInstance().setSelectedRole(900001);
    listen("UPDATE_MAPPOS");
    // Puts the player there without a walk and gives the world half a second, since places and
    // distances are looked at from time to time and not in each frame.
    auto goTo = [&](int steps) {
        player().setPosition(middle(startCell + ZVMapPoint(steps, 0)));
        play(0.5f);
    };

    // The person stands at step 1, so step 8 is 7 cells away, just within the allowed distance.
    // The start column is 20, hence the 28 in the event. The window of the person who isn't there
    // closes all the same.
    goTo(8);
    EXPECT_THAT(heard(), testing::MatchesRegex("UPDATE_MAPPOS\\(28," +
                                               std::to_string(int(maps.getMapSize().height) - 16) +
                                               ",[0-9]+,青石镇\\)"));
    EXPECT_THAT(world.GetAllUILayer(), testing::IsSupersetOf({"talk", "bag"}));
    EXPECT_FALSE(world.GetChildLayer("ghost"));
    goTo(8);
    EXPECT_EQ(heard(), "");
    // At step 10 the person is 9 cells away and the window closes, but the monster stays selected.
    // One step further it is dropped too.
    goTo(10);
    EXPECT_FALSE(world.GetChildLayer("talk"));
    EXPECT_TRUE(world.GetChildLayer("bag"));
    EXPECT_EQ(RoleManager::getInstance().getSelectRole(), 900001);
    goTo(11);
    EXPECT_EQ(RoleManager::getInstance().getSelectRole(), 0);
}

TEST_F(OpenWorld, AJumpWithinTheMapKeepsItsCreaturesUnlessTheSubMapChanges) {
    enter();
    addMonster(900001, {1, 0});
    sentCommands();
    // An order for the same map is a mere jump: no change begins, the server is told where the
    // player stands, and the creatures around stay.
    sendMap(firstMap, {22, 16});
    EXPECT_FALSE(state.m_bMapChanging);
    EXPECT_EQ(player().getMapTitlePoint(), ZVMapPoint(22, 16));
    EXPECT_THAT(sentCommands(), Contains(int{ID_COMMAND_WORD_C_Stand}));
    EXPECT_TRUE(role(900001));

    sendMap(4242);
    EXPECT_FALSE(state.m_bMapChanging) << "there is no such map";
    EXPECT_EQ(player().getMapTitlePoint(), ZVMapPoint(22, 16));

    // The map is the same but the sub-map isn't, so the creatures go although nothing is loaded.
    // The place is brought into the map and to whole numbers: -5 becomes 0 and 88.2 becomes 88.
    hear("ID_COMMAND_WORD_goto_new_map dw_mapid: 1001 dw_submapid: 3 f_pos: [-5, 0, 88.2] f_pir: [1, 0, 0]");
    EXPECT_FALSE(state.m_bMapChanging);
    EXPECT_FALSE(role(900001));
    EXPECT_EQ(player().getPosition(), engine::Vec2(0, 88));
}

TEST_F(OpenWorld, AnotherMapTakesFourFramesAndShowsWhoCameMeanwhile) {
    enter();
    addMonster(900001, {1, 0});
    sentCommands();
    sendMap(secondMap);
    // This monster comes after the order and so belongs to the next map. It must outlast the
    // change that removes 900001, and be hung into the new map's layer.
    addMonster(900002, {1, 0});
    for (int frame = 0; frame < 4; ++frame) {
        EXPECT_TRUE(state.m_bMapChanging);
        world.gotoNewMapUpdate(0.017f);
    }
    EXPECT_FALSE(state.m_bMapChanging);
    EXPECT_FALSE(role(900001));
    EXPECT_EQ(role(900002)->getNode()->getParent(), maps.getWorldLayer());
    EXPECT_EQ(player().getNode()->getParent(), maps.getWorldLayer());
    // The server is still the same one, so the role's state is known and must not be asked for
    // again.
    EXPECT_THAT(sentCommands(), Not(Contains(int{ID_COMMAND_WORD_C_GetRoleInitStateAtti})));

    // There and back within one frame: the later order holds.
    sendMap(firstMap);
    sendMap(secondMap, {21, 15});
    finishMapChange();
    EXPECT_EQ(maps.getMapId(), unsigned{secondMap});
    play(0.1f);
    EXPECT_TRUE(world.GetRandPos(4)) << "the regions are those of the loaded map";
}

TEST_F(OpenWorld, AMoveOnTheNextMapKeepsWhatHasComeThere) {
    enter();
    auto order = [](const std::string& map) {
        return "\nID_COMMAND_WORD_goto_new_map dw_mapid: " + map + " f_pir: [0, 0, -1] f_pos: ";
    };
    // Each row holds the second order, the map to end on and whether the monster stays. An order
    // without a sub-map or with the same one, 3, keeps it; sub-map 4 or the other map doesn't.
    const std::tuple<const char*, int, bool> moves[] = {{"1002", secondMap, true},
                                                        {"1002 dw_submapid: 3", secondMap, true},
                                                        {"1002 dw_submapid: 4", secondMap, false},
                                                        {"1001", firstMap, false}};
    for (const bool onNewServer : {false, true}) {
        for (const auto& [next, mapId, isThere] : moves) {
            SCOPED_TRACE(next);
            sendMap(firstMap);
            finishMapChange();
            if (onNewServer) changeServer();
            sentCommands();
            // The monster and the dropped item arrive between the two orders, while the change may
            // still be going on. They must not be taken for remains of the map that is being left.
            hear(order("1002 dw_submapid: 3") + point(startCell));
            addMonster(900002, {1, 0});
            hear("ID_COMMAND_Other_DropItemData n64_serial: 2 dw_dataid: 1002 f_pos: " + point({21, 14}) +
                 order(next) + point({22, 16}));
            finishMapChange();
            if (onNewServer) sendState();
            settle();
            EXPECT_EQ(maps.getMapId(), unsigned(mapId));
            EXPECT_EQ(player().getMapTitlePoint(), ZVMapPoint(22, 16));
            EXPECT_EQ(role(900002) != nullptr, isThere);
            // The item depends on the map alone: it survives the move to sub-map 4, which the
            // monster doesn't.
            EXPECT_EQ(GroundItemManager::getInstance().GetUseItemSize(), mapId == secondMap ? 1 : 0);
        }
    }
}

TEST_F(OpenWorld, ThePlaceOnTheNextMapIsNeverReportedAsOneOfTheOld) {
    enter();
    listen("UPDATE_MAPPOS");
    world.update(0.2f);
    world.update(0.19f);  // the next tick looks at the place
    // Sent without hear(), so that it falls together with the tick that looks at the place. The
    // new position must not be reported with the old map's name.
    server.say("ID_COMMAND_WORD_goto_new_map dw_mapid: 1002 f_pir: [0, 0, -1] f_pos: " + point({21, 15}));
    play(0.1f);
    settle();
    play(0.3f);
    EXPECT_THAT(heard(), testing::AllOf(testing::HasSubstr("(21,"), Not(testing::HasSubstr("青石镇"))));
}

TEST_F(OpenWorld, AnotherServerGetsTheRoleAndIsAskedForEverything) {
    enter();
    addMonster(900001, {1, 0});
    openWindow("bag", 0);
    hear("ID_COMMAND_ROLE_CUSTOM_VAR_LOAD role_id: 500001 var_list_ {sz_key: \"a\"}");
    sentCommands();
    ClientCfg::getInstance().setString("general", "user", "hero");
    changeServer();
    const auto login = server.receive(ID_COMMAND_LoginMapServer);
    EXPECT_EQ(login.role_id(), ownId);
    EXPECT_EQ(login.ilogintype(), 1u);
    EXPECT_EQ(login.game_log().account_name(), "hero");
    EXPECT_FALSE(role(900001));

    const std::string arrival =
        "ID_COMMAND_WORD_goto_new_map dw_mapid: 1002 dw_submapid: 3 f_pir: [1, 0, 0] f_pos: " +
        point({21, 16});
    hear(arrival);
    finishMapChange();
    // The order to the map says where the player looks. The state that comes later also goes
    // through the setting up of the role, and must not turn him round.
    const engine::Vec2 facing = player().getDirection();
    sendState("n_level: 7");
    EXPECT_EQ(player().getDirection(), facing);
    EXPECT_EQ(state.getLinkState(), LinkState::mapServer);
    EXPECT_THAT(askedBlocks(), ElementsAre(2, 7, 1, 5, 6, 4, 13, 9, 16));
    play(0.5f);
    EXPECT_TRUE(program.isShown("SceneWorld"));
    EXPECT_EQ(player().getLevel(), 7);
    EXPECT_EQ(player().getMapTitlePoint(), ZVMapPoint(21, 16));
    EXPECT_FALSE(world.GetChildLayer("bag"));
    EXPECT_THAT(*world.GetRoleCustomVar(), IsEmpty());

    addMonster(900002, {1, 0});
    // The same order once more, now as a jump. It keeps the monster only if the client has
    // remembered sub-map 3 from its arrival on the new server.
    hear(arrival);
    EXPECT_TRUE(role(900002)) << "a jump within the sub-map that the role came to";
}

TEST_F(OpenWorld, ACutAtAnyStepEndsInABox) {
    const std::string roleState = "ID_COMMAND_WORD_GetRoleInitStateAtti e_classtype: 1";
    // Each entry leads up to one moment at which the connection is cut, from the first contact to
    // the map of the next server. They run one after another, so each has to leave a client that
    // can start again.
    const std::pair<const char*, std::function<void()>> steps[] = {
        {"before the map", [&] { connect(); }},
        {"before the connection was noticed", [&] { connectTo(server.port(), ownId); }},
        {"before the state", [&] { connect(), sendMap(); }},
        {"together with the state", [&] { connect(), sendMap(), server.say(roleState); }},
        {"in a change of maps", [&] { enter(), sendMap(secondMap); }},
        {"on the next server", [&] { enter(), changeServer(); }},
        {"on its map", [&] { enter(), changeServer(), sendMap(secondMap); }},
    };
    for (const auto& [name, reach] : steps) {
        SCOPED_TRACE(name);
        reach();
        server.cut();
        ASSERT_TRUE(program.until([&] { return program.isShown("XJ_OUTLINE_MESSAGEBOX"); }));
        // The box has to stay: a step that was still under way might otherwise replace the screen
        // and take it along.
        play(0.3f);
        ASSERT_TRUE(program.isShown("XJ_OUTLINE_MESSAGEBOX"));
        // Returns to the choice of a server, the state from which the next step can connect.
        // Commands left over from this one are thrown away below.
        state.gotoSelectServer();
        play(0.2f);
        server.takeAll();
    }
}
