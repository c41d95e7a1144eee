// The usual tip, which stays for two seconds: a numbered text, or any other.
#pragma once

#include "config/string_mgr.h"
#include "widgets/dialogs/tool_tip.h"

inline void showTip(const std::string& text) {
    ToolTip::push(text, 2);
}

inline void showTip(int textId) {
    showTip(config::text(textId));
}
