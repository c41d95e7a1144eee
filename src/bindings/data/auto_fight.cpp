// For scripts that lead the automatic fight themselves: whom to attack, with what, and from where.
#include "bindings/data/data.h"
#include "bindings/data/managers.h"
#include "bindings/data/records.h"
#include "map/map_manager.h"
#include "play/auto_action_mgr.h"
#include "play/cast_cells.h"
#include "role/role_manager.h"
#include "skill/auto_game_set_mgr.h"
#include "skill/skill_manager.h"

namespace {

using bindings::describePosition;
using bindings::yesNo;

// The player, while the server lets it fight automatically.
LocalPlayer* clearedPlayer() {
    // Null means either no player or no permission. Functions that answer differently for the two
    // ask localPlayer() first.
    return localPlayer() && localPlayer()->HadAutoFightPower() ? localPlayer() : nullptr;
}

Role* findRole(int64_t id) {
    return RoleManager::getInstance().findRoleOny(id);
}

int stepsTo(const Role& role) {
    // Needs a player, so callers check for one before they call.
    return localPlayer()->getRoleRealMapPoint().LineDistance(role.getRoleRealMapPoint());
}

// The player.

int isStanding() {
    // Without a player the answer is yes, unlike in the three functions below, which then say no.
    return yesNo(!localPlayer() || !localPlayer()->isAutoRun());
}

int isStiff() {
    return yesNo(localPlayer() && localPlayer()->isStiffTime());
}

int hasChargedStrike() {
    return yesNo(localPlayer() && localPlayer()->CanLieYan());
}

int isWalledIn() {
    return yesNo(localPlayer() && RoleManager::isWalledIn(localPlayer()->getRoleRealMapPoint()));
}

// Ways.

void runTo(const ZVMapPoint& cell) {
    // The path is asked for with the map's place for the cell, not with the cell itself. The
    // player must exist; both callers have made sure of it.
    localPlayer()->runPathTo(MapManager::getInstance().getMapForTitle(cell));
}

void goTo(int column, int row) {
    if (!clearedPlayer()) return;
    // Leaves the attack state before the run begins. roam() doesn't touch that state.
    localPlayer()->setExitAttackState();
    runTo({column, row});
}

// Answers the goal of the run, but an empty position without a player, and the player's own cell
// while automatic fighting isn't allowed. When no goal is found, noCell itself is answered and
// nobody runs.
lua::Record roam() {
    if (!localPlayer()) return describePosition({});
    if (!clearedPlayer()) return describePosition(localPlayer()->getRoleRealMapPoint());
    const ZVMapPoint goal = AutoActionMgr::getRoamGoal(1);
    if (goal != AutoActionMgr::noCell) runTo(goal);
    return describePosition(goal);
}

int countWay() {
    return localPlayer() ? static_cast<int>(localPlayer()->getRoute().size()) : 0;
}

lua::Record getWayEnd() {
    // The count is 0 for an empty route and for a missing player, so back() is reached only when
    // there is a last cell.
    return describePosition(countWay() > 0 ? localPlayer()->getRoute().back() : ZVMapPoint());
}

void stop() {
    if (localPlayer()) localPlayer()->StopMove();
}

// Monsters.

int64_t findMonster() {
    const Role* monster = clearedPlayer() ? RoleManager::getInstance().FindOutCanAttackMonster() : nullptr;
    // 0 tells the script that there is no monster, or that the player may not fight automatically.
    return monster ? monster->getID() : 0;
}

// For a warrior, one that can't be reached is as good as dead.
int isDead(int64_t id) {
    constexpr int warrior = 1;
    const Role* monster = findRole(id);
    // An id that no longer leads to a role counts as dead, so a script can drop it. The same goes
    // for every id while there is no player.
    if (!localPlayer() || !monster || monster->isDead()) return 1;
    return yesNo(localPlayer()->getRoleType() == warrior &&
                 RoleManager::isWalledIn(monster->getRoleRealMapPoint()));
}

int isNear(int64_t id) {
    const Role* monster = findRole(id);
    // The distance comes last because it needs both roles. It has to be exactly 1, so a monster at
    // distance 0 isn't near.
    return yesNo(localPlayer() && monster && !monster->isDead() && stepsTo(*monster) == 1);
}

// Skills.

int canUseSkill(int type) {
    // Scripts receive these numbers. An unknown skill answers off like a disabled one, and a
    // player who isn't cleared gets notNow.
    enum Answer { noPlayer = -2, off = -1, notNow = 0, usable = 1 };
    if (!localPlayer()) return noPlayer;
    if (!clearedPlayer()) return notNow;
    const AutoGameSetMgr& settings = AutoGameSetMgr::getInstance();
    SkillManager& skills = SkillManager::getInstance();
    const SkillData* skill = skills.getSkillDataByType(type);
    if (settings.isSkillSwitchedOff(type) || !skill) return off;
    // This second switch counts only for skills whose isOnOff is 1; the others pass without it.
    if (skill->isOnOff == 1 && settings.GetOpenSkillState(type) == 0) return off;

    const SkillTypeData* definition = skills.GetSkillTypeData(skill->id);
    // The definition is tested before its MP is read. Having exactly the cost is enough: with a
    // cost of 20, 20 points pass and 19 don't.
    if (skills.IsSkillInCD(skill->id) || !definition || localPlayer()->getRoleMP() < definition->MP)
        return notNow;
    // Thrust alone also depends on where the target stands. The target is the selected role, since
    // the script passes none, and without one the answer is notNow.
    if (type != SkillType::thrust) return usable;
    const Role* target = findRole(RoleManager::getInstance().getSelectRole());
    return target && CastCells::canThrust(localPlayer()->getRoleRealMapPoint(), target->getRoleRealMapPoint())
               ? usable
               : notNow;
}

int useSkill(int64_t id, int type) {
    // Counted from 0, so the script gets 0 for done and 1 to 4 for the reasons against it. Done
    // means that the strike was requested, not that it hit.
    enum Answer { done, noRole, noMonster, noPlayer, notCleared };
    if (!localPlayer()) return noPlayer;
    if (!clearedPlayer()) return notCleared;
    const Role* target = findRole(id);
    if (!target) return noRole;
    if (!target->IsMonster()) return noMonster;
    AutoActionMgr::engage(*localPlayer(), id);
    AutoActionMgr::strike(*localPlayer(), id, type);
    return done;
}

// From where to cast. Without such a cell there is no answer.

using Search = ZVMapPoint (*)(const ZVMapPoint& player, const ZVMapPoint& monster, int steps);

std::optional<lua::Record> findCell(Search search, int64_t id, int steps) {
    const Role* monster = findRole(id);
    if (!localPlayer() || !monster) return {};
    const ZVMapPoint cell =
        search(localPlayer()->getRoleRealMapPoint(), monster->getRoleRealMapPoint(), steps);
    // A 0 in either coordinate stands for no cell found.
    if (cell.x == 0 || cell.y == 0) return {};
    return describePosition(cell);
}

// The distance is fixed where the function is registered, so the script passes only the monster's
// id.
template <Search search, int steps>
std::optional<lua::Record> findAtDistance(int64_t id) {
    return findCell(search, id, steps);
}

template <Search search>
std::optional<lua::Record> findInReach(int runStrategy, int skillType, int64_t id) {
    const int reach = CastCells::reachOf(runStrategy, skillType);
    const Role* monster = findRole(id);
    // findCell() checks both roles again, but stepsTo() already needs them here. A reach of 0
    // gives no answer.
    if (!localPlayer() || !monster || reach == 0) return {};
    // Never searches farther out than the player already stands: a reach of 5 gives 3 steps for a
    // monster 3 away, and 5 for one 8 away.
    return findCell(search, id, std::min(reach, stepsTo(*monster)));
}

// The round and the single far search are the same function. The near one looks on the ring at
// distance 1, the separation one on the lines at distance 2.
constexpr std::initializer_list<LuaEntry> functions = {
    {"AutoFight_IsRuning", bindings::ofManager<&AutoActionMgr::isRuning>, "P_GetAutoPlayState",
     "HangUp_IsDoing"},
    {"AutoFight_Stand", lua::native<isStanding>},
    {"AutoFight_IsStiff", lua::native<isStiff>},
    {"AutoFight_HadNomalAttackSkill", lua::native<hasChargedStrike>},
    {"AutoFight_AroundMonster", lua::native<isWalledIn>},

    {"AutoFight_GotoPos", lua::native<goTo>},
    {"AutoFight_GotoRandPos", lua::native<roam>},
    {"AutoFight_GotoRandDir", bindings::withoutEffect},
    {"AutoFight_GetEndPos", lua::native<getWayEnd>},
    {"AutoFight_GetRunPosCount", lua::native<countWay>},
    {"AutoFight_StopMove", lua::native<stop>},

    {"AutoFight_FindNearstMonster", lua::native<findMonster>},
    {"AutoFight_MonsterDead", lua::native<isDead>},
    {"AutoFight_MonsterNear", lua::native<isNear>},
    {"AutoFight_SkillCanUse", lua::native<canUseSkill>},
    {"AutoFight_UseSkill", lua::native<useSkill>},

    {"AutoFight_FindRoundSkillPos", lua::native<findInReach<CastCells::onRing>>},
    {"AutoFight_FindSingleFarAttackSkillPos", lua::native<findInReach<CastCells::onRing>>},
    {"AutoFight_FindSingleNearAttackSkillPos", lua::native<findAtDistance<CastCells::onRing, 1>>},
    {"AutoFight_FindLineSkillPos", lua::native<findInReach<CastCells::onLines>>},
    {"AutoFight_FindSeparationSkillPos", lua::native<findAtDistance<CastCells::onLines, 2>>},
};

}  // namespace

void registerAutoFightFunctions() {
    LuaControl::GetInstance()->RegFuncs("QX_SYS", functions);
}
