// Coming back through the login server after a lost connection, and being sent away by the server.
#include <map>

#include "engine/log.h"
#include "guild/guild_mgr.h"
#include "login/login.h"
#include "login/role_state.h"
#include "login/screens.h"
#include "login/select_role.h"
#include "lua/event_manage.h"
#include "map/map_manager.h"
#include "net/client_state.h"
#include "net/tcp_client.h"
#include "proto/Game_word.pb.h"
#include "proto/login_message_defind.pb.h"
#include "role/role_states.h"
#include "widgets/cpp_lua.h"
#include "world/common.h"
#include "world/world.h"

using namespace world;

// Whether an answer belongs to the step at which the way back stands.
static bool isExpected(LinkState step, int command) {
    if (ClientState::getInstance().getLinkState() == step) return true;
    engine::log("%s came unasked", proto::commandName(command));
    return false;
}

void World::onLoginGameServerResult() {
    if (isExpected(LinkState::relinkRole, ID_COMMAND_LoginGameServerResult)) SelectRole::askForRoles();
}

// The role that was in the world is chosen again. Its map may be another one by now.
void World::onAllRoleInfo(const login::SIS_AllRoleInfo& message) {
    if (!isExpected(LinkState::relinkRole, ID_COMMAND_AllRoleInfo)) return;
    m_visit.chosenMapId = 0;
    for (const auto& role : message.s_roleinfo()) {
        if (role.dw_roleid() == SelectRole::getInstance().GetSelectRoleID())
            m_visit.chosenMapId = role.dw_mapid();
    }
    chooseRoleAgain();
}

void World::chooseRoleAgain() {
    if (ClientState::getInstance().getLinkState() != LinkState::relinkRole) return;
    SelectRole& choice = SelectRole::getInstance();
    choice.gameStart(choice.GetSelectRoleID(), m_visit.chosenMapId);
}

void World::onSelectRoleResult(const login::SIS_Login_SelectRoleResult& message) {
    if (!isExpected(LinkState::relinkRole, ID_COMMAND_SelectRoleResult) || message.dw_error() != 0) return;
    if (message.dw_port() == 0) {  // the map server isn't ready yet
        m_visit.chooseAgainIn = 2;
        return;
    }
    connectToMapServer(message.sz_ip(), message.dw_port());
}

namespace {
// What the scripts hear of when it changes in play, and likewise when it has changed on the way back.
struct Standing {
    explicit Standing(const LocalPlayer& player)
        : battleMode(static_cast<int>(player.getAttribute(Attribute::battleMode))),
          level(player.getLevel()),
          isInGuild(player.getGuildID() != 0) {
        for (int id = 0; id <= lastServerAttribute; ++id) attributes[id] = player.getAttribute(id);
        attributes[Attribute::pkValue] = player.getAttribute(Attribute::pkValue);
    }

    int battleMode, level;
    bool isInGuild;
    std::map<int, int64_t> attributes;
};
}  // namespace

static void tellChanges(const Standing& before, const Standing& now) {
    for (const auto& [id, value] : now.attributes) tellAttributeChange(id, before.attributes.at(id), value);
    if (now.battleMode != before.battleMode)
        raiseLuaEvent(LuaEvent::UPDATE_ModeChange_MsgEvent, "%i", now.battleMode);
    if (now.level != before.level) raiseLuaEvent(LuaEvent::UPDATE_ROLE_LEVEl, "%i", now.level);
    if (before.isInGuild && !now.isInGuild) GuildMgr::getInstance().beExpelled();
}

void World::onRoleInitStateAtt(const SIS_WORD_GetRoleInitStateAtti& message) {
    LocalPlayer* player = localPlayer();
    if (!player || !isExpected(LinkState::relinkEntered, ID_COMMAND_WORD_GetRoleInitStateAtti)) return;
    const Standing before(*player);
    const bool wasDead = player->getAttribute(Attribute::dead) == 1;
    const int64_t facingX = player->getAttribute(Attribute::horizontalFacing);
    const int64_t facingY = player->getAttribute(Attribute::verticalFacing);
    player->ClearAllAttriValue();
    player->setAttribute(Attribute::horizontalFacing, facingX);  // it came with the map, and isn't sent again
    player->setAttribute(Attribute::verticalFacing, facingY);
    for (int id = message.u_natt_size(); id <= lastServerAttribute; ++id)
        player->setAttribute(id, before.attributes.at(id));  // these come behind the state, as changes
    login::takeRoleState(*player, message);
    player->loadAnimate(static_cast<unsigned int>(player->getID()), player->getPosition());
    login::takeRoleBuffs(*player, message);
    player->enterState<LocalPlayerStateStand>();
    ClientState::getInstance().setLinkState(LinkState::mapServer);
    roleInitState();

    // The role may have died or been revived while the connection was lost.
    if (player->getAttribute(Attribute::dead) == 1) {
        player->enterState<LocalPlayerStateDead>();
        enterDead();
    } else if (wasDead) {
        showWorldGrey(false);
        DoDeleteLayer(reviveWindow);
        MapManager::getInstance().switchMapBgm(false);
    }
    CppLua::getInstance().UpdateNodeShowValue(0, 0, ESV_LEVEL);
    UpdateHpMpExp();
    UpdatePlayerPower();
    tellChanges(before, Standing(*player));
}

void World::onGameGetOut(const SIC_WORD_RoleKickOut& message) {
    Login::getInstance().SetOutInfo(message.dw_error());
    if (message.exit_type() == ExitType::toRoleSelection) {
        leaveForRoleSelection();
    } else if (message.exit_type() == ExitType::toLogin) {
        ClientState::getInstance().gotoSelectServer();
    }
}

void World::leaveForRoleSelection() {
    m_visit.returnCountdown = 0;
    c_tcp_client::getSingleton()->close();
    login::returnToRoleSelection();
}

void World::onHeartbeatMsg() {
    c_tcp_client::getSingleton()->resetHeart();
}

// ClientUpdate sends the kept login once the connection stands.
void World::connectToMapServer(const std::string& address, int port) {
    ClientState::getInstance().SetLoginGameServerAndPort(address, port);
    ClientState::getInstance().setLinkState(LinkState::relinkMapServer);
    c_tcp_client::getSingleton()->connect(address.c_str(), port);
}
