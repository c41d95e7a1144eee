// Coloured, linked and illustrated text, on as many lines as it needs ("widgets/texts/rich_markup.h" has the
// mark-up). The lines lie around the widget's position: see SetDir.
#pragma once

#include <memory>
#include <vector>

#include "base/attribute_id.h"
#include "engine/scene.h"
#include "widgets/texts/qx_label.h"
#include "widgets/texts/rich_markup.h"
#include "widgets/texts/touch_text.h"

struct RichWord {
    std::string text;  // one character
    int width;
};

class QxRichText : public Widget<engine::Node, ENT_RICH_TEXT> {
public:
    static QxRichText* create(const engine::Color3& color, int fontSize, int maxWidth) {
        return engine::make<QxRichText>(color, fontSize, maxWidth);
    }
    ~QxRichText() override;
    bool init(const engine::Color3& color, int fontSize, int maxWidth);

    // Content. What is added goes on where the text ends, and isn't part of the answered string.
    void setString(const std::string& markup);
    void AddString(const std::string& markup);
    const std::string& getString() const { return m_content; }
    int GetLenth() const { return static_cast<int>(m_content.size()); }
    void AddPic(const std::string& id);
    void AddLuaTouchText(int fontSize, const engine::Color3& color, const engine::Color3& hoverColor,
                         const std::string& text, int look, const std::string& function,
                         const std::string& value);

    // Size: that of the last text which had any, and the length of the longest line.
    engine::Size getContentSize() const override { return m_size; }
    float GetTruthLenth() const { return m_widest; }
    int countLines() const { return static_cast<int>(m_lines.size()); }
    engine::Size getTextDimensionWith(const std::string& text) const { return m_ruler->measure(text); }

    // How lines lie around the position. Across: 0 to its right, 1 in the middle, 2 to its left. Up: 0 below
    // it, 1 in the middle, 2 above it.
    void SetDir(int horizontal, int vertical);
    void SetTopHeight(int height) { m_topHeight = height; }  // moves the text up, and makes it take touches

    // Lines, from the next text on. Without a limit they are as long as their text; a height above 0 is that
    // of every line.
    void SetMaxWith(int width) { m_maxWidth = width; }
    void SetLimitLenth(bool limited) { m_wraps = limited; }
    void SetLimitHeight(int height) { m_lineHeight = height; }
    void SetLineDis(float distance) { m_lineDistance = distance; }

    // Look of what comes next. Tags in a text change the same, also for the texts after it.
    void setColor(const engine::Color3& color) override { m_textColor = color; }
    void LuaChangeWordSet(const engine::Color3& color, int fontSize);
    void SetStroke(bool on) { m_hasStroke = on; }  // not of links
    void setLinkStroke(bool on) { m_hasLinkStroke = on; }
    void SetUseTTF(bool systemFont);
    void SetBackFrame(bool on) { m_hasBack = on; }
    void SetBackFrameColor(const engine::Color3& color) { m_backColor = color; }
    void SetFullBackFrame(bool full) { m_isBackFull = full; }  // as long as the longest line may be

    // Told to the links.
    void setTaskID(int id) { m_taskId = id; }
    void SetUseNPC(bool use) { m_usesNpc = use; }
    void SetNPCTypdeIDAndID(uint32_t typeId, uint32_t id) { m_npcTypeId = typeId, m_npcId = id; }

    // Touches. Links answer their own; a container may offer them one, and hears whether a link took it.
    void setTouchEnabled(bool enabled) { m_touchEnabled = enabled; }
    bool getTouchEnabled() const { return m_touchEnabled; }
    virtual bool onClicked(const engine::Touch& touch) { return onClicked2(touch.location); }
    virtual bool onClicked2(const engine::Vec2& world);
    void onMouseFloat(const engine::Vec2& world);
    void BackNorColor();
    bool hitText(const engine::Vec2& world) const;

    static int IsGB(const std::string& text);  // by the first byte: 0 a letter, 1 or 2 wider characters

    // Without effect.
    void SetAutoDrawBack(bool) {}
    void SetOwnerLayer(engine::Layer*) {}

private:
    // The steps of a text: its pieces, their elements, the places of the lines.
    void SeparationWord(const std::string& markup) { m_pieces = widgets::readMarkup(markup); }
    void CreateWord(bool reset);
    void ResetPos();
    void clear();
    void add(const widgets::RichPiece& piece);

    // One for each kind of piece.
    void DoTextNormalString(const std::string& text);
    void DoTextWord(const std::string& text);
    void DoTextHP() { addAttributes(Attribute::hp, Attribute::maxHp); }
    void DoTextMP() { addAttributes(Attribute::mp, Attribute::maxMp); }
    void DoTextExp();
    void addAttributes(int current, int most);
    void DoTextTouchLine(const std::string& code, int look);
    void DoTextItem(const std::string& code) { addSlot(code, 36); }
    void DoTextEquip(const std::string& code) { addSlot(code, 37); }
    void addSlot(const std::string& code, float y);
    void DoTextCreateImage(const std::string& description);
    void DoTextChangeLine();
    void DoTextSetColor(const std::string& color);
    void DoTextSetBackFrameColor(const std::string& color);
    void DoTextFontSize(const std::string& size);
    void DoAchPoint(const std::string& anchor);

    // Lines, and the labels in them.
    engine::Node* CreateNewstLineNode();
    QXLabel* CreateNewstTTFNode(engine::Node* line);
    void setLook(QXLabel& label) const;
    void startLabel();
    void endLabel();
    void ChangeToWord(const std::string& text, std::vector<RichWord>& words) const;
    void updateRuler();

    // Elements. makeRoom begins a new line when the width doesn't fit, and answers whether it did. An
    // element's place counts from where the element begins in its line.
    bool makeRoom(float width);
    void addElement(engine::Node* element, float width, const engine::Vec2& place, bool wraps);
    void addLink(TouchText* link, float y);
    engine::Node* createPicture(const widgets::RichPicture& picture) const;

    struct Extent {
        int width = 0, height = 0;
    };
    Extent measureLine(const engine::Node& line, float labelWidth) const;
    void addBackPictures();

    bool onTouchBegan(const engine::Touch& touch);
    void onTouchEnded(const engine::Touch& touch);

    std::string m_content;
    std::vector<widgets::RichPiece> m_pieces;
    std::vector<engine::Ref<engine::Node>> m_lines;
    std::vector<engine::Ref<TouchText>> m_links;
    std::vector<widgets::LinkedItem> m_items;  // shown by slots

    // Where the next element goes.
    engine::Node* m_line = nullptr;
    engine::Ref<QXLabel> m_label;  // null: the next text begins one
    std::string m_labelText;
    float m_pen = 0;

    engine::Ref<QXLabel> m_ruler;  // measures texts
    engine::Size m_wideSize;       // of a Chinese character

    engine::Size m_size;
    float m_widest = 0;
    int m_horizontal = 0, m_vertical = 2;
    int m_topHeight = 0;
    int m_maxWidth = 0;
    bool m_wraps = true;
    int m_lineHeight = 0;
    float m_lineDistance = 3;

    engine::Color3 m_textColor = engine::white;
    int m_fontSize = 0;
    bool m_hasStroke = false, m_hasLinkStroke = false;
    bool m_systemFont = false;
    engine::Vec2 m_pictureAnchor{0.5f, 0.5f};
    bool m_hasBack = false, m_isBackFull = false;
    engine::Color3 m_backColor{0, 0, 0};

    int m_taskId = 0;
    bool m_usesNpc = true;
    uint32_t m_npcTypeId = 0, m_npcId = 0;
    bool m_touchEnabled = true;
};
