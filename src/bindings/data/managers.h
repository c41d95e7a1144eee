// Script functions that are no more than an operation of a manager, with its parameters and its result:
//
//     {"Guild_ReqJoin", bindings::ofManager<&GuildMgr::sendJoinGuild>},
#pragma once

#include "lua/native.h"

namespace bindings {

template <auto operation>
struct ManagerCall;

template <class Manager, class Result, class... Parameters, Result (Manager::*operation)(Parameters...)>
struct ManagerCall<operation> {
    static Result call(Parameters... arguments) { return (Manager::getInstance().*operation)(arguments...); }
};

template <class Manager, class Result, class... Parameters, Result (Manager::*operation)(Parameters...) const>
struct ManagerCall<operation> {
    static Result call(Parameters... arguments) { return (Manager::getInstance().*operation)(arguments...); }
};

template <auto operation>
inline constexpr LuaFunction ofManager = lua::native<ManagerCall<operation>::call>;

// For names that scripts still call, and that have no effect.
inline constexpr LuaFunction withoutEffect = [](lua_State*) { return 0; };

}  // namespace bindings
