/*
 * Keeps the lifetime and the basic queries of the team singleton. Two groups of message handlers
 * feed it: Init_Signal starts the small one that receives the team while the role enters, and Init
 * later adds the rest without wiping what has arrived. The teammate list holds the others but not
 * the player, so the leader's id is kept apart and may match no entry. Queries search that list by
 * role id, and the window's slots are a separate array of ids that UpdateShowRoleID fills from it.
 */
#include "social/team_mgr.h"

#include <algorithm>

#include "base/player_text.h"
#include "engine/log.h"
#include "proto/Game_Team.pb.h"
#include "proto/Game_word.pb.h"
#include "proto/public_message_defind.pb.h"
#include "role/role_manager.h"
#include "widgets/dialogs/tips.h"

// The instance is created on first use and never deleted, so it outlives other static objects at
// exit.
TeamMgr& TeamMgr::getInstance() {
    static auto* instance = new TeamMgr;
    return *instance;
}

// Starting and stopping.

void TeamMgr::Init_Signal() {
    if (!m_handlers.isStarted()) InitData();  // the last role may never have reached the world
    m_entryHandlers.start(this, {{ID_COMMAND_Team_MemberInfo, &TeamMgr::onMemberInfo},
                                 {ID_COMMAND_Team_SetInfo, &TeamMgr::onSetTeamInfo}});
}

// Calls forgetChoices and not InitData, because the entry handlers may already have filled the
// team, its leader's names and the buffs. Both automatic answers start switched off for each
// entry.
void TeamMgr::Init() {
    constexpr int usuallyShown = 4;
    forgetChoices();
    m_bAllowTeam = m_bGuildAllowTeam = false;
    m_nShowCount = usuallyShown;
    m_handlers.start(this, {{ID_COMMAND_Team_InviteYouJoin, &TeamMgr::onInviteYouJoin},
                            {ID_COMMAND_Team_InviteByLeader, &TeamMgr::onInviteByLeader},
                            {ID_COMMAND_Team_SetLeader, &TeamMgr::onSetLeader},
                            {ID_COMMAND_Team_InviteResult, &TeamMgr::onInviteResult},
                            {ID_COMMAND_Team_MemberInviteYouJoin, &TeamMgr::onMemberInviteYouJoin},
                            {ID_COMMAND_Team_PlayerApplyYou, &TeamMgr::onPlayerApplyYou},
                            {ID_COMMAND_Team_MemberInviteReply, &TeamMgr::onMemberInviteReply},
                            {ID_COMMAND_Team_MemberInviteYouResult, &TeamMgr::onMemberInviteYouResult},
                            {ID_COMMAND_Team_ApplySendResult, &TeamMgr::onApplySendResult},
                            {ID_COMMAND_Team_ApplyFailReason, &TeamMgr::onApplyFailReason},
                            {ID_COMMAND_Team_Fire, &TeamMgr::onFireMember},
                            {ID_COMMAND_Team_ChangeLeader, &TeamMgr::onChangeLeader},
                            {ID_COMMAND_Team_Leave, &TeamMgr::onLeaveTeam},
                            {ID_COMMAND_Team_Destroy, &TeamMgr::onDestoryTeam},
                            {ID_COMMAND_Team_MemberOnline, &TeamMgr::onMemberOnline},
                            {ID_COMMAND_WORD_SingleRemoteAttChange, &TeamMgr::onSingleRemoteAttChange},
                            {ID_COMMAND_WORD_ChangeRoleLevel, &TeamMgr::onChangeRoleLevel},
                            {ID_COMMAND_Team_MemberPos, &TeamMgr::onMemberPostion},
                            {ID_COMMAND_Team_MapTeamInfo, &TeamMgr::onMapTeamInfo},
                            {ID_COMMAND_Team_Create, &TeamMgr::onCreateTeamResult}});
}

// Besides the team this drops the buffs of every creature. The automatic answers and the show
// count stay; Init resets those.
void TeamMgr::InitData() {
    initialTeamInfo();
    m_strLeaderName.clear();
    m_strLeaderGuildName.clear();
    m_mapRoleBuff.clear();
    forgetChoices();
}

// Once m_handlers is stopped, the next Init_Signal sees it as not started and clears the data
// again before listening.
void TeamMgr::Destroy() {
    InitData();
    m_entryHandlers.stop();
    m_handlers.stop();
}

// Also runs when a team ends during play, so waiting requests and the teams nearby are left alone.
void TeamMgr::initialTeamInfo() {
    m_vecTeammate.clear();
    m_dwTeamID = 0;
    m_n64LeaderID = 0;
    m_n64InviterID = m_n64InviteeID = m_n64KickID = 0;
}

// Clears requests and lists, but not the team, which the server sends while the role enters.
void TeamMgr::forgetChoices() {
    m_vecAskData.clear();
    m_vecNearTeam.clear();
    m_arrShowRoleID = {};
    m_n64InviterID = m_n64InviteeID = m_n64KickID = 0;
}

// The team.

int64_t TeamMgr::getSelfId() {
    return RoleManager::getInstance().getLocalPlayerID();
}

// A leader id of 0 means there is no team. The leader is compared separately because he may be the
// player, who has no entry among the teammates.
bool TeamMgr::IsMyTeamMember(int64_t id) const {
    return m_n64LeaderID != 0 && (id == m_n64LeaderID || is_teammate(id));
}

// The pointer leads into the vector: adding or erasing members can invalidate it, and after
// putLeaderFirst it may show a different member.
tagTeammateData* TeamMgr::get_teammate_data(int64_t id) {
    auto found = std::find_if(m_vecTeammate.begin(), m_vecTeammate.end(),
                              [&](const auto& member) { return member.n64RoleID == id; });
    return found == m_vecTeammate.end() ? nullptr : &*found;
}

bool TeamMgr::is_teammate(int64_t id) const {
    return id > 0 && std::any_of(m_vecTeammate.begin(), m_vecTeammate.end(),
                                 [&](const auto& member) { return member.n64RoleID == id; });
}

bool TeamMgr::is_teammate_online(int64_t id) const {
    return id > 0 && std::any_of(m_vecTeammate.begin(), m_vecTeammate.end(), [&](const auto& member) {
               return member.n64RoleID == id && member.bOnline;
           });
}

void TeamMgr::swapTeamLeaderPosFirst(int64_t id) {
    if (!m_vecTeammate.empty() && m_vecTeammate.front().n64RoleID != id) putLeaderFirst();
}

// Swaps two entries and does not shift the others: A, B, C with C leading becomes C, B, A. If the
// player leads, no entry is found and the order stays. A found leader also proves that the list is
// not empty, which front() needs.
void TeamMgr::putLeaderFirst() {
    tagTeammateData* leader = get_teammate_data(m_n64LeaderID);
    if (leader && leader != &m_vecTeammate.front()) std::swap(*leader, m_vecTeammate.front());
}

// The name is stored in up to four places, and each is matched by id. The new name is converted
// once, before it is compared or stored.
void TeamMgr::ChangeIDName(int64_t id, const std::string& newName) {
    const std::string name = base::plainName(newName);
    if (id == m_n64LeaderID) m_strLeaderName = name;
    if (tagTeammateData* member = get_teammate_data(id)) member->strName = name;
    for (sCreateTeamData& ask : m_vecAskData) {
        if (ask.n64RoleID == id) ask.strName = name;
    }
    for (tagMapTeamInfo& team : m_vecNearTeam) {
        if (team.n64LeaderID == id) team.strLeaderName = name;
    }
}

const tagMapTeamInfo* TeamMgr::GetNearTeamInfo(int index) const {
    return index >= 0 && index < GetNearTeamCount() ? &m_vecNearTeam[index] : nullptr;
}

void TeamMgr::ShowError(uint32_t code) {
    // For the codes from 1 on.
    constexpr int texts[] = {203,   13235, 202,   200,   13236, 13237, 210,   206,
                             13238, 13239, 13240, 13241, 13242, 13243, 236,   13244,
                             212,   13245, 13246, 13247, 13248, 13249, 13250, 13251};
    // Code 1 gives texts[0], which is 203, and code 24 gives the last entry, 13251. Code 0 and
    // those from 25 on fall through to the general text.
    if (code >= 1 && code <= std::size(texts)) return showTip(texts[code - 1]);
    showTip(engine::format("Team Unknow Error : %d", code));
}

// The members that the team's window shows.

void TeamMgr::SetShowCount(int count) {
    // The limit is the size of m_arrShowRoleID, which both methods below rely on when they walk
    // m_nShowCount slots. 20 becomes 12 and -1 becomes 0.
    m_nShowCount = std::clamp(count, 0, mostTeammates);
}

bool TeamMgr::UpdateShowRoleID() {
    if (m_nShowCount == 0 || !RoleManager::getInstance().getLocalPlayer()) return false;
    if (m_vecTeammate.empty()) return true;
    const auto before = m_arrShowRoleID;
    for (int i = 0; i < m_nShowCount; ++i) {
        // Slots beyond the team get 0. With four slots and teammates 7 and 9 the result is 7, 9,
        // 0, 0. The comparison below is by position, so a mere change of order also counts as a
        // change.
        m_arrShowRoleID[i] = i < get_teammate_num() ? m_vecTeammate[i].n64RoleID : 0;
    }
    return m_arrShowRoleID != before;
}

bool TeamMgr::IsChangeInShowRoleID(int64_t id) const {
    // 0 marks a free slot and must not match. Slots past the show count may hold older ids, so the
    // search stops before them.
    return id != 0 && std::count(m_arrShowRoleID.begin(), m_arrShowRoleID.begin() + m_nShowCount, id) > 0;
}
