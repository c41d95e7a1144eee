/*
 * The waiting and ready states depend on whether pixels are there, and the package hears of a user
 * after the texture's own count has changed.
 */
#include "resource/qx_texture_2d.h"

#include "resource/zpk_data.h"

void QXTexture2D::doWaitLoadStatus() {
    if (isFreeStatus()) m_status = waiting;
}

void QXTexture2D::doSuccesStatus() {
    if (hasPixels()) m_status = ready;
}

void QXTexture2D::clearMemory() {
    empty();
    m_status = released;
}

void QXTexture2D::retain() {
    Texture::retain();
    if (m_package) m_package->addQXTexture2D();
}

void QXTexture2D::release() {
    // Read beforehand, because the base call may destroy this object and m_package with it.
    CZPKData* package = m_package;
    Texture::release();
    if (package) package->removeQXTexture2D();
}
