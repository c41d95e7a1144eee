// The player's team, those who invite or apply, and the teams and players nearby.
#include <set>

#include "base/player_text.h"
#include "bindings/data/data.h"
#include "bindings/data/managers.h"
#include "bindings/data/records.h"
#include "role/role_manager.h"
#include "social/team_mgr.h"

using namespace bindings;

namespace {

TeamMgr& team() {
    return TeamMgr::getInstance();
}

// Members.

bool hasTeam() {
    // A team id of 0 means that there is no team. The script gets a boolean here, while isMember
    // and getSwitch give a number.
    return team().getTeamId() != 0;
}

// Gives a number. In Lua even 0 is true, so scripts have to compare the result and can't use it as
// a condition by itself.
int isMember(int64_t roleId) {
    return yesNo(team().IsMyTeamMember(roleId));
}

// Serves getMemberAt and getMember, so a member looks the same whether found by place or by id.
// PosY carries fZ, not a height: scripts see a flat map with two axes. The map id is cast to int,
// so one above 2147483647 would turn negative.
lua::Record describeMember(const tagTeammateData& member) {
    return {{"RoleID", member.n64RoleID},
            {"ClassEx", member.nClassEx},
            {"Level", member.nLevel},
            {"Online", yesNo(member.bOnline)},
            {"HP", asNumber(member.n64HP)},
            {"MaxHp", asNumber(member.n64MaxHP)},
            {"MP", asNumber(member.n64MP)},
            {"MaxMp", asNumber(member.n64MaxMP)},
            {"Name", member.strName},
            {"Sex", member.bySex},
            {"MapID", static_cast<int>(member.dwMapID)},
            {"PosX", member.fX},
            {"PosY", member.fZ},
            {"GuildName", member.strGuildName}};
}

// Places count from 1.
std::optional<lua::Record> getMemberAt(int place) {
    // Place 1 is element 0 of the list. The place is widened to 64 bits before the subtraction, so
    // even the lowest int can't overflow; place 0 becomes -1, which is no element, and the result
    // is then empty.
    return recordOf(elementAt(team().getTeammates(), int64_t{place} - 1), describeMember);
}

std::optional<lua::Record> getMember(int64_t roleId) {
    return recordOf(team().get_teammate_data(roleId), describeMember);
}

// Invitations and applications, the oldest first.

lua::Record getRequest() {
    // With no request waiting, the script still gets a record, filled from a default request, and
    // not nil. It has to look at the values to tell that nobody asked.
    const sCreateTeamData& request = lua::orDefault(team().GetTeamAskData(false));
    return {{"RoleID", request.n64RoleID}, {"RoleName", request.strName}, {"Type", int{request.nType}}};
}

// One body for both kinds of answer; `send` is the TeamMgr method that carries it. The kind of the
// oldest request isn't checked here, so the script has to read Type from Team_GetTeamAskData first
// and then call the function that fits.
template <auto send>
void answerRequest(int answer) {
    // The pointer is used only within this statement, before the call with true below, so the
    // answer goes to the request that getRequest shows.
    if (const sCreateTeamData* request = team().GetTeamAskData(false))
        (team().*send)(request->n64RoleID, answer);
    // Comes after the answer, which still needs the request's role id, and runs even when there
    // was none.
    team().GetTeamAskData(true);
}

// Gives each applicant once and leaves the requests as they are. `listed` holds the role ids
// already taken.
lua::List listApplicants() {
    std::set<int64_t> listed;
    lua::List applicants;
    for (const sCreateTeamData& request : team().GetAllTeamAskData()) {
        // The order of the two tests matters: an invitation is passed over before its role id is
        // put into `listed`, so it can't hide an application by the same player. With an
        // invitation from 7 and then two applications from 7, the first application is listed and
        // the second skipped.
        if (request.nType != sCreateTeamData::application || !listed.insert(request.n64RoleID).second)
            continue;
        applicants.emplace_back(lua::Record{{"uRoleID", request.n64RoleID},
                                            {"sName", request.strName},
                                            {"iJob", request.nClassEx},
                                            {"iSex", static_cast<int>(request.dwSex)},
                                            {"iLevel", request.nLevel},
                                            {"sGuildName", request.strGuildName}});
    }
    return applicants;
}

// `set` is the TeamMgr method to call, so each switch needs only a line in `functions`. getSwitch
// is its counterpart for reading.
template <auto set>
void setSwitch(lua::Flag on) {
    (team().*set)(on);
}

template <auto get>
int getSwitch() {
    return yesNo((team().*get)());
}

// Nearby. Indexes count from 0.

std::optional<lua::Record> getNearTeam(int index) {
    // The index goes to the manager unchanged, unlike the place in getMemberAt, which is lowered
    // by one. RoleID and Name are those of the team's leader, as the record has no id for the team
    // itself.
    return recordOf(team().GetNearTeamInfo(index), [](const tagMapTeamInfo& near) {
        return lua::Record{{"RoleID", near.n64LeaderID},
                           {"Name", near.strLeaderName},
                           {"MemberNum", near.dwMemberCount},
                           {"GuildName", near.strGuildName}};
    });
}

// Uses the same keys as describeMember where both have the value, but gives no position, health or
// online state. Both names pass through base::plainName, which the names of team members don't.
std::optional<lua::Record> getNearPlayer(int index) {
    return recordOf(RoleManager::getInstance().getNearPlayerByIndex(index), [](const Role& player) {
        return lua::Record{
            {"RoleID", player.getID()},   {"ClassEx", asNumber(player.getAttribute(Attribute::profession))},
            {"Level", player.getLevel()}, {"Name", base::plainName(player.getNameUtf8())},
            {"Sex", player.getSex()},     {"GuildName", base::plainName(player.GetGuildName())}};
    });
}

// The strings are the names that scripts call, so their spelling is fixed by the scripts.
// Team_ApplyOneRoleJoinResult and Team_DeleteOneJoinAsk go straight to the manager, past
// answerRequest and its rule of the oldest first; they suit a script that picks from the list of
// applicants.
constexpr std::initializer_list<LuaEntry> functions = {
    {"Team_HadTeam", lua::native<hasTeam>},
    {"Team_IsMember", lua::native<isMember>},
    {"Team_TeamGetLeaderID", ofManager<&TeamMgr::getLeaderId>},
    {"Team_GetTeamMeberNum", ofManager<&TeamMgr::get_teammate_num>},
    {"Team_GetTeamMemberByIndex", lua::native<getMemberAt>},
    {"Team_GetTeamMemberByID", lua::native<getMember>},
    {"Team_TeamSetShowCount", ofManager<&TeamMgr::SetShowCount>},

    {"Team_CreateTeam", ofManager<&TeamMgr::CreateTeam>},
    {"Team_TeamLeave", ofManager<&TeamMgr::LeaveTeam>},
    {"Team_DestoryTeam", ofManager<&TeamMgr::DestroyTeam>},
    {"Team_TeamKickMember", ofManager<&TeamMgr::KickMember>},
    {"Team_ChangeLeader", ofManager<&TeamMgr::ChangerTeamLeader>},
    {"Team_TeamMakeTeammate", ofManager<&TeamMgr::MakeTeammate>},
    {"Team_ApplyJoinToTeam", ofManager<&TeamMgr::ApplyJoinTeam>},

    {"Team_GetTeamAskData", lua::native<getRequest>},
    {"Team_GetAllApplyInfo", lua::native<listApplicants>},
    {"Team_JoinTeamAskResult", lua::native<answerRequest<&TeamMgr::JoinToTeamInvite>>},
    {"Team_ApplyJoinAskResult", lua::native<answerRequest<&TeamMgr::JoinToTeamApply>>},
    {"Team_ApplyOneRoleJoinResult", ofManager<&TeamMgr::JoinToTeamApply>},
    {"Team_DeleteOneJoinAsk", ofManager<&TeamMgr::DeleteOneAsk>},
    {"Team_TeamSetAutoAllow", lua::native<setSwitch<&TeamMgr::SetAllowTeam>>},
    {"Team_TeamGetAutoAllow", lua::native<getSwitch<&TeamMgr::IsAllowTeam>>},
    {"Team_TeamSetGuildAutoAllow", lua::native<setSwitch<&TeamMgr::SetGuildAllowTeam>>},
    {"Team_TeamGetGuildAutoAllow", lua::native<getSwitch<&TeamMgr::IsGuildAllowTeam>>},

    {"Team_pdateNearTeamInfo", ofManager<&TeamMgr::OnAskUpdateNearTeamInfo>},
    {"Team_GetNearTeamCount", ofManager<&TeamMgr::GetNearTeamCount>},
    {"Team_GetNearTeamInfo", lua::native<getNearTeam>},
    {"Team_GetNearPlayerCount", ofManager<&RoleManager::getNearPlayerCount>},
    {"Team_GetNearPlayerInfo", lua::native<getNearPlayer>},
};

}  // namespace

// Stalls, titles and trade put their functions into QX_SYS as well, so a new name must not be one
// that they use. The prefix Team_ keeps these apart.
void registerTeamFunctions() {
    LuaControl::GetInstance()->RegFuncs("QX_SYS", functions);
}
