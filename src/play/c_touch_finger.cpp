/*
 * Passes the position of each touch on to the scripts and keeps two hidden pictures ready, an
 * effect and a dragged image. The touch handlers only record and report; showing either picture is
 * left to callers, who find it placed at the start of the last touch. init has to run first, since
 * the other methods use both pictures unchecked.
 */
#include "play/c_touch_finger.h"

#include "map/map_animations.h"
#include "widgets/cpp_lua.h"
#include "widgets/pictures/qx_anim_node.h"
#include "widgets/pictures/qx_ui_sprite.h"

bool CTouchFinger::init() {
    constexpr int64_t touchEffect = 6103600000;
    Layer::init();
    addChild(m_effect = QXAnimNode::create());
    m_effect->setPosition(nowhere);
    playListedAnimation(*m_effect, touchEffect, 1);
    // The effect hides itself once it has played, so callers needn't time its end.
    m_effect->addEventPlayOver([](engine::Node* effect) { effect->setVisible(false); });
    m_effect->setVisible(false);
    addChild(m_picture = QXUISprite::create());
    m_picture->setVisible(false);
    return true;
}

void CTouchFinger::onExit() {
    // Forgets the old touch, so that nothing is shown at its place later.
    m_lastTouch = nowhere;
    Layer::onExit();
}

void CTouchFinger::Inactive() {
    m_effect->setVisible(false);
    setTouchEnabled(false);
}

// Claimed, though not swallowed, to hear of the rest of the touch.
bool CTouchFinger::onTouchBegan(const engine::Touch& touch) {
    m_lastTouch = touch.location;
    HideTouchNode();
    onTouchMoved(touch);
    return true;
}

void CTouchFinger::onTouchMoved(const engine::Touch& touch) {
    CppLua::getInstance().SetTouchPoint(touch.location);
}

void CTouchFinger::ShowTouchEffect(bool show) {
    m_effect->setVisible(show);
    if (!show) return m_effect->Stop();
    m_effect->setPosition(m_lastTouch);
    m_effect->PlayAgain();
}

void CTouchFinger::SetTouchNodePic(const std::string& picture, float scaleX, float scaleY) {
    m_picture->setVisible(!picture.empty());
    if (picture.empty()) return;
    m_picture->loadPIR(picture);
    m_picture->setScale(scaleX, scaleY);
    m_picture->setPosition(m_lastTouch);
}

void CTouchFinger::MoveTouchNode(const engine::Vec2& position) {
    m_picture->setPosition(position);
}

void CTouchFinger::HideTouchNode() {
    m_picture->setVisible(false);
}
