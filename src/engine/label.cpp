/*
 * Turns a UTF-8 text into textured quads and hands them to the renderer. setText breaks the text
 * into lines of letters, layOut places these in the box as quads in the node, makeVertices carries
 * the quads into the world, and draw redoes whichever step is stale before it submits them.
 * Setters that change the layout run layOut at once, so the content size is current when they
 * return. The glyphs are shared between labels and are read under Font::mutex.
 */
#include "engine/label.h"

#include <cmath>

#include "engine/glyph_sheets.h"
#include "engine/unicode.h"

namespace engine {

namespace {

// The next character of a UTF-8 text; 0 for bytes that are none.
char32_t nextCharacter(const char*& at, const char* end) {
    unsigned char first = *at++;
    if (first < 0x80) return first;
    // The first byte tells how many follow: 0xe4 asks for two. A following byte that stands alone,
    // 0x80 to 0xbf, asks for none and gives 0.
    int more = first >= 0xf0 ? 3 : first >= 0xe0 ? 2 : first >= 0xc0 ? 1 : 0;
    if (more == 0) return 0;
    char32_t character = first & (0x3f >> more);
    // Each further byte adds six bits: e4 b8 ad becomes 4, then 0x138, then 0x4e2d. The loop
    // leaves a byte that doesn't continue the character where it is, so after a cut-off one the
    // next call starts with an intact one.
    for (; more > 0 && at < end && (*at & 0xc0) == 0x80; --more) character = character << 6 | (*at++ & 0x3f);
    return more == 0 ? character : 0;
}

// A text as letters on lines, which start at 0.
struct SetText {
    struct Letter {
        const Glyph* glyph;
        float scale;
        float x;
        size_t index;  // among the text's characters, some of which are no letters
    };
    struct Line {
        size_t first, end;  // of its letters
        float width;
        size_t index;  // of its first character
    };
    std::vector<Letter> letters;
    std::vector<Line> lines;
    float width = 0;
};

// Breaks lines that would be wider than `room`, if that is above 0: after spaces, beside Chinese characters
// (but not before a closing mark), and inside a word that has no room on a line of its own.
SetText setText(const std::string& text, Font& font, float size, float room) {
    SetText set;
    if (text.empty()) return set;
    set.letters.reserve(text.size());
    float pen = 0;
    size_t first = 0;
    size_t breakAt = 0;  // where the line may end, unless it is the line's start
    float widthAtBreak = 0;
    auto mayBreak = [&](float width) {
        breakAt = set.letters.size();
        widthAtBreak = width;
    };
    size_t lineIndex = 0, index = 0;
    // Sets breakAt to the new line's start, which means that this line has no place to break yet.
    auto endLine = [&](size_t end, float width, size_t nextIndex) {
        set.lines.push_back({first, end, width, lineIndex});
        set.width = std::max(set.width, width);
        first = breakAt = end;
        lineIndex = nextIndex;
    };
    char32_t previous = 0;
    // The index goes up for line feeds and skipped characters too, since getPen compares it with a
    // count of characters.
    for (const char *at = text.data(), *end = at + text.size(); at < end; ++index) {
        char32_t character = nextCharacter(at, end);
        if (character == '\n') {
            endLine(set.letters.size(), pen, index + 1);
            pen = 0;
            previous = 0;
            continue;
        }
        if (character == '\t') character = ' ';
        // Control characters and broken bytes, which arrive as 0, take no room but have been
        // counted.
        if (character < ' ') continue;
        auto [glyph, scale] = font.getLetter(character, size);
        float advance = glyph->advance * scale;
        pen += font.getKerning(previous, character, size);
        bool besideChinese = character >= 0x2e80 || previous >= 0x2e80;
        // After a space the break is already noted, with a width that leaves the space out; noting
        // it again here would count the space.
        if (besideChinese && previous != ' ' && !isClosingMark(character)) mayBreak(pen);
        // Spaces never wrap but hang over the edge, and a line's first letter stays even if it is
        // wider than the room, or the loop would not end. With room 50 and letters 10 wide, "ab
        // cdef" breaks at the e: the first line is "ab " with width 20, c and d move from 30 and
        // 40 to 0 and 10, and e follows at 20.
        while (room > 0 && character != ' ' && pen + advance > room && set.letters.size() > first) {
            // No place to break in this line, so the word is cut before the present letter.
            if (breakAt == first) mayBreak(pen);
            bool inWord = breakAt < set.letters.size();
            float start = inWord ? set.letters[breakAt].x : pen;
            endLine(breakAt, widthAtBreak, inWord ? set.letters[breakAt].index : index);
            // endLine has moved `first` on, so only the letters that go down to the new line are
            // shifted.
            for (size_t i = first; i < set.letters.size(); ++i) set.letters[i].x -= start;
            pen -= start;
        }
        set.letters.push_back({glyph, scale, pen, index});
        // In a run of spaces the break moves behind the last one while the width stays that before
        // the first, so trailing spaces don't disturb the alignment.
        if (character == ' ') mayBreak(previous == ' ' ? widthAtBreak : pen);
        pen += advance;
        previous = character;
    }
    // The last line is ended even when it is empty: "a\n" has two lines.
    endLine(set.letters.size(), pen, index);
    return set;
}

}  // namespace

// Hands a label over to the frame if its font could be set.
static Label* finished(Ref<Label> label, bool hasFont) {
    if (!hasFont) return nullptr;
    // This reference belongs to the frame, which releases it at its end; who needs the label
    // longer must retain it.
    label->retain();
    keepForFrame(label);
    return label;
}

Label* Label::createWithFontFile(const std::string& text, const std::string& file, float size) {
    auto label = Ref<Label>::adopt(new Label);
    label->init(text, size, "");
    return finished(label, label->setFontFile(file));
}

Label* Label::createWithBitmapFont(const std::string& text, const std::string& file) {
    auto label = Ref<Label>::adopt(new Label);
    label->init();
    bool hasFont = label->setBitmapFont(file);
    // Only after the font, so that the text is laid out in the bitmap font's own size.
    label->setString(text);
    return finished(label, hasFont);
}

bool Label::init() {
    setAnchorPoint({0.5f, 0.5f});
    return true;
}

bool Label::init(const std::string& text, float size, const std::string& fontName) {
    Label::init();
    // Set directly, for setString would lay the text out before size and font are known;
    // setSystemFont does it once for all three.
    m_text = text;
    m_fontSize = std::max(0.f, size);
    setSystemFont(fontName);
    return true;
}

void Label::setString(const std::string& text) {
    if (text == m_text) return;
    m_text = text;
    layOut();
}

// Font.

// The usual one until another is set.
Font& Label::font() const {
    if (!m_font) m_font = Font::system();
    return *m_font;
}

void Label::setSystemFont(const std::string& name) {
    setFont(Font::system(name));
}

bool Label::setFontFile(const std::string& file) {
    return setFont(Font::fromFile(file));
}

bool Label::setBitmapFont(const std::string& file) {
    Font* font = Font::fromBitmapFile(file);
    // Before setFont, whose layout uses the size. A file that can't be read changes neither.
    if (font) m_fontSize = font->getDrawnSize(m_fontSize);
    return setFont(font);
}

bool Label::setFont(Font* font) {
    if (!font) return false;
    m_font = font;
    layOut();
    return true;
}

void Label::setFontSize(float size) {
    size = std::max(0.f, size);
    if (size == m_fontSize) return;
    m_fontSize = size;
    layOut();
}

bool Label::hasCharacters(const std::string& text) const {
    Font& font = this->font();
    std::lock_guard lock(Font::mutex());
    for (const char *at = text.data(), *end = at + text.size(); at < end;) {
        char32_t character = nextCharacter(at, end);
        // A line feed needs no glyph, as setText turns it into the end of a line.
        if (character != '\n' && !font.has(character)) return false;
    }
    return true;
}

Size Label::measure(const std::string& text) const {
    Font& font = this->font();
    std::lock_guard lock(Font::mutex());
    // Room 0 means that only line feeds end a line.
    SetText set = setText(text, font, m_fontSize, 0);
    return {set.width, set.lines.size() * getLineHeight()};
}

// Box.

void Label::setBox(const Size& size) {
    if (size == m_box) return;
    m_box = size;
    layOut();
}

void Label::setAlignment(Horizontal horizontal, Vertical vertical) {
    if (horizontal == m_horizontal && vertical == m_vertical) return;
    m_horizontal = horizontal;
    m_vertical = vertical;
    layOut();
}

void Label::setLineHeight(float height) {
    if (height == m_lineHeight) return;
    m_lineHeight = height;
    layOut();
}

float Label::getLineHeight() const {
    return m_lineHeight > 0 ? m_lineHeight : font().getLineHeight(m_fontSize);
}

// Gives 0, 0.5 or 1: the part of the free space that lies before the text. It rests on the order
// of the enum's values.
static float shareOf(Label::Horizontal alignment) {
    return static_cast<int>(alignment) / 2.f;
}
static float shareOf(Label::Vertical alignment) {
    return static_cast<int>(alignment) / 2.f;
}

void Label::layOut() {
    // Fetched before the lock, so that getLineHeight below finds m_font set and doesn't ask for
    // the system's font while the mutex is held.
    Font& font = this->font();
    std::unique_lock lock(Font::mutex());
    SetText set = setText(m_text, font, m_fontSize, m_box.width);
    float line = getLineHeight(), height = set.lines.size() * line;
    // Each side is decided on its own: a box of 200 by 0 is 200 wide and as high as its lines.
    Size size{m_box.width > 0 ? m_box.width : set.width, m_box.height > 0 ? m_box.height : height};

    // Heights count upwards. In a box 100 high, centred lines of 40 in all start at 100 - 60 * 0.5
    // = 70 and end at 30.
    float top = size.height - (size.height - height) * shareOf(m_vertical);
    // The letters stand in the middle of a line that is higher or lower than their font's.
    float base = top - (line - font.getLineHeight(m_fontSize)) / 2 - font.getAscent(m_fontSize);
    m_quads.clear();
    for (const SetText::Line& letters : set.lines) {
        float left = (size.width - letters.width) * shareOf(m_horizontal);
        // Whole numbers keep the letters' pixels on those of the screen; getPen floors the left
        // side in the same way.
        Vec2 start(std::floor(left), std::round(base));
        for (size_t i = letters.first; i < letters.end; ++i) {
            const auto& [glyph, scale, x, index] = set.letters[i];
            // Letters without a picture only move the pen, which setText has done.
            if (!glyph->texture || scale == 0) continue;
            Vec2 pen = start + Vec2(x, 0);
            m_quads.push_back({glyph->texture, pen + glyph->low * scale, pen + glyph->high * scale,
                               glyph->textureLow, glyph->textureHigh});
        }
        base -= line;
    }
    auto before = [](const Quad& a, const Quad& b) { return a.texture < b.texture; };
    // From here on the quads no longer follow the order of the text.
    if (!std::is_sorted(m_quads.begin(), m_quads.end(), before))
        std::sort(m_quads.begin(), m_quads.end(), before);
    // Noted under the lock, together with the places in the textures it stands for; draw compares
    // it later.
    m_sheetRound = GlyphSheets::getInstance().getRound();
    lock.unlock();
    setContentSize(size);
    setVerticesDirty();
}

Vec2 Label::getPen(size_t characters) const {
    Font& font = this->font();
    std::lock_guard lock(Font::mutex());
    SetText set = setText(m_text, font, m_fontSize, m_box.width);
    // An empty text has no lines, yet the pen needs one to stand on.
    if (set.lines.empty()) set.lines.push_back({0, 0, 0, 0});
    // Takes the last line that starts at or before the position. In "ab\ncd" the lines start at 0
    // and 3, so 2 is behind the b and 3 is before the c.
    size_t number = 0;
    while (number + 1 < set.lines.size() && set.lines[number + 1].index <= characters) ++number;
    const SetText::Line& line = set.lines[number];
    float x = 0;
    for (size_t i = line.first; i < line.end && set.letters[i].index < characters; ++i)
        x = set.letters[i].x + set.letters[i].glyph->advance * set.letters[i].scale;
    const Size& size = storedContentSize();
    float height = getLineHeight(), left = (size.width - line.width) * shareOf(m_horizontal);
    float top = size.height - (size.height - set.lines.size() * height) * shareOf(m_vertical);
    return {std::floor(left) + x, top - (number + 1) * height};
}

// Look.

void Label::setShadow(const Color4& color, const Vec2& offset) {
    m_hasShadow = true;
    m_shadowColor = color;
    m_shadowOffset = offset;
    setVerticesDirty();
}

void Label::removeShadow() {
    m_hasShadow = false;
    setVerticesDirty();
}

void Label::makeVertices() {
    Transform world = getWorldTransform();
    // Only where the label is neither turned nor scaled does rounding its place make pixels meet.
    if (world.a == 1 && world.b == 0 && world.c == 0 && world.d == 1) {
        // Letters are sharp where their pixels meet those of the screen.
        world.tx = std::round(world.tx);
        world.ty = std::round(world.ty);
    }
    const Size& size = storedContentSize();
    // Mirrors within the label's own box: x becomes width - x.
    if (isFlippedX()) world = world * Transform{-1, 0, 0, 1, size.width, 0};
    if (isFlippedY()) world = world * Transform{1, 0, 0, -1, 0, size.height};
    m_vertices.clear();
    auto add = [&](const Color4& color, const Vec2& offset) {
        for (const Quad& quad : m_quads) {
            Vec2 low = quad.low + offset, high = quad.high + offset;
            auto vertex = [&](Vec2 at, float u, float v) {
                at = world.apply(at);
                m_vertices.push_back({at.x, at.y, 0, color, u, v});
            };
            vertex(low, quad.textureLow.x, quad.textureLow.y);
            vertex({high.x, low.y}, quad.textureHigh.x, quad.textureLow.y);
            vertex({low.x, high.y}, quad.textureLow.x, quad.textureHigh.y);
            vertex(high, quad.textureHigh.x, quad.textureHigh.y);
        }
    };
    int opacity = getDisplayedOpacity();
    if (m_hasShadow) {
        Color4 shadow = m_shadowColor;
        // The opacity goes in before the colour is multiplied by its alpha: 200 at opacity 128
        // becomes 100.
        shadow.a = static_cast<uint8_t>(shadow.a * opacity / 255);
        add(shadow.premultiplied(), m_shadowOffset);
    }
    add(getVertexColor(), {});
}

void Label::draw(Renderer& renderer) {
    if (m_quads.empty()) return;
    GlyphSheets& sheets = GlyphSheets::getInstance();
    // The order matters: starting over can change the round, a new layout then takes fresh places
    // for the letters and marks the vertices dirty, and only after that are the pictures uploaded
    // and the vertices made.
    sheets.startOverWhenFull();
    if (m_sheetRound != sheets.getRound()) layOut();
    sheets.upload();
    if (takeVerticesDirty()) makeVertices();
    for (size_t i = 0; i < m_vertices.size(); i += 4) {
        // With a shadow there are two sets of vertices for one of quads. Of 3 quads, vertex 12
        // begins the text's set, and 3 % 3 leads back to quad 0.
        m_material.texture = m_quads[i / 4 % m_quads.size()].texture;
        std::copy_n(&m_vertices[i], 4, renderer.addQuad(m_material));
    }
}

}  // namespace engine
