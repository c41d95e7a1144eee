#include "login/login_ui.h"

#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>

#include "android/java_bridge.h"
#include "base/date_time.h"
#include "base/settings.h"
#include "config/game_config.h"
#include "engine/capture.h"
#include "engine/log.h"
#include "engine/notices.h"
#include "engine/texture_cache.h"
#include "login/find_back_account_ui.h"
#include "login/login.h"
#include "login/login_site.h"
#include "login/register_ui.h"
#include "net/client_state.h"
#include "resource/sound_mgr.h"
#include "widgets/dialogs/age16_tip_ui.h"
#include "widgets/dialogs/message_box_ui.h"

namespace {

constexpr int music = 7;
constexpr float answerTime = 10;
constexpr int registerFormOrder = 51;

// Of the screen's children.
constexpr const char *ageTipName = "Age16TipUI", *webFrameName = "WebFrameUI";
constexpr const char *recoveryName = "FindBackAccountUI", *retryBoxName = "retryLogin";

std::string describeReceipt(const std::string& account) {
    const gameConfig& config = *gameConfig::getInstance();
    const std::pair<const char*, std::string> members[] = {
        {"ServerID", std::to_string(ClientCfg::getInstance().getInt("general", "iServeriD", 0))},
        {"LanderID", config.getStrInfo(gameConfig::landerId)},
        {"AgentID", config.getStrInfo(gameConfig::agentId)},
        {"AccountID", account}};
    rapidjson::StringBuffer text;
    rapidjson::Writer writer(text);
    writer.StartObject();
    for (const auto& [key, value] : members) {
        writer.Key(key);
        writer.String(value.c_str());
    }
    writer.EndObject();
    return text.GetString();
}

}  // namespace

// Starting and stopping.

bool LoginUi::init() {
    ClientState::getInstance().m_nGameState = GameState::login;
    setName("LoginUi");
    return Scene::init();
}

LoginUi::~LoginUi() {
    removeAllChildren();
    engine::TextureCache::getInstance().removeUnused();
}

void LoginUi::onEnter() {
    Scene::onEnter();
    engine::Notices::getInstance().observe(this, "EnterBackground", {this, &LoginUi::onBackgroundPro});
    engine::Notices::getInstance().observe(this, "EnterForeground", {this, &LoginUi::onForegroundPro});
    engine::TextureCache::getInstance().removeUnused();
    m_background = addFilm("Video/openDoor2.mp4", true);
    InitAllCtrl();
    Login& protocol = Login::getInstance();
    protocol.open();
    CSoundMgr::getHinstance().playSoundBackGround(music);

    const login::Account last = login::rememberedAccount();
    EditNewPassWord(last.name, last.password);
    if (last.name.empty() && last.password.empty()) RegisterBtnCallBack();

    protocol.tellThrownOut();
    if (protocol.GetOutInfo() < Login::noReason) Login::tellBan(protocol.GetOutInfo());
}

void LoginUi::onExit() {
    engine::Notices::getInstance().stopObserving(this);
    Scene::onExit();
    Login::getInstance().close();
    CSoundMgr::getHinstance().stopBackGround(false);
}

// The boxes.

void LoginUi::setPassword(const std::string& password) {
    m_maskedBox->setText(password);
    m_plainBox->setText(password);
}

void LoginUi::EditNewPassWord(const std::string& account, const std::string& password) {
    setUserName(account);
    setPassword(password);
}

void LoginUi::PassWordCheckEvent(bool masked) {
    setPassword((masked ? m_plainBox : m_maskedBox)->getText());
    m_maskedBox->setVisible(masked);
    m_plainBox->setVisible(!masked);
}

void LoginUi::SetCheckAgree(bool agreed) {
    m_agreement.setTicked(agreed);
    ClientCfg& settings = ClientCfg::getInstance();
    for (const char* key : {"AllowAgreement_2", "AllowAgreement_3", "AllowAgreement_4"})
        settings.setInt("general", key, agreed);
    settings.flush();
}

void LoginUi::SaveUserEvent(bool ticked) {
    ClientCfg::getInstance().setInt64("general", "SaveUser", ticked);
}

// Logging in.

void LoginUi::LoginBtnCallBack() {
    if (!m_agreement.demandTick()) return;
    const login::Account account{m_accountBox->getText(),
                                 (m_maskedBox->isVisible() ? m_maskedBox : m_plainBox)->getText()};
    if (account.name.empty() || account.password.empty()) return login::showError(login::emptyAccountText);
    if (login::hasChinese(account.name)) return login::showError(login::chineseAccountText);

    enableButtons(false);
    login::remember(account);
    Login::getInstance().setLoginInfo(account.name, account.password);
    m_tip.show("正在登录中，请稍后..");
    stopTimer({this, &LoginUi::WaitLoginAgain});
    startTimer({this, &LoginUi::WaitLoginAgain}, answerTime, 1);
    CSoundMgr::getHinstance().stopBackGround(false);
    Login::getInstance().onSeverLogin();
}

void LoginUi::enableButtons(bool enabled) {
    for (QXNormalButton* button : {m_loginButton, m_registerButton, m_findButtons[0], m_findButtons[1]})
        button->setEnabled(enabled);
}

void LoginUi::WaitLoginAgain(float) {
    m_tip.hide();
    removeChildByName(ageTipName);
    removeChildByName(webFrameName);
    login::ask("服务器繁忙，请耐心等待或者重新连接。", this, {this, &LoginUi::LoginTryAgain},
               {this, &LoginUi::BackRegisterBtn})
        ->setName(retryBoxName);
}

// The buttons come back first: what the player changed while he waited may be refused now.
void LoginUi::LoginTryAgain() {
    BackRegisterBtn();
    LoginBtnCallBack();
}

void LoginUi::BackRegisterBtn() {
    stopTimer({this, &LoginUi::WaitLoginAgain});
    removeChildByName(retryBoxName);
    m_tip.hide();
    enableButtons(true);
}

// The still background stays below the door, whose first picture takes a moment.
void LoginUi::PlayOpenDoor() {
    if (m_door) return;
    m_agreement.hide();
    for (QXNormalButton* button : m_findButtons) button->setVisible(false);
    m_tip.hide();
    ShowInputBoxFrame(false);
    m_background->pause();
    m_door = addFilm("Video/openDoor1.mp4", false);
    m_door->onCompleted = {this, &LoginUi::OpenedCallback_2};
}

void LoginUi::OpenedCallback_2() {
    Login::getInstance().DoOpenDoor();
}

// Registering.

void LoginUi::RegisterBtnCallBack() {
    m_registerForm = RegisterUi::create();
    addChild(m_registerForm, registerFormOrder);
    m_registerForm->SetLoginLayer(this);
    ShowInputBoxFrame(false);
}

void LoginUi::RegResult(int code) {
    enum { registered = 0, failed = 22, nameTaken = 23 };
    m_tip.hide();
    if (m_registerForm) m_registerForm->StopWait();
    if (code != registered) {
        login::showNotice(code == nameTaken ? "已经有相同的账号"
                          : code == failed  ? "账号注册失败"
                                            : login::unknownFailureText(code));
        if (m_registerForm) m_registerForm->BackRegisterBtn();
        return;
    }
    EditNewPassWord(m_registered.name, m_registered.password);
    if (m_registered.name.empty() || m_registered.password.empty()) return;
    login::remember(m_registered);
    takeReceipt();
}

// A picture for the player's album: of the form, or of the input frame when the player has closed the form.
// No password may be read on it.
void LoginUi::takeReceipt() {
    if (m_registerForm) {
        m_registerForm->showRegistered(m_registered);
    } else {
        m_maskSwitch->setSelected(true);
        PassWordCheckEvent(true);
    }
    ShowInputBoxFrame(!m_registerForm);
    const tagDWORDTime now = GetCurrentDWORDTime();
    engine::captureScreen(engine::format("KVNO_Regist_%d%02d%02d_%d%d%d.png", 2000 + now.year, now.month,
                                         now.day, now.hour, now.minute, now.second),
                          {this, &LoginUi::onReceiptTaken});
}

void LoginUi::onReceiptTaken(bool success, const std::string& path) {
    ShowInputBoxFrame(true);
    removeChild(std::exchange(m_registerForm, nullptr));
    Login::getInstance().setLoginInfo(m_registered.name, m_registered.password);
    if (success)
        android_saveImage(path, path.substr(path.rfind('/') + 1), describeReceipt(m_registered.name));
    login::showNotice("注册成功，请完善游戏账号信息", this, {this, &LoginUi::RegistAfterLogin});
}

// Frames over the screen.

void LoginUi::FindAccountBtnCallBack() {
    if (getChildByName(recoveryName)) return;
    FindBackAccountUI* recovery = FindBackAccountUI::create();
    recovery->SetLoginUI(this);
    addChild(recovery, login::popupOrder, recoveryName);
}

void LoginUi::CloseFindBackAccountUITip() {
    if (auto* recovery = dynamic_cast<FindBackAccountUI*>(getChildByName(recoveryName))) recovery->CloseTip();
}

void LoginUi::OnOpen16AgeBoxCallBack() {
    Age16TipUI::create()->show(ageTipName, login::popupOrder);
}

void LoginUi::OnOpenAgreeFrameCallBack_1() {
    OpenAgreeFrame(login::site::userAgreementAddress(gameConfig::getInstance()->getLoginSite()),
                   WebFrameUI::userAgreement);
}

void LoginUi::OnOpenAgreeFrameCallBack_2() {
    OpenAgreeFrame(login::site::privacyAddress(), WebFrameUI::privacyPolicy);
}

void LoginUi::OpenAgreeFrame(const std::string& address, WebFrameUI::Kind kind) {
    addChild(WebFrameUI::create(address, kind), login::popupOrder, webFrameName);
}
