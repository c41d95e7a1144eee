/*
 * Hands texts and frame time to the notice boards that are bound. Each call looks its board up
 * afresh through live, so a slot that is empty, gone or bound to another kind of widget makes the
 * call do nothing. The three vertical boards share addLine, while the scrolling and the flashing
 * one also take a queue, a count and a speed.
 */
#include "widgets/boards.h"

#include "widgets/cpp_lua.h"
#include "widgets/notices/qx_hori_flash_msg_board_ui.h"
#include "widgets/notices/qx_horizontal_msg_board_ui.h"
#include "widgets/notices/qx_vertical_msg_board_ui.h"

namespace widgets {

// Null when it is gone, or no board of this kind.
template <class Board>
static Board* live(const WidgetPointer& slot) {
    return CppLua::getInstance().cast<Board>(slot.get());
}

static void addLine(const WidgetPointer& slot, const std::string& text) {
    auto* board = live<QXVerticalMsgBoardUI>(slot);
    if (board && !text.empty()) board->AddShowString(text);
}

Boards& Boards::getInstance() {
    static auto* instance = new Boards;
    return *instance;
}

void Boards::PlayVerticalMsg(const std::string& text) {
    addLine(m_vertical, text);
}

void Boards::PlayWaitVerticalMsg(const std::string& text) {
    addLine(m_waiting, text);
}

void Boards::AddIECBoardInfo(const std::string& text) {
    addLine(m_iec, text);
}

void Boards::PlayBoardMsg(const std::string& text, int queue, int count, float speed, bool append) {
    auto* board = live<QXHorizontalMsgBoardUI>(m_horizontal);
    if (board && !text.empty()) board->runMsg(text, static_cast<eMsgType>(queue), count, speed, append);
}

void Boards::PlayFlashMsg(const std::string& text, int queue, int count, float speed, bool append) {
    if (auto* board = live<QXHoriFlashMsgBoardUI>(m_flashing))
        board->runMsg(text, static_cast<eMsgType>(queue), count, speed, append);
}

void Boards::UpdateMsgBoard(float seconds) {
    // Only the vertical boards get their time from here; the scrolling and flashing ones aren't
    // advanced by this call.
    for (const WidgetPointer* slot : {&m_vertical, &m_iec, &m_waiting}) {
        if (auto* board = live<QXVerticalMsgBoardUI>(*slot)) board->UpdateShow(seconds);
    }
}

}  // namespace widgets
