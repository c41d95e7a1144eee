#include "login/link_box.h"

#include "engine/main_loop.h"
#include "widgets/scene_order.h"

static MessageBoxUi* shownBox() {
    engine::Scene* scene = engine::MainLoop::getInstance().getRunningScene();
    return scene ? dynamic_cast<MessageBoxUi*>(scene->getChildByName(widgets::linkBoxName)) : nullptr;
}

MessageBoxUi* widgets::showLinkBox(const char* title, const char* message, const char* okCaption,
                                   const c_signal<>::Listener& okPressed) {
    const engine::Ref box = MessageBoxUi::createWithOneBtn(title, message, okCaption);
    if (okPressed) box->okPressed().connect(okPressed);
    if (box->show(linkBoxName, SceneOrder::linkDialog)) return box;

    MessageBoxUi* shown = shownBox();
    if (!shown || !shown->okPressed().empty()) return nullptr;
    shown->okPressed().connect([shown, box] {
        shown->removeFromParent();
        box->show(linkBoxName, SceneOrder::linkDialog);
    });
    return box;
}
