// The own role's buffs: charged strikes, and what it is kept from doing.
#include "lua/event_manage.h"
#include "map/db_buffer.h"
#include "map/map_manager.h"
#include "role/local_player.h"
#include "role/role_manager.h"
#include "role/role_states.h"
#include "skill/skill_manager.h"
#include "social/team_mgr.h"

namespace {

// The columns EffectType and EndEffectType.
enum BuffEffect : int { paralysed = 3, silenced = 6, rooted = 7, stunned = 8, modeLocked = 54, blinded = 56 };

// The id must have a row in the table, because a reference can't express that there is none.
const stuDBBuffer& buffRowOf(int buffId) {
    return *MapManager::getInstance().getBufferForDB(buffId);
}

// The learned skill whose charge the buff is, or null.
const SkillData* toggledBy(int buffId) {
    const SkillData* skill = SkillManager::getInstance().getSkillDataByID(buffRowOf(buffId).SkillId);
    return skill && skill->targetType == SkillTarget::toggle ? skill : nullptr;
}

void tellScripts(const SkillData& skill, bool on) {
    raiseLuaEvent(LuaEvent::CHATFRAME_OTHERINFO, "%s%s%i", "OnOffSkill", std::string(skill.skillName),
                  on ? 1 : 0);
}

}  // namespace

void LocalPlayer::addBufferId(int id) {
    Player::addBufferId(id);
    if (const SkillData* skill = toggledBy(id)) {
        // Removing the skill first avoids a double entry when a buff is renewed, and moves it to
        // the back, where UseLieYan looks first.
        RemoveLieYan(skill->id);
        m_chargedStrikes.push_back(skill->id);
        tellScripts(*skill, true);
    }

    const int skill = buffRowOf(id).SkillId;
    const SkillTypeData* definition = SkillManager::getInstance().GetSkillTypeData(skill);
    const bool answersCharge = skillTypeOf(skill) == SkillType::charge ||
                               (definition && definition->WarriorType == WarriorKind::charge);
    // Only a role still waiting for its charge is set back to standing; in other states the buff
    // changes nothing here.
    if (answersCharge && isInState<RoleStateBeforeCollide>()) {
        enterState<LocalPlayerStateStand>();
        FaBaoBack();
    }
}

void LocalPlayer::removeBufferId(int id) {
    if (const SkillData* skill = toggledBy(id)) {
        // The strike may already be gone because AttackToRole used it up. Removing it again does
        // no harm, and the scripts are told either way.
        RemoveLieYan(skill->id);
        tellScripts(*skill, false);
    }
    Player::removeBufferId(id);
}

void LocalPlayer::RemoveMyAllBuff() {
    m_chargedStrikes.clear();
    removeAllBuffs();
}

void LocalPlayer::keepOnlyBuffs(const std::vector<int>& ids) {
    // The loop runs over a copy, since removing buffs may change m_buffIds on the way.
    for (int id : std::vector(m_buffIds)) {
        if (std::ranges::count(ids, id) > 0) continue;
        TeamMgr::getInstance().RemoveBuffData(m_id, id);
        removeEffectBufferID(id, true);
        removeBufferId(id);
        RoleManager::getInstance().DoSpecialBuffEvent(id, false);
        UpdateShowAvantData();
        updateRolleColor();
    }

    // A strike stays charged on another map server as long as its buff, which has the skill's id, lasts.
    std::erase_if(m_chargedStrikes, [&](int skill) { return std::ranges::count(ids, skill) == 0; });
    // The strikes that remain are announced again, from a copy in case the event changes the list.
    for (int skill : std::vector(m_chargedStrikes))
        RoleManager::getInstance().DoSpecialBuffEvent(skill, true);
}

// Each effect yields a set of bits that can be joined with others. An effect not listed forbids
// nothing.
unsigned LocalPlayer::forbiddenBy(int effectType) {
    switch (effectType) {
        case paralysed:
            return mayRun | mayWalk | mayUseSkills | mayUseItems | mayEquip;
        case silenced:
            return mayUseSkills;
        case rooted:
            return mayRun | mayWalk;
        case stunned:
            return mayRun | mayWalk | mayUseSkills;
        case modeLocked:
            return mayChangeMode;
        case blinded:
            return maySee;
        default:
            return 0;
    }
}

void LocalPlayer::UpdateSpecialBuffer(bool added, int id) {
    Player::UpdateSpecialBuffer(added, id);

    int darkSeconds = 0;
    // The bans are counted anew from all present buffs, so the end of one buff doesn't lift a ban
    // that another still imposes. With a silenced and a rooted buff, losing the first leaves
    // running and walking forbidden.
    m_forbidden = 0;
    for (int buffId : m_buffIds) {
        const stuDBBuffer& buff = buffRowOf(buffId);
        // A row whose ContinuedParam_1 is below 1 forbids nothing while the buff lasts.
        if (buff.ContinuedParam_1 < 1) continue;
        m_forbidden |= forbiddenBy(buff.EffectType);
        if (buff.EffectType == blinded) darkSeconds = TeamMgr::getInstance().GetBuffLeftTime(getID(), buffId);
    }

    const stuDBBuffer& ended = buffRowOf(id);
    // Bans for good arise only when a buff ends and its FinishParam_1 is at least 1. They are kept
    // apart from m_forbidden, as the recount above would erase them.
    if (!added && ended.FinishParam_1 >= 1) {
        auto stopsMoves = [](int effect) { return (forbiddenBy(effect) & mayWalk) != 0; };
        if (stopsMoves(ended.EndEffectType)) {
            m_forbiddenForGood |= forbiddenBy(ended.EndEffectType);
        } else if (!stopsMoves(ended.EffectType)) {
            m_forbiddenForGood |= forbiddenBy(ended.EffectType);
        }
    }

    // A ban on either running or walking breaks off a run that is already under way.
    if (!(IsBuffCanRun() && IsBuffCanWalk()) && isInState<LocalPlayerStateRun>()) StopMove();
    // With m_attacking off, CalculateRoleRunAttack stops pursuing the enemy, and the end of the
    // ban doesn't resume it here.
    if (!IsBuffCanUseSkill()) m_attacking = false;
    constexpr int forEver = 99999999;
    // Lasting blindness has no running buff to take a time from, so it gets a very large number
    // instead of the seconds left.
    MapManager::getInstance().ShowDark(!IsBuffCanSee(), m_forbiddenForGood & maySee ? forEver : darkSeconds);
}
