#include "world/world.h"

#include <algorithm>
#include <cstdlib>

#include "base/text.h"
#include "config/filter_mgr.h"
#include "config/tables.h"
#include "engine/files.h"
#include "engine/main_loop.h"
#include "engine/task_pool.h"
#include "item/package_manager.h"
#include "login/relink.h"
#include "lua/event_manage.h"
#include "lua/script.h"
#include "map/map_manager.h"
#include "net/client_state.h"
#include "proto/game.pb.h"
#include "resource/ui_sprite_cache_manager.h"
#include "role/role_manager.h"
#include "widgets/cpp_lua.h"
#include "widgets/dialogs/message_box_input_ui.h"
#include "widgets/scene_order.h"

World& World::getInstance() {
    static auto* instance = new World;
    return *instance;
}

void World::open() {
    ClientState::getInstance().m_nGameState = GameState::world;
    Relink::getInstance().start();
    m_handlers.start(this, {{ID_COMMAND_SYSTEM_INPUT, &World::onSystemInput}});
    InitUI();
    CppLua::getInstance().MsgRegister();
    for (int kind : {ESV_LEVEL, ESV_NAME}) CppLua::getInstance().UpdateNodeShowValue(0, 0, kind);
}

// The scripts of the windows. They run once; later the functions they left are called again.
void World::InitUI() {
    CppLua::getInstance().Init();
    script_luac& script = *LuaControl::GetInstance();
    for (const char* name : {"Script/LoadQXLua.lua", "Script/GameLogic.lua", "Script/LoadMainUI.lua"}) {
        script.ToExeFile(name);
    }
    script.CallFunc("LoadAllLua", "");
    script.CallFunc("LoadGameLogicSetFun", "");
    widgets::Windows::getInstance().setReady(true);
    CppLua::getInstance().DoSaveLuaMsg();
}

void World::close() {
    widgets::Windows::getInstance().setReady(false);
    Relink::getInstance().stop();
    m_handlers.stop();
    widgets::Windows::getInstance().removeAll();
    CppLua::getInstance().MsgUnregister();
    CppLua::getInstance().ClearAllData();
}

// A script of the server asks the player for a text: "file#function" is told.
void World::onSystemInput(const game::SIS_system_input_wnd& question) {
    std::vector<std::string> script = base::split(question.callback_(), "#");
    script.resize(2);
    auto* box = MessageBoxInputUI::create({script[0], script[1], question.times_(), question.param_(),
                                           question.title_(), question.type_(), question.length_()});
    widgets::Windows::getInstance().getScene()->addChild(box, SceneOrder::dialog);
}

void World::update(float seconds) {
    CppLua::getInstance().DoEvent(seconds);
    UISpriteCacheManager::getInstance().DeleteUICache(seconds);
    if (widgets::Previews::ofSlots().isDue(seconds)) CppLua::getInstance().ReplayEquipAllItem();
    if (widgets::Previews::ofScripts().isDue(seconds))
        raiseLuaEvent(LuaEvent::UPDATE_EQUIP_VIEW_TOGETHER, "");
}

void World::InitData() {
    PackageManager::getInstance().initData();
    CppLua::getInstance().RemoveAllItemCD();
}

void World::RelinkDeleteAllData() {
    RoleManager::getInstance().clearAllRemote();
}

void World::doReadKeyWords() {
    engine::TaskPool::getInstance().run(
        engine::TaskPool::Kind::other, [] { FilterMgr::getInstance().ReadKeyWords(); },
        [this] { m_wordsRead = true; });
}

void World::ReadBannedWordXml() {
    FilterMgr::getInstance().ReadBannedWordXml();
}

bool World::FilterText(std::string& text) const {
    return FilterMgr::getInstance().FilterText(text);
}

void World::DoTest(int) {
    MapManager& map = MapManager::getInstance();
    map.ShowDark(!map.IsDark(), 200);
}
