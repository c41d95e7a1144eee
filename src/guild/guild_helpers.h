// What the sources of GuildMgr share: the ways to tell the scripts, the players on the map, and their texts.
#pragma once

#include <algorithm>
#include <string>

#include "base/player_text.h"
#include "base/text.h"
#include "guild/guild_mgr.h"
#include "proto/Game_guild.pb.h"
#include "role/role_manager.h"
#include "widgets/dialogs/tips.h"
#include "widgets/red_point.h"

namespace guild {

// To the guild's windows: what happened, and a number, a text or two texts.
void report(const char* what, int number = 0);
void report(const char* what, const std::string& text, int number = 0);
void report(const char* what, const std::string& first, const std::string& second);

// To the chat's window, which makes a line of it.
void announce(const char* what, const std::string& text, int number);
void announce(const char* what, const std::string& first, const std::string& second);

inline bool isLocalPlayer(int64_t roleId) {
    return localPlayer() && localPlayer()->getID() == roleId;
}

// The other players whose names are seen.
template <class Function>
void forOtherPlayers(Function function) {
    for (const auto& [id, role] : RoleManager::getInstance().getRoles()) {
        if (role->CanSelect() && role->IsPlayer()) function(*role);
    }
}

template <class Function>
void forAllPlayers(Function function) {
    if (localPlayer()) function(*localPlayer());
    forOtherPlayers(function);
}

inline engine::Color3 clampColour(int red, int green, int blue) {
    auto part = [](int value) { return static_cast<uint8_t>(std::clamp(value, 0, 255)); };
    return {part(red), part(green), part(blue)};
}

// Whether the player may send this name or text; if not, a tip says why. Lengths count UTF-16 units.
bool checkText(const std::string& text, size_t shortest, size_t longest, int wrongLengthTextId);

namespace Text {
enum Id {
    forbiddenWord = 189,
    nothingWritten = 2047,
    youJoined = 2136,
    youWereRefused = 2137,
    donated = 2168,
    you = 10086,
    tooLittleMoney = 13020,
    tenetTooLong = 13023,
    cannotAppointYourself = 13024,
    noRight = 13025,
    boardTooLong = 13026,
    donationTooHigh = 13031,
    donationFailed = 13032,
    wasAppointed = 13033,
    wrongNameLength = 13388,
    dissolved = 13651,
};
}  // namespace Text

}  // namespace guild
