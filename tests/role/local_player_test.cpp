/*
 * Drives the player's own role by joystick, path, skill and blow, lets game time pass, and
 * compares a readable summary of what went to the server with the expected one. Messages from the
 * server are fed in as text through hear(), and scripts answer or record through Lua globals that
 * heard() and the checks read back. Calling sent() hands over what has gathered and empties it, so
 * a bare call to it discards what a later check must not see. Time matters throughout: a step
 * takes about 0.6 seconds, and skills have cooldowns that rest() clears. Role, skill and settings
 * managers are singletons, so tests that loop over cases undo each case before the next.
 */
#include <gmock/gmock.h>

#include "config/string_mgr.h"
#include "engine/log.h"
#include "map/map_manager.h"
#include "proto/Game_Title.pb.h"
#include "proto/Game_word.pb.h"
#include "role/role_states.h"
#include "skill/auto_game_set_mgr.h"
#include "skill/skill_manager.h"
#include "support/arena.h"

using testing::EndsWith;
using testing::HasSubstr;
using testing::Not;
using testing::StartsWith;

// Cells are counted from startCell, so {0, 0} is where the player enters, and at() turns such a
// cell into a world position. The helpers that return text give what was sent since the last call
// of sent(), which may include something from before the helper.
class OwnRole : public Arena {
protected:
    // Holds the joystick for so many steps.
    std::string steer(eOctDir dir, bool run, int steps) {
        player().runWithDir(dir, false, run);
        // Lets go during the last step, so that no further one begins: five steps give 2.8
        // seconds, and the fifth runs from 2.4 to 3.0.
        pass(0.6f * steps - 0.2f);
        player().runWithDir(DIR_NONE, false, false);
        passUntilStill();
        return sent();
    }
    std::string goTo(const ZVMapPoint& cell) {
        player().runPathTo(at(cell));
        passUntilStill();
        return sent();
    }
    std::string cast(int skill, const engine::Vec2& place = {}) {
        player().onUserSkillActive(skill, place);
        return sent();
    }
    // The server's correction must take effect at once, which is why the cell is checked with no
    // time passed. The message carries the map's y as z.
    void putTo(const ZVMapPoint& cell) {
        hear(engine::format("ID_COMMAND_WORD_S_updateMoveFalePos role_2_id: 500001 pos_2_x: %g pos_2_z: %g",
                            at(cell).x, at(cell).y));
        EXPECT_EQ(here(), cell);
    }
    // Outlasts a blow with its end and pause, then clears the cooldowns, so that a skill which
    // still fails has another reason.
    void rest() {
        pass(1.5f);
        skills.ClearAllCDSkill();
    }
    void attack(int64_t id) {
        roles.setSelectedRole(id);
        player().setEnterAttackState();
        player().attackTo(id);
    }
    // Returns nothing because ASSERT_TRUE needs a void function; its failure leaves only this
    // helper, and the test goes on.
    void passUntilBlow() {
        pass(0.05f);
        ASSERT_TRUE(passUntil([] { return player().isAttackStatus(); }));
    }

    RoleManager& roles = RoleManager::getInstance();
    SkillManager& skills = SkillManager::getInstance();
    AutoGameSetMgr& settings = AutoGameSetMgr::getInstance();
};

// Moves.

TEST_F(OwnRole, RunsStraightAndWalksTheRest) {
    enterArena();
    listen("UPDATE_FaceAct");
    EXPECT_TRUE(player().hasNotMovedYet());
    // A run covers two cells, so a distance of five is two runs and a walk for the odd cell.
    EXPECT_EQ(goTo({5, 0}), "run 2,0; run 4,0; walk 5,0");
    EXPECT_EQ(player().getPosition(), at({5, 0}));
    EXPECT_EQ(player().getRoleDir(), DIR_RIGHT);
    EXPECT_FALSE(player().hasNotMovedYet());
    // One event with 1 for each of the three steps, then one with 6 when the player comes to rest.
    const std::string step = "UPDATE_FaceAct(FaceActChace,1,0) ";
    EXPECT_EQ(heard(), step + step + step + "UPDATE_FaceAct(FaceActChace,6,0)");

    // A step takes 60 / speed seconds, and ends also before the server has told a speed.
    player().runWithDir(DIR_LEFT, false, true);
    // About half of the run from 5 to 3 is done by now, which puts the player near cell 4.
    pass(0.325f);
    EXPECT_NEAR(player().getPosition().x, at({4, 0}).x, 6);
    player().runWithDir(DIR_NONE, false, false);
    passUntilStill();
    player().setAttribute(Attribute::runSpeed, 0);
    // The first run is the joystick's step from above, which sent() had not collected yet; goTo()
    // itself adds only the run to 1,0.
    EXPECT_EQ(goTo({1, 0}), "run 3,0; run 1,0");
}

TEST_F(OwnRole, OnlyWalksWhenItCannotRun) {
    enterArena();
    const std::function<void(bool)> hindrances[] = {
        [](bool on) { player().setAttribute(Attribute::hp, on ? 10 : 11); },
        [](bool on) { player().setAttribute(Attribute::weightLimit, on ? -1 : 1000); },
        [&](bool on) { settings.SetAutoGameFunEvent(GameSwitch::moveLock, on); },
        [](bool on) { player().SetBuffCanRun(!on); },
    };
    // The way back is run in one step, which shows that a hindrance leaves nothing behind once it
    // is lifted.
    for (const auto& hinder : hindrances) {
        hinder(true);
        EXPECT_EQ(goTo({2, 0}), "walk 1,0; walk 2,0");
        hinder(false);
        EXPECT_EQ(goTo({0, 0}), "run 0,0");
    }
}

TEST_F(OwnRole, FindsItsWayAndStopsBeforeWhatIsTaken) {
    enterArena(wall({2, -3}, {2, 3}));
    addMonster(7, {4, 3});
    // Only the end is checked, since the way around the wall may differ.
    EXPECT_THAT(goTo({4, 0}), EndsWith(" 4,0"));
    EXPECT_EQ(goTo({4, 3}), "run 4,2");

    // From 4,2 a ghost runs over the monster's cell 4,3 and lands behind it.
    player().SetBuffGhost(true);
    EXPECT_EQ(goTo({4, 4}), "run 4,4");

    // Also where players and monsters let it pass, a herb doesn't.
    player().SetBuffGhost(false);
    MapManager::getInstance().setCross(true, true);
    hear(
        "ID_COMMAND_WORD_GetRemoteCreatureState s_creaturedata {dw_id: 8 e_cretype: 2 dw_dataid: 4001 "
        "f_pos: " +
        point(startCell + ZVMapPoint(5, 4)) + "}");
    EXPECT_THAT(goTo({7, 4}), EndsWith(" 7,4"));
    EXPECT_EQ(goTo({5, 4}), "walk 6,4");
    player().SetBuffGhost(true);
    EXPECT_EQ(goTo({4, 4}), "run 4,4") << "a ghost passes it";
}

TEST_F(OwnRole, TheJoystickSlidesAlongWallsAndKeepsItsSide) {
    // The start cell lies in a corner: below, left and the cell between them are walls. Another
    // wall at x 3 blocks the way right from y -2 to 1.
    Cells walls = wall({3, -2}, {3, 1});
    for (const ZVMapPoint& cell : wall({-1, -1}, {1, -1})) walls.push_back(cell);
    walls.insert(walls.end(), {{-1, 0}, {-1, 1}});
    enterArena(walls);

    EXPECT_EQ(steer(DIR_DOWN_LEFT, true, 1), "") << "a corner: it only turns";
    EXPECT_EQ(player().getRoleDir(), DIR_DOWN_LEFT);
    // At 2,0 the wall stops the run. The player slides down to 2,-2, keeps to that side instead of
    // turning back, passes the wall's end diagonally at 3,-3 and runs on.
    EXPECT_EQ(steer(DIR_RIGHT, true, 5), "run 2,0; walk 2,-1; walk 2,-2; walk 3,-3; run 5,-3");

    // With true as second argument the player turns on the spot. Holding it for a second sends a
    // single change of face and no step.
    player().runWithDir(DIR_UP, true, false);
    pass(1);
    EXPECT_EQ(player().getRoleDir(), DIR_UP);
    EXPECT_EQ(sentCommands(), std::vector<int>{ID_COMMAND_WORD_changeface});
}

TEST_F(OwnRole, IsPutBackWithoutAJump) {
    enterArena(wall({-3, -5}, {-3, 5}));
    for (const float late : {0.3f, 2.f}) {  // during the step, and after it
        player().runPathTo(at(here() + ZVMapPoint(2, 0)));
        ASSERT_TRUE(passUntil([] { return player().isMoving(); }));
        pass(late);
        player().StopMove();
        // The new place lies beyond the wall, so it can only be reached by being set there.
        player().moveFail(at({-6, 0}));
        EXPECT_EQ(player().getPosition(), at({-6, 0}));
        sent();

        player().runWithDir(DIR_LEFT, false, false);
        // A tenth of a second is about a sixth of a step. A greater distance would mean that the
        // new step set out from the old place.
        pass(0.1f);
        EXPECT_LT(player().getPosition().distance(at({-6, 0})), 15);
        player().runWithDir(DIR_NONE, false, false);
        passUntilStill();
        EXPECT_EQ(sent(), "walk -7,0");
        // Back to the start for the second round, which measures its path from here().
        player().moveFail(at({0, 0}));
    }
}

TEST_F(OwnRole, GoesOnFromWhereItWasPushed) {
    enterArena();
    player().runPathTo(at({10, 0}));
    // The runs go from 2 to 4, so the cell is 3 only in the middle of a step. The push therefore
    // hits a step that is already reported.
    ASSERT_TRUE(passUntil([] { return here().x == 3; }));
    player().tell(eMessage::beCollided, at({3, 4}));
    EXPECT_TRUE(player().isStiffTime());
    passUntilStill();
    EXPECT_THAT(sent(), EndsWith(" 10,0"));  // and no step was longer than it may be
}

TEST_F(OwnRole, GoesOnFromWhereTheServerHasPutIt) {
    enterArena();
    for (const ZVMapPoint& cell : {ZVMapPoint(3, 4), {5, 0}, {0, 0}}) {  // beside its way, ahead, behind
        // Sets each round back to the start before its path is ordered.
        player().moveFail(at({0, 0}));
        player().runPathTo(at({10, 0}));
        ASSERT_TRUE(passUntil([] { return here().x == 3; }));
        putTo(cell);
        passUntilStill();
        EXPECT_THAT(sent(), EndsWith(" 10,0"));  // and no step was longer or shorter than it may be
    }

    player().runWithDir(DIR_LEFT, false, false);
    pass(0.5f);
    // Drops the step to the left begun before the correction, so that the last check sees only the
    // one from 4,4.
    sent();
    putTo({4, 4});
    pass(0.2f);
    player().runWithDir(DIR_NONE, false, false);
    passUntilStill();
    EXPECT_EQ(sent(), "walk 3,4");

    // For the server, the last step may have ended already.
    run("function GameLogic_GotoPosResult() Heard = 'arrived' end");
    // The goal is given in cells of the map, while at() counts from the start cell; both name the
    // same place here.
    player().SetLuaGotoPoint(true, startCell.x, startCell.y);
    player().runPathTo(at({0, 0}));
    ASSERT_TRUE(passUntil([] { return here().x == 1; }));
    // The correction arrives while the player is still at x 1 and puts it on its goal. The script
    // must hear of the arrival although the step was never finished.
    putTo({0, 0});
    EXPECT_EQ(heard(), "arrived");
}

TEST_F(OwnRole, AsksAServerThatRefusesItsStepsNoMoreOftenThanOthers) {
    enterArena();
    // Both messages put the player back to its start, so the step it wants stays the same.
    const std::string refusals[] = {
        engine::format("ID_COMMAND_WORD_S_updateMoveFalePos role_1_id: 500001 pos_1_x: %g pos_1_z: %g",
                       at({0, 0}).x, at({0, 0}).y),
        "ID_COMMAND_WORD_movefailed f_curpos: " + point(startCell)};
    const std::function<void()> orders[] = {[] { player().runWithDir(DIR_RIGHT, false, true); },
                                            [&] {
                                                player().runPathTo(at({8, 0}));
                                            }};
    for (const std::string& refusal : refusals) {
        for (const auto& order : orders) {
            int asked = 0;
            // The order is repeated every tenth of a second for three seconds. At six tenths a
            // step that allows about five requests; asking again right after each refusal would
            // give many more.
            for (int tenths = 0; tenths < 30; ++tenths) {  // a step takes six
                order();
                pass(0.1f);
                if (sent().empty()) continue;
                ++asked;
                hear(refusal);
            }
            EXPECT_TRUE(asked >= 4 && asked <= 6) << asked << " after " << refusal;
            // Ends both kinds of order, whichever was given, and empties the record before the
            // next case.
            player().runWithDir(DIR_NONE, false, false);
            player().StopMove();
            passUntilStill();
            sent();
        }
    }
}

TEST_F(OwnRole, IsHeldByDizzinessFreezeBuffsAndAStall) {
    enterArena();
    const std::function<void(bool)> holds[] = {
        [](bool on) { player().setRoleState(EState::dizzy, on); },
        [](bool on) { player().SetCheatSleep(on); },
        [&](bool on) {
            if (on) {
                addBuff(TestBuff::root);
            } else {
                removeBuff(TestBuff::root);
            }
        },
    };
    for (const auto& hold : holds) {
        hold(true);
        // Being put somewhere by the server works during a hold and must not end it.
        putTo({0, 0});
        player().runPathTo(at({0, 4}));
        EXPECT_EQ(steer(DIR_UP, true, 2), "");
        hold(false);
        // Only the joystick's step appears, so the path ordered during the hold was dropped and
        // not kept for later.
        EXPECT_EQ(steer(DIR_RIGHT, false, 1), "walk 1,0");
        EXPECT_EQ(here().x, 1);
        goTo({0, 0});
    }

    // Here the hold comes as a message from the server instead of a direct call.
    hear("ID_COMMAND_Role_SetState dw_roleid: 500001 n64_state: 1024");
    EXPECT_EQ(goTo({0, 4}), "");
    hear("ID_COMMAND_Role_UnsetState dw_roleid: 500001 n64_state: 1024");

    // Rooted in the middle of a step, with the joystick held: the step ends, and it stands.
    player().runWithDir(DIR_UP, false, false);
    pass(0.2f);
    addBuff(TestBuff::root);
    // With the joystick held for 1.2 seconds in total there is time for two steps, so the single
    // walk shows that the second never began.
    pass(1);
    EXPECT_TRUE(player().isStandStatus());
    EXPECT_EQ(sent(), "walk 0,1");
}

TEST_F(OwnRole, ReportsTriggersAndTheScriptsGoalOnceItRests) {
    enterArena();
    goTo({3, 5});
    // The way from 3 to 8 leads over cell 6, whose trigger is reported further down after a second
    // of rest.
    EXPECT_THAT(goTo({8, 5}), Not(HasSubstr("trigger"))) << "it only ran across";
    run("function GameLogic_GotoPosResult(...) Heard = table.concat({...}, ',') end");
    player().SetLuaGotoPoint(true, 26, 20);
    EXPECT_EQ(goTo({6, 5}), "run 6,5");
    pass(1);
    EXPECT_EQ(sent(), "trigger 1");

    const MapManager& maps = MapManager::getInstance();
    const int height = maps.GetMapBoxSize(maps.getMapCopyName(firstMap))->SceneHeight;
    // The script gets the row counted from the other end of the map: height - 1 - 20 for row 20.
    EXPECT_EQ(heard(), "1001,26," + std::to_string(height - 1 - 20));
}

// Casts.

TEST_F(OwnRole, AimsEachSkillByItsKind) {
    using namespace TestSkill;
    enterArena();
    learn({fireball, storm, flame, heal, fireStrike, lance, charge});
    addMonster(7, {3, 0});
    addMonster(8, {7, 0});
    // An empty tip means that no new one may appear. The tapped place is -2,2, but only storm aims
    // there; fireball and charge take the selected role, and heal falls back on the player when
    // nobody is selected. The fireball at 8 is still sent, with -1 for its target and a tip. The
    // blow sends nothing because it was not learned. The charge comes last, as it leaves the
    // player waiting.
    const struct {
        int skill;
        int64_t selected;
        const char* sent;
        const char* tip = "";
    } cases[] = {
        {flame, 7, "1020601 on -1 at 0,-1"},
        {fireball, 7, "1020101 on 7 at 3,0"},
        {fireball, 8, "1020101 on -1 at 7,0 too far", "目标超出施法范围!"},
        {storm, 7, "1020501 on -1 at -2,2"},
        {heal, 0, "1030101 on self at 0,0"},
        {heal, 8, "1030101 on 8 at 7,0"},
        {fireStrike, 7, "1010401 on self at 0,0"},
        {lance, 0, "", "此技能必须在骑乘状态下才能施放!"},
        {blow, 7, ""},
        {charge, 7, "1010701 on -1 at 3,0"},
    };
    for (const auto& [skill, selected, expected, tip] : cases) {
        rest();
        roles.setSelectedRole(selected);
        // lastTip() keeps an older text, so silence shows only as no change.
        const std::string tipBefore = lastTip();
        EXPECT_EQ(cast(skill, at({-2, 2})), expected);
        EXPECT_EQ(lastTip(), *tip ? tip : tipBefore);
    }

    // The charge waits for the server; when that declines, the player is free again.
    EXPECT_TRUE(player().isInState<RoleStateBeforeCollide>());
    roles.setCollideEnd(ownId);
    EXPECT_EQ(goTo({0, 1}), "walk 0,1");
}

TEST_F(OwnRole, CastsBetweenStepsAndIsStiffAfterwards) {
    enterArena();
    learn({TestSkill::fireball});
    addMonster(7, {3, 3});
    roles.setSelectedRole(7);
    player().runPathTo(at({8, 0}));
    ASSERT_TRUE(passUntil([] { return player().isMoving(); }));
    // The text is the step sent before the cast. The skill itself waits until that step has ended.
    EXPECT_EQ(cast(TestSkill::fireball), "run 2,0");
    ASSERT_TRUE(passUntil([] { return player().isStiffTime(); }));
    EXPECT_EQ(sent(), "1020101 on 7 at 3,3");
    EXPECT_EQ(player().getRoleAct(), ACT_MAGIC);

    player().runWithDir(DIR_UP, false, false);  // dropped
    pass(0.7f);
    EXPECT_EQ(player().getRoleAct(), ACT_ATTACK_END);
    rest();
    EXPECT_TRUE(player().isStandStatus());
    EXPECT_EQ(sent(), "") << "the cast has ended the run";

    // The cooldown was cleared by rest(), so the missing mana alone stops this cast.
    player().setAttribute(Attribute::mp, 7);
    EXPECT_EQ(cast(TestSkill::fireball), "");
    EXPECT_EQ(lastTip(), config::text(13099));
}

TEST_F(OwnRole, ASkillTappedDuringAFlinchIsCastAtItsEndOrNever) {
    enterArena();
    learn({TestSkill::blow, TestSkill::flame});
    // A flinch holds the tapped skill back. A push lets it through afterwards, while dizziness or
    // a new map discards it.
    const struct {
        const char* what;
        std::function<void()> happen;
        bool isCast;
    } cases[] = {
        {"nothing", [] {}, true},
        {"a push",
         [] {
             player().tell(eMessage::beCollided, at({1, 0}));
         },
         true},
        {"dizziness", [] { player().setRoleState(EState::dizzy, true); }, false},
        {"a jump", [this] { sendMap(); }, false},
    };
    for (const auto& [what, happen, isCast] : cases) {
        SCOPED_TRACE(what);
        player().onAttackedPlay();
        EXPECT_EQ(cast(TestSkill::flame), "");
        happen();
        rest();
        EXPECT_EQ(sent().starts_with("1020601"), isCast);
        // With the dizziness gone and a blow struck, a skill that was merely put off would come
        // out now.
        player().setRoleState(EState::dizzy, false);
        rest();
        player().doAttack();
        rest();
        EXPECT_THAT(sent(), Not(HasSubstr("1020601")));
    }
}

TEST_F(OwnRole, WhatIsTappedWhileItLiesDeadIsForgotten) {
    enterArena();
    learn({TestSkill::blow, TestSkill::flame});
    hear("ID_COMMAND_WORD_RoleDead dw_roleid: 500001");
    EXPECT_EQ(cast(TestSkill::flame), "");
    // Neither the skill nor the blow may come out after the revival. The same skill is cast again
    // at the end, so death was what stopped it.
    player().doAttack();
    pass(0.1f);
    hear("ID_COMMAND_WORD_RoleRevive dw_roleid: 500001");
    rest();
    EXPECT_EQ(sent(), "");
    EXPECT_THAT(cast(TestSkill::flame), StartsWith("1020601"));
}

TEST_F(OwnRole, AsksTheScriptsWhetherASkillIsForbidden) {
    enterArena();
    learn({TestSkill::flame});
    skills.SetCheckAllSkillLimit(true);
    // Lua looks up the global when the function is called, so setting Forbidden later changes the
    // answer without defining pre_apply again.
    run("function pre_apply(...) Heard = table.concat({...}, ',') return Forbidden end Forbidden = 1");
    EXPECT_EQ(cast(TestSkill::flame), "");
    // The third value is the skill's type, 1020601 without its last two digits; the last one is
    // the player's id.
    EXPECT_EQ(heard(), "1001,0,10206,1,0,500001");
    // A refused cast must not start the cooldown, or the skill would stay blocked after the
    // scripts allow it.
    EXPECT_FALSE(skills.IsSkillInCD(TestSkill::flame));
    rest();
    run("Forbidden = 0");
    EXPECT_THAT(cast(TestSkill::flame), StartsWith("1020601"));
}

TEST_F(OwnRole, LeavesOutWhatIsForbiddenUntilTheScriptsAllowItAgain) {
    enterArena();
    skills.SetCheckAllSkillLimit(true);
    settings.SetOpenSkillState(SkillType::thrust, 1);
    settings.SetAutoGameFunEvent(SkillType::charge, 1);
    // Only questions about the forbidden type are counted, so Asked tells how often the player
    // tried that one skill.
    run("function pre_apply(_, _, type) if type ~= Forbidden then return 0 end Asked = Asked + 1 return 1 "
        "end");
    // Thrust gets its enemy two cells away, the distance it strikes from; the others stand next to
    // theirs.
    const std::pair<int, ZVMapPoint> enemyBySkill[] = {{TestSkill::charge, {0, -1}},
                                                       {TestSkill::fireStrike, {0, -1}},
                                                       {TestSkill::thrust, {0, -2}},
                                                       {TestSkill::shield, {0, -1}}};
    for (const auto& [skill, enemy] : enemyBySkill) {
        SCOPED_TRACE(skill);
        run("Asked = 0 Forbidden = " + std::to_string(skillTypeOf(skill)));
        learn({TestSkill::blow, skill});
        addMonster(7, here() + enemy);
        attack(7);
        passUntilBlow();
        // Counting starts anew at the first blow, so that questions asked on the way do not
        // matter.
        run("Asked = 0");
        pass(5);
        // At 0.93 seconds a blow, five seconds hold four to six of them. The optional walk is for
        // the enemy two cells away, which a plain blow cannot reach.
        EXPECT_THAT(sent(), testing::MatchesRegex("(walk [-,0-9]+; )?(101 on 7 at [-,0-9]+(; )?){4,6}"));
        EXPECT_EQ(lastTip(), "");
        run("Heard = tostring(Asked <= 3)");
        EXPECT_EQ(heard(), "true") << "not in every frame";

        // The enemy goes first, so that no attack runs during the wait. With Forbidden at nil no
        // type matches and everything is allowed. The player does not ask all the time, so it gets
        // 2.1 seconds before the skill is expected again.
        roles.freeRole(7);
        run("Forbidden = nil");
        pass(2.1f);
        addMonster(7, here() + enemy);
        attack(7);
        pass(0.5f);
        EXPECT_THAT(sent(), HasSubstr(std::to_string(skill)));
        // A charge leaves the player waiting for the server. This ends the wait, and removing the
        // skill keeps it out of the next round.
        roles.setCollideEnd(ownId);
        roles.freeRole(7);
        skills.removeSkill(skill);
        rest();
    }

    run("Forbidden = 10107");
    learn({TestSkill::charge});
    addMonster(7, here() + ZVMapPoint(0, -1));
    // Asked for the forbidden charge, hanging up falls back on a plain blow instead of doing
    // nothing.
    player().DoHangUpAttack(role(7), TestSkill::charge);
    EXPECT_THAT(sent(), StartsWith("101 on 7"));
}

TEST_F(OwnRole, RenewsItsMagicShieldWhileItHasTheMana) {
    enterArena();
    // The shield needs 20 mana: nothing happens at 19, and at 20 it is cast without an order.
    // While its buff lasts it is not cast again.
    player().setAttribute(Attribute::mp, 19);
    learn({TestSkill::shield});
    rest();
    EXPECT_EQ(sent(), "");
    player().setAttribute(Attribute::mp, 20);
    rest();
    EXPECT_EQ(sent(), "1020301 on 0 at 0,-1");
    addBuff(TestSkill::shield);
    rest();
    EXPECT_EQ(sent(), "");
}

// Blows.

TEST_F(OwnRole, ClosesInAndStrikesUntilTheEnemyIsGone) {
    enterArena();
    learn({TestSkill::blow});
    addMonster(7, {5, 0});
    attack(7);
    passUntilBlow();
    EXPECT_EQ(sent(), "run 2,0; run 4,0; 101 on 7 at 5,0");
    // The next blows fall about 0.93 and 1.86 seconds after the first; a third would need 2.79.
    pass(2.5f);
    EXPECT_EQ(sent(), "101 on 7 at 5,0; 101 on 7 at 5,0")
        << "a blow, its end and the pause take 0.93 seconds";

    roles.freeRole(7);
    rest();
    EXPECT_EQ(sent(), "");
    EXPECT_FALSE(player().getAttackState());

    player().doAttack();
    rest();
    // Without an enemy the blow goes to the cell in front, with 0 as its target.
    EXPECT_EQ(sent(), "101 on 0 at 5,0");
}

TEST_F(OwnRole, ThrustsFromTwoCellsAway) {
    enterArena();
    learn({TestSkill::blow, TestSkill::thrust});
    settings.SetOpenSkillState(SkillType::thrust, 1);
    addMonster(7, {5, 0});
    attack(7);
    passUntilBlow();
    // The player walks to 3,0, two cells from the enemy, where a plain blow would have made it run
    // on to 4,0.
    EXPECT_EQ(sent(), "run 2,0; walk 3,0; 1010301 on 7 at 5,0");
}

TEST_F(OwnRole, ChargesAStrikeAndLandsItOnALine) {
    enterArena();
    learn({TestSkill::blow, TestSkill::fireStrike});
    addMonster(7, {1, 1});
    addMonster(8, {2, 1});
    listen("CHATFRAME_OTHERINFO");
    listen("UPDATE_SKILL_BUFFSHOW");
    // The first call only charges the strike on the player itself, so it returns false and no blow
    // falls yet.
    EXPECT_FALSE(player().AttackToRole(role(7)));
    EXPECT_EQ(sent(), "1010401 on self at 0,0");

    addBuff(TestSkill::fireStrike);
    addBuff(TestSkill::fireStrike);
    EXPECT_THAT(heard(),
                EndsWith("CHATFRAME_OTHERINFO(OnOffSkill,fire,1) UPDATE_SKILL_BUFFSHOW(icon,1,10104)"));
    // Role 8 is two cells across and one up, which is on no straight or diagonal line, so the
    // strike is refused. Role 7 stands on the diagonal; hitting it uses up the charge.
    EXPECT_EQ(player().UseLieYan(role(8)), -1);
    EXPECT_TRUE(player().AttackToRole(role(7)));
    EXPECT_EQ(sent(), "1010401 on 7 at 1,1");
    EXPECT_FALSE(player().CanLieYan());
}

TEST_F(OwnRole, KilledDuringAChargeOrAPushItFallsAfterwards) {
    enterArena();
    learn({TestSkill::charge});
    // The text in end is appended to the news of the death, so both messages arrive together. The
    // pose and the state are read before the revival, which would change them.
    auto diesUntil = [&](const std::string& end) {
        hear("ID_COMMAND_WORD_RoleDead dw_roleid: 500001" + end);
        pass(2);
        const bool lies = player().getRoleAct() == ACT_DEATH && player().isInState<LocalPlayerStateDead>();
        hear("ID_COMMAND_WORD_RoleRevive dw_roleid: 500001");
        return lies;
    };
    cast(TestSkill::charge);
    ASSERT_TRUE(player().isInState<RoleStateBeforeCollide>());
    // The server declines the charge right after the death; leaving the wait must end in lying
    // dead, not in standing.
    EXPECT_TRUE(
        diesUntil("\nID_COMMAND_WORD_skill dw_srcroleid: 500001 dw_skillid: 1010701 dw_errorcode: 7"));

    player().tell(eMessage::beCollided, at({1, 0}));
    EXPECT_TRUE(diesUntil(""));
    // One walk to 2,0 shows that the push to 1,0 was completed although the player died during it.
    EXPECT_EQ(goTo({2, 0}), "walk 2,0");
}

TEST_F(OwnRole, IsPushedWhileItWaitsForItsCharge) {
    enterArena();
    learn({TestSkill::charge});
    cast(TestSkill::charge);
    player().tell(eMessage::beCollided, at({0, 2}));
    // The refusal comes when the push has already replaced the wait. It must not take the player
    // back, so its next step starts from 0,2.
    hear("ID_COMMAND_WORD_skill dw_srcroleid: 500001 dw_skillid: 1010701 dw_errorcode: 64");
    pass(1);
    EXPECT_EQ(goTo({0, 3}), "walk 0,3");
}

TEST_F(OwnRole, WalksUpToItsAimAndHangsUpThereWhenAsked) {
    enterArena();
    player().clickAim(at({0, 3}), true);
    ASSERT_TRUE(passUntil([] { return !player().getClickAim(); }));
    // It stops one cell before its aim, so from 0,0 to 0,3 it ends at 0,2.
    EXPECT_EQ(here(), ZVMapPoint(0, 2));
    EXPECT_FALSE(skills.getHangUp()) << "nobody is there";

    addMonster(7, {5, 2});
    roles.setSelectedRole(7);
    player().clickAim(at({-5, 0}), true);
    ASSERT_TRUE(passUntil([] { return !player().getClickAim(); }));
    EXPECT_EQ(here(), ZVMapPoint(4, 2)) << "the selected role goes before the point";
    EXPECT_TRUE(skills.getHangUp());
}

TEST_F(OwnRole, HangsUpWithItsMonsterAndStrollsWithoutOne) {
    enterArena();
    learn({TestSkill::blow});
    addMonster(7, {0, 5});
    pass(0.2f);
    skills.setHangUp(true, 0);
    ASSERT_TRUE(passUntil([] { return player().isMoving(); }));
    // Added once the player is on its way to monster 7, so the choice has been made before
    // something nearer turns up.
    addMonster(8, {1, 2});
    passUntilBlow();
    EXPECT_THAT(sent(), EndsWith("101 on 7 at 0,5")) << "not the nearer newcomer";

    roles.clearAllRemote();
    const ZVMapPoint before = here();
    // With no monster left the player strolls, which shows as a change of cell without any order.
    EXPECT_TRUE(passUntil([&] { return here() != before; }));
    player().stopRoleAct();
    EXPECT_FALSE(skills.getHangUp());
}

// What it keeps.

TEST_F(OwnRole, BuffsForbidWhileTheyLastAndSomeEndsForGood) {
    enterArena();
    // Darkness is negated, so that true means allowed in each place.
    auto permissions = [] {
        return std::vector{player().IsBuffCanWalk(), player().IsBuffCanUseSkill(),
                           player().IsBuffCanUseItem(), !MapManager::getInstance().IsDark()};
    };
    player().setEnterAttackState();
    addBuff(TestBuff::silence);
    addBuff(TestBuff::blindness);
    addBuff(TestBuff::lastingRoot);
    // Walking is still allowed while the lasting root is on; its end is what forbids it, and that
    // remains when no buff is left. The other two forbid only while they last.
    EXPECT_EQ(permissions(), (std::vector{true, false, true, false}));
    EXPECT_FALSE(player().getAttackState());
    removeBuff(TestBuff::lastingRoot);
    removeBuff(TestBuff::blindness);
    removeBuff(TestBuff::silence);
    EXPECT_EQ(permissions(), (std::vector{false, true, true, true}));
}

TEST_F(OwnRole, KeepsAttributesExperienceTitleAndLooks) {
    enterArena();
    LocalPlayer& own = player();
    // Calls through the base type must reach the player's own bookkeeping as well.
    Role& asRole = own;
    own.clearAttributeChanges();
    asRole.setAttribute(Attribute::hp, 150);
    asRole.setAttribute(Attribute::riding, 1);
    // Changes are kept as differences: 150 after 200 gives -50. Riding is not recorded.
    EXPECT_EQ(own.getAttributeChanges(), (std::map<int, int64_t>{{Attribute::hp, -50}}));
    EXPECT_EQ(own.getAttribute(Attribute::moveSpeed), 150);
    // Riding raises the speed to 150, and 60 / 150 gives 0.4 seconds.
    EXPECT_FLOAT_EQ(own.getRoleTime(Role::moveRun), 0.4f);
    asRole.setAttribute(Attribute::riding, 0);
    // The rider's speed has no effect on foot, so the speed stays 100.
    own.setRoleRiderSpeed(200);
    EXPECT_EQ(own.getAttribute(Attribute::moveSpeed), 100);

    own.setLevel(2);
    own.setAttribute(Attribute::profession, 3);
    own.updateCurMaxExp();
    EXPECT_EQ(own.getMaxLevelExp(), 400);
    own.setLevel(99);
    own.updateCurMaxExp();
    EXPECT_EQ(own.getMaxLevelExp(), 400) << "no row";
    own.setLevel(100001);  // the key of a warrior's first level
    own.setAttribute(Attribute::profession, 7);
    own.updateCurMaxExp();
    // The value has to change here; keeping 400, as for a level without a row, would fail.
    EXPECT_LT(own.getMaxLevelExp(), 400);

    own.SetTitleShow(1, 1);
    own.removeTitle(2);
    EXPECT_TRUE(own.isSetTitle(1));
    own.removeTitle(1);
    EXPECT_FALSE(own.isSetTitle(1));
    own.sendSetTitle(5);
    const auto request = server.receive(ID_COMMAND_Title_C_UseTitle);
    EXPECT_EQ(std::pair(request.dw_roleid(), request.dw_titleid()), std::pair(ownId, 5u));

    listen("PLAYER_FaceChange");
    // The list is split at the number signs. Its first entry becomes the face in use and is
    // announced, and the whole list is kept as owned.
    own.DoMyHeadMsg("3#5#7");
    own.DoMyFootPrintMsg("");
    EXPECT_EQ(heard(), "PLAYER_FaceChange(3)");
    EXPECT_EQ(own.GetPlayerHadHeadID(), (std::vector{3, 5, 7}));
}
