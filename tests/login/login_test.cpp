// Requests to the login server, the rules for what the player types, and the layouts that scripts give.
#include "login/login.h"

#include "login/attestation_ui.h"
#include "login/load_game_to_lua.h"
#include "login/login_ui.h"
#include "login/register_ui.h"
#include "login/role_names.h"
#include "login/select_role.h"
#include "login/select_role_layout.h"
#include "lua/script.h"
#include "net/client_state.h"
#include "proto/login_message_defind.pb.h"
#include "support/connection.h"
#include "support/game_data.h"
#include "support/stage.h"

using LoginTest = Connection;

// onSeverLogin() opens the connection and leaves the login request with ClientState, where
// takeCmd() hands it out. The test takes it there and compares it with the message that Login
// keeps.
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
    EXPECT_EQ(message.str_psword(), "99e69ed1aa932bd4f4e8dd8e8d162834") << "MD5 of secretsalt";
    EXPECT_EQ(message.dw_versionid(), 3771218049u);
    EXPECT_EQ(message.dw_worldnamecrc(), 7u);

    // The id of the role needs more than 32 bits, whose largest number is 4294967295, so a
    // narrower type on the way would change it.
    SelectRole::getInstance().gameStart(12345678901, 1001);
    auto choice = server.receive(ID_COMMAND_SelectRole);
    EXPECT_EQ(choice.dw_selectroleid(), 12345678901);
    EXPECT_EQ(choice.dw_map_id(), 1001u);

    // The next role message that the server receives has to be that of the second call, so the
    // first, with 7 as its second argument, may send none. The blanks around abc are cut off.
    SelectRole::getInstance().createRole("none", 7, 0);
    SelectRole::getInstance().createRole("  abc  ", 6, 2);
    EXPECT_EQ(server.receive(ID_COMMAND_BeginCreateRole).ShortDebugString(),
              R"(w_rolename: "abc" e_camp: 2)");
}

TEST(Login, ALostConnectionLeadsBackToTheLoginScreen) {
    GameData data;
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

TEST(Registration, NamesTheFirstFault) {
    const std::string account = "账号由6~16位数字和字母组成", password = "密码由6~16位数字和字母组成";
    // Rows with two faults show the order of the checks. ab-12 is reported for its 5 characters
    // rather than its hyphen, the long name with 汉 for that character rather than its length, and
    // abc-123 before its empty password. Accounts of 16 characters pass, those of 17 don't. 密码1a
    // has 4 characters but 8 bytes in UTF-8, so the minimum of 6 is met in bytes. @@@123 needs no
    // letter, while digits alone or letters alone are refused.
    const std::array<std::string, 3> cases[] = {
        {"abc123", "abc123", ""},
        {"@@@123", "密码1a", ""},
        {"a123456789012345", "_123456789012345", ""},
        {"abcdef", "abc123", account},
        {"123456", "abc123", account},
        {"ab-12", "abc123", account},
        {"a1234567890123456", "abc123", account},
        {"汉1234567890123456", "abc123", "账号不能有汉字"},
        {"abc-123", "", "账号只能是 a~z A~Z 0~9 @ _ 组成"},
        {"abc123", "abc12", password},
        {"abc123", "abcdef", password},
        {"abc123", "123456", password},
    };
    for (const auto& [name, word, expected] : cases) {
        const char* fault = RegisterUi::findFault({name, word});
        EXPECT_EQ(fault ? fault : "", expected) << name << ' ' << word;
    }
}

TEST(IdentityCards, AreCheckedByDateAndCheckCharacter) {
    // For 11010519491231002X the first 17 digits times their weights add up to 167; 167 mod 11 is
    // 2, which stands for X, large or small. The same number ending in 1 gives -3. The 29th of
    // February exists in 2000 but not in 1900, and month 13 is refused too, both with -4. The
    // check characters of those two are also wrong, so the date is judged first.
    const std::pair<const char*, int> cases[] = {
        {"11010519491231002X", 0},  {"11010519491231002x", 0},  {"110105194912310021", -3},
        {"110105200002290021", 0},  {"11010520000229002X", -3}, {"110105190002290020", -4},
        {"110105194913010020", -4}, {"1101054912310021", 0},    {"1101054912", -4},
        {"abcdefghi", -5},          {"11010519491231002y", -1},
    };
    for (const auto& [number, expected] : cases)
        EXPECT_EQ(AttestationUI::IsRightCard(number), expected) << number;
}

TEST(RoleNames, AreDrawnFromWhatARoleMayBeCalled) {
    GameData data;
    Stage stage;
    Login::getInstance().open();
    auto drawAll = [&](const std::string& file) {
        data.write("createname.txt", file);
        RoleNames names;
        names.read();
        std::set<std::string> drawn;
        // The draw is random; with so few possible results, 200 tries make it very unlikely that
        // one of them doesn't turn up.
        for (int i = 0; i < 200; ++i) drawn.insert(names.draw().value_or("(none)"));
        return drawn;
    };
    using testing::UnorderedElementsAre;
    // NameOne comes before NameTwo in a name, whatever their order in the file, and an entry of
    // NameThree is a name by itself. 外挂 and U+10FFFD must not turn up, alone or as part of a name.
    EXPECT_THAT(drawAll("x NameTwo=(一,二) NameOne=(甲,外挂)\nNameThree=(全名,\U0010FFFD)"),
                UnorderedElementsAre("甲一", "甲二", "全名"));
    EXPECT_THAT(drawAll("NameOne=()NameThree=(no end"), UnorderedElementsAre("", "(none)"));
}

// Runs scripts that set layouts and looks at what the screens or the stored data make of them. The
// body of the constructor runs after the members are made, so Init() finds the game data and the
// stage in place.
class Layouts : public testing::Test {
protected:
    Layouts() { layouts.Init(); }
    // A failed ASSERT_TRUE leaves this function and not the test, so the checks after a script
    // with an error still run.
    static void run(const std::string& code) { ASSERT_TRUE(LuaControl::GetInstance()->DoLuaDataInfo(code)); }

    GameData data;
    Stage stage{1280, 720};
    LoadGameToLua& layouts = LoadGameToLua::getInstance();
};

TEST_F(Layouts, AScreenTakesTheListsThatAreLongEnough) {
    auto frameOf = [&] {
        auto* form = RegisterUi::create();
        stage.scene->addChild(form);
        return form->getChildren().front().get();
    };
    EXPECT_EQ(frameOf()->getPosition(), engine::Vec2(641, 360));
    run(R"(Login_SetRegisterInfo{strFrameInfo = "6000500001,6,10,5,more", strEditAcountInfo = "500,80,420,270,0",
                                 strEditPassWordInfo = "500,80,420,270"})");
    const engine::Node* frame = frameOf();
    EXPECT_EQ(frame->getPosition(), engine::Vec2(10, 25));
    // The account field lies around the point 420,270 with a size of 500 by 80: 420 - 250 is 170
    // and 270 - 40 is 230.
    EXPECT_EQ(frame->getChildByName("account")->getBoundingBox(), engine::Rect(170, 230, 500, 80));
    // Four values are one too few for a field, so the password keeps its default place.
    EXPECT_EQ(frame->getChildByName("password")->getPosition(), engine::Vec2(400, 195));

    run("Login_SetRegisterInfo(7) Login_SetRegisterInfo()");
    EXPECT_EQ(frameOf()->getPosition(), engine::Vec2(10, 25)) << "no table changes nothing";
    run("Login_SetRegisterInfo{}");
    EXPECT_EQ(frameOf()->getPosition(), engine::Vec2(641, 360)) << "a second table replaces the first";
}

// The login screen waits for its picture; the form takes one of an atlas that every device has.
TEST_F(Layouts, TheAgreementsLieOnAStripAlsoBeforeItsAtlasIsThere) {
    const std::function<engine::Node*(engine::Node*)> findTick = [&](engine::Node* parent) -> engine::Node* {
        if (engine::Node* tick = parent->getChildByName("agree")) return tick;
        for (const auto& child : parent->getChildren()) {
            if (engine::Node* tick = findTick(child)) return tick;
        }
        return nullptr;
    };
    auto stripOf = [&](engine::Node* screen) {
        return dynamic_cast<QXUISprite&>(*findTick(screen)->getParent()).getPicName();
    };
    engine::Files::getInstance().setPackagedPath("/nowhere");
    stage.loop.replaceScene(LoginUi::create());
    stage.frame();
    EXPECT_EQ(stripOf(stage.loop.getRunningScene()), "6012900117");
    EXPECT_EQ(stripOf(RegisterUi::create()), "6000100125");
}

TEST_F(Layouts, TheScreenOfTheRolesTakesOnlyListsThatFit) {
    // strEditNameSizeData comes from the metatable, so fields are looked up the way Lua does and
    // not in the table alone.
    run(R"(Login_SetSelectRoleUiInfo(setmetatable({strRolePos = "100,200,300", BtnEnterGame = "6001600030,8,-1,2",
            EquipShellPos = "1,2,0.5,3,4,1.5", CreateWingID = "1,2,3,4,5,6", strRoleFrameJob = "9,#010203,010203,7,8"},
            {__index = {strEditNameSizeData = "1,2,3,4,5"}})))");
    login::SelectRoleLayout layout;
    layout.read(*layouts.GetSelectRolePlayerUIPicData());
    EXPECT_EQ(layout.figure.position, engine::Vec2(-300, 350));
    // A negative place counts from the far edge: -1 in a window 1280 wide is 1279.
    EXPECT_EQ(layout.enterButton.inWindow().position, engine::Vec2(1279, 2));
    // The six numbers are x, y and scale for the man, then the same for the woman.
    EXPECT_EQ(layout.figure.places[login::Worn::shield].position[login::woman], engine::Vec2(3, 4));
    EXPECT_EQ(layout.figure.places[login::Worn::shield].scale[login::man], 0.5f);
    EXPECT_EQ(layout.newEquipment[login::Worn::wing][5], 6);
    EXPECT_EQ(layout.job.selected, (engine::Color3{1, 2, 3}));
    // Without its # 010203 is no colour, so black stays.
    EXPECT_EQ(layout.job.normal, login::black);
    EXPECT_EQ(layout.nameBox.position, engine::Vec2(3, 4));
}

TEST_F(Layouts, WhatNoScreenShowsIsKept) {
    // The addresses 0, 8 and junk belong to no box; run() passes only if the calls with them raise
    // no error.
    run(R"(for i = 1, 2 do Login_LoginCreateEffect(0, "glow", 1.9, -2.9) end
           Login_SelectRoleCreateClickEffect(0, "spark", 1, 2, 3, 4)
           Login_SelectRoleCreateJobTag(0, 1, 2, 3, 0.5, "a", "b", "c", "d", "e", "f")
           Login_SetToolTipUiInfo{strPicData = 6002300018}
           Login_SetGameLoadingUiInfo({}) Login_SetGameBarUiInfo()
           for _, address in ipairs{"0", "8", "junk"} do UI_SetMessageBoxFrameInfo(address, "6002300050", 80, 80) end)");
    ASSERT_EQ(layouts.GetLoginEffectData().size(), 2u);
    EXPECT_EQ(layouts.GetLoginEffectData()[1].nArg2, -2);
    EXPECT_EQ(layouts.GetTouchRoleEffectData().at(0).nArg4, 4);
    EXPECT_EQ(layouts.GetTouchRoleFlagUIPicData()->texts[5], "f");
    EXPECT_EQ(layouts.GetToolTipUIPicData()->backPicture, "6002300018");
}

TEST_F(Layouts, OfDialogsHoldWhatTheScriptSaysAndDefaultsForTheRest) {
    // The 2.7 is cut to 2, the number under which the layout is found. In InfoData the empty
    // seventh entry keeps its place, so that the colour is still read from the eighth.
    run(R"(Login_SetMessageBoxInfo(2.7, {
        OKPicData = "6002900022,24,#FF8000,80,210,确定",
        CancelPicData = "6002900022,24,#FFFFFF",
        CheckPicData = "6000100001,20,#000000,1,2,3",
        InfoData = "380,1,2,240,135,22,,#0000FF",
        ClosePicData = "6000300027,5,-6"}))");
    EXPECT_EQ(layouts.GetMessageBoxUIPicData(1), nullptr);
    const sMsgBoxPicData* layout = layouts.GetMessageBoxUIPicData(2);
    ASSERT_TRUE(layout);
    EXPECT_EQ(layout->framePicture, "6002300050");
    EXPECT_EQ(layout->ok.color, (engine::Color3{255, 128, 0}));
    EXPECT_EQ(layout->ok.position, engine::Vec2(80, 210));
    EXPECT_EQ(layout->ok.text, "确定");
    EXPECT_EQ(layout->cancel.fontSize, 18) << "a list that is too short";
    // Six values are right for OKPicData and too many for CheckPicData, which falls back to its
    // defaults.
    EXPECT_EQ(layout->check.fontSize, 18) << "a list that is too long";
    EXPECT_EQ(layout->message.vertical, 2);
    EXPECT_EQ(layout->message.color, (engine::Color3{0, 0, 255}));
    EXPECT_EQ(layout->closePosition, engine::Vec2(5, -6));
}
