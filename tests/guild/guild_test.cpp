/*
 * Plays the server to the guild manager and compares what the client does in return. Messages go
 * in as text through hear or as steps of expect, and the result is read back as one text of Lua
 * events, tips and numbered commands. The manager is a single shared object, so many tests join
 * guild 3 first and then build on the state left by their earlier steps. Calls of outcome drop
 * what was collected so far; leave one out and old events turn up in the next comparison.
 */
#include <gmock/gmock.h>

#include "base/clock.h"
#include "guild/guild_mgr.h"
#include "lua/event_manage.h"
#include "role/role_head_blood_ui.h"
#include "skill/auto_game_set_mgr.h"
#include "social/chat_mgr.h"
#include "support/exchanges.h"
#include "support/maps.h"
#include "widgets/texts/qx_label.h"

using engine::Color3;
using testing::ElementsAre;

namespace {

// Prepares the map and the event names before each test. The short names given to start are those
// in the expected texts: guild(RecvJoin,0,0) is a Guild_MsgEvent with its three arguments.
class Guild : public Exchanges {
protected:
    // The first map is a city's, with a siege zone on the start and the four cells to its right.
    Guild() {
        // The zone must be in the map file before start runs. Its columns 20 to 24 are offsets 0
        // to 4 from the start, so a player at offset 4 is on the border and one at 6 is outside.
        engine::PropertyList map = emptyMapFile();
        addMapObject(map, "sme_tag_area", {{"type", 17}, {"rect", "{20,14,24,16}"}});
        program.write("upd/map/1001/1001.map", map.toXml());
        start({{LuaEvent::Guild_MsgEvent, "guild"},
               {LuaEvent::Guild_AttackCity, "cities"},
               {LuaEvent::CHATFRAME_OTHERINFO, "frame"},
               {LuaEvent::UPDATE_RED_POINT_TIP, "dot"}});
    }

    // The player leads guild 3.
    static constexpr const char* ownGuild =
        "ID_COMMAND_GUILD_INFO_MEMBER s_base {dw_id: 3 w_name: 'ours' dw_leaderroleid: 500001 by_level: 1 "
        "n_fund: 19999} "
        "member_list {dw_roleid: 500001 w_name: 'me' n_guildpos: 1 by_level: 10 n_curcontrib: 5 b_online: "
        "true} "
        "member_list {dw_roleid: 7 w_name: 'Ann' n_guildpos: 0 by_level: 30 n_curcontrib: 9} "
        "member_list {dw_roleid: 8 w_name: 'Bob' n_guildpos: 4 by_level: 20 n_curcontrib: 1 b_online: true}";
    // Other tests rely on these numbers: three members with contributions of 5 + 9 + 1 = 15, and a
    // fund of 19999. The events of joining are dropped, so a step that calls this yields an empty
    // text.
    void join() {
        hear(ownGuild);
        outcome();
    }
    void addPlayerOf(int guildId, int64_t id, const ZVMapPoint& offset) {
        addPlayer(id, offset);
        role(id)->setGuild(guildId);
        outcome();
    }
    static Color3 colourOf(int64_t id) {
        return role(id)->getHeadUi()->getRow(RoleHeadBloodUi::nameRow)->getColor();
    }
    std::string log() {
        std::string text;
        for (const auto& entry : guild.GetGuildLog())
            text += entry.name + std::to_string(entry.kind) + entry.text + " ";
        return text;
    }

    GuildMgr& guild = GuildMgr::getInstance();
};

std::string times(int count, const std::string& text) {
    return count == 0 ? "" : text + times(count - 1, text);
}

}  // namespace

TEST_F(Guild, IsFoundAppliedToAndJoined) {
    const char* list =
        "ID_COMMAND_GUILD_AllGuildInfo s_guildinfo {dw_guildid: 3 w_guildname: 'a'} s_guildinfo {dw_guildid: "
        "3}";
    expect({
        {list, "guild(RecvGuildList,0,0)"},
        {"ID_COMMAND_GUILD_GuildRecruitInfo dw_guildid: 3 w_symbol: '<a>\\nb'", "guild(RecvSymbol,3,0)"},
        {[&] { guild.sendJoinGuild(3); }, "1435(dw_roleid: 500001 dw_guildid: 3)"},
        {"ID_COMMAND_GUILD_JoinGuildResult dw_guildid: 3 dw_error: 6",
         "guild(GuildError,#13650,0) tip(#13650)"},
        {"ID_COMMAND_GUILD_JoinGuildResult dw_guildid: 3", "guild(RecvJoin,0,0)"},
    });
    const GuildInfo& listed = *guild.GetSelGuildInfo(3);
    EXPECT_EQ(std::tie(listed.name, listed.symbol, listed.applied), std::tuple("a", "＜a＞\nb", true));
    // A failed withdrawal says nothing, the next one clears the mark. The first message about the
    // own guild greets with a tip and the repeated one doesn't, though both send command 1470.
    expect({
        {"ID_COMMAND_GUILD_RevokeGuildResult dw_error: 1", ""},
        {"ID_COMMAND_GUILD_RevokeGuildResult", "guild(RecvCancelJoin,0,0)"},
        {[&] { EXPECT_FALSE(listed.applied); }, ""},
        {"ID_COMMAND_GUILD_DisagreeJoin dw_roleid: 500001", "guild(RecvRefuseJoin,0,0) tip(#2137)"},
        {"ID_COMMAND_GUILD_AgreeJoinResult dw_roleid: 500001 dw_errorcode: 20", ""},
        {"ID_COMMAND_GUILD_AgreeJoinResult dw_roleid: 500001 dw_guild_id: 3",
         "guild(RecvAgreeJoin,500001,0)"},
        {ownGuild, "dot(2,0) tip(#2136) 1470(map_id: 0)"},
        {ownGuild, "dot(2,0) 1470(map_id: 0)"},
    });
    // The base data has the leader's id but not his name, which is looked up among the members.
    // The 15 is the sum of their contributions.
    const sGuildDesc& own = guild.getGuildDesc();
    EXPECT_EQ(std::tuple(own.leaderName, own.memberCount, guild.GetGuildContribution()),
              std::tuple("me", 3, 15));
    EXPECT_EQ(std::tuple(player().GetGuildName(), player().getGuildPos()), std::tuple("ours", 1));
}

TEST_F(Guild, IsListedAsAppliedToOnlyWhileTheApplicationStands) {
    // Neither entry says whether the player has applied, so a mark that outlives this list must
    // come from the client's own memory. The line break lets another message follow in the same
    // text.
    const std::string list =
        "ID_COMMAND_GUILD_AllGuildInfo s_guildinfo {dw_guildid: 3} s_guildinfo {dw_guildid: 4}\n";
    auto marked = [&] {
        return std::string(guild.GetSelGuildInfo(3)->applied ? "3" : "") +
               (guild.GetSelGuildInfo(4)->applied ? "4" : "");
    };
    // Notes the marks right after the message, then hears a new list and requires the same marks
    // again.
    auto after = [&](const std::string& message) {
        hear(message);
        const std::string before = marked();
        hear(list);
        EXPECT_EQ(marked(), before) << "in a new list";
        return before;
    };
    auto apply = [&](int id, int error) {
        guild.sendJoinGuild(id);
        return after(list + "ID_COMMAND_GUILD_JoinGuildResult dw_guildid: " + std::to_string(id) +
                     " dw_error: " + std::to_string(error));
    };
    const std::string withdrawn = "ID_COMMAND_GUILD_RevokeGuildResult",
                      refused = "ID_COMMAND_GUILD_DisagreeJoin dw_roleid: 500001",
                      failed =
                          "ID_COMMAND_GUILD_AgreeJoinResult dw_roleid: 500001 dw_guild_id: 3 dw_errorcode: ";
    // A refused application marks nothing, and asking again for guild 3 doesn't undo the earlier
    // mark. The refused one to guild 4 isn't taken for the latest either: the withdrawal after it
    // clears 3.
    EXPECT_EQ(apply(3, 6), "");
    EXPECT_EQ(apply(3, 0), "3");
    EXPECT_EQ(apply(3, 6), "3") << "the earlier one stands";
    EXPECT_EQ(apply(4, 6), "3");
    EXPECT_EQ(after(withdrawn), "");
    EXPECT_EQ(after(withdrawn), "");
    apply(3, 0);
    // With 3 and 4 both standing, a withdrawal, which names no guild, takes back the later one and
    // leaves 3.
    EXPECT_EQ(apply(4, 0), "34");
    EXPECT_EQ(after(withdrawn), "3");
    EXPECT_EQ(after("ID_COMMAND_GUILD_DisagreeJoin dw_roleid: 7"), "3");
    EXPECT_EQ(after(refused), "");

    apply(3, 0);
    // Two stand again. The refusal names no guild, so neither mark can be cleared. The failures
    // below do name guild 3: code 21 leaves that application standing, code 20 ends it.
    EXPECT_EQ(apply(4, 0), "34");
    EXPECT_EQ(after(refused), "34") << "by either of them";
    EXPECT_EQ(after(failed + "21"), "34") << "an obstacle that may pass";
    EXPECT_EQ(after(failed + "20"), "4");
}

TEST_F(Guild, KnowsItsLeaderWhenOnlyThePlayerIsTold) {
    // The base data claims nine members but describes one. The counts expected below are of
    // members described, so this message gives 1.
    auto told = [](const std::string& leaderId, const std::string& position) {
        return "ID_COMMAND_GUILD_RoleGuildInfo s_guildbasedata {dw_id: 3 n_membernum: 9 dw_leaderroleid: " +
               leaderId + "} s_guildmemberdata {dw_roleid: 500001 w_name: 'me' n_guildpos: " + position + "}";
    };
    auto state = [&] {
        const sGuildDesc& own = guild.getGuildDesc();
        return std::tuple(own.leaderName, own.memberCount, player().getGuildPos());
    };
    expect({{told("500001", "1"), "1470(map_id: 0)"}});
    EXPECT_EQ(state(), std::tuple("me", 1, 1));
    hear(told("7", "3"));
    EXPECT_EQ(state(), std::tuple("", 1, 3));
    outcome();
    expect(
        {{"ID_COMMAND_GUILD_AllMemberInfo by_data {dw_roleid: 500001 n_guildpos: 2} "
          "by_data {dw_roleid: 7 w_name: 'Ann' n_guildpos: 1}",
          "guild(UpdateMember,0,0)"}});
    EXPECT_EQ(state(), std::tuple("Ann", 2, 2));
    hear(told("7", "3"));
    EXPECT_EQ(state(), std::tuple("Ann", 1, 3));
}

TEST_F(Guild, ChecksNamesAndTextsBeforeSendingThem) {
    // The fund of 19999 is one short: the upgrade is refused until the money change adds 1 and
    // makes it 20000.
    join();
    // An empty text here means a request dropped without a tip: position 3 can't be deleted while
    // 4 can, and an empty position name isn't sent. Ann is a member already, but ann in small
    // letters is somebody else.
    expect({
        {[&] {
             // One Chinese character takes three bytes in UTF-8 and is refused, whereas the two
             // letters ab pass, so it is characters that are counted. The hundred characters
             // accepted further down are 300 bytes.
             for (auto name : {"", "帮", "一二三四五六七八", "a b"}) guild.sendCreateGuild(name, 5);
         },
         "tip(#2047) tip(#13388) tip(#13388) tip(#189)"},
        {[&] { guild.sendCreateGuild("ab", 5); }, R"(1438(n64_itemid: 5 w_guildname: "ab"))"},
        {[&] { guild.sendModifyGuild(times(101, "字")), guild.sendGuildBring(times(101, "a")); },
         "tip(#13023) tip(#13026)"},
        {[&] {
             guild.sendModifyGuild(times(100, "字"));
             EXPECT_THAT(sentCommands(), ElementsAre(1445));
         },
         ""},
        {"ID_COMMAND_GUILD_ChangeTenetResult w_tenet: 'a'",
         "guild(RecvModifyNotice,0,0) frame(EditGuildNotice,,0)"},
        {[&] { guild.sendUpgradeGuild(); }, "tip(#13020)"},
        {"ID_COMMAND_GUILD_MoneyChange n_changevalue: 1", ""},
        {[&] { guild.sendUpgradeGuild(); }, "1442(e_type: 0)"},
        {[&] { guild.sendGuildAppoint(ownId, 2), guild.sendGuildAppoint(7, 2); },
         "tip(#13024) 1447(dw_roleid: 7 e_pos: 2)"},
        {[&] { guild.DoDelPosName(3), guild.DoEditPosName("", 1), guild.DoEditPosName("a", 14); }, ""},
        {[&] { guild.DoDelPosName(4), guild.DoCreatePosName("a"); },
         R"(1474(edit_type: 2 dw_pos: 4) 1474(edit_type: 0 w_posname: "a"))"},
        {[&] { guild.InvatePlayerJoinGuildWithName("Ann"), guild.InvatePlayerJoinGuildWithName("ann"); },
         R"(guild(HadedMember,0,0) 1460(w_name: "ann"))"},
        {[&] {
             // The chat has learnt the name with a control character in it. Typed with U+FFFD in
             // that place, it is sent in the spelling the chat knows.
             ChatMgr::getInstance().AddPlayerNameAndID(8, "ann\x01");
             guild.InvatePlayerJoinGuildWithName("ann\uFFFD");
         },
         R"(1460(w_name: "ann\001"))"},
    });
    EXPECT_EQ(std::tuple(guild.getMaxMoney(0), guild.getMaxMoney(1), guild.getMaxMoney(4)),
              std::tuple(100, 10000, 100));
}

TEST_F(Guild, SortsItsMembers) {
    join();
    EXPECT_THAT(guild.getMember(), ElementsAre(ownId, 8, 7));
    // One row per mode. Mode 1 puts the highest level first (30, 20, 10), 2 goes by position with
    // 0 last (1, 4, 0), 3 starts at the lowest contribution (1, 5, 9) and 4 puts those online
    // first.
    const std::vector<int64_t> orders[] = {
        {7, 8, ownId}, {7, 8, ownId}, {ownId, 8, 7}, {8, ownId, 7}, {ownId, 8, 7}};
    for (int mode = 0; mode < 5; ++mode) {
        guild.SetMemberSort(mode);
        EXPECT_EQ(guild.getMember(), orders[mode]) << mode;
    }
    hear(
        "ID_COMMAND_GUILD_UpdateMemberInfo dw_guild_id: 3 by_data {dw_roleid: 1 n_guildpos: 14} by_data "
        "{dw_roleid: 2 n_guildpos: 3}");
    std::vector<int64_t> ids;
    guild.GetPosSoldMember(ids);
    EXPECT_THAT(ids, ElementsAre(ownId, 2, 7, 8));

    // Numbers that don't fit into a byte.
    hear(
        "ID_COMMAND_GUILD_AllMemberInfo by_data {dw_roleid: 1 n_guildpos: 2 by_level: 100 n_curcontrib: 300 "
        "b_online: true} "
        "by_data {dw_roleid: 2 n_guildpos: 3 by_level: 500 n_curcontrib: 1000} "
        "by_data {dw_roleid: 3 n_guildpos: 1 by_level: 210 n_curcontrib: 50}");
    // Cut to a byte, a contribution of 300 would be 44 and come ahead of 50 in mode 3. As signed
    // bytes, the levels 500 and 210 would be negative and fall behind 100 in mode 1.
    const std::vector<int64_t> wideOrders[] = {{1, 2, 3}, {2, 3, 1}, {3, 1, 2}, {3, 1, 2}, {1, 2, 3}};
    for (int mode = 0; mode < 5; ++mode) {
        guild.SetMemberSort(mode);
        EXPECT_EQ(guild.getMember(), wideOrders[mode]) << mode;
    }
}

TEST_F(Guild, FollowsMembersAndPositions) {
    join();
    const std::string four =
        "ID_COMMAND_GUILD_AllPosInfo by_pos_data {n_guildpos: 0 w_posname: 'p0'} by_pos_data {n_guildpos: 1 "
        "w_posname: 'p1'} "
        "by_pos_data {n_guildpos: 2 w_posname: 'p2'} by_pos_data {n_guildpos: 3 w_posname: 'p3'} by_pos_data "
        "{n_guildpos: 14 w_posname: 'x'} ";
    // When position 4 is gone from the list, Bob drops to 0, which is why the members are updated
    // too. An appointment to 14 and news of guild 4 are ignored. Role 9 comes twice in one
    // message: he is added, then updated with his name. Bob's second dismissal finds no member, so
    // it has no name to give and makes no log entry.
    expect({
        {four + "by_pos_data {n_guildpos: 4 w_posname: 'p4'}", "guild(UpdateAllPosName,0,0)"},
        {four + "ierror: 2", "guild(ChangePosNameError,2,0)"},
        {four, "guild(UpdateAllPosName,0,0) guild(UpdateMember,0,0)"},
        {[&] { EXPECT_EQ(guild.GetMemberData(8)->position, 0); }, ""},
        {"ID_COMMAND_GUILD_AppointmentResult dw_dstroleid: 7 e_guildpos: 3",
         "guild(UpdateOneMenber,7,0) tip(Ann#13033p3)"},
        {"ID_COMMAND_GUILD_AppointmentResult dw_dstroleid: 7 e_guildpos: 14", ""},
        {"ID_COMMAND_GUILD_UpdateMemberInfo dw_guild_id: 4 by_data {dw_roleid: 9}", ""},
        {"ID_COMMAND_GUILD_UpdateMemberInfo dw_guild_id: 3 by_data {dw_roleid: 9} by_data {dw_roleid: 9 "
         "w_name: 'Cy'}",
         "guild(addOneMenber,9,0) guild(UpdateOneMenber,9,0)"},
        {"ID_COMMAND_GUILD_ContributionChange dw_roleid: 7 n_contribution: 2", ""},
        {"ID_COMMAND_GUILD_TrunoverResult dw_srcroleid: 500001 dw_dstroleid: 7 dst_name: 'Ann'",
         "guild(RecvChangeLeader,Ann,me)"},
        {[&] { EXPECT_EQ(player().getGuildPos(), 2); }, ""},
        {"ID_COMMAND_GUILD_RolePositionChange dw_roleid: 500001 dw_guildid: 3 e_guildpos: 3",
         "1054(e_type: 9) 1440()"},
        {"ID_COMMAND_GUILD_LeaveResult dw_srcroleid: 9", "guild(NewGuildLog,Cy,1) guild(RecvLeave,9,0)"},
        {"ID_COMMAND_GUILD_FireMember dw_dstroleid: 8 role_name: 'Ann'",
         "guild(NewGuildLog,Bob,2) guild(FireMember,Bob,Ann) guild(RecvFire,8,Ann)"},
        {"ID_COMMAND_GUILD_FireMember dw_dstroleid: 8 role_name: 'Ann'",
         "guild(FireMember,,Ann) guild(RecvFire,8,Ann)"},
    });
    // Three members, one more and two gone make 2. The sum became 15 - 9 + 2 = 8 when Ann's
    // contribution changed to 2, and Bob's 1 stays in it after he has gone.
    EXPECT_EQ(std::tuple(guild.getGuildDesc().memberCount, guild.GetGuildContribution()), std::tuple(2, 8));
}

TEST_F(Guild, IsLeftInFourWays) {
    // The last way, a position change that names guild 0, is silent, yet it has to clear the same
    // state as the others.
    const Step ways[] = {
        {"ID_COMMAND_GUILD_LeaveResult dw_srcroleid: 500001", "dot(11,0) guild(RecvLeave,500001,0)"},
        {"ID_COMMAND_GUILD_FireMember dw_dstroleid: 500001 role_name: 'Ann'",
         "dot(11,0) guild(RecvFire,500001,Ann)"},
        {"ID_COMMAND_GUILD_DissolutionResult", "dot(11,0) guild(GuildDestory,0,0) tip(#13651)"},
        {"ID_COMMAND_GUILD_RolePositionChange dw_roleid: 500001 dw_guildid: 0", ""},
    };
    for (const Step& way : ways) {
        hear(
            "ID_COMMAND_GUILD_TenetInfo w_guildtenet: 'a'\nID_COMMAND_GUILD_WantJoinList s_joindata "
            "{dw_roleid: 9}");
        join();
        hear("ID_COMMAND_GUILD_MakeFriendRequest guild_id: 4");
        outcome();
        // Starts the run through the applicants without letting it send. Once the guild is left, a
        // full second of it must send nothing for role 9.
        guild.AgreeToJoinGuildALL();
        expect({way, {[&] { guild.RunAgreeAllJoin(1); }, ""}});
        EXPECT_EQ(guild.getGuildDesc().id + player().getGuildID(), 0u);
        EXPECT_EQ(guild.getBoradCast() + player().GetGuildName(), "");
        EXPECT_FALSE(guild.IsMyGuildMember(7));
    }
}

TEST_F(Guild, KeepsTheLastFiftyEntriesOfEachLogOnTheDevice) {
    // Entries are parted by full stops and their fields by commas: time, name, kind, text. The
    // middle entry has a field too many and is dropped; the kind x of the last one reads as 0.
    AutoGameSetMgr::getInstance().SetGuildLog(3, "t,old,0,.t,a,b,1,c.t,older,x,by");
    join();
    // The name holds both separators. They are stored full width, or this entry would fall apart
    // when read back.
    hear("ID_COMMAND_GUILD_JoinBroad dw_roleid: 9 w_rolename: 'J.R,'");
    guild.initData();
    join();
    EXPECT_EQ(log(), "old0 older0by J．R，0 ");
    // Three entries and 49 more are 52, so the two oldest go and this name leads the remaining
    // fifty.
    for (int i = 0; i < 49; ++i) guild.SaveGuildLog("n", 1);
    EXPECT_EQ(log(), "J．R，0 " + times(49, "n1 "));

    hear(
        "ID_COMMAND_GUILD_RolePositionChange dw_roleid: 500001\nID_COMMAND_GUILD_INFO_MEMBER s_base {dw_id: "
        "4}");
    EXPECT_EQ(log(), "") << "another guild's";
}

TEST_F(Guild, DecidesOnApplicants) {
    // Applicant 1 stands on the map, so his acceptance can be seen on his role; applicant 2 is
    // known from the list alone.
    addPlayerOf(0, 1, {2, 0});
    join();
    // The seconds are copied because the step runs after pass has returned.
    auto pass = [&](float seconds) { return [&, seconds] { guild.RunAgreeAllJoin(seconds); }; };
    const std::string decided =
        "ID_COMMAND_GUILD_AgreeJoinResult dw_guild_id: 3 guild_name: 'ours' dw_roleid: ";
    // The first applicant is answered at once, the second after a further 0.2 + 0.1 seconds, and
    // then the queue is empty. Refusals show the name b from the list. At position 0 the player
    // may not decide and gets a tip instead.
    expect({
        {"ID_COMMAND_GUILD_WantJoinList s_joindata {dw_roleid: 1} s_joindata {dw_roleid: 2 w_name: 'b'}",
         "guild(RecvJoinList,0,0)"},
        {[&] { guild.AgreeToJoinGuildALL(), guild.RunAgreeAllJoin(0.01f); },
         "1453(dw_roleid: 1 b_applyall: true)"},
        {pass(0.2f), ""},
        {pass(0.1f), "1453(dw_roleid: 2 b_applyall: true)"},
        {pass(1), ""},
        {decided + "1", ""},
        {decided + "2 dw_errorcode: 21", "guild(GuildError,b#2142,0) tip(b#2142)"},
        {decided + "2 dw_errorcode: 20", "guild(GuildError,b#13402,0) tip(b#13402)"},
        {[&] { guild.sendSomebodyJoin(0, 1), guild.sendSomebodyJoin(2, 2); },
         "1453(dw_roleid: 2 b_applyall: false)"},
        {[&] { player().setGuildPos(0), guild.sendSomebodyJoin(2, 0); }, "tip(#13025)"},
    });
    EXPECT_TRUE(guild.getWantJoinList().empty());
    EXPECT_EQ(std::tuple(guild.getGuildDesc().memberCount, role(1)->GetGuildName()), std::tuple(4, "ours"));
}

TEST_F(Guild, AnswersOnlyInvitationsThatStand) {
    const std::string invitation = "ID_COMMAND_GUILD_InvatePlayerResult dw_srcroleid: 7 dw_guildid: ";
    // Guild 0 is no invitation, and the second one from guild 3 doesn't stack: after a single
    // refusal, accepting it sends nothing. The dot stays lit at that refusal, for guild 4 still
    // waits. Once the player has a guild, accepting gives an event and no command. The last
    // message has the player as its source, so it is about an invitation of his own.
    expect({
        {invitation + "0", ""},
        {invitation + "3", "dot(2,1)"},
        {invitation + "3", "dot(2,1)"},
        {invitation + "4", "dot(2,1)"},
        {[&] { guild.RefuseToJoinGuild(3); }, "dot(2,1) 1461(dw_error: 1 dw_dstroleid: 7 dw_dstguildid: 3)"},
        {[&] { guild.ApplyToJoinGuild(3); }, ""},
        {[&] { guild.ApplyToJoinGuild(4); }, "1461(dw_error: 0 dw_dstroleid: 7 dw_dstguildid: 4)"},
        {[&] { join(); }, ""},
        {invitation + "5", ""},
        {[&] { guild.ApplyToJoinGuild(5); }, "guild(YouHadGuild,0,0)"},
        {"ID_COMMAND_GUILD_InvatePlayerResult dw_srcroleid: 500001", "guild(RecvReplyInvate,0,0)"},
    });
}

TEST_F(Guild, TellsWhyTheServerRefuses) {
    auto refusal = [](int code) {
        return "ID_COMMAND_GUILD_FailedDisposal dw_error: " + std::to_string(code);
    };
    auto told = [](const std::string& text) { return "guild(GuildError," + text + ",0) tip(" + text + ")"; };
    // Codes 0 and 20 are passed over. 10 and 195 have an event of their own, 195 without a tip. 7
    // and 193 have no text, so the bare number is shown.
    expect({{refusal(0), ""},
            {refusal(20), ""},
            {refusal(10), "guild(ChangePosNameError,10,0) tip(#13398)"},
            {refusal(195), "guild(ChangePosNameError,195,0)"},
            {refusal(7), told("Guild Error 7")},
            {refusal(193), told("Guild Error 193")}});
    const std::pair<int, int> texts[] = {{5, 13397},   {12, 13400},  {14, 13401},  {28, 13410},
                                         {30, 13411},  {36, 13413},  {47, 13421},  {51, 13423},
                                         {62, 13426},  {70, 13427},  {83, 13431},  {91, 13433},
                                         {105, 13439}, {169, 13499}, {182, 13502}, {192, 13505}};
    for (const auto& [code, id] : texts) expect({{refusal(code), told("#" + std::to_string(id))}});
}

TEST_F(Guild, MakesAlliesAndEnemies) {
    join();
    // A request naming the player's own guild 3 confirms his own offer, hence a tip and no dot.
    // Hostility between 8 and 9 updates the display but isn't logged, as guild 3 has no part in
    // it. Guild 5 is no friend, so ending that friendship does nothing; ending the one with 4 logs
    // its name f although the message carries just the id.
    expect({
        {"ID_COMMAND_GUILD_SocialGuildList guild_list {guild_id: 5 guild_name: 'e' social_type: 2}", ""},
        {"ID_COMMAND_GUILD_MakeFriendRequest guild_id: 3", "tip(结盟邀请已经发送成功)"},
        {"ID_COMMAND_GUILD_MakeFriendRequest guild_id: 4", "dot(11,1)"},
        {"ID_COMMAND_GUILD_MakeFriendRequest guild_id: 5", "dot(11,1)"},
        {[&] {
             // Guild 5 is listed as an enemy, and nothing is sent for it; 4 gets its answer.
             for (int id : {5, 4}) guild.SendMakeGuildFriendAnswer(id, true);
         },
         "1478(guild_id: 4 b_agree: true)"},
        {"ID_COMMAND_GUILD_MakeFriendResult ierror: 2",
         "guild(DoMakeFriendError,2,0) guild(UpdateGuildSocial,0,0)"},
        {"ID_COMMAND_GUILD_MakeFriendResult a_guild_id: 4 a_guild_name: 'f' b_guild_id: 3",
         "guild(NewGuildLog,f,3) guild(UpdateGuildSocial,0,0)"},
        {"ID_COMMAND_GUILD_MakeHostileResult guild_id: 8 b_guild_id: 9", "guild(UpdateGuildSocial,0,0)"},
        {"ID_COMMAND_GUILD_MakeHostileResult guild_id: 3 b_guild_id: 6 b_guild_name: 'g'",
         "guild(NewGuildLog,g,5) guild(UpdateGuildSocial,0,0)"},
        {"ID_COMMAND_GUILD_DelFriendResult guild_id: 5", ""},
        {"ID_COMMAND_GUILD_DelFriendResult guild_id: 4 ierror: 1", "guild(DoMakeFriendError,1,0)"},
        {"ID_COMMAND_GUILD_DelFriendResult guild_id: 4",
         "guild(NewGuildLog,f,4) guild(UpdateGuildSocial,0,0)"},
        {"ID_COMMAND_GUILD_DelHostileResult guild_id: 5",
         "guild(NewGuildLog,e,6) guild(UpdateGuildSocial,0,0)"},
    });
    EXPECT_TRUE(guild.GetFriendGuild().empty() && guild.GetInvateFriendGuildData().empty());
    EXPECT_EQ(guild.GetHostileGuild().at(0).id, 6u);
}

TEST_F(Guild, NamesAnotherGuildAsTheServerDoes) {
    join();
    // In a raw string it is the message parser, not the compiler, that turns \001 into a control
    // character. Guilds 5 and 6 differ in that character alone, 7 and 8 in the width of their
    // brackets.
    hear(R"(ID_COMMAND_GUILD_AllGuildInfo s_guildinfo {dw_guildid: 5 w_guildname: "us\001"}
            s_guildinfo {dw_guildid: 6 w_guildname: "us\002"} s_guildinfo {dw_guildid: 7 w_guildname: "<us>"}
            s_guildinfo {dw_guildid: 8 w_guildname: "＜us＞"})");
    outcome();
    // Passes the name as the client lists it. The command must carry the server's bytes, so the
    // listed names have to stay distinct enough to be turned back.
    const auto declareWarOn = [&](uint32_t id) {
        return [this, id] { guild.SendAddHostileGuild(guild.GetSelGuildInfo(id)->name); };
    };
    expect({
        {declareWarOn(5), R"(1483(w_guildname: "us\001"))"},
        {declareWarOn(6), R"(1483(w_guildname: "us\002"))"},
        {declareWarOn(7), R"(1483(w_guildname: "<us>"))"},
        {declareWarOn(8), R"(1483(w_guildname: "\357\274\234us\357\274\236"))"},
        {[&] { guild.SendMakeGuildFriend("typed"); }, R"(1476(w_guildname: "typed"))"},
    });
}

TEST_F(Guild, FollowsASiegeToItsWinner) {
    join();
    // Left open after guild 4, the holder, so that a step can add the war's fields before it
    // closes the brace.
    const std::string city =
        "ID_COMMAND_CITY_GUILD_LIST list {map_id: 0} list {map_id: 1002 guild_id: 4 guild_name: 'h' ";
    const char* listed = "cities(GetAllGuildAttactList,0,0)";
    auto titles = [&] { return guild.GetWinnerCityName(3) + "|" + guild.GetWinnerCityName(4); };
    expect({{city + "}", listed},
            {"ID_COMMAND_CITY_GUILD_SIGN_UP map_id: 1002", "frame(CityGuilfSignUP,ours,青石镇争夺战)"}});
    EXPECT_EQ(titles(), "|[青石镇争夺战]");
    expect({{city + "in_war: true temp_guild_id: 3}", listed},
            {[&] { guild.sendDestroyGuild(); }, "guild(GuildAttactNotDestory,0,0)"}});
    EXPECT_TRUE(guild.IsAttackBegin());
    expect({{city + "}", listed}, {[&] { guild.sendDestroyGuild(); }, "1462(dw_npcid: 0)"}});
    EXPECT_FALSE(guild.IsAttackBegin());
    EXPECT_EQ(titles(), "[落叶林]|") << "until the winner is told";
    // The winner's message changes the title, and the row over the player's own head follows.
    // Cancelling takes it away again.
    hear("ID_COMMAND_CITY_WAR_WIN_GUILD map_id: 1 guild_id: 3");
    EXPECT_EQ(titles(), "[青石镇争夺战]|");
    EXPECT_EQ(player().getHeadUi()->getRow(RoleHeadBloodUi::cityRow)->getString(), "[青石镇争夺战]");
    hear("ID_COMMAND_GUILD_CITY_WAR_CANCEL map_id: 1 guild_id: 3");
    EXPECT_EQ(titles(), "|");
}

TEST_F(Guild, UnderSiegeColoursTheNamesInTheZone) {
    // Of the player's guild, none, the holder's on the zone's border, an attacker's, another; and one
    // outside.
    const std::pair<int, int> guildsAndPlaces[] = {{3, 1}, {0, 2}, {4, 4}, {5, 3}, {6, 3}, {4, 6}};
    int64_t id = 10;
    for (const auto& [guildId, x] : guildsAndPlaces) addPlayerOf(guildId, ++id, {x, 0});
    const Color3 usual = colourOf(11), green{0, 255, 0}, blue{0, 0, 255}, gold{215, 165, 0}, odd{255, 0, 128};
    auto colours = [&] {
        guild.UpdateAllPlayerSBKNameColor();
        std::vector<Color3> all{colourOf(ownId)};
        for (int other = 11; other <= 16; ++other) all.push_back(colourOf(other));
        return all;
    };
    const std::string city =
        "ID_COMMAND_CITY_GUILD_LIST list {map_id: 1001 guild_id: 4 join_list {guild_id: 5} in_war: ";
    hear(city + "true}");
    // Without a guild, the player's name alone changes. After joining, his guild turns blue, the
    // holder gold, and the attacker and the guildless green; 15 takes no part and 16 is outside
    // the zone.
    EXPECT_THAT(colours(), ElementsAre(green, usual, usual, usual, usual, usual, usual));
    EXPECT_TRUE(guild.IsInSBKWar());
    join();
    EXPECT_THAT(colours(), ElementsAre(blue, blue, green, gold, green, usual, usual));
    hear("ID_COMMAND_CITY_GUILD_SIGN_UP map_id: 1001");
    // The parts of a colour are held to 0 to 255: 300 becomes 255 and -5 becomes 0, which gives
    // odd.
    guild.SetSBKFightColour(2, 2, 300, -5, 128);
    EXPECT_THAT(colours(), ElementsAre(blue, blue, gold, gold, gold, odd, usual));
    hear(city + "false}");
    // The end of the war restores the names by itself; no update is called here.
    EXPECT_EQ(colourOf(13), usual);
    EXPECT_FALSE(guild.IsInSBKWar());
}

TEST_F(Guild, AtWarColoursNamesAndReminds) {
    addPlayerOf(3, 11, {2, 0});
    addPlayerOf(4, 12, {3, 0});
    addPlayerOf(5, 13, {4, 0});
    const Color3 usual = colourOf(12);
    const std::string war =
        "ID_COMMAND_GUILD_WAR_UPDATE guild_war_ {guild_id_1: 4 guild_name_1: 'e' guild_id_2: 3 "
        "guild_name_2: 'ours' end_time: " +
        std::to_string(timeout_gettime() + 900) + "}";
    // Heard before joining, this is a war between others. After joining, the same message brings
    // no second report.
    expect({{war, "frame(OtherGuildWarStart,e,ours)"}, {[&] { join(); }, ""}, {war, ""}});
    guild.SetGuildFightColour(2, -1, 256, 10);
    guild.UpdateGuildWarNameColor();
    // The second pair of brackets keeps the commas in the braces from splitting the macro's
    // arguments.
    EXPECT_THAT((std::vector{colourOf(ownId), colourOf(11), colourOf(12), colourOf(13)}),
                ElementsAre(Color3{0, 0, 255}, Color3{0, 0, 255}, Color3{0, 255, 10}, usual));

    // 900 less 600 is 300; the pattern admits a little less because the clock runs on. The same
    // limit isn't reported twice.
    guild.ReportGuildWarInfo(600);
    EXPECT_THAT(outcome(), testing::MatchesRegex(R"(frame\(GuilfWarStart,e,(2..|300)\))"));
    expect({{[&] { guild.ReportGuildWarInfo(600); }, ""},
            {war + " b_del_: true", "frame(GuilfWarEnd,e,0) guild(NewGuildLog,e,8)"}});
    EXPECT_EQ(colourOf(12), usual);
    hear(war);
    EXPECT_THAT(outcome(), testing::MatchesRegex(R"(frame\(GuilfWarStart,e,...\) guild\(NewGuildLog,e,7\))"));
}
