// The connection from the login to the world, what the player is told when it breaks, and the way back.
#include "app/client_update.h"
#include "base/settings.h"
#include "engine/frame_cache.h"
#include "engine/log.h"
#include "login/login.h"
#include "login/select_role.h"
#include "map/map_manager.h"
#include "net/tcp_client.h"
#include "proto/game.pb.h"
#include "proto/login_message_defind.pb.h"
#include "resource/resours_load_mgr.h"
#include "sandbox/game_server.h"
#include "support/in_world.h"
#include "widgets/dialogs/popup.h"

namespace {

constexpr const char* lost = "与服务器断开连接";
constexpr const char* relinkFailed = "重连失败，点击确定返回登录界面。";

class Connection : public InWorld {
protected:
    // The extra 0.2 s let the client handle the new connection under the link state set before the
    // call. A failing ASSERT leaves only this helper, not the test that called it.
    void connect(const sandbox::GameServer& server) {
        client.connect("127.0.0.1", server.port());
        ASSERT_TRUE(program.until([&] { return client.is_connected(); }));
        program.pass(0.2f);
    }
    // The server is gone, and the client has noticed.
    void cut(sandbox::GameServer& server) {
        server.cut();
        ASSERT_TRUE(program.until([&] { return !client.is_connected(); }));
        program.pass(0.2f);
    }
    // Looks only at the direct children of the running scene, so a popup nested deeper is not
    // counted.
    int boxes() {
        int count = 0;
        for (const auto& child : program.loop.getRunningScene()->getChildren()) {
            // The comparison adds 1 or 0. The cast also finds classes derived from Popup.
            count += dynamic_cast<Popup*>(child.get()) != nullptr;
        }
        return count;
    }
    // The server and the account must be set first, because onSeverLogin() takes no arguments.
    void logIn(const sandbox::GameServer& server) {
        Login::getInstance().setSeverInfo({"127.0.0.1", std::to_string(server.port()), "2.0.5", 7});
        Login::getInstance().setLoginInfo("hero", "secret");
        Login::getInstance().onSeverLogin();
    }

    c_tcp_client& client = *c_tcp_client::getSingleton();
    ClientState& state = ClientState::getInstance();
};

}  // namespace

TEST_F(Connection, LeadsFromTheLoginThroughTheLoadingSceneToTheMapServer) {
    // The list mixes good and bad entries: "broken" gets a file that is no picture and has no
    // plist, and "missing" gets no file at all. Loading must still reach 100%.
    program.write("upd/preloadlist.xml",
                  R"(<list><preload id="first" picType="2"/><preload id="broken" picType="2"/>
                     <preload id="hero" picType="0" rolePart="2"/><preload id="missing" picType="2"/>
                     <preload id="hero" picType="0" rolePart="0" roleType="1"/></list>)");
    const std::string list = R"(<plist><dict><key>frames</key><dict><key>NAME</key><dict>
        <key>frame</key><string>{{0,0},{1,1}}</string><key>offset</key><string>{0,0}</string>
        <key>rotated</key><false/><key>sourceSize</key><string>{1,1}</string></dict></dict>
        <key>metadata</key><dict><key>format</key><integer>2</integer></dict></dict></plist>)";
    for (std::string name : {"first", "hero00", "hero09", "hero10"}) {
        program.write("rawImg/" + name + ".png", png({"r"}));
        // Works on a copy, so that the template keeps its NAME for the next round; 4 is the length
        // of that word.
        program.write("rawImg/" + name + ".plist", std::string(list).replace(list.find("NAME"), 4, name));
    }
    program.write("rawImg/broken.png", "no picture");
    program.start();
    ResoursLoadMgr::getInstance().readpreLoadInfo();

    sandbox::GameServer loginServer, mapServer;
    logIn(loginServer);
    ASSERT_TRUE(program.until([&] { return client.is_connected(); }));
    program.frame(0.05f);
    auto device = loginServer.receive(ID_COMMAND_SEND_IP_MACHINEID);
    EXPECT_EQ(device.sz_ip(), "127.0.0.1");
    EXPECT_EQ(device.sz_machineid(), "ANDROID&");
    EXPECT_EQ(loginServer.receive(ID_COMMAND_BeginLogin).str_username(), "hero");

    // Comes back below in the device message to the map server. The negative value shows that the
    // sign survives the way there.
    SelectRole::getInstance().SetAccountID(-5);
    state.SetLoginMapServerInfo("let me in");
    // Must be set before the connection is made: in this state the client answers a new connection
    // with the map server's login and the loading scene.
    state.setLinkState(LinkState::mapServer);
    client.connect("127.0.0.1", mapServer.port());
    ASSERT_TRUE(program.until([&] { return program.isShown("LoadAsynResScene"); }));
    EXPECT_EQ(state.m_nGameState, GameState::loading);
    // Has to be caught in passing, since the loading goes on while the test waits.
    EXPECT_TRUE(program.until([&] { return program.isShown("...50.0%"); }))
        << "two of the four that are there";
    EXPECT_TRUE(program.until([&] { return program.isShown("...100.0%"); }));
    program.screenshot("loading");
    EXPECT_TRUE(engine::FrameCache::getInstance().find("first"));
    EXPECT_TRUE(engine::FrameCache::getInstance().find("hero10"));
    EXPECT_FALSE(engine::FrameCache::getInstance().find("hero09"));
    EXPECT_EQ(mapServer.receive(ID_COMMAND_SEND_IP_MACHINEID).account_id(), -5);
    EXPECT_EQ(mapServer.take(ID_COMMAND_LoginMapServer).info(), "let me in");
    EXPECT_EQ(ClientCfg::getInstance().getString("general", "EnterGameSteps", ""), "7");

    // It lets nobody in: the player may try again, and again.
    state.SetLoginGameServerAndPort("127.0.0.1", mapServer.port());
    // With 19 s there is no box, with 19 + 1.5 = 20.5 s there is one, so the client's patience
    // ends in between. The second round shows that the wait starts anew after a retry.
    for (int attempt = 0; attempt < 2; ++attempt) {
        program.frame();  // the clock of the wait begins
        program.pass(19);
        EXPECT_EQ(boxes(), 0);
        program.pass(1.5f);
        ASSERT_TRUE(program.isShown("服务器繁忙，请耐心等待或者重新连接。"));
        program.screenshot("loading-no-answer");
        ASSERT_TRUE(program.tap("重连"));
        ASSERT_TRUE(program.until([&] { return state.getLinkState() == LinkState::mapServer; }));
        EXPECT_EQ(mapServer.take(ID_COMMAND_LoginMapServer).info(), "let me in");
    }
    // It is full, and says so twice; then it goes away.
    for (int i = 0; i < 2; ++i) {
        // Sent twice on purpose: the second message must not open a second box.
        mapServer.sendBytes(sandbox::GameServer::frame(ID_COMMAND_SERVER_PLAY_FULL, ""));
    }
    ASSERT_TRUE(program.until([&] { return program.isShown("服务器玩家已满请稍后再试.."); }));
    cut(mapServer);
    // Longer than the wait of about 20 s measured above, so neither the loss nor an expired wait
    // may add a box to the one about the full server.
    program.pass(30);
    EXPECT_EQ(boxes(), 1);
    ASSERT_TRUE(program.tap("确定"));
    program.frame();
    EXPECT_TRUE(program.isShown("LoginUi"));
}

TEST_F(Connection, ALossIsToldOnceAndLeadsToTheLoginScreen) {
    program.start();
    program.loop.replaceScene(engine::Scene::create());  // the logo scene has a box of its own
    sandbox::GameServer server;
    // Without a link state the client treats this as a plain connection and neither loads nor
    // returns.
    state.setLinkState(LinkState::none);
    connect(server);
    cut(server);
    EXPECT_EQ(boxes(), 0) << "before there is a role nobody is told";

    const struct {
        GameState game;
        LinkState link;
        const char *message, *button;
    } cases[] = {
        {GameState::roleSelection, LinkState::none, lost, "确定"},
        {GameState::loading, LinkState::mapServerAgain, lost, "确定"},
        {GameState::world, LinkState::relink, relinkFailed, "确定"},
        {GameState::world, LinkState::relinkRole, relinkFailed, "确定"},
        {GameState::world, LinkState::relinkMapServer, relinkFailed, "确定"},
        {GameState::world, LinkState::relinkEntered, relinkFailed, "确定"},
    };
    // Each row starts from the role selection and ends at the login screen. In the four relink
    // states the message speaks of the failed return, in the other two of the loss.
    for (const auto& expected : cases) {
        SCOPED_TRACE(testing::Message() << int(expected.game) << ' ' << int(expected.link));
        SelectRole::getInstance().open();
        // Comes after open(), so that the row's value holds whatever opening the screen has set.
        state.m_nGameState = expected.game;
        // The second loss happens while the box of the first is still open, and the count must
        // stay at one.
        for (int i = 0; i < 2; ++i) {
            state.setLinkState(expected.link);
            connect(server);
            // Set again because handling the connection may have moved the link state on; the loss
            // has to find the row's value.
            state.setLinkState(expected.link);
            cut(server);
            EXPECT_TRUE(program.isShown(expected.message));
            EXPECT_EQ(boxes(), 1);
        }
        ASSERT_TRUE(program.tap(expected.button));
        program.frame();
        EXPECT_TRUE(program.isShown("LoginUi"));
        EXPECT_EQ(state.m_nGameState, GameState::login);
    }
}

// The player's role stands in the world when the connection breaks.
class Return : public Connection {
protected:
    // Ends with the connection lost and the box with the counting button on the screen, which is
    // where comeBack() begins. The text set here is what the map server must receive again on the
    // way back.
    void enterWorld() {
        enter();
        state.SetLoginMapServerInfo("let me in");
        lose();
    }
    // The loading scene is for those who come from the choice of a role.
    void lose() {
        sandbox::GameServer server;
        state.setLinkState(LinkState::none);
        connect(server);
        // Set only after the connection stands, so that connecting starts no loading, yet the loss
        // counts as one from the map server and offers the way back. cut() waits for the loss
        // before the local server is destroyed.
        state.setLinkState(LinkState::mapServer);
        cut(server);
    }
    // Presses the button of the box as soon as it can be pressed.
    void comeBack() {
        // The button counts down from 5. A tap during the count must change nothing, so the link
        // state is still mapServer; after 5.2 s the label has lost its number and the tap works.
        ASSERT_TRUE(program.isShown("重连(5)"));
        program.tap("重连(5)");
        EXPECT_EQ(state.getLinkState(), LinkState::mapServer);
        program.screenshot("connection-lost");
        program.pass(5.2f);
        ASSERT_TRUE(program.tap("重连"));
        EXPECT_TRUE(program.isShown("正在连接中"));
    }
};

TEST_F(Return, ThroughTheLoginServerIntoTheOpenWorld) {
    // A line at the margin names a message that the server waits for, and the indented lines below
    // are its answers. Map 1002 stands with the second role, so a client that simply took the
    // first entry would ask for map 9 and fail below.
    sandbox::GameServer loginServer(R"(
ID_COMMAND_BeginLogin
    ID_COMMAND_LoginGameServerResult
ID_COMMAND_GetAllRole
    ID_COMMAND_AllRoleInfo s_roleinfo { dw_roleid: 5 dw_mapid: 9 } s_roleinfo { dw_roleid: 500001 dw_mapid: 1002 }
)");
    enterWorld();
    logIn(loginServer);  // keeps the request that the way back uses
    // Drops the link that logIn() began and restores the link state that lose() had left. The box
    // of the loss is still open for comeBack().
    client.close();
    state.takeCmd();
    state.setLinkState(LinkState::mapServer);

    // To another map, then to the same one.
    for (int time = 0; time < 2; ++time) {
        // Clears away what earlier steps sent, so that the waits below are met by this round's
        // messages.
        server.takeAll();
        comeBack();
        program.screenshot("relink");
        // The client pauses before it dials: after 2.5 s there is still no connection, and the
        // login server is asked only later.
        program.pass(2.5f);
        EXPECT_FALSE(client.is_connected());
        program.pass(0.6f);
        // Port 0 stands for a map server that isn't ready, upon which the client must choose the
        // role again. The second answer carries the real port and leads on.
        for (int port : {0, int{server.port()}}) {  // at first the map server isn't ready
            ASSERT_TRUE(program.until([&] { return loginServer.has(ID_COMMAND_SelectRole); }));
            const auto choice = loginServer.receive(ID_COMMAND_SelectRole);
            EXPECT_EQ(choice.dw_selectroleid(), ownId);
            EXPECT_EQ(choice.dw_map_id(), 1002u);
            loginServer.say(
                engine::format("ID_COMMAND_SelectRoleResult sz_ip: \"127.0.0.1\" dw_port: %d", port));
        }
        EXPECT_EQ(loginServer.receive(ID_COMMAND_BeginLogin).str_username(), "hero");
        const Person::BaseMsg question = loginServer.take(ID_COMMAND_GetAllRole);
        // The length must be present and zero, which differs from a field left out.
        EXPECT_TRUE(question.has_len() && question.len() == 0 && !question.has_info());
        ASSERT_TRUE(program.until([&] { return server.has(ID_COMMAND_LoginMapServer); }));
        EXPECT_EQ(server.take(ID_COMMAND_LoginMapServer).info(), "let me in");

        sendMap(secondMap);
        EXPECT_EQ(boxes(), 0);
        play(0.2f);
        sendState();
        EXPECT_EQ(state.getLinkState(), LinkState::mapServer);
        EXPECT_EQ(state.m_nGameState, GameState::world);
        EXPECT_THAT(sentCommands(), testing::Contains(int{ID_COMMAND_Other_C_LoadComplete}));
        ASSERT_TRUE(program.until([] { return MapManager::getInstance().isMapLoaded(); }));
        play(0.3f);
        // A walk of two cells proves that the map, the player and the input work again after the
        // return.
        const ZVMapPoint goal = startCell + ZVMapPoint(2, 0);
        tapCell(goal);
        EXPECT_TRUE(program.until([&] { return player().getMapTitlePoint() == goal; }));
        // The link state is mapServer again by now, so this loss brings up the box that the next
        // round presses.
        cut(server);
    }
}

// A server that breaks off, or says nothing more, at each step of the way.
TEST_F(Return, ThatFailsIsToldOnce) {
    // Serves only the last of the answers below: the login server does its part, and the map
    // server then breaks off.
    sandbox::GameServer mapServer("ID_COMMAND_LoginMapServer\n  cut");
    const std::string roles = "ID_COMMAND_BeginLogin\n  ID_COMMAND_AllRoleInfo\n";
    // In order: cut on connecting, cut after the login, silence, cut after the choice of the role,
    // a refusal, and a map server that cuts. All six must end in the same single box.
    const std::string answers[] = {
        "connected\n  cut",
        "ID_COMMAND_BeginLogin\n  cut",
        "",
        roles + "ID_COMMAND_SelectRole\n  cut",
        roles + "ID_COMMAND_SelectRole\n  ID_COMMAND_SelectRoleResult dw_error: 3",
        roles + "ID_COMMAND_SelectRole\n  ID_COMMAND_SelectRoleResult sz_ip: \"127.0.0.1\" dw_port: " +
            std::to_string(mapServer.port()),
    };
    enterWorld();
    for (const std::string& text : answers) {
        SCOPED_TRACE(text);
        sandbox::GameServer loginServer(text);
        Login::getInstance().setSeverInfo({"127.0.0.1", std::to_string(loginServer.port()), "2.0.5", 7});
        comeBack();
        // Gets past the pause of about 3 s before the client dials.
        program.pass(3.1f);
        // The result is ignored because a silent server shows the box only after a longer wait.
        // The 9 s that follow cover that case, and for the others they show that no second box
        // comes.
        program.until([&] { return program.isShown(relinkFailed); }, 0.5);
        program.pass(9);
        EXPECT_TRUE(program.isShown(relinkFailed));
        EXPECT_EQ(boxes(), 1);
        ASSERT_TRUE(program.tap("确定"));
        program.pass(0.2f);
        EXPECT_TRUE(program.isShown("LoginUi"));
        EXPECT_FALSE(client.is_connected()) << "a late answer would lead on from here";

        // An ordinary login must still work after the failure. enterWorld() then restores the lost
        // connection that the next answer starts from.
        sandbox::GameServer next;
        logIn(next);
        ASSERT_TRUE(program.until([&] { return next.has(ID_COMMAND_BeginLogin); }));
        client.close();
        enterWorld();
    }
}

TEST_F(Return, IsOfferedUnlessThePlayerWasAwayTooLong) {
    enterWorld();
    ClientUpdate& clientUpdate = ClientUpdate::getInstance();
    using Moment = ClientUpdate::Moment;
    const struct {
        int left, returned;  // seconds ago; the return lies ahead where a slow loss mustn't outlast it
        bool offered;
    } cases[] = {
        {700, 5000, false}, {500, 5000, true}, {301, -60, true}, {701, -60, false}, {3010, 10, true}};
    // A return that is older than the leaving means still away: 500 s are forgiven, 700 s are not.
    // In the last row the player was away for 3010 - 10 = 3000 s but was back before the loss, so
    // the offer stands. That row must stay an offered one, since the code after the loop presses
    // its button.
    for (const auto& expected : cases) {
        SCOPED_TRACE(expected.left);
        // Removes the box of the round before; otherwise it would still be shown and decide the
        // checks.
        program.loop.getRunningScene()->removeChildByName("XJ_OUTLINE_MESSAGEBOX");
        clientUpdate.SaveTime(Moment::enterBackground, timeout_gettime() - expected.left);
        clientUpdate.SaveTime(Moment::enterForeground, timeout_gettime() - expected.returned);
        lose();
        EXPECT_EQ(program.isShown("重连(5)"), expected.offered);
        EXPECT_EQ(program.isShown("退出"), !expected.offered);
        EXPECT_EQ(boxes(), 1);
    }
    // Who waits too long with the offer comes too late.
    clientUpdate.SaveTime(Moment::disconnect, timeout_gettime() - 66);
    // Lets the button count down to the end, so that the tap is refused for the late hour and not
    // for the count.
    program.pass(5.2f);
    ASSERT_TRUE(program.tap("重连"));
    program.frame();
    EXPECT_TRUE(program.isShown("LoginUi"));
}
