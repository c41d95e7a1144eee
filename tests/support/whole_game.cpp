/*
 * Plays the client from its start into the world, against servers that run in the same process.
 * The constructor points the client at them by rewriting the ports in its configuration, and ties
 * the servers' step to the program's frames, so waiting for an answer means running frames. The
 * steps of the way in call the earlier ones that are still to be done, down to program.start().
 * They wait through hurry, which doesn't draw, or through comesTo.
 */
#include "support/whole_game.h"

#include "app/logo_scene.h"
#include "base/file_tools.h"
#include "base/settings.h"
#include "base/text.h"
#include "engine/check_box.h"
#include "engine/edit_box.h"
#include "engine/renderer.h"
#include "login/select_role.h"
#include "map/map_manager.h"
#include "net/client_state.h"
#include "resource/textrue_data_mgr.h"
#include "role/role_manager.h"

// A file of the sandbox, with another port in it.
static std::string withPort(const std::string& file, const std::string& usual, const std::string& port) {
    std::string text = base::readFile(sourceFolder() + "/sandbox/" + file).value();
    replace_str(text, usual, port);
    return text;
}

WholeGame::WholeGame() : servers(sourceFolder() + "/sandbox/data"), web(sourceFolder() + "/sandbox/web") {
    servers.realm().site.serveOn(web);
    std::string agent = withPort("web/agent.json", "7100", std::to_string(servers.port()));
    // A line break parts the path from the content in what answer() is given, so the JSON is put
    // on a single line.
    std::erase(agent, '\n');
    web.answer("/agent\n text " + agent);
    LogoScene::setAgentAddress(web.url("/agent"));
    program.write("upd/deployment.ini",
                  withPort("data/deployment.ini", "http://127.0.0.1:7180", web.url("")));
    program.eachFrame = [this](float seconds) { servers.step(seconds); };
}

// The way in.

void WholeGame::openServerList() {
    ClientCfg::getInstance().setInt("general", "AllowAgreement_1", 1);
    program.start();
    ASSERT_TRUE(hurry([this] { return isOn("SceneServerList"); }));
}

void WholeGame::openLoginScreen() {
    // Without a running scene the program hasn't been started yet.
    if (!program.loop.getRunningScene()) openServerList();
    if (isOn("SceneServerList")) {
        if (program.isShown("NoticeFrameUI")) tap("ok");
        tap("东海");
        tap("start");
    }
    ASSERT_TRUE(hurry([this] { return isOn("LoginUi"); }));
    if (program.isShown("RegisterUi")) tap("close");
}

void WholeGame::askToLogIn(const std::string& account, const std::string& password) {
    // An ASSERT in a called function ends only that function; the wrapper makes its failure end
    // this one too.
    ASSERT_NO_FATAL_FAILURE(openLoginScreen());
    type("account", account);
    type("password", password);
    // A tap toggles the box, so one that is already ticked is left alone.
    if (!static_cast<engine::CheckBox*>(program.find("agree"))->isSelected()) tap("agree");
    tap("login");
}

void WholeGame::logIn(const std::string& account, const std::string& password) {
    ASSERT_NO_FATAL_FAILURE(askToLogIn(account, password));
    ASSERT_TRUE(hurry([this] { return isOn("SelectRoleLayerUI"); }));
}

void WholeGame::createRole(const std::string& name, Job job, Sex sex) {
    if (!isOn("SelectRoleLayerUI")) {
        ASSERT_NO_FATAL_FAILURE(logIn());
    }
    if (!program.isShown("createOk")) tap("create");
    // The buttons are numbered as the enums are: a mage is job1, a woman sex1.
    tap("job" + std::to_string(job));
    tap("sex" + std::to_string(sex));
    type("roleName", name);
    tap("createOk");
    ASSERT_TRUE(comesTo("enter"));
}

void WholeGame::enterWorld(const std::string& name, Job job, Sex sex) {
    if (!isOn("SelectRoleLayerUI")) {
        ASSERT_NO_FATAL_FAILURE(logIn());
    }
    // Has to come before the look at the roles, since an empty list is then taken for an account
    // without any.
    ASSERT_TRUE(hurry([] { return SelectRole::getInstance().CanCreateAllow(); }));
    if (SelectRole::getInstance().GetAllRoleInfo().empty()) {
        ASSERT_NO_FATAL_FAILURE(createRole(name, job, sex));
    }
    tap("enter");
    ASSERT_TRUE(hurry([this] {
        LocalPlayer* player = RoleManager::getInstance().getLocalPlayer();
        return isOn("SceneWorld") && MapManager::getInstance().isMapLoadFinish() && player &&
               player->getStateMachine()->current();
    }));
    play(0.2f);
}

bool WholeGame::isOn(const std::string& sceneName) const {
    const engine::Scene* scene = program.loop.getRunningScene();
    return scene && scene->getName() == sceneName;
}

bool WholeGame::hurry(const std::function<bool()>& condition) {
    engine::Renderer::getInstance().setDrawing(false);
    const bool holds = program.until([&] { return condition() || (program.frame(0.02f), condition()); }, 60);
    engine::Renderer::getInstance().setDrawing(true);
    // One drawn frame brings the picture up to date after the undrawn ones.
    program.frame();
    return holds;
}

// Looking at the screen and touching it.

bool WholeGame::comesTo(const std::string& nameOrText) {
    return program.until([&] { return program.isShown(nameOrText); }, 60);
}

void WholeGame::tap(const std::string& nameOrText) {
    EXPECT_TRUE(program.tap(nameOrText)) << nameOrText << " isn't on the screen";
}

void WholeGame::type(const std::string& boxName, const std::string& text) {
    auto* box = dynamic_cast<engine::EditBox*>(program.find(boxName));
    ASSERT_TRUE(box) << boxName << " isn't on the screen";
    // The typed text goes to the input and not to the box, so the box is first emptied, then
    // tapped to receive it.
    box->setText("");
    tap(boxName);
    engine::Input::getInstance().textTyped(text);
    box->endTyping();
}

std::string WholeGame::textOf(const std::string& boxName) const {
    const auto* box = dynamic_cast<engine::EditBox*>(program.find(boxName));
    return box ? box->getText() : "(no such box)";
}

bool WholeGame::isEnabled(const std::string& buttonName) const {
    const auto* button = dynamic_cast<engine::Control*>(program.find(buttonName));
    return button && button->isEnabled();
}

void WholeGame::play(float seconds) {
    engine::Renderer::getInstance().setDrawing(false);
    // 0.25 runs as 0.1, 0.1 and 0.05. A remainder below a thousandth is taken for rounding of the
    // subtraction and gets no frame.
    for (float left = seconds; left > 0.001f; left -= 0.1f) program.frame(std::min(left, 0.1f));
    engine::Renderer::getInstance().setDrawing(true);
    program.frame(0);
}

void WholeGame::photograph(const std::string& name) {
    if (isOn("SceneWorld")) {
        // Any loading sets the count back to 0, so 61 looks in a row must find none; hurry may
        // look twice in a round. If that never happens, the picture is taken all the same.
        hurry([quietFrames = 0]() mutable {
            quietFrames = CTextrueDataMgr::getInstance().isLoading() ? 0 : quietFrames + 1;
            return quietFrames > 60;
        });
    }
    program.until([] { return false; }, 0.5);
    program.screenshot(name);
}

sandbox::Player& WholeGame::roleOnServer() {
    // Needs a role that has been selected and that the realm knows.
    return *servers.realm().findPlayer(SelectRole::getInstance().GetSelectRoleID());
}
