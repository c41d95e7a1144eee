#include "world/world.h"

#include <algorithm>
#include <cstdlib>

#include "base/text.h"
#include "config/tables.h"
#include "engine/files.h"
#include "engine/main_loop.h"
#include "engine/task_pool.h"
#include "item/package_manager.h"
#include "login/client_state.h"
#include "lua/cpp_lua.h"
#include "lua/event_manage.h"
#include "lua/script.h"
#include "map/map_manager.h"
#include "proto/game.pb.h"
#include "resource/ui_sprite_cache_manager.h"
#include "role/role_manager.h"
#include "widgets/message_box_input_ui.h"
#include "world/filter_mgr.h"
#include "world/relink.h"

namespace {

constexpr int highestWindow = 5000;  // what lies above isn't a window

engine::Scene* scene() {
    return engine::MainLoop::getInstance().getRunningScene();
}

}  // namespace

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
    m_scriptsReady = true;
    CppLua::getInstance().DoSaveLuaMsg();
}

void World::close() {
    m_scriptsReady = false;
    Relink::getInstance().stop();
    m_handlers.stop();
    // Scripts that are told of the end of their window may open others: those go with the scene.
    for (const std::string& name : std::exchange(m_layerNames, {})) DoDeleteLayer(name);
    m_layerNames.clear();
    CppLua::getInstance().MsgUnregister();
    CppLua::getInstance().ClearAllData();
}

// A script of the server asks the player for a text: "file#function" is told.
void World::onSystemInput(const game::SIS_system_input_wnd& question) {
    std::vector<std::string> script;
    SplitString(question.callback_(), script, "#");
    script.resize(2);
    auto* box = MessageBoxInputUI::create({script[0], script[1], question.times_(), question.param_(),
                                           question.title_(), question.type_(), question.length_()});
    scene()->addChild(box, 19996);
}

void World::update(float seconds) {
    CppLua::getInstance().DoEvent(seconds);
    UISpriteCacheManager::getInstance().DeleteUICache(seconds);
    if (m_previews.isDue(seconds)) CppLua::getInstance().ReplayEquipAllItem();
    if (m_scriptPreviews.isDue(seconds)) raiseLuaEvent(LuaEvent::UPDATE_EQUIP_VIEW_TOGETHER, "");
}

// Those that arrive one after the other start together, a moment after the first.
bool World::Previews::isDue(float seconds) {
    constexpr float wait = 0.2f;
    if (requests == 0) return false;
    waited += seconds;
    if (waited < wait) return false;
    *this = {};
    return true;
}

void World::InitData() {
    PackageManager::getInstance().initData();
    CppLua::getInstance().RemoveAllItemCD();
}

void World::RelinkDeleteAllData() {
    RoleManager::getInstance().clearAllRemote();
}

void World::AddOtherPopLayer(engine::Node* layer, const std::string& name) {
    if (!scene()) return;
    DoDeleteLayer(name);
    int order = 0;
    for (const std::string& other : m_layerNames) {
        engine::Node* window = scene()->getChildByName(other);
        if (window && window->getOrder() <= highestWindow) order = std::max(order, window->getOrder());
    }
    scene()->addChild(layer, order + 1, name);
    m_layerNames.push_back(name);
}

bool World::DoDeleteLayer(const std::string& name) {
    if (auto known = std::find(m_layerNames.begin(), m_layerNames.end(), name); known != m_layerNames.end()) {
        m_layerNames.erase(known);
    }
    if (name.empty() || !scene()) return false;
    std::vector<engine::Ref<engine::Node>> layers;
    for (const auto& child : scene()->getChildren()) {
        if (child->getName() == name) layers.push_back(child);
    }
    for (const auto& layer : layers) {
        // Somebody may still hold it; the scripts forget it now.
        const int id = CppLua::getInstance().GetNodeRootInfo(layer).rootLayerID;
        CppLua::getInstance().ClearNodeValueType(layer);
        CppLua::getInstance().DelLayerNode(id);
        layer->removeFromParent();
    }
    return !layers.empty();
}

// The file is "head|word|word...".
void World::doReadKeyWords() {
    auto words = std::make_shared<std::vector<std::string>>();
    auto read = [words] {
        SplitString(engine::Files::getInstance().readText("gamekey.txt"), *words, "|");
        if (!words->empty()) words->erase(words->begin());
    };
    auto take = [this, words] {
        FilterMgr::getInstance().add(*words);
        m_wordsRead = true;
    };
    engine::TaskPool::getInstance().run(engine::TaskPool::Kind::other, read, take);
}

void World::ReadBannedWordXml() {
    std::vector<std::string> words;
    for (const auto& row : ConfigTable::BannedWordConfig::s_kInstance.rows()) words.push_back(row.Word);
    FilterMgr::getInstance().add(words);
}

bool World::FilterText(std::string& text) const {
    if (text.empty()) return false;
    if (!FilterMgr::getInstance().hasWords()) return true;
    std::string before = text;
    FilterMgr::getInstance().filter(text);
    return text != before;
}

// Each line is "name,width,height".
void World::ParsePngInfo(const std::string& path) {
    m_pictureSizes.clear();
    std::vector<std::string> lines, pieces;
    SplitString(engine::Files::getInstance().readText(path), lines, "\n");
    for (const std::string& line : lines) {
        SplitString(line, pieces, ",");
        if (pieces.size() < 3) continue;
        m_pictureSizes[pieces[0]] = {strtof(pieces[1].c_str(), nullptr), strtof(pieces[2].c_str(), nullptr)};
    }
}

engine::Size World::getPngInfo(const std::string& file) const {
    auto found = m_pictureSizes.find(file);
    return found == m_pictureSizes.end() ? engine::Size() : found->second;
}

void World::DoTest(int) {
    MapManager& map = MapManager::getInstance();
    map.ShowDark(!map.IsDark(), 200);
}
