// The client hunts by itself in the wood of the living sandbox.
#include <gtest/gtest.h>

#include "config/text_loader.h"
#include "engine/renderer.h"
#include "login/select_role.h"
#include "map/map_manager.h"
#include "net/client_state.h"
#include "net/tcp_client.h"
#include "proto/Game_word.pb.h"
#include "proto/game.pb.h"
#include "resource/resours_load_mgr.h"
#include "role/role_manager.h"
#include "sandbox/servers/rules.h"
#include "sandbox/servers/servers.h"
#include "skill/auto_game_set_mgr.h"
#include "skill/skill_manager.h"
#include "support/client_program.h"

class Hunt : public testing::TestWithParam<int> {
protected:
    static constexpr int wood = 1002;

    Hunt()
        : servers(sourceFolder() + "/sandbox/data"),
          hunter(createRole(servers.realm(), "猎人", GetParam(), 1)) {
        hunter.map = &servers.realm().lore.maps.at(wood);
        hunter.cell = freeCellNear(servers.realm(), *hunter.map, startOf(*hunter.map));
        servers.admit = [this](sandbox::Client&, const sandbox::Envelope& message) {
            ++asked[message.command];
            return true;
        };
    }

    void enter() {
        program.start();
        ASSERT_TRUE(TextLoader::LoadAllTable());
        MapManager::getInstance().init();
        ResoursLoadMgr::getInstance().readpreLoadInfo();
        program.loop.replaceScene(engine::Scene::create());
        engine::Renderer::getInstance().setDrawing(false);
        program.frame();

        SelectRole& choice = SelectRole::getInstance();
        choice.gameStart(hunter.id, wood);
        ClientState& state = ClientState::getInstance();
        state.SetLoginMapServerInfo(choice.makeMapServerLogin(hunter.id, SelectRole::MapLogin::first));
        state.setLinkState(LinkState::mapServer);
        c_tcp_client::getSingleton()->connect("127.0.0.1", servers.port());
        ASSERT_TRUE(
            playUntil([this] { return hunter.isLoaded && MapManager::getInstance().isMapLoaded(); }, 300));
    }

    // In fast motion. The hunter is kept alive.
    bool playUntil(const std::function<bool()>& condition, float seconds) {
        constexpr float step = 0.05f;
        for (float left = seconds; !condition(); left -= step) {
            if (left <= 0) return false;
            if (hunter.isLoaded && hunter.attributes[Attribute::hp] < hunter.attributes[Attribute::maxHp] / 3)
                setVital(hunter, Attribute::hp, hunter.attributes[Attribute::maxHp]);
            servers.step(step);
            program.frame(step);
            std::this_thread::sleep_for(std::chrono::microseconds(500));
        }
        return true;
    }

    static LocalPlayer& player() { return *RoleManager::getInstance().getLocalPlayer(); }

    ClientProgram program;
    sandbox::Servers servers;
    sandbox::Player& hunter;
    std::map<int, int> asked;  // how often, by command
};

TEST_P(Hunt, KillsLevelsUpAndPicksUp) {
    ASSERT_NO_FATAL_FAILURE(enter());
    hunter.send(ID_COMMAND_START_AUTO_RUN, [](auto& order) { order.set_start_(1); });
    ASSERT_TRUE(playUntil([] { return player().getLevel() >= 2; }, 600));
    ASSERT_TRUE(playUntil(
        [] { return player().getAttackState() && !player().isDoneStatus() && !player().isMoving(); }, 120));
    playUntil([] { return false; }, 0.2f);
    engine::Renderer::getInstance().setDrawing(true);
    program.frame();
    program.screenshot("hunt-" + std::to_string(GetParam()));
    engine::Renderer::getInstance().setDrawing(false);

    hunter.send(ID_COMMAND_START_AUTO_RUN, [](auto& order) { order.set_start_(0); });
    AutoGameSetMgr::getInstance().SetAutoGameFunEvent(GameSwitch::pickEverything, 1);
    playUntil([] { return false; }, 1);
    SkillManager::getInstance().setHangUp(true, 0);
    const int picked = asked[ID_COMMAND_Package_C_PickupItem];
    EXPECT_TRUE(playUntil([&] { return asked[ID_COMMAND_Package_C_PickupItem] >= picked + 3; }, 600));

    player().stopRoleAct();
    player().StopMove();
    player().runToPoint(MapManager::getInstance().getMapForTitle(startOf(*hunter.map) + ZVMapPoint(2, 0)));
    EXPECT_TRUE(playUntil([] { return !player().isAutoRun(); }, 120));
    playUntil([] { return false; }, 1);
    EXPECT_EQ(player().getMapTitlePoint(), hunter.cell) << "both sides know the same place";
}

INSTANTIATE_TEST_SUITE_P(EachClass, Hunt, testing::Values(1, 2, 3));
