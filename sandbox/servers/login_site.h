// The sandbox's login site: the real-name check, and the accounts of a phone. It answers on the web's
// threads. There is one phone, which is bound to the account "guest", and the code that comes to it is always
// the same.
#pragma once

#include <map>
#include <mutex>
#include <set>
#include <string>

namespace sandbox {

class Web;

class LoginSite {
public:
    static constexpr const char *phone = "13800000000", *code = "123456", *accountOfPhone = "guest";

    void serveOn(Web& web);  // which has to end first

    bool isProven(const std::string& account) const;

private:
    using Query = std::map<std::string, std::string>;

    std::string checkRealName(Query query);
    static std::string sendCode(Query query);
    static std::string listAccounts(Query query);

    mutable std::mutex m_mutex;
    std::set<std::string> m_proven;
};

}  // namespace sandbox
