/*
 * Shows a frame that may still be loading. setSpriteFrame parks it in m_pending and tries
 * showLoaded at once; if that fails, updateLoad runs on a timer, asks the frame to load and tries
 * again. While m_pending is set, draw paints nothing, so an earlier picture disappears until the
 * new one is ready.
 */
#include "widgets/pictures/qx_sprite.h"

#include "base/node_helpers.h"
#include "resource/zq_animation_cache.h"

QXSprite* QXSprite::create(const std::string& name) {
    QXSpriteFrame* frame =
        name.empty() ? nullptr : ZQAnimationCache::getInstance().createSpriteFrameZPK(name);
    return frame ? createWithSpriteFrame(frame) : engine::make<QXSprite>();
}

QXSprite* QXSprite::createWithSpriteFrame(QXSpriteFrame* frame) {
    if (!frame) return nullptr;
    auto* sprite = engine::make<QXSprite>();
    sprite->setSpriteFrame(frame);
    return sprite;
}

void QXSprite::setSpriteFrame(QXSpriteFrame* frame) {
    if (!frame) return;
    stopTimer({this, &QXSprite::updateLoad});
    m_pending = frame;
    if (showLoaded()) return;
    setContentSize(frame->getOriginalSize());
    startTimer({this, &QXSprite::updateLoad});
}

bool QXSprite::showLoaded() {
    if (!m_pending->isLoadOK()) return false;
    setFrame(m_pending);
    m_pending = nullptr;
    return true;
}

// The size may have been changed meanwhile.
void QXSprite::updateLoad(float) {
    m_pending->load();
    // Read before showLoaded, because setFrame may replace the content size; a size given during
    // the wait is put back afterwards.
    const engine::Size size = getContentSize();
    if (!showLoaded()) return;
    if (size != engine::Size()) setContentSize(size);
    stopTimer({this, &QXSprite::updateLoad});
}

bool QXSprite::isTouchTest(const engine::Vec2& point) const {
    return getPolygon() && getPolygon()->rect.contains(point) && PointInThisPolygon(*getPolygon(), point);
}

void QXSprite::draw(engine::Renderer& renderer) {
    if (!m_pending) Sprite::draw(renderer);
}
