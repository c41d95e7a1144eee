#include "bindings/ui/reload.h"

#include <lua.hpp>

#include "base/text.h"
#include "engine/log.h"
#include "lua/script.h"
#include "widgets/cpp_lua.h"
#include "widgets/windows.h"

namespace {

// Takes the value on top of the stack.
void setGlobal(lua_State* state, const std::string& name) {
    lua_pushstring(state, name.c_str());
    lua_insert(state, -2);
    lua_rawset(state, LUA_GLOBALSINDEX);
}

// A script file doesn't run while there is a global of its name, so that global is cleared first. It is
// restored if the file makes no new one.
void runAgain(const std::string& script) {
    if (script.find("..") != std::string::npos)
        return engine::log("No script of the game: %s", script.c_str());
    script_luac& scripts = *LuaControl::GetInstance();
    lua_State* state = scripts.GetLuaState();
    const std::string file = "Script/" + script + ".lua";
    const std::string global = script_luac::GetFileName(file, false);
    lua_pushstring(state, global.c_str());
    lua_rawget(state, LUA_GLOBALSINDEX);
    lua_pushnil(state);
    setGlobal(state, global);
    scripts.ToExeFile(file);
    if (scripts.IsExeFile(file)) {
        lua_pop(state, 1);
    } else {
        setGlobal(state, global);
    }
}

}  // namespace

bool DoNewLua(const std::string& text) {
    constexpr std::string_view command = "~LUAUI=";
    if (!text.starts_with(command)) return false;
    const std::vector<std::string> fields = base::split(text.substr(command.size()), ",");
    if (fields.size() < 3) return false;
    const std::string &window = fields[0], &script = fields[1], &function = fields[2];

    if (!window.empty()) widgets::Windows::getInstance().remove(window);
    if (!script.empty()) runAgain(script);
    if (function.empty()) return true;
    if (!LuaControl::GetInstance()->IsScriptFunction(function)) {  // such as "os.execute"
        engine::log("No function of a script: %s", function.c_str());
    } else if (fields.size() == 4) {
        LuaControl::GetInstance()->CallFunc(function, "%s", fields[3]);
    } else {
        LuaControl::GetInstance()->CallFunc(function, "");
    }
    CppLua::getInstance().OpenShowLayer(window);
    return true;
}
