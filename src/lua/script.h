// The game's one script state: runs script files, offers native functions to them ("lua/native.h"), and calls
// theirs:
//
//     LuaControl::GetInstance()->CallFunc("QXBag.main", "%s%i", name, count);
//
// A format that doesn't fit its arguments doesn't compile ("lua/format.h"). Main thread only.
#pragma once

#include <functional>
#include <initializer_list>
#include <string>
#include <string_view>
#include <utility>

#include "lua/format.h"

struct lua_State;

using LuaFunction = int (*)(lua_State*);

struct LuaEntry {
    const char* name;
    LuaFunction function;
    const char* olderName = nullptr;
    const char* oldestName = nullptr;
};

class script_luac {
public:
    script_luac() { Open(); }
    ~script_luac() { Close(); }
    script_luac(const script_luac&) = delete;

    // Opening and closing the state. The standard libraries are there, with the game's own `print` and
    // `require`.
    bool Open();
    void Close();
    // Where native code goes on talking with the scripts: the coroutine that called it, if one did.
    lua_State* GetLuaState() const { return m_state; }

    // Where script files lie: in pathPre, in path, or where the game's files are found.
    void SetPath(const std::string& path) { m_path = path; }
    std::string GetPath() const { return m_path; }
    void SetPathPre(const std::string& path);
    std::string GetPathPre() const { return m_pathPre; }

    // Script files, such as "Script/QXBag.lua". One has run when there is a global of its name, `QXBag`; it
    // isn't run again, which is answered with 1. Otherwise the answer is the script's own result, or 0.
    int ToExeFile(const std::string& name) { return ExeFile(name); }
    int ExeFile(const std::string& name);
    bool IsExeFile(const std::string& name) const;
    static std::string GetFileName(const std::string& path, bool keepExtension);

    // The steps of it: leaves the file's code on the stack; calls the function below so many arguments.
    bool DoExeFile(const std::string& location, const std::string& chunkName);
    int ExecuteFunction(int argumentCount);
    // Runs a text of code; false when it fails.
    bool DoLuaDataInfo(const std::string& code);

    // Calls a global function, or one of a global table: "QXBag.main". Answers its first result as an
    // integer, or -1 when there is no such function or it failed; the player sees the failure.
    template <class... Arguments>
    int CallFunc(std::string_view function,
                 [[maybe_unused]] lua::Format<std::type_identity_t<Arguments>...> format,
                 const Arguments&... arguments) {
        [[maybe_unused]] size_t i = 0;
        const lua::Argument list[] = {
            lua::makeArgument<std::decay_t<const Arguments>>(format[i++], arguments)..., {}};
        return call(function, list, sizeof...(Arguments));
    }
    // Whether a script wrote the function; others are offered to scripts.
    bool IsScriptFunction(std::string_view function) const;
    // How the player is shown the failure of a call.
    static void setFailureReport(std::function<void(const std::string& error)> report);
    const std::string& getLastError() const { return m_lastError; }

    // Offers native functions to the scripts, as a global or in a global table. Doing it again changes
    // nothing.
    void RegFunc(const std::string& name, LuaFunction function);
    void RegFuncs(const std::string& table, std::initializer_list<LuaEntry> functions);

    // For enciphered script files.
    void SetDecryptKey(const std::string& key) { m_decryptKey = key; }
    const std::string& GetDecryptKey() const { return m_decryptKey; }
    int DecryptExeFile(const std::string& name);
    bool DoDecryptExeFile(const std::string& location, const std::string& chunkName);

private:
    friend class ScriptCaller;

    int call(std::string_view function, const lua::Argument* arguments, int count);
    int fail(std::string_view function, int status, const char* error);
    int runFile(const std::string& name, bool (script_luac::*load)(const std::string&, const std::string&));
    bool load(const std::string& code, const std::string& chunkName);

    lua_State* m_main = nullptr;
    lua_State* m_state = nullptr;
    int m_depth = 0;  // calls inside calls
    std::string m_path;
    std::string m_pathPre;
    std::string m_decryptKey;
    std::string m_lastError;
};

// As long as a native function runs that a script called: the state it was called from.
class ScriptCaller {
public:
    explicit ScriptCaller(lua_State* state);
    ~ScriptCaller();

private:
    lua_State* m_before;
};

class LuaControl {
public:
    // Opened when first asked for; lives to the end of the process.
    static script_luac* GetInstance() { return m_pObject ? m_pObject : open(); }
    static void DestroyInstance();

private:
    static script_luac* open();

    static script_luac* m_pObject;
};

// Inline, as every call from a script passes here.
inline ScriptCaller::ScriptCaller(lua_State* state)
    : m_before(std::exchange(LuaControl::GetInstance()->m_state, state)) {}

inline ScriptCaller::~ScriptCaller() {
    LuaControl::GetInstance()->m_state = m_before;
}

// Puts a folder in front of the state's own path for packages.
void SetLuaPathPre(lua_State* state, const std::string& prefix);

// Arguments of native functions: a text, empty for what has no text form; a 64-bit id as decimal text
// or as a number, or 0.
std::string LuaGetString(lua_State* state, int index);
uint64_t LuaGetInt64(lua_State* state, int index);
