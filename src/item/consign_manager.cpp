/*
 * Keeps the client's copy of the goods on the market, sends the player's requests about them, and
 * tells the scripts of changes. The goods live in one map by serial, while the lists of results
 * and of own goods hold serials alone, so whatever leaves the map has to leave the lists as well.
 * In a download the items make the entries and the terms complete them; for goods newly offered
 * the terms make the entry and the item completes it. Searches go through this copy without asking
 * the server, and drop expired goods on the way. Init must run before answers can arrive.
 */
#include "item/consign_manager.h"

#include <algorithm>

#include "base/clock.h"
#include "base/lookup.h"
#include "base/player_text.h"
#include "base/text.h"
#include "config/miscellaneous.h"
#include "config/string_mgr.h"
#include "item/package_manager.h"
#include "lua/event_manage.h"
#include "proto/Game_Trade.pb.h"
#include "role/role_manager.h"

namespace {

// Gives 0 while there is no player, which is why Init reads the id again after the constructor
// has.
int64_t ownId() {
    return localPlayer() ? localPlayer()->getID() : 0;
}

void tellWindow(const char* what, int first, int second) {
    raiseLuaEvent(LuaEvent::Consign_UpdateAllItems, "%s%i%i", what, first, second);
}

void tellGoodsChanged() {
    tellWindow("DownLoadComplete", 0, 0);
}

// The server's two forms of an item.

int64_t serialOf(const st_db_Item_Info& record) {
    return record.n64_serial();
}

// Equipment carries its serial one level deeper. These overloads, with those of translate, let
// receive and receiveOwn serve both forms with one body.
int64_t serialOf(const st_db_Equip_info& record) {
    return record.item_info().n64_serial();
}

void translate(const st_db_Item_Info& record, ItemDataInfo& item) {
    PackageManager::getInstance().TranslationItemData(&record, item);
}

void translate(const st_db_Equip_info& record, ItemDataInfo& item) {
    PackageManager::getInstance().TranslationEquipData(&record, item);
}

// Compares with the texts 10075 to 10077, which stand for professions 1 to 3: a name equal to text
// 10076 gives 2. No match gives 0, which a search for a particular profession doesn't find.
int professionNamed(const std::string& name) {
    constexpr int firstProfessionText = 10075, professions = 3;
    for (int index = 0; index < professions; ++index) {
        if (name == config::text(firstProfessionText + index)) return index + 1;
    }
    return 0;
}

// Makes goods known to the searches, and to the tips, which find an item by its serial.
void publish(tagConsignGoodsInfo& goods) {
    PackageManager& items = PackageManager::getInstance();
    // The item must have been translated before, because its type id selects the table row. The
    // fields filled in here are those that isOfKind reads, so goods that weren't published yet can
    // be sorted wrongly.
    if (goods.item.isEquipment()) {
        const EquipTypeData& type = items.getEquipTypeData(goods.item.m_dwTypeId);
        goods.sale.m_nProfession = professionNamed(type.Profession);
        goods.sale.m_strName = type.Name;
    } else {
        const ItemTypeData& type = items.getItemTypeData(goods.item.m_dwTypeId);
        goods.sale.m_bItemType12 = type.Type == 1 || type.Type == 2;
        goods.sale.m_strName = type.Name;
    }
    items.AddOtherCtrlGoodsData(goods.item.m_n64Serial, &goods.item);
}

bool isPaidWith(const ConsignAuctionData& sale, int payKind) {
    constexpr uint32_t payTypes[] = {0, 1, 5, 6};
    // `payKind` counts from 1, so 3 picks pay type 5. A value outside 1 to 4 sets no limit and
    // matches all goods.
    return payKind < 1 || payKind > std::ssize(payTypes) || sale.m_nPayType == payTypes[payKind - 1];
}

bool isOfKind(const tagConsignGoodsInfo& goods, int kind, int profession) {
    switch (kind) {
        case ConsignManager::equipment:
            // The profession narrows equipment alone; below 1 it accepts any.
            return goods.item.isEquipment() && (profession < 1 || goods.sale.m_nProfession == profession);
        case ConsignManager::itemsOfType12:
            return !goods.item.isEquipment() && goods.sale.m_bItemType12;
        case ConsignManager::otherItems:
            return !goods.item.isEquipment() && !goods.sale.m_bItemType12;
        default:
            return true;
    }
}

}  // namespace

// Starting and stopping.

ConsignManager& ConsignManager::getInstance() {
    // The object is made at the first call and not destroyed, so it outlives static objects that
    // may still use it at exit.
    static auto* instance = new ConsignManager;
    return *instance;
}

ConsignManager::ConsignManager() : m_nMyRoleId(ownId()) {}

void ConsignManager::Init() {
    using Self = ConsignManager;
    // The id comes first because the handlers compare owners with it, and the old goods are
    // dropped before the handlers start.
    m_nMyRoleId = ownId();
    readSettings();
    Reset();
    m_handlers.start(this, {{ID_COMMAND_Trade_Consign_GetPrice, &Self::OnServerGetConsignPrice},
                            {ID_COMMAND_Trade_Consign_GetItem, &Self::OnServerGetConsignItem},
                            {ID_COMMAND_Trade_Consign_GetEquip, &Self::OnServerGetConsignEquip},
                            {ID_COMMAND_Trade_Consign_UpdatePrice, &Self::OnConsignUpdatePrice},
                            {ID_COMMAND_Trade_Consign_Error, &Self::ConsignErrorMsg},
                            {ID_COMMAND_Trade_Jimai_update_price, &Self::OnServerUpdateItemPrice},
                            {ID_COMMAND_Trade_Jimai_delete_price, &Self::OnServerDeleteItemPrice},
                            {ID_P2M_JIMAI_ITEM_LOAD_RET, &Self::OnServerGetAllConsignGoods}});
}

void ConsignManager::readSettings() {
    constexpr int marketEntry = 43;
    enum Field { unused, tax, rackUpCount, count };
    std::vector<std::string> fields = base::split(config::miscellaneous(marketEntry), "|");
    // Guarantees three fields, so that missing ones read as empty and take the usual values. From
    // "x|0.05|8" come a tax of 0.05 and a count of 8; from "x|0.05" the same tax and the usual
    // count. Text that is no number gives 0, not the usual value.
    fields.resize(count);
    m_fTax = fields[tax].empty() ? usualTax : std::strtof(fields[tax].c_str(), nullptr);
    m_nRackUpCount = fields[rackUpCount].empty() ? usualRackUpCount : std::atoi(fields[rackUpCount].c_str());
}

void ConsignManager::GetTaxAndRackUpCount(float& tax, int& count) const {
    tax = m_fTax;
    count = m_nRackUpCount;
}

void ConsignManager::Reset() {
    forgetGoods();
    m_nNextUpdateTime = 0;
}

void ConsignManager::Destroy() {
    Reset();
    m_handlers.stop();
}

// All three go together, since the lists would otherwise name goods that no longer exist.
void ConsignManager::forgetGoods() {
    m_mapGoods.clear();
    m_vecShowList.clear();
    m_vecMyList.clear();
}

// The whole market: items and equipment come first, and their terms last.

void ConsignManager::AskServerForAllGoods() {
    // Emptying first makes each item of the download a new one to receive, which marks just new
    // goods as awaiting their terms.
    forgetGoods();
    net::send(ID_COMMAND_Trade_Consign_C_GetItem);
}

void ConsignManager::OnServerGetConsignItem(const SIS_Trade_Consign_GetItem& message) {
    for (const st_db_Item_Info& record : message.s_itemdata()) receive(record);
}

void ConsignManager::OnServerGetConsignEquip(const SIS_Trade_Consign_GetEquip& message) {
    for (const st_db_Equip_info& record : message.s_equipdata()) receive(record);
}

// Enters one downloaded item or piece of equipment. Serial 0 is skipped, and goods already known
// have their item renewed but keep their terms and their place in the lists.
template <class Record>
void ConsignManager::receive(const Record& record) {
    const int64_t serial = serialOf(record);
    if (serial == 0) return;
    const auto [place, isNew] = m_mapGoods.try_emplace(serial);
    ItemDataInfo& item = place->second.item;
    translate(record, item);
    if (!isNew) return;
    place->second.sale.m_awaitsTerms = true;
    // The owner is known only after translate has filled the item, so this can't move up.
    if (item.m_n64OwnerId == m_nMyRoleId) listAsOwn(serial);
}

void ConsignManager::OnServerGetConsignPrice(const SIS_Trade_Consign_GetPrice& message) {
    for (const st_jimai_item_price& terms : message.s_price()) {
        if (terms.n64_serial() != 0) takeTerms(terms);
    }
    // The terms may be spread over several messages. Publishing and telling the window wait for
    // the one marked as the last.
    if (!message.b_finish()) return;
    for (auto& [serial, goods] : m_mapGoods) {
        // Goods whose terms didn't come stop waiting here too, so the next sweep judges them by
        // the end time they have.
        goods.sale.m_awaitsTerms = false;
        publish(goods);
    }
    tellGoodsChanged();
}

// False for goods that aren't known.
bool ConsignManager::takeTerms(const st_jimai_item_price& terms) {
    // Doesn't create an entry, so terms for goods that were removed in the meantime can't bring
    // them back without an item.
    tagConsignGoodsInfo* goods = find(static_cast<int64_t>(terms.n64_serial()));
    if (!goods) return false;
    ConsignAuctionData& sale = goods->sale;
    sale.m_awaitsTerms = false;
    sale.m_nPayType = terms.ipaytype();
    sale.m_nPrice = terms.dwprice();
    sale.m_nEndTime = terms.jimai_time();
    sale.m_nSaleType = terms.jimai_type();
    sale.m_nGuildId = terms.guild_id();
    sale.m_nBidderId = terms.cur_jingjia_role_id();
    sale.m_strBidderName = base::plainName(terms.cur_jingjia_role_name());
    sale.m_nBidPrice = terms.cur_jingjia_pirce();
    return true;
}

// Offering: the terms come first, and then the item, as one of the bag's messages.

bool ConsignManager::SendGoods(int64_t serial, int64_t price, int payType, int bidding, int64_t bidPrice) {
    PackageManager& items = PackageManager::getInstance();
    const ItemDataInfo* item = serial > 0 ? items.getItemWith64(serial) : nullptr;
    // Refuses what the bag doesn't hold, what is bound and what its type forbids to sell. A result
    // of true means that the request was sent, not that the server accepted it.
    if (!item || item->m_bBind || items.getItemTypeData(item->m_dwTypeId).ForbiddenSell == 1) return false;
    SIC_Trade_Consign_C_AddItem request;
    request.set_n64_serial(serial);
    request.set_u_paytype(payType);
    request.set_dw_money(price);
    // Any value of `bidding` other than 0 means an auction.
    request.set_jimai_type(bidding ? ConsignAuctionData::byBids : ConsignAuctionData::fixedPrice);
    request.set_jingjia_price(bidPrice);
    net::send(ID_COMMAND_Trade_Consign_C_AddItem, request);
    return true;
}

void ConsignManager::OnConsignUpdatePrice(const SIS_Trade_Consign_UpdatePrice& message) {
    const int64_t serial = message.n64_serial();
    // Goods unknown so far get an entry with terms but no item yet; receiveOwn finds it by this
    // serial and fills in the rest.
    const auto [place, isNew] = m_mapGoods.try_emplace(serial);
    place->second.item.m_n64Serial = serial;
    ConsignAuctionData& sale = place->second.sale;
    sale.m_awaitsTerms = false;
    sale.m_nPayType = message.pay_type();
    sale.m_nPrice = static_cast<int64_t>(message.n_price());
    sale.m_nEndTime = message.n64_time();
    sale.m_nBidderId = 0;
    sale.m_strBidderName = base::plainName(message.jingjia_name());
    sale.m_nBidPrice = message.jingjia_money();
    // Guild and owner are settled when the entry is made; later messages change the price, the
    // time and the bidding.
    if (!isNew) return;
    sale.m_nGuildId = static_cast<uint32_t>(message.guild_id());
    if (message.role_id() == m_nMyRoleId) listAsOwn(serial);
}

void ConsignManager::AddItemMsg(const st_db_Item_Info* item) {
    if (item) receiveOwn(*item);
}

void ConsignManager::AddEquipMsg(const st_db_Equip_info* equipment) {
    if (equipment) receiveOwn(*equipment);
}

// Completes goods whose terms came first. Without an entry the item isn't stored, but the window
// is told all the same.
template <class Record>
void ConsignManager::receiveOwn(const Record& record) {
    const int64_t serial = serialOf(record);
    if (serial == 0) return;
    if (tagConsignGoodsInfo* goods = find(serial)) {
        translate(record, goods->item);
        // Set after translate, which fills the same item, and before anything compares the owner:
        // sweep rebuilds the list of own goods from this field.
        goods->item.m_n64OwnerId = m_nMyRoleId;
        publish(*goods);
        listAsOwn(serial);
    }
    tellGoodsChanged();
}

// Own goods can be reported by the terms and again by the item, so a serial already listed isn't
// added twice.
void ConsignManager::listAsOwn(int64_t serial) {
    if (std::count(m_vecMyList.begin(), m_vecMyList.end(), serial) == 0) m_vecMyList.push_back(serial);
}

// Buying, bidding and taking back.

void ConsignManager::BuyGoods(int64_t serial, int64_t money) {
    // Remembered because ConsignErrorMsg takes from here which goods are gone. PutOutGoods uses
    // the same field, so it stands for the latest of both kinds of request.
    m_nLastGoodsSerial = serial;
    SIC_Trade_Consign_C_BuyItem request;
    request.set_n64_serial(serial);
    request.set_dw_money(money);
    request.set_dw_roleid(m_nMyRoleId);
    net::send(ID_COMMAND_Trade_Consign_C_BuyItem, request);
}

void ConsignManager::PutOutGoods(int64_t serial) {
    m_nLastGoodsSerial = serial;
    SIC_Trade_Consign_C_DelItem request;
    request.set_n64_serial(serial);
    request.set_dwroleid(m_nMyRoleId);
    net::send(ID_COMMAND_Trade_Consign_C_DelItem, request);
}

void ConsignManager::ConsignErrorMsg(const SIS_Trade_Consign_Error& message) {
    constexpr uint32_t goodsAreGone = 1;
    if (message.dw_error() == 0) return;
    // The goods and the new terms are dealt with before the window hears of the error, so that it
    // finds the current state when it looks.
    if (message.dw_error() == goodsAreGone) DelGoods(m_nLastGoodsSerial);
    if (message.has_price()) changeTerms(message.price());
    tellWindow("ConsignError", static_cast<int>(message.n_optype()), static_cast<int>(message.dw_error()));
}

void ConsignManager::OnServerUpdateItemPrice(const SIS_Trade_JiMai_Update_Price& message) {
    changeTerms(message.price_());
}

void ConsignManager::changeTerms(const st_jimai_item_price& terms) {
    // For unknown goods the window isn't told, as there is no entry it could show.
    if (!takeTerms(terms)) return;
    // The serial has 64 bits and is passed as text, since the %i of the other events holds just an
    // int.
    raiseLuaEvent(LuaEvent::Consign_UpdateAllItems, "%s%s%i", "UpdateOneItemPrice",
                  Long64ToString(static_cast<int64_t>(terms.n64_serial())), 0);
}

// Renames the player wherever he is the bidder; an id below 1 or an empty name changes nothing.
void ConsignManager::ChangeIDName(int64_t roleId, const std::string& name) {
    if (roleId <= 0 || name.empty()) return;
    for (auto& [serial, goods] : m_mapGoods) {
        if (goods.sale.m_nBidderId == roleId) goods.sale.m_strBidderName = base::plainName(name);
    }
}

// Goods that go.

void ConsignManager::OnServerDeleteItemPrice(const SIS_Trade_JiMai_Delete_Price& message) {
    DelGoods(message.n64_serial());
}

// Also closes the item's tip, and tells the window even if the goods weren't known. DeleteGoods
// leaves the tip alone and speaks up only when something was removed.
void ConsignManager::DelGoods(int64_t serial) {
    if (m_mapGoods.erase(serial) > 0) unlist(serial);
    PackageManager::getInstance().closeTipOf(serial);
    tellGoodsChanged();
}

void ConsignManager::DeleteGoods(int64_t serial) {
    if (serial < 1) return;
    const bool wasKnown = m_mapGoods.erase(serial) > 0;
    // unlist stands first because || would skip it for known goods, and their serial would stay in
    // the lists.
    if (unlist(serial) || wasKnown) tellGoodsChanged();
}

// Whether one of the lists held it.
bool ConsignManager::unlist(int64_t serial) {
    // The sum makes both erasures run; with || a hit in the first list would leave the serial in
    // the second.
    return std::erase(m_vecShowList, serial) + std::erase(m_vecMyList, serial) > 0;
}

// The empty visitor leaves just the cleaning and the renewed list of own goods.
void ConsignManager::DeleteTimeUpItem() {
    sweep([](int64_t, const tagConsignGoodsInfo&) {});
}

// Drops the goods whose time is up, lists the own ones anew, and shows `visit` each that is on offer.
// Those whose terms are still on their way stay, or a search during the download would empty the market.
template <class Visitor>
void ConsignManager::sweep(Visitor visit) {
    const int64_t now = timeout_gettime();
    m_vecMyList.clear();
    // The visitor runs in the middle of the erasure, so it must not add to or remove from
    // m_mapGoods itself.
    std::erase_if(m_mapGoods, [&](const auto& entry) {
        const auto& [serial, goods] = entry;
        // An end time equal to the present counts as over: goods that end at 1000 go when the
        // clock reads 1000.
        if (!goods.sale.m_awaitsTerms && goods.sale.m_nEndTime <= now) return true;
        if (goods.item.m_n64OwnerId == m_nMyRoleId) m_vecMyList.push_back(serial);
        if (!goods.sale.m_awaitsTerms) visit(serial, goods);
        return false;
    });
}

// Searching. Most of its time is the walk through the goods, so it shares that with the sweep.

void ConsignManager::SearchAllGoods(int kind, int profession, int, int payKind, int guildOnly) {
    m_vecShowList.clear();
    // Guild 0 marks goods for everybody. With `guildOnly` 1 a member of guild 7 finds the goods of
    // guild 7 alone; without it just those of guild 0 match, so guild goods don't mix into the
    // open market.
    const uint32_t guildId = guildOnly == 1 && localPlayer() ? localPlayer()->getGuildID() : 0;
    // Without a guild the id would be 0 and the search would show the open market, so the result
    // stays empty. Expired goods are still cleared.
    if (guildOnly == 1 && guildId == 0) return DeleteTimeUpItem();
    sweep([&](int64_t serial, const tagConsignGoodsInfo& goods) {
        if (goods.sale.m_nGuildId == guildId && isPaidWith(goods.sale, payKind) &&
            isOfKind(goods, kind, profession)) {
            m_vecShowList.push_back(serial);
        }
    });
}

// Finds the goods on which the player is the bidder, not those he sells, which are in m_vecMyList.
// It doesn't sweep, so expired goods can be among them.
void ConsignManager::SearchMyGoods() {
    m_vecShowList.clear();
    for (const auto& [serial, goods] : m_mapGoods) {
        if (goods.sale.m_nBidderId == m_nMyRoleId) m_vecShowList.push_back(serial);
    }
}

const tagConsignGoodsInfo* ConsignManager::GetConsignItemData(int64_t serial) const {
    return base::findIn(m_mapGoods, serial);
}

tagConsignGoodsInfo* ConsignManager::find(int64_t serial) {
    // Reuses the lookup of the const method. Casting const away is allowed because this method
    // isn't const, so the goods it reaches aren't either.
    return const_cast<tagConsignGoodsInfo*>(GetConsignItemData(serial));
}
