// Who stands where, who is touched, and who is the target.
#include "lua/event_manage.h"
#include "map/map_manager.h"
#include "role/role_manager.h"

using engine::Vec2;

namespace {

// A role has no name until its state has arrived.
bool isNamed(const Role& role) {
    return !role.getName().empty();
}

// Of the wanted roles, the one drawn in front: the lowest on the screen.
template <class Wanted>
int64_t findFrontmost(const RoleManager::Roles& roles, Wanted isWanted) {
    const Role* front = nullptr;
    for (const auto& [id, role] : roles) {
        // Inactive and unnamed roles are left out before the caller's own condition is asked.
        if (!role->getRoleActive() || !isNamed(*role) || !isWanted(*role)) continue;
        // A smaller y is lower on the screen. At equal height the role met first in the map stays
        // in front.
        if (!front || role->getPosition().y < front->getPosition().y) front = role;
    }
    return front ? front->getID() : 0;
}

}  // namespace

// Targets.

void RoleManager::setSelectedRole(int64_t id) {
    // The own role cannot be selected. Id 0 is exempt from that test, so clearing works whatever
    // the own id is.
    if (id == m_nSelectRoleID || (id != 0 && id == getLocalPlayerID())) return;
    // Clearing the selection also gives up the found target when both are the same role. The
    // comparison needs the old selection, so it comes before the assignment.
    if (id == 0 && m_nSelectRoleID == m_nFindOutRoleID) setFindOutRole(0);
    m_nSelectRoleID = id;
}

void RoleManager::setFindOutRole(int64_t id) {
    if (id == m_nFindOutRoleID || (id != 0 && id == getLocalPlayerID())) return;
    m_nFindOutRoleID = id;
    // The id travels as text, and \"0\" tells the scripts that there is no target.
    raiseLuaEvent(LuaEvent::UPDATE_SelectRoleHead_Show, "%s", std::to_string(id));
}

void RoleManager::dropTarget(int64_t id) {
    if (id == m_nSelectRoleID) setSelectedRole(0);
    // When id was both, setSelectedRole(0) has already cleared the found target, so this test
    // fails and the event is raised once.
    if (id == m_nFindOutRoleID) setFindOutRole(0);
}

void RoleManager::SaveSelectedRole(int64_t id) {
    // A selected role takes precedence: while there is one, the found target is not considered. An
    // id that is neither leaves the saved one as it was.
    const bool isTarget = m_nSelectRoleID != 0 ? id == m_nSelectRoleID : id > 0 && id == m_nFindOutRoleID;
    if (isTarget) m_nSavedTargetID = id;
}

void RoleManager::RelinkSelectedRole() {
    constexpr int mostCells = 10;
    // Taking the saved id also erases it, so one save serves one attempt, even if the role is
    // missing or too far away.
    const int64_t id = std::exchange(m_nSavedTargetID, 0);
    const Role* role = id != 0 && m_pLocalPlayer ? findRole(id) : nullptr;
    if (role && m_pLocalPlayer->getMapTitlePoint().isDistance(role->getMapTitlePoint(), mostCells)) {
        // Restores the found target but not the selection.
        setFindOutRole(id);
    }
}

// Cells.

int64_t RoleManager::isRoleStand(const ZVMapPoint& cell, bool ignorePlayers, bool ignoreMonsters) const {
    // NPCs block here whatever the flags say; isRoleOrNPCStand lets them be ignored together with
    // monsters.
    return findBlocker(cell, ignorePlayers, ignoreMonsters, false);
}

int64_t RoleManager::isRoleOrNPCStand(const ZVMapPoint& cell, bool ignorePlayers,
                                      bool ignoreMonstersAndNPCs) const {
    return findBlocker(cell, ignorePlayers, ignoreMonstersAndNPCs, ignoreMonstersAndNPCs);
}

// Answers the id of the first blocking role in map order, or 0 when the cell is free of them.
int64_t RoleManager::findBlocker(const ZVMapPoint& cell, bool ignorePlayers, bool ignoreMonsters,
                                 bool ignoreNPCs) const {
    for (const auto& [id, role] : m_mapRole) {
        if (role->isDead() || !role->isRoleBlock(cell) || !isNamed(*role) || !role->isBlock()) continue;
        const bool isIgnored = (ignorePlayers && role->IsPlayer()) || (ignoreMonsters && role->IsMonster()) ||
                               (ignoreNPCs && role->isNPC());
        // A rock blocks even if its kind is to be ignored.
        if (isIgnored && !role->isRock()) continue;
        const bool walks = role->IsPlayer() || role->IsMonster();
        // Players and monsters do not block while they stand on a free-run cell. The cell tested
        // is the one the role really stands on, which need not be the cell asked about. Other
        // kinds block in either case.
        if (!walks || !MapManager::getInstance().isFreeRun(role->getRoleRealMapPoint())) return id;
    }
    return 0;
}

int64_t RoleManager::isHadNPC(const ZVMapPoint& cell) const {
    for (const auto& [id, role] : m_mapRole) {
        if (role->isNPC() && role->getRoleRealMapPoint() == cell) return id;
    }
    return 0;
}

int64_t RoleManager::PointRoleForMap(const ZVMapPoint& cell, bool) const {
    for (const auto& [id, role] : m_mapRole) {
        if (role->isDead() || role->getMapTitlePoint() != cell) continue;
        // Roles that cannot be selected are passed over, and the search goes on for another one in
        // the same cell.
        if (role->CanSelect() && isNamed(*role)) return id;
    }
    return 0;
}

// Touches.

int64_t RoleManager::clickRole(const Vec2& point, bool allowSelf, bool allowNPC, bool deadOnly) const {
    const int64_t id = findFrontmost(m_mapRole, [&](const Role& role) {
        // deadOnly is compared for equality: true finds the dead alone, false the living alone.
        return (allowNPC || !role.isNPC()) && role.CanSelect() && role.isDead() == deadOnly &&
               role.isTouched(point);
    });
    // The own player is a last resort, tried when no other role was hit and the caller allows it.
    if (id != 0 || !allowSelf || !m_pLocalPlayer) return id;
    return !m_pLocalPlayer->isDead() && m_pLocalPlayer->isTouched(point) ? m_pLocalPlayer->getID() : 0;
}

int64_t RoleManager::clickRoleForMapEx(const ZVMapPoint& cell, bool allowSelf, bool allowNPC) const {
    // Shared by the search and the test of the own player, so both use the same idea of standing
    // in a cell.
    auto standsThere = [&](const Role& role) { return !role.isDead() && role.getMapPosForMap() == cell; };
    const int64_t id = findFrontmost(
        m_mapRole, [&](const Role& role) { return (allowNPC || !role.isNPC()) && standsThere(role); });
    if (id != 0 || !allowSelf || !m_pLocalPlayer) return id;
    return standsThere(*m_pLocalPlayer) ? m_pLocalPlayer->getID() : 0;
}

int64_t RoleManager::pickRole(const Vec2& point, int pickType, bool allowDead) const {
    const bool wantsBest = pickType == PICK_BEST || pickType == PICK_UNKNOWN;
    int64_t picked = 0;
    // The types are compared as numbers and the smaller wins. PICK_BEST is the starting bound, so
    // a type counts when its value lies below it.
    int pickedType = PICK_BEST;
    auto offer = [&](const Role& role) {
        const int type = getPickType(&role);
        // With an equal type the role offered first stays.
        if (type >= pickedType || (!wantsBest && type != pickType) || !role.isTouched(point)) return;
        picked = role.getID();
        pickedType = type;
    };
    for (const auto& [id, role] : m_mapRole) {
        if (role->CanSelect() && (allowDead || !role->isDead()) && isNamed(*role)) offer(*role);
    }
    // Proxies come after the roles, so one replaces a picked role only with a strictly smaller
    // type. Dead ones are skipped even when allowDead is set.
    for (const auto& [id, proxy] : m_mapProxy) {
        if (!proxy->isDead()) offer(*proxy);
    }
    // A bound that has not moved means nothing was picked, and the own player is tried.
    if (pickedType != PICK_BEST) return picked;
    const bool isSelf = m_pLocalPlayer && !m_pLocalPlayer->isDead() && m_pLocalPlayer->isTouched(point);
    return isSelf ? m_pLocalPlayer->getID() : 0;
}

ePickRoleType RoleManager::getPickType(const Role* role) {
    switch (role->getCreatureType()) {
        case eCreatureType::npc:
            return PICK_NPC;
        case eCreatureType::player:
            // A player with a stall has a type of its own, so pickRole can rank or ask for stalls
            // apart from other players.
            return static_cast<const Player*>(role)->isStallState() ? PICK_STALL : PICK_PLAYER;
        case eCreatureType::monster:
            return PICK_MONSTER;
        case eCreatureType::gather:
            return PICK_GATHER;
        case eCreatureType::proxy:
            return PICK_PROXY;
        default:
            return PICK_UNKNOWN;
    }
}
