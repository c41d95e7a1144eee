/*
 * Turns C++ values into Lua values and reads a few kinds of argument back. Value's constructors
 * bring a result into one of the five types of its variant, and push walks that variant, calling
 * itself for the contents of records and lists. GetLuaColor and textOf serve the read template in
 * the header for colours and texts.
 */
#include "lua/native.h"

#include "base/pictures.h"

engine::Color3 GetLuaColor(lua_State* state, int index) {
    if (index < 0) return {0, 0, 0};
    return ChangeDwordToColor(lua::isNumber(state, index) ? lua::read<int>(state, index)
                                                          : ChangeColorFormat(lua::textOf(state, index)));
}

namespace lua {

PictureKey::PictureKey(const std::string& key) {
    GetPicID(key, id, ninePart);
}

std::string PictureKey::plus(int steps) const {
    return getNextImageName(id, steps);
}

Value::Value(bool truth) : content(truth) {}
Value::Value(int number) : content(double(number)) {}
Value::Value(unsigned number) : content(double(number)) {}
Value::Value(double number) : content(number) {}
// A double holds whole numbers exactly only up to 2^53: 9007199254740993 would reach a script as
// 9007199254740992, so 64-bit values travel as text.
Value::Value(int64_t id) : content(std::to_string(id)) {}
Value::Value(uint64_t id) : content(std::to_string(id)) {}
Value::Value(const char* text) : content(std::string(text)) {}
Value::Value(std::string text) : content(std::move(text)) {}
Value::Value(Record record) : content(std::move(record)) {}
Value::Value(List list) : content(std::move(list)) {}
Value::Value(const Value&) = default;
Value::Value(Value&&) noexcept = default;
Value& Value::operator=(const Value&) = default;
Value& Value::operator=(Value&&) noexcept = default;
Value::~Value() = default;

const char* textOf(lua_State* state, int index) {
    // lua_tostring turns a number on the stack into a string in place, so isNumber has to be asked
    // before this, not after.
    const char* text = lua_tostring(state, index);
    return text ? text : "";
}

void push(lua_State* state, const Value& value) {
    // Room for a table, a key and a value; a nested push asks for its own.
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
