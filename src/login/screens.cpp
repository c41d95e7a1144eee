#include "login/screens.h"

#include "engine/label.h"
#include "engine/main_loop.h"
#include "engine/view.h"
#include "net/client_state.h"
#include "world/world.h"

namespace {

void show(const char* name) {
    auto* scene = engine::Scene::create();
    scene->setName(name);
    auto* label = engine::Label::create(name, 40);
    label->setPosition(engine::Vec2(scene->getContentSize()) / 2);
    scene->addChild(label);
    engine::MainLoop::getInstance().replaceScene(scene);
}

std::function<void(const std::string&)>& serverUpdate() {
    static auto* update = new std::function<void(const std::string&)>;
    return *update;
}

}  // namespace

void login::setServerUpdate(std::function<void(const std::string& oemId)> update) {
    serverUpdate() = std::move(update);
}

void login::updateServerFiles(const std::string& oemId) {
    if (serverUpdate()) serverUpdate()(oemId);
}

void login::openServerList() {
    show("SceneServerList");
}

void login::openLoginScreen() {
    ClientState::getInstance().m_nGameState = GameState::login;
    World::getInstance().ReadBannedWordXml();
    show("LoginUi");
}

void login::returnToRoleSelection() {
    // SelectRole::clearRole() comes here.
    ClientState::getInstance().m_nGameState = GameState::roleSelection;
    show("SelectRoleLayerUI");
    // SelectRoleLayerUI::SetReloadTag(true) comes here.
}
