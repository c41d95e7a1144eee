#include "base/player_text.h"

#include "base/text.h"

namespace base {

// The bytes of the character with which a text begins; 0 when that is no whole and valid one.
static size_t lengthOfFirst(std::string_view text) {
    const auto first = static_cast<unsigned char>(text[0]);
    if (first < 0x80) return 1;
    const size_t length = first < 0xC2 || first > 0xF4 ? 0 : first < 0xE0 ? 2 : first < 0xF0 ? 3 : 4;
    if (length > text.size()) return 0;
    for (size_t i = 1; i < length; ++i) {
        if ((text[i] & 0xC0) != 0x80) return 0;
    }
    if (length < 3) return length;
    const auto second = static_cast<unsigned char>(text[1]);
    const bool isOverlong = (first == 0xE0 && second < 0xA0) || (first == 0xF0 && second < 0x90);
    const bool isSurrogate = first == 0xED && second >= 0xA0;
    const bool isBeyondUnicode = first == 0xF4 && second >= 0x90;
    return isOverlong || isSurrogate || isBeyondUnicode ? 0 : length;
}

static bool isControl(std::string_view character) {
    const auto first = static_cast<unsigned char>(character[0]);
    return first < ' ' || first == 0x7F || (first == 0xC2 && static_cast<unsigned char>(character[1]) < 0xA0);
}

std::string readableText(std::string_view text, size_t mostCharacters) {
    std::string plain;
    for (size_t count = 0; !text.empty() && count < mostCharacters;) {
        const std::string_view character = text.substr(0, lengthOfFirst(text));
        text.remove_prefix(character.empty() ? 1 : character.size());
        if (character.empty() || (isControl(character) && character != "\n")) continue;
        plain += character;
        ++count;
    }
    return plain;
}

std::string plainText(std::string_view text, size_t mostCharacters) {
    std::string plain = readableText(text, mostCharacters);
    replace_str(plain, "<", "＜");
    replace_str(plain, ">", "＞");
    return plain;
}

std::string plainName(std::string_view name) {
    constexpr size_t longestName = 32;
    std::string plain = plainText(name.substr(0, name.find('\0')), longestName);
    std::erase(plain, '\n');
    replace_str(plain, ";", "；");
    replace_str(plain, "[|]", "[｜]");
    return plain;
}

}  // namespace base
