#include "login/find_back_account_ui.h"

#include "base/pictures.h"
#include "engine/json.h"
#include "login/account_form.h"
#include "login/login.h"
#include "login/login_ui.h"
#include "login/notice_frames.h"
#include "net/client_state.h"
#include "widgets/controls/qx_radio_button.h"
#include "widgets/dialogs/tool_tip.h"
#include "widgets/lists/qx_list_node.h"
#include "widgets/lists/qx_tab_frame_ui.h"

using engine::Vec2;

static constexpr const char* barPicture = "6012900057";
static constexpr float tipTime = 3;

// The frame.

bool FindBackAccountUI::init() {
    if (!Popup::init()) return false;
    login::addShade(this, 150, 0);
    m_frame = login::addPicture(this, {"6012900055", login::middleOf(this) + Vec2(1, 1)}, 2);
    login::addButton(m_frame, "close", {"6012900109", {690, 410}},
                     {this, &FindBackAccountUI::OnCloseFrameCallBack});
    m_tabs = QXTabFrameUI::create("6000100064", {720, 380}, QXTabFrameUI::above, "");
    m_tabs->SetBacksetOpacity(0);
    m_frame->addChild(m_tabs);
    initPasswordPage(addPage(passwordPage, "6012900100", "passwordTab"));
    InitFindAcountPage(addPage(accountPage, "6012900104", "accountTab"));
    m_tip.create(m_frame, login::middleOf(m_frame));
    ClientState::getInstance().setLinkState(LinkState::accountRecovery);
    return true;
}

FindBackAccountUI::~FindBackAccountUI() {
    ToolTip::getInstance().SetWebNode(nullptr);
}

engine::Node* FindBackAccountUI::addPage(Page index, const std::string& tabPicture, const char* tabName) {
    const std::string pressed = getNextImageName(tabPicture, 1), chosen = getNextImageName(tabPicture, 3);
    unsigned int tab = 0;
    Node* page = m_tabs->AddOnePage(tabPicture, pressed, chosen, pressed, chosen, "", 20, login::black, tab);
    m_tabs->GetPageBtn(index)->setName(tabName);
    login::addPicture(page, {"6012900056", {360, 379}});
    return page;
}

engine::EditBox* FindBackAccountUI::addBar(Node* parent, float y, const char* name, const char* placeholder,
                                           int maxLength) {
    Node* bar = login::addPicture(parent, {barPicture, {360, y}});
    return login::addEditBox(bar, name, {{580, 50}, {300, 33}}, placeholder, maxLength);
}

void FindBackAccountUI::onTouchEnded(const engine::Touch& touch) {
    if (!m_frame->containsWorldPoint(touch.location)) OnCloseFrameCallBack();
}

// The code.

void FindBackAccountUI::CodeBar::create(Node* parent, float y, const login::Pressed& ask) {
    Node* bar = login::addPicture(parent, {barPicture, {360, y}});
    m_box = login::addEditBox(bar, "code", {{400, 50}, {210, 33}}, "请输入短信验证码", 6);
    m_button = login::addButton(bar, "getCode", {"6012900076", {530, 33}}, ask);
    m_number = login::addText(bar, "", 20, login::black, {495, 35});
    m_words = login::addText(bar, "秒后重试", 20, login::black, {550, 35});
    showCountdown(false);
}

void FindBackAccountUI::CodeBar::startCountdown() {
    m_secondsLeft = 180;
    m_number->setString(std::to_string(m_secondsLeft));
    showCountdown(true);
    m_number->startTimer({this, &CodeBar::tick}, 1);
}

void FindBackAccountUI::CodeBar::tick(float) {
    if (--m_secondsLeft >= 0) return m_number->setString(std::to_string(m_secondsLeft));
    m_number->stopAllTimers();
    showCountdown(false);
}

void FindBackAccountUI::CodeBar::showCountdown(bool shown) {
    m_button->setEnabled(!shown);
    m_button->setVisible(!shown);
    m_number->setVisible(shown);
    m_words->setVisible(shown);
}

// A new password.

void FindBackAccountUI::initPasswordPage(Node* page) {
    m_accountBox = addBar(page, 310, "account", "请输入账号", login::longestAccountText);
    m_passwordBox = addBar(page, 230, "password", "请输入新密码", login::longestAccountText);
    m_passwordBox->setInputFlag(engine::EditBox::InputFlag::password);
    m_passwordCode.create(page, 150, {this, &FindBackAccountUI::OnGetPhoneCallBack_2});
    m_submit = login::addButton(page, "submit", {"6012900092", {360, 80}},
                                {this, &FindBackAccountUI::OnGetPassWordBack_2});
    login::addButton(page, "service", {"6012900072", {650, 30}},
                     {this, &FindBackAccountUI::OnOpenWebCallBack});
}

void FindBackAccountUI::OnGetPhoneCallBack_2() {
    const std::string account = m_accountBox->getText();
    if (account.empty()) return m_tip.showFor(tipTime, "账号不能为空");
    Login::getInstance().SendGetCodeMsg(account, "", "");
    m_tip.showFor(tipTime, "请求验证码发送成功，请耐心等待。");
    m_passwordCode.startCountdown();
}

void FindBackAccountUI::OnGetPassWordBack_2() {
    m_submitted = {m_accountBox->getText(), m_passwordBox->getText()};
    const auto& [account, password] = m_submitted;
    const std::string code = m_passwordCode.getCode();
    if (account.empty() || password.empty() || code.empty())
        return login::showError("账号、新密码和验证码不能为空");
    if (!isCheckWordRight(password)) return login::showError("密码只能是 a~z A~Z 0~9 @ _ 组成", this);
    if (!login::hasAllowedLength(password)) return login::showError(login::badPasswordText, this);

    Login::getInstance().SendGetCodeMsg(account, password, code);
    m_tip.showFor(tipTime, "修改密码请求发送成功，请耐心等待。");
    m_submit->setEnabled(false);
    startTimer({this, &FindBackAccountUI::WaitSendAgain}, tipTime, 1);
}

void FindBackAccountUI::ChangePassWordBack(const engine::HttpResponse& response) {
    constexpr int changed = 200;
    if (!isEntered()) return;
    if (!response.success) return login::showNotice("验证码或账号错误");
    if (engine::json::integer(engine::json::parse(response.body), "Code") != changed)
        return login::showNotice("账号或验证码错误");
    if (m_screen) m_screen->EditNewPassWord(m_submitted.name, m_submitted.password);
    login::showNotice("密码修改成功");
    removeFromParent();
}

void FindBackAccountUI::OnOpenWebCallBack() {
    addChild(ServiceFrameUI::create(), login::popupOrder);
}
