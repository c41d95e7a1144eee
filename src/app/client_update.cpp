#include "app/client_update.h"

#include <utility>

#include "app/load_asyn_res_scene.h"
#include "app/server_entry.h"
#include "config/filter_mgr.h"
#include "engine/log.h"
#include "engine/main_loop.h"
#include "item/ground_item_manager.h"
#include "item/package_manager.h"
#include "item/stall_mgr.h"
#include "login/link_box.h"
#include "login/message_box_relink.h"
#include "login/select_role.h"
#include "lua/event_manage.h"
#include "map/instance_mgr.h"
#include "map/map_manager.h"
#include "net/messages.h"
#include "net/tcp_client.h"
#include "render/actor_role.h"
#include "render/effect_manager.h"
#include "resource/down_load_manager.h"
#include "resource/resours_load_mgr.h"
#include "resource/sound_mgr.h"
#include "resource/textrue_data_mgr.h"
#include "resource/zpk_data.h"
#include "resource/zq_animation_cache.h"
#include "role/role_manager.h"
#include "skill/quick_key_mgr.h"
#include "skill/skill_anim_manager.h"
#include "skill/skill_manager.h"
#include "skill/svr_config_msg.h"
#include "widgets/scene_order.h"
#include "world/extern_mgr.h"
#include "world/world.h"

static constexpr float tick = 0.017f;
static constexpr int64_t relinkLimit = 65;  // seconds after a loss in which the player may come back
static constexpr int relinkWait = 5;        // ... and until he may: the servers have to notice the loss

ClientUpdate& ClientUpdate::getInstance() {
    static auto* instance = new ClientUpdate;
    return *instance;
}

void ClientUpdate::init() {
    c_tcp_client& client = *c_tcp_client::getSingleton();
    client.connected().connect(this, &ClientUpdate::connected);
    client.disconnected().connect(this, &ClientUpdate::disconnected);
    engine::MainLoop& loop = engine::MainLoop::getInstance();
    loop.getTimers().start(this, {this, &ClientUpdate::update}, tick);
    loop.atClose([this] { destroy(); });
}

void ClientUpdate::destroy() {
    engine::MainLoop::getInstance().getTimers().stop(this, {this, &ClientUpdate::update});
    ZQAnimationCache::getInstance().SetThreadEnd();  // its threads read the maps
    ExternMgr::getInstance().Destroy();
    MapManager::getInstance().destroy(true);
    RoleManager::getInstance().destory();
    FilterMgr::getInstance().Destroy();
    c_tcp_client& client = *c_tcp_client::getSingleton();
    client.connected().disconnect(this, &ClientUpdate::connected);
    client.disconnected().disconnect(this, &ClientUpdate::disconnected);
    client.shutdown();
    MapManager::getInstance().close();
}

// Every manager that moves has its line here or in updateWorld, in the order in which they build on each
// other.
void ClientUpdate::update(float seconds) {
    base::setGameTime(base::gameTime() + static_cast<int64_t>(seconds * 1000));
    followGameState();

    ClientState& state = ClientState::getInstance();
    c_tcp_client& client = *c_tcp_client::getSingleton();
    const bool inWorld = state.m_nGameState == GameState::world;
    if (!state.m_bMapChanging) {
        client.step(inWorld ? seconds : 0);  // silence is a fault of the server in the world only
        CActorRole::onRoleStandUpdata(seconds);
        CEffectManager::getInstance().update(seconds);
        CZPKDataMgr::hInstance().update(seconds);
        ResoursLoadMgr::getInstance().update(seconds);
        CTextrueDataMgr::getInstance().update(seconds);
        // After an order to change maps the player's place no longer belongs to the open one.
        if (state.m_nGameState == GameState::world && !state.m_bMapChanging) updateWorld(seconds);
    } else if (inWorld) {  // the messages are for the new map, and wait until it stands
        MapManager::getInstance().update(seconds);
        World::getInstance().gotoNewMapUpdate(seconds);
    } else {
        client.step(0);
    }

    if (state.m_bBackToLogin) state.gotoSelectServer();
    CSoundMgr::getHinstance().endRound();
}

// The next screen stands from the next frame on; until then the world is left alone. The world itself is
// asked whether it is open, as one step of the connection may both open it and throw the player out.
void ClientUpdate::followGameState() {
    const bool isLeft =
        World::getInstance().isOpen() && ClientState::getInstance().m_nGameState != GameState::world;
    if (std::exchange(m_worldWasLeft, isLeft) && isLeft) leaveWorld();
}

void ClientUpdate::leaveWorld() {
    DownLoadManager::sharedInstance().resume();
    SvrConfigMsg::getInstance().destroy();
    QuickKeyMgr::getInstance().destroy();
    RoleManager::getInstance().destory();
    GroundItemManager::getInstance().destroy();
    PackageManager::getInstance().destroy();
    SkillAnimManager::getInstance().clearAll();
    MapManager::getInstance().destroy(false);
    World::getInstance().close();
}

// Creatures stand still while no map server says what they do.
void ClientUpdate::updateWorld(float seconds) {
    const bool isOnMapServer = c_tcp_client::getSingleton()->is_connected() &&
                               ClientState::getInstance().getLinkState() == LinkState::mapServer;
    if (isOnMapServer) RoleManager::getInstance().update(seconds);
    DownLoadManager::sharedInstance().update(seconds);
    MapManager::getInstance().update(seconds);
    World::getInstance().update(seconds);
    SkillManager::getInstance().update(seconds);
    GroundItemManager::getInstance().update(seconds);
    StallMgr::getInstance().update(seconds);
    InstanceMgr::getInstance().update(seconds);
}

void ClientUpdate::SaveTime(Moment moment, int64_t time) {
    m_times[static_cast<int>(moment)] = time;
}

void ClientUpdate::connected() {
    ClientState& state = ClientState::getInstance();
    auto sendRequest = [](const ClientState::Request& request) {
        if (!request.info) return net::sendCommand(request.command);
        c_tcp_client::getSingleton()->sendStructMsg(request.command, *request.info);
    };
    switch (state.getLinkState()) {
        case LinkState::login:
            if (auto request = state.takeCmd()) {
                app::sendDevice();
                sendRequest(*request);
            }
            break;
        case LinkState::accountRecovery:
            if (auto request = state.takeCmd()) sendRequest(*request);
            break;
        case LinkState::mapServer:
            engine::MainLoop::getInstance().replaceScene(LoadAsynResScene::createCustom());
            break;
        case LinkState::mapServerAgain:
            state.setLinkState(LinkState::mapServer);
            app::sendMapServerLogin();
            break;
        case LinkState::relink:
            if (auto request = state.takeCmd()) {
                engine::log("ClientUpdate::connected() ST_RELINKA_LOGIN");
                state.setLinkState(LinkState::relinkRole);
                sendRequest(*request);
            }
            break;
        case LinkState::relinkMapServer:
            engine::log(
                "======================   ReLink Success Send ID_COMMAND_LoginMapServer "
                "=========================================");
            World::getInstance().InitData();
            World::getInstance().RelinkDeleteAllData();
            CTextrueDataMgr::getInstance().ResetAllTextureSendRequest();
            MapManager::getInstance().ResetMapZMPNodeState();
            DownLoadManager::sharedInstance().resume();
            app::sendMapServerLogin();
            break;
        case LinkState::none:
        case LinkState::relinkRole:
        case LinkState::relinkEntered:
            break;
    }
}

// The loss is told in the next frame. The connection's last step may have asked for the loading scene or the
// world's, and a box on the scene before would vanish with that.
void ClientUpdate::disconnected() {
    engine::MainLoop& loop = engine::MainLoop::getInstance();
    loop.post([this, &loop] { loop.post([this] { linkLost(); }); });
}

void ClientUpdate::linkLost() {
    ClientState& state = ClientState::getInstance();
    if (!state.m_bLinkNotice) return;
    if (state.m_nGameState == GameState::world) {
        linkLostInWorld();
    } else if (state.m_nGameState == GameState::roleSelection || state.m_nGameState == GameState::loading) {
        auto* scene = engine::MainLoop::getInstance().getRunningScene();
        if (auto* loading = dynamic_cast<LoadAsynResScene*>(scene)) loading->StopUpdate();
        widgets::showLinkBox("错误", "与服务器断开连接", "确定", {&state, &ClientState::gotoSelectServer});
    }
}

// Stops everything in the world that would go on without a connection.
void ClientUpdate::haltWorld() {
    World::getInstance().forgetConnection();
    RoleManager::getInstance().RemoveMyAllBuff();  // charged strikes outlast only a change of map servers
    MapManager::getInstance().LockMapUpdate();
    DownLoadManager::sharedInstance().pause();
    MapManager::getInstance().ResetMapZMPNodeState();
    raiseLuaEvent(LuaEvent::Exchange_MsgEvent, "%s%i%i", "RecvCancel", 0, 0);  // an open exchange is over
}

void ClientUpdate::linkLostInWorld() {
    engine::log("======================   line Out =========================================");
    haltWorld();
    ClientState& state = ClientState::getInstance();
    auto* scene = engine::MainLoop::getInstance().getRunningScene();
    if (scene) scene->removeChildByName(widgets::relinkBoxName);

    const c_signal<>::Listener toLogin{&state, &ClientState::gotoSelectServer};
    if (state.getLinkState() != LinkState::mapServer) {
        widgets::showLinkBox("提示", "重连失败，点击确定返回登录界面。", "确定", toLogin);
        return;
    }
    const int64_t now = timeout_gettime();
    SaveTime(Moment::disconnect, now);
    if (wasAwayTooLong(now)) {
        widgets::showLinkBox("提示", "与服务器断开连接", "退出", toLogin);
    } else if (auto* box = widgets::showLinkBox("提示", "与服务器断开连接", "重连",
                                                {this, &ClientUpdate::ReLinkGame})) {
        box->SetWaitOK(relinkWait);
    }
}

// Whether the connection was lost because the program was in the background, and for too long.
bool ClientUpdate::wasAwayTooLong(int64_t now) const {
    const int64_t left = getTime(Moment::enterBackground), returned = getTime(Moment::enterForeground);
    int64_t away = 0;
    if (returned < left)
        away = now - left;  // the program is still in the background
    else if (now - returned <= 2)
        away = returned - left;
    return away > ClientState::getInstance().getEnterBackgroundWaitTime();
}

void ClientUpdate::ReLinkGame() {
    ClientState& state = ClientState::getInstance();
    if (timeout_gettime() - getTime(Moment::disconnect) > relinkLimit) {
        state.gotoSelectServer();
        return;
    }
    state.setLinkState(LinkState::relink);
    auto* scene = engine::MainLoop::getInstance().getRunningScene();
    scene->addChild(MessageBoxReLink::create(), SceneOrder::relinkProgress, widgets::relinkBoxName);
}
