// Teams, friends, titles and looking at others.
#include <gmock/gmock.h>

#include "item/package_manager.h"
#include "item/remote_role_state_mgr.h"
#include "lua/event_manage.h"
#include "role/name_mgr2.h"
#include "social/chat_mgr.h"
#include "social/social_mgr.h"
#include "social/team_mgr.h"
#include "social/title_mgr.h"
#include "support/exchanges.h"

using testing::ElementsAre;

namespace {

// Each script is a list of steps that pairs a server message in text form, or a function to run,
// with the text of the client's whole response. In that text a label such as state(...) is a Lua
// event, tip(...) is a line shown to the player, and a number such as 1820(...) is a command sent
// to the server. Steps build on the state left by earlier ones, so they can't be reordered freely.
class Team : public Exchanges {
protected:
    // Hides the start of the base class and hands it the labels under which events are noted.
    // UPDATE_TEAM_LIST, for instance, appears as list(...), so changing a label means changing the
    // expected texts of the tests below as well.
    void start() {
        Exchanges::start({{LuaEvent::UPDATE_TEAM_STATE, "state"},
                          {LuaEvent::UPDATE_TEAM_LEADER, "leader"},
                          {LuaEvent::UPDATE_TEAM_LIST, "list"},
                          {LuaEvent::UPDATE_AnyRoleHead_HP, "life"},
                          {LuaEvent::UPDATE_TEAM_APPLYINFO, "applied"},
                          {LuaEvent::UPDATE_NEARTEAM_INFO, "near"},
                          {LuaEvent::UPDATE_RED_POINT_TIP, "dot"}});
    }
    // The name follows from the id, so role 2 appears as m2 in tips. Passing other fields replaces
    // the default, so b_online is then absent unless given again. The line break ends the message,
    // as one text may hold several.
    static std::string member(int id, const std::string& fields = "b_online: true") {
        const std::string number = std::to_string(id);
        return "ID_COMMAND_Team_MemberInfo dw_roleid: " + number + " w_name: 'm" + number + "' " + fields +
               "\n";
    }
    // Of the members from 1 on.
    void form(int64_t leader, int members) {
        // The leader goes first because a member told before any leader isn't yet counted as a
        // team member. The leader may be the player, who isn't among the ids from 1 to members.
        hear("ID_COMMAND_Team_SetInfo dw_teamid: 4 dw_leader_id: " + std::to_string(leader));
        for (int id = 1; id <= members; ++id) hear(member(id));
        // Drops what forming the team has caused, so that the next check sees just its own
        // effects. That is why a step that calls form(1, 2) expects an empty text.
        outcome();
    }
    std::vector<int64_t> ids() const {
        std::vector<int64_t> ids;
        for (const tagTeammateData& member : team.getTeammates()) ids.push_back(member.n64RoleID);
        return ids;
    }

    TeamMgr& team = TeamMgr::getInstance();
};

using Friends = Exchanges;
using Titles = Exchanges;
using Others = Exchanges;

}  // namespace

TEST_F(Team, FollowsItsMembers) {
    start();
    // The same message has different effects depending on what is known: the first about role 1
    // adds it, later ones update it, and one about the player's own role does nothing. Role 2
    // comes first as an addition with b_leader set, and the leader event follows when that message
    // is repeated. Firing the unknown role 9 leaves no trace.
    expect({
        {"ID_COMMAND_Team_Destroy", ""},
        {member(ownId), ""},
        {member(1), "state(AddMember,1) life(1)"},
        {[&] { EXPECT_FALSE(team.IsMyTeamMember(1)) << "without a leader"; }, ""},
        {"ID_COMMAND_Team_SetInfo dw_teamid: 4 dw_leader_id: 1", "list(TurnPageOne)"},
        {member(2, "b_leader: true"), "state(AddMember,2) life(2)"},
        {member(2, "b_leader: true"), "leader(2) life(2)"},
        {"ID_COMMAND_Team_MemberInfo dw_roleid: 1 w_name: 'other'", "state(UpdateMember,1) life(1)"},
        {"ID_COMMAND_Team_MemberOnline dw_roleid: 1", "state(UpdateMember,1) tip(other#223)"},
        {"ID_COMMAND_Team_MemberInfo dw_roleid: 1", "state(UpdateMember,1) life(1)"},
        {"ID_COMMAND_WORD_SingleRemoteAttChange dw_roleid: 1 e_type: 9 n_value: 40", "life(1)"},
        {"ID_COMMAND_Team_MemberPos dw_roleid: 1 dw_mapid: 1002 f_x: 5 f_z: 6", ""},
        {"ID_COMMAND_Team_MapTeamInfo n_teamnum: 5 s_data {dw_leaderid: 0} s_data {dw_leaderid: 8}",
         "near()"},
        {"ID_COMMAND_Team_Fire dw_destroleid: 1 dw_error: 25", "tip(Team Unknow Error : 25)"},
        {"ID_COMMAND_Team_Create dw_error: 17", "tip(#212)"},
        {"ID_COMMAND_Team_Fire dw_destroleid: 9", ""},
        {"ID_COMMAND_Team_Fire dw_destroleid: 2", "state(DelMember,2) tip(m2#237)"},
    });
    // Each value comes from a different message: 40 from the attribute change, 1002 and 6 from the
    // position. The name "other" has outlived a later member message without w_name, so an absent
    // name must not clear the known one.
    const tagTeammateData& one = *team.get_teammate_data(1);
    EXPECT_EQ(std::tie(one.strName, one.n64HP, one.dwMapID, one.fZ), std::tuple("other", 40, 1002u, 6));
    // The message announced five teams but carried two, one of them with leader 0. That one is
    // skipped, so leader 8 is at index 0, and index 1 as well as -1 yield null.
    EXPECT_EQ(team.GetNearTeamInfo(0)->n64LeaderID, 8);
    EXPECT_FALSE(team.GetNearTeamInfo(1) || team.GetNearTeamInfo(-1));
    // Role 500001 is the player, so being fired ends the whole team instead of removing one
    // member.
    expect({{"ID_COMMAND_Team_Fire dw_destroleid: 500001", "list() tip(#216)"}});
    // Adding the two unsigned numbers checks in one comparison that both the team id and the
    // member count are back at 0.
    EXPECT_EQ(team.getTeamId() + team.get_teammate_num(), 0u);
}

TEST_F(Team, PutsANewLeaderFirst) {
    start();
    form(1, 4);
    expect({{"ID_COMMAND_Team_ChangeLeader dw_newleaderid: 4", "leader(4) tip(m4#219)"}});
    // The new leader trades places with the first member and the others stay put: 1, 2, 3, 4
    // becomes 4, 2, 3, 1.
    EXPECT_THAT(ids(), ElementsAre(4, 2, 3, 1));
    EXPECT_EQ(team.GetLeaderName(), "m4");
    // Every Leave message names the leader after the departure. A leader event comes just when
    // that differs from the current one, and it precedes the removal. When role 3 goes, the player
    // takes over and gets a tip of its own without a name.
    expect({
        {"ID_COMMAND_Team_Leave dw_roleid: 4 dw_leaderid: 3",
         "leader(3) state(DelMember,4) tip(m4#222) tip(m3#219)"},
        {"ID_COMMAND_Team_Leave dw_roleid: 1 dw_leaderid: 3", "state(DelMember,1) tip(m1#222)"},
        {"ID_COMMAND_Team_Leave dw_roleid: 2 dw_leaderid: 3", "state(DelMember,2) tip(m2#222)"},
        {"ID_COMMAND_Team_Leave dw_roleid: 3 dw_leaderid: 500001",
         "leader(500001) state(DelMember,3) tip(m3#222) tip(#218)"},
        {"ID_COMMAND_Team_Destroy", "list() tip(#217)"},
    });
}

TEST_F(Team, AsksOnlyForWhatThePlayerMay) {
    start();
    // Invitations carry the player's own name as w_selfrolename, so it must be set before the
    // script runs.
    player().setName("me");
    // The steps go through three situations: without a team, in a team led by role 1, and as
    // leader. What isn't allowed ends in a tip or in nothing at all, and no command is sent. An id
    // of -1 stands for a role known by name alone; that invitation is sent with w_rolename. The
    // last step has twelve members, which is too many to invite another.
    expect({
        {[&] { team.ChangerTeamLeader(1); }, ""},
        {[&] { team.CreateTeam(); }, "1831()"},
        {[&] { team.ApplyJoinTeam(1); }, "1824(dw_applyid: 1)"},
        {[&] { team.MakeTeammate(ownId, ""); }, ""},
        {[&] { team.MakeTeammate(9, ""); }, R"(1820(dw_destroleid: 9 w_selfrolename: "me"))"},
        {[&] { form(1, 2); }, ""},
        {[&] { team.CreateTeam(), team.DestroyTeam(), team.MakeTeammate(9, ""); }, ""},
        {[&] { team.KickMember(2), team.ChangerTeamLeader(2); }, "tip(#203) tip(#203)"},
        {[&] { team.ApplyJoinTeam(1), team.ApplyJoinTeam(9); }, "tip(#201) tip(#202)"},
        {[&] { team.MakeTeammate(-1, "x"); },
         R"(tip(#13043) 1820(dw_destroleid: -1 w_rolename: "x" w_selfrolename: "me"))"},
        {[&] {
             // A control character in a name has to reach the server unchanged, since the name is
             // what identifies the invited role here. It is written as \001 in the expected text.
             ChatMgr::getInstance().AddPlayerNameAndID(8, "x\x01");
             team.MakeTeammate(-1, ChatMgr::getInstance().GetPlayerNameWithID(8));
         },
         R"(tip(#13043) 1820(dw_destroleid: -1 w_rolename: "x\001" w_selfrolename: "me"))"},
        {[&] { form(ownId, 2), hear(member(2, "")), outcome(); }, ""},
        {[&] { team.KickMember(9), team.KickMember(2); }, "1826(dw_srcroleid: 500001 dw_destroleid: 2)"},
        {[&] {
             // One id for each answer: 9 isn't a member, 2 was last reported without b_online and
             // so can't lead, and 1 is a member online, for whom the command is sent.
             for (int id : {9, 2, 1}) team.ChangerTeamLeader(id);
         },
         "tip(#205) tip(#206) 1827(dw_newleader: 1)"},
        {[&] { team.MakeTeammate(1, ""), team.DestroyTeam(); }, "tip(#201) 1829()"},
        {[&] { form(ownId, 12), team.MakeTeammate(99, ""); }, "tip(#200)"},
    });
}

TEST_F(Team, KeepsRequestsUntilTheyAreAnswered) {
    start();
    addPlayer(7, {2, 0});
    // Puts the player in a guild whose name has full-width brackets, with role 7 as a fellow
    // member. Role 8 stays outside, which is what separates the two invitations below.
    hear("ID_COMMAND_GUILD_INFO_MEMBER s_base {dw_id: 3 w_name: '＜天下＞'} member_list {dw_roleid: 7}");
    outcome();
    // Left open at the end: a step appends the leader's id here, and the guild name with the
    // closing brace to the application below.
    const std::string invitation = "ID_COMMAND_Team_InviteYouJoin dw_destroleid: 500001 dw_leaderid: ";
    const std::string application = "ID_COMMAND_Team_PlayerApplyYou s_roledata {dw_roleid: 9 guild_name: ";
    // A request is either answered at once or kept with a red dot. With guild members allowed,
    // role 7 and an applicant of the same guild name are accepted, while role 8 and an applicant
    // without a guild must wait. The name with ASCII brackets counts as another guild. Becoming
    // leader drops the waiting requests, and SetAllowTeam then accepts everyone's application.
    // Angle brackets in a name are replaced before it is shown in a tip.
    expect({
        {invitation + "500001", "tip(#13043)"},
        {invitation + "7", "dot(6,1)"},
        {[&] { team.SetGuildAllowTeam(true); }, ""},
        {invitation + "7", "1822(dw_leaderid: 7 b_agree: true)"},
        {invitation + "8", "dot(6,1)"},
        {application + "'＜天下＞'}", "1825(dw_destroleid: 9 b_apply: true)"},
        {application + "''}", "applied() dot(6,1)"},
        {[&] {
             // Without role 7, the invitation of 8 and the application of 9 remain. Passing true
             // discards the front request and returns the next one, so this call yields the
             // application, and the call in the next step yields null and turns the dot off.
             team.DeleteOneAsk(7);
             EXPECT_EQ(team.GetTeamAskData(true)->nType, 1);
         },
         ""},
        {[&] { EXPECT_FALSE(team.GetTeamAskData(true)); }, "dot(6,0)"},
        {application + "'<天下>'}", "applied() dot(6,1)"},
        {invitation + "8", "dot(6,1)"},
        {"ID_COMMAND_Team_SetLeader dw_roleid: 500001 dw_teamid: 4 b_leader: true", "dot(6,0)"},
        {[&] { team.SetAllowTeam(true); }, ""},
        {application + "''}", "1825(dw_destroleid: 9 b_apply: true)"},
        {"ID_COMMAND_Team_InviteResult w_name: '<b>' b_agree: true", "tip(‹b›加入队伍)"},
    });
    EXPECT_TRUE(team.GetAllTeamAskData().empty() && team.isLeader() && player().m_bTeamLeader);
}

TEST_F(Team, ToldBeforeTheWorldOpensIsKeptForThisRoleAlone) {
    connect();
    sendMap();
    // Sent after the map but before the state that opens the world. The member and the buff must
    // survive that opening, yet be gone once the player has left and entered again.
    hear(member(1, "b_leader: true"));
    sendState("s_buff {dw_bufftypeid: 101 n_persisttimeleft: 20 n_maxpersisttime: 30}");
    EXPECT_TRUE(team.IsMyTeamMember(1));
    EXPECT_TRUE(team.IsHadBuff(ownId, 101, false));
    play(0.2f);
    leave();
    enter();
    EXPECT_FALSE(team.IsMyTeamMember(1) || team.IsHadBuff(ownId, 101, false));
}

TEST(Buffs, AreCountedDownWhenTheyAreRead) {
    TeamMgr& team = TeamMgr::getInstance();
    team.AddBuffData(7, 312, 10, 10);
    // The arguments are role, buff, seconds left and longest duration. A longest duration of -1
    // means that the buff isn't counted down.
    team.AddBuffData(7, 512, 30, -1);
    team.AddBuffData(7, 601, 30, 30);
    // The same buff again replaces the first entry instead of adding to it: the time left starts
    // from 100, not 10 or 110.
    team.AddBuffData(7, 312, 100, 100);
    // Moves the time of the last update back by 45 seconds instead of waiting. Buff 312 then has
    // 100 - 45 = 55 left, 601 stops at 0 rather than at -15, and 512 keeps its 30. The cast is
    // needed because the manager hands out its buffs as const.
    for (const BufferData& buff : *team.GetBuffData(7)) const_cast<BufferData&>(buff).tUpdateTime -= 45;
    EXPECT_NEAR(team.GetBuffLeftTime(7, 312), 55, 2);
    EXPECT_EQ(team.GetBuffLeftTime(7, 512), 30);
    EXPECT_EQ(team.GetBuffLeftTime(7, 601), 0);
    // Buffs are also found by their number without the last two digits: 5 finds 512. In the same
    // way 3 would find 312 below, had it not been removed.
    EXPECT_EQ(team.getBufferID(7, 5), 512);
    team.RemoveBuffData(7, 312);
    EXPECT_FALSE(team.IsHadBuff(7, 3, true));
}

TEST_F(Friends, ListsChangeWhenTheServerSaysSo) {
    start({{LuaEvent::Friend_NetCallBack, "lists"}, {LuaEvent::GET_ENEMY_POSITION, "place"}});
    SocialMgr& social = SocialMgr::getInstance();
    // A new friend list replaces the old one, so role 9 logging in later means nothing. Role 2
    // comes before role 1 because it is online. The name e%s must come through literally, as it
    // must not be taken for a format. In the requests at the end an id of 0 means that the role is
    // looked up by name among the known ones, and an unknown name sends nothing.
    expect({
        {"ID_COMMAND_FRIEND_SendFriendList s_friendinfo {u_friendid: 9}", "lists(UpdateAllFriend,,)"},
        {"ID_COMMAND_FRIEND_SendFriendList s_friendinfo {u_friendid: 1 w_name: 'a'} s_friendinfo "
         "{u_friendid: 2 b_online: 2}",
         "lists(UpdateAllFriend,,)"},
        {[&] { EXPECT_THAT(social.getFriends().order, ElementsAre(2, 1)); }, ""},
        {"ID_COMMAND_FRIEND_LoginToFriend dw_roleid: 9", ""},
        {"ID_COMMAND_FRIEND_LoginToFriend dw_roleid: 1", "lists(UpdateAllFriend,,) tip(#106a#108)"},
        {"ID_COMMAND_FRIEND_RoleMakeFriendResult u_destroleid: 3 w_name: 'c'",
         "lists(UpdateAllFriend,3,) tip(c#235)"},
        {"ID_COMMAND_FRIEND_DelFriendResult u_destroleid: 3 dw_error: 11", "tip(UnknowError: SocialMgr_11)"},
        {"ID_COMMAND_FRIEND_DelFriendResult u_destroleid: 2", "lists(UpdateAllFriend,2,)"},
        {"ID_COMMAND_FRIEND_SendBlackList s_blackinfo {u_blackid: 4}", "lists(UpdateAllBlack,0,0)"},
        {"ID_COMMAND_FRIEND_AddEnemy dw_destroleid: 5 w_name: 'e%s'", "lists(UpdateAllFoe,,)"},
        {"ID_COMMAND_FRIEND_GetEnemyPosition dw_roleid: 5 dw_error: 24", "tip(e%s#13118)"},
        {"ID_COMMAND_FRIEND_GetEnemyPosition dw_mapid: 77 f_fx: 100 f_fz: 100", "place(,,1,2)"},
        {"ID_COMMAND_FRIEND_RoleMakeFriendResult dw_error: 54", "tip(#2177)"},

        {[&] { social.onAddFriend(0, "who"), social.onAddFriend(ownId, ""), social.onDelFriend(2); }, ""},
        {[&] { social.onAddFriend(1, ""), social.onAddFriend(4, ""), social.onAddBlack(4, ""); },
         "tip(#102) tip(#103) tip(#105)"},
        {[&] { social.onAddFriend(0, "e%s"); }, R"(1216(dw_destroleid: 5 w_name: "e%s"))"},
        {[&] { social.onAddBlack(0, "a"); }, "1219(dw_id: 1)"},
        {[&] { social.onDelFriend(1), social.onDelBlack(4), social.onDelFoe(5); },
         "1218(dw_id: 1) 1220(dw_id: 4) 1223(dw_id: 5)"},
    });
    // Friends 1 and 3 remain, as deleting 3 failed, and of these just 1 has logged in. The
    // deletions requested in the last step change no count, because the lists wait for the
    // server's reply.
    EXPECT_EQ(std::tuple(social.get_friend_num(), social.get_friendOnLine_num(), social.get_Foe_num()),
              std::tuple(2, 1, 1));
}

TEST_F(Friends, RequestsWaitInLine) {
    start({{LuaEvent::UPDATE_RED_POINT_TIP, "dot"}});
    SocialMgr& social = SocialMgr::getInstance();
    // Looks at the front request with false, answers it, and then discards it with true. The id is
    // read before the entry goes.
    auto answer = [&] {
        if (const AddFriendAsk* ask = social.GetAskFiendData(false)) social.onAllowFriend(ask->roleId, true);
        social.GetAskFiendData(true);
    };
    // Role 1 asks twice but needs a single answer. Role 2 becomes a friend while its request
    // waits, so the second answer sends no command and just turns the dot off.
    expect({
        {"ID_COMMAND_FRIEND_MakeFriendRequest dw_scrid: 1", "dot(8,1)"},
        {"ID_COMMAND_FRIEND_MakeFriendRequest dw_scrid: 1", "dot(8,1)"},
        {"ID_COMMAND_FRIEND_MakeFriendRequest dw_scrid: 2", "dot(8,1)"},
        {answer, "dot(8,1) 1217(dw_scrid: 1 b_agreed: true)"},
        {"ID_COMMAND_FRIEND_SendFriendList s_friendinfo {u_friendid: 2}", ""},
        {answer, "dot(8,0)"},
        {"ID_COMMAND_FRIEND_MakeFriendAnswerResult w_targetname: 'a'", "tip(a#13109)"},
    });

    player().setAttribute(Attribute::coPractice, 1);
    // Cancelling twice must not stack two questions: one tap has to leave none on screen. The
    // second round shows that the question can be opened again after it was closed.
    for (int round = 0; round < 2; ++round) {
        social.CancelCompractice();
        social.CancelCompractice();
        ASSERT_TRUE(program.tap("取消"));
        play(0.3f);
        EXPECT_FALSE(program.isShown("#117"));
    }
}

TEST(TitleAttributes, AreWrittenAsLines) {
    // Entries read id:kind:value. Kind 2 is a percentage in hundredths without its fraction, so
    // 1520 gives 15%. Attribute 13 is the upper end of the line of 12, whose lower end is 0 when
    // absent. A repeated id takes the last value, and an incomplete entry such as the final 8
    // leaves the earlier one alone.
    const std::pair<const char*, const char*> cases[] = {
        {"", ""},
        {"12:1:10|13:1:20", "12=10 - 20;"},
        {"13:2:2000", "12=0 - 20%;"},
        {"3:2:1520|8:1:7|8", "3=15%;8=7;"},
        {"3:1:1|3:1:1520", "3=1520;"},
    };
    for (const auto& [text, lines] : cases) {
        std::map<int, AttriShowData> attributes;
        TitleMgr::TranslateAttri(text, attributes);
        std::string written;
        for (const auto& [id, line] : attributes) written += std::to_string(id) + "=" + line.text + ";";
        EXPECT_EQ(written, lines);
    }
}

TEST_F(Titles, AreWornAsTheServerSays) {
    start({{LuaEvent::UPDATE_TITLE_EVENT, "title"}});
    addPlayer(7, {2, 0});
    outcome();
    TitleMgr& titles = TitleMgr::getInstance();
    // All three requests are tried each time, and the expected text shows which get through:
    // wearing while the title isn't worn, removing and showing once it is.
    auto askAll = [&] {
        titles.UseThisTitle(1), titles.RemoveThisTitle(1), titles.SetThisTitleVisible(1, true);
    };
    const std::string change = "ID_COMMAND_Title_ChangeTitleBroad dw_titleid: 1 dw_roleid: ";
    expect({
        {"ID_COMMAND_Title_RoleTitleList dw_roleid: 7 s_title {dw_titleid: 1 dw_state: 1}", ""},
        {askAll, "2011(dw_roleid: 500001 dw_titleid: 1 n_index: 0)"},
        {"ID_COMMAND_Title_RoleTitleList dw_roleid: 500001 s_title {dw_titleid: 99} s_title {dw_titleid: 1 "
         "dw_state: 2}",
         ""},
        {askAll, "2012(dw_roleid: 500001 n_titleid: 1) 2013(dw_titleid: 1 b_show: true)"},
        {change + "500001 n_index: 0", "title(StopTitle,1,500001)"},
        {change + "500001 n_index: 1", "title(UseTitle,1,500001) title(ShowTitle,1,1)"},
        {change + "7 n_index: 1", ""},
        {"ID_COMMAND_Title_GetNewTitles dw_roleid: 500001 dw_titleid: 99", "title(ActNewTitle,99,500001)"},
        {"ID_COMMAND_Title_UseTitle dw_error: 16", "title(Error,16,0) tip(#13613)"},
        {"ID_COMMAND_Title_StopUseTitle dw_error: 19", "title(Error,19,0) tip(TitleError: 19)"},
    });
    EXPECT_EQ(player().getCurTitle(), 1);
    // A change for another role raises no event, but that role's title must still be set.
    EXPECT_EQ(dynamic_cast<Player&>(*role(7)).getCurTitle(), 1);
    hear(
        "ID_COMMAND_Title_delete dw_roleid: 500001 dw_titleid: 1\nID_COMMAND_Title_delete dw_roleid: 7 "
        "dw_titleid: 1");
    EXPECT_EQ(dynamic_cast<Player&>(*role(7)).getCurTitle(), 0);
    EXPECT_FALSE(titles.getTitleProto(1)->Had);
    EXPECT_TRUE(titles.getAllHorse().begin()->second.EquipUp);
}

TEST_F(Others, OnlyTheLastOneLookedAtIsKept) {
    start({{LuaEvent::CHATFRAME_OTHERINFO, "frame"}});
    RemoteRoleStateMgr& others = RemoteRoleStateMgr::getInstance();
    // The id is captured by copy because the returned function runs after this call has ended,
    // when the parameter no longer exists.
    auto look = [&](int64_t id) { return [&, id] { others.RefreshRemoteRoleAllInfo(id, "Ann"); }; };
    auto item = [](int serial, int container) {
        return " equip_list {item_info {n64_serial: " + std::to_string(serial) +
               " dw_data_id: 3001 n16index: 5 econtype: " + std::to_string(container) + "}}";
    };
    // The answer about role 7 arrives after role 8 was asked for and is ignored.
    expect({
        {look(-1), ""},
        {look(7), "2220(dw_roleid: 7)"},
        {look(8), "2220(dw_roleid: 8)"},
        {"ID_COMMAND_Role_GetRoleEquipInfo dw_role_id: 7 level: 9", ""},
        {"ID_COMMAND_Role_GetRoleEquipInfo dw_role_id: 8 level: 4 att_value: [1, 2] equip_changed_color: [7, "
         "8]" +
             item(61, 5) + item(62, 5) + item(63, 16),
         "frame(OpenQXQXPlayerLookEquip,,0)"},
    });
    RemoteRoleData& data = others.GetRemoteRoleData();
    EXPECT_EQ(std::tie(data.name, data.level, data.attributes[1]), std::tuple("Ann", 4u, 2));
    // The three items share index 5. Of 61 and 62 in container 5 the later one stays, while
    // container 16 is kept apart at 100 + 5 = 105 and takes no changed colour.
    EXPECT_EQ(std::tuple(data.equipment.at(5).m_nHue, data.equipment.at(105).m_nHue), std::tuple(8, 0));
    // The lookup returns the very object held in the equipment, so such a pointer must not be kept
    // beyond the next look.
    EXPECT_EQ(PackageManager::getInstance().getGoodsInfoTemp(62), &data.equipment.at(5));
    expect({{look(9), "2220(dw_roleid: 9)"}, {"ID_COMMAND_Role_RemoteRoleEquipOffline", "tip(#178)"}});
    EXPECT_FALSE(PackageManager::getInstance().getGoodsInfoTemp(62));
}

TEST_F(Others, HaveNamesThatAreAskedForOnce) {
    start({});
    NameMgr2& names = NameMgr2::getInstance();
    std::string name;
    // Asking for an unknown name fails at once and notes the id. Role 4's repetition is dropped
    // here, so the updates send two commands in the order of first asking.
    for (uint32_t id : {4, 3, 4}) EXPECT_FALSE(names.queryGuildName(id, name));
    expect({
        {[&] {
             for (int i = 0; i < 3; ++i) names.update(0);
         },
         "1439(dw_guildid: 4) 1439(dw_guildid: 3)"},
        {"ID_COMMAND_Other_GetGuildName dw_guildid: 4 w_guildname: 'g'", ""},
        {"ID_COMMAND_Other_RoleGetSomeName s_idname {dw_id: 6 w_name: 'a'} s_idname {dw_id: 4294967301 "
         "w_name: 'a'}",
         ""},
    });
    uint32_t id = 0;
    // The second id is 2^32 + 5 and is cut to 32 bits, which leaves 5. As both roles are called
    // "a", the later entry wins over 6.
    EXPECT_TRUE(names.queryGuildName(4, name) && names.QueryID(id, "a"));
    EXPECT_EQ(std::tie(name, id), std::tuple("g", 5u));
}
