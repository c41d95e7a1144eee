// Role: where it is and looks, the queue of its actions, and its moves.
#include <cmath>
#include <numbers>

#include "base/failed_check.h"
#include "engine/view.h"
#include "map/map_manager.h"
#include "render/effect_manager.h"
#include "render/effect_skill.h"
#include "role/creature_info.h"
#include "role/role_manager.h"
#include "role/role_motion.h"
#include "role/role_states.h"
#include "skill/skill_anim_manager.h"
#include "skill/skill_manager.h"

using engine::Vec2;

namespace {

// A longer step isn't walked: placeUnlessStepShows puts the role at its destination instead.
constexpr float longestShownStep = 640;  // pixels
// A charge or push takes 0.2 seconds for each stretch, however long it is. The one second is for
// walking monsters that don't count as fight monsters.
constexpr float monsterMoveTime = 1, collisionMoveTime = 0.2f, collisionAnimationTime = 0.25f;
constexpr int monsterBlowSkill = 2000001, collectSkill = 90400, chargeEffect = 1010701;

MapManager& maps() {
    return MapManager::getInstance();
}

// The direction of an angle, where each diagonal takes so many degrees and the straight ones the rest. The
// upper bound of a sector belongs to it.
eOctDir sectorOf(float radians, float diagonalWidth) {
    // With diagonals of 50 degrees, right reaches up to 20, up right to 70 and up to 110. With 30
    // they end at 30, 60 and 120. An angle of -90 becomes 270 and gives down. The input must lie
    // within one turn either way.
    float degrees = radians * 180 / std::numbers::pi_v<float>;
    if (degrees < 0) degrees += 360;
    constexpr eOctDir diagonals[] = {DIR_UP_RIGHT, DIR_UP_LEFT, DIR_DOWN_LEFT, DIR_DOWN_RIGHT};
    constexpr eOctDir straights[] = {DIR_RIGHT, DIR_UP, DIR_LEFT, DIR_DOWN};
    for (int quarter = 0; quarter < 4; ++quarter) {
        const float diagonal = 45 + 90 * quarter;
        if (degrees <= diagonal - diagonalWidth / 2) return straights[quarter];
        if (degrees <= diagonal + diagonalWidth / 2) return diagonals[quarter];
    }
    // What is left lies beyond the last diagonal, above 340 degrees for a width of 50, and belongs
    // to the right again.
    return DIR_RIGHT;
}

bool isMove(eRoleAct act) {
    return act == ACT_WALK || act == ACT_RUN;
}

template <class Item>
Item takeFirst(std::vector<Item>& queue) {
    // Copied before the erase, which would end a reference to it. The queue must not be empty.
    Item first = queue.front();
    queue.erase(queue.begin());
    return first;
}

}  // namespace

// The node's actions stop first, so that no running step moves the role afterwards. Its position
// stays, and resetMove makes it both start and destination.
void Role::resetMovement() {
    m_node->stopAllActions();
    m_actionQueue.clear();
    clearCollisions();
    resetMove();
    m_actionPoint = {};
    m_act = ACT_STAND;
    m_skillId = 0;
    m_dir = DIR_DOWN;
    m_teleports = m_walks = m_fast = false;
}

// Times.

float Role::getStepTime(int64_t speed, emRoleMove kind) const {
    // Keeps the index into the speeds below within its range. A wrong kind is logged and takes one
    // second.
    if (kind < moveWalk || kind > moveRideRun) {
        base::logFailedCheck();
        return 1;
    }
    // Speed is in steps per minute, so 120 gives half a second. Without a usable speed the own
    // role takes the one kept for this kind of move, and then the base speed serves, raised to at
    // least 1 so that the division holds.
    if (speed <= 0 && isLocalPlayer()) speed = m_speeds[kind];
    if (speed <= 0) speed = std::max(gRoleBaseSpeed, 1);
    return 60.f / speed;
}

float Role::getRoleTime(emRoleMove kind) const {
    return getStepTime(getAttribute(Attribute::moveSpeed), kind);
}

float Role::getMonsterSpeed() const {
    constexpr int fastest = 3000;
    const int speed = m_info ? m_info->SpeedXZ : 0;
    // The result is the seconds for a step, not a speed: 60 gives 1 and 3000 gives 0.02. Values
    // outside the range, or no creature data, give one second.
    return speed >= 1 && speed <= fastest ? static_cast<float>(60.0 / speed) : 1;
}

// Place.

void Role::setPosition(float x, float y) {
    // RoleMotion calls this form in each frame of a step. It moves the head displays along but
    // leaves the drawing order alone, which the form with a vector updates as well.
    m_node->setPosition(Vec2(x, y));
    placeHeadDisplays();
}

void Role::setPosition(const Vec2& position) {
    setPosition(position.x, position.y);
    updateRoleOrderOnMap();
}

ZVMapPoint Role::getMapTitlePoint() const {
    return maps().getTitleForMap(getPosition());
}

Vec2 Role::getPostionForMap() const {
    return maps().getMapGirdForPos(getPosition());
}

ZVMapPoint Role::getMapTitleDstPoint() const {
    return maps().getTitleForMap(m_moveDst);
}

bool Role::isOnItsWay() const {
    // With a state machine the state decides, since the act alone doesn't tell that a run is under
    // way. Without one there is just the act to go by.
    if (!m_hasMachine) return isMove(m_act);
    return isInState<RoleStateRunTo>() || isInState<LocalPlayerStateRun>();
}

Vec2 Role::getRoleRealPoint() const {
    // A role on its way counts as being at its destination already, though it is drawn between two
    // cells.
    return isOnItsWay() ? m_moveDst : getPosition();
}

ZVMapPoint Role::getRoleRealMapPoint() const {
    return maps().getTitleForMap(getRoleRealPoint());
}

bool Role::isRoleBlock(const ZVMapPoint& cell) const {
    // A role that walks from A to B with a step to C queued blocks B and C, but no longer A.
    return getRoleRealMapPoint() == cell ||
           std::any_of(m_actionQueue.begin(), m_actionQueue.end(), [&](const tagRoleAction& action) {
               return isMove(action.type) && maps().getTitleForMap(action.point) == cell;
           });
}

bool Role::isOutsideView(const Vec2& centre, const Vec2& point, bool near) {
    const engine::Size window = engine::View::getInstance().getWindowSize();
    // With a window 1280 wide, a point is outside from more than 660 pixels to the side in the
    // near case and more than 690 otherwise. One axis is enough.
    const float margin = near ? 20 : 50;
    return std::abs(point.x - centre.x) > window.width / 2 + margin ||
           std::abs(point.y - centre.y) > window.height / 2 + margin;
}

bool Role::isOutSkillView(const ZVMapPoint& from, const ZVMapPoint& to, int range) {
    return from.LineDistance(to) > range;
}

bool Role::isEnvAnimOutsideView(const engine::Rect& area, const Vec2& centre) {
    const engine::Size window = engine::View::getInstance().getWindowSize();
    // The rectangle begins at its lower corner, so half the window is taken off the centre.
    return !area.intersects({centre - Vec2(window) / 2, window});
}

// Facing.

bool Role::setDirection(const Vec2& direction) {
    // The facing is stored in whole thousandths, so (0.6, -0.8) becomes 600 and -800. The bound is
    // tested before the conversion, since a value that doesn't fit the integer would make it
    // undefined. Such a value counts as 0.
    auto thousandths = [](float value) {
        constexpr float largest = 1e12f;  // also keeps out what is no number
        return std::abs(value) < largest ? static_cast<int64_t>(value * 1000) : 0;
    };
    const int64_t x = thousandths(direction.x), y = thousandths(direction.y);
    // Compared in thousandths, so a tiny change doesn't count. The caller learns from false that
    // nothing turned, and the buff effects are left alone.
    if (x == getAttribute(Attribute::horizontalFacing) && y == getAttribute(Attribute::verticalFacing))
        return false;
    setAttribute(Attribute::horizontalFacing, x);
    setAttribute(Attribute::verticalFacing, y);
    UpdateDir();
    turnBuffEffects();
    return true;
}

void Role::sendFacing(const Vec2& direction) const {
    SkillManager::getInstance().sendChangeFaceMessage(getID(), direction.x, direction.y);
}

Vec2 Role::getDirection() const {
    // The vector is a thousand times as long as the one that was set. UpdateDir uses its angle,
    // for which the length doesn't matter.
    return Vec2(getAttribute(Attribute::horizontalFacing), getAttribute(Attribute::verticalFacing));
}

// Cells are wider than high, so a figure's diagonals are wide.
void Role::UpdateDir() {
    const Vec2 direction = getDirection();
    // A role without a facing looks down, towards the viewer. Its angle would otherwise read as 0,
    // which is right.
    m_dir = direction == Vec2() ? DIR_DOWN : sectorOf(getAngle(direction), 50);
}

float Role::getAngle(const Vec2& direction) {
    const float angle = direction.angle();
    return std::isnan(angle) ? 0 : angle;
}

eOctDir Role::getDirForAngle(float radians) {
    // The remainder keeps its sign, and sectorOf turns a negative angle round. Here 405 degrees
    // becomes 45 and gives up right. The diagonals are narrower than in UpdateDir: 25 degrees is
    // right here but up right there.
    return sectorOf(std::fmod(radians, 2 * std::numbers::pi_v<float>), 30);
}

eOctDir Role::getDirForMapPoint(const ZVMapPoint& from, const ZVMapPoint& to) {
    // Reduces the way to the sign of each axis, so from (3, 3) to (8, 1) the step is (1, -1),
    // however unequal the distances. For two equal cells it is (0, 0), and the fallback below
    // answers.
    const ZVMapPoint step((to.x > from.x) - (to.x < from.x), (to.y > from.y) - (to.y < from.y));
    for (int dir = 0; dir < octDirCount; ++dir) {
        if (stepOf(dir) == step) return static_cast<eOctDir>(dir);
    }
    return DIR_DOWN;
}

ZVMapPoint Role::MapForDir(const ZVMapPoint& cell, int dir, bool far) {
    return cell + stepOf(dir) + (far ? stepOf(dir) : ZVMapPoint());
}

// The queue.

bool Role::checkNeedMove() const {
    // These acts may be broken off for a queued action. During others the queue waits until their
    // end calls onRoleAction again.
    return m_act == ACT_STAND || m_act == ACT_COLLECT || m_act == ACT_REST || m_act == ACT_REST2 ||
           m_act == ACT_MEDITATION || m_act == ACT_RIDE_STAND;
}

bool Role::checkMoveAction(const std::vector<tagRoleAction>& queue, const Vec2& point, eRoleAct type) {
    // True means that the action is worth adding. It is compared with the last one alone, so the
    // way A, B, A keeps its return.
    return queue.empty() || queue.back().type != type || queue.back().point != point;
}

void Role::removeRoleAction(eRoleAct type) {
    std::erase_if(m_actionQueue, [type](const tagRoleAction& action) { return action.type == type; });
}

void Role::addRoleActionToStand(const Vec2& point) {
    queueStand({.point = point});
}

void Role::addRoleActionToStandFaceTo(const Vec2& direction) {
    queueStand({.onlyTurns = true, .facing = direction});
}

void Role::queueStand(const tagRoleAction& stand) {
    // A role that stands does it at once. Otherwise the stand has to wait its turn, or it would
    // cut off the steps before it.
    if (isStandStatus()) {
        doRoleAction(stand);
    } else {
        queueAction(stand);
    }
}

void Role::queueMove(eRoleAct type, const Vec2& point) {
    if (!checkMoveAction(m_actionQueue, point, type)) return;
    // The speed of this moment travels with the step, and startQueuedMove sets it again, so a
    // later change doesn't alter steps that were ordered before.
    queueAction(
        {.type = type, .point = point, .speed = static_cast<int>(getAttribute(Attribute::moveSpeed))});
}

void Role::addRoleActionToAttack(int64_t targetId, int skillId, const Vec2& targetPoint, const Vec2& ownPoint,
                                 bool flag) {
    // The own point is also the action's point, so doRoleAction puts the role there before it
    // strikes.
    const tagRoleAction attack{
        .type = ACT_ATTACK, .point = ownPoint, .attack = {skillId, targetId, targetPoint, ownPoint, flag}};
    // Monsters and the other roles that aren't players break off a running attack for the next
    // one. A player's attack waits in the queue.
    if (!IsPlayer() && m_act == ACT_ATTACK) {
        doRoleAction(attack);
    } else {
        queueAction(attack);
    }
}

// A new action makes queued stands needless, so the queue holds one stand at most, at its end.
void Role::queueAction(const tagRoleAction& action) {
    removeRoleAction(ACT_STAND);
    m_actionQueue.push_back(action);
    onRoleAction();
}

void Role::onRoleAction() {
    if (!checkNeedMove() || m_actionQueue.empty()) return;
    skipLateActions();
    // The action leaves the queue before it runs, because running it may call this method again,
    // as startStand does. Otherwise the same action would be played twice.
    doRoleAction(takeFirst(m_actionQueue));
}

// A line that stood still brings many actions at once. Shown one by one, they would keep the role late for
// minutes.
void Role::skipLateActions() {
    constexpr int mostWaiting = 4, kept = 2;
    // Of seven waiting actions the last two are kept: the role jumps to the point of the fifth,
    // and the first five go unseen. Four or fewer are all played.
    if (m_actionQueue.size() <= mostWaiting) return;
    const auto firstKept = m_actionQueue.end() - kept;
    setPosition(std::prev(firstKept)->point);  // a step or an attack: stands come last
    m_actionQueue.erase(m_actionQueue.begin(), firstKept);
}

void Role::doRoleAction(const tagRoleAction& action) {
    if (isMove(action.type)) return startQueuedMove(action);
    if (action.type != ACT_STAND && action.type != ACT_ATTACK) return;
    // A step still running would overwrite the new position in its next frame. The destination is
    // set along with the position, so that both agree for those who ask where the role is heading.
    stopMotion();
    if (action.onlyTurns) {
        setDirection(action.facing);
    } else {
        setPosition(action.point);
        m_moveDst = action.point;
    }
    if (action.type == ACT_STAND) {
        startStand();
    } else {
        startAttack(action.attack);
    }
}

void Role::startStand() {
    enterStandState();
    // Goes on with what is queued, which may start a step or an attack before this returns.
    onRoleAction();
}

void Role::startQueuedMove(const tagRoleAction& move) {
    stopMotion();
    m_actionPoint = m_moveDst = move.point;
    // A step to where the role already is has no direction and takes no time, so the next action
    // follows at once.
    if (getPosition() == move.point) return startStand();
    // Set when more is waiting behind this step. It has to be known before the state is entered,
    // as do the action point and whether the role walks.
    m_fast = !m_actionQueue.empty();
    setAttribute(Attribute::moveSpeed, move.speed);
    m_walks = move.type == ACT_WALK;
    enterState<RoleStateRunTo>();
}

void Role::startAttack(const AttackOrder& order) {
    m_skillId = order.skillId;
    // The role is already at its own point here, so the facing is right for the strike.
    setDirection(order.targetPoint - getPosition());
    // Collecting doesn't enter the attack state. It plays while the role counts as standing, so
    // the queue may go on.
    if (order.skillId == collectSkill) {
        enterStandState();
        playCollect();
        return onRoleAction();
    }
    enterState<RoleStateAttack>();
    if (IsMonster() && order.skillId == monsterBlowSkill) return;
    // The attack speed is held in thousandths, so 1500 is passed on as 1.5.
    SkillAnimManager::getInstance().useAnims(order.skillId, m_id, order.targetId, order.targetPoint.x,
                                             order.targetPoint.y, false,
                                             getAttribute(Attribute::attackSpeed) / 1000.f, order.flag);
}

// Moves of the others.

void Role::moveToActionPoint() {
    // Monsters and pets have their own way of walking, with its own timing. The rest, and those
    // that run, take the common path.
    if (m_walks && (IsMonster() || isPickPet())) return runTo(m_actionPoint, false);
    gotoPos(m_actionPoint, false, !m_walks);
    m_fast = false;
}

void Role::gotoPos(Vec2 point, bool, bool run) {
    if (isLocalPlayer() || !m_hasMachine) base::logFailedCheck();
    m_moveDst = point;
    const Role* player = RoleManager::getInstance().getLocalPlayer();
    // The step is skipped when both its ends are out of view. If one end is inside, it must be
    // shown, or the role would pop up or vanish at the edge.
    if (player && isOutsideView(player->getPosition(), point, true) &&
        isOutsideView(player->getPosition(), getPosition(), true)) {
        setPosition(point);
        return CallStandBack();
    }
    setVisiable(true);
    doneWalkRun(point, !run, getRoleTime(run ? moveRun : moveWalk));
}

bool Role::placeUnlessStepShows(const Vec2& destination) {
    // False tells the caller to show the step. True means that the role is already there and
    // nothing more is to be played.
    if (m_hasTextures && getPosition().distance(destination) <= longestShownStep) return false;
    setPosition(destination);
    // A step that is still under way would pull the role back to its old place.
    if (!m_hasTextures || isMove(m_act)) CallStandBack();
    return true;
}

void Role::doneWalkRun(Vec2 destination, bool walk, float seconds) {
    // The direction must come before the placing: once the role is at the destination the
    // difference is zero, and it would look down.
    setDirection(destination - getPosition());
    if (placeUnlessStepShows(destination)) return;
    m_fast = false;
    if (walk) {
        playWalkAniForTime(seconds);
    } else {
        playRunAniForTime(seconds);
    }
    doMoveAction(destination, seconds, &Role::CallStandBack);
}

void Role::runTo(Vec2 destination, bool) {
    m_moveDst = destination;
    setDirection(destination - getPosition());
    // Without textures there is nothing to animate, so the role is placed and stands without a
    // wait.
    if (!m_hasTextures) {
        setPosition(destination);
        return enterState<RoleStateStand>();
    }
    playWalkAni();
    float seconds = monsterMoveTime;
    // These walk at their own speed over the real distance: three cells at speed 120 take 3 * 0.5
    // = 1.5 seconds. For the rest a step lasts one second whatever its length.
    if (isPickPet() || isFightMonster()) {
        const int cells =
            maps().getTitleForMapEx(getPosition()).LineDistance(maps().getTitleForMapEx(destination));
        seconds = getRoleTime(moveWalk) * cells;
    }
    doMoveAction(destination, seconds, isPickPet() ? &Role::PickPetCallStandBack : &Role::CallStandBack);
}

void Role::doMoveAction(const Vec2& destination, float seconds, Sequel then) {
    const Role* player = RoleManager::getInstance().getLocalPlayer();
    // A hidden role is shown only when it is in view; otherwise its next update would hide it again.
    if (!isVisible() && (!player || !isOutsideView(player->getPosition(), getPosition(), false)))
        setVisiable(true);
    // This replaces the action that runs on the node, together with its sequel. The sequel given
    // here is called when the time is over.
    m_motion->start(seconds, destination, then);
}

void Role::startWait(float seconds, Sequel then) {
    // During a charge or push a wait would replace the motion whose sequel ends it, and the role
    // would stay in that state.
    if (!isColliding()) m_motion->start(seconds, std::nullopt, then);
}

void Role::stopMotion() {
    // The same holds for stopping: the running motion has to reach its end, so that the collision
    // can finish.
    if (!isColliding()) m_node->stopAllActions();
}

void Role::endStepAtOnce() {
    if (!isMove(m_act)) return;
    // Takes the role to where the step would have ended. Its sequel isn't called, so the caller
    // decides what comes next.
    setPosition(m_moveDst);
    stopMotion();
}

void Role::standCallback() {
    if (isLocalPlayer()) base::logFailedCheck();
    stopMotion();
    enterStandState();
}

void Role::CallStandBack() {
    // The usual end of a step. The role must stand before the queue is asked, since checkNeedMove
    // refuses while it still walks.
    standCallback();
    onRoleAction();
}

void Role::PickPetCallStandBack() {
    // The next queued action may already have begun when the pet's own part follows.
    CallStandBack();
    DoPickPetStandBack();
}

void Role::backToStand(float delay) {
    if (!isDead()) callAfter(delay, &Role::playStandAni);
}

void Role::RoleTransport(const Vec2& point, int effectId) {
    LocalPlayer* player = RoleManager::getInstance().getLocalPlayer();
    // The new position comes before the collision is cancelled, because cancelCollision takes the
    // current position as the destination. In the other order the role would be put back to the
    // old place.
    setPosition(point);
    m_actionQueue.clear();  // all of it happened at the old place
    cancelCollision();
    if (!m_active) return;                                 // a monster whose death has waited may be gone now
    if (this != player && isMove(m_act)) CallStandBack();  // its step would draw it back
    // Start and destination become the new place, so no rest of the old way is walked.
    resetMove();
    if (this == player)
        player->inNewMap();
    else if (!player || isOutsideView(player->getPosition(), point, false))
        return;
    if (CEffectSkill* effect = CEffectManager::getInstance().createEffect(effectId))
        effect->playEffectFallDown(this, point);
}

// The own player's step.

void Role::setRoleMoveTo(const Vec2& destination, float seconds, int, int) {
    // Steps can be joined. While one is running the start stays and the time is added: 0.5 seconds
    // more make 0.5 into 1. A start is taken from the position just when no time is pending.
    if (m_moveDuration == 0) m_moveStart = getPosition();
    m_moveActive = true;
    m_moveDuration += seconds;
    m_moveDst = destination;
}

void Role::updateMove(float seconds) {
    if (m_act == ACT_DEATH || isDead()) return;
    m_moveElapsed += seconds;
    if (m_moveElapsed < m_moveDuration) {
        // The point is found from the share of time that has passed: from (0, 0) to (64, 32),
        // after 0.25 of 0.5 seconds, it is (32, 16). Whole pixels are used on the way, and the end
        // is exact.
        const Vec2 point = m_moveStart + (m_moveDst - m_moveStart) * m_moveElapsed / m_moveDuration;
        return setPosition(Vec2(std::trunc(point.x), std::trunc(point.y)));
    }
    m_moveStart = m_moveDst;
    // The times are cleared before the callback, which may order the next step. setRoleMoveTo
    // would otherwise add to the old duration and keep the old start.
    m_moveDuration = m_moveElapsed = 0;
    setPosition(m_moveDst);
    onRunCallBack();
}

void Role::resetMove() {
    m_moveDuration = m_moveElapsed = 0;
    m_moveActive = false;
    // With the destination at the current position, those who ask for the target cell get the
    // role's own.
    m_moveStart = m_moveDst = getPosition();
}

// Charges and pushes.

bool Role::isColliding() const {
    return isInState<RoleStateCollide>() || isInState<RoleStateBeCollide>();
}

void Role::clearCollisions() {
    m_collideQueue.clear();
    m_beCollideQueue.clear();
    m_deferredMoves.clear();
}

// A further stretch of the same kind joins the move that runs, unless another move has come before it.
bool Role::deferMove(const Telegram& telegram) {
    using enum eMessage;
    if (!telegram.isIn(maskOf(moveTo, position, collide, beCollided))) return false;
    const eMessage sameKind = isInState<RoleStateCollide>() ? collide : beCollided;
    if (telegram.message == sameKind && m_deferredMoves.empty()) return false;
    // Kept in the order of arrival. During a charge, a first collide joins it, a moveTo then
    // waits, and a second collide waits behind that, since it belongs after the move. Messages
    // that aren't about movement pass through.
    m_deferredMoves.push_back(telegram);
    return true;
}

bool Role::deferDeath() {
    // A death during a charge or push is noted and reported as put off. endCollision carries it
    // out.
    m_deadByCollide = isColliding();
    return m_deadByCollide;
}

void Role::onLeaveCollision() {
    // The queue is chosen by state, so this must run while the old state still holds. The role
    // jumps to the last queued point, past the stretches that weren't shown, and without any to
    // the end of the current one.
    const std::vector<Vec2>& queue = isInState<RoleStateCollide>() ? m_collideQueue : m_beCollideQueue;
    if (!queue.empty()) m_moveDst = queue.back();
    m_node->stopAllActions();
    setPosition(m_moveDst);
    m_actionPoint = m_moveDst;
    clearCollisions();
    // The member is cleared before the effect is stopped, so nothing that the stopping sets off
    // finds it still in place.
    if (auto effect = std::exchange(m_collideEffect, nullptr)) effect->stopEffect();
    doGroundItem();
}

void Role::endCollision() {
    if (!isColliding()) return;
    // Both are taken before the state changes. Afterwards the kind of collision can't be told, and
    // leaving clears the list of deferred moves.
    const bool wasCharging = isInState<RoleStateCollide>();
    const std::vector<Telegram> moves = std::exchange(m_deferredMoves, {});
    enterStandState();
    if (isLocalPlayer()) {
        RoleManager& roles = RoleManager::getInstance();
        roles.StartTouchRunPosTime();
        if (wasCharging) roles.getLocalPlayer()->runWithDir(DIR_NONE, false, false);
    }
    // Repeated after the state has changed, or they would be deferred again. If one of them starts
    // a new collision, those behind it may wait once more.
    for (const Telegram& move : moves) tell(move.message, move.extra);
    // Death comes last, so the body lies where the deferred moves have brought it.
    if (m_deadByCollide || isDead()) doDead();
}

void Role::cancelCollision() {
    if (!isColliding()) return;
    // With the queues empty and the destination at the current place, leaving the collision
    // doesn't carry the role further. Deferred moves are dropped as well.
    clearCollisions();
    m_moveDst = getPosition();
    endCollision();
}

void Role::beginCollide(const Vec2& point) {
    m_actionPoint = point;
    // A charge under way takes the point as a further stretch, played by CallCollideBack when the
    // current one ends.
    if (isInState<RoleStateCollide>()) return m_collideQueue.push_back(point);
    m_collideQueue.clear();
    m_actionQueue.clear();  // played afterwards, it would lead back to where the charge began
    enterState<RoleStateCollide>();
    SetEffect(CEffectManager::getInstance().createEffect(chargeEffect));
    if (m_collideEffect) m_collideEffect->playSkillEffect(this, getPosition(), nullptr, point, 1, true);
    if (maps().hasChargeHotWave()) maps().addMapEffectHotWave(getPosition(), point, 0, 0.5f, 240, 1);
    collideTo(point);
}

void Role::collideTo(Vec2 point, bool) {
    m_actionPoint = m_moveDst = point;
    // A monster turns anew for each stretch, so it follows a bend in its way.
    if (IsMonster()) setDirection(point - getPosition());
    playCollideAniForTime(collisionAnimationTime);
    doMoveAction(point, collisionMoveTime, &Role::CallCollideBack);
}

void Role::CallCollideBack() {
    // The next stretch starts straight from the end of the last, without a stand between. The
    // drawing order is updated here because the motion itself leaves it alone.
    if (!m_collideQueue.empty()) {
        updateRoleOrderOnMap();
        return collideTo(takeFirst(m_collideQueue));
    }
    endCollision();
}

void Role::beginBeCollide(const Vec2& point) {
    m_actionPoint = point;
    if (isInState<RoleStateBeCollide>()) return m_beCollideQueue.push_back(point);
    // The role looks back to where it was pushed from: going from (100, 0) to (40, 0) it faces
    // (60, 0), to the right.
    setDirection(getPosition() - point);
    if (!isLocalPlayer()) playStandAni();
    m_beCollideQueue.clear();
    // As with a charge, steps queued before the push would lead back to the old place.
    m_actionQueue.clear();
    enterState<RoleStateBeCollide>();
    beCollideTo(point);
}

void Role::beCollideTo(Vec2 point, bool) {
    m_actionPoint = m_moveDst = point;
    playRepelAniForTime(collisionAnimationTime);
    doMoveAction(point, collisionMoveTime, &Role::CallBeCollideBack);
}

void Role::CallBeCollideBack() {
    if (!m_beCollideQueue.empty()) return beCollideTo(takeFirst(m_beCollideQueue));
    endCollision();
    // Ending the push may have begun a deferred move or the death. The hit is played just if the
    // role still stands idle, so it doesn't cover either of them.
    if (!isDead() && isStandStatus() && !isMoving()) playAttackedAni();
}
