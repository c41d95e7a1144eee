/*
 * Scrolls a column of rows under a finger, lets it glide on after the release and reports taps to
 * the derived class. The column hangs from the upper left corner of a clipping viewport, so its y
 * is the distance scrolled: 0 at the start, getEnd() at the end. Touches and glides move it
 * through scrollTo(), which lets MoveEnd() hide the rows out of view. On release the column either
 * returns within its ends or glides on with the measured speed, and then onTap() is called if the
 * finger stayed near its start. A derived class calls init() first, then resize() and
 * setColumnHeight() as its rows change.
 */
#include "widgets/lists/scrolling_frame.h"

#include <cmath>

#include "base/clock.h"
#include "engine/control.h"
#include "lua/script.h"
#include "widgets/pictures/qx_ui_sprite.h"
#include "widgets/touch_finger.h"

using engine::Size;
using engine::Touch;
using engine::Vec2;

// Cuts off the column's picture and its touches.
class ScrollingFrame::Viewport : public engine::Container {
public:
    bool init(ScrollingFrame* frame, engine::Node* column) {
        if (!Container::init()) return false;
        m_frame = frame;
        setAnchorPoint({0, 0});
        setClipping(true);
        m_top = Node::create();
        m_top->addChild(column);
        addChild(m_top);
        return true;
    }

private:
    // The corner follows the viewport's height, so after a resize the column's y still counts from
    // the top.
    void arrange() override { m_top->setPosition(0, storedContentSize().height); }

    // A control that lets its touch through to the frame isn't pressed by a finger that scrolls.
    void onInnerTouch(Control* inner, engine::TouchEvent event, const Touch& touch) override {
        if (event == engine::TouchEvent::moved && getParent() && m_frame->isDrag(touch)) inner->losePress();
        Container::onInnerTouch(inner, event, touch);
    }

    ScrollingFrame* m_frame = nullptr;  // its parent
    engine::Ref<engine::Node> m_top;    // the upper left corner, from which the column's position counts
};

// Scripts may remove what they like; the frame hears of it.
class ScrollingFrame::Column : public QXListNode {
public:
    bool init(ScrollingFrame* frame) {
        SetParentList(frame);
        setAnchorPoint({0, 1});
        return QXListNode::init(true);
    }
    void removeChild(Node* child, bool cleanup) override {
        // The frame is told before the removal, while the child still has its tag and its key.
        if (auto* frame = static_cast<ScrollingFrame*>(GetParentList())) frame->forget(child);
        QXListNode::removeChild(child, cleanup);
    }
    // Removes one child at a time so that the frame hears of each. The count is read anew every
    // time, because forgetting a header removes its items too.
    void removeAllChildren(bool cleanup) override {
        while (getChildrenCount() > 0) removeChild(getChildren().back(), cleanup);
    }
};

ScrollingFrame::ScrollingFrame(ENodeType kind) : WidgetIdentity(this, kind) {}

ScrollingFrame::~ScrollingFrame() = default;

bool ScrollingFrame::init(engine::Node* background, int backgroundTag, int boxOrder) {
    if (!Node::init()) return false;
    m_background = background;
    m_background->setAnchorPoint({0, 0});
    addChild(m_background, 0, backgroundTag);
    m_content = engine::make<Column>(this);
    m_viewport = engine::make<Viewport>(this, m_content.get());
    addChild(m_viewport, 2, backgroundTag + 1);
    m_selectionBox = QXUISprite::create();
    // A child of the column, so the box scrolls along with the rows it marks.
    m_content->addChild(m_selectionBox, boxOrder, 2);
    loadSelectionBox("6000100073", 100, boxOrder);

    auto* listener = engine::TouchListener::create();
    listener->swallows = true;
    listener->began = {this, &ScrollingFrame::onTouchBegan};
    listener->moved = {this, &ScrollingFrame::onTouchMoved};
    listener->ended = {this, &ScrollingFrame::onTouchEnded};
    listener->cancelled = {this, &ScrollingFrame::onTouchCancelled};
    addTouchListener(listener);
    return true;
}

void ScrollingFrame::resize(const Size& size, float border) {
    // A frame smaller than its borders gets an empty viewport, not a negative one: a width of 3
    // with a border of 2 gives 0.
    const Size inner{std::max(size.width - 2 * border, 0.f), std::max(size.height - 2 * border, 0.f)};
    setContentSize(size);
    m_background->setContentSize(size);
    m_viewport->setContentSize(inner);
    m_viewport->setPosition(border, border);
    m_content->setContentSize(inner);
    // A running glide would carry the column away from the start again.
    stopGlide();
    m_content->setPosition(0, 0);
}

void ScrollingFrame::SetBacksetOpacity(int opacity) {
    m_background->setOpacity(std::clamp(opacity, 0, 255));
}

// The selection box.

void ScrollingFrame::loadSelectionBox(const std::string& picture, int opacity, int order) {
    m_selectionBox->loadPIR(picture);
    m_selectionBox->setOpacity(static_cast<uint8_t>(opacity));
    m_selectionBox->setOrder(order);
    m_selectionBox->setAnchorPoint({0, 0});
    m_selectionBox->setVisible(false);
}

void ScrollingFrame::placeBox(QXUISprite& box, const engine::Node& item, const Size& size) {
    box.setSize(size);
    // With the row's own anchor and position the box lines up with it even where it is wider. Both
    // have to be children of the same node.
    box.setAnchorPoint(item.getAnchorPoint());
    box.setPosition(item.getPosition());
    box.setVisible(true);
}

// The column.

void ScrollingFrame::setColumnHeight(int height) {
    // The column is never lower than the frame, so a short list starts at the top and has nowhere
    // to scroll.
    const float least = std::trunc(getContentSize().height);
    m_content->setContentSize(
        {m_content->getContentSize().width, std::max(static_cast<float>(height), least)});
}

// A column of 900 in a frame of 300 ends at 600.
float ScrollingFrame::getEnd() const {
    return std::max(0.f, std::trunc(m_content->getContentSize().height - getContentSize().height));
}

// The visible part in the column's own coordinates, which count from its bottom. At y 100, a
// column of 900 in a frame of 300 shows 500 to 800.
ScrollingFrame::Span ScrollingFrame::getView() const {
    const float top = m_content->getContentSize().height - m_content->getPositionY();
    return {top - getContentSize().height, top};
}

void ScrollingFrame::cull(engine::Node& row, const Span& view) {
    const float height = widgets::sizeOf(row).height;
    const float bottom = row.getPositionY() - row.getAnchorPoint().y * height;
    // A row that is partly in view stays: with a view from 500 to 800, one from 780 to 840 is
    // shown and one from 810 to 850 isn't.
    row.setVisible(bottom <= view.top && bottom + height >= view.bottom);
}

// Leaves a glide running, as update() and keepWithinEnd() need. moveTo() is the one that ends it.
void ScrollingFrame::scrollTo(float y) {
    m_content->setPosition(0, y);
    MoveEnd();
}

void ScrollingFrame::moveTo(float y) {
    stopGlide();
    scrollTo(y);
}

// A column that may be dragged beyond its ends isn't moved while a finger is on it, or a tap that closes a
// menu would end on another row. It moves back on the release.
void ScrollingFrame::keepWithinEnd() {
    if (m_givesWay && isTouching()) return MoveEnd();
    // Both ends of a glide are limited, or its next step would take the column past its new,
    // nearer end.
    if (m_glide) {
        m_glide->from = std::min(m_glide->from, getEnd());
        m_glide->to = std::min(m_glide->to, getEnd());
    }
    scrollTo(std::min(GetCurPos().y, getEnd()));
}

void ScrollingFrame::MoveToTop() {
    moveTo(0);
}

void ScrollingFrame::MoveToDown() {
    moveTo(getEnd());
}

// Movements after a release.

bool ScrollingFrame::BackOutsidePos() {
    // The result tells onTouchEnded() that the way back is under way, so no glide is started on
    // top of it.
    const float y = GetCurPos().y, inside = std::clamp(y, 0.f, getEnd());
    if (inside != y) glideTo(inside, 0.2f, false);
    return inside != y;
}

// As far as the finger would have gone in a second.
void ScrollingFrame::AutoMove() {
    // The speed is in pixels per millisecond. At 0.5 and y 100 the goal is 600, or the end if that
    // comes earlier.
    if (m_speed != 0) glideTo(std::clamp(GetCurPos().y + std::trunc(m_speed * 1000), 0.f, getEnd()), 1, true);
}

void ScrollingFrame::StopMoveFrame() {
    m_lastStep = 0;
    m_speed = 0;
    stopGlide();
}

void ScrollingFrame::glideTo(float y, float seconds, bool slowsDown) {
    // Replaces a running glide and starts from where the column is now.
    m_glide = Glide{GetCurPos().y, y, seconds, slowsDown};
    startUpdates();
}

void ScrollingFrame::stopGlide() {
    m_glide.reset();
    stopUpdates();
}

void ScrollingFrame::update(float seconds) {
    if (!m_glide) return;
    m_glide->elapsed += seconds;
    // The last step lands exactly on the goal and ends the glide, whatever the length of the
    // frames.
    if (m_glide->elapsed >= m_glide->seconds) return moveTo(m_glide->to);
    const float time = m_glide->elapsed / m_glide->seconds;
    // Slowing down covers half of the way in the first tenth of the time, as 1 - 2^-1 is 0.5, and
    // about 97 percent by the middle. The other kind moves evenly.
    scrollTo(std::round(
        std::lerp(m_glide->from, m_glide->to, m_glide->slowsDown ? 1 - std::exp2(-10 * time) : time)));
}

// Touches.

bool ScrollingFrame::takesTouches() const {
    return m_canTouch && isShown();
}

bool ScrollingFrame::onTouchBegan(const Touch& touch) {
    if (!takesTouches()) return false;
    if (!hitText(touch.location)) {
        // A touch outside is claimed only if a script wants to hear of it; otherwise it is left to
        // others.
        if (m_outsideLua.empty()) return false;
        m_outsideFinger = touch.id;
        return true;
    }
    if (engine::Control::isCutOff(this, touch.location)) return false;
    // A finger put down halts the glide and clears the old speed.
    StopMoveFrame();
    m_finger = touch.id;
    m_follows = true;
    // Measured in the frame, not in the column, which itself moves under the finger.
    m_startY = m_lastY = toNode(touch.location).y;
    m_lastMoveTime = getCurSysTime();
    widgets::showTouchFinger(true);
    return true;
}

void ScrollingFrame::onTouchMoved(const Touch& touch) {
    if (touch.id != m_finger || !m_follows || !isVisible()) return;
    const Vec2 delta = touch.location - touch.previous;
    if (std::abs(delta.x) < 1 && std::abs(delta.y) < 1) {
        // Less than a pixel on both axes doesn't scroll, and the time for the speed starts anew.
        // The way isn't lost, as m_lastY stays and the next step includes it.
        m_lastMoveTime = getCurSysTime();
        m_speed = 0;
        return;
    }
    // What is left of a pixel counts for the next step, so the column stays under the finger.
    m_lastStep = static_cast<int>(toNode(touch.location).y - m_lastY);
    m_lastY += m_lastStep;
    const float wanted = GetCurPos().y + m_lastStep;
    const float y = m_givesWay ? wanted : std::clamp(wanted, 0.f, getEnd());
    scrollTo(y);
    if (y == wanted) {
        measureSpeed();
    } else {
        m_speed = 0;
    }
}

void ScrollingFrame::measureSpeed() {
    const uint32_t now = getCurSysTime();
    // The difference is unsigned and so stays right when the clock wraps around.
    const uint32_t passed = now - std::exchange(m_lastMoveTime, now);
    // Two events in the same millisecond keep the former speed instead of dividing by zero. The
    // cast comes first, or a step of -8 would be turned into a huge unsigned number.
    if (passed != 0) m_speed = static_cast<float>(m_lastStep) / passed;
}

bool ScrollingFrame::isDrag(const Touch& touch) const {
    constexpr float tapReach = 50;
    // Only the height between start and present place counts, so a finger that comes back ends in
    // a tap. From 200, a move to 150 is a drag and one to 151 isn't.
    return touch.id == m_finger && m_follows && std::abs(toNode(touch.location).y - m_startY) >= tapReach;
}

void ScrollingFrame::onTouchEnded(const Touch& touch) {
    if (touch.id == m_outsideFinger) {
        m_outsideFinger.reset();
        if (isVisible()) callWithHandle(m_outsideLua);
        return;
    }
    if (touch.id != m_finger) return;
    // Asked before the finger is given up, since isDrag() needs both m_finger and m_follows.
    const bool isTap = !isDrag(touch);
    m_finger.reset();
    // If the finger was no longer followed, because an item is carried for example, there is
    // neither a glide nor a tap.
    if (!std::exchange(m_follows, false) || !isVisible()) return;
    m_lastRelease = touch;
    measureSpeed();
    if (!BackOutsidePos()) AutoMove();
    // Comes last, when the touch is fully dealt with, because what it calls may change the rows or
    // the frame.
    if (isTap) onTap(touch.location);
}

void ScrollingFrame::onTouchCancelled(const Touch& touch) {
    if (touch.id == m_outsideFinger) m_outsideFinger.reset();
    if (touch.id != m_finger) return;
    m_finger.reset();
    m_follows = false;
    // A cancelled touch gives no tap and no glide onwards, but a column dragged beyond its ends
    // still has to come back.
    BackOutsidePos();
}

void ScrollingFrame::onExit() {
    // A finger that is down when the frame leaves the scene must not count as held when it
    // returns.
    m_finger.reset();
    m_outsideFinger.reset();
    Node::onExit();
}

bool ScrollingFrame::isDoubleTap() {
    constexpr uint32_t pause = 250;
    const uint32_t now = getCurSysTime();
    // Each call stores its time, so it may be asked once per tap. Taps at 1000, 1200 and 1400 give
    // no, yes and yes, as the third is compared with the second.
    const std::optional<uint32_t> before = std::exchange(m_lastTapTime, now);
    return before && now - *before <= pause;
}

bool ScrollingFrame::isOnRow(const engine::Node& row, const Size& size, const Vec2& world) {
    const Vec2 anchor = row.getAnchorPoint();
    // The place counts from the row's anchor: a size of 200 by 40 anchored at the middle reaches
    // from -100, -20 to 100, 20. The size is passed in, so a row can be hit beyond its own width.
    return engine::Rect(-anchor.x * size.width, -anchor.y * size.height, size.width, size.height)
        .contains(row.toNodeFromAnchor(world));
}

void ScrollingFrame::callWithHandle(const std::string& function) const {
    if (!function.empty()) LuaControl::GetInstance()->CallFunc(function, "%ui", getThisHandleID());
}
