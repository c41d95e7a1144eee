// Player: its animations with their times and sounds, and the magic treasure that follows it.
#include <numbers>

#include "engine/actions.h"
#include "render/actor_role.h"
#include "resource/sound_mgr.h"
#include "role/player.h"
#include "role/role_fabao_node.h"
#include "role/role_manager.h"
#include "role/role_states.h"

namespace {

// playHurtSound and playDeathSound choose between these by getSex(): 0 takes the woman's number,
// anything else the man's.
constexpr int manHurtSound = 3, womanHurtSound = 4, manDeathSound = 5, womanDeathSound = 6;
// Measured from the local player. A death has no such limit; playDeathSound asks just for
// visibility.
constexpr float hurtHeardWithin = 600, attackHeardWithin = 1000;  // pixels
// Seconds. It bounds how long a locked treasure holds up its next stretch, and it is the pause
// before the treasure goes back after a move.
constexpr float fabaoTurnTime = 0.25f;

using Play = void (CActorRole::*)(int dir, float seconds);

// Null for a number that is no action.
Play playOf(eRoleAct act) {
    using A = CActorRole;
    // Indexed by the action number itself, so the entries must stand in the order of eRoleAct from
    // ACT_STAND to ACT_REPEL. A new action in that range needs its entry at the same place.
    constexpr Play onFoot[] = {
        &A::playStand,      &A::playWalk,        &A::playRun,        &A::playAttacked,
        &A::playDeath,      &A::playAttackEnd,   &A::playAttack,     &A::playMagic,
        &A::playToistMagic, &A::playCollect,     &A::playCollide,    &A::playRestHangUp,
        &A::playJumpAttack, &A::playRestHangUp2, &A::playMeditation, &A::playRepel};
    // Indexed by the distance from ACT_RIDE_STAND, in the order of the riding actions.
    constexpr Play riding[] = {&A::playRideStand, &A::playRideWalk,   &A::playRideRun,  &A::playRideAttacked,
                               &A::playRideDeath, &A::playRideAttack, &A::playRideMagic};
    if (act >= ACT_STAND && act <= ACT_REPEL) return onFoot[act];
    return act >= ACT_RIDE_STAND && act <= ACT_RIDE_MAGIC ? riding[act - ACT_RIDE_STAND] : nullptr;
}

}  // namespace

// Seconds for an action on foot. The riding actions have no case and would get the default of 1,
// so callers ask with the action as it was before changeActor.
float Player::getActionTime(eRoleAct act) const {
    switch (act) {
        case ACT_STAND:
            return 2;
        case ACT_WALK:
            return getRoleTime(moveWalk);
        case ACT_RUN:
            return getRoleTime(moveRun);
        case ACT_ATTACKED:
            return getAttactTime(0.3f);
        case ACT_DEATH:
            return 0.5f;
        case ACT_ATTACK_END:
            return getAttactTime(gRolePreAttackTime);
        case ACT_ATTACK:
            return getAttactTime(gRoleAttackTime);
        case ACT_MAGIC:
            return gRoleMagicTime;
        case ACT_JUMP_ATTACK:
            return 0.7f;
        default:
            return 1;
    }
}

eRoleAct Player::changeActor(bool riding, eRoleAct act) const {
    // Attack end and both rests have no riding picture of their own here and become the riding
    // stand. An action that is missing from the table, such as ACT_COLLECT, is returned unchanged
    // for a rider too.
    constexpr std::pair<eRoleAct, eRoleAct> mounted[] = {
        {ACT_STAND, ACT_RIDE_STAND},       {ACT_WALK, ACT_RIDE_WALK},   {ACT_RUN, ACT_RIDE_RUN},
        {ACT_ATTACKED, ACT_RIDE_ATTACKED}, {ACT_DEATH, ACT_RIDE_DEATH}, {ACT_ATTACK_END, ACT_RIDE_STAND},
        {ACT_ATTACK, ACT_RIDE_ATTACK},     {ACT_MAGIC, ACT_RIDE_MAGIC}, {ACT_REST, ACT_RIDE_STAND},
        {ACT_REST2, ACT_RIDE_STAND}};
    for (auto [onFoot, onMount] : mounted) {
        if (riding && onFoot == act) return onMount;
    }
    return act;
}

void Player::doPlayAnimal(eRoleAct act, float seconds) {
    stopMotion();
    // This must come before changeActor: a rider's magic then lasts gRoleMagicTime, while
    // ACT_RIDE_MAGIC would fall to the default of 1 second.
    if (seconds == 0) seconds = getActionTime(act);
    const eRoleAct shown = changeActor(isRider(), act);
    // Tested on what is shown, so a rider's attack, which is ACT_RIDE_ATTACK by now, makes no
    // sound here.
    if (shown == ACT_ATTACK && getDistanceToLocalPlayer() < attackHeardWithin)
        CSoundMgr::getHinstance().playSoundEffect(getAttackSound());
    // Standing on foot ignores the given time and takes 1 second. With 0 seconds given, a rider's
    // stand takes the 2 seconds of getActionTime, as ACT_RIDE_STAND is not ACT_STAND.
    if (const Play play = playOf(shown)) playOnParts(play, shown == ACT_STAND ? 1 : seconds);
    updateWeaponZOrder();
}

// m_act keeps the action on foot even for a rider; doPlayAnimal and loadPart translate it when
// they need it, so mounting does not leave a wrong action behind.
void Player::play(eRoleAct act, float seconds) {
    m_act = act;
    doPlayAnimal(act, seconds);
}

// Standing and moving.

void Player::playStandAni() {
    play(ACT_STAND, 1);
    placeHeadDisplays();
    // Standing up is what ends a hurt state: the role goes back to the state it was in before the
    // blow.
    if (isInState<LocalPlayerStateBeAttack>() || isInState<RoleStateBeAttack>()) revertToPreviousState();
}

void Player::playWalkAni() {
    playWalkAniForTime(getActionTime(ACT_WALK));
}

void Player::playRunAni() {
    playRunAniForTime(getRoleTime(moveRun));
}

void Player::playRepelAni() {
    playRepelAniForTime(getRoleTime(moveRun));
}

void Player::playWalkAniForTime(float seconds) {
    // Recorded even if the look is not ready, because loadPart reads m_act to give a part that
    // arrives later its action.
    m_act = ACT_WALK;
    if (m_lookReady) doPlayAnimal(m_act, seconds);
}

void Player::playRepelAniForTime(float seconds) {
    m_act = ACT_REPEL;
    if (m_lookReady) doPlayAnimal(m_act, seconds);
}

void Player::playRunAniForTime(float seconds) {
    play(ACT_RUN, seconds);
}

void Player::playCollideAniForTime(float seconds) {
    play(ACT_COLLIDE, seconds);
}

void Player::playRestAni(int action) {
    play(static_cast<eRoleAct>(action), 1);
}

void Player::playCollect() {
    play(ACT_COLLECT, 0);
}

void Player::playCollide() {
    play(ACT_COLLIDE, 0);
}

void Player::playRepel() {
    play(ACT_REPEL, 0);
}

// Fighting.

void Player::playAttackAni() {
    play(ACT_ATTACK, 0);
    ToAttackCallForTime(getActionTime(ACT_ATTACK));
}

void Player::playMagicAni() {
    // Magic counts as an attack for whatever reads m_act, while the parts are told to play
    // ACT_MAGIC.
    m_act = ACT_ATTACK;
    doPlayAnimal(ACT_MAGIC, 0);
    ToAttackCallForTime(getActionTime(ACT_MAGIC));
}

void Player::playMeditation() {
    play(ACT_MEDITATION, 0);
    ToAttackCallForTime(getActionTime(ACT_MEDITATION));
}

// The attack, magic and meditation animations end through this: once their time is over,
// CallStandBack is called.
void Player::ToAttackCallForTime(float seconds) {
    callAfter(seconds, &Role::CallStandBack);
}

bool Player::onAttackCallBack() {
    CallStandBack();
    return true;
}

void Player::playAttackedAni() {
    play(ACT_ATTACKED, 0);
    playHurtSound();
    callAfter(getActionTime(ACT_ATTACKED), &Player::endHurt);
}

void Player::endHurt() {
    // Standing comes first, since it leaves the hurt state; onRoleAction then runs in the state
    // that was restored.
    playStandAni();
    onRoleAction();
}

void Player::onAttackedPlay() {
    // In this state the blow is not shown at all, as the base's part is skipped along with the
    // sound.
    if (isInState<RoleStateBeCollide>()) return;
    Role::onAttackedPlay();
    if (isStandStatus()) playHurtSound();
}

bool Player::playDeadAni() {
    // A fall that is seen lasts 1 second, not the 0.5 that getActionTime gives for ACT_DEATH.
    play(ACT_DEATH, 1);
    playDeathSound();
    return true;
}

bool Player::playDeadBodyAni() {
    setMode(fullMode, true);
    return Player::playDeadAni();
}

// A fall that is over at once, so that every part stays at its last frame, also one that arrives later.
void Player::showCorpse() {
    // It cannot be 0, which doPlayAnimal reads as the action's own 0.5 seconds. The update below
    // advances by 0.01 seconds, well past the end of 0.001.
    constexpr float instant = 0.001f;
    m_act = ACT_DEATH;
    Player::doPlayAnimal(ACT_DEATH, instant);
    forEachActor([&](CActorRole& actor, int) { actor.update(instant * 10); });
}

// Sounds.

float Player::getDistanceToLocalPlayer() const {
    const Role* player = RoleManager::getInstance().getLocalPlayer();
    // Without a local player the distance is infinite, which fails both hearing limits and keeps
    // hurts and attacks silent.
    return player ? player->getPosition().distance(getPosition()) : INFINITY;
}

void Player::playHurtSound() const {
    if (isVisible() && getDistanceToLocalPlayer() <= hurtHeardWithin)
        CSoundMgr::getHinstance().playSoundEffect(getSex() == 0 ? womanHurtSound : manHurtSound);
}

void Player::playDeathSound() const {
    if (isVisible())
        CSoundMgr::getHinstance().playSoundEffect(getSex() == 0 ? womanDeathSound : manDeathSound);
}

// The magic treasure.

eOctDir Player::getFabaoDir(eOctDir dir) const {
    // Half a turn further, wrapped round: with eight directions, 1 gives 5 and 6 gives (6 + 4) % 8
    // = 2.
    return static_cast<eOctDir>((dir + octDirCount / 2) % octDirCount);
}

float Player::getFaBaoAngle(eOctDir dir) const {
    // Degrees, falling by 45 for each direction: 0 gives 90, 2 gives 0 and 3 gives 315. Starting
    // from 450 and not 90 keeps the remainder from being negative. A number that is no direction
    // gives 0.
    return dir >= 0 && dir < octDirCount ? (450 - 45 * dir) % 360 : 0;
}

engine::Vec2 Player::calEffectPosByDir(eOctDir dir, bool, Vec2 point) const {
    const float angle = getFaBaoAngle(getFabaoDir(dir)) * std::numbers::pi_v<float> / 180;
    // A point on an ellipse centred 40 above the given point, on the side opposite to dir. For
    // direction 0 the angle is 270 with eight directions, so the offset is about (0, 0); for
    // direction 4 it is 90, so about (0, 80).
    return point + Vec2(60 * std::cos(angle), 40 + 40 * std::sin(angle));
}

// A step with a turn is two stretches: the treasure swings round, and then dips for the move.
void Player::queueFabaoStep(eOctDir oldDir, eOctDir newDir) {
    if (oldDir != newDir) addFaBaoData({newDir});
    addFaBaoData({newDir});
}

void Player::addFaBaoData(const fabaoPathInfo& stretch) {
    // Stretches are dropped while the treasure is hidden, so it does not replay old moves when it
    // appears again.
    if (m_fabao && m_fabao->isVisible()) m_fabaoPath.push_back(stretch);
}

void Player::startUpdateFabao(float seconds) {
    if (m_fabaoPath.empty()) return;
    if (!m_fabao) return m_fabaoPath.clear();
    m_fabaoLockTime += seconds;
    // A treasure still locked in its turn gets up to 0.25 seconds. At 0.1 seconds a frame, two
    // calls return here and the third, at 0.3, goes on regardless of the lock.
    if (m_fabao->isTurnLock() && m_fabaoLockTime < fabaoTurnTime) return;
    m_fabaoLockTime = 0;
    m_fabao->releaseLock();
    m_fabao->UpdateTestDir(m_fabaoPath.front().newDir, m_act, getPosition());
    m_fabaoPath.erase(m_fabaoPath.begin());
}

void Player::fabaoMovEnd() {
    if (!m_fabao) return;
    // This also drops a return that an earlier call left waiting, so that one FabaoBack follows
    // the last move.
    m_fabao->stopAllActions();
    m_fabao->UpdateTestDir(getRoleDir(), m_act, getPosition());
    m_fabao->runAction(engine::Sequence::create(
        {engine::Delay::create(fabaoTurnTime), engine::Call::create({this, &Player::fabaoMoveEndCall})}));
}

void Player::UpdateMyFabaoVisible() {
    if (isLocalPlayer()) updateCompanionInView(true);
}
