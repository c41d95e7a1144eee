// The text of a chat line on the wire: "(Lv:12)[|]TopTime=5000[|]words", of which only the words are needed.
#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace chat {

inline constexpr char separator[] = "[|]";
inline constexpr char autoReplyMark[] = "[AUTO]";
inline constexpr size_t mostBytes = 1500;

// The links that a player can send. Rows count from the bottom of the map.
std::string placeLink(const std::string& color, int fontSize, int mapId, int x, int y);
std::string teamLink(const std::string& color, int fontSize, int64_t leaderId);

// Keeps the mark-up that the chat window itself sends: faces, items, colours, and one link to a place or a
// team. Any other tag, and above all a link that would call a script, becomes plain text.
std::string keepPlayersMarkup(std::string_view words, const std::vector<std::string>& faces);

}  // namespace chat
