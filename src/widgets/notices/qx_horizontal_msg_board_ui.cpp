#include "widgets/notices/qx_horizontal_msg_board_ui.h"

#include <algorithm>
#include <cmath>

#include "engine/control.h"
#include "widgets/pictures/qx_ui_sprite.h"
#include "widgets/texts/qx_rich_text.h"

bool QXHorizontalMsgBoardUI::init(int width, int height, const std::string& backPicture, int backOpacity) {
    if (!Node::init()) return false;
    m_width = width;
    m_height = height;
    createParts(backPicture, width);
    m_back->setOpacity(std::clamp(backOpacity, 0, 255));

    engine::Container* band = engine::Container::create();
    band->setContentSize({static_cast<float>(width), static_cast<float>(height)});
    band->setClipping(true);
    band->setAnchorPoint({0, 0});
    band->setPosition(-(width / 2), -(height / 2));
    addChild(band, 1);
    m_text->SetDir(0, 0);
    m_text->setPosition(width, height);
    band->addChild(m_text, 1);
    return true;
}

void QXHorizontalMsgBoardUI::PlayFlash() {
    m_x = m_width;
    m_text->setPosition(m_x, std::trunc((m_text->getContentSize().height + m_height) / 2));
}

void QXHorizontalMsgBoardUI::UpdateMove(float) {
    m_x -= m_notice.step;
    m_text->setPositionX(std::trunc(m_x));
    if (std::trunc(m_x) < -std::trunc(m_text->GetTruthLenth())) PlayEnd();
}
