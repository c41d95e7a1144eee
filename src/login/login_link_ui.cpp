#include "login/login_link_ui.h"

#include "engine/log.h"
#include "login/select_role.h"

static std::string progress(int ticks) {
    return engine::format("开始连接网络，请稍等片刻\n不要退出游戏，当前进度(%d/5秒)", ticks);
}

bool LoginLinkUI::init(unsigned int mapId, int64_t roleId) {
    if (!Popup::init()) return false;
    m_mapId = mapId;
    m_roleId = roleId;
    sMsgBoxPicData usual;
    usual.framePicture = "6002900021";
    usual.title = {24, 1, {255, 255, 125}, {235, 180}, ""};
    usual.ok = {"6002900022", 24, engine::white, {340, 70}, "确 定"};
    usual.cancel = {"6002900022", 24, engine::white, {140, 70}, "取 消"};
    const sMsgBoxPicData look = layoutOf(DialogKind::loginLink, usual);
    addFrame(look.framePicture);
    m_label = addText(look.title);
    m_label->setString(progress(0));
    m_retry = addButton(look.ok, {this, &LoginLinkUI::OnLinkCallBack});
    m_exit = addButton(look.cancel, {this, &LoginLinkUI::OnExitCallBack});
    offerButtons(false);
    startTimer({this, &LoginLinkUI::RuningTime}, 1);
    return true;
}

void LoginLinkUI::offerButtons(bool offered) {
    m_retry->setVisible(offered);
    m_exit->setVisible(offered);
}

void LoginLinkUI::RuningTime(float) {
    if (++m_ticks == 2) SelectRole::getInstance().gameStart(m_roleId, m_mapId);
    const bool isOver = m_ticks > 5;
    m_label->setString(isOver ? "无可用网络是否重试？" : progress(m_ticks));
    if (isOver) offerButtons(true);
}

void LoginLinkUI::OnLinkCallBack() {
    m_ticks = 0;
    m_label->setString(progress(0));
    offerButtons(false);
}
