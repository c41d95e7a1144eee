// The items on the ground: how they come, lie and go.
#include "item/ground_item_manager.h"

#include "base/fields.h"
#include "base/lookup.h"
#include "base/text.h"
#include "config/miscellaneous.h"
#include "config/tables.h"
#include "engine/view.h"
#include "map/map_manager.h"
#include "map/zv_tmx_tiled_map_fast.h"
#include "net/client_state.h"
#include "net/points.h"
#include "role/pick_pet.h"
#include "role/role_manager.h"
#include "role/role_states.h"
#include "skill/auto_game_set_mgr.h"

// Unlike the number of a cell, this is known before the map's file is read.
static int64_t pileKeyOf(const ZVMapPoint& cell) {
    // x fills the upper 32 bits and y the lower. Without the unsigned cast the sign bits of a
    // negative y would overwrite x. Cell (2, 3) gives 2 * 4294967296 + 3 = 8589934595.
    return int64_t(cell.x) << 32 | static_cast<uint32_t>(cell.y);
}

GroundItemManager& GroundItemManager::getInstance() {
    static auto* instance = new GroundItemManager;
    return *instance;
}

// Starting and stopping.

void GroundItemManager::init() {
    // ClearAllData empties the pool as well, so a new start after destroy has to fill it again.
    if (m_pool.empty()) fillPool();
    m_handlers.start(this,
                     {{ID_COMMAND_Other_DropItemBatch, &GroundItemManager::onDropItemBatch},
                      {ID_COMMAND_Other_DropItemData, &GroundItemManager::onDropItemData},
                      {ID_COMMAND_Other_RoleGroundItemDisappear, &GroundItemManager::onGroundItemDisappear},
                      {ID_COMMAND_Other_RolePickupItem, &GroundItemManager::OnRolePickupItem},
                      {ID_COMMAND_Other_RolePickupItem_batch, &GroundItemManager::OnRolePickupBatchItem}});
    readPetSettings();
}

// A row of values between "|", each with a remark after a "#". The first has no meaning.
void GroundItemManager::readPetSettings() {
    constexpr int petRow = 16;
    base::Fields fields(config::miscellaneous(petRow), "|");
    fields.skip();
    if (fields.count() >= 3) {
        for (int* setting : {&m_petBackRange, &m_petPickRange, &m_picksUnderPlayers, &m_picksUnderMonsters}) {
            if (!fields.atEnd()) *setting = fields.number();
        }
    }
    // Whatever the row holds, the pick range is at least 1 and the way back begins beyond it: a
    // pick range of 5 with a back range of 3 becomes 5 and 6.
    m_petPickRange = std::max(m_petPickRange, 1);
    m_petBackRange = std::max(m_petBackRange, m_petPickRange + 1);
}

void GroundItemManager::destroy() {
    // The handlers stop first, so that no drop can arrive after the lists are emptied.
    m_handlers.stop();
    ClearAllData();
    m_pendingPicks.clear();
}

// m_waitingDrops isn't emptied here: it holds the drops that came during a change of map, which
// switchMap places.
void GroundItemManager::ClearAllData() {
    for (const auto& [id, item] : m_items) item->removeFromMap();
    m_piles.clear();
    m_items.clear();
    m_heldDrops.clear();
    m_pool.clear();
    clearMyPickItems();
    clearMyItems();
    m_pickable = 0;
}

void GroundItemManager::switchMap() {
    // The list is emptied before the drops are placed. They don't count as new, so they make no
    // sound and don't hop. placeDrop doesn't renew the candidates for picking, so that follows
    // once for all of them.
    for (const auto& [id, drop] : std::exchange(m_waitingDrops, {})) placeDrop(drop, false);
    UpdateMyPickItems();
}

void GroundItemManager::update(float seconds) {
    if (m_waitsForMap && MapManager::getInstance().isMapLoaded()) placeAllAgain();
    const LocalPlayer* player = localPlayer();
    if (!player) return;

    constexpr float shinePeriod = 4;
    if ((m_sinceShineTurned += seconds) > shinePeriod) {
        m_sinceShineTurned = 0;
        // The shine alternates, on for one period and off for the next, and stays off while the
        // settings don't want it.
        m_shines = !m_shines && GroundItem::isShineWanted();
    }
    for (const auto& [id, item] : m_items) {
        item->SubProtectTime(seconds);
        item->showSunShine(m_shines);
        const bool inView = MapManager::getInstance().isInSight(item->getPosition());
        // setVisible starts the beams anew, so it is called only when the item enters or leaves
        // the view.
        if (item->isVisible() != inView) item->setVisible(inView);
    }

    m_sincePick += seconds;
    if (m_pickable > 0) updateLand(player->getMapTitlePoint(), true);
    if ((m_untilMarksClear -= seconds) < 0) {
        constexpr int leastSeconds = 15, itemsPerSecond = 4;
        // The more items there are, the longer the wait until the next clearing: a size of 40
        // gives 15 + 40 / 4 = 25 seconds.
        m_untilMarksClear = leastSeconds + GetUseItemSize() / itemsPerSecond;
        ClearAllPickItemTag();
    }
}

// Cells and drawing orders depend on the map's file.
void GroundItemManager::placeAllAgain() {
    m_waitsForMap = false;
    // The old keys may come from wrong cells, so all lists go first. setPosition then finds the
    // item filed nowhere and doesn't file it again, which is why addItemToBox has to follow.
    m_piles.clear();
    for (const auto& [id, item] : m_items) {
        item->setPosition(item->getPosition());
        addItemToBox(item);
    }
}

// Drops.

void GroundItemManager::onDropItemData(const SIS_Other_DropItemData& drop) {
    const GroundItem* item = receiveDrop(drop);
    if (!item) return;
    UpdateMyPickItems();
    // Only a single drop on the very cell where the player stands is picked at once;
    // onDropItemBatch makes no such attempt.
    if (!localPlayer() || localPlayer()->getMapTitlePoint() != item->getMapPostionEx()) return;
    ++m_pickable;
    m_sincePick = 0;
    pick(*item);
}

void GroundItemManager::onDropItemBatch(const SIS_Other_DropItemBatch& batch) {
    for (const SIS_Other_DropItemData& drop : batch.s_item()) receiveDrop(drop);
    // Once after the whole batch is enough, since the candidates are rebuilt from all of the
    // player's items.
    UpdateMyPickItems();
}

// Null when it isn't shown now.
GroundItem* GroundItemManager::receiveDrop(const SIS_Other_DropItemData& drop) {
    RoleManager& roles = RoleManager::getInstance();
    Role* dropper = roles.findRole(drop.dw_putdownunitid(), false, true);
    if (ClientState::getInstance().m_bMapChanging) {
        // Kept by its id until switchMap places it, so a repeated message replaces the earlier one
        // instead of adding a second.
        m_waitingDrops[drop.n64_serial()] = drop;
        return nullptr;
    }
    // A living dropper in this state takes the drop over, and nothing is placed here.
    if (dropper && !dropper->isDead() && dropper->isInState<RoleStateBeCollide>()) {
        dropper->addGroundItem(drop);
        return nullptr;
    }
    // Placing a known id again would take the item off the map and put it back, with the sound of
    // a new drop.
    if (m_items.contains(drop.n64_serial())) return nullptr;

    GroundItem* item = placeDrop(drop, drop.n_create() != 0);
    constexpr int nearPlayer = 3;  // cells
    // placeDrop sets this mark only if there is a local player, so localPlayer() can be used here
    // without a check of its own.
    if (item->IsMyItemTip() && roles.getLocalPickPet() &&
        item->getMapPostionEx().isDistance(localPlayer()->getMapTitlePoint(), nearPlayer)) {
        roles.getLocalPickPet()->GoBack();
    }
    return item;
}

GroundItem* GroundItemManager::showDrop(const SIS_Other_DropItemData& drop, bool newDrop) {
    GroundItem* item = placeDrop(drop, newDrop);
    UpdateMyPickItems();
    return item;
}

// The order matters: addToMap determines the cell under which addItemToBox files the item, and
// addMyItem compares the owner and team, which must be set before it. The candidates for picking
// are left to the caller, so that many drops need only one update.
GroundItem* GroundItemManager::placeDrop(const SIS_Other_DropItemData& drop, bool newDrop) {
    GroundItem* item = getFromCache(drop.n64_serial());
    item->init(drop.dw_dataid(), drop.n_num());
    item->addToMap(net::readPoint(drop.f_pos(), "ID_COMMAND_Other_DropItemData f_pos", drop.n64_serial()),
                   newDrop);
    item->setOwnerId(drop.dw_ownerid());
    item->SetMyItemTip(localPlayer() && localPlayer()->getID() == drop.dw_ownerid());
    item->SetProtectTime(drop.by_quality());  // the servers use this field for the seconds
    item->setTeamId(drop.dw_teamid());
    addItemToBox(item);
    addMyItem(item);
    // The cell and the drawing order may be wrong without the map's file, so update places all
    // items again once it is loaded.
    if (!MapManager::getInstance().isMapLoaded()) m_waitsForMap = true;
    return item;
}

void GroundItemManager::onGroundItemDisappear(const SIS_Other_RoleGroundItemDisappear& gone) {
    for (int64_t id : gone.n64_serial()) {
        releaseItem(id);
        // A drop that still waits or is held must be forgotten too, or it would appear after the
        // server has taken it away.
        m_waitingDrops.erase(id);
        m_heldDrops.erase(id);
    }
    walkToNextItem();
}

// The pool.

void GroundItemManager::fillPool() {
    constexpr int batch = 10;
    for (int i = 0; i < batch; ++i) m_pool.push_back(engine::Ref<GroundItem>::adopt(new GroundItem));
}

GroundItem* GroundItemManager::getFromCache(int64_t id) {
    // A reference into the map, which makes an empty entry for a new id, so assigning to it below
    // also files the item. A known id keeps its object, which is only taken off the map.
    engine::Ref<GroundItem>& item = m_items[id];
    if (item) {
        item->removeFromMap();
    } else {
        if (m_pool.empty()) fillPool();
        item = m_pool.front();
        m_pool.pop_front();
    }
    // Uses the cell the object had last, so it must come before a new position is set. It also
    // clears the pick-up marks of the previous use.
    delItemForBox(item);
    item->setId(id);
    item->SetMyItemTip(false);
    return item;
}

void GroundItemManager::releaseItem(int64_t id) {
    removeMyItem(id);
    removeMyPickItem(id);
    const auto found = m_items.find(id);
    if (found == m_items.end()) return;
    found->second->removeFromMap();
    // The item must leave its cell's list before it returns to the pool, or that list would still
    // show it when it serves as another drop. The pool takes its reference before the entry is
    // erased, which keeps the object alive.
    delItemForBox(found->second);
    m_pool.push_back(found->second);
    m_items.erase(found);
}

void GroundItemManager::updateShowName() {
    for (const auto& [id, item] : m_items) item->ShowName();
}

// The items of a cell.

void GroundItemManager::addItemToBox(GroundItem* item) {
    if (!item) return;
    Pile& pile = m_piles[pileKeyOf(item->getMapPostionEx())];
    if (std::find(pile.begin(), pile.end(), item) == pile.end()) pile.push_back(item);
}

bool GroundItemManager::delItemForBox(GroundItem* item) {
    if (!item) return false;
    // The marks are cleared even if the item is in no list. setPosition comes through here as
    // well, so moving an item resets them too.
    item->setHadTake(false);
    item->setHadSearch(false);
    const auto pile = m_piles.find(pileKeyOf(item->getMapPostionEx()));
    if (pile == m_piles.end() || std::erase(pile->second, item) == 0) return false;
    // Without empty lists, a null from getGroundItemForMapPosEX means that nothing lies there. A
    // pointer to the list is invalid once its last item has left.
    if (pile->second.empty()) m_piles.erase(pile);
    return true;
}

const GroundItemManager::Pile* GroundItemManager::getGroundItemForMapPosEX(const ZVMapPoint& cell) const {
    return base::findIn(m_piles, pileKeyOf(cell));
}

const GroundItemManager::Pile* GroundItemManager::getGroundItemForIDEX(int cellNumber) const {
    const MapManager& map = MapManager::getInstance();
    // Turning the number into a cell needs the loaded map; until then the answer is null, as for
    // an empty cell.
    return map.isMapLoaded() ? getGroundItemForMapPosEX(map.getCurMap()->XYForID(cellNumber)) : nullptr;
}

static const GroundItemManager::Pile& orEmpty(const GroundItemManager::Pile* pile) {
    // One empty list for the life of the process, so the callers that return a reference always
    // have something to refer to.
    static const GroundItemManager::Pile none;
    return pile ? *pile : none;
}

const GroundItemManager::Pile& GroundItemManager::getGroundItemForID(int cellNumber) const {
    return orEmpty(getGroundItemForIDEX(cellNumber));
}

const GroundItemManager::Pile& GroundItemManager::getGroundItemForMapPos(const ZVMapPoint& cell) const {
    return orEmpty(getGroundItemForMapPosEX(cell));
}

const GroundItemManager::Pile& GroundItemManager::getGroundItemForPos(const Vec2& position) const {
    return getGroundItemForMapPos(MapManager::getInstance().getTitleForMap(position));
}

int GroundItemManager::calOffsetY(const Vec2& position, const GroundItem* self) const {
    const Pile& pile = getGroundItemForPos(position);
    // Counts the others whether or not the item itself is filed yet: a list of three that includes
    // it gives 2, one without it gives 3.
    return static_cast<int>(pile.size() - std::count(pile.begin(), pile.end(), self));
}

// The player's own.

void GroundItemManager::addMyItem(GroundItem* item) {
    if (!item) return;
    const LocalPlayer* player = localPlayer();
    // Remembered, so that the player's items are still recognized by their owner when there is no
    // local player for a while. clearMyItems forgets it.
    if (player) m_ownRoleId = player->getID();
    // Without the test for noTeam, a player without a team would own the items whose team id has
    // that same value.
    const bool isTeams =
        player && player->m_nTeamID != Role::noTeam && player->m_nTeamID == item->getTeamId();
    if (isTeams || (m_ownRoleId != 0 && item->getOwnerId() == m_ownRoleId)) m_myItems[item->getId()] = item;
}

void GroundItemManager::clearMyItems() {
    m_myItems.clear();
    m_ownRoleId = 0;
}

void GroundItemManager::UpdateMyPickItems() {
    // Rebuilt from nothing, so items that the settings no longer allow drop out as well.
    m_candidates.clear();
    for (const auto& [id, item] : m_myItems) addMyPickItem(item);
}

void GroundItemManager::addMyPickItem(GroundItem* item) {
    if (IsAutoPickItem(item)) m_candidates[item->getId()] = item;
}

bool GroundItemManager::IsAutoPickItem(const GroundItem* item) const {
    const AutoGameSetMgr& settings = AutoGameSetMgr::getInstance();
    return item && (settings.GetAutoGameFunEvent(GameSwitch::pickEverything) == 1 ||
                    settings.IsAutoItemTakeUp(item->getTypeId()));
}

GroundItem* GroundItemManager::searchPickItem(int64_t id) const {
    const auto found = m_candidates.find(id);
    return found == m_candidates.end() ? nullptr : found->second.get();
}

static float halfTheWindow() {
    return engine::View::getInstance().getWindowSize().width / 2;
}

GroundItem* GroundItemManager::GetFirstMyPickItem() const {
    if (!localPlayer()) return nullptr;
    GroundItem* nearest = nullptr;
    // Starting with the limit instead of infinity leaves out whatever lies half a window's width
    // away or farther. Of two items at the same distance, the first one found stays.
    float least = halfTheWindow();
    for (const auto& [id, item] : m_candidates) {
        const float distance = item->getPosition().distance(localPlayer()->getPosition());
        if (distance >= least) continue;
        least = distance;
        nearest = item;
    }
    return nearest;
}

// Applies the same limit as GetFirstMyPickItem, so an item chosen there stays valid until it is
// gone, is no longer a candidate or the player is too far away.
bool GroundItemManager::IsToPickItem(int64_t id) const {
    const GroundItem* item = searchPickItem(id);
    return item && localPlayer() &&
           item->getPosition().distance(localPlayer()->getPosition()) < halfTheWindow();
}

// The pet's settings.

void GroundItemManager::GetPickPetPickRangeAndBack(int& range, int& back) const {
    range = m_petPickRange;
    back = m_petBackRange;
}

void GroundItemManager::GetPickInPlayerAndMonster(int& players, int& monsters) const {
    players = m_picksUnderPlayers;
    monsters = m_picksUnderMonsters;
}

// These values replace those from the table until init reads the row again.
void GroundItemManager::SetPickInPlayerAndMonster(int players, int monsters) {
    m_picksUnderPlayers = players;
    m_picksUnderMonsters = monsters;
}
