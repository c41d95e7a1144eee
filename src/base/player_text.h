// Makes what another player wrote safe to show, also within mark-up: broken and control characters go or show
// as a sign, "<" and ">" become their wide twins, and what is longer than anybody can type is cut.
#pragma once

#include <string>
#include <string_view>

namespace base {

// A name, which ends at its first zero byte. What can't be seen in it, or stands behind that, becomes a sign:
// dropping it would make the name equal to another player's. A name may stand inside a link or a tip, so it
// has neither the ";" of links nor the "[|]" at which the chat cuts its lines.
inline constexpr std::string_view hiddenSign = "\uFFFD";
std::string plainName(std::string_view name);

// A longer text, such as a letter or a guild's board. It keeps its line breaks.
std::string plainText(std::string_view text, size_t mostCharacters = 1000);

// A text for a label that reads no mark-up. It keeps "<", ">" and its line breaks.
std::string readableText(std::string_view text, size_t mostCharacters);

}  // namespace base
