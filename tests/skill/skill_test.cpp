/*
 * Drives SkillManager, the skill settings and the quick keys the way the server and the player do.
 * Commands in text form go in through hear(), and the tests then look at the skill lists, the
 * events raised for the scripts, the chat lines and the messages that reach the server. Tables and
 * settings files are written before the world is entered, since they are read on the way in. Time
 * passes for cooldowns when a test calls update(), except for the test of the background, which
 * really sleeps. Skills supplies tables and shortcuts, and HotKeys builds on it for the key bar.
 */
#include <gmock/gmock.h>

#include "base/settings.h"
#include "engine/frame_cache.h"
#include "engine/log.h"
#include "proto/Game_Other.pb.h"
#include "proto/Game_word.pb.h"
#include "skill/auto_game_set_mgr.h"
#include "skill/quick_key_mgr.h"
#include "skill/skill_manager.h"
#include "skill/svr_config_msg.h"
#include "social/chat_mgr.h"
#include "support/in_world.h"

namespace {

SkillManager& skills = SkillManager::getInstance();

AutoGameSetMgr& settings() {
    return AutoGameSetMgr::getInstance();
}

class Skills : public InWorld {
protected:
    // The skills of a table of the test's own, beside the plain attacks: "ID=... and more columns".
    void enterWith(int roleClass, const std::vector<std::string>& rows) {
        std::string table = "<root>";
        // A lower number is chosen first, so 9 puts the plain attacks behind the skills that a
        // test ranks itself.
        for (const char* id : {"101", "201", "301"})
            table += engine::format(R"(<content ID="%s" Priority="9"/>)", id);
        for (const std::string& row : rows) table += "<content " + row + "/>";
        program.write("upd/xml/SkillData.xml", table + "</root>");
        enter();
        player().setAttribute(Attribute::profession, roleClass);
        // The order counts: with the profession set first, init() starts from the new class and
        // keeps nothing from the role as it entered.
        skills.destroy();
        skills.init();
        for (const auto& [id, type] : skills.getSkillTypes()) {
            // The plain attacks have ids of three digits and are not learned through a command.
            if (id > 1000) learn(id);
        }
    }
    // A full id is the type times 100 plus the level, so 1010301 is sent as type 10103 at level 1.
    void learn(int id) {
        hear(engine::format("ID_COMMAND_Skill_AddOneSkill s_oneskill {dw_id: %d n_level: %d}", id / 100,
                            id % 100));
    }
    static std::vector<int> ids(const std::vector<SkillData*>& records) {
        std::vector<int> all;
        for (const SkillData* record : records) all.push_back(record->id);
        return all;
    }
    static std::string lastLine() {
        const auto& lines = ChatMgr::getInstance().getWaitingLines();
        return lines.empty() ? "" : lines.back().text;
    }
    // Called between two choices: without it the next query would be answered with
    // SKILL_QUERY_COOLING.
    static void recover() {
        skills.update(0.2f);
        skills.ClearAllCDSkill();
    }
};

TEST_F(Skills, AreLearnedRaisedAndLost) {
    enter();
    listen("UPDATE_SKILL_UI");
    // There is no record for level 77 of 10102, so only two of the three skills arrive.
    hear(
        R"(ID_COMMAND_Skill_RoleSkillList s_skilldata {dw_id: 10101 n_level: 1 n_proficiency: 20 n_cooldown: 1500}
            s_skilldata {dw_id: 10103 n_level: 1} s_skilldata {dw_id: 10102 n_level: 77})");
    EXPECT_EQ(heard(), "UPDATE_SKILL_UI()");
    // Skills that are ready stand before those that are cooling, which puts 1010101 with its 1500
    // ms last.
    EXPECT_EQ(ids(skills.getSkills()), (std::vector{101, 1010301, 1010101}));
    EXPECT_EQ(ids(skills.getVecSkills()), (std::vector{1010301, 1010101}));
    const SkillData& slash = *skills.getSkillDataByIndex(1);
    EXPECT_EQ(std::tuple(slash.cd, slash.cdTime, slash.proficiency, slash.nextLevel, slash.activity),
              std::tuple(1.f, 1.5f, 20, 5, true));
    // Learning switches 10103 on by itself, while 10101 has no switch and stays at -1.
    EXPECT_EQ(settings().GetOpenSkillStateEX(10103), 1);
    EXPECT_EQ(settings().GetOpenSkillStateEX(10101), -1);
    const auto isEffectLoaded = [] {
        return engine::FrameCache::getInstance().isLoaded("rawImg/70004.plist");
    };
    EXPECT_FALSE(isEffectLoaded()) << "pictures are read in the background";
    EXPECT_TRUE(program.until(isEffectLoaded));

    // The new level takes the place of the old record and starts without a cooldown, so it moves
    // ahead of 1010301.
    hear("ID_COMMAND_Skill_Update s_skill {dw_id: 10101 n_level: 2 n_proficiency: 3}");
    EXPECT_EQ(lastLine(), "你的劈砍升到了2级");
    EXPECT_EQ(ids(skills.getSkills()), (std::vector{101, 1010102, 1010301}));
    EXPECT_EQ(skills.getSkillDataByType(10101)->proficiency, 3);
    hear("ID_COMMAND_Skill_Cooldown dw_skillid: 1010101 dw_cooldown: 700");  // of the cast that raised it
    // The message names level 1, but the type finds the skill: 1010102 is cooling now and goes to
    // the end again.
    EXPECT_EQ(ids(skills.getSkills()), (std::vector{101, 1010301, 1010102}));
    EXPECT_EQ(skills.getSkillDataByType(10101)->cdTime, 0.7f);
    learn(1010101);
    EXPECT_EQ(skills.getSkillId(10101), 1010101);
    // Level 9 has no record. The skill is then lost, not kept at its former level.
    hear("ID_COMMAND_Skill_Update s_skill {dw_id: 10101 n_level: 9}");
    EXPECT_EQ(skills.getSkillId(10101), -1);

    // Empties what was heard so far, so that only the events of the removal are compared.
    heard();
    skills.SetPriUseSkillTypeID(10103);
    // The second removal finds nothing and raises no event.
    hear("ID_COMMAND_Skill_RemoveSkill dw_skillid: 10103\nID_COMMAND_Skill_RemoveSkill dw_skillid: 10103");
    EXPECT_EQ(heard(), "UPDATE_SKILL_UI()");
    EXPECT_EQ(skills.GetPriUseSkillTypeID() + settings().GetOpenSkillState(10103), 0);

    // Type data comes from the tables and needs no learning. The area is a list of cell offsets,
    // here the four straight neighbours.
    EXPECT_EQ(skills.GetSkillTypeData(1010201)->groupArea,
              (std::vector<stuGroupItem>{{0, -1}, {1, 0}, {0, 1}, {-1, 0}}));
    EXPECT_EQ(skills.GetSkillTypeData(1020501)->groupArea.size(), 8u);
}

TEST_F(Skills, SwitchEachOtherOffAndKeepTheirKeys) {
    // The second skill names 10201 in its replace column, so learning it switches the first one
    // off. The %s in the name must reach the chat line as it stands and not be taken for a format.
    enterWith(2, {R"(ID="1020101" skillName="火%s" replace="0")",
                  R"(ID="1020501" skillName="冰" replace="10201")"});
    EXPECT_FALSE(skills.IsReadySkill(10201));
    EXPECT_EQ(lastLine(), "已关闭火%s");
    // Using the second skill switches it off, which makes the first one ready again. The 0 is
    // saved; the default 9 would show that it was not.
    settings().UseSkill(skills.getSkillDataByID(1020501));
    EXPECT_TRUE(skills.IsReadySkill(10201));
    EXPECT_FALSE(skills.IsReadySkill(10205));
    EXPECT_EQ(ClientCfg::getInstance().getInt("Skill_Key_Set_500001", "SkillAct_10205", 9), 0);

    skills.UpdateKeySkill(1020101, 3);
    // A key holds one skill, so this takes key 3 away from 10201. Either the full id or the type
    // may be given.
    skills.UpdateKeySkill(10205, 3);
    // The keys must survive a new start, when the skills are learned again one after another.
    skills.destroy();
    skills.init();
    learn(1020101);
    learn(1020501);
    EXPECT_EQ(skills.GetSkillKey(10201), 0);
    EXPECT_EQ(skills.GetSkillKey(1020501), 3);
    EXPECT_EQ(skills.GetKeySkill(3), 1020501);
}

TEST_F(Skills, CoolDownAsTheServerSays) {
    enter();
    listen("UPDATE_SKILL_CD");
    for (int id : {1010701, 1010301, 1010401}) learn(id);
    player().setAttribute(Attribute::mp, 4);
    EXPECT_EQ(skills.userSkillHand(1010701, 0, 0, true), SKILL_QUERY_NO_MANA);
    player().setAttribute(Attribute::mp, 100);
    EXPECT_EQ(skills.userSkillHand(1010301, 0, 0, true), SKILL_QUERY_COOLING) << "it replaces the attack";
    // The last argument decides whether the skill is really used. With false the query starts no
    // common cooldown; with true it does, and 1010401 is refused right after.
    EXPECT_EQ(skills.userSkillHand(1010701, 0, 0, false), SKILL_QUERY_OK);
    EXPECT_FALSE(skills.isDuringCommonCd());
    EXPECT_EQ(skills.userSkillHand(1010701, 0, 0, true), SKILL_QUERY_OK);
    EXPECT_FALSE(skills.queryAndUseSkill(1010401, false));
    skills.useSkill(1010401, false);
    EXPECT_FALSE(skills.isDuringCommonCd()) << "ended by a charged strike";

    // No amount of time unlocks 10107, because a skill that was really used waits for the server
    // to name its cooldown.
    skills.update(100);
    EXPECT_TRUE(skills.IsSkillTypeInCD(10107));
    EXPECT_FALSE(skills.IsSkillInCD(1010401));
    for (int id : {1010701, 101, 1010301, 4711}) {
        hear(engine::format("ID_COMMAND_Skill_Cooldown dw_skillid: %d dw_cooldown: 3000", id));
    }
    // One of four messages raises an event. The plain attack cools silently, 1010301 doesn't cool
    // at all and 4711 is unknown.
    EXPECT_EQ(heard(), "UPDATE_SKILL_CD(0,10107,3000)");
    // Just short of the 3 seconds; the next step passes them with 3.1.
    skills.update(2.9f);
    EXPECT_TRUE(skills.IsSkillInCD(1010701) && skills.IsSkillInCD(101) && !skills.IsSkillInCD(1010301));
    skills.update(0.2f);
    EXPECT_TRUE(skills.queryAndUseSkill(1010701, false));
}

TEST_F(Skills, GoOnCoolingInTheBackgroundWhichTheirSettingsOutlive) {
    enter();
    for (int id : {1010101, 1010701, 1010301, 1010401}) learn(id);
    skills.deactiveSkill(1010301);
    skills.useSkill(1010701, true);  // until the server tells
    hear(
        "ID_COMMAND_Skill_Cooldown dw_skillid: 1010101 dw_cooldown: 60000\n"
        "ID_COMMAND_Skill_Cooldown dw_skillid: 1010401 dw_cooldown: 40");
    listen("UPDATE_SKILL_CD");
    engine::Application& application = *engine::Application::getInstance();
    application.enterBackground();
    // The test flushes nothing itself, so the entry can only be in the file because going to the
    // background wrote it.
    EXPECT_EQ(CFGReader2(program.writableFolder() + "ClientConfig.cfg")
                  .get_profile_string("Skill_Key_Set_500001", "SkillAct_10103", ""),
              "0");
    // Longer than the 40 ms of 10104 and nothing beside the 60 seconds of 10101. On return one has
    // 0 left and the other a little under 60000.
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    application.enterForeground();
    // The dots stand for the brackets, which would form a group in the pattern.
    EXPECT_THAT(heard(),
                testing::MatchesRegex("UPDATE_SKILL_CD.0,10101,5[0-9]+. UPDATE_SKILL_CD.0,10104,0."));
    skills.update(0);
    // Ready ones come first, then 1010101, whose end is known, and last 1010701, which still waits
    // for the server.
    EXPECT_EQ(ids(skills.getSkills()), (std::vector{101, 1010301, 1010401, 1010101, 1010701}));
}

TEST_F(Skills, AreSentUnlessTheMapForbidsThem) {
    enter();
    learn(1010701);
    // With the check off, the entry for 10107 does not hold the message back.
    skills.SetCheckAllSkillLimit(false);
    skills.AddSkillLimit(10107, true);
    skills.sendUseSkillMessage(1001, 900001, 1010701, 1, 2, 3, 4, 450, -1);
    SIC_WORD_SkillAttack sent = server.receive(ID_COMMAND_WORD_C_SkillAttack);
    // The serial number is not part of what is compared here.
    sent.clear_dw_serial();
    EXPECT_EQ(sent.ShortDebugString(),
              "dw_mapid: 1001 f_spos: 1 f_spos: -1 f_spos: 2 dw_targetroleid: 900001 dw_skillid: 1010701 "
              "f_dpos: 3 f_dpos: 0 f_dpos: 4 n_flytime: 450");

    sentCommands();
    skills.SetCheckSkillLimit(true);
    skills.UpdateSkillLimit(1010101, true);
    EXPECT_FALSE(skills.IsSkillLimit(1010101)) << "only those on the map's list";
    // The skill is locked first and refused only when it is to be sent. The refusal must also lift
    // the lock, as no answer will ever come for it.
    skills.useSkill(1010701, true);
    skills.sendUseSkillMessage(1001, 0, 1010701, 0, 0, 0, 0, 0, 0);
    EXPECT_EQ(sentCommands(), std::vector<int>());
    EXPECT_EQ(lastLine(), "此技能在这里受到限制");
    skills.update(0.1f);
    EXPECT_FALSE(skills.IsSkillInCD(1010701)) << "no server will unlock it";
}

TEST_F(Skills, AMageChoosesByPriorityAndAvoidsRepeating) {
    enterWith(2, {R"(ID="1020101" Priority="1" MP="10")", R"(ID="1020201" Priority="1" MP="10")",
                  R"(ID="1020301" Priority="0" MP="50" replace="-1")", R"(ID="1020401" replace="-1")"});
    skills.removeSkill(201);
    EXPECT_EQ(skills.queryAutoSkill(nullptr), 1020301);
    // Without this switch 1020301 is no longer a choice, although its 0 is the lowest number in
    // the table.
    settings().SetAutoGameFunEvent(GameSwitch::autoMagicShield, 0);
    eSkillQueryState state;
    // The two skills of equal priority alternate, since the one used last is avoided. A second
    // query at once finds nothing ready.
    for (int expected : {1020201, 1020101, 1020201}) {
        EXPECT_EQ(skills.querySkill(state, 0, 0, true, 1), expected);
        EXPECT_EQ(state, SKILL_QUERY_OK);
        EXPECT_EQ(skills.querySkill(state, 0, 0, true, 1), -1);
        EXPECT_EQ(state, SKILL_QUERY_COOLING);
        recover();
    }
    skills.removeSkill(1020101);
    EXPECT_EQ(skills.queryAutoSkillMagic(), 1020201) << "again, as there is nothing else";
    // One point below the 10 that the skill costs. The fourth argument decides what follows: with
    // true there is no skill, with false the plain attack.
    player().setAttribute(Attribute::mp, 9);
    EXPECT_EQ(skills.querySkill(state, 0, 0, true, 1), -1);
    EXPECT_EQ(state, SKILL_QUERY_NO_MANA);
    EXPECT_EQ(skills.querySkill(state, 0, 0, false, 1), 101);
    EXPECT_EQ(state, SKILL_QUERY_NONE);
}

TEST_F(Skills, AWarriorChoosesByWhoStandsWhere) {
    enterWith(1, {R"(ID="1010101" Priority="1")", R"(ID="1010201" Priority="3" isOnOff="1" MP="5")",
                  R"(ID="1010301" Priority="2" isOnOff="1")"});
    // The player stands on the start cell, so this target is one step away diagonally.
    addMonster(1, {1, 1});
    EXPECT_EQ(skills.queryAutoSkill(nullptr), 0);
    EXPECT_EQ(skills.queryAutoSkill(role(1)), 101);
    // Without the switch, one enemy is enough for 1010201. With it, a second one has to stand
    // within reach.
    settings().SetAutoGameFunEvent(GameSwitch::halfMoonAtCrowds, 0);
    EXPECT_EQ(skills.queryAutoSkill(role(1)), 1010201);
    settings().SetAutoGameFunEvent(GameSwitch::halfMoonAtCrowds, 1);
    addMonster(2, {2, 1});
    EXPECT_EQ(skills.queryAutoSkill(role(1)), 101) << "behind the target is no flank";
    // This cell touches the player's, unlike that of monster 2, so two enemies are counted in the
    // direction of the target.
    addMonster(3, {0, 1});
    EXPECT_EQ(skills.GetNumToBanYue(startCell + ZVMapPoint(1, 1), DIR_UP_RIGHT), 2);
    EXPECT_EQ(skills.GetNumToBanYue(startCell + ZVMapPoint(1, 1), DIR_DOWN), 3);
    EXPECT_EQ(skills.queryAutoSkill(role(1)), 1010201);
    // Now two enemies stand in one line from the player. That opens 1010301, whose priority 2
    // comes before the 3 of 1010201.
    addMonster(4, {2, 2});
    EXPECT_EQ(skills.queryAutoSkill(role(1)), 1010301);

    // Although 1010101 has the best priority, it is not chosen with this rate of 0. Only the count
    // of plain blows brings it up.
    hear(R"(ID_COMMAND_WORD_GlobalData str_info: '{"gongsha_rates": [{"id": 1010101, "v": 0}]}')");
    EXPECT_EQ(skills.queryAutoSkill(role(1)), 1010301);
    eSkillQueryState state;
    for (int blow = 0; blow < 7; ++blow) skills.querySkill(state, 0, 0, false, 0);
    EXPECT_EQ(skills.queryAutoSkill(role(1)), 1010101) << "certain after seven plain blows";
    EXPECT_NE(skills.queryAutoSkill(role(4)), 1010101) << "too far";
}

TEST_F(Skills, TakeTurnsInHangUpMode) {
    std::vector<std::string> rows;
    for (int type : {10202, 10203, 10204, 10205, 10206, 10209, 10212, 10214}) {
        rows.push_back(engine::format(R"(ID="%d01" SkillType="1" replace="-1")", type));
    }
    enterWith(2, rows);
    listen("UPDATE_AUTO_PLAY_DATA");
    skills.setHangUp(true, 3001);
    // A second start while the mode is on changes neither the target nor raises another event.
    skills.setHangUp(true, 3002);
    EXPECT_EQ(skills.getHangUpRoleTypeID(), 3001);
    EXPECT_EQ(skills.doHangUpSkillMagic(nullptr), 101);
    for (int type : {10209, 10203, 10204, 10214, 10202, 10205, 10206, 10212}) learn(type * 100 + 1);
    skills.useSkill(1020201, true);
    // Three skills take turns, and the fourth call begins again with the first of them.
    for (int expected : {1021201, 1020401, 1020501, 1021201})
        EXPECT_EQ(skills.doHangUpSkillMagic(nullptr), expected);
    skills.setHangUp(false, 0);
    EXPECT_EQ(heard(), "UPDATE_AUTO_PLAY_DATA(OpenHangUp,1,0) UPDATE_AUTO_PLAY_DATA(OpenHangUp,0,0)");
}

TEST_F(Skills, TheServersSettingsColourTheOwnName) {
    enter();
    // A red limit of 300 includes 300 itself. Text that is no JSON and a number in place of a list
    // are survived, and the other entry of the same message still counts.
    for (const auto& [json, killValue, color] : {std::tuple{"no JSON", 199, engine::Color3{255, 255, 255}},
                                                 {"{}", 499, {255, 255, 48}},
                                                 {R"({"pk_red": 300, "gongsha_rates": 5})", 300, {255, 0, 0}},
                                                 {R"({"pk_red": 0})", 0, {160, 0, 192}}}) {
        player().setAttribute(Attribute::pkValue, killValue);
        hear(engine::format("ID_COMMAND_WORD_GlobalData str_info: '%s'", json));
        EXPECT_EQ(player().getNameColor(), color) << json;
    }
}

class HotKeys : public Skills {
protected:
    // Flushes and reads the player's local copy, one "key,value" pair for each key with semicolons
    // between them.
    static std::string saved() {
        base::SettingsFile::flushChanged();
        const std::string path = engine::Files::getInstance().getWritablePath() + "ClientConfig.cfg";
        return CFGReader2(path).get_profile_string("HotKey_500001", "HadQuickKey", "");
    }
    // Takes the next message to the server, so two calls in a row check the order of two messages.
    std::string told() { return server.receive(ID_COMMAND_Other_C_SetHotKeys).s_key().ShortDebugString(); }

    QuickKeyMgr& bar = QuickKeyMgr::getInstance();
};

TEST_F(HotKeys, FollowTheServerThePlayerAndTheSkills) {
    enter();
    learn(1010201);
    listen("UPDATE_SKILL_UI");
    // The count says 9 but four records come. Key 1 is given twice and the later record wins; the
    // copy is sorted by key.
    hear(
        R"(ID_COMMAND_Other_HotKeys n_count: 9 s_keydata {dw_key: 11 dw_vaule: 10102} s_keydata {dw_key: 1 dw_vaule: 7}
            s_keydata {dw_key: 1 dw_vaule: 1000010102} s_keydata {dw_key: 2 dw_vaule: 1000010102})");
    EXPECT_EQ(saved(), "1,1000010102;2,1000010102;11,10102");
    hear("ID_COMMAND_Skill_RemoveSkill dw_skillid: 10102");
    // Key 1 is not left empty but falls back to 1000000001. Key 2 is sent as 0 and saved as
    // 1000000000.
    EXPECT_EQ(told(), "dw_key: 1 dw_vaule: 1000000001");
    EXPECT_EQ(told(), "dw_key: 2 dw_vaule: 0");
    EXPECT_EQ(saved(), "1,1000000001;2,1000000000;11,10102");

    heard();
    bar.SetQuickKey(1, 0, QuickKeyMgr::item);
    EXPECT_EQ(heard(), "UPDATE_SKILL_UI(1,1,0)");
    EXPECT_EQ(told(), "dw_key: 1 dw_vaule: 1000000001");
    // The skill returns to key 2, the free one, and leaves key 1 alone.
    learn(1010201);
    EXPECT_EQ(saved(), "1,1000000001;2,1000010102;11,10102");
    EXPECT_EQ(bar.GetSkillKey(10102), 11);
}

TEST_F(HotKeys, ComeFromACopyWrittenByHand) {
    // Empty parts, a word and a key without a value are skipped, and blanks around numbers do no
    // harm.
    program.write("ClientConfig.cfg", "[HotKey_500001]\r\nHadQuickKey=3,1000010101;;oops;4; 12, 1001\r\n");
    enter();
    // The server has no keys to offer, so the local copy stays in force.
    hear("ID_COMMAND_Other_HotKeys n_count: 0");
    EXPECT_EQ(bar.GetKeySkill(3), 10101);
    EXPECT_EQ(bar.GetQuickKey(12)->kind, QuickKeyMgr::item);
    EXPECT_FALSE(bar.GetQuickKey(0) || bar.GetQuickKey(4));
}

}  // namespace
