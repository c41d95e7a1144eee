#include "login/exit_game_ask_ui.h"

#include "config/string_mgr.h"
#include "engine/main_loop.h"
#include "net/client_state.h"
#include "net/messages.h"
#include "proto/Game_word.pb.h"
#include "role/role_manager.h"
#include "widgets/dialogs/tool_tip.h"

bool ExitGameAskUI::init() {
    if (!Popup::init()) return false;
    buildLater({this, &ExitGameAskUI::InitItem});
    return true;
}

void ExitGameAskUI::onEnter() {
    Popup::onEnter();
    ToolTip::getInstance().MoveOutWebNode(1);
}

void ExitGameAskUI::onExit() {
    ToolTip::getInstance().MoveOutWebNode(0);
    Popup::onExit();
}

void ExitGameAskUI::InitItem() {
    sMsgBoxPicData look;
    look.framePicture = "6002900021";
    look.title = {24, 1, {255, 255, 125}, {240, 180}, ""};
    look.ok = {"6002900022", 24, engine::white, {140, 70}, "确 定"};
    look.cancel = {"6002900022", 24, engine::white, {350, 70}, "取 消"};
    if (m_oneButton) look.cancel = {"6002900022", 24, engine::white, {245, 70}, "确 定"};
    // The scripts' layouts come with the login screen.
    if (ClientState::getInstance().m_nGameState != GameState::start)
        look = layoutOf(m_oneButton ? DialogKind::exitWithOneButton : DialogKind::exitWithTwoButtons, look);
    look.title.text = m_question.empty() ? "确定要退出游戏？" : m_question;

    addFrame(look.framePicture);
    addText(look.title);
    if (!m_oneButton) m_ok = addButton(look.ok, {this, &ExitGameAskUI::OnExitCallBack});
    m_cancel = addButton(look.cancel, {this, &ExitGameAskUI::OnCancelCallBack});
}

// A tap before the question can be read takes it away.
void ExitGameAskUI::onTouchEnded(const engine::Touch&) {
    if (!m_frame) removeFromParent();
}

// The server learns of it first; the game ends a second later, whatever is on the screen by then.
void ExitGameAskUI::OnExitCallBack() {
    m_ok->setEnabled(false);
    m_cancel->setEnabled(false);
    const LocalPlayer* player = RoleManager::getInstance().getLocalPlayer();
    if (ClientState::getInstance().m_nGameState == GameState::world && player) {
        CIS_WORD_ExitGame notice;
        notice.set_owner_id(player->getID());
        notice.set_exit_type(1);
        net::send(ID_COMMAND_WORD_C_ExitGame, notice);
    }
    auto& loop = engine::MainLoop::getInstance();
    loop.getTimers().start(
        &loop, "leave the game", [&loop](float) { loop.end(); }, 1, 1);
}

void ExitGameAskUI::OnCancelCallBack() {
    m_endCallback(this);
    removeFromParent();
}

void StringMgr::ExitGameAskEx() {
    ExitGameAskUI::create()->show("ExitGameAskEx");
}
