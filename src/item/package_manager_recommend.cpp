// New equipment that is better than what the player wears. Only the rank of its type counts.
#include <algorithm>

#include "item/package_manager.h"
#include "item/stall_mgr.h"
#include "lua/event_manage.h"
#include "role/occupation.h"
#include "role/role_manager.h"
#include "widgets/cpp_lua.h"
#include "widgets/windows.h"

namespace {

constexpr const char* NewEquipTipUI = "QXNewEquipTipUI";

bool isBusy(const LocalPlayer& player) {
    return isSeatedOrTrading(player) || StallMgr::getInstance().IsBeginStalling();
}

bool isTipOpen() {
    return CppLua::getInstance().GetUsedLayerID(NewEquipTipUI) != 0;
}

}  // namespace

// Deciding.

void PackageManager::AddNewEquipInfo(int64_t serial) {
    const LocalPlayer* player = RoleManager::getInstance().getLocalPlayer();
    const ItemDataInfo* item = getItemWithCon64(EICT_Bag, serial);
    // Only what lies in the bag is recommended, and nothing at all while the player is seated,
    // trading or keeping a stall.
    if (!player || isBusy(*player) || !item) return;
    const auto position = static_cast<int16_t>(getEquipTypeData(item->m_dwTypeId).PosIndex);
    const bool isPaired = EquipPos::firstOfPair(position) >= 0;
    // A successful call has already entered the serial in m_mapRecommend, by position. What
    // follows adds it to m_vecRecommend, and only then touches the window.
    if (!(isPaired ? DoBetterMyEquip2(item, position) : DoBetterMyEquip1(item, position))) return;
    AddNewEquip(serial);
    ShowNewEquip(serial);
}

// Answers from the candidate's side: rank 5 against a worn 3 gives 1, equal ranks 0, a lower one
// -1. No candidate gives -1, even if nothing is worn; any candidate beats an empty place.
int PackageManager::IsBetterEquip(const ItemDataInfo* worn, const ItemDataInfo* candidate) const {
    if (!candidate) return -1;
    if (!worn) return 1;
    const int wornRank = getEquipTypeData(worn->m_dwTypeId).RankIndex;
    const int rank = getEquipTypeData(candidate->m_dwTypeId).RankIndex;
    return (rank > wornRank) - (rank < wornRank);
}

// What is recommended for a position, as long as it lies in the bag.
ItemDataInfo* PackageManager::getRecommended(int16_t position) {
    // The map may still hold the serial of an item that has left the bag, or the 0 of a withdrawn
    // one. Looking it up in the bag each time makes an item that has left count as no
    // recommendation.
    auto found = m_mapRecommend.find(position);
    return found == m_mapRecommend.end() ? nullptr : getItemWithCon64(EICT_Bag, found->second);
}

// The item must beat both what is worn and what is recommended. An equal rank is not enough: with
// 3 worn and 5 recommended, another 5 is turned down.
int PackageManager::DoBetterMyEquip1(const ItemDataInfo* item, int16_t position) {
    if (IsBetterEquip(getWorn(position), item) != 1 || IsBetterEquip(getRecommended(position), item) != 1)
        return 0;
    m_mapRecommend[position] = item->m_n64Serial;
    return 1;
}

// Finds the better of two places for things worn in pairs, whose positions follow each other. A
// place is filled only if the item beats what is worn there, and a free place goes before one with
// a recommendation.
int PackageManager::DoBetterMyEquip2(const ItemDataInfo* item, int16_t position) {
    const auto first = static_cast<int16_t>(EquipPos::firstOfPair(position));
    const auto second = static_cast<int16_t>(first + 1);
    if (first < 0) return 0;
    // With ranks 5 and 3 worn, an item of rank 4 can only go to the second place.
    if (IsBetterEquip(getWorn(first), item) != 1) return DoBetterMyEquip1(item, second);
    // The item beats the first worn piece here. If it doesn't beat the second, or nothing is
    // recommended for the first, the first place is the one to try.
    if (IsBetterEquip(getWorn(second), item) != 1 || !getRecommended(first))
        return DoBetterMyEquip1(item, first);
    if (!getRecommended(second)) return DoBetterMyEquip1(item, second);

    // Two are recommended already: the weaker one gives way.
    const ItemDataInfo* stronger = getRecommended(first);
    const ItemDataInfo* weaker = getRecommended(second);
    // A result of 1 means that the one called weaker has the higher rank, so the names are
    // exchanged. At equal ranks the second place's item gives way.
    if (IsBetterEquip(stronger, weaker) == 1) std::swap(stronger, weaker);
    if (IsBetterEquip(weaker, item) != 1) return 0;
    // Both places are written, since the stronger one may come from the second. With 4 and 6
    // recommended and an item of rank 5, the 6 moves to the first place, the 5 takes the second
    // and the 4 drops out.
    m_mapRecommend[first] = stronger->m_n64Serial;
    m_mapRecommend[second] = item->m_n64Serial;
    return 1;
}

// The lists.

void PackageManager::AddNewEquip(int64_t serial) {
    // Removed first, so that a serial stands in the list once, and at its end.
    DelNewEquip(serial);
    m_vecRecommend.push_back(serial);
}

void PackageManager::DelNewEquip(int64_t serial) {
    std::erase(m_vecRecommend, serial);
}

int PackageManager::DelBestEquipRecommend(int64_t serial) {
    for (const auto& [position, recommended] : m_mapRecommend) {
        // A withdrawn position keeps a 0, which must not match a serial of 0.
        if (recommended <= 0 || recommended != serial) continue;
        // The int16_t overload is meant, which takes a position; the int64_t one takes a serial.
        // The argument's type alone decides, so keep it exact.
        DelBestEquipRecommend(position);
        return 1;
    }
    return 0;
}

void PackageManager::DelBestEquipRecommend(int16_t position) {
    auto found = m_mapRecommend.find(position);
    // The entry stays in the map with serial 0, and the old serial goes from the list as well, so
    // both agree.
    if (found != m_mapRecommend.end()) DelNewEquip(std::exchange(found->second, 0));
}

void PackageManager::ClearAllEquipRecommend() {
    m_mapRecommend.clear();
    m_vecRecommend.clear();
}

void PackageManager::withdrawRecommendation(int64_t serial) {
    // The window is told only if something was withdrawn. announceMove calls this for what has
    // just been put on.
    if (!m_vecRecommend.empty() && DelBestEquipRecommend(serial)) UpdateNewEquip();
}

// The window.

void PackageManager::ShowNewEquip(int64_t serial) {
    const ItemDataInfo* item = getItemWithCon64(EICT_Bag, serial);
    if (!item || !item->isEquipment()) return;
    // An open window is only told to refresh; loading its script is for when it is closed.
    if (isTipOpen()) {
        UpdateNewEquip();
    } else {
        G_LoadLuaFileForce(NewEquipTipUI, "", "", NewEquipTipUI);
    }
}

void PackageManager::UpdateNewEquip() {
    if (isTipOpen()) raiseLuaEvent(LuaEvent::UPDATE_NEW_EQUIP_TIP, "");
}

void PackageManager::CloseNewEquip() {
    widgets::Windows::getInstance().remove(NewEquipTipUI);
}
