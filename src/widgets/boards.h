// The five notice boards of the main interface. The scripts' windows own them and bind them here; a text for
// a board that isn't bound, or is gone, is dropped.
#pragma once

#include <string>

#include "widgets/widget.h"

namespace widgets {

class Boards {
public:
    static Boards& getInstance();
    void reset() { *this = {}; }

    void BindVerticalZoetrope(engine::Node* board) { m_vertical = board; }
    void BindWaitVerticalBoardUI(engine::Node* board) { m_waiting = board; }
    void BindIECBoardUI(engine::Node* board) { m_iec = board; }
    void BindHorizontalZoetrope(engine::Node* board) { m_horizontal = board; }
    void BindHoriFlashZoetrope(engine::Node* board) { m_flashing = board; }

    // A line on one of the three vertical boards.
    void PlayVerticalMsg(const std::string& text);
    void PlayWaitVerticalMsg(const std::string& text);
    void AddIECBoardInfo(const std::string& text);

    // A text for one of the queues of the scrolling or the flashing board, at its end or in front.
    void PlayBoardMsg(const std::string& text, int queue, int count, float speed, bool append);
    void PlayFlashMsg(const std::string& text, int queue, int count, float speed, bool append);

    void UpdateMsgBoard(float seconds);  // every frame

private:
    WidgetPointer m_vertical, m_waiting, m_iec, m_horizontal, m_flashing;
};

}  // namespace widgets
