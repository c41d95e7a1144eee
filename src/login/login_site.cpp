#include "login/login_site.h"

#include "base/day_time.h"
#include "config/game_config.h"
#include "config/site_address.h"

namespace login::site {

namespace {

void request(const char* path, config::SiteQuery query, const std::string& tag, const Answered& answered) {
    engine::HttpClient::getInstance().get(config::siteAddress(path, query), tag, answered);
}

}  // namespace

// The time keeps caches from answering.
std::string userAgreementAddress(const std::string& site) {
    std::string start = site;
    return DayTime::trimRight(start, "/") + "/useragreement.html?dt=" + std::to_string(DayTime::now());
}

std::string privacyAddress() {
    const std::string lander = gameConfig::getInstance()->getStrInfo(gameConfig::landerId);
    return config::siteAddress("privacypoliciesdb.html",
                               {{"landerid", lander}, {"tokenin", config::siteSignature(lander)}});
}

void checkRealName(const std::string& account, const std::string& name, const std::string& identityCard,
                   const Answered& answered) {
    request("ClientInter/CForbidAddiction",
            {{"Account", account},
             {"RealName", name},
             {"IDCard", identityCard},
             {"TokenIn", config::siteSignature(account)}},
            account, answered);
}

void sendPhoneCode(const std::string& phone, const Answered& answered) {
    request("ClientInter/SendSMSVerification2", {{"phone", phone}, {"TokenIn", config::siteSignature(phone)}},
            "OnGetPhoneCallBack_3", answered);
}

void listAccounts(const std::string& phone, const std::string& code, const Answered& answered) {
    request("ClientInter/AccoutList",
            {{"phone", phone}, {"VCode", code}, {"TokenIn", config::siteSignature(phone + code)}},
            "GetAcountListBack", answered);
}

}  // namespace login::site
