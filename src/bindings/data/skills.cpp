// The player's skills, their hot keys, and the choice of a target.
#include "bindings/binding.h"
#include "bindings/data/data.h"
#include "bindings/data/managers.h"
#include "bindings/data/records.h"
#include "lua/event_manage.h"
#include "map/db_buffer.h"
#include "map/map_manager.h"
#include "play/auto_action_mgr.h"
#include "play/auto_fight_rules.h"
#include "play/qx_skill_set_node.h"
#include "role/role_manager.h"
#include "skill/auto_game_set_mgr.h"
#include "skill/quick_key_mgr.h"
#include "skill/skill_manager.h"

namespace {

using bindings::ofManager;
using bindings::withoutEffect;
using bindings::yesNo;

// Learned skills.

std::optional<lua::Record> describe(const SkillData* skill) {
    // Null is accepted, so the getters below can pass on a failed lookup unchecked, and scripts
    // then get no result. The keys are what scripts read, so "maxProficienty" has to keep its
    // spelling.
    if (!skill) return {};
    return lua::Record{
        {"id", skill->id},
        {"replaceId", skill->replaceId},
        {"type", skill->type},
        {"iPassive", skill->iPassive},
        {"mp", skill->mp},
        {"range", skill->range},
        {"priority", skill->priority},
        {"proficiency", skill->proficiency},
        {"maxProficienty", skill->maxProficienty},
        {"level", skill->level},
        {"nextLevel", skill->nextLevel},
        {"num", skill->num},
        {"readyTime", skill->readyTime},
        {"cd", skill->cd},
        {"cdTime", skill->cdTime},
        {"activity", yesNo(skill->activity)},
        {"canUse", yesNo(skill->canUse)},
        {"effectType", static_cast<unsigned>(skill->effectType)},
        {"targetType", static_cast<unsigned>(skill->targetType)},
        {"iconFrameName", skill->iconFrameName},
        {"skillName", skill->skillName},
        {"desc", skill->desc},
    };
}

// By their place in the skill window. A skill whose own place is taken gets the first free one.
std::map<int, const SkillData*> shownSkills() {
    constexpr int lastSparePlace = 254;
    SkillManager& skills = SkillManager::getInstance();
    std::map<int, const SkillData*> shown;
    // The order of the skills matters: of two that want the same place, the first one keeps it,
    // because emplace never replaces an entry.
    for (const SkillData* skill : skills.getVecSkills()) {
        const SkillTypeData* definition = skills.GetSkillTypeData(skill->id);
        // A skill without a definition has no place of its own to start from, so it is left out
        // like the forbidden ones.
        if (!definition || skills.IsForbiddenShow(skill->id)) continue;
        bool isPlaced = shown.emplace(definition->ShowIndex, skill).second;
        // If three skills want places 1, 1 and 2, the second finds 1 taken and moves to 2, and the
        // third then has to move on to 3. A skill is dropped without notice when places 1 to 254
        // are all taken.
        for (int place = 1; !isPlaced && place <= lastSparePlace; ++place)
            isPlaced = shown.emplace(place, skill).second;
    }
    return shown;
}

// Builds the same map as getShown, so valid indexes run from 0 to this count less 1.
int countShown() {
    return static_cast<int>(shownSkills().size());
}

std::optional<lua::Record> getShown(int index) {
    // The map must stay in a variable, since the entry found below points into it. The index
    // counts the occupied places in order and isn't a place itself: with places 2, 5 and 9, index
    // 1 is the skill at place 5.
    const auto shown = shownSkills();
    const auto* entry = bindings::elementAt(shown, index);
    return describe(entry ? entry->second : nullptr);
}

std::optional<lua::Record> getById(int id) {
    return describe(SkillManager::getInstance().getSkillDataByID(id));
}

std::optional<lua::Record> getByType(int type) {
    return describe(SkillManager::getInstance().getSkillDataByType(type));
}

// Goes through another collection than shownSkills and doesn't ask for a definition, so the result
// needn't match a count of usable skills in the window.
int countUsable() {
    SkillManager& skills = SkillManager::getInstance();
    int count = 0;
    for (const SkillData* skill : skills.getSkills())
        count += skill->canUse && !skills.IsForbiddenShow(skill->id);
    return count;
}

int isCooling(int type) {
    return yesNo(SkillManager::getInstance().IsSkillTypeInCD(type));
}

int isFireStrike(int type) {
    // A type that the player hasn't learned gives null here and so the answer 0.
    const SkillData* skill = SkillManager::getInstance().getSkillDataByType(type);
    return yesNo(skill && skill->WarriorType == WarriorKind::chargedStrike);
}

int isCharged(int type) {
    const LocalPlayer* player = RoleManager::getInstance().getLocalPlayer();
    return yesNo(player && player->HadLieYanWithType(type));
}

int isBuffShown(int id) {
    return yesNo(MapManager::getInstance().getBufferForDB(id)->Show != 0);
}

// Hot keys.

lua::Record getHotKey(int slot) {
    // A slot without a key is answered with the fields of a default key, so scripts always get
    // both.
    const auto& key = lua::orDefault(QuickKeyMgr::getInstance().GetQuickKey(slot));
    return {{"skillId", key.id}, {"iType", key.kind}};
}

// Scripts give the kind before the ID, but SetQuickKey takes the ID before the kind, so the two
// change places here.
void setHotKey(int slot, int kind, int id) {
    QuickKeyMgr::getInstance().SetQuickKey(slot, id, kind);
}

// The widget comes first: storing raises an event, whose listeners may read the widget or fill it anew.
void setAndShowHotKey(QXSkillSetNode& widget, int slot, int kind, int id) {
    // contentFor settles what the slot will hold. The widget and the store both take its answer
    // and not the script's numbers, so what is shown agrees with what is kept.
    const QuickKeyMgr::QuickKeyData key = QuickKeyMgr::contentFor(slot, {id, kind});
    widget.initWithSkillItem(key.kind, key.id);
    setHotKey(slot, key.kind, key.id);
}

// Targets.

// Where choosing means attacking: a wild monster always, a player only in the midst of a fight.
void attackIfAllowed(const Role& target) {
    RoleManager& roles = RoleManager::getInstance();
    LocalPlayer* player = roles.getLocalPlayer();
    // With any other attack option, choosing a target does no more than choose it.
    if (!player || player->getAttactOptType() != AutoFight::playersToo) return;
    // Owner 0 marks a wild monster. One with an owner fails this test and, not being a player, is
    // turned away by the next.
    if (target.IsMonster() && target.getOwnerID() == 0) {
        // Enters the attack state that the branch for players requires, so after attacking a
        // monster, choosing a player can lead to an attack too.
        player->setEnterAttackState();
    } else if (!target.IsPlayer() || !player->getAttackState()) {
        return;
    }
    AutoActionMgr& automatic = AutoActionMgr::getInstance();
    // While automatic action runs, it is given the target and does the fighting; a direct attack
    // as well would give the player two sets of orders.
    if (automatic.isRuning()) return automatic.SetFightMonster(target.getID());
    roles.setSelectedRole(target.getID());
    player->attackTo(target.getID());
}

void setFound(int64_t id) {
    RoleManager& roles = RoleManager::getInstance();
    // IDs below 1 are stored too. They lead to no attack, and findNext reads them as nothing found
    // before.
    roles.setFindOutRole(id);
    if (const Role* role = id > 0 ? roles.findRole(id, true) : nullptr) attackIfAllowed(*role);
}

// Every kind but monsters is reported as "NoPlayer". The format has to match the three values
// after it: two texts and a number.
void tellNoneFound(eCreatureType kind) {
    const char* what = kind == eCreatureType::monster ? "NoMonster" : "NoPlayer";
    raiseLuaEvent(LuaEvent::CHATFRAME_OTHERINFO, "%s%s%i", what, "", 0);
}

// Finds the next target of a kind. When there is none, the target that was found before stays.
void findNext(eCreatureType kind) {
    RoleManager& roles = RoleManager::getInstance();
    engine::Ref<Role> role = roles.findNextRole(kind);
    if (role) {
        roles.setFindOutRole(role->getID());
    } else {
        // Without a new target there are three cases. If nothing was found before, the script is
        // told and the search ends. If the earlier target no longer exists, it ends silently. If
        // the earlier target still exists, it is used again.
        if (roles.getFindOutRole() < 1) return tellNoneFound(kind);
        if (!(role = roles.findRole(roles.getFindOutRole()))) return;
        // An earlier target of another kind is reported but kept. Looking for a monster while a
        // player is the found target raises "NoMonster", and the check of the kind below then
        // prevents an attack on that player.
        if (kind == eCreatureType::monster ? !role->IsMonster() : !role->IsPlayer()) tellNoneFound(kind);
    }
    if (role->getCreatureType() == kind) attackIfAllowed(*role);
}

// Hot keys are reached in two ways: the KeyWithId functions start from a skill and go to
// SkillManager, while the SkillIDWithKey functions and Skill_SetQuickKey start from a slot and go
// to QuickKeyMgr. Skill_SetQuickKey stores without touching a widget.
constexpr std::initializer_list<LuaEntry> functions = {
    {"Skill_GetDataNum", lua::native<countShown>, "DB_GetSkillDataNum"},
    {"Skill_GetDataByIndex", lua::native<getShown>, "DB_GetSkillDataByIndex"},
    {"Skill_GetDataById", lua::native<getById>, "DB_GetSkillDataById"},
    {"Skill_GetDataByType", lua::native<getByType>, "DB_GetSkillDataByType"},
    {"Skill_GetCanUseNum", lua::native<countUsable>},
    {"Skill_IsInCD", lua::native<isCooling>},
    {"Skill_LayerUpdateCD", ofManager<&SkillManager::UpdateLuaLayerSkillCD>},
    {"Skill_GetActed", ofManager<&AutoGameSetMgr::GetOpenSkillState>, "P_GetSkillActed"},
    {"Skill_IsLieHuo", lua::native<isFireStrike>},
    {"Skill_IsHadBuffType", lua::native<isCharged>},
    {"Skill_BuffIsVisible", lua::native<isBuffShown>},
    {"Skill_SetPetState", ofManager<&SkillManager::SendPetState>},
    {"Skill_GetPetState", ofManager<&SkillManager::GetPetState>},

    {"Skill_GetKeyWithId", ofManager<&SkillManager::GetSkillKey>},
    {"Skill_SetKeyWithId", ofManager<&SkillManager::UpdateKeySkill>},
    {"Skill_GetSkillIDWithKey", lua::native<getHotKey>, "P_SkillGetSkillIDWithKey"},
    {"Skill_SetSkillIDWithKey", lua::native<setAndShowHotKey>, "P_SkillSetSkillIDWithKey"},
    {"Skill_SetQuickKey", lua::native<setHotKey>, "P_SetQuickKey"},
    {"Skill_HideDropSkill", ofManager<&MapManager::HideFingerNode>, "P_HideDropSkill"},

    {"Skill_SetTarget", ofManager<&RoleManager::setSelectedRole>, "DB_SetTarget"},
    {"Skill_SetFindOut", lua::native<setFound>},
    {"Skill_SelectTarget", lua::native<findNext>, "DB_SelectTarget"},
    {"Skill_DoAttack", withoutEffect},
    {"DB_DoUseSkill", withoutEffect},
};

}  // namespace

void registerSkillFunctions() {
    LuaControl::GetInstance()->RegFuncs("QX_SYS", functions);
}
