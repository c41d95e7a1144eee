// Who may be attacked, and who is next.
#include "config/tables.h"
#include "engine/view.h"
#include "guild/guild_mgr.h"
#include "map/map_manager.h"
#include "map/path_finder.h"
#include "map/zv_tmx_tiled_map_fast.h"
#include "play/auto_action_mgr.h"
#include "role/monster.h"
#include "role/role_manager.h"
#include "social/team_mgr.h"

using engine::Vec2;

// What findNearest looks for. An empty kind or typeId means no such condition, and the area counts
// only with a radius other than 0 and a centre without negative coordinates, so the defaults
// search everywhere.
struct RoleManager::NearestQuery {
    std::optional<eCreatureType> kind{};
    std::optional<uint32_t> typeId{};
    bool onlyVisible = false;
    Vec2 centre{-1, -1};
    unsigned radius = 0;
};

namespace {

constexpr int targetRange = 10;  // cells

// Who is spared depends on the battle mode: the same player may be an ally in team mode and none
// in guild mode. In the modes not listed nobody is an ally.
bool isAlly(int64_t id, int64_t battleMode) {
    switch (battleMode) {
        case BattleMode::guild:
            return GuildMgr::getInstance().IsMyGuildMember(id);
        case BattleMode::team:
            return TeamMgr::getInstance().IsMyTeamMember(id);
        case BattleMode::alliance:
            return GuildMgr::getInstance().IsFriendGuildMember(id);
        default:
            return false;
    }
}

int cityBlockDistance(const ZVMapPoint& a, const ZVMapPoint& b) {
    // From (2,3) to (4,2) this is 2 + 1 = 3. A diagonal neighbour is 2 away, so a result of 1
    // means directly beside.
    return std::abs(a.x - b.x) + std::abs(a.y - b.y);
}

// The sort key of a role: its distance decides among roles whose ids lie close together, otherwise its id.
int64_t rankOf(int64_t id, int cells) {
    // One cell weighs as much as 65536 ids. Id 100 at 3 cells ranks 196708, before id 70000 at 2
    // cells with 201072. The 64-bit constant also keeps the product from being computed as int.
    constexpr uint64_t idsPerCell = 65536;
    return static_cast<int64_t>(id + cells * idsPerCell);
}

// The quarter of the map that opens in the direction, with its edges.
bool liesAhead(const ZVMapPoint& offset, int direction) {
    if (direction < 0 || direction >= octDirCount) return false;
    const ZVMapPoint ahead = stepOf(direction);
    // The part of the offset along the direction must be at least as large as the part across it.
    // Facing (1,0), the offset (3,2) passes with 3 against 2, (2,2) lies on the edge and passes,
    // and (2,3) does not.
    return offset.x * ahead.x + offset.y * ahead.y >= std::abs(offset.x * ahead.y - offset.y * ahead.x);
}

// Gathers all roles at the least distance.
class Nearest {
public:
    // Works on the caller's vector and empties it at once, so a new search discards the result of
    // the last one. The range itself still counts as near enough.
    Nearest(std::vector<Role*>& roles, int range) : m_roles(roles), m_cells(range) { roles.clear(); }

    bool takes(int cells) const { return cells <= m_cells; }
    void offer(Role* role, int cells) {
        if (!takes(cells)) return;
        // The exchange stores the new distance and yields the old one; only a real improvement
        // drops the roles gathered so far. With range 10, offers at 5, 3, 3 and 4 cells leave the
        // two at 3.
        if (std::exchange(m_cells, cells) > cells) m_roles.clear();
        m_roles.push_back(role);
    }

private:
    std::vector<Role*>& m_roles;
    int m_cells;
};

}  // namespace

bool RoleManager::canAttack(const Role* role, bool) const {
    if (!role || role->isNPC() || role->getCreatureType() == eCreatureType::gather) return false;
    // A dead player is refused here but a dead monster is not; isWildMonster tests for that
    // itself.
    return !role->getName().empty() && role->CanSelect() && !(role->IsPlayer() && role->isDead());
}

bool RoleManager::canAttack(int64_t id, bool) {
    const Role* role = findRole(id);
    // Refuses players with an open stall too, which the check by role does not. An unknown id
    // gives null, which the first half rejects before the role is used.
    return canAttack(role) && !(role->IsPlayer() && role->getAttribute(Attribute::stall) != 0);
}

// A living monster that is nobody's pet, and no wall of fire or the like.
bool RoleManager::isWildMonster(const Role& role) const {
    const bool isGroundEffect = role.getTypeID() == 1 || role.getTypeID() == 2;
    return role.IsMonster() && !role.isDead() && role.getOwnerID() <= 0 && !isGroundEffect &&
           canAttack(&role);
}

// The nearest.

Role* RoleManager::findNearest(const NearestQuery& query) const {
    if (!m_pLocalPlayer) return nullptr;
    // The area limits which roles qualify, while the nearest of them is still measured from the
    // own player.
    const bool hasArea = query.radius != 0 && query.centre.x >= 0 && query.centre.y >= 0;
    const Vec2 own = m_pLocalPlayer->getPosition();
    Role* nearest = nullptr;
    float least = 1000000;
    for (const auto& [id, role] : m_mapRole) {
        if (query.kind && role->getCreatureType() != query.kind) continue;
        if (query.typeId && role->getTypeID() != query.typeId) continue;
        const float distance = own.distance(role->getPosition());
        // Comparing with the least distance so far discards most of the work early, and of two
        // equally distant roles the first stays.
        if (distance >= least || role->isDead() || (query.onlyVisible && !role->isVisible())) continue;
        // Monsters have to pass the stricter test, which also excludes pets and ground effects.
        if (!(role->IsMonster() ? isWildMonster(*role) : canAttack(role.get()))) continue;
        if (hasArea && query.centre.distance(role->getPosition()) > query.radius) continue;
        nearest = role;
        least = distance;
    }
    return nearest;
}

Role* RoleManager::findNearestRole() const {
    return findNearest({});
}

Role* RoleManager::findNearestRole(eCreatureType kind) const {
    return findNearest({.kind = kind});
}

Role* RoleManager::findNearestRole(eCreatureType kind, const Vec2& centre, unsigned radius) const {
    // The searches with a centre also demand that the role is visible; those without one do not.
    return findNearest({.kind = kind, .onlyVisible = true, .centre = centre, .radius = radius});
}

Role* RoleManager::findNearestRoleByTypeID(eCreatureType kind, uint32_t typeId) const {
    return findNearest({.kind = kind, .typeId = typeId});
}

Role* RoleManager::findNearestRoleByTypeID(eCreatureType kind, uint32_t typeId, const Vec2& centre,
                                           unsigned radius) const {
    return findNearest(
        {.kind = kind, .typeId = typeId, .onlyVisible = true, .centre = centre, .radius = radius});
}

Role* RoleManager::FindOutRoleByKeyName(const std::string& keyName) const {
    for (const ConfigTable::CreatureInfo& row : ConfigTable::CreatureInfoConfig::s_kInstance.rows()) {
        // Several rows may share a key name. If no role of one row's type is present, the search
        // goes on with the next such row.
        if (row.KeyName != keyName) continue;
        for (const auto& [id, role] : m_mapRole) {
            if (role->getTypeID() == static_cast<uint32_t>(row.AnimaterId)) return role;
        }
    }
    return nullptr;
}

// The target button. Each role that it answers gets a mark; when all have one, the round begins again.
Role* RoleManager::findNextRole(eCreatureType kind) {
    if (!m_pLocalPlayer) return nullptr;
    const ZVMapPoint own = m_pLocalPlayer->getMapTitlePoint();
    const int64_t mode = m_pLocalPlayer->getAttribute(Attribute::battleMode);

    m_candidates.clear();
    for (const auto& [id, role] : m_mapRole) {
        // The present found target is left out, so pressing again moves on to another role.
        if (role->getCreatureType() != kind || role->isDead() || id == m_nFindOutRoleID) continue;
        if (!own.isDistance(role->getMapTitlePoint(), targetRange)) continue;
        // Players are judged by the battle mode, other roles by isWildMonster.
        if (role->IsPlayer() ? !isAlly(id, mode) : isWildMonster(*role)) m_candidates.push_back(role);
    }
    if (m_candidates.empty()) return nullptr;
    // The marks are taken off the candidates alone; roles out of range keep theirs.
    if (std::all_of(m_candidates.begin(), m_candidates.end(), std::mem_fn(&Role::isHasTab))) {
        for (Role* role : m_candidates) role->setHasTab(false);
    }

    auto turnOf = [&](const Role* role) {
        // The cast to Monster is made only after IsMonster has confirmed the kind.
        const bool isBoss = role->IsMonster() && static_cast<const Monster*>(role)->GetBoss() != 0;
        // Tuples compare from left to right and false sorts before true: unmarked roles first,
        // among them bosses, then the smaller rank. An unmarked common monster therefore precedes
        // a marked boss.
        return std::tuple(role->isHasTab(), !isBoss,
                          rankOf(role->getID(), own.LineDistance(role->getMapTitlePoint())));
    };
    // There is an element to point to, because an empty list has already returned.
    Role* next = *std::min_element(m_candidates.begin(), m_candidates.end(),
                                   [&](const Role* a, const Role* b) { return turnOf(a) < turnOf(b); });
    next->setHasTab(true);
    return next;
}

// Players come before monsters unless the player is peaceful. Of equally near ones, one that it faces.
Role* RoleManager::FindOutCanAttackRole() {
    if (!m_pLocalPlayer) return nullptr;
    const ZVMapPoint own = m_pLocalPlayer->getMapTitlePoint();
    const int64_t mode = m_pLocalPlayer->getAttribute(Attribute::battleMode);
    auto gather = [&](auto isWanted) {
        // Each call begins with an empty candidate list, so a failed search for players leaves
        // nothing behind for the one for monsters.
        Nearest nearest(m_candidates, targetRange);
        for (const auto& [id, role] : m_mapRole) {
            if (isWanted(*role)) nearest.offer(role, own.LineDistance(role->getMapTitlePoint()));
        }
        return !m_candidates.empty();
    };
    auto isEnemy = [&](const Role& role) {
        return mode > BattleMode::peace && role.IsPlayer() && !role.isDead() && !isAlly(role.getID(), mode);
    };
    // The second search runs only when the first finds nobody, so an enemy player at 9 cells is
    // preferred to a monster at 1.
    if (!gather(isEnemy) && !gather([&](const Role& role) { return isWildMonster(role); })) return nullptr;

    // The candidates share one distance, so facing decides merely among equals. If none lies
    // ahead, the first one is taken.
    for (Role* role : m_candidates) {
        if (liesAhead(role->getMapTitlePoint() - own, m_pLocalPlayer->getRoleDir())) return role;
    }
    return m_candidates.front();
}

// Of the nearest monsters that can be reached, one straight beside the player, else one with room around it.
Role* RoleManager::FindOutCanAttackMonster() {
    constexpr int range = 9;
    if (!m_pLocalPlayer) return nullptr;
    const ZVMapPoint own = m_pLocalPlayer->getRoleRealMapPoint();
    auto isOutOfReach = [&](const Role* role) {
        const ZVMapPoint cell = role->getRoleRealMapPoint();
        // A path is searched only when a wall stands in the straight line, and a monster is out of
        // reach only if there is no path either.
        return IsBehindWall(own, cell, m_pLocalPlayer->getRoleRealPoint(), role->getRoleRealPoint(), true) &&
               WalkA2B(own, cell) == 0;
    };

    // Walls are costly to look for: farther monsters are tried only when none of the nearest can be reached.
    for (int least = 0;;) {
        Nearest nearest(m_candidates, range);
        for (const auto& [id, role] : m_mapRole) {
            if (!role->IsMonster()) continue;
            const int cells = own.LineDistance(role->getRoleRealMapPoint());
            // takes is asked ahead of the other tests, since offer would refuse a farther monster
            // anyway.
            if (cells < least || !nearest.takes(cells) || !isWildMonster(*role) || role->getRoleHP() == 0)
                continue;
            if (!AutoActionMgr::getInstance().IsMissMonster(id)) nearest.offer(role, cells);
        }
        if (m_candidates.empty()) return nullptr;
        // Has to be worked out before the erasing, which may leave no candidate to measure from.
        least = own.LineDistance(m_candidates.front()->getRoleRealMapPoint()) + 1;
        std::erase_if(m_candidates, isOutOfReach);
        if (!m_candidates.empty()) break;
    }

    for (Role* role : m_candidates) {
        if (cityBlockDistance(own, role->getRoleRealMapPoint()) == 1) return role;
    }
    for (Role* role : m_candidates) {
        // Used when none stands directly beside the player. If every remaining monster is walled
        // in, the answer is null.
        if (!isWalledIn(role->getRoleRealMapPoint())) return role;
    }
    return nullptr;
}

// Walls.

bool RoleManager::isWalledIn(const ZVMapPoint& cell) {
    // One open neighbour among the eight directions is enough. Only the map's blocks count, not
    // roles standing there.
    for (int direction = 0; direction < octDirCount; ++direction) {
        if (!MapManager::getInstance().isBlock(cell + stepOf(direction))) return false;
    }
    return true;
}

bool RoleManager::IsBehindWall(const ZVMapPoint& from, const ZVMapPoint& to, const Vec2& fromPoint,
                               const Vec2& toPoint, bool ghost) const {
    const MapManager& maps = MapManager::getInstance();
    auto isBlocked = [&](const ZVMapPoint& cell) {
        // ghost chooses which of the map's two block tests applies to the whole line.
        return ghost ? maps.isGhostBlock(cell.x, cell.y) : maps.isBlock(cell);
    };
    const int cells = from.LineDistance(to);
    // Neighbouring cells have nothing between them.
    if (cells < 2) return false;

    if (from.x == to.x || from.y == to.y) {
        const ZVMapPoint step = stepOf(Role::getDirForMapPoint(from, to));
        // The cell advances inside the condition, so the starting cell is not tested but the
        // target cell is.
        for (ZVMapPoint cell = from; cell != to;) {
            if (isBlocked(cell = cell + step)) return true;
        }
        return false;
    }

    // Along the straight line, twice for each cell.
    if (fromPoint.x == toPoint.x) return false;
    // The equal x values that would make this a division by zero have returned just above.
    const float slope = (fromPoint.y - toPoint.y) / (fromPoint.x - toPoint.x);
    const float height = std::trunc(fromPoint.y - fromPoint.x * slope);
    // Half a cell's share of the way, cut to a whole number. From x 30 to x 210 over 3 cells it is
    // 180 / 6 = 30.
    const float step = std::trunc((toPoint.x - fromPoint.x) / (2 * cells));
    ZVMapPoint last;
    for (int i = 1; i < 2 * cells; ++i) {
        const float x = fromPoint.x + i * step;
        const ZVMapPoint cell = maps.getTitleForMap({x, slope * x + height});
        // Two samples in a row often fall into the same cell, which is then tested once.
        if (std::exchange(last, cell) != cell && isBlocked(cell)) return true;
    }
    return false;
}

// Searches only about a screen of cells around the player.
unsigned RoleManager::WalkA2B(const ZVMapPoint& from, const ZVMapPoint& to) const {
    constexpr int cellWidth = 60, cellHeight = 40;
    const ZVTMXTiledMapFast* map = MapManager::getInstance().getCurMap();
    PathFinder* finder = map ? map->getWindowFinder() : nullptr;
    if (!m_pLocalPlayer || !finder) return 0;

    const engine::Size screen = engine::View::getInstance().getVisibleSize();
    // Two more cells allow for those cut by the screen's edges: a width of 1280 gives 23.
    const int width = static_cast<int>(screen.width / cellWidth + 2);
    const int height = static_cast<int>(screen.height / cellHeight + 2);
    const ZVMapPoint own = m_pLocalPlayer->getMapPosForMap();
    // The window is centred on the own player, not on from, and is kept from starting below 0 at
    // the map's border. With x 5 and width 23, 5 - 11 is raised to 0.
    const int left = std::max(0, own.x - width / 2), bottom = std::max(0, own.y - height / 2);
    std::vector<ZVMapPoint> path;
    if (!finder->route(left, bottom, left + width, bottom + height, from, to, path)) return 0;
    return static_cast<unsigned>(path.size());
}

// The targets' upkeep.

void RoleManager::UpdateCurFindOutRoleEffective() {
    auto found = m_mapRole.find(m_nFindOutRoleID);
    const Role* role = found == m_mapRole.end() ? nullptr : found->second.get();
    // A target that has vanished from the map, died or gained an owner is given up.
    bool stays = role && !role->isDead() && role->getOwnerID() <= 0 &&
                 (role->IsPlayer() || role->IsMonster() || role->isPickPet());
    if (stays && role->IsPlayer() && m_pLocalPlayer) {
        const int64_t mode = m_pLocalPlayer->getAttribute(Attribute::battleMode);
        // A player who has become an ally is dropped as well, for instance after joining the team
        // in team mode. Alliance mode is the exception and keeps its target.
        stays = mode == BattleMode::alliance || !isAlly(role->getID(), mode);
    }
    // With no target set this does nothing, so repeated calls raise no further events.
    if (!stays) setFindOutRole(0);
}

void RoleManager::autoSelectCanAttackRole() {
    if (m_nSelectRoleID != 0 && canAttack(m_nSelectRoleID)) return;
    // When no role qualifies, the former selection stays.
    if (const Role* nearest = findNearestRole()) setSelectedRole(nearest->getID());
}

// The players around.

unsigned RoleManager::getNearPlayerCount() {
    // Builds the list that getNearPlayerByIndex reads, so it must be called first and again
    // whenever fresh neighbours are wanted. Emptying it at the start leaves no old ids when there
    // is no own player.
    m_nearPlayers.clear();
    if (!m_pLocalPlayer) return 0;
    const ZVMapPoint own = m_pLocalPlayer->getMapTitlePoint();
    // Sorts by rank while it is filled, and a multimap keeps players whose ranks happen to be
    // equal.
    std::multimap<int64_t, int64_t> ranked;
    for (const auto& [id, role] : m_mapRole) {
        if (!role->IsPlayer() || role->isDead()) continue;
        const int cells = cityBlockDistance(own, role->getMapTitlePoint());
        if (cells <= targetRange) ranked.emplace(rankOf(id, cells), id);
    }
    for (const auto& [rank, id] : ranked) m_nearPlayers.push_back(id);
    return static_cast<unsigned>(m_nearPlayers.size());
}

Role* RoleManager::getNearPlayerByIndex(int index) const {
    const bool isListed = index >= 0 && index < static_cast<int>(m_nearPlayers.size());
    // The list holds ids instead of pointers and the role is looked up at every call, so a player
    // who has left since the count is not reached through an old pointer.
    return isListed ? findRoleOny(m_nearPlayers[index]) : nullptr;
}
