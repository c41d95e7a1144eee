// A command for the authors of scripts, typed into the chat: "~LUAUI=window,script,function[,argument]"
// closes the window, runs "Script/script.lua" anew, calls the function and shows the window again.
#pragma once

#include <string>

bool DoNewLua(const std::string& text);  // false for a text that is no such command
