/*
 * Runs the player's own stall and the browsing of another's as an exchange with the server: public
 * calls check and send, and the handlers registered in Init apply the answers. What a request was
 * about waits in a queue of its kind until its answer comes. Goods of another stall gather in
 * m_nextGoods and replace the shown ones only when both lists are in. Windows learn of changes
 * through strings raised as Stall_MsgEvent.
 */
#include "item/stall_mgr.h"

#include <algorithm>

#include "base/player_text.h"
#include "config/code_texts.h"
#include "config/filter_mgr.h"
#include "engine/log.h"
#include "engine/unicode.h"
#include "item/package_manager.h"
#include "lua/event_manage.h"
#include "play/auto_action_mgr.h"
#include "proto/Game_Trade.pb.h"
#include "role/role_manager.h"
#include "skill/auto_game_set_mgr.h"
#include "widgets/dialogs/tips.h"

namespace {

enum Text {
    notWhileSeated = 187,
    forbiddenTitle = 189,
    noGoods = 2037,
    noTitle = 2047,
    noPrice = 13652,
    tooNearAnother = 101051,
};

void tellWindow(const char* what) {
    raiseLuaEvent(LuaEvent::Stall_MsgEvent, "%s", what);
}

// Name and number arrive as one string: slot 3 withdrawn gives "RecvUnSetGoods3".
void tellNumber(const char* what, int number) {
    raiseLuaEvent(LuaEvent::Stall_MsgEvent, "%s%i", what, number);
}

void tellRole(const char* what, int64_t roleId) {
    raiseLuaEvent(LuaEvent::Stall_MsgEvent, "%s%s", what, std::to_string(roleId));
}

// Looks at the eight cells around, not the player's own: from (10, 10) it goes over (9, 9) to (11,
// 11). NPCs don't count.
bool hasStallBeside(const ZVMapPoint& cell) {
    RoleManager& roles = RoleManager::getInstance();
    for (int dx = -1; dx <= 1; ++dx) {
        for (int dy = -1; dy <= 1; ++dy) {
            if (dx == 0 && dy == 0) continue;
            const Role* role =
                roles.findRole(roles.PointRoleForMap({cell.x + dx, cell.y + dy}, true), false, true);
            if (role && !role->isNPC() && role->getAttribute(Attribute::stall) != 0) return true;
        }
    }
    return false;
}

// Tips find the new goods by their serial from then on, and one about the former goods closes.
void replaceShown(ItemDataInfo& shown, const ItemDataInfo& goods) {
    PackageManager& items = PackageManager::getInstance();
    // Read before the copy overwrites it, as the tip to close belongs to the serial that the slot
    // had.
    const int64_t former = shown.m_n64Serial;
    shown = goods;
    // The slot keeps its address whatever goods it holds, so the entry for this pointer is dropped
    // before the pointer is added under the new serial.
    items.DeleteGoodsInfoTemp(&shown);
    items.AddOtherCtrlGoodsData(shown.m_n64Serial, &shown);
    items.closeTipOf(former);
}

}  // namespace

// Starting and stopping.

StallMgr& StallMgr::getInstance() {
    static auto* instance = new StallMgr;
    return *instance;
}

void StallMgr::Init() {
    Reset();
    // Read once, so the local player must exist by now: with 0 the handlers wouldn't know the
    // player's own stall by its keeper.
    m_n64OwnId = localPlayer() ? localPlayer()->getID() : 0;
    m_handlers.start(this, {{ID_COMMAND_Trade_Stall_Start, &StallMgr::OnServerStallStart},
                            {ID_COMMAND_Trade_Stall_AddItem, &StallMgr::OnServerStallAddGoods},
                            {ID_COMMAND_Trade_Stall_DelItem, &StallMgr::OnServerStallDelGoods},
                            {ID_COMMAND_Trade_Stall_Title, &StallMgr::OnServerStallSetTitle},
                            {ID_COMMAND_Trade_Stall_SetFinish, &StallMgr::OnServerStallSetFinish},
                            {ID_COMMAND_Trade_Stall_Close, &StallMgr::OnServerStallClose},
                            {ID_COMMAND_Trade_Stall_GetItemList, &StallMgr::OnServerStallGetItemList},
                            {ID_COMMAND_Trade_Stall_GetSellLog, &StallMgr::OnServerGetAllSelOutGoods},
                            {ID_COMMAND_Trade_Stall_Buy, &StallMgr::OnServerStallBuy},
                            {ID_COMMAND_Trade_Stall_BuyItem, &StallMgr::OnServerStallBuyItem},
                            {ID_COMMAND_Trade_Stall_BuyRefresh, &StallMgr::OnServerStallBuyRefresh},
                            {ID_COMMAND_Trade_Stall_GetAllTitle, &StallMgr::onServerStallGetAllTitle}});
}

void StallMgr::Reset() {
    forgetOwnStall();
    forgetSeller();
    forgetNextSeller();
    m_listTitleQueue.clear();
}

void StallMgr::Destroy() {
    m_n64OwnId = 0;
    m_handlers.stop();
}

// Emptying the queues makes later answers to earlier requests find nothing to apply. The trade
// marks in the bag must be lifted before this, because the serials go here.
void StallMgr::forgetOwnStall() {
    m_nState = State::none;
    m_arrOwnGoods.fill({});
    m_strOwnTitle.clear();
    m_dequeSellLog.clear();
    m_n64SalesTotal = 0;
    m_pendingGoods.clear();
    m_pendingWithdrawals.clear();
    m_pendingTitles.clear();
}

void StallMgr::forgetSeller() {
    m_n64SellerId = 0;
    // Not a plain fill: these slots are registered for tips, which have to close with the goods.
    for (ItemDataInfo& goods : m_arrSellerGoods) replaceShown(goods, {});
}

void StallMgr::forgetNextSeller() {
    m_nextSellerId = 0;
    m_nextGoods.fill({});
    m_strPlayerStallTitle.clear();
}

// The own stall: preparing.

void StallMgr::PrepareBaitan() {
    const LocalPlayer* player = localPlayer();
    if (!player) return;
    // Checked first, so that a refusal here leaves automatic fighting as it was; the refusal of a
    // seated player below comes after it was stopped.
    if (hasStallBeside(player->getRoleRealMapPoint())) return showTip(tooNearAnother);
    if (AutoGameSetMgr& settings = AutoGameSetMgr::getInstance(); settings.GetAutoFight()) {
        settings.SetAutoFight(false);
        AutoActionMgr::getInstance().SetAutoFightStart(false);
    }
    if (player->isInRoleStateAny(Attribute::coPractice)) return showTip(notWhileSeated);
    if (player->isRider()) RoleManager::getInstance().sendUnRideMsg();
    // The window must hear the id before it is zeroed. Zeroing the next seller too makes
    // OnServerGetAllSelOutGoods drop an answer that is still on its way.
    if (m_n64SellerId != neverBrowsed) tellRole("RecvClose", m_n64SellerId);
    m_n64SellerId = m_nextSellerId = 0;
    if (m_nState != State::none) return;
    SIC_Trade_Stall_C_Start request;
    request.set_dw_safe(0);
    net::send(ID_COMMAND_Trade_Stall_C_Start, request);
}

void StallMgr::OnServerStallStart(const SIS_Trade_Stall_Start& answer) {
    if (answer.dw_error() != 0) return ShowError(answer.dw_error());
    m_nState = State::prepared;
    ShowSellUI();
    PackageManager::getInstance().CloseNewEquip();
}

// The count is only shown: the server offers the whole stack.
void StallMgr::StallSetGoods(int64_t serial, int64_t price, uint8_t slot, uint32_t typeId, int16_t count) {
    if (serial == -1) return;
    if (typeId == UINT32_MAX) return showTip("Error TypeID: -1");
    if (price <= 0) return showTip(noPrice);
    const ItemDataInfo* inBag = PackageManager::getInstance().getItemWithCon64(EICT_Bag, serial);
    // OnServerStallAddGoods indexes the slots with this value unchecked, so 0 to 31 must be
    // ensured here.
    if (slot >= m_arrOwnGoods.size() || !inBag) return;
    ItemDataInfo goods = *inBag;
    goods.m_n64CostValue = price;
    goods.m_n16Index = slot;
    goods.m_dwTypeId = typeId;
    goods.m_nNum = count;
    m_pendingGoods.add(goods);
    SIC_Trade_Stall_C_AddItem request;
    request.set_n64_serial(serial);
    request.set_n64_unitprice(price);
    request.set_by_index(slot);
    net::send(ID_COMMAND_Trade_Stall_C_AddItem, request);
}

void StallMgr::OnServerStallAddGoods(const SIS_Trade_Stall_AddItem& answer) {
    // Taken before the error is looked at: a refused request must leave the queue too, or its
    // goods would be taken for the next answer's.
    const std::optional<ItemDataInfo> goods = m_pendingGoods.take();
    if (answer.dw_error() != 0) {
        ShowError(answer.dw_error());
    } else if (goods) {
        PackageManager& items = PackageManager::getInstance();
        // The exchange fills the slot and hands back its former goods, whose mark is lifted.
        // Lifting comes before setting, so an item put into its own slot again at a new price ends
        // up marked.
        items.SetItemTrade(std::exchange(m_arrOwnGoods[goods->m_n16Index], *goods).m_n64Serial, false);
        items.SetItemTrade(goods->m_n64Serial, true);
    }
    // Sent on failure as well, with the error code: "RecvSetGoods0" means success.
    tellNumber("RecvSetGoods", answer.dw_error());
}

void StallMgr::StallUnSetGoods(uint8_t slot) {
    if (slot >= m_arrOwnGoods.size()) return;
    // An empty or sold-out slot needs no server: the window gets the message of a finished
    // withdrawal at once.
    if (m_arrOwnGoods[slot].m_nNum < 1) return tellNumber("RecvUnSetGoods", slot);
    m_pendingWithdrawals.add(slot);
    SIC_Trade_Stall_C_DelItem request;
    request.set_by_index(slot);
    net::send(ID_COMMAND_Trade_Stall_C_DelItem, request);
}

void StallMgr::OnServerStallDelGoods(const SIS_Trade_Stall_DelItem& answer) {
    const std::optional<uint8_t> slot = m_pendingWithdrawals.take();
    if (answer.dw_error() != 0 || !slot) return;
    PackageManager::getInstance().SetItemTrade(std::exchange(m_arrOwnGoods[*slot], {}).m_n64Serial, false);
    tellNumber("RecvUnSetGoods", *slot);
}

int StallMgr::GetPushOnItemCount() const {
    // Counts by serial, so a sold-out slot still counts, unlike in StallSetFinish, which goes by
    // the pieces left.
    return static_cast<int>(std::count_if(m_arrOwnGoods.begin(), m_arrOwnGoods.end(),
                                          [](const ItemDataInfo& goods) { return goods.m_n64Serial != 0; }));
}

// The own stall: opening, selling and closing.

void StallMgr::StallSetTitle(const std::string& title) {
    constexpr size_t longest = 20;
    std::u16string units;
    // The limit counts UTF-16 units, not bytes: a common Chinese character takes three bytes in
    // UTF-8 but one unit, so 20 of them fit, while an emoji outside the basic plane takes two
    // units.
    engine::utf8ToUtf16(title, units);
    if (units.empty()) return showTip(noTitle);
    if (units.size() > longest) return showTip("最多20个字");
    if (FilterMgr::getInstance().IsNameInNameFilterFile(title)) return showTip(forbiddenTitle);
    m_pendingTitles.add(title);
    SIC_Trade_Stall_C_Title request;
    request.set_w_data(title.c_str());
    net::send(ID_COMMAND_Trade_Stall_C_Title, request);
}

void StallMgr::OnServerStallSetTitle(const SIS_Trade_Stall_Title& answer) {
    const std::optional<std::string> title = m_pendingTitles.take();
    if (answer.dw_error() != 0) return;
    if (title) m_strOwnTitle = *title;
    // An accepted title leads straight to the request to open; without goods left that only shows
    // a tip, yet the window still hears of the title.
    StallSetFinish();
    tellWindow("RecvSetTitle");
}

void StallMgr::StallSetFinish() {
    auto isOnOffer = [](const ItemDataInfo& goods) { return goods.m_nNum >= 1; };
    if (std::none_of(m_arrOwnGoods.begin(), m_arrOwnGoods.end(), isOnOffer)) return showTip(noGoods);
    net::send(ID_COMMAND_Trade_Stall_C_SetFinish);
}

void StallMgr::OnServerStallSetFinish(const SIS_Trade_Stall_SetFinish& answer) {
    // Answers about other keepers are dropped, or their opening would mark the own stall as open.
    if (answer.dw_roleid() != m_n64OwnId) return;
    if (answer.dw_error() != 0) return ShowError(answer.dw_error());
    m_nState = State::open;
    tellWindow("RecvSetFinish");
}

void StallMgr::OnServerStallBuyItem(const SIS_Trade_Stall_BuyItem& sale) {
    const tagDWORDTime time = sale.dw_time();
    const auto count = static_cast<int16_t>(sale.n_number());
    m_dequeSellLog.push_front({sale.dw_roleid(), sale.dw_dataid(),
                               PackageManager::getInstance().getItemTypeData(sale.dw_dataid()).Name,
                               engine::format("%02d:%02d:%02d", time.hour, time.minute, time.second), count,
                               sale.n64_price()});
    // Price of one piece times pieces: 3 sold at 500 add 1500. The stock isn't reduced here;
    // OnServerStallBuyRefresh sets it.
    m_n64SalesTotal +=
        static_cast<uint64_t>(sale.n64_price()) * count;  // unsigned: the numbers may be anything
    tellRole("RecvBuyMsg", sale.dw_roleid());
}

void StallMgr::OnServerStallBuyRefresh(const SIS_Trade_Stall_BuyRefresh& message) {
    const uint32_t slot = message.by_index();
    if (slot >= m_arrOwnGoods.size()) return;
    const int64_t keeper = message.dw_stallroleid();
    // The message carries what is left, not what was sold. The checks are independent because the
    // stall shown can also be the last one asked for, and then both copies must change.
    if (keeper == m_n64OwnId) m_arrOwnGoods[slot].m_nNum = message.n_num();
    if (keeper == m_nextSellerId) m_nextGoods[slot].m_nNum = message.n_num();
    if (keeper == m_n64SellerId) {
        m_arrSellerGoods[slot].m_nNum = message.n_num();
        if (message.n_num() < 1) PackageManager::getInstance().closeTipOf(m_arrSellerGoods[slot].m_n64Serial);
    }
    tellNumber("RecvBuyRefresh", slot);
}

void StallMgr::StallSetClose() {
    // Also true while the stall is merely prepared, so it can be given up before it opens.
    if (IsBeginStalling()) net::send(ID_COMMAND_Trade_Stall_C_Close);
}

// The closing of another player's stall must not forget the own one, or the player could never close that.
void StallMgr::OnServerStallClose(const SIS_Trade_Stall_Close& message) {
    if (message.dw_error() != 0) return;
    const int64_t keeper = message.dw_stallroleid();
    if (keeper == m_n64OwnId) {
        // Must come before forgetOwnStall, which wipes the serials that the marks are found by.
        for (const ItemDataInfo& goods : m_arrOwnGoods)
            PackageManager::getInstance().SetItemTrade(goods.m_n64Serial, false);
        forgetOwnStall();
    }
    if (keeper == m_n64OwnId || keeper == m_n64SellerId) forgetSeller();
    if (keeper == m_n64OwnId || keeper == m_nextSellerId) forgetNextSeller();
    tellRole("RecvClose", keeper);
}

// The stalls of others: the goods come first, then those that are sold out, and then the window opens. Until
// then another stall may still be shown, so that orders go to its keeper.

void StallMgr::GetAllGoodsFromSeller(int64_t roleId) {
    if (roleId == 0 || roleId == m_n64OwnId) return;
    SIC_Trade_Stall_C_GetItemList request;
    request.set_dw_stallroleid(roleId);
    net::send(ID_COMMAND_Trade_Stall_C_GetItemList, request);
}

void StallMgr::OnServerStallGetItemList(const SIS_Trade_Stall_GetItemList& answer) {
    if (answer.dw_error() != 0) return;
    m_nextSellerId = answer.dw_stallroleid();
    // Emptied first, because the lists fill only the slots they name.
    m_nextGoods.fill({});
    for (const st_MsgStallGoods& goods : answer.s_itemdata()) readNextGoods(goods);
    SIC_Trade_Stall_C_GetSellLog request;
    request.set_dw_stallroleid(m_nextSellerId);
    net::send(ID_COMMAND_Trade_Stall_C_GetSellLog, request);
}

// An answer about a stall that was left meanwhile doesn't mix its goods into those of the next.
void StallMgr::OnServerGetAllSelOutGoods(const SIS_Trade_Stall_GetSellLog& answer) {
    const int64_t keeper = answer.dw_stallroleid();
    // Keeper 0 is taken to mean the stall asked for last; with 15 expected, an answer for 12 is
    // dropped. A next seller of 0 means that no stall is awaited any more.
    if (answer.dw_error() != 0 || m_nextSellerId == 0 || (keeper != 0 && keeper != m_nextSellerId)) return;
    // A slot named in both lists ends with its sold-out entry.
    for (const st_MsgStallGoods& goods : answer.s_data()) readNextGoods(goods);
    m_n64SellerId = m_nextSellerId;
    // All 32 slots are copied, empty ones included, so nothing of the former stall remains. Id and
    // goods are both changed before the window is told.
    for (size_t slot = 0; slot < m_nextGoods.size(); ++slot)
        replaceShown(m_arrSellerGoods[slot], m_nextGoods[slot]);
    ShowSellPlayerUI(m_n64SellerId);
}

void StallMgr::readNextGoods(const st_MsgStallGoods& goods) {
    const bool isPlain = goods.by_item() != 0;
    if (goods.by_index() >= m_nextGoods.size()) return;
    if (isPlain ? !goods.has_s_itemdata() : !goods.has_s_equipdata()) return;
    const PackageManager& items = PackageManager::getInstance();
    // Emptied so that fields the translation doesn't set hold defaults, not values of the goods
    // before.
    ItemDataInfo& next = m_nextGoods[goods.by_index()] = {};
    if (isPlain) {
        items.TranslationItemData(&goods.s_itemdata(), next);
    } else {
        items.TranslationEquipData(&goods.s_equipdata(), next);
    }
    next.m_n64CostValue = goods.n64_unitprice();
    next.m_n16Index = static_cast<int16_t>(goods.by_index());
}

void StallMgr::BuyProduct(uint8_t slot, int16_t count) {
    if (slot >= m_arrSellerGoods.size() || count < 1 || m_n64SellerId == neverBrowsed) return;
    const ItemDataInfo& goods = m_arrSellerGoods[slot];
    if (goods.m_nNum < 1) return;
    SIC_Trade_Stall_C_Buy request;
    request.set_n64_serial(goods.m_n64Serial);
    request.set_n64_unitprice(goods.m_n64CostValue);
    request.set_dw_stallroleid(m_n64SellerId);
    request.set_n_num(count);
    request.set_by_index(slot);
    request.set_dw_safe(0);
    net::send(ID_COMMAND_Trade_Stall_C_Buy, request);
}

void StallMgr::OnServerStallBuy(const SIS_Trade_Stall_Buy& answer) {
    if (answer.dw_error() != 0) ShowError(answer.dw_error());
}

// Titles.

void StallMgr::getStallName(int64_t roleId) {
    // Each id waits once, however often it is asked for; after update has sent it, it can be
    // queued again.
    if (std::find(m_listTitleQueue.begin(), m_listTitleQueue.end(), roleId) == m_listTitleQueue.end()) {
        m_listTitleQueue.push_back(roleId);
    }
}

void StallMgr::update(float seconds) {
    constexpr float pause = 0.5f;
    constexpr int mostAtOnce = 50;
    m_titleWait += seconds;
    if (m_titleWait <= pause) return;
    m_titleWait = 0;
    if (m_listTitleQueue.empty()) return;
    SIC_Trade_Stall_C_GetAllTitle request;
    // With 120 ids waiting, three rounds send 50, 50 and 20.
    while (!m_listTitleQueue.empty() && request.dw_stallroleid_size() < mostAtOnce) {
        request.add_dw_stallroleid(m_listTitleQueue.front());
        m_listTitleQueue.pop_front();
    }
    net::send(ID_COMMAND_Trade_Stall_C_GetAllTitle, request);
}

void StallMgr::onServerStallGetAllTitle(const SIS_Trade_Stall_GetAllTitle& answer) {
    if (answer.dw_error() != 0) return;
    Role* keeper = RoleManager::getInstance().findRole(answer.dw_stallroleid(), false, true);
    // The cast gives null for a keeper who isn't found or isn't a Player; the title is then
    // dropped and must be asked for again.
    if (auto* player = dynamic_cast<Player*>(keeper))
        player->setStallName(base::plainTitle(answer.w_title()));
}

// Goods of either stall.

const StallMgr::Goods* StallMgr::GetStallGoodsInfo(int64_t roleId) const {
    // Either stored id may be 0 for nobody, and would match without this check.
    if (roleId == 0) return nullptr;
    if (roleId == m_n64OwnId) return &m_arrOwnGoods;
    return roleId == m_n64SellerId ? &m_arrSellerGoods : nullptr;
}

ItemDataInfo* StallMgr::GetStallItem(int64_t serial, int side) {
    Goods& all = side == ownSide ? m_arrOwnGoods : m_arrSellerGoods;
    auto found = std::find_if(all.begin(), all.end(),
                              [&](const ItemDataInfo& goods) { return goods.m_n64Serial == serial; });
    return found == all.end() ? nullptr : &*found;
}

// Windows.

void StallMgr::ShowSellUI() {
    tellWindow("OpenSellUI");
}

void StallMgr::ShowSellPlayerUI(int64_t roleId) {
    tellRole("OpenSellPlayerUI", roleId);
}

void StallMgr::ShowError(uint32_t code) {
    constexpr uint32_t openAlready = 5;
    // First code, last code, text: 21 falls into 20 to 22 and shows text 168.
    constexpr CodeTexts texts[] = {
        {1, 1, 13160},          {2, 2, 167},    {6, 6, 13011}, {7, 7, 166},     {8, 8, 13162},
        {9, 9, notWhileSeated}, {20, 22, 168},  {23, 24, 170}, {25, 25, 13163}, {26, 26, 167},
        {27, 27, 13164},        {30, 30, 2007}, {31, 31, 161}, {40, 47, 13165}};
    // Handled as a state rather than a failure: the stall counts as open and its window is shown.
    if (code == openAlready) {
        m_nState = State::open;
        return ShowSellUI();
    }
    if (const int text = findTextId(texts, code)) return showTip(text);
    // Shown signed: code 4294967295 reads as -1.
    showTip("UnknowError: StallMgr_" + std::to_string(static_cast<int>(code)));
}
