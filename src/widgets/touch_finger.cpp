#include "widgets/touch_finger.h"

static engine::Ref<engine::Node>& finger() {
    static auto* mark = new engine::Ref<engine::Node>;
    return *mark;
}

void widgets::setTouchFinger(engine::Node* mark) {
    finger() = mark;
}

void widgets::showTouchFinger(bool show) {
    if (finger()) finger()->setVisible(show);
}
