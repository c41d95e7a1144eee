/*
 * Shows queued texts on reusable lines that move up through an area. AddShowString puts a text
 * into m_waiting, and UpdateShow takes it out again with the step of the current style. Lines go
 * back and forth between m_free and m_shown instead of being made anew, so their look and actions
 * have to be reset on the way. A line's position is its upper edge, with y growing upwards, and
 * m_newest tells where the next one goes.
 */
#include "widgets/notices/qx_vertical_msg_board_ui.h"

#include <algorithm>

#include "base/fields.h"
#include "engine/actions.h"
#include "widgets/texts/qx_rich_text.h"

using engine::Vec2;

static float bottomOfRow(const QxRichText& line) {
    return line.getPositionY() - line.getContentSize().height;
}

QXVerticalMsgBoardUI::QXVerticalMsgBoardUI() = default;

QXVerticalMsgBoardUI::~QXVerticalMsgBoardUI() = default;

bool QXVerticalMsgBoardUI::init(int width, int height, int alignment, int lineCount, int fontSize) {
    constexpr int mostLines = 200;
    if (!Node::init()) return false;
    m_size = {static_cast<float>(width), static_cast<float>(height)};
    setContentSize(m_size);
    m_alignment = std::clamp<int>(alignment, left, right);
    m_fontSize = std::max(fontSize, 16);
    for (int i = 0; i < std::clamp(lineCount, 1, mostLines); ++i) addFreeLine();
    setVisible(false);
    return true;
}

void QXVerticalMsgBoardUI::addFreeLine() {
    QxRichText* line = QxRichText::create({255, 255, 255}, m_fontSize, static_cast<int>(m_size.width));
    line->SetDir(m_alignment, 0);
    line->SetLimitLenth(true);
    line->SetStroke(true);
    line->setVisible(false);
    addChild(line, 10);
    m_free.emplace_back(line);
}

void QXVerticalMsgBoardUI::SetShowStyle(int style) {
    m_style = std::clamp<int>(style, rising, scrolling);
    if (m_style == scrolling) addFreeLine();  // for the one that comes in while the oldest is still seen
}

void QXVerticalMsgBoardUI::AddShowString(const std::string& text) {
    if (text.empty()) return;
    m_waiting.push_back(text);
    // A new text may be followed by a full set of blank lines again.
    if (m_style == scrolling) m_blanks = 0;
    if (m_style == listed) m_timer = m_waitTime + 1;  // the next frame shows it
    setVisible(true);
}

// Steps.

void QXVerticalMsgBoardUI::UpdateShow(float seconds) {
    // The scrolling style keeps its own time, and isn't hidden here when it has nothing to show.
    if (m_style == scrolling) return ShowWaitScrollStyle(seconds);
    if (!isVisible()) return;
    m_timer += seconds;
    if (m_timer < m_waitTime) return;
    m_timer = 0;
    if (m_style == rising) {
        ShowNormalStyle();
    } else {
        ShowListStyle();
    }
    if (!m_shown.empty() || !m_waiting.empty()) return;
    // Without a newest line the next text starts at the edge again, not below a line that has
    // gone.
    m_newest = nullptr;
    setVisible(false);
}

void QXVerticalMsgBoardUI::ShowNormalStyle() {
    // At most one text enters with each step. Without a free line it waits until one has left at
    // the top.
    if (!m_waiting.empty() && !m_free.empty()) showNextLine(takeText());
    m_speed = std::max(m_speed, 1);
    for (size_t i = 0; i < m_shown.size();) {
        const float y = m_shown[i]->getPositionY() + m_speed;
        if (y > m_size.height) {
            // The line after it moves to index i, so i isn't advanced.
            freeLine(i);
        } else {
            m_shown[i++]->setPositionY(y);
        }
    }
}

void QXVerticalMsgBoardUI::ShowListStyle() {
    if (m_waiting.empty() && !m_shown.empty()) dropOldestLine();
    while (!m_waiting.empty()) {
        // init makes at least one line, so when none is free there is one to drop.
        if (m_free.empty()) dropOldestLine();
        showNextLine(takeText());
    }
}

void QXVerticalMsgBoardUI::ShowWaitScrollStyle(float seconds) {
    constexpr float blankAfter = 3;
    constexpr int pixelsPerFrame = 3, firstLineMilliseconds = 500;
    if (m_speed == 0 && (m_timer += seconds) > blankAfter) {
        m_timer = 0;
        if (m_blanks < m_shown.size() + m_free.size()) {
            m_waiting.push_back("    ");
            ++m_blanks;
        }
    }
    if (m_shown.empty()) {
        if (m_waiting.empty()) return;
        showTimedLine(firstLineMilliseconds);
        m_speed = 0;
        m_timer = 0;
    } else if (m_speed > 0) {
        const int step = std::min(m_speed, pixelsPerFrame);
        moveLinesUp(step);
        m_speed -= step;
        m_timer = 0;
    } else if ((m_timer += seconds) >= m_waitTime && !m_waiting.empty()) {
        // The new line starts below the last one, and its height is the way that the lines still
        // have to go: 20 pixels take six frames of 3 and one of 2.
        m_speed = static_cast<int>(showTimedLine(0).getContentSize().height);
    }
}

// Lines.

std::string QXVerticalMsgBoardUI::takeText() {
    std::string text = std::move(m_waiting.front());
    m_waiting.pop_front();
    return text;
}

// Without a time the line stays.
QxRichText& QXVerticalMsgBoardUI::showTimedLine(int usualMilliseconds) {
    if (m_free.empty()) freeLine(0);
    base::Fields fields(takeText(), "[+]");
    QxRichText& line = showNextLine(fields.text());
    // "[+]2000" gives a delay of 2 seconds. The hidden line stays in m_shown and keeps its place
    // among the others.
    if (const int milliseconds = fields.count() == 2 ? fields.number() : usualMilliseconds; milliseconds > 0)
        line.runAction(
            engine::Sequence::create({engine::Delay::create(milliseconds / 1000.f), engine::Hide::create()}));
    return line;
}

QxRichText& QXVerticalMsgBoardUI::showNextLine(const std::string& text) {
    // The caller has made sure that m_free isn't empty.
    const engine::Ref<QxRichText> line = m_shown.emplace_back(m_free.front());
    m_free.pop_front();
    if (m_newest == line) m_newest = nullptr;  // a reused line can't be placed below itself
    // The line's look is reset, or the mark-up of its last text would apply to this one too.
    line->LuaChangeWordSet({255, 255, 255}, m_fontSize);
    line->SetBackFrame(false);
    line->SetFullBackFrame(false);
    line->setString(text);
    line->setPosition(placeOfNewLine(line->getContentSize().height));
    line->setVisible(true);
    m_newest = line;
    return *line;
}

// Where the upper edge of a new line goes.
Vec2 QXVerticalMsgBoardUI::placeOfNewLine(float height) const {
    if (m_newest) {
        const float below = bottomOfRow(*m_newest);
        // A rising line starts with its lower edge at 0, or deeper while the newest is in the way:
        // with a height of 20, a newest line that ends at 30 gives 20, and one that ends at 2
        // gives 2.
        return {m_newest->getPositionX(), m_style == rising ? std::min(below, height) : below};
    }
    const bool startsAtTop = m_style == listed || (m_style == scrolling && m_alignment == left);
    // The alignments 0, 1 and 2 give x = 0, 150 and 300 in a width of 300.
    return {m_size.width * m_alignment / 2, startsAtTop ? m_size.height : height};
}

void QXVerticalMsgBoardUI::freeLine(size_t index) {
    const engine::Ref<QxRichText> line = m_free.emplace_back(m_shown[index]);
    m_shown.erase(m_shown.begin() + index);
    // A pending Hide would otherwise strike the line after it has been given its next text.
    line->stopAllActions();
    line->setVisible(false);
}

void QXVerticalMsgBoardUI::dropOldestLine() {
    // Read before freeLine, which makes the next line the front one.
    const float height = m_shown.front()->getContentSize().height;
    freeLine(0);
    moveLinesUp(height);
}

void QXVerticalMsgBoardUI::moveLinesUp(float pixels) {
    for (QxRichText* line : m_shown) line->setPositionY(line->getPositionY() + pixels);
}
