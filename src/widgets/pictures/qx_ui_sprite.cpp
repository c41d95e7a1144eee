/*
 * Loads a picture by its id and keeps size, scale and place right while it is on its way. loadPIR
 * marks the sprite as pending and asks m_picture for the frame; InitFrame then shows it, applies
 * the waiting sizes through fitTo and restores the position. Sizes are reached by scaling against
 * m_naturalSize, and m_baseScale remembers the result so that a press animation can return to it.
 */
#include "widgets/pictures/qx_ui_sprite.h"

#include "engine/actions.h"
#include "resource/sound_mgr.h"
#include "widgets/cpp_lua.h"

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
    // The stored size still belongs to the old picture here, so callers are given the natural size
    // of the coming one.
    const bool showsOldPicture = m_isPending && getTexture() && !getPicName().empty();
    return showsOldPicture ? m_naturalSize : storedContentSize();
}

// An atlas without this picture leaves the old one.
void QXUISprite::InitFrame(bool late) {
    // Taken before setFrame, as a new frame may change the anchor and the size from which the
    // corner is reckoned.
    const Vec2 anchor = getAnchorPoint(), corner = getPosition() + wayToCorner();
    const bool keepsCorner = getWndTag() && m_deferredSize != Size();
    if (engine::Frame* frame = m_picture.getFrame()) setFrame(frame);
    if (!getTexture()) return;
    setAnchorPoint(anchor);
    // Cleared before getContentSize is asked, which would otherwise answer with the old
    // m_naturalSize.
    m_isPending = false;
    m_naturalSize = getContentSize();
    fitTo(std::exchange(m_requestedSize, {}));
    fitTo(std::exchange(m_deferredSize, {}));
    if (late && m_hasWindowPosition && getParent()) {
        // Turns y upwards: in a parent 600 high, a y of 100 becomes 500.
        const float top = getParent()->getContentSize().height - m_windowPosition.y;
        setPosition(Vec2(m_windowPosition.x, top) - wayToCorner());
    } else if (keepsCorner) {
        setPosition(corner - wayToCorner());
    }
    m_hasWindowPosition = false;
}

// The way from the anchor to the upper left corner. A window's own children are placed as if unscaled.
Vec2 QXUISprite::wayToCorner() const {
    const Size size = getContentSize();
    // An anchor of 0.5, 0.5 in a size of 100 x 40 gives the way -50, 20.
    const Vec2 anchor = getAnchorPoint(), way(-anchor.x * size.width, (1 - anchor.y) * size.height);
    if (CppLua::getInstance().IsTrueNodeType(getParent(), ENT_LAYER)) return way;
    return {way.x * getScaleX(), way.y * getScaleY()};
}

void QXUISprite::setSize(const Size& size) {
    m_deferredSize = {std::max(size.width, 1.f), std::max(size.height, 1.f)};
    if (!m_isPending) return fitTo(std::exchange(m_deferredSize, {}));
    // A listed picture takes its scale at once, unless that would stretch an old one.
    if (!getTexture() && AtlasPicture::sizeOf(getPicName()).width > 0) fitTo(m_deferredSize);
}

void QXUISprite::fitTo(const Size& size) {
    // An empty size means that none was asked for, and a natural side of 0 would divide by zero.
    // Otherwise 200 x 50 on a natural 100 x 50 gives the scale 2, 1.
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

// Leaving grey restores the plain colours, not a hue that was set before.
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
    // The growth is added and not multiplied: with 0.2, a base scale of 1 goes to 1.2 and one of 2
    // to 2.2.
    if (m_growsPressed) scaleTo(m_baseScale + Vec2(m_pressedScale, m_pressedScale));
}

void QXUISprite::onReleased() {
    if (m_growsPressed) scaleTo(m_baseScale);
}

void QXUISprite::onTapped() {
    CSoundMgr::getHinstance().playSoundEffect(m_sound);
}

void QXUISprite::scaleTo(const Vec2& scale) {
    // A press animation that still runs would work against the release; this ends the sprite's
    // other actions too.
    stopAllActions();
    runAction(engine::ScaleTo::create(0.05f, scale.x, scale.y));
}
