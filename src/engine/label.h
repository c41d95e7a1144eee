// A text in one of three kinds of font: the system's, a TrueType file's, or a bitmap font's. Its content size
// is exact after every call.
#pragma once

#include <string>
#include <vector>

#include "engine/drawn_node.h"
#include "engine/font.h"

namespace engine {

class Label : public DrawnNode {
public:
    static constexpr float defaultFontSize = 20;
    enum class Horizontal { left, center, right };
    enum class Vertical { top, center, bottom };

    // Empty, in the system's font.
    static Label* create() { return make<Label>(); }
    // In the system's font: the usual one, or the one that comes nearest to a name.
    static Label* create(const std::string& text, float size, const std::string& fontName = "") {
        return make<Label>(text, size, fontName);
    }
    // In the font of a file; null when it can't be read.
    static Label* createWithFontFile(const std::string& text, const std::string& file, float size);
    static Label* createWithBitmapFont(const std::string& text, const std::string& file);
    bool init() override;
    bool init(const std::string& text, float size, const std::string& fontName);

    // Text, in UTF-8. Lines end with a line feed.
    virtual void setString(const std::string& text);
    const std::string& getString() const { return m_text; }

    // Font. The size stays when the font changes, except that a bitmap font starts in its own; any size will
    // do, at 0 nothing shows. A file that can't be read leaves the font as it was and answers false.
    void setSystemFont(const std::string& name = "");
    bool setFontFile(const std::string& file);
    bool setBitmapFont(const std::string& file);
    void setFontSize(float size);
    float getFontSize() const { return m_fontSize; }
    // Whether the font itself has every character of a text.
    bool hasCharacters(const std::string& text) const;
    // The size that a text would take in this font, without a box.
    Size measure(const std::string& text) const;
    // Where the next letter goes after so many characters: on its line's lower edge, in the node.
    Vec2 getPen(size_t characters) const;

    // Box. A width above 0 wraps the text, a height above 0 gives it room to be aligned in; what doesn't fit
    // shows beyond it. Without a box the label is as large as its text.
    void setBox(const Size& size);
    const Size& getBox() const { return m_box; }
    void setAlignment(Horizontal horizontal, Vertical vertical);
    Horizontal getHorizontalAlignment() const { return m_horizontal; }
    Vertical getVerticalAlignment() const { return m_vertical; }
    // From one line to the next; 0 is the font's own.
    void setLineHeight(float height);
    float getLineHeight() const;

    // A copy of the text below it. The text's own colour is that of the node.
    void setShadow(const Color4& color, const Vec2& offset);
    void removeShadow();
    bool hasShadow() const { return m_hasShadow; }

    void draw(Renderer& renderer) override;

private:
    // A letter's picture, in the node.
    struct Quad {
        const Texture* texture;
        Vec2 low, high;
        Vec2 textureLow, textureHigh;
    };
    Font& font() const;
    bool setFont(Font* font);
    void layOut();
    void makeVertices();

    std::string m_text;
    mutable Ref<Font> m_font;
    float m_fontSize = defaultFontSize;
    Size m_box;
    float m_lineHeight = 0;
    Horizontal m_horizontal = Horizontal::left;
    Vertical m_vertical = Vertical::top;
    bool m_hasShadow = false;
    Color4 m_shadowColor;
    Vec2 m_shadowOffset;

    std::vector<Quad> m_quads;       // grouped by texture
    std::vector<Vertex> m_vertices;  // in the world, four for each quad, the shadow's before the text's
    unsigned m_sheetRound = 0;       // when the quads' places in the shared textures were taken
};

}  // namespace engine
