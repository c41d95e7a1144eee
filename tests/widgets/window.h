// A small screen with the game's data, on which widgets are touched. What scripts `say` is collected.
#pragma once

#include "base/clock.h"
#include "lua/native.h"
#include "support/connection.h"
#include "support/game_data.h"
#include "support/pictures.h"

class Window : public Connection {
protected:
    explicit Window(int width = 320, int height = 240) : stage(width, height) {
        LuaControl::GetInstance()->RegFunc("say", lua::native<say>);
        pass(10);
    }

    static std::string& said() {
        static std::string text;
        return text;
    }
    // What was said since the last look, a word after the other.
    static std::string heard() { return std::exchange(said(), ""); }

    // Time goes by for the player, and on the game's clock.
    void pass(float seconds) {
        base::setGameTime(base::gameTime() + std::lround(seconds * 1000));
        for (; seconds > 0.001f; seconds -= 0.1f) stage.frame(std::min(seconds, 0.1f));
    }

    // A finger: down, along, and up at the last place.
    void touch(const std::vector<engine::Vec2>& way, int finger = 1) {
        input.touchBegan(finger, way.front());
        for (size_t i = 1; i < way.size(); ++i) input.touchMoved(finger, way[i]);
        input.touchEnded(finger, way.back());
    }

    // Scripts' functions of these names say their name and their arguments after the first: "tap:3,a".
    static void overhear(const std::vector<std::string>& functions) {
        for (const std::string& name : functions) {
            LuaControl::GetInstance()->DoLuaDataInfo("function " + name + "(_, ...) say('" + name +
                                                     ":' .. table.concat({...}, ',')) end");
        }
    }

    template <class T>
    T* add(T* node, float x, float y, int order = 0) {
        node->setPosition(x, y);
        stage.scene->addChild(node, order);
        return node;
    }

    engine::Input& input = engine::Input::getInstance();
    GameData data;
    Stage stage;

private:
    static void say(std::string text) { said() += (said().empty() ? "" : " ") + text; }
};
