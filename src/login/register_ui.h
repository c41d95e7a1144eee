// The form on which a new player makes an account; it proposes a random one. The login screen owns it and
// hears the server's answer.
#pragma once

#include "engine/scene.h"
#include "login/account.h"
#include "login/account_form.h"
#include "login/web_frame_ui.h"

class LoginUi;

class RegisterUi : public engine::Layer {
public:
    static RegisterUi* create() { return engine::make<RegisterUi>(); }
    bool init() override;
    void SetLoginLayer(LoginUi* screen) { m_screen = screen; }

    // The answer has come: no more waiting for it, and the player may try again.
    void StopWait();
    void BackRegisterBtn();
    void showRegistered(const login::Account& account);  // for the receipt, without its password

    // What is wrong with an account, in words; null when nothing is.
    static const char* findFault(const login::Account& account);
    static bool bCheckWordRight(const std::string& text) { return login::hasOnlyDigitsAndLetters(text); }
    static bool bCheckHadNumBer(const std::string& text) { return login::hasDigit(text); }
    static bool bCheckHadChar(const std::string& text) { return login::hasLetter(text); }

private:
    struct Layout : login::AccountFormLayout {
        login::Placed registerButton{"6000500014", {359, 86}}, closeButton{"6000500005", {561, 78}};
        login::Placed randomButton{"6000500011", {155, 78}};
        login::Animation randomAnimation;
    };

    void SetRegisterPicDataInfo(const RegisterPicData* record);
    void RandAccont();
    void RandomBtnCallBack() { RandAccont(); }
    void RegisterBtnCallBack();
    void send(const login::Account& account);
    void WaitRegistAgaim(float);
    void RegistTryAgaim();
    void CloseBtnCallBack();
    void selectedAgreeEvent(bool ticked);
    void OnOpenAgreeFrameCallBack_1();
    void OnOpenAgreeFrameCallBack_2();
    void OpenAgreeFrame(const std::string& address, WebFrameUI::Kind kind);

    Layout m_layout;
    LoginUi* m_screen = nullptr;
    engine::EditBox *m_accountBox = nullptr, *m_passwordBox = nullptr;
    QXNormalButton* m_registerButton = nullptr;
    login::AgreementRow m_agreement;
    login::Tip m_tip;
};
