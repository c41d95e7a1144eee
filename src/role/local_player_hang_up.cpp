// The hang-up battle: the own role picks up its items, fights the nearest monster of its area, or strolls.
#include "item/ground_item_manager.h"
#include "item/package_manager.h"
#include "map/map_manager.h"
#include "role/role_manager.h"
#include "role/role_states.h"
#include "skill/skill_manager.h"

using engine::Vec2;

namespace {

// The Taoist's blessings and cures.
bool isCastOnSelf(int skill) {
    constexpr int types[] = {10304, 10308, 10310, 10311, 10312, 10315};
    return std::find(std::begin(types), std::end(types), skillTypeOf(skill)) != std::end(types);
}

}  // namespace

// True only while the role picks up items; the attack state moves it to a monster.
bool LocalPlayer::ToHangUp() {
    if (!SkillManager::getInstance().getHangUp()) return false;
    if (isDead()) {
        // Death switches the mode off, so the battle doesn't resume unless it is turned on again.
        SkillManager::getInstance().setHangUp(false, 0);
        RoleManager::getInstance().setSelectedRole(0);
        return false;
    }
    if (DoHangUpPickItems()) return true;
    DoHangUpBattle();
    return false;
}

// Items.

bool LocalPlayer::DoHangUpPickItems() {
    if (PackageManager::getInstance().getBlankSpace(EICT_Bag, 0) == -1) return false;
    GroundItemManager& ground = GroundItemManager::getInstance();
    if (m_pickItem == 0) {
        const GroundItem* item = ground.GetFirstMyPickItem();
        if (item) m_pickItem = item->getId();
        // This call picks the item; the walk begins with the next one.
        return item != nullptr;
    }
    // When the item is no longer one to pick, the list is renewed, and the battle waits for one
    // more call.
    if (!ground.IsAutoPickItem(m_pickItem)) {
        m_pickItem = 0;
        ground.UpdateMyPickItems();
    } else if (ground.IsToPickItem(m_pickItem)) {
        RunToPickAim(0);
    } else {
        m_pickItem = 0;
    }
    return true;
}

bool LocalPlayer::RunToPickAim(float) {
    if (isDead()) RoleManager::getInstance().setSelectedRole(0);
    if (isDead() || m_pickItem == 0) return false;
    GroundItemManager& ground = GroundItemManager::getInstance();
    const GroundItem* item = ground.searchPickItem(m_pickItem);
    if (!item) {
        ground.UpdateMyPickItems();
        m_pickItem = 0;
        return true;
    }
    const MapManager& maps = MapManager::getInstance();
    const ZVMapPoint cell = maps.getTitleForMap(item->getPosition());
    // Success also means that the route is still being searched. The role's own cell counts before
    // the test for a block.
    if (cell == getMapTitlePoint() || (!maps.isBlock(cell) && RunToPoint(item->getPosition(), true)))
        return true;
    // An item out of reach leaves the list, or GetFirstMyPickItem could choose it again and hold
    // up the battle.
    ground.removeMyPickItem(std::exchange(m_pickItem, 0));
    return true;
}

void LocalPlayer::PickAim(const Vec2&, int64_t serial, uint32_t) {
    m_pickAim = true;
    m_pickItem = serial;
}

// Monsters.

void LocalPlayer::DoHangUpBattle() {
    const Role* monster = DoHangUpSearch(false);
    // Called with a monster too, as this is what clears an old goal for strolling.
    DoHangUpRunToSearch(!monster);
    if (!monster) return;
    setEnterAttackState();
    attackTo(monster->getID());
}

// It stays with its monster, also when another comes nearer.
Role* LocalPlayer::DoHangUpSearch(bool anyMonster) {
    RoleManager& roles = RoleManager::getInstance();
    Role* monster = roles.findSelectedRole();
    if (monster && monster->IsMonster() && !monster->isDead()) return monster;
    if (!isStandStatus()) return nullptr;

    const SkillManager& area = SkillManager::getInstance();
    const int type = area.getHangUpRoleTypeID(), radius = area.getHangUpLenByCenter();
    monster =
        type == 0 || anyMonster
            ? roles.findNearestRole(eCreatureType::monster, area.getHangUpCenter(), radius)
            : roles.findNearestRoleByTypeID(eCreatureType::monster, type, area.getHangUpCenter(), radius);
    // Also clears the selection of a dead monster when no other is found.
    roles.setSelectedRole(monster ? monster->getID() : 0);
    return monster;
}

void LocalPlayer::DoHangUpRunToSearch(bool roam) {
    const MapManager& maps = MapManager::getInstance();
    // A blocked goal is dropped like one that a monster has made needless; a new one is drawn
    // below. runToPoint sets this same field, so in hang-up mode the player's own goal is walked
    // to here.
    if (!roam || maps.isBlock(maps.getTitleForMap(m_roamPoint))) m_roamPoint = nowhere;
    if (!roam) return;
    if (m_roamPoint.x < 0 || m_roamPoint.y < 0) m_roamPoint = maps.randMapPoint();

    const ZVMapPoint own = getMapTitlePoint(), goal = maps.getTitleForMap(m_roamPoint);
    // When somebody stands on the goal, a neighbouring cell will do.
    const bool isThere = own == goal || (own.isNear(goal) && RoleManager::getInstance().clickRole(
                                                                 m_roamPoint, false, false, false));
    if (isThere || !RunToPoint(m_roamPoint, true)) m_roamPoint = nowhere;
}

bool LocalPlayer::DoHangUpMove(Role* role, float distance) {
    if (!role) return false;
    // A distance of 0 or less asks for a neighbouring cell, a positive one compares map
    // coordinates.
    const bool isThere = distance <= 0 ? getMapTitlePoint().isNear(role->getMapTitlePoint())
                                       : getPosition().distance(role->getPosition()) <= distance;
    // The target's own cell is left off the route, so the role stops beside it.
    if (!isThere) RunToPoint(role->getPosition(), false);
    return isThere;
}

void LocalPlayer::DoHangUpAttack(Role* role, int skill) {
    constexpr int typeWithoutTarget = 10202;
    if (!role || role->isDead() || isCharging() || skill == SkillId::none) return;
    // A skill that the map forbids gives way to the plain attack. This must come before charges
    // and target are worked out from the skill.
    if (isForbidden(skill)) skill = SkillId::plainAttack;
    SkillManager& skills = SkillManager::getInstance();
    const bool charges = skillTypeOf(skill) == SkillType::charge;
    int64_t target = charges || skillTypeOf(skill) == typeWithoutTarget ? 0 : role->getID();
    Vec2 point = MapManager::getInstance().getStandardMap(role->getRoleRealPoint());
    // Kept before point changes: a charge puts a direction into it and a blessing the role's own
    // place, yet the facing goes to the monster.
    const Vec2 way = point - getPosition();

    skills.useSkill(skill, true);
    if (charges) {
        enterState<RoleStateBeforeCollide>();
        point = getDirection();
    } else if (isCastOnSelf(skill)) {
        target = getID();
        point = getPosition();
    }
    setDirection(way.normalized());
    sendFacing(way);
    shakeFor(skill);
    SendMsgAttackToRole(skill, target, point);

    // A warrior's charge gets no blow and no effect from here.
    if (isWarrior() && charges) return;
    if (isWarrior() || skill == SkillId::plainAttack) {
        playAttackAni();
    } else {
        playGestureOf(skill);
    }
    showBlow(skill, target, point);
}
