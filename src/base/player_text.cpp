#include "base/player_text.h"

#include <map>
#include <utility>

#include "base/text.h"
#include "engine/unicode.h"

namespace base {

static constexpr std::string_view hiddenSign = "\uFFFD";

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

// The first character of a text; 0 when there is none or a broken one.
static char32_t firstOf(std::string_view text) {
    const size_t length = text.empty() ? 0 : lengthOfFirst(text);
    if (length <= 1) return length == 0 ? 0 : static_cast<unsigned char>(text[0]);
    char32_t code = static_cast<unsigned char>(text[0]) & (0x7F >> length);
    for (char byte : text.substr(1, length - 1)) code = code << 6 | (byte & 0x3F);
    return code;
}

// Puts the sign, or nothing, in the place of each broken character and of those that `isHidden` names, which
// is also told what stands before and behind. Takes from the text what it has read.
template <class Test>
static std::string clean(std::string_view& text, size_t mostCharacters, Test isHidden,
                         std::string_view sign) {
    std::string plain;
    char32_t before = 0, code = firstOf(text);
    for (size_t count = 0; !text.empty() && count < mostCharacters;) {
        std::string_view character = text.substr(0, lengthOfFirst(text));
        text.remove_prefix(character.empty() ? 1 : character.size());
        const char32_t after = firstOf(text);
        if (character.empty() || isHidden(before, code, after)) character = sign;
        before = std::exchange(code, after);
        if (character.empty()) continue;
        plain += character;
        ++count;
    }
    return plain;
}

// Where a text begins or ends, there is nothing but room too.
static bool isRoom(char32_t code) {
    return code == 0 || code == U' ' || code == U'\u3000' || engine::standsForBlank(code);
}

// Whether a character hides: it shows nothing, nor does it shape what stands beside it.
static bool isUnseen(char32_t before, char32_t code, char32_t after) {
    using namespace engine;
    if (standsForBlank(code)) return isRoom(before) || isRoom(after);
    if (choosesPicture(code)) return !isPictograph(before) && after != keyAround;
    if (code == pictureJoiner)
        return !(isPictograph(before) || choosesPicture(before)) || !isPictograph(after);
    return isShapeless(code);
}

// A text that ends at its first zero byte. What stands behind that, or is too much, also gives a sign.
template <class Test>
static std::string showHidden(std::string_view text, size_t mostCharacters, Test isHidden) {
    std::string_view rest = text.substr(0, text.find('\0'));
    const bool hasMore = text.find_first_not_of('\0', rest.size()) != text.npos;
    std::string plain = clean(rest, mostCharacters, isHidden, hiddenSign);
    if (hasMore || !rest.empty()) plain += hiddenSign;
    return plain;
}

// Texts.

static std::string withoutTags(std::string plain) {
    replace_str(plain, "<", "＜");
    replace_str(plain, ">", "＞");
    return plain;
}

std::string readableText(std::string_view text, size_t mostCharacters) {
    auto isControl = [](char32_t, char32_t code, char32_t) {
        return (code < ' ' && code != '\n') || (code >= 0x7F && code < 0xA0);
    };
    return clean(text, mostCharacters, isControl, "");
}

std::string plainText(std::string_view text, size_t mostCharacters) {
    return withoutTags(readableText(text, mostCharacters));
}

std::string plainTitle(std::string_view title, size_t mostCharacters) {
    std::string plain = withoutTags(showHidden(title, mostCharacters, isUnseen));
    replace_str(plain, ";", "；");
    replace_str(plain, "[|]", "[｜]");
    return plain;
}

// Names.

// Without what can't be seen, and with one kind of blank.
static std::string lookOf(std::string_view name) {
    auto isBlank = [](char32_t, char32_t code, char32_t) { return isRoom(code); };
    auto isNothing = [](char32_t, char32_t code, char32_t) { return engine::isShapeless(code); };
    const std::string blanksAlike = clean(name, name.size(), isBlank, " ");
    name = blanksAlike;
    return clean(name, name.size(), isNothing, "");
}

namespace {
struct KnownName {
    std::string shown, server;
};
}  // namespace

// All names so far, by their looks.
static std::map<std::string, KnownName>& knownNames() {
    static auto* names = new std::map<std::string, KnownName>;
    return *names;
}

static const KnownName* findName(std::string_view shown) {
    const auto found = knownNames().find(lookOf(shown));
    return found != knownNames().end() && found->second.shown == shown ? &found->second : nullptr;
}

// The client lets nobody choose a name with ASCII punctuation. That of mark-up and links can't be shown; the
// brackets get twins that nobody types.
static std::string showName(std::string_view name) {
    constexpr size_t longestName = 32;
    auto isHidden = [](char32_t before, char32_t code, char32_t after) {
        return isUnseen(before, code, after) || code == ';' || code == '|';
    };
    std::string plain = showHidden(name, longestName, isHidden);
    replace_str(plain, "<", "‹");
    replace_str(plain, ">", "›");
    return plain;
}

// Of several names with one look the first shows as it is. More than that share their signs: a server may
// send other leftovers behind a name each time.
std::string plainName(std::string_view name) {
    constexpr int mostAlike = 8;
    name = name.substr(0, name.find_last_not_of('\0') + 1);
    if (findName(name)) return std::string(name);
    std::string plain = showName(name);
    for (int i = 0; i < mostAlike; ++i) {
        const KnownName self{plain, std::string(name)};
        if (knownNames().try_emplace(lookOf(plain), self).first->second.server == name) break;
        plain += hiddenSign;
    }
    return plain;
}

std::string serverName(const std::string& shown) {
    const KnownName* known = findName(shown);
    return known ? known->server : shown;
}

}  // namespace base
