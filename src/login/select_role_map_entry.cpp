// From the choice of a role to the open world.
#include <cstdlib>

#include "base/deployment.h"
#include "base/device_id.h"
#include "base/settings.h"
#include "config/game_config.h"
#include "engine/log.h"
#include "engine/main_loop.h"
#include "item/web_pay.h"
#include "login/login_link_ui.h"
#include "login/pieces.h"
#include "login/role_state.h"
#include "login/select_role.h"
#include "map/map_manager.h"
#include "net/client_state.h"
#include "net/tcp_client.h"
#include "proto/Game_word.pb.h"
#include "proto/game.pb.h"
#include "proto/login_message_defind.pb.h"
#include "role/role_manager.h"
#include "skill/quick_key_mgr.h"
#include "skill/svr_config_msg.h"
#include "social/team_mgr.h"
#include "world/world.h"

// Who plays, from where, and who brought him: for the servers' statistics.
static void fillGameLog(st_player_game_log& log) {
    ClientCfg& settings = ClientCfg::getInstance();
    const gameConfig& config = *gameConfig::getInstance();
    // The numbers are kept as text in the configuration; atoll turns an empty or non-numeric text
    // into 0.
    auto number = [&](int index) { return atoll(config.getStrInfo(index).c_str()); };
    log.set_account_id(settings.getInt("general", "AccountID", 0));
    log.set_account_name(settings.getString("general", "user", ""));
    log.set_ip_address(base::deployment().clientIpAddress);
    log.set_lander_id(number(gameConfig::landerId));
    log.set_lander_name(config.getStrInfo(gameConfig::landerName));
    log.set_server_id(settings.getInt("general", "iServeriD", 0));
    log.set_server_name(settings.getString("general", "_Name", ""));
    log.set_downurl(config.getStrInfo(gameConfig::downloadAddress));
    log.set_mac_address(getUUID());
    log.set_starttime(0);
    log.set_db_id(0);
    log.set_promoter_id(number(gameConfig::promoter));
    log.set_agentid(number(gameConfig::agentId));
}

// Only builds the bytes and sends nothing: onSelectRoleResult leaves them in ClientState for the
// map server's login. The partial form of serialising doesn't insist on required fields, so one
// left unset doesn't stop the login.
std::string SelectRole::makeMapServerLogin(int64_t roleId, MapLogin kind) const {
    game::C2M_login_mapserver request;
    request.set_account_id(m_accountId);
    request.set_role_id(roleId);
    request.set_ilogintype(static_cast<uint32_t>(kind));
    fillGameLog(*request.mutable_game_log());
    return request.SerializePartialAsString();
}

// Stores the choice before anything is sent, because sendChoice takes role and map from the
// members. With a reload the choice isn't sent here; m_choiceWaits stays true to mark that it is
// still due. A role ID of 0 or less changes nothing.
void SelectRole::gameStart(int64_t roleId, unsigned int mapId, bool reload) {
    if (roleId <= 0) return;
    m_roleId = roleId;
    m_mapId = mapId;
    m_choiceWaits = reload;
    if (reload) {
        DoReload();
    } else {
        sendChoice();
    }
}

void SelectRole::sendChoice() {
    login::SIC_SelectRole request;
    request.set_dw_selectroleid(m_roleId);
    request.set_dw_map_id(m_mapId);
    net::send(ID_COMMAND_SelectRole, request);
}

void SelectRole::GetRoleIDAndMapID(int64_t& roleId, unsigned int& mapId) const {
    roleId = m_roleId;
    mapId = m_mapId;
}

// Errors count from 1, so the caller must have sorted out 0 beforehand: 1 gives texts[0], 3 gives
// texts[2], and 4 falls through to the formatted number.
static std::string textOfRefusal(uint32_t error) {
    constexpr const char* texts[] = {"角色不存在", "地图没有注册", "WORLDSVR连接失败"};
    return error <= std::size(texts) ? texts[error - 1] : engine::format("---onSelectRole---Error:%d", error);
}

// Without a port the map server isn't ready; a box asks again.
void SelectRole::onSelectRoleResult(const login::SIS_Login_SelectRoleResult& result) {
    // Showing and removing the box go by this one name, so a later answer finds the box that an
    // earlier one put up.
    constexpr const char* waitBoxName = "LoginLinkUI";
    if (result.dw_error() != 0) return login::showError(textOfRefusal(result.dw_error()));
    m_roleId = result.dw_roleid();
    ClientState& state = ClientState::getInstance();
    // Login bytes and address are stored before the port is checked, so ClientState has them on
    // both paths. The role ID in them is the one from the server's answer, which has just replaced
    // the chosen one.
    state.SetLoginMapServerInfo(makeMapServerLogin(m_roleId, MapLogin::first));
    state.SetLoginGameServerAndPort(result.sz_ip(), result.dw_port());
    if (result.dw_port() == 0) {
        LoginLinkUI::create(m_mapId, m_roleId)->show(waitBoxName);
        return;
    }
    // A box from an earlier answer without a port may still be on the scene; it goes before the
    // connection is made.
    if (engine::Scene* scene = engine::MainLoop::getInstance().getRunningScene())
        scene->removeChildByName(waitBoxName);
    c_tcp_client::getSingleton()->connect(result.sz_ip().c_str(), result.dw_port());
}

// First half of the entry: readies the managers and the local player, then the map and the
// player's place on it. RoleManager is initialised first because the player is taken from it and
// used without a null check. An unknown map returns before anything is touched.
void SelectRole::onGotoNextMap(const SIS_WORD_GotoNewMap& message) {
    if (!login::isKnownMap(message.dw_mapid())) return;
    RoleManager::getInstance().init();
    LocalPlayer& player = *RoleManager::getInstance().getLocalPlayer();
    player.setID(m_roleId);
    SvrConfigMsg::getInstance().init();
    QuickKeyMgr::getInstance().init();
    TeamMgr::getInstance().Init_Signal();
    WebPay::GetInstance().SetAccountID(m_accountId);
    ClientState::getInstance().setLinkState(LinkState::mapServer);
    login::askForRoleState(0);

    // The server's map replaces the one stored by gameStart; the two may differ.
    m_mapId = message.dw_mapid();
    MapManager::getInstance().changeMap(m_mapId);
    MapManager::getInstance().setCross(message.b_crosspeople(), message.b_crossmonster());
    player.SetMapID(m_mapId);
    player.SetSubMapID(message.dw_submapid());
    login::takePlace(player, message);
    // Set last, once map and place are known: onRoleInitStateAtt turns a role's state away until
    // then.
    m_hasMap = true;
}

// Second half of the entry, for a player and map readied by onGotoNextMap. It fills in the state,
// opens map and world, and leaves the change of scene to initEnd. The buffs are taken before
// initEnd loads the animation, which is why the colours are renewed there.
void SelectRole::onRoleInitStateAtt(const SIS_WORD_GetRoleInitStateAtti& state) {
    LocalPlayer* player = RoleManager::getInstance().getLocalPlayer();
    if (!player || !m_hasMap) return engine::log("The role's state came before its map");
    player->initBloodUi();
    login::takeRoleState(*player, state);
    MapManager::getInstance().openMap();
    World::getInstance().open();
    login::takeRoleBuffs(*player, state);
    initEnd(*player);
}

// The world takes the messages from here on, also those that came together with the role's state.
void SelectRole::initEnd(LocalPlayer& player) {
    player.initFsm();
    player.loadAnimate(static_cast<unsigned int>(player.getID()), player.getPosition());
    player.updateRolleColor();  // its buffs came before it had parts to colour
    player.addToMap();
    engine::MainLoop::getInstance().replaceScene(World::getInstance().getScene());
    // Bodies that vanished while this screen still took the messages are replayed to the world,
    // each as a fresh message that carries nothing but the ID.
    for (int64_t id : m_vanishedBodies) {
        SIS_WORD_CreatureDeathBobyDisappear message;
        message.set_dw_id(id);
        World::getInstance().onDeathBobyDisappear(message);
    }
    // Closing comes last, since the loop above still reads a member of this screen.
    close();
}

// A message for another role, or one that comes before there is a local player, is dropped.
void SelectRole::onMoveloading(const SIS_WORD_MoveLoading& message) {
    LocalPlayer* player = RoleManager::getInstance().getLocalPlayer();
    if (player && player->getID() == message.dw_role_id())
        player->setRoleWeight(message.u_load(), message.i_itemsweight());
}

// Kept in order of arrival until initEnd hands them on; an ID that comes twice is also replayed
// twice.
void SelectRole::onDeathBobyDisappear(const SIS_WORD_CreatureDeathBobyDisappear& message) {
    m_vanishedBodies.push_back(message.dw_id());
}

// Goes to the world at once, even before its scene is shown, and needs no replay in initEnd.
void SelectRole::onAttackCityActivity(const SIS_WORD_AttackCityActivity& message) {
    World::getInstance().SetAttackCityState(message.ui_activity());
}
