/*
 * Measures zero-ended texts of 16-bit units and converts them from and to UTF-8 within the
 * caller's capacity.
 */
#include "base/utf16.h"

#include <algorithm>

#include "engine/unicode.h"

unsigned int _utf_length(const unsigned short* text) {
    unsigned int length = 0;
    while (text[length] != 0) ++length;
    return length;
}

void Utf8ToUtf16(const char* text, unsigned short* out, unsigned long capacity, unsigned long) {
    std::u16string units;
    if (capacity == 0 || !engine::utf8ToUtf16(text, units)) return;
    // The last unit stays untouched for the zero: a capacity of 256 takes at most 255 units.
    std::copy_n(units.begin(), std::min<size_t>(units.size(), capacity - 1), out);
}

void Utf16ToUtf8(const unsigned short* text, char* out, unsigned long capacity, unsigned long) {
    std::string bytes;
    if (capacity == 0) return;
    // A null text skips the conversion and comes out empty.
    if (text && !engine::utf16ToUtf8({text, text + _utf_length(text)}, bytes)) return;
    size_t length = bytes.copy(out, capacity - 1);
    out[length] = 0;
}
