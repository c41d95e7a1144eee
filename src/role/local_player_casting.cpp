// The own role's casts, and the animations of its blows.
#include "lua/script.h"
#include "map/map_manager.h"
#include "play/auto_action_mgr.h"
#include "render/effect_manager.h"
#include "role/role_manager.h"
#include "role/role_states.h"
#include "skill/auto_game_set_mgr.h"
#include "skill/skill_anim_manager.h"
#include "skill/skill_manager.h"
#include "widgets/dialogs/tips.h"

using engine::Vec2;

// A cast on its way from the player's wish to the server.
struct LocalPlayer::Cast {
    // Unlike 0, which prepareCast may leave as the target when nothing is selected, -1 goes to the
    // server for a cast that hits no role or is out of range.
    static constexpr int64_t nobody = -1;

    int skill = 0;
    bool isLimited = false;  // forbidden on this map: only the gesture is made
    Role* role = nullptr;    // the selected one, where the skill takes it
    int64_t target = 0;
    Vec2 point;
    bool isInRange = true;
};

namespace {

constexpr float shortestPhase = 0.01f;  // seconds; shorter ones are left out

bool reaches(const Role& caster, const Vec2& point, int cells) {
    return !Role::isOutSkillView(caster.getMapTitlePoint(), MapManager::getInstance().getTitleForMap(point),
                                 cells);
}

bool lacksItsTarget(const Role& caster, const SkillData& skill, const Vec2& point) {
    return skill.targetType == SkillTarget::selected && skill.NeedTarget == 1 &&
           !reaches(caster, point, cellsOfRange(skill.range));
}

}  // namespace

// Wishes.

void LocalPlayer::onManualAttackBtnPressed(int skill) {
    // During a trade the press ends the trade and casts nothing, since staysPut reports the trade
    // that it has just cancelled.
    if (!staysPut()) onUserSkillActive(skill, {});
}

void LocalPlayer::onUserSkillActive(int skill, Vec2 point) {
    constexpr int notEnoughMana = 13099;
    SkillManager& skills = SkillManager::getInstance();
    const SkillData* data = skills.getSkillDataByID(skill);
    if (m_frozen || isStiffTime() || !data || data->replaceId != SkillId::none) return;

    TestLimitSkill(skill);
    const eSkillQueryState state = skills.userSkillHand(skill, point.x, point.y, false);
    if (state == SKILL_QUERY_NO_MANA) showTip(notEnoughMana);
    if (!isCastable(state)) return;
    // The wish outlives a refusal because the role is moving: onRunCallBack takes it up when the
    // step ends, and callStandBack when an animation does.
    m_pendingSkill = skill;
    m_skillPoint = point;
    doUserSkillActive(false);
}

void LocalPlayer::onUserSkillActiveEX(int skill, Vec2 point) {
    if (isStiffTime() || !SkillManager::getInstance().getSkillDataByID(skill)) return;
    TestLimitSkill(skill);
    m_pendingSkill = skill;
    m_skillPoint = point;
    doUserSkillActive(false);
}

// The scripts say which skills a map forbids.
void LocalPlayer::TestLimitSkill(int skill) {
    SkillManager& skills = SkillManager::getInstance();
    if (!skills.IsCheckAllSkillLimit() && !skills.IsHadSkillLimit(skill)) return;
    // The skill number is split into its type and the remainder by skillLevelsPerType. The role
    // numbers go as text, since they are wider than the int that %i takes.
    const int answer = LuaControl::GetInstance()->CallFunc(
        "pre_apply", "%i%i%i%i%s%s", static_cast<int>(MapManager::getInstance().getMapId()), 0,
        skillTypeOf(skill), skill % skillLevelsPerType,
        std::to_string(RoleManager::getInstance().getSelectRole()), std::to_string(getID()));
    skills.UpdateSkillLimit(skill, answer == 1);
}

bool LocalPlayer::isForbidden(int skill) {
    const SkillManager& skills = SkillManager::getInstance();
    if (skill != SkillId::none && !skills.isPassedOver(skill)) TestLimitSkill(skill);
    return skills.IsSkillLimit(skill);
}

// The cast.

bool LocalPlayer::doUserSkillActive(bool fromCallback) {
    // fromCallback is true when callStandBack calls at the end of an animation, and then the role
    // needn't stand. False means that no cast was made, and callStandBack goes on to its next
    // animation.
    SkillManager& skills = SkillManager::getInstance();
    if (m_gather.isOrdered) StopGather();
    // While stiff the wish is dropped, not kept for later.
    if (isStiffTime()) m_pendingSkill = 0;
    // Here the wish stays, so that the end of the step or animation can bring it back.
    if (m_pendingSkill < 1 || (!fromCallback && (isMoving() || !isStandStatus()))) return false;
    if (!skills.getHangUp()) StopTask();

    // Takes the wish away before the checks below, so that a refused skill isn't tried again after
    // the next step.
    const SkillData* data = skills.getSkillDataByID(std::exchange(m_pendingSkill, 0));
    if (!data || !mayCast(*data)) return false;
    const SkillData skill = *data;  // the scripts that hear of the cast may change the list
    Cast cast = prepareCast(skill);
    if (!isCastable(skills.userSkillHand(skill.id, cast.point.x, cast.point.y, false))) return false;
    // Automatic fighting wastes no cast. Its monster may have moved since it gave the order, or have died and
    // been followed by one far away.
    const bool isJustTapped = !fromCallback && skillTypeOf(skill.id) == skills.GetJoyStickSkillTypeID();
    if (AutoActionMgr::getInstance().isRuning() && !isJustTapped && lacksItsTarget(*this, skill, cast.point))
        return false;

    if (skill.targetType == SkillTarget::toggle) {
        SendMsgAttackToSelf(skill.id);
        skills.useSkill(skill.id, false);
        if (isStandStatus()) playStandAni();
        return true;
    }
    // A forbidden skill isn't passed to useSkill, yet aimCast, sendCast and showCast still run for
    // it and look at isLimited themselves.
    if (!cast.isLimited) skills.useSkill(skill.id, true);
    // Must come first: it settles the target, the point and the range that the next two read, and
    // sends a turn ahead of the skill.
    aimCast(cast, skill);
    sendCast(cast);
    showCast(cast, skill);
    return true;
}

// A skill for riders is refused on foot and every other skill in the saddle, both with a tip;
// passive and replaced skills are refused silently.
bool LocalPlayer::mayCast(const SkillData& skill) {
    const bool needsMount = skill.UseOnMount == 1;
    if (needsMount != isRider()) {
        showTip(needsMount ? "此技能必须在骑乘状态下才能施放!" : "此技能必须在非骑乘状态下才能施放!");
        return false;
    }
    return skill.replaceId == SkillId::none && skill.iPassive != 1;
}

LocalPlayer::Cast LocalPlayer::prepareCast(const SkillData& skill) const {
    constexpr uint32_t typeThatIsNoTarget = 2103015;
    Cast cast;
    cast.skill = skill.id;
    cast.isLimited = SkillManager::getInstance().IsSkillLimit(skill.id);
    cast.point = MapManager::getInstance().getStandardMap(m_skillPoint);
    if (skill.WarriorType == WarriorKind::withoutTarget || skill.targetType == SkillTarget::ground)
        return cast;

    RoleManager& roles = RoleManager::getInstance();
    cast.target = roles.getSelectRole();
    cast.role = roles.findSelectedRole();
    if (!cast.role) return cast;
    cast.point = cast.role->getPosition();
    // The role stays in the cast, so within range aimCast gives 0 for this type rather than
    // nobody.
    if (cast.role->getTypeID() == typeThatIsNoTarget) cast.target = 0;
    return cast;
}

void LocalPlayer::aimCast(Cast& cast, const SkillData& skill) {
    constexpr int rangeOfHelp = 8;  // cells
    // Takes the target out first. The cases that hit a role put one back; ahead, ground, direction
    // and charge leave nobody.
    const int64_t selected = std::exchange(cast.target, Cast::nobody);
    switch (skill.targetType) {
        case SkillTarget::ahead:
            cast.point = getPosition() + getFacingOffset();
            break;
        case SkillTarget::selected:
            if (cast.role) cast.target = selected;
            cast.isInRange = !lacksItsTarget(*this, skill, cast.point);
            if (!cast.isInRange) showTip("目标超出施法范围!");
            break;
        case SkillTarget::self:
            cast.target = getID();
            break;
        case SkillTarget::selectedOrSelf:
            cast.target = cast.role ? selected : getID();
            // Without a selected role the caster is helped at its own place, which is within range
            // at distance 0.
            if (!cast.role) cast.point = getPosition();
            cast.isInRange = reaches(*this, cast.point, rangeOfHelp);
            break;
        case SkillTarget::ground:
            cast.isInRange = reaches(*this, cast.point, cellsOfRange(skill.range));
            break;
        case SkillTarget::direction:
            sendFacing((cast.point - getPosition()).normalized());
            break;
        case SkillTarget::charge:
            if (skillTypeOf(skill.id) != SkillType::charge) {
                sendFacing(getDirection());
            } else if (!cast.isLimited) {
                enterState<RoleStateBeforeCollide>();
                sendFacing(getFacingOffset());
            }
            break;
    }
    // Beyond reach the cast goes on without its target. showCast then leaves the facing alone,
    // except for a ground skill.
    if (!cast.isInRange) cast.target = Cast::nobody;
}

// The role stays stiff until a bullet has arrived.
void LocalPlayer::sendCast(const Cast& cast) {
    SkillManager& skills = SkillManager::getInstance();
    const CEffectManager& effects = CEffectManager::getInstance();
    const Vec2 own = getPosition();
    int flight = 0;  // milliseconds
    if (cast.isInRange && effects.getBulletSpeed(cast.skill, isRider()) >= 1) {
        flight = effects.getBulletTimeMove(cast.skill, isRider(), cast.point, own);
    }

    const int type = skillTypeOf(cast.skill);
    const bool isCalm =
        type == SkillType::summonSkeleton || type == SkillType::summonBeast || type == SkillType::charge;
    if (cast.isInRange && !isCalm && !cast.isLimited) shakeFor(cast.skill);
    const SkillTypeData* definition = skills.GetSkillTypeData(cast.skill);
    // With a StiffTime of 600 and a flight of 400 milliseconds the role is stiff for 1 second. A
    // StiffTime below 1 leaves m_stiffTime as it was, even when a bullet flies.
    if (definition && definition->StiffTime >= 1)
        m_stiffTime = (definition->StiffTime + std::max(flight, 0)) / 1000.f;

    skills.sendUseSkillMessage(MapManager::getInstance().getMapId(), cast.target, cast.skill, own.x, own.y,
                               cast.point.x, cast.point.y, flight, cast.isInRange ? 1 : -1);
    raiseFaceAct(faceActSkill);
}

void LocalPlayer::showCast(const Cast& cast, const SkillData& skill) {
    if (skill.targetType == SkillTarget::self) removeEffectBufferID(skill.id, true);
    if (skill.targetType == SkillTarget::charge) return;

    // Turns towards another role or a place on the ground. A cast on oneself keeps the facing,
    // since its point may be that of some selected role.
    if ((cast.target != Cast::nobody && cast.target != getID()) || skill.targetType == SkillTarget::ground) {
        setDirection((cast.point - getPosition()).normalized());
    }
    playGestureOf(skill.id);
    if (cast.isLimited) return;
    SkillAnimManager::getInstance().useAnims(skill.id, getID(), cast.target, cast.point.x, cast.point.y,
                                             false, 1, cast.isInRange);
}

// From the middle of its cell to that of the cell ahead.
Vec2 LocalPlayer::getFacingOffset() const {
    // A cell measures 60 by 40, so a step of 1 and -1 gives an offset of 60 and -40.
    constexpr float cellWidth = 60, cellHeight = 40;
    const ZVMapPoint step = stepOf(getRoleDir());
    return {step.x * cellWidth, step.y * cellHeight};
}

// True means that the shake was played and that the skill's type data exists, on which
// castMagicShield relies when it reads the StiffTime.
bool LocalPlayer::shakeFor(int skill) {
    const SkillEffectInfo effect = SkillAnimManager::getInstance().getSkillInfoFromDB(skill);
    const SkillTypeData* definition = SkillManager::getInstance().GetSkillTypeData(skill);
    if (effect.shakeX < 1 || effect.shakeY < 1 || !definition) return false;
    MapManager::getInstance().playShake(effect.shakeX, effect.shakeY, definition->shakex, definition->shakey);
    return true;
}

// The short way to the server, without aim or flight time: the last value is 0, where sendCast
// gives 1 or -1. Animation and stiffness are left to the caller.
void LocalPlayer::SendMsgAttackToRole(int skill, int64_t target, const Vec2& point) {
    const Vec2 own = getPosition();
    SkillManager::getInstance().sendUseSkillMessage(MapManager::getInstance().getMapId(), target, skill,
                                                    own.x, own.y, point.x, point.y, 0, 0);
    raiseFaceAct(faceActSkill);
}

// The magic shield, renewed by itself.

void LocalPlayer::DoAutoMagicShield() {
    castMagicShield(MapManager::getInstance().getStandardMap(getPosition() + getFacingOffset()), true);
}

bool LocalPlayer::DoHangUpMagicShield() {
    // Here the role isn't made stiff; true tells that a shield was cast.
    return isMagic() && castMagicShield(getPosition(), false);
}

bool LocalPlayer::castMagicShield(const Vec2& point, bool stiffens) {
    if (AutoGameSetMgr::getInstance().GetAutoGameFunEvent(GameSwitch::autoMagicShield) == 0) return false;
    if (hasTypeBuff(SkillType::magicShield)) return false;
    SkillManager& skills = SkillManager::getInstance();
    const SkillData* shield = skills.getSkillDataByType(SkillType::magicShield);
    if (!shield || !shield->canUse || shield->cdTime > 0) return false;
    const int skill = shield->id;
    if (!isCastable(skills.userSkillHand(skill, point.x, point.y, false)) || isForbidden(skill)) return false;

    skills.userSkillHand(skill, point.x, point.y, true);
    SendMsgAttackToRole(skill, 0, point);
    removeEffectBufferID(skill, true);
    SkillAnimManager::getInstance().useAnims(skill, getID(), getID(), point.x, point.y, false, 1, true);
    if (shakeFor(skill) && stiffens) {
        const int milliseconds = skills.GetSkillTypeData(skill)->StiffTime;
        if (milliseconds > 0) m_stiffTime = milliseconds / 1000.f;
    }
    playGestureOf(skill);
    return true;
}

// Animations.

void LocalPlayer::playThenStand(eRoleAct act, float seconds) {
    // m_act remembers what is playing, since callStandBack takes no argument and chooses the next
    // animation by it.
    m_act = act;
    doPlayAnimal(act, seconds);
    ToStandCallForTime(seconds);
}

// Starts the chain of a blow: attack, then doAttackEnd, then doPreAttack, then standing.
// callStandBack moves it on each time, and leaves out the end or the pause when its global time is
// 0.01 or less; without the end there is no pause either.
void LocalPlayer::playAttackAni() {
    m_attackPhase = AttackPhase::blow;
    playThenStand(ACT_ATTACK, getActionTime(ACT_ATTACK));
}

// Shows the motion of a blow for as long as a spell lasts. As m_act is ACT_ATTACK, the end of a
// blow follows here too.
void LocalPlayer::playMagicAni() {
    playThenStand(ACT_ATTACK, getActionTime(ACT_MAGIC));
}

void LocalPlayer::playMagicActive(int skillKind) {
    if (isCharging() || isDead()) return;
    const eRoleAct act = actOfSkillKind(skillKind);
    playThenStand(act, getActionTime(act));
}

void LocalPlayer::playGestureOf(int skill) {
    const SkillTypeData* definition = SkillManager::getInstance().GetSkillTypeData(skill);
    if (definition) playMagicActive(definition->skillkind);
}

void LocalPlayer::doAttackEnd() {
    // Both phases after a blow show ACT_ATTACK_END; this mark lets callStandBack tell the end,
    // which a pause may follow, from the pause, which leads to standing.
    m_attackPhase = AttackPhase::end;
    playThenStand(ACT_ATTACK_END, getAttactTime(gRoleAttackEndTime));
}

void LocalPlayer::doPreAttack() {
    m_attackPhase = AttackPhase::pause;
    playThenStand(ACT_ATTACK_END, getAttactTime(gRolePreAttackTime));
}

void LocalPlayer::ToStandCallForTime(float seconds) {
    callAfter(seconds, &LocalPlayer::callStandBack);
}

void LocalPlayer::callStandBack() {
    // Cleared first, as the calls below may start an animation and set m_act anew.
    const eRoleAct ended = std::exchange(m_act, ACT_STAND);
    if ((ended == ACT_ATTACK || ended == ACT_MAGIC) && gRoleAttackEndTime > shortestPhase)
        return doAttackEnd();

    // These two take no order to move, and nothing else would end them.
    if (isInState<LocalPlayerStateAttack>() || isInState<LocalPlayerAutoUse>())
        enterState<LocalPlayerStateStand>();
    // While shift attacks are counted, this call resets the count and leaves a pending skill for
    // later.
    if (m_shiftAttacks != 0) {
        m_shiftAttacks = 0;
    } else if (m_pendingSkill >= 1 && doUserSkillActive(true)) {
        if (isStandStatus()) playStandAni();
        return;
    }
    // The pause follows the end phase alone, so it can't repeat itself, and the hang-up battle
    // goes without it.
    const bool pauses = ended == ACT_ATTACK_END && m_attackPhase == AttackPhase::end &&
                        gRolePreAttackTime > shortestPhase && !SkillManager::getInstance().getHangUp();
    if (pauses) {
        doPreAttack();
    } else {
        playStandAni();
    }
}

void LocalPlayer::onAttackedPlay() {
    Role::onAttackedPlay();
    if (isStandStatus()) playAttackedAni();  // with its cry
}

bool LocalPlayer::playDeadAni() {
    // A dead role collects nothing, so the corpse is forgotten before the base class plays the
    // death.
    m_stealTarget = 0;
    return Player::playDeadAni();
}
