/*
 * Reads a font's text description line by line into tables of letters, pairs and pictures, and
 * later answers from those tables. load() makes the font and read() fills it, with entry() and
 * number() picking values out of a line. The order of lines counts: a letter needs the base of the
 * common line and the pictures of the page lines before it. Measures are kept in the file's own
 * size and scaled when asked for.
 */
#include "engine/bitmap_font.h"

#include <charconv>
#include <sstream>
#include <string_view>

#include "engine/files.h"
#include "engine/glyph_sheets.h"
#include "engine/image_file.h"
#include "engine/log.h"

namespace engine {

// The value of an entry such as xadvance=12 or file="digits.png"; empty when the line has none.
static std::string_view entry(std::string_view line, std::string_view name) {
    // The name must stand after a space and before an equals sign, so x isn't found in xadvance,
    // nor id in width.
    for (size_t at = line.find(name); at != line.npos; at = line.find(name, at + 1)) {
        size_t value = at + name.size();
        if (at == 0 || line[at - 1] != ' ' || value >= line.size() || line[value] != '=') continue;
        line.remove_prefix(value + 1);
        bool quoted = line.starts_with('"');
        if (quoted) line.remove_prefix(1);
        return line.substr(0, line.find_first_of(quoted ? "\"" : " \t\r"));
    }
    return {};
}

// A missing or unreadable entry gives 0, and so does one too large for an int, as from_chars then
// leaves the value alone.
static int number(std::string_view line, std::string_view name) {
    std::string_view text = entry(line, name);
    int value = 0;
    std::from_chars(text.data(), text.data() + text.size(), value);
    return std::clamp(value, -65536, 65536);
}

Ref<BitmapFont> BitmapFont::load(const std::string& file) {
    auto font = Ref<BitmapFont>::adopt(new BitmapFont);
    const char* fault = font->read(file);
    if (!fault) return font;
    // An empty text is a failure too, but one that already has its line in the log.
    if (*fault) log("The bitmap font %s can't be used: %s", file.c_str(), fault);
    return nullptr;
}

const char* BitmapFont::read(const std::string& file) {
    std::istringstream text(Files::getInstance().readText(file));
    std::string line;
    while (std::getline(text, line)) {
        if (line.starts_with("info ")) {
            m_size = std::abs(number(line, "size"));  // negative when it measures the letters alone
        } else if (line.starts_with("common ")) {
            m_lineHeight = number(line, "lineHeight");
            m_ascent = number(line, "base");
        } else if (line.starts_with("page ")) {
            std::string name(entry(line, "file"));
            if (name.find('/') != name.npos) return "its picture lies elsewhere";
            // Without a slash in the path, npos + 1 wraps to 0 and the folder is empty.
            Ref<Image> picture = loadImage(file.substr(0, file.rfind('/') + 1) + name);
            if (!picture) return "";  // told already
            // Letters name a picture by its place in this list, so the order of the page lines
            // decides.
            m_pages.push_back(GlyphSheets::getInstance().addPicture(picture));
        } else if (line.starts_with("char ")) {
            Glyph letter;
            letter.advance = number(line, "xadvance");
            float width = number(line, "width"), height = number(line, "height");
            // A letter without area, such as a space, keeps its advance but gets no texture.
            if (width > 0 && height > 0) {
                // A negative page becomes a huge number here and fails the check below.
                size_t page = number(line, "page");
                if (page >= m_pages.size()) return "a letter stands on no picture";
                letter.texture = m_pages[page];
                const Size& whole = letter.texture->getSize();
                float x = number(line, "x"), y = number(line, "y");
                if (x < 0 || y < 0 || x + width > whole.width || y + height > whole.height)
                    return "a letter stands outside its picture";
                // Rows count from the top, so the low corner has the larger value: y=10 and
                // height=20 in a picture 100 high give 0.3 low and 0.1 high.
                letter.textureLow = {x / whole.width, (y + height) / whole.height};
                letter.textureHigh = {(x + width) / whole.width, y / whole.height};
                // Measured upwards from the baseline: base 26, yoffset 4 and height 20 put the
                // letter between 2 and 22.
                letter.low = Vec2(number(line, "xoffset"), m_ascent - number(line, "yoffset") - height);
                letter.high = letter.low + Vec2(width, height);
            }
            m_letters[number(line, "id")] = letter;
        } else if (line.starts_with("kerning ")) {
            m_kernings[{number(line, "first"), number(line, "second")}] = number(line, "amount");
        }
    }
    // All scaling divides by this size, so a font that still has none after this is refused below.
    if (m_size == 0) m_size = static_cast<int>(m_lineHeight);
    if (m_letters.empty()) return "it has no letters";
    return m_size > 0 && m_size <= 512 && m_lineHeight > 0 ? nullptr : "its size is wrong";
}

float BitmapFont::getKerning(char32_t left, char32_t right, float size) const {
    if (m_kernings.empty()) return 0;
    auto found = m_kernings.find({left, right});
    // An amount of -2 in a font of size 32 becomes -1 at size 16.
    return found == m_kernings.end() ? 0 : found->second * size / m_size;
}

bool BitmapFont::makeGlyph(char32_t character, int /*drawnSize*/, Glyph& glyph) {
    auto found = m_letters.find(character);
    if (found == m_letters.end()) return false;
    glyph = found->second;
    return true;
}

}  // namespace engine
