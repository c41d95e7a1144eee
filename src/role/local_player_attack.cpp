// The own role's blows, and its ways to an enemy or to somebody to talk to.
#include "item/shop_mgr.h"
#include "map/map_manager.h"
#include "map/map_relation.h"
#include "role/role_manager.h"
#include "role/role_states.h"
#include "skill/auto_game_set_mgr.h"
#include "skill/skill_anim_manager.h"
#include "skill/skill_manager.h"

using engine::Vec2;

namespace {

// A null role counts as not alive, so the result of a lookup can be passed in without a test of
// its own.
bool isAlive(const Role* role) {
    return role && !role->isDead();
}

bool isCharge(int skill) {
    return skillTypeOf(skill) == SkillType::charge;
}

bool isChargedStrike(int skill) {
    const SkillData* data = SkillManager::getInstance().getSkillDataByID(skill);
    return data && data->WarriorType == WarriorKind::chargedStrike;
}

bool usesThrust() {
    return AutoGameSetMgr::getInstance().GetOpenSkillState(SkillType::thrust) == 1;
}

// The player may have the plain blow look like the thrust.
int lookOf(int skill) {
    // Only the plain blow can change its look, and only while the thrust is switched on.
    // AttackToRole hands the result to showBlow alone; the message to the server still carries the
    // skill that was chosen.
    if (skill != SkillId::plainAttack || !usesThrust()) return skill;
    if (AutoGameSetMgr::getInstance().GetAutoGameFunEvent(GameSwitch::thrustAnimation) == 0) return skill;
    const SkillData* thrust = SkillManager::getInstance().getSkillDataByType(SkillType::thrust);
    return thrust ? thrust->id : skill;
}

}  // namespace

// Blows.

void LocalPlayer::attackTo(int64_t id) {
    // This only records the id. CalculateRoleRunAttack tests it against 0 but takes its enemy from
    // the selected role, and does nothing until m_attacking is set as well.
    if (!m_frozen) m_attackTarget = id;
}

// The best skill that isn't forbidden here, or the plain blow. One that is refused drops out of the choice.
int LocalPlayer::chooseBlow(Role* role) {
    // The loop relies on a refused skill not being offered again. The plain blow is returned even
    // when it is forbidden, which gives the loop its end once nothing better is left.
    while (true) {
        int skill = SkillManager::getInstance().queryAutoSkill(role);
        if (skill == SkillId::none) skill = SkillId::plainAttack;
        if (!isForbidden(skill) || skill == SkillId::plainAttack) return skill;
    }
}

// True means that a blow was sent at this role. Charging a strike returns false although a message
// went out, and doShiftAttack then goes on to strike at the point ahead.
bool LocalPlayer::AttackToRole(Role* role) {
    if (!isAlive(role) || isCharging()) return false;
    SkillManager& skills = SkillManager::getInstance();
    const int64_t target = role->getID();
    // Two points are kept apart: sentPoint goes into the message, while point, made from it by
    // getStandardMap, gives the facing and the place of the effects.
    Vec2 sentPoint = role->getRoleRealPoint();
    const Vec2 point = MapManager::getInstance().getStandardMap(sentPoint), way = point - getPosition();

    int skill = chooseBlow(role);
    const int strike = isWarrior() ? UseLieYan(role) : SkillId::none;
    if (strike != SkillId::none) {
        // A strike that is already charged takes precedence over the chosen skill. It leaves the
        // list as it is used, so it can't be picked for a second blow before its buff is removed.
        RemoveLieYan(skill = strike);
    } else if (isWarrior() && isChargedStrike(skill)) {
        chargeStrike(skill);
        return false;
    }
    skills.useSkill(skill, strike == SkillId::none);

    if (isCharge(skill)) {
        // The role waits in this state until addBufferId sees the buff that answers the charge,
        // and goes back to standing there.
        enterState<RoleStateBeforeCollide>();
        sentPoint = getDirection();
    }
    const bool hasTurned = setDirection(way.normalized());
    if (!isCharge(skill)) playAttackAni();
    // The facing is sent only if setDirection reports a change, so repeated blows at an enemy that
    // stays put cost one message each.
    if (hasTurned) sendFacing(way);
    shakeFor(skill);
    SendMsgAttackToRole(skill, target, sentPoint);
    showBlow(isWarrior() ? lookOf(skill) : skill, target, point);
    return true;
}

// A warrior's effects keep pace with its attack speed. Those of the charge come with the server's answer.
void LocalPlayer::showBlow(int skill, int64_t target, const Vec2& point) {
    if (isWarrior() && isCharge(skill)) return;
    // The attribute is in thousandths: 1500 plays the effects at 1.5 times the normal speed. Other
    // roles use a fixed 1.
    const float speed = isWarrior() ? getAttribute(Attribute::attackSpeed) / 1000.f : 1;
    SkillAnimManager::getInstance().useAnims(skill, getID(), target, point.x, point.y, false, speed, true);
}

void LocalPlayer::doShiftAttack() {
    RoleManager& roles = RoleManager::getInstance();
    const ZVMapPoint own = getMapTitlePoint();
    const Vec2 ahead = getFacingOffset();
    const eOctDir dir = getDirForPoint(ahead);
    const bool thrusts = usesThrust() && SkillManager::getInstance().GetCiShaForDir(own, dir);
    const int64_t id = roles.clickRoleForMapEx(MapForDir(own, dir, thrusts), false, false);
    // The order matters: the role is looked up only for an id that may be attacked, and
    // AttackToRole itself turns down a null or dead one. If any of this fails, the blow goes to
    // the point ahead.
    if (id != 0 && roles.canAttack(id) && AttackToRole(roles.findRole(id))) return;
    AttackToPoint(getPosition() + ahead);
}

void LocalPlayer::AttackToPoint(const Vec2& point) {
    SkillManager& skills = SkillManager::getInstance();
    m_shiftAttacks = 0;
    const Vec2 way = point - getPosition();
    setDirection(way.normalized());
    const eOctDir dir = getDirForPoint(way);
    const ZVMapPoint cell = getActRound(dir);
    playAttackAni();

    // The number of enemies swept and the thrust count only for a warrior; for others querySkill
    // gets 0 and false.
    const int swept = isWarrior() ? skills.GetNumToBanYue(cell, dir) : 0;
    const bool thrusts = isWarrior() && skills.GetCiShaForDir(getMapTitlePoint(), dir);
    eSkillQueryState state = SKILL_QUERY_NONE;
    const int skill = skills.querySkill(state, swept, thrusts, false, 0);
    // Without a castable skill a plain blow is still sent, with 0 for the target and the point as
    // it was given. The attack animation has already played by then, but no effects or shaking
    // follow.
    if (!isCastable(state)) return SendMsgAttackToRole(SkillId::plainAttack, 0, point);

    const Vec2 centre = MapManager::getInstance().getMapForTitle(cell);
    SendMsgAttackToRole(skill, 0, centre);
    showBlow(skill, 0, centre);
    shakeFor(skill);
}

// Charged strikes.

// Such a strike is cast on the role itself, and lands with a later blow.
void LocalPlayer::chargeStrike(int skill) {
    // The skill isn't put into m_chargedStrikes here. That happens in addBufferId once the buff
    // arrives, so UseLieYan can't find the strike before then.
    SendMsgAttackToSelf(skill);
    SkillManager::getInstance().useSkill(skill, false);
    setAutoRun(false);
}

// This only looks for a strike and leaves the list alone, so strikeAsWarrior can ask first and
// AttackToRole can ask again and use it up.
int LocalPlayer::UseLieYan(const Role* role) const {
    if (!role) return SkillId::none;
    const ZVMapPoint own = getMapTitlePoint(), cell = role->getRoleRealMapPoint();
    const int cells = own.LineDistance(cell), across = own.LineDistanceMin(cell);
    // The enemy must be in a straight or diagonal line. With 3 cells between and 0 across, or 2
    // and 2, the search goes on; with 3 and 1 there is no strike.
    if (across != 0 && across != cells) return SkillId::none;

    // The search runs from the back, where addBufferId puts new entries, so the strike charged
    // last wins. It must also reach far enough and still have its buff.
    auto found = std::find_if(m_chargedStrikes.rbegin(), m_chargedStrikes.rend(), [&](int skill) {
        const SkillTypeData* definition = SkillManager::getInstance().GetSkillTypeData(skill);
        return definition && cellsOfRange(definition->AttackRange) >= cells && hasBuff(skill);
    });
    return found == m_chargedStrikes.rend() ? SkillId::none : *found;
}

bool LocalPlayer::HadLieYan(int skill) const {
    return std::find(m_chargedStrikes.begin(), m_chargedStrikes.end(), skill) != m_chargedStrikes.end();
}

bool LocalPlayer::HadLieYanWithType(int type) const {
    return std::any_of(m_chargedStrikes.begin(), m_chargedStrikes.end(),
                       [type](int skill) { return skillTypeOf(skill) == type; });
}

bool LocalPlayer::RemoveLieYan(int skill) {
    return std::erase(m_chargedStrikes, skill) != 0;
}

// The thrust.

bool LocalPlayer::canThrust() const {
    // The thrust must be switched on, learned, and allowed for automatic use. Reach isn't tested
    // here, so callers have to do that themselves.
    return usesThrust() && SkillManager::getInstance().getSkillDataByType(SkillType::thrust) &&
           AutoGameSetMgr::getInstance().GetAutoGameFunEvent(GameSwitch::autoThrust) != 0;
}

bool LocalPlayer::CanCiSha(const Role* role) const {
    return role && getMapTitlePoint().isCiSha(role->getMapTitlePoint());
}

// The reach is tested first: choosing the thrust starts its cool-down.
bool LocalPlayer::CiShaToRole(Role* role) {
    if (!isAlive(role) || !CanCiSha(role)) return false;
    // A ban has to be noticed before UseCiSha is called, or a refused thrust would still cost its
    // cool-down.
    if (isForbidden(SkillManager::getInstance().getSkillId(SkillType::thrust))) return false;
    eSkillQueryState state = SKILL_QUERY_NONE;
    const int skill = SkillManager::getInstance().UseCiSha(role, state);
    if (!isCastable(state)) return false;

    const int64_t target = role->getID();
    const Vec2 point = MapManager::getInstance().getStandardMap(role->getPosition());
    setDirection((point - getPosition()).normalized());
    playAttackAni();
    SendMsgAttackToRole(skill, target, role->getRoleRealPoint());
    if (isWarrior()) {
        showBlow(skill, target, point);
        shakeFor(skill);
    }
    return true;
}

// Lets the route end where the thrust reaches the role.
void LocalPlayer::modifyEndMapPoint(Role* role) {
    if (!role || m_route.empty()) return;
    const ZVMapPoint enemy = role->getRoleRealMapPoint();
    auto inReach = std::find_if(m_route.begin(), m_route.end(),
                                [&](const ZVMapPoint& cell) { return cell.isCiSha(enemy); });
    if (inReach != m_route.end()) {
        // The first cell within reach becomes the end, and all cells after it are dropped, so the
        // role walks no farther than it must.
        m_route.erase(inReach + 1, m_route.end());
        return;
    }
    ZVMapPoint& last = m_route.back();
    if (!last.isNear(enemy) || last.LineDistanceMin(enemy) != 0) return;
    // Steps the end back by one cell, directly away from the enemy. With the last cell at (5,5)
    // and the enemy at (6,5), farther is (4,5), two cells from the enemy.
    const ZVMapPoint farther = last + (last - enemy);
    // If the route has a single cell, the step before it is the role's own cell.
    const ZVMapPoint before = m_route.size() > 1 ? m_route[m_route.size() - 2] : getMapTitlePoint();
    // The new end must be exactly one step from the cell before it, or the route would have a gap
    // or a step on the spot.
    if (farther.LineDistance(before) == 1 && !MapManager::getInstance().isBlock(farther)) last = farther;
}

// The way to the enemy.

bool LocalPlayer::CalculateRoleRunAttack(float) {
    // False means there is no attack to carry on. Every later path returns true, even if the role
    // only waits or walks.
    if (m_frozen || !m_attacking) return false;
    if (m_attackTarget == 0) return true;
    Role* enemy = RoleManager::getInstance().findSelectedRole();
    if (!isAlive(enemy)) {
        // Both fields are cleared, so a dead or vanished enemy ends the attack rather than just
        // this turn.
        m_attacking = false;
        m_attackTarget = 0;
        return true;
    }
    if (isAttackStatus()) return true;
    DoAutoMagicShield();
    // While the common cool-down runs, the role neither strikes nor approaches. The magic shield
    // is handled before this test and so isn't held up by it.
    if (SkillManager::getInstance().isDuringCommonCd()) return true;

    // The warrior's options come first because they may work from farther off than the next cell.
    // Only when they and the near blow are ruled out does the role walk.
    if (isWarrior() && strikeAsWarrior(*enemy)) {
        setAutoRun(false);
    } else if (getMapTitlePoint().isNear(enemy->getRoleRealMapPoint())) {
        setAutoRun(false);
        AttackToRole(enemy);
    } else {
        approach(*enemy);
    }
    return true;
}

// What a warrior can do before it stands beside its enemy.
bool LocalPlayer::strikeAsWarrior(Role& enemy) {
    if (UseLieYan(&enemy) != SkillId::none) {
        AttackToRole(&enemy);
        return true;
    }
    const int skill = SkillManager::getInstance().queryAutoSkill(&enemy);
    // Charging needs no reach, since the strike is cast on the role itself, so it can be done on
    // the way.
    if (isChargedStrike(skill) && !isForbidden(skill)) {
        chargeStrike(skill);
        return true;
    }
    // CiShaToRole tests the reach again with the enemy's getMapTitlePoint, so both that cell and
    // the real one must be within reach.
    return canThrust() && getMapTitlePoint().isCiSha(enemy.getRoleRealMapPoint()) && CiShaToRole(&enemy);
}

void LocalPlayer::approach(Role& enemy) {
    if (!canMove()) return;
    aimRouteAt(enemy.getRoleRealMapPoint());
    // A new route is sought only when none is left. One that is found but empty leads to the
    // branch for an enemy out of reach.
    if (m_route.empty() && !takeRoute(m_routeTarget, false)) return;
    if (!m_route.empty()) {
        if (canThrust()) modifyEndMapPoint(&enemy);
        autoRunOrWalk();
    } else if (SkillManager::getInstance().getHangUp()) {  // out of reach: look for another
        RoleManager::getInstance().setSelectedRole(0);
        // m_attacking stays set, so the attack goes on as soon as another target is chosen.
        m_attackTarget = 0;
    }
}

int LocalPlayer::GetDirNearValue(int a, int b) {
    // Directions form a ring, so the shorter way round counts. With an octDirCount of 8, the
    // values 7 and 0 give 7, 15 and 1, and the result is 1.
    return std::min({std::abs(a - b), std::abs(a - b + octDirCount), std::abs(a - b - octDirCount)});
}

// The way to somebody or something.

void LocalPlayer::clickAim(Vec2 point, bool thenHangUp) {
    // The aim is only noted here. RunToAim does the walking, and meet uses up thenHangUp on
    // arrival.
    m_aim.isOn = true;
    m_aim.point = point;
    m_aim.thenHangUp = thenHangUp;
}

void LocalPlayer::clickAim(Vec2 point, uint32_t taskId) {
    m_aim.isOn = true;
    m_aim.point = point;
    m_aim.taskId = taskId;
}

void LocalPlayer::CancelClickAim() {
    m_aim.isOn = false;
    m_aim.taskId = 0;
}

// True means that the role is dead or has reached somebody. False covers having no aim, being on
// the way, and arriving where there is nobody.
bool LocalPlayer::RunToAim(float) {
    constexpr float nearAcross = 640, nearUp = 320;
    RoleManager& roles = RoleManager::getInstance();
    if (isDead()) {
        roles.setSelectedRole(0);
        return true;
    }
    if (!m_aim.isOn) return false;
    Role* role = roles.findSelectedRole();
    // A selected role takes precedence over the noted point, and its position is read afresh at
    // each call, so one that moves is followed.
    const Vec2 aim = role ? role->getPosition() : m_aim.point;
    const bool hasAim = aim.x != nowhere.x && aim.y != nowhere.y;

    const ZVMapPoint cell = MapManager::getInstance().getTitleForMap(aim);
    const Vec2 way = aim - getPosition();
    if (hasAim && !role && (std::abs(way.x) <= nearAcross || std::abs(way.y) <= nearUp)) {
        Role* there = roles.findRoleOny(roles.PointRoleForMap(cell));
        if (there && there->getCreatureType() == eCreatureType::gather) {
            // Something to gather at the aim becomes the selected role. Without that, arrival
            // would count as reaching bare ground and return false.
            roles.setSelectedRole(there->getID());
            role = there;
        }
    }
    if (hasAim && !getMapTitlePoint().isAround(cell)) {
        RunToPoint(aim, false);
        return false;
    }
    // The aim is cleared before meet is called, so an aim set during the meeting isn't wiped out.
    m_aim.isOn = false;
    m_aim.point = nowhere;
    if (hasAim && role) meet(*role);
    return hasAim && role;
}

void LocalPlayer::meet(const Role& role) {
    if (role.isNPC()) {
        // A task id suppresses the talk once. The exchange uses it up, so the next meeting without
        // a task opens the talk again.
        if (std::exchange(m_aim.taskId, 0) == 0)
            ShopMgr::getInstance().onNpcTalk(role.getTypeID(), role.getID());
    } else if (role.getCreatureType() != eCreatureType::gather && std::exchange(m_aim.thenHangUp, false)) {
        SkillManager::getInstance().setHangUp(true, 0);
    }
}

// Across maps.

bool LocalPlayer::GotoNPCForID(const std::string& mapName, int npcId, int taskId) {
    CMapRelation& world = CMapRelation::getHinstance();
    const stuMapRelationObject* npc = world.seatchNPCForID(npcId);
    if (!npc && !mapName.empty()) npc = world.searchNPCForMapAndID(mapName, npcId);
    // Kept for onGotoNPCCallBack, which looks the NPC up again at the end of the route. A failed
    // search resets it to 0.
    m_wantedNpc = npc ? npcId : 0;
    if (!npc) return false;

    m_aim.taskId = taskId;
    auto ended = [](int reason, int value) {
        // The player is fetched again when the route ends, as it may no longer exist by then.
        LocalPlayer* player = RoleManager::getInstance().getLocalPlayer();
        if (player) player->onGotoNPCCallBack(reason, value);
    };
    return MapManager::getInstance().AutoFindMap(npc->owner->name, npc->point, ended, taskId);
}

void LocalPlayer::onGotoNPCCallBack(int result, int taskId) {
    // Taken and cleared before the result is tested, so a failed route leaves no wanted NPC
    // behind.
    const int npcId = std::exchange(m_wantedNpc, 0);
    if (result != 0 || npcId < 1) return;
    const stuMapRelationObject* npc = CMapRelation::getHinstance().seatchNPCForID(npcId);
    // The cast picks the overload with the task id: an int converts equally well to bool, and the
    // call would be ambiguous.
    if (npc) clickAim(MapManager::getInstance().getMapForTitle(npc->point), static_cast<uint32_t>(taskId));
}

bool LocalPlayer::GotoMapForName(const std::string& mapName, const ZVMapPoint& cell, int taskId) {
    // There is nobody to walk up to at the end, so the callback is empty and no aim is switched
    // on; only the task id is noted.
    m_aim.taskId = taskId;
    return MapManager::getInstance().AutoFindMap(
        mapName, cell, [](int, int) {}, taskId);
}
