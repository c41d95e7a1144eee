// The own role's moves: the joystick, routes, single steps, and what the server hears of them.
#include "config/tables.h"
#include "item/exchange_business_mgr.h"
#include "item/ground_item_manager.h"
#include "lua/script.h"
#include "map/map_manager.h"
#include "net/points.h"
#include "play/auto_action_mgr.h"
#include "proto/Game_word.pb.h"
#include "resource/sound_mgr.h"
#include "role/role_manager.h"
#include "role/role_states.h"
#include "skill/auto_game_set_mgr.h"
#include "skill/skill_manager.h"

using engine::Vec2;

namespace {

// Offsets of the first foot's sound; playFootsteps adds 1 for the second, so walking uses 0 and 1,
// running 2 and 3.
enum FirstFootstep : int { walkingFeet = 0, runningFeet = 2 };

template <class Command>
void sendPoints(Command command, const Vec2& from, const Vec2& to) {
    typename Command::Sent request;
    net::writePoint(*request.mutable_f_spos(), from);
    net::writePoint(*request.mutable_f_dpos(), to);
    net::send(command, request);
}

}  // namespace

// Orders.

void LocalPlayer::runWithDir(eOctDir dir, bool turnOnly, bool run) {
    // Letting go always counts: no second order follows it, and the role would run on by itself.
    if (dir != DIR_NONE && (m_frozen || isStiffTime())) return;
    // A mere turn stores DIR_NONE, so that CalculateRoleMove takes no step for it.
    m_joystick.dir = turnOnly ? DIR_NONE : dir;
    m_joystick.turnOnly = turnOnly;
    m_joystick.run = run;
    if (turnOnly && dir != DIR_NONE && isStandStatus()) turnTowards(dir);
}

void LocalPlayer::GetRunDirData(eOctDir& dir, bool& turnOnly, bool& run) const {
    dir = m_joystick.dir;
    turnOnly = m_joystick.turnOnly;
    run = m_joystick.run;
}

bool LocalPlayer::turnTowards(eOctDir dir) {
    if (!turnDir(MapManager::getInstance().getPostionForDir(getPosition(), dir))) return false;
    tell(eMessage::standAndFace);
    return true;
}

void LocalPlayer::runOneDir(eOctDir dir, Vec2 point) {
    if (m_frozen || !canMove()) return;
    turnDir(MapManager::getInstance().getPostionForDir(getPosition(), dir));
    tell(eMessage::moveTarget, point);
}

void LocalPlayer::runPathTo(const Vec2& point, int) {
    if (!m_frozen && !staysPut() && canMove()) tell(eMessage::moveTarget, point);
}

// Whether it sits, keeps a stall or trades. The wish to do something else ends a trade.
bool LocalPlayer::staysPut() {
    const bool trades = isInRoleStateAny(Attribute::trading);
    if (trades) ExchangeBusinessMgr::getInstance().CancleExchange();
    // A trade that was just cancelled still counts, so the order that ended it is itself refused.
    return trades || isInRoleStateAny(Attribute::coPractice) || isInRoleStateAny(Attribute::stall);
}

void LocalPlayer::runToPoint(const Vec2& point) {
    if (m_frozen) return;
    // In the hang-up battle the point becomes the goal of the stroll, which DoHangUpRunToSearch
    // follows when there is no monster.
    if (SkillManager::getInstance().getHangUp()) {
        m_roamPoint = point;
        return;
    }
    m_attacking = false;
    startAutoRun(point);
}

void LocalPlayer::startAutoRun(const Vec2& point) {
    // An old route would lead to the old goal; an empty one makes CalculateAutoRun search.
    m_route.clear();
    m_autoRun = true;
    m_autoRunPoint = point;
}

void LocalPlayer::setAutoRun(bool on) {
    m_autoRun = on;
    if (!on) MapManager::getInstance().reloadAstarFinder();
}

void LocalPlayer::StopMove() {
    setAutoRun(false);
    m_attacking = false;
    m_route.clear();
}

void LocalPlayer::SetLuaGotoPoint(bool on, int x, int y) {
    m_luaGoal = on ? std::optional(ZVMapPoint(x, y)) : std::nullopt;
}

void LocalPlayer::StartTouchRunPosTime() {
    RoleManager::getInstance().StartTouchRunPosTime();
}

// What hinders it.

bool LocalPlayer::isBlocked(const ZVMapPoint& cell) const {
    const MapManager& maps = MapManager::getInstance();
    return m_isGhost ? maps.isGhostBlock(cell.x, cell.y) : maps.isBlock(cell);
}

bool LocalPlayer::onlyWalk() const {
    // With 10 points of life or fewer the role can only walk; so it is with a full load, a
    // hindering buff or the lock in the settings.
    constexpr int leastLifeToRun = 11, lockedToWalking = 1;
    return getRoleHP() < leastLifeToRun || getRoleWeightFull() || !IsBuffCanRun() ||
           AutoGameSetMgr::getInstance().GetAutoGameFunEvent(GameSwitch::moveLock) == lockedToWalking;
}

// The joystick.

bool LocalPlayer::CalculateRoleMove(eOctDir, bool standIfBlocked) {
    const eOctDir dir = m_joystick.dir;
    if (dir == DIR_NONE) {
        tell(eMessage::stand);
        return false;
    }
    if (canMove() && m_stepDelay <= 0) {
        m_route.clear();
        m_steps.clear();
        if (getRunDirVector(getPosition(), m_steps, dir, m_joystick.run, true)) {
            orderStep();
            return true;
        }
        if (!isInState<LocalPlayerStateStand>()) FabaoBack();
        if (turnTowards(dir)) return true;
    }
    if (standIfBlocked) tell(eMessage::stand);
    // True also when the way is shut: the stick is still held, unlike the case of DIR_NONE.
    return true;
}

bool LocalPlayer::getRunDirVector(const Vec2& position, std::vector<Vec2>& steps, eOctDir dir, bool run,
                                  bool slide) {
    if (m_joystick.dir == DIR_NONE) return false;
    const MapManager& maps = MapManager::getInstance();
    const ZVMapPoint cell = maps.getTitleForMap(position);
    const ZVMapPoint first = cell + stepOf(dir), second = first + stepOf(dir);

    const bool isWall = isBlocked(first);
    // A temporary block is slid along like a wall, but a ghost just stops at it.
    if (isWall || AutoActionMgr::getInstance().IsTempBlock(first)) {
        return slide && (isWall || !m_isGhost) && slideAlongWall(cell, dir, steps);
    }
    m_joystick.slide = Slide::none;
    steps.push_back(maps.getMapForTitle(first));
    // Two points make a run and one a walk; startMove tells them apart by this count.
    if (run && !isBlocked(second) && !onlyWalk()) steps.push_back(maps.getMapForTitle(second));
    return true;
}

// One cell aside, by an eighth of a turn or else a quarter. It keeps to the side that it began with.
bool LocalPlayer::slideAlongWall(const ZVMapPoint& cell, eOctDir dir, std::vector<Vec2>& steps) {
    // Adding octDirCount before the remainder keeps the index from going negative: with 8
    // directions, 0 and a turn of -1 give 7.
    auto cellAt = [&](int eighths) { return cell + stepOf((dir + eighths + octDirCount) % octDirCount); };
    auto leastTurn = [&](int sense) {
        return !isBlocked(cellAt(sense)) ? sense : !isBlocked(cellAt(2 * sense)) ? 2 * sense : 0;
    };
    const int right = leastTurn(1), left = leastTurn(-1);  // 0: that side is shut

    Slide& side = m_joystick.slide;
    if (side == Slide::none && right != 0 && left != 0) {
        // Takes the smaller turn: a right of 2 and a left of -1 go counter-clockwise, while equal
        // turns go clockwise.
        side = -left < right ? Slide::counterClockwise : Slide::clockwise;
    } else if (side == Slide::counterClockwise && left == 0) {
        side = Slide::clockwise;
    } else if (side != Slide::counterClockwise && right == 0) {
        side = Slide::counterClockwise;
    }
    // With both sides shut the turn is 0, no step is added and CalculateRoleMove tries to face
    // that way instead.
    const int turn = side == Slide::counterClockwise ? left : right;
    if (turn != 0) steps.push_back(MapManager::getInstance().getMapForTitle(cellAt(turn)));
    return turn != 0;
}

// Routes.

bool LocalPlayer::CalculateAutoRun() {
    // The hang-up battle walks by RunToPoint and shares m_route, so the two mustn't run together.
    if (SkillManager::getInstance().getHangUp()) return false;
    const ZVMapPoint own = getMapTitlePoint();
    if (!m_autoRun) {
        giveBackToAutoFight(own);
        return false;
    }
    MapManager& maps = MapManager::getInstance();
    const ZVMapPoint goal = maps.getTitleForMap(m_autoRunPoint);
    if (own == goal) {
        arrive(goal);
        return false;
    }
    // A blocked goal is left off, so the route ends beside it. An unfinished search returns here
    // and is asked again by the next call.
    if (m_route.empty() && !takeRoute(goal, !isBlocked(goal))) return true;
    if (!m_route.empty()) {
        autoRunOrWalk();
        return true;
    }
    // There is no way now. The next frame searches again, unless the role stands beside a blocked goal.
    maps.reloadAstarFinder();
    if (own.isNear(goal)) {
        AutoGameSetMgr::getInstance().SetRefuseAutoCommand(RefuseAuto::none);
        RoleManager::getInstance().SetTouchRunPos(-1, -1);
        maps.hideRoadFlag();
        m_autoRun = false;
    }
    return false;
}

void LocalPlayer::arrive(const ZVMapPoint& cell) {
    MapManager& maps = MapManager::getInstance();
    m_route.clear();
    RoleManager::getInstance().SetTouchRunPos(-1, -1);
    m_autoRun = false;
    maps.StopMove(0);
    giveBackToAutoFight(cell);
    maps.hideRoadFlag();
    raiseFaceAct(faceActArrived);
    FabaoBack();
}

// The player had taken over from automatic fighting, and is done.
void LocalPlayer::giveBackToAutoFight(const ZVMapPoint& cell) {
    AutoGameSetMgr& settings = AutoGameSetMgr::getInstance();
    if (!settings.GetAutoFight() || settings.GetOpenAutoFightPickItem()) return;
    // After a refusal for the sake of a path, control returns only near m_refusePos; another
    // refusal is lifted at once.
    if (settings.GetRefuseAutoCommand() == RefuseAuto::path && !cell.isNear(m_refusePos)) return;
    settings.SetRefuseAutoCommand(RefuseAuto::none);
}

// Asks for the way to a cell; false while the search runs. The route stays empty when there is none.
bool LocalPlayer::takeRoute(const ZVMapPoint& goal, bool withGoal) {
    const ZVMapPoint own = getMapTitlePoint();
    const stuFinderAStar* way = MapManager::getInstance().findPathThread(own, goal, false, m_isGhost);
    if (!way) return false;
    m_route = way->path;
    // Without the role's own cell the front of the route is the next step, as autoRunOrWalk
    // expects.
    removeBegin(m_route, own);
    if (!withGoal) removeEnd(m_route, goal);
    return true;
}

void LocalPlayer::aimRouteAt(const ZVMapPoint& goal) {
    // A goal that hasn't changed keeps its route, so that a caller may repeat its order all the
    // time.
    if (std::exchange(m_routeTarget, goal) != goal) m_route.clear();
}

bool LocalPlayer::RunToPoint(Vec2 point, bool keepTarget) {
    aimRouteAt(MapManager::getInstance().getTitleForMap(point));
    // False comes out just when the search has finished without a way. A new route isn't walked in
    // this call; the next one takes the first step.
    if (m_route.empty()) return !takeRoute(m_routeTarget, keepTarget) || !m_route.empty();
    autoRunOrWalk();
    return true;
}

void LocalPlayer::removeBegin(Route& route, const ZVMapPoint& cell) {
    MapManager::removeBegin(route, cell);
}

void LocalPlayer::removeEnd(Route& route, const ZVMapPoint& cell) {
    MapManager::removeEnd(route, cell);
}

// The next step of the route: a run where two cells lie in a line.
void LocalPlayer::autoRunOrWalk() {
    if (m_route.empty() || m_stepDelay > 0) return;
    MapManager& maps = MapManager::getInstance();
    const ZVMapPoint own = getMapTitlePoint(), first = m_route.front();
    const bool goesOn = m_route.size() > 1;
    m_steps.clear();
    // The last cell isn't tested for a block, so it is tried even when somebody stands there.
    if (!first.isNear(own) || (goesOn && isBlocked(first))) {  // pushed off the route, or somebody came
        maps.reloadAstarFinder();
        m_route.clear();
        return;
    }
    // From 5,5 over 6,5 to 7,5 both differences are 1,0, so the role may run; to 7,6 the second is
    // 1,1 and it walks one cell.
    const bool runs = goesOn && m_route[1] - first == first - own && !isBlocked(m_route[1]) && !onlyWalk();
    const int cells = runs ? 2 : 1;
    for (int i = 0; i < cells; ++i) m_steps.push_back(maps.getMapForTitle(m_route[i]));
    // The cells leave the route when ordered, not when reached; orderStep drops the rest if the
    // order is refused.
    m_route.erase(m_route.begin(), m_route.begin() + cells);
    orderStep();
}

// Steps.

void LocalPlayer::orderStep() {
    if (tell(eMessage::run)) return;
    m_steps.clear();
    m_route.clear();
}

Vec2 LocalPlayer::getRunDestPoint() const {
    return m_steps.empty() ? getPosition() : m_steps.back();
}

bool LocalPlayer::startMove() {
    if (m_steps.empty()) return false;
    const bool walks = m_steps.size() == 1;
    resetMove();  // from where it is now, also when it was put there
    // A run goes straight to its second cell and doesn't stop at the first.
    m_moveDst = m_actionPoint = m_steps.back();
    m_steps.clear();
    // A skill wished for before this step is dropped; one wished for during it waits for
    // onRunCallBack.
    m_pendingSkill = 0;
    m_moveActive = true;
    m_trigger = {.hasWalked = true};

    raiseFaceAct(faceActStep);
    // Told before the step begins, while getPosition still gives its start.
    if (walks) {
        sendwalkMsg(getPosition(), m_moveDst);
    } else {
        sendrunMsg(getPosition(), m_moveDst);
    }
    if (walks) {
        walkPath();
    } else {
        RunPath();
    }
    return true;
}

void LocalPlayer::walkPath(bool) {
    takeStep(moveWalk);
}

void LocalPlayer::RunPath() {
    takeStep(moveRun);
}

void LocalPlayer::takeStep(emRoleMove kind) {
    const eOctDir before = getRoleDir();
    setDirection((m_moveDst - getPosition()).normalized());
    // One time serves the animation, its footsteps and the movement, so that they end together.
    const float seconds = getRoleTime(kind);
    stopAni();
    if (kind == moveWalk) {
        playWalkAniForTime(seconds);
    } else {
        playRunAniForTime(seconds);
    }
    setRoleMoveTo(m_moveDst, seconds);
    queueFabaoStep(before, getRoleDir());
}

bool LocalPlayer::onRunCallBack() {
    updateMovePos();
    m_moveActive = false;
    m_steps.clear();
    if (m_pendingSkill >= 1) {
        // The role must stand first, or doUserSkillActive refuses the cast and leaves the wish
        // pending.
        tell(eMessage::stand);
        doUserSkillActive(false);
    } else if (m_joystick.dir == DIR_NONE) {
        FabaoBack();
        tell(eMessage::stand);
        // Asked at the end of a step, so the first cell of a run doesn't count as reached.
        reportLuaGoto();
    } else {
        CalculateRoleMove(m_joystick.dir, true);
    }
    return true;
}

void LocalPlayer::reportLuaGoto() {
    // An empty goal equals no cell, so this also covers the case that no script waits.
    if (m_luaGoal != getMapTitlePoint()) return;
    const ZVMapPoint cell = *std::exchange(m_luaGoal, std::nullopt);  // the script may set the next
    const MapManager& maps = MapManager::getInstance();
    const MapBoxInfo* size = maps.GetMapBoxSize(maps.getMapCopyName(maps.getMapId()));
    // The script counts rows from the top: in a map 100 high, y 0 becomes 99 and y 99 becomes 0.
    const int rowFromTop = size ? size->SceneHeight - 1 - cell.y : cell.y;
    LuaControl::GetInstance()->CallFunc("GameLogic_GotoPosResult", "%i%i%i",
                                        static_cast<int>(maps.getMapId()), cell.x, rowFromTop);
}

void LocalPlayer::DisMoveEvent() {
    // Puts the role at the end of a step it was still taking; clearing the flag makes a second
    // call do nothing.
    if (std::exchange(m_moveActive, false)) setPosition(m_moveDst);
}

void LocalPlayer::updateMovePos() {
    const ZVMapPoint cell = getMapTitlePoint();
    // The ground items hear of a new cell once, not of a step that ends in the same one.
    if (std::exchange(m_lastCell, cell) != cell) GroundItemManager::getInstance().updateLand(cell, false);
}

// Speeds.

float LocalPlayer::getRoleTime(emRoleMove kind) const {
    if (isRider() && kind == moveWalk) kind = moveRideWalk;
    if (isRider() && kind == moveRun) kind = moveRideRun;
    // Indexed by emRoleMove, so the order must match that of the enum. For a rider the kind has
    // already been changed to moveRideWalk or moveRideRun.
    constexpr int speeds[] = {Attribute::walkSpeed, Attribute::runSpeed, Attribute::rideWalkSpeed,
                              Attribute::rideRunSpeed};
    const int64_t speed = getAttribute(speeds[kind]);
    return getStepTime(speed, kind);
}

// The base class and the attribute are set together, since getRoleTime reads the attribute; the
// three methods below do likewise.
void LocalPlayer::setRoleBaseSpeed(int speed) {
    Player::setRoleBaseSpeed(speed);
    setAttribute(Attribute::walkSpeed, speed);
}

void LocalPlayer::setRoleRunBaseSpeed(int speed) {
    Player::setRoleRunBaseSpeed(speed);
    setAttribute(Attribute::runSpeed, speed);
}

void LocalPlayer::setRoleRiderSpeed(int speed) {
    Player::setRoleRiderSpeed(speed);
    setAttribute(Attribute::rideWalkSpeed, speed);
}

void LocalPlayer::setRoleRiderRunSpeed(int speed) {
    Player::setRoleRiderRunSpeed(speed);
    setAttribute(Attribute::rideRunSpeed, speed);
}

// The server.

void LocalPlayer::sendwalkMsg(const Vec2& from, const Vec2& to) {
    sendPoints(ID_COMMAND_WORD_C_TouchWalk, from, to);
}

void LocalPlayer::sendrunMsg(const Vec2& from, const Vec2& to) {
    sendPoints(ID_COMMAND_WORD_C_TouchRun, from, to);
}

void LocalPlayer::SendStand() {
    // The second point carries the facing, not a place.
    sendPoints(ID_COMMAND_WORD_C_Stand, getPosition(), getDirection());
}

// A server that refuses one step after the other isn't asked more often than one that takes them.
void LocalPlayer::delayNextStep() {
    // Of a step of 0.6 seconds with 0.2 gone, 0.4 are left to wait. CalculateRoleMove and
    // autoRunOrWalk take no step until then.
    if (isInState<LocalPlayerStateRun>()) m_stepDelay = m_moveDuration - m_moveElapsed;
}

// The server's word is final: everything that could lead on from the wrong place is dropped, the
// steps, the route, the stick and the queue, before the role is put at point.
void LocalPlayer::moveFail(const Vec2& point) {
    m_steps.clear();
    m_route.clear();
    MapManager::getInstance().reloadAstarFinder();
    m_joystick.dir = DIR_NONE;
    m_actionQueue.clear();
    setPosition(point);
    cancelCollision();
    resetMove();
    if (!isDead()) enterState<LocalPlayerStateStand>();
}

void LocalPlayer::switchMap() {
    // Cuts off what belongs to the old map: targets, goals, pending attacks and the hang-up
    // battle. m_switchingMap stays set until inNewMap.
    m_stealTarget = 0;
    m_roamPoint = nowhere;
    m_notMovedYet = m_switchingMap = true;
    m_shiftHeld = false;
    m_shiftAttacks = m_pendingSkill = 0;
    m_trigger = {};

    cancelCollision();
    // A charge in preparation would otherwise go on into the new map, so it is broken off.
    if (isInState<RoleStateBeforeCollide>()) {
        enterState<LocalPlayerStateStand>();
        FaBaoBack();
    }
    tell(eMessage::stand);
    m_steps.clear();
    stopAni();
    resetMove();
    if (!isDead()) playStandAni();

    endHangUpAndTravel();
    StopGather();
    GroundItemManager::getInstance().clearMyItems();
    GroundItemManager::getInstance().clearMyPickItems();
}

void LocalPlayer::inNewMap() {
    // A route that is left over still counts in cells of the old map.
    m_steps.clear();
    m_route.clear();
    m_switchingMap = false;
}

// Animations, with the sound of both feet on the ground.

void LocalPlayer::playFootsteps(float seconds, int firstSound) {
    const int ground = MapManager::getInstance().getSoundUnit(getPosition());
    // Ground of kind 0 is silent.
    if (ground == 0) return;
    CSoundMgr::getHinstance().playGroundEffect(ground, firstSound);
    // The other foot comes down halfway: in a step of 0.6 seconds, after 0.3.
    CSoundMgr::getHinstance().playGroundEffect(ground, seconds / 2, firstSound + 1);
}

void LocalPlayer::playWalkAniForTime(float seconds) {
    playFootsteps(seconds, walkingFeet);
    Player::playWalkAniForTime(seconds);
}

void LocalPlayer::playRunAniForTime(float seconds) {
    playFootsteps(seconds, runningFeet);
    Player::playRunAniForTime(seconds);
}

void LocalPlayer::playCollideAniForTime(float seconds) {
    playFootsteps(seconds, walkingFeet);
    Player::playCollideAniForTime(seconds);
}

void LocalPlayer::playRepelAniForTime(float seconds) {
    playFootsteps(seconds, walkingFeet);
    Player::playRepelAniForTime(seconds);
}

void LocalPlayer::stopAni() {
    stopMotion();
    Player::stopAni();
}
