// What automatic fighting asks of the settings.
#include "role/role_manager.h"
#include "skill/auto_game_set_mgr.h"
#include "skill/skill_data.h"

namespace {

// The options of automatic picking. Those from 1 to 5 are the qualities.
enum PickOption : int {
    bestQuality = 5,
    firstLevels = 6,
    specialEquipment = 11,
    materials,
    gems,
    specialGems
};

// An option that was never set is missing from the map and counts as off, and so does one with a
// value other than 1.
bool isOn(const std::map<int, int>& options, int option) {
    auto found = options.find(option);
    return found != options.end() && found->second == 1;
}

}  // namespace

// Switching off also clears the pause code and the picking flag, so neither carries over into the
// next start. Switching on leaves both as they are.
void AutoGameSetMgr::SetAutoFight(bool on) {
    m_bAutoFight = on;
    if (on) return;
    m_iRefuseAutoCommand = RefuseAuto::none;
    m_bOpenAutoFightPickItem = false;
}

const std::vector<AutoFightSkillData>* AutoGameSetMgr::GetAutoFightSkillData(int roleType) const {
    const bool isClass = roleType >= 1 && roleType <= static_cast<int>(m_vecAutoFightSkill.size());
    return isClass ? &m_vecAutoFightSkill[roleType - 1] : nullptr;
}

void AutoGameSetMgr::setAutoFightSkillDataCDTime(int skillId, int milliseconds) {
    LocalPlayer* player = RoleManager::getInstance().getLocalPlayer();
    if (!player) return;
    // The first cool-down of a skill is stored here and a later one replaces it. The same value
    // again returns at once, which spares the search below.
    auto [known, isNew] = m_mapSkillCDTime.try_emplace(skillId, milliseconds);
    if (!isNew && std::exchange(known->second, milliseconds) == milliseconds) return;

    // A class's plain attack has the class's number as its type. Its wait doesn't follow the cool-down.
    const int type = skillTypeOf(skillId), profession = player->getRoleType();
    if (type == profession) return;
    auto& skills = m_vecAutoFightSkill[profession - 1];
    auto found = std::find_if(skills.begin(), skills.end(),
                              [&](const AutoFightSkillData& skill) { return skill.skillGroupId == type; });
    // A skill without a row in the list only has its cool-down remembered.
    if (found != skills.end()) found->wait = milliseconds;
}

bool AutoGameSetMgr::IsAutoFightPickQualityEquip(int quality) const {
    // The upper bound matters: a quality of 6 would otherwise read the option of the lowest
    // levels.
    return quality >= 1 && quality <= bestQuality && isOn(m_iAutoPick, quality);
}

bool AutoGameSetMgr::isAutoFightPickLevelEquip(int level) const {
    constexpr int lowest = 10, highest = 100, levelsPerOption = 20;
    // Each option covers levels up to a multiple of 20, hence the subtraction: level 20 gives 19 /
    // 20 = 0 and option 6, level 21 gives option 7, and level 100 gives 99 / 20 = 4 and option 10,
    // the last one before specialEquipment.
    return level >= lowest && level <= highest &&
           isOn(m_iAutoPick, firstLevels + (level - 1) / levelsPerOption);
}

bool AutoGameSetMgr::isAutoFightPickSpecialEquip() const {
    return isOn(m_iAutoPick, specialEquipment);
}

bool AutoGameSetMgr::isAutoFightPickMaterial() const {
    return isOn(m_iAutoPick, materials);
}

bool AutoGameSetMgr::isAutoFightPickGem() const {
    return isOn(m_iAutoPick, gems);
}

bool AutoGameSetMgr::isAutoFightPickSpecialGem() const {
    return isOn(m_iAutoPick, specialGems);
}
