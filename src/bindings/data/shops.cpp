// The shops of NPCs: what they sell and buy, and their second-hand goods. The catalogue is found by the NPC's
// type; requests name the NPC itself.
#include "bindings/data/data.h"
#include "bindings/data/managers.h"
#include "bindings/data/records.h"
#include "item/package_manager.h"
#include "item/shop_mgr.h"

using namespace bindings;

namespace {

ShopMgr& shops() {
    return ShopMgr::getInstance();
}

// Takes two steps, from the NPC's type to the shop's ID and from there to its data. The result is
// null for an NPC without a shop, which callers either check or replace with an empty shop.
const tagShopProto* shopOf(int64_t npcTypeId) {
    return shops().get_shop_data(shops().getShopID(npcTypeId));
}

// Buying.

std::optional<lua::Record> getPages(int64_t npcTypeId) {
    const tagShopProto* shop = shopOf(npcTypeId);
    // An NPC without a shop gives no result; a shop without pages gives a record whose "SellMenu"
    // is empty.
    if (!shop) return {};
    auto describe = [](const std::string& name) { return lua::Record{{"Menu", name}}; };
    return lua::Record{{"SellMenu", listOf(shop->m_vecPageName, describe)}};
}

// Page 0 has all goods.
lua::List getGoods(int64_t npcTypeId, unsigned page) {
    lua::List list;
    // Here a missing shop counts as one without goods, so scripts get an empty array and not, as
    // from getPages, no result.
    for (const tagShopGoods& goods : lua::orDefault(shopOf(npcTypeId)).m_vecGoods) {
        // Page 2 gives the goods whose m_dwPage is 2. Goods with an m_dwPage of 0 appear only when
        // page 0 is asked for.
        if (page == 0 || goods.m_dwPage == page)
            list.emplace_back(lua::Record{{"ItemTypeID", goods.m_dwItemId}, {"Price", goods.m_dwPrice}});
    }
    return list;
}

// Passes on the shop's number as it is, without turning it into 1 or 0.
unsigned takesBoundSilver(int64_t npcTypeId) {
    return lua::orDefault(shopOf(npcTypeId)).m_dwBind;
}

// The NPC's type is narrowed for onBuyItem, so it has to fit in an int; the NPC's own ID keeps its
// 64 bits.
void buy(int64_t npcTypeId, int64_t npcId, int itemTypeId, int64_t serial) {
    shops().onBuyItem(static_cast<int>(npcTypeId), npcId, itemTypeId, serial);
}

// Selling.

std::optional<lua::Record> getKindsBought(int64_t npcTypeId) {
    // Stands in "SellCount" for a shop that buys everything, where a count of kinds would mislead.
    constexpr int everyKind = -1;
    const tagShopProto* shop = shopOf(npcTypeId);
    if (!shop) return {};
    auto describe = [](int kind) { return lua::Record{{"CanSelItemID", kind}}; };
    // A shop that buys kinds 3 and 5 gives a "SellCount" of 2 and two elements in "ItemData". With
    // m_bSellAll the count is -1, whatever the list holds, so scripts should look at the count
    // first.
    return lua::Record{
        {"SellCount", shop->m_bSellAll ? everyKind : static_cast<int>(shop->m_vecSaleType.size())},
        {"ShopName", shop->m_strName},
        {"ItemData", listOf(shop->m_vecSaleType, describe)}};
}

// The answer is a bool, not the 1 or 0 that yesNo gives.
bool buysKind(int64_t npcTypeId, unsigned kind) {
    return shops().InSellType(shops().getShopID(npcTypeId), kind);
}

int64_t getSellPrice(int64_t serial) {
    PackageManager& items = PackageManager::getInstance();
    const ItemDataInfo* item = items.getGoodsInfoTemp(serial);
    // An unknown serial gives 0, the same as an item that is worth nothing.
    return item ? items.GetSellShopPrice(item, true) : 0;
}

// Second-hand goods: a menu for each type of item.

lua::List getSecondHandMenus() {
    // Only reads what ShopMgr holds at the moment. Each "MenuID" is the type to pass to
    // getSecondHandGoods.
    return listOf(shops().GetAllSecondHandItem(), [](const auto& menu) {
        return lua::Record{{"MenuID", menu.first}, {"MenuPrice", menu.second.m_n64Price}};
    });
}

std::optional<lua::List> getSecondHandGoods(unsigned typeId) {
    const auto menu = shops().GetAllSecondHandItem().find(typeId);
    // A type without a menu gives no result, while a menu without items gives an empty array.
    // Comparing with end() needs both calls to return the same map, not copies.
    if (menu == shops().GetAllSecondHandItem().end()) return {};
    return listOf(menu->second.m_mapItems, [](const auto& goods) {
        const ItemDataInfo& item = goods.second;
        // The price is the single item's own, whereas "MenuPrice" in the list of menus belongs to
        // the whole type.
        return lua::Record{{"ItemServerID", item.m_n64Serial},
                           {"ItemTypeID", item.m_dwTypeId},
                           {"ItemPrice", item.m_n64CostValue},
                           {"ItemDurable", item.m_strDurable}};
    });
}

int64_t getSecondHandPrice(int typeId) {
    return PackageManager::getInstance().GetSecondHandTypePrice(typeId);
}

constexpr std::initializer_list<LuaEntry> functions = {
    {"Shop_GetTypeTitle", lua::native<getPages>, "P_ShopGetTypeTitle"},
    {"Shop_GetItemIDList", lua::native<getGoods>, "P_ShopGetItemIDList"},
    {"Shop_GetSellType", lua::native<takesBoundSilver>, "P_ShopGetSellType"},
    {"Shop_Buy", lua::native<buy>, "P_ShopBuy"},
    {"Shop_CanSell", lua::native<getKindsBought>, "P_ShopCanSell"},
    {"Shop_EnableSell", lua::native<buysKind>, "P_ShopEnableSell"},
    {"Shop_GetSellPrice", lua::native<getSellPrice>, "P_ShopGetSellPrice"},
    {"Shop_Sell", ofManager<&ShopMgr::onSellItem>, "P_ShopSell"},
    {"Shop_SendGetAllSecondHandItem", ofManager<&ShopMgr::AskAllSecondHandItem>,
     "P_ShopSendGetAllSecondHandItem"},
    {"Shop_GetSecondItemMenu", lua::native<getSecondHandMenus>, "P_ShopGetSecondItemMenu"},
    {"Shop_GetSecondItemData", lua::native<getSecondHandGoods>, "P_ShopGetSecondItemData"},
    {"Shop_GetSecondHandeTypePrice", lua::native<getSecondHandPrice>, "P_ShopGetSecondHandeTypePrice"},
    {"Shop_BuySecondHandItem", ofManager<&ShopMgr::BuySecondHandItem>, "P_ShopBuySecondHandItem"},
};

}  // namespace

void registerShopFunctions() {
    LuaControl::GetInstance()->RegFuncs("QX_SYS", functions);
}
