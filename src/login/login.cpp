#include "login/login.h"

#include <array>
#include <cstdlib>

#include "android/java_bridge.h"
#include "base/date_time.h"
#include "base/deployment.h"
#include "base/device_id.h"
#include "base/md5.h"
#include "base/name_hash.h"
#include "base/utf16.h"
#include "config/game_config.h"
#include "config/tables.h"
#include "engine/main_loop.h"
#include "login/attestation_ui.h"
#include "login/link_box.h"
#include "login/login_ui.h"
#include "login/select_role.h"
#include "login/select_role_layer_ui.h"
#include "net/client_state.h"
#include "net/tcp_client.h"
#include "proto/game.pb.h"
#include "proto/login_message_defind.pb.h"
#include "world/world.h"

namespace {

// The checksum by which the login server recognises a text, such as the client's version.
uint32_t checksum(const std::string& text) {
    std::array<unsigned short, 300> units{};
    Utf8ToUtf16(text.c_str(), units.data(), units.size());
    return message_id_crc_32(units.data());
}

std::string hashOf(const std::string& password) {
    return c_md5_creator().make((password + base::deployment().passwordSalt).c_str());
}

login::C2L_BeginLogin makeLoginRequest(const Login::Server& server, const login::Account& account) {
    login::C2L_BeginLogin request;
    request.set_str_username(account.name);
    request.set_str_psword(hashOf(account.password));
    request.set_str_guid("123");
    request.set_dw_checktype(1);
    request.set_dw_versionid(checksum(server.version));
    request.set_dw_worldnamecrc(server.id);
    return request;
}

void connectAndSend(const std::string& address, int port, int command,
                    const google::protobuf::MessageLite& request) {
    ClientState::getInstance().setCmd(command, request.SerializePartialAsString());
    c_tcp_client::getSingleton()->connect(address.c_str(), port);
}

void sendLogin(const Login::Server& server, const login::C2L_BeginLogin& request) {
    ClientState::getInstance().setLinkState(LinkState::login);
    connectAndSend(server.address, atoi(server.port.c_str()), ID_COMMAND_BeginLogin, request);
}

}  // namespace

Login& Login::getInstance() {
    static auto* instance = new Login;
    return *instance;
}

void Login::destroyInstance() {
    std::destroy_at(&getInstance());
    std::construct_at(&getInstance());
}

void Login::open() {
    World::getInstance().ReadBannedWordXml();
    m_handlers.start(this, {{ID_COMMAND_PROOFRESULT, &Login::onCommandProofResuli},
                            {ID_COMMAND_RegistResult, &Login::RegistResult},
                            {ID_COMMAND_WaitLoginQueue, &Login::onWaitLogin},
                            {ID_COMMAND_ServerTime, &Login::onGetServerTime},
                            {ID_COMMAND_LoginGameServerResult, &Login::onLoginGameServerResult},
                            {ID_COMMAND_AllRoleInfo, &Login::onAllRoleInfo},
                            {ID_COMMAND_RET_IP_MACHINEID, &Login::onMachineidResult},
                            {ID_COMMAND_RET_BIND_PHONE, &Login::onBindPhoneResult},
                            {ID_COMMAND_MODFIY_ACCOUNT_PASSW_RET, &Login::onChangePassWordResult}});
}

void Login::close() {
    m_handlers.stop();
    m_screen = nullptr;
}

void Login::getSeverInfo(uint32_t& nameChecksum, std::string& address, std::string& port) const {
    nameChecksum = checksum(m_server.name);
    address = m_server.address;
    port = m_server.port;
}

// Logging in.

void Login::onSeverLogin() {
    World::getInstance().SetBindPhone("");
    SelectRole::getInstance().clearRole();
    login::C2L_BeginLogin request = makeLoginRequest(m_server, m_account);
    request.set_str_uuid(getUUID());
    m_request = request.SerializePartialAsString();
    sendLogin(m_server, request);
}

void Login::logInAgain(const Server& server, const login::Account& account) {
    sendLogin(server, makeLoginRequest(server, account));
}

void Login::onCommandProofResuli(const login::L2C_ProofResult& result) {
    constexpr int realNameOrder = 100;
    if (m_screen) m_screen->BackRegisterBtn();
    SelectRole::getInstance().SetAccountID(result.account_id());
    switch (result.error_code()) {
        case accepted:
            return ClientState::getInstance().setLinkState(LinkState::mapServer);
        case untold:
            return;
        case realNameWanted:
            AttestationUI::create()->show("UI_Attestation", realNameOrder);
            return;
        default:
            return login::showError(textOfRefusal(result.error_code()));
    }
}

std::string Login::textOfRefusal(int result) {
    if (result == wrongPassword) return "账号或密码错误";
    if (result == minorOutOfHours) return "您是未成年人，请按国家法定时间登录游戏";
    const auto* row = ConfigTable::LoginErrorConfig::s_kInstance.Get(result);
    return row ? row->msg : login::unknownFailureText(result);
}

void Login::onGetServerTime(const login::L2C_ServerTime& time) {
    ServerTime::getInstance().synchronism_time(time.dw_time());
}

void Login::onLoginGameServerResult() {
    SelectRole::askForRoles();
}

void Login::onAllRoleInfo(const login::SIS_AllRoleInfo& roles) {
    SelectRole::getInstance().SetCreateAllow(true);
    if (m_screen) m_screen->BackRegisterBtn();
    if (roles.dw_error() == accountBanned) return login::showNotice(accountBannedText);
    m_roles = roles.SerializePartialAsString();
    android_umengLogin(login::rememberedAccount().name);
    if (m_screen) m_screen->PlayOpenDoor();
}

void Login::DoOpenDoor() {
    login::SIS_AllRoleInfo roles;
    net::read(roles, std::exchange(m_roles, ""));
    m_screen = nullptr;
    SelectRoleLayerUI* choice = SelectRoleLayerUI::create();
    // The connection may have broken unnoticed while the animation of the opening door played.
    choice->SetReloadTag(!c_tcp_client::getSingleton()->is_connected());
    engine::MainLoop::getInstance().replaceScene(choice);
    SelectRole::getInstance().takeRoles(roles);
}

void Login::onBindPhoneResult(const game::SIS_ret_bind_phone& result) {
    World::getInstance().SetBindPhone(result.phone_number());
}

// Being kept out.

void Login::onMachineidResult(const game::SIS_ret_ip_machineID& result) {
    if (result.error_() == 0) return;
    c_tcp_client::getSingleton()->close();
    if (m_screen) m_screen->BackRegisterBtn();
    tellBan(banOf(result.error_()));
}

void Login::tellBan(int reason) {
    login::showError(reason == addressBanned ? "您的IP被封，不能登录游戏。" : "您的机械码被封不能登录游戏。");
}

void Login::tellThrownOut() {
    if (m_outReason == thrownOut) widgets::showLinkBox("提示", "你已被踢出服务器！", "确定", {});
    if (m_outReason > noReason) m_outReason = noReason;
}

// Registering.

void Login::onSeverSelectGeg(const sRegInfo& info, const std::string& address, int port) {
    auto number = [](int index) { return atoll(gameConfig::getInstance()->getStrInfo(index).c_str()); };
    login::C2L_RegistAccountMsg request;
    request.set_world_name_crc(info.serverChecksum);
    request.set_account_name(info.account);
    request.set_password(hashOf(info.password));
    request.set_phone_code(getUUID());
    request.set_question_id(1);
    request.set_dw_spreaderid(number(gameConfig::promoter));
    request.set_dw_agentid(number(gameConfig::agentId));
    request.set_dw_serverid(m_server.id);
    ClientState::getInstance().setLinkState(LinkState::login);
    connectAndSend(address, port, ID_COMMAND_REGISTACCOUNT, request);
}

void Login::RegistResult(const login::L2C_RegistResult& result) {
    if (m_screen && ClientState::getInstance().getLinkState() == LinkState::login)
        m_screen->RegResult(result.dw_error());
}

// A new password.

int Login::SendGetCodeMsg(const std::string& account, const std::string& password, const std::string& code) {
    game::SIC_modify_account_passw_ask request;
    request.set_account_name(account);
    request.set_pass_word(password.empty() ? "" : hashOf(password));
    request.set_ver_code(code);
    const c_tcp_client& client = *c_tcp_client::getSingleton();
    if (client.is_connected() && client.getConnectIP() == m_server.address) {
        net::send(ID_COMMAND_MODFIY_ACCOUNT_PASSW_ASK, request);
    } else {
        connectAndSend(m_server.address, atoi(m_server.port.c_str()), ID_COMMAND_MODFIY_ACCOUNT_PASSW_ASK,
                       request);
    }
    return 1;
}

void Login::onChangePassWordResult(const game::SIC_modify_account_passw_ret& result) {
    constexpr std::array texts = {"修改密码成功", "验证码过期", "验证码错误", "账号不存在", "没有绑定手机"};
    const auto code = static_cast<size_t>(result.error_());
    if (m_screen) m_screen->CloseFindBackAccountUITip();
    login::showNotice(code < texts.size() ? texts[code] : "修改密码失败");
}
