// Notices that run from right to left through a band around the board's position.
#pragma once

#include "widgets/notices/queued_msg_board.h"

class QXHorizontalMsgBoardUI : public Widget<QueuedMsgBoard, ENT_HORIZONTAL_MSG_BOARD> {
public:
    static QXHorizontalMsgBoardUI* create(int width, int height, const std::string& backPicture,
                                          int backOpacity) {
        return engine::make<QXHorizontalMsgBoardUI>(width, height, backPicture, backOpacity);
    }
    bool init(int width, int height, const std::string& backPicture, int backOpacity);

    void PlayFlash() override;
    void UpdateMove(float) override;

private:
    int m_width = 0, m_height = 0;
    float m_x = 0;  // of the text's left end
};
