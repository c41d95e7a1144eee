#include "login/link_box.h"

#include "widgets/scene_order.h"

MessageBoxUi* widgets::showLinkBox(const char* title, const char* message, const char* okCaption,
                                   const c_signal<>::Listener& okPressed) {
    MessageBoxUi* box = MessageBoxUi::createWithOneBtn(title, message, okCaption);
    if (!box->show(linkBoxName, SceneOrder::linkDialog)) return nullptr;
    box->okPressed().connect(okPressed);
    return box;
}
