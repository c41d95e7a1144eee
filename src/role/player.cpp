// Player: starting and stopping, its update in each frame, its moves, its mount and stall, and its death.
#include "role/player.h"

#include "base/pictures.h"
#include "item/stall_mgr.h"
#include "render/actor_role.h"
#include "role/player_title_ui.h"
#include "role/progress_bars.h"
#include "role/role_head_blood_ui.h"
#include "role/role_manager.h"
#include "role/role_states.h"
#include "skill/auto_game_set_mgr.h"

Player::Player() : Role(eCreatureType::player) {
    // Named with its class, since a virtual call in a constructor wouldn't reach an override in a
    // derived class anyway.
    Player::initFsm();
}

Player::~Player() = default;

void Player::initFsm() {
    using namespace ActorPart;
    constexpr std::pair<int, int> orders[] = {{shadow, 0}, {mount, 0},      {mountHead, 0}, {body, 7},
                                              {weapon, 2}, {wing, 7},       {head, 8},      {cloak, 4},
                                              {shield, 9}, {extraCloak, 6}, {backPiece, 5}};
    // The layers are made before the state machine. A part's number decides how it is stacked: the
    // shield, with 9, has the highest and the shadow and the mount, with 0, the lowest.
    for (auto [part, order] : orders) makeLayer(part, order);
    createStateMachine();
}

void Player::RemoveFromCache() {
    Role::RemoveFromCache();
    // From here on `checkEnterState` needs a new machine before it can set a first state. The
    // fields below are cleared so that nothing of this player, such as its mount, stall sign or
    // title, shows up when the object is used again.
    destroyStateMachine();
    resetLook();
    m_hasTab = false;
    m_rideId = 0;
    m_rideLevel = 0;
    m_mounting = m_rideChanged = false;
    m_partsMounting.reset();
    m_stallUi.reset();
    m_fabaoPath.clear();
    m_fabaoLockTime = 0;
    m_cycle = {};
    m_callName.clear();
    m_vipLevel = 0;
    setCurTilleData(0, 0, false);
    RoleManager::getInstance().removePlayer(this);
}

void Player::forgetStallAndEquipment() {
    // Goes through `exitStallState` rather than just dropping the sign, so that the player is also
    // told to stand up.
    if (m_stallUi) exitStallState();
    for (int position = 0; position < DISPLAY_COUNT; ++position) setDisplayAttr(position, 0);
    m_displayHues = {};
    m_rideChanged = true;  // it may come back without its mount
    m_mounting = false;
    m_partsMounting.reset();
}

std::string Player::getHeadFrameName() const {
    return GetHeadFilePath(getRoleTypeWithSex());
}

// Every frame.

void Player::update(float seconds) {
    // The mode chooses how much of `Role` is updated; the behaviour step is the same in all three.
    // In another mode only the fabao goes on.
    if (m_mode == fullMode)
        updateNormal(seconds);
    else if (m_mode == midMode)
        updateMid(seconds);
    else if (m_mode == lowMode)
        updateHigh(seconds);
    startUpdateFabao(seconds);
}

void Player::updateInvisible(float seconds) {
    // Out of view the mode isn't asked: the normal update runs.
    updateNormal(seconds);
    startUpdateFabao(seconds);
}

void Player::updateNormal(float seconds) {
    Role::updateNormal(seconds);
    updateBehaviour(seconds);
}

void Player::updateMid(float seconds) {
    Role::updateMid(seconds);
    updateBehaviour(seconds);
}

void Player::updateHigh(float seconds) {
    Role::updateHigh(seconds);
    updateBehaviour(seconds);
}

void Player::updateBehaviour(float seconds) {
    // The first state is entered before `updateState` runs, and a change of mount is settled
    // between the two. The drawing order is brought up to date last, after the state may have
    // moved the player.
    checkEnterState();
    resetRideState();
    updateState(seconds);
    if (m_active) checkAllPartReady();
    updateOrderAndView();
}

void Player::checkEnterState() {
    // Tried again in each update until both the machine and the look are there.
    if (!m_needsFirstState || !m_hasMachine || !m_lookReady) return;
    const bool own = isLocalPlayer();
    const bool keepsStall = isInRoleStateAny(Attribute::stall);
    // Death goes before stall and co-practice, so a player who is dead and still has the stall
    // attribute lies down and gets no sign.
    if (isDead()) {
        if (own) {
            setFirstState<LocalPlayerStateDead>();
        } else {
            setFirstState<RoleStateDead>();
        }
        showCorpse();
    } else if (keepsStall || isInRoleStateAny(Attribute::coPractice)) {
        playStandAni();  // players have no pictures of sitting
        if (own) {
            setFirstState<LocalPlayerStateSit>();
        } else {
            setFirstState<RoleStateSit>();
        }
        // Comes after the first state is set, because `enterStallState` sends the player a message
        // to sit.
        if (keepsStall) enterStallState();
    } else {
        playStandAni();
        if (own) {
            setFirstState<LocalPlayerStateStand>();
        } else {
            setFirstState<RoleStateStand>();
        }
    }
    // Done last, so that the hiding also covers a corpse or a standing picture that was only just
    // started.
    if (AutoGameSetMgr::getInstance().GetAutoGameFunEvent(GameSwitch::hidePlayers) != 0) setRoleHide(false);
}

// Moves and death.

void Player::doneWalkRun(Vec2 destination, bool walk, float seconds) {
    // Read before the base method, which may turn the player. The fabao needs both the old and the
    // new direction to follow the step.
    const eOctDir oldDir = getRoleDir();
    Role::doneWalkRun(destination, walk, seconds);
    if (isMoving()) queueFabaoStep(oldDir, getRoleDir());
}

bool Player::turnDir(const Vec2& point, int) {
    // The direction is set even if the player isn't standing; in that case the answer is false and
    // no animation is started.
    if (!setDirection(point - getPosition()) || !isStandStatus()) return false;
    m_actionPoint = point;
    playStandAni();
    return true;
}

void Player::doDead() {
    // Set before the question of deferral, so the player already counts as dead while the fall
    // itself is put off.
    setAttribute(Attribute::dead, 1);
    if (deferDeath()) return;
    // It falls where the server has it, at the end of the steps that are still to be shown.
    endStepAtOnce();
    // Only steps move the player, in their order. A queue of walk to A, a blow, run to B leaves it
    // at B; the blow is skipped. Without this it would fall where the picture had got to.
    for (const tagRoleAction& action : m_actionQueue) {
        if (action.type == ACT_WALK || action.type == ACT_RUN) setPosition(action.point);
    }
    m_actionQueue.clear();
    // Called after the queue is done, when the final position is known.
    doGroundItem();
    RoleManager& roles = RoleManager::getInstance();
    // A dead player can't stay selected. If it was the selected role, the local player is also
    // told to leave its attack state.
    if (roles.getSelectRole() == m_id) {
        roles.setSelectedRole(0);
        if (LocalPlayer* player = roles.getLocalPlayer()) player->setExitAttackState();
    }
    tell(eMessage::dead);
}

// Mount.

void Player::enterRideState(uint32_t typeId) {
    m_mounting = true;
    m_rideId = typeId;
    forEachActor([this](CActorRole& actor, int part) {
        // Parts that already have their mount textures are not waited for. With five parts of
        // which two are finished, three bits are set and the progress expects three.
        if (actor.isLoadRideFinish()) return;
        actor.loadRideTextureData();
        m_partsMounting.set(part);
    });
    ProgressBars::getInstance().startRideProgress(isLocalPlayer());
    RoleManager::getInstance().setRideMax(static_cast<int>(m_partsMounting.count()));
}

void Player::updateMounting() {
    RoleManager& roles = RoleManager::getInstance();
    forEachActor([&](CActorRole& actor, int part) {
        // Clearing the bit makes each part count once, although this check is repeated while the
        // others are still loading.
        if (!m_partsMounting[part] || !actor.isLoadRideFinish()) return;
        m_partsMounting.reset(part);
        roles.loadFinish();
    });
    if (roles.isRealFinish()) setRider(true);
}

void Player::setRider(bool rides) {
    m_mounting = false;
    m_partsMounting.reset();
    // The attribute is set before `loadAnimate`, so the look is loaded with the new riding state
    // already in place. The places of the head display and title follow later, when
    // `resetRideState` finds `m_rideChanged`.
    setAttribute(Attribute::riding, rides);
    loadAnimate(0, getPosition());
    m_rideChanged = true;
}

void Player::exitRideState() {
    setRider(false);
    MessageDispatcher::Instance().DispatchMsg(MessageDispatcher::atOnce, this, this, eMessage::dismounted);
    // An update of zero seconds lets the change be settled now instead of in the next frame. The
    // mount textures are released only after that, when the look without the mount has been
    // requested.
    update(0);
    forEachActor([](CActorRole& actor, int) { actor.releasRideTextureData(); });
}

void Player::resetRideState() {
    // Reading the flag also clears it, so one change is handled once.
    if (!std::exchange(m_rideChanged, false)) return;
    // The own player's blows and casts begin in its standing state.
    if ((isInState<RoleStateStand>() || isInState<LocalPlayerStateStand>()) && checkNeedMove())
        playStandAni();
    // Both displays are placed anew, because their position depends on whether the player rides.
    if (m_headUi) m_headUi->updateBloodPos(isRider());
    if (m_titleUi) m_titleUi->update(isRider());
}

// Stall.

void Player::enterStallState() {
    constexpr int signOrder = 20;
    const Vec2 signPlace(-60, -40);
    tell(eMessage::sit);
    // The sign is made once. A repeated call only sends the sit message and asks for the name
    // again.
    if (!m_stallUi) {
        m_stallUi = std::make_unique<PlayerStallStateUi>();
        m_stallUi->setGray(IsPlayerDeadView());
        m_stallUi->getNode()->setPosition(signPlace);
        m_node->addChild(m_stallUi->getNode(), signOrder);
        // The player turns towards the sign, up to 60 left and 40 down from it by the offset.
        // `turnDir` answers true only for a standing player, and only the own player then gets the
        // extra message.
        if (turnDir(getPosition() + signPlace) && isLocalPlayer()) tell(eMessage::standAndFace);
    }
    StallMgr::getInstance().getStallName(m_id);
}

void Player::exitStallState() {
    // Sent while the sign is still there; after the reset `GetStallName` answers with an empty
    // string.
    tell(eMessage::standUp);
    m_stallUi.reset();
}

void Player::setStallName(const std::string& name) {
    // A name that comes after the stall was closed finds no sign and is dropped.
    if (m_stallUi) m_stallUi->setStallName(name);
}

std::string Player::GetStallName() const {
    return m_stallUi ? m_stallUi->getStallName() : "";
}
