// Role: its state machine, and what the others do when a telegram is taken.
#include "base/failed_check.h"
#include "role/role_manager.h"
#include "role/role_states.h"
#include "skill/skill_manager.h"

// Only opens the gate: the machine object is a member and exists all along, but HandleMessage
// refuses every telegram until this flag is set.
void Role::createStateMachine() {
    m_hasMachine = true;
}

void Role::destroyStateMachine() {
    // A fresh machine forgets the current, previous and global states without calling Exit on
    // them, so whatever an Exit would have stopped must be stopped elsewhere.
    m_machine = StateMachine<Role>(this);
    m_hasMachine = false;
    m_needsFirstState = true;
}

void Role::enterStandState() {
    if (isLocalPlayer()) {
        enterState<LocalPlayerStateStand>();
    } else {
        enterState<RoleStateStand>();
    }
}

void Role::revertToPreviousState() {
    // Both are the same after a state was entered from itself, since the machine records the old
    // state even then. Going back would then repeat that state, so standing is used, as when there
    // is no previous state.
    if (!m_machine.previous() || m_machine.previous() == m_machine.current()) return enterStandState();
    m_machine.change(m_machine.previous());
}

bool Role::HandleMessage(const Telegram& telegram) {
    return m_hasMachine && m_machine.handleMessage(telegram);
}

// The result says whether the telegram was taken; the machine offers a refused one to the global
// state. The mask is tested first, so a creature in otherHurt ignores sit, although the switch
// below knows it.
bool Role::changeState(uint32_t mask, const Telegram& telegram) {
    if (!telegram.isIn(mask)) return false;
    // Runs a reaction that needs a point. A telegram without one is logged and refused, and the
    // reaction isn't called.
    auto withPoint = [&](void (Role::*react)(const Vec2&)) {
        const Vec2* point = telegram.get<Vec2>();
        if (point) {
            (this->*react)(*point);
        } else {
            base::logFailedCheck();
        }
        return point != nullptr;
    };
    switch (telegram.message) {
        case eMessage::moveTo:
            return withPoint(&Role::onMoveTo);
        case eMessage::position:
            return withPoint(&Role::onPosition);
        case eMessage::collide:
            return withPoint(&Role::beginCollide);
        case eMessage::beCollided:
            return withPoint(&Role::beginBeCollide);
        case eMessage::queueFacing:
            return withPoint(&Role::addRoleActionToStandFaceTo);
        case eMessage::attack:
            return onAttack(telegram.get<AttackOrder>());
        case eMessage::beAttacked:
            // A missing attacker is allowed here, unlike a missing attack order.
            onBeAttacked(telegram.get<Attacker>());
            return true;
        case eMessage::sit:
            enterState<RoleStateSit>();
            return true;
        case eMessage::standUp:
        case eMessage::revive:
        // Despite its name this leads to standing, not to the state before. onRoleAction comes
        // after the change, so it already finds the creature standing.
        case eMessage::previousState:
            enterState<RoleStateStand>();
            onRoleAction();
            return true;
        case eMessage::dead:
            m_actionQueue.clear();  // or it would walk these steps after its revival
            enterState<RoleStateDead>();
            return true;
        case eMessage::dizzy:
            // The motion is ended before the state changes, or the creature would slide on while
            // dizzy.
            DisMoveEvent();
            stopMotion();
            enterState<RoleStateDizzy>();
            return true;
        case eMessage::updateDisplay:
            enterState<RoleStateUpdateDisplay>();
            return true;
        case eMessage::clearCollisions:
            clearCollisions();
            return true;
        default:
            return false;
    }
}

// Monsters and pets head for the newest point at once; the others take the server's steps one by one.
void Role::onMoveTo(const Vec2& point) {
    m_actionPoint = point;
    // Reads and clears the mark in one step, so it holds for this move only and the next one is
    // walked again.
    const bool teleports = std::exchange(m_teleports, false);
    if (!IsMonster() && !isPickPet()) {
        if (teleports) {
            addRoleActionToStand(point);
        } else {
            queueMove(m_walks ? ACT_WALK : ACT_RUN, point);
        }
    } else if (teleports) {
        // The old motion has to end before the position is set, or it would carry the creature
        // away from its new place.
        stopMotion();
        setPosition(point.x, point.y);
        enterState<RoleStateStand>();
    } else if (isInState<RoleStateRunTo>()) {
        // Already running: only the goal changes. Entering the state again would call its Exit and
        // so stop the animation at every new point.
        moveToActionPoint();
    } else {
        enterState<RoleStateRunTo>();
    }
}

void Role::onPosition(const Vec2& point) {
    constexpr float largestCorrection = 20;  // pixels; a monster that is farther away is still walking there
    if (point == getPosition()) return;
    m_actionPoint = point;
    if (!IsMonster() && !isPickPet()) return addRoleActionToStand(point);
    // A monster that is 12 pixels off is put right at once, while one that is 20 or more off keeps
    // its place and only remembers the point.
    if (point.distance(getPosition()) >= largestCorrection) return;
    setPosition(point);
    if (!isInState<RoleStateStand>()) enterState<RoleStateStand>();
}

bool Role::onAttack(const AttackOrder* order) {
    if (!order) {
        base::logFailedCheck();
        return false;
    }
    if (IsMonster()) m_act = ACT_ATTACK;  // so that it doesn't wait in the queue
    addRoleActionToAttack(order->targetId, order->skillId, order->targetPoint, order->ownPoint, order->flag);
    return true;
}

void Role::onBeAttacked(const Attacker* attacker) {
    // Without an attacker, or with one that isn't found, the creature keeps its direction but
    // still shows the hit.
    if (const Role* enemy =
            attacker ? RoleManager::getInstance().findRole(attacker->id, false, true) : nullptr)
        setDirection(enemy->getPosition() - getPosition());
    enterState<RoleStateBeAttack>();
}

void Role::setRoleState(EState state, bool on) {
    const uint32_t bit = maskOf(state);
    // Sets or clears one bit and leaves the others: with 0101 stored, switching 0001 off gives
    // 0100.
    m_battleStates = on ? m_battleStates | bit : m_battleStates & ~bit;
    if (state == EState::translucent) m_alwaysTranslucent = on;
    // The end of dizziness is told as previousState. The dizzy state takes it and leads to
    // standing, but the mask of the dead lacks it, so a corpse doesn't get up when its dizziness
    // runs out.
    if (state == EState::dizzy) tell(on ? eMessage::dizzy : eMessage::previousState);
}

bool Role::getRoleState(EState state) const {
    return m_battleStates & maskOf(state);
}

void Role::doAttackState() {
    // Only players have a movement for each skill. Other creatures, plain blows and skills without
    // data fall back to the common attack animation.
    const bool hasOwnMove = IsPlayer() && m_skillId != SkillId::plainAttack;
    const SkillTypeData* skill =
        hasOwnMove ? SkillManager::getInstance().GetSkillTypeData(m_skillId) : nullptr;
    if (!skill) return playAttackAni();
    m_act = actOfSkillKind(skill->skillkind);
    // The same duration drives the animation and the call that follows it, so the two end
    // together.
    const float seconds = getActionTime(m_act);
    doPlayAnimal(m_act, seconds);
    ToAttackCallForTime(seconds);
}
