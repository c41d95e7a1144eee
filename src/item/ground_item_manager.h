// The items lying on the ground around the player: shown as the server drops them, and picked up by the
// player, by automatic fighting or by the pet.
#pragma once

#include <deque>
#include <map>
#include <set>
#include <unordered_map>
#include <vector>

#include "item/ground_item.h"
#include "net/messages.h"
#include "proto/Game_Other.pb.h"

class GroundItemManager {
public:
    using Vec2 = engine::Vec2;
    using Pile = std::vector<GroundItem*>;  // the items of one cell, the oldest first
    using Items = std::map<int64_t, engine::Ref<GroundItem>>;

    static GroundItemManager& getInstance();

    // Starting and stopping. A change of maps is clearBuffer, then destroy, init and switchMap; what is
    // dropped in between waits for the new map.
    void init();
    void destroy();
    void ClearAllData();
    void clearBuffer() { m_waitingDrops.clear(); }
    void switchMap();
    void update(float seconds);

    // Drops that a creature holds back. Releasing answers false for one that has gone meanwhile.
    void holdDrop(int64_t id) { m_heldDrops.insert(id); }
    bool releaseDrop(int64_t id) { return m_heldDrops.erase(id) != 0; }

    // Puts a drop on the map, in place of the item of its id: for drops that a creature held back.
    GroundItem* showDrop(const SIS_Other_DropItemData& drop, bool newDrop);
    GroundItem* getFromCache(int64_t id);  // never null; not on the map yet
    void releaseItem(int64_t id);
    void addItemToBox(GroundItem* item);
    bool delItemForBox(GroundItem* item);  // whether it was there; clears its marks
    int GetUseItemSize() const { return static_cast<int>(m_items.size()); }
    void updateShowName();

    // The items of a cell. The last two answer null where there are none.
    const Pile& getGroundItemForID(int cellNumber) const;
    const Pile& getGroundItemForPos(const Vec2& position) const;
    const Pile& getGroundItemForMapPos(const ZVMapPoint& cell) const;
    const Pile* getGroundItemForIDEX(int cellNumber) const;
    const Pile* getGroundItemForMapPosEX(const ZVMapPoint& cell) const;
    int calOffsetY(const Vec2& position, const GroundItem* self) const;  // how many others lie there

    // The items of the player and the team, and of those the candidates that the settings let be picked up.
    void addMyItem(GroundItem* item);
    void removeMyItem(int64_t id) { m_myItems.erase(id); }
    const Items& getMyItems() const { return m_myItems; }
    void clearMyItems();
    void UpdateMyPickItems();
    void addMyPickItem(GroundItem* item);
    void removeMyPickItem(int64_t id) { m_candidates.erase(id); }
    void clearMyPickItems() { m_candidates.clear(); }
    GroundItem* searchPickItem(int64_t id) const;  // the candidate, or null
    GroundItem* GetFirstMyPickItem() const;        // the nearest one in view, or null
    bool IsToPickItem(int64_t id) const;           // a candidate in view
    bool IsAutoPickItem(int64_t id) const { return IsAutoPickItem(searchPickItem(id)); }
    bool IsAutoPickItem(const GroundItem* item) const;

    // Picking up.
    void sndPickItem(int64_t id, unsigned int typeId, const Vec2& position, int amount);
    void updatePos();  // for the pick-up key: picks the first item under the standing player
    void updateLand(const ZVMapPoint& cell, bool throttled);
    bool updatePickPetLand(const ZVMapPoint& cell, int range);
    GroundItem* GetFirstPickItem(const ZVMapPoint& centre, bool forPlayer);  // where to go next, or null

    // What was asked for or gone to is passed over, until these marks are cleared.
    void ClearAllPickItemTag();
    void ResetItemPickState() { ClearAllPickItemTag(); }
    void SetClearPickTipTime(float seconds) { m_untilMarksClear = seconds; }

    // The pet: how far it looks and strays, in cells, and whether it picks under players and monsters.
    void GetPickPetPickRangeAndBack(int& range, int& back) const;
    void GetPickInPlayerAndMonster(int& players, int& monsters) const;
    void SetPickInPlayerAndMonster(int players, int monsters);

private:
    GroundItemManager() = default;
    ~GroundItemManager() = delete;

    void onDropItemData(const SIS_Other_DropItemData& drop);
    void onDropItemBatch(const SIS_Other_DropItemBatch& batch);
    void onGroundItemDisappear(const SIS_Other_RoleGroundItemDisappear& gone);
    void OnRolePickupItem(const SIS_Other_RolePickupItem& result);
    void OnRolePickupBatchItem(const SIS_Other_RolePickupItem_batch& results);
    void DoPickUpItemMsg(int64_t id, unsigned int error);

    void readPetSettings();
    void fillPool();
    GroundItem* receiveDrop(const SIS_Other_DropItemData& drop);
    GroundItem* placeDrop(const SIS_Other_DropItemData& drop, bool newDrop);
    void placeAllAgain();
    void pick(const GroundItem& item);
    void pickTogether(const Pile& items);
    void expectPick(int64_t id, unsigned int typeId, const Vec2& position, int amount);
    void removePickItem(int64_t id);
    void walkToNextItem();
    GroundItem* takeForPet(const ZVMapPoint& cell);
    bool canGoTo(const ZVMapPoint& cell, bool forPlayer) const;
    GroundItem* findInRings(const ZVMapPoint& centre, bool forPlayer) const;
    GroundItem* findNearest(const ZVMapPoint& centre, bool forPlayer) const;

    net::Handlers m_handlers;
    std::deque<engine::Ref<GroundItem>> m_pool;
    Items m_items, m_myItems, m_candidates;                    // by id
    std::unordered_map<int64_t, Pile> m_piles;                 // by cell; none is empty
    std::map<int64_t, unsigned int> m_pendingPicks;            // the types of those asked for
    std::map<int64_t, SIS_Other_DropItemData> m_waitingDrops;  // while the map changes
    std::set<int64_t> m_heldDrops;
    int64_t m_ownRoleId = 0;
    bool m_waitsForMap = false;  // items came before its file was read

    int m_pickable = 0;  // wanted items left on the cell that the player reached last
    float m_sincePick = 0, m_sinceShineTurned = 0, m_untilMarksClear = 15;
    bool m_shines = false;
    int m_petPickRange = 10, m_petBackRange = 14;
    int m_picksUnderPlayers = 0, m_picksUnderMonsters = 0;
};
