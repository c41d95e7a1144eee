// The mark that the map shows under a finger, also when a widget took the touch.
#pragma once

#include "engine/node.h"

namespace widgets {

void setTouchFinger(engine::Node* mark);  // null: there is none
void showTouchFinger(bool show);

}  // namespace widgets
