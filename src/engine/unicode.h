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

// Whether a character is a sign such as ⚔, which exists plain and as a coloured picture. Keyboards put U+FE0E
// or U+FE0F behind it to choose between the two, and there the mark hides nothing.
bool isPictograph(char32_t character);
inline bool choosesPicture(char32_t mark) {
    return mark == 0xFE0E || mark == 0xFE0F;
}

// A Chinese comma, stop or closing bracket: no line begins with one.
inline bool isClosingMark(char32_t character) {
    return character > 0x2000 &&
           std::u32string_view(U"，。、；：！？）》」』】…").find(character) != std::u32string_view::npos;
}

}  // namespace engine
