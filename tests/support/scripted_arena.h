// The arena with a window for the test's scripts: `frame` is as large as the screen and lets touches through,
// `UI` and `SYS` are short for the tables of functions, and `note` is a function whose calls are heard.
#pragma once

#include "support/arena.h"
#include "widgets/cpp_lua.h"
#include "widgets/qx_layer.h"

class ScriptedArena : public Arena {
protected:
    void openWindow() {
        openScriptWindow("Trial")->setVisible(true);
        run(R"lua(
            UI, SYS = QX_UI, QX_SYS
            frame = UI.Nivra_WndCreateWnd(AttachPartent, "Frame", "96000100133", 0, 0, 1280, 720)
            UI.WndSetCanRevMsg(frame, 0)
            function note(...) Heard = (Heard and Heard .. " " or "") .. "note(" .. table.concat({...}, ",") .. ")" end
            function describe(value)
                if type(value) ~= "table" then return tostring(value) end
                local fields = {}
                for key, field in pairs(value) do fields[#fields + 1] = key .. "=" .. describe(field) end
                table.sort(fields)
                return "{" .. table.concat(fields, " ") .. "}"
            end)lua");
    }

    // The value of an expression; a table's fields are sorted. What was heard is kept.
    static std::string value(const std::string& expression) {
        run("local text = describe((" + expression + ")) Kept, Heard = Heard, text");
        const std::string text = heard();
        run("Heard = Kept");
        return text;
    }
    static void expectValues(const std::vector<std::pair<std::string, std::string>>& cases) {
        for (const auto& [expression, expected] : cases) EXPECT_EQ(value(expression), expected) << expression;
    }
    template <class Kind = engine::Node>
    static Kind& widget(const std::string& handle) {
        return *CppLua::getInstance().find<Kind>(std::stoul(value(handle)));
    }

    void give(int type, int count, int slot) {
        hear("ID_COMMAND_Package_AddNewItem s_item {econtype: 1 n64_serial: " + std::to_string(100 + slot) +
             " dw_data_id: " + std::to_string(type) + " dw_num: " + std::to_string(count) +
             " n16index: " + std::to_string(slot) + "}");
    }

    RoleManager& roles = RoleManager::getInstance();
};
