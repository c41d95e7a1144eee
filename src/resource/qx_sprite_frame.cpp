/*
 * Ties a frame to the package element that fills it: load asks the element, and isLoadOK needs the
 * flag and, if there is a texture, its good status too.
 */
#include "resource/qx_sprite_frame.h"

#include "resource/zpk_data.h"

void QXSpriteFrame::load() {
    if (m_element) m_element->getSpriteFrame();
}

bool QXSpriteFrame::isLoadOK() const {
    auto* texture = static_cast<QXTexture2D*>(getTexture());
    return m_isLoaded && (!texture || texture->isStatusOK());
}

void QXSpriteFrame::clearPolygon() {
    Frame::clearPolygon();
    m_isPolygonCleared = true;
}

engine::Frame* QXSpriteFrame::clone() const {
    return engine::make<QXSpriteFrame>(getTexture(), getRect(), isRotated(), getOffset(), getOriginalSize());
}
