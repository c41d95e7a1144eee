// The registry's frame.
#include "engine/view.h"
#include "map/map_manager.h"
#include "role/pick_pet.h"
#include "role/role_manager.h"

using engine::Ref;
using engine::Vec2;

namespace {

using Entries = std::vector<std::pair<int64_t, Role*>>;

// Thousands of creatures don't stay in the processor's cache from one frame to the next.
void prefetchAfter(const Entries& roles, size_t place) {
    constexpr size_t ahead = 3;
    // Two stages run three places apart. While the role at place 10 is updated, the fields of the
    // one at 16 and the parts of the one at 13 are fetched, and the fields of 13 were fetched
    // three turns before, at place 7. Near the end of the list the bounds checks drop first one
    // stage, then the other.
    if (place + 2 * ahead < roles.size()) roles[place + 2 * ahead].second->prefetchFields();
    if (place + ahead < roles.size()) roles[place + ahead].second->prefetchParts();
}

// Creatures may have come or gone since the one with this id stood at that place.
size_t placeAfter(const Entries& roles, size_t place, int64_t id) {
    // The search relies on the list being sorted by id. If 3, 5, 9 becomes 3, 9 while 5 is
    // updated, place 1 now holds 9 and the search gives 1, so 9 isn't skipped. If it becomes 3, 4,
    // 5, 9, the search gives 3, so 5 isn't updated twice.
    if (place < roles.size() && roles[place].first == id) return place + 1;
    const auto isDone = [id](const auto& entry) { return entry.first <= id; };
    return std::partition_point(roles.begin(), roles.end(), isDone) - roles.begin();
}

}  // namespace

static constexpr float secondsUntilAskedAgain = 5;

void RoleManager::update(float dt) {
    // The reference keeps the player alive to the end of the frame, whatever the calls below do to
    // the member. Without a player the whole frame is skipped, so the queues and the ages stand
    // still, too.
    const Ref<LocalPlayer> player = m_pLocalPlayer;
    if (!player) return;

    for (auto& [id, age] : m_mapRequested) age += dt;
    std::erase_if(m_mapRequested, [](const auto& entry) { return entry.second > secondsUntilAskedAgain; });
    BackShowRole();
    sendRoleRequest();

    player->update(dt);
    player->PlayMoveFootPrint();
    if (m_pLocalPickPet && m_pLocalPickPet->IsWork()) m_pLocalPickPet->update(dt);
    UpdateSelfpt(dt);
    UpdateSelectState();
    // While the own role is dead the others keep their grey, and the queue that SetDeadView filled
    // waits.
    if (!isOwnRoleDead()) BackRoleColour();
    UpdateRoleSelfEffect(dt);
}

// Takes one id a frame, which spreads the cost of a crowd that arrives at once. The id leaves the
// queue even if its role has gone meanwhile, so it can't block those behind it.
void RoleManager::BackShowRole() {
    if (m_showQueue.empty()) return;
    Role* role = findRoleOny(m_showQueue.front());
    m_showQueue.pop_front();
    if (!role) return;
    role->SetIsNewCreate(false);
    role->updateDistanceLocal();
}

void RoleManager::BackRoleColour() {
    // New roles go first. Then one role a frame gets its colour back, so 30 waiting ids need 30
    // frames.
    if (!m_showQueue.empty() || m_backColourIds.empty()) return;
    Role* role = findRoleOny(m_backColourIds.front());
    m_backColourIds.pop_front();
    if (role) role->SetPlayerDeadView(false);
}

// Updates the others. Behind a monster or an NPC the own role is drawn over it, translucent.
void RoleManager::UpdateSelfpt(float dt) {
    constexpr int safeArea = 2;
    const Ref<LocalPlayer> player = m_pLocalPlayer;
    if (!player) return;
    MapManager& maps = MapManager::getInstance();
    const Vec2 centre = player->getPosition();
    const float radius = engine::View::getInstance().getVisibleSize().width / 2;
    player->PlayCycleLevelUpEffect(dt);

    bool isCovered = false;
    // The loop has no step of its own, because an update or a removal may change the list. The id
    // is copied out for the same reason: placeAfter needs it once the entry may have moved.
    for (size_t place = 0; place < m_updateOrder.size();) {
        prefetchAfter(m_updateOrder, place);
        const int64_t id = m_updateOrder[place].first;
        Role& role = *m_updateOrder[place].second;  // its pool keeps it, should it leave meanwhile
        // The position is read for the skeleton, and the target and the proxy are let go, before
        // the role leaves the registry.
        if (role.IsMonster() && role.getCanRemoveFlag()) {
            maps.addSkeletionToMap(role.getPosition());
            dropTarget(id);
            releaseProxy(id);
            DelRoleForRomote(id);
        } else {
            const Vec2 offset = role.getPosition() - centre;
            // Compares squares to save the root. With a view 1280 wide the limit is 640 * 640 =
            // 409600, so an offset of (600, 300), which gives 450000, is not near. The distance is
            // that from before this frame's update.
            const bool isNear = offset.dot(offset) < radius * radius;
            if (role.getRoleActive()) updateOther(role, isNear, dt);
            isCovered = isCovered || (isNear && hidesOwnRole(role));
        }
        place = placeAfter(m_updateOrder, place, id);
    }

    // In the safe area the own role keeps its normal order, but the map or a buff can still make
    // it translucent below.
    isCovered = isCovered && !maps.isInSafeArea(safeArea);
    const float order = isCovered ? maps.getMaxZOrderAtPoint(centre) : maps.getZOrderAtPoint(centre);
    player->getNode()->setOrder(static_cast<int>(order));
    player->setAlpha(isCovered || maps.isAlpha(centre) || player->IsBuffHide() || player->IsBuffGhost());
}

void RoleManager::updateOther(Role& role, bool isNear, float dt) {
    constexpr int gradeOfStillNpcs = 15;
    // From that grade on, NPCs get the cheaper update even when they are near. Footprints and the
    // level-up effect go on in both cases.
    if (isNear && !(role.isNPC() && m_nRoleGrade >= gradeOfStillNpcs)) {
        role.update(dt);
    } else {
        role.updateInvisible(dt);
    }
    role.PlayMoveFootPrint();
    role.PlayCycleLevelUpEffect(dt);
}

bool RoleManager::hidesOwnRole(const Role& role) const {
    constexpr int mostCells = 4;
    if (!m_pLocalPlayer || !(role.IsMonster() || role.isNPC())) return false;
    const Vec2 position = m_pLocalPlayer->getPosition();
    // A larger y lies further back, so the own role must stand above the other's position and
    // inside its body. The limit in cells applies on top of that.
    return position.y > role.getPosition().y && role.isInBody(position) &&
           m_pLocalPlayer->getMapTitlePoint().isDistance(role.getMapTitlePoint(), mostCells);
}

// A selected role stays selected while it lives and is seen or near.
void RoleManager::UpdateSelectState() {
    constexpr int mostCells = 10;
    if (m_nSelectRoleID == 0 || !m_pLocalPlayer) return;
    const Role* role = findSelectedRole();
    if (role && !role->isDead()) {
        if (role->isVisible()) return;
        if (m_pLocalPlayer->getMapTitlePoint().isDistance(role->getMapTitlePoint(), mostCells)) return;
        // A living target that got out of reach during automatic fighting is put on the pass list
        // before it is deselected. One that died or left the registry is just deselected.
        if (m_pLocalPlayer->HadAutoFightPower()) {
            AddPassRole(m_nSelectRoleID);
            m_pLocalPlayer->setAutoRun(false);
        }
    }
    setSelectedRole(0);
}

void RoleManager::UpdateRoleSelfEffect(float dt) {
    for (auto place = m_roleEffects.begin(); place != m_roleEffects.end();) {
        RoleEffectData& effect = place->second;
        bool isOver = false;
        // A count that starts at zero isn't counted down, so such an effect stays until it is
        // deleted. With count 2 and period 3 the first three seconds leave 1, and the next three
        // remove the entry.
        if (effect.count > 0 && (effect.remaining -= dt) < 0) {
            effect.remaining = effect.period;
            isOver = --effect.count == 0;
        }
        place = isOver ? m_roleEffects.erase(place) : std::next(place);
    }
}

void RoleManager::RoleTest(float dt) {
    constexpr float period = 2;
    if ((m_fRoleTestTime += dt) > period) m_fRoleTestTime = 0;
}

void RoleManager::DoTouchRunPos(float dt) {
    // Zero or less means that no countdown runs. The call that brings the time down to zero starts
    // the run, and since the time stays there, later calls stop at the first test.
    if (m_touchRun.left <= 0 || (m_touchRun.left -= dt) > 0) return;
    const Vec2& point = m_touchRun.point;
    if (point.x > 0 && point.y > 0 && m_pLocalPlayer) m_pLocalPlayer->runToPoint(point);
}
