// The list's taps, and its scrolling under a carried item.
#include <algorithm>

#include "resource/sound_mgr.h"
#include "widgets/lists/qx_scroll_frame.h"

using engine::Touch;
using engine::Vec2;

bool QXScrollFrame::IsTouchIn(const Vec2& world) const {
    return m_madeVisible && isShown() && hitText(world);
}

bool QXScrollFrame::onTouchBegan(const Touch& touch) {
    stopEdgeScrolling();
    if (ScrollingFrame::onTouchBegan(touch)) return true;
    // Only a touch outside the list, while it takes touches, reaches the callback. It is then
    // claimed, though nothing in the list was hit.
    if (!m_touchedOutside || !takesTouches() || hitText(touch.location)) return false;
    m_touchedOutside(this);
    return true;
}

void QXScrollFrame::onTouchMoved(const Touch& touch) {
    // While a slot inside carries an item, the list doesn't follow the finger, and the scrolling
    // at the edge must outlast these moves.
    if (m_follows) stopEdgeScrolling();
    ScrollingFrame::onTouchMoved(touch);
}

void QXScrollFrame::onTouchEnded(const Touch& touch) {
    stopEdgeScrolling();
    ScrollingFrame::onTouchEnded(touch);
}

void QXScrollFrame::onTouchCancelled(const Touch& touch) {
    stopEdgeScrolling();
    ScrollingFrame::onTouchCancelled(touch);
}

void QXScrollFrame::onTap(const Vec2& world) {
    const auto hit = std::find_if(m_items.begin(), m_items.end(), [&](const QXListNode* item) {
        return item->isVisible() && isOnRow(*item, widgets::sizeOf(*item), world);
    });
    // A row may stick out of the frame; a tap on the part outside counts as hitting no item.
    if (hit == m_items.end() || !hitText(world)) return callWithHandle(m_emptyClickLua);

    // Held, because the script or listener may remove the item from the list.
    const engine::Ref<QXListNode> item = *hit;
    m_selectedKey = item->GetKey();
    showSelection();
    const bool isDouble = isDoubleTap();
    const std::string& function = isDouble ? m_doubleClickLua : m_singleClickLua;
    // Without a script function for this kind of tap, the listeners get the item instead, and no
    // sound is played.
    if (function.empty()) return (isDouble ? doubleClicked() : singleClicked())(item);
    CSoundMgr::getHinstance().playSoundEffect(m_sound);
    tellScript(function, *item, static_cast<int>(hit - m_items.begin()));
}

// Under a carried item.

// Also called when the carried item is let go. That is the list's only news of it, as the slot swallows the
// touch, so the scrolling at the edge stops here.
void QXScrollFrame::SetCanMove(bool follows) {
    m_follows = follows;
    stopEdgeScrolling();
}

void QXScrollFrame::MoveToNaxtPageCheck(const Vec2& world) {
    const int direction = verticalEdge(toNode(world), getContentSize());
    if (direction == 0) return stopEdgeScrolling();
    // Only a change of direction starts the wait; repeated calls at the same edge leave it
    // running.
    if (std::exchange(m_edgeDirection, direction) == direction) return;
    m_edgeWait = edgeFrames;
    startTimer({this, &QXScrollFrame::CarringToMoveCheck});
}

void QXScrollFrame::CarringToMoveCheck(float) {
    constexpr float step = 5;
    // With a wait of 3, the first two calls do nothing and the third scrolls. The wait then stays
    // at 0, so each further call scrolls too.
    if (m_edgeWait > 0 && --m_edgeWait > 0) return;
    // From 3 towards the top, 3 - 5 = -2 becomes 0. The end must not be negative, as std::clamp
    // needs its bounds in order.
    moveTo(std::clamp(GetCurPos().y + step * m_edgeDirection, 0.f, getEnd()));
}

void QXScrollFrame::stopEdgeScrolling() {
    // A direction other than 0 means that the timer was started, so repeated calls do nothing.
    if (std::exchange(m_edgeDirection, 0) != 0) stopTimer({this, &QXScrollFrame::CarringToMoveCheck});
}
