#include "widgets/pictures/qx_ui_sprite.h"

#include "engine/actions.h"
#include "resource/sound_mgr.h"

using engine::Size;
using engine::Vec2;

QXUISprite::QXUISprite() : WidgetTouches(this, this, 99) {}

QXUISprite* QXUISprite::create(const std::string& id, const Size& size) {
    QXUISprite* sprite = create();
    sprite->loadPIR(id, size);
    return sprite;
}

void QXUISprite::loadPIR(const std::string& id, const Size& size) {
    if (!AtlasPicture::isId(id)) return;
    m_isPending = true;
    if (size != Size()) m_requestedSize = size;
    const Size listed = AtlasPicture::sizeOf(id);
    m_naturalSize = listed.width > 0 ? listed : storedContentSize();
    if (listed.width > 0) setUserData(&m_naturalSize);
    if (!getTexture()) setContentSize(m_naturalSize);  // another size would stretch the old picture
    m_picture.load(id, {this, &QXUISprite::InitFrame});
}

Size QXUISprite::getContentSize() const {
    const bool showsOldPicture = m_isPending && getTexture() && !getPicName().empty();
    return showsOldPicture ? m_naturalSize : storedContentSize();
}

// An atlas without this picture leaves the old one.
void QXUISprite::InitFrame(bool late) {
    const Vec2 anchor = getAnchorPoint();
    if (engine::Frame* frame = m_picture.getFrame()) setFrame(frame);
    if (!getTexture()) return;
    setAnchorPoint(anchor);
    m_isPending = false;
    m_naturalSize = getContentSize();
    fitTo(std::exchange(m_requestedSize, {}));
    fitTo(std::exchange(m_deferredSize, {}));
    if (late && m_hasWindowPosition && getParent()) {
        setPosition(m_windowPosition.x + anchor.x * m_naturalSize.width,
                    getParent()->getContentSize().height - m_windowPosition.y -
                        (1 - anchor.y) * m_naturalSize.height);
    }
    m_hasWindowPosition = false;
}

void QXUISprite::setSize(const Size& size) {
    m_deferredSize = {std::max(size.width, 1.f), std::max(size.height, 1.f)};
    if (!m_isPending) fitTo(std::exchange(m_deferredSize, {}));
}

void QXUISprite::fitTo(const Size& size) {
    if (size == Size() || m_naturalSize.width <= 0 || m_naturalSize.height <= 0) return;
    m_baseScale = {size.width / m_naturalSize.width, size.height / m_naturalSize.height};
    setScale(m_baseScale.x, m_baseScale.y);
}

void QXUISprite::setClipRect(const engine::Rect& part) {
    engine::Frame* frame = GetPIRPic(getPicName());
    if (!frame) return;
    const Vec2 anchor = getAnchorPoint();
    setFrame(frame->mask(part));
    setAnchorPoint(anchor);
}

// Colours that were turned don't come back with the others.
void QXUISprite::setGray(bool gray) {
    if (gray == isGray()) return;
    if (gray) {
        InitGray();
    } else {
        InitNormal();
    }
}

void QXUISprite::SetWindowsPos(bool on, const Vec2& position) {
    m_hasWindowPosition = on;
    m_windowPosition = position;
}

void QXUISprite::onPressed() {
    callLua(m_touchBeginLua);
    if (m_growsPressed) scaleTo(m_baseScale + Vec2(m_pressedScale, m_pressedScale));
}

void QXUISprite::onReleased() {
    if (m_growsPressed) scaleTo(m_baseScale);
}

void QXUISprite::onTapped() {
    CSoundMgr::getHinstance().playSoundEffect(m_sound);
}

void QXUISprite::scaleTo(const Vec2& scale) {
    stopAllActions();
    runAction(engine::ScaleTo::create(0.05f, scale.x, scale.y));
}
