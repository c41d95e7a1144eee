#include "widgets/message_box_relink.h"

#include <cstdlib>

#include "engine/color_layer.h"
#include "login/client_state.h"
#include "login/login.h"
#include "net/tcp_client.h"
#include "proto/commands.h"
#include "widgets/link_box.h"

static constexpr const char* text = "正在连接中";

bool MessageBoxReLink::init() {
    if (!Layer::init()) return false;
    setTouchEnabled(true);
    setSwallowsTouches(true);
    const engine::Vec2 center = engine::Vec2(getContentSize()) / 2;
    auto* frame = engine::ColorLayer::create({40, 44, 60, 240});
    frame->setContentSize({480, 300});
    frame->setPosition(center - engine::Vec2(240, 150));
    addChild(frame);
    auto* title = engine::Label::create("重连", 20);
    title->setPosition(center + engine::Vec2(0, 135));
    addChild(title);
    m_message = engine::Label::create(text, 20);
    m_message->setPosition(center);
    addChild(m_message);
    startTimer({this, &MessageBoxReLink::UpdateWaitClose}, 1);
    return true;
}

void MessageBoxReLink::UpdateWaitClose(float) {
    if (++m_ticks == 3) BeginReLogin();
    m_message->setString(text + std::string(m_ticks % 3, '.'));
    if (m_ticks < 11) return;
    ClientState& state = ClientState::getInstance();
    const bool isBack =
        state.m_nLinkState == LinkState::mapServer || state.m_nLinkState == LinkState::relinkEntered;
    if (!isBack) {
        widgets::showLinkBox("提示", "重连失败，点击确定返回登录界面。", "确定",
                             {&state, &ClientState::gotoSelectServer});
    }
    removeFromParent();
}

void MessageBoxReLink::BeginReLogin() {
    const Login& login = Login::getInstance();
    ClientState::getInstance().setCmd(ID_COMMAND_BeginLogin, login.GetLoginMsgInfo());
    c_tcp_client::getSingleton()->connect(login.GetLoginIP().c_str(), atoi(login.GetLoginPort().c_str()));
}
