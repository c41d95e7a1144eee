#include "lua/native.h"

namespace lua {

const char* textOf(lua_State* state, int index) {
    const char* text = lua_tostring(state, index);
    return text ? text : "";
}

void push(lua_State* state, const Value& value) {
    luaL_checkstack(state, 4, nullptr);
    if (auto* truth = std::get_if<bool>(&value.content)) {
        lua_pushboolean(state, *truth);
    } else if (auto* number = std::get_if<double>(&value.content)) {
        lua_pushnumber(state, *number);
    } else if (auto* text = std::get_if<std::string>(&value.content)) {
        lua_pushlstring(state, text->data(), text->size());
    } else if (auto* record = std::get_if<Record>(&value.content)) {
        lua_createtable(state, 0, static_cast<int>(record->size()));
        for (const auto& [key, field] : *record) {
            lua_pushstring(state, key);
            push(state, field);
            lua_rawset(state, -3);
        }
    } else if (auto* list = std::get_if<List>(&value.content)) {
        lua_createtable(state, static_cast<int>(list->size()), 0);
        for (size_t i = 0; i < list->size(); ++i) {
            push(state, (*list)[i]);
            lua_rawseti(state, -2, static_cast<int>(i) + 1);
        }
    }
}

}  // namespace lua
