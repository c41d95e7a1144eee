/*
 * Adds script reports, touch switches and page turning under a carried item to the engine's page
 * view. A touch that is taken lets the pages follow the finger until the release or
 * SetCanMove(false). A carried item at an edge starts a timer that turns pages, and the touch
 * handlers stop it again.
 */
#include "widgets/lists/qx_page_view.h"

#include "lua/script.h"
#include "widgets/touch_finger.h"

using engine::Touch;
using engine::Vec2;

bool QXPageView::init() {
    if (!PageView::init()) return false;
    setPageCallback({this, &QXPageView::pageViewEvent});
    return true;
}

void QXPageView::SetPageDir(int direction) {
    if (direction == verticalPages || direction == horizontalPages) m_pageDirection = direction;
}

// What scripts hear.

void QXPageView::pageViewEvent(engine::PageView*, PageEvent) {
    tellScript(m_doneLua);
}

void QXPageView::moveInnerContainer(const Vec2& delta, bool canBounce) {
    PageView::moveInnerContainer(delta, canBounce);
    const int page = getCurrentPage();
    // The new page is stored before the script runs, so a script that moves the pages itself isn't
    // told of the same change twice.
    if (std::exchange(m_reportedPage, page) != page) tellScript(m_changeLua);
}

void QXPageView::tellScript(const std::string& function) const {
    if (function.empty()) return;
    LuaControl::GetInstance()->CallFunc(function, "%ui%i", getThisHandleID(), getCurrentPage() + 1);
}

// Touches.

bool QXPageView::onTouchBegan(const Touch& touch) {
    stopTurning();
    if (!m_canTouch || isScrolling() || !PageView::onTouchBegan(touch)) return false;
    m_follows = true;
    widgets::showTouchFinger(true);
    return true;
}

void QXPageView::onTouchMoved(const Touch& touch) {
    if (!m_follows) return;
    stopTurning();
    if (m_canScroll) PageView::onTouchMoved(touch);
}

void QXPageView::onTouchEnded(const Touch& touch) {
    stopTurning();
    if (m_follows) {
        PageView::onTouchEnded(touch);
    } else {
        // The finger may have been let go by SetCanMove during the touch, and its end must not
        // count as a release then.
        PageView::onTouchCancelled(touch);
    }
}

void QXPageView::onTouchCancelled(const Touch& touch) {
    stopTurning();
    PageView::onTouchCancelled(touch);
}

void QXPageView::handleReleaseLogic() {
    m_follows = false;
    PageView::handleReleaseLogic();
    // Set after the base call, so that nothing it sets replaces these values.
    m_scroll.slowsDown = false;
    m_scroll.seconds = 0.2f;
}

// Under a carried item.

// The finger is let go at once, or pages that it had begun to drag would stay askew.
void QXPageView::SetCanMove(bool follows) {
    const engine::Ref<Node> held(this);  // its script may hear of a turn
    if (std::exchange(m_follows, follows) && !follows) letGo();
    stopTurning();
}

void QXPageView::MoveToNaxtPageCheck(const Vec2& world) {
    if (!m_canScroll) return;
    const Vec2 place = toNode(world);
    const int direction = horizontalEdge(place, getContentSize()) + verticalEdge(place, getContentSize());
    if (direction == 0) return stopTurning();
    // Staying at the same edge keeps the countdown running; starting it anew with each movement
    // would put off the turn.
    if (std::exchange(m_edgeDirection, direction) == direction) return;
    m_edgeWait = edgeFrames;
    startTimer({this, &QXPageView::CarringToMoveCheck});
}

void QXPageView::CarringToMoveCheck(float) {
    if (--m_edgeWait > 0) return;
    // The wait starts again after each turn. At the last of 3 pages, page 2 + 1 = 3 is out of
    // range, so nothing turns while the timer runs on.
    m_edgeWait = edgeFrames;
    const int page = getCurrentPage() + m_edgeDirection;
    if (page >= 0 && page < static_cast<int>(getItemCount())) scrollToPage(page, 0.25f);
}

void QXPageView::stopTurning() {
    if (std::exchange(m_edgeDirection, 0) != 0) stopTimer({this, &QXPageView::CarringToMoveCheck});
}
