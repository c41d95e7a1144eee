// Whether a skill can be used on the monster, and from which cell.
#include "play/auto_action_mgr.h"
#include "play/auto_fight_rules.h"
#include "play/cast_cells.h"
#include "role/role_manager.h"
#include "skill/auto_game_set_mgr.h"
#include "skill/skill_manager.h"

using namespace AutoFight;

namespace {

// A role that can no longer be found gives nullopt, which the cell searches turn into noCell and
// the thrust test into false.
std::optional<ZVMapPoint> cellOf(int64_t roleId) {
    Role* role = RoleManager::getInstance().findRoleOny(roleId);
    return role ? std::optional(role->getRoleRealMapPoint()) : std::nullopt;
}

bool canThrustAt(const ZVMapPoint& selfCell, int64_t monsterId) {
    const std::optional<ZVMapPoint> monster = cellOf(monsterId);
    return monster && CastCells::canThrust(selfCell, *monster);
}

}  // namespace

// Lasting obstacles are tested first and give skillOff: switched off, not learned, or forbidden.
// Passing ones give skillNotNow: still cooling down, too little mana, or a bad position for the
// thrust.
AutoActionMgr::SkillUse AutoActionMgr::GetAutoFightSkillCanUseState(const ZVMapPoint& selfCell, int64_t mp,
                                                                    int skillType, int64_t monsterId) const {
    if (AutoGameSetMgr::getInstance().isSkillSwitchedOff(skillType)) return skillOff;
    SkillManager& skills = SkillManager::getInstance();
    const SkillData* learned = skills.getSkillDataByType(skillType);
    if (!learned || learned->isOnOff == 1) return skillOff;
    // The first cast finds out that a skill is forbidden, and tells the player.
    const int id = learned->id;
    LocalPlayer* player = RoleManager::getInstance().getLocalPlayer();
    // The limit counts only together with the player's own record that the skill is forbidden, so
    // a limited skill can still be tried once.
    if (skills.IsSkillLimit(id) && player && player->isForbidden(id)) return skillOff;

    const SkillTypeData* definition = skills.GetSkillTypeData(id);
    // The definition is tested before its MP is read. Mana equal to the cost is enough: a cost of
    // 30 passes with 30 left.
    if (skills.IsSkillInCD(id) || !definition || definition->MP > mp) return skillNotNow;
    // The condition covers the whole "or", so for skills other than the thrust the monster's
    // position isn't looked at here.
    return skillType != SkillType::thrust || canThrustAt(selfCell, monsterId) ? skillUsable : skillNotNow;
}

// The searches measure from m_selfCell, the cell of the last tick, while "anywhere" takes the
// player's present cell. An unknown strategy number gives noCell.
ZVMapPoint AutoActionMgr::findCastCell(const AutoFightSkillData& skill, LocalPlayer& player) const {
    switch (skill.skillStrategy) {
        case aroundSelf:
            return AutoFightFindRoundSkillPos(skill.runStrategy, skill.skillGroupId, m_llMonsterID);
        case nextToMonster:
        case nextToMonster2:
            return AutoFightFindSingleNearAttackSkillPos(m_llMonsterID);
        case onLine:
        case onLine2:
        case onLine3:
            return AutoFightFindLineSkillPos(skill.runStrategy, skill.skillGroupId, m_llMonsterID);
        case twoCellsAway:
            return AutoFightFindSeparationSkillPos(m_llMonsterID);
        case inRange:
        case inRange2:
            return AutoFightFindSingleFarAttackSkillPos(skill.runStrategy, skill.skillGroupId, m_llMonsterID);
        case anywhere:
            return player.getRoleRealMapPoint();
        default:
            return noCell;
    }
}

ZVMapPoint AutoActionMgr::AutoFightFindRoundSkillPos(int runStrategy, int skillType,
                                                     int64_t monsterId) const {
    const std::optional<ZVMapPoint> monster = cellOf(monsterId);
    const int range = CastCells::reachOf(runStrategy, skillType);
    if (!monster || range == 0) return noCell;
    // Within range the player stays put; otherwise only cells at exactly that range are tried.
    // With a range of 3, a monster 2 away needs no walk, and one 5 away is approached to 3.
    if (m_selfCell.LineDistance(*monster) <= range) return m_selfCell;
    return CastCells::onRing(m_selfCell, *monster, range);
}

ZVMapPoint AutoActionMgr::AutoFightFindSingleFarAttackSkillPos(int runStrategy, int skillType,
                                                               int64_t monsterId) const {
    return AutoFightFindRoundSkillPos(runStrategy, skillType, monsterId);
}

ZVMapPoint AutoActionMgr::AutoFightFindSingleNearAttackSkillPos(int64_t monsterId) const {
    return findOnLines(monsterId, 1);
}

ZVMapPoint AutoActionMgr::AutoFightFindSeparationSkillPos(int64_t monsterId) const {
    return findOnLines(monsterId, 2);
}

ZVMapPoint AutoActionMgr::AutoFightFindLineSkillPos(int runStrategy, int skillType, int64_t monsterId) const {
    const std::optional<ZVMapPoint> monster = cellOf(monsterId);
    const int range = CastCells::reachOf(runStrategy, skillType);
    if (!monster || range == 0) return noCell;
    // The shorter distance wins, so that the player needn't back away: with a range of 4 and a
    // monster 2 away, the cells two steps out are tried.
    return findOnLines(monsterId, std::min(range, m_selfCell.LineDistance(*monster)));
}

ZVMapPoint AutoActionMgr::findOnLines(int64_t monsterId, int steps) const {
    const std::optional<ZVMapPoint> monster = cellOf(monsterId);
    return monster ? CastCells::onLines(m_selfCell, *monster, steps) : noCell;
}

bool AutoActionMgr::AutoFightAroundMonster() const {
    return RoleManager::isWalledIn(m_selfCell);
}

// Looks the role up itself because it also has to know whether it is dead. Only a distance of
// exactly 1 counts.
bool AutoActionMgr::AutoFightMonsterNear(int64_t monsterId) const {
    Role* monster = RoleManager::getInstance().findRoleOny(monsterId);
    return monster && !monster->isDead() && m_selfCell.LineDistance(monster->getRoleRealMapPoint()) == 1;
}

// Truncation drops the fraction, so 10.2 and 10.9 are the same, while 10.9 and 11.0 differ.
bool AutoActionMgr::IsSamePos(const engine::Vec2& a, const engine::Vec2& b) {
    return std::trunc(a.x) == std::trunc(b.x) && std::trunc(a.y) == std::trunc(b.y);
}
