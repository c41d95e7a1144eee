// The guild: those who ask to join it, and invitations both ways.
#include "guild/guild_helpers.h"

using namespace guild;

// Applicants.

void GuildMgr::sendWantJoinList() {
    // The flag is lowered when the list is requested, not when it arrives.
    m_hasNewApplicants = false;
    net::send(ID_COMMAND_GUILD_C_GetAllGuildRecruiltInfo);
}

void GuildMgr::onWantJoinList(const SIS_GUILD_WantJoinList& message) {
    // The message replaces the whole list, so applicants who aren't in it any more vanish.
    m_applicants.clear();
    for (const st_GuildWantJoinInfo& applicant : message.s_joindata()) {
        m_applicants.push_back({base::plainName(applicant.w_name()), applicant.dw_roleid(),
                                applicant.n_level(), static_cast<int>(applicant.e_class()),
                                applicant.b_line()});
    }
    report("RecvJoinList");
}

static auto findApplicant(std::vector<guildRecruitInfo>& applicants, int64_t roleId) {
    return std::find_if(applicants.begin(), applicants.end(),
                        [&](const auto& applicant) { return applicant.roleId == roleId; });
}

// Answers whether the applicant was listed. takeDecisionAsLeader relies on that to count a new
// member only once.
bool GuildMgr::removeApplicant(int64_t roleId) {
    auto found = findApplicant(m_applicants, roleId);
    if (found == m_applicants.end()) return false;
    m_applicants.erase(found);
    return true;
}

// Deciding.

static void approve(int64_t roleId, bool isOneOfAll) {
    SIC_Guild_AgreeJoin request;
    request.set_dw_roleid(roleId);
    // Tells a single decision from one in a series, such as the one RunAgreeAllJoin sends.
    request.set_b_applyall(isOneOfAll);
    net::send(ID_COMMAND_GUILD_C_AgreeJoin, request);
}

void GuildMgr::sendSomebodyJoin(int64_t roleId, int all) {
    if (!localPlayer()) return;
    // Plain members are stopped here; any other position gets through to the request.
    if (localPlayer()->getGuildPos() == EGMP_Member) return showTip(Text::noRight);
    // Ids below 1 are dropped without a word to the player.
    if (roleId >= 1) approve(roleId, all == 1);
}

void GuildMgr::sendSomebodyRefuse(int64_t roleId) {
    SIC_Guild_RefuseJoin request;
    request.set_dw_roleid(roleId);
    net::send(ID_COMMAND_GUILD_C_RefuseJoin, request);
}

// Only notes the ids; RunAgreeAllJoin sends the approvals one at a time. The copy is needed
// because entries leave m_applicants as the answers come in, while the series is still running.
// With no applicants the flag is set all the same, and RunAgreeAllJoin lowers it again.
void GuildMgr::AgreeToJoinGuildALL() {
    m_toApprove.clear();
    for (const guildRecruitInfo& applicant : m_applicants) m_toApprove.push_back(applicant.roleId);
    m_approvesAll = true;
}

void GuildMgr::RunAgreeAllJoin(float seconds) {
    constexpr float pause = 0.25f;
    // Has to be called again and again with the seconds that have passed. The wait only runs down
    // during a series, because the first test ends the condition otherwise. After an approval,
    // steps of 0.1 seconds take it from 0.25 to 0.15, 0.05 and -0.05, so the third call sends the
    // next one.
    if (!m_approvesAll || (m_approvalWait -= seconds) > 0) return;
    m_approvalWait = pause;
    // Once the player has no guild, the rest of the series is dropped, and the empty queue ends it
    // just below.
    if (!m_toApprove.empty() && m_guild.id == 0) {
        m_applicants.clear();
        m_toApprove.clear();
    }
    // The flag outlasts the last approval by one round: three applicants take three rounds to
    // approve, and the fourth finds the queue empty and ends the series.
    m_approvesAll = !m_toApprove.empty();
    if (!m_approvesAll) return;
    approve(m_toApprove.front(), true);
    m_toApprove.pop_front();
}

// What was decided. The applicant, the officers and all who see the applicant hear of it.

// Tells of the obstacles that are said with the applicant's name. False for any other code.
static bool tellObstacle(int code, const std::string& name) {
    // Each pair holds an error code and the id of the text that follows the name.
    constexpr std::pair<int, int> texts[] = {{-301, 2140}, {21, 2142}, {161, 2143}};
    for (const auto& [known, textId] : texts) {
        if (known != code) continue;
        const std::string text = name + config::text(textId);
        showTip(text);
        report("GuildError", text);
        return true;
    }
    return false;
}

void GuildMgr::onAgreeJoinResult(const SIS_GUILD_AgreeJoinResult& message) {
    const int64_t id = message.dw_roleid();
    if (isLocalPlayer(id)) {
        takeOwnDecision(message.dw_guild_id(), message.dw_errorcode());
    } else if (m_guild.id != 0 && m_guild.id == message.dw_guild_id() && isLocalPlayer(m_guild.leaderId)) {
        takeDecisionAsLeader(id, message.dw_errorcode());
    }
    // Runs in addition to the branches above, for whoever has the applicant's role here, but only
    // if the applicant was accepted.
    Role* role = RoleManager::getInstance().findRole(id);
    if (role && message.dw_errorcode() == 0) showGuildOn(*role, message.dw_guild_id(), message.guild_name());
}

// An obstacle may pass, so the application stands. Any other failure ends it.
void GuildMgr::takeOwnDecision(uint32_t guildId, int code) {
    constexpr int declined = 20;
    const std::string name = localPlayer()->getNameUtf8();
    // Kept until onGetGuildAllMemberInfo brings the guild's data. That method then welcomes the
    // player and lowers the flag.
    if (code == 0) {
        m_hasJustJoined = true;
        report("RecvAgreeJoin", Long64ToString(localPlayer()->getID()));
    } else if (!tellObstacle(code, name)) {
        endApplication(guildId);
        // A plain refusal ends the application without an error message from here.
        if (code != declined) ShowError(code, name);
    }
}

void GuildMgr::takeDecisionAsLeader(int64_t applicantId, int code) {
    auto found = findApplicant(m_applicants, applicantId);
    // Copied now, because removeApplicant erases the entry below. Someone who isn't listed gets an
    // empty name.
    const std::string name = found == m_applicants.end() ? "" : found->name;
    // The applicant stays in the list, just as takeOwnDecision keeps the application on the other
    // side.
    if (tellObstacle(code, name)) return;
    ShowError(code, name);
    // removeApplicant stands first so that the entry goes whatever the code is. The count rises
    // only after a success, and only if the applicant was still listed, so a repeated message
    // doesn't count twice.
    if (removeApplicant(applicantId) && code == 0) ++m_guild.memberCount;
}

// The message names no guild: of several applications it isn't known which one was refused.
void GuildMgr::onGuildDisAgreeJoin(const SIS_GUILD_DisagreeJoin& message) {
    if (!localPlayer()) return;
    if (isLocalPlayer(message.dw_roleid())) {
        // A single open application must be the one that was meant. With two or more, all of them
        // stay.
        if (m_applications.size() == 1) endApplication(m_applications.front());
        showTip(Text::youWereRefused);
    } else {
        removeApplicant(message.dw_roleid());
    }
    report("RecvRefuseJoin");
}

// Only writes the log. The entry in the member list comes with onUpdateGuildMemberInfo.
void GuildMgr::onGuildJoinBroad(const SIS_GUILD_JoinBroad& message) {
    if (!localPlayer() || isLocalPlayer(message.dw_roleid())) return;
    SaveGuildLog(message.w_rolename(), GuildMenberLog::joined);
}

// Inviting.

void GuildMgr::InvatePlayerJoinGuildWithID(int64_t roleId) {
    SIC_Guild_RequestYouJoinByID request;
    request.set_dw_dstroleid(roleId);
    net::send(ID_COMMAND_GUILD_C_RequestYouJoinByID, request);
}

void GuildMgr::InvatePlayerJoinGuildWithName(const std::string& name) {
    // Members are keyed by id, so a name takes a search through all of them. If it is found, no
    // request goes out.
    for (const auto& [id, member] : m_members) {
        if (member.name == name) return report("HadedMember");
    }
    SIC_Guild_RequestYouJoinByName request;
    request.set_w_name(base::serverName(name));
    net::send(ID_COMMAND_GUILD_C_RequestYouJoinByName, request);
}

void GuildMgr::onGuildJoinRequestResult(const SIS_GUILD_JoinRequestResult& message) {
    if (isLocalPlayer(message.dw_inviterid()))
        ShowError(static_cast<int>(message.dw_error()), message.w_answername());
}

// Being invited.

static auto findInvitation(std::vector<sInvateData>& invitations, uint32_t guildId) {
    return std::find_if(invitations.begin(), invitations.end(),
                        [&](const auto& invitation) { return invitation.guildId == guildId; });
}

static void sendAnswer(const sInvateData& invitation, bool accept) {
    SIC_Guild_JoinRequest answer;
    // Here the error field carries the decision: 0 accepts and 1 declines.
    answer.set_dw_error(accept ? 0 : 1);
    answer.set_dw_dstroleid(invitation.inviterId);
    answer.set_dw_dstguildid(invitation.guildId);
    net::send(ID_COMMAND_GUILD_C_JoinRequest, answer);
}

// The inviter gets the same message.
void GuildMgr::onGuildInvatePlayerResult(const SIS_GUILD_InvatePlayerResult& message) {
    if (isLocalPlayer(message.dw_srcroleid())) return report("RecvReplyInvate");
    // Someone who already has a guild collects no invitations, and guild 0 can't invite.
    if (m_guild.id != 0 || message.dw_guildid() == 0) return;
    // Each guild has one invitation at most. A repeated one keeps the first inviter, who is then
    // the one to get the answer, but it lights the red point again.
    if (findInvitation(m_invitations, message.dw_guildid()) == m_invitations.end()) {
        m_invitations.push_back(
            {message.dw_guildid(), message.dw_srcroleid(), base::plainName(message.w_guildname())});
    }
    showRedPoint(RedPoint::guildInvitation, true);
}

void GuildMgr::ApplyToJoinGuild(uint32_t guildId) {
    // A player who has a guild already can't accept: all invitations are then dropped without an
    // answer to the inviters.
    if (!localPlayer() || static_cast<int>(localPlayer()->getGuildID()) < 1)
        return answerInvitation(guildId, true);
    m_invitations.clear();
    report("YouHadGuild");
}

void GuildMgr::RefuseToJoinGuild(uint32_t guildId) {
    answerInvitation(guildId, false);
}

void GuildMgr::answerInvitation(uint32_t guildId, bool accept) {
    auto found = findInvitation(m_invitations, guildId);
    if (found == m_invitations.end()) return;
    // Has to be sent before the erasure, which ends the life of the entry that `found` points to.
    sendAnswer(*found, accept);
    m_invitations.erase(found);
    // Others are still waiting, so the red point is lit again for them.
    if (!m_invitations.empty()) showRedPoint(RedPoint::guildInvitation, true);
}

void GuildMgr::RefuseToJoinGuildALL() {
    // Every inviter gets a refusal of their own, so the list can be cleared only after the loop.
    for (const sInvateData& invitation : m_invitations) sendAnswer(invitation, false);
    m_invitations.clear();
}
