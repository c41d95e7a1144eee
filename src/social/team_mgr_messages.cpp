// The team: what the server says of its state.
#include "base/attribute_id.h"
#include "base/player_text.h"
#include "base/text.h"
#include "guild/guild_mgr.h"
#include "proto/Game_Team.pb.h"
#include "proto/Game_word.pb.h"
#include "proto/public_message_defind.pb.h"
#include "role/role_manager.h"
#include "social/chat_mgr.h"
#include "social/team_mgr.h"
#include "social/team_texts.h"
#include "widgets/dialogs/tips.h"
#include "widgets/red_point.h"

// Action and id reach the script as one string with nothing between them, for example
// "AddMember42". The script has to know the action words to split it.
static void reportMember(const char* what, int64_t id) {
    raiseLuaEvent(LuaEvent::UPDATE_TEAM_STATE, "%s%s", what, Long64ToString(id));
}

static void reportLeader(int64_t id) {
    raiseLuaEvent(LuaEvent::UPDATE_TEAM_LEADER, "%s", Long64ToString(id));
}

static void reportLife(int64_t id) {
    raiseLuaEvent(LuaEvent::UPDATE_AnyRoleHead_HP, "%s", Long64ToString(id));
}

static void tellOf(const tagTeammateData& member, int textId) {
    showTip(member.strName + config::text(textId));
}

// The team and its leader.

void TeamMgr::onSetTeamInfo(const SIS_Team_SetInfo& message) {
    m_dwTeamID = static_cast<uint32_t>(message.dw_teamid());
    m_n64LeaderID = message.dw_leader_id();
    m_strLeaderName = base::plainName(message.sz_leader_name());
    m_strLeaderGuildName = base::plainName(message.sz_leader_guild_name());
    raiseLuaEvent(LuaEvent::UPDATE_TEAM_LIST, "%s", "TurnPageOne");
}

void TeamMgr::onSetLeader(const SIS_Team_SetLeader& message) {
    Role* role = RoleManager::getInstance().findRole(message.dw_roleid());
    // This part applies to any player present on the map, team mate or not. What follows the next
    // check concerns only the player's own membership.
    if (role && role->IsPlayer()) {
        role->m_nTeamID = message.dw_teamid();
        role->m_bTeamLeader = message.b_leader();
    }
    if (message.dw_roleid() != getSelfId()) return;
    m_dwTeamID = message.dw_teamid();
    // A new state of the player's own membership makes waiting invitations and applications void,
    // so the red point goes out below as well.
    m_vecAskData.clear();
    // Uses setLeader and not changeLeader, so the player sees no tip and no leader event is
    // raised.
    if (message.b_leader()) setLeader(message.dw_roleid());
    showRedPoint(RedPoint::team, false);
}

// Only the team's own information brings the leader's names along; they must not stay those of the last one.
void TeamMgr::setLeader(int64_t id) {
    m_n64LeaderID = id;
    const LocalPlayer* player = RoleManager::getInstance().getLocalPlayer();
    // Teammates are searched first. The player is not among them, so when he leads, his names come
    // from his role and his guild.
    if (const tagTeammateData* leader = get_teammate_data(id)) {
        m_strLeaderName = leader->strName;
        m_strLeaderGuildName = leader->strGuildName;
    } else if (player && player->getID() == id) {
        m_strLeaderName = player->getNameUtf8();
        m_strLeaderGuildName = GuildMgr::getInstance().getGuildDesc().name;
    }
}

void TeamMgr::onChangeLeader(const SIS_Team_ChangeLeader& message) {
    // A refused change leaves the leader and the order of the members as they were.
    if (message.dw_error() != 0) return ShowError(message.dw_error());
    changeLeader(message.dw_newleaderid());
}

// The order matters: putLeaderFirst reads the id that setLeader stores, and because it swaps
// entries, the teammate is looked up only afterwards. At most one of the two tips appears, since
// the player has no entry in the list. The event comes last, when names and order are settled.
void TeamMgr::changeLeader(int64_t id) {
    setLeader(id);
    putLeaderFirst();
    if (isLeader()) showTip(TeamText::youLead);
    if (const tagTeammateData* leader = get_teammate_data(id)) tellOf(*leader, TeamText::aMemberLeads);
    reportLeader(id);
}

void TeamMgr::onCreateTeamResult(const SIC_Team_CreateTeamResult& message) {
    // Only a failure is handled here; a success changes no state.
    if (message.dw_error() >= 1) ShowError(message.dw_error());
}

void TeamMgr::onMapTeamInfo(const SIS_Team_MapTeamInfo& message) {
    // Each message replaces the whole list, so pointers from GetNearTeamInfo end here. Teams
    // without a valid leader id are skipped.
    m_vecNearTeam.clear();
    for (const st_MapTeamInfo& team : message.s_data()) {
        if (team.dw_leaderid() <= 0) continue;
        m_vecNearTeam.push_back({team.dw_leaderid(), base::plainName(team.str_teamleadername()),
                                 team.dw_member_count(), base::plainName(team.str_leader_guild_name())});
    }
    raiseLuaEvent(LuaEvent::UPDATE_NEARTEAM_INFO, "");
}

// Members.

void TeamMgr::onMemberInfo(const SIS_Team_MemberInfo& message) {
    const int64_t id = message.dw_roleid();
    if (id == getSelfId()) return;
    tagTeammateData* member = get_teammate_data(id);
    const bool isNew = !member;
    if (isNew) {
        member = &m_vecTeammate.emplace_back();
        // The id has to be set before ChangeIDName below, which finds the new entry by it.
        member->n64RoleID = id;
    }
    // An empty name keeps the one already stored. ChangeIDName also carries a new name over to
    // waiting requests and teams nearby.
    if (!message.w_name().empty()) ChangeIDName(id, message.w_name());
    ChatMgr::getInstance().AddPlayerNameAndID(id, message.w_name());
    member->nClassEx = message.e_classex();
    member->nLevel = message.n_level();
    member->bOnline = message.b_online();
    member->n64HP = message.n_hp();
    member->n64MaxHP = message.n_maxhp();
    member->n64MP = message.n_mp();
    member->n64MaxMP = message.n_maxmp();
    member->bySex = static_cast<uint8_t>(message.by_sex());
    member->dwMapID = message.dw_mapid();
    member->fX = message.f_x();
    member->fZ = message.f_z();
    member->strGuildName = base::plainName(message.w_guild_name());
    // Must follow the name and guild above, because setLeader copies both from this entry into the
    // leader's fields.
    if (message.b_leader()) setLeader(id);

    // A known member who leads is reported as leader instead of as an update. A new member is
    // always reported as "AddMember", even when he leads, so the script learns of the entry.
    if (!isNew && message.b_leader()) {
        reportLeader(id);
    } else {
        reportMember(isNew ? "AddMember" : "UpdateMember", id);
    }
    reportLife(id);
}

void TeamMgr::onMemberOnline(const SIS_Team_MemberOnline& message) {
    tagTeammateData* member = get_teammate_data(message.dw_roleid());
    if (!member) return;
    // This message only ever switches a member to online; going offline arrives as b_online in
    // onMemberInfo.
    member->bOnline = true;
    tellOf(*member, TeamText::aMemberIsBack);
    reportMember("UpdateMember", message.dw_roleid());
}

// The position is stored silently: no event is raised, so whoever draws it must read it again.
void TeamMgr::onMemberPostion(const SIS_Team_MemberPos& message) {
    tagTeammateData* member = get_teammate_data(message.dw_roleid());
    if (!member) return;
    member->dwMapID = message.dw_mapid();
    member->fX = message.f_x();
    member->fZ = message.f_z();
}

void TeamMgr::onSingleRemoteAttChange(const SIS_WORD_SingleRemoteAttChange& message) {
    tagTeammateData* member = get_teammate_data(message.dw_roleid());
    if (!member) return;
    // One message carries one attribute, so at most one of these fields changes. Maximum and
    // current value arrive separately and are not checked against each other.
    if (message.e_type() == Attribute::maxHp) member->n64MaxHP = message.n_value();
    if (message.e_type() == Attribute::hp) member->n64HP = message.n_value();
    if (message.e_type() == Attribute::maxMp) member->n64MaxMP = message.n_value();
    if (message.e_type() == Attribute::mp) member->n64MP = message.n_value();
    reportLife(message.dw_roleid());
}

void TeamMgr::onChangeRoleLevel(const SIS_WORD_ChangeRoleLevel& message) {
    tagTeammateData* member = get_teammate_data(message.dw_roleid());
    if (member) member->nLevel = message.n_level();
    // The player has no entry to update, but his own level change is reported too.
    if (member || message.dw_roleid() == getSelfId()) reportMember("UpdateMember", message.dw_roleid());
}

// Leaving.

void TeamMgr::endTeam(int textId) {
    initialTeamInfo();
    showTip(textId);
    raiseLuaEvent(LuaEvent::UPDATE_TEAM_LIST, "%s", "");
}

bool TeamMgr::removeMember(int64_t id, int textId) {
    const tagTeammateData* member = get_teammate_data(id);
    // The tip needs the member's name, so it has to come before the erase. The result tells
    // whether the id was in the list.
    if (member) tellOf(*member, textId);
    return std::erase_if(m_vecTeammate, [&](const auto& other) { return other.n64RoleID == id; }) > 0;
}

void TeamMgr::onLeaveTeam(const SIS_Team_Leave& message) {
    if (message.dw_error() != 0) ShowError(message.dw_error());
    if (message.dw_roleid() == getSelfId()) return endTeam(TeamText::youLeft);
    removeMember(message.dw_roleid(), TeamText::aMemberLeft);
    // The leader changes also when no teammate is left and the player himself becomes it.
    const bool isAnybodyLeft = !m_vecTeammate.empty() || message.dw_leaderid() == getSelfId();
    if (message.dw_leaderid() != m_n64LeaderID && isAnybodyLeft) changeLeader(message.dw_leaderid());
    reportMember("DelMember", message.dw_roleid());
}

void TeamMgr::onFireMember(const SIS_Team_Fire& message) {
    const int64_t id = message.dw_destroleid();
    if (message.dw_error() != 0) return ShowError(message.dw_error());
    if (id == getSelfId()) return endTeam(TeamText::youWereRemoved);
    // A member who was not in the list causes neither a tip nor an event.
    if (removeMember(id, TeamText::aMemberWasRemoved)) reportMember("DelMember", id);
}

void TeamMgr::onDestoryTeam(const pub::p2m_team_delete& message) {
    if (message.dw_error() != 0) return ShowError(message.dw_error());
    // With team id 0 the team has already ended here, for instance because the player left, and a
    // second tip is avoided.
    if (m_dwTeamID != 0) endTeam(TeamText::dissolved);
}
