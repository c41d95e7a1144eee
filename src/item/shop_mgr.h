// The shops of NPCs: their goods and prices from the tables, buying and selling, and the second-hand goods.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "item/awaited.h"
#include "item/item_data_info.h"
#include "net/messages.h"

class st_scendHand_item;

struct tagShopGoods {
    uint32_t m_dwItemId = 0;
    uint32_t m_dwPrice = 0;  // of one piece
    uint32_t m_dwPage = 0;
};

struct tagShopProto {
    uint32_t m_dwShopId = UINT32_MAX;
    uint32_t m_dwShopType = 0;
    uint32_t m_dwBind = 0;                   // 1: it takes bound silver
    std::vector<std::string> m_vecPageName;  // without the empty ones
    std::vector<int> m_vecSaleType;          // the kinds of items that it buys
    bool m_bSellAll = false;                 // it buys every kind
    std::string m_strName;
    std::vector<tagShopGoods> m_vecGoods;
};

// What the properties of an item add to its price.
struct tagShopPriceCoef {
    float m_fAttrCoefA = 10;  // for each point of the attributes in m_vecAttrIdsA
    float m_fAttrCoefB = 10;
    float m_fDurableCoef = 1;  // for each point of durability or use left
    float m_fSellRate = 0.5f;  // the share of the value that a shop pays
    std::vector<int> m_vecAttrIdsA, m_vecAttrIdsB;
};

// The second-hand goods of one type.
struct SecondHandInfoGroup {
    int64_t m_n64Price = 0;
    std::map<int64_t, ItemDataInfo> m_mapItems;  // by temporary serial
};

class ShopMgr {
public:
    static ShopMgr& getInstance();

    // Tables, in this order.
    void InitShop();
    void InitShopItem();

    // Starting and stopping, by the world.
    bool init();
    void destroy();

    // The catalogue.
    int getShopID(int64_t npcTypeId) const;  // -1 for an NPC of another trade
    const tagShopProto* get_shop_data(uint32_t shopId) const;
    bool InSellType(uint32_t shopId, uint32_t saleType) const;
    const tagShopPriceCoef& GetShopPriceCoefficient() const { return m_priceCoef; }

    // Buying one piece, and selling.
    void onBuyItem(int npcTypeId, int64_t npcId, int itemId, int64_t serial);
    void onSellItem(int64_t npcId, int64_t serial);

    // The servers know no command for selling all or for repairs.
    void onSellAll();
    void onServerRepair(uint32_t result);

    // Second-hand goods, by their type.
    void AskAllSecondHandItem(uint32_t npcId);
    const std::map<uint32_t, SecondHandInfoGroup>& GetAllSecondHandItem() const { return m_mapSecondHand; }
    void BuySecondHandItem(int npcId, int64_t tempSerial);
    void ClearBuySecondHandItem();  // an item has arrived: the one that was bought leaves the list

    // Without effect.
    void comfirmSellAll() {}
    void onRepair() {}
    void onNpcTalk(uint32_t /*npcTypeId*/, int64_t /*npcId*/) {}  // the servers know no such command

private:
    void readPriceCoefficients();
    void addSecondHandItem(const st_scendHand_item& entry);
    void onServerFeedbackFromShop(const SIS_Trade_Shop_SellToNPC& answer);
    void OnServerBuyItemResult() {}   // without effect: the messages of bag and money show a purchase
    void OnServerBuyEquipResult() {}  // without effect
    void onServerGetAllSecondItem(const SIS_Trade_Shop_ScendHanedItem& message);

    net::Handlers m_handlers;
    std::map<uint32_t, tagShopProto> m_mapShop;
    tagShopPriceCoef m_priceCoef;
    item::Awaited<int64_t> m_sales;  // serials
    std::map<uint32_t, SecondHandInfoGroup> m_mapSecondHand;
    int64_t m_n64SecondHandSerial = 0;  // being bought
};
