// Buying game currency. The client only passes orders on; they name the account and are never logged.
#include <rapidjson/writer.h>

#include "android/java_bridge.h"
#include "base/codecs.h"
#include "base/deployment.h"
#include "base/settings.h"
#include "config/game_config.h"
#include "config/site_address.h"
#include "engine/files.h"
#include "engine/http_client.h"
#include "engine/image_file.h"
#include "engine/json.h"
#include "engine/log.h"
#include "item/mall_mgr.h"
#include "item/notices.h"
#include "item/top_up.h"
#include "proto/game.pb.h"
#include "role/role_manager.h"
#include "widgets/dialogs/message_box_ui.h"
#include "widgets/pictures/qx_ui_sprite.h"
#include "widgets/windows.h"

namespace {

// How long AddMoney refuses another order, unless the server's answer ends the wait sooner.
constexpr float secondsBetweenOrders = 5;
// The numbers of PayKind as texts. They go out with a request for a code and come back in its
// response, where they select the picture.
constexpr char weChatTag[] = "1", aliPayTag[] = "2";

int accountId() {
    return ClientCfg::getInstance().getInt("general", "AccountID", 0);
}

int serverId() {
    return ClientCfg::getInstance().getInt("general", "iServeriD", 0);
}

std::string landerId() {
    return gameConfig::getInstance()->getStrInfo(gameConfig::landerId);
}

std::string agentId() {
    return gameConfig::getInstance()->getStrInfo(gameConfig::agentId);
}

void showNotice(const std::string& text) {
    widgets::Windows::getInstance().showDialog(MessageBoxUi::createWithOneBtn("提示", text.c_str(), "确定"));
}

// A text as JSON, so that nothing in it can add to an order.
std::string asJson(const std::string& text) {
    // The result includes its quotation marks, so formats must place it with a bare %s. Because of
    // c_str() the text ends at its first null character.
    rapidjson::StringBuffer json;
    rapidjson::Writer(json).String(text.c_str());
    return json.GetString();
}

void payOnWeChatPage(int cents, int scoreType, const std::string& description, int rate) {
    // LID, AID and Des stand without quotation marks in the format because asJson brings its own.
    // An empty description is sent as the text "null", not as JSON's null.
    const std::string order =
        engine::format(R"({"SID":"%d","LID":%s,"AID":%s,"UID":"%d","PT":"wx","ST":"%d","Des":%s})",
                       serverId(), asJson(landerId()).c_str(), asJson(agentId()).c_str(), accountId(),
                       scoreType, asJson(description.empty() ? "null" : description).c_str());
    const char* currency = scoreType == MallMgr::diamonds       ? "砖石"
                           : scoreType == MallMgr::chengYuCoins ? "澄屿币"
                                                                : "元宝";
    // Multiplied in 64 bits and divided last, so that parts of a yuan count: 150 cents at a rate
    // of 10 give 1500 / 100 = 15, whereas dividing first would give 10.
    android_wenxinH5pay(order, cents,
                        std::to_string(int64_t{cents} * rate / MallMgr::centsInYuan) + currency);
}

// Only asks: the payment app opens later, when the server's SIC_qx_pay_ret reaches
// onAddMoneyAdkResult.
void askForOrder(int amount, int payMode, int scoreType, const std::string& description) {
    game::SIC_qx_pay_ask request;
    request.set_pay_type(payMode);
    request.set_pay_count(amount);
    request.set_pay_server_id(serverId());
    // strtoll gives 0 for a text that doesn't start with a number, so an empty id is sent as 0.
    request.set_pay_lander_id(std::strtoll(landerId().c_str(), nullptr, 10));
    request.set_pay_agentid_id(std::strtoll(agentId().c_str(), nullptr, 10));
    request.set_scoretype(scoreType);
    request.set_demo(description);
    net::send(ID_COMMAND_QX_PAY_ASK, request);
}

void payInWeChat(const game::SIC_qx_pay_ret& order) {
    const base::Deployment& deployment = base::deployment();
    android_wenxinPay(
        engine::format(R"({"appid":%s,"partnerid":%s,"prepayid":%s,"package":"Sign=WXPay","noncestr":%s})",
                       asJson(deployment.weChatAppId).c_str(), asJson(deployment.weChatMerchantId).c_str(),
                       asJson(order.pre_pay_id()).c_str(), asJson(order.pay_nonce_str()).c_str()));
}

void payInAliPay(const game::SIC_qx_pay_ret& order) {
    // The amount isn't read from the answer but from TopUp, where AddMoney left it. It is
    // therefore that of the latest call of AddMoney.
    const int amount = TopUp::getInstance().m_nTopUpAmount;
    const std::string user = ClientCfg::getInstance().getString("general", "user", "");
    android_aliPay(order.pay_sign(),
                   engine::format(R"({"userid":%s,"amount":"%d" ,"subpersent":"%d"})", asJson(user).c_str(),
                                  amount, gameConfig::getInstance()->getSubmitPersentByCost(amount)));
}

// The signature covers account, server and amount joined without separators, in this order:
// account 7, server 3 and 50 yuan give "7350". The same texts serve as parameters, so the two
// can't differ in form.
std::string payCodeAddress(const char* path, int yuan, int scoreType, const std::string& info) {
    const std::string account = std::to_string(accountId()), server = std::to_string(serverId());
    const std::string amount = std::to_string(yuan);
    return config::siteAddress(path, {{"UID", account},
                                      {"SerID", server},
                                      {"Amount", amount},
                                      {"ScoreType", std::to_string(scoreType)},
                                      {"Info", info},
                                      {"TokenIn", config::siteSignature(account + server + amount)}});
}

}  // namespace

// Payment apps.

void MallMgr::AddMoney(int amount, int payMode, int scoreType, const std::string& description, int rate) {
    const LocalPlayer* player = RoleManager::getInstance().getLocalPlayer();
    if (player && !player->IsGrownups()) return item::showErrorBox("未成年人禁止充值，请您谅解!");
    if (amount < 1) return;
    TopUp& topUp = TopUp::getInstance();
    if (topUp.IsWaitMoneyTime()) {
        // Cut to whole seconds: 4.7 is shown as 4.
        const int seconds = static_cast<int>(topUp.GetWaitMoneyTime());
        return showNotice("您正在提交挂单中，请在" + std::to_string(seconds) + "秒后再试");
    }

    // Types outside 4 to 6 become yuanbao. This comes before the rate is stored and the order is
    // built, so that both name the same type.
    if (scoreType < yuanbao || scoreType > chengYuCoins) scoreType = yuanbao;
    // The refusals above return before this point, so none of them starts or prolongs the wait or
    // changes the stored amount.
    topUp.SetWaitMoneyTime(secondsBetweenOrders);
    topUp.addFeeExchange(scoreType, rate);
    topUp.m_nTopUpAmount = amount;
    // The amount is passed on as it comes, so the caller must already have chosen the unit: one
    // yuan is 100 for WeChat and 1 for Alipay.
    if (payMode == weChat) {
        payOnWeChatPage(amount, scoreType, description, rate);
    } else {
        askForOrder(amount, payMode, scoreType, description);
    }
}

void MallMgr::onAddMoneyAdkResult(const game::SIC_qx_pay_ret& order) {
    constexpr float noWait = -10;
    // Comes before the check for errors, so that a failed order doesn't keep the player waiting
    // for the next try.
    TopUp::getInstance().SetWaitMoneyTime(noWait);
    if (order.pay_error() != 0) return showNotice("充值挂单失败，请稍后再试。");
    if (order.pay_type() == weChat) {
        payInWeChat(order);
    } else {
        payInAliPay(order);
    }
}

// Codes to scan.

void MallMgr::SetPayCodePic(QXUISprite* weChatPicture, QXUISprite* aliPayPicture) {
    m_pWxPayCodePic = weChatPicture;
    m_pAliPayCodePic = aliPayPicture;
}

QXUISprite* MallMgr::getPayCodePic(const std::string& tag) const {
    // Any tag but WeChat's leads to the Alipay picture, so a tag from elsewhere must be checked
    // first, as updaeEwmImage does. The cast relies on SetPayCodePic, which stores nothing but
    // QXUISprite pointers.
    return static_cast<QXUISprite*>((tag == weChatTag ? m_pWxPayCodePic : m_pAliPayCodePic).get());
}

void MallMgr::PayCodePicCall(int amount, int payKind, int scoreType, const std::string& info, int rate) {
    TopUp::getInstance().addFeeExchange(scoreType, rate);
    if (payKind != weChat && payKind != aliPay) return;
    const std::string tag = payKind == weChat ? weChatTag : aliPayTag;
    // Both addresses carry whole yuan: 5000 cents for WeChat become 50, while an Alipay amount
    // stays as it is.
    const std::string address =
        payKind == weChat ? payCodeAddress("GameRecharge/RechargeWxQr", amount / centsInYuan, scoreType, info)
                          : payCodeAddress("GameRecharge/RechargeAliQr", amount, scoreType, info);

    // Only the newest code is shown: an older one would pay another amount, also when it comes late.
    if (QXUISprite* picture = getPayCodePic(tag)) picture->setTexture(nullptr);
    // Counted for each tag, so that a WeChat code doesn't outdate an Alipay one. If a second
    // WeChat code is asked for before the first arrives, the first comes back with 1 against a
    // count of 2 and is ignored.
    const int number = ++m_payCodesAsked[tag];
    engine::HttpClient::getInstance().get(address, tag, [this, number](const engine::HttpResponse& response) {
        if (number == m_payCodesAsked[response.tag]) getHttpResponse(response);
    });
}

void MallMgr::getHttpResponse(const engine::HttpResponse& response) {
    constexpr int httpOk = 200;
    // Failures end silently here and below. The picture then stays empty, since PayCodePicCall
    // removed the old code before asking.
    if (!response.success || response.status != httpOk) return;
    // The body is JSON, whose field Data holds the image file in base64.
    const auto picture = base64_decode(engine::json::text(engine::json::parse(response.body), "Data"));
    if (!picture || picture->empty()) return;
    const engine::Files& files = engine::Files::getInstance();
    // The file only hands the bytes to loadImage, which reads it within this same call, so
    // overwriting it later does no harm to a code already loaded.
    const std::string path = files.getWritablePath() + "ewm.png";
    if (files.write(path, *picture)) updaeEwmImage(response.tag, path);
}

void MallMgr::updaeEwmImage(const std::string& tag, const std::string& path) {
    if (tag != weChatTag && tag != aliPayTag) return;
    // Looked up only now and not when the code was asked for, since the window with the picture
    // may have closed in the meantime.
    QXUISprite* picture = getPayCodePic(tag);
    if (!picture) return;
    const engine::Ref<engine::Image> image = engine::loadImage(path);
    if (!image) return;
    image->setOrigin({});  // the next code, also of the other kind, is written to the same file
    // The picture changes only once a texture exists; if none can be made, it keeps what it showed
    // before.
    if (engine::Texture* code = engine::Texture::create(*image)) picture->setTexture(code);
}
