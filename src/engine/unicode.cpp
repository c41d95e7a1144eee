#include "engine/unicode.h"

#include <iconv.h>

#include <bit>

namespace engine {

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
    bool converted = iconv(converter, &input, &inputLeft, &output, &outputLeft) != size_t(-1);
    iconv_close(converter);
    if (!converted) return false;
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

}  // namespace engine
