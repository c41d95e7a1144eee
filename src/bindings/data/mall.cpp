// The mall and the top-up of game currency. Many of their functions have "Mail" in their names.
#include "bindings/binding.h"
#include "bindings/data/data.h"
#include "bindings/data/managers.h"
#include "bindings/data/records.h"
#include "item/mall_mgr.h"
#include "item/notices.h"
#include "item/web_pay.h"
#include "widgets/pictures/qx_ui_sprite.h"

using namespace bindings;

namespace {

MallMgr& mall() {
    return MallMgr::getInstance();
}

// The offer.

// Of entries with the same order number, the one with the highest id takes the place.
std::optional<lua::List> getSheet(int sheet) {
    const MallMgr::Sheet* entries = mall().GetSheetItemsByIndex(sheet);
    if (!entries || entries->empty()) return {};
    std::map<uint32_t, uint32_t> idsInOrder;
    // The map sorts by order number, and a later entry overwrites an earlier one with the same
    // number. With id 7 at place 1 and ids 4 and 9 at place 2, the list is 7, 9. This relies on
    // the sheet being walked by rising id.
    for (const auto& [id, entry] : *entries) idsInOrder[entry.by_indexinserver] = entry.dw_id;
    return listOf(idsInOrder, [](const auto& place) { return lua::Record{{"MailItemID", place.second}}; });
}

std::optional<lua::Record> getEntry(int sheet, unsigned id) {
    // The manager takes the id first here, but the sheet first in the three calls further down.
    // Both are integers, so the compiler won't notice a swap.
    const Tag_MallItemInfo* entry = mall().GetMallItemWithID(id, sheet);
    if (!entry) return {};
    return lua::Record{{"Id", entry->dw_id},
                       {"TypeId", entry->dw_dataid},
                       {"Kind", entry->n_kind},
                       {"PriceType", entry->n_pricetype},
                       {"PurchasePrice", entry->n_price},
                       {"SaleNumber", entry->by_num},
                       {"OrderNumber", entry->by_indexinserver},
                       {"PromotePrice", entry->n_saleprice},
                       {"HotGoods", yesNo(entry->b_hot)}};
}

unsigned getItemType(int sheet, unsigned id) {
    return mall().GetMallItemTypeID(sheet, id);
}

int getCoin(int sheet, unsigned id) {
    return mall().GetMallItemCostType(sheet, id);
}

int getPrice(int sheet, unsigned id, int inPromotion) {
    return mall().GetMallItemPrice(sheet, id, inPromotion);
}

// Topping up.

// The currency that one yuan buys.
int rateOf(int scoreType) {
    // Any score type other than the two named ones gets the rate of 10000.
    return scoreType == MallMgr::diamonds ? 1000 : scoreType == MallMgr::chengYuCoins ? 100 : 10000;
}

// An amount that doesn't fit into an order counts as missing, or another one would be paid.
template <auto order>
void topUp(std::optional<double> yuan, std::optional<int> byWeChat, std::optional<int> scoreType,
           std::optional<std::string> description) {
    // Cuts to whole yuan first, so 6.9 pays for 6, and then turns them into cents for WeChat only.
    // Doubles keep a huge amount from overflowing before it is checked. The value_or calls are
    // needed because this runs before the test for missing arguments.
    const double amount = std::trunc(yuan.value_or(0)) * (byWeChat.value_or(0) ? MallMgr::centsInYuan : 1);
    // 3,000,000,000 is above 2,147,483,647 and is refused here, before the cast to int below. NaN
    // fails the comparison as well and ends in the same error box.
    const bool fits = std::abs(amount) <= INT32_MAX;
    if (!yuan || !byWeChat || !scoreType || !description || !fits)
        return item::showErrorBox("订单失败，参数丢失");
    (mall().*order)(static_cast<int>(amount), *byWeChat ? MallMgr::weChat : MallMgr::aliPay, *scoreType,
                    *description, rateOf(*scoreType));
}

// Takes its arguments as they are: the checks and the rate of topUp don't apply on this way.
void openPayPage(WebPay::Page page, int typeId, unsigned amount) {
    WebPay::GetInstance().openPage(page, typeId, amount);
}

// AddMoney and PayCodePicCall share topUp, so a change to its checks reaches both. Mail_DecideBuy
// stays listed so that scripts calling it don't fail.
constexpr std::initializer_list<LuaEntry> functions = {
    {"Mall_AskAllItem", ofManager<&MallMgr::OpenMall>, "P_MallAskAllItem"},
    {"Mall_GetOnePageItemID", lua::native<getSheet>, "P_MallGetOnePageItemID"},
    {"Mall_GetItemData", lua::native<getEntry>, "P_MallGetItemData"},
    {"P_GetMailItemTypeID", lua::native<getItemType>},
    {"P_GetMailItemCostType", lua::native<getCoin>},
    {"P_GetMailItemPrice", lua::native<getPrice>},
    {"Mail_SetBuyInfo", ofManager<&MallMgr::SetWantBuy>},
    {"Mail_DecideBuy", withoutEffect, "P_GetMailItemDecideBuy"},  // QXMallBuyUI.Btn_OKFun buys
    {"Mail_AddMoney", lua::native<topUp<&MallMgr::AddMoney>>, "MailAddMoney"},
    {"Mail_BindPayCodePic", ofManager<&MallMgr::SetPayCodePic>},
    {"Mail_PayCodePicCall", lua::native<topUp<&MallMgr::PayCodePicCall>>},
};

}  // namespace

void registerMallFunctions() {
    LuaControl::GetInstance()->RegFuncs("QX_SYS", functions);
}

// Registered by itself through RegFunc, without a table name, so it isn't found among the QX_SYS
// functions and needs its own call at startup.
void RegisterLuaRechargePay() {
    LuaControl::GetInstance()->RegFunc("Recharge_ToPay", lua::native<openPayPage>);
}
