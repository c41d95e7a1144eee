// The notice boards, each fed with a line a second.
#include "sandbox/gallery/page.h"
#include "widgets/notices/qx_hori_flash_msg_board_ui.h"
#include "widgets/notices/qx_horizontal_msg_board_ui.h"
#include "widgets/notices/qx_vertical_msg_board_ui.h"
#include "widgets/pictures/qx_ui_sprite.h"

namespace {

void addQueuedBoards(Page& page) {
    constexpr int often = 1000;
    page.heading("公告", 30, 696);
    auto* running = QXHorizontalMsgBoardUI::create(700, 48, "", 255);
    // The second colour tag goes back to white after the name; without it the rest of the line
    // would stay yellow.
    running->runMsg("今晚八点<WordColour=#FFD600>海妖<WordColour=#FFFFFF>将在老码头出现，请各位侠士做好准备",
                    MSG_QUEUE_THIRD, often, 3, true);
    page.show(running, "", 640, 640);
    auto* flashing = QXHoriFlashMsgBoardUI::create("");
    flashing->SetPlayData(1.4f, 0.4f, 2, 0.6f);
    flashing->runMsg("恭喜<WordColour=#66FF66>青衫客<WordColour=#FFFFFF>升到了 40 级", MSG_QUEUE_FIRST, often,
                     1, true);
    page.show(flashing, "", 640, 560);
}

void addVerticalBoards(Page& page) {
    using Board = QXVerticalMsgBoardUI;
    // One row for each style. Only the rising board has a speed and no wait; the others have a
    // wait of 3 or 0.2 seconds and speed 0.
    const struct {
        const char* caption;
        int style, alignment;
        float wait;
        int speed;
    } cases[] = {{"上升，靠左", Board::rising, Board::left, 0, 1},
                 {"列表，居中", Board::listed, Board::centre, 3, 0},
                 {"等待后滚动，靠右", Board::scrolling, Board::right, 0.2f, 0}};
    float x = 60;
    for (const auto& each : cases) {
        Board* board = Board::create(360, 200, each.alignment, 5, 20);
        board->SetShowStyle(each.style);
        board->SetWaitTime(each.wait);
        board->SetMoveUpSpeed(each.speed);
        // Takes the board's size and goes in first, so it lies behind. Its middle is the board's
        // corner plus half of 360 by 200: x + 180 and 280 + 100 = 380.
        auto* back = QXUISprite::create("6000100131", board->getContentSize());
        page.show(back, "", x + 180, 380);
        page.show(board, each.caption, x, 280);
        // The timer holds a bare pointer, so the board has to stay a child of the page while the
        // timer runs.
        page.startTimer([board](float seconds) { board->UpdateShow(seconds); });
        page.startTimer(
            [board, count = 0](float) mutable {
                board->AddShowString("获得经验 " + std::to_string(++count * 120));
            },
            0.7f);
        // Boards start at 60, 460 and 860, with 40 between them.
        x += 400;
    }
}

const Page::Entry entry(60, "公告", {addQueuedBoards, addVerticalBoards});

}  // namespace
