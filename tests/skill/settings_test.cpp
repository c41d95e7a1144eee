/*
 * Checks that the settings held by AutoGameSetMgr act at once, reach AutoGame.cfg and come back
 * from it. A test sets values through the singleton and looks at them from several sides: the
 * getters, the events and managers they influence, and the file itself through onDisk(). Calling
 * Init() again plays the part of a new login, because it reads the section of whichever role the
 * player has at that moment. The last test enters no world and instead kills a process in the
 * middle of its writing.
 */
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>

#include "base/settings.h"
#include "map/map_manager.h"
#include "skill/auto_game_set_mgr.h"
#include "support/game_data.h"
#include "support/in_world.h"

namespace {

AutoGameSetMgr& settings() {
    return AutoGameSetMgr::getInstance();
}

// Pending changes are flushed first and the file is then read by a new reader, so the answer can't
// come from the manager's memory. The default "missing" lets a test prove that nothing was
// written.
std::string onDisk(const std::string& key, const std::string& section = "Secret_500001") {
    base::SettingsFile::flushChanged();
    const std::string path = engine::Files::getInstance().getWritablePath() + "AutoGame.cfg";
    return CFGReader2(path).get_profile_string(section, key, "missing");
}

using Settings = InWorld;

TEST_F(Settings, SwitchesActAndAreSaved) {
    enter();
    listen("CHATFRAME_OTHERINFO");
    for (auto [number, value] :
         {std::pair{0, 1}, {7, 0}, {38, 15}, {92, 0}, {13, -1}, {10102, -1}, {30004, 1}}) {
        EXPECT_EQ(settings().GetAutoGameFunEvent(number), value) << number;
    }
    // 10 is not accepted as an interval: the file gets 15, which is also the value a new role
    // starts with.
    settings().SetAutoGameFunEvent(GameSwitch::shoutInterval, 10);
    EXPECT_EQ(onDisk("EAutoGameFnc_38"), "15");
    settings().SetAutoGameFunEvent(GameSwitch::moveLock, 2);
    EXPECT_EQ(heard(), "CHATFRAME_OTHERINFO(JoystickState,2,0)");
    // The order matters: 5 follows a scale of 2 and -1 follows 0.9, so a choice that was merely
    // ignored would leave the old scale and fail.
    for (auto [choice, scale] : {std::pair{3, 2.f}, {5, 1.f}, {4, 0.9f}, {-1, 1.f}}) {
        settings().SetAutoGameFunEvent(GameSwitch::mapScale, choice);
        EXPECT_FLOAT_EQ(MapManager::getInstance().getMapScale(), scale);
    }
    settings().SetOpenSkillState(10102, 2);
    settings().SetOpenSkillState(10101, 1);
    // The list is sorted by skill and a minus marks one that is not on. State 2 of 10102 is
    // therefore written as -10102 and comes back as 0.
    EXPECT_EQ(onDisk("OpenSkill"), "10101,-10102,");
    // The equals sign inside the picture code is stored as a bar and turned back on loading.
    settings().SetTalk_OneInfo(1, "卖[药]<Image=6000400001>");
    settings().SetTalk_OneInfo(3, "no such line");
    EXPECT_EQ(onDisk("m_Talk_OneInfo_1"), "卖[药]<Image|6000400001>");
    settings().SetGuildLog(7, "a=b\nc");

    // Destroy() empties only the memory. The file keeps its entries, so the same getters answer 0
    // and "" now and the old values after Init().
    settings().Destroy();
    EXPECT_EQ(settings().GetAutoGameFunEvent(GameSwitch::moveLock), 0);
    EXPECT_EQ(settings().GetGuildLog(7), "");
    settings().Init();
    EXPECT_EQ(settings().GetAutoGameFunEvent(GameSwitch::moveLock), 2);
    EXPECT_EQ(settings().GetOpenSkillStateEX(10102), 0);
    EXPECT_EQ(settings().GetTalk_OneInfo(1), "卖[药]<Image=6000400001>");
    EXPECT_EQ(settings().GetGuildLog(7), "a=b\nc");
}

TEST_F(Settings, EachRoleHasItsOwnSwitchesAlsoThoseThatNoTableNames) {
    constexpr int ofTheScripts = 31234, skill = 10102;
    enter();
    settings().SetAutoGameFunEvent(ofTheScripts, 5);
    settings().SetOpenSkillState(skill, 0);

    // The section follows the player's id, so Init() has to come after setID(). A value of -1
    // means never set, which differs from 0, switched off.
    player().setID(ownId + 1);
    settings().Init();
    EXPECT_EQ(settings().GetAutoGameFunEvent(ofTheScripts), -1);
    EXPECT_EQ(settings().GetOpenSkillStateEX(skill), -1);
    settings().SetOpenSkillState(10103, 1);
    EXPECT_EQ(onDisk("OpenSkill", "Secret_500002"), "10103,");

    player().setID(ownId);
    settings().Init();
    EXPECT_EQ(settings().GetAutoGameFunEvent(ofTheScripts), 5);
    EXPECT_EQ(settings().GetOpenSkillStateEX(skill), 0);
}

TEST_F(Settings, BearAFileWrittenByHand) {
    // The file must be there before enter(), which loads it. Keys or numbers that can't be read
    // are passed over: EAutoGameFnc_1x must not count as switch 1, and -4 for switch 38 ends as
    // 15.
    program.write("AutoGame.cfg",
                  "stray\r\n[Secret_500001]\r\nEAutoGameFnc_0=no\r\nEAutoGameFnc_38=-4\r\nEAutoGameFnc_90="
                  "99999999999\r\nEAutoGameFnc_1x=0\r\nEAutoGameFnc_99999999999999999999=0\r\n"
                  "OpenSkill=10101,-10102,0,x,-99999999999999999999\r\niValueNum_0=7\r\niMyBaoHuData_1=1\r\n"
                  "iValueType_1=0\r\niValueNum_1=5000\r\nAutoItemForbidTake=,1002,x,77\r\n=\r\n[Secret_5");
    enter();
    EXPECT_EQ(settings().GetAutoGameFunEvent(0), 0);
    EXPECT_EQ(settings().GetAutoGameFunEvent(1), 1);
    EXPECT_EQ(settings().GetTalkDelayTime(), 15);
    EXPECT_EQ(MapManager::getInstance().getMapScale(), 1);
    EXPECT_EQ(settings().GetOpenSkillState(10101), 1);
    EXPECT_EQ(settings().GetOpenSkillStateEX(10102), 0);
    EXPECT_EQ(settings().GetOpenSkillStateEX(0), -1);
    EXPECT_EQ(settings().getOneBaoHuData(0)->iValueNum, 50) << "not marked as the player's own";
    EXPECT_EQ(settings().getOneBaoHuData(1)->iValueNum, 5000) << "more than all the life";
    EXPECT_FALSE(settings().IsAutoItemTakeUp(1002));
    EXPECT_TRUE(settings().IsAutoItemTakeUp(77));
}

TEST_F(Settings, ProtectionAndAutomaticSkillsStartFromTheirTables) {
    program.write("upd/xml/Protect.xml",
                  R"(<root><content id="1" items="1002#1001" value="40" time="1500" open="1"/>
        <content id="2" items="hp_small#1002"/><content id="3" items="unknown" value="9"/></root>)");
    program.write("upd/xml/AutoFight.xml",
                  R"(<root><content priority="3" job="1" skillGroupId="10104" wait="500"/>
        <content priority="2" job="1" skillGroupId="10102" wait="500"/><content priority="1" job="2" wait="500"/>
        <content priority="4" job="4"/></root>)");
    enter();
    std::vector<std::tuple<uint32_t, int, int>> entries;
    for (const BaoHuData& data : settings().GetBaoHuData()) {
        entries.emplace_back(data.iItemTypeID, data.iValueNum, data.iInvate);
    }
    // Only the first five entries are compared. The first row gives two of them, one for each
    // item, and its 40 goes to 1002 alone.
    entries.resize(5);
    EXPECT_EQ(entries, (decltype(entries){{1002, 40, 1}, {1001, 0, 1}, {0, 9, 0}, {0, 1, 0}, {0, 1, 1}}));

    // Entry 2 has no item, so its new value is not saved.
    settings().SetBaoHuValue(2, 60);
    settings().SetOneBaoHuData(10, 1, 1, 1, 1, 1001);
    EXPECT_EQ(onDisk("iValueNum_2"), "missing");
    // The delay is set in milliseconds and kept in seconds: 2500 becomes 2.5.
    settings().SetBaoHuDelay(0, 2500);
    settings().SetBaoHuValueType(1);
    settings().Init();
    EXPECT_EQ(settings().getOneBaoHuData(0)->iDelayTime, 2.5f);
    EXPECT_EQ(settings().getOneBaoHuData(0)->iValueType, 1);
    EXPECT_EQ(settings().getOneBaoHuData(1)->iValueType, 0);

    // All rows ask for a wait of 500, yet job 1 gets 0 and 2000. Only job 2 keeps the number from
    // the table.
    const auto& warrior = *settings().GetAutoFightSkillData(1);
    ASSERT_EQ(warrior.size(), 2u);
    EXPECT_EQ(std::tuple(warrior[0].wait, warrior[1].wait, settings().GetAutoFightSkillData(2)->at(0).wait),
              std::tuple(0, 2000, 500));
}

TEST_F(Settings, ThePickFilterListsAndSaves) {
    enter();
    EXPECT_EQ(settings().GetAutoItemList(1, "小瓶"), (std::vector<uint32_t>{1001, 1002}));
    EXPECT_EQ(settings().GetAutoItemList(5, "小瓶").size() + settings().GetAutoItemListEx().size(), 0u);
    // 4711 is dropped on saving, and the rest is written in ascending order whatever the order of
    // the calls.
    for (uint32_t type : {3001, 1001, 4711}) settings().SetAutoItemTakeUp(type, 0);
    settings().SetAutoItemShowName(1002, 0);
    settings().SaveAutoItemData();
    EXPECT_EQ(onDisk("AutoItemForbidTake"), "1001,3001");
    settings().Init();
    EXPECT_FALSE(settings().IsAutoItemTakeUp(3001) || settings().IsAutoItemShowName(1002));
    EXPECT_TRUE(settings().IsAutoItemShowName(3001) && settings().IsAutoItemTakeUp(4711));
    EXPECT_FALSE(settings().IsAutoItemShowName(4711));
}

TEST(SettingsFile, IsWholeWheneverTheGameIsKilled) {
    GameData data;
    // A long text makes each write take longer and shows any cut in the file.
    const std::string log(20000, 'x');
    settings().SetGuildLog(1, log);
    for (int moment = 0; moment < 25; ++moment) {
        const pid_t game = fork();
        if (game == 0) {
            // The child works on its own copy of the memory and never leaves this loop. Each round
            // changes the value, so that there is something new to flush.
            for (int value = 0;; ++value) {
                settings().SetAutoFightPick(1, value);
                base::SettingsFile::flushChanged();
            }
        }
        // The kill comes 2 ms after the fork in the first round and 6.08 ms in the last, to hit
        // different points of a write.
        usleep(2000 + 170 * moment);
        kill(game, SIGKILL);
        waitpid(game, nullptr, 0);
        ASSERT_EQ(onDisk("GuildID_1", "Secret_"), log);
    }
}

}  // namespace
