// The boxes about the connection, over everything else.
#pragma once

#include "widgets/dialogs/message_box_ui.h"

namespace widgets {

// By these names the running scene knows them.
constexpr const char* linkBoxName = "XJ_OUTLINE_MESSAGEBOX";
constexpr const char* relinkBoxName = "XJ_OUTLINE_RELINK";

// Adds a box with one button to the running scene. The player sees one at a time: null, and nothing happens,
// while there is one. A box without a listener only informs, so the next one waits until it is closed.
MessageBoxUi* showLinkBox(const char* title, const char* message, const char* okCaption,
                          const c_signal<>::Listener& okPressed);

}  // namespace widgets
