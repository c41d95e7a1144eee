// The consignment market: searching it page by page, buying, and offering.
#include "base/clock.h"
#include "bindings/data/data.h"
#include "bindings/data/managers.h"
#include "bindings/data/records.h"
#include "item/consign_manager.h"

using namespace bindings;

namespace {

ConsignManager& market() {
    return ConsignManager::getInstance();
}

lua::Record describeSerial(int64_t serial) {
    return {{"ConsignID", serial}};
}

// Searching.

unsigned countFound() {
    // The size of the same list that getPage cuts into pages, so scripts can work out the last
    // page: 25 goods at 10 a page make 3.
    return market().GetItemShowList().size();
}

// Pages count from 1. They are always full: a place beyond the goods has the serial 0.
std::optional<lua::List> getPage(int page, int size) {
    constexpr int largestPage = 100'000;
    const std::vector<int64_t>& found = market().GetItemShowList();
    // Subtracting a 64-bit 1 makes the whole product 64 bits wide, so large pages can't overflow.
    // With size 10, page 1 starts at 0 and page 3 at 20.
    const int64_t start = size * (page - int64_t{1});
    // Page 0 with a positive size gives a negative start and is refused. The limit on size matters
    // because each place gets a record, whether or not goods are left for it.
    if (found.empty() || start < 0 || size > largestPage) return {};
    lua::List serials;
    for (int place = 0; place < size; ++place)
        serials.emplace_back(describeSerial(lua::orDefault(elementAt(found, start + place))));
    return serials;
}

std::optional<lua::Record> getOffer(int64_t serial) {
    const tagConsignGoodsInfo* goods = market().GetConsignItemData(serial);
    if (!goods) return {};
    // Binds by position, so tagConsignGoodsInfo must keep exactly these two members in this order.
    const auto& [sale, item] = *goods;
    return lua::Record{{"id", serial},
                       {"TypeID", item.m_dwTypeId},
                       {"ItemName", sale.m_strName},
                       {"iLeftTime", asNumber(sale.m_nEndTime) - asNumber(timeout_gettime())},
                       {"jingjia_Pirce", sale.m_nBidPrice},
                       {"TotalPirce", sale.m_nPrice},
                       {"MyItem", yesNo(item.m_n64OwnerId == market().GetMyID())},
                       {"PayType", sale.m_nPayType},
                       {"GuildID", sale.m_nGuildId}};
}

double getNextUpdateTime() {
    return asNumber(market().GetNextUpdateTime());
}

// Buying and offering.

int offer(int64_t serial, int64_t price, int payType, int bidding, int64_t firstBid) {
    // Sent is 0 and refused is 1, the reverse of the manager's bool. Lua takes 0 as true, so
    // scripts must compare the number instead of testing it.
    enum { sent, refused };
    return market().SendGoods(serial, price, payType, bidding, firstBid) ? sent : refused;
}

std::optional<lua::List> getOwnOffers() {
    // Without own offers the answer is nothing, not an empty list, as with a search that found
    // nothing.
    if (market().GetMyList().empty()) return {};
    return listOf(market().GetMyList(), describeSerial);
}

lua::Record getRules() {
    float tax = 0;
    int mostOffers = 0;
    // Both values come back through the arguments. They start at 0, which is what scripts see if
    // the manager leaves them alone.
    market().GetTaxAndRackUpCount(tax, mostOffers);
    return {{"Tax", tax}, {"RackUpCount", mostOffers}};
}

constexpr std::initializer_list<LuaEntry> functions = {
    {"Consign_AskAll", ofManager<&ConsignManager::AskServerForAllGoods>, "P_ConsignAskAll"},
    {"Consign_ScreenItem", ofManager<&ConsignManager::SearchAllGoods>, "P_ConsignScreenItem"},
    {"Consign_ScreenMyItem", ofManager<&ConsignManager::SearchMyGoods>, "P_ConsignScreenMyItem"},
    {"Consign_GetScreenCount", lua::native<countFound>, "P_ConsignGetScreenCount"},
    {"Consign_GetScreenID", lua::native<getPage>, "P_ConsignGetScreenID"},
    {"Consign_GetItemData", lua::native<getOffer>, "P_ConsignGetItemData"},
    {"Consign_DelItem", ofManager<&ConsignManager::DeleteGoods>, "P_ConsignDelItem"},
    {"P_ConsignSetNextUpdateTime", ofManager<&ConsignManager::SetNextUpdateTime>},
    {"P_ConsignGetNextUpdateTime", lua::native<getNextUpdateTime>},
    {"Consign_Buy", ofManager<&ConsignManager::BuyGoods>, "P_ConsignBuy"},
    {"Consign_SendItem", lua::native<offer>, "P_ConsignSendItem"},
    {"Consign_PutOff", ofManager<&ConsignManager::PutOutGoods>, "P_ConsignPutOff"},
    {"Consign_GetMyList", lua::native<getOwnOffers>, "P_ConsignGetMyList"},
    {"Consign_GetTaxAndRackUpCount", lua::native<getRules>},
};

}  // namespace

void registerMarketFunctions() {
    LuaControl::GetInstance()->RegFuncs("QX_SYS", functions);
}
