/*
 * Loads a picture by its id into a progress timer and scales the node to a wanted size. A listed
 * size is used at once, and showPicture fits the node again when the frame is there, so setSize
 * may come before or after the picture.
 */
#include "widgets/controls/qx_normal_progress_timer.h"

bool QXNormalProgressTimer::init(const std::string& id) {
    if (!ProgressTimer::init()) return false;
    ResetProgressPic(id);
    return true;
}

void QXNormalProgressTimer::ResetProgressPic(const std::string& id) {
    m_picture.load(id, {this, &QXNormalProgressTimer::showPicture});
    const engine::Size listed = m_picture.getSize();
    if (m_picture.getId() != id || listed.width <= 0) return;
    m_pictureSize = listed;
    // The pointer is kept beyond this call, so it has to point to the member and not to the local
    // size.
    setUserData(&m_pictureSize);
    setContentSize(listed);
    fitSize();
}

void QXNormalProgressTimer::showPicture(bool) {
    engine::Frame* frame = m_picture.getFrame();
    if (!frame) return;
    setPicture(engine::Sprite::create(frame));
    fitSize();
}

void QXNormalProgressTimer::setSize(const engine::Size& size) {
    m_wantedSize = size;
    fitSize();
}

void QXNormalProgressTimer::fitSize() {
    const engine::Size size = getContentSize();
    if (size.width <= 0 || size.height <= 0 || m_wantedSize.width <= 0 || m_wantedSize.height <= 0) return;
    // A wanted 200 by 20 over a picture of 100 by 40 gives the scales 2 and 0.5.
    setScale(m_wantedSize.width / size.width, m_wantedSize.height / size.height);
}

void QXNormalProgressTimer::setFillStyle(int style) {
    if (style < 0 || style > 3) return;
    setType(style == 0 ? Type::radial : Type::bar);
    setMidpoint(style == 0 ? engine::Vec2(0.5f, 0.5f) : engine::Vec2(style == 3 ? 1 : 0, 0));
    setBarChangeRate(style == 2 ? engine::Vec2(0, 1) : engine::Vec2(1, 0));
}
