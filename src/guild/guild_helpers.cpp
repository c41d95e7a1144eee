/*
 * Sends guild events to the Lua scripts and checks what a player has typed. Each event carries its
 * name and two more values whose types the format string gives, so format and arguments have to
 * change together. checkText stops at the first broken rule, shows one tip for it and returns
 * false.
 */
#include "guild/guild_helpers.h"

#include "base/utf16.h"
#include "config/filter_mgr.h"

namespace guild {

void report(const char* what, int number) {
    raiseLuaEvent(LuaEvent::Guild_MsgEvent, "%s%i%i", what, number, 0);
}

void report(const char* what, const std::string& text, int number) {
    raiseLuaEvent(LuaEvent::Guild_MsgEvent, "%s%s%i", what, std::string(text), number);
}

// The texts are copied, since the first listener may change what they belong to.
void report(const char* what, const std::string& first, const std::string& second) {
    raiseLuaEvent(LuaEvent::Guild_MsgEvent, "%s%s%s", what, std::string(first), std::string(second));
}

void announce(const char* what, const std::string& text, int number) {
    raiseLuaEvent(LuaEvent::CHATFRAME_OTHERINFO, "%s%s%i", what, std::string(text), number);
}

void announce(const char* what, const std::string& first, const std::string& second) {
    raiseLuaEvent(LuaEvent::CHATFRAME_OTHERINFO, "%s%s%s", what, std::string(first), std::string(second));
}

bool checkText(const std::string& text, size_t shortest, size_t longest, int wrongLengthTextId) {
    // UTF-8 never needs more UTF-16 units than it has bytes (a three-byte character gives one
    // unit, a four-byte one two), so the text fits with its closing zero.
    std::vector<unsigned short> units(text.size() + 2);
    Utf8ToUtf16(text.c_str(), units.data(), units.size());
    const size_t length = _utf_length(units.data());
    if (length == 0) {
        showTip(Text::nothingWritten);
    } else if (length < shortest || length > longest) {
        showTip(wrongLengthTextId);
    } else if (FilterMgr::getInstance().IsNameInNameFilterFile(text) != FilterMgr::accepted) {
        showTip(Text::forbiddenWord);
    } else {
        return true;
    }
    return false;
}

}  // namespace guild
