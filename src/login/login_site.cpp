#include "login/login_site.h"

#include <cctype>

#include "base/codecs.h"
#include "base/day_time.h"
#include "base/deployment.h"
#include "base/md5.h"
#include "config/game_config.h"

namespace login::site {

namespace {

using Query = std::initializer_list<std::pair<const char*, std::string>>;

std::string join(std::string site, const std::string& path) {
    return DayTime::trimRight(site, "/") + "/" + path;
}

std::string encode(const std::string& value) {
    std::string encoded;
    for (const unsigned char byte : value) {
        const bool isPlain =
            byte < 0x80 && (std::isalnum(byte) || byte == '-' || byte == '.' || byte == '_' || byte == '~');
        const std::string character(1, static_cast<char>(byte));
        encoded += isPlain ? character : "%" + base::toHex(character);
    }
    return encoded;
}

std::string sign(const std::string& values) {
    return c_md5_creator().make((values + base::deployment().webSignToken).c_str());
}

std::string address(const char* path, Query query) {
    std::string result = join(gameConfig::getInstance()->getLoginSite(), path);
    char separator = '?';
    for (const auto& [key, value] : query) {
        result += std::exchange(separator, '&') + std::string(key) + "=" + encode(value);
    }
    return result;
}

void request(const char* path, Query query, const std::string& tag, const Answered& answered) {
    engine::HttpClient::getInstance().get(address(path, query), tag, answered);
}

}  // namespace

// The time keeps caches from answering.
std::string userAgreementAddress(const std::string& site) {
    return join(site, "useragreement.html?dt=" + std::to_string(DayTime::now()));
}

std::string privacyAddress() {
    const std::string lander = gameConfig::getInstance()->getStrInfo(gameConfig::landerId);
    return address("privacypoliciesdb.html", {{"landerid", lander}, {"tokenin", sign(lander)}});
}

void checkRealName(const std::string& account, const std::string& name, const std::string& identityCard,
                   const Answered& answered) {
    request("ClientInter/CForbidAddiction",
            {{"Account", account}, {"RealName", name}, {"IDCard", identityCard}, {"TokenIn", sign(account)}},
            account, answered);
}

void sendPhoneCode(const std::string& phone, const Answered& answered) {
    request("ClientInter/SendSMSVerification2", {{"phone", phone}, {"TokenIn", sign(phone)}},
            "OnGetPhoneCallBack_3", answered);
}

void listAccounts(const std::string& phone, const std::string& code, const Answered& answered) {
    request("ClientInter/AccoutList", {{"phone", phone}, {"VCode", code}, {"TokenIn", sign(phone + code)}},
            "GetAcountListBack", answered);
}

}  // namespace login::site
