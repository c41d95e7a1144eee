// The mall, whose offer the server sends in six sheets, and the top-up of game currency with real money. The
// window hears of changes through the event Mall_UpdateAllItem.
#pragma once

#include <array>
#include <map>
#include <string>

#include "net/messages.h"
#include "widgets/widget.h"

class QXUISprite;
namespace engine {
struct HttpResponse;
}

// What the client uses of an entry of the mall, under the server's names.
struct Tag_MallItemInfo {
    static constexpr uint32_t unbounded = UINT32_MAX;

    uint32_t dw_id = 0;
    uint32_t dw_dataid = 0;  // the type of item
    int n_kind = 0;          // the sheet
    int n_pricetype = 0;     // ECoinType
    int n_price = 0;         // of one piece
    int by_rank = 0;         // the price in place of n_price, unless it is negative
    int n_saleprice = 0;     // during a promotion
    int by_num = 0;
    uint32_t by_indexinserver = 0;
    bool b_hot = false;
    uint32_t dw_salebegin = 0, dw_saleend = 0;

    void copy(const Tag_MallItemInfo& other) { *this = other; }
};

class MallMgr {
public:
    using Sheet = std::map<uint64_t, Tag_MallItemInfo>;  // by entry id

    // Payment services and what is bought, by the numbers of servers and scripts.
    enum PayKind : int { weChat = 1, aliPay = 2 };
    enum ScoreType : int { yuanbao = 4, diamonds = 5, chengYuCoins = 6 };
    static constexpr int centsInYuan = 100;  // amounts for WeChat are in cents, those for Alipay in yuan

    static MallMgr& getInstance();

    // Starting and stopping, by the world. The sheets stay.
    void Init();
    void Destroy();

    // The offer: null or 0 for an unknown sheet or entry.
    void OpenMall();  // forgets it until it comes again
    void clearMallInfo() { m_mapSheetItems = {}; }
    const Sheet* GetSheetItemsByIndex(int sheet) const;
    const Tag_MallItemInfo* GetMallItemWithID(uint64_t id, int sheet) const;
    uint32_t GetMallItemTypeID(int sheet, uint64_t id) const;
    int GetMallItemCostType(int sheet, uint64_t id) const;
    int GetMallItemPrice(int sheet, uint64_t id, int inPromotion) const;
    static bool CanShowInShell(const Tag_MallItemInfo& entry, uint64_t now);

    // Buying: the window names what the player wants, and its button buys it.
    void SetWantBuy(int sheet, uint32_t id, int count, int /*index*/) { m_wanted = {sheet, id, count}; }
    void BuyProduct();
    void BuyOneProduct(uint64_t itemTypeId);  // from the first sheet, without any check
    void ToCharge();                          // turns the window to the top-up

    // Topping up through a payment app. The rate is the currency that one yuan buys.
    void AddMoney(int amount, int payMode, int scoreType, const std::string& description, int rate);

    // Topping up by scanning a code, which is shown in the picture of its payment service.
    void SetPayCodePic(QXUISprite* weChatPicture, QXUISprite* aliPayPicture);
    void PayCodePicCall(int amount, int payKind, int scoreType, const std::string& info, int rate);
    void getHttpResponse(const engine::HttpResponse& response);
    void updaeEwmImage(const std::string& tag, const std::string& path);

private:
    struct Wanted {
        int sheet = 0;
        uint32_t id = 0;  // 0: nothing
        int count = 0;
    };

    void onInitMallAllItem(const SIS_Trade_Mall_ItemList& message);
    void onMallBuyItem(const SIS_Trade_Mall_BuyItem& answer);
    void onAddMoneyAdkResult(const game::SIC_qx_pay_ret& order);
    void tellShortOf(int coin);
    QXUISprite* getPayCodePic(const std::string& tag) const;  // or null

    net::Handlers m_handlers;
    std::array<Sheet, 6> m_mapSheetItems;
    Wanted m_wanted;
    WidgetPointer m_pWxPayCodePic, m_pAliPayCodePic;
    std::map<std::string, int> m_payCodesAsked;  // how many, by tag
};
