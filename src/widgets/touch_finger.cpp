/*
 * Keeps one callback that shows or hides the mark; until one is set, showTouchFinger does nothing.
 */
#include "widgets/touch_finger.h"

static std::function<void(bool)>& finger() {
    static auto* show = new std::function<void(bool)>;
    return *show;
}

void widgets::setTouchFinger(std::function<void(bool)> show) {
    finger() = std::move(show);
}

void widgets::showTouchFinger(bool show) {
    if (finger()) finger()(show);
}
