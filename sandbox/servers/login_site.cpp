#include "sandbox/servers/login_site.h"

#include "base/md5.h"
#include "sandbox/web.h"

namespace sandbox {

static bool isSigned(const std::string& values, const std::string& token) {
    return token == c_md5_creator().make((values + "sandbox-web-sign-token-0001").c_str());
}

void LoginSite::serveOn(Web& web) {
    web.answerBy("/ClientInter/CForbidAddiction",
                 [this](const Query& query) { return checkRealName(query); });
    web.answerBy("/ClientInter/SendSMSVerification2", sendCode);
    web.answerBy("/ClientInter/AccoutList", listAccounts);
}

bool LoginSite::isProven(const std::string& account) const {
    std::lock_guard lock(m_mutex);
    return m_proven.contains(account);
}

// Any number of 18 characters will do.
std::string LoginSite::checkRealName(Query query) {
    if (!isSigned(query["Account"], query["TokenIn"])) return "505";
    if (query["IDCard"].size() != 18) return "504,2";
    std::lock_guard lock(m_mutex);
    return m_proven.insert(query["Account"]).second ? "200" : "502";
}

std::string LoginSite::sendCode(Query query) {
    if (!isSigned(query["phone"], query["TokenIn"])) return R"({"Code": 500, "Msg": "签名失败"})";
    return query["phone"] == phone ? R"({"Code": 200})" : R"({"Code": 500, "Msg": "该手机号没有绑定账号"})";
}

std::string LoginSite::listAccounts(Query query) {
    if (!isSigned(query["phone"] + query["VCode"], query["TokenIn"]) || query["phone"] != phone ||
        query["VCode"] != code)
        return R"({"Code": 500})";
    return std::string(
               R"([{"id": 1001, "time": "2024-03-05 14:07", "ServerName": "东海一区", "ServerID": 1, "name": ")") +
           accountOfPhone + "\"}]";
}

}  // namespace sandbox
