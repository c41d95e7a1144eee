// Hang-up mode, and the skills that take turns in it.
#include "lua/event_manage.h"
#include "role/role_manager.h"
#include "skill/skill_manager.h"
#include "social/team_mgr.h"

// Holds the settings of hang-up mode and lets up to four skill types take turns in it. The slots
// say which types take part, and UpdateHangUpSkillToQueue copies them into the queue that is
// actually rotated, so it must run after the slots change. The doHangUpSkill methods return the id
// of the next usable skill, or the plain attack, and leave casting to the caller.
static constexpr int fightingSkill = 1;  // of the column SkillType
static constexpr int secondPoisonBuff = 10402;

static bool isOneOf(int type, std::initializer_list<int> types) {
    return std::ranges::count(types, type) > 0;
}

void SkillManager::setHangUp(bool on, int roleType, const engine::Vec2& center, int radius) {
    // Repeating the current state changes nothing, not even the place or the monster; while the
    // mode is on, those change through their setters.
    if (std::exchange(m_hangUp, on) == on) return;
    m_hangUpRoleTypeID = on ? roleType : 0;
    m_hangUpCenter = on ? center : engine::Vec2(-1, -1);
    m_hangUpLenByCenter = on ? radius : 0;
    if (on) {
        ClearHangUpSkill();
        // The slots are empty now, so the queue holds only zeros and each turn gives the plain
        // attack until types are added and the queue is rebuilt.
        UpdateHangUpSkillToQueue();
    } else {
        LocalPlayer* own = RoleManager::getInstance().getLocalPlayer();
        // The settings are reset by now, but without a player neither the window nor the minimap
        // button is told.
        if (!own) return;
        own->SetPickItemId(0);
    }
    raiseLuaEvent(LuaEvent::UPDATE_AUTO_PLAY_DATA, "%s%i%i", "OpenHangUp", on ? 1 : 0, 0);
    LuaControl::GetInstance()->CallFunc("Minimap.DoAutoFightBtnState", "");
}

// The slots.

int SkillManager::GetHangUpSkillSize() const {
    return static_cast<int>(std::ranges::count_if(m_hangUpSlots, [](int type) { return type > 0; }));
}

bool SkillManager::HaveHangUpSkill(int type) const {
    // For 0 this tells whether a slot is free, so callers that mean a skill must rule out 0 first.
    return std::ranges::count(m_hangUpSlots, type) > 0;
}

bool SkillManager::AddHangUpSkill(int type) {
    // The first free slot is used, which may be a gap left by RemoveHangUpSkill.
    const auto free = std::ranges::find(m_hangUpSlots, 0);
    if (type <= 0 || HaveHangUpSkill(type) || free == m_hangUpSlots.end()) return false;
    *free = type;
    return true;
}

bool SkillManager::ReplaceHangUpSkill(int oldType, int newType) {
    if (oldType <= 0 || newType <= 0 || !HaveHangUpSkill(oldType)) return false;
    // The new type takes over the slot of the old one and so its place in the order.
    std::ranges::replace(m_hangUpSlots, oldType, newType);
    return true;
}

void SkillManager::RemoveHangUpSkill(int type) {
    const auto slot = std::ranges::find(m_hangUpSlots, type);
    if (slot != m_hangUpSlots.end()) *slot = 0;
}

void SkillManager::UpdateHangUpSkillToQueue() {
    m_hangUpQueue.clear();
    for (int type : m_hangUpSlots) {
        // Free slots go in as 0 and are skipped when their turn comes. Slots of poison, A, 0, 0
        // give poison, poison, A, 0, 0.
        m_hangUpQueue.push_back(type);
        if (type == SkillType::poison) m_hangUpQueue.push_back(type);  // there are two poisons
    }
}

// Which skills belong there.

bool SkillManager::IsAutoAddHangUpSkill(int type) {
    const SkillData* record = getSkillDataByType(type);
    if (!record || record->type != fightingSkill) return false;
    if (m_class == Class::warrior)
        return isOneOf(type, {SkillType::halfMoon, SkillType::thrust, SkillType::charge});
    if (m_class == Class::mage) return !isOneOf(type, {SkillType::magicShield, 10207, 10210, 10211});
    // For a taoist 10302, 10306 and 10316 are added, but 10303 and 10315 are not.
    return m_class == Class::taoist && (type < 10303 || type > 10315 || type == 10306);
}

bool SkillManager::IsHangUpSkill(int type) {
    const SkillData* record = getSkillData(type, true);
    if (!record || record->type != fightingSkill) return false;
    if (m_class == Class::warrior) return !isOneOf(type, {SkillType::chanceStrike, 10108});
    if (m_class == Class::mage) return true;
    // Wider than the automatic rule: 10314 may be used here but is not added by itself.
    return m_class == Class::taoist &&
           (type < 10303 || type > 10313 || isOneOf(type, {10306, 10307, 10308, SkillType::stealth, 10311}));
}

void SkillManager::AutoAddHangUpSkill(int type) {
    const SkillData* record = getSkillDataByType(type);
    if (type == SkillType::plainAttack || !record || record->type != fightingSkill) return;
    // A spell with relatives is settled there, whether or not it was added, and skips the general
    // rule.
    if (m_class == Class::mage && addMagicHangUpSkill(type)) return;
    if (IsAutoAddHangUpSkill(type)) AddHangUpSkill(type);
}

// Of related spells only the best is used. False for a spell that has no relatives.
bool SkillManager::addMagicHangUpSkill(int type) {
    static const std::vector<int> families[] = {
        {10209, 10212, 10201}, {10214, 10204}, {10213, 10208}};  // best last
    for (const std::vector<int>& family : families) {
        const auto rank = std::ranges::find(family, type);
        if (rank == family.end()) continue;
        const bool replaces =
            std::any_of(family.begin(), rank, [&](int weaker) { return ReplaceHangUpSkill(weaker, type); });
        const bool hasBetter =
            std::any_of(rank + 1, family.end(), [&](int other) { return HaveHangUpSkill(other); });
        // With 10201 in a slot, 10212 is not added, because a better relative is there already.
        if (!replaces && !hasBetter) AddHangUpSkill(type);
        return true;
    }
    return false;
}

// Taking turns.

bool SkillManager::IsCanUseSkill(int type, const Role* target) {
    const Role* own = RoleManager::getInstance().getLocalPlayer();
    const SkillData* record = getSkillData(type, true);
    // Passive skills and those the player cannot pay for are refused.
    if (!own || !record || record->iPassive == 1 || own->getRoleMP() < record->mp) return false;
    if (type == SkillType::stealth) return !own->hasTypeBuff(SkillType::stealth);
    if (type != SkillType::poison) return true;
    const TeamMgr& buffs = TeamMgr::getInstance();
    // Poison stays useful until the target has both buffs. Without a target only the bag decides.
    const bool hasBoth = target && buffs.IsHadBuff(target->getID(), SkillType::poison, true) &&
                         buffs.IsHadBuff(target->getID(), secondPoisonBuff, true);
    return !hasBoth && hasPoisonInBag();
}

int SkillManager::rotateHangUpSkills(const Role* target, const std::function<bool(int type)>& fits) {
    if (!RoleManager::getInstance().getLocalPlayer()) return SkillId::plainAttack;
    // The count is taken once, so each entry gets one look and the loop ends even if nothing fits.
    for (size_t turns = m_hangUpQueue.size(); turns > 0; --turns) {
        const int type = m_hangUpQueue.front();
        m_hangUpQueue.pop_front();
        // The type goes to the back before it is tested, so one that is refused loses its turn
        // too. With A, B, C and A cooling, B is returned and C, A, B remain.
        m_hangUpQueue.push_back(type);
        if (type > 0 && IsReadySkill(type) && fits(type) && IsCanUseSkill(type, target))
            return getSkillId(type);
    }
    return SkillId::plainAttack;
}

int SkillManager::doHangUpSkillWarrior(Role* target) {
    // surroundingsOf needs both the target and the player.
    if (!target || !RoleManager::getInstance().getLocalPlayer()) return SkillId::plainAttack;
    const Surroundings around = surroundingsOf(*target);
    return rotateHangUpSkills(target, [&around](int type) {
        if (type == SkillType::thrust) return wantsThrust(around.someoneTwoAhead);
        if (type == SkillType::halfMoon) return wantsHalfMoon(around.sweepCount);
        // Unlike in queryAutoSkillWarrior, the player need not face the target for a charge.
        return type != SkillType::charge || around.someoneAhead;
    });
}

int SkillManager::doHangUpSkillMagic(Role* target) {
    // Nothing depends on position here; the limits on poison and stealth come from IsCanUseSkill.
    return rotateHangUpSkills(target, [](int) { return true; });
}

int SkillManager::doHangUpSkillTaoist(Role* target) {
    return doHangUpSkillMagic(target);
}
