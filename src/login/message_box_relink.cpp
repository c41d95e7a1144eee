/*
 * Runs the wait for a lost connection from one timer: init lays out the texts and starts it, and
 * UpdateWaitClose counts the ticks, has the login sent once and finally takes the box away. The
 * outcome isn't passed to the box; it reads the link state from ClientState.
 */
#include "login/message_box_relink.h"

#include <cstdlib>

#include "login/link_box.h"
#include "login/login.h"
#include "net/client_state.h"
#include "net/tcp_client.h"
#include "proto/commands.h"

bool MessageBoxReLink::init() {
    if (!Popup::init()) return false;
    sMsgBoxPicData usual;
    usual.framePicture = "6002900021";
    usual.title = {20, 1, engine::white, {240, 285}, "重连"};
    usual.message = {0, 1, 1, {240, 130}, 20, "正在连接中", engine::white};
    const sMsgBoxPicData look = layoutOf(DialogKind::relink, usual);
    addFrame(look.framePicture);
    addText(look.title);
    m_text = look.message.text;
    m_message = addText(
        {look.message.fontSize, look.message.horizontal, look.message.color, look.message.position, m_text});
    startTimer({this, &MessageBoxReLink::UpdateWaitClose}, 1);
    return true;
}

void MessageBoxReLink::UpdateWaitClose(float) {
    if (++m_ticks == 3) BeginReLogin();
    // Starts from m_text each time so that the dots don't pile up: tick 3 shows none, tick 4 one,
    // tick 5 two.
    m_message->setString(m_text + std::string(m_ticks % 3, '.'));
    if (m_ticks < 11) return;
    ClientState& state = ClientState::getInstance();
    // relinkEntered counts too: the map is entered, though the role's state hasn't come yet.
    const bool isBack =
        state.getLinkState() == LinkState::mapServer || state.getLinkState() == LinkState::relinkEntered;
    if (!isBack) {
        widgets::showLinkBox("提示", "重连失败，点击确定返回登录界面。", "确定",
                             {&state, &ClientState::gotoSelectServer});
    }
    removeFromParent();
}

void MessageBoxReLink::BeginReLogin() {
    const Login& login = Login::getInstance();
    // Set before connecting, so that the login is ready when the connection stands.
    ClientState::getInstance().setCmd(ID_COMMAND_BeginLogin, login.GetLoginMsgInfo());
    c_tcp_client::getSingleton()->connect(login.GetLoginIP().c_str(), atoi(login.GetLoginPort().c_str()));
}
