/*
 * Compiles an expression into a Lua chunk whose helpers turn all its results into one line of
 * text, so that tests can compare them as strings. Bare names in the expression are looked up in
 * QX_SYS, QX_DATA and QX_UI, and last among the globals.
 */
#include "support/script_values.h"

#include <gtest/gtest.h>

#include "lua/native.h"

static constexpr const char* helpers = R"(
    local function show(value)
        if type(value) == "string" then return "'" .. value .. "'" end
        if type(value) ~= "table" then return tostring(value) end
        local keys, fields = {}, {}
        for key in pairs(value) do keys[#keys + 1] = key end
        table.sort(keys)
        for i, key in ipairs(keys) do fields[i] = (key == i and "" or key .. "=") .. show(value[key]) end
        return "{" .. table.concat(fields, " ") .. "}"
    end
    local function showAll(...)
        local all = {}
        for i = 1, select("#", ...) do all[i] = show((select(i, ...))) end
        return table.concat(all, " ")
    end
    local names = setmetatable({}, {
        __index = function(_, name) return QX_SYS[name] or QX_DATA[name] or QX_UI[name] or _G[name] end})
)";

std::string evaluate(const std::string& expression) {
    lua_State* state = LuaControl::GetInstance()->GetLuaState();
    const std::string code =
        helpers + ("return showAll(setfenv(function() return " + expression + " end, names)())");
    // Loading and running each leave exactly one value, the text or the error's message, so one
    // read and one pop serve both outcomes.
    const bool failed = luaL_loadstring(state, code.c_str()) || lua_pcall(state, 0, 1, 0);
    const std::string text = LuaGetString(state, -1);
    lua_pop(state, 1);
    EXPECT_FALSE(failed) << expression << ": " << text;
    return text;
}
