/*
 * Carries a trade between the player and one partner from the invitation to its end. Requests are
 * sent to the server, and the slots and locks change only when its messages come back; the
 * handlers then tell the window through Lua events. Init must register these handlers first. Each
 * accepted change to an offer, in items or money, clears both locks, so that both sides have to
 * lock again. The player's offered items are also marked in the PackageManager, and those marks
 * must go before the slots are emptied.
 */
#include "item/exchange_business_mgr.h"

#include <algorithm>

#include "base/player_text.h"
#include "config/code_texts.h"
#include "item/package_manager.h"
#include "lua/event_manage.h"
#include "map/map_manager.h"
#include "proto/Game_Trade.pb.h"
#include "role/role_manager.h"
#include "social/chat_mgr.h"
#include "widgets/dialogs/tips.h"
#include "widgets/red_point.h"

namespace {

enum Text {
    cannotTrade = 153,
    busyOtherwise = 154,
    tradeDone = 160,
    noRoomInBag = 161,
    invitationSent = 13043
};

// GetStallGoodsInfo orders its sides the other way round: there everything below `remoteSide`
// means the player's own. The two enumerations must not be mixed.
enum Side { remote, local };  // by the scripts' numbers

// Without a local player no id is his own, and sideOf then answers `remote`.
bool isOwnId(int64_t roleId) {
    return localPlayer() && localPlayer()->getID() == roleId;
}

int sideOf(int64_t roleId) {
    return isOwnId(roleId) ? local : remote;
}

// The meaning of the numbers depends on `what`: for items they are slot and side, for a lock the
// side comes first, and for the confirmation it is the server's code.
void tellWindow(const char* what, int first, int second) {
    raiseLuaEvent(LuaEvent::Exchange_MsgEvent, "%s%i%i", what, first, second);
}

// True when it was an error.
bool showIfError(uint32_t error) {
    if (error != 0) ExchangeBusinessMgr::ShowError(error);
    return error != 0;
}

}  // namespace

// Starting and stopping.

ExchangeBusinessMgr& ExchangeBusinessMgr::getInstance() {
    // The instance is never deleted, so it stays usable while other static objects are being
    // destroyed.
    static auto* instance = new ExchangeBusinessMgr;
    return *instance;
}

void ExchangeBusinessMgr::Init() {
    using Self = ExchangeBusinessMgr;
    m_vecInvites.clear();
    m_handlers.start(this, {{ID_COMMAND_Trade_Exchange_ResponseRequest, &Self::OnExchangeResponseRequest},
                            {ID_COMMAND_Trade_Exchange_Request, &Self::OnServerExchangeRequest},
                            {ID_COMMAND_Trade_Exchange_AddItem_Src, &Self::OnExchangeAddItemFromeSrc},
                            {ID_COMMAND_Trade_Exchange_AddItem_Dest, &Self::OnExchangeAddItemFromDest},
                            {ID_COMMAND_Trade_Exchange_DelItem, &Self::OnExchangeDelItem},
                            {ID_COMMAND_Trade_Exchange_Lock, &Self::OnServerExchangeLock},
                            {ID_COMMAND_Trade_Exchange_Cancel, &Self::OnExchangeCancel},
                            {ID_COMMAND_Trade_Exchange_Finish, &Self::OnServerExchangeFinish},
                            {ID_COMMAND_Trade_Exchange_Money, &Self::OnExchangeCoin},
                            {ID_COMMAND_Trade_Exchange_yuanbao, &Self::OnExchangeMoney}});
}

// The marks on the player's items in the bag are not removed here. endTrade does that beforehand,
// while the slots still hold the serials.
void ExchangeBusinessMgr::Reset() {
    m_nPartnerId = 0;
    clearLocks();
    m_vecInvites.clear();
    m_arrLocalItems.fill({});
    // The partner's slots go one by one through clearRemote, so that open tips about them close as
    // well.
    for (ItemDataInfo& item : m_arrRemoteItems) clearRemote(item);
}

void ExchangeBusinessMgr::Destroy() {
    Reset();
    m_handlers.stop();
}

// Invitations.

void ExchangeBusinessMgr::InvitePlayerExchange(int64_t roleId) {
    auto isUnable = [](const Role& role) { return role.getLevel() <= 0 || role.isDead(); };
    const LocalPlayer* player = localPlayer();
    // A missing id, a missing player or the player himself as partner ends this silently; tips are
    // kept for roles that exist but can't trade.
    if (roleId == 0 || !player || isOwnId(roleId)) return;
    if (isUnable(*player)) return showTip(cannotTrade);
    const Role* partner = RoleManager::getInstance().findRole(roleId, false, true);
    if (!partner) return;
    if (isUnable(*partner)) return showTip(cannotTrade);
    if (player->isInRoleStateAny(Attribute::stall) || player->isInRoleStateAny(Attribute::coPractice)) {
        return showTip(busyOtherwise);
    }
    SIC_Trade_Exchange_C_Request request;
    request.set_dw_dstid(roleId);
    net::send(ID_COMMAND_Trade_Exchange_C_Request, request);
}

// The server also sends the player's own invitation back to him.
void ExchangeBusinessMgr::OnServerExchangeRequest(const SIS_Trade_Exchange_Request& message) {
    if (isOwnId(message.dw_srcid())) {
        localPlayer()->stopToWaitTrade();
        return showTip(invitationSent);
    }
    // Invitations wait in the order of their arrival, and the same player may stand in the queue
    // more than once.
    m_vecInvites.push_back({message.dw_srcid(), base::plainName(message.role_name())});
    showRedPoint(RedPoint::trade, true);
}

// Without `drop` this looks at the first invitation; with it, the first is removed and the next
// one returned. With A and B waiting, false gives A, true gives B, and another true gives null and
// puts out the red point. The pointer leads into the queue and holds only until that invitation is
// removed.
const InviteBusinessData* ExchangeBusinessMgr::GetInviteBusinessAskData(bool drop) {
    if (drop && !m_vecInvites.empty()) m_vecInvites.pop_front();
    if (drop && m_vecInvites.empty()) showRedPoint(RedPoint::trade, false);
    return m_vecInvites.empty() ? nullptr : &m_vecInvites.front();
}

void ExchangeBusinessMgr::DesideToExchange(int64_t roleId, int answer) {
    const bool accepts = answer == 1;
    if (accepts && m_nPartnerId == 0) m_nPartnerId = roleId;  // an open trade keeps its partner
    SIC_Trade_Exchange_C_ResponseRequest request;
    request.set_dw_dstid(roleId);
    // The message carries an error code, so the sense turns round: 0 accepts and 1 refuses.
    request.set_dw_error(accepts ? 0 : 1);
    net::send(ID_COMMAND_Trade_Exchange_C_ResponseRequest, request);
}

void ExchangeBusinessMgr::OnExchangeResponseRequest(const SIS_Trade_Exchange_ResponseRequest& message) {
    if (showIfError(message.dw_error())) return;
    MapManager::getInstance().CloseJoyStick();
    // The message names both players, and the partner is the one who isn't the local player. With
    // 7 as source and 9 as destination, player 7 gets 9 as partner and player 9 gets 7.
    m_nPartnerId = isOwnId(message.dw_srcid()) ? message.dw_dstid() : message.dw_srcid();
    raiseLuaEvent(LuaEvent::CHATFRAME_OTHERINFO, "%s%s%i", "OpenQXExchange",
                  ChatMgr::getInstance().GetPlayerNameWithID(m_nPartnerId), 0);
}

// Items.

void ExchangeBusinessMgr::AddExchangeItem(int64_t serial, int count) {
    // Once the own offer is locked it can't change until clearLocks. The slot isn't filled here
    // but in OnExchangeAddItemFromeSrc, when the server has agreed.
    if (m_bLocalLock || serial < 1) return;
    SIC_Trade_Exchange_C_AddItem request;
    request.set_n64_serial(serial);
    request.set_dw_num(count);
    net::send(ID_COMMAND_Trade_Exchange_C_AddItem, request);
}

void ExchangeBusinessMgr::OnExchangeAddItemFromeSrc(const SIS_Trade_Exchange_AddItem_Src& message) {
    if (showIfError(message.dw_error())) return;
    PackageManager& items = PackageManager::getInstance();
    // A negative index becomes a huge unsigned number, so the one comparison with the size rejects
    // it too.
    const auto slot = static_cast<size_t>(message.n_index());
    const ItemDataInfo* inBag = items.getItemWithCon64(EICT_Bag, message.n64_serial());
    if (slot >= m_arrLocalItems.size() || !inBag) return;
    ItemDataInfo& offered = m_arrLocalItems[slot];
    // Must be read before the slot is overwritten, since the mark on the replaced item is still to
    // be removed.
    const int64_t replaced = offered.m_n64Serial;
    // The slot holds a copy, whose index and number are then changed to those of the trade.
    // Offering 5 out of a stack of 20 leaves the bag's own entry at 20.
    offered = *inBag;
    offered.m_n16Index = static_cast<int16_t>(slot);
    offered.m_nNum = message.dw_count();
    clearLocks();
    // The old mark goes before the new one is set. If the same item is put into the same slot
    // again, the reverse order would leave it unmarked.
    items.SetItemTrade(replaced, false);
    items.SetItemTrade(message.n64_serial(), true);
    tellWindow("RecvAddItem", message.n_index(), local);
}

void ExchangeBusinessMgr::OnExchangeAddItemFromDest(const SIS_Trade_Exchange_AddItem_Dest& message) {
    const auto slot = static_cast<size_t>(message.n_index());
    if (message.dw_srcid() != m_nPartnerId || slot >= m_arrRemoteItems.size()) return;
    // A message without any item data changes nothing, neither the slot nor the locks.
    if (!message.has_s_itemdata() && !message.has_s_equipdata()) return;
    // Emptied before the translation, so that no field of the previous item can remain in the new
    // one.
    clearRemote(m_arrRemoteItems[slot]);
    const PackageManager& items = PackageManager::getInstance();
    ItemDataInfo& offered = m_arrRemoteItems[slot];
    if (message.has_s_itemdata()) items.TranslationItemData(&message.s_itemdata(), offered);
    if (message.has_s_equipdata()) items.TranslationEquipData(&message.s_equipdata(), offered);
    offered.m_n16Index = static_cast<int16_t>(slot);
    clearLocks();
    tellWindow("RecvAddItem", message.n_index(), remote);
}

// Only asks for the removal, naming the item by its serial. The slot stays filled until
// OnExchangeDelItem.
void ExchangeBusinessMgr::CancelExchangeItemAny(uint8_t slot) {
    if (slot >= m_arrLocalItems.size() || m_bLocalLock || m_arrLocalItems[slot].m_n64Serial <= 0) return;
    SIC_Trade_Exchange_C_DelItem request;
    request.set_n64_serial(m_arrLocalItems[slot].m_n64Serial);
    net::send(ID_COMMAND_Trade_Exchange_C_DelItem, request);
}

void ExchangeBusinessMgr::OnExchangeDelItem(const SIS_Trade_Exchange_DelItem& message) {
    if (showIfError(message.dw_error())) return;
    clearLocks();
    // The message gives a serial but no side, so both offers are searched. Only the player's own
    // item has a mark to remove.
    if (ItemDataInfo* own = GetStallGoodsInfo(localSide, message.n64_serial())) {
        PackageManager::getInstance().SetItemTrade(message.n64_serial(), false);
        // The add handlers set `m_n16Index` to the slot of the trade, which is the number the
        // window needs. The exchange empties the slot and still yields that number.
        tellWindow("RecvBackBag", std::exchange(*own, {}).m_n16Index, local);
    }
    if (ItemDataInfo* partners = GetStallGoodsInfo(remoteSide, message.n64_serial())) {
        // Read first, because clearRemote resets the index together with the rest.
        const int slot = partners->m_n16Index;
        clearRemote(*partners);
        tellWindow("RecvBackBag", slot, remote);
    }
}

// What takes its place may look the same, so a tip about it doesn't stay.
void ExchangeBusinessMgr::clearRemote(ItemDataInfo& slot) {
    PackageManager::getInstance().closeTipOf(std::exchange(slot, {}).m_n64Serial);
}

ItemDataInfo* ExchangeBusinessMgr::GetStallGoodsInfo(int side, int64_t serial) {
    // Empty slots have serial 0, so a search for 0 would find the first empty place instead of an
    // item.
    if (serial == 0) return nullptr;
    for (ItemDataInfo& item : side < remoteSide ? m_arrLocalItems : m_arrRemoteItems) {
        if (item.m_n64Serial == serial) return &item;
    }
    return nullptr;
}

// Counts filled slots, not pieces: a stack of 5 counts as one.
int ExchangeBusinessMgr::GetPushItemCount() const {
    return static_cast<int>(std::count_if(m_arrLocalItems.begin(), m_arrLocalItems.end(),
                                          [](const ItemDataInfo& item) { return item.m_n64Serial != 0; }));
}

// Money. The amounts are the window's to keep.

void ExchangeBusinessMgr::AddExchangeCoin(int64_t amount) {
    SIC_Trade_Exchange_C_Money request;
    request.set_n64_money(amount);
    net::send(ID_COMMAND_Trade_Exchange_C_Money, request);
}

void ExchangeBusinessMgr::AddExchangeMoney(int64_t amount) {
    SIC_Trade_Exchange_C_yuanbao request;
    request.set_n64_yuanbao(amount);
    net::send(ID_COMMAND_Trade_Exchange_C_yuanbao, request);
}

void ExchangeBusinessMgr::OnExchangeCoin(const SIS_Trade_Exchange_Money& message) {
    amountOffered("RecvSetCion", message.dw_error(), message.n64_money(), message.dw_srcid());
}

void ExchangeBusinessMgr::OnExchangeMoney(const SIS_Trade_Exchange_yuanbao& message) {
    amountOffered("RecvSetMoney", message.dw_error(), message.n64_money(), message.dw_srcid());
}

// The amount travels as text because it has 64 bits, which tellWindow's `%i` isn't made for. A
// changed amount clears both locks just as a changed item does.
void ExchangeBusinessMgr::amountOffered(const char* what, uint32_t error, int64_t amount, int64_t roleId) {
    if (showIfError(error)) return;
    clearLocks();
    raiseLuaEvent(LuaEvent::Exchange_MsgEvent, "%s%s%i", what, std::to_string(amount), sideOf(roleId));
}

// The end.

void ExchangeBusinessMgr::ExchangeItemLock() {
    // Sending this doesn't lock anything yet; `m_bLocalLock` is set when the server's message
    // comes back with the player's own id.
    net::send(ID_COMMAND_Trade_Exchange_C_Lock);
}

void ExchangeBusinessMgr::OnServerExchangeLock(const SIS_Trade_Exchange_Lock& message) {
    if (showIfError(message.dw_error())) return;
    if (message.dw_srcid() == m_nPartnerId) {
        m_bRemoteLock = true;
    } else if (isOwnId(message.dw_srcid())) {
        m_bLocalLock = true;
    }
    tellWindow("RecvItemLock", sideOf(message.dw_srcid()), 0);
}

void ExchangeBusinessMgr::ExchangeVertify() {
    SIC_Trade_Exchange_C_Finish request;
    request.set_dw_safe(0);
    net::send(ID_COMMAND_Trade_Exchange_C_Finish, request);
}

// Where a bag has no room the trade stays open, so that the offers can change.
void ExchangeBusinessMgr::OnServerExchangeFinish(const SIS_Trade_Exchange_Finish& message) {
    // There are three outcomes: 0 ends the trade with a tip of success, 2 clears the locks and
    // keeps the offers, and any other code shows its error and ends the trade. The window is told
    // the code in each case.
    constexpr uint32_t noRoom = 2;
    if (message.dw_error() == noRoom) {
        showTip(noRoomInBag);
        clearLocks();
    } else {
        if (!showIfError(message.dw_error())) showTip(tradeDone);
        endTrade();
    }
    tellWindow("RecvConfirm", static_cast<int>(message.dw_error()), 0);
}

void ExchangeBusinessMgr::CancleExchange() {
    net::send(ID_COMMAND_Trade_Exchange_C_Cancel);
}

void ExchangeBusinessMgr::OnExchangeCancel() {
    endTrade();
    tellWindow("RecvCancel", 0, 0);
}

void ExchangeBusinessMgr::endTrade() {
    // Has to come before Reset, which empties the slots and with them the serials needed here.
    for (const ItemDataInfo& item : m_arrLocalItems)
        PackageManager::getInstance().SetItemTrade(item.m_n64Serial, false);
    // Reset also drops the waiting invitations, so their red point must go. With none waiting,
    // GetInviteBusinessAskData has already put it out.
    if (!m_vecInvites.empty()) showRedPoint(RedPoint::trade, false);
    Reset();
}

void ExchangeBusinessMgr::ShowError(unsigned code) {
    constexpr unsigned ownOfferOpen = 15, partnersOfferOpen = 16;
    // Each entry holds the first code, the last code and the text for them, so 8 and 9 share text
    // 13175. A code without an entry gives 0 and falls through to the lines below.
    constexpr CodeTexts texts[] = {{1, 1, 156},    {3, 3, 2036},   {4, 4, 13173},   {5, 5, 155},
                                   {6, 6, 13174},  {7, 7, 159},    {8, 9, 13175},   {10, 10, 13176},
                                   {11, 11, 2148}, {12, 12, 2145}, {13, 13, 13178}, {14, 14, 2038},
                                   {17, 17, 13607}};
    if (const int text = findTextId(texts, code)) return showTip(text);
    if (code == ownOfferOpen) return showTip("You Not Lock");
    if (code == partnersOfferOpen) return showTip("Wait For Him");
    // The code is written as a signed number: 99 ends the tip with 99, and 4294967295 with -1.
    showTip("UnknowError: ExchangeBusinessMgr_" + std::to_string(static_cast<int>(code)));
}
