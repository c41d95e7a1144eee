// Shortcuts that cast a skill, or switch one on and off.
#include "role/role_manager.h"
#include "skill/auto_game_set_mgr.h"
#include "skill/skill_manager.h"

// Turns a shortcut into a cast. Each DoAutoSkill method names a switch, useSkillOfSwitch takes
// that switch's value as a skill type and looks up its record, and UseSkill acts on the record
// unless a cool-down is running.
void AutoGameSetMgr::UseSkill(const SkillData* record) {
    if (!record) return;
    SkillManager& skills = SkillManager::getInstance();
    if (SkillManager::isManaualSkill(record->id) ? skills.isDuringCommonCd() : skills.IsSkillInCD(record->id))
        return;
    // A replaceId other than -1 marks a skill that is switched on and off, so the same shortcut
    // does both, depending on activity. Other skills go through the local player, and nothing
    // happens without one.
    if (record->replaceId != -1) {
        if (record->activity) {
            skills.deactiveSkill(record->id);
        } else {
            skills.activeSkill(record->id);
        }
    } else if (LocalPlayer* own = RoleManager::getInstance().getLocalPlayer()) {
        own->onManualAttackBtnPressed(record->id);
    }
}

void AutoGameSetMgr::useSkillOfSwitch(int number) {
    // A switch that is 0 casts nothing.
    if (const int type = switchOr0(number)) UseSkill(SkillManager::getInstance().getSkillDataByType(type));
}

void AutoGameSetMgr::DoAutoSkill_YeMan() {
    useSkillOfSwitch(SkillType::charge);
}

void AutoGameSetMgr::DoAutoSkill_LieHuo() {
    useSkillOfSwitch(SkillType::fireStrike);
}

void AutoGameSetMgr::DoAutoSkill_WangDao() {
    useSkillOfSwitch(GameSwitch::halfMoonAtCrowds);
}

void AutoGameSetMgr::DoAutoSkill_HuDun() {
    useSkillOfSwitch(GameSwitch::autoMagicShield);
}

void AutoGameSetMgr::DoAutoSkill_YinShen() {
    useSkillOfSwitch(SkillType::stealth);
}

void AutoGameSetMgr::DoAutoSkill_HongLvDu() {
    useSkillOfSwitch(GameSwitch::autoPoison);
}
