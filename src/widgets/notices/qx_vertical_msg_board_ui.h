// Short lines that move up through an area. Its owner calls UpdateShow every frame.
#pragma once

#include <deque>
#include <string>

#include "widgets/widget.h"

class QxRichText;

class QXVerticalMsgBoardUI : public Widget<engine::Node, ENT_VERTICAL_MSG_BOARD> {
public:
    enum Style {
        rising,     // lines rise from the lower edge, step by step
        listed,     // lines are added below, and the oldest goes with each step
        scrolling,  // each line waits, then pushes the others up; "text[+]2000" is seen for 2 seconds
    };
    enum Alignment { left, centre, right };

    static QXVerticalMsgBoardUI* create(int width, int height, int alignment, int lineCount, int fontSize) {
        return engine::make<QXVerticalMsgBoardUI>(width, height, alignment, lineCount, fontSize);
    }
    QXVerticalMsgBoardUI();
    ~QXVerticalMsgBoardUI() override;
    bool init(int width, int height, int alignment, int lineCount, int fontSize);

    void SetShowStyle(int style);
    void SetWaitTime(float seconds) { m_waitTime = std::max(seconds, 0.f); }  // between two steps
    void SetMoveUpSpeed(int pixels) { m_speed = pixels < 0 ? 1 : pixels; }    // of a step
    engine::Size getCustomSize() const { return m_size; }
    engine::Size getContentSize() const override { return m_size; }

    void AddShowString(const std::string& text);  // rich text

    // Every frame, and a step of each style.
    void UpdateShow(float seconds);
    void ShowNormalStyle();
    void ShowListStyle();
    void ShowWaitScrollStyle(float seconds);

private:
    void addFreeLine();
    QxRichText& showNextLine(const std::string& text);
    engine::Vec2 placeOfNewLine(float height) const;
    QxRichText& showTimedLine(int usualMilliseconds);
    void freeLine(size_t index);
    void dropOldestLine();
    void moveLinesUp(float pixels);
    std::string takeText();

    engine::Size m_size{100, 100};
    int m_alignment = left;
    int m_fontSize = 16;
    int m_style = rising;
    float m_waitTime = 0;
    int m_speed = 0;  // in the scrolling style: the pixels still to go

    std::deque<engine::Ref<QxRichText>> m_shown, m_free;  // the oldest first
    engine::Ref<QxRichText> m_newest;                     // the next line goes below it
    std::deque<std::string> m_waiting;
    float m_timer = 0;
    size_t m_blanks = 0;  // empty lines added since the last text, to push that out of the area
};
