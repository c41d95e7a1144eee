// Opening and closing. The orders of the managers are those in which they build on each other.
#include "world/world.h"

#include <cstdlib>

#include "base/device_id.h"
#include "base/fields.h"
#include "config/miscellaneous.h"
#include "config/tables.h"
#include "guild/guild_mgr.h"
#include "item/consign_manager.h"
#include "item/exchange_business_mgr.h"
#include "item/exchange_mgr.h"
#include "item/ground_item_manager.h"
#include "item/mall_mgr.h"
#include "item/package_manager.h"
#include "item/pick_item_act_layer.h"
#include "item/remote_role_state_mgr.h"
#include "item/reward_mgr.h"
#include "item/shop_mgr.h"
#include "item/stall_mgr.h"
#include "login/login.h"
#include "login/role_state.h"
#include "login/select_role.h"
#include "lua/script.h"
#include "map/map_manager.h"
#include "net/client_state.h"
#include "play/auto_action_mgr.h"
#include "proto/game.pb.h"
#include "render/effect_font_manager.h"
#include "role/progress_bars.h"
#include "skill/auto_game_set_mgr.h"
#include "skill/skill_anim_manager.h"
#include "skill/skill_manager.h"
#include "social/chat_mgr.h"
#include "social/email_mgr.h"
#include "social/hear_say_mgr.h"
#include "social/rank_mgr.h"
#include "social/social_mgr.h"
#include "social/team_mgr.h"
#include "social/title_mgr.h"
#include "widgets/boards.h"
#include "widgets/cpp_lua.h"
#include "widgets/dialogs/tool_tip.h"
#include "widgets/previews.h"
#include "widgets/qx_layer.h"
#include "widgets/windows.h"
#include "world/common.h"
#include "world/extern_mgr.h"

using namespace world;
using widgets::Windows;

namespace {

// An empty row gives nullopt, and open then leaves both distances as they are.
std::optional<int> readLeaveNpcDistance() {
    constexpr int npcDistanceRow = 38;
    base::Fields fields(config::miscellaneous(npcDistanceRow), "#");
    return fields.atEnd() ? std::nullopt : std::optional(fields.number());
}

// For the servers' statistics.
void sendPlatform() {
    constexpr int thisPlatform = 1;
    game::SIC_login_platform platform;
    platform.set_account_id(static_cast<uint32_t>(SelectRole::getInstance().GetAccountID()));
    platform.set_platform_id(thisPlatform);
    net::send(ID_COMMAND_LOGIN_PLATFORM, platform);

    game::SIC_login_info info;
    // The entries of these lists have no names, so their order must stay: the land's id, then the
    // platform.
    info.add_dw_list(Login::getInstance().getLand_ID());
    info.add_dw_list(thisPlatform);
    info.add_str_list(getUUID());
    net::send(ID_COMMAND_LOGIN_INFO, info);
}

}  // namespace

World& World::getInstance() {
    static auto* instance = new World;
    return *instance;
}

engine::Scene* World::getScene() {
    return Windows::getInstance().getWorldScene();
}

// True from the end of InitUI until close begins. ReceiveLuaMessage relies on it to decide whether
// a message must wait.
bool World::IsInitLuaLayerOK() const {
    return Windows::getInstance().areReady();
}

// Enters the world. The windows come first, then the message handlers and the managers, and only
// then is the server asked for the role's state, so that its answers find someone to take them.
// What is shown from the role's values is refreshed after that.
void World::open() {
    ClientState& state = ClientState::getInstance();
    state.m_nNoMsgShowCD = 3;
    state.m_nGameState = GameState::world;
    RewardMgr::getInstance().init();
    AutoGameSetMgr::getInstance().Init();
    InitUI();
    MsgRegister();
    DataMgrInit();
    roleInitState();

    // This empties the queue of waiting messages, so it must come after InitUI, which runs them.
    CppLua::getInstance().MsgRegister();
    for (int kind : {ESV_LEVEL, ESV_NAME}) CppLua::getInstance().UpdateNodeShowValue(0, 0, kind);
    ToolTip::getInstance().UpdateCenter();
    PackageManager::getInstance().UpdatePlayerCapital();
    UpdateHpMpExp();
    // A role can enter the world already dead, and then gets the grey view and the revive window
    // here.
    if (localPlayer() && localPlayer()->getAttribute(Attribute::dead) == 1) enterDead();

    if (const std::optional<int> cells = readLeaveNpcDistance()) {
        SetLeaveNPCDistance(*cells);
        MapManager::getInstance().SetTouchNPCDistance(*cells);
    }
    sendPlatform();
}

// The scripts' files run once in a process; later the functions that they left are called again.
void World::InitUI() {
    Windows& windows = Windows::getInstance();
    CppLua::getInstance().Init();
    ProgressBars::getInstance().init(getScene());
    windows.createVersionLabels();

    script_luac& script = *LuaControl::GetInstance();
    for (const char* name : {"Script/LoadQXLua.lua", "Script/GameLogic.lua", "Script/LoadMainUI.lua"}) {
        script.ToExeFile(name);
    }
    // These functions are called by name, so the files above must have run before.
    script.CallFunc("LoadAllLua", "");
    script.CallFunc("LoadGameLogicSetFun", "");
    const int bagButton = DoLuaGlobalFun();

    for (const std::string& name : windows.getNames()) {
        // Windows of other classes are passed over by the cast.
        if (auto* window = dynamic_cast<QXLayer*>(windows.find(name))) window->SetConstLayer(1);
    }
    // Made once for each opening: DestoryUI sets the pointer to null, and without that the next
    // scene would get no layer.
    if (PackageManager& packages = PackageManager::getInstance(); !packages.getPickItemLayer()) {
        packages.setPickItemLayer(PickItemActLayer::create(bagButton));
        // The order is one more than the number of children: with 5 of them it is 6.
        getScene()->addChild(packages.getPickItemLayer(),
                             static_cast<int>(getScene()->getChildrenCount()) + 1);
    }
    // Ready is set before the waiting messages are run, so a message that arrives from now on is
    // handled at once.
    windows.setReady(true);
    CppLua::getInstance().DoSaveLuaMsg();
}

// Needs a local player, which open has checked. Health is set to 0 before the bars are refreshed,
// so they show it empty, and a revive window that is already there isn't opened again.
void World::enterDead() {
    showWorldGrey(true);
    localPlayer()->setAttribute(Attribute::hp, 0);
    UpdateHpMpExp();
    if (!GetChildLayer(reviveWindow)) openReviveWindow("");
}

// Must run before roleInitState; ExternMgr, for one, subscribes its messages here. A manager that
// is added needs its counterpart in DataMgrDestory.
void World::DataMgrInit() {
    SkillManager::getInstance().init();
    GuildMgr::getInstance().init();
    SocialMgr::getInstance().Init();
    TeamMgr::getInstance().Init();
    PackageManager::getInstance().init();
    GroundItemManager::getInstance().init();
    EffectFontManager::getInstance().initLabelCache();
    ExternMgr::getInstance().Init();
    ChatMgr::getInstance().Init();
    HearSayMgr::getInstance().Init();
    ExchangeBusinessMgr::getInstance().Init();
    RemoteRoleStateMgr::getInstance().init();
    AutoActionMgr::getInstance().Init();
    StallMgr::getInstance().Init();
    ExchangeMgr::getInstance().Init();
    EmailMgr::getInstance().Init();
    ConsignManager::getInstance().Init();
    TitleMgr::getInstance().Init();
    RankMgr::getInstance().Init();
    MallMgr::getInstance().Init();
    ShopMgr::getInstance().init();
}

// What each numbered block of the role's state holds is the server's affair; 4 brings the friends.
void World::roleInitState() {
    for (int block : {2, 7, 1, 5, 6, 4, 13, 9, 16}) SendRoleInitState(block);
    GuildMgr::getInstance().GetCityListFromServer(0);
    // Sent after the requests for the role's blocks, whose order is the one in the list above.
    net::send(ID_COMMAND_Other_C_LoadComplete);
    if (localPlayer()) localPlayer()->sendInitTitle();
    EmailMgr::getInstance().GetServerAllEmail();
}

void World::SendRoleInitState(int block) {
    login::askForRoleState(block);
}

// Resets the managers for a new connection while the windows stay open. It is lighter than
// DataMgrDestory: ExternMgr, for one, keeps its handlers and just forgets its item.
void World::InitData() {
    // Has to come first, because it reads from the managers what the lines below clear.
    m_visit.losses.note();
    // Cooldowns are cleared twice, for the skills here and for the items in CppLua.
    SkillManager::getInstance().ClearAllCDSkill();
    CppLua::getInstance().RemoveAllItemCD();
    SkillManager::getInstance().initData();
    GuildMgr::getInstance().initData();
    SocialMgr::getInstance().InitData();
    TeamMgr::getInstance().InitData();
    PackageManager::getInstance().initData();
    ExchangeBusinessMgr::getInstance().Reset();
    StallMgr::getInstance().Reset();
    EmailMgr::getInstance().Reset();
    ConsignManager::getInstance().Reset();
    ExternMgr::getInstance().initData();
    MallMgr::getInstance().Init();
}

void World::RelinkDeleteAllData() {
    forgetMap();
}

// Takes the world down from the outside in: no more script messages are run, handlers stop, the
// managers go, then the map and the windows. withoutPlayer is passed on to closeMap unchanged.
void World::close(bool withoutPlayer) {
    // Comes first, so that a script message arriving during the rest is queued instead of run on
    // windows that are going away.
    Windows::getInstance().setReady(false);
    // The flag belongs to MapManager and is set by RateCheck::freeze; left on, it would hold the
    // player in the next world too.
    MapManager::getInstance().SetJoyCheatSleep(false);
    ClearAllData();
    // Before the managers are destroyed, so that the world's own handlers can't reach them
    // afterwards.
    DestoryMsg();
    DataMgrDestory();
    MapManager::getInstance().closeMap(withoutPlayer);
    DestoryUI();
    CppLua::getInstance().ClearAllData();
    // Last, because getScene takes the scene from Windows and the steps above may still need it.
    Windows::getInstance().setScene(nullptr);
}

// The order is its own, not that of DataMgrInit reversed: the bag and the skills go before the
// roles are freed, the other managers after them.
void World::DataMgrDestory() {
    PackageManager::getInstance().destroy();
    SkillAnimManager::getInstance().clearAll();
    SkillManager::getInstance().destroy();
    roles().freeAll();
    MallMgr::getInstance().Destroy();
    RemoteRoleStateMgr::getInstance().Destroy();
    SocialMgr::getInstance().Destroy();
    TeamMgr::getInstance().Destroy();
    AutoActionMgr::getInstance().Destroy();
    ChatMgr::getInstance().Destroy();
    HearSayMgr::getInstance().Destroy();
    ExchangeBusinessMgr::getInstance().Destroy();
    GroundItemManager::getInstance().destroy();
    GuildMgr::getInstance().destroy();
    StallMgr::getInstance().Destroy();
    ExchangeMgr::getInstance().Destroy();
    EmailMgr::getInstance().Destroy();
    ConsignManager::getInstance().Destroy();
    AutoGameSetMgr::getInstance().Destroy();
    TitleMgr::getInstance().Destroy();
    ExternMgr::getInstance().Destroy();
    RankMgr::getInstance().Destroy();
    ShopMgr::getInstance().destroy();
    // Also clears the queue. If a script's message closed the world, the loop in DoSaveLuaMsg then
    // finds nothing more and ends.
    CppLua::getInstance().MsgUnregister();
}

void World::DestoryUI() {
    ProgressBars::getInstance().destroy();
    widgets::Boards::getInstance().reset();
    // Lets InitUI see that a new layer is needed.
    PackageManager::getInstance().setPickItemLayer(nullptr);
    Windows::getInstance().removeAll();
}
