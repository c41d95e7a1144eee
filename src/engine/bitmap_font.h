// A font whose letters stand ready on pictures, described by a text file of the common form: a line for the
// whole ("info", "common"), for each picture beside the file ("page"), for each letter ("char") and for pairs
// that stand closer or wider ("kerning"), with entries such as xadvance=12.
#pragma once

#include <map>
#include <vector>

#include "engine/font.h"

namespace engine {

class BitmapFont : public Font {
public:
    // Null, with a line in the log, when the file or a picture can't be read.
    static Ref<BitmapFont> load(const std::string& file);

    int getDrawnSize(float /*size*/) const override { return m_size; }
    bool has(char32_t character) override { return m_letters.contains(character); }
    float getKerning(char32_t left, char32_t right, float size) const override;
    float getLineHeight(float size) const override { return m_lineHeight * size / m_size; }
    float getAscent(float size) const override { return m_ascent * size / m_size; }

protected:
    // The size that a bitmap font names can't be trusted, so its line height sizes the system's letters.
    float getSystemSize(float size) const override { return std::round(getLineHeight(size) / 1.2f); }
    bool makeGlyph(char32_t character, int drawnSize, Glyph& glyph) override;

private:
    const char* read(const std::string& file);

    int m_size = 0;
    float m_lineHeight = 0, m_ascent = 0;
    std::vector<Ref<Texture>> m_pages;
    std::unordered_map<char32_t, Glyph> m_letters;
    std::map<std::pair<char32_t, char32_t>, float> m_kernings;
};

}  // namespace engine
