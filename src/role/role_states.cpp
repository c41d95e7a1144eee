/*
 * Carries out what a creature does when it enters, stays in or leaves a state. An attack by the
 * own player starts in the approach state, which asks the skill manager each frame whether the
 * skill can be cast, and ends in the attack state, with a detour through dismounting for a rider.
 * Each state is one object, so its fields outlast a visit and belong to the state, not to a
 * creature. An Enter may itself enter another state; the machine has already made the first one
 * current by then, so the inner change leaves it properly.
 */
#include "role/role_states.h"

#include "base/clock.h"
#include "base/failed_check.h"
#include "map/map_manager.h"
#include "role/role_manager.h"
#include "skill/skill_anim_manager.h"
#include "skill/skill_manager.h"
#include "social/social_mgr.h"
#include "widgets/dialogs/tips.h"

namespace {

// The one creature that the own player's states serve; null, and logged, for any other.
LocalPlayer* asLocalPlayer(Role* role) {
    if (role->isLocalPlayer()) return static_cast<LocalPlayer*>(role);
    base::logFailedCheck();
    return nullptr;
}

struct SkillQuery {
    explicit SkillQuery(bool useSkills)
        : skill(SkillManager::getInstance().querySkill(state, 0, 0, useSkills, 1)) {}
    bool canCast() const { return state == SKILL_QUERY_OK || state == SKILL_QUERY_SHIELD; }

    // Must stay declared before skill: members are initialised in this order, and querySkill
    // writes its result here while skill is being initialised. The other way round, this default
    // would overwrite the answer.
    eSkillQueryState state = SKILL_QUERY_NONE;
    int skill;
};

void sendCast(const Role& caster, int skill, int64_t target) {
    const engine::Vec2 place = caster.getPosition();
    SkillManager::getInstance().sendUseSkillMessage(MapManager::getInstance().getMapId(), target, skill,
                                                    place.x, place.y, 0, 0, 0, 0);
    LocalPlayer::raiseFaceAct(LocalPlayer::faceActSkill);
}

// False when nobody is selected.
bool faceSelected(Role& role) {
    const Role* selected = RoleManager::getInstance().findSelectedRole();
    if (selected) role.setDirection(selected->getPosition() - role.getPosition());
    return selected;
}

// Asks again which skill to use, since the answer may have changed since the approach. The cast is
// sent before the animation. A manual skill of a warrior ends in standing, without an attack
// animation; one of another class plays it without turning to the target, and the remaining skills
// play it only if someone is selected.
void attack(Role& role) {
    constexpr int targetsCaster = 2;
    SkillManager& skills = SkillManager::getInstance();
    const SkillQuery query(true);
    if (!query.canCast()) return role.enterState<LocalPlayerStateStand>();
    const int64_t selected = RoleManager::getInstance().getSelectRole();
    if (const SkillData* skill = skills.getSkillData(query.skill, false))
        sendCast(role, query.skill, skill->targetType == targetsCaster ? role.getID() : selected);
    const bool manual = SkillManager::isManaualSkill(query.skill);
    if (manual && role.isWarrior()) return role.enterState<LocalPlayerStateStand>();
    if (manual || faceSelected(role)) role.playAttackAni();
    SkillAnimManager::getInstance().useAnims(query.skill, role.getID(), selected, false, 1);
}

// The first of the types that is learned and can be cast now, or null.
SkillData* useFirstOf(std::initializer_list<int> types) {
    SkillManager& skills = SkillManager::getInstance();
    // The order of the list is the order of preference: a later type is tried only if each earlier
    // one is unknown or refused.
    for (int type : types) {
        const SkillData* skill = skills.getSkillData(type, true);
        if (skill && skills.queryAndUseSkill(skill->id, true)) return skills.getSkillData(type, true);
    }
    return nullptr;
}

}  // namespace

void LocalPlayerStateStand::Enter(Role* role) {
    role->playStandAni();
    // The exchange clears the request, so one call of setFaceOnEnter gives one message, however
    // often standing is entered later.
    if (std::exchange(m_faceOnEnter, false)) role->sendFacing(role->getDirection());
}

void LocalPlayerStateStand::Execute(Role* role, float seconds) {
    if (!role->getAttackState()) role->checkDoRestAnimate(seconds);
}

void LocalPlayerStateRun::Enter(Role* role) {
    if (LocalPlayer* player = asLocalPlayer(role)) player->startMove();
    // The facing is the way from the present position to the move's end, so it is right even
    // before the first step is made.
    role->sendFacing(role->getMoveDst() - role->getPosition());
}

void LocalPlayerStateRun::Exit(Role* role) {
    role->resetMove();
    role->stopAni();
}

// Decides at once if the approach is needed at all. A castable skill goes straight to the attack,
// a target out of reach starts the walk and keeps this state, and every other answer ends in
// standing.
void LocalPlayerStatePreAttack::Enter(Role* role) {
    const SkillQuery query(false);
    if (query.canCast()) return role->enterState<LocalPlayerStateAttack>();
    if (query.state == SKILL_QUERY_OUT_OF_REACH) {
        if (LocalPlayer* player = asLocalPlayer(role)) player->gotoEnemy();
        return;
    }
    if (query.state == SKILL_QUERY_NO_MANA) showCannotCastTip();
    role->enterState<LocalPlayerStateStand>();
}

void LocalPlayerStatePreAttack::showCannotCastTip() {
    constexpr int lacksMagicText = 2012, pause = 10;
    const int64_t now = timeout_gettime();
    // A tip at second 100 silences those up to second 110, and 111 shows one again. If the clock
    // was set back, now is smaller than the last tip and the tip is shown, instead of waiting for
    // the clock to catch up.
    if (now >= m_lastTip && now - m_lastTip <= pause) return;
    m_lastTip = now;
    showTip(lacksMagicText);
}

void LocalPlayerStatePreAttack::Execute(Role* role, float seconds) {
    constexpr float reportInterval = 0.5f;
    LocalPlayer* player = asLocalPlayer(role);
    if (!player) return;
    m_sinceReport += seconds;
    if (m_sinceReport > reportInterval) {
        m_sinceReport = 0;
        // The length of this frame's step: a speed of 100 and a frame of 0.02 seconds give 2. The
        // message's starting point lies that far behind the player, against the normalized
        // direction, so the direction's own length doesn't matter.
        const float way = player->getAttribute(Attribute::moveSpeed) * seconds;
        player->sendwalkMsg(player->getPosition() - player->getDirection().normalized() * way,
                            player->getPosition());
    }
    const SkillQuery query(false);
    // A skill that becomes castable in the middle of a step waits: neither condition holds then,
    // and the state goes on until the player has stopped moving.
    if (query.canCast() && !player->isMoving()) return player->enterState<LocalPlayerStateAttack>();
    if (!query.canCast() && query.state != SKILL_QUERY_OUT_OF_REACH)
        player->enterState<LocalPlayerStateStand>();
    player->checkToRide(seconds);
}

void LocalPlayerStatePreAttack::Exit(Role* role) {
    role->stopAni();
    const MapManager& maps = MapManager::getInstance();
    // The approach can be broken off anywhere, so a player left on a blocked point is moved to a
    // free one before the next state begins.
    if (maps.isBlock(role->getPosition())) role->setPosition(maps.findNoBlockPoint(role->getPosition()));
}

void LocalPlayerStateAttack::Enter(Role* role) {
    // A rider can't attack yet: the dismounting state sends the request and comes back here when
    // the dismounted telegram arrives, and then this test fails and the attack runs.
    if (role->isRider()) {
        role->enterState<LocalPlayerStateAttackUnRide>();
    } else {
        attack(*role);
    }
    MapManager::getInstance().resetCrossMapping();
}

void LocalPlayerStateAttackUnRide::Enter(Role*) {
    RoleManager::getInstance().sendUnRideMsg();
}

bool LocalPlayerStateAttackUnRide::OnMessage(Role* role, const Telegram& telegram) {
    // Taken before the mask is consulted, because ownDismounting doesn't contain this telegram and
    // would refuse it.
    if (telegram.message != eMessage::dismounted) return RoleState::OnMessage(role, telegram);
    role->enterState<LocalPlayerStateAttack>();
    return true;
}

void LocalPlayerStateManualAttack::Enter(Role* role) {
    faceSelected(*role);
    MapManager::getInstance().resetCrossMapping();
    role->playAttackAni();
}

void LocalPlayerStateDead::Enter(Role* role) {
    role->playDeadAni();
    MapManager::getInstance().resetCrossMapping();
}

bool LocalPlayerStateSit::OnMessage(Role* role, const Telegram& telegram) {
    if (AnimatedState::OnMessage(role, telegram)) return true;
    // The mask for sitting has no run, so the telegram gets this far. It ends the shared practice
    // but is still refused, and the player stays seated for now.
    if (telegram.message == eMessage::run && role->getAttribute(Attribute::coPractice) > 0)
        SocialMgr::getInstance().CancelCompractice();
    return false;
}

void LocalPlayerAutoUse::Enter(Role* role) {
    if (!role->isMagic() && !role->isTaoist()) return revertToPreviousState(role);
    SkillData* skill =
        role->isMagic()
            ? useFirstOf({SkillType::magicShield})
            : useFirstOf({SkillType::summonSkeleton, SkillType::summonBeast, SkillType::blessing});
    if (!skill) return;
    skill->cdTime = skill->cd;
    const int id = skill->id;
    role->playAttackAni();
    sendCast(*role, id, role->getID());
}

void LocalPlayerAutoUse::revertToPreviousState(Role* role) {
    // Going back to the display's update would only lead to this state's predecessor check again,
    // so standing replaces it.
    const bool fromUpdate = role->getStateMachine()->previous() == RoleStateUpdateDisplay::getInstance();
    if (fromUpdate) {
        role->enterState<LocalPlayerStateStand>();
    } else {
        role->revertToPreviousState();
    }
}

void RoleStateStand::Execute(Role* role, float seconds) {
    if (role->IsPlayer()) role->checkDoRestAnimate(seconds);
}

void RoleStateStand::Exit(Role* role) {
    role->stopAni();
    // Makes the next stand count its rest from the beginning.
    if (role->IsPlayer()) role->resetRestTime();
}

void RoleStateDead::Enter(Role* role) {
    role->stopAni();
    role->playDeadAni();
}

void RoleStateUpdateDisplay::Execute(Role* role, float) {
    // Entering the automatic cast again to show the new look would also cast the skill again, so
    // that one state is followed by standing.
    const bool fromAutoUse = role->getStateMachine()->previous() == LocalPlayerAutoUse::getInstance();
    if (fromAutoUse) {
        role->enterState<LocalPlayerStateStand>();
    } else {
        role->revertToPreviousState();
    }
}
