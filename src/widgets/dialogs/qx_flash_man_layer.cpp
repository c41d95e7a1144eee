/*
 * Darkens the screen around a hole that shrinks onto a target. Both init functions first work out
 * the target's size, a point of it and where in the target that point lies, with y upwards; start
 * then builds the picture and sets the hole moving. ScalePlayOver marks the arrival and tells the
 * script, and from then on onTouchBegan lets a touch on the target through and removes the layer.
 */
#include "widgets/dialogs/qx_flash_man_layer.h"

#include <algorithm>

#include "engine/actions.h"
#include "engine/clipping.h"
#include "engine/view.h"
#include "lua/native.h"
#include "widgets/cpp_lua.h"
#include "widgets/pictures/qx_ui_sprite.h"

using engine::Size;
using engine::Vec2;

namespace {

constexpr const char* plainPicture = "6000100131";

Size screenSize() {
    return engine::View::getInstance().getWindowSize();
}

Size atLeast16(const Size& size) {
    return {std::max(size.width, 16.f), std::max(size.height, 16.f)};
}

// The scale at which a picture has this size.
Vec2 scaleFor(const Size& size, const QXUISprite& picture) {
    // The lower limit also keeps the division from meeting zero when the picture has no size.
    const Size own = atLeast16(picture.getContentSize());
    return {size.width / own.width, size.height / own.height};
}

}  // namespace

QXFlashManLayer::~QXFlashManLayer() {
    CppLua::getInstance().DelLayerNode(getRootLayerID());
}

bool QXFlashManLayer::init(engine::Node* target, int opacity, float seconds, const std::string& endFunction) {
    // The whole screen is the target unless the node is known to CppLua as a widget.
    m_targetSize = screenSize();
    m_targetPoint = Vec2(m_targetSize) / 2;
    if (CppLua::getInstance().GetNodeType(target) != ENT_NONE) {
        m_targetSize = atLeast16(widgets::sizeOf(*target));
        const Vec2 position =
            target->getParent() ? target->getParent()->toWorld(target->getPosition()) : target->getPosition();
        // Leads from the anchor to the middle: for a widget of 100 by 40 anchored at its lower
        // left corner it adds (50, 20).
        const Vec2 toMiddle = Vec2(0.5f, 0.5f) - target->getAnchorPoint();
        m_targetPoint = position + Vec2(toMiddle.x * m_targetSize.width, toMiddle.y * m_targetSize.height);
    }
    return start(opacity, seconds, endFunction);
}

bool QXFlashManLayer::init(const Vec2& corner, const Size& size, int opacity, float seconds,
                           const std::string& endFunction) {
    m_targetSize = atLeast16(size);
    // On a screen 640 high, a corner 100 from the top lies at y 540. The anchor (0, 1) below makes
    // this point the rectangle's upper left corner.
    m_targetPoint = {corner.x, screenSize().height - corner.y};
    m_pointInTarget = {0, 1};
    return start(opacity, seconds, endFunction);
}

bool QXFlashManLayer::start(int opacity, float seconds, const std::string& endFunction) {
    using namespace engine;
    if (!Layer::init()) return false;
    m_endLua = endFunction;
    setSwallowsTouches(true);
    setTouchEnabled(true);
    const Size screen = screenSize();

    QXUISprite* hole = QXUISprite::create(plainPicture);
    const Vec2 wholeScreen = scaleFor(screen, *hole), arrived = scaleFor(m_targetSize, *hole);
    hole->setAnchorPoint(m_pointInTarget);
    // With the same fraction as anchor and as place on the screen, the hole covers the screen
    // exactly at the start, whether it is held by its middle or its corner.
    hole->setPosition(screen.width * m_pointInTarget.x, screen.height * m_pointInTarget.y);
    hole->setScale(wholeScreen.x, wholeScreen.y);
    ClippingNode* clip = ClippingNode::create(hole);
    // Inverted, the clip draws the shade only outside the hole, so nothing is dark until the hole
    // shrinks.
    clip->setInverted(true);
    clip->setAlphaThreshold(0.5f);
    addChild(clip, 2, 1);

    QXUISprite* shade = QXUISprite::create(plainPicture);
    shade->setPosition(Vec2(screen) / 2);
    shade->setScale(static_cast<int>(screen.width / 64) + 1);
    shade->setOpacity(std::clamp(opacity, 0, 255));
    clip->addChild(shade, 0);

    // Zero or negative times become a tenth of a second.
    seconds = std::max(seconds, 0.1f);
    // Move and scale last equally long, so place and size arrive together, and the call comes
    // after both.
    hole->runAction(Sequence::create({Together::create({MoveTo::create(seconds, m_targetPoint),
                                                        ScaleTo::create(seconds, arrived.x, arrived.y)}),
                                      Call::create({this, &QXFlashManLayer::ScalePlayOver})}));
    return true;
}

Vec2 QXFlashManLayer::GeFlashManPoint() const {
    return {m_targetPoint.x, screenSize().height - m_targetPoint.y};
}

void QXFlashManLayer::ScalePlayOver() {
    // Set before the script is looked for, so that the target can be pressed even when there is
    // none.
    m_phase = Phase::arrived;
    if (m_endLua.empty()) return;
    const Vec2 point = GeFlashManPoint();
    LuaControl::GetInstance()->CallFunc(m_endLua, "%ui%i%i", getThisHandleID(),
                                        static_cast<int>(lua::toInteger(point.x)),
                                        static_cast<int>(lua::toInteger(point.y)));
}

bool QXFlashManLayer::onTouchBegan(const engine::Touch& touch) {
    // Steps back from the point to the target's lower left corner: for 100 by 40 that is (50, 20)
    // from the middle and (0, 40) from the upper left corner.
    const Vec2 fromCorner(m_pointInTarget.x * m_targetSize.width, m_pointInTarget.y * m_targetSize.height);
    const engine::Rect target(m_targetPoint - fromCorner, m_targetSize);
    if (m_phase != Phase::arrived || !target.contains(toNode(touch.location))) return true;
    // Only the first touch on the target gets through: during the short wait before removal the
    // phase is no longer arrived, so further touches are swallowed.
    m_phase = Phase::closing;
    runAction(engine::Sequence::create({engine::Delay::create(0.1f), engine::RemoveSelf::create()}));
    return false;
}
