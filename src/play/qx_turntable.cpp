#include "play/qx_turntable.h"

#include "engine/actions.h"
#include "engine/scene.h"
#include "engine/view.h"
#include "play/qx_skill_node.h"
#include "widgets/cpp_lua.h"
#include "widgets/touch_finger.h"

using engine::Ref;
using engine::RotateTo;
using engine::Touch;
using engine::Vec2;

// The wheel's rotation at rest on page 1, and the rotation beyond which it snaps to that page.
constexpr int secondPageRotation = -135, pageBorder = -67;

static float degreesOf(const Vec2& point) {
    return point.angle() * 57.29578f;
}

bool isAncestorsVisible(const engine::Node* node) {
    return !node || !node->getParent() || node->getParent()->isShown();
}

bool QXTurntable::init() {
    if (!Node::init()) return false;
    addChild(m_wheel = engine::Layer::create());
    setAnchorPoint({1, 0});

    auto* listener = engine::TouchListener::create();
    listener->swallows = true;
    listener->began = {this, &QXTurntable::onTouchBegan};
    listener->moved = {this, &QXTurntable::onTouchMoved};
    listener->ended = listener->cancelled = {this, &QXTurntable::onTouchEnded};
    addTouchListener(listener);
    return true;
}

void QXTurntable::setContentSize(const engine::Size& size) {
    Node::setContentSize(size);
    m_wheel->setContentSize(size);
}

void QXTurntable::setAnchorPoint(const Vec2& anchor) {
    Node::setAnchorPoint(anchor);
    m_wheel->setAnchorPoint(anchor);
}

// The wheel.

void QXTurntable::addTurntableChild(Node* node) {
    if (!node) return;
    for (const Node* above = this; above; above = above->getParent()) {
        if (above == node) return;  // it can't carry what carries it
    }
    if (auto* button = CppLua::getInstance().cast<QXSkillNode>(node)) button->DeleteTouch();
    const Ref<Node> held(node);
    node->removeFromParent(false);
    m_wheel->addChild(node, 0);
}

std::vector<Ref<QXSkillNode>> QXTurntable::getSkillButtons() const {
    std::vector<Ref<QXSkillNode>> buttons;
    for (Node* child : m_wheel->getChildren()) {
        if (auto* button = CppLua::getInstance().cast<QXSkillNode>(child)) buttons.emplace_back(button);
    }
    return buttons;
}

void QXTurntable::updateBtnForce() {
    const engine::Rect window({}, engine::View::getInstance().getWindowSize());
    for (Node* child : m_wheel->getChildren())
        child->setVisible(window.contains(m_wheel->toWorld(child->getPosition())));
}

// At the start and at the end of a drag, the wheel snaps to the nearer page.
void QXTurntable::updateBtnVisible(bool drag) {
    if (std::exchange(m_dragging, drag) == drag) return;
    m_page = static_cast<int>(m_wheel->getRotation()) < pageBorder ? 1 : 0;
    const int rotation = m_page * secondPageRotation;
    m_wheel->setRotation(rotation);
    for (Node* child : m_wheel->getChildren()) child->setVisible(true);
    if (drag) return;
    m_wheel->stopAllActions();
    for (QXSkillNode* button : getSkillButtons()) {
        button->stopAllActions();
        button->setRotation(-rotation);
    }
}

// Turning.

void QXTurntable::setEnabled(bool enabled) {
    if (std::exchange(m_enabled, enabled) == enabled) return;
    for (QXSkillNode* button : getSkillButtons()) button->setEnabled(!enabled);
    releaseButtons();
    m_finger.reset();
    m_turning = false;
    m_wheel->setRotation(0);
    m_dragging = true;
    updateBtnVisible(false);
}

void QXTurntable::SetInsideRadius(float inner, float outer) {
    m_innerRadius = inner;
    m_outerRadius = outer;
}

Vec2 QXTurntable::getTouchPos(const Touch& touch) const {
    return toNodeFromAnchor(touch.location);
}

bool QXTurntable::onTouchBegan(const Touch& touch) {
    if (!isVisible() || !m_enabled || !isAncestorsVisible(this)) return false;
    const Vec2 corner(getContentSize().width, 0);
    if (std::trunc(toNode(touch.location).distance(corner)) < m_innerRadius) return false;
    // A finger elsewhere, as on the joystick, passes by and leaves the one on the wheel alone.
    if (std::trunc(getTouchPos(touch).length()) >= m_outerRadius) return false;
    if (!m_turning) {
        m_wheel->stopAllActions();
        pressWidgets(touch);
        m_finger = touch.id;
        m_touchStart = getTouchPos(touch);
        m_startRotation = m_wheel->getRotation();
    }
    widgets::showTouchFinger(true);
    return true;
}

void QXTurntable::pressWidgets(const Touch& touch) {
    releaseButtons();
    m_touchedButton = nullptr;
    m_carried.clear();
    const CppLua& lua = CppLua::getInstance();
    for (Node* child : m_wheel->getChildren()) {
        auto* button = lua.cast<QXSkillNode>(child);
        if (button) button->stopAllActions();
        if (button && button->onTouchBegan(touch)) m_touchedButton = button;
        if (lua.GetNodeType(child) != ENT_BUTTON_EX)
            m_carried.push_back({child, child->getRotation(), button != nullptr});
    }
}

void QXTurntable::releaseButtons() {
    for (QXSkillNode* button : getSkillButtons()) button->SetTouchLightVisible(false);
}

float QXTurntable::diffRotation(const Touch& touch) const {
    const float start = degreesOf(m_touchStart), now = degreesOf(getTouchPos(touch));
    float turned = start - now;
    if (start > 90 && now < -90) turned -= 360;
    if (start < -90 && now > 90) turned += 360;
    const float whole = m_turnRotation;
    if (m_page == 0) return std::min(std::max(turned, -whole), 0.f);
    if (m_page == 1) return std::max(std::min(turned, whole), 0.f);
    return turned;
}

void QXTurntable::onTouchMoved(const Touch& touch) {
    constexpr float tapReach = 10;
    if (m_turning || m_finger != touch.id) return;
    if (getTouchPos(touch).distance(m_touchStart) > tapReach) updateBtnVisible(true);
    const float turned = diffRotation(touch);
    m_wheel->setRotation(m_startRotation + turned);
    for (const Carried& carried : m_carried) {
        if (Node* widget = carried.widget.get())
            widget->setRotation(carried.rotation - (carried.staysUpright ? turned : 0));
    }
}

void QXTurntable::onTouchEnded(const Touch& touch) {
    const bool heldWheel = m_finger == touch.id;
    if (heldWheel) {
        m_finger.reset();
        releaseButtons();
    }
    if (!isVisible() || std::exchange(m_turning, false) || !heldWheel) return;

    const float turned = std::abs(diffRotation(touch));
    const bool flips = turned >= m_accuracy;
    if (flips) m_page = m_page == 1 ? 0 : 1;
    if (turned == 0) {
        updateBtnVisible(false);
    } else {
        turnToPage(turned);
    }
    const Ref<QXSkillNode> button = static_cast<QXSkillNode*>(m_touchedButton.get());
    if (button && !flips) button->onTouchEnded(touch);
}

void QXTurntable::turnToPage(float turned) {
    const float seconds = std::abs(90 - turned) / 180;
    const float rotation = static_cast<float>(m_page) * m_turnRotation;
    m_turning = true;
    m_wheel->stopAllActions();
    m_wheel->runAction(engine::Sequence::create(
        {RotateTo::create(seconds, -rotation), engine::Call::create({this, &QXTurntable::onTurnEnd})}));
    for (QXSkillNode* button : getSkillButtons()) {
        button->stopAllActions();
        button->runAction(RotateTo::create(seconds, rotation));
    }
}

void QXTurntable::onTurnEnd() {
    m_turning = false;
    updateBtnVisible(false);
}
