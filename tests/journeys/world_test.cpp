// The road through the world: entering, walking, fighting, another map, leaving and entering again.
#include "world/world.h"

#include "base/device_id.h"
#include "item/package_manager.h"
#include "map/map_manager.h"
#include "proto/Game_word.pb.h"
#include "sandbox/servers/rules.h"
#include "sandbox/servers/servers.h"
#include "support/in_world.h"
#include "support/wire_player.h"

using Road = InWorld;

// The steps share state and must keep their order: goal, startCell and the monster id from the
// first map are used again after the map change and the second entry. The server's side is
// scripted here, so the test reads what the client sent and supplies the answers itself.
TEST_F(Road, LeadsThroughAFightToAnotherMapAndBackIntoTheWorld) {
    constexpr int64_t monster = 900001;
    enter();
    EXPECT_TRUE(program.isShown("SceneWorld"));
    EXPECT_EQ(player().getMapTitlePoint(), startCell);
    addNpc(800001, {-3, 2});
    addPlayer(500002, {-2, -2});
    addMonster(monster, {5, 0});
    waitForPictures();
    EXPECT_TRUE(program.isShown("白露"));
    program.screenshot("world");

    const ZVMapPoint goal = startCell + ZVMapPoint(2, 0);
    tapCell(goal);
    ASSERT_TRUE(program.until([&] { return player().getPosition() == middle(goal); }));
    // Either way of moving is accepted; only the arrival in the middle of the cell is fixed.
    EXPECT_TRUE(server.has(ID_COMMAND_WORD_C_TouchRun) || server.has(ID_COMMAND_WORD_C_TouchWalk));

    // This is the monster's own cell, offset (5, 0), so the tap has to become an attack rather
    // than a walk.
    tapCell(startCell + ZVMapPoint(5, 0));
    ASSERT_TRUE(program.until([&] { return server.has(ID_COMMAND_WORD_C_SkillAttack); }));
    EXPECT_EQ(server.receive(ID_COMMAND_WORD_C_SkillAttack).dw_targetroleid(), monster);
    // The outcome is dictated by these messages, so the 26 checked below tests how the client
    // applies them, not a damage formula.
    hear(R"(ID_COMMAND_WORD_HitTarget dw_roleid: 900001 dw_srcroleid: 500001 dw_misc: 101
            ID_COMMAND_WORD_RoleHpChange dw_roleid: 900001 dw_srcroleid: 500001 n_hpchange: -24 dw_misc: 101
            ID_COMMAND_WORD_SingleRemoteAttChange dw_roleid: 900001 e_type: 9 n_value: 26)");
    play(0.3f);
    EXPECT_EQ(role(monster)->getRoleHP(), 26);
    program.screenshot("world-fight");

    sendMap(secondMap);
    addMonster(900002, {2, 1}, 3003);
    waitForPictures();
    EXPECT_EQ(MapManager::getInstance().getMapId(), unsigned{secondMap});
    // The new monster has a different id, so finding 900001 here would mean a role was carried
    // over from the old map.
    EXPECT_FALSE(role(monster));
    EXPECT_EQ(player().getMapTitlePoint(), startCell);
    program.screenshot("world-second-map");

    leave();
    EXPECT_TRUE(program.isShown("LoginUi"));
    enter();
    // Leaving must drop the second map's roles too, and the walk below shows that taps still work
    // after entering again.
    EXPECT_FALSE(role(900002));
    EXPECT_EQ(MapManager::getInstance().getMapId(), unsigned{firstMap});
    tapCell(goal);
    EXPECT_TRUE(program.until([&] { return player().getPosition() == middle(goal); }));
    play(1);
    program.screenshot("world-again");
}

TEST_F(Road, GoesThroughTheLivingWorldToo) {
    sandbox::Servers servers(sourceFolder() + "/sandbox/data");
    // The servers advance only when stepped, so each wire player gets a callback that does it.
    // Once both are in, the timer below takes over and the client's own loop drives them.
    WirePlayer hero(servers.port(), [&] { servers.step(0.01); }),
        friendly(servers.port(), [&] { servers.step(0.01); });
    hero.enter("阿澄");
    // The hero hangs up so that the client can connect under the same id, while friendly stays to
    // be seen.
    hero.hangUp();
    friendly.enter("小满", 2, 0);
    program.loop.getTimers().start(&servers, "servers", [&](float seconds) { servers.step(seconds); });

    connectTo(servers.port(), hero.id);
    expect(*servers.realm().findPlayer(hero.id), getUUID());
    ASSERT_TRUE(program.until([&] { return World::getInstance().IsInitLuaLayerOK() && role(friendly.id); }));
    waitForPictures();
    EXPECT_GT(PackageManager::getInstance().GetCoin(ECT_Silver), 0);
    program.screenshot("living-village");

    // The move is made on the server's side; "1002" must be the map that secondMap stands for, or
    // the wait below fails.
    sandbox::carry(*servers.realm().findPlayer(hero.id), *servers.realm().lore.findMap("1002"), startCell);
    ASSERT_TRUE(program.until([] {
        return MapManager::getInstance().getMapId() == secondMap &&
               RoleManager::getInstance().findNearestRole(eCreatureType::monster);
    }));
    waitForPictures();
    const int64_t experience = player().getCurLevelExp();
    EXPECT_TRUE(program.until(
        [&] {
            // The nearest monster is looked up afresh on each pass, since the last one may have
            // moved or gone.
            const Role* nearest = RoleManager::getInstance().findNearestRole(eCreatureType::monster);
            if (nearest && !player().getAttackState())
                tapCell(nearest->getMapTitlePoint());  // it may step aside
            play(0.1f);
            // Any change counts, not just a rise, because experience counted within a level can
            // fall when the level goes up.
            return player().getCurLevelExp() != experience;
        },
        60));
    play(0.3f);
    program.screenshot("living-wood");
    program.leave();
}
