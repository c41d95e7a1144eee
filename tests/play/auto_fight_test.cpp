/*
 * Lets the automatic fight play in the arena, with each test acting as the server: it sends
 * commands as text, passes time and reads back what the client sent. AutoActionMgr chooses
 * targets, cells and skills, while AutoGameSetMgr holds the player's settings, such as switches,
 * protections, shouted lines and keys, and the fight obeys them. Both are singletons, shared by
 * whatever a test sets up. A typical test enters the arena, learns skills, adds monsters, calls
 * start() and then compares the casts and steps that were sent.
 */
#include <gmock/gmock.h>

#include <random>

#include "base/settings.h"
#include "config/string_mgr.h"
#include "engine/log.h"
#include "item/package_manager.h"
#include "map/map_manager.h"
#include "play/auto_action_mgr.h"
#include "proto/Game_Package.pb.h"
#include "proto/Game_word.pb.h"
#include "skill/auto_game_set_mgr.h"
#include "skill/skill_manager.h"
#include "support/arena.h"

class AutoPlay : public Arena {
protected:
    static constexpr int smallPotion = 1001, manaPotion = 1002, scroll = 1003;

    void start() {
        // The fight is switched on by a command, not by a call, so time has to pass until it has
        // been handled.
        hear("ID_COMMAND_START_AUTO_RUN start_: 1");
        ASSERT_TRUE(passUntil([this] { return fight.isRuning(); }));
    }
    void becomeMage() { player().setAttribute(Attribute::profession, 2); }
    // The serial number equals the type, so a request to use an item shows by its id which kind
    // was taken. Type - 1000 gives each kind a place of its own in the bag: 1001 lies at 1, 1003
    // at 3.
    void give(int type, int count = 1) {
        hear(
            engine::format("ID_COMMAND_Package_AddNewItem s_item {n64_serial: %d dw_data_id: %d dw_num: %d "
                           "econtype: 1 n16index: %d}",
                           type, type, count, type - 1000));
    }

    AutoActionMgr& fight = AutoActionMgr::getInstance();
    AutoGameSetMgr& settings = AutoGameSetMgr::getInstance();
    RoleManager& roles = RoleManager::getInstance();
};

// The server's side of a long hunt: monsters die of two blows, hit back, and appear anew somewhere.
TEST_F(AutoPlay, HuntsForAnHourAroundWallsAndDrinksInTime) {
    // One long wall stands to the left of the start. The three others form a bay that is open only
    // on its left side, where a monster can be near as the crow flies and yet far to walk.
    Cells walls = wall({-8, -10}, {-8, 6});
    for (const Cells& more : {wall({4, 4}, {14, 4}), wall({4, 8}, {14, 8}), wall({14, 4}, {14, 8})})
        walls.insert(walls.end(), more.begin(), more.end());
    enterArena(walls);
    learn({TestSkill::blow});
    give(smallPotion, 90);
    // The arguments are the slot, the switch, the threshold, the delay in milliseconds, the unit
    // (1 for percent) and the item.
    settings.SetOneBaoHuData(0, 1, 50, 0, 1, smallPotion);

    // A fixed seed makes each run meet the same monsters in the same places.
    std::mt19937 random(1);
    std::map<int64_t, int> blowsTaken;
    int64_t nextId = 100;
    auto spawn = [&] {
        ZVMapPoint cell;
        do {
            cell = ZVMapPoint(1 + random() % 38, 1 + random() % 28);
        } while (MapManager::getInstance().isBlock(cell) || cell == player().getRoleRealMapPoint());
        addMonster(nextId++, cell - startCell);
    };
    int life = 200, leastLife = life, kills = 0, secondsSinceKill = 0, longestSearch = 0;
    auto setLife = [&](int value) {
        leastLife = std::min(leastLife, life = value);
        hear("ID_COMMAND_WORD_SingleRoleAttChange e_type: 9 n_value: " + std::to_string(life));
    };
    spawn();
    spawn();
    start();

    for (int second = 0; second < 3600 && !HasFailure(); ++second) {
        // Ten frames of a tenth make one second, and the checks below run once for each.
        for (int i = 0; i < 10; ++i) fastFrame(0.1f);
        ASSERT_FALSE(MapManager::getInstance().isBlockOnly(player().getMapTitlePoint()));
        longestSearch = std::max(longestSearch, ++secondsSinceKill);
        for (const Person::BaseMsg& message : takeSent()) {
            // A potion restores the full 200, whatever was left.
            if (message.id() == ID_COMMAND_Package_C_UseItem) setLife(200);
            SIC_WORD_SkillAttack blow;
            if (message.id() != ID_COMMAND_WORD_C_SkillAttack || !blow.ParsePartialFromString(message.info()))
                continue;
            const int64_t id = blow.dw_targetroleid();
            // Each blow of the player is answered at once with a loss of 10, so life falls with
            // the number of casts and not with time.
            setLife(life - 10);
            // Exactly the second blow kills. A third that was already on its way finds a count of
            // 3 and neither reports the death again nor spawns another monster.
            if (++blowsTaken[id] != 2) continue;
            hear("ID_COMMAND_WORD_RoleDead dw_srcroleid: 500001 dw_roleid: " + std::to_string(id));
            ++kills;
            secondsSinceKill = 0;
            spawn();
        }
    }
    // 150 kills in 3600 seconds allow 24 seconds for each, walking included.
    EXPECT_GT(kills, 150);
    EXPECT_LT(longestSearch, 180);
    EXPECT_GE(leastLife, 60);
}

TEST_F(AutoPlay, WaitsWhileThePlayerSteers) {
    // Walls close the left side, the top and the bottom. The player can't move left and stays next
    // to the monster on its right, so only the steering can keep it from striking.
    enterArena({{0, 1}, {-1, 1}, {-1, 0}, {-1, -1}, {0, -1}});
    learn({TestSkill::blow});
    addMonster(7, {1, 0});
    settings.SetAutoGameFunEvent(GameSwitch::combatNumbers, 0);  // its number is the type of the blow
    start();
    auto strikesWithin = [&](float seconds) {
        // Reading what was sent empties the record, so that only blows of the coming seconds
        // count.
        sent();
        pass(seconds);
        return sent().find("101 on 7") != std::string::npos;
    };
    EXPECT_TRUE(strikesWithin(2));

    settings.SetRefuseAutoCommand(RefuseAuto::joystick);
    player().runWithDir(DIR_LEFT, false, false);  // against the wall
    pass(0.3f);
    EXPECT_FALSE(strikesWithin(5));
    player().runWithDir(DIR_NONE, false, false);
    settings.SetRefuseAutoCommand(RefuseAuto::path);
    player().SetRefuseAutoCommandPos({1, 1});
    // With the path refused, the fight waits until the player has stood still for a while: nothing
    // may come in the first 1.2 seconds, but a blow must within the next two.
    EXPECT_FALSE(strikesWithin(1.2f));
    EXPECT_TRUE(strikesWithin(2)) << "it has stood for six ticks";

    hear("ID_COMMAND_START_AUTO_RUN start_: 0");
    EXPECT_FALSE(fight.isRuning());
}

TEST_F(AutoPlay, AMageWalksIntoRangeAndTakesItsSkillsInTurn) {
    using namespace TestSkill;
    enterArena();
    becomeMage();
    learn({fireball});
    addMonster(7, {9, 0});
    start();
    ASSERT_TRUE(passUntil([] { return player().getRoleAct() == ACT_MAGIC; }));
    // The monster stands at 9,0 and the cast comes from 3,0: the mage stops as soon as it is six
    // cells away and walks no further.
    EXPECT_THAT(sent(), testing::EndsWith(" 3,0; 1020101 on 7 at 9,0"));

    learn({storm, flame});
    settings.SetAutoGameFunEvent(skillTypeOf(storm), 0);
    const ZVMapPoint own = player().getMapTitlePoint();
    EXPECT_EQ(fight.GetAutoFightSkillCanUseState(own, 100, skillTypeOf(storm), 7), AutoActionMgr::skillOff);
    // A skill that was never learned gets the same answer as one that is switched off.
    EXPECT_EQ(fight.GetAutoFightSkillCanUseState(own, 100, skillTypeOf(lance), 7), AutoActionMgr::skillOff);
    EXPECT_EQ(fight.GetAutoFightSkillCanUseState(own, 100, skillTypeOf(fireball), 7),
              AutoActionMgr::skillNotNow);
    pass(3);
    const std::string casts = sent();
    EXPECT_THAT(casts, testing::StartsWith("1020601"));
    // The storm is off and the fireball not ready, which leaves the flame alone.
    EXPECT_THAT(casts, testing::Not(testing::ContainsRegex("1020501|1020101")));

    settings.SetAutoGameFunEvent(skillTypeOf(flame), 0);
    player().setAttactOptType(1);  // it doesn't run away while nothing is ready
    hear("ID_COMMAND_Skill_Cooldown dw_skillid: 1020101 dw_cooldown: 1500");
    // The command names the skill, its wait is stored in milliseconds, and the fireball must
    // return within the five seconds that follow.
    EXPECT_EQ(settings.GetAutoFightSkillData(2)->front().wait, 1500);
    pass(5);
    EXPECT_THAT(sent(), testing::HasSubstr("1020101"));
}

TEST_F(AutoPlay, TriesAForbiddenSkillOnceAndTakesItUpAgainLater) {
    enterArena();
    becomeMage();
    learn({TestSkill::storm, TestSkill::flame});
    SkillManager::getInstance().SetCheckAllSkillLimit(true);
    // The script's 1 forbids a cast and its 0 allows it. Once Forbidden is nil no type equals it,
    // so everything is allowed again.
    run("function pre_apply(_, _, type) return type == Forbidden and 1 or 0 end Forbidden = 10205");
    addMonster(7, {3, 0});
    start();
    pass(10);
    EXPECT_EQ(lastTip(), "此技能在这里受到限制");
    // The whole record must consist of at least eight casts of the flame. A single attempt at the
    // storm among them would break the match.
    EXPECT_THAT(sent(), testing::MatchesRegex("(1020601[^;]*(; )?){8,}"));
    run("Forbidden = nil");
    pass(6);
    EXPECT_THAT(sent(), testing::HasSubstr("1020501"));
}

TEST_F(AutoPlay, WastesNoCastOnTheNextMonsterFarAway) {
    enterArena();
    becomeMage();
    learn({TestSkill::fireball});
    addMonster(7, {1, 0});
    addMonster(8, {9, 0});
    start();
    player().playMagicActive(2);  // the skill has to wait for the end of this second
    pass(0.3f);
    ASSERT_EQ(roles.getSelectRole(), 7);
    // The target dies while the cast on it still waits. The waiting cast must not simply pass to
    // monster 8, which is out of range: the mage first walks to 3,0.
    hear("ID_COMMAND_WORD_RoleDead dw_roleid: 7");
    ASSERT_TRUE(passUntil([] { return player().getRoleAct() == ACT_MAGIC; }));
    pass(1.5f);
    EXPECT_THAT(sent(), testing::EndsWith(" 3,0; 1020101 on 8 at 9,0"));
    EXPECT_EQ(lastTip(), "");

    // The player's own tap is still answered.
    SkillManager& skills = SkillManager::getInstance();
    addMonster(9, {-9, 0});
    player().StopMove();
    player().moveFail(at({0, 0}));
    // Without this the cooldown could refuse the cast before the range is looked at. The player is
    // back at the start, nine cells from the monster, and the range is six.
    skills.ClearAllCDSkill();
    roles.setSelectedRole(9);
    skills.SetJoyStickSkillTypeID(skillTypeOf(TestSkill::fireball));
    player().onUserSkillActive(TestSkill::fireball, {});
    EXPECT_EQ(lastTip(), "目标超出施法范围!");
}

TEST_F(AutoPlay, FindsTheNearestFreeCellToCastFrom) {
    enterArena({{4, -1}});
    learn({TestSkill::blow, TestSkill::fireball});
    addMonster(7, {5, 0});
    addMonster(8, {4, 0});
    addMonster(9, {1, 1});
    start();
    ASSERT_TRUE(passUntil([&] { return fight.GetFightMonster() != 0; }));
    const int type = skillTypeOf(TestSkill::fireball), twoCells = 21;
    // Of the cells on the near side of 5,0, monster 8 holds 4,0 and a wall holds 4,-1, so 4,1 is
    // left.
    EXPECT_EQ(fight.AutoFightFindSingleNearAttackSkillPos(7) - startCell, ZVMapPoint(4, 1));
    // Monster 9 touches the start diagonally, so the player needn't move.
    EXPECT_EQ(fight.AutoFightFindSingleNearAttackSkillPos(9), startCell);
    EXPECT_EQ(fight.AutoFightFindSeparationSkillPos(7) - startCell, ZVMapPoint(3, -2));
    EXPECT_EQ(fight.AutoFightFindRoundSkillPos(0, type, 7), startCell);
    // A minimum of two cells can't be kept from 4,1. The cell 3,-2 lies two to the left of the
    // monster and two below it.
    EXPECT_EQ(fight.AutoFightFindRoundSkillPos(twoCells, type, 7) - startCell, ZVMapPoint(3, -2));
    EXPECT_EQ(fight.AutoFightFindLineSkillPos(0, type, 7), startCell);
    // No skill has this type, so there is no cell to cast from, just as for the unknown monster
    // 99.
    EXPECT_EQ(fight.AutoFightFindLineSkillPos(0, 10999, 7), AutoActionMgr::noCell);
    EXPECT_EQ(fight.AutoFightFindSeparationSkillPos(99), AutoActionMgr::noCell);

    // From the middle region the ring leads to the first, at the lower left.
    player().SetNextGoIndex(-1);
    const ZVMapPoint place = fight.GetRandPos();
    EXPECT_TRUE(place.x < 14 && place.y < 11);
    // Asking again before arriving must give the same place, or the player would change direction
    // at each call.
    EXPECT_EQ(fight.GetRandPos(), place);
}

TEST_F(AutoPlay, UsesTheFirstProtectionThatIsNeededAndAtHand) {
    enterArena();
    give(smallPotion, 9);
    give(scroll, 9);
    const int amount = 0, percent = 1;
    // Slots are tried in order. This one is needed first, but its item is missing, so it must not
    // keep the next slot from being used.
    settings.SetOneBaoHuData(0, 1, 90, 0, percent, manaPotion);  // none in the bag
    settings.SetOneBaoHuData(1, 1, 100, 60000, amount, smallPotion);
    settings.SetOneBaoHuData(8, 1, 10, 0, percent, scroll);
    auto drinksAt = [&](int life, float seconds) {
        player().setAttribute(Attribute::hp, life);
        return settings.updateProtectDrugHP(seconds);
    };
    player().setRoleState(EState::dizzy, true);
    // If the refused attempt started the delay of 60000 ms, the drink at 99 further down would
    // fail.
    EXPECT_FALSE(drinksAt(99, 10)) << "nothing is sent, so its delay doesn't begin";
    player().setRoleState(EState::dizzy, false);
    player().setAttribute(Attribute::dead, 1);
    EXPECT_FALSE(drinksAt(0, 10));
    player().setAttribute(Attribute::dead, 0);
    // Life has to be below the threshold of 100. Equal isn't enough.
    EXPECT_FALSE(drinksAt(100, 10));
    EXPECT_FALSE(drinksAt(99, 0.4f));
    // 0.4 and 0.1 complete the half second between two checks.
    EXPECT_TRUE(drinksAt(99, 0.1f));
    EXPECT_EQ(server.receive(ID_COMMAND_Package_C_UseItem).n64_itemid(), smallPotion);
    EXPECT_FALSE(drinksAt(19, 10)) << "not again within its minute";
    pass(2);
    // Slot 8 has a check of its own, so the minute that still blocks the potion doesn't hold it
    // up.
    settings.updateProtectBack(0);
    EXPECT_EQ(server.receive(ID_COMMAND_Package_C_UseItem).n64_itemid(), scroll);
}

TEST_F(AutoPlay, AnAmountAboveAllTheLifeCountsAgainWhenThatRises) {
    enterArena();
    give(smallPotion, 9);
    settings.SetOneBaoHuData(0, 1, 150, 0, 0, smallPotion);
    auto drinksAt = [&](int life, int most) {
        // The maximum (8) is sent before the life (9), so that a life of 151 doesn't meet the old
        // maximum of 100.
        for (const auto& [attribute, value] : {std::pair{8, most}, {9, life}})
            hear(engine::format("ID_COMMAND_WORD_SingleRoleAttChange e_type: %d n_value: %d", attribute,
                                value));
        const std::vector<int> sent = sentCommands();
        return std::ranges::count(sent, int{ID_COMMAND_Package_C_UseItem}) > 0;
    };
    // With at most 100 life the threshold of 150 would always be undercut and full health would
    // waste potions, so full life counts as enough. At a maximum of 200 the 150 must apply again,
    // as 151 and 149 show.
    EXPECT_FALSE(drinksAt(100, 100));
    EXPECT_TRUE(drinksAt(98, 100));
    EXPECT_FALSE(drinksAt(151, 200));
    EXPECT_TRUE(drinksAt(149, 200));
}

TEST_F(AutoPlay, ShoutsItsLinesInTurn) {
    program.write("upd/xml/Miscellaneous.xml",
                  R"(<root><content id="20" data="1#level|0#interval"/></root>)");
    enterArena();
    for (int line = 0; line < 3; ++line) {
        settings.SetTalk_OneInfo(line, "line" + std::to_string(line));
        settings.SetTalk_OneBegin(line, line != 1);
    }
    settings.SetTalkBegin(1);
    for (const char* expected : {"line2", "line0", "line2"}) {
        // Nothing may be said in 14 seconds, and 1.2 more must bring one line, which puts the
        // interval at about 15.
        play(14);
        EXPECT_THAT(sentCommands(), testing::Not(testing::Contains(ID_COMMAND_WORD_C_RoleRoleChat)));
        play(1.2f);
        EXPECT_THAT(server.take(ID_COMMAND_WORD_C_RoleRoleChat).info(), testing::HasSubstr(expected));
    }
}

TEST_F(AutoPlay, KeysReachTheScriptsAndCanBeRebound) {
    enterArena();
    run("QuickKeyTab = {DoQuickKey = function(number) Heard = 'function ' .. number end}");
    auto press = [](const engine::KeyStroke& key) {
        engine::Input::getInstance().keyStruck(key);
        return heard();
    };
    // 353 is 256 + 97, and 97 is the code of a small a: case is taken out of the letter, and shift
    // is kept as a flag.
    EXPECT_EQ(settings.GetKeyValue('A', 1, 0), 353u);
    const uint32_t controlH = settings.GetKeyValue('h', 0, AutoGameSetMgr::controlKey);
    // Has to be stored before the key is added: AddKeyData then prefers the saved b to the default
    // a, which no longer does anything.
    AutoGameCfg::getInstance().setInt("Secret_500001", "KeyFun_2_0_Value", 'b');
    settings.AddKeyData(1, "mode", &AutoGameSetMgr::Key_RoleAttackMode, controlH, 0, 0);
    settings.AddKeyData(2, "hero", &AutoGameSetMgr::Key_HeroBag, 'a', 'c', 0);
    EXPECT_EQ(press({.character = 'h', .control = true}), "function 1");
    EXPECT_EQ(press({'h'}) + press({'a'}), "");
    EXPECT_EQ(press({'b'}), "function 2");
    EXPECT_EQ(settings.GetAllKeyString(2), config::text(13367) + " / " + config::text(13367));

    // Function 2 holds b, so the first request reports a clash, and the repeated one no longer
    // does. Asking for c on behalf of function 2 isn't a clash, since the key is its own.
    EXPECT_TRUE(settings.ChangeKeyResult(0, 'b', 0, 0));
    EXPECT_FALSE(settings.ChangeKeyResult(0, 'b', 0, 0));
    EXPECT_FALSE(settings.ChangeKeyResult(2, 'c', 0, 0));
    settings.SaveNewKeyData(1, 'b', 0, 0);
    settings.ResetQuickKey();
    // The saved key works after the reset: b has gone over to function 1, while function 2 still
    // answers to its second key.
    EXPECT_EQ(press({'b'}) + press({'c'}), "function 1function 2");
    EXPECT_EQ(AutoGameCfg::getInstance().getInt("Secret_500001", "KeyFun_1_0_Value", 0), 'b');

    settings.DoOldFun(2);
    EXPECT_EQ(lastTip(), config::text(13358) + " " + config::text(13328));
    player().setAttribute(Attribute::battleMode, 6);
    // Each call asks for the next mode: from 6 to 7, and from there round to 0.
    for (unsigned mode : {7u, 0u}) {
        settings.DoOldFun(1);
        EXPECT_EQ(server.receive(ID_COMMAND_WORD_C_SetNewPKValue).e_newstate(), mode);
    }
}
