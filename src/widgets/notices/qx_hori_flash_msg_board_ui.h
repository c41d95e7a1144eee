// Notices that pop up on a picture, stay for a moment and fade.
#pragma once

#include "widgets/notices/queued_msg_board.h"

class QXHoriFlashMsgBoardUI : public Widget<QueuedMsgBoard, ENT_HORI_FLASH_MSG_BOARD> {
public:
    static QXHoriFlashMsgBoardUI* create(const std::string& backPicture) {
        return engine::make<QXHoriFlashMsgBoardUI>(backPicture);
    }
    bool init(const std::string& backPicture);

    // The scale at which a notice appears, and the seconds of its three phases.
    void SetPlayData(float startScale, float scaleTime, float holdTime, float fadeTime);

    void PlayFlash() override;
    void UpdateMove(float seconds) override;

private:
    void onIdle() override;

    float m_startScale = 1.2f;
    float m_scaleTime = 1, m_holdTime = 1, m_fadeTime = 1;
    float m_passTime = 3;
    float m_timeLeft = 0;
};
