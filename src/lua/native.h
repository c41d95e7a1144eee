// Native functions for scripts. One is an ordinary function; its parameters say what is read, its result what
// the script gets:
//
//     int addTimer(QXLayer& window, int id, float interval, const std::string& function) { ... }
//
//     constexpr std::initializer_list<LuaEntry> functions = {
//         {"WndAddTimer", lua::native<addTimer>},
//         {"P_WndAddTimer", lua::native<addTimer>},  // its older name
//     };
//     LuaControl::GetInstance()->RegFuncs("QX_UI", functions);
//
// Parameters, by position; what is missing or of another type reads as 0, false or an empty text:
//     int, unsigned, float, double    a number, without its fraction where there is no room for it
//     bool                            false only for nil and false
//     std::string, std::string_view   a text; a number is one too
//     int64_t, uint64_t               an id, which travels as decimal text
//     std::optional<T>                nothing when the argument is missing or nil: `.value_or(10)`
//     QXLabel&, engine::Node&         the widget of a handle: of that kind, or of any. When there is none the
//                                     function isn't called, and its result is 0, false or an empty text
//     QXLabel*                        the same, but the function is called, with null
//     QXLayer&, QXLayer*              the open window in which the widget of a handle lies
//     engine::Action&                 the action of a handle
// Results: numbers, bool, texts; int64_t becomes decimal text; lua::Record and lua::List become tables; an
// empty std::optional, and void, are no result at all.
//
// A function `int f(lua_State*)` reads and answers by itself.
#pragma once

#include <cmath>
#include <lua.hpp>
#include <optional>
#include <string>
#include <tuple>
#include <type_traits>
#include <utility>
#include <variant>
#include <vector>

#include "lua/cpp_lua.h"
#include "lua/script.h"

namespace lua {

// Tables for scripts:
//     return lua::Record{{"Text", text}, {"Ids", lua::List{1, 2, 3}}};
struct Value;
using Record = std::vector<std::pair<const char*, Value>>;
using List = std::vector<Value>;

struct Value {
    Value(bool truth) : content(truth) {}
    Value(int number) : content(double(number)) {}
    Value(unsigned number) : content(double(number)) {}
    Value(double number) : content(number) {}
    Value(int64_t id) : content(std::to_string(id)) {}
    Value(const char* text) : content(std::string(text)) {}
    Value(std::string text) : content(std::move(text)) {}
    Value(Record record) : content(std::move(record)) {}
    Value(List list) : content(std::move(list)) {}

    std::variant<bool, double, std::string, Record, List> content;
};

void push(lua_State* state, const Value& value);

// Without its fraction; 0 for what has no integer.
inline int64_t toInteger(double number) {
    return std::abs(number) < 9e18 ? static_cast<int64_t>(number) : 0;
}
// The text of an argument up to its first zero; it lives as long as the argument.
const char* textOf(lua_State* state, int index);

template <class T>
struct IsOptional : std::false_type {};
template <class T>
struct IsOptional<std::optional<T>> : std::true_type {};

// What is kept of an argument until the call: objects by pointer, all else by value.
template <class Parameter>
constexpr bool isObject = std::is_base_of_v<engine::Object, std::remove_pointer_t<std::decay_t<Parameter>>>;
template <class Parameter>
using Kept = std::conditional_t<isObject<Parameter>, std::remove_pointer_t<std::decay_t<Parameter>>*,
                                std::decay_t<Parameter>>;

template <class T>
T read(lua_State* state, int index) {
    if constexpr (IsOptional<T>::value) {
        if (lua_isnoneornil(state, index)) return {};
        return read<typename T::value_type>(state, index);
    } else if constexpr (std::is_pointer_v<T>) {
        return CppLua::getInstance().find<std::remove_pointer_t<T>>(toInteger(lua_tonumber(state, index)));
    } else if constexpr (std::is_same_v<T, bool>) {
        return lua_toboolean(state, index);
    } else if constexpr (std::is_same_v<T, uint64_t>) {
        return LuaGetInt64(state, index);
    } else if constexpr (std::is_same_v<T, int64_t>) {
        return std::strtoll(textOf(state, index), nullptr, 10);
    } else if constexpr (std::is_floating_point_v<T>) {
        return static_cast<T>(lua_tonumber(state, index));
    } else if constexpr (std::is_integral_v<T> || std::is_enum_v<T>) {
        return static_cast<T>(toInteger(lua_tonumber(state, index)));
    } else {
        return textOf(state, index);
    }
}

template <class T>
int answer(lua_State* state, const T& result) {
    if constexpr (IsOptional<T>::value) {
        return result ? answer(state, *result) : 0;
    } else if constexpr (std::is_same_v<T, bool>) {
        lua_pushboolean(state, result);
    } else if constexpr (std::is_floating_point_v<T> || (std::is_integral_v<T> && sizeof(T) <= 4)) {
        lua_pushnumber(state, result);
    } else {
        push(state, Value(result));
    }
    return 1;
}

template <auto function>
struct Native {
    static int call(lua_State* state) {
        ScriptCaller caller(state);
        return run(state, +function);
    }

private:
    static int run(lua_State* state, int (*raw)(lua_State*)) { return raw(state); }

    template <class Result, class... Parameters>
    static int run(lua_State* state, Result (*)(Parameters...)) {
        return run<Result, Parameters...>(state, std::index_sequence_for<Parameters...>());
    }

    template <class Result, class... Parameters, size_t... indexes>
    static int run(lua_State* state, std::index_sequence<indexes...>) {
        std::tuple<Kept<Parameters>...> arguments{read<Kept<Parameters>>(state, indexes + 1)...};
        const bool complete = (isThere<Parameters>(std::get<indexes>(arguments)) && ...);
        if constexpr (std::is_void_v<Result>) {
            if (complete) function(pass<Parameters>(std::get<indexes>(arguments))...);
            return 0;
        } else {
            return answer<Result>(
                state, complete ? function(pass<Parameters>(std::get<indexes>(arguments))...) : Result());
        }
    }

    template <class Parameter>
    static constexpr bool needsObject = isObject<Parameter>&& std::is_reference_v<Parameter>;

    template <class Parameter>
    static bool isThere(const Kept<Parameter>& argument) {
        if constexpr (needsObject<Parameter>) return argument != nullptr;
        return true;
    }
    template <class Parameter>
    static decltype(auto) pass(Kept<Parameter>& argument) {
        if constexpr (needsObject<Parameter>) {
            return *argument;
        } else {
            return std::move(argument);
        }
    }
};

// The form in which a function is registered.
template <auto function>
inline constexpr LuaFunction native = &Native<function>::call;

}  // namespace lua
