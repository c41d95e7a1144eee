// The scripts' functions for skills, targets and automatic play, and those for clipping.
#include <gmock/gmock.h>

#include "engine/frame_cache.h"
#include "engine/log.h"
#include "map/map_manager.h"
#include "play/auto_action_mgr.h"
#include "proto/Game_word.pb.h"
#include "skill/auto_game_set_mgr.h"
#include "skill/skill_manager.h"
#include "support/scripted_arena.h"

using testing::HasSubstr;

// Runs script functions in an arena and compares what Lua answers, what the managers hold and what
// is sent. A test calls start(), places creatures by their distance from the role, and lets them
// settle before it asks anything. A test that needs its own table writes it first and then calls
// enter() and openWindow() itself. Targets, settings and positions stay from one script call to
// the next, so the order of the calls matters.
class Fighting : public ScriptedArena {
protected:
    void start(const Cells& walls = {}) {
        enterArena(walls);
        openWindow();
        // The role stands on 20,15, so offset() turns 25,20 into "5,5". A missing place stays nil,
        // because the arithmetic and .. bind tighter than "and".
        run(R"(function offset(place) return place and place.PosX - 20 .. "," .. place.PosY - 15 end)");
    }
};

// An ID is the type times 100 plus the level: 1010101 is type 10101 at level 1. Two rows share
// ShowIndex 3, and 1010201 is expected before 1010101.
TEST_F(Fighting, SkillsComeInTheOrderOfTheirWindow) {
    program.write("upd/xml/SkillData.xml", R"(<root>
        <content ID="1010101" ShowIndex="3" skillName="劈砍" Desc="一击" CircleICON="7" CD="1500" MP="4" AttackRange="40"
                 Priority="6" replace="-1" SkillTarget="1" EffectType="2"/>
        <content ID="1010201" ShowIndex="3"/>
        <content ID="1010401" ShowIndex="300" WarriorType="5"/>
        </root>)");
    enter();
    openWindow();
    learn({1010101, 1010201, 1010401});
    // The two setters order their arguments differently: Skill_SetQuickKey takes key, type, ID,
    // but P_SetQuickKey takes key, ID, type.
    run("SYS.Skill_SetQuickKey(2, 1, 1001) SYS.P_SetQuickKey(1, 1, 0) SYS.Skill_SetKeyWithId(10101, 5)");
    // Indexes count from 0, so 3 and -1 find nothing, and Skill_GetDataById wants the full ID, not
    // the type. CD is written in milliseconds and answered in seconds, 1500 as 1.5. A key that was
    // not set answers zeros.
    expectValues({
        {"SYS.Skill_GetDataNum()", "3"},
        {"SYS.Skill_GetDataByIndex(0).id", "1010201"},
        {"SYS.DB_GetSkillDataByIndex(1).id", "1010101"},
        {"SYS.Skill_GetDataByIndex(2).id", "1010401"},
        {"SYS.Skill_GetDataByIndex(3) or SYS.Skill_GetDataByIndex(-1) or SYS.Skill_GetDataById(10101)",
         "nil"},
        {"SYS.Skill_GetDataByType(10101)",
         "{activity=1 canUse=1 cd=1.5 cdTime=0 desc=一击 effectType=2 iPassive=0 iconFrameName=7 id=1010101 "
         "level=1 "
         "maxProficienty=0 mp=4 nextLevel=0 num=1 priority=6 proficiency=0 range=40 readyTime=0 replaceId=-1 "
         "skillName=劈砍 targetType=1 type=0}"},
        {"SYS.Skill_GetCanUseNum()", "3"},
        {"SYS.Skill_IsLieHuo(10104) .. SYS.Skill_IsLieHuo(10101)", "10"},
        {"SYS.Skill_GetKeyWithId(10101)", "5"},
        {"SYS.Skill_GetSkillIDWithKey(1)", "{iType=0 skillId=1}"},
        {"SYS.Skill_GetSkillIDWithKey(2)", "{iType=1 skillId=1001}"},
        {"SYS.Skill_GetSkillIDWithKey(9)", "{iType=0 skillId=0}"},
    });
}

TEST_F(Fighting, ChoosingATargetAttacksOnlyWhereThatIsWanted) {
    start();
    listen("CHATFRAME_OTHERINFO");
    // With nobody around, 1 looks for a monster and 0 for a player, and each reports that there is
    // none.
    run("SYS.Skill_SelectTarget(1) SYS.Skill_SelectTarget(0)");
    EXPECT_EQ(heard(), "CHATFRAME_OTHERINFO(NoMonster,,0) CHATFRAME_OTHERINFO(NoPlayer,,0)");
    addMonster(7, {3, 0});
    addMonster(8, {5, 0});
    addPlayer(9, {0, 3});
    settle();
    // A monster owned by a player is found like others, but is not attacked, even during a fight.
    role(8)->setOwnerID(9);

    // Option 1 attacks a found monster at once, option 0 only finds it. A player is attacked only
    // if the role is already fighting. Skill_SelectTarget(1) takes 7, three cells away, not 8 at
    // five.
    const struct {
        int option;
        bool isFighting;
        const char* code;
        int64_t found, attacked;
    } cases[] = {
        {0, false, "Skill_SetFindOut('7')", 7, 0}, {1, false, "Skill_SetFindOut('7')", 7, 7},
        {1, true, "Skill_SetFindOut('8')", 8, 0},  {1, false, "Skill_SetFindOut('9')", 9, 0},
        {1, true, "Skill_SetFindOut('9')", 9, 9},  {1, true, "Skill_SetFindOut('0')", 0, 0},
        {1, false, "Skill_SelectTarget(1)", 7, 7},
    };
    for (const auto& one : cases) {
        // Without this a target left by the case before could pass for the result of this one.
        run("SYS.Skill_SetFindOut('0') SYS.Skill_SetTarget('0')");
        player().setAttactOptType(one.option);
        if (one.isFighting) {
            player().setEnterAttackState();
        } else {
            player().setExitAttackState();
        }
        run(std::string("SYS.") + one.code);
        EXPECT_EQ(roles.getFindOutRole(), one.found) << one.code;
        EXPECT_EQ(roles.getSelectRole(), one.attacked) << one.code;
    }
}

TEST_F(Fighting, TheSettingsOfAutomaticPlay) {
    start();
    give(1002, 1, 0);
    give(1001, 5, 1);
    give(1001, 5, 2);
    give(2001, 1, 3);
    // The P_ setters count the entries from 0 and the Auto_ ones from 1, so 1 and 2 mean the same
    // entry here. A talk text is kept only if its third argument is an edit box, so the one given
    // with frame stays empty.
    run(R"(SYS.P_AutoSetBaoHuData(1, 1, 40, 900, 0, 1001)
           SYS.P_AutoSetBaoHuTime(1, 700) SYS.Auto_SetBaoHuValue(2, 55) SYS.Auto_SetBaoHuItem(2, 1004)
           box = UI.EditCreate(frame, "", "90", 0, 0, 100, 30)
           SYS.Auto_SetTalkInfo(1, "<卖>药", box) SYS.Auto_SetTalkInfo(4, "不在", box) SYS.Auto_SetTalkInfo(2, "无", frame)
           SYS.Auto_SetGameFuc(86, 0) SYS.P_AutoSetFaceData("6000100143", "ok")
           SYS.Auto_SortPickItem(-1, "小瓶蓝") SYS.Auto_SetPickItemTakeUp(1002, 0) SYS.P_AreaRevive())");
    // The later setters replaced 40, 900 and 1001 with 55, 700 and 1004; iStartUp and iValueType
    // remain from the first call.
    EXPECT_THAT(
        value("SYS.Auto_GetBaoHuData(2)"),
        HasSubstr("iDelayTime=700 iItemTypeID=1004 iStartUp=1 iValueNum=55 iValueType=0 strSelectiD="));
    // The two stacks of 1001 make one line in the list of usable items, and 2001 is left out.
    // Angle brackets in a talk text become asterisks. An unknown function number answers -1.
    expectValues({
        {"SYS.Auto_GetBaoHuData(0) or SYS.Auto_GetBaoHuData(11) or SYS.Auto_GetSkillData(3)", "nil"},
        {"SYS.P_AutoGetUseItemList()", "{1={ID=1001 Name=小瓶红药水} 2={ID=1002 Name=小瓶蓝药水}}"},
        {"SYS.Auto_GetSkillData(1)",
         "{1={errorCast=32 errorPosition=32 iSkillType=1 notOptimal=0 priority=9 runStrategy=0 "
         "skillStrategy=2 wait=0}}"},
        {"SYS.Auto_GetTalkInfo(1) .. SYS.Auto_GetTalkInfo(2) .. SYS.Auto_GetTalkInfo(4) .. "
         "SYS.Auto_GetTalkInfo(5)",
         "*卖*药不在"},
        {"SYS.Auto_GetGameFuc(86) .. SYS.Auto_GetGameFuc(777)", "0-1"},
        {"SYS.Auto_GetPickItemNum()", "1"},
        {"SYS.Auto_GetPickItemData(1)", "{Id=1002 Name=小瓶蓝药水 Show=1 Take=0 Type=1}"},
        {"SYS.Auto_GetPickItemData(0) or SYS.Auto_GetPickItemData(2)", "nil"},
    });
    EXPECT_EQ(AutoGameSetMgr::getInstance().GetSpecialWordData().at("[ok]"), "<Image=6000100143>");
    EXPECT_EQ(server.receive(ID_COMMAND_WORD_C_RoleReviveAsk).e_type(), 10u);
}

TEST_F(Fighting, ScriptsLeadTheFightOnceTheServerAllowsIt) {
    // The block of nine cells loses its middle, where monster 8 will stand with walls all around
    // it.
    Cells walls = wall({-6, -1}, {-4, 1});
    std::erase(walls, ZVMapPoint(-5, 0));
    start(walls);
    learn({TestSkill::blow, TestSkill::thrust, TestSkill::fireball});
    addMonster(7, {3, 0});
    addMonster(8, {-5, 0});
    addMonster(6, {0, 1});
    addNpc(9, {0, -3});
    settle();
    run("SYS.AutoFight_GotoPos(25, 20)");
    // Until the server allows it, walking and casting do nothing: UseSkill answers 4 and the
    // random place is the role's own.
    expectValues({{"SYS.AutoFight_FindNearstMonster()", "0"},
                  {"SYS.AutoFight_SkillCanUse(10201)", "0"},
                  {"SYS.AutoFight_UseSkill('7', 1)", "4"},
                  {"offset(SYS.AutoFight_GotoRandPos())", "0,0"},
                  {"SYS.AutoFight_Stand()", "1"}});

    player().SetAutoFightPower(true);
    listen("UPDATE_FaceAct");
    // Monster 8 cannot be reached and 5 does not exist, so both count as dead. The setters return
    // nothing, so "or" goes on to the question behind them, and each target stays for the next
    // row. UseSkill answers 1 for a missing target and 2 for an NPC.
    expectValues({
        {"SYS.AutoFight_FindNearstMonster()", "6"},
        {"SYS.AutoFight_MonsterNear('6') .. SYS.AutoFight_MonsterNear('7')", "10"},
        {"SYS.AutoFight_MonsterDead('7') .. SYS.AutoFight_MonsterDead('8') .. SYS.AutoFight_MonsterDead('5')",
         "011"},
        {"SYS.AutoFight_SkillCanUse(10201) .. SYS.AutoFight_SkillCanUse(10206)", "1-1"},
        {"SYS.AutoFight_SkillCanUse(10103)", "0"},
        {"SYS.Skill_SetTarget('6') or SYS.AutoFight_SkillCanUse(10103)", "0"},
        {"SYS.Skill_SetTarget('7') or SYS.AutoFight_SkillCanUse(10103)", "1"},
        {"SYS.Auto_SetGameFuc(10103, 0) or SYS.AutoFight_SkillCanUse(10103)", "-1"},
        {"SYS.Auto_SetGameFuc(1, 0) or SYS.AutoFight_SkillCanUse(1)", "1"},
        {"SYS.AutoFight_UseSkill('5', 1) .. SYS.AutoFight_UseSkill('9', 1)", "12"},
        {"SYS.HangUp_IsDoing()", "false"},
    });
    EXPECT_EQ(heard(), "");
    // Nothing was heard before this call; a cast that succeeds answers 0 and turns the role
    // towards its target.
    EXPECT_EQ(value("SYS.AutoFight_UseSkill('7', 10201)"), "0");
    EXPECT_THAT(heard(), testing::StartsWith("UPDATE_FaceAct(FaceActChace,3,0)"));
    pass(0.1f);
    EXPECT_EQ(sent(), "1020101 on 7 at 3,0");
    EXPECT_EQ(value("SYS.AutoFight_IsStiff() .. SYS.AutoFight_SkillCanUse(10201)"), "10");

    pass(1);
    run("SYS.AutoFight_GotoPos(30, 5)");
    // The route need not be there right after the call, so time passes until it is.
    ASSERT_TRUE(passUntil([] { return !player().getRoute().empty(); }));
    EXPECT_FALSE(player().getAttackState());
    expectValues({{"SYS.AutoFight_GetEndPos()", "{PosX=30 PosY=5}"}, {"SYS.AutoFight_Stand()", "0"}});
    run("SYS.AutoFight_StopMove()");
    EXPECT_EQ(value("SYS.AutoFight_Stand()"), "1");
}

TEST_F(Fighting, RoamingGoesAroundTheRegions) {
    start();
    player().SetAutoFightPower(true);
    MapManager::getInstance().CreateWhiteData();
    // Cuts the map into three by three regions, numbered row by row: 20,15 gives 1 * 3 + 1 = 4,
    // the middle one.
    const auto region = [] {
        return value(
            "(function(at) return math.floor(at.PosY / 11) * 3 + math.floor(at.PosX / 14) "
            "end)(SYS.AutoFight_GotoRandPos())");
    };
    // The role starts in region 4 and goes on to 0. The target changes only on the call after the
    // one that notices the arrival.
    EXPECT_EQ(region(), "0") << "after the middle";
    passUntilStill();
    EXPECT_EQ(region(), "0") << "the call that finds it arrived";
    EXPECT_EQ(region(), "1");
}

TEST_F(Fighting, TheCellToCastFrom) {
    start(wall({5, -1}, {5, 0}));
    learn({TestSkill::fireball, TestSkill::thrust});
    addMonster(7, {6, 0});
    addMonster(8, {4, 0});
    addMonster(6, {2, 1});
    settle();
    // The wall takes two of the cells beside monster 7, so the close position is 5,1. A line needs
    // the same row, column or diagonal: 6 at 2,1 is on none of them from 0,0, but from 0,-1 it
    // lies two across and two down.
    expectValues({
        {"offset(SYS.AutoFight_FindRoundSkillPos(0, 10201, '7'))", "0,0"},  // within its six cells
        {"offset(SYS.AutoFight_FindRoundSkillPos(0, 10103, '7'))", "4,-2"},
        {"offset(SYS.AutoFight_FindSingleFarAttackSkillPos(21, 10201, '7'))", "4,-2"},
        {"offset(SYS.AutoFight_FindRoundSkillPos(23, 10201, '7'))", "5,1"},
        {"offset(SYS.AutoFight_FindSingleNearAttackSkillPos('8'))", "3,-1"},
        {"offset(SYS.AutoFight_FindSeparationSkillPos('7'))", "4,-2"},
        {"offset(SYS.AutoFight_FindLineSkillPos(0, 10201, '7'))", "0,0"},
        {"offset(SYS.AutoFight_FindLineSkillPos(0, 10201, '6'))", "0,-1"},
        {"SYS.AutoFight_FindLineSkillPos(21, 10205, '7') or SYS.AutoFight_FindSeparationSkillPos('5')",
         "nil"},
    });
}

TEST_F(Fighting, ClippingShowsItsShape) {
    start();
    engine::Renderer::getInstance().setDrawing(true);
    // Magenta leaves blue far above green, which is how the probes below tell the sheet from what
    // lies behind it.
    run(R"(clip = UI.ClippingCreate(frame, "Clip", 1, false)
           local sheet = UI.Nivra_ImageCreate(clip, "", 6000100073, 0, 0)
           UI.WndSetSize(sheet, 600, 600)
           UI.ImageSetColor(sheet, 0xFF00FF))");
    widget("clip").setPosition(300, 300);
    ASSERT_TRUE(program.until([] { return engine::FrameCache::getInstance().find("6000100073.png"); }));
    // One size makes a circle: 48,18 is 51.3 from the centre, just outside 50. Two sizes make a
    // rectangle from the corner, and setting one replaces the circle. Adding keeps the earlier
    // shape. Reset with true turns it round, so the area from 90 to 110 is hidden and the rest
    // shown.
    const std::pair<const char*, const char*> steps[] = {
        {"UI.ClippingSetArea(clip, 50, nil)", "##.."},
        {"UI.ClippingSetArea(clip, 50, 20)", ".##."},
        {"UI.ClippingAddArea(clip, 100.7, 100.2, 30.9)", ".###"},
        {"UI.ClippingReset(clip, 1, true) UI.ClippingAddArea(clip, 90, 90, 20, 20)", "###."},
    };
    for (const auto& [code, expected] : steps) {
        run(code);
        // The new shape reaches the pixels only when a frame is drawn.
        program.frame();
        std::string shown;
        for (const ZVMapPoint& place : {ZVMapPoint(-30, 0), {10, 10}, {48, 18}, {100, 100}}) {
            const engine::Color4 color = engine::View::getInstance().readPixel(300 + place.x, 300 + place.y);
            shown += color.b > color.g + 80 ? '#' : '.';
        }
        EXPECT_EQ(shown, expected) << code;
    }
}
