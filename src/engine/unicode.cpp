/*
 * Converts text between UTF-8 and UTF-16 or UTF-32 with iconv, and tells which characters have no
 * visible shape and which are pictographs. The four conversions share one template; on failure
 * they answer false and leave the target untouched. The two tests look into fixed tables and keep
 * no state.
 */
#include "engine/unicode.h"

#include <iconv.h>

#include <algorithm>
#include <bit>
#include <utility>

namespace engine {

// The wide strings are handed to iconv as raw little-endian bytes, which matches their memory only
// on such a machine.
static_assert(std::endian::native == std::endian::little);

template <class Source, class Target>
static bool convert(const char* from, const Source& text, const char* to, Target& out) {
    iconv_t converter = iconv_open(to, from);
    if (converter == iconv_t(-1)) return false;
    Target result(text.size() * 4 / sizeof(out[0]), 0);  // no character takes more than four bytes
    char* input = const_cast<char*>(reinterpret_cast<const char*>(text.data()));
    char* output = reinterpret_cast<char*>(result.data());
    size_t inputLeft = text.size() * sizeof(text[0]);
    size_t outputLeft = result.size() * sizeof(result[0]);
    // Invalid input and a character cut off at the end both give -1, so a text is converted whole
    // or not at all.
    bool converted = iconv(converter, &input, &inputLeft, &output, &outputLeft) != size_t(-1);
    iconv_close(converter);
    if (!converted) return false;
    // From bytes left to units used: "hi" to UTF-16 gets 4 units or 8 bytes, 4 bytes stay free,
    // and 4 - 4 / 2 leaves 2 units.
    result.resize(result.size() - outputLeft / sizeof(result[0]));
    out = std::move(result);
    return true;
}

bool utf8ToUtf16(const std::string& text, std::u16string& out) {
    return convert("UTF-8", text, "UTF-16LE", out);
}
bool utf8ToUtf32(const std::string& text, std::u32string& out) {
    return convert("UTF-8", text, "UTF-32LE", out);
}
bool utf16ToUtf8(const std::u16string& text, std::string& out) {
    return convert("UTF-16LE", text, "UTF-8", out);
}
bool utf32ToUtf8(const std::u32string& text, std::string& out) {
    return convert("UTF-32LE", text, "UTF-8", out);
}

// Both ends of a range belong to it: 0xA0 is shapeless and 0xA1 isn't. The plain space, 0x20, is
// in none.
bool isShapeless(char32_t character) {
    static constexpr std::pair<char32_t, char32_t> ranges[] = {
        {0x00, 0x1F},       {0x7F, 0xA0},       {0xAD, 0xAD},       {0x34F, 0x34F},     {0x61C, 0x61C},
        {0x115F, 0x1160},   {0x1680, 0x1680},   {0x17B4, 0x17B5},   {0x180B, 0x180F},   {0x2000, 0x200F},
        {0x2028, 0x202F},   {0x205F, 0x206F},   {0x2800, 0x2800},   {0x3164, 0x3164},   {0xE000, 0xF8FF},
        {0xFE00, 0xFE0F},   {0xFEFF, 0xFEFF},   {0xFFA0, 0xFFA0},   {0xFFF0, 0xFFFB},   {0xFFFE, 0xFFFF},
        {0x1BCA0, 0x1BCA3}, {0x1D173, 0x1D17A}, {0xE0000, 0xE0FFF}, {0xF0000, 0x10FFFF}};
    return std::ranges::any_of(
        ranges, [&](const auto& range) { return character >= range.first && character <= range.second; });
}

// Digits, "#" and "*" aren't among them: behind these a mark means something only before the key around them.
bool isPictograph(char32_t character) {
    constexpr std::u32string_view signs =
        U"©®‼⁉™ℹ↔↕↖↗↘↙↩↪⌚⌛⌨⏏⏩⏪⏫⏬⏭⏮⏯⏰⏱⏲⏳"
        U"⏸⏹⏺Ⓜ▪▫▶◀◻◼◽◾☀☁☂☃☄☎☑☔☕☘☝☠☢☣☦☪☮"
        U"☯☸☹☺♀♂♈♉♊♋♌♍♎♏♐♑♒♓♟♠♣♥♦♨♻♾♿⚒⚓"
        U"⚔⚕⚖⚗⚙⚛⚜⚠⚡⚧⚪⚫⚰⚱⚽⚾⛄⛅⛈⛎⛏⛑⛓⛔⛩⛪⛰⛱⛲"
        U"⛳⛴⛵⛷⛸⛹⛺⛽✂✅✈✉✊✋✌✍✏✒✔✖✝✡✨✳✴❄❇❌❎"
        U"❓❔❕❗❣❤➕➖➗➡➰➿⤴⤵⬅⬆⬇⬛⬜⭐⭕〰〽㊗㊙";
    // The high block counts as a whole, gaps included, so the table lists only characters below
    // it.
    return (character >= 0x1F000 && character <= 0x1FAFF) || signs.find(character) != signs.npos;
}

}  // namespace engine
