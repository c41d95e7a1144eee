// The own role: starting and stopping, its states and attributes, and its update in each frame.
#include "role/local_player.h"

#include "engine/log.h"
#include "lua/event_manage.h"
#include "map/map_manager.h"
#include "proto/Game_Other.pb.h"
#include "render/actor_role.h"
#include "role/role_head_blood_ui.h"
#include "role/role_manager.h"
#include "role/role_states.h"
#include "skill/auto_game_set_mgr.h"
#include "skill/skill_manager.h"

LocalPlayer::LocalPlayer() {
    m_id = 0;
    m_dayFlags[0] = m_dayFlags[13] = 255;  // used up, until the server says otherwise
}

void LocalPlayer::raiseFaceAct(FaceAct act) {
    raiseLuaEvent(LuaEvent::UPDATE_FaceAct, "%s%i%i", "FaceActChace", static_cast<int>(act), 0);
}

void LocalPlayer::initFsm() {
    Player::initFsm();
    m_trigger = {};
    m_autoFightPower = false;
    setRoleActive(true);
}

void LocalPlayer::initBloodUi() {
    initBloodUiEx(RoleHeadBloodUi::ownKind);
    updateBloodUIState();
}

void LocalPlayer::forgetConnection() {
    forgetStallAndEquipment();
    if (!isDead()) backToStand(0.1f);
    // The loop runs over a copy, so it stays valid even if an event changes m_buffIds.
    for (int id : std::vector(m_buffIds)) RoleManager::getInstance().DoSpecialBuffEvent(id, false);
    removeAllBuffs();  // but not the charged strikes, which the next state may confirm
    m_isGhost = false;
    forgetStatesAndColors();
}

// The frame.

void LocalPlayer::update(float dt) {
    // The timers run down before anything is decided, so a delay that ends in this frame no longer
    // holds back updateRun.
    if (m_stiffTime > 0) m_stiffTime -= dt;
    if (m_stepDelay > 0) m_stepDelay -= dt;
    Player::update(dt);
    // Killed in a state that takes no death (the wait for a charge, sitting), it falls when that is over.
    if (isDead() && isInState<LocalPlayerStateStand>()) onDeath();
    if (isDead()) m_shiftAttacks = m_pendingSkill = 0;  // a tap on a button isn't kept until the revival
    if (m_switchingMap) return;
    updateRun(dt);
    watchTriggers(dt);

    if (!m_headUi) return;
    if (!m_lookReady) m_headUi->setVisible(false);
    showNameLight(AutoGameSetMgr::getInstance().GetAutoGameFunEvent(GameSwitch::ownNameLight) != 0);
}

void LocalPlayer::updateRun(float dt) {
    if (isWalkStatus() || isRunStatus()) m_notMovedYet = false;
    // Stealing comes first and gets its time in each call, even during a step or a blow;
    // everything below waits until the role is done.
    if (StealRole(dt) || !isDoneStatus()) return;
    // A pending skill is usually cast at the end of a step or a blow. This casts one that waited for a
    // flinch.
    if (m_pendingSkill >= 1 && doUserSkillActive(false)) return;

    const bool isFree = !isOccupied();
    if (m_shiftAttacks != 0 && isFree) return doShiftAttack();
    // A held joystick uses up the frame even while the role is stiff, so none of the automatic
    // actions below can start against it.
    if (m_joystick.dir != DIR_NONE) {
        if (!isStiffTime()) CalculateRoleMove(m_joystick.dir, false);
        return;
    }
    // The order is the priority: the first that answers true ends the decision, and the ones after
    // it aren't asked in this frame.
    if (isFree && (ToHangUp() || CalculateAutoRun() || CalculateRoleRunAttack(dt) || RunToAim(dt))) return;
    if (!ToGather(dt)) DoAutoMagicShield();
}

// A trigger of the map fires when the role has stopped on it, but not during an automatic run or hang-up.
void LocalPlayer::watchTriggers(float dt) {
    constexpr float restTime = 0.1f;
    const bool rests = !m_autoRun && !SkillManager::getInstance().getHangUp() && isStandStatus();
    if (m_trigger.hasWalked && rests) {
        // Replacing the whole struct also clears hasWalked, so the same spot isn't looked up again
        // before the role has walked. With frames of 0.04 seconds the wait goes 0.06, 0.02, -0.02,
        // and the trigger fires in the third.
        m_trigger = {.id = MapManager::getInstance().CheckTriggerID(getPosition()), .wait = restTime};
    }
    if (m_trigger.id == 0 || (m_trigger.wait -= dt) >= 0) return;

    SIC_Other_RoleMapEvent request;
    request.set_dw_mapid(std::exchange(m_trigger.id, 0));
    // The id is already cleared here, so a trigger the role has left in the meantime is dropped
    // instead of being sent later.
    if (!rests) return;
    net::send(ID_COMMAND_Other_C_RoleMapEvent, request);
    tell(eMessage::clearCollisions);
}

// States.

bool LocalPlayer::changeState(uint32_t mask, const Telegram& telegram) {
    // A message outside the mask is refused before anything changes.
    if (!telegram.isIn(mask)) return false;
    switch (telegram.message) {
        case eMessage::run:
            // A role that is already running begins its next step without entering the state anew.
            if (isInState<LocalPlayerStateRun>()) {
                startMove();
            } else {
                enterState<LocalPlayerStateRun>();
            }
            return true;
        case eMessage::standAndFace:
            // The state is a shared instance, so the wish to turn has to be left there before the
            // state is entered.
            LocalPlayerStateStand::getInstance()->setFaceOnEnter();
            [[fallthrough]];
        case eMessage::stand:
        case eMessage::standUp:
            enterState<LocalPlayerStateStand>();
            return true;
        case eMessage::sit:
            enterState<LocalPlayerStateSit>();
            return true;
        case eMessage::attack:
            onAttackOrder();
            return true;
        case eMessage::beAttacked:
            enterState<LocalPlayerStateBeAttack>();
            return true;
        case eMessage::manualAttack:
            enterState<LocalPlayerStateManualAttack>();
            return true;
        case eMessage::autoUse:
            enterState<LocalPlayerAutoUse>();
            return true;
        case eMessage::dead:
            onDeath();
            return true;
        case eMessage::revive:
            onRevival();
            return true;
        case eMessage::dizzy:
            stopMotion();
            DisMoveEvent();
            enterState<LocalPlayerDizzyState>();
            return true;
        case eMessage::previousState:
            onRecovery();
            return true;
        case eMessage::updateDisplay:
            enterState<RoleStateUpdateDisplay>();
            return true;
        case eMessage::clearCollisions:
            clearCollisions();
            return true;
        case eMessage::collide:
        case eMessage::beCollided:
        case eMessage::moveTarget:
        case eMessage::queueFacing:
            return onOrderWithPoint(telegram);
        default:
            return false;
    }
}

bool LocalPlayer::onOrderWithPoint(const Telegram& telegram) {
    const Vec2* point = telegram.get<Vec2>();
    if (!point) {
        engine::log("LocalPlayer: telegram %d came without its point", static_cast<int>(telegram.message));
        return false;
    }
    switch (telegram.message) {
        case eMessage::collide:
            m_route.clear();
            beginCollide(*point);
            return true;
        case eMessage::beCollided:
            beginBeCollide(*point);
            return true;
        case eMessage::moveTarget:
            startAutoRun(*point);
            return true;
        default:
            // The turn is merely queued and no state changes, so the caller hears false although
            // the point was used.
            addRoleActionToStandFaceTo(*point);
            return false;
    }
}

void LocalPlayer::onAttackOrder() {
    RoleManager& roles = RoleManager::getInstance();
    const Role* selected = roles.findSelectedRole();
    // A selected NPC can't be struck: the order ends the attack state and leaves the current
    // target and state as they are.
    if (selected && selected->isNPC()) return setExitAttackState();
    m_attackTarget = roles.getSelectRole();
    enterState<LocalPlayerStatePreAttack>();
}

void LocalPlayer::onDeath() {
    m_chargedStrikes.clear();
    m_pendingSkill = 0;
    DisMoveEvent();  // for the server and for all others, a step that has begun is taken
    enterState<LocalPlayerStateDead>();
    MapManager::getInstance().switchMapBgm(true);
}

void LocalPlayer::onRevival() {
    m_attackTarget = 0;
    m_autoRun = false;
    m_moveStart = getPosition();
    enterState<LocalPlayerStateStand>();
    MapManager::getInstance().switchMapBgm(false);
}

// Back to the state before; but a step that was cut short is over, and dizziness doesn't come back.
void LocalPlayer::onRecovery() {
    State<Role>* before = m_machine.previous();
    // The display update is a passing state, and null means that there was none before; both lead
    // to standing too.
    if (before == LocalPlayerStateRun::getInstance() || before == LocalPlayerDizzyState::getInstance() ||
        before == RoleStateUpdateDisplay::getInstance() || !before) {
        return enterState<LocalPlayerStateStand>();
    }
    m_machine.change(before);
}

bool LocalPlayer::isDoneStatus() const {
    // The end of a blow counts as done so that the joystick can cut it short; updateRun holds back
    // the other actions through isOccupied.
    return m_act == ACT_STAND || m_act == ACT_ATTACK_END || m_act == ACT_REST || m_act == ACT_REST2;
}

bool LocalPlayer::isStiffTime() const {
    return m_stiffTime > 0 || isInState<LocalPlayerDizzyState>() || isColliding();
}

bool LocalPlayer::isCharging() const {
    return isInState<RoleStateBeforeCollide>() || isColliding();
}

// The end of a blow is never cut short, except by the joystick.
bool LocalPlayer::isOccupied() const {
    return isStiffTime() || (m_act == ACT_ATTACK_END && m_attackPhase == AttackPhase::end);
}

bool LocalPlayer::isLoadFisnish() const {
    // A part without an actor counts as loaded, so an unarmed role doesn't wait for a weapon.
    auto isLoaded = [this](int part) { return !getActor(part) || getActor(part)->isLoadFisnish(); };
    return isLoaded(ActorPart::body) && isLoaded(ActorPart::weapon);
}

// Ending what it does on its own.

void LocalPlayer::endHangUpAndTravel() {
    setAutoRun(false);
    SkillManager::getInstance().setHangUp(false, 0);
    MapManager::getInstance().SetAutoFindMap(false);
}

void LocalPlayer::StopTask() {
    endHangUpAndTravel();
    CancelClickAim();
}

void LocalPlayer::stopRoleAct() {
    StopTask();
    m_attackTarget = 0;
    tell(eMessage::stand);
}

// Unlike stopRoleAct, this doesn't cancel the clicked aim or the attack target, but it does drop
// the cells still to pass.
void LocalPlayer::stopToWaitTrade() {
    endHangUpAndTravel();
    m_route.clear();
    tell(eMessage::stand);
}

// Attributes.

void LocalPlayer::setAttribute(int id, int64_t value) {
    constexpr int firstOfTheClient = Attribute::pkValue;
    constexpr float restAfterCombat = 6;
    if (id < firstOfTheClient) {
        // Must come before the base class overwrites the old value: from 100 to 70 the change is
        // -30. The subtraction is unsigned because signed overflow would be undefined.
        m_attributeChanges[id] = static_cast<int64_t>(static_cast<uint64_t>(value) - getAttribute(id));
    }
    Player::setAttribute(id, value);

    const int speedInUse = isRider() ? Attribute::rideWalkSpeed : Attribute::walkSpeed;
    // The base class has stored the new value by now, so the speed copied is the current one. A
    // change to the speed not in use leaves moveSpeed alone.
    if (id == Attribute::riding || id == speedInUse)
        setAttribute(Attribute::moveSpeed, getAttribute(speedInUse));
    if (id == Attribute::inCombat && value == 0) m_rideTime = restAfterCombat;
}

void LocalPlayer::checkToRide(float dt) {
    constexpr int leastLevel = 50;
    constexpr float secondsBetweenTries = 2;
    // The order of the tests matters: the time runs just for a role on foot of level 50 or more.
    // After that a request can go out about every 2 seconds, or 6 seconds after combat ends.
    if (getLevel() < leastLevel || isRider() || (m_rideTime -= dt) >= 0) return;
    m_rideTime = secondsBetweenTries;
    if (m_autoRide) RoleManager::getInstance().sendRideMsg();
}

// What else the server says about the role.

void LocalPlayer::setRoleDayClearInfo(int index, uint8_t value) {
    // An index outside the 40 flags is ignored here, and the getter answers 0 for it.
    if (index >= 0 && index < static_cast<int>(m_dayFlags.size())) m_dayFlags[index] = value;
}

uint8_t LocalPlayer::getRoleDayClearInfo(int index) const {
    return index >= 0 && index < static_cast<int>(m_dayFlags.size()) ? m_dayFlags[index] : 0;
}

bool LocalPlayer::isInstancePassByIndex(int index) const {
    constexpr int instances = 12;
    // Each instance has one bit, the lowest for index 0: a value of 5 means that 0 and 2 are
    // passed and 1 isn't. The shift binds tighter than the mask.
    return index >= 0 && index < instances && (m_instancesPassed >> index & 1);
}

void LocalPlayer::ReleaseMouse(int status) {
    // Only the signs are compared: with a touch status of 2, releasing 1 clears it, while
    // releasing -1 or 0 leaves it.
    if ((status > 0 && m_touchStatus > 0) || (status < 0 && m_touchStatus < 0)) m_touchStatus = 0;
}
