// The consignment market: the client's copy of the goods that players offer, at a fixed price or for bids,
// and the searches in it. The window hears of changes through the event Consign_UpdateAllItems.
#pragma once

#include <map>
#include <string>
#include <vector>

#include "item/item_data_info.h"
#include "net/messages.h"

class st_db_Equip_info;
class st_db_Item_Info;
class st_jimai_item_price;

struct ConsignAuctionData {
    enum SaleType : int { unknownSale, fixedPrice, byBids };

    // The terms, as the server tells them.
    uint32_t m_nPayType = 0;  // the kind of money
    int m_nSaleType = unknownSale;
    int64_t m_nPrice = 0;
    int64_t m_nEndTime = 0;   // seconds since 1970
    uint32_t m_nGuildId = 0;  // the only guild that may buy; 0: everybody may
    int64_t m_nBidderId = 0;  // of the highest bid
    int64_t m_nBidPrice = 0;
    std::string m_strBidderName;
    bool m_awaitsTerms = false;  // the item has come, and these not yet

    // What searches go by, from the tables.
    bool m_bItemType12 = false;  // an item whose `Type` is 1 or 2
    int m_nProfession = 0;       // the class that wears the equipment; 0: any
    std::string m_strName;
};

struct tagConsignGoodsInfo {
    ConsignAuctionData sale;
    ItemDataInfo item;
};

class ConsignManager {
public:
    // What a search asks for, by the scripts' numbers. Any other number finds every kind.
    enum Kind : int { equipment = 1, itemsOfType12, otherItems };

    static ConsignManager& getInstance();

    // Starting, resetting and stopping, by the world.
    void Init();
    void Reset();
    void Destroy();

    // Requests. The first answers whether the item may be sold, and was offered.
    bool SendGoods(int64_t serial, int64_t price, int payType, int bidding, int64_t bidPrice);
    void PutOutGoods(int64_t serial);
    void BuyGoods(int64_t serial, int64_t money);
    void AskServerForAllGoods();  // forgets the goods until they come again

    // Searches fill the show list. A `profession` of 0 finds all equipment; `payKind` counts the market's
    // kinds of money from 1; with a `guildOnly` of 1 the own guild's goods are found instead of the public
    // ones.
    void SearchAllGoods(int kind, int profession, int, int payKind, int guildOnly);
    void SearchMyGoods();  // those on which the player holds the highest bid
    void DeleteTimeUpItem();

    // The goods.
    bool hasGoods() const { return !m_mapGoods.empty(); }
    const std::vector<int64_t>& GetItemShowList() const { return m_vecShowList; }
    const std::vector<int64_t>& GetMyList() const { return m_vecMyList; }  // the player's own offers
    const tagConsignGoodsInfo* GetConsignItemData(int64_t serial) const;   // or null
    int64_t GetMyID() const { return m_nMyRoleId; }
    void DeleteGoods(int64_t serial);  // from this copy only

    // Kept for the window.
    void SetNextUpdateTime(int64_t time) { m_nNextUpdateTime = time; }
    int64_t GetNextUpdateTime() const { return m_nNextUpdateTime; }
    void GetTaxAndRackUpCount(float& tax, int& count) const;

    // Messages of the bag and the world that concern the market.
    void AddItemMsg(const st_db_Item_Info* item);
    void AddEquipMsg(const st_db_Equip_info* equipment);
    void DelGoods(int64_t serial);
    void ChangeIDName(int64_t roleId, const std::string& name);

private:
    static constexpr float usualTax = 10;
    static constexpr int usualRackUpCount = 6;

    ConsignManager();

    void OnServerGetConsignPrice(const SIS_Trade_Consign_GetPrice& message);
    void OnServerGetConsignItem(const SIS_Trade_Consign_GetItem& message);
    void OnServerGetConsignEquip(const SIS_Trade_Consign_GetEquip& message);
    void OnConsignUpdatePrice(const SIS_Trade_Consign_UpdatePrice& message);
    void ConsignErrorMsg(const SIS_Trade_Consign_Error& message);
    void OnServerUpdateItemPrice(const SIS_Trade_JiMai_Update_Price& message);
    void OnServerDeleteItemPrice(const SIS_Trade_JiMai_Delete_Price& message);
    void OnServerGetAllConsignGoods() {}  // without effect

    void readSettings();
    void forgetGoods();
    tagConsignGoodsInfo* find(int64_t serial);
    template <class Record>
    void receive(const Record& record);
    template <class Record>
    void receiveOwn(const Record& record);
    bool takeTerms(const st_jimai_item_price& terms);
    void changeTerms(const st_jimai_item_price& terms);
    void listAsOwn(int64_t serial);
    bool unlist(int64_t serial);
    template <class Visitor>
    void sweep(Visitor visit);

    net::Handlers m_handlers;
    int64_t m_nMyRoleId = 0;
    std::map<int64_t, tagConsignGoodsInfo> m_mapGoods;  // by serial
    std::vector<int64_t> m_vecShowList, m_vecMyList;
    int64_t m_nLastGoodsSerial = 0;  // that the player wanted to buy or to take back
    int64_t m_nNextUpdateTime = 0;
    float m_fTax = usualTax;
    int m_nRackUpCount = usualRackUpCount;  // offers that a player may have at once
};
