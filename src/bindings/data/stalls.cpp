// Stalls: filling and opening the own one, which Bag_Stall begins, and buying at another's, which a tap on
// its keeper opens. The places of a stall count from 0; the flag `own` chooses between the own stall and
// the one that is browsed.
#include "bindings/binding.h"
#include "bindings/data/data.h"
#include "bindings/data/managers.h"
#include "bindings/data/records.h"
#include "item/package_manager.h"
#include "item/qx_item_node.h"
#include "item/stall_mgr.h"

using namespace bindings;

namespace {

StallMgr& stalls() {
    return StallMgr::getInstance();
}

// Null for a place that stalls don't have.
const ItemDataInfo* goodsAt(int place, bool own) {
    return elementAt(own ? stalls().getOwnGoods() : stalls().getSellerGoods(), place);
}

int16_t asCount(int count) {
    return static_cast<int16_t>(std::clamp(count, 0, INT16_MAX));
}

// Either stall.

lua::Record getState() {
    return {{"Prepared", yesNo(stalls().IsInStatePreStall())},
            {"Open", yesNo(stalls().IsInStateStalling())},
            {"Title", stalls().getOwnTitle()},
            {"SalesTotal", stalls().getSalesTotal()},
            {"SellerID", std::max<int64_t>(stalls().getSellerId(), 0)},
            {"SellerTitle", stalls().GetPlayerStallTitle()}};
}

lua::Record getGoods(int place, lua::Flag own) {
    const ItemDataInfo& goods = lua::orDefault(goodsAt(place, own));
    return {{"ItemID", goods.m_n64Serial},
            {"ItemTypeID", goods.m_dwTypeId},
            {"Count", goods.m_nNum},
            {"Price", goods.m_n64CostValue}};
}

void showGoods(QXItemNode& slot, int place, lua::Flag own) {
    const ItemDataInfo* goods = goodsAt(place, own);
    if (!goods) return;
    if (goods->m_nNum > 0) {
        slot.initWithItem(goods);
    } else {
        slot.setBlank(false);
    }
}

// The own stall.

// The whole stack is offered, each piece at the price.
void offer(int64_t serial, int64_t price, int place) {
    const ItemDataInfo* item = PackageManager::getInstance().getItemWithCon64(EICT_Bag, serial);
    if (item && goodsAt(place, true))
        stalls().StallSetGoods(serial, price, place, item->m_dwTypeId, asCount(item->m_nNum));
}

void takeBack(int place) {
    if (goodsAt(place, true)) stalls().StallUnSetGoods(place);
}

lua::List getSales() {
    return listOf(stalls().getSellLog(), [](const tagStallGoodsLog& sale) {
        return lua::Record{{"RoleID", sale.m_n64BuyerId},    {"ItemTypeID", sale.m_dwTypeId},
                           {"ItemName", sale.m_strItemName}, {"Time", sale.m_szTime},
                           {"Count", sale.m_n16Num},         {"Price", sale.m_n64Price}};
    });
}

// Another's stall.

void buy(int place, int count) {
    if (goodsAt(place, false)) stalls().BuyProduct(place, asCount(count));
}

constexpr std::initializer_list<LuaEntry> functions = {
    {"Stall_GetState", lua::native<getState>},
    {"Stall_GetGoods", lua::native<getGoods>},
    {"Stall_UpdateItemNode", lua::native<showGoods>},
    {"Stall_ReqAddItem", lua::native<offer>},
    {"Stall_ReqBackToBag", lua::native<takeBack>},
    {"Stall_ReqOpen", ofManager<&StallMgr::StallSetTitle>},
    {"Stall_ReqClose", ofManager<&StallMgr::StallSetClose>},
    {"Stall_GetSellLog", lua::native<getSales>},
    {"Stall_ReqBuy", lua::native<buy>},
};

}  // namespace

void registerStallFunctions() {
    LuaControl::GetInstance()->RegFuncs("QX_SYS", functions);
}
