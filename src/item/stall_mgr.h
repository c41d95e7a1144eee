// The stalls of players: the own one with its sales, the one that is being browsed, and the titles over the
// heads of those who keep one. Windows hear of all of it through the event Stall_MsgEvent.
#pragma once

#include <array>
#include <deque>
#include <string>

#include "item/awaited.h"
#include "item/item_data_info.h"
#include "net/messages.h"

class st_MsgStallGoods;

// One sale of the own stall.
struct tagStallGoodsLog {
    int64_t m_n64BuyerId = 0;
    uint32_t m_dwTypeId = 0;
    std::string m_strItemName;
    std::string m_szTime;  // "13:05:09"
    int16_t m_n16Num = 0;
    int64_t m_n64Price = 0;  // of one piece
};

class StallMgr {
public:
    // The slots of a stall. `m_n64CostValue` is the price of one piece, `m_nNum` what is left.
    using Goods = std::array<ItemDataInfo, 32>;

    static StallMgr& getInstance();

    // Starting, resetting and stopping, by the world.
    void Init();
    void Reset();
    void Destroy();
    void update(float seconds);  // asks for the titles that are wanted

    // The own stall: prepared, filled, given a title (which opens it), and closed.
    void PrepareBaitan();
    void StallSetGoods(int64_t serial, int64_t price, uint8_t slot, uint32_t typeId, int16_t count);
    void StallUnSetGoods(uint8_t slot);
    void StallSetTitle(const std::string& title);
    void StallSetFinish();
    void StallSetClose();
    bool IsBeginStalling() const { return m_nState != State::none; }
    bool IsInStatePreStall() const { return m_nState == State::prepared; }
    bool IsInStateStalling() const { return m_nState == State::open; }
    void CloseStallState() { m_nState = State::none; }
    int GetPushOnItemCount() const;
    const std::string& getOwnTitle() const { return m_strOwnTitle; }
    const std::deque<tagStallGoodsLog>& getSellLog() const { return m_dequeSellLog; }  // the newest first
    int64_t getSalesTotal() const { return m_n64SalesTotal; }

    // The stalls of others.
    void GetAllGoodsFromSeller(int64_t roleId);
    void BuyProduct(uint8_t slot, int16_t count);
    int64_t getSellerId() const { return m_n64SellerId; }
    void SetPlayerStallTitle(const std::string& title) { m_strPlayerStallTitle = title; }
    std::string GetPlayerStallTitle() const { return m_strPlayerStallTitle; }
    void getStallName(int64_t roleId);  // asks for the title over a player's head

    // Goods of either stall, or null.
    static constexpr int ownSide = 0, sellerSide = 1;
    const Goods* GetStallGoodsInfo(int64_t roleId) const;
    const Goods& getOwnGoods() const { return m_arrOwnGoods; }
    const Goods& getSellerGoods() const { return m_arrSellerGoods; }
    ItemDataInfo* GetStallItem(int64_t serial, int side);

    // Windows: the first two raise "OpenSellUI", and "OpenSellPlayerUI" with the seller's id.
    void ShowSellUI();
    void ShowSellPlayerUI(int64_t roleId);
    void ShowError(uint32_t code);

    // Without effect.
    void SetLuaCallFunc(const std::string&) {}

private:
    enum class State { none, prepared, open };
    static constexpr int64_t neverBrowsed = -1;

    void OnServerStallStart(const SIS_Trade_Stall_Start& answer);
    void OnServerStallAddGoods(const SIS_Trade_Stall_AddItem& answer);
    void OnServerStallDelGoods(const SIS_Trade_Stall_DelItem& answer);
    void OnServerStallSetTitle(const SIS_Trade_Stall_Title& answer);
    void OnServerStallSetFinish(const SIS_Trade_Stall_SetFinish& answer);
    void OnServerStallClose(const SIS_Trade_Stall_Close& message);
    void OnServerStallGetItemList(const SIS_Trade_Stall_GetItemList& answer);
    void OnServerGetAllSelOutGoods(const SIS_Trade_Stall_GetSellLog& answer);
    void OnServerStallBuy(const SIS_Trade_Stall_Buy& answer);
    void OnServerStallBuyItem(const SIS_Trade_Stall_BuyItem& sale);
    void OnServerStallBuyRefresh(const SIS_Trade_Stall_BuyRefresh& message);
    void onServerStallGetAllTitle(const SIS_Trade_Stall_GetAllTitle& answer);
    void readNextGoods(const st_MsgStallGoods& goods);
    void forgetOwnStall();
    void forgetSeller();
    void forgetNextSeller();

    net::Handlers m_handlers;
    State m_nState = State::none;
    int64_t m_n64OwnId = 0;
    Goods m_arrOwnGoods;
    std::string m_strOwnTitle;
    std::deque<tagStallGoodsLog> m_dequeSellLog;
    int64_t m_n64SalesTotal = 0;
    item::Awaited<ItemDataInfo> m_pendingGoods;
    item::Awaited<uint8_t> m_pendingWithdrawals;  // slots
    item::Awaited<std::string> m_pendingTitles;

    int64_t m_n64SellerId = neverBrowsed;
    Goods m_arrSellerGoods;
    int64_t m_nextSellerId = 0;  // whose goods came last, though their window may not be open yet
    Goods m_nextGoods;
    std::string m_strPlayerStallTitle;

    std::deque<int64_t> m_listTitleQueue;  // role ids, the oldest first
    float m_titleWait = 0;                 // seconds since titles were last due
};
