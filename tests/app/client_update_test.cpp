// The start of the application, and what ClientUpdate does in each tick.
#include "app/client_update.h"

#include <ctime>

#include "net/tcp_client.h"
#include "proto/Game_Person.pb.h"
#include "role/role_manager.h"
#include "sandbox/game_server.h"
#include "support/client_program.h"
#include "world/world.h"

namespace {

constexpr float tick = 0.0171f;  // a frame in which ClientUpdate ticks once

class ClientTick : public testing::Test {
protected:
    // Each test starts with the program running and connected to a server on this machine. The
    // wait is needed because the connection takes some frames to stand. The handler is registered
    // last and counts what gets through.
    ClientTick() {
        program.start();
        client.connect("127.0.0.1", server.port());
        program.until([&] { return client.is_connected(); });
        program.frame();
        client.register_ClientMsg(ID_COMMAND_WORD_RoleHpChange, this, &ClientTick::onMessage);
    }
    void onMessage(int, const std::string&) { ++messages; }

    // Members are built in this order and destroyed in reverse, so the program is there before the
    // server and the two references, and goes last.
    ClientProgram program;
    sandbox::GameServer server;
    c_tcp_client& client = *c_tcp_client::getSingleton();
    ClientState& state = ClientState::getInstance();
    int messages = 0;
};

}  // namespace

TEST(Start, TheFirstPictureFitsTheScreen) {
    const struct {
        // The design covers at least 1280 by 720 in the screen's proportions. 2400x1080 is scaled
        // by 2/3 to a height of 720 and a width of 1600. 1024x768 is scaled by 1.25 to a width of
        // 1280 and a height of 960.
        engine::Size screen, design;
    } cases[] = {{{2400, 1080}, {1600, 720}}, {{1024, 768}, {1280, 960}}, {{1920, 1080}, {1280, 720}}};
    for (const auto& expected : cases) {
        ClientProgram program;
        engine::View& view = engine::View::getInstance();
        // The size has to be set before the start, which works out the design from it.
        view.setFrameSize(expected.screen.width, expected.screen.height);
        program.start();
        EXPECT_EQ(view.getVisibleSize(), expected.design);
    }
}

TEST(Start, UpdatedFilesWinOverInstalledOnesAndTheseOverLooseOnes) {
    ClientProgram program;
    for (const char* place : {"upd/bk.png", "upd/map/a", "upd/map/poing.png", "upd/Script/a", "map/b", "b"}) {
        // Each file holds its own path, so its text tells which one was found.
        program.write(place, place);
    }
    program.start();
    const engine::Files& files = engine::Files::getInstance();
    EXPECT_EQ(files.readText("bk.png"), "upd/bk.png");
    // The folder counts too: the installed file wins over the updated one, which lies in map.
    EXPECT_EQ(files.fullPath("poing.png"), sourceFolder() + "/sandbox/data/poing.png");
    // Among the updated folders map comes before Script.
    EXPECT_EQ(files.readText("a"), "upd/map/a");
    EXPECT_EQ(files.readText("b"), "b");
}

TEST_F(ClientTick, TakesTheWorldDownOnceTheNextScreenStands) {
    World::getInstance().open();
    RoleManager::getInstance().init(7);
    program.frame(tick);
    program.frame(tick);
    // The state changes between two frames. The first frame after it still keeps the player, and
    // the second takes the world down.
    state.m_nGameState = GameState::roleSelection;
    program.frame(tick);
    EXPECT_TRUE(RoleManager::getInstance().getLocalPlayer());
    program.frame(tick);
    EXPECT_FALSE(RoleManager::getInstance().getLocalPlayer());
    EXPECT_FALSE(World::getInstance().IsInitLuaLayerOK());
}

TEST_F(ClientTick, KeepsMessagesForTheNewMapWhileItChanges) {
    World::getInstance().open();
    ClientState::getInstance().m_bMapChanging = true;
    // The message arrives during the change and must not be counted for 0.3 seconds. It isn't sent
    // again, so the count after the change proves that it was kept.
    server.sendBytes(sandbox::GameServer::frame(ID_COMMAND_WORD_RoleHpChange, ""));
    EXPECT_FALSE(program.until([&] { return messages > 0; }, 0.3));
    ClientState::getInstance().m_bMapChanging = false;
    EXPECT_TRUE(program.until([&] { return messages > 0; }));
}

TEST_F(ClientTick, TakesSilenceForAFaultInTheWorldAlone) {
    // A minute of silence outside the world leaves the connection standing.
    program.pass(60);
    EXPECT_TRUE(client.is_connected());
    World::getInstance().open();
    // With the world open a heartbeat must have gone out within 5.5 seconds. The server leaves it
    // unanswered, and after 15 more seconds the client must have hung up.
    program.pass(5.5f);
    server.take(ID_COMMAND_WORD_CS_heartbeat);
    program.pass(15);
    EXPECT_FALSE(client.is_connected());
}
