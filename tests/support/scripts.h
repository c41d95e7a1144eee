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

    // Goes into the world. Until there are pictures, a window's frame is a plain widget.
    void openWorld() {
        widgets::Windows::getInstance().setScene(stage.scene);
        World::getInstance().open();
        script.RegFuncs("QX_UI", {{"WndCreateWnd", lua::native<createFrame>}});
    }

    GameData data;
    Stage stage;
    sandbox::GameServer server;
    script_luac& script = *LuaControl::GetInstance();
    CppLua& lua = CppLua::getInstance();

private:
    class Frame : public Widget<engine::Node, ENT_UI_SPRITE> {};

    static int say(lua_State* state) {
        lua_getglobal(state, "tostring");
        lua_pushvalue(state, 1);
        lua_call(state, 1, 1);
        said() += (said().empty() ? "" : " ") + LuaGetString(state, -1);
        return 0;
    }

    static int createFrame(int windowId, const std::string& name, const std::string&, float x, float y,
                           float width, float height) {
        QXLayer* window = CppLua::getInstance().GetUsedLayerWithID(windowId);
        if (!window) return 0;
        auto* frame = new Frame;
        engine::keepForFrame(frame);
        frame->setPosition(x, y);
        frame->setContentSize({width, height});
        window->setMainFrame(frame);
        return frame->joinWindow(*window, name);
    }
};
