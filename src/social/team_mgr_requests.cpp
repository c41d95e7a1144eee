// The team: what the player asks for, and invitations and applications both ways.
#include "base/player_text.h"
#include "guild/guild_mgr.h"
#include "proto/Game_Team.pb.h"
#include "role/role_manager.h"
#include "social/team_mgr.h"
#include "social/team_texts.h"
#include "widgets/dialogs/tips.h"
#include "widgets/red_point.h"

// Turns what the player wants of his team into requests to the server and shows what the server
// answers. Requests first check the team state kept in TeamMgr and end with a tip or in silence
// when they can't be met; none of them changes the list of members here. Invitations and
// applications from others are answered at once if the player's settings allow it. Otherwise they
// wait in m_vecAskData, with the team's red point lit, until GetTeamAskData hands them out and one
// of the JoinToTeam methods replies.
static std::string ownName() {
    return base::serverName(localPlayer()->getNameUtf8());
}

static uint32_t ownGuildId() {
    return localPlayer() ? localPlayer()->getGuildID() : 0;
}

// The team itself.

void TeamMgr::CreateTeam() {
    if (m_dwTeamID == 0) net::send(ID_COMMAND_Team_C_Create);
}

void TeamMgr::LeaveTeam() {
    net::send(ID_COMMAND_Team_C_Leave);
}

void TeamMgr::DestroyTeam() {
    if (isLeader()) net::send(ID_COMMAND_Team_C_Destroy);
}

void TeamMgr::OnAskUpdateNearTeamInfo() {
    net::send(ID_COMMAND_Team_C_GetOtherTeam);
}

void TeamMgr::KickMember(int64_t id) {
    if (!isLeader()) return showTip(TeamText::notLeader);
    if (id == getSelfId()) return;
    // The id is kept in a member because onSignalKickMemberConfirm takes no argument and reads it
    // from here.
    m_n64KickID = id;
    if (is_teammate(id)) onSignalKickMemberConfirm();
}

void TeamMgr::onSignalKickMemberConfirm() {
    SIC_Team_FireMember request;
    request.set_dw_srcroleid(m_n64LeaderID);
    // Taking the id out with exchange leaves 0, so a second confirmation can't name the same
    // member again.
    request.set_dw_destroleid(std::exchange(m_n64KickID, 0));
    net::send(ID_COMMAND_Team_C_FireMember, request);
}

void TeamMgr::ChangerTeamLeader(int64_t id) {
    if (m_dwTeamID == 0) return;
    if (!isLeader()) return showTip(TeamText::notLeader);
    if (!is_teammate(id)) return showTip(TeamText::noSuchMember);
    if (!is_teammate_online(id)) return showTip(TeamText::memberOffline);
    SIC_Team_ChangeLeader request;
    request.set_dw_newleader(id);
    net::send(ID_COMMAND_Team_C_ChangeLeader, request);
}

// Inviting and applying.

void TeamMgr::MakeTeammate(int64_t id, const std::string& name) {
    if (id == -1) {
        InviteRemoteRoleJoinTeamWithName(name);
    } else {
        InviteRemoteRoleJoinTeam(id);
    }
}

void TeamMgr::InviteRemoteRoleJoinTeam(int64_t id) {
    if (id < 1 || !localPlayer() || id == getSelfId()) return;
    if (get_teammate_num() >= mostTeammates) return showTip(TeamText::teamFull);
    if (is_teammate(id)) return showTip(TeamText::alreadyMember);
    // Without a team anybody may invite, but within one only the leader gets past this line.
    if (m_dwTeamID != 0 && !isLeader()) return;
    SIC_Team_InviteYouJoin request;
    request.set_dw_destroleid(id);
    request.set_w_selfrolename(ownName());
    net::send(ID_COMMAND_Team_C_InviteYouJoin, request);
}

void TeamMgr::InviteRemoteRoleJoinTeamWithName(const std::string& shownName) {
    // The name is brought to the server's form first, because ownName() is in that form too and
    // the comparison below could otherwise miss the player himself.
    const std::string name = base::serverName(shownName);
    if (name.empty() || !localPlayer() || name == ownName()) return;
    if (get_teammate_num() >= mostTeammates) return showTip(TeamText::teamFull);
    SIC_Team_InviteYouJoin request;
    // -1 in place of an id marks an invitation by name, just as MakeTeammate reads it.
    request.set_dw_destroleid(-1);
    request.set_w_rolename(name);
    request.set_w_selfrolename(ownName());
    net::send(ID_COMMAND_Team_C_InviteYouJoin, request);
    ToolTip::push(config::text(TeamText::invitationSent), 1);
}

void TeamMgr::ApplyJoinTeam(int64_t roleId) {
    if (m_dwTeamID != 0)
        return showTip(is_teammate(roleId) ? TeamText::alreadyMember : TeamText::alreadyInTeam);
    if (!localPlayer()) return;
    SIC_Team_ApplyJoin request;
    request.set_dw_applyid(roleId);
    net::send(ID_COMMAND_Team_C_ApplyJoin, request);
}

// What came of it.

void TeamMgr::onInviteByLeader(const SIS_Team_InviteByLeader& message) {
    if (message.dw_error() != 0 && (isLeader() || m_vecTeammate.empty())) ShowError(message.dw_error());
}

void TeamMgr::onInviteResult(const SIS_Team_InviteResult& message) {
    if (message.dw_error() != 0) return ShowError(message.dw_error());
    if (message.b_agree()) showTip(base::plainName(message.w_name()) + "加入队伍");
}

void TeamMgr::onMemberInviteYouResult(const SIS_Team_MemberInviteYouResult& message) {
    ShowError(message.dw_error());
}

void TeamMgr::onApplySendResult(const SIS_Team_ApplySendResult& message) {
    if (message.dw_error() != 0) return ShowError(message.dw_error());
    ToolTip::push(config::text(TeamText::applicationSent), 1);
}

void TeamMgr::onApplyFailReason(const SIS_Team_ApplyFailReason& message) {
    if (message.dw_error() != 0 && message.dw_applyroleid() == getSelfId()) ShowError(message.dw_error());
}

// Being invited or applied to. An invitation names no guild, so the inviter's is known only on this map.

void TeamMgr::onInviteYouJoin(const SIS_Team_InviteYouJoin& message) {
    const int64_t inviterId = message.dw_leaderid();
    // A message with the player himself as inviter only confirms his own invitation, so this comes
    // before the test that the invitation is for him.
    if (inviterId == getSelfId()) return showTip(TeamText::invitationSent);
    if (message.dw_destroleid() != getSelfId()) return;

    const Role* inviter = RoleManager::getInstance().findRole(inviterId);
    // Without the test against 0, two players without a guild would pass for guild mates. An
    // inviter whom RoleManager doesn't find counts as a stranger.
    const bool isGuildMate = ownGuildId() != 0 && inviter && inviter->getGuildID() == ownGuildId();
    if (m_bAllowTeam || (m_bGuildAllowTeam && isGuildMate)) {
        JoinToTeamInvite(inviterId, true);
        // JoinToTeamInvite leaves -1 here, so the 0 must be set after it.
        m_n64InviterID = 0;
        return;
    }
    m_n64InviterID = inviterId;
    sCreateTeamData& ask = m_vecAskData.emplace_back();
    ask.n64RoleID = inviterId;
    ask.strName = base::plainName(message.w_selfrolename());
    showRedPoint(RedPoint::team, true);
}

void TeamMgr::onPlayerApplyYou(const SIS_Team_PlayerApplyYou& message) {
    const st_ApplyRoleData& applicant = message.s_roledata();
    const sCreateTeamData ask{.n64RoleID = applicant.dw_roleid(),
                              .strName = base::plainName(message.w_sendername()),
                              .nClassEx = applicant.e_classex(),
                              .dwSex = applicant.by_sex(),
                              .nLevel = applicant.n_level(),
                              .strGuildName = base::plainName(applicant.guild_name()),
                              .nType = sCreateTeamData::application};
    // Guilds are compared by name here, and an empty name never matches, so an applicant without a
    // guild is let in only by m_bAllowTeam or by the player's own answer.
    const bool isGuildMate = ownGuildId() != 0 && !ask.strGuildName.empty() &&
                             ask.strGuildName == GuildMgr::getInstance().getGuildDesc().name;
    if (m_bAllowTeam || (m_bGuildAllowTeam && isGuildMate)) return JoinToTeamApply(ask.n64RoleID, true);
    m_vecAskData.push_back(ask);
    raiseLuaEvent(LuaEvent::UPDATE_TEAM_APPLYINFO, "");
    showRedPoint(RedPoint::team, true);
}

// Answering.

const sCreateTeamData* TeamMgr::GetTeamAskData(bool dropFirst) {
    if (dropFirst && !m_vecAskData.empty()) m_vecAskData.erase(m_vecAskData.begin());
    if (dropFirst && m_vecAskData.empty()) showRedPoint(RedPoint::team, false);
    // The pointer goes into the vector, so it holds only until the next ask is added or removed.
    return m_vecAskData.empty() ? nullptr : &m_vecAskData.front();
}

void TeamMgr::DeleteOneAsk(int64_t roleId) {
    // The same role may have asked more than once, and new asks aren't checked for duplicates, so
    // all of its entries go, invitations and applications alike.
    std::erase_if(m_vecAskData, [&](const auto& ask) { return ask.n64RoleID == roleId; });
}

void TeamMgr::JoinToTeamInvite(int64_t leaderId, int answer) {
    SIC_Team_InviteReply request;
    request.set_dw_leaderid(leaderId);
    // An answer above 0 agrees; 0 and negative numbers refuse.
    request.set_b_agree(answer > 0);
    net::send(ID_COMMAND_Team_C_InviteReply, request);
    m_n64InviterID = -1;
}

void TeamMgr::JoinToTeamApply(int64_t roleId, int answer) {
    SIC_Team_ApplyJoinReply request;
    request.set_dw_destroleid(roleId);
    request.set_b_apply(answer > 0);
    // The entry in m_vecAskData stays; GetTeamAskData(true) or DeleteOneAsk takes it out.
    net::send(ID_COMMAND_Team_C_ApplyJoinReply, request);
}

void TeamMgr::answerMemberInvite(bool agree) {
    SIC_Team_MemberInviteReplay request;
    request.set_dw_teammemid(m_n64InviterID);
    request.set_dw_destroleid(m_n64InviteeID);
    request.set_b_agree(agree);
    net::send(ID_COMMAND_Team_C_MemberInviteReplay, request);
    // The ids are reset only after the request has been filled from them: to 0 after agreeing, to
    // -1 after refusing.
    m_n64InviterID = m_n64InviteeID = agree ? 0 : -1;
}
