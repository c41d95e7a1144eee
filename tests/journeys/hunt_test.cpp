// The client hunts by itself in the wood of the living sandbox.
#include <gtest/gtest.h>

#include "base/device_id.h"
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
#include "widgets/game.h"

// Lets the client play in the wood against sandbox servers in the same process, with time advanced
// in steps so that an hour passes quickly. The constructor creates the hunter on the server's
// side, with the class taken from the test's parameter, ties the servers' clock to the client's
// frames and counts the commands that arrive. enter() must come first; after that playUntil()
// moves both sides on until a condition holds. The tests judge the hunt by the hunter's
// server-side values, the command counts and the client's own player.
class Hunt : public testing::TestWithParam<int> {
protected:
    static constexpr int wood = 1002;

    Hunt()
        : servers(sourceFolder() + "/sandbox/data"),
          hunter(createRole(servers.realm(), "猎人", GetParam(), 1)) {
        hunter.map = &servers.realm().lore.maps.at(wood);
        hunter.cell = freeCellNear(servers.realm(), *hunter.map, startOf(*hunter.map));
        // Only counts: returning true lets every message through to the servers.
        servers.admit = [this](sandbox::Client&, const sandbox::Envelope& message) {
            ++asked[message.command];
            return true;
        };
        // Client and servers advance by the same time, whatever the step is.
        program.eachFrame = [this](float seconds) { servers.step(seconds); };
    }

    void enter() {
        program.start();
        ASSERT_TRUE(TextLoader::LoadAllTable());
        MapManager::getInstance().init();
        ResoursLoadMgr::getInstance().readpreLoadInfo();
        program.loop.replaceScene(engine::Scene::create());
        // Drawing is switched off for speed; a test turns it on just for a picture.
        engine::Renderer::getInstance().setDrawing(false);
        program.frame();

        SelectRole& choice = SelectRole::getInstance();
        choice.gameStart(hunter.id, wood);
        // Announces the hunter to the servers with the same device id that the client uses, before
        // the client connects.
        expect(hunter, getUUID());
        ClientState& state = ClientState::getInstance();
        state.SetLoginMapServerInfo(choice.makeMapServerLogin(hunter.id, SelectRole::MapLogin::first));
        // Set before connecting, so that the client logs in to the map server with the text
        // prepared above.
        state.setLinkState(LinkState::mapServer);
        c_tcp_client::getSingleton()->connect("127.0.0.1", servers.port());
        ASSERT_TRUE(
            playUntil([this] { return hunter.isLoaded && MapManager::getInstance().isMapLoaded(); }, 300));
    }

    // In fast motion.
    bool playUntil(const std::function<bool()>& condition, float seconds) {
        // The limit is in seconds of the game. The condition is checked before each step and once
        // more after the last. With a condition that is never true this is a plain wait: 0.2 s at
        // a step of 0.05 s are about four frames.
        for (float left = seconds; !condition(); left -= step) {
            if (left <= 0) return false;
            // Below a third of the full life the hunter is healed completely, so that a test of
            // hunting doesn't fail by a death.
            if (isKeptAlive && hunter.isLoaded &&
                hunter.attributes[Attribute::hp] < hunter.attributes[Attribute::maxHp] / 3)
                setVital(hunter, Attribute::hp, hunter.attributes[Attribute::maxHp]);
            program.frame(step);
        }
        return true;
    }

    static LocalPlayer& player() { return *RoleManager::getInstance().getLocalPlayer(); }

    ClientProgram program;
    sandbox::Servers servers;
    sandbox::Player& hunter;
    std::map<int, int> asked;  // how often, by command
    float step = 0.05f;        // seconds
    bool isKeptAlive = true;
};

TEST_P(Hunt, KillsLevelsUpAndPicksUp) {
    servers.realm().lag = 0.2;
    ASSERT_NO_FATAL_FAILURE(enter());
    // The hunt starts by an order from the server and not by a tap in the client.
    hunter.send(ID_COMMAND_START_AUTO_RUN, [](auto& order) { order.set_start_(1); });
    ASSERT_TRUE(playUntil([] { return player().getLevel() >= 2; }, 600));
    // Waits for the middle of an attack, so that the picture shows one.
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
    // The hunt before may have picked up things already, so only the increase from here counts.
    const int picked = asked[ID_COMMAND_Package_C_PickupItem];
    EXPECT_TRUE(playUntil([&] { return asked[ID_COMMAND_Package_C_PickupItem] >= picked + 3; }, 600));

    // The hunt and the current step are ended first, or they would compete with the walk that
    // follows.
    player().stopRoleAct();
    player().StopMove();
    player().runToPoint(MapManager::getInstance().getMapForTitle(startOf(*hunter.map) + ZVMapPoint(2, 0)));
    EXPECT_TRUE(playUntil([] { return !player().isAutoRun(); }, 120));
    // The server hears of the last steps with a delay of 0.2 s; one second lets it catch up before
    // the places are compared.
    playUntil([] { return false; }, 1);
    EXPECT_EQ(player().getMapTitlePoint(), hunter.cell) << "both sides know the same place";
}

INSTANTIATE_TEST_SUITE_P(EachClass, Hunt, testing::Values(1, 2, 3));

using LongHunt = Hunt;

// All that the player does is to press the pick button twice a minute.
TEST_P(LongHunt, GoesOnForAnHourOnItsOwnPotions) {
    sandbox::Realm& realm = servers.realm();
    // Given before entering: 3 * 99 = 297 potions for life and 99 for mana must last the hour.
    for (const char* potion : {"hp_small", "hp_small", "hp_small", "mp_small"})
        give(hunter, makeItem(realm, realm.lore.itemNamed(potion), 99));
    ASSERT_NO_FATAL_FAILURE(enter());
    isKeptAlive = false;
    // Coarser steps save frames: 30 s take 240 of them instead of 600.
    step = 0.125f;
    constexpr int firstForLife = 0, firstForMana = 4;  // their delays count in real seconds
    for (int entry : {firstForLife, firstForMana}) AutoGameSetMgr::getInstance().SetBaoHuDelay(entry, 0);
    AutoGameSetMgr::getInstance().SetAutoGameFunEvent(GameSwitch::pickEverything, 1);
    hunter.send(ID_COMMAND_START_AUTO_RUN, [](auto& order) { order.set_start_(1); });

    // Six stretches of ten minutes, each judged by itself, so that a hunt that gets stuck later on
    // is noticed as well.
    for (int minute = 0; minute < 60; minute += 10) {
        // Starts from zero so that the value at the end is the gain of this stretch, apart from
        // level-ups.
        hunter.experience = 0;
        const int level = hunter.level;
        const int picks = asked[ID_COMMAND_Package_C_PickupItem],
                  casts = asked[ID_COMMAND_WORD_C_SkillAttack];
        // 20 presses with 30 s before each make the ten minutes.
        for (int press = 0; press < 20; ++press) {
            // False is the good result: the time ran out and the hunter is alive.
            ASSERT_FALSE(playUntil([this] { return hunter.isDead(); }, 30))
                << "died after minute " << minute << " and " << asked[ID_COMMAND_Package_C_UseItem]
                << " potions";
            widgets::game().pickUpItems();
        }
        int64_t gained = hunter.experience;
        // Adds back what each level-up used. From level 3 to 5 that is 100 * 9 + 100 * 16 = 2500
        // on top of the experience left over.
        for (int passed = level; passed < hunter.level; ++passed)
            gained += 100 * passed * passed;  // as PlayerMaxExp.xml
        EXPECT_GT(gained, 300) << "after minute " << minute;
        EXPECT_GT(asked[ID_COMMAND_WORD_C_SkillAttack], casts + 20) << "after minute " << minute;
        EXPECT_GT(asked[ID_COMMAND_Package_C_PickupItem], picks) << "after minute " << minute;
    }
    EXPECT_GT(asked[ID_COMMAND_Package_C_UseItem], 0);
}

INSTANTIATE_TEST_SUITE_P(Mage, LongHunt, testing::Values(2));
