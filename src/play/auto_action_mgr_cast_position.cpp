// Whether a skill can be used on the monster, and from which cell.
#include "map/map_manager.h"
#include "play/auto_action_mgr.h"
#include "play/auto_fight_rules.h"
#include "role/role_manager.h"
#include "skill/auto_game_set_mgr.h"
#include "skill/skill_manager.h"

using namespace AutoFight;

namespace {

// Of the cells that it is offered, keeps the first of those nearest to the player.
class NearestCell {
public:
    explicit NearestCell(const ZVMapPoint& player) : m_player(player) {}

    void offer(const ZVMapPoint& cell) {
        if (m_cell != AutoActionMgr::noCell && cell.LineDistance(m_player) >= m_cell.LineDistance(m_player)) {
            return;
        }
        if (MapManager::getInstance().isGhostBlock(cell.x, cell.y)) return;
        if (cell == m_player || !RoleManager::getInstance().isRoleStand(cell, false, false)) m_cell = cell;
    }
    const ZVMapPoint& get() const { return m_cell; }

private:
    ZVMapPoint m_player, m_cell = AutoActionMgr::noCell;
};

std::optional<ZVMapPoint> cellOf(int64_t roleId) {
    Role* role = RoleManager::getInstance().findRoleOny(roleId);
    return role ? std::optional(role->getRoleRealMapPoint()) : std::nullopt;
}

// In cells; 0 for a skill that isn't learned.
int rangeOf(int runStrategy, int skillType) {
    SkillManager& skills = SkillManager::getInstance();
    const SkillData* learned = skills.getSkillDataByType(skillType);
    const SkillTypeData* definition = learned ? skills.GetSkillTypeData(learned->id) : nullptr;
    if (!definition) return 0;
    if (runStrategy == twoCells) return 2;
    if (runStrategy == oneCell) return 1;
    return std::max(cellsOfRange(definition->AttackRange), 1);
}

ZVMapPoint stepsAway(const ZVMapPoint& cell, int direction, int steps) {
    return cell + stepOf(direction) * ZVMapPoint(steps, steps);
}

bool canThrustAt(const ZVMapPoint& selfCell, int64_t monsterId) {
    const std::optional<ZVMapPoint> monster = cellOf(monsterId);
    if (!monster || monster->LineDistance(selfCell) == 1) return false;
    for (int direction = 0; direction < octDirCount; ++direction) {
        if (!MapManager::getInstance().isBlock(stepsAway(*monster, direction, 2))) return true;
    }
    return false;
}

}  // namespace

AutoActionMgr::SkillUse AutoActionMgr::GetAutoFightSkillCanUseState(const ZVMapPoint& selfCell, int64_t mp,
                                                                    int skillType, int64_t monsterId) const {
    if (AutoGameSetMgr::getInstance().GetAutoGameFunEvent(skillType) == 0) return skillOff;
    SkillManager& skills = SkillManager::getInstance();
    const SkillData* learned = skills.getSkillDataByType(skillType);
    if (!learned || learned->isOnOff == 1) return skillOff;

    const SkillTypeData* definition = skills.GetSkillTypeData(learned->id);
    if (skills.IsSkillInCD(learned->id) || !definition || definition->MP > mp) return skillNotNow;
    return skillType != SkillType::thrust || canThrustAt(selfCell, monsterId) ? skillUsable : skillNotNow;
}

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

// The square of cells at the skill's range: its rows, then its columns, each from the middle outwards.
ZVMapPoint AutoActionMgr::AutoFightFindRoundSkillPos(int runStrategy, int skillType,
                                                     int64_t monsterId) const {
    const std::optional<ZVMapPoint> monster = cellOf(monsterId);
    const int range = rangeOf(runStrategy, skillType);
    if (!monster || range == 0) return noCell;
    if (m_selfCell.LineDistance(*monster) <= range) return m_selfCell;

    NearestCell nearest(m_selfCell);
    for (int i = 0; i <= range; ++i) {
        for (int y : {-range, range}) {
            for (int x : {-i, i}) nearest.offer(*monster + ZVMapPoint(x, y));
        }
    }
    for (int i = 0; i < range; ++i) {
        for (int x : {-range, range}) {
            for (int y : {-i, i}) nearest.offer(*monster + ZVMapPoint(x, y));
        }
    }
    return nearest.get();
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
    const int range = rangeOf(runStrategy, skillType);
    if (!monster || range == 0) return noCell;
    return findOnLines(monsterId, std::min(range, m_selfCell.LineDistance(*monster)));
}

// Of the eight cells so many steps from the monster, the nearest free one.
ZVMapPoint AutoActionMgr::findOnLines(int64_t monsterId, int steps) const {
    const std::optional<ZVMapPoint> monster = cellOf(monsterId);
    if (!monster) return noCell;
    NearestCell nearest(m_selfCell);
    for (int direction = 0; direction < octDirCount; ++direction) {
        nearest.offer(stepsAway(*monster, direction, steps));
    }
    return nearest.get();
}

bool AutoActionMgr::AutoFightAroundMonster() const {
    return RoleManager::isWalledIn(m_selfCell);
}

bool AutoActionMgr::AutoFightMonsterNear(int64_t monsterId) const {
    Role* monster = RoleManager::getInstance().findRoleOny(monsterId);
    return monster && !monster->isDead() && m_selfCell.LineDistance(monster->getRoleRealMapPoint()) == 1;
}

bool AutoActionMgr::IsSamePos(const engine::Vec2& a, const engine::Vec2& b) {
    return std::trunc(a.x) == std::trunc(b.x) && std::trunc(a.y) == std::trunc(b.y);
}
