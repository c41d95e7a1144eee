/*
 * Builds the signed address of a top-up page from the current account, the current server and the
 * purchase, and hands it to the Java side to open. The script function only converts its
 * arguments; the choice of page and the signature are made in rechargeAddress.
 */
#include "bindings/data/recharge.h"

#include "android/java_bridge.h"
#include "base/deployment.h"
#include "base/md5.h"
#include "bindings/binding.h"
#include "config/game_config.h"
#include "engine/log.h"
#include "login/select_role.h"

std::string bindings::rechargeAddress(RechargePage page, int typeId, uint32_t amount) {
    if (page != RechargePage::weChat && page != RechargePage::aliPay) return "";
    const int account = SelectRole::getInstance().GetAccountID();
    // Without a current server, the ID 0 is both signed and sent.
    const ServerItem* server = gameConfig::getInstance()->curServer;
    const int serverId = server ? server->serverid : 0;
    const base::Deployment& deployment = base::deployment();
    // The order of the signed values is fixed: account 7, server 3, amount 50 and type 1 are
    // signed as "7&3&50&1&" followed by the key. The address lists them in another order and
    // carries the digest but not the key.
    const std::string sign = c_md5_creator().make(engine::format("%d&%d&%u&%d&%s", account, serverId, amount,
                                                                 typeId, deployment.rechargeSignKey.c_str())
                                                      .c_str());
    const char* path =
        page == RechargePage::weChat ? "/WeiScan_UrlInter.aspx?ReqJson=" : "/Ali_UrlInter.aspx?ReqJson=";
    return engine::format("%s%s&TypeID=%d&UID=%d&SerID=%d&Amount=%u&Sign=%s",
                          deployment.rechargeAddress.c_str(), path, typeId, account, serverId, amount,
                          sign.c_str());
}

static void openRechargePage(int page, int typeId, int64_t amount) {
    const std::string address = bindings::rechargeAddress(static_cast<bindings::RechargePage>(page), typeId,
                                                          static_cast<uint32_t>(amount));
    AndroidAppWebPay::GetInstance()->android_WebPayToUrl(address.c_str());
}

void RegisterLuaRechargePay() {
    LuaControl::GetInstance()->RegFunc("Recharge_ToPay", lua::native<openRechargePage>);
}
