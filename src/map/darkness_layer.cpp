/*
 * Lays opaque black over the window, with a caption, a countdown and a picture placed from its
 * centre. init builds the three children and runs the three setters once for their usual look;
 * setStyle runs the same setters on a style text. Each setter takes its fields in the order of the
 * text and leaves the last two to place.
 */
#include "map/darkness_layer.h"

#include "base/fields.h"
#include "base/pictures.h"
#include "base/text.h"
#include "widgets/pictures/qx_pic_number.h"
#include "widgets/texts/qx_label.h"

using base::Fields;

static constexpr float margin = 200;  // beyond the window, which shows more of a map that is scaled down
static const char* const usualDigits = "6001500001";

static std::vector<std::string> digitsFrom(const std::string& zero) {
    std::vector<std::string> pictures;
    for (int digit = 0; digit < 10; ++digit) pictures.push_back(getNextImageName(zero, digit));
    return pictures;
}

bool DarknessLayer::init() {
    ColorLayer::init({0, 0, 0, 255});
    // Grown by a margin on each side and moved back by one, the cover keeps its centre on the
    // window's: 800 wide becomes 1200, from -200 to 1000. place relies on this.
    setContentSize({getContentSize().width + 2 * margin, getContentSize().height + 2 * margin});
    setPosition(-margin, -margin);
    setVisible(false);

    addChild(m_countdown = QXPicNumber::create(digitsFrom(usualDigits)), 0, "QXPicNumber");
    m_countdown->SetStyle(0);
    m_countdown->setNumber("0");
    addChild(m_caption = QXLabel::create(false), 0, "QXLabel");
    // Held at its right edge, a longer caption grows to the left, away from the digits: usually it
    // ends at 90 and they are placed at 100.
    m_caption->setAnchorPoint({1, 0.5f});
    addChild(m_picture = QXUISprite::create("6000100039"), 0, "QXUISprite");

    const Fields usual("", ",");
    setCaption(usual);
    setDigits(usual);
    setPicture(usual);
    return true;
}

void DarknessLayer::show(int seconds) {
    constexpr int plainSeconds = 1;
    setVisible(true);
    m_countdown->SetTime(seconds, plainSeconds, "");
}

void DarknessLayer::hide() {
    setVisible(false);
    m_countdown->Stop();
}

void DarknessLayer::setStyle(const std::string& style) {
    const std::vector<std::string> sections = base::split(style, "|");
    // A section that is left out leaves its child as the last style made it.
    if (sections.size() > 0) setCaption({sections[0], ","});
    if (sections.size() > 1) setDigits({sections[1], ","});
    if (sections.size() > 2) setPicture({sections[2], ","});
}

void DarknessLayer::setCaption(Fields fields) {
    constexpr int usualSize = 30, leastSize = 10;
    // atEnd is asked before each read, so a text that stops early gets the usual values for the
    // rest: "Blind,4" is shown at size 10, the least, in yellow.
    m_caption->setString(fields.atEnd() ? "致盲状态倒计时" : fields.text());
    m_caption->setFontSize(fields.atEnd() ? usualSize : std::max(leastSize, fields.number()));
    m_caption->setColor(fields.atEnd() ? engine::Color3{255, 255, 0} : fields.color());
    place(*m_caption, fields, {90, 20});
}

void DarknessLayer::setDigits(Fields fields) {
    const std::string zero = fields.text();
    m_countdown->ReSetPic(digitsFrom(zero.empty() ? usualDigits : zero));
    place(*m_countdown, fields, {100, 0});
}

void DarknessLayer::setPicture(Fields fields) {
    const std::string picture = fields.text();
    const bool hasPicture = !picture.empty() && picture != "0" && picture != "90";
    if (hasPicture) m_picture->loadPIR(picture);
    m_picture->setVisible(hasPicture);
    place(*m_picture, fields, {0, 0});
}

// Places the child at the offset in the next two fields, or at the usual one when they are missing.
void DarknessLayer::place(engine::Node& child, Fields& fields, const engine::Vec2& usual) const {
    // x is read before atEnd is asked, so an offset counts only as a pair: with x alone, both
    // usual values apply.
    const int x = fields.number();
    const engine::Vec2 offset = fields.atEnd() ? usual : engine::Vec2(x, fields.number());
    child.setPosition(engine::Vec2(getContentSize()) / 2 + offset);
}
