/*
 * Turns a finished tap on the map into one action: casting a waiting skill, attacking, talking,
 * looking into a stall or walking. onTouchEnded converts the touch to a map point, finds the role
 * there and passes both on to aimSkill, tapCreature or tapGround. The joystick has priority, and
 * most branches ask it before they act. The helpers use the local player unchecked and rely on the
 * test at the start of onTouchEnded. The handler remembers the highlighted role and the times of
 * the last talk and ground tap.
 */
#include "play/map_touch_handle.h"

#include "base/clock.h"
#include "engine/view.h"
#include "item/stall_mgr.h"
#include "lua/script.h"
#include "map/map_manager.h"
#include "play/auto_action_mgr.h"
#include "play/map_input.h"
#include "role/occupation.h"
#include "role/role_manager.h"
#include "skill/auto_game_set_mgr.h"
#include "skill/skill_manager.h"
#include "widgets/cpp_lua.h"
#include "widgets/windows.h"

using engine::Vec2;

// The signed 32-bit difference stays right when the clock wraps: from 0xFFFFFFF0 to 0x10 makes 32.
// A time later than now gives a negative result.
static int64_t millisecondsSince(uint32_t then) {
    return static_cast<int32_t>(getCurSysTime() - then);
}

bool MapTouchHandle::init() {
    setTouchNode(this);
    setTouchEnabled(true);
    return true;
}

bool MapTouchHandle::onTouchBegan(const engine::Touch&) {
    if (!MapManager::getInstance().isJoystickActive()) return true;
    if (LocalPlayer* player = localPlayer()) {
        player->CancelClickAim();
        player->setAutoRun(false);
    }
    // While the thumb steers, a second touch is turned down, after ending any aiming and automatic
    // run that would compete with the joystick.
    return false;
}

// The map is scaled about the window's centre, where the player stands unless the map's edge is near.
static Vec2 pointOnMap(const Vec2& inWindow) {
    const MapManager& map = MapManager::getInstance();
    const Vec2 centre = Vec2(engine::View::getInstance().getWindowSize()) / 2;
    // With the centre at (640, 360) and a scale of 2, a touch at (740, 360) becomes (690, 360)
    // before switchMapPos turns it into a place on the map.
    return map.switchMapPos(centre + (inWindow - centre) / map.GetResolutionScale());
}

// The run there isn't taken up again after the next cast.
static void forgetTappedPlace() {
    RoleManager::getInstance().SetTouchRunPos(-1, -1);
}

void MapTouchHandle::onTouchEnded(const engine::Touch& touch) {
    LocalPlayer* player = localPlayer();
    if (!player || isSeatedOrTrading(*player) || player->isDead()) return;
    MapManager& map = MapManager::getInstance();
    RoleManager& roles = RoleManager::getInstance();
    const int waitingSkill = SkillManager::getInstance().GetPriUseSkillTypeID();
    constexpr int playerTookOver = 1;
    map.AutoStop(playerTookOver);
    player->CancelClickAim();

    const Vec2 point = pointOnMap(touch.location);
    const int64_t tapped = roles.clickRole(point, true, true, false);
    const bool isSelf = tapped == player->getID();
    // A waiting skill takes the tap before anything else, unless the joystick moved during its
    // latest touch. A tap on oneself is passed as 0, so it aims at the ground.
    if (waitingSkill > 0 && !map.isJoystickUseLast())
        return aimSkill(waitingSkill, isSelf ? 0 : tapped, point);
    player->setAutoRun(false);
    forgetTappedPlace();
    // The own role is no target: the tap counts as one on the ground beneath it.
    if (isSelf) roles.setFindOutRole(0);
    if (isSelf || tapped == 0) {
        tapGround(point);
    } else {
        tapCreature(tapped);
    }
}

static void select(int64_t id) {
    RoleManager::getInstance().setFindOutRole(id);
    RoleManager::getInstance().setSelectedRole(id);
}

// Ground clears the selection, a creature becomes the selection, and an NPC leaves it as it was.
// The skill is started in each case, even if the creature can no longer be found.
void MapTouchHandle::aimSkill(int skillType, int64_t creatureId, const Vec2& point) {
    if (creatureId == 0) {
        select(0);
    } else if (const Role* role = RoleManager::getInstance().findRole(creatureId, false, true)) {
        MapManager::getInstance().hideRoadFlag();
        forgetTappedPlace();
        if (!role->isNPC()) select(creatureId);
    }
    if (const SkillData* skill = SkillManager::getInstance().getSkillDataByType(skillType))
        localPlayer()->onUserSkillActive(skill->id, point);
}

// Creatures.

static bool tapsAttack() {
    return localPlayer()->getAttactOptType() == 1;
}

static void attack(const Role& target) {
    AutoActionMgr& automatic = AutoActionMgr::getInstance();
    // While the automatic actions run, a monster is handed to them without being selected here; a
    // player is selected either way.
    if (target.IsPlayer() || !automatic.isRuning())
        RoleManager::getInstance().setSelectedRole(target.getID());
    if (automatic.isRuning()) {
        automatic.SetFightMonster(target.getID());
    } else {
        localPlayer()->attackTo(target.getID());
    }
}

static void tapPlayer(const Player& other) {
    if (other.getAttribute(Attribute::stall) != 0) {
        StallMgr::getInstance().SetPlayerStallTitle(other.GetStallName());
        StallMgr::getInstance().GetAllGoodsFromSeller(other.getID());
    } else if (tapsAttack() && localPlayer()->getAttackState()) {
        attack(other);
    }
}

static void tapMonster(const Role& monster) {
    // An owner marks a pet, which a tap never attacks.
    const bool isPet = monster.getOwnerID() != 0;
    if (!tapsAttack() || isPet) return;
    localPlayer()->setEnterAttackState();
    attack(monster);
}

void MapTouchHandle::tapCreature(int64_t id) {
    MapManager& map = MapManager::getInstance();
    // The frame is 0 only while the thumb is moving, since an idle joystick gives -1.
    if (map.isJoystickUseLast() || map.getJoystickTouchFrame() == 0) return;
    // The reference keeps the role alive to the end, even if one of the calls below removes it
    // from the manager.
    const engine::Ref<Role> role = RoleManager::getInstance().findRole(id, false, true);
    if (!role) return;
    RoleManager::getInstance().setFindOutRole(id);
    map.hideRoadFlag();
    highlight(*role);
    if (const auto* other = dynamic_cast<const Player*>(role.get())) tapPlayer(*other);
    if (role->isNPC()) tapNpc(*role);
    if (role->IsMonster()) tapMonster(*role);
}

void MapTouchHandle::highlight(Role& role) {
    // The old mark goes first, so that no two roles are highlighted by taps at once.
    if (m_markedId != role.getID()) switchMap();
    role.setSelect(true);
    m_markedId = role.getID();
}

void MapTouchHandle::switchMap() {
    Role* marked = m_markedId != 0 ? RoleManager::getInstance().findRole(m_markedId, false, true) : nullptr;
    if (!marked) return;
    marked->setSelect(false);
    m_markedId = 0;
}

bool MapTouchHandle::canTalkTo(const Role& npc) const {
    return localPlayer() && widgets::Windows::getInstance().areReady() &&
           localPlayer()->getMapTitlePoint().isDistance(npc.getMapTitlePoint(), m_talkDistance);
}

void MapTouchHandle::talkTo(const Role& npc) {
    // The script receives only the lower 32 bits of the role's id.
    CppLua::getInstance().SndLuaNpcMsg(localPlayer()->getID(), npc.getTypeID(),
                                       static_cast<uint32_t>(npc.getID()));
}

void MapTouchHandle::tapNpc(const Role& npc) {
    constexpr int pause = 2000;  // milliseconds
    // After a talk at 10000, taps up to 11999 are ignored and one at 12000 counts. A tap from too
    // far away doesn't start the pause.
    if (!canTalkTo(npc) || std::abs(millisecondsSince(m_lastTalk)) < pause) return;
    m_lastTalk = getCurSysTime();
    talkTo(npc);
}

// The ground.

static bool mayMoveByTap(const LocalPlayer& player) {
    const AutoGameSetMgr& settings = AutoGameSetMgr::getInstance();
    if (MapManager::getInstance().isJoystickUseLast() ||
        settings.GetAutoGameFunEvent(GameSwitch::tapToMove) != 1)
        return false;
    const int lock = settings.GetAutoGameFunEvent(GameSwitch::moveLock);
    // A lock on walking needs the ability to walk, a lock on running the ability to run; without a
    // lock either will do.
    return (lock != MoveLock::run && player.IsBuffCanWalk()) ||
           (lock != MoveLock::walk && player.IsBuffCanRun());
}

void MapTouchHandle::tapGround(const Vec2& point) {
    LocalPlayer& player = *localPlayer();
    const bool fightsAutomatically = AutoGameSetMgr::getInstance().GetAutoFight();
    if (player.getAttackState()) {
        player.setExitAttackState();
        LocalPlayer::raiseFaceAct(LocalPlayer::faceActArrived);
        // In the attack state the first tap only leaves that state; it takes another to walk.
        // During automatic fighting the same tap goes on to move the player.
        if (!fightsAutomatically) return;
    }
    if (fightsAutomatically) select(0);
    player.DownMouseStatus(-1);
    if (!mayMoveByTap(player)) return;

    const MapManager& map = MapManager::getInstance();
    const ZVMapPoint cell = map.getTitleForMap(point);
    // A ghost has its own test for blocked cells.
    const bool isTaken = player.IsBuffGhost() ? map.isGhostBlock(cell.x, cell.y) : map.isBlock(cell);
    if (!isTaken) return walkTo(point, cell);
    // A blocked cell can't be the goal of a path, so the player runs towards it in the nearest of
    // the eight directions, up to the last free cell.
    const eOctDir dir = Role::getDirForPoint((point - player.getPosition()).normalized());
    interruptAutoFight(RefuseAuto::step);
    player.runOneDir(dir, getEndPosByDir(dir));
}

void MapTouchHandle::walkTo(const Vec2& point, const ZVMapPoint& cell) {
    LocalPlayer& player = *localPlayer();
    MapManager& map = MapManager::getInstance();
    interruptAutoFight(RefuseAuto::path);
    if (AutoGameSetMgr::getInstance().GetAutoFight()) player.SetRefuseAutoCommandPos(cell);
    RoleManager::getInstance().SetTouchRunPos(static_cast<int>(point.x), static_cast<int>(point.y));
    player.runPathTo(point, -1);
    // The flag stands at the cell's own point, not exactly where the finger was.
    map.showRoadFlag(map.getMapForTitle(cell));

    constexpr int doubleTap = 500;  // milliseconds
    // Compared before the time is overwritten: taps at 1000 and 1500 make a pair, and a third at
    // 1900 makes another with the second.
    const bool isSecond = millisecondsSince(m_lastGroundTap) <= doubleTap;
    m_lastGroundTap = getCurSysTime();
    if (isSecond) LuaControl::GetInstance()->CallFunc("GameLogic_DoubleTouchGroundEvent", "");
}

Vec2 MapTouchHandle::getEndPosByDir(int dir) {
    const MapManager& map = MapManager::getInstance();
    const ZVMapPoint step = stepOf(dir);
    if (!localPlayer() || step == ZVMapPoint()) return {};
    const bool isDiagonal = step.x != 0 && step.y != 0;
    ZVMapPoint cell = map.getTitleForMap(localPlayer()->getPosition());
    // A diagonal run starts its search one cell ahead, so the player's own cell isn't tested.
    if (isDiagonal) cell = cell + step;
    while (map.isMapOpened() && !map.isBlockOnly(cell) && !map.isBlock(cell)) cell = cell + step;
    // The search stops on the first blocked cell, so the goal is one step back: from (10, 10)
    // eastwards with (14, 10) blocked it is (13, 10). The map's edge has to count as blocked, or
    // the search wouldn't end there.
    return map.getMapForTitle(cell - step);
}

ClickEffect::ClickEffect() : m_sprite(engine::Sprite::create()) {
    m_sprite->setAnchorPoint({0, 1});
}

void ClickEffect::addToMap() {
    constexpr int underCreatures = 12;
    MapManager::getInstance().addWorldChild(m_sprite, underCreatures);
}
