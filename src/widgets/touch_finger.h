// The mark that the map shows under a finger, also when a widget took the touch.
#pragma once

#include <functional>

namespace widgets {

void setTouchFinger(std::function<void(bool)> show);
void showTouchFinger(bool show);

}  // namespace widgets
