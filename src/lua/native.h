// Native functions for scripts. One is an ordinary function; its parameters say what is read, its result what
// the script gets:
//
//     int addTimer(QXLayer& window, int id, lua::Or<1.f> interval, const std::string& function) { ... }
//
//     constexpr std::initializer_list<LuaEntry> functions = {
//         {"WndAddTimer", lua::native<addTimer>, "P_WndAddTimer"},  // with its older names
//     };
//     LuaControl::GetInstance()->RegFuncs("QX_UI", functions);
//
// Parameters, by position; what is missing or of another type reads as 0, false or an empty text:
//     int, float, double, an enum     a number, without its fraction where there is no room for it
//     unsigned                        the same; a negative number is 0
//     lua::Whole                      a whole number of 64 bits
//     int64_t, uint64_t               an id or an amount: decimal text, or a number, exact up to 2^53
//     bool                            Lua's truth: false only for nil and false
//     lua::Flag                       true only for the number 1
//     std::string, std::string_view   a text; a number is one too
//     engine::Color3                  a number 0xRRGGBB or a text "#RRGGBB"
//     lua::PictureKey                 the id of a picture, and whether it is stretched by its nine parts
//     lua::Length, lua::FineLength    a size or a distance as int or float, cut at a million either way
//     lua::FontSize                   an int, cut at a thousand either way
//     lua::Or<10>, lua::Or<1.f>       a value of that type; the default when the argument is missing or nil
//     std::optional<T>                nothing when the argument is missing or nil
// Widgets and actions are parameters too: see "bindings/binding.h".
//
// Results: numbers, bool, texts; int64_t becomes decimal text; lua::Record and lua::List become tables; an
// empty std::optional, and void, are no result at all. When a widget that the function needs is missing, it
// isn't called and the result is 0, false, an empty text or an empty table, unless another is given, as a
// value or as a function that makes it: lua::native<getContainer, -1>, lua::native<getPosition, noPosition>.
//
// A function `int f(lua_State*)` reads and answers by itself.
#pragma once

#include <algorithm>
#include <cmath>
#include <lua.hpp>
#include <optional>
#include <string>
#include <tuple>
#include <type_traits>
#include <utility>
#include <variant>
#include <vector>

#include "engine/geometry.h"
#include "lua/script.h"

namespace lua {

// Parameters.

struct Flag {
    bool value = false;
    operator bool() const { return value; }
};

struct Whole {
    int64_t value = 0;
    operator int64_t() const { return value; }
};

struct PictureKey {
    explicit PictureKey(const std::string& key);
    std::string plus(int steps) const;  // the id of one of the following pictures: a state, a part

    std::string id;
    bool ninePart = false;
};

template <auto usual>
struct Or {
    using Type = std::remove_const_t<decltype(usual)>;
    Type value = usual;
    operator Type() const { return value; }
};

// A number that is cut at a bound far beyond all use, so that no sum in a layout overflows. NaN reads as 0.
template <auto most>
struct Bounded {
    using Type = std::remove_const_t<decltype(most)>;
    explicit Bounded(double number)
        : value(std::isnan(number) ? 0 : static_cast<Type>(std::clamp<double>(number, -most, most))) {}
    operator Type() const { return value; }

    Type value;
};
using Length = Bounded<1'000'000>;
using FineLength = Bounded<1e6f>;
using FontSize = Bounded<1000>;

// Results.

// Tables for scripts:
//     return lua::Record{{"Text", text}, {"Ids", lua::List{1, 2, 3}}};
struct Value;
using Record = std::vector<std::pair<const char*, Value>>;
using List = std::vector<Value>;

struct Value {
    Value(bool truth);
    Value(int number);
    Value(unsigned number);
    Value(double number);
    Value(int64_t id);   // as decimal text
    Value(uint64_t id);  // as decimal text
    Value(const char* text);
    Value(std::string text);
    Value(Record record);
    Value(List list);

    // Out of line, as hundreds of functions make values.
    Value(const Value&);
    Value(Value&&) noexcept;
    Value& operator=(const Value&);
    Value& operator=(Value&&) noexcept;
    ~Value();

    std::variant<bool, double, std::string, Record, List> content;
};

void push(lua_State* state, const Value& value);

// A record for the scripts always has all its fields. For an object that is missing they are those of a new
// one: `describe(lua::orDefault(items.find(serial)))`.
template <class T>
const T& orDefault(const T* object) {
    static const auto* usual = new T{};
    return object ? *object : *usual;
}

// Reading.

// Without its fraction; 0 for what has no integer.
inline int64_t toInteger(double number) {
    return std::abs(number) < 9e18 ? static_cast<int64_t>(number) : 0;
}
// Not a text that looks like one. A large number has no use as a text: Lua writes "2.5e+14".
inline bool isNumber(lua_State* state, int index) {
    return lua_type(state, index) == LUA_TNUMBER;
}
// The text of an argument up to its first zero; it lives as long as the argument.
const char* textOf(lua_State* state, int index);

}  // namespace lua

// An argument as a colour; black for a negative index.
engine::Color3 GetLuaColor(lua_State* state, int index);

namespace lua {

template <class T>
struct IsOptional : std::false_type {};
template <class T>
struct IsOptional<std::optional<T>> : std::true_type {};

template <class T>
struct IsOr : std::false_type {};
template <auto usual>
struct IsOr<Or<usual>> : std::true_type {};

template <class T>
struct IsBounded : std::false_type {};
template <auto most>
struct IsBounded<Bounded<most>> : std::true_type {};

template <class T>
T read(lua_State* state, int index) {
    if constexpr (IsOptional<T>::value) {
        if (lua_isnoneornil(state, index)) return {};
        return read<typename T::value_type>(state, index);
    } else if constexpr (IsOr<T>::value) {
        return lua_isnoneornil(state, index) ? T{} : T{read<typename T::Type>(state, index)};
    } else if constexpr (IsBounded<T>::value) {
        return T(lua_tonumber(state, index));
    } else if constexpr (std::is_same_v<T, bool>) {
        return lua_toboolean(state, index);
    } else if constexpr (std::is_same_v<T, Flag>) {
        return {read<int>(state, index) == 1};
    } else if constexpr (std::is_same_v<T, Whole>) {
        return {toInteger(lua_tonumber(state, index))};
    } else if constexpr (std::is_same_v<T, uint64_t>) {
        return LuaGetInt64(state, index);
    } else if constexpr (std::is_same_v<T, int64_t>) {
        return isNumber(state, index) ? toInteger(lua_tonumber(state, index))
                                      : std::strtoll(textOf(state, index), nullptr, 10);
    } else if constexpr (std::is_floating_point_v<T>) {
        return static_cast<T>(lua_tonumber(state, index));
    } else if constexpr (std::is_unsigned_v<T>) {
        const int64_t number = toInteger(lua_tonumber(state, index));
        return number < 0 ? 0 : static_cast<T>(number);
    } else if constexpr (std::is_integral_v<T> || std::is_enum_v<T>) {
        return static_cast<T>(toInteger(lua_tonumber(state, index)));
    } else if constexpr (std::is_same_v<T, engine::Color3>) {
        return GetLuaColor(state, index);
    } else {
        return T(textOf(state, index));
    }
}

// One argument from its reading to the end of the call. Specialised for what has to be found and held.
template <class Parameter>
class Reader {
public:
    Reader(lua_State* state, int index) : m_value(read<std::decay_t<Parameter>>(state, index)) {}
    static constexpr bool isThere() { return true; }
    std::decay_t<Parameter>&& get() { return std::move(m_value); }

private:
    std::decay_t<Parameter> m_value;
};

// Calling.

template <class T>
int answer(lua_State* state, T result) {
    if constexpr (IsOptional<T>::value) {
        return result ? answer(state, std::move(*result)) : 0;
    } else if constexpr (std::is_same_v<T, bool>) {
        lua_pushboolean(state, result);
    } else if constexpr (std::is_floating_point_v<T> || (std::is_integral_v<T> && sizeof(T) <= 4)) {
        lua_pushnumber(state, result);
    } else {
        push(state, Value(std::move(result)));
    }
    return 1;
}

template <auto function, auto failure>
struct Native {
    static int call(lua_State* state) {
        ScriptCaller caller(state);
        return run(state, +function);
    }

private:
    static int run(lua_State* state, int (*raw)(lua_State*)) { return raw(state); }

    template <class Result, class... Parameters>
    static int run(lua_State* state, Result (*)(Parameters...)) {
        return read<Result, Parameters...>(state, std::index_sequence_for<Parameters...>());
    }

    template <class Result, class... Parameters, size_t... indexes>
    static int read(lua_State* state, std::index_sequence<indexes...>) {
        return invoke<std::decay_t<Result>>(state, Reader<Parameters>(state, indexes + 1)...);
    }

    template <class Result, class... Readers>
    static int invoke([[maybe_unused]] lua_State* state, Readers&&... arguments) {
        const bool complete = (arguments.isThere() && ...);
        if constexpr (std::is_void_v<Result>) {
            if (complete) function(arguments.get()...);
            return 0;
        } else {
            return answer<Result>(state, complete ? function(arguments.get()...) : failed<Result>());
        }
    }

    template <class Result>
    static Result failed() {
        if constexpr (std::is_null_pointer_v<decltype(failure)>) {
            return Result();
        } else if constexpr (std::is_invocable_v<decltype(failure)>) {
            return failure();
        } else {
            return failure;
        }
    }
};

// The form in which a function is registered.
template <auto function, auto failure = nullptr>
inline constexpr LuaFunction native = &Native<function, failure>::call;

}  // namespace lua
