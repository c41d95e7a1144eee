// The screen on which the player logs in to the chosen server, registers an account or recovers one. When
// the roles have arrived a door opens, and their choice follows.
#pragma once

#include "engine/scene.h"
#include "login/account.h"
#include "login/account_form.h"
#include "login/web_frame_ui.h"

class QXNormalCheckBox;
class RegisterUi;

class LoginUi : public engine::Scene {
public:
    static LoginUi* create() { return engine::make<LoginUi>(); }
    ~LoginUi() override;
    bool init() override;
    void onEnter() override;
    void onExit() override;

    // The answers of the login server. The first ends the wait and gives the buttons back.
    void BackRegisterBtn();
    void RegResult(int code);
    void PlayOpenDoor();
    void CloseFindBackAccountUITip();

    // For the registration form.
    void SetRegisterInfo(const std::string& account, const std::string& password) {
        m_registered = {account, password};
    }
    void ClearRegisterLayer() { m_registerForm = nullptr; }
    void ShowInputBoxFrame(bool shown) { m_frame->setVisible(shown); }
    void SetCheckAgree(bool agreed);

    // What stands in the boxes.
    void setUserName(const std::string& account) { m_accountBox->setText(account); }
    void setPassword(const std::string& password);
    void EditNewPassWord(const std::string& account, const std::string& password);
    std::string getUserName() const { return m_accountBox ? m_accountBox->getText() : ""; }
    std::string getPassword() const { return m_maskedBox ? m_maskedBox->getText() : ""; }

    // For controls that this screen doesn't have.
    static void SaveUserEvent(bool ticked);

    // Without effect.
    void CloseAutoLoginCallBack() {}
    void ChangeWordBtnCallBack() {}
    void CreateEffectNode() {}
    void loginVerifyCallback() {}
    void onloginVerifyCallback() {}

private:
    struct Layout : login::AccountFormLayout {
        std::string seePassword = "6012900031";
        login::Placed loginButton{"6000500002", {502, 78}}, registerButton{"6000500008", {215, 78}};
        login::Placed findButton{"6012900027", {0, 100}};  // x from the right edge of the window
        login::Placed findButtonInFrame{"6000100091", {0, -1100}};
        login::Animation frameAnimation, loginAnimation, registerAnimation;
    };

    // The controls (login_ui_layout.cpp).
    void InitAllCtrl();
    void SetPicData(const LoginUIPicData* record);
    void addBoxes();
    void addButtons(engine::Node* layer);
    engine::VideoPlayer* addFilm(const std::string& file, bool loops);

    // Logging in.
    void LoginBtnCallBack();
    void WaitLoginAgain(float);
    void LoginTryAgain();
    void enableButtons(bool enabled);
    void PassWordCheckEvent(bool masked);
    void OpenedCallback_2();  // the door is open

    // Registering.
    void RegisterBtnCallBack();
    void takeReceipt();
    void onReceiptTaken(bool success, const std::string& path);
    void RegistAfterLogin() { LoginBtnCallBack(); }

    // Frames over the screen.
    void FindAccountBtnCallBack();
    void OnOpen16AgeBoxCallBack();
    void OnOpenAgreeFrameCallBack_1();
    void OnOpenAgreeFrameCallBack_2();
    void OpenAgreeFrame(const std::string& address, WebFrameUI::Kind kind);

    // The film waits while the game is in the background.
    void onBackgroundPro(engine::Object*) { (m_door ? m_door : m_background)->pause(); }
    void onForegroundPro(engine::Object*) { (m_door ? m_door : m_background)->resume(); }

    Layout m_layout;
    engine::VideoPlayer *m_background = nullptr, *m_door = nullptr;
    QXUISprite* m_frame = nullptr;
    engine::EditBox *m_accountBox = nullptr, *m_maskedBox = nullptr, *m_plainBox = nullptr;
    QXNormalCheckBox* m_maskSwitch = nullptr;
    QXNormalButton *m_loginButton = nullptr, *m_registerButton = nullptr;
    std::array<QXNormalButton*, 2> m_findButtons{};
    login::AgreementRow m_agreement;
    login::Tip m_tip;
    RegisterUi* m_registerForm = nullptr;  // while it is shown
    login::Account m_registered;           // on its way to the server
};
