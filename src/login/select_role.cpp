#include "login/select_role.h"

#include "base/settings.h"
#include "login/screens.h"
#include "net/client_state.h"
#include "net/messages.h"
#include "net/tcp_client.h"
#include "proto/Game_word.pb.h"
#include "proto/login_message_defind.pb.h"

SelectRole& SelectRole::getInstance() {
    static auto* instance = new SelectRole;
    return *instance;
}

void SelectRole::open() {
    ClientState::getInstance().m_bLinkNotice = true;
    m_handlers.start(this, {{ID_COMMAND_WORD_goto_new_map, &SelectRole::onGotoNextMap},
                            {ID_COMMAND_WORD_GetRoleInitStateAtti, &SelectRole::onRoleInitStateAtt},
                            {ID_COMMAND_WORD_MoveLoading, &SelectRole::onMoveloading},
                            {ID_COMMAND_WORD_CreatureDeathBobyDisappear, &SelectRole::onDeathBobyDisappear},
                            {ID_COMMAND_WORD_AttackCityActivity, &SelectRole::onAttackCityActivity}});
}

void SelectRole::close() {
    m_handlers.stop();
    m_hasMap = false;
    m_vanishedBodies.clear();
}

// The login server expects a length here, though there is no message.
void SelectRole::askForRoles() {
    login::BaseMsg envelope;
    envelope.set_id(ID_COMMAND_GetAllRole);
    envelope.set_len(0);
    c_tcp_client::getSingleton()->send_net_cmd(&envelope);
}

void SelectRole::SetAccountID(int id) {
    m_accountId = id;
    ClientCfg::getInstance().setInt("general", "AccountID", id);
    ClientCfg::getInstance().flush();
}

void SelectRole::gameStart(int64_t roleId, unsigned int mapId) {
    if (roleId <= 0) return;
    m_roleId = roleId;
    m_mapId = mapId;
    login::SIC_SelectRole request;
    request.set_dw_selectroleid(roleId);
    request.set_dw_map_id(mapId);
    net::send(ID_COMMAND_SelectRole, request);
}

void SelectRole::GetRoleIDAndMapID(int64_t& roleId, unsigned int& mapId) const {
    roleId = m_roleId;
    mapId = m_mapId;
}

void SelectRole::onBackToLogin() {
    ClientState::getInstance().m_bLinkNotice = false;
    login::openLoginScreen();
}
