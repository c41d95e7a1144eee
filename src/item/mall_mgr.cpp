/*
 * Keeps the mall's offer and turns the player's choice into a purchase. OpenMall empties the
 * sheets and asks the server, whose lists fill them again, and a Lua event tells the window.
 * BuyProduct checks the remembered choice against the offer, the bag and the player's money before
 * it sends anything. The server's answer leads at most to a tip. Messages are handled between Init
 * and Destroy.
 */
#include "item/mall_mgr.h"

#include "config/code_texts.h"
#include "item/package_manager.h"
#include "lua/event_manage.h"
#include "proto/Game_Trade.pb.h"
#include "proto/game.pb.h"
#include "widgets/dialogs/message_box_ui.h"
#include "widgets/dialogs/tips.h"
#include "widgets/windows.h"

namespace {

constexpr int noRoomInBag = 161;

void tellWindow(const char* what) {
    raiseLuaEvent(LuaEvent::Mall_UpdateAllItem, "%s%i%i", what, 0, 0);
}

// The server splits an entry in two: the base data hold its id and terms, the outer message the
// type of item, the sheet and by_rank. The latter is cast to int because a negative value means
// that n_price holds.
Tag_MallItemInfo readEntry(const st_MallItemProto& entry) {
    const st_MallItemProtoBase& terms = entry.s_itembasedata();
    return {.dw_id = terms.dw_id(),
            .dw_dataid = entry.dw_dataid(),
            .n_kind = entry.n_kind(),
            .n_pricetype = terms.n_pricetype(),
            .n_price = terms.n_price(),
            .by_rank = static_cast<int>(entry.by_rank()),
            .n_saleprice = terms.n_saleprice(),
            .by_num = terms.by_num(),
            .by_indexinserver = terms.by_indexinserver(),
            .b_hot = terms.b_hot(),
            .dw_salebegin = terms.dw_salebegin(),
            .dw_saleend = terms.dw_saleend()};
}

// entryId is the dw_id of an entry, although the request calls its field dw_dataid, a name that
// Tag_MallItemInfo uses for the type of item. The price is that of one piece, not of the whole
// count.
void sendPurchase(uint32_t entryId, int unitPrice, int count, uint32_t index) {
    SIC_Trade_Mall_C_BuyItem request;
    request.set_dw_dataid(entryId);
    request.set_n_price(unitPrice);
    request.set_n_buycount(count);
    request.set_by_index(index);
    net::send(ID_COMMAND_Trade_Mall_C_BuyItem, request);
}

}  // namespace

// Starting and stopping.

MallMgr& MallMgr::getInstance() {
    // Never deleted, which the callbacks that capture this in PayCodePicCall rely on.
    static auto* instance = new MallMgr;
    return *instance;
}

void MallMgr::Init() {
    m_handlers.start(this, {{ID_COMMAND_Trade_Mall_ItemList, &MallMgr::onInitMallAllItem},
                            {ID_COMMAND_Trade_Mall_BuyItem, &MallMgr::onMallBuyItem},
                            {ID_COMMAND_QX_PAY_RET, &MallMgr::onAddMoneyAdkResult}});
}

void MallMgr::Destroy() {
    m_handlers.stop();
}

// The offer.

void MallMgr::OpenMall() {
    // The choice names an entry of the sheets that are emptied next, so it goes with them.
    m_wanted = {};
    clearMallInfo();
    net::send(ID_COMMAND_Trade_Mall_C_open);
}

void MallMgr::onInitMallAllItem(const SIS_Trade_Mall_ItemList& message) {
    for (const st_MallItemProto& sent : message.by_data()) {
        const Tag_MallItemInfo entry = readEntry(sent);
        // Entries whose n_kind lies outside 0 to 5 are dropped. If an id comes twice for a sheet,
        // emplace keeps the first, so new terms take effect only after the sheets are cleared.
        if (GetSheetItemsByIndex(entry.n_kind)) m_mapSheetItems[entry.n_kind].emplace(entry.dw_id, entry);
    }
    tellWindow("UpdateAllItem");
}

const MallMgr::Sheet* MallMgr::GetSheetItemsByIndex(int sheet) const {
    return sheet >= 0 && sheet < std::ssize(m_mapSheetItems) ? &m_mapSheetItems[sheet] : nullptr;
}

// The pointer leads into the sheet itself, so it must not be kept across OpenMall or
// clearMallInfo.
const Tag_MallItemInfo* MallMgr::GetMallItemWithID(uint64_t id, int sheet) const {
    const Sheet* entries = GetSheetItemsByIndex(sheet);
    return entries && entries->contains(id) ? &entries->at(id) : nullptr;
}

uint32_t MallMgr::GetMallItemTypeID(int sheet, uint64_t id) const {
    const Tag_MallItemInfo* entry = GetMallItemWithID(id, sheet);
    return entry ? entry->dw_dataid : 0;
}

int MallMgr::GetMallItemCostType(int sheet, uint64_t id) const {
    const Tag_MallItemInfo* entry = GetMallItemWithID(id, sheet);
    return entry ? entry->n_pricetype : 0;
}

int MallMgr::GetMallItemPrice(int sheet, uint64_t id, int inPromotion) const {
    const Tag_MallItemInfo* entry = GetMallItemWithID(id, sheet);
    if (!entry) return 0;
    return inPromotion ? entry->n_saleprice : entry->n_price;
}

// A period that is open at only one end counts as none.
bool MallMgr::CanShowInShell(const Tag_MallItemInfo& entry, uint64_t now) {
    // With both ends unbounded the entry always shows; with just one the comparison fails and it
    // is hidden. Otherwise both limits are exclusive: a sale from 100 to 200 shows from 101 to
    // 199.
    if (entry.dw_saleend == entry.unbounded || entry.dw_salebegin == entry.unbounded)
        return entry.dw_salebegin == entry.dw_saleend;
    return entry.dw_salebegin < now && now < entry.dw_saleend;
}

// Buying.

void MallMgr::BuyProduct() {
    if (m_wanted.id == 0 || !GetSheetItemsByIndex(m_wanted.sheet) || m_wanted.count < 1) return;
    const PackageManager& items = PackageManager::getInstance();
    // One free slot is enough here whatever the count; the server can still answer with -100 for
    // lack of room.
    if (items.getBlankCount(EICT_Bag) < 1) return showTip(noRoomInBag);
    const Tag_MallItemInfo* entry = GetMallItemWithID(m_wanted.id, m_wanted.sheet);
    if (!entry) return;

    // A by_rank of 80 beats an n_price of 100, so three pieces need 240; with -1 they need 300. A
    // by_rank of 0 is a price too.
    const int unitPrice = entry->by_rank >= 0 ? entry->by_rank : entry->n_price;
    const int coin = entry->n_pricetype;  // of other coins than the usual four the server judges
    // Multiplied in 64 bits, since 50000 pieces at 50000 would already overflow an int.
    if (coin >= 0 && coin < ECT_Count && items.GetCoin(coin) < int64_t{unitPrice} * m_wanted.count)
        return tellShortOf(coin);
    sendPurchase(entry->dw_id, unitPrice, m_wanted.count, entry->by_indexinserver + 1);
    // Forgotten once sent, so that a second press buys nothing more. After a failed check the
    // choice stays for another try.
    m_wanted = {};
}

void MallMgr::tellShortOf(int coin) {
    // Indexed by the coin's number, so the order must follow ECoinType. BuyProduct has already
    // checked the range.
    constexpr const char* texts[ECT_Count] = {"您的金币不足", "您的元宝不足", "您的绑定金币不足",
                                              "您的绑定元宝不足"};
    MessageBoxUi* box = coin == ECT_Yuanbao
                            ? MessageBoxUi::createWithTwoBtn("提示", texts[coin], "充值", "取消")
                            : MessageBoxUi::createWithOneBtn("提示", texts[coin], "确定");
    // Only the box for missing yuanbao has a button that leads to the top-up; the others just
    // close.
    if (coin == ECT_Yuanbao) box->okPressed().connect(this, &MallMgr::ToCharge);
    widgets::Windows::getInstance().showDialog(box);
}

void MallMgr::ToCharge() {
    tellWindow("TurnToAddMoney");
}

// Compares the type of item, not the entry's id, and takes the first match in the order of ids. If
// the first sheet has none, for instance before the list has come, nothing is sent or said.
void MallMgr::BuyOneProduct(uint64_t itemTypeId) {
    for (const auto& [id, entry] : m_mapSheetItems.front()) {
        if (entry.dw_dataid == itemTypeId)
            return sendPurchase(entry.dw_id, entry.n_price, 1, entry.by_indexinserver);
    }
}

void MallMgr::onMallBuyItem(const SIS_Trade_Mall_BuyItem& answer) {
    // Each row holds the first and last code of a range and the id of its text: 59 and 60 both
    // give 2224. Codes without a row show nothing. The cast to int lets the negative rows match.
    constexpr CodeTexts texts[] = {{1, 1, 165},       {13, 13, 2226},
                                   {59, 60, 2224},    {-100, -100, noRoomInBag},
                                   {-200, -200, 164}, {-201, -201, 232}};
    if (const int text = findTextId(texts, static_cast<int>(answer.dw_error()))) showTip(text);
}
