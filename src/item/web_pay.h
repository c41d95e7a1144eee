// The web pages on which players top up their money, and whom they pay for.
#pragma once

#include <cstdint>
#include <string>

class WebPay {
public:
    enum class Page { weChat = 1, aliPay = 2 };  // by the scripts' numbers

    static WebPay& GetInstance();
    static void DestroyInstance() { GetInstance() = {}; }

    // The server list and the choice of a role tell these.
    void SetServerIp(const std::string& address) { m_serverIp = address; }
    void SetServerID(uint32_t id) { m_serverId = id; }
    void SetAccountID(uint32_t id) { m_accountId = id; }
    const std::string& GetServerIp() const { return m_serverIp; }
    uint32_t GetServerID() const { return m_serverId; }
    uint32_t GetAccountID() const { return m_accountId; }

    // Opens a page in the device's browser with what is bought and for whom, signed so that nobody can change
    // it. The address of an unknown page is empty.
    void openPage(Page page, int typeId, uint32_t amount) const;
    static int PostToUrl(const std::string& base, const std::string& query);

    // Without effect.
    void ToWebView(const std::string&) {}

private:
    std::string m_serverIp = "0.0.0.0";
    uint32_t m_serverId = 0;
    uint32_t m_accountId = 0;
};
