// The items on the ground: what is picked up next, the requests, and the server's answers.
#include "config/string_mgr.h"
#include "engine/log.h"
#include "item/ground_item_manager.h"
#include "item/package_manager.h"
#include "map/map_manager.h"
#include "map/zv_tmx_tiled_map_fast.h"
#include "proto/Game_Package.pb.h"
#include "role/pick_pet.h"
#include "role/role_manager.h"
#include "skill/auto_game_set_mgr.h"
#include "widgets/dialogs/tips.h"

namespace {

// The server's answer to a pick-up request, by number. 6 has no name here and gets the general
// text in textOf; silent follows lastExplained and so is 14.
enum PickError : unsigned int {
    picked,
    bagIsFull,
    itemIsGone,
    playerNotFound,
    mapNotFound,
    notPutInBag,
    firstExplained = 7,
    lastExplained = 13,
    silent,
};

// An empty text means that DoPickUpItemMsg shows no tip. Errors 7 to 13 take the consecutive texts
// 101069 to 101075, so error 9 shows text 101071. Anything unnamed, such as 6 or 20, gets the
// general text with its number.
std::string textOf(unsigned int error) {
    constexpr int bagIsFullText = 6008, pickFailedText = 101068, firstExplanation = 101069;
    if (error == itemIsGone || error == silent) return "";
    if (error == bagIsFull) return config::text(bagIsFullText);
    if (error == playerNotFound) return "拾取玩家没找到";
    if (error == mapNotFound) return "拾取玩家所在地图没找到";
    if (error == notPutInBag) return "加入背包不成功";
    if (error >= firstExplained && error <= lastExplained)
        return config::text(firstExplanation + error - firstExplained);
    return engine::format("%s Code : %d", config::text(pickFailedText).c_str(), static_cast<int>(error));
}

bool isInFilter(const GroundItem& item) {
    return AutoGameSetMgr::getInstance().IsAutoItemTakeUp(item.getTypeId());
}

// The player's search always obeys the filter for automatic picking, the pet's only while its own
// setting says so. An item already chosen as a goal is refused for both until the marks are
// cleared.
bool isWorthGoingTo(const GroundItem& item, bool forPlayer) {
    const bool obeysFilter = forPlayer || AutoGameSetMgr::getInstance().GetPetAutoFilterPick();
    return !item.getHadSearch() && (!obeysFilter || isInFilter(item));
}

// The centre, then five rings around it, each clockwise from the cell above.
const std::vector<ZVMapPoint>& ringOffsets() {
    // Built at the first call and kept, so the reference stays valid. Ring r adds 8 * r cells,
    // which makes 1 + 8 + 16 + 24 + 32 + 40 = 121 in all.
    static const std::vector<ZVMapPoint> offsets = [] {
        std::vector<ZVMapPoint> cells(1);
        for (int ring = 1; ring <= 5; ++ring) {
            ZVMapPoint cell(0, ring);
            const std::pair<eOctDir, int> sides[] = {{DIR_RIGHT, ring},
                                                     {DIR_DOWN, 2 * ring},
                                                     {DIR_LEFT, 2 * ring},
                                                     {DIR_UP, 2 * ring},
                                                     {DIR_RIGHT, ring}};
            for (const auto& [dir, steps] : sides) {
                // The cell is stored before the step, so each corner is stored once, by the side
                // that leaves it, and the last step back to the start adds nothing.
                for (int i = 0; i < steps; ++i, cell = cell + stepOf(dir)) cells.push_back(cell);
            }
        }
        return cells;
    }();
    return offsets;
}

}  // namespace

// Requests.

void GroundItemManager::expectPick(int64_t id, unsigned int typeId, const Vec2& position, int amount) {
    // Recorded before the request goes out, for the answer carries only the id: removePickItem
    // needs the type for its sound, and DoPickUpItemMsg plays or deletes the other record by the
    // same id.
    m_pendingPicks[id] = typeId;
    PackageManager::getInstance().AddPickItemActData(id, typeId, position, amount);
}

// Sends nothing and records nothing if there is no player, if CheckWeightFull refuses the type or
// if the player is dead.
void GroundItemManager::sndPickItem(int64_t id, unsigned int typeId, const Vec2& position, int amount) {
    const LocalPlayer* player = localPlayer();
    if (!player || player->CheckWeightFull(typeId) || player->isDead()) return;
    PackageManager::getInstance().UpdatePickItemBagPos();
    expectPick(id, typeId, position, amount);
    SIC_Package_C_PickupItem request;
    request.set_n64_serial(id);
    net::send(ID_COMMAND_Package_C_PickupItem, request);
}

void GroundItemManager::pick(const GroundItem& item) {
    sndPickItem(item.getId(), item.getTypeId(), item.getPosition(), item.GetGoldNum());
}

void GroundItemManager::updatePos() {
    const LocalPlayer* player = localPlayer();
    if (!player || player->getRoleAct() != ACT_STAND) return;
    // No pile in the map is empty, so a pile that is found has a front: the oldest item of the
    // cell.
    if (const Pile* pile = getGroundItemForMapPosEX(player->getMapTitlePoint())) pick(*pile->front());
}

// The newest wanted item first; update comes back for the others, one a second.
void GroundItemManager::updateLand(const ZVMapPoint& cell, bool throttled) {
    // Leaves before m_pickable is touched, so the count of the last full pass still holds for the
    // answers that arrive in between.
    if (throttled && m_sincePick <= 1) return;
    // With this setting on, an item asked for once is skipped until its mark is cleared; with it
    // off, it may be asked for again.
    const bool asksOnce = AutoGameSetMgr::getInstance().GetOpenAutoFightPickItem();
    GroundItem* choice = nullptr;
    m_pickable = 0;
    for (GroundItem* item : getGroundItemForMapPos(cell)) {
        if (!IsAutoPickItem(item) || (asksOnce && item->getHadTake())) continue;
        ++m_pickable;
        // Overwritten at every match, so the last in the pile wins. With A, B and C all wanted,
        // m_pickable becomes 3 and C is asked for.
        choice = item;
    }
    if (!choice) return;
    choice->setHadTake(true);
    m_sincePick = 0;
    pick(*choice);
}

// The one item of a cell that the pet tries next; or null.
GroundItem* GroundItemManager::takeForPet(const ZVMapPoint& cell) {
    for (GroundItem* item : getGroundItemForMapPos(cell)) {
        if (item->getHadTake() || !isInFilter(*item)) continue;
        // Tested only once a wanted item is found, which spares the look-up for the many cells
        // without one. The block concerns the whole cell, so the rest of the pile is skipped too.
        if (MapManager::getInstance().isBlockOnly(cell)) break;
        item->setHadTake(true);
        return item;
    }
    return nullptr;
}

// Sweeps the square around the cell and takes at most one item from each cell; deeper ones wait
// for later calls. True means that the sweep took place, even if nothing was asked for.
bool GroundItemManager::updatePickPetLand(const ZVMapPoint& cell, int range) {
    const LocalPlayer* player = localPlayer();
    const LocalPickPet* pet = RoleManager::getInstance().getLocalPickPet();
    if (range < 0 || !player || player->isDead() || !pet || !pet->IsWork() ||
        !MapManager::getInstance().isMapOpened()) {
        return false;
    }
    // The server's range may be any number.
    const ZVMapPoint size = MapManager::getInstance().getCurMap()->getMapTMXSize();
    // Beyond the longer side of the map a range gains nothing, and a huge one could overflow the
    // sums below. On a map of 100 by 80 cells, 1000000 becomes 100.
    range = std::min(range, std::max(size.x, size.y));
    // Cut to the map: from x = 3 with a range of 10, the columns are 0 to 13.
    const ZVMapPoint first(std::max(cell.x - range, 0), std::max(cell.y - range, 0));
    const ZVMapPoint last(std::min(cell.x + range, size.x - 1), std::min(cell.y + range, size.y - 1));
    Pile collected;
    bool metAnothers = false;
    for (int y = first.y; y <= last.y; ++y) {
        for (int x = first.x; x <= last.x; ++x) {
            GroundItem* item = takeForPet({x, y});
            if (!item) continue;
            // Belongs to another player and is still protected. takeForPet has marked it already,
            // so later sweeps pass over it and the tip doesn't return for it until the marks are
            // cleared.
            if (item->getOwnerId() > 0 && item->getOwnerId() != player->getID() && !item->IsProtectOver()) {
                metAnothers = true;
            } else if (item->getTypeId() == GroundItem::moneyType ||
                       PackageManager::getInstance().getBlankCount(EICT_Bag) > 0) {
                collected.push_back(item);
            }
        }
    }
    if (metAnothers) showTip("该物品不属于你");
    if (collected.size() == 1) pick(*collected.front());
    if (collected.size() > 1) pickTogether(collected);
    return true;
}

// Many items in one message: the bag positions are updated once, but each item gets its own
// record, as the answers are handled one by one.
void GroundItemManager::pickTogether(const Pile& items) {
    PackageManager::getInstance().UpdatePickItemBagPos();
    SIC_Package_C_PickupItem_batch request;
    for (const GroundItem* item : items) {
        expectPick(item->getId(), item->getTypeId(), item->getPosition(), item->GetGoldNum());
        request.add_n64_serial(item->getId());
    }
    net::send(ID_COMMAND_Package_C_PickupItem_batch, request);
}

// Answers.

void GroundItemManager::OnRolePickupItem(const SIS_Other_RolePickupItem& result) {
    DoPickUpItemMsg(result.n64_serial(), result.dw_error());
}

void GroundItemManager::OnRolePickupBatchItem(const SIS_Other_RolePickupItem_batch& results) {
    for (const SIS_Other_RolePickupItem& result : results.list_()) OnRolePickupItem(result);
}

// Each answer ends the record made in expectPick, by playing it or by deleting it. After
// itemIsGone or playerNotFound the item also leaves the ground; after other errors it stays.
void GroundItemManager::DoPickUpItemMsg(int64_t id, unsigned int error) {
    PackageManager& package = PackageManager::getInstance();
    if (error == picked) {
        removePickItem(id);
        return package.PlayPickItemActData(id);
    }
    package.DeletePickItemActData(id);
    if (error == itemIsGone || error == playerNotFound) releaseItem(id);
    if (const std::string text = textOf(error); !text.empty()) showTip(text);
}

void GroundItemManager::removePickItem(int64_t id) {
    if (const auto pending = m_pendingPicks.extract(id))
        PackageManager::getInstance().playSoundEffect(pending.mapped(), PackageManager::ItemSound::get);
    // Counts down what updateLand found on the cell. From 2 to 1 nothing happens, from 1 to 0 the
    // player walks on; at 0 a further success neither makes it negative nor starts another walk.
    if (m_pickable > 0 && --m_pickable == 0) walkToNextItem();
}

// Where to go next.

void GroundItemManager::walkToNextItem() {
    const AutoGameSetMgr& settings = AutoGameSetMgr::getInstance();
    LocalPlayer* player = localPlayer();
    // Checked before the search, because GetFirstPickItem marks what it finds and can switch a
    // setting off.
    if (!player || !settings.GetAutoFight() || !settings.GetOpenAutoFightPickItem()) return;
    if (const GroundItem* next = GetFirstPickItem(player->getMapTitlePoint(), true))
        player->runPathTo(next->getPosition(), -1);
}

// Looks in the near rings first and through all items only if those give nothing. The result is
// marked, so the next call yields another one.
GroundItem* GroundItemManager::GetFirstPickItem(const ZVMapPoint& centre, bool forPlayer) {
    GroundItem* item = findInRings(centre, forPlayer);
    if (!item) item = findNearest(centre, forPlayer);
    if (item) {
        item->setHadSearch(true);
    } else if (forPlayer) {
        // Nothing is left for the player, so picking during automatic fighting switches itself off
        // and walkToNextItem stops searching. A pet that finds nothing leaves the settings alone.
        AutoGameSetMgr::getInstance().SetOpenAutoFightPickItem(false);
        AutoGameSetMgr::getInstance().SetRefuseAutoCommand(RefuseAuto::none);
    }
    return item;
}

// The player is held back only by blocked cells. The pet's distance is measured from the player,
// not from the centre of the search, and cells where someone stands are subject to its two
// settings.
bool GroundItemManager::canGoTo(const ZVMapPoint& cell, bool forPlayer) const {
    if (forPlayer) return !MapManager::getInstance().isBlock(cell);
    return localPlayer() && cell.isDistance(localPlayer()->getMapTitlePoint(), m_petPickRange) &&
           !RoleManager::getInstance().isRoleOrNPCStand(cell, m_picksUnderPlayers, m_picksUnderMonsters);
}

// The pet goes for its master's items before any other.
GroundItem* GroundItemManager::findInRings(const ZVMapPoint& centre, bool forPlayer) const {
    GroundItem* anothers = nullptr;
    for (const ZVMapPoint& offset : ringOffsets()) {
        // Most cells hold no items, so the pile is looked up before the dearer test of the cell.
        const Pile* pile = getGroundItemForMapPosEX(centre + offset);
        if (!pile || !canGoTo(centre + offset, forPlayer)) continue;
        for (GroundItem* item : *pile) {
            if (!isWorthGoingTo(*item, forPlayer)) continue;
            if (forPlayer || item->IsMyItemTip()) return item;
            // Remembers the first find while the search goes on: the pet prefers its master's item
            // in ring 4 to another one in ring 1.
            if (!anothers) anothers = item;
        }
    }
    return anothers;
}

GroundItem* GroundItemManager::findNearest(const ZVMapPoint& centre, bool forPlayer) const {
    GroundItem* nearest = nullptr;
    // The limit holds for the player too: with the default range of 10, only a LineDistance below
    // 100 counts.
    int least = m_petPickRange * 10;
    for (const auto& [id, item] : m_items) {
        const ZVMapPoint& cell = item->getMapPostionEx();
        // At equal distance the earlier item stays, which is the one with the lower id, as m_items
        // is ordered by id.
        if (cell.LineDistance(centre) >= least || !isWorthGoingTo(*item, forPlayer) ||
            !canGoTo(cell, forPlayer))
            continue;
        least = cell.LineDistance(centre);
        nearest = item;
    }
    return nearest;
}

// Makes every item eligible again: the first mark is read by updateLand and takeForPet, the second
// by isWorthGoingTo.
void GroundItemManager::ClearAllPickItemTag() {
    for (const auto& [id, item] : m_items) {
        item->setHadTake(false);
        item->setHadSearch(false);
    }
}
