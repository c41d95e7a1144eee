/*
 * Turns the wheel under one finger and settles it on a page. A touch on the ring is noted in
 * m_presses, becomes the drag once it has moved far enough, and is taken out by letGo, which
 * starts the turn to a page or gives back the tapped button. The snap in updateBtnVisible reads
 * the page from the wheel's rotation. m_dragging stays set from startDrag until the closing snap,
 * m_turning just while the wheel runs to its page by itself.
 */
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
    // Has to follow the creation of m_wheel, as the override passes the anchor on to it.
    setAnchorPoint({1, 0});

    auto* listener = engine::TouchListener::create();
    listener->swallows = true;
    listener->began = {this, &QXTurntable::onTouchBegan};
    listener->moved = {this, &QXTurntable::onTouchMoved};
    listener->ended = {this, &QXTurntable::onTouchEnded};
    listener->cancelled = {this, &QXTurntable::onTouchCancelled};
    addTouchListener(listener);
    return true;
}

// The end of a touch that is under way won't be heard.
void QXTurntable::onExit() {
    forgetFingers();
    Node::onExit();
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
    // Leaving the old parent may drop the last reference; this one keeps the node alive until the
    // wheel holds it.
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
    // The cast drops the fraction: -67.5 becomes -67 and means page 0, while -68 means page 1 and
    // snaps to -135.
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
    forgetFingers();
    m_turning = false;
    m_wheel->setRotation(0);
    // Without this, updateBtnVisible(false) would return at once when no drag is under way. From
    // rotation 0 it settles on page 0, and it stops a turn that is still running.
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
    // Fractions are dropped and only the inner bound belongs to the ring: with 0 and 120, a
    // distance of 119.9 is taken and 120 is not.
    if (std::trunc(toNode(touch.location).distance(corner)) < m_innerRadius) return false;
    // A finger elsewhere, as on the joystick, passes by and leaves the one on the wheel alone.
    if (std::trunc(getTouchPos(touch).length()) >= m_outerRadius) return false;
    // During a turn the touch is accepted all the same, but it leaves no press and so can neither
    // drag nor tap.
    if (!m_turning) press(touch);
    widgets::showTouchFinger(true);
    return true;
}

void QXTurntable::press(const Touch& touch) {
    m_wheel->stopAllActions();
    Press& added = m_presses[touch.id] = {getTouchPos(touch), {}};
    for (QXSkillNode* button : getSkillButtons()) {
        button->stopAllActions();
        // The loop goes on after a hit: where buttons overlap, the last one that accepts the touch
        // is remembered.
        if (button->onTouchBegan(touch)) added.button = button;
    }
}

void QXTurntable::startDrag(int finger) {
    m_dragFinger = finger;
    // Read before updateBtnVisible snaps the wheel, so that the drag goes on from where it stood.
    // That call also sets m_page, on which the direction allowed by diffRotation depends.
    m_startRotation = m_wheel->getRotation();
    m_carried.clear();
    const CppLua& lua = CppLua::getInstance();
    for (Node* child : m_wheel->getChildren()) {
        if (lua.GetNodeType(child) != ENT_BUTTON_EX)
            m_carried.push_back({child, child->getRotation(), lua.cast<QXSkillNode>(child) != nullptr});
    }
    updateBtnVisible(true);
}

void QXTurntable::forgetFingers() {
    releaseButtons();
    m_presses.clear();
    m_dragFinger.reset();
}

void QXTurntable::releaseButtons() {
    for (QXSkillNode* button : getSkillButtons()) button->SetTouchLightVisible(false);
}

float QXTurntable::diffRotation(const Touch& touch, const Press& press) const {
    const float start = degreesOf(press.start), now = degreesOf(getTouchPos(touch));
    float turned = start - now;
    // The angle jumps between 180 and -180. From 170 to -170 the difference is 340; less 360 it is
    // -20, the way the finger really went.
    if (start > 90 && now < -90) turned -= 360;
    if (start < -90 && now > 90) turned += 360;
    const float whole = m_turnRotation;
    // Page 0 is left counterclockwise, page 1 clockwise, by m_turnRotation at most. On page 0 with
    // 90 degrees, -120 becomes -90 and 30 becomes 0.
    if (m_page == 0) return std::min(std::max(turned, -whole), 0.f);
    if (m_page == 1) return std::max(std::min(turned, whole), 0.f);
    return turned;
}

void QXTurntable::onTouchMoved(const Touch& touch) {
    constexpr float tapReach = 10;
    const auto found = m_presses.find(touch.id);
    if (m_turning || found == m_presses.end()) return;
    const Press& press = found->second;
    if (!m_dragFinger && getTouchPos(touch).distance(press.start) > tapReach) startDrag(touch.id);
    if (m_dragFinger != touch.id) return;
    const float turned = diffRotation(touch, press);
    m_wheel->setRotation(m_startRotation + turned);
    for (const Carried& carried : m_carried) {
        if (Node* widget = carried.widget.get())
            widget->setRotation(carried.rotation - (carried.staysUpright ? turned : 0));
    }
}

void QXTurntable::onTouchEnded(const Touch& touch) {
    const Ref<QXSkillNode> button = letGo(touch);
    if (button) button->onTouchEnded(touch);
}

void QXTurntable::onTouchCancelled(const Touch& touch) {
    letGo(touch);
}

// Answers the button that has been tapped.
QXSkillNode* QXTurntable::letGo(const Touch& touch) {
    onTouchMoved(touch);  // a quick finger leaves without having told of its last stretch
    const auto found = m_presses.extract(touch.id);
    const bool wasDrag = found && m_dragFinger == touch.id;
    if (wasDrag) m_dragFinger.reset();
    if (found) releaseButtons();
    // The exchange also runs for a touch that came during a turn: its end clears m_turning, so the
    // next press is taken and stops the turn halfway.
    if (!isVisible() || std::exchange(m_turning, false) || !found) return nullptr;

    const Press& press = found.mapped();
    const float turned = wasDrag ? std::abs(diffRotation(touch, press)) : 0;
    // With an accuracy of 30, a drag of 20 swings back and the button still gets its tap; a drag
    // of 30 changes the page and the button gets none.
    const bool flips = wasDrag && turned >= m_accuracy;
    if (flips) m_page = m_page == 1 ? 0 : 1;
    if (turned > 0) {
        turnToPage(turned);
    } else if (!m_dragFinger) {
        // A tap that stopped a turn halfway finds m_dragging still set, so the wheel snaps here.
        // While another finger drags, the snap would tear the wheel from it.
        updateBtnVisible(false);
    }
    return flips ? nullptr : static_cast<QXSkillNode*>(press.button.get());
}

void QXTurntable::turnToPage(float turned) {
    // After a drag of 30 degrees, 60 / 180 gives a third of a second.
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
    // The snap goes by the rotation reached, so page 1 lasts only if m_turnRotation is at least
    // 68; from -60 the wheel would go back to 0.
    updateBtnVisible(false);
}
