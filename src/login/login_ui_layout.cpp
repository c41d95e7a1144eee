// The controls of the login screen.
#include <algorithm>
#include <cmath>

#include "base/pictures.h"
#include "base/settings.h"
#include "login/load_game_to_lua.h"
#include "login/login.h"
#include "login/login_ui.h"
#include "widgets/controls/qx_normal_check_box.h"

using engine::Vec2;

void LoginUi::SetPicData(const LoginUIPicData* record) {
    if (!record) return;
    m_layout.read(*record, "strBoxPicData", "strAccountPicData", "strPassWordPicData");
    m_layout.account.size.height = m_layout.password.size.height = 50;
    record->readAtLeast("strBoxAnimData", m_layout.frameAnimation);
    record->readAtLeast("strSeePassWordData", m_layout.seePassword, login::Unused(), login::Unused());
    record->readAtLeast("strLoginBtnPicData", m_layout.loginButton);
    record->readAtLeast("strLoginBtnAnimData", m_layout.loginAnimation);
    record->readAtLeast("strRegisterPicData", m_layout.registerButton);
    record->readAtLeast("strRegisterAnimData", m_layout.registerAnimation);
    record->readAtLeast("strFindAccountPicData", m_layout.findButton);
    record->readAtLeast("strFindAccountPic2Data", m_layout.findButtonInFrame);
}

void LoginUi::InitAllCtrl() {
    Login::getInstance().SetLoginScene(this);
    if (m_frame) return;
    SetPicData(LoadGameToLua::getInstance().GetLoginUIPicData());

    auto* layer = engine::Layer::create();
    constexpr int formOrder = 50;
    addChild(layer, formOrder);
    m_frame = login::addPicture(layer, m_layout.placeFrame(), 20);
    login::addAnimation(m_frame, m_layout.frameAnimation);
    m_tip.create(layer, login::middleOf(this) - Vec2(0, 80));
    addBoxes();
    addButtons(layer);

    // The player accepts anew on every visit.
    ClientCfg& settings = ClientCfg::getInstance();
    if (settings.getInt("general", "AllowAgreement_3", 0) > 0)
        settings.setInt("general", "AllowAgreement_3", 0);
    m_agreement.create(layer, 25, m_frame, m_layout,
                       {{this, &LoginUi::SetCheckAgree},
                        {this, &LoginUi::OnOpenAgreeFrameCallBack_1},
                        {this, &LoginUi::OnOpenAgreeFrameCallBack_2}});
    login::addHealthAdvice(this, 10);
}

void LoginUi::addBoxes() {
    using login::addEditBox, login::longestAccountText;
    const login::BoxLook& password = m_layout.password;
    m_accountBox = addEditBox(m_frame, "account", m_layout.account, "请输入账号", longestAccountText);
    m_accountBox->setReturnKind(engine::EditBox::ReturnKind::go);
    m_maskedBox = addEditBox(m_frame, "password", password, "请输入密码", longestAccountText);
    m_maskedBox->setInputFlag(engine::EditBox::InputFlag::password);
    m_plainBox = addEditBox(m_frame, "password", password, "请输入密码", longestAccountText);
    m_plainBox->setVisible(false);

    QXNormalCheckBox* mask = QXNormalCheckBox::create();
    const std::string &plain = m_layout.seePassword, masked = getNextImageName(plain, 3);
    mask->LoadByPIR(plain, plain, masked, masked, masked);
    mask->setPosition(password.position +
                      Vec2(std::trunc(login::middleOf(mask).x) + std::trunc(password.size.width / 2), 0));
    mask->setSelected(true);
    mask->setSelectCallback([this](engine::CheckBox* box, auto) { PassWordCheckEvent(box->isSelected()); });
    m_frame->addChild(mask, 10, "maskPassword");
    m_maskSwitch = mask;
}

void LoginUi::addButtons(Node* layer) {
    using login::addButton;
    addButton(layer, "age", {"6000400075", {70, 55}}, {this, &LoginUi::OnOpen16AgeBoxCallBack}, 21);
    m_loginButton = addButton(m_frame, "login", m_layout.loginButton, {this, &LoginUi::LoginBtnCallBack}, 10);
    login::addAnimation(m_loginButton, m_layout.loginAnimation);
    m_registerButton =
        addButton(m_frame, "register", m_layout.registerButton, {this, &LoginUi::RegisterBtnCallBack}, 10);
    login::addAnimation(m_registerButton, m_layout.registerAnimation);

    const login::Pressed find{this, &LoginUi::FindAccountBtnCallBack};
    login::Placed atEdge = m_layout.findButton;
    atEdge.position.x = getContentSize().width - atEdge.position.x;
    m_findButtons = {addButton(layer, "findAccount", atEdge, find, 2),
                     addButton(m_frame, "findAccountInFrame", m_layout.findButtonInFrame, find, 2)};
}

engine::VideoPlayer* LoginUi::addFilm(const std::string& file, bool loops) {
    const engine::Size size{1280, 720}, window = login::windowSize();
    engine::VideoPlayer* film = login::addFilm(this, file, loops);
    film->setContentSize(size);
    film->setScale(std::max(window.width / size.width, window.height / size.height));
    film->setPositionY(film->getPositionY() - 10);
    return film;
}
