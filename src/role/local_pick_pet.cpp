// LocalPickPet: between two moves it decides whether to fetch an item, follow the player or jump back.
#include "item/ground_item_manager.h"
#include "map/map_manager.h"
#include "proto/Game_word.pb.h"
#include "render/actor_role.h"
#include "role/pick_pet.h"
#include "role/role_manager.h"

namespace {

constexpr float callBackPause = 0.5f;
// A cell the pet doesn't stand on, so that pickIfArrived answers false until a new item is chosen.
constexpr ZVMapPoint nowhere(-9999, -9999);

int64_t twiceTheSpeedOf(const Role& owner) {
    return 2 * owner.getAttribute(Attribute::moveSpeed);
}

ZVMapPoint cellBehind(const Role& owner) {
    return PickPet::GetEmptyPos(owner.getMapTitlePoint(), owner.getRoleDir());
}

}  // namespace

// Work and orders.

void LocalPickPet::SetWork(bool on) {
    m_works = m_decides = on;
    if (!on) return;
    stopMotion();
    playOnParts(&CActorRole::playStand, 1);
    // The back distance and the two picking rules are fetched here, when work begins; update
    // doesn't refresh them.
    const GroundItemManager& items = GroundItemManager::getInstance();
    int pickRange = 0;  // the ground items search within it themselves
    items.GetPickPetPickRangeAndBack(pickRange, m_backDistance);
    items.GetPickInPlayerAndMonster(m_picksUnderPlayers, m_picksUnderMonsters);
}

void LocalPickPet::GoBack() {
    // An order is refused until the wait has dropped below zero. After an accepted order or a jump
    // by goOn that takes half a second, so repeated taps don't pile up.
    if (m_commandWait >= 0) return;
    m_command = Command::back;
    m_commandWait = callBackPause;
}

void LocalPickPet::ResetCommand() {
    m_command = Command::search;
    m_ownersLastCell = {};
    m_path.clear();
    m_waypoints.clear();
    stopAni();
    resetMove();
    playStandAni();
    m_act = ACT_STAND;
}

// Decisions.

void LocalPickPet::update(float seconds) {
    updateNormal(seconds);
    if (!m_works || !m_decides) return;
    if (!m_lookReady || m_needsFirstState) return;  // it can't walk yet, and would report moves all the same
    // The countdown stops once it has passed -1; any negative value already means that GoBack is
    // free again.
    if (m_commandWait > -1) m_commandWait -= seconds;
    const Role* owner = RoleManager::getInstance().getLocalPlayer();
    if (!isStandStatus() || !owner || owner->isDead()) return;
    // A default cell means that the owner's last cell isn't known yet, as after ResetCommand. This
    // decision just records it, since approach and follow would otherwise send the pet to the
    // default cell.
    if (m_ownersLastCell == ZVMapPoint()) {
        m_ownersLastCell = owner->getMapTitlePoint();
        return;
    }
    switch (m_command) {
        case Command::search:
            return search(*owner);
        case Command::follow:
            return follow(*owner);
        case Command::fetch:
            setAttribute(Attribute::moveSpeed, m_petSpeed);
            return goOn(*owner);
        case Command::back:
            return goBack(*owner);
    }
}

void LocalPickPet::search(const Role& owner) {
    const GroundItem* item = GroundItemManager::getInstance().GetFirstPickItem(getMapTitlePoint(), false);
    if (!item) return approach(owner);
    // Both start equal but can part: askForPath may pull m_target back from a taken cell, while
    // m_fetchCell keeps the item's own cell for pickIfArrived.
    m_target = m_fetchCell = item->getMapPostionEx();
    if (!pickIfArrived()) setOut(Command::fetch, m_fetchCell, m_petSpeed);
}

bool LocalPickPet::pickIfArrived() {
    if (m_fetchCell != getMapTitlePoint()) return false;
    // The exchange clears the cell as it is handed over, so one arrival picks up once.
    GroundItemManager::getInstance().updatePickPetLand(std::exchange(m_fetchCell, nowhere), m_spiratorRange);
    return true;
}

// It walks in the steps of an owner who moves, and goes behind one who stands.
void LocalPickPet::approach(const Role& owner) {
    constexpr int farBehind = 5;  // cells
    const ZVMapPoint cell = getMapTitlePoint(), ownersCell = owner.getMapTitlePoint();
    const int64_t easySpeed = std::min(m_petSpeed, twiceTheSpeedOf(owner));
    if (owner.isMoving()) {
        // The pet heads for the cell the owner has just left. If he went from (5,5) to (6,5), the
        // target is (5,5), and (6,5) is kept for his next step.
        if (m_ownersLastCell != ownersCell)
            setOut(Command::follow, std::exchange(m_ownersLastCell, ownersCell), easySpeed);
    } else if (cell.LineDistance(ownersCell) == 1) {
        TurnToDir(ownersCell, cell);
    } else if (const ZVMapPoint place = cellBehind(owner); place != m_target) {
        // When the owner sets off, this is the first cell handed out as a target, so the pet
        // starts from behind him and not from an outdated cell.
        m_ownersLastCell = place;
        // With a pet speed of 300 and an owner speed of 100, a place 4 cells away is approached at
        // 200 and one 5 cells away at 300.
        setOut(Command::follow, place, cell.LineDistanceMin(place) < farBehind ? easySpeed : m_petSpeed);
    }
}

// The target can change at each decision on the way. aimAt then drops the rest of the path and
// goOn asks for a new one; the speed stays as setOut chose it.
void LocalPickPet::follow(const Role& owner) {
    if (owner.isMoving()) {
        if (m_target != owner.getMapTitlePoint())
            aimAt(std::exchange(m_ownersLastCell, owner.getMapTitlePoint()));
    } else if (const ZVMapPoint place = cellBehind(owner); place != m_target) {
        m_ownersLastCell = place;
        aimAt(place);
    }
    goOn(owner);
}

void LocalPickPet::goOn(const Role& owner) {
    CalculateAutoRun();
    pickIfArrived();
    // The distance is checked last, so a jump overrides the step and target chosen above. With a
    // back distance of 8, the pet carries on at 8 cells and jumps at 9.
    if (getMapTitlePoint().LineDistance(owner.getMapTitlePoint()) <= m_backDistance) return;
    m_commandWait = callBackPause;
    jumpTo(cellBehind(owner), owner);
}

void LocalPickPet::goBack(const Role& owner) {
    m_command = Command::search;
    const ZVMapPoint place = cellBehind(owner);
    // Within one cell of the place there is no jump, but the order is spent all the same, as the
    // command is already back to search.
    if (getMapTitlePoint().LineDistance(place) >= 2) jumpTo(place, owner);
}

void LocalPickPet::setOut(Command command, const ZVMapPoint& target, int64_t speed) {
    setAttribute(Attribute::moveSpeed, speed);
    m_command = command;
    aimAt(target);
    CalculateAutoRun();
}

void LocalPickPet::aimAt(const ZVMapPoint& target) {
    m_target = target;
    // The path leads to the old target, and CalculateAutoRun would go on using it as long as it
    // isn't empty.
    m_path.clear();
}

void LocalPickPet::jumpTo(const ZVMapPoint& cell, const Role& owner) {
    const ZVMapPoint from = getMapTitlePoint();
    const Vec2 point = MapManager::getInstance().getMapForTitle(cell);
    m_command = Command::search;
    aimAt(cell);
    // Sent before setPosition, because the message takes its start point from the present
    // position; afterwards start and end would be the same.
    SendPickPetRunMsg(static_cast<int>(point.x), static_cast<int>(point.y), 1);
    setPosition(point);
    TurnToDir(owner.getMapTitlePoint(), from);
    playStandAni();
}

// Following a path.

bool LocalPickPet::CalculateAutoRun() {
    const bool arrived = m_target == getMapTitlePoint();
    // While the search is still running, askForPath answers true with an empty path. autoRunOrWalk
    // then does nothing, and the command survives until the next decision.
    if (!arrived && (!m_path.empty() || askForPath())) {
        autoRunOrWalk();
        return true;
    }
    m_path.clear();
    m_command = Command::search;
    playStandAni();
    if (!arrived) MapManager::getInstance().reloadPickPetAstarFinder();
    return false;
}

// False when there is no way; while the search goes on, the path stays empty.
bool LocalPickPet::askForPath() {
    MapManager& maps = MapManager::getInstance();
    const stuFinderAStar* found = maps.PickPetFindPathThread(getMapTitlePoint(), m_target, false);
    if (!found) return true;
    m_path = found->path;
    MapManager::removeBegin(m_path, getMapTitlePoint());
    const bool isTaken = m_command == Command::follow
                             ? maps.isBlockOnly(m_target)
                             : RoleManager::getInstance().isRoleOrNPCStand(m_target, m_picksUnderPlayers,
                                                                           m_picksUnderMonsters) >= 1;
    if (isTaken) {
        MapManager::removeEnd(m_path, m_target);
        // The last cell left becomes the target, since CalculateAutoRun recognises arrival by
        // comparing the pet's cell with m_target.
        if (!m_path.empty()) m_target = m_path.back();
    }
    SetRunEndPos(m_target);
    return !m_path.empty();
}

// A straight stretch is walked two cells at a time.
void LocalPickPet::autoRunOrWalk() {
    if (m_path.empty()) return;
    // From (4,4) with the path (5,4), (6,4), (6,5) both differences are (1,0), so two cells are
    // taken at once and (6,5) is left for the next move.
    const bool straight = m_path.size() > 1 && m_path[0] - getMapTitlePoint() == m_path[1] - m_path[0];
    const int cells = straight ? 2 : 1;
    for (int i = 0; i < cells; ++i)
        m_waypoints.push_back(MapManager::getInstance().getMapForTitle(m_path[i]));
    m_path.erase(m_path.begin(), m_path.begin() + cells);
    startMove();
}

bool LocalPickPet::startMove() {
    if (m_waypoints.empty()) return false;
    // Just the last waypoint counts: two cells are covered by one move and one message.
    m_movePoint = m_waypoints.back();
    m_waypoints.clear();
    RunPath();
    return true;
}

void LocalPickPet::RunPath() {
    if (!isStandStatus()) return;
    setRoleWalk(true);
    SendPickPetRunMsg(static_cast<int>(m_movePoint.x), static_cast<int>(m_movePoint.y), 0);
    tell(eMessage::moveTo, m_movePoint);
}

void LocalPickPet::SendPickPetRunMsg(int x, int y, int fast) {
    SICS_PickPet_Move move;
    // The pet's id is the owner's with the sign turned, so a pet with id -42 reports owner 42.
    move.set_owner_id(-m_id);
    move.set_speed(getAttribute(Attribute::groundSpeed));
    move.set_pos_x(x);
    move.set_pos_z(y);
    move.set_ifast(fast);
    move.set_pettype(m_typeId);
    move.set_pet_name(getNameUtf8());
    move.set_start_pos_x(static_cast<int>(getPosition().x));
    move.set_start_pos_z(static_cast<int>(getPosition().y));
    net::send(ID_COMMAND_WORD_CS_PickPetMove, move);
}
