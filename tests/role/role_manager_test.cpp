/*
 * Checks the registry of roles in the game world. The first three tests drive the RoleManager
 * singleton directly, two of them over the tables of a GameData object. The others use the
 * Registry fixture, where roles are added on cells counted from the start cell and hear() feeds in
 * server messages as text; results are then read from the roles, from the events that heard()
 * returns and from the commands sent. The singleton outlives a test, so the first one begins by
 * expecting no local player and ends by taking everything down. In the fixture, enterArena() has
 * to come before roles are added.
 */
#include "role/role_manager.h"

#include <gmock/gmock.h>

#include "config/string_mgr.h"
#include "proto/Game_Other.pb.h"
#include "role/creature_info.h"
#include "role/monster.h"
#include "role/role_proxy.h"
#include "social/team_mgr.h"
#include "support/arena.h"
#include "support/game_data.h"

using engine::Vec2;

TEST(RoleManager, KnowsThePlayerTheOthersAndTheirProxies) {
    GameData data;
    RoleManager& roles = RoleManager::getInstance();
    // Sets the id before registering, since the registry files a role under it. Monsters go in
    // through AddRole; the other kind used here, the proxies, goes through addProxy and is kept
    // apart.
    auto add = [&](Role* role, int64_t id) {
        role->setID(id);
        role->initFsm();
        if (role->IsMonster()) {
            roles.AddRole(role);
        } else {
            roles.addProxy(role);
        }
        return role;
    };
    EXPECT_EQ(roles.getLocalPlayer(), nullptr);
    roles.init(5);
    LocalPlayer* player = roles.getLocalPlayer();
    Role* monster = add(roles.newMonster(), 6);
    Role* proxy = add(roles.newRoleProxy(), 7);
    // Freeing the local player has no effect: the next line still finds the same object under 5.
    roles.freeRole(5);
    EXPECT_EQ(roles.findRoleOny(5), player);
    EXPECT_EQ(roles.findRoleOny(6), monster);
    // findRoleOny knows nothing of proxies, so 7 is null here although findRole yields it. The
    // third argument of findRole decides whether the lookup also counts as a request: with false 7
    // stays unrequested, with true it is marked.
    EXPECT_EQ(roles.findRoleOny(7), nullptr);
    EXPECT_EQ(roles.findRole(7, true, false), proxy);
    EXPECT_FALSE(roles.isRoleRequested(7));
    EXPECT_EQ(roles.findRole(7, true, true), proxy);
    EXPECT_TRUE(roles.isRoleRequested(7));

    // Creatures are reused newest first, proxies oldest first. One that is announced twice goes back.
    Role* twin = add(roles.newMonster(), 6);
    // The second monster with id 6 takes over the entry. The first becomes inactive and returns to
    // the pool, which is why the next newMonster() hands out that very object for 8.
    EXPECT_EQ(roles.findRoleOny(6), twin);
    EXPECT_FALSE(monster->getRoleActive());
    EXPECT_EQ(add(roles.newMonster(), 8), monster);
    add(roles.newRoleProxy(), 9);
    // The two proxies go back through different calls but into the same queue. 7 goes first, so
    // its object is the next one handed out; swapping these lines would change the result.
    roles.freeRole(7);
    roles.releaseProxy(9);
    EXPECT_EQ(roles.newRoleProxy(), proxy);

    // By now this object is role 8. The dynamic mark lets it outlast clearAllRemote(false), while
    // 6 is cleared away. The local player isn't remote and so doesn't appear in the map.
    monster->setDynamic(true);
    roles.clearAllRemote(false);
    EXPECT_EQ(roles.getAllRemoteRole(), (std::map<int64_t, Role*>{{8, monster}}));
    // Empties the singleton for later tests: afterwards neither the local player nor the dynamic
    // monster can be found.
    roles.destory();
    roles.freeAll();
    EXPECT_EQ(roles.findRoleOny(5), nullptr);
    EXPECT_EQ(roles.findRoleOny(8), nullptr);
}

TEST(RoleManager, ReadsTheTables) {
    GameData data;
    RoleManager& roles = RoleManager::getInstance();
    EXPECT_EQ(roles.getCreatureInfo(2001).CreatureName, "王掌柜");
    // An id without a row still has to give a usable record, with an empty name, size 100 and
    // effect -1. 77 is unknown only until the display table is rewritten further down.
    for (uint32_t id : {0u, UINT32_MAX, 77u}) {
        EXPECT_EQ(roles.getCreatureInfo(id).CreatureName, "");
        EXPECT_EQ(roles.getCreatureInfo(id).monstersize, 100);
        EXPECT_EQ(roles.getDisplayData(id).specialEffectId, -1);
    }
    // Builds a creature from a row in which just these two texts are set, so that their parsing
    // can be checked without a table.
    auto record = [](const char* bound, const char* offset) {
        ConfigTable::CreatureInfo row{};
        row.bound = bound;
        row.offset = offset;
        return CreatureInfo(row);
    };
    // The bound is width*height, and the rectangle is centred by starting half its width to the
    // left. At index 7 it is doubled: 30*20 becomes 60 by 40 and starts at -30. At index 0 it
    // keeps its size, and the half is cut to a whole number: 101 / 2 gives 50.
    EXPECT_EQ(record("30*20", "").touchRects[7], engine::Rect(-30, 0, 60, 40));
    EXPECT_EQ(record("101*90", "").touchRects[0], engine::Rect(-50, 0, 101, 90));
    EXPECT_EQ(record("", "{1,2}").touchRects[0], engine::Rect());
    // Two numbers are too few, so the whole text is dropped and the zeros stay. Of four numbers
    // the first three count.
    EXPECT_EQ(record("", "{1,2}").offsets, (std::array{0, 0, 0}));
    EXPECT_EQ(record("", "{1,2,3,4}").offsets, (std::array{1, 2, 3}));
    EXPECT_TRUE(roles.isPet(2203027) && !roles.isPet(2203028) && !roles.isPet(2211002));

    data.write("xml/DisplayData.xml", R"(<root><content Id="77" AnimFile="a" red="300"/></root>)");
    data.write("xml/Miscellaneous.xml", R"(<root><content id="23" data="m#w#10"/></root>)");
    data.write("xml/GlobalVariable.xml", R"(<root><content key="attacked_action_damage" value="100"/>
        <content key="attacked_action_damage_pct" value="2599"/><content key="base_speed" value="1"/></root>)");
    ASSERT_TRUE(TextLoader::LoadAllTable());
    // The colour is kept in a byte, so 300 wraps round to 300 - 256 = 44.
    EXPECT_EQ(roles.getDisplayData(77).color.r, 44);
    EXPECT_EQ(std::pair(roles.getNakedModel().FamelAnimFile, roles.getNakedModel().issplited),
              std::pair(std::string("w"), 0));
    // Loading converts these values: 100 changes its sign, 2599 is divided by 100 with the rest
    // dropped, which gives 25, and a speed of 1 becomes 60.
    EXPECT_EQ((std::array{Role::attackedActionDamage, Role::attackedActionDamagePct, Role::gRoleBaseSpeed}),
              (std::array{-100, 25, 60}));

    data.write("zorderData.xml", R"(<root><draw_order id="1120" orders="a"/><draw_order id="1130" orders="b"/>
        <draw_order id="1090" orders="c"/><other id="1010" orders="d"/><draw_order/><draw_order id="1020"/></root>)");
    // This table has a reader of its own. Of the five ids looked up just 1120 yields text: 1130
    // and 1090 are left out although their rows are whole, 1010 stands in another element, and
    // 1020 has no orders.
    roles.readZorderData();
    std::string orders;
    for (const char* id : {"1120", "1130", "1090", "1010", "1020"}) orders += roles.getZorderString(id);
    EXPECT_EQ(orders, "a");
}

TEST(RoleManager, ARoleHasOneEffectThatLastsItsPeriods) {
    RoleManager& roles = RoleManager::getInstance();
    // The last two arguments are the number of periods and the length of one. A count of 0 means
    // no end, so the effect on role 8 is still there after 1.8, well past its period of 1.
    roles.AddRoleEffectData(7, 100, {}, 0, 1);
    roles.AddRoleEffectData(8, 100, {}, 0, 1);
    roles.AddRoleEffectData(7, 200, {}, 3, 0.5f);
    // Effect 100 has just been replaced by 200, so removing it by its old number must leave 200 in
    // place.
    roles.DelRoleEffectData(7, 100);
    for (int period = 0; period < 3; ++period) {
        ASSERT_TRUE(roles.GetRoleEffectData(7));
        EXPECT_EQ(roles.GetRoleEffectData(7)->effectId, 200);
        // Each step of 0.6 completes one period of 0.5. Three of them make 1.8, which is more than
        // three periods (1.5) and less than four, so the effect ends with the third.
        roles.UpdateRoleSelfEffect(0.6f);
    }
    EXPECT_FALSE(roles.GetRoleEffectData(7));
    EXPECT_TRUE(roles.GetRoleEffectData(8));
}

class Registry : public Arena {
protected:
    // Turns a missing role into 0, so that a failed search shows up as a wrong id instead of a
    // crash on a null pointer.
    static int64_t idOf(const Role* found) { return found ? found->getID() : 0; }
    void setMode(int mode) { hear("ID_COMMAND_Role_SetBattleMode e_pkstate: " + std::to_string(mode)); }

    RoleManager& roles = RoleManager::getInstance();
};

TEST_F(Registry, ShowsNewcomersOneInAFrameAndForgetsOldRequests) {
    enterArena();
    addPlayer(7, {1, 0});
    addMonster(8, {2, 0});
    addMonster(9, {3, 0});
    // Player 7 came first and is gone before its turn. The first update then shows neither
    // monster, and the next two show one each.
    roles.freeRole(7);
    roles.findRole(99, true, true);
    for (const std::array shown : {std::array{false, false}, {true, false}, {true, true}}) {
        roles.update(2);
        EXPECT_EQ((std::array{role(8)->isVisible(), role(9)->isVisible()}), shown);
        // The request for 99 is still remembered after updates of 2 and 4 in total and forgotten
        // at 6, the same update that shows the second monster.
        EXPECT_EQ(roles.isRoleRequested(99), !shown[1]);
    }
}

TEST_F(Registry, CorpsesThatAreDueTogetherGoInOneFrame) {
    enterArena();
    for (int id : {9, 7, 10, 8}) addMonster(id, {id - 6, 0});
    // 8 was added last and newcomers appear one at a time, so once it is visible the others are
    // too.
    ASSERT_TRUE(passUntil([] { return role(8)->isVisible(); }, 5));
    for (int id : {7, 8, 10}) hear("ID_COMMAND_WORD_RoleDead dw_roleid: " + std::to_string(id));
    // Waits for 7 alone. 8 and 10 died at the same moment, so they have to be gone in the very
    // frame in which 7 disappears, whatever order they were added in.
    ASSERT_TRUE(passUntil([] { return !role(7); }, 120));
    EXPECT_FALSE(role(8) || role(10));
    EXPECT_TRUE(role(9));
}

TEST_F(Registry, TargetsGoWithTheirRoles) {
    enterArena();
    listen("UPDATE_SelectRoleHead_Show");
    auto aimAt = [&](int64_t id) {
        roles.setSelectedRole(id);
        roles.setFindOutRole(id);
    };
    addMonster(7, {10, 0});
    addMonster(8, {11, 0});
    // Aiming at oneself raises no event, and aiming at 7 twice raises one. That is why the list
    // below begins with a single 7.
    aimAt(ownId);
    aimAt(7);
    aimAt(7);
    roles.UpdateSelectState();
    EXPECT_EQ(roles.getSelectRole(), 7) << "still hidden, but near";
    player().SetAutoFightPower(true);
    aimAt(8);
    // 8 stands eleven cells away, one more than 7. With automatic fighting on it is dropped as a
    // target, which raises the event with 0, and it is remembered as passed.
    roles.UpdateSelectState();
    EXPECT_TRUE(roles.IsPassRole(8));
    EXPECT_EQ(heard(),
              "UPDATE_SelectRoleHead_Show(7) UPDATE_SelectRoleHead_Show(8) UPDATE_SelectRoleHead_Show(0)");

    for (const auto& [id, cells] : {std::pair(7, 10), {8, 11}}) {
        aimAt(id);
        roles.SaveSelectedRole(id);
        // No role has the id 42, and saving it must not overwrite the id saved before.
        roles.SaveSelectedRole(42);
        roles.freeRole(id);
        EXPECT_EQ(roles.getSelectRole() + roles.getFindOutRole(), 0);
        addMonster(id, {cells, 0});
        // A role that comes back under the saved id becomes the target again if it is near enough:
        // 7 at ten cells does, 8 at eleven doesn't.
        roles.RelinkSelectedRole();
        EXPECT_EQ(roles.getFindOutRole(), cells == 10 ? id : 0);
    }

    hear("ID_COMMAND_WORD_RoleDead dw_roleid: 7");
    EXPECT_TRUE(passUntil([] { return !role(7); }, 120)) << "the corpse is taken away";
}

TEST_F(Registry, PicksWhoIsTouched) {
    enterArena();
    addMonster(7, {0, 1});
    addMonster(8, {0, 0});
    addMonster(9, {0, 0});
    addPlayer(10, {0, 1});
    addNpc(11, {0, 1});
    addNpc(12, {5, 0});
    // Leaves time for all six newcomers to be shown, as they appear one in a frame.
    pass(0.5f);
    const Vec2 crowd = at({0, 1});
    EXPECT_EQ(roles.clickRole(crowd, true, true, false), 8) << "the lowest on the screen, then the lowest id";
    EXPECT_EQ(roles.clickRole(crowd, true, true, true), ownId);
    EXPECT_EQ(roles.clickRole(at({5, 0}), true, false, false), 0);
    // Unlike clickRole, which went by place on the screen, this prefers the NPC in the crowd.
    // Asked for a stall when nobody keeps one, it falls back on the player himself.
    EXPECT_EQ(roles.pickRole(crowd, PICK_BEST, false), 11);
    EXPECT_EQ(roles.pickRole(crowd, PICK_MONSTER, false), 7);
    EXPECT_EQ(roles.pickRole(crowd, PICK_STALL, false), ownId);

    const ZVMapPoint cell = startCell + ZVMapPoint(0, 1);
    // Monster 7, player 10 and NPC 11 share this cell. The two flags decide which of them is
    // reported.
    EXPECT_EQ(roles.isRoleStand(cell, false, false), 7);
    EXPECT_EQ(roles.isRoleStand(cell, false, true), 10);
    EXPECT_EQ(roles.isRoleStand(cell, true, true), 11);
    EXPECT_EQ(roles.isRoleOrNPCStand(cell, true, true), 0);
    // A role without a name is passed over on the map, so the answer moves on to player 10.
    role(7)->setName("");
    EXPECT_EQ(roles.PointRoleForMap(cell), 10);

    role(8)->setAttribute(Attribute::dead, 1);
    EXPECT_EQ(roles.clickRole(crowd, true, true, true), 8);
    EXPECT_TRUE(roles.canAttack(8));
    EXPECT_FALSE(roles.canAttack(11));
}

TEST_F(Registry, TheTargetButtonGoesRoundBossesFirst) {
    enterArena();
    addMonster(7, {2, 0});
    addMonster(8, {1, 0});
    addMonster(9, {9, 0}, 3002);
    addMonster(10, {11, 0});
    addMonster(11, {0, 1});
    role(11)->setOwnerID(ownId);
    std::vector<int64_t> round;
    for (int i = 0; i < 4; ++i) round.push_back(idOf(roles.findNextRole(eCreatureType::monster)));
    // The boss comes first although it is nine cells away, then the others from near to far, then
    // the round starts again. 10 is too far off, and 11 belongs to the player.
    EXPECT_EQ(round, (std::vector<int64_t>{9, 8, 7, 9}));
    // The round goes on from the current target, even when it was chosen by other means: after 8
    // comes 7.
    roles.setFindOutRole(8);
    EXPECT_EQ(idOf(roles.findNextRole(eCreatureType::monster)), 7);
    EXPECT_EQ(idOf(roles.findNearestRole()), 8);
    EXPECT_EQ(idOf(roles.findNearestRoleByTypeID(eCreatureType::monster, 3002)), 9);
    pass(0.5f);
    EXPECT_EQ(idOf(roles.findNearestRole(eCreatureType::monster, at({11, 0}), 10)), 10);
}

TEST_F(Registry, ASkillFindsWhomThePlayerFacesAndMayHit) {
    enterArena();
    addMonster(7, {-2, 0});
    addMonster(8, {2, 1});
    addMonster(9, {0, 2});
    addPlayer(10, {6, 6});
    addPlayer(11, {3, 0});
    // At (-1, 1) monsters 7 and 9 are equally far off and equally far from the line of sight, and
    // 7 wins. Nobody stands towards (0, -1), yet 7 is still found. Player 11 is left out until the
    // mode changes.
    for (const auto& [facing, id] : {std::pair(Vec2(1, 0), 8), {{0, 1}, 9}, {{-1, 1}, 7}, {{0, -1}, 7}}) {
        player().setDirection(facing);
        EXPECT_EQ(idOf(roles.FindOutCanAttackRole()), id);
    }
    setMode(BattleMode::all);
    EXPECT_EQ(lastTip(), "攻击模式：全体模式");
    // The player still faces (0, -1). Now that players may be hit, 11 at three cells is taken
    // before monster 7 at two.
    EXPECT_EQ(idOf(roles.FindOutCanAttackRole()), 11);

    ASSERT_EQ(roles.getNearPlayerCount(), 1u);
    EXPECT_EQ(idOf(roles.getNearPlayerByIndex(0)), 11);
    EXPECT_EQ(roles.getNearPlayerByIndex(1), nullptr);
    roles.freeRole(11);
    // The list was gathered while 11 was there, and 12 now uses the same object. An entry
    // therefore has to be checked by id, as its pointer would lead to the wrong player.
    addPlayer(12, {1, 1});
    EXPECT_EQ(roles.getNearPlayerByIndex(0), nullptr) << "not the one who got its object";
}

TEST_F(Registry, AutomaticFightingFindsOnlyWhatItCanReach) {
    Cells walls = wall({2, -2}, {6, 2});
    // Hollows out the block round (4, 0), so that 7 and 8 stand inside closed walls. The single
    // cell at (-2, 0) blocks just the straight line to 10.
    std::erase_if(walls, [](const ZVMapPoint& cell) { return cell.isNear({4, 0}); });
    walls.push_back({-2, 0});
    enterArena(walls);
    addMonster(7, {4, 0});
    addMonster(8, {4, 1});
    addMonster(9, {0, 10});
    EXPECT_EQ(roles.FindOutCanAttackMonster(), nullptr);
    addMonster(10, {-5, 0});
    EXPECT_EQ(idOf(roles.FindOutCanAttackMonster()), 10) << "there is a way round";
    addMonster(11, {-1, -1});
    addMonster(12, {0, -1});
    // 11 is diagonally next to the player and 12 straight above, which counts as nearer. Without
    // hit points 12 is no target any more.
    EXPECT_EQ(idOf(roles.FindOutCanAttackMonster()), 12);
    role(12)->setAttribute(Attribute::hp, 0);
    EXPECT_EQ(idOf(roles.FindOutCanAttackMonster()), 11);
}

TEST_F(Registry, HearsOfStatesValuesAndBuffs) {
    enterArena();
    addPlayer(7, {2, 0});
    addMonster(8, {3, 0});
    pass(0.5f);
    for (const char* event : {"UPDATE_ROLE_ATTRI", "UPDATE_MY_Buff", "UPDATE_SelectRoleHead_Buff",
                              "UPDATE_WMSG_MSG", "UPDATE_ModeChange_MsgEvent"}) {
        listen(event);
    }
    roles.setFindOutRole(7);
    // Each message is paired with the events it has to raise. The order matters: the second PK
    // value is silent because it repeats the first, and the refused battle mode must leave the 8
    // set just before.
    const std::pair<const char*, const char*> events[] = {
        {"SetPKValue dw_roleid: 500001 n_pkvalue: 30", "UPDATE_ROLE_ATTRI(10000,30)"},
        {"SetPKValue dw_roleid: 500001 n_pkvalue: 30", ""},
        {"SetPKValue dw_roleid: 7 n_pkvalue: 30", ""},
        {"AddBuffer dw_roleid: 7 s_buff {dw_bufftypeid: 11 n_persisttimeleft: 9000}",
         "UPDATE_SelectRoleHead_Buff()"},
        {"AddBuffer dw_roleid: 99 s_buff {dw_bufftypeid: 11 n_persisttimeleft: 9000}", ""},
        {"UpdateBuffer dw_roleid: 500001 s_buff {dw_bufftypeid: 11}", "UPDATE_MY_Buff()"},
        {"RemoveBuffer dw_roleid: 500001 dw_bufftypeid: 12", ""},
        {"BeginRide dw_roleid: 7 dw_error: 4", "UPDATE_WMSG_MSG(Ride,4,0)"},
        {"SetBattleMode e_pkstate: 8", "UPDATE_ModeChange_MsgEvent(8)"},
        {"SetBattleMode e_pkstate: 2 dw_error: 1", "UPDATE_ModeChange_MsgEvent(0)"},
        {"SetState dw_roleid: 7 n64_state: 1536", ""},
        {"SetState dw_roleid: 8 n64_state: 1536", ""},
        {"SetBattleState dw_roleid: 8 e_state: 5", ""},
        {"SetBattleState dw_roleid: 7 e_state: 5", ""},
        {"EquipChange dw_roleid: 7 s_equipdata {dw_dataid: 3002 by_displaypos: 2}", ""},
        {"EquipChange dw_roleid: 8 s_equipdata {dw_dataid: 3002 by_displaypos: 2}", ""},
    };
    for (const auto& [message, raised] : events) {
        hear(std::string("ID_COMMAND_Role_") + message);
        EXPECT_EQ(heard(), raised) << message;
    }
    auto& other = static_cast<Player&>(*role(7));
    EXPECT_EQ(player().getAttribute(Attribute::battleMode), 8);
    EXPECT_TRUE(other.hasBuff(11) && other.isStallState() && other.getRoleState(EState::translucent));
    // The state 1536 is 1024 + 512. The attribute keeps the bit itself, 512, and not 1.
    EXPECT_EQ(other.getAttribute(Attribute::trading), 512);
    EXPECT_EQ(other.getDisplayAttr(DISPLAY_WEAPON), 3002u);
    EXPECT_FALSE(role(8)->getRoleState(EState::translucent) || role(8)->getAttribute(Attribute::stall));
    EXPECT_FALSE(roles.canAttack(7));
    // Role 99 isn't here, so its buff raised no event, but the team manager has kept it. Freeing a
    // role leaves no such data behind for it.
    EXPECT_TRUE(TeamMgr::getInstance().GetBuffData(99));
    roles.freeRole(7);
    EXPECT_FALSE(TeamMgr::getInstance().GetBuffData(7));
}

TEST_F(Registry, AsksForMountAndCostumeOnlyWhenThatMakesSense) {
    enterArena();
    roles.sendRideMsg();
    roles.SendShowFashionWeapon(0);
    roles.BeginSendRideMsg();
    roles.sendUnRideMsg();
    // Four calls lead to two commands: no costume request goes out, and mounting is asked for
    // once.
    EXPECT_EQ(sentCommands(), (std::vector<int>{ID_COMMAND_WORD_C_BeginRide, ID_COMMAND_WORD_C_CancelRide}));
    player().setAttribute(Attribute::coPractice, 1);
    roles.BeginSendRideMsg();
    EXPECT_EQ(lastTip(), config::text(2199));
    // Reading the sent commands empties the list, so this shows that the refused ride sent
    // nothing.
    EXPECT_EQ(sentCommands(), std::vector<int>());

    hear("ID_COMMAND_Role_EquipView dw_roleid: 500001 n_fashion: 2");
    roles.SendShowFashionWeapon(1);
    const auto request = server.receive(ID_COMMAND_Other_C_SetFashion);
    // The caller gives just the weapon flag; the costume number 2 comes from the server's last
    // EquipView.
    EXPECT_EQ(std::pair(request.n_fashion(), request.n_weapon()), std::pair(2, 1));

    hear("ID_COMMAND_Role_BeginRide dw_roleid: 500001 dw_typeid: 3009");
    // Mounting may take some frames after the message, while getting off takes effect at once.
    EXPECT_TRUE(program.until([] { return player().isRider(); }));
    hear("ID_COMMAND_Role_StopRide dw_roleid: 500001");
    EXPECT_FALSE(player().isRider());
}

TEST_F(Registry, AllGetTheirColourBackAfterADeath) {
    enterArena();
    addMonster(7, {2, 0});
    addMonster(8, {3, 0});
    pass(0.5f);
    hear("ID_COMMAND_WORD_RoleDead dw_roleid: 500001");
    // Moves 8 out of sight while everything is grey. It has to get its colour back too, although
    // it is hidden when the player revives.
    role(8)->setPosition(at({19, 14}));
    pass(0.5f);
    EXPECT_TRUE(role(7)->IsPlayerDeadView() && role(8)->IsPlayerDeadView() && !role(8)->isVisible());
    hear("ID_COMMAND_WORD_RoleRevive dw_roleid: 500001");
    pass(0.5f);
    EXPECT_FALSE(player().IsPlayerDeadView() || role(7)->IsPlayerDeadView() || role(8)->IsPlayerDeadView());
}
