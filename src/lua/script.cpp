/*
 * Owns the Lua state, fills it with native functions, and runs scripts in it from files, from text
 * or by the name of a function. Open comes first, since most methods return at once without a
 * state. A file goes from runFile through a loader to load, which leaves a chunk on the stack for
 * ExecuteFunction. Native code runs a named function with call, which hands failures to fail.
 * These two ways and DoLuaDataInfo share m_depth, which limits how deeply they nest.
 */
#include "lua/script.h"

#include "base/file_tools.h"
#include "engine/files.h"
#include "engine/log.h"
#include "lua/native.h"

namespace {

constexpr int stackRoom = 10000;  // so that native code needn't ask for each value it pushes
constexpr int deepestCall = 100;  // calls inside calls; more would exhaust the stack

// Scripts may forbid unknown globals, which is nothing that native code should stumble over.
void pushGlobal(lua_State* state, std::string_view name) {
    lua_pushlstring(state, name.data(), name.size());
    lua_rawget(state, LUA_GLOBALSINDEX);
}

// Takes the value from the top of the stack. The name is pushed after it but has to lie below it
// for lua_rawset, which then removes both.
void setGlobal(lua_State* state, const std::string& name) {
    lua_pushlstring(state, name.data(), name.size());
    lua_insert(state, -2);
    lua_rawset(state, LUA_GLOBALSINDEX);
}

void pushArgument(lua_State* state, const lua::Argument& argument) {
    using Kind = lua::Argument::Kind;
    switch (argument.kind) {
        case Kind::nothing:
            return lua_pushnil(state);
        case Kind::truth:
            return lua_pushboolean(state, argument.number != 0);
        case Kind::number:
            return lua_pushnumber(state, argument.number);
        case Kind::text:
            return lua_pushlstring(state, argument.text, argument.length);
        case Kind::pointer:
            return lua_pushlightuserdata(state, const_cast<void*>(argument.pointer));
    }
}

// Runs under lua_cpcall, so that an error in a finalizer ends there. The 0 that lua_gc answers
// serves as the count of results.
int collectGarbage(lua_State* state) {
    return lua_gc(state, LUA_GCCOLLECT, 0);
}

int readGlobal(lua_State* state) {
    lua_gettable(state, LUA_GLOBALSINDEX);
    return 1;
}

// Also one that the globals' metatable serves. A name that it refuses is just missing.
void pushServedGlobal(lua_State* state, std::string_view name) {
    pushGlobal(state, name);
    if (!lua_isnil(state, -1)) return;
    lua_pushcfunction(state, &readGlobal);
    lua_pushlstring(state, name.data(), name.size());
    // One value is left either way: after a success the first nil is taken out from under the
    // value, after a refusal the error is dropped and that nil stays.
    if (lua_pcall(state, 1, 1, 0) == 0) {
        lua_remove(state, -2);
    } else {
        lua_pop(state, 1);
    }
}

// A global function, or one of a global table: "QXBag.main". False when there is none.
bool pushFunction(lua_State* state, std::string_view name) {
    // For "QXBag.main" the dot is at 5: the global "QXBag" is looked up, then its field "main".
    // The table stays below the function, so the caller has to restore the stack. Reading the
    // field may run a metatable's code, whose errors the callers catch.
    const size_t dot = name.find('.');
    pushServedGlobal(state, name.substr(0, dot));
    if (dot != std::string_view::npos) {
        if (!lua_istable(state, -1)) return false;
        lua_pushlstring(state, name.data() + dot + 1, name.size() - dot - 1);
        lua_gettable(state, -2);
    }
    return lua_isfunction(state, -1);
}

std::string describe(lua_State* state, int index) {
    switch (lua_type(state, index)) {
        case LUA_TNONE:
            return "none";
        case LUA_TBOOLEAN:
            return lua_toboolean(state, index) ? "true" : "false";
        case LUA_TNUMBER:
        case LUA_TSTRING:
            return LuaGetString(state, index);
        case LUA_TLIGHTUSERDATA:
            return "lightuserdata";
        default:
            return lua_typename(state, lua_type(state, index));
    }
}

int print(lua_State* state) {
    std::string line;
    for (int i = 1; i <= lua_gettop(state); ++i) line += (i > 1 ? "\t" : "") + describe(state, i);
    engine::log("[LUA-print] %s", line.c_str());
    return 0;
}

// Answers the name of a script that had run before.
std::optional<std::string> require(const std::string& name) {
    if (name.empty()) return {};
    const std::string file = name.find(".lua") == std::string::npos ? name + ".lua" : name;
    script_luac* script = LuaControl::GetInstance();
    if (script->IsExeFile(file)) return name;
    script->ToExeFile(file);
    return {};
}

}  // namespace

bool script_luac::Open() {
    m_main = m_state = luaL_newstate();
    if (!m_state) return false;
    lua_checkstack(m_state, stackRoom);
    luaL_openlibs(m_state);
    // After luaL_openlibs, as these two replace the library's functions of the same names.
    RegFunc("print", lua::native<print>);
    RegFunc("require", lua::native<require>);
    return true;
}

void script_luac::Close() {
    if (m_main) lua_close(m_main);
    m_main = m_state = nullptr;
}

void script_luac::SetPathPre(const std::string& path) {
    m_pathPre = path;
    if (m_state) SetLuaPathPre(m_state, path);
}

// For "ui/Bag.lua" without its extension the separator is at 2 and the dot at 6, so 3 characters
// from 3 on are left: "Bag". Without a separator the -1 makes the text start at 0. A dot in first
// place doesn't begin an extension.
std::string script_luac::GetFileName(const std::string& path, bool keepExtension) {
    const int separator = static_cast<int>(path.find_last_of("/\\"));  // -1 when there is none
    int end = static_cast<int>(path.size());
    const int dot = static_cast<int>(path.rfind('.'));
    if (!keepExtension && dot > 0) end = dot;
    return separator < end ? path.substr(separator + 1, end - separator - 1) : path;
}

// A script counts as run when a global with its bare file name exists: "ui/Bag.lua" has to set
// "Bag", otherwise runFile runs it again.
bool script_luac::IsExeFile(const std::string& name) const {
    const std::string global = GetFileName(name, false);
    if (!m_state || global.empty()) return false;
    pushGlobal(m_state, global);
    const bool known = !lua_isnil(m_state, -1);
    lua_pop(m_state, 1);
    return known;
}

int script_luac::ExeFile(const std::string& name) {
    return runFile(name, &script_luac::DoExeFile);
}

int script_luac::DecryptExeFile(const std::string& name) {
    return runFile(name, &script_luac::DoDecryptExeFile);
}

// Tries the prefix, then m_path, then the bare name, and stops at the first that loads; after a
// syntax error the next place is tried too. Answers 1 for a script that counts as run, 0 when
// nothing loads, else what the script returned.
int script_luac::runFile(const std::string& name,
                         bool (script_luac::*load)(const std::string&, const std::string&)) {
    if (name.empty() || !m_state) return 0;
    if (IsExeFile(name)) return 1;
    const int top = lua_gettop(m_state);
    const bool loaded = (!m_pathPre.empty() && (this->*load)(m_pathPre + "/" + name, name)) ||
                        (!m_path.empty() && (this->*load)(m_path + "/" + name, name)) ||
                        (this->*load)(name, name);
    if (!loaded) return 0;
    const int result = ExecuteFunction(0);
    lua_settop(m_state, top);
    return result;
}

bool script_luac::DoExeFile(const std::string& location, const std::string& chunkName) {
    return m_state && load(engine::Files::getInstance().readText(location), chunkName);
}

bool script_luac::DoDecryptExeFile(const std::string& location, const std::string& chunkName) {
    std::string code;
    const std::string path = engine::Files::getInstance().fullPath(location);
    return m_state && !path.empty() && DecryptAes(path, code, m_decryptKey) == 0 && load(code, chunkName);
}

// Only as text: compiled code isn't checked by the state and could break it.
bool script_luac::load(const std::string& code, const std::string& chunkName) {
    // Lua would accept an empty text as a chunk that does nothing, and runFile would then stop
    // before it tries the other places.
    if (code.empty()) return false;
    if (luaL_loadbufferx(m_state, code.data(), code.size(), chunkName.c_str(), "t") == 0) return true;
    engine::log("A script can't be read: %s", lua::textOf(m_state, -1));
    lua_pop(m_state, 1);
    return false;
}

// Expects the function on the stack with its arguments above it, and removes them even when it
// refuses the call. With 5 values on the stack and 2 arguments the function is at 3.
int script_luac::ExecuteFunction(int argumentCount) {
    if (!m_state) return 0;
    const int function = lua_gettop(m_state) - argumentCount;
    if (function < 1 || !lua_isfunction(m_state, function) || m_depth >= deepestCall) {
        lua_settop(m_state, std::max(function - 1, 0));
        return 0;
    }
    pushGlobal(m_state, "__G__TRACKBACK__");
    const bool handled = lua_isfunction(m_state, -1);
    lua_insert(m_state, function);  // the error handler goes below the function
    if (!handled) lua_remove(m_state, function);

    ++m_depth;
    // The insertion moved the function one up, so its old index is now the handler's. Without a
    // handler the pushed value was taken out again, and 0 tells lua_pcall that there is none.
    const int status = lua_pcall(m_state, argumentCount, 1, handled ? function : 0);
    --m_depth;
    int result = 0;
    if (status == 0) {
        // true gives 1; nil, a table or a text that is no number gives 0, the same as a failure.
        result = lua_isboolean(m_state, -1) ? lua_toboolean(m_state, -1)
                                            : static_cast<int>(lua::toInteger(lua_tonumber(m_state, -1)));
    } else if (!handled) {
        engine::log("A script failed: %s", lua::textOf(m_state, -1));
    }
    lua_settop(m_state, function - 1);
    return result;
}

bool script_luac::DoLuaDataInfo(const std::string& code) {
    if (!m_state || code.empty() || m_depth >= deepestCall) return false;
    const int top = lua_gettop(m_state);
    ++m_depth;
    const bool done = luaL_loadbufferx(m_state, code.data(), code.size(), code.c_str(), "t") == 0 &&
                      lua_pcall(m_state, 0, 0, 0) == 0;
    --m_depth;
    lua_settop(m_state, top);
    return done;
}

int script_luac::call(std::string_view function, const lua::Argument* arguments, int count) {
    if (function.empty() || !m_state) return -1;
    if (m_depth >= deepestCall) return fail(function, LUA_ERRRUN, "stack overflow");
    // The name is often a widget's, which the script may change or remove before it fails. The copies keep
    // their memory, so a call allocates nothing.
    static auto& names = *new std::vector<std::string>(deepestCall);
    // m_depth is below deepestCall here, so the index is in range, and a call inside this one uses
    // the next entry.
    if (names[m_depth] != function) names[m_depth] = function;
    function = names[m_depth];
    lua_State* state = m_state;
    const int top = lua_gettop(state);
    // Starts as failed, so an exception before lua_pcall has answered is reported like an error in
    // the function.
    int status = LUA_ERRRUN, result = -1;
    bool found = false;
    ++m_depth;
    // Scripts can fail outside their functions too, while a name is looked up or garbage is collected: that
    // arrives as an exception.
    try {
        // A function that doesn't exist gives -1 without a report, as found stays false.
        found = lua_checkstack(state, count + 4) && pushFunction(state, function);
        if (found) {
            for (int i = 0; i < count; ++i) pushArgument(state, arguments[i]);
            status = lua_pcall(state, count, 1, 0);
            if (status == 0) result = static_cast<int>(lua::toInteger(lua_tonumber(state, -1)));
        }
    } catch (...) {
        found = true;
    }
    --m_depth;
    // Before lua_settop, since the message lies on the stack.
    if (found && status != 0) fail(function, status, lua::textOf(state, -1));
    if (!found || status != 0) lua_cpcall(state, &collectGarbage, nullptr);
    lua_settop(state, top);
    return result;
}

bool script_luac::IsScriptFunction(std::string_view function) const {
    if (!m_state) return false;
    const int top = lua_gettop(m_state);
    bool isScripts = false;
    try {
        isScripts = pushFunction(m_state, function) && !lua_iscfunction(m_state, -1);
    } catch (...) {  // a table of the script's own kind refused the name
    }
    lua_settop(m_state, top);
    return isScripts;
}

static std::function<void(const std::string&)>& failureReport() {
    // Never destroyed, so a script that fails while the program shuts down still finds it.
    static auto* report = new std::function<void(const std::string&)>;
    return *report;
}

void script_luac::setFailureReport(std::function<void(const std::string&)> report) {
    failureReport() = std::move(report);
}

int script_luac::fail(std::string_view function, int status, const char* error) {
    // Copied first: the name may lie in the entry for this depth, which a report that calls a
    // script would overwrite.
    const std::string name(function);
    m_lastError = error;
    if (failureReport()) failureReport()(m_lastError);
    LogOut("[Lua print] Error lua_pcall:" + name + "\n");
    engine::log("[Lua print] lua_pcall:%s iError:%d %s", name.c_str(), status, error);
    return -1;
}

void script_luac::RegFunc(const std::string& name, LuaFunction function) {
    if (!m_state) return;
    lua_pushcfunction(m_state, function);
    setGlobal(m_state, name);
}

void script_luac::RegFuncs(const std::string& table, std::initializer_list<LuaEntry> functions) {
    if (!m_state) return;
    pushGlobal(m_state, table);
    if (!lua_istable(m_state, -1)) {
        lua_pop(m_state, 1);
        lua_newtable(m_state);
        lua_pushvalue(m_state, -1);
        setGlobal(m_state, table);
    }
    for (const LuaEntry& entry : functions) {
        for (const char* name : {entry.name, entry.olderName, entry.oldestName}) {
            if (!name) continue;
            lua_pushstring(m_state, name);
            lua_pushcfunction(m_state, entry.function);
            lua_rawset(m_state, -3);
        }
    }
    lua_pop(m_state, 1);
}

script_luac* LuaControl::m_pObject = nullptr;

script_luac* LuaControl::open() {
    return m_pObject = new script_luac;
}

void LuaControl::DestroyInstance() {
    // The pointer is null before the destructor runs, so nothing reached from there gets a
    // half-destroyed object through it.
    delete std::exchange(m_pObject, nullptr);
}

void SetLuaPathPre(lua_State* state, const std::string& prefix) {
    const int top = lua_gettop(state);
    pushGlobal(state, "package");
    if (lua_istable(state, -1)) {
        lua_pushliteral(state, "path");
        lua_rawget(state, -2);
        // The prefix "scripts" puts "scripts\?.lua;" ahead of the old path, so it is searched
        // first. The old path stays on the stack above the table, hence the absolute index top + 1
        // below.
        const std::string path = prefix + "\\?.lua;" + lua::textOf(state, -1);
        lua_pushliteral(state, "path");
        lua_pushlstring(state, path.data(), path.size());
        lua_rawset(state, top + 1);
    }
    lua_settop(state, top);
}

std::string LuaGetString(lua_State* state, int index) {
    return lua::textOf(state, index);
}

// A number is exact up to 2^53, a text over the full 64 bits. A negative number wraps round: -1
// becomes 2^64 - 1. A text that doesn't begin with a number gives 0.
uint64_t LuaGetInt64(lua_State* state, int index) {
    if (lua::isNumber(state, index)) return lua::toInteger(lua_tonumber(state, index));
    return std::strtoull(lua::textOf(state, index), nullptr, 10);
}
