/*
 * Draws a text with one sprite for each character and runs a countdown on a timer of one second.
 * Every change of the text goes through setNumber, which adds sprites when they run short, and
 * PrintNumber, which loads the pictures and places them. The countdown keeps its state in
 * m_seconds, and showSeconds turns that into the text.
 */
#include "widgets/pictures/qx_pic_number.h"

#include <algorithm>
#include <cmath>

#include "engine/log.h"
#include "lua/script.h"

bool QXPicNumber::init(const std::vector<std::string>& pictures) {
    if (!Node::init()) return false;
    m_pictures = pictures;
    m_container = engine::Node::create();
    addChild(m_container, 0, 0);
    return true;
}

void QXPicNumber::setNumber(const std::string& text) {
    if (text == m_text) return;
    m_text = text;
    // PrintNumber indexes the sprites by text position, so there must be at least as many as
    // characters. They are never removed: after "1000", the text "7" leaves three hidden.
    if (text.size() > m_characters.size()) InitPicNode(text.size() - m_characters.size());
    PrintNumber();
}

void QXPicNumber::SetStyle(int alignment) {
    m_alignment = std::clamp(alignment, 0, 2);
    PrintNumber();
}

void QXPicNumber::InitPicNode(size_t count) {
    while (count-- > 0) {
        m_characters.push_back(QXUISprite::create());
        m_container->addChild(m_characters.back());
    }
}

void QXPicNumber::PrintNumber() {
    for (QXUISprite* character : m_characters) character->setVisible(false);
    m_container->setVisible(!m_pictures.empty());
    if (m_pictures.empty() || m_text.empty()) return;

    engine::Size size;
    for (size_t i = 0; i < m_text.size(); ++i) {
        size_t picture = std::string_view("0123456789:,.%+-*/=").find(m_text[i]);
        // An unknown character gives npos and ends here too. With only ten pictures, ':' has index
        // 10 and shows picture 0.
        if (picture >= m_pictures.size()) picture = 0;
        QXUISprite& character = *m_characters[i];
        character.loadPIR(m_pictures[picture]);
        character.setVisible(true);
        character.setAnchorPoint({0, 0});
        size = {size.width + character.getContentSize().width, character.getContentSize().height};
    }
    setContentSize(size);
    // The width is known only after the first pass. Centred text 75 wide starts at -37, since
    // trunc keeps to whole pixels.
    float x = std::trunc(m_alignment * -0.5f * size.width);
    for (size_t i = 0; i < m_text.size(); ++i) {
        m_characters[i]->setPosition(x, 0);
        x = std::trunc(x + m_characters[i]->getContentSize().width);
    }
}

// The countdown.

void QXPicNumber::SetTime(int seconds, int showType, const std::string& endFunction) {
    m_endLua = endFunction;
    m_showType = showType;
    m_seconds = seconds;
    showSeconds();
    setRunTime(seconds);
}

void QXPicNumber::setRunTime(int seconds) {
    m_seconds = seconds;
    Stop();
    startTimer({this, &QXPicNumber::RuningTime}, 1);
}

void QXPicNumber::Play() {
    // Goes on from the seconds left after Stop; a countdown that has ended doesn't start again.
    if (m_seconds > 0) setRunTime(m_seconds);
}

void QXPicNumber::ShowType(int showType) {
    m_showType = showType;
    showSeconds();
}

void QXPicNumber::showSeconds() {
    const int seconds = std::max(m_seconds, 0);
    setNumber(m_showType == 0
                  ? engine::format("%02d:%02d:%02d", seconds / 3600, seconds % 3600 / 60, seconds % 60)
                  : std::to_string(seconds));
}

void QXPicNumber::RuningTime(float) {
    if (m_seconds > 0) --m_seconds;
    showSeconds();
    if (m_seconds > 0) return;
    // The timer stops before the script is called, so a countdown that the script starts there
    // keeps running.
    Stop();
    if (!m_endLua.empty()) LuaControl::GetInstance()->CallFunc(m_endLua, "%ui", getThisHandleID());
}
