/*
 * Shows progress as a circle or a bar that uncovers a picture; the widget gets its size from the
 * picture's listing, while the picture itself is put in by the callback of the load.
 */
#include "widgets/qx_normal_progress_timer.h"

bool QXNormalProgressTimer::init(const std::string& id) {
    if (!ProgressTimer::init()) return false;
    ResetProgressPic(id);
    return true;
}

void QXNormalProgressTimer::ResetProgressPic(const std::string& id) {
    m_picture.load(id, {this, &QXNormalProgressTimer::showPicture});
    const engine::Size listed = m_picture.getSize();
    // Unless the load took this id and lists a width, the former size stays.
    if (m_picture.getId() != id || listed.width <= 0) return;
    m_pictureSize = listed;
    setUserData(&m_pictureSize);
    setContentSize(listed);
}

void QXNormalProgressTimer::showPicture(bool) {
    if (engine::Frame* frame = m_picture.getFrame()) setPicture(engine::Sprite::create(frame));
}

void QXNormalProgressTimer::setFillStyle(int style) {
    if (style < 0 || style > 3) return;
    setType(style == 0 ? Type::radial : Type::bar);
    // Style 0 turns round the middle; the bars grow from the left (1), from below (2) or from the
    // right (3).
    setMidpoint(style == 0 ? engine::Vec2(0.5f, 0.5f) : engine::Vec2(style == 3 ? 1 : 0, 0));
    setBarChangeRate(style == 2 ? engine::Vec2(0, 1) : engine::Vec2(1, 0));
}
