// Speaks to the login server: keeps the chosen server and the account, and logs in with them. The request is
// kept, so that a lost connection can log in again.
#pragma once

#include <string>

class Login {
public:
    static Login& getInstance();

    // What the server list and the login screen chose.
    struct Server {
        std::string address;
        std::string port;
        std::string version;  // of the client
        int id = 0;
        int landId = 0;  // of the login site
    };
    void setSeverInfo(Server server) { m_server = std::move(server); }
    void setLoginInfo(std::string account, const std::string& password);

    // Connects to the login server; the request follows as soon as the connection stands.
    void onSeverLogin();

    // Of the last login.
    const std::string& GetLoginMsgInfo() const { return m_request; }
    const std::string& GetLoginIP() const { return m_server.address; }
    const std::string& GetLoginPort() const { return m_server.port; }
    int getLand_ID() const { return m_server.landId; }

    // Why the server threw the role out, for the login screen to tell; 0 is no reason.
    void SetOutInfo(unsigned int reason) { m_outReason = reason; }
    unsigned int GetOutInfo() const { return m_outReason; }

private:
    Server m_server;
    std::string m_account;
    std::string m_passwordHash;
    std::string m_request;
    unsigned int m_outReason = 0;
};
