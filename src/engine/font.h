// The letters of a font, as pictures. Each font exists once for all labels, and a letter is drawn when it is
// first shown. Fonts are found on any thread; whoever asks one for letters holds Font::mutex meanwhile.
#pragma once

#include <cmath>
#include <mutex>
#include <optional>
#include <string>
#include <unordered_map>

#include "engine/geometry.h"
#include "engine/texture.h"

namespace engine {

// A letter. Lengths count from the pen, which stands on the base line.
struct Glyph {
    const Texture* texture = nullptr;  // null: nothing to see
    Vec2 low, high;
    Vec2 textureLow, textureHigh;
    float advance = 0;  // to the next letter's pen
};

class Font : public Object {
public:
    static std::mutex& mutex();

    // The system's font: the usual one, or the one that comes nearest to a name.
    static Font* system(const std::string& name = "");
    // From files. Null, with a line in the log, when one can't be read.
    static Font* fromFile(const std::string& file);
    static Font* fromBitmapFile(const std::string& file);

    // The size in which letters are drawn; a text of another size scales them.
    virtual int getDrawnSize(float size) const = 0;
    virtual bool has(char32_t character) = 0;

    // For a text of a size. What the font lacks comes from the system's.
    struct Letter {
        const Glyph* glyph;
        float scale;
    };
    Letter getLetter(char32_t character, float size);
    virtual float getKerning(char32_t /*left*/, char32_t /*right*/, float /*size*/) const { return 0; }
    // From line to line, and from a line's top to its base line. Fonts differ widely in the room they ask
    // for: one rule for all keeps texts as high on every machine.
    virtual float getLineHeight(float size) const { return std::round(size * 1.2f); }
    virtual float getAscent(float size) const { return std::round(size * 0.96f); }

protected:
    // The size of the system's letters that stand beside those of this font.
    virtual float getSystemSize(float size) const { return size; }
    // Draws a letter that the font has.
    virtual bool makeGlyph(char32_t character, int drawnSize, Glyph& glyph) = 0;

private:
    // By size and character; empty where the font has none.
    std::unordered_map<uint64_t, std::optional<Glyph>> m_glyphs;
    unsigned m_sheetRound = 0;  // the round of GlyphSheets in which m_glyphs were drawn
};

}  // namespace engine
