#include "base/player_text.h"

#include "base/text.h"
#include "engine/unicode.h"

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

static char32_t codeOf(std::string_view character) {
    if (character.size() == 1) return static_cast<unsigned char>(character[0]);
    char32_t code = static_cast<unsigned char>(character[0]) & (0x7F >> character.size());
    for (char byte : character.substr(1)) code = code << 6 | (byte & 0x3F);
    return code;
}

// Puts the sign, or nothing, in the place of each broken character and of those that `isHidden` names.
template <class Test>
static std::string clean(std::string_view text, size_t mostCharacters, Test isHidden, std::string_view sign) {
    std::string plain;
    for (size_t count = 0; !text.empty() && count < mostCharacters;) {
        std::string_view character = text.substr(0, lengthOfFirst(text));
        text.remove_prefix(character.empty() ? 1 : character.size());
        if (character.empty() || isHidden(codeOf(character))) character = sign;
        if (character.empty()) continue;
        plain += character;
        ++count;
    }
    return plain;
}

static std::string withoutTags(std::string plain) {
    replace_str(plain, "<", "＜");
    replace_str(plain, ">", "＞");
    return plain;
}

std::string readableText(std::string_view text, size_t mostCharacters) {
    auto isControl = [](char32_t code) {
        return (code < ' ' && code != '\n') || (code >= 0x7F && code < 0xA0);
    };
    return clean(text, mostCharacters, isControl, "");
}

std::string plainText(std::string_view text, size_t mostCharacters) {
    return withoutTags(readableText(text, mostCharacters));
}

std::string plainName(std::string_view name) {
    constexpr size_t longestName = 32;
    const size_t end = name.find('\0');
    std::string plain = withoutTags(clean(name.substr(0, end), longestName, engine::isShapeless, hiddenSign));
    if (name.find_first_not_of('\0', end) != name.npos) plain += hiddenSign;
    replace_str(plain, ";", "；");
    replace_str(plain, "[|]", "[｜]");
    return plain;
}

}  // namespace base
