/*
 * Plays the whole client against servers in the same process, by touches and keys as a player
 * would. The constructor ties the servers to the client's frames, so both share one clock, and
 * `enter` has to come before anything that looks at or touches the screen. Game time passes
 * through `playUntil` in steps of a twentieth of a second, with pauses for loading that hardly
 * move the clock. Nothing is drawn except in `photograph`.
 */
#include "support/playing.h"

#include "base/device_id.h"
#include "config/text_loader.h"
#include "engine/edit_box.h"
#include "engine/renderer.h"
#include "item/qx_item_node.h"
#include "login/login.h"
#include "login/select_role.h"
#include "lua/script.h"
#include "map/map_manager.h"
#include "net/client_state.h"
#include "net/tcp_client.h"
#include "proto/login_message_defind.pb.h"
#include "resource/resours_load_mgr.h"
#include "resource/textrue_data_mgr.h"

namespace {

constexpr float frameSeconds = 0.05f;

// The way back after a lost connection repeats the last login.
void keepLogin(sandbox::Servers& servers, sandbox::Player& role) {
    Login& login = Login::getInstance();
    login.setSeverInfo({"127.0.0.1", std::to_string(servers.port()), ""});
    login.setLoginInfo("hero", "secret");
    // Makes the client put its login request together; the connection isn't needed and is closed
    // right after.
    login.onSeverLogin();
    c_tcp_client::getSingleton()->close();
    const auto request = sandbox::read<login::C2L_BeginLogin>(login.GetLoginMsgInfo());
    // The account gets the password in the form in which the request carries it, so that the same
    // request fits when it is repeated.
    addAccount(servers.realm(), "hero", request.str_psword()).roles = {&role};
}

}  // namespace

Playing::Playing(int profession)
    : servers(sourceFolder() + "/sandbox/data"), hero(createRole(servers.realm(), "青岚", profession, 1)) {
    // Lets every message through and counts it by its command, for tests that ask how often the
    // client sent something.
    servers.admit = [this](sandbox::Client&, const sandbox::Envelope& message) {
        ++asked[message.command];
        return true;
    };
    program.eachFrame = [this](float seconds) { servers.step(seconds); };
}

// What the screens before the world do.
void Playing::enter() {
    program.start();
    // An error in a script makes the test fail, even if the client carries on after it.
    script_luac::setFailureReport([](const std::string& error) { ADD_FAILURE() << error; });
    ASSERT_TRUE(TextLoader::LoadAllTable());
    MapManager::getInstance().init();
    ResoursLoadMgr::getInstance().readpreLoadInfo();
    program.loop.replaceScene(engine::Scene::create());
    engine::Renderer::getInstance().setDrawing(false);
    program.frame();

    keepLogin(servers, hero);
    SelectRole& choice = SelectRole::getInstance();
    choice.gameStart(hero.id, hero.map->id);
    // The realm has to know the role and the device before the client connects below.
    expect(hero, getUUID());
    ClientState& state = ClientState::getInstance();
    state.SetLoginMapServerInfo(choice.makeMapServerLogin(hero.id, SelectRole::MapLogin::first));
    state.SetLoginGameServerAndPort("127.0.0.1", servers.port());
    state.setLinkState(LinkState::mapServer);
    c_tcp_client::getSingleton()->connect("127.0.0.1", servers.port());
    // Three things are waited for: the server has loaded the hero, the client its map, and the
    // player has a state. The player is asked last, since `player()` mustn't be used before there
    // is one.
    ASSERT_TRUE(playUntil(
        [this] {
            return hero.isLoaded && MapManager::getInstance().isMapLoaded() &&
                   player().getStateMachine()->current();
        },
        600));
    play(3);
}

// Time.

void Playing::play(float seconds) {
    // The condition never holds, so the whole time passes, and the result says nothing.
    playUntil([] { return false; }, seconds);
}

// The condition is tested before the first frame, so no time passes if it already holds, and once
// more after the last. 0.6 seconds make about 12 frames.
bool Playing::playUntil(const std::function<bool()>& condition, float seconds) {
    for (float left = seconds; !condition(); left -= frameSeconds) {
        if (left <= 0) return false;
        program.frame(frameSeconds);
        // Loading would otherwise use up the time allowed, and results would depend on the speed
        // of the machine.
        waitForPictures();
    }
    return true;
}

void Playing::react() {
    play(0.6f);
}

// Looking at the screen.

engine::Node* Playing::find(const std::string& path) const {
    // "QXBag/Slot3" is cut at its last slash: first "QXBag" is looked for, then "Slot3" inside it.
    // Longer paths do the same step by step.
    const size_t slash = path.rfind('/');
    if (slash == std::string::npos) return program.find(path);
    engine::Node* outer = find(path.substr(0, slash));
    if (!outer) return nullptr;
    // An exact match goes first, so that a looser one can't hide it.
    engine::Node* exact = ClientProgram::find(outer, path.substr(slash + 1), true);
    return exact ? exact : ClientProgram::find(outer, path.substr(slash + 1), false);
}

bool Playing::comesTo(const std::string& path) {
    return playUntil([&] { return isShown(path); });
}

// The game all but stands still meanwhile.
void Playing::waitForPictures() {
    const MapManager& maps = MapManager::getInstance();
    // Even all 3000 frames take only 0.3 seconds of game time. After them it returns although
    // something may still be loading.
    for (int frames = 0; frames < 3000; ++frames) {
        if (!CTextrueDataMgr::getInstance().isLoading() && (!maps.isMapLoaded() || maps.isMapLoadFinish()))
            return;
        program.frame(0.0001f);
    }
}

void Playing::photograph(const std::string& name) {
    waitForPictures();
    // The picture needs one frame that is really drawn; the ones before left nothing to
    // photograph.
    engine::Renderer::getInstance().setDrawing(true);
    program.frame();
    program.screenshot(name);
    engine::Renderer::getInstance().setDrawing(false);
}

// Touching the screen.

void Playing::tap(const std::string& path) {
    ASSERT_TRUE(comesTo(path)) << path << " isn't on the screen";
    const engine::Node* node = find(path);
    // An item's node has its origin in its middle, others in a corner, so half the size is added
    // only for those.
    const bool isAroundOrigin = dynamic_cast<const QXItemNode*>(node);
    tapAt(node->toWorld(isAroundOrigin ? engine::Vec2() : engine::Vec2(node->getContentSize()) / 2));
}

void Playing::tapAt(const engine::Vec2& point) {
    engine::Input::getInstance().touchBegan(1, point);
    // A frame passes between pressing and releasing, so the client sees the finger down before it
    // is lifted.
    program.frame();
    engine::Input::getInstance().touchEnded(1, point);
    react();
}

// The finger rests for `before` seconds at the start and for `after` seconds at the goal before it
// is lifted, as for a long press or a drag that mustn't end in a swing.
void Playing::drag(const engine::Vec2& from, const engine::Vec2& to, float before, float after) {
    constexpr int steps = 5;
    engine::Input& input = engine::Input::getInstance();
    input.touchBegan(1, from);
    play(before);
    for (int step = 1; step <= steps; ++step) {
        // The last of the five steps is exactly `to`; a drag over 100 pixels moves by 20 in each
        // frame.
        input.touchMoved(1, from + (to - from) * step / steps);
        program.frame();
    }
    play(after);
    input.touchEnded(1, to);
    play(1);
}

void Playing::tapCreature(int64_t id) {
    const Role* creature = RoleManager::getInstance().findRole(id);
    ASSERT_TRUE(creature) << id << " isn't in sight";
    // The position is at the creature's feet, so the touch goes a little higher, onto its body.
    const engine::Vec2 chest(0, 30);
    tapAt(MapManager::getInstance().getWorldLayer()->toWorld(creature->getPosition() + chest));
}

void Playing::tapItem(int typeId) {
    const sandbox::Item* item = itemOfType(typeId);
    ASSERT_TRUE(item) << "no item of type " << typeId;
    // The slot is looked for inside the bag's window, so the bag has to be open or opening.
    tap("QXBag/Slot" + std::to_string(sandbox::slotOf(*item)));
}

void Playing::type(const std::string& boxName, const std::string& text) {
    auto* box = dynamic_cast<engine::EditBox*>(find(boxName));
    ASSERT_TRUE(box) << boxName << " isn't on the screen";
    // Emptied first, so that the text replaces the old one instead of being added to it. The tap
    // then gives the box the keyboard.
    box->setText("");
    tap(boxName);
    engine::Input::getInstance().textTyped(text);
    box->endTyping();
}

void Playing::strike(char key) {
    engine::Input::getInstance().keyStruck({key});
    react();
}

// There must be a native of this type, as the result of the search is used without a test; of
// several, the first is taken.
sandbox::Native& Playing::native(int typeId) {
    return *std::ranges::find_if(servers.realm().natives, [&](const sandbox::Native& each) {
        return each.type->AnimaterId == typeId;
    });
}

// The first item of the type, or null if the hero has none. It points into the hero's own items,
// so it mustn't be kept once the item may be gone.
sandbox::Item* Playing::itemOfType(int typeId) {
    for (auto& [serial, item] : hero.items) {
        if (static_cast<int>(sandbox::typeOf(item)) == typeId) return &item;
    }
    return nullptr;
}
