/*
 * Shows the touch finger once the engine's scroll view accepts a touch.
 */
#include "widgets/lists/qx_scroll_view.h"

#include "widgets/touch_finger.h"

bool QXScrollView::onTouchBegan(const engine::Touch& touch) {
    if (!ScrollView::onTouchBegan(touch)) return false;
    widgets::showTouchFinger(true);
    return true;
}
