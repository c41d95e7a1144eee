#include "social/team_mgr.h"

#include "net/messages.h"
#include "proto/Game_Team.pb.h"
#include "role/role_manager.h"

TeamMgr& TeamMgr::getInstance() {
    static auto* instance = new TeamMgr;
    return *instance;
}

void TeamMgr::ApplyJoinTeam(int64_t leaderId) {
    if (!RoleManager::getInstance().getLocalPlayer()) return;
    SIC_Team_ApplyJoin request;
    request.set_dw_applyid(leaderId);
    net::send(ID_COMMAND_Team_C_ApplyJoin, request);
}

void TeamMgr::Init_Signal() {
    m_entryHandlers.start(this, {{ID_COMMAND_Team_SetInfo, &TeamMgr::onSetTeamInfo}});
}

void TeamMgr::onSetTeamInfo(const SIS_Team_SetInfo& message) {
    m_dwTeamID = static_cast<uint32_t>(message.dw_teamid());
}

void TeamMgr::initialTeamInfo() {
    m_dwTeamID = 0;
}
