#include "widgets/notices/qx_hori_flash_msg_board_ui.h"

#include <algorithm>

#include "engine/actions.h"
#include "engine/view.h"
#include "widgets/pictures/qx_ui_sprite.h"
#include "widgets/texts/qx_rich_text.h"

bool QXHoriFlashMsgBoardUI::init(const std::string& backPicture) {
    if (!Node::init()) return false;
    createParts(backPicture, static_cast<int>(engine::View::getInstance().getWindowSize().width));
    m_back->setOpacityReachesChildren(true);
    m_text->SetDir(1, 1);
    m_text->setOpacityReachesChildren(true);
    m_back->addChild(m_text, 1);
    return true;
}

void QXHoriFlashMsgBoardUI::SetPlayData(float startScale, float scaleTime, float holdTime, float fadeTime) {
    constexpr float least = 0.1f;
    m_passTime = scaleTime + holdTime + fadeTime;
    m_startScale = std::max(startScale, least);
    m_scaleTime = std::max(scaleTime, least);
    m_holdTime = std::max(holdTime, least);
    m_fadeTime = std::max(fadeTime, least);
}

void QXHoriFlashMsgBoardUI::PlayFlash() {
    using namespace engine;
    m_timeLeft = m_passTime;
    m_text->setPosition(Vec2(widgets::sizeOf(*m_back)) / 2);
    m_back->stopAllActions();
    m_back->setOpacity(255);
    m_back->setScale(m_startScale);
    m_back->runAction(Sequence::create({Ease::create(Ease::Curve::backOut, ScaleTo::create(m_scaleTime, 1)),
                                        Delay::create(m_holdTime), FadeTo::out(m_fadeTime)}));
}

void QXHoriFlashMsgBoardUI::UpdateMove(float seconds) {
    m_timeLeft -= seconds;
    if (m_timeLeft < 0) PlayEnd();
}

void QXHoriFlashMsgBoardUI::onIdle() {
    m_text->setString("");
}
