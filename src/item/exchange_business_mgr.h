// Trade between two players, which the server runs: invitations, both offers and both locks. The window hears
// of it through the event Exchange_MsgEvent.
#pragma once

#include <array>
#include <deque>
#include <string>

#include "item/item_data_info.h"
#include "net/messages.h"

struct InviteBusinessData {
    int64_t m_nRoleId = 0;
    std::string m_strRoleName;
};

class ExchangeBusinessMgr {
public:
    // The slots of one side; an empty one has no type.
    using Offer = std::array<ItemDataInfo, 10>;

    static ExchangeBusinessMgr& getInstance();

    // Starting, resetting and stopping, by the world.
    void Init();
    void Reset();
    void Destroy();

    // Invitations. The oldest is answered with 1 to accept, and then dropped.
    void InvitePlayerExchange(int64_t roleId);
    const InviteBusinessData* GetInviteBusinessAskData(bool drop);
    void DesideToExchange(int64_t roleId, int answer);

    // The own offer: items, silver and yuanbao.
    void AddExchangeItem(int64_t serial, int count);
    void CancelExchangeItemAny(uint8_t slot);
    void AddExchangeCoin(int64_t amount);
    void AddExchangeMoney(int64_t amount);

    // The end: both lock their offers and confirm, or one cancels.
    void ExchangeItemLock();
    void ExchangeVertify();
    void MakeExchange() { ExchangeVertify(); }
    void CancleExchange();

    // The trade as it stands.
    int64_t getPartnerId() const { return m_nPartnerId; }  // 0 without a trade
    bool isLocalLock() const { return m_bLocalLock; }
    bool isRemoteLock() const { return m_bRemoteLock; }
    const Offer& getLocalItems() const { return m_arrLocalItems; }
    const Offer& getRemoteItems() const { return m_arrRemoteItems; }
    static constexpr int localSide = 0, remoteSide = 10;
    ItemDataInfo* GetStallGoodsInfo(int side, int64_t serial);  // or null
    int GetPushItemCount() const;

    static void ShowError(unsigned code);

private:
    void OnServerExchangeRequest(const SIS_Trade_Exchange_Request& message);
    void OnExchangeResponseRequest(const SIS_Trade_Exchange_ResponseRequest& message);
    void OnExchangeAddItemFromeSrc(const SIS_Trade_Exchange_AddItem_Src& message);
    void OnExchangeAddItemFromDest(const SIS_Trade_Exchange_AddItem_Dest& message);
    void OnExchangeDelItem(const SIS_Trade_Exchange_DelItem& message);
    void OnExchangeCoin(const SIS_Trade_Exchange_Money& message);
    void OnExchangeMoney(const SIS_Trade_Exchange_yuanbao& message);
    void OnServerExchangeLock(const SIS_Trade_Exchange_Lock& message);
    void OnExchangeCancel();
    void OnServerExchangeFinish(const SIS_Trade_Exchange_Finish& message);
    void amountOffered(const char* what, uint32_t error, int64_t amount, int64_t roleId);
    void clearRemote(ItemDataInfo& slot);
    void clearLocks() { m_bLocalLock = m_bRemoteLock = false; }
    void endTrade();

    net::Handlers m_handlers;
    int64_t m_nPartnerId = 0;
    Offer m_arrLocalItems, m_arrRemoteItems;
    bool m_bLocalLock = false, m_bRemoteLock = false;
    std::deque<InviteBusinessData> m_vecInvites;  // the oldest first
};
