/*
 * Builds the fixed exchange menus by NPC type and the table of forge formulas, and answers what
 * the player picks in them. Init fills the menus, doTransScript makes one current by storing its
 * key, and getOpenMenu and onSelect look the menu up again through that key, so no pointer into
 * the map is kept here. onSelect checks the choice and then shows a tip, asks for confirmation or
 * does nothing. The two maps of the forge are filled together by InitForgingFormula, independently
 * of the menus.
 */
#include "item/exchange_mgr.h"

#include <algorithm>

#include "base/lookup.h"
#include "config/tables.h"
#include "item/package_manager.h"
#include "role/occupation.h"
#include "role/role_manager.h"
#include "widgets/dialogs/message_box_ui.h"
#include "widgets/dialogs/tips.h"
#include "widgets/windows.h"

namespace {

enum Text { noRoomInBag = 161, exchangeQuestion = 2011, talkedToday = 2179, levelTooLow = 2183 };

// The types of the NPCs whose menus are treated in a way of their own.
constexpr std::array<uint32_t, 3> classTraders = {1002001, 1003001, 1009007};
constexpr std::array<uint32_t, 6> dailyTalkers = {1002012, 1002015, 1002013,
                                                  1002016, 1002014, 1002017};  // by class and sex
constexpr uint32_t traderWithHeading = 1003024, silentNpc = 1101001;

template <size_t count>
bool isOneOf(const std::array<uint32_t, count>& types, uint32_t type) {
    return std::find(types.begin(), types.end(), type) != types.end();
}

// An entry by its id and the numbers of its two texts.
ExchangeMgr::sExchange entry(int id, int text, int description) {
    return {id, config::text(text), config::text(description)};
}

ExchangeMgr::sExchange line(int text) {
    return {0, config::text(text), ""};
}

// Two entries for each class.
ExchangeMgr::Menu classMenu(int profession) {
    // An unknown profession gets an empty menu, in which onSelect accepts no index. Profession 2
    // makes first 2, and so gives the entries 10003 and 10004 with the texts 12002 and 12003.
    if (profession < 1 || profession > 3) return {};
    const int first = 2 * (profession - 1);
    return {entry(10001 + first, 12000 + first, 2020), entry(10002 + first, 12001 + first, 2020)};
}

void checkDailyTalk(const LocalPlayer& player) {
    constexpr int leastLevel = 45, dailyFlag = 13;
    // The level is checked before the flag, so a player of level 44 hears only about the level.
    if (player.getLevel() < leastLevel) return showTip(levelTooLow);
    if (player.getRoleDayClearInfo(dailyFlag) != 0) showTip(talkedToday);
}

sComposeData readFormula(const ConfigTable::ForgingFormula& row) {
    return {
        row.peifangid,
        row.ItemId,
        row.ItemNumber,
        {row.cailiao1Id, row.cailiao2Id, row.cailiao3Id, row.cailiao4Id, row.cailiao5Id},
        {row.cailiao1Number, row.cailiao2Number, row.cailiao3Number, row.cailiao4Number, row.cailiao5Number},
        row.GoldCost,
        row.Success};
}

}  // namespace

ExchangeMgr& ExchangeMgr::getInstance() {
    // Never deleted, so it stays usable while other static objects are destroyed at exit.
    static auto* instance = new ExchangeMgr;
    return *instance;
}

// Menus.

void ExchangeMgr::Init() {
    m_mapMenu.clear();
    m_mapMenu[traderWithHeading] = {line(12006), entry(10007, 12007, 2021), entry(10008, 12008, 2022),
                                    entry(10009, 12009, 2023), entry(10010, 12010, 2024)};
    m_mapMenu[1003017] =
        m_mapMenu[1009010] = {entry(10011, 12011, 2025), entry(10012, 12012, 2025), entry(10013, 12013, 2025),
                              entry(10014, 12014, 2025), entry(10015, 12015, 2025)};
    m_mapMenu[1101002] = {entry(10016, 12016, 2169), entry(10018, 12018, 2186)};
    m_mapMenu[1002018] = {entry(10019, 12019, 2295), entry(10020, 12020, 2296), entry(10021, 12021, 2297)};
    m_mapMenu[silentNpc] = {line(10082)};

    const LocalPlayer* player = localPlayer();
    // The menus below depend on class and sex, so they exist only if Init runs while there is a
    // player.
    if (!player) return;
    for (uint32_t trader : classTraders) m_mapMenu[trader] = classMenu(player->getRoleType());
    // As a size_t a negative kind becomes huge and fails the bound too, so the array is read only
    // within its six entries.
    if (const size_t kind = player->getRoleTypeWithSex(); kind < dailyTalkers.size())
        m_mapMenu[dailyTalkers[kind]] = {line(10081)};
}

void ExchangeMgr::doTransScript(uint32_t npcTypeId, uint32_t /*npcId*/) {
    if (!m_mapMenu.contains(npcTypeId)) {
        // No menu is filed under 0, so getOpenMenu then returns null. For the silent NPC without a
        // player the key stays as it was.
        m_dwCurKey = 0;
    } else if (npcTypeId != silentNpc || localPlayer()) {
        m_dwCurKey = npcTypeId;
    }
}

const ExchangeMgr::Menu* ExchangeMgr::getOpenMenu() const {
    return base::findIn(m_mapMenu, m_dwCurKey);
}

void ExchangeMgr::onSelect(uint32_t index) {
    const Menu* menu = getOpenMenu();
    const LocalPlayer* player = localPlayer();
    if (!menu || index >= menu->size() || !player || isSeatedOrTrading(*player)) return;
    // The first line of this menu is its heading and can't be chosen.
    if (index == 0 && m_dwCurKey == traderWithHeading) return;
    // This comes before the kinds of NPC are told apart, so with a full bag even a mere talk ends
    // in this tip.
    if (PackageManager::getInstance().getBlankCount(EICT_Bag) <= 0) return showTip(noRoomInBag);

    if (isOneOf(dailyTalkers, m_dwCurKey)) return checkDailyTalk(*player);
    if (!isOneOf(classTraders, m_dwCurKey)) return;
    const std::string question = config::text(exchangeQuestion) + (*menu)[index].m_strText;
    MessageBoxUi* box = MessageBoxUi::createWithTwoBtn("提示", question.c_str(), "确定", "取消");
    box->okPressed().connect(this, &ExchangeMgr::confirmTrans);
    widgets::Windows::getInstance().showDialog(box);
}

// The forge.

void ExchangeMgr::InitForgingFormula() {
    m_mapComposeMenu.clear();
    m_mapComposeData.clear();
    for (const ConfigTable::ForgingFormula& row : ConfigTable::ForgingFormulaConfig::s_kInstance.rows()) {
        m_mapComposeData.emplace(row.peifangid, readFormula(row));
        // emplace returns the existing menu if the type is known, so the rows of a type gather in
        // one menu, which keeps the name from its first row.
        const auto menu =
            m_mapComposeMenu.emplace(row.TypeID, sComposeMenu{row.TypeID, row.TypeName, {}}).first;
        menu->second.m_vecFormulaIds.push_back(row.peifangid);
    }
}

const sComposeData* ExchangeMgr::getComposeData(int formulaId) const {
    return base::findIn(m_mapComposeData, formulaId);
}

void ExchangeMgr::onProduce(uint32_t result) {
    constexpr uint32_t bagIsFull = 28;
    if (result == bagIsFull) return showTip(noRoomInBag);
    // A result of 0 shows nothing. Other codes appear as signed numbers, so 4294967295 reads as
    // -1.
    if (result != 0) showTip(std::to_string(static_cast<int>(result)));
}
