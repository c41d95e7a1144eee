/*
 * Moves an inner node under a clipped view by finger, fling or jump, and builds rows and pages on
 * that. The position is kept as m_offset, counted right and down from the upper left corner, while
 * nodes count upwards, so y changes its meaning wherever the two meet. Touches come from the
 * view's own listener or, through onInnerTouch, from a pressed control inside; on release
 * handleReleaseLogic picks a target, scrollTo stores it and the advance timer carries it out.
 * ListView lays its items out again before each visible draw, and PageView replaces the release
 * step so that it ends on a page.
 */
#include "engine/scroll_view.h"

#include <algorithm>

#include "engine/renderer.h"

namespace engine {

static constexpr float slack = 10;        // a finger that moves less stays a tap
static constexpr float flingTime = 1.2f;  // seconds until a fling comes to rest
static constexpr float backTime = 0.3f;   // from beyond an end
static constexpr float overshoot = 60;    // how far a fling may run beyond an end
static constexpr float barWidth = 4;

bool ScrollView::init() {
    if (!Container::init()) return false;
    m_inner = Node::create();
    m_inner->setOpacityReachesChildren(true);
    // Added as a protected child because addChild of this class hands its node on to m_inner.
    addProtectedChild(m_inner);
    setTouchEnabled(true);
    return true;
}

// The inner area.

void ScrollView::arrange() {
    if (m_inner) setInnerSize(getInnerSize());  // else not initialised yet
}

void ScrollView::setInnerSize(const Size& size) {
    const Size& view = storedContentSize();
    Size inner{std::max(size.width, view.width), std::max(size.height, view.height)};
    m_inner->setContentSize(inner);
    // During a drag or an automatic scroll the offset may lie beyond an end. ListView comes here
    // on each visible draw, so clamping then would cut off the bounce.
    if (!m_dragged && !m_scroll.running) m_offset = withinEnds(m_offset);
    // Puts the inner area's upper edge at the view's upper edge when the offset is 0. With a view
    // 100 high and an inner area of 300, offset 0 gives y = -200 and the greatest offset, 200,
    // gives y = 0.
    m_inner->setPosition(-m_offset.x, view.height - inner.height + m_offset.y);
}

Vec2 ScrollView::withinEnds(const Vec2& offset) const {
    Size view = storedContentSize(), inner = getInnerSize();
    return {std::clamp(offset.x, 0.f, std::max(0.f, inner.width - view.width)),
            std::clamp(offset.y, 0.f, std::max(0.f, inner.height - view.height))};
}

// The delta is the way of the content in node coordinates. Content that moves right uncovers what
// lies on the left, so x lowers the offset; content that moves up uncovers what lies below, so y
// raises it.
void ScrollView::moveInnerContainer(const Vec2& delta, bool canBounce) {
    m_offset += Vec2(-delta.x, delta.y);
    if (!canBounce) m_offset = withinEnds(m_offset);
    m_inner->setPosition(-m_offset.x, storedContentSize().height - getInnerSize().height + m_offset.y);
}

void ScrollView::jumpTo(const Vec2& offset) {
    stopScrolling();
    Vec2 way = withinEnds(offset) - m_offset;
    moveInnerContainer({-way.x, way.y}, false);
}

void ScrollView::jumpToTop() {
    jumpTo({m_offset.x, 0});
}
void ScrollView::jumpToBottom() {
    // The inner height is more than the greatest offset, and withinEnds in jumpTo cuts it down:
    // 300 becomes 200 in a view 100 high.
    jumpTo({m_offset.x, getInnerSize().height});
}
void ScrollView::jumpToLeft() {
    jumpTo({0, m_offset.y});
}
void ScrollView::jumpToRight() {
    jumpTo({getInnerSize().width, m_offset.y});
}

void ScrollView::addChild(Node* child, int order, int tag) {
    m_inner->addChild(child, order, tag);
    arrange();
}

void ScrollView::addChild(Node* child, int order, const std::string& name) {
    m_inner->addChild(child, order, name);
    arrange();
}

void ScrollView::removeChild(Node* child, bool cleanup) {
    m_inner->removeChild(child, cleanup);
    arrange();
}

void ScrollView::removeAllChildren(bool cleanup) {
    m_inner->removeAllChildren(cleanup);
    arrange();
}

// The finger.

Vec2 ScrollView::alongDirection(const Vec2& way) const {
    bool across = m_direction == Direction::horizontal || m_direction == Direction::both;
    bool upDown = m_direction == Direction::vertical || m_direction == Direction::both;
    return {across ? way.x : 0, upDown ? way.y : 0};
}

// The finger must go more than the slack along the view's direction, and at least as far along it
// as across it. In a vertical view a way of (8, 12) is a drag, while (15, 12) is not. With
// Direction::none the used part is zero, so there is never a drag.
bool ScrollView::isDrag(const Touch& touch) const {
    Vec2 way = toNode(touch.location) - toNode(touch.start);
    Vec2 used = alongDirection(way);
    return used.length() > slack && used.length() >= (way - used).length();
}

bool ScrollView::onTouchBegan(const Touch& touch) {
    if (!Container::onTouchBegan(touch)) return false;
    stopScrolling();
    m_finger = touch.id;
    m_dragged = false;
    m_moved = m_speed = {};
    // While the finger is down and nothing scrolls, the timer serves to measure the finger's
    // speed.
    startTimer({this, &ScrollView::advance});
    return true;
}

void ScrollView::onTouchMoved(const Touch& touch) {
    Vec2 before = touch.previous;
    if (touch.id == m_finger && !m_dragged && isDrag(touch)) {
        m_dragged = true;
        before = touch.start;  // the content catches up with the finger's whole way
        if (m_pressedInside) m_pressedInside->losePress();
    }
    Container::onTouchMoved(touch);  // a view around this one may take the finger
    // Tested only after the call above, because losePress ends in letGo, which resets both fields
    // when the finger is taken away.
    if (touch.id != m_finger || !m_dragged) return;
    Vec2 way = alongDirection(toNode(touch.location) - toNode(before));
    // Counts the whole way, before it is halved beyond an end, so the measured speed stays that of
    // the finger.
    m_moved += way;
    if (m_bounces && m_offset != withinEnds(m_offset)) way = way * 0.5f;
    moveInnerContainer(way, m_bounces);
}

void ScrollView::onTouchEnded(const Touch& touch) {
    Container::onTouchEnded(touch);
    if (touch.id == m_finger) letGo();
}

void ScrollView::onTouchCancelled(const Touch& touch) {
    Container::onTouchCancelled(touch);
    if (touch.id == m_finger) letGo();
}

void ScrollView::letGo() {
    m_finger = noFinger;
    m_dragged = false;
    m_pressedInside = nullptr;
    handleReleaseLogic();
}

void ScrollView::losePress() {
    Container::losePress();
    if (m_pressedInside) m_pressedInside->losePress();
    // Without speed letGo can't start a fling, but content beyond an end still goes back.
    m_speed = {};
    if (m_finger != noFinger) letGo();
}

void ScrollView::onExit() {
    // Resets the fields directly instead of through letGo, which could start a movement in a view
    // that is leaving.
    m_finger = noFinger;
    m_dragged = false;
    m_pressedInside = nullptr;
    Container::onExit();
}

void ScrollView::onInnerTouch(Control* inner, TouchEvent event, const Touch& touch) {
    if (!isTouchEnabled()) return Container::onInnerTouch(inner, event, touch);
    if (event == TouchEvent::began) {
        // When the inner control doesn't swallow the touch, onTouchBegan is called for it later anyway.
        if (!inner->isSwallowsTouches() || onTouchBegan(touch)) m_pressedInside = inner;
        return;
    }
    // Only the control that was accepted at the start may move this view. One that swallows its
    // touches keeps them from the view's own listener, so they are passed on by hand below; for
    // the others the listener does the work, and passing them on would count each way twice.
    if (m_pressedInside != inner) return;
    if (event != TouchEvent::moved) m_pressedInside = nullptr;
    if (!inner->isSwallowsTouches()) return;
    if (event == TouchEvent::ended) return onTouchEnded(touch);
    if (event == TouchEvent::cancelled) return onTouchCancelled(touch);
    // An inner control that holds on to the touch, such as a scroll view being dragged itself,
    // leaves this one at rest.
    if (!inner->keepsTouch()) onTouchMoved(touch);
}

// The movement by itself.

void ScrollView::handleReleaseLogic() {
    Vec2 inside = withinEnds(m_offset);
    if (inside != m_offset) return scrollTo(inside, backTime);
    if (!m_inertia || m_speed.length() < 20) return;
    // The movement slows down from the finger's speed, which its curve has at the start.
    Vec2 way = Vec2(-m_speed.x, m_speed.y) * (flingTime / 5);
    // Splits the target into the part within the ends and the rest, of which at most the overshoot
    // is kept. From offset 100 with a way of 240 and the end at 200, the target 340 becomes 260
    // when bouncing and 200 otherwise.
    Vec2 end = withinEnds(m_offset + way), beyond = m_offset + way - end;
    float room = m_bounces ? overshoot : 0;
    end += Vec2(std::clamp(beyond.x, -room, room), std::clamp(beyond.y, -room, room));
    // Time shrinks with the way, which keeps the starting speed. A speed of 1000 gives a way of
    // 240; cut to 160 it takes 0.8 s, and the curve starts at 5 * 160 / 0.8 = 1000 again.
    scrollTo(end, flingTime * (end - m_offset).length() / way.length());
}

void ScrollView::scrollTo(const Vec2& offset, float seconds, bool slowsDown) {
    // A way of 0.01 or less counts as no movement, and onScrollDone then runs before this call
    // returns.
    m_scroll = {m_offset, offset, seconds, slowsDown, 0, (offset - m_offset).length() > 0.01f};
    if (m_scroll.running) {
        startTimer({this, &ScrollView::advance});
    } else {
        onScrollDone();
    }
}

void ScrollView::advance(float seconds) {
    if (m_pressedInside && !m_pressedInside->isEntered()) {
        // The pressed control has left the scene. If it swallowed the touch, no end will be reported here.
        const Ref<Control> gone = std::exchange(m_pressedInside, nullptr);
        if (gone->isSwallowsTouches()) letGo();
    }
    if (!m_scroll.running) {
        if (m_finger == noFinger) return stopTimer({this, &ScrollView::advance});
        // Blends the new speed in by the length of the frame, a third at 1/60 s, and fully from
        // 0.05 s on. A finger that rests before it lifts adds zeros, so the speed fades and no
        // fling follows.
        if (seconds > 0) m_speed = m_speed.lerp(m_moved / seconds, std::min(1.f, seconds / 0.05f));
        m_moved = {};
        return;
    }
    m_scroll.elapsed += seconds;
    bool atEnd = m_scroll.elapsed >= m_scroll.seconds;
    float part = atEnd ? 1 : m_scroll.elapsed / m_scroll.seconds;
    // Half the time already covers 1 - 0.5^5, about 97 percent of the way.
    if (m_scroll.slowsDown) part = 1 - std::pow(1 - part, 5.f);
    Vec2 way = m_scroll.from.lerp(m_scroll.to, part) - m_offset;
    // Cleared before the move, so that a scroll started during moveInnerContainer isn't switched
    // off. Otherwise the last step calls scrollTo once more: it leads back from beyond an end, or
    // finds no way to go and reports onScrollDone.
    m_scroll.running = !atEnd;
    moveInnerContainer({-way.x, way.y}, m_bounces);
    // Another one may have been started meanwhile.
    if (atEnd && !m_scroll.running) scrollTo(withinEnds(m_offset), backTime);
}

// Drawing.

void ScrollView::visit(Renderer& renderer) {
    if (!isVisible()) return;
    renderer.beginClip(getWorldTransform().apply(Rect({}, storedContentSize())), getGlobalOrder());
    Control::visit(renderer);
    if (m_showsBars && m_barOpacity > 0) drawBars(renderer);
    renderer.endClip();
}

void ScrollView::drawBars(Renderer& renderer) const {
    renderer.setGlobalOrder(getGlobalOrder());
    Size view = storedContentSize(), inner = getInnerSize();
    Color4 color = Color4({90, 90, 90}, m_barOpacity).premultiplied();
    auto draw = [&](const Rect& bar) {
        const Transform& world = getWorldTransform();
        Vertex* corner = renderer.addQuad({});
        for (float y : {bar.minY(), bar.maxY()}) {
            for (float x : {bar.minX(), bar.maxX()}) {
                Vec2 at = world.apply(Vec2(x, y));
                *corner++ = {at.x, at.y, 0, color, 0, 0};
            }
        }
    };
    if (inner.height > view.height) {
        float length = view.height - 2 * m_barOffset.y, scale = length / inner.height;
        // The track is the view's height less the bar offset at both ends. With a view of 100, an
        // offset of 4 and an inner height of 400, the scale is 92 / 400 = 0.23 and the bar is 23
        // long; it starts at y = 73 at the top and at y = 4 at the bottom.
        draw({view.width - m_barOffset.x - barWidth,
              m_barOffset.y + length - (m_offset.y + view.height) * scale, barWidth, view.height * scale});
    }
    if (inner.width > view.width) {
        float scale = (view.width - 2 * m_barOffset.x) / inner.width;
        draw({m_barOffset.x + m_offset.x * scale, m_barOffset.y, view.width * scale, barWidth});
    }
}

// Lists.

Node* ListView::getItem(size_t index) const {
    const Children& items = getInnerContainer()->getChildren();
    return index < items.size() ? items[index].get() : nullptr;
}

void ListView::setSpacing(float spacing) {
    m_spacing = spacing;
    arrange();
}

void ListView::remedyLayoutParameter(Node* item) {
    item->setPlacedByCorner(true);
}

void ListView::arrange() {
    if (!getInnerContainer()) return;  // not initialised yet
    bool across = getDirection() == Direction::horizontal;
    const Children& items = getInnerContainer()->getChildren();
    Size view = storedContentSize();
    // The test for an empty list matters, since size() - 1 is unsigned and would wrap round.
    float length = items.empty() ? 0 : m_spacing * (items.size() - 1);
    for (Node* item : items) {
        remedyLayoutParameter(item);
        length += across ? item->getContentSize().width : item->getContentSize().height;
    }
    // Must come before the placing, because a vertical row hangs from the inner height, which is
    // at least the view's. Two items of 50 with a spacing of 10 in a view of 300 land at y = 250
    // and 190, at the top.
    setInnerSize(across ? Size{length, view.height} : Size{view.width, length});
    float place = across ? 0 : getInnerSize().height;
    for (Node* item : items) {
        Size size = item->getContentSize();
        if (across) {
            item->setPosition(place, (view.height - size.height) / 2);
            place += size.width + m_spacing;
        } else {
            place -= size.height;
            item->setPosition((view.width - size.width) / 2, place);
            place -= m_spacing;
        }
    }
}

// Items may have changed their size.
void ListView::visit(Renderer& renderer) {
    if (isVisible()) arrange();
    ScrollView::visit(renderer);
}

// Pages.

bool PageView::init() {
    if (!ListView::init()) return false;
    setDirection(Direction::horizontal);
    setScrollBarEnabled(false);
    return true;
}

void PageView::remedyLayoutParameter(Node* page) {
    page->setContentSize(storedContentSize());
    ListView::remedyLayoutParameter(page);
}

float PageView::along(const Vec2& vector) const {
    return getDirection() == Direction::horizontal ? vector.x : vector.y;
}

Vec2 PageView::getOffsetOf(int index) const {
    Node* page = getItem(index);
    if (!page) return {};
    float top = page->getPositionY() + page->getContentSize().height;
    return getDirection() == Direction::horizontal ? Vec2(page->getPositionX(), 0)
                                                   : Vec2(0, getInnerSize().height - top);
}

int PageView::getCurrentPage() const {
    int nearest = 0;
    float least = INFINITY;
    for (int i = 0, count = static_cast<int>(getItemCount()); i < count; ++i) {
        // Measures from the middle of the page to the middle of the view. The second term is zero
        // as long as the page is as large as the view. On a tie the lower index wins, and without
        // pages the result is 0.
        float away = std::abs(along(getOffsetOf(i) - getOffset()) +
                              along(Vec2(getItem(i)->getContentSize()) - Vec2(storedContentSize())) / 2);
        if (away < least) {
            least = away;
            nearest = i;
        }
    }
    return nearest;
}

void PageView::scrollToPage(int index, float seconds) {
    index = std::clamp(index, 0, std::max(0, static_cast<int>(getItemCount()) - 1));
    scrollTo(withinEnds(getOffsetOf(index)), seconds);
}

void PageView::jumpToPage(int index) {
    index = std::clamp(index, 0, std::max(0, static_cast<int>(getItemCount()) - 1));
    // Set before the jump, which doesn't pass through onScrollDone, so the page callback isn't
    // called and the next release measures from here.
    m_restingPage = index;
    jumpTo(getOffsetOf(index));
}

void PageView::handleReleaseLogic() {
    Size view = storedContentSize();
    float turn = m_turnDistance > 0 ? m_turnDistance : along(Vec2(view)) / 2;
    float away = along(getOffset() - withinEnds(getOffsetOf(m_restingPage)));
    Vec2 speed(-getFingerSpeed().x, getFingerSpeed().y);  // of the view over the pages
    bool flung = std::abs(along(speed)) > 300 && along(speed) * away > 0;
    int page = m_restingPage;
    if (std::abs(away) > turn || flung) {
        page = getCurrentPage();
        // A fling may end while the old page is still the nearest. With pages 200 wide, resting on
        // page 1 at offset 230 and a finger going left at 500, away is 30 and page 2 is chosen. A
        // step past the first or last page is clamped in scrollToPage.
        if (page == m_restingPage) page += away > 0 ? 1 : -1;
    }
    scrollToPage(page);
}

void PageView::onScrollDone() {
    int page = getCurrentPage();
    // The resting page is already the new one when the callback runs.
    if (std::exchange(m_restingPage, page) != page) m_pageCallback(this, PageEvent::turned);
}

}  // namespace engine
