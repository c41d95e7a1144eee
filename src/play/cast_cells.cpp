/*
 * Works out how far from a monster a skill is cast and which cell at that distance suits the
 * player best. Both searches generate candidates around the monster and offer them to a
 * NearestCell, which does the filtering and comparing. The thrust has a test of its own that only
 * asks whether a fitting cell exists.
 */
#include "play/cast_cells.h"

#include "map/map_manager.h"
#include "play/auto_fight_rules.h"
#include "role/role_manager.h"
#include "skill/skill_manager.h"

using namespace AutoFight;

namespace {

// Of the cells that it is offered, keeps the first of those nearest to the player.
class NearestCell {
public:
    explicit NearestCell(const ZVMapPoint& player) : m_player(player) {}

    void offer(const ZVMapPoint& cell) {
        // The default point means that nothing is kept yet, so the first usable cell is taken at
        // any distance. Later ones must be strictly nearer, which makes the order of offers decide
        // ties.
        if (m_cell != ZVMapPoint() && cell.LineDistance(m_player) >= m_cell.LineDistance(m_player)) {
            return;
        }
        if (MapManager::getInstance().isGhostBlock(cell.x, cell.y)) return;
        // The player's own cell would count as occupied by the player, so it is let through.
        if (cell == m_player || !RoleManager::getInstance().isRoleStand(cell, false, false)) m_cell = cell;
    }
    const ZVMapPoint& get() const { return m_cell; }

private:
    ZVMapPoint m_player, m_cell;
};

ZVMapPoint stepsAway(const ZVMapPoint& cell, int direction, int steps) {
    return cell + stepOf(direction) * ZVMapPoint(steps, steps);
}

}  // namespace

int CastCells::reachOf(int runStrategy, int skillType) {
    SkillManager& skills = SkillManager::getInstance();
    const SkillData* learned = skills.getSkillDataByType(skillType);
    const SkillTypeData* definition = learned ? skills.GetSkillTypeData(learned->id) : nullptr;
    // Comes before the fixed distances, so even those give 0 for a skill that isn't learned.
    if (!definition) return 0;
    if (runStrategy == twoCells) return 2;
    if (runStrategy == oneCell) return 1;
    return std::max(cellsOfRange(definition->AttackRange), 1);
}

// Tries the ring's two rows, then its two columns, each from the middle outwards.
ZVMapPoint CastCells::onRing(const ZVMapPoint& player, const ZVMapPoint& monster, int steps) {
    NearestCell nearest(player);
    for (int i = 0; i <= steps; ++i) {
        for (int y : {-steps, steps}) {
            for (int x : {-i, i}) nearest.offer(monster + ZVMapPoint(x, y));
        }
    }
    // Stops short of steps because the rows already covered the corners: for 2 steps, only y from
    // -1 to 1 is left.
    for (int i = 0; i < steps; ++i) {
        for (int x : {-steps, steps}) {
            for (int y : {-i, i}) nearest.offer(monster + ZVMapPoint(x, y));
        }
    }
    return nearest.get();
}

ZVMapPoint CastCells::onLines(const ZVMapPoint& player, const ZVMapPoint& monster, int steps) {
    NearestCell nearest(player);
    for (int direction = 0; direction < octDirCount; ++direction) {
        nearest.offer(stepsAway(monster, direction, steps));
    }
    return nearest.get();
}

bool CastCells::canThrust(const ZVMapPoint& player, const ZVMapPoint& monster) {
    if (monster.LineDistance(player) == 1) return false;
    for (int direction = 0; direction < octDirCount; ++direction) {
        if (!MapManager::getInstance().isBlock(stepsAway(monster, direction, 2))) return true;
    }
    return false;
}
