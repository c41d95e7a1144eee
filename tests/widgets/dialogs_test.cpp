/*
 * Drives message boxes, notices, the exit question and the reconnect dialogs with touches and
 * passing time, and checks what they report, close and send. The Dialogs fixture gives a 640 x 480
 * window; press() searches the scene for a button by its title and touches its centre, and
 * isOpen() looks a dialog up by name. Delays are checked shortly before and after they run out, by
 * way of pass(). Several tests go through singletons such as ToolTip and ClientState, so the order
 * of calls within a test matters.
 */
#include "config/string_mgr.h"
#include "login/exit_game_ask_ui.h"
#include "login/load_game_to_lua.h"
#include "login/login_link_ui.h"
#include "login/message_box_relink.h"
#include "net/client_state.h"
#include "proto/Game_Other.pb.h"
#include "proto/Game_word.pb.h"
#include "proto/game.pb.h"
#include "proto/login_message_defind.pb.h"
#include "role/role_manager.h"
#include "widgets/dialogs/message_box_input_ui.h"
#include "widgets/dialogs/message_box_ui.h"
#include "widgets/dialogs/tool_tip.h"
#include "widgets/pictures/qx_ui_sprite.h"
#include "widgets/windows.h"
#include "window.h"
#include "world/world.h"

class Dialogs : public Window {
protected:
    Dialogs() : Window(640, 480) {}

    // The frontmost button with this title.
    bool press(const std::string& title, engine::Node* in = nullptr) {
        engine::Node* node = in ? in : stage.scene.get();
        for (size_t i = node->getChildrenCount(); i-- > 0;) {
            // The Ref keeps the child alive through the touch below, whose handlers may take it
            // out of the tree.
            engine::Ref<engine::Node> child = node->getChildren()[i];
            // A hidden node rules out its whole subtree, so a button under a hidden parent isn't
            // found.
            if (!child->isVisible()) continue;
            auto* button = dynamic_cast<QXNormalButton*>(child.get());
            if (button && button->GetBtnText() == title) {
                // True means that the button was found and touched, not that it reacted: one that
                // is still counting down gives true as well.
                touch({button->toWorld(engine::Vec2(button->getContentSize()) / 2)});
                return true;
            }
            if (press(title, child)) return true;
        }
        return false;
    }
    bool isOpen(const char* name) const { return stage.scene->getChildByName(name); }
};

TEST_F(Dialogs, AMessageIsAnsweredOnceAndNothingBelowIsTouched) {
    auto* below = add(QXUISprite::create("6005000001"), 320, 240);
    below->setTouchLua("say");
    int ok = 0, cancel = 0;
    auto* box = MessageBoxUi::createWithTwoBtn("提示", "退出公会？", "确定", "取消");
    box->okPressed().connect([&] { ++ok; });
    box->cancelPressed().connect([&] { ++cancel; });
    ASSERT_TRUE(box->show("box"));
    // The first box still holds the name, so a second one under it is refused.
    EXPECT_FALSE(MessageBoxUi::createWithOneBtn("提示", "", "确定")->show("box"));
    touch({{320, 240}});
    touch({{5, 5}});
    EXPECT_EQ(heard(), "");
    engine::Ref<MessageBoxUi> held = box;
    EXPECT_TRUE(press("取消"));
    EXPECT_FALSE(press("确定"));
    // Presses of ok count as tens and of cancel as ones, so 1 is a single cancel and no ok.
    EXPECT_EQ(ok * 10 + cancel, 1);
    EXPECT_FALSE(isOpen("box"));
    // The same touch now reaches the picture, which shows that the box caused the silence above.
    touch({{320, 240}});
    EXPECT_NE(heard(), "");
}

TEST_F(Dialogs, AScriptsAnswerComesFirst) {
    LuaControl::GetInstance()->DoLuaDataInfo("function answer(text) say(text) end");
    auto* box = MessageBoxUi::createWithTwoBtnWithCheck("提示", "", "确定", "取消", true, "不再提示");
    box->SetLuaOKEvent("answer", "yes");
    box->SetLuaCheckEvent("answer");
    // With a script function set for ok, the C++ signal must stay quiet.
    box->okPressed().connect([] { ADD_FAILURE(); });
    // The wait shows in the title, which is why the presses below look for (2), then (1), then the
    // bare word.
    box->SetWaitOK(2);
    box->show("box");
    EXPECT_TRUE(press("确定(2)"));
    EXPECT_TRUE(isOpen("box")) << "not yet";
    pass(1.05f);
    EXPECT_TRUE(press("确定(1)"));
    pass(1);
    // The 480 x 304 box is centred, so its lower left corner is at ((640 - 480) / 2, (480 - 304) /
    // 2) = (80, 88). The tick box starts 20 from the left and 240 from the top, and 12 more
    // reaches into it.
    touch({{80 + 20 + 12, 88 + 304 - 240 - 12}});  // the box to tick
    EXPECT_EQ(heard(), "0");
    EXPECT_TRUE(press("确定"));
    EXPECT_EQ(heard(), "yes");
    EXPECT_FALSE(isOpen("box"));
}

TEST_F(Dialogs, ScriptsLayThemOut) {
    LoadGameToLua::getInstance().Init();
    ASSERT_TRUE(LuaControl::GetInstance()->DoLuaDataInfo(
        "Login_SetMessageBoxInfo(0, {FramePicData = '6002900021,480,304', OKPicData = "
        "'6002900022,20,#FFFFFF,10,50,OK'})"));
    MessageBoxUi::createWithOneBtn("提示", "", "确定")->show("box");
    // The 10 and 50 in OKPicData count from the frame's upper left corner; the touch goes 5 right
    // of and 15 below that point.
    touch({{80 + 10 + 5, 88 + 304 - 50 - 15}});
    EXPECT_FALSE(isOpen("box"));
}

TEST_F(Dialogs, LeavingTheGameIsAskedForOnce) {
    auto* page = add(engine::Node::create(), 100, 200);
    ToolTip::getInstance().SetWebNode(page);
    StringMgr::getInstance().ExitGameAskEx();
    StringMgr::getInstance().ExitGameAskEx();
    // The page moves away by 3000 once, from 200 to 3200; a second question would have made it
    // 6200.
    EXPECT_FLOAT_EQ(page->getPositionY(), 3200);
    pass(0.3f);
    EXPECT_TRUE(press("取 消"));
    EXPECT_FALSE(isOpen("ExitGameAskEx"));
    EXPECT_FLOAT_EQ(page->getPositionY(), 200);

    StringMgr::getInstance().ExitGameAskEx();
    // This touch beside the question comes with no time passed since it was asked, and the page
    // must still return to its old place.
    touch({{10, 10}});
    EXPECT_FALSE(isOpen("ExitGameAskEx")) << "taken away before it could be read";
    EXPECT_FLOAT_EQ(page->getPositionY(), 200);

    StringMgr::getInstance().ExitGameAskEx();
    pass(0.3f);
    EXPECT_TRUE(press("确 定"));
    pass(0.8f);
    EXPECT_FALSE(stage.loop.hasEnded());
    // The game ends between 0.8 and 1.2 seconds after the answer, and a change of scene in between
    // must not cancel that.
    stage.loop.replaceScene(engine::Scene::create());
    pass(0.4f);
    EXPECT_TRUE(stage.loop.hasEnded());
    // ToolTip is a singleton and outlives this test's page, so it has to let go of it.
    ToolTip::getInstance().SetWebNode(nullptr);
}

TEST_F(Dialogs, NoticesReplaceEachOtherAndGo) {
    ToolTip::push("第一", 3);
    ToolTip::push("第二", 2);
    const auto notices = [this] { return stage.scene->getChildrenCount(); };
    EXPECT_EQ(notices(), 1u);
    pass(1.9f);
    EXPECT_EQ(notices(), 1u);
    // 2.2 seconds are past the second notice's 2 but short of the first one's 3, so the replaced
    // notice's time no longer counts.
    pass(0.3f);
    EXPECT_EQ(notices(), 0u);
    ToolTip::push("在这里", 9);
    stage.scene = engine::Scene::create();
    stage.loop.replaceScene(stage.scene);
    stage.frame();
    ToolTip::push("在那里", 9);
    EXPECT_EQ(notices(), 1u);
    ClientState::getInstance().m_nGameState = GameState::world;
    ToolTip::getInstance().hide();
    ToolTip::push("在聊天里", 9);
    // In the world state a notice adds no node to the scene.
    EXPECT_EQ(notices(), 0u);
}

TEST_F(Dialogs, AFailedReturnLeadsToTheLoginScreen) {
    ClientState& state = ClientState::getInstance();
    // The case that opens no outline box runs first, so the box seen in the second round can't be
    // a leftover.
    for (const bool isBack : {true, false}) {
        state.setLinkState(isBack ? LinkState::mapServer : LinkState::relink);
        MessageBoxReLink::create()->show("relink");
        pass(10.5f);
        EXPECT_TRUE(isOpen("relink"));
        pass(1);
        EXPECT_FALSE(isOpen("relink"));
        EXPECT_EQ(isOpen("XJ_OUTLINE_MESSAGEBOX"), !isBack);
    }
}

TEST_F(Dialogs, SayToTheServersWhatThePlayerDecided) {
    sandbox::GameServer server;
    ASSERT_TRUE(connect(server));
    RoleManager::getInstance().init(42);

    LoginLinkUI::create(7, 42)->show("LoginLinkUI");
    pass(2.05f);
    EXPECT_EQ(server.receive(ID_COMMAND_SelectRole).dw_map_id(), 7u);
    EXPECT_FALSE(press("确 定"));
    pass(4);
    EXPECT_TRUE(press("确 定"));
    pass(2.05f);
    EXPECT_EQ(server.receive(ID_COMMAND_SelectRole).dw_selectroleid(), 42);
    pass(4);
    EXPECT_TRUE(press("取 消"));
    EXPECT_FALSE(isOpen("LoginLinkUI"));

    widgets::Windows::getInstance().setScene(stage.scene);
    World::getInstance().open();
    const size_t children = stage.scene->getChildrenCount();
    game::SIS_system_input_wnd question;
    question.set_callback_("ask.lua#answer");
    question.set_param_("memo");
    // The limit counts characters, not bytes: of the four typed below three arrive, though each
    // takes three bytes in UTF-8.
    question.set_length_(3);
    question.set_title_("");
    question.set_times_(0);
    question.set_type_(0);
    server.send(ID_COMMAND_SYSTEM_INPUT, question);
    EXPECT_TRUE(until([&] { return stage.scene->getChildrenCount() > children; }));
    pass(0.3f);
    // The field has to be touched before the typed text can go into it.
    touch({{320, 88 + 145}});
    engine::Input::getInstance().textTyped("澄屿一二");
    EXPECT_TRUE(press("确 定"));
    const SI_Other_LuaMessage answer = server.receive(ID_COMMAND_Other_C_LuaMessage);
    EXPECT_EQ(answer.str_filename() + answer.str_funname() + answer.str_remark(), "ask.luaanswermemo");
    EXPECT_EQ(answer.str_parameter(), "澄屿一");
    MessageBoxInputUI::create({"ask.lua", "answer", 3, "", "", 1, 3})->show("input");
    pass(3.9f);
    EXPECT_TRUE(isOpen("input"));
    pass(0.4f);
    EXPECT_FALSE(isOpen("input"));

    ExitGameAskUI::create()->show("exit");
    pass(0.3f);
    EXPECT_TRUE(press("确 定"));
    EXPECT_EQ(server.receive(ID_COMMAND_WORD_C_ExitGame).exit_type(), 1);
}

TEST_F(Dialogs, AMessageWithOneButtonHasNoOther) {
    ASSERT_TRUE(MessageBoxUi::createWithOneBtn("提示", "背包已满", "好")->show("box"));
    pass(0.5f);
    int buttons = 0;
    std::function<void(engine::Node*)> count = [&](engine::Node* node) {
        if (!node->isVisible()) return;
        auto* button = dynamic_cast<QXNormalButton*>(node);
        // A button that is hidden or lies outside the scene doesn't count as a second one.
        if (button && stage.scene->containsWorldPoint(button->toWorld({})) && button->GetBtnText() != "好")
            ++buttons;
        for (engine::Node* child : node->getChildren()) count(child);
    };
    count(stage.scene);
    EXPECT_EQ(buttons, 0);
}
