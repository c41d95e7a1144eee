// The role's settings for items: which are named on the ground, and which are picked up.
#include "base/lookup.h"
#include "base/settings.h"
#include "base/text.h"
#include "item/ground_item_manager.h"
#include "item/item_type_data.h"
#include "item/package_manager.h"
#include "skill/auto_game_set_mgr.h"

// The file lists the types whose flag is off.
static constexpr std::pair<const char*, int AutoItemData::*> savedFlags[] = {
    {"AutoItemForbidTake", &AutoItemData::iTakeUp}, {"AutoItemForbidShow", &AutoItemData::iShowName}};

// Text that doesn't begin with a number gives 0, and whatever follows the digits is ignored:
// "12abc" gives 12.
static uint32_t numberOf(const std::string& text) {
    return static_cast<uint32_t>(std::strtoll(text.c_str(), nullptr, 10));
}

uint32_t AutoGameSetMgr::findItemType(const std::string& numberOrKeyName) {
    // A number is taken as it is, without a check that such a type exists. Other text, "0"
    // included, is looked up as a key name, and 0 means that nothing was found.
    if (const uint32_t number = numberOf(numberOrKeyName); number != 0 || numberOrKeyName.empty())
        return number;
    const ItemTypeData* type = PackageManager::getInstance().getPackateForKey(numberOrKeyName);
    return type ? type->TypeId : 0;
}

void AutoGameSetMgr::showItemNames() const {
    GroundItemManager::getInstance().updateShowName();
}

// The types must be entered before the saved flags are read, because setItemFlag passes over types
// that aren't in the map. The map is built anew, so changes that weren't saved are lost.
void AutoGameSetMgr::readPickFilter() {
    m_mapAutoItemData.clear();
    for (const auto& [typeId, type] : PackageManager::getInstance().getMapPackage()) {
        if (type->IsShowIn == 1) m_mapAutoItemData[typeId] = {typeId, type->Type, type->Name};
    }
    for (const auto& [key, flag] : savedFlags) {
        for (const std::string& piece :
             base::split(AutoGameCfg::getInstance().getString(m_strSection, key, ""), ",")) {
            setItemFlag(numberOf(piece), flag, 0);
        }
    }
}

// The setters change memory alone; this is what writes their result to the file.
void AutoGameSetMgr::SaveAutoItemData() {
    AutoGameCfg& file = AutoGameCfg::getInstance();
    for (const auto& [key, flag] : savedFlags) {
        std::string text;
        for (const auto& [typeId, item] : m_mapAutoItemData) {
            // With the flag off for types 101 and 205 the text becomes "101,205". If none is off
            // it is empty, which replaces an older list.
            if (item.*flag == 0) text += (text.empty() ? "" : ",") + std::to_string(typeId);
        }
        file.setString(m_strSection, key, text);
    }
    file.setInt(m_strSection, "AutoItemDiySet", 1);
    file.flush();
}

// The pointer to member lets both flags share this code. Unknown types are ignored rather than
// added, since a new entry would turn up in GetAutoItemList.
void AutoGameSetMgr::setItemFlag(uint32_t typeId, int AutoItemData::*flag, int value) {
    const auto found = m_mapAutoItemData.find(typeId);
    if (found != m_mapAutoItemData.end()) found->second.*flag = value;
}

void AutoGameSetMgr::SetAutoItemShowName(uint32_t typeId, int value) {
    setItemFlag(typeId, &AutoItemData::iShowName, value);
    showItemNames();
}

void AutoGameSetMgr::SetAutoItemTakeUp(uint32_t typeId, int value) {
    setItemFlag(typeId, &AutoItemData::iTakeUp, value);
}

const AutoItemData* AutoGameSetMgr::GetAutoItemData(uint32_t typeId) const {
    return base::findIn(m_mapAutoItemData, typeId);
}

// A type that isn't in the settings is not named, though IsAutoItemTakeUp lets it be picked up.
bool AutoGameSetMgr::IsAutoItemShowName(uint32_t typeId) const {
    const AutoItemData* item = GetAutoItemData(typeId);
    return item && item->iShowName == 1;
}

// The missing entry counts as yes here, so types that the player can't set are still picked up.
bool AutoGameSetMgr::IsAutoItemTakeUp(uint32_t typeId) const {
    const AutoItemData* item = GetAutoItemData(typeId);
    return !item || item->iTakeUp == 1;
}

// The result refers to a member that the next call overwrites, so a caller who needs it longer
// must copy it. Category -1 stands for all, and an empty text matches each name.
const std::vector<uint32_t>& AutoGameSetMgr::GetAutoItemList(int category, const std::string& text) {
    m_vecAutoItemList.clear();
    for (const auto& [typeId, item] : m_mapAutoItemData) {
        if (category != -1 && item.iType != category) continue;
        if (item.strName.find(text) != std::string::npos) m_vecAutoItemList.push_back(typeId);
    }
    return m_vecAutoItemList;
}
