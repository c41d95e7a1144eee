// Makes what another player wrote safe to show, also within mark-up: broken and control characters go or show
// as a sign, "<" and ">" become twins that mean nothing, and what is longer than anybody can type is cut.
#pragma once

#include <string>
#include <string_view>

namespace base {

// The name of a player or a guild, as it is shown. What can't be seen in it, or may not stand there, becomes
// a sign, and names that would look alike differ in the number of their signs: so nobody passes for another,
// and shown names can be compared and looked up. A shown name stays as it is. On the main thread only.
std::string plainName(std::string_view name);

// The name as the server knows it, for every request that names somebody. What the player typed himself, and
// isn't a shown name, stays as it is.
std::string serverName(const std::string& shown);

// What players call other things, such as a stall or a rank of their guild. Signs show in it too what it
// hides.
std::string plainTitle(std::string_view title, size_t mostCharacters = 32);

// A longer text, such as a letter or a guild's board. It keeps its line breaks.
std::string plainText(std::string_view text, size_t mostCharacters = 1000);

// A text for a label that reads no mark-up. It keeps "<", ">" and its line breaks.
std::string readableText(std::string_view text, size_t mostCharacters);

}  // namespace base
