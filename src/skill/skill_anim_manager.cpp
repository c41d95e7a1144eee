/*
 * Turns the id of a skill or a buff into an effect played by the effect manager. A buff is first
 * mapped to its skill; the shorter useAnims then fills in the caster's position, and the longer
 * one decides whether anything is shown. Apart from that path, a map keeps pointers to effects by
 * creature and skill for callers who want to find them again.
 */
#include "skill/skill_anim_manager.h"

#include <cstdio>

#include "map/db_buffer.h"
#include "map/map_manager.h"
#include "render/effect_manager.h"
#include "render/effect_skill.h"
#include "role/role_manager.h"
#include "skill/skill_manager.h"

static constexpr int kindOfSteadyPace = 1;  // of the column skillkind

static SkillEffectInfo infoOf(const SkillTypeData& type) {
    SkillEffectInfo info{type.EffectFile, type.RideEffectFile, type.EffectType, type.modeltype,
                         type.MusicEffect};
    // A text such as "{50,300}" gives 50 and 300. Numbers that can't be read leave their fields at
    // 0.
    std::sscanf(type.shake.c_str(), "{%d,%d}", &info.shakeX, &info.shakeY);
    return info;
}

static Role* findRole(int64_t id) {
    return id < 1 ? nullptr : RoleManager::getInstance().findRoleOny(id);
}

SkillAnimManager& SkillAnimManager::getInstance() {
    static auto* instance = new SkillAnimManager;
    return *instance;
}

SkillEffectInfo SkillAnimManager::getSkillInfoFromDB(int skillId) {
    const SkillTypeData* type = SkillManager::getInstance().GetSkillTypeData(skillId);
    return type ? infoOf(*type) : SkillEffectInfo();
}

void SkillAnimManager::reLoad() {
    m_rideEffectNames.clear();
    for (const auto& [id, type] : SkillManager::getInstance().getSkillTypes()) {
        // Names shorter than two characters are not counted, and a name shared by several skills
        // counts once.
        if (type.RideEffectFile.size() >= 2) m_rideEffectNames.insert(type.RideEffectFile);
    }
}

void SkillAnimManager::useAnims(int skillId, int64_t casterId, int64_t targetId, float x, float y, bool,
                                float speed, bool show) {
    const RoleManager& roles = RoleManager::getInstance();
    if (roles.m_bHideOtherEffect && casterId != roles.getLocalPlayerID()) return;
    Role* caster = findRole(casterId);
    const SkillTypeData* type = SkillManager::getInstance().GetSkillTypeData(skillId);
    // A name that is empty or starts with a space means no effect. The caster must exist, but the
    // target may be missing and is then passed on as null.
    if (!caster || !type || type->EffectFile.empty() || type->EffectFile.front() == ' ') return;
    // Skills of the steady kind play at speed 1, whatever speed the caller asks for.
    CEffectManager::getInstance().createEffect(skillId)->playSkillEffect(
        caster, caster->getPosition(), findRole(targetId), {x, y},
        type->skillkind == kindOfSteadyPace ? 1 : speed, show);
}

void SkillAnimManager::useAnims(int skillId, int64_t casterId, int64_t targetId, bool, float speed) {
    if (const Role* caster = findRole(casterId)) {
        useAnims(skillId, casterId, targetId, caster->getPosition().x, caster->getPosition().y, false, speed,
                 true);
    }
}

void SkillAnimManager::useBuffer(int buffId, int64_t casterId, int64_t targetId) {
    const int skillId = converBufferIdToSkillId(buffId);
    if (skillId > 0) useAnims(skillId, casterId, targetId, false, 1);
}

int SkillAnimManager::converBufferIdToSkillId(int buffId) const {
    return MapManager::getInstance().getBufferForDB(buffId)->SkillId;
}

void SkillAnimManager::addSkillEffectToSkillMap(int64_t roleId, int skillId, SkillEffect* effect) {
    // A second effect for the same creature and skill takes the place of the first, which is not
    // deleted. The caller must remove its entry before the effect dies, or findSkillAnim would
    // return a dangling pointer.
    m_roleEffects[{roleId, skillId}] = effect;
}

void SkillAnimManager::removeSkillEffectFromSkillMap(int64_t roleId, int skillId) {
    m_roleEffects.erase({roleId, skillId});
}

SkillEffect* SkillAnimManager::findSkillAnim(int64_t roleId, int skillId) const {
    const auto found = m_roleEffects.find({roleId, skillId});
    return found == m_roleEffects.end() ? nullptr : found->second;
}
