/*
 * Finds fonts and draws their letters with FreeType onto shared sheets. `getLetter` looks among
 * the letters already drawn, then calls `makeGlyph`, for which `faceFor` picks the first file that
 * has the character. What a font lacks is asked of the system's font, and after that a replacement
 * sign or nothing is shown. System files are opened only when a character may need them. Fonts
 * stay in one map until the process ends, and `Font::mutex` guards that map along with the letters
 * and faces.
 */
#include "engine/font.h"

#include <fontconfig/fontconfig.h>
#include <ft2build.h>

#include <algorithm>
#include <cmath>
#include <string_view>
#include FT_FREETYPE_H

#include "engine/bitmap_font.h"
#include "engine/files.h"
#include "engine/font_folder.h"
#include "engine/glyph_sheets.h"
#include "engine/log.h"
#include "engine/unicode.h"

#ifdef __SANITIZE_ADDRESS__
#include <sanitizer/lsan_interface.h>
#endif

namespace engine {

namespace {

// Loaded without scaling, so it works before a pixel size is set: `findFace` asks this before
// `makeGlyph` sets one.
bool hasOutline(FT_Face face, char32_t character) {
    return FT_Load_Char(face, character, FT_LOAD_NO_SCALE) == 0 && face->glyph->outline.n_contours > 0;
}

// The fonts of files with outlines, asked in order for each character.
class OutlineFont : public Font {
public:
    bool addFile(const std::string& path);
    bool addSystemFonts(const std::string& name);
    bool addFolderFonts();

    int getDrawnSize(float size) const override {
        // At least 1, as `getLetter` divides by it. A size of 200 is drawn at 128 and scaled by
        // 1.5625.
        return static_cast<int>(std::lround(std::clamp(size, 1.f, 128.f)));
    }
    bool has(char32_t character) override { return faceFor(character) != nullptr; }

protected:
    bool makeGlyph(char32_t character, int drawnSize, Glyph& glyph) override;

private:
    // FreeType reads from `bytes` for as long as `face` is open, so they must live as long. When
    // `m_files` grows, a moved vector keeps its memory and the face stays valid.
    struct File {
        std::string path;
        std::vector<uint8_t> bytes{};     // of a file of the game, which may lie in the package
        int number = 0;                   // of the font in the file
        FcCharSet* characters = nullptr;  // null: only the opened face can tell which it has
        FT_Face face = nullptr;
        bool broken = false;
    };
    static constexpr int chineseOne = -1;  // as the number of a font in its file
    static FT_Library library();
    static int findChinese(const std::string& path);
    static bool open(File& file);
    FT_Face faceFor(char32_t character);
    FT_Face findFace(char32_t character);

    struct EndFonts {
        void operator()(FcFontSet* fonts) const { FcFontSetDestroy(fonts); }
    };

    std::vector<File> m_files;
    std::unordered_map<char32_t, FT_Face> m_faces;  // of the characters so far; null where no font has one
    std::unique_ptr<FcFontSet, EndFonts> m_systemFonts;  // the files' characters are part of it
};

FT_Library OutlineFont::library() {
    static FT_Library library = [] {
        FT_Library made = nullptr;
        if (FT_Init_FreeType(&made) != 0) log("The font library doesn't start");
        return made;
    }();
    return library;
}

// A file may hold the fonts of several countries, which draw many characters each in its own way.
int OutlineFont::findChinese(const std::string& path) {
    FT_Face face = nullptr;
    for (int number = 0; FT_New_Face(library(), path.c_str(), number, &face) == 0; ++number) {
        // Both answers are taken before `FT_Done_Face`, which frees the name along with the face.
        const bool isSimplified = face->family_name && std::string_view(face->family_name).ends_with(" SC");
        const bool isLast = number + 1 >= face->num_faces;
        FT_Done_Face(face);
        if (isSimplified) return number;
        if (isLast) break;
    }
    return 0;
}

// Can be called again and again: the first result stands, and a broken file is logged once. The
// search for the Chinese font also waits until here, so that listing a folder opens none of its
// files.
bool OutlineFont::open(File& file) {
    if (file.face || file.broken) return !file.broken;
    FT_Face face = nullptr;
    if (file.number == chineseOne) file.number = findChinese(file.path);
    const FT_Error error =
        file.bytes.empty() ? FT_New_Face(library(), file.path.c_str(), file.number, &face)
                           : FT_New_Memory_Face(library(), file.bytes.data(), file.bytes.size(), 0, &face);
    file.broken = error != 0;
    // Files that hold only pictures of fixed sizes are refused, as `hasOutline` would find nothing
    // in them.
    if (!file.broken && !FT_IS_SCALABLE(face)) {
        FT_Done_Face(face);
        file.broken = true;
    }
    if (file.broken) {
        log("Not a font that can be read: %s", file.path.c_str());
    } else {
        file.face = face;
    }
    return !file.broken;
}

bool OutlineFont::addFile(const std::string& path) {
    m_files.push_back({path, Files::getInstance().readBytes(path)});
    return open(m_files.back());
}

// The best match comes first, then whatever has characters that those before it lack.
bool OutlineFont::addSystemFonts(const std::string& name) {
#ifdef __SANITIZE_ADDRESS__
    // Fontconfig reaches parts of what it keeps by offsets, which the search for leaks doesn't follow.
    __lsan::ScopedDisabler unsearched;
#endif
    auto text = [](const std::string& value) { return reinterpret_cast<const FcChar8*>(value.c_str()); };
    FcPattern* pattern = FcPatternCreate();
    // Families added first weigh more, so the name that was asked for goes before the usual ones.
    if (!name.empty()) FcPatternAddString(pattern, FC_FAMILY, text(name));
    // The font that is installed with the client comes first, so that texts look the same on every desktop.
    for (const char* family : {"WenQuanYi Micro Hei", "sans-serif"})
        FcPatternAddString(pattern, FC_FAMILY, text(family));
    FcPatternAddString(pattern, FC_LANG, text("zh-cn"));
    FcPatternAddBool(pattern, FC_SCALABLE, FcTrue);
    FcConfigSubstitute(nullptr, pattern, FcMatchPattern);
    FcDefaultSubstitute(pattern);
    FcResult result = FcResultNoMatch;
    // `FcTrue` leaves out fonts that add no characters to those before them.
    FcFontSet* fonts = FcFontSort(nullptr, pattern, FcTrue, nullptr, &result);
    m_systemFonts.reset(fonts);
    FcPatternDestroy(pattern);
    for (int i = 0; fonts && i < fonts->nfont; ++i) {
        FcChar8* path = nullptr;
        File file;
        FcBool colored = FcFalse;
        // Colored fonts are passed over, since `makeGlyph` takes only gray pictures.
        FcPatternGetBool(fonts->fonts[i], FC_COLOR, 0, &colored);
        if (colored || FcPatternGetString(fonts->fonts[i], FC_FILE, 0, &path) != FcResultMatch ||
            FcPatternGetCharSet(fonts->fonts[i], FC_CHARSET, 0, &file.characters) != FcResultMatch)
            continue;
        FcPatternGetInteger(fonts->fonts[i], FC_INDEX, 0, &file.number);
        file.path = reinterpret_cast<const char*>(path);
        m_files.push_back(file);
    }
    return !m_files.empty();
}

bool OutlineFont::addFolderFonts() {
    for (const std::string& path : listFontFolder()) m_files.push_back({.path = path, .number = chineseOne});
    return !m_files.empty();
}

FT_Face OutlineFont::faceFor(char32_t character) {
    // The answer is kept, a null one too, so a file added later wouldn't be asked for this
    // character.
    const auto [known, isNew] = m_faces.try_emplace(character);
    if (isNew) known->second = findFace(character);
    return known->second;
}

// A font that has an empty picture for a letter lacks it.
FT_Face OutlineFont::findFace(char32_t character) {
    // Blanks have no outline in any font, so for them a glyph number is enough.
    const bool isBlank = character == U' ' || character == U'\u3000' || isShapeless(character);
    for (File& file : m_files) {
        // The cheap test comes first: where fontconfig lists the characters, a file without this
        // one isn't opened.
        if (file.characters && !FcCharSetHasChar(file.characters, character)) continue;
        if (!open(file) || FT_Get_Char_Index(file.face, character) == 0) continue;
        if (isBlank || hasOutline(file.face, character)) return file.face;
    }
    return nullptr;
}

bool OutlineFont::makeGlyph(char32_t character, int drawnSize, Glyph& glyph) {
    FT_Face face = faceFor(character);
    if (!face || FT_Set_Pixel_Sizes(face, 0, drawnSize) != 0 ||
        FT_Load_Char(face, character, FT_LOAD_RENDER | FT_LOAD_NO_BITMAP | FT_LOAD_TARGET_LIGHT) != 0)
        return false;
    const FT_GlyphSlot slot = face->glyph;
    const FT_Bitmap& picture = slot->bitmap;
    // Counted in 64ths of a pixel: 640 is 10 pixels. It is set before the checks below, so that a
    // letter without a picture still moves the pen.
    glyph.advance = std::round(slot->advance.x / 64.f);
    int width = static_cast<int>(picture.width), height = static_cast<int>(picture.rows);
    if (width == 0 || height == 0 || picture.pixel_mode != FT_PIXEL_MODE_GRAY) return true;
    if (width + 2 > GlyphSheets::side || height + 2 > GlyphSheets::side) return true;
    auto place = GlyphSheets::getInstance().add(width, height, picture.buffer, picture.pitch);
    glyph.texture = place.texture;
    glyph.textureLow = place.low;
    glyph.textureHigh = place.high;
    // One pixel more on each side than the picture. A picture of 10 by 12 with left 1 and top 11
    // spans (0, -2) to (12, 12), with y counting up from the base line.
    glyph.low = Vec2(slot->bitmap_left - 1, slot->bitmap_top - height - 1);
    glyph.high = glyph.low + Vec2(width + 2, height + 2);
    return true;
}

// All fonts by kind and name. They stay: a label may ask for any of them again.
std::unordered_map<std::string, Ref<Font>>& known() {
    static auto* fonts = new std::unordered_map<std::string, Ref<Font>>;
    return *fonts;
}

Font* systemFont(const std::string& name) {
    // The reference outlasts the nested call below, which may add an entry: an unordered_map
    // doesn't move its elements. The caller must hold `Font::mutex`.
    Ref<Font>& font = known()["system " + name];
    if (font) return font;
    auto fonts = Ref<OutlineFont>::adopt(new OutlineFont);
    font = fonts;
    if (fonts->addSystemFonts(name)) return font;
    if (!name.empty()) {
        // The default font is then kept under this name too. The nested call has an empty name and
        // so goes no deeper.
        font = systemFont("");  // only fontconfig knows fonts by their names
    } else if (!fonts->addFolderFonts()) {
        log("The system has no font");
    }
    return font;
}

}  // namespace

std::mutex& Font::mutex() {
    static std::mutex* mutex = new std::mutex;
    return *mutex;
}

Font* Font::system(const std::string& name) {
    std::lock_guard lock(mutex());
    return systemFont(name);
}

Font* Font::fromFile(const std::string& file) {
    std::lock_guard lock(mutex());
    std::string path = Files::getInstance().fullPath(file);
    auto found = known().find(path);
    if (found != known().end()) return found->second;
    if (path.empty()) {
        log("A font file is missing: %s", file.c_str());
        return nullptr;
    }
    auto font = Ref<OutlineFont>::adopt(new OutlineFont);
    // Only a font that could be read is kept, so a failed one is tried again at the next call.
    // With the full path as key, different names for one file share a font.
    return font->addFile(path) ? known().emplace(path, font).first->second : nullptr;
}

Font* Font::fromBitmapFile(const std::string& file) {
    std::lock_guard lock(mutex());
    std::string path = Files::getInstance().fullPath(file);
    auto found = known().find("pictures " + path);
    if (found != known().end()) return found->second;
    Ref<Font> font = BitmapFont::load(file);
    return font ? known().emplace("pictures " + path, font).first->second : nullptr;
}

Font::Letter Font::getLetter(char32_t character, float size) {
    if (standsForBlank(character)) character = U'\u3000';
    unsigned round = GlyphSheets::getInstance().getRound();
    // Letters of an earlier round aren't used again. Glyph pointers handed out before end here;
    // until then they hold, however many letters are added.
    if (std::exchange(m_sheetRound, round) != round) m_glyphs.clear();
    int drawnSize = getDrawnSize(size);
    // The size fills the upper half of the key: size 24 and U+0041 give 0x1800000041.
    auto [place, isNew] = m_glyphs.try_emplace(uint64_t(drawnSize) << 32 | character);
    std::optional<Glyph>& glyph = place->second;
    // A failure leaves an empty entry, so this letter isn't tried again at this size until the
    // letters are cleared.
    if (isNew && !makeGlyph(character, drawnSize, glyph.emplace())) glyph.reset();
    if (glyph) return {&*glyph, size / drawnSize};

    // Calls `systemFont`, not `system`: the mutex is already held and can't be locked twice.
    static Font* fallback = systemFont("");
    if (this != fallback) return fallback->getLetter(character, getSystemSize(size));
    static bool told = false;
    if (!std::exchange(told, true))
        log("No font shows the character U+%04X", static_cast<unsigned>(character));
    // If the replacement sign is missing too, this test fails and an empty letter without width
    // ends the recursion.
    if (character != replacementSign && !isShapeless(character)) return getLetter(replacementSign, size);
    static const Glyph nothing;
    return {&nothing, 0};
}

}  // namespace engine
