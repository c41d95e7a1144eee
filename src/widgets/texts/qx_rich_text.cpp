/*
 * Lays out marked-up text in lines of labels, links, item slots and pictures. setString and
 * AddString first split the markup into pieces, then CreateWord adds each one at the pen by the
 * method for its tag, and ResetPos places the finished lines. m_pen is the width already used in
 * the current line m_line, while m_label and m_labelText are the label that still takes text. That
 * label has to be ended before another kind of element goes in, so that later text starts a new
 * one behind it. Colour, size and anchor tags change members that hold for what follows.
 */
#include "widgets/texts/qx_rich_text.h"

#include <cmath>

#include "base/text.h"
#include "engine/log.h"
#include "widgets/cpp_lua.h"
#include "widgets/pictures/qx_lua_scale9_sprite.h"
#include "widgets/pictures/qx_ui_sprite.h"
#include "widgets/touch_finger.h"

using engine::Node;
using engine::Size;
using engine::Vec2;
using widgets::RichPicture;
using widgets::RichTag;

// Among the children of a line.
constexpr int labelTag = 1, backTag = 2;
// The sample whose measure stands for each wide character.
constexpr const char* wideCharacter = "钱";

bool QxRichText::init(const engine::Color3& color, int fontSize, int maxWidth) {
    m_textColor = color;
    m_fontSize = fontSize;
    m_maxWidth = maxWidth;
    setAnchorPoint({0, 1});
    // Makes the ruler, which takes over colour and size at once, so both have to be set before.
    SetUseTTF(false);

    engine::TouchListener* listener = engine::TouchListener::create();
    listener->began = {this, &QxRichText::onTouchBegan};
    listener->ended = {this, &QxRichText::onTouchEnded};
    listener->swallows = true;
    addTouchListener(listener);
    return true;
}

QxRichText::~QxRichText() {
    // Done by hand to keep the order that clear has, whatever order the members are declared in.
    clear();
}

// Content.

void QxRichText::setString(const std::string& markup) {
    m_content = markup;
    SeparationWord(markup);
    CreateWord(true);
    ResetPos();
}

void QxRichText::AddString(const std::string& markup) {
    SeparationWord(markup);
    CreateWord(false);
    ResetPos();
}

// The slots go before the items that they show.
void QxRichText::clear() {
    for (Node* line : m_lines) removeChild(line);
    m_lines.clear();
    m_links.clear();
    m_items.clear();
    // Line and label point into the nodes just removed. The look isn't reset: a colour or size set
    // by the old content still holds for the next.
    m_line = nullptr;
    endLabel();
    m_pen = m_widest = 0;
}

void QxRichText::CreateWord(bool reset) {
    if (reset) clear();
    if (m_pieces.empty()) return;
    if (!m_line) m_line = CreateNewstLineNode();
    for (const widgets::RichPiece& piece : m_pieces) add(piece);
    // Comes after the pieces, because the backgrounds need the final width of each line.
    if (m_hasBack) addBackPictures();
}

void QxRichText::add(const widgets::RichPiece& piece) {
    // Without a default branch a compiler can warn when a new tag isn't handled here.
    switch (piece.tag) {
        case RichTag::text:
            return DoTextNormalString(piece.text);
        case RichTag::link:
            return DoTextTouchLine(piece.text, LinkCode::underlined);
        case RichTag::bracketLink:
            return DoTextTouchLine(piece.text, LinkCode::bracketed);
        case RichTag::word:
            return DoTextWord(piece.text);
        case RichTag::item:
            return DoTextItem(piece.text);
        case RichTag::equip:
            return DoTextEquip(piece.text);
        case RichTag::hitPoints:
            return DoTextHP();
        case RichTag::magicPoints:
            return DoTextMP();
        case RichTag::experience:
            return DoTextExp();
        case RichTag::textColor:
            return DoTextSetColor(piece.text);
        case RichTag::backColor:
            return DoTextSetBackFrameColor(piece.text);
        case RichTag::fontSize:
            return DoTextFontSize(piece.text);
        case RichTag::pictureAnchor:
            return DoAchPoint(piece.text);
        case RichTag::picture:
            return DoTextCreateImage(piece.text);
        case RichTag::lineBreak:
            return DoTextChangeLine();
    }
}

// Text.

void QxRichText::DoTextNormalString(const std::string& text) {
    if (text.empty()) return;
    if (!m_label) startLabel();
    // The text is measured as a whole first and only taken apart, character by character, if it
    // doesn't fit on the line.
    const int width = static_cast<int>(getTextDimensionWith(text).width);
    if (m_wraps && m_pen + width > m_maxWidth) {
        std::vector<RichWord> words;
        ChangeToWord(text, words);
        for (const RichWord& word : words) {
            // At a maximum of 100 with the pen at 90, a character of 20 starts a new line and
            // leaves the pen at 20. The test for a pen above 0 keeps a character wider than the
            // whole line from adding empty lines.
            if (m_pen > 0 && m_pen + word.width > m_maxWidth) DoTextChangeLine();
            m_labelText += word.text;
            m_pen += word.width;
            m_widest = std::max(m_widest, m_pen);
        }
    } else {
        m_labelText += text;
        m_pen += width;
        m_widest = std::max(m_widest, m_pen);
    }
    // The label gets the collected text in one go; lines finished in the loop got theirs from
    // DoTextChangeLine.
    m_label->setString(m_labelText);
}

// Chinese characters are all as wide as one of them; only the others are measured.
void QxRichText::ChangeToWord(const std::string& text, std::vector<RichWord>& words) const {
    std::vector<std::string> characters;
    SplitStringInVector(text, characters);
    words.reserve(characters.size());
    for (const std::string& character : characters) {
        int width = static_cast<int>(m_wideSize.width);
        // In UTF-8 only ASCII characters start with a byte this low: "a" (97) is measured, while
        // the sample character (233) counts as wide. Without the cast, such bytes would be
        // negative where char is signed and pass as narrow.
        if (static_cast<unsigned char>(character[0]) <= 160) {
            // The extra unit makes text taken apart count a little wider than text measured whole:
            // five letters of 7 count 40, not 35.
            width = static_cast<int>(getTextDimensionWith(character).width) + 1;
            CppLua::getInstance().AddWordLenth(m_fontSize, character, width);
        }
        words.push_back({character, width});
    }
}

// Keeps the text in one piece: it moves to the next line as a whole, and if it is wider than a
// line, it sticks out.
void QxRichText::DoTextWord(const std::string& text) {
    if (text.empty()) return;
    if (!m_label) startLabel();
    const int width = static_cast<int>(getTextDimensionWith(text).width);
    if (m_wraps && m_pen > 0 && m_pen + width > m_maxWidth) DoTextChangeLine();
    m_labelText += text;
    m_pen += width;
    m_widest = std::max(m_widest, m_pen);
    m_label->setString(m_labelText);
}

static std::string shareText(int64_t current, int64_t most) {
    return std::to_string(current) + "/" + std::to_string(most);
}

// Both arguments are the numbers of attributes, not their values, which are looked up here.
void QxRichText::addAttributes(int current, int most) {
    DoTextWord(shareText(widgets::game().getAttribute(current), widgets::game().getAttribute(most)));
}

void QxRichText::DoTextExp() {
    const auto [current, most] = widgets::game().getExperience();
    DoTextWord(shareText(current, most));
}

// Look.

void QxRichText::DoTextSetColor(const std::string& color) {
    if (color.empty()) return;
    m_textColor = widgets::readColor(color);
    // A label has a single look, so text in the new colour needs another label, unless the present
    // one is still empty.
    startLabel();
}

void QxRichText::DoTextFontSize(const std::string& size) {
    const std::optional<int> fontSize = widgets::readFontSize(size);
    if (!fontSize) return;
    m_fontSize = *fontSize;
    // The ruler has to follow before more text is measured, or lines would break by the old size.
    updateRuler();
    startLabel();
}

void QxRichText::LuaChangeWordSet(const engine::Color3& color, int fontSize) {
    m_textColor = color;
    m_fontSize = fontSize;
    updateRuler();
    // Without an open label nothing needs to start; the next text makes one in the new look.
    if (m_label) startLabel();
}

void QxRichText::DoTextSetBackFrameColor(const std::string& color) {
    if (color.empty()) return;
    // "0" turns the backgrounds off. They are drawn after all the pieces, so the last colour in
    // the markup holds for every line and not just for the text behind it.
    m_hasBack = color != "0";
    if (m_hasBack) m_backColor = widgets::readColor(color);
}

void QxRichText::DoAchPoint(const std::string& anchor) {
    // What can't be read keeps the former anchor.
    m_pictureAnchor = widgets::readAnchor(anchor).value_or(m_pictureAnchor);
}

void QxRichText::SetUseTTF(bool systemFont) {
    m_systemFont = systemFont;
    // The ruler only measures and is never put into a line. It needs the same font as the labels
    // made from now on; those already made keep theirs.
    m_ruler = QXLabel::create(systemFont);
    updateRuler();
}

// Has to run after each change of font or size, since wrapping, the height of empty lines and the
// level of links rest on m_wideSize.
void QxRichText::updateRuler() {
    setLook(*m_ruler);
    m_wideSize = getTextDimensionWith(wideCharacter);
}

// Lines and labels.

Node* QxRichText::CreateNewstLineNode() {
    // m_lines keeps the lines from top to bottom. The new line doesn't become the current one by
    // itself: callers store it in m_line.
    Node* line = Node::create();
    line->setOpacityReachesChildren(true);
    addChild(line, 1);
    m_lines.push_back(line);
    return line;
}

// Larger letters sit lower, which keeps different sizes on one line roughly level: size 14 gives
// -1 and size 20 gives -3.
static int bottomOf(int fontSize) {
    return 2 - fontSize / 4;
}

void QxRichText::setLook(QXLabel& label) const {
    label.setFontSize(m_fontSize);
    label.setColor(m_textColor);
    label.SetStroke(m_hasStroke);
    label.setPositionY(bottomOf(m_fontSize));
}

QXLabel* QxRichText::CreateNewstTTFNode(Node* line) {
    QXLabel* label = QXLabel::create(m_systemFont);
    label->setAnchorPoint({0, 0});
    setLook(*label);
    (line ? line : CreateNewstLineNode())->addChild(label, 1, labelTag);
    return label;
}

// A label in the present look, at the pen. One that is still empty will do.
void QxRichText::startLabel() {
    if (m_label && m_labelText.empty()) return setLook(*m_label);
    m_label = CreateNewstTTFNode(m_line);
    m_label->setPositionX(m_pen);
    m_labelText.clear();
}

// The label stays in its line; only the text that wasn't handed to it yet is lost, so setString
// has to come before.
void QxRichText::endLabel() {
    m_label = nullptr;
    m_labelText.clear();
}

void QxRichText::DoTextChangeLine() {
    // While a long text is being wrapped, its characters are only collected, so the finished label
    // gets them here.
    if (m_label) m_label->setString(m_labelText);
    endLabel();
    m_line = CreateNewstLineNode();
    m_pen = 0;
    // Even without text the new line gets a label, by which measureLine knows an empty line and
    // gives it a height.
    startLabel();
}

// Links, slots and pictures.

bool QxRichText::makeRoom(float width) {
    // With a maximum of 200 and the pen at 160, an element of 40 still fits and one of 50 starts a
    // new line. The first element stays on its line however wide it is.
    if (m_pen <= 0 || m_pen + width <= m_maxWidth) return false;
    m_line = CreateNewstLineNode();
    m_pen = 0;
    return true;
}

void QxRichText::addElement(Node* element, float width, const Vec2& place, bool wraps) {
    endLabel();
    if (wraps) makeRoom(width);
    if (!m_line) m_line = CreateNewstLineNode();
    // The place is relative to the pen, which has to be read after makeRoom has possibly set it
    // back to 0.
    element->setPosition(std::floor(m_pen + place.x), place.y);
    m_line->addChild(element, 1);
    m_pen += width;
    m_widest = std::max(m_widest, m_pen);
}

void QxRichText::DoTextTouchLine(const std::string& code, int look) {
    TouchText* link = TouchText::create();
    link->SetUseNPC(m_usesNpc);
    link->SetInsideRichtext(true);
    link->SetNPCTypdeIDAndID(m_npcTypeId, m_npcId);
    link->InitWithCode(code, look);
    addLink(link, 3);
}

void QxRichText::AddLuaTouchText(int fontSize, const engine::Color3& color, const engine::Color3& hoverColor,
                                 const std::string& text, int look, const std::string& function,
                                 const std::string& value) {
    TouchText* link = TouchText::create();
    link->SetInsideRichtext(true);
    link->CreateLineFont(fontSize);
    link->SetLineFontColor(color, hoverColor);
    link->SetLineShowWord(text, look);
    link->SetLineLuaEvent(function, value);
    addLink(link, 0);
    // Called from outside of CreateWord, so the lines have to be placed here.
    ResetPos();
}

// Whatever the font's height, the letters of a link are level with the text around it.
void QxRichText::addLink(TouchText* link, float y) {
    link->setTaskID(m_taskId);
    link->setStroke(m_hasLinkStroke);
    const Size size = link->getContentSize();
    // The shift is the distance between the middle of the text and that of the link. At font size
    // 20 with a wide character 24 high, the text's middle lies at -3 + 12 = 9; a link 30 high at y
    // 3 has its own at 18, so its letters move by -9.
    link->raiseLetters(std::round(bottomOf(m_fontSize) + m_wideSize.height / 2 - y - size.height / 2));
    addElement(link, std::floor(size.width), {0, y}, m_wraps);
    m_links.emplace_back(link);
}

void QxRichText::addSlot(const std::string& code, float y) {
    constexpr float width = 64, x = 36, yOnNewLine = 37;
    // Stored before the slot is made, since the slot is created from the stored entry.
    m_items.push_back(widgets::game().readItem(code));
    // A fixed line height would hold for the line with the slot as well, so it is given up and
    // each line is measured again.
    m_lineHeight = 0;
    // Room is made here and not in addElement, because the slot's height depends on whether a new
    // line was begun.
    if (makeRoom(width)) y = yOnNewLine;
    addElement(widgets::game().createSlot(m_items.back()), width, {x, y}, false);
}

void QxRichText::DoTextCreateImage(const std::string& description) {
    if (description.empty()) return;
    endLabel();
    m_lineHeight = 0;
    const std::vector<RichPicture> pictures = widgets::readPictures(description);
    if (pictures.empty()) return;
    Node* main = createPicture(pictures[0]);
    // The first picture takes part in the line; the others hang on it, with places relative to it,
    // and don't move the pen.
    for (size_t i = 1; i < pictures.size(); ++i) {
        Node* decoration = createPicture(pictures[i]);
        decoration->setPosition(pictures[i].position);
        main->addChild(decoration, pictures[i].order);
    }
    const Size size = main->getContentSize();
    const bool isFrame = pictures[0].kind == RichPicture::frame;
    // A frame is placed by its corner and the others by their middle: a picture of 60 x 40 goes to
    // 30, 21 from the pen.
    addElement(main, size.width, isFrame ? Vec2(0, 1) : Vec2(size.width / 2, std::floor(size.height / 2) + 1),
               m_wraps);
}

void QxRichText::AddPic(const std::string& id) {
    if (id.empty()) return;
    Node* picture = createPicture({.kind = RichPicture::picture, .text = id});
    const Size size = picture->getContentSize();
    addElement(picture, size.width, {size.width / 2, std::floor(size.height / 2)}, m_wraps);
    ResetPos();
}

Node* QxRichText::createPicture(const RichPicture& picture) const {
    if (picture.kind == RichPicture::caption) {
        engine::Label* caption = engine::Label::create(picture.text, picture.fontSize);
        caption->setAnchorPoint({0, 0.5f});
        caption->setColor(picture.color);
        return caption;
    }
    if (picture.kind == RichPicture::frame) {
        QXLuaScale9Sprite* frame = QXLuaScale9Sprite::create();
        frame->setOpacityReachesChildren(true);
        frame->loadPIR(picture.text);
        frame->setSizeEx(picture.size);
        return frame;
    }
    QXUISprite* sprite = QXUISprite::create(picture.text);
    // The anchor from the markup holds for plain pictures alone, not for frames and captions.
    sprite->setAnchorPoint(m_pictureAnchor);
    return sprite;
}

// The places of the lines.

// Only 80% of a label's height counts, the part that its letters fill. An empty line is as high as one with
// text.
QxRichText::Extent QxRichText::measureLine(const Node& line, float labelWidth) const {
    Extent extent;
    int count = 0;
    float share = 1;
    for (const auto& child : line.getChildren()) {
        // The background depends on this measure, so it mustn't count in it.
        if (child->getTag() == backTag) continue;
        const bool isLabel = child->getTag() == labelTag;
        share = isLabel ? 0.8f : 1;
        const Size size = child->getContentSize();
        extent.height = std::max(extent.height, static_cast<int>(share * size.height));
        extent.width = static_cast<int>(extent.width + size.width * (isLabel ? labelWidth : 1));
        ++count;
    }
    if (count == 1 && extent.height == 0) {
        // With a single child, share is still that child's. A wide character 25 high and a line
        // distance of 4 give an empty line a height of 24.
        extent.height = static_cast<int>(share * m_wideSize.height + m_lineDistance);
    }
    if (count > 0 && m_lineHeight > 0) extent.height = m_lineHeight;
    return extent;
}

void QxRichText::SetDir(int horizontal, int vertical) {
    m_horizontal = horizontal;
    m_vertical = vertical;
    ResetPos();
}

// Places the lines by the alignment. With a fixed line height (SetLimitHeight) they are always left-aligned.
void QxRichText::ResetPos() {
    if (m_lines.empty()) return;
    std::vector<Vec2> places;
    // Counts down from 0: lines of 20 and 30 with a distance of 2 have their lower edges at -22
    // and -54, and the total is 54.
    int bottom = 0;
    for (const Node* line : m_lines) {
        const Extent extent = measureLine(*line, 1);
        bottom = static_cast<int>(bottom - extent.height - m_lineDistance);
        // The text's origin is thus the left edge, the middle or the right edge of each line.
        const int left = m_horizontal == 0 || m_lineHeight > 0 ? 0
                         : m_horizontal == 1                   ? -(extent.width / 2)
                                                               : -extent.width;
        places.emplace_back(left, bottom);
    }
    const int total = -bottom;
    // Moves the whole block up: hung from m_topHeight, centred, or standing on 0. With a total of
    // 54 and a top height of 100, centring lifts by 77, so the text reaches from 23 to 77.
    const float lift = m_vertical == 0 ? m_topHeight : m_vertical == 1 ? (total + m_topHeight) / 2 : total;
    for (size_t i = 0; i < m_lines.size(); ++i) m_lines[i]->setPosition(places[i] + Vec2(0, lift));
    m_size = {m_widest, static_cast<float>(total)};
}

void QxRichText::addBackPictures() {
    for (Node* line : m_lines) {
        // Lines from earlier calls are gone through again, so their old background has to go
        // first.
        line->removeChildByTag(backTag);
        const Extent extent = measureLine(*line, 1.02f);
        if (extent.width < 1 || extent.height < 1) continue;
        const int width = m_isBackFull ? m_maxWidth : extent.width;
        // The two units more, together with the place at -1, let the background stand out by one
        // on the left and the right.
        QXUISprite* back = QXUISprite::create("6000100059", Size(width + 2, extent.height + 2));
        back->setAnchorPoint({0, 0});
        back->setColor(m_backColor);
        back->setPosition(-1, 0);
        // Order 0 puts it below the labels, links and pictures, which have order 1.
        line->addChild(back, 0, backTag);
    }
}

// Touches.

bool QxRichText::hitText(const Vec2& world) const {
    if (!isVisible()) return false;
    // The area is the maximum width by the top height, not the space that the text really takes.
    const Size size(m_maxWidth, m_topHeight);
    if (!engine::Rect({}, size).contains(toNode(world))) return false;
    // A hit also shows the finger, so this is more than a mere question.
    widgets::showTouchFinger(true);
    return true;
}

// The text as a whole takes touches only after SetTopHeight; otherwise its links alone do.
bool QxRichText::onTouchBegan(const engine::Touch& touch) {
    return m_topHeight > 0 && isShown() && hitText(touch.location);
}

void QxRichText::onTouchEnded(const engine::Touch& touch) {
    // A tap counts only if it also ends on the text.
    if (hitText(touch.location)) onClicked(touch);
}

bool QxRichText::onClicked2(const Vec2& world) {
    // A link's script may give the text another content.
    for (TouchText* link : std::vector(m_links)) {
        // Such a change empties m_links, which would break a loop over the member itself. The
        // first link that takes the tap ends the search.
        if (link->onClicked2(world)) return true;
    }
    return false;
}

void QxRichText::onMouseFloat(const Vec2& world) {
    for (TouchText* link : m_links) {
        if (link->isVisible()) link->onMouseFloat(world);
    }
}

void QxRichText::BackNorColor() {
    for (TouchText* link : m_links) {
        if (link->isVisible()) link->BackNorColor();
    }
}

int QxRichText::IsGB(const std::string& text) {
    // Only the first byte decides: up to 160, or no text at all, gives 0, 163 gives 1 and the rest
    // give 2.
    const int first = text.empty() ? 0 : static_cast<unsigned char>(text[0]);
    return first <= 160 ? 0 : first == 163 ? 1 : 2;
}
