// Speaks to the login server for the login screen: logs in, registers, changes a password, and hands the
// roles on to their choice. The login request is kept, so that a lost connection can log in again.
#pragma once

#include <string>

#include "login/account.h"
#include "net/messages.h"

class LoginUi;

struct sRegInfo {
    int32_t serverChecksum = 0;
    std::string account, password;
};

class Login {
public:
    static Login& getInstance();
    static void destroyInstance();  // forgets all

    // It listens while the login screen is shown.
    void open();
    void close();
    void SetLoginScene(LoginUi* screen) { m_screen = screen; }

    // What the server list and the login screen chose.
    struct Server {
        std::string address;
        std::string port;
        std::string version;  // of the client
        int id = 0;
        int landId = 0;  // of the login site
        std::string name{};
    };
    void setSeverInfo(Server server) { m_server = std::move(server); }
    void getSeverInfo(uint32_t& nameChecksum, std::string& address, std::string& port) const;
    const std::string& GetLoginIP() const { return m_server.address; }
    const std::string& GetLoginPort() const { return m_server.port; }
    int getLand_ID() const { return m_server.landId; }
    void setLoginInfo(const std::string& account, const std::string& password) {
        m_account = {account, password};
    }
    const std::string& GetLoginUserName() const { return m_account.name; }
    const std::string& GetLoginPassWord() const { return m_account.password; }

    // Requests. Each connects to the login server and follows as soon as the connection stands.
    void onSeverLogin();
    static void logInAgain(const Server& server, const login::Account& account);  // keeps nothing
    void onSeverSelectGeg(const sRegInfo& info, const std::string& address, int port);
    // Without a password and a code it asks for the code. A connection that stands is used.
    int SendGetCodeMsg(const std::string& account, const std::string& password, const std::string& code);
    const std::string& GetLoginMsgInfo() const { return m_request; }

    // What the server says to a login: first its result, and then, with the roles, whether it is banned.
    enum Result { wrongPassword = -1, accepted = 0, untold = 6, realNameWanted = 24, minorOutOfHours = 25 };
    static std::string textOfRefusal(int result);
    static constexpr uint32_t accountBanned = 121;
    static constexpr const char* accountBannedText = "该账号已经被封";

    // The film of the opening door has ended: goes on to the choice of a role.
    void DoOpenDoor();

    // Why the player was sent back, for the next screen to tell.
    enum OutReason { machineBanned = -2, addressBanned = -1, noReason = 0, thrownOut = 1 };
    static OutReason banOf(int machineIdError) { return machineIdError == 1 ? addressBanned : machineBanned; }
    void SetOutInfo(int reason) { m_outReason = reason; }
    int GetOutInfo() const { return m_outReason; }
    static void tellBan(int reason);
    void tellThrownOut();  // once

private:
    void onCommandProofResuli(const login::L2C_ProofResult& result);
    void RegistResult(const login::L2C_RegistResult& result);
    void onWaitLogin() {}  // without effect: the place in the queue isn't shown
    void onGetServerTime(const login::L2C_ServerTime& time);
    void onLoginGameServerResult();
    void onAllRoleInfo(const login::SIS_AllRoleInfo& roles);
    void onMachineidResult(const game::SIS_ret_ip_machineID& result);
    void onBindPhoneResult(const game::SIS_ret_bind_phone& result);
    void onChangePassWordResult(const game::SIC_modify_account_passw_ret& result);

    net::Handlers m_handlers;
    LoginUi* m_screen = nullptr;  // forgotten when it leaves
    Server m_server;
    login::Account m_account;
    std::string m_request;
    std::string m_roles;  // the server's list, until the door has opened
    int m_outReason = noReason;
};
