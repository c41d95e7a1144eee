/*
 * One picture makes a whole button here: an inner menu item draws its normal, pressed and disabled
 * looks, and the button around it hands on presses, opacity, size and the enabled state. A
 * cool-down disables the button and sweeps a mask over it, and a callback at the end of the sweep
 * enables it again. A press may first have to pass a test against the picture's outline. A release
 * is first offered to the pictures registered for it. The script's click function and dragging
 * both depend on the touch callback that setLuaClickEvent sets.
 */
#include "widgets/controls/qx_button_ex.h"

#include <algorithm>

#include "base/node_helpers.h"
#include "base/pictures.h"
#include "lua/script.h"
#include "widgets/controls/qx_normal_progress_timer.h"
#include "widgets/cpp_lua.h"
#include "widgets/pictures/qx_ui_sprite.h"

using engine::Size;
using engine::Sprite;
using engine::Touch;
using engine::TouchEvent;
using engine::Vec2;

bool QXMenuItem::init(const std::string& picture, bool grayMode) {
    return MenuItem::init() && initWithImage(picture, grayMode);
}

bool QXMenuItem::initWithImage(const std::string& picture, bool grayMode) {
    // An unknown picture still counts as success: the item keeps its mode and whatever images it
    // had, none at first.
    engine::Frame* frame = AtlasPicture::find(picture);
    if (!frame) return true;
    m_grayMode = grayMode;
    Sprite* pressed = Sprite::create(frame);
    Sprite* disabled = Sprite::create(frame);
    if (grayMode) {
        // The pressed picture is laid over the normal one as source + target × (1 − source): 0.5
        // over 0.5 gives 0.75, so it brightens without passing 1.
        constexpr int one = 2, oneMinusSourceColor = 4;
        pressed->setBlend({getGLDefine(one), getGLDefine(oneMinusSourceColor)});
        disabled->setGray(true);
    }
    setImages(Sprite::create(frame), pressed, disabled);
    return true;
}

// In the grey mode the pressed picture lights up the usual one.
void QXMenuItem::selected() {
    MenuItem::selected();
    // Comes after the base call to have the last word on whether the normal picture shows; the
    // pressed one needs it underneath.
    if (m_grayMode && isEnabled() && getNormalImage()) getNormalImage()->setVisible(true);
}

// The point is in the item's own coordinates. The rectangle rules out distant points before the
// polygon is walked, and a picture without an outline is never hit.
bool QXMenuItem::isTouchTest(const Vec2& point) const {
    const auto* picture = static_cast<const Sprite*>(getSelectedImage());
    const engine::Polygon* outline = picture ? picture->getPolygon().get() : nullptr;
    return outline && outline->rect.contains(point) && PointInThisPolygon(*outline, point);
}

// The button.

QXButtonEx* QXButtonEx::create(const std::string& picture) {
    auto* button = engine::make<QXButtonEx>();
    button->initWithImage(picture, true);
    return button;
}

QXButtonEx::QXButtonEx() {
    setKind(nodeType);
}

QXButtonEx::~QXButtonEx() = default;

bool QXButtonEx::init() {
    if (!QXClippingNode::init()) return false;
    setTouchEnabled(true);
    return true;
}

// Replaces the item itself, so the new one has to be given the button's opacity, and the button is
// enabled again.
bool QXButtonEx::initWithImage(const std::string& picture, bool grayMode) {
    if (m_picture) removeProtectedChild(m_picture);
    addProtectedChild(m_picture = QXMenuItem::create(picture, grayMode));
    m_picture->setOpacity(getOpacity());
    setEnabled(true);
    setContentSize(m_picture->getContentSize());
    return true;
}

void QXButtonEx::setImage(const std::string& picture, bool grayMode) {
    if (!m_picture) return static_cast<void>(initWithImage(picture, grayMode));
    m_picture->initWithImage(picture, grayMode);
    arrange();
}

void QXButtonEx::setSize(const Size& size) {
    setContentSize(size);
}

void QXButtonEx::arrange() {
    const Size size = getContentSize();
    if (m_mask) m_mask->setPosition(Vec2(size) / 2);
    if (!m_picture) return;
    m_picture->setPosition(Vec2(size) / 2);
    // A picture of 50 by 50 in a button of 100 by 80 is scaled by 2 and 1.6. An empty picture is
    // left alone, as its size is the divisor. The mask is only centred.
    const Size own = m_picture->getContentSize();
    if (own.width > 0 && own.height > 0)
        m_picture->setScale(size.width / own.width, size.height / own.height);
}

// Until it is given a shape all of it is seen.
void QXButtonEx::visit(engine::Renderer& renderer) {
    if (hasShape()) {
        QXClippingNode::visit(renderer);
    } else {
        // Names Control to step over the clipping of the direct base class.
        Control::visit(renderer);
    }
}

void QXButtonEx::setOpacity(uint8_t opacity) {
    QXClippingNode::setOpacity(opacity);
    if (m_picture) m_picture->setOpacity(opacity);
}

void QXButtonEx::setEnabled(bool enabled) {
    QXClippingNode::setEnabled(enabled);
    if (m_picture) m_picture->setEnabled(enabled);
}

void QXButtonEx::onPressStateChangedToNormal() {
    if (m_picture) m_picture->unselected();
}

void QXButtonEx::onPressStateChangedToPressed() {
    if (m_picture) m_picture->selected();
}

// The cool-down.

void QXButtonEx::setCDTimeMask(const std::string& picture) {
    if (m_cools) CoolDownCallBack();  // the old mask would have ended it
    if (m_mask) removeProtectedChild(m_mask);
    m_mask = QXNormalProgressTimer::create(picture);
    m_mask->setVisible(false);
    addProtectedChild(m_mask, 1);
    arrange();
}

void QXButtonEx::setCDTime(float length, float remaining) {
    if (!m_mask) return;
    m_coolDown = length;
    // Stopping the mask's actions also drops the callback at their end, so it is called by hand;
    // otherwise m_cools would stay set and runCDTime would return at once.
    m_mask->stopAllActions();
    CoolDownCallBack();
    if (remaining > 0) runCDTime(remaining);
}

void QXButtonEx::runCDTime(float remaining) {
    if (m_cools || m_coolDown <= 0 || !m_mask) return;
    if (remaining <= 0) remaining = m_coolDown;
    // With 3 seconds left of 10 the mask starts at 30 percent and reaches 0 after those 3 seconds.
    const float percent = remaining / m_coolDown * 100;
    m_cools = true;
    setEnabled(false);
    m_mask->setVisible(true);
    m_mask->setType(engine::ProgressTimer::Type::radial);
    m_mask->setReverseDirection(true);
    m_mask->setPercentage(percent);
    m_mask->runAction(
        engine::Sequence::create({engine::ProgressFromTo::create(remaining, percent, 0),
                                  engine::Call::create({this, &QXButtonEx::CoolDownCallBack})}));
}

// Uses the mask unchecked: m_cools is only set once there is one, and setCDTime has tested for it.
void QXButtonEx::CoolDownCallBack() {
    m_cools = false;
    m_mask->setVisible(false);
    setEnabled(true);
}

// Touches.

void QXButtonEx::setLuaClickEvent(const std::string& function) {
    m_clickLua = function;
    setTouchCallback({this, &QXButtonEx::onTouchEvent});
}

void QXButtonEx::AddNodeEvent(QXUISprite* picture, const std::string& function) {
    if (!picture) return;
    // A picture registered again gets the new function in place of the old one and moves to the
    // end of the search.
    std::erase_if(m_nodeEvents, [&](const auto& event) { return event.first.get() == picture; });
    m_nodeEvents.emplace_back(picture, function);
}

bool QXButtonEx::onTouchBegan(const Touch& touch) {
    if (!canPress(touch.location)) return false;
    // The touch is converted by the inner item, not the button, so that the item's scale is taken
    // out before the outline is tested.
    if (m_alphaTest && m_picture && !m_picture->isTouchTest(m_picture->toNode(touch.location))) return false;
    beginPress(touch);
    return true;
}

void QXButtonEx::onTouchMoved(const Touch& touch) {
    // Measured from the start of the touch, so steps don't add up errors: an origin of (50, 50)
    // and a finger moved from (100, 100) to (130, 90) give (80, 40).
    if (m_dragOrigin) setPosition(*m_dragOrigin + touch.location - touch.start);
    QXClippingNode::onTouchMoved(touch);
}

void QXButtonEx::onTouchEnded(const Touch& touch) {
    const std::string function = findNodeEvent(touch.location);
    if (function.empty()) return QXClippingNode::onTouchEnded(touch);
    // The press ends as a cancel, not as a release, before the picture's function runs.
    onTouchCancelled(touch);
    LuaControl::GetInstance()->CallFunc(function, "");
}

std::string QXButtonEx::findNodeEvent(const Vec2& world) const {
    const Size size = getContentSize();
    // The button counts as a circle here. At a width of 100 a finger less than 51 from the centre
    // is still on it, since the distance is cut to a whole number, while a corner of a square one
    // is outside.
    if (static_cast<int>(toNode(world).distance(Vec2(size) / 2)) <= size.width / 2) return "";
    for (const auto& [pointer, function] : m_nodeEvents) {
        const auto* picture = CppLua::getInstance().cast<QXUISprite>(pointer.get());
        // Empty names are passed over because the caller reads an empty result as no picture hit.
        if (picture && !function.empty() && picture->containsWorldPoint(world)) return function;
    }
    return "";
}

void QXButtonEx::onTouchEvent(engine::Control*, TouchEvent event) {
    constexpr int draggedOrder = 100;
    if (event == TouchEvent::moved) return;
    // Whatever ends the press, a cancel too, ends the drag and restores the order.
    if (std::exchange(m_dragOrigin, std::nullopt)) setOrder(0);
    if (event != TouchEvent::cancelled && !m_clickLua.empty()) {
        LuaControl::GetInstance()->CallFunc(m_clickLua, "%ll%i", CppLua::keyOf(this),
                                            static_cast<int>(event));
    }
    // Tested after the script's call, so a script can still switch dragging on or off for this
    // very press.
    if (event == TouchEvent::began && m_touchMove) {
        m_dragOrigin = getPosition();
        setOrder(draggedOrder);
    }
}
