// Putting equipment on and taking it off, mounts, and what the server says about them.
#include "config/code_texts.h"
#include "item/notices.h"
#include "item/package_manager.h"
#include "lua/event_manage.h"
#include "proto/Game_Package.pb.h"
#include "role/role_manager.h"
#include "social/chat_mgr.h"
#include "widgets/dialogs/tips.h"

namespace {

// Numbers of entries in the game's text table, not error codes of the server.
enum Text {
    wrongSex = 2019,
    wornOut = 2053,
    exploitsGained = 2125,
    exploitsLost = 2127,
    luckUnchanged = 2133,  // text 2132 tells of a gain, 2134 of a loss
};

// Error codes of the server, shared by the answers to putting on and taking off.
constexpr uint32_t cannotBeTakenOff = 179, paralysed = 180;

void showEquipError(uint32_t error) {
    // Each row is the first and last error code and the text for them: 176 lies within 175 to 178
    // and gives 6013. A code in no row gives 0 and no tip, which is why 179, with its own words,
    // leads to just one tip.
    constexpr CodeTexts texts[] = {{9, 9, 2017},     {10, 10, wrongSex}, {11, 11, 2018},
                                   {100, 100, 6012}, {102, 102, 2051},   {175, 178, 6013}};
    if (const int text = findTextId(texts, error)) showTip(text);
    if (error == cannotBeTakenOff) showTip("该装备无法脱下");
}

void announceMount(int64_t serial, bool isMount) {
    raiseLuaEvent(LuaEvent::UPDATE_HORSE_EVENT, "%s%s%i", "UseHorse", std::to_string(serial),
                  isMount ? 1 : 0);
}

}  // namespace

// Positions.

ItemDataInfo* PackageManager::getWorn(int position) {
    const auto [kind, slot] = EquipPos::placeOf(position);
    return getItemWithConIndex(kind, slot);
}

ItemDataInfo* PackageManager::getWornAtPosIndex(int posIndex) {
    // The number secondSet has two readings: a slot of EICT_Equip, or the first slot of the second
    // set. This method takes the first, while getWorn leaves the choice to placeOf.
    return posIndex == EquipPos::secondSet ? getItemWithConIndex(EICT_Equip, posIndex) : getWorn(posIndex);
}

void PackageManager::setLockOfWorn(int position, bool locked) {
    const auto [kind, slot] = EquipPos::placeOf(position);
    setLockAt(kind, slot, locked, true);
}

void PackageManager::SetEquipChangeMode(int mode) {
    // Other values are ignored and the mode stays as it was.
    if (mode == 0 || mode == 1) m_nEquipChangeMode = mode;
}

bool PackageManager::IsAllowEffctEquipPos(int position) const {
    // A search, not an index, so that asking about an unknown position adds no entry.
    auto found = m_mapAllowEffectPos.find(position);
    return found != m_mapAllowEffectPos.end() && found->second > 0;
}

const std::vector<int>& PackageManager::GetAllEquipPos() const {
    // The numbers have gaps, so positions can't be walked with a simple counter. The static list
    // lives as long as the program, which keeps the returned reference valid.
    static const std::vector<int> positions = {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 24, 25, 100, 101};
    return positions;
}

// Of a pair of positions (such as the rings) the free one is chosen. When both are taken it is that of the
// weaker piece, or else the two alternate.
int PackageManager::choosePosition(int position, bool byRank) {
    const int first = EquipPos::firstOfPair(position), second = first + 1;
    // A negative answer means that the position belongs to no pair and is used as it is.
    if (first < 0) return position;
    if (!getWorn(first)) return first;
    if (!getWorn(second)) return second;
    if (byRank || m_nEquipChangeMode == 0) {
        // Above 0 the second piece is the better one, so the first gives way; below 0 it is the
        // other way round. Equal pieces fall through to the alternation.
        const int secondIsBetter = IsBetterEquip(getWorn(first), getWorn(second));
        if (secondIsBetter != 0) return secondIsBetter > 0 ? first : second;
    }
    bool& replacesSecond = m_replacesSecond[first];
    // The exchange hands back the old value and stores its opposite. From false, the calls answer
    // first, second, first and so on. Each pair keeps its own turn, and choices made by a free
    // position or by rank don't use it up.
    return std::exchange(replacesSecond, !replacesSecond) ? second : first;
}

// Requests.

int PackageManager::changEquip(int64_t serial, bool byRank) {
    const ItemDataInfo* item = getItemWithCon64(EICT_Bag, serial);
    // Answers 0 when the bag has no such item. The 1 below means that the item was found, not that
    // it is worn: equipFrom may still decline, and the server decides last.
    if (!item) return 0;
    playSoundEffect(item->m_dwTypeId, ItemSound::use);
    const int position = getEquipTypeData(item->m_dwTypeId).PosIndex;
    if (position == EquipPos::mount) {
        equipRide(serial);
    } else {
        equipFrom(EICT_Bag, item->m_n16Index, choosePosition(position, byRank));
    }
    return 1;
}

void PackageManager::equipFrom(int kind, int16_t slot, int position) {
    const ItemDataInfo* item = getItemWithConIndex(kind, slot);
    if (!item || !item->isEquipment()) return;
    const LocalPlayer* player = RoleManager::getInstance().getLocalPlayer();
    // The check spares a request the player's sex rules out. It covers equipment from the main
    // bag; without a local player it is skipped.
    if (kind == EICT_Bag && player && getItemTypeData(item->m_dwTypeId).Type == ItemKind::equipment) {
        const int sex = getEquipTypeData(item->m_dwTypeId).Sex;
        if (sex != EquipTypeData::anySex && sex != player->getSex()) return showTip(wrongSex);
    }
    requestEquip(kind, *item, position);
}

void PackageManager::roleGetEquip(const ItemDataInfo* item, int position) {
    // The item must lie in the main bag, because its index is locked there. The sex is not
    // compared on this path.
    if (item && item->isEquipment()) requestEquip(EICT_Bag, *item, position);
}

void PackageManager::requestEquip(int kind, const ItemDataInfo& item, int position) {
    SIC_Package_C_OnEquip request;
    request.set_e_posdst(position);
    request.set_n64_serial(item.m_n64Serial);
    net::send(ID_COMMAND_Package_C_OnEquip, request);
    // The server's answer is read for the serial alone, so the target position is kept here for
    // onEquipResult to unlock after a refusal.
    m_mapEquipWait[item.m_n64Serial] = position;
    // Source and target are both locked, so that neither changes while the answer is awaited.
    lockItemByIndex(kind, item.m_n16Index, true);
    setLockOfWorn(position, true);
}

void PackageManager::requestUnequip(int destination, int16_t position, int16_t to) {
    if (destination != EICT_Bag && destination != EICT_Bag3) return;
    const ItemDataInfo* item = getWorn(position);
    // The target slot must be free; taking off never swaps two pieces.
    if (!item || getItemWithConIndex(destination, to)) return;
    playSoundEffect(item->m_dwTypeId, ItemSound::putdown);
    SIC_Package_C_OnUnequip request;
    request.set_n_bagpos(to);
    request.set_n64_serial(item->m_n64Serial);
    request.set_e_posdst(position);
    net::send(ID_COMMAND_Package_C_OnUnequip, request);
    setLockOfWorn(position, true);
    updateUiWithConType(destination, to);
}

void PackageManager::equipRide(int64_t serial) {
    const ItemDataInfo* horse = getItemWithCon64(EICT_Horse, serial);
    // A lock means that a request for this mount is still under way, so a second one isn't sent.
    if (!horse || horse->m_bLock) return;
    const LocalPlayer* player = RoleManager::getInstance().getLocalPlayer();
    // Riding can't begin before the mount is on. The wish is kept until onEquipRide takes it and
    // sends BeginRide once.
    if (player && player->isRider()) m_bRidePending = true;
    lockItemBy64(EICT_Horse, serial, false);
    SIC_Package_C_Equip_ride request;
    request.set_n64_itemid(serial);
    net::send(ID_COMMAND_Package_C_Equip_ride, request);
}

void PackageManager::unEquipRide(int64_t serial) {
    // A worn mount is looked up in EICT_Equip, no longer in EICT_Horse.
    const ItemDataInfo* horse = getItemWithCon64(EICT_Equip, serial);
    if (!horse || horse->m_bLock) return;
    lockItemBy64(EICT_Equip, serial, true);
    SIC_Package_C_UnEquip_ride request;
    request.set_n64_itemid(serial);
    net::send(ID_COMMAND_Package_C_UnEquip_ride, request);
}

// Answers. The items themselves move by a message of their own; these release what a refusal leaves locked.

void PackageManager::onEquipResult(const SIS_Package_OnEquipResult& message) {
    constexpr int64_t keepsGathering = 20100002;
    const int64_t serial = message.n64_serial();
    // Taken out whatever the answer is, so that no settled request stays in the map. It is empty
    // if this client didn't record one.
    const auto waiting = m_mapEquipWait.extract(serial);
    showEquipError(message.dw_error());
    if (message.dw_error() != 0) {
        // The container the item came from wasn't recorded, so each one is tried.
        for (const auto& [kind, container] : m_containers) unLockItemBy64(kind, serial, true);
        if (waiting) setLockOfWorn(waiting.mapped(), false);
        // A refused change doesn't interrupt gathering.
        return;
    }
    LocalPlayer* player = RoleManager::getInstance().getLocalPlayer();
    if (player && serial != keepsGathering) player->StopGather();
}

void PackageManager::onUnEquipItem(const SIS_Package_OnUnequipResult& message) {
    // Success needs nothing here, as the piece itself arrives in the bag by another message.
    if (message.dw_error() == 0) return;
    for (int kind : {EICT_Equip, EICT_Equip2}) unLockItemBy64(kind, message.n64_serial(), true);
    if (message.dw_error() == paralysed) showTip("您处于麻痹中，不能更换装备。");
    if (message.dw_error() == cannotBeTakenOff) showTip("该装备不可脱下");
}

void PackageManager::onEquipRide(const SIS_Package_EquipRide& message) {
    if (const int error = message.dw_error()) {
        showTip("ID_COMMAND_Package_EquipRide Error: " + std::to_string(error));
        unLockItemBy64(EICT_Horse, message.n64_serial(), false);
    }
    // Position 0 redraws all worn slots.
    UpdateLuaEquip(0);
    announceMount(message.n64_serial(), true);
    if (std::exchange(m_bRidePending, false)) net::send(ID_COMMAND_WORD_C_BeginRide);
}

void PackageManager::onUnEquipRide(const SIS_Package_UnEquipRide& message) {
    if (const int error = message.dw_error()) {
        showTip("ID_COMMAND_Package_UnEquipRide Error: " + std::to_string(error));
        unLockItemBy64(EICT_Equip, message.n64_serial(), true);
    }
    UpdateLuaEquip(0);
    announceMount(message.n64_serial(), false);
}

// News.

void PackageManager::onEquipDurabilityChange(const SIS_Package_DurabilityChange& message) {
    ItemDataInfo* item = getItemWith64(message.n64_serial());
    if (!item) return;
    // The number replaces the old one and isn't added to it. It is stored first, so that the
    // durability below is worked out from the new value.
    item->m_nUseTimes = message.n_attacktimes();
    const EquipTypeData& type = getEquipTypeData(item->m_dwTypeId);
    // The same limit as the red warning: with a Durability of 50 the tip comes at 4 but not at 5.
    if (type.getShownDurability(item->m_nUseTimes) < type.Durability * 0.1)
        showTip(item::textWith(wornOut, type.Name));
}

void PackageManager::onEquipLuckChange(const SIS_Package_EquipLuckChangeShow& message) {
    const int change = message.i_changeluck();
    if (message.dw_error() != 0 || change < -1 || change > 1) return;
    // The three texts run against the sign of the change: +1 gives 2133 - 1 = 2132, the gain, and
    // -1 gives 2134, the loss. The check above keeps other changes from reaching unrelated texts.
    showTip(item::textWith(luckUnchanged - change, std::to_string(message.i_curluck())));
}

void PackageManager::onExploitsChange(const SIS_Package_exploits& message) {
    LocalPlayer* player = RoleManager::getInstance().getLocalPlayer();
    if (!player) return;
    // Set before the labels are refreshed, so that they can show the new honor.
    player->setAttribute(Attribute::honor, message.n_curexploits());
    UpdatePlayerCapital();
    const int change = message.n_changeexploits();
    ChatMgr::getInstance().addSystemLine(
        item::textWith(change >= 0 ? exploitsGained : exploitsLost, item::magnitudeText(change)));
}
