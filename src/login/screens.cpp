/*
 * Leads from one screen of the way in to the next by replacing the running scene; the update of a
 * server's files is a function set beforehand, without which updateServerFiles() does nothing.
 */
#include "login/screens.h"

#include "engine/main_loop.h"
#include "login/login_ui.h"
#include "login/scene_server_list.h"
#include "login/select_role.h"
#include "login/select_role_layer_ui.h"

static std::function<void(const std::string&)>& serverUpdate() {
    // Made on first use and not destroyed at exit, so it is there whenever it is called.
    static auto* update = new std::function<void(const std::string&)>;
    return *update;
}

void login::setServerUpdate(std::function<void(const std::string& oemId)> update) {
    serverUpdate() = std::move(update);
}

void login::updateServerFiles(const std::string& oemId) {
    if (serverUpdate()) serverUpdate()(oemId);
}

void login::openServerList() {
    engine::MainLoop::getInstance().replaceScene(SceneServerList::create());
}

void login::openLoginScreen() {
    engine::MainLoop::getInstance().replaceScene(LoginUi::create());
}

void login::returnToRoleSelection() {
    SelectRole::getInstance().clearRole();
    SelectRoleLayerUI* choice = SelectRoleLayerUI::create();
    // Stays set until SelectRole::onAllRoleInfo() has a new list and clears it.
    choice->SetReloadTag(true);
    engine::MainLoop::getInstance().replaceScene(choice);
}
