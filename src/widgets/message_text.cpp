#include "widgets/message_text.h"

bool MessageText::init(int fontSize, int lineWidth) {
    if (!Label::init()) return false;
    setFontSize(fontSize);
    setBox({static_cast<float>(lineWidth), 0});
    SetDir(1, 1);
    return true;
}

void MessageText::SetDir(int horizontal, int vertical) {
    horizontal = std::clamp(horizontal, 0, 2);
    setAlignment(static_cast<Horizontal>(horizontal), Vertical::top);
    setAnchorPoint({horizontal / 2.f, 1 - std::clamp(vertical, 0, 2) / 2.f});
}
