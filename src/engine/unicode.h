// Text in its three encodings. An invalid text is refused: the answer is false and `out` stays as it was.
#pragma once

#include <string>

namespace engine {

bool utf8ToUtf16(const std::string& text, std::u16string& out);
bool utf8ToUtf32(const std::string& text, std::u32string& out);
bool utf16ToUtf8(const std::u16string& text, std::string& out);
bool utf32ToUtf8(const std::u32string& text, std::string& out);

// Shown in the place of a character that can't be.
constexpr char32_t replacementSign = U'\uFFFD';

// Whether a character looks like nothing in every font: it controls or joins others, only fills room, or
// means something to one program alone. The blanks that people type aren't among them.
bool isShapeless(char32_t character);

// Those of them that people put where an ordinary blank is refused, as in names. Fonts draw them in many
// ways, some not at all: every label leaves the room of a Chinese letter.
inline bool standsForBlank(char32_t character) {
    return character == 0x2800 || character == 0x3164 || character == 0xFFA0;
}

// Keyboards build a picture of several characters. Signs such as ⚔ exist plain and coloured, and a mark
// behind them chooses between the two; it also stands between a digit and the key around it. A joiner makes
// one picture of two.
bool isPictograph(char32_t character);
inline bool choosesPicture(char32_t mark) {
    return mark == 0xFE0E || mark == 0xFE0F;
}
constexpr char32_t pictureJoiner = 0x200D, keyAround = 0x20E3;

// A Chinese comma, stop or closing bracket: no line begins with one.
inline bool isClosingMark(char32_t character) {
    return character > 0x2000 &&
           std::u32string_view(U"，。、；：！？）》」』】…").find(character) != std::u32string_view::npos;
}

}  // namespace engine
