// Scripts in the game's own state, with a small window and the sandbox's data. What scripts `say` is
// collected.
#pragma once

#include "bindings/binding.h"
#include "support/connection.h"
#include "support/game_data.h"
#include "support/stage.h"
#include "widgets/qx_layer.h"
#include "widgets/windows.h"
#include "world/world.h"

class Scripts : public Connection {
protected:
    Scripts() : stage(320, 240) {
        script.RegFunc("say", lua::native<say>);
        said().clear();
    }

    static std::string& said() {
        static std::string text;
        return text;
    }
    // What was said since the last look, a word after the other.
    static std::string heard() { return std::exchange(said(), ""); }

    void run(const std::string& code) { ASSERT_TRUE(script.DoLuaDataInfo(code)) << code; }
    // The value of an expression as the scripts print it.
    std::string value(const std::string& expression) {
        said().clear();
        return script.DoLuaDataInfo("say((" + expression + "))") ? heard() : "an error";
    }

    void openWorld() {
        widgets::Windows::getInstance().setScene(stage.scene);
        World::getInstance().open();
    }

    GameData data;
    Stage stage;
    sandbox::GameServer server;
    script_luac& script = *LuaControl::GetInstance();
    CppLua& lua = CppLua::getInstance();

private:
    static int say(lua_State* state) {
        lua_getglobal(state, "tostring");
        lua_pushvalue(state, 1);
        lua_call(state, 1, 1);
        said() += (said().empty() ? "" : " ") + LuaGetString(state, -1);
        return 0;
    }
};
