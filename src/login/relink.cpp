/*
 * Answers the servers' messages during a reconnect by moving the link state in ClientState one
 * step at a time: relinkRole, then relinkMapServer, relinkEntered and at last mapServer. Each
 * handler looks at that state first and ignores a message that doesn't fit it. start registers the
 * handlers, and they work until stop.
 */
#include "login/relink.h"

#include "engine/main_loop.h"
#include "login/link_box.h"
#include "login/select_role.h"
#include "net/client_state.h"
#include "net/tcp_client.h"
#include "proto/login_message_defind.pb.h"

static LinkState linkState() {
    return ClientState::getInstance().getLinkState();
}

Relink& Relink::getInstance() {
    static auto* instance = new Relink;
    return *instance;
}

void Relink::start() {
    m_handlers.start(this, {{ID_COMMAND_AllRoleInfo, &Relink::onAllRoleInfo},
                            {ID_COMMAND_SelectRoleResult, &Relink::onSelectRoleResult},
                            {ID_COMMAND_WORD_goto_new_map, &Relink::onGotoNextMap},
                            {ID_COMMAND_WORD_GetRoleInitStateAtti, &Relink::onRoleInitStateAtt}});
}

// The role that was in the world is chosen again. The map may be another one by now.
void Relink::onAllRoleInfo(const login::SIS_AllRoleInfo& roles) {
    if (linkState() != LinkState::relinkRole) return;
    int64_t chosen = 0;
    unsigned int oldMap = 0, map = 0;
    // Both values are filled in, but the old map goes unused: the list has the current one.
    SelectRole::getInstance().GetRoleIDAndMapID(chosen, oldMap);
    for (const auto& role : roles.s_roleinfo()) {
        if (role.dw_roleid() == chosen) map = role.dw_mapid();
    }
    SelectRole::getInstance().gameStart(chosen, map);
}

void Relink::onSelectRoleResult(const login::SIS_Login_SelectRoleResult& result) {
    // An error leaves the state as it is, so an open MessageBoxReLink runs out its time and
    // reports the failure.
    if (linkState() != LinkState::relinkRole || result.dw_error() != 0) return;
    ClientState::getInstance().SetLoginGameServerAndPort(result.sz_ip(), result.dw_port());
    // Set before connecting, so that whatever reacts to the new connection finds the right stage.
    ClientState::getInstance().setLinkState(LinkState::relinkMapServer);
    c_tcp_client::getSingleton()->connect(result.sz_ip().c_str(), result.dw_port());
}

void Relink::onGotoNextMap() {
    // In this state it's an ordinary change of map, with no reconnect to finish.
    if (linkState() == LinkState::mapServer) return;
    ClientState::getInstance().setLinkState(LinkState::relinkEntered);
    engine::Scene* scene = engine::MainLoop::getInstance().getRunningScene();
    if (!scene) return;
    scene->removeChildByName(widgets::relinkBoxName);
    scene->removeChildByName(widgets::linkBoxName);
}

void Relink::onRoleInitStateAtt() {
    if (linkState() == LinkState::relinkEntered)
        ClientState::getInstance().setLinkState(LinkState::mapServer);
}
