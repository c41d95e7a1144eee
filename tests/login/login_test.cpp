// Logging in, choosing a role, and the layouts that scripts give the dialogs.
#include "login/login.h"

#include "app/introductions.h"
#include "login/load_game_to_lua.h"
#include "login/select_role.h"
#include "net/client_state.h"
#include "proto/login_message_defind.pb.h"
#include "support/connection.h"
#include "support/game_data.h"
#include "support/stage.h"

using LoginTest = Connection;

TEST_F(LoginTest, TheRequestWaitsForTheConnectionAndIsKept) {
    GameData data;
    data.write("deployment.ini", "passwordSalt = salt\n");
    sandbox::GameServer server;
    Login& login = Login::getInstance();
    login.setSeverInfo({"127.0.0.1", std::to_string(server.port()), "2.0.5", 7});
    login.setLoginInfo("hero", "secret");
    login.onSeverLogin();
    ASSERT_TRUE(until([&] { return connects == 1; }));

    auto request = ClientState::getInstance().takeCmd();
    ASSERT_TRUE(request);
    EXPECT_EQ(request->command, ID_COMMAND_BeginLogin);
    EXPECT_EQ(request->info, login.GetLoginMsgInfo());
    EXPECT_FALSE(ClientState::getInstance().takeCmd()) << "it is sent once";
    login::C2L_BeginLogin message;
    ASSERT_TRUE(message.ParseFromString(*request->info));
    EXPECT_EQ(message.str_username(), "hero");
    EXPECT_EQ(message.str_psword(), "99cd2e5a95d555ee7be3b038a4a84625") << "MD5 of secretsalt";
    EXPECT_EQ(message.dw_versionid(), 3771218049u);
    EXPECT_EQ(message.dw_worldnamecrc(), 7u);

    SelectRole::getInstance().gameStart(12345678901, 1001);
    auto choice = server.receive(ID_COMMAND_SelectRole);
    EXPECT_EQ(choice.dw_selectroleid(), 12345678901);
    EXPECT_EQ(choice.dw_map_id(), 1001u);
}

TEST(Login, ALostConnectionLeadsBackToTheLoginScreen) {
    app::introduce();
    Stage stage(1280, 720);
    ClientState& state = ClientState::getInstance();
    SelectRole::getInstance().open();
    EXPECT_TRUE(state.m_bLinkNotice);
    state.gotoSelectServer();
    stage.frame();
    EXPECT_FALSE(state.m_bLinkNotice);
    EXPECT_EQ(state.m_nGameState, GameState::login);
    EXPECT_EQ(stage.loop.getRunningScene()->getName(), "LoginUi");
}

TEST(DialogLayouts, HoldWhatTheScriptSaysAndDefaultsForTheRest) {
    LoadGameToLua& layouts = LoadGameToLua::getInstance();
    std::map<std::string, std::string> table = {
        {"OKPicData", "6002900022,24,#FF8000,80,210,确定"},
        {"CancelPicData", "6002900022,24,#FFFFFF"},
        {"CheckPicData", "6000100001,20,#000000,1,2,3"},
        {"InfoData", "380,1,2,240,135,22,,#0000FF"},
        {"ClosePicData", "6000300027,5,-6"},
    };
    layouts.SetMessageBoxInfo(2, [&](const char* key) { return table[key]; });
    EXPECT_EQ(layouts.GetMessageBoxUIPicData(1), nullptr);
    const sMsgBoxPicData* layout = layouts.GetMessageBoxUIPicData(2);
    ASSERT_TRUE(layout);
    EXPECT_EQ(layout->framePicture, "6002300050");
    EXPECT_EQ(layout->ok.color, (engine::Color3{255, 128, 0}));
    EXPECT_EQ(layout->ok.position, engine::Vec2(80, 210));
    EXPECT_EQ(layout->ok.text, "确定");
    EXPECT_EQ(layout->cancel.fontSize, 18) << "a list that is too short";
    EXPECT_EQ(layout->check.fontSize, 18) << "a list that is too long";
    EXPECT_EQ(layout->message.vertical, 2);
    EXPECT_EQ(layout->message.color, (engine::Color3{0, 0, 255}));
    EXPECT_EQ(layout->closePosition, engine::Vec2(5, -6));
}
