// The whole client with a role that stands on a map of the sandbox, having entered the way a player does. The
// test plays the map server:
//
//     TEST_F(InWorld, AMonsterComes) {
//         enter();
//         addMonster(900001, {3, 0});
//         hear("ID_COMMAND_WORD_SingleRemoteAttChange dw_roleid: 900001 e_type: 9 n_value: 26");
//         EXPECT_EQ(role(900001)->getRoleHP(), 26);
//         program.screenshot("monster");
//     }
#pragma once

#include "role/role_manager.h"
#include "sandbox/game_server.h"
#include "support/client_program.h"
#include "support/stage.h"

class InWorld : public testing::Test {
protected:
    static constexpr int64_t ownId = 500001;
    static constexpr int firstMap = 1001, secondMap = 1002;
    static constexpr ZVMapPoint startCell{20, 15};

    InWorld();
    ~InWorld() override;

    // Starts the client the first time; before that, files may be written with program.write. The fields are
    // added to those of the role's state. It returns once the map is loaded and the player stands.
    void enter(const std::string& stateFields = "");
    // Its steps, for tests that go wrong on the way; the last two also serve on coming back.
    void connect();
    void connectTo(unsigned short port, int64_t roleId);  // a map server that answers by itself
    void sendMap(int mapId = firstMap, const ZVMapPoint& cell = startCell);
    void sendState(const std::string& fields = "");
    void settle();           // until the map is loaded, and all creatures have their look and take orders
    void waitForPictures();  // also until nothing more is being loaded, as for a screenshot
    void leave();            // thrown out to the login screen

    // Messages in the form of the sandbox's answers, each from a line that starts with its command. They are
    // handled when this returns; no time passes and nothing is drawn.
    void hear(const std::string& messages);
    // The ids of the commands that the client has sent and that no `server.receive` has taken; forgets them.
    std::vector<int> sentCommands();

    // Creatures, so many cells from the start. Monsters have 50 of life.
    void addMonster(int64_t id, const ZVMapPoint& offset, int type = 3001, const std::string& fields = "");
    void addNpc(int64_t id, const ZVMapPoint& offset, int type = 2001);
    void addPlayer(int64_t id, const ZVMapPoint& offset, const std::string& fields = "");
    static LocalPlayer& player() { return *RoleManager::getInstance().getLocalPlayer(); }
    static Role* role(int64_t id) { return RoleManager::getInstance().findRole(id); }

    // Places: the middle of a cell in the map's pixels, and as a field of a message.
    static engine::Vec2 middle(const ZVMapPoint& cell);
    static std::string point(const ZVMapPoint& cell);
    void tapCell(const ZVMapPoint& cell);

    // The game's time passes, with one picture for each tenth of a second.
    void play(float seconds);
    void fastFrame(float seconds);  // one frame, which doesn't count as silence of the server

    // Scripts. What an event was raised with is heard as "EVENT(a,b)", a blank between two.
    static void run(const std::string& code);
    static void listen(const std::string& event);
    static std::string heard();

    ClientProgram program;
    sandbox::GameServer server;

private:
    void onMark(int, const std::string&) { m_heardAll = true; }

    bool m_started = false;
    bool m_heardAll = false;
};

inline void PrintTo(const ZVMapPoint& cell, std::ostream* out) {
    *out << '(' << cell.x << ' ' << cell.y << ')';
}
