/*
 * Holds the settings of the player's character in memory and keeps them in step with the
 * character's section of the settings file. ReadData builds them in layers: built-in defaults,
 * then the Setting table, then the saved values, each overwriting the one before. A setter changes
 * memory first, then writes the file and flushes it; a switch is then also applied to the
 * creatures, the joystick or the map. All reading and writing shares m_strSection, which names the
 * character only after ReadData has found its id.
 */
#include "skill/auto_game_set_mgr.h"

#include "base/settings.h"
#include "base/text.h"
#include "engine/log.h"
#include "lua/event_manage.h"
#include "map/map_manager.h"
#include "role/role_manager.h"
#include "skill/skill_data.h"

// The switches that exist without a row in Setting.
static constexpr int firstOn[] = {GameSwitch::playerNames,  GameSwitch::combatNumbers,
                                  GameSwitch::hitAction,    GameSwitch::deathAnimation,
                                  GameSwitch::hideWings,    GameSwitch::itemShine,
                                  GameSwitch::guildNames,   GameSwitch::attributeChangeEvent,
                                  GameSwitch::monsterNames, GameSwitch::playerNameLight,
                                  GameSwitch::tapToMove,    GameSwitch::joystickFixed};
static constexpr int firstOff[] = {GameSwitch::simpleMonsters,      GameSwitch::ownNameLight,
                                   GameSwitch::thrustAnimation,     GameSwitch::simplePlayers,
                                   GameSwitch::hideTitles,          GameSwitch::deathMarkType,
                                   GameSwitch::hideSpecialNumbers,  GameSwitch::pickEverything,
                                   GameSwitch::showAllItemNames,    GameSwitch::shout,
                                   GameSwitch::firstShoutLine,      GameSwitch::firstShoutLine + 1,
                                   GameSwitch::firstShoutLine + 2,  GameSwitch::shoutSound,
                                   GameSwitch::chatFilter,          GameSwitch::autoReply,
                                   GameSwitch::protectionValueType, GameSwitch::moveLock,
                                   GameSwitch::joystickUnbounded,   GameSwitch::mapScale,
                                   GameSwitch::hidePlayers,         GameSwitch::hidePickPets};
// Those that only the scripts read; the client gives them no meaning, and so no name.
static constexpr int scriptsFirstOn[] = {2, 3, 14, 16, 17, 18, 19, 20, 21};
static constexpr int scriptsFirstOff[] = {9, 32, 33, 34};

// Serves both as the default and as the lower limit of the shout interval.
static constexpr int shortestShoutInterval = 15;  // seconds
// Skill rows from this ID on get a switch of their own, under the number of their type;
// isSkillSwitchedOff uses the same limit.
static constexpr int firstClassSkillId = 1'000'000;
static constexpr int pickOptions = 15;
static constexpr int warriorsShortestWait = 2000;  // milliseconds

// Part of the keys in saved files: with another prefix, the switches that players have already
// saved would no longer be found.
static constexpr std::string_view switchPrefix = "EAutoGameFnc_";

static std::string switchKey(int number) {
    return std::string(switchPrefix) + std::to_string(number);
}

static std::string pickKey(int option) {
    // Option 3 is saved as m_iAutoPick_3.
    return engine::format("m_iAutoPick_%d", option);
}

static int allowedValue(int number, int value) {
    // Only the shout interval is limited: 5 becomes 15, and 40 stays 40.
    return number == GameSwitch::shoutInterval ? std::max(value, shortestShoutInterval) : value;
}

static int valueOr(const std::map<int, int>& values, int key, int fallback) {
    // Looks up with find, because operator[] would add a missing key, and a missing key means
    // something else than a stored 0.
    const auto found = values.find(key);
    return found == values.end() ? fallback : found->second;
}

AutoGameSetMgr& AutoGameSetMgr::getInstance() {
    static auto* instance = new AutoGameSetMgr;
    return *instance;
}

void AutoGameSetMgr::Reset() {
    // Back to the bare prefix, to which ReadData appends the character's id. Without this, a
    // second load would append a second id and read a section that doesn't exist.
    m_strSection = "Secret_";
    m_mapAutoGameFnc.clear();
    m_mapOpenSkill.clear();
    for (int number : firstOn) m_mapAutoGameFnc[number] = 1;
    for (int number : firstOff) m_mapAutoGameFnc[number] = 0;
    for (int number : scriptsFirstOn) m_mapAutoGameFnc[number] = 1;
    for (int number : scriptsFirstOff) m_mapAutoGameFnc[number] = 0;
    m_mapAutoGameFnc[GameSwitch::shoutInterval] = shortestShoutInterval;
    m_vecBaoHuData = {};
    m_fProtectHPTime = m_fProtectMPTime = 0;
    m_iPKMode = -1;
    m_iTalkCountdown = m_iTalkLastLine = 0;
    m_iAutoPick.clear();
    m_vecAutoFightSkill = {};
    m_mapSkillCDTime.clear();
    m_iRefuseAutoCommand = RefuseAuto::none;
    m_bPetAutoFilterPick = m_bOpenAutoFightPickItem = false;
}

// Loading.

void AutoGameSetMgr::ReadData() {
    // Must come first: the section name and the lists of fighting skills are appended to below and
    // would otherwise grow with each load.
    Reset();
    for (const auto& skill : ConfigTable::SkillDataConfig::s_kInstance.rows()) {
        // -1 means that nobody has chosen yet, which differs from switched off. A saved value
        // replaces it later in readSwitches.
        if (skill.ID >= firstClassSkillId) m_mapAutoGameFnc[skillTypeOf(skill.ID)] = -1;
    }
    const int64_t roleId = RoleManager::getInstance().getLocalPlayerID();
    // Without a character there is no section to read. The defaults and the -1 of the skills are
    // in place by now, but the Setting table isn't applied either.
    if (roleId < 1) return;
    m_strSection += std::to_string(roleId);

    const AutoGameCfg& file = AutoGameCfg::getInstance();
    readSwitches();
    readProtection();
    m_iLianGongState = file.getInt(m_strSection, "Skill_LianGongState", 0);
    readOpenSkills();
    readPickFilter();
    m_vecKeySet.clear();
    m_mapKeyFunc.clear();
    readTexts();
    for (int option = 0; option < pickOptions; ++option) {
        m_iAutoPick[option] = file.getInt(m_strSection, pickKey(option), 0);
    }
    MapManager::getInstance().UpdateJoyStickSet();
    // Reads the map scale from the switches, so readSwitches must have run before.
    applyMapScale();
    readAutoFightSkills();
}

void AutoGameSetMgr::readSwitches() {
    for (const auto& row : ConfigTable::SettingConfig::s_kInstance.rows())
        m_mapAutoGameFnc[row.key] = row.value;
    const AutoGameCfg& file = AutoGameCfg::getInstance();
    for (const std::string& key : file.getKeys(m_strSection)) {
        if (!key.starts_with(switchPrefix)) continue;
        const int number = static_cast<int>(std::strtoll(key.c_str() + switchPrefix.size(), nullptr, 10));
        // Accepts a key only if its number gives the same key again. EAutoGameFnc_07 is read as 7,
        // whose key is EAutoGameFnc_7, so it is skipped, as is a key with letters after the
        // digits.
        if (key == switchKey(number)) m_mapAutoGameFnc[number] = file.getInt(m_strSection, key, 0);
    }
    // Runs after both sources, so a shout interval that is too short is raised whether it came
    // from the table or from the file.
    for (auto& [number, value] : m_mapAutoGameFnc) value = allowedValue(number, value);
}

// "10101,-10102,": on and off.
void AutoGameSetMgr::readOpenSkills() {
    for (const std::string& piece :
         base::split(AutoGameCfg::getInstance().getString(m_strSection, "OpenSkill", ""), ",")) {
        const int64_t entry = std::strtoll(piece.c_str(), nullptr, 10);
        // An empty piece or one without digits is read as 0 and dropped here. The lower limit
        // leaves out INT32_MIN, whose positive counterpart doesn't fit an int.
        if (entry == 0 || entry < -INT32_MAX || entry > INT32_MAX) continue;
        // The sign carries the state and the rest the type: -10102 stores 0 for type 10102.
        m_mapOpenSkill[static_cast<int>(std::abs(entry))] = entry > 0;
    }
}

// A warrior's blows have no wait of their own, and the other skills none shorter than two seconds.
static int warriorWait(const ConfigTable::AutoFight& row) {
    const int type = row.skillGroupId;
    if (type == SkillType::plainAttack || type == SkillType::halfMoon || type == SkillType::thrust) return 0;
    // A wait of 800 becomes 2000 and one of 3000 stays. Zero and negative values are kept as they
    // are and not raised to the minimum.
    return row.wait > 0 ? std::max(row.wait, warriorsShortestWait) : row.wait;
}

void AutoGameSetMgr::readAutoFightSkills() {
    for (const auto& row : ConfigTable::AutoFightConfig::s_kInstance.rows()) {
        // Jobs count from 1 and the lists from 0, so job 1 fills list 0. Rows for a job without a
        // list are skipped, which keeps the index in range.
        if (row.job < 1 || row.job > std::ssize(m_vecAutoFightSkill)) continue;
        m_vecAutoFightSkill[row.job - 1].push_back(
            {row.priority, row.skillGroupId, row.skillStrategy, row.runStrategy, row.errorPosition,
             row.errorCast, row.notOptimal, row.job == 1 ? warriorWait(row) : row.wait});
    }
    // Smaller priority numbers come first, and skills of equal priority keep the order of the
    // table.
    for (auto& skills : m_vecAutoFightSkill)
        std::ranges::stable_sort(skills, {}, &AutoFightSkillData::priority);
}

// Switches.

int AutoGameSetMgr::GetAutoGameFunEvent(int number) const {
    // -1 tells the caller that the number is unknown, whereas 0 is a switch that is off.
    return valueOr(m_mapAutoGameFnc, number, -1);
}

// The plain blows have the types 1 to 3, and those are the numbers of other switches.
bool AutoGameSetMgr::isSkillSwitchedOff(int type) const {
    // Only a stored 0 counts as off. A skill that is still at -1, or has no entry, may be used.
    return type >= skillTypeOf(firstClassSkillId) && GetAutoGameFunEvent(type) == 0;
}

int AutoGameSetMgr::switchOr0(int number) const {
    // For callers to whom a missing switch and one that is off are the same.
    return valueOr(m_mapAutoGameFnc, number, 0);
}

void AutoGameSetMgr::SetAutoGameFunEvent(int number, int value) {
    // The limited value is the one that is stored, saved and applied: setting the shout interval
    // to 5 gives 15 in all three places. The map is changed before applySwitch runs, because
    // applyMapScale takes its choice from the map and not from the argument.
    value = m_mapAutoGameFnc[number] = allowedValue(number, value);
    AutoGameCfg::getInstance().setInt(m_strSection, switchKey(number), value);
    AutoGameCfg::getInstance().flush();
    applySwitch(number, value);
}

void AutoGameSetMgr::applySwitch(int number, int value) {
    RoleManager& roles = RoleManager::getInstance();
    // Just 1 counts as on. The two cases at the end, which hide creatures, compare with 0 instead,
    // so there a value of 2 hides as well.
    const bool on = value == 1;
    switch (number) {
        case GameSwitch::playerNames:
            return roles.showPlayerNames(on);
        case GameSwitch::hideWings:
            // The switch says hide and the call says show, so the value is turned round, as it is
            // for the titles.
            return roles.setWing(!on);
        case GameSwitch::simpleMonsters:
            return roles.SetRoleSingleView(eCreatureType::monster, on);
        case GameSwitch::ownNameLight:
            if (Role* own = roles.getLocalPlayer()) own->showNameLight(on);
            return;
        case GameSwitch::guildNames:
            return roles.showGuildNames(on);
        case GameSwitch::simplePlayers:
            return roles.SetRoleSingleView(eCreatureType::player, on);
        case GameSwitch::hideTitles:
            return roles.showPlayerTitles(!on);
        case GameSwitch::showAllItemNames:
            return showItemNames();
        case GameSwitch::monsterNames:
            return roles.showMonsterNames(on);
        case GameSwitch::playerNameLight:
            return roles.GreenPlayerNames(on);
        case GameSwitch::joystickFixed:
        case GameSwitch::joystickUnbounded:
            return MapManager::getInstance().UpdateJoyStickSet();
        case GameSwitch::moveLock:
            MapManager::getInstance().UpdateJoyStickSet();
            // The scripts get the raw value, not merely on or off.
            return raiseLuaEvent(LuaEvent::CHATFRAME_OTHERINFO, "%s%i%i", "JoystickState", value, 0);
        case GameSwitch::mapScale:
            return applyMapScale();
        case GameSwitch::hidePlayers:
            return roles.ShowAllPickPet(eCreatureType::player, value == 0);
        case GameSwitch::hidePickPets:
            return roles.ShowAllPickPet(eCreatureType::pickPet, value == 0);
    }
}

void AutoGameSetMgr::applyMapScale() const {
    constexpr float scales[] = {1, 1.25f, 1.5f, 2, 0.9f};
    // The switch is an index into the scales: 0 gives 1, 3 gives 2 and 4 gives 0.9. A missing
    // switch counts as 0, and a number outside the list gives 1.
    const int choice = switchOr0(GameSwitch::mapScale);
    const float scale = choice >= 0 && choice < std::ssize(scales) ? scales[choice] : 1;
    MapManager::getInstance().SetResolutionScale(scale);
    MapManager::getInstance().setMapScale(scale);
}

// The automatic use of skills, and what automatic fighting picks up.

int AutoGameSetMgr::GetOpenSkillState(int type) const {
    // A type that was never set counts as off; GetOpenSkillStateEX gives -1 for it, so that the
    // two can be told apart.
    return valueOr(m_mapOpenSkill, type, 0);
}

int AutoGameSetMgr::GetOpenSkillStateEX(int type) const {
    return valueOr(m_mapOpenSkill, type, -1);
}

void AutoGameSetMgr::SetOpenSkillState(int type, int state) {
    // The whole list is written again at each change, since all types share one entry in the file.
    m_mapOpenSkill[type] = state;
    std::string text;
    for (const auto& [each, itsState] : m_mapOpenSkill) {
        // On is written as the type and anything else as its negative: 10101 on and 10102 off give
        // "10101,-10102,". The type is widened before the minus sign, so that the negation can't
        // overflow.
        text += std::to_string(itsState == 1 ? each : -int64_t{each}) + ",";
    }
    AutoGameCfg::getInstance().setString(m_strSection, "OpenSkill", text);
    AutoGameCfg::getInstance().flush();
}

void AutoGameSetMgr::SetAutoFightPick(int option, int value) {
    // Any option is stored and saved, but ReadData loads only the options 0 to 14, so a new one
    // also needs a larger pickOptions.
    m_iAutoPick[option] = value;
    AutoGameCfg::getInstance().setInt(m_strSection, pickKey(option), value);
    AutoGameCfg::getInstance().flush();
}
