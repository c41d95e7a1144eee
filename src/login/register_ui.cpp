/*
 * Takes the player from a proposed account to the request that registers it. RegisterBtnCallBack
 * checks the agreement and the account, locks the button, starts the wait and sends. After that
 * either the login screen ends the wait, or the timer runs out and WaitRegistAgaim asks whether to
 * try again. The login screen is told the account and the tick, but m_screen may be null and is
 * tested before each use.
 */
#include "login/register_ui.h"

#include <random>

#include "base/deployment.h"
#include "base/pictures.h"
#include "base/settings.h"
#include "login/load_game_to_lua.h"
#include "login/login.h"
#include "login/login_site.h"
#include "login/login_ui.h"
#include "resource/sound_mgr.h"
#include "widgets/dialogs/message_box_ui.h"

static constexpr float answerTime = 5;
static constexpr const char* retryBoxName = "retryRegistration";

// The system's source of chance, not the clock: this is a password.
static std::string randomWord(int digits) {
    std::random_device chance;
    // Two letters and some digits meet the form's own rules: 7 digits give an account of nine
    // characters, 6 a password of eight.
    std::string word = "qx";
    while (digits-- > 0) word += static_cast<char>('0' + chance() % 10);
    return word;
}

void RegisterUi::SetRegisterPicDataInfo(const RegisterPicData* record) {
    // Without a record the places and pictures set in Layout stand.
    if (!record) return;
    m_layout.read(*record, "strFrameInfo", "strEditAcountInfo", "strEditPassWordInfo");
    record->readAtLeast("strBtnRegistInfo", m_layout.registerButton);
    record->readAtLeast("strBtnCloseInfo", m_layout.closeButton);
    record->readAtLeast("strBtnRandInfo", m_layout.randomButton);
    record->readAtLeast("strRandAnimData", m_layout.randomAnimation);
}

bool RegisterUi::init() {
    using namespace login;
    if (!Layer::init()) return false;
    setName("RegisterUi");
    SetRegisterPicDataInfo(LoadGameToLua::getInstance().GetRegisterUIPicData());

    Node* frame = addPicture(this, m_layout.placeFrame());
    m_tip.create(this, middleOf(this) - engine::Vec2(0, 80));
    m_accountBox = addEditBox(frame, "account", m_layout.account, "请输入账号", longestAccountText);
    m_passwordBox = addEditBox(frame, "password", m_layout.password, "请输入密码", longestAccountText);
    m_registerButton =
        addButton(frame, "register", m_layout.registerButton, {this, &RegisterUi::RegisterBtnCallBack}, 2);
    addButton(frame, "close", m_layout.closeButton, {this, &RegisterUi::CloseBtnCallBack}, 2);
    Node* random =
        addButton(frame, "random", m_layout.randomButton, {this, &RegisterUi::RandomBtnCallBack}, 2);
    addAnimation(random, m_layout.randomAnimation);

    // The row below is built from m_layout, so a strip that doesn't exist has to be replaced
    // first.
    if (!IsPicListExist(m_layout.agreementStrip)) m_layout.agreementStrip = "6000100125";
    m_agreement.create(this, 60, frame, m_layout,
                       {{this, &RegisterUi::selectedAgreeEvent},
                        {this, &RegisterUi::OnOpenAgreeFrameCallBack_1},
                        {this, &RegisterUi::OnOpenAgreeFrameCallBack_2}});
    // A setting that was never written reads as 0 and leaves the row unticked.
    m_agreement.setTicked(ClientCfg::getInstance().getInt("general", "AllowAgreement_3", 0) == 1);
    RandAccont();
    return true;
}

void RegisterUi::RandAccont() {
    m_accountBox->setText(randomWord(7));
    m_passwordBox->setText(randomWord(6));
}

void RegisterUi::CloseBtnCallBack() {
    // The screen brings back its own input frame before the form goes. Removal comes last, as it
    // may destroy this object.
    if (m_screen) {
        m_screen->ShowInputBoxFrame(true);
        m_screen->ClearRegisterLayer();
    }
    removeFromParent();
}

// Registering.

const char* RegisterUi::findFault(const login::Account& account) {
    using namespace login;
    constexpr const char* badAccountText = "账号由6~16位数字和字母组成";
    const auto& [name, password] = account;
    // The first broken rule gives the message, so the order matters. "abcdefgh" has the right
    // length and characters but no digit and stops at the fourth check; "abcd1234" passes them
    // all.
    if (hasChinese(name)) return chineseAccountText;
    if (!hasAllowedLength(name)) return badAccountText;
    if (!bCheckWordRight(name)) return "账号只能是 a~z A~Z 0~9 @ _ 组成";
    if (!bCheckHadNumBer(name) || !bCheckHadChar(name)) return badAccountText;
    if (!hasAllowedLength(password) || !bCheckHadNumBer(password) || !bCheckHadChar(password))
        return badPasswordText;
    return nullptr;
}

void RegisterUi::RegisterBtnCallBack() {
    if (!m_agreement.demandTick()) return;
    const login::Account account{m_accountBox->getText(), m_passwordBox->getText()};
    if (account.name.empty() || account.password.empty())
        return login::showNotice(login::emptyAccountText, this);
    if (const char* fault = findFault(account)) return login::showError(fault, this);

    if (m_screen) m_screen->SetRegisterInfo(account.name, account.password);
    // Locked until BackRegisterBtn, so that one account isn't sent twice during the wait.
    m_registerButton->setEnabled(false);
    CSoundMgr::getHinstance().stopBackGround(false);
    m_tip.show("正在注册账号请稍后");
    // Clears an earlier timer and a retry box still open, so that one wait runs at a time. The new
    // timer starts before sending, so an answer finds it there to stop.
    StopWait();
    startTimer({this, &RegisterUi::WaitRegistAgaim}, answerTime, 1);
    send(account);
}

void RegisterUi::send(const login::Account& account) {
    uint32_t checksum = 0;
    std::string address, port;
    Login::getInstance().getSeverInfo(checksum, address, port);
    Login::getInstance().onSeverSelectGeg({static_cast<int32_t>(checksum), account.name, account.password},
                                          address, atoi(port.c_str()));
}

void RegisterUi::WaitRegistAgaim(float) {
    m_tip.hide();
    // The button stays locked while the question is open; both answers lead to BackRegisterBtn.
    // The name lets StopWait remove the box when the server answers late.
    login::ask("注册失败，请重试！", this, {this, &RegisterUi::RegistTryAgaim},
               {this, &RegisterUi::BackRegisterBtn})
        ->setName(retryBoxName);
}

// The button comes back first: what the player changed while he waited may be refused now.
void RegisterUi::RegistTryAgaim() {
    BackRegisterBtn();
    RegisterBtnCallBack();
}

void RegisterUi::StopWait() {
    stopTimer({this, &RegisterUi::WaitRegistAgaim});
    // The answer may come before the timer fires or after it, so both the timer and the box are
    // cleared. Unlocking the button is left to BackRegisterBtn.
    removeChildByName(retryBoxName);
}

void RegisterUi::BackRegisterBtn() {
    m_tip.hide();
    m_registerButton->setEnabled(true);
}

// The player may have chosen another account while he waited.
void RegisterUi::showRegistered(const login::Account& account) {
    m_accountBox->setText(account.name);
    m_passwordBox->setText(account.password);
    m_passwordBox->setInputFlag(engine::EditBox::InputFlag::password);
}

// The agreements.

void RegisterUi::selectedAgreeEvent(bool ticked) {
    if (m_screen) m_screen->SetCheckAgree(ticked);
}

void RegisterUi::OnOpenAgreeFrameCallBack_1() {
    OpenAgreeFrame(login::site::userAgreementAddress(base::deployment().agreementAddress),
                   WebFrameUI::userAgreement);
}

void RegisterUi::OnOpenAgreeFrameCallBack_2() {
    OpenAgreeFrame(login::site::privacyAddress(), WebFrameUI::privacyPolicy);
}

void RegisterUi::OpenAgreeFrame(const std::string& address, WebFrameUI::Kind kind) {
    // A child of the form, so the agreement goes away with it.
    addChild(WebFrameUI::create(address, kind), login::popupOrder);
}
