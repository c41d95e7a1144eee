#include "widgets/link_box.h"

#include "engine/main_loop.h"

MessageBoxUi* widgets::showLinkBox(const char* title, const char* message, const char* okCaption,
                                   const c_signal<>::Listener& okPressed) {
    engine::Scene* scene = engine::MainLoop::getInstance().getRunningScene();
    if (!scene || scene->getChildByName(linkBoxName)) return nullptr;
    MessageBoxUi* box = MessageBoxUi::createWithOneBtn(title, message, okCaption);
    box->okPressed().connect(okPressed);
    scene->addChild(box, 19998, linkBoxName);
    return box;
}
