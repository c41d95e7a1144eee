// The settings that the scripts leave in their table "LuaGlobal".
#include <algorithm>
#include <climits>
#include <cmath>
#include <cstdlib>
#include <lua.hpp>

#include "base/text.h"
#include "item/package_manager.h"
#include "lua/script.h"
#include "map/map_manager.h"
#include "net/client_state.h"
#include "render/effect_font_manager.h"
#include "skill/skill_manager.h"
#include "social/chat_mgr.h"
#include "world/common.h"
#include "world/world.h"

using namespace world;

namespace {

// One field of the table, or the table itself, on the stack for as long as this lives. It is fetched in a
// protected call, as the scripts' metatables may fail.
class Setting {
public:
    // Leaves one value on the stack whatever happens, which the destructor counts on. A null name
    // is pushed as nil, so fetch skips the field and returns the table itself. If the call fails,
    // lua_pcall leaves an error message, which is swapped for nil, and the setting then reads as
    // absent.
    explicit Setting(const char* name = nullptr) {
        lua_pushcfunction(m_state, fetch);
        lua_pushstring(m_state, name);
        if (lua_pcall(m_state, 1, 1, 0) == 0) return;
        lua_pop(m_state, 1);
        lua_pushnil(m_state);
    }
    // Pops whatever is on top, so code that pushes values while a Setting lives must pop them
    // first, and nested Settings must end in reverse order.
    ~Setting() { lua_pop(m_state, 1); }
    Setting(const Setting&) = delete;

    bool isTable() const { return lua_istable(m_state, -1); }
    // Lua counts numbers as strings here, so a field set to 5 reads as "5".
    std::string text() const { return lua_isstring(m_state, -1) ? LuaGetString(m_state, -1) : ""; }
    // Strings that Lua can convert count as numbers too. NaN is turned away first, since clamp
    // would let it through and its cast to int is undefined. 1e12 becomes INT_MAX, and 1.9 becomes
    // 1.
    std::optional<int> number() const {
        if (!lua_isnumber(m_state, -1) || std::isnan(lua_tonumber(m_state, -1))) return std::nullopt;
        return static_cast<int>(std::clamp<double>(lua_tonumber(m_state, -1), INT_MIN, INT_MAX));
    }

private:
    // If the table is missing, lua_getfield raises an error on nil, which the protected call in
    // the constructor catches.
    static int fetch(lua_State* state) {
        lua_getglobal(state, "LuaGlobal");
        if (lua_isstring(state, 1)) lua_getfield(state, -1, lua_tostring(state, 1));
        return 1;
    }

    lua_State* m_state = LuaControl::GetInstance()->GetLuaState();
};

std::optional<int> number(const char* name) {
    return Setting(name).number();
}

// The types of skills that maps may forbid; without a list they may forbid any.
void limitSkills(const std::vector<std::string>& types) {
    // "3,5" limits types 3 and 5 and turns the check of all types off. An entry that isn't a
    // number goes in as type 0, as atoi gives 0 for it.
    SkillManager& skills = SkillManager::getInstance();
    for (const std::string& type : types) skills.AddSkillLimit(atoi(type.c_str()), false);
    if (!types.empty()) skills.SetCheckSkillLimit(true);
    skills.SetCheckAllSkillLimit(types.empty());
}

}  // namespace

// Most fields that are missing leave their setting as it is, but a missing ShowMPFly turns
// m_bShowMPFly off. The result is BagBtnHandle, or 0 if that or the whole table is missing.
int World::DoLuaGlobalFun() {
    if (!Setting().isTable()) return 0;
    LocalPlayer* player = localPlayer();
    if (const auto value = number("PlayerHPPointView")) {
        roles().setUseRolePointView(*value == 1);
        if (player) player->ResetBloodHpPointShow();
    }
    if (const auto value = number("HurtHPPointView"))
        EffectFontManager::getInstance().SetUsePoint(*value == 1);
    if (const auto value = number("CyclePlayLevelUp")) SetCyclePlayLevelUp(*value == 1);
    if (const auto value = number("EquipChangeMode"))
        PackageManager::getInstance().SetEquipChangeMode(*value);
    // The sense is reversed here: 0 shows the icon, and other numbers hide it.
    if (const auto value = number("ShowChatIcon")) ChatMgr::getInstance().setShowChatIcon(*value == 0);
    m_bShowMPFly = number("ShowMPFly").value_or(0) >= 1;
    if (const int seconds = number("BackgroundWaitTime").value_or(0); seconds >= 1) {
        ClientState::getInstance().SetEnterBackgroundWaitTime(seconds);
    }
    if (const int option = number("AttactOptType").value_or(-1); option >= 0 && player)
        player->setAttactOptType(option);
    limitSkills(base::split(Setting("SkillLimit").text(), ","));
    if (const std::string style = Setting("BlackBuff").text(); !style.empty())
        MapManager::getInstance().SetDark(style);
    return number("BagBtnHandle").value_or(0);
}
