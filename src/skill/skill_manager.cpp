/*
 * Keeps the definitions of skills and the records of those that the local player has, split into
 * ready, cooling and unusable ones. InitSkillRange has to run before InitSkillData, which looks up
 * the cells of each area, and both before any skill is added, since a record is built from its
 * definition. The server's messages then add, replace and remove records, and pass the
 * consequences on to the hot keys, the automatic settings and the scripts. Whether a skill is
 * switched on is kept both in its record and in the settings of the role.
 */
#include "skill/skill_manager.h"

#include "base/failed_check.h"
#include "base/lookup.h"
#include "base/settings.h"
#include "base/text.h"
#include "config/string_mgr.h"
#include "engine/log.h"
#include "lua/event_manage.h"
#include "map/map_manager.h"
#include "proto/Game_skill.pb.h"
#include "role/role_manager.h"
#include "skill/auto_game_set_mgr.h"
#include "skill/quick_key_mgr.h"
#include "social/chat_mgr.h"
#include "widgets/dialogs/tips.h"

namespace {

enum Text {
    skillHasRisen = 2013,  // "**" the skill, "*" its level
    tooLittleProficiency = 2014,
    levelTooLow = 2015,
    highestLevel = 2016,
    switchedOff = 13093,  // "%s" the skill
};

constexpr int switchesItsPartnerOn = 10205;  // a type

int idOf(const st_SkillMsgInfo& skill) {
    // Type 10104 at level 3 gives 1010403; skillTypeOf and the remainder by 100 take it apart
    // again.
    return static_cast<int>(skill.dw_id() * skillLevelsPerType + static_cast<uint32_t>(skill.n_level()));
}

// The key uses the type and not the id, so the switch keeps its state when the skill's level
// changes.
std::string skillSwitchKey(int type) {
    return engine::format("SkillAct_%d", type);
}

void tellSwitchedOff(const SkillData& record) {
    std::string line = config::text(switchedOff);
    // The first "%s" is replaced by hand, so other percent signs in the text or the name stay as
    // they are. A text without it is shown unchanged.
    if (const size_t place = line.find("%s"); place != std::string::npos)
        line.replace(place, 2, record.skillName);
    ChatMgr::getInstance().addWhiteLine(line);
}

}  // namespace

SkillManager& SkillManager::getInstance() {
    static auto* instance = new SkillManager;
    return *instance;
}

// Starting and stopping.

void SkillManager::init() {
    m_handlers.start(this, {{ID_COMMAND_Skill_RoleSkillList, &SkillManager::onRoleSkillList},
                            {ID_COMMAND_Skill_AddOneSkill, &SkillManager::onAddOneSkill},
                            {ID_COMMAND_Skill_RemoveSkill, &SkillManager::onRemoveSkill},
                            {ID_COMMAND_Skill_FollowPetChange, &SkillManager::onFollowPetChange},
                            {ID_COMMAND_Skill_LevelUp, &SkillManager::onSkillLevelUp},
                            {ID_COMMAND_Skill_Update, &SkillManager::onSkillUpdate},
                            {ID_COMMAND_Skill_Cooldown, &SkillManager::onSkillCooldown},
                            {ID_COMMAND_Skill_PetState, &SkillManager::onPetState}});
    initData();
}

void SkillManager::initData() {
    m_forbiddenShow = {90000, 90100, 90200, 90300, 90400};
    const Role* own = RoleManager::getInstance().getLocalPlayer();
    m_class = own ? static_cast<Class>(own->getRoleType()) : Class::none;
    if (own) {
        // The role's type is also the type of its plain attack: role type 2 gives 201,
        // SkillId::magicAttack. It is added here without waiting for the server, and kept among
        // the ids not to be shown.
        const int attack = own->getRoleType() * skillLevelsPerType + 1;
        m_forbiddenShow.insert(attack);
        addSkill(attack, true);
    }
    ClearHangUpSkill();
    m_petState = firstPetState;
}

void SkillManager::destroy() {
    m_handlers.stop();
    // The records belong to one role and go with it, so pointers from the lookups must not be kept
    // beyond this. The definitions stay for the next role.
    m_readySkills.clear();
    m_coolingSkills.clear();
    m_unusableSkills.clear();
    m_followPet = false;
    m_skillLimits.clear();
    m_passedOver.clear();
    m_skillKeys.clear();
    ClearHangUpSkill();
    setHangUp(false, 0);  // or the next role would fight by itself
}

// Definitions.

void SkillManager::InitSkillRange() {
    m_skillRanges.clear();
    for (const auto& row : ConfigTable::SkillRangeConfig::s_kInstance.rows()) {
        m_skillRanges[row.id] = {row.x, row.y};
    }
}

// Turns a list of row ids into cells, in the order of the text. An id without a row is left out
// and does not become a cell at the middle.
static std::vector<stuGroupItem> areaOf(const std::string& text, const std::map<int, stuGroupItem>& ranges) {
    std::vector<stuGroupItem> cells;
    if (text == "0,728") {  // stands for all of them
        for (const auto& [id, cell] : ranges) cells.push_back(cell);
        return cells;
    }
    for (const std::string& piece : base::split(text, ",")) {
        const auto found = ranges.find(std::atoi(piece.c_str()));
        if (found != ranges.end()) cells.push_back(found->second);
    }
    return cells;
}

void SkillManager::InitSkillData() {
    for (const auto& row : ConfigTable::SkillDataConfig::s_kInstance.rows()) {
        m_skillTypes[row.ID] = {row, areaOf(row.groupArea, m_skillRanges)};
        // Each row of the charge sets the same flag of the map, so the row read last decides.
        if (isSkill(SkillType::charge, row.ID)) {
            MapManager::getInstance().setChargeHotWave(row.angulation == MapManager::hotWave);
        }
    }
}

const SkillTypeData* SkillManager::GetSkillTypeData(int id) const {
    return base::findIn(m_skillTypes, id);
}

int SkillManager::getNextLevel(int id, bool) const {
    // The next level is the next id: for 1010403 the row 1010404 is asked. The comparison keeps
    // the addition from overflowing, and 0 means that there is no such row.
    const SkillTypeData* next = id < INT32_MAX ? GetSkillTypeData(id + 1) : nullptr;
    return next ? next->lv : 0;
}

std::string SkillManager::getSkillNameByID(int id) const {
    const SkillTypeData* type = GetSkillTypeData(id);
    return type ? type->skillName : "";
}

// Learning and losing.

std::string SkillManager::settingsSection() {
    return "Skill_Key_Set_" + std::to_string(RoleManager::getInstance().getLocalPlayerID());
}

std::optional<SkillData> SkillManager::makeRecord(int id) const {
    const SkillTypeData* type = GetSkillTypeData(id);
    if (!type) return std::nullopt;
    // The level is the remainder of the id, and the cool-down turns from milliseconds into
    // seconds: 1500 becomes 1.5. A skill whose switch was never saved starts switched off, until
    // activeSkill turns it on.
    return SkillData{
        .id = id,
        .replaceId = type->replace,
        .type = type->SkillType,
        .iPassive = type->passive,
        .mp = type->MP,
        .range = type->AttackRange,
        .priority = type->Priority,
        .maxProficienty = type->proficiency,
        .level = id % skillLevelsPerType,
        .nextLevel = getNextLevel(id),
        .readyTime = static_cast<float>(type->ReadyTime),
        .cd = static_cast<float>(type->CD) / 1000,
        .activity =
            ClientCfg::getInstance().getInt(settingsSection(), skillSwitchKey(skillTypeOf(id)), 0) == 1,
        .canUse = true,
        .isOnOff = type->isOnOff,
        .UseMagicType = type->UseMagicType,
        .ListShowType = type->ListShowType,
        .NeedTarget = type->NeedTarget,
        .UseOnMount = type->UseOnMount,
        .AutoLockTarget = type->AutoLockTarget,
        .AutoLockLastTarget = type->AutoLockLastTarget,
        .iconFrameName = type->CircleICON,
        .icon = type->ICON,
        .skillName = type->skillName,
        .desc = type->Desc,
        .effectType = type->EffectType,
        .targetType = type->SkillTarget,
        .WarriorType = type->WarriorType,
        .AttackSpeedChangeEffect = type->AttackSpeedChangeEffect,
        .angulation = type->angulation,
    };
}

// For a skill that the server puts into its cool-down without having taught it.
std::optional<SkillData> SkillManager::creatSkillDateBySkillID(int id) const {
    std::optional<SkillData> record = makeRecord(id);
    if (!record) return record;
    // The whole cool-down is still to run, whereas a record from makeRecord has none left.
    record->cdTime = record->cd;
    record->isOnOff = record->UseMagicType = record->ListShowType = 0;
    record->NeedTarget = record->UseOnMount = record->AutoLockTarget = record->AutoLockLastTarget = 0;
    record->AttackSpeedChangeEffect = record->angulation = 0;
    return record;
}

void SkillManager::addSkill(int id, bool canUse) {
    if (isExistSkill(id)) return;
    readSkillKey(skillTypeOf(id));
    std::optional<SkillData> record = makeRecord(id);
    if (!record) return;
    record->canUse = canUse;
    if (!canUse) {
        m_unusableSkills[id] = *record;
        return;
    }
    // Another level of the same type has to go first: adding 1010403 drops 1010402, or lookups by
    // type could find the old level. With no such record the id is -1, and nothing is removed.
    removeSkill(getSkillId(skillTypeOf(id)));
    addSkill(*record);
}

void SkillManager::addSkill(const SkillData& record) {
    m_readySkills[record.id] = record;
    // The record must be in the map by now, because activeSkill looks it up by id and changes the
    // stored copy.
    activeSkill(record.id);
}

void SkillManager::removeSkill(int id) {
    if (m_readySkills.erase(id) == 0) m_coolingSkills.erase(id);
}

// Switching on and off.

void SkillManager::setActivity(SkillData& record, bool on) {
    record.activity = on;
    ClientCfg::getInstance().setInt(settingsSection(), skillSwitchKey(skillTypeOf(record.id)), on);
}

void SkillManager::activeSkill(int id) {
    SkillData* record = getSkillData(id, false);
    // A skill that is already on returns here, so loading a saved switch neither touches the skill
    // it replaces nor writes a line to the chat.
    if (!record || record->activity) return;
    setActivity(*record, true);
    // replaceId is a type and not an id, hence the search by type. If it is 10103 and that skill
    // is on, 10103 is switched off and the player is told.
    SkillData* replaced = record->replaceId > 0 ? getSkillData(record->replaceId, true) : nullptr;
    if (!replaced || !replaced->activity) return;
    setActivity(*replaced, false);
    tellSwitchedOff(*replaced);
}

void SkillManager::deactiveSkill(int id) {
    SkillData* record = getSkillData(id, false);
    if (!record) return;
    // Only a skill that replaces another can be switched off here; one with a replaceId of -1
    // stays on.
    if (record->replaceId != -1) {
        setActivity(*record, false);
        tellSwitchedOff(*record);
    }
    // For this one type the skill named by replaceId is switched on in turn. setActivity does it
    // directly, since activeSkill could go on to switch off what the partner itself replaces.
    SkillData* partner = isSkill(switchesItsPartnerOn, id) ? getSkillData(record->replaceId, true) : nullptr;
    if (partner) setActivity(*partner, true);
}

// Finding.

SkillData* SkillManager::find(Skills& skills, int idOrType, bool byType) {
    for (auto& [id, record] : skills) {
        // By type, 10104 matches the record 1010403; by id, only the exact level matches.
        if (idOrType == (byType ? skillTypeOf(id) : id)) return &record;
    }
    return nullptr;
}

SkillData* SkillManager::getSkillData(int idOrType, bool byType) {
    SkillData* ready = find(m_readySkills, idOrType, byType);
    return ready ? ready : find(m_coolingSkills, idOrType, byType);
}

SkillData* SkillManager::getSkillDataByID(int id) {
    SkillData* usable = getSkillData(id, false);
    // Usable skills come first, so an unusable record is found only when neither the ready nor the
    // cooling ones have a match.
    return usable ? usable : find(m_unusableSkills, id, false);
}

SkillData* SkillManager::getSkillDataByType(int type) {
    SkillData* usable = getSkillData(type, true);
    return usable ? usable : find(m_unusableSkills, type, true);
}

std::vector<SkillData*> SkillManager::getSkills() {
    std::vector<SkillData*> all;
    for (Skills* skills : {&m_readySkills, &m_coolingSkills, &m_unusableSkills}) {
        for (auto& [id, record] : *skills) all.push_back(&record);
    }
    return all;
}

int SkillManager::getSkillId(int type) {
    const SkillData* record = getSkillDataByType(type);
    return record ? record->id : SkillId::none;
}

// False for a skill that is cooling down or switched off, even though it is learned.
bool SkillManager::IsReadySkill(int type) {
    const SkillData* record = find(m_readySkills, type, true);
    return record && record->activity;
}

// The server's messages.

void SkillManager::onRoleSkillList(const SIS_Skill_RoleSkillList& message) {
    AutoGameSetMgr& settings = AutoGameSetMgr::getInstance();
    for (const st_SkillMsgInfo& skill : message.s_skilldata()) {
        const int id = idOf(skill), type = skillTypeOf(id);
        addSkill(id, true);
        SkillData* record = getSkillData(id, false);
        // An id without a definition gets no record, and the rest of the list still has to be
        // read.
        if (!record) continue;
        record->proficiency = skill.n_proficiency();
        // Only a state of -1 is turned into 1, so an automatic use that is stored as 0 stays off
        // when the list arrives. onAddOneSkill sets 1 in any case.
        if (record->isOnOff == 1 && settings.GetOpenSkillStateEX(type) == -1)
            settings.SetOpenSkillState(type, 1);
        reloadSkillTexture(id);
        if (skill.n_cooldown() < 1) continue;
        ToCDSkill(id);
        // The server counts milliseconds: 2500 leaves 2.5 seconds.
        record->cdTime = static_cast<float>(skill.n_cooldown()) / 1000;
    }
    raiseLuaEvent(LuaEvent::UPDATE_SKILL_UI, "");
}

void SkillManager::onAddOneSkill(const SIS_Skill_AddOneSkill& message) {
    const int id = idOf(message.s_oneskill());
    addSkill(id, true);
    if (SkillData* record = getSkillData(id, false)) {
        record->proficiency = message.s_oneskill().n_proficiency();
        reloadSkillTexture(id);
        if (record->isOnOff == 1) AutoGameSetMgr::getInstance().SetOpenSkillState(skillTypeOf(id), 1);
    }
    AutoAddHangUpSkill(skillTypeOf(id));
    UpdateHangUpSkillToQueue();
    // Done before the event, so that its handlers find the skill back in its slots.
    QuickKeyMgr::getInstance().RecoveQuikKey(id);
    raiseLuaEvent(LuaEvent::UPDATE_SKILL_UI, "");
}

void SkillManager::onRemoveSkill(const SIS_Skill_RemoveSkill& message) {
    // Despite its name the field carries a type, so the id with the learned level has to be looked
    // up. Without a record that id is -1, and the message is ignored.
    const auto type = static_cast<int>(message.dw_skillid());
    const int id = getSkillId(type);
    if (id < 1) return;
    removeSkill(id);
    QuickKeyMgr::getInstance().DeleteQuikKey(id);
    AutoGameSetMgr& settings = AutoGameSetMgr::getInstance();
    // Only a positive state is reset, so a state of -1 remains and onRoleSkillList can still tell
    // it from 0.
    if (settings.GetOpenSkillState(type) > 0) settings.SetOpenSkillState(type, 0);
    if (m_priUseSkillTypeID == type) m_priUseSkillTypeID = 0;
    raiseLuaEvent(LuaEvent::UPDATE_SKILL_UI, "");
}

void SkillManager::onFollowPetChange(const SIS_Skill_FollowPetChange& message) {
    // Any id other than -1 counts as a pet, 0 included.
    m_followPet = static_cast<int32_t>(message.n_id()) != -1;
}

void SkillManager::onSkillLevelUp(const SIS_Skill_LevelUp& message) {
    constexpr std::pair<uint32_t, Text> refusals[] = {
        {9, levelTooLow}, {24, tooLittleProficiency}, {30, highestLevel}};
    for (const auto& [error, text] : refusals) {
        // Error codes that are not in the table show nothing.
        if (static_cast<uint32_t>(message.dw_error()) == error) showTip(text);
    }
}

void SkillManager::onSkillUpdate(const SIS_Skill_Update& message) {
    const st_SkillMsgInfo& skill = message.s_skill();
    const auto type = static_cast<int>(skill.dw_id());
    SkillData* record = getSkillData(type, true);
    if (!record) return;
    // A new level means a new id, so the record is replaced as a whole: going from level 3 to 4
    // removes 1010403 and adds 1010404.
    if (record->level != skill.n_level()) {
        removeSkill(record->id);
        addSkill(idOf(skill), true);
        // The old pointer died with the removed record. The new one is null when the new level has
        // no definition.
        record = getSkillData(type, true);
        if (!record) return base::logFailedCheck();
        // "**" has to be replaced before "*", or the search for the single star would hit the
        // first half of the pair.
        const std::string named = replaceStr(config::text(skillHasRisen), "**", record->skillName);
        showTip(replaceStr(named, "*", std::to_string(skill.n_level())));
    }
    record->proficiency = skill.n_proficiency();
}

void SkillManager::onPetState(const SIS_Skill_PetState& message) {
    // Stored before the event, so that a handler asking for the state gets the new one.
    m_petState = message.n_istate();
    raiseLuaEvent(LuaEvent::UPDATE_PET_STATE, "%i", m_petState);
}
