/*
 * Opens a one-button message box under a shared name; the listener is connected only if the box is
 * shown.
 */
#include "widgets/link_box.h"

MessageBoxUi* widgets::showLinkBox(const char* title, const char* message, const char* okCaption,
                                   const c_signal<>::Listener& okPressed) {
    MessageBoxUi* box = MessageBoxUi::createWithOneBtn(title, message, okCaption);
    if (!box->show(linkBoxName, 19998)) return nullptr;
    box->okPressed().connect(okPressed);
    return box;
}
