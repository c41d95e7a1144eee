/*
 * Keeps the shops' catalogue and carries out trade with their keepers. InitShop reads the shops
 * and InitShopItem then adds their goods, so they have to run in that order. Buying and selling
 * check what the client can know and leave the decision to the server; a sold item stays locked
 * until its answer comes. Second-hand goods form a separate list, grouped by item type and asked
 * for per keeper, whose entries go by shortened serials.
 */
#include "item/shop_mgr.h"

#include <algorithm>
#include <cstdlib>

#include "base/lookup.h"
#include "base/text.h"
#include "config/code_texts.h"
#include "config/miscellaneous.h"
#include "config/string_mgr.h"
#include "engine/log.h"
#include "item/notices.h"
#include "item/package_manager.h"
#include "lua/event_manage.h"
#include "proto/Game_Trade.pb.h"
#include "role/creature_info.h"
#include "role/role_manager.h"
#include "widgets/dialogs/message_box_ui.h"
#include "widgets/dialogs/tips.h"
#include "widgets/scene_order.h"
#include "widgets/windows.h"

namespace {

enum Text {
    tooLittleSilver = 2007,
    notSellable = 2050,
    tooPoorToRepair = 2155,
    repaired = 2156,
    sellAllQuestion = 13044,
    tooLittleBoundSilver = 13500,
};

// The server's ids of second-hand goods lie this far above the serials by which windows know them.
constexpr uint64_t secondHandBase = 1'000'000'000;

// The number with which each group of an entry of the table Miscellaneous begins: "61#luck|62" gives 61, 62.
std::vector<int> leadingNumbers(int entry) {
    std::vector<int> numbers;
    for (const std::string& group : base::split(config::miscellaneous(entry), "|")) {
        // Empty groups are skipped, so later numbers move up: "5||7" gives 5, 7. A group that
        // doesn't begin with a number gives 0.
        if (!group.empty()) numbers.push_back(std::atoi(group.c_str()));
    }
    return numbers;
}

tagShopProto readShop(const ConfigTable::Shop& row) {
    tagShopProto shop;
    shop.m_dwShopId = row.shopid;
    shop.m_dwShopType = row.shoptype;
    shop.m_dwBind = row.bind;
    shop.m_strName = row.name;
    shop.m_bSellAll = row.usedSaleType == 1;
    for (std::string page : {row.page1name, row.page2name, row.page3name, row.page4name, row.page5name}) {
        // The table writes a line break as a backslash and an n; here it becomes a real one. Pages
        // without a name are left out.
        replace_str(page, "\\n", "\n");
        if (!page.empty()) shop.m_vecPageName.push_back(page);
    }
    for (const std::string& kind : base::split(row.usedSaleList, "#")) {
        shop.m_vecSaleType.push_back(std::atoi(kind.c_str()));
    }
    return shop;
}

bool isBagFull() {
    return PackageManager::getInstance().getBlankSpace(EICT_Bag, 0) < 0;
}

void reportFullBag() {
    raiseLuaEvent(LuaEvent::UPDATE_SHOP, "%s%i%i", "NeedEmptyBlank", 0, 0);
}

std::string saleErrorText(uint32_t code) {
    constexpr CodeTexts texts[] = {
        {1, 8, 13179},   {9, 9, 161},    {10, 10, 13187}, {11, 11, tooLittleSilver},
        {12, 12, 13188}, {13, 13, 2009}, {14, 16, 13189}};
    // A row holds the first code, the last code and the text, so code 15 falls in the row from 14
    // to 16. A code that finds no text is shown by number, as in "UnknowError: ShopMgr_40".
    if (const int text = findTextId(texts, code)) return config::text(text);
    return engine::format("UnknowError: ShopMgr_%d", static_cast<int>(code));
}

std::string durabilityText(const ItemDataInfo& item) {
    const PackageManager& items = PackageManager::getInstance();
    auto outOf = [](int64_t left, int most) { return std::to_string(left) + "/" + std::to_string(most); };
    if (item.isEquipment()) {
        const EquipTypeData& type = items.getEquipTypeData(item.m_dwTypeId);
        return outOf(type.getDurabilityLeft(item.m_nUseTimes), type.Durability);
    }
    // Ten uses with three spent give "7/10". Types without a limit on uses get no text. The
    // subtraction is done in 64 bits so that it can't overflow.
    const int uses = items.getItemTypeData(item.m_dwTypeId).UseTime;
    return uses < 1 ? "" : outOf(int64_t{uses} - item.m_nUseTimes, uses);
}

}  // namespace

ShopMgr& ShopMgr::getInstance() {
    static auto* instance = new ShopMgr;
    return *instance;
}

// Tables.

void ShopMgr::InitShop() {
    m_mapShop.clear();
    for (const auto& row : ConfigTable::ShopConfig::s_kInstance.rows())
        m_mapShop.emplace(row.shopid, readShop(row));
    readPriceCoefficients();
}

void ShopMgr::readPriceCoefficients() {
    constexpr int factorsEntry = 25, attributesAEntry = 26, attributesBEntry = 27;
    m_priceCoef = {};
    m_priceCoef.m_vecAttrIdsA = leadingNumbers(attributesAEntry);
    m_priceCoef.m_vecAttrIdsB = leadingNumbers(attributesBEntry);
    const std::vector<int> factors = leadingNumbers(factorsEntry);
    // Each factor is set only if the entry is long enough; the others keep the defaults from the
    // reset above. The fourth is a percentage, so 25 becomes 0.25.
    if (factors.size() > 0) m_priceCoef.m_fAttrCoefA = static_cast<float>(factors[0]);
    if (factors.size() > 1) m_priceCoef.m_fAttrCoefB = static_cast<float>(factors[1]);
    if (factors.size() > 2) m_priceCoef.m_fDurableCoef = static_cast<float>(factors[2]);
    if (factors.size() > 3) m_priceCoef.m_fSellRate = static_cast<float>(factors[3] / 100.0);
}

void ShopMgr::InitShopItem() {
    for (const auto& row : ConfigTable::ShopItemConfig::s_kInstance.rows()) {
        // A shop that has goods but no row of its own is created here. Goods are appended, so
        // running this again without InitShop before it would list them twice.
        tagShopProto& shop = m_mapShop[row.shopid];
        shop.m_dwShopId = row.shopid;
        shop.m_vecGoods.push_back({static_cast<uint32_t>(row.itemid), static_cast<uint32_t>(row.sellprice),
                                   static_cast<uint32_t>(row.page)});
    }
}

// Starting and stopping.

bool ShopMgr::init() {
    // Sales and purchases still waiting from before are forgotten, so that new answers aren't
    // matched with them.
    m_sales.clear();
    m_n64SecondHandSerial = 0;
    m_mapSecondHand.clear();
    m_handlers.start(this, {{ID_COMMAND_Trade_Shop_SellToNPC, &ShopMgr::onServerFeedbackFromShop},
                            {ID_COMMAND_Trade_Shop_BuyItem, &ShopMgr::OnServerBuyItemResult},
                            {ID_COMMAND_Trade_Shop_BuyEquip, &ShopMgr::OnServerBuyEquipResult},
                            {ID_COMMAND_SHOP_SCENDITEM, &ShopMgr::onServerGetAllSecondItem}});
    return true;
}

void ShopMgr::destroy() {
    m_handlers.stop();
    m_mapSecondHand.clear();
}

// The catalogue.

int ShopMgr::getShopID(int64_t npcTypeId) const {
    const auto& npc = RoleManager::getInstance().getCreatureInfo(static_cast<uint32_t>(npcTypeId));
    // Only keepers with funtype 0 lead to a shop; the others give -1.
    return npc.funtype == 0 ? npc.funid : -1;
}

const tagShopProto* ShopMgr::get_shop_data(uint32_t shopId) const {
    return base::findIn(m_mapShop, shopId);
}

bool ShopMgr::InSellType(uint32_t shopId, uint32_t saleType) const {
    const tagShopProto* shop = get_shop_data(shopId);
    if (!shop) return false;
    const std::vector<int>& kinds = shop->m_vecSaleType;
    // A shop that buys everything ignores its list of kinds. An unknown shop buys nothing.
    return shop->m_bSellAll ||
           std::find(kinds.begin(), kinds.end(), static_cast<int>(saleType)) != kinds.end();
}

// Buying and selling.

void ShopMgr::onBuyItem(int npcTypeId, int64_t npcId, int itemId, int64_t serial) {
    // Checked first. A full bag is reported to the scripts instead of by a tip.
    if (isBagFull()) return reportFullBag();
    const tagShopProto* shop = get_shop_data(getShopID(npcTypeId));
    if (!shop || itemId < 1) return;
    auto goods = std::find_if(
        shop->m_vecGoods.begin(), shop->m_vecGoods.end(),
        [&](const tagShopGoods& article) { return article.m_dwItemId == static_cast<uint32_t>(itemId); });
    // Goods the shop doesn't list, or lists at price 0, can't be bought.
    if (goods == shop->m_vecGoods.end() || goods->m_dwPrice == 0) return;
    // The shop decides which silver is taken, and only that kind is counted: with enough of the
    // other one, the purchase still stops here.
    const bool takesBound = shop->m_dwBind == 1;
    if (PackageManager::getInstance().GetCoin(takesBound ? ECT_BindSilver : ECT_Silver) < goods->m_dwPrice) {
        return showTip(takesBound ? tooLittleBoundSilver : tooLittleSilver);
    }
    SIC_Trade_Shop_C_BuyEquip request;
    request.set_npc_id(static_cast<uint32_t>(npcId));
    request.set_n64_serial(serial);
    request.set_dw_data_id(itemId);
    request.set_by_shelf(0);
    request.set_dw_safe_code(0);
    // Each request buys a single piece.
    request.set_n16_item_num(1);
    net::send(ID_COMMAND_Trade_Shop_C_BuyEquip, request);
}

void ShopMgr::onSellItem(int64_t npcId, int64_t serial) {
    PackageManager& items = PackageManager::getInstance();
    const ItemDataInfo* sold = serial > 0 ? items.getItemWithCon64(EICT_Bag, serial) : nullptr;
    if (!sold) return;
    if (items.getItemTypeData(sold->m_dwTypeId).cansell == 0) return showTip(notSellable);
    // Noted before sending, because the handler of the answer takes the serial from m_sales and
    // not from the message. The lock keeps the item from being used otherwise in the meantime.
    m_sales.add(serial);
    items.lockItemBy64(EICT_Bag, serial, true);
    SIC_Trade_Shop_C_SellToNPC request;
    request.set_npc_id(static_cast<uint32_t>(npcId));
    request.set_item_id(serial);
    net::send(ID_COMMAND_Trade_Shop_C_SellToNPC, request);
}

void ShopMgr::onServerFeedbackFromShop(const SIS_Trade_Shop_SellToNPC& answer) {
    // The item is unlocked whether the sale succeeded or failed, so this has to come before the
    // return on success.
    if (auto serial = m_sales.take()) PackageManager::getInstance().unLockItemBy64(EICT_Bag, *serial, true);
    if (answer.dw_error_code() == 0) return;
    const std::string text = saleErrorText(answer.dw_error_code());
    if (!text.empty()) item::showErrorBox(text);
}

void ShopMgr::onSellAll() {
    auto* question =
        MessageBoxUi::createWithTwoBtn("提示", config::text(sellAllQuestion).c_str(), "确定", "取消");
    // Nothing is sold yet: comfirmSellAll runs only when the player presses the first button.
    question->okPressed().connect(this, &ShopMgr::comfirmSellAll);
    widgets::Windows::getInstance().showDialog(question);
}

void ShopMgr::onServerRepair(uint32_t result) {
    constexpr uint32_t tooPoor = 168;
    // Results other than these two pass without a tip.
    if (result == 0) showTip(repaired);
    if (result == tooPoor) showTip(tooPoorToRepair);
}

// Second-hand goods.

void ShopMgr::AskAllSecondHandItem(uint32_t npcId) {
    // The old list goes at once, so goods of another keeper aren't shown while the answer is under
    // way. Keeper 0 just empties it.
    m_mapSecondHand.clear();
    if (npcId == 0) return;
    SIC_Trade_Shop_ScendHanedItem request;
    request.set_npc_id(npcId);
    net::send(ID_COMMAND_SHOP_C_SCENDITEM, request);
}

void ShopMgr::onServerGetAllSecondItem(const SIS_Trade_Shop_ScendHanedItem& message) {
    for (const st_scendHand_item& entry : message.item_list()) addSecondHandItem(entry);
}

void ShopMgr::addSecondHandItem(const st_scendHand_item& entry) {
    PackageManager& items = PackageManager::getInstance();
    ItemDataInfo item;
    if (entry.has_equip_info()) {
        items.TranslationEquipData(&entry.equip_info(), item);
    } else if (entry.has_item_info()) {
        items.TranslationItemData(&entry.item_info(), item);
    } else {
        // An entry with neither equipment nor item data is passed over.
        return;
    }
    item.m_strDurable = durabilityText(item);
    item.m_n64CostValue = items.GetSellShopPrice(&item, false);
    // Replaces the serial that the translation gave: id 1000000007 becomes 7. BuySecondHandItem
    // adds the same base again.
    item.m_n64Serial = static_cast<int64_t>(entry.item_id() - secondHandBase);

    auto [group, isNew] = m_mapSecondHand.try_emplace(item.m_dwTypeId);
    // The price belongs to the type, so it is worked out only for the first item of each group.
    if (isNew) group->second.m_n64Price = items.GetSecondHandTypePrice(item.m_dwTypeId);
    // A serial sent again overwrites its entry. What is handed on below is the entry in the map,
    // as the local item ends with this method.
    ItemDataInfo& listed = group->second.m_mapItems[item.m_n64Serial] = item;
    items.AddOtherCtrlGoodsData(listed.m_n64Serial, &listed);
}

void ShopMgr::BuySecondHandItem(int npcId, int64_t tempSerial) {
    if (isBagFull()) return reportFullBag();
    // Remembered because ClearBuySecondHandItem gets no serial and has to know which entry to
    // drop.
    m_n64SecondHandSerial = tempSerial;
    SIS_Trade_Shop_buyScendHanedItem request;
    request.set_npc_id(npcId);
    request.set_item_id(static_cast<int64_t>(tempSerial + secondHandBase));
    net::send(ID_COMMAND_SHOP_BUY_SCENDHANDITEM, request);
}

void ShopMgr::ClearBuySecondHandItem() {
    // Taken and reset in one step, so a second call finds 0 and does nothing.
    const int64_t serial = std::exchange(m_n64SecondHandSerial, 0);
    if (serial == 0) return;
    for (auto& [typeId, group] : m_mapSecondHand) {
        // A serial is looked for in each group until one holds it. Then its tip closes, the
        // scripts refresh the list once, and the search ends; if no group has it, no event is
        // raised.
        if (group.m_mapItems.erase(serial) == 0) continue;
        PackageManager::getInstance().closeTipOf(serial);
        return raiseLuaEvent(LuaEvent::UPDATE_SHOP, "%s%i%i", "UpdateSecondHandleList", 0, 0);
    }
}
