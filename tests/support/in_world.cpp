/*
 * Brings the whole client into the world by playing the server's part over a real connection. The
 * method enter logs in, sends the map and the own player's state, and settles until everyone is
 * ready. Later messages, including those that add creatures, are written as text and go through
 * hear, which returns once the client has handled them. Handling runs no frames, so a test calls
 * settle or play for what needs time. Scripts' events gather in a Lua global until heard takes
 * them.
 */
#include "support/in_world.h"

#include <lua.hpp>

#include "config/text_loader.h"
#include "engine/log.h"
#include "login/screens.h"
#include "login/select_role.h"
#include "lua/event_manage.h"
#include "map/map_manager.h"
#include "net/client_state.h"
#include "net/tcp_client.h"
#include "proto/Game_word.pb.h"
#include "resource/resours_load_mgr.h"
#include "resource/textrue_data_mgr.h"
#include "world/world.h"

namespace {

// No real message has this id; it follows the test's own in either direction.
constexpr int mark = 65000;

c_tcp_client& client() {
    return *c_tcp_client::getSingleton();
}

// Writes a full list with zeros for ids without a value: a count of 4 with {2, 50} gives
// "[0,0,50,0] ". Ids from count upwards are left out silently.
std::string attributes(size_t count, const std::map<size_t, int>& values) {
    std::string list;
    for (size_t id = 0; id < count; ++id)
        list += (id == 0 ? "[" : ",") + std::to_string(values.contains(id) ? values.at(id) : 0);
    return list + "] ";
}

// Leaves the brace of s_creaturedata open, so that callers can add fields of their own; they must
// close it.
std::string creature(int64_t id, int kind, int type, const std::string& place) {
    return engine::format(
        "ID_COMMAND_WORD_GetRemoteCreatureState s_creaturedata {dw_id: %lld e_cretype: %d dw_dataid: %d "
        "n_level: 1 f_pos: %s f_faceto: [0, 0, -1] ",
        static_cast<long long>(id), kind, type, place.c_str());
}

}  // namespace

InWorld::InWorld() : server("ID_COMMAND_WORD_CS_heartbeat\n ID_COMMAND_WORD_CS_heartbeat") {
    client().register_ClientMsg(mark, this, &InWorld::onMark);
    // Has to be written before connectTo starts the program.
    program.write("upd/Script/LoadMainUI.lua", "LoadMainUI = {open = function() end}");  // no main screen
}

// The network client is a singleton and outlives this object, so the handler must not stay
// registered with it.
InWorld::~InWorld() {
    client().unregister_ClientMsg(mark, this, &InWorld::onMark);
}

// The order matters: sendState waits for the client's request for its state, and settle needs both
// the map and the player.
void InWorld::enter(const std::string& stateFields) {
    connect();
    sendMap();
    sendState(stateFields);
    settle();
}

void InWorld::settle() {
    // Only players and monsters are expected to have a current state; others count as ready at
    // once.
    auto isReady = [](Role& role) {
        const bool hasStates = role.IsPlayer() || role.IsMonster();
        return !hasStates || role.getStateMachine()->current();
    };
    ASSERT_TRUE(program.until([&] {
        // Nobody's state is looked at until the map has changed and is loaded.
        if (ClientState::getInstance().m_bMapChanging || !MapManager::getInstance().isMapLoaded())
            return false;
        return isReady(player()) &&
               std::ranges::all_of(RoleManager::getInstance().getRoles(),
                                   [&](const auto& entry) { return isReady(*entry.second); });
    }));
    // Two more frames of 0.1 s after everybody is ready.
    play(0.2f);
}

void InWorld::waitForPictures() {
    settle();
    engine::Renderer::getInstance().setDrawing(false);
    // One load may lead to another, so a single quiet frame isn't enough: 61 in a row are needed,
    // and any loading starts the count again. This is an EXPECT, so that drawing is switched on
    // again even when the wait fails.
    EXPECT_TRUE(program.until([quietFrames = 0]() mutable {
        const bool isLoading =
            !MapManager::getInstance().isMapLoadFinish() || CTextrueDataMgr::getInstance().isLoading();
        quietFrames = isLoading ? 0 : quietFrames + 1;
        return quietFrames > 60;
    }));
    engine::Renderer::getInstance().setDrawing(true);
    // Nothing was drawn during the wait, so one frame is run with drawing on.
    program.frame();
}

void InWorld::connect() {
    // Drops requests left from before, so that the login awaited below belongs to this connection.
    server.takeAll();
    connectTo(server.port(), ownId);
    ASSERT_TRUE(program.until([this] { return server.has(ID_COMMAND_LoginMapServer); }));
    server.take(ID_COMMAND_LoginMapServer);
}

// What the screens before the world do.
void InWorld::connectTo(unsigned short port, int64_t roleId) {
    // The flag is set and its old value tested in one go: the first call starts the program, and
    // later ones only connect again.
    if (!std::exchange(m_started, true)) {
        program.start();
        ResoursLoadMgr::getInstance().readpreLoadInfo();
        ASSERT_TRUE(TextLoader::LoadAllTable());
        MapManager::getInstance().init();
        login::openLoginScreen();
        program.frame();
    }
    SelectRole& choice = SelectRole::getInstance();
    choice.gameStart(roleId, firstMap);
    ClientState& state = ClientState::getInstance();
    // The login, the address and the link state are in place before the connection is opened.
    state.SetLoginMapServerInfo(choice.makeMapServerLogin(roleId, SelectRole::MapLogin::first));
    state.SetLoginGameServerAndPort("127.0.0.1", port);
    state.setLinkState(LinkState::mapServer);
    client().connect("127.0.0.1", port);
}

// When this returns the client has handled the message, but the map may still be loading; settle
// waits for that.
void InWorld::sendMap(int mapId, const ZVMapPoint& cell) {
    hear(engine::format("ID_COMMAND_WORD_goto_new_map dw_mapid: %d f_pos: %s f_pir: [0, 0, -1]", mapId,
                        point(cell).c_str()));
}

void InWorld::sendState(const std::string& fields) {
    // Waits for the client's own request, so the state is sent as the answer to it.
    ASSERT_EQ(server.receive(ID_COMMAND_WORD_C_GetRoleInitStateAtti).e_type(), 0u);
    using namespace Attribute;
    // The caller's fields end the first message, before the line break that begins the second. The
    // speeds of the two go together: 100 * 10000 / 60 is about 16667, and 150 * 10000 / 60 is
    // 25000.
    hear(
        R"(ID_COMMAND_WORD_GetRoleInitStateAtti w_rolename: "青岚" n_level: 1 e_classtype: 1 n_curlevelexp: 30
            s_roleavatar {dw_sex: 1 dw_class: 1 dw_hairmdlid: 1}
            s_avatarequip {s_avatarequip {dw_dataid: 3004 by_displaypos: 0} s_avatarequip {dw_dataid: 3001 by_displaypos: 2}}
            u_natt: )" +
        attributes(125, {{maxHp, 200},
                         {hp, 200},
                         {maxMp, 100},
                         {mp, 100},
                         {groundSpeed, 16667},
                         {attackSpeed, 1000},
                         {rideSpeed, 25000},
                         {weightLimit, 1000}}) +
        fields +
        "\nID_COMMAND_WORD_MoveSpeedChange m_walkspeed: 100 m_runspeed: 100 m_ridewalkspeed: 150 "
        "m_riderunspeed: 150");
}

// Waits until the scripts' layer is gone, then throws away the requests that leaving caused, so
// they aren't taken for those of a later step.
void InWorld::leave() {
    server.say("ID_COMMAND_WORD_GetOut exit_type: 1");
    ASSERT_TRUE(program.until([] { return !World::getInstance().IsInitLuaLayerOK(); }));
    program.frame();
    server.takeAll();
}

// The mark travels behind the messages on the same connection, which keeps their order, so once it
// is heard they have been handled too. The client is stepped by zero seconds, so no game time
// passes. If a message makes the client disconnect, the loop ends without a failure; otherwise it
// fails after a minute.
void InWorld::hear(const std::string& messages) {
    m_heardAll = false;
    server.sendBytes(sandbox::GameServer::frames(messages) + sandbox::GameServer::frame(mark, ""));
    const auto limit = std::chrono::steady_clock::now() + std::chrono::seconds(60);
    while (!m_heardAll && client().is_connected()) {
        ASSERT_TRUE(std::chrono::steady_clock::now() < limit) << "never heard: " << messages;
        waitForThreads();
        client().step(0);
    }
}

// The same trick in the other direction: whatever was sent before the mark has arrived when the
// mark has. Heartbeats aren't filtered out of the list.
std::vector<int> InWorld::sentCommands() {
    client().sendStructMsg(mark, "");
    server.take(mark);
    std::vector<int> commands;
    for (const Person::BaseMsg& message : server.takeAll()) commands.push_back(message.id());
    return commands;
}

// Extra fields go inside s_creaturedata, after the 30 attributes and before the closing brace. The
// place is counted from startCell.
void InWorld::addMonster(int64_t id, const ZVMapPoint& offset, int type, const std::string& fields) {
    using namespace Attribute;
    hear(creature(id, 1, type, point(startCell + offset)) +
         "n_atta: " + attributes(30, {{maxHp, 50}, {hp, 50}, {groundSpeed, 10000}}) + fields + "}");
}

void InWorld::addNpc(int64_t id, const ZVMapPoint& offset, int type) {
    hear(creature(id, 3, type, point(startCell + offset)) + "}");
}

// Extra fields go inside s_roledata, as for a monster. This player starts hurt, with 150 of 200
// life.
void InWorld::addPlayer(int64_t id, const ZVMapPoint& offset, const std::string& fields) {
    using namespace Attribute;
    hear(
        "ID_COMMAND_WORD_RemoteRoleState s_roledata {dw_id: " + std::to_string(id) +
        " f_pos: " + point(startCell + offset) +
        R"( f_faceTo: [-1, 0, 0] w_name: "白露" n_level: 3 e_classtype: 2 s_avatar {dw_sex: 0 dw_class: 2 dw_hairmdlid: 2}
            s_avatarequip {s_avatarequip {dw_dataid: 3005 by_displaypos: 0}} natt: )" +
        attributes(30, {{maxHp, 200}, {hp, 150}, {groundSpeed, 16667}}) + fields + "}");
}

// Cells count as large as those of the sandbox's maps also before a map is loaded.
engine::Vec2 InWorld::middle(const ZVMapPoint& cell) {
    return MapManager::getInstance().getMapForTitle(cell);
}

// The map's y becomes the third coordinate and the second stays 0: a middle of (656, 240) gives
// "[656, 0, 240]".
std::string InWorld::point(const ZVMapPoint& cell) {
    return engine::format("[%g, 0, %g]", middle(cell).x, middle(cell).y);
}

void InWorld::tapCell(const ZVMapPoint& cell) {
    // Worked out once, so the touch ends where it began even if the map moves in the frame
    // between.
    const engine::Vec2 inWindow = MapManager::getInstance().getWorldLayer()->toWorld(middle(cell));
    engine::Input::getInstance().touchBegan(1, inWindow);
    program.frame();
    engine::Input::getInstance().touchEnded(1, inWindow);
    program.frame();
}

// The server answers heartbeats in real time, which on a busy machine is too late for fast motion.
void InWorld::fastFrame(float seconds) {
    client().resetHeart();
    program.frame(seconds);
}

// Cuts the time into frames of at most 0.1 s: 0.25 s becomes 0.1, 0.1 and 0.05. The small limit
// keeps a rounding remainder from adding another frame.
void InWorld::play(float seconds) {
    for (float left = seconds; left > 0.001f; left -= 0.1f) fastFrame(std::min(left, 0.1f));
}

void InWorld::run(const std::string& code) {
    ASSERT_TRUE(LuaControl::GetInstance()->DoLuaDataInfo(code)) << code;
}

// Defines a Lua function that appends the event to Heard, so two events read like "A(1) B(2,3)".
// The arguments must be strings or numbers, as table.concat joins nothing else.
void InWorld::listen(const std::string& event) {
    run("function On" + event + "(...) Heard = (Heard and Heard .. ' ' or '') .. '" + event +
        "(' .. table.concat({...}, ',') .. ')' end");
    LuaEventManage::getInstance().Register("test", event, "On" + event);
}

// Takes its copy of the text before the value is popped and Heard is cleared, so the next call
// tells only later events.
std::string InWorld::heard() {
    lua_State* state = LuaControl::GetInstance()->GetLuaState();
    lua_getglobal(state, "Heard");
    const std::string text = LuaGetString(state, -1);
    lua_pop(state, 1);
    run("Heard = nil");
    return text;
}
