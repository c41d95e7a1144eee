/*
 * Builds the address of a recharge page, signs its values with MD5 and hands it to the Android
 * bridge.
 */
#include "item/web_pay.h"

#include "android/java_bridge.h"
#include "base/deployment.h"
#include "base/md5.h"
#include "engine/log.h"

WebPay& WebPay::GetInstance() {
    static auto* instance = new WebPay;
    return *instance;
}

void WebPay::openPage(Page page, int typeId, uint32_t amount) const {
    // Any other page sends an empty address through the same bridge.
    if (page != Page::weChat && page != Page::aliPay) {
        PostToUrl("", "");
        return;
    }
    const base::Deployment& deployment = base::deployment();
    const int account = static_cast<int>(m_accountId), server = static_cast<int>(m_serverId);
    // The digest covers account, server, amount, type and key in this order, joined by &, while
    // the query has the type first and leaves out the key.
    const std::string values =
        engine::format("%d&%d&%u&%d&%s", account, server, amount, typeId, deployment.rechargeSignKey.c_str());
    const char* path =
        page == Page::weChat ? "/WeiScan_UrlInter.aspx?ReqJson=" : "/Ali_UrlInter.aspx?ReqJson=";
    PostToUrl(deployment.rechargeAddress + path,
              engine::format("&TypeID=%d&UID=%d&SerID=%d&Amount=%u&Sign=%s", typeId, account, server, amount,
                             c_md5_creator().make(values.c_str()).c_str()));
}

int WebPay::PostToUrl(const std::string& base, const std::string& query) {
    AndroidAppWebPay::GetInstance()->android_WebPayToUrl((base + query).c_str());
    return 0;
}
