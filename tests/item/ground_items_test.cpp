/*
 * Checks how items dropped on the map are piled up, named, lit, searched and picked up by the
 * player and by the pet. Each test enters the map, feeds in server messages as text through
 * hear(), lets time pass with play(), then reads the manager's state, the labels on screen or the
 * requests that reached the server. The manager and the settings are shared instances, so enter()
 * puts the switches the tests rely on in a known state. Walls, table rows and map files are added
 * before enter() is called.
 */
#include "config/string_mgr.h"
#include "item/ground_item_manager.h"
#include "item/package_manager.h"
#include "proto/Game_Package.pb.h"
#include "role/pick_pet.h"
#include "social/chat_mgr.h"
#include "support/on_plain_map.h"
#include "widgets/pictures/qx_anim_node.h"

using Ids = std::vector<int64_t>;

class GroundItems : public OnPlainMap {
protected:
    static constexpr int potion = 1001, unwanted = 1002, money = 1;

    void enter() {
        OnPlainMap::enter();
        setSwitch(GameSwitch::pickEverything, 0);
        setSwitch(GameSwitch::showAllItemNames, 1);
        AutoGameSetMgr::getInstance().SetAutoItemTakeUp(unwanted, 0);
    }
    // The serial is printed as an int, so test ids must fit in one. Extra fields go last, after
    // the position, which is how an owner or a flag gets added to a drop.
    static std::string fields(int64_t id, const ZVMapPoint& offset, int type, const std::string& more) {
        return engine::format("n64_serial: %d dw_dataid: %d n_num: 50 dw_teamid: 9 f_pos: %s %s", int(id),
                              type, point(startCell + offset).c_str(), more.c_str());
    }
    void drop(int64_t id, const ZVMapPoint& offset, int type = potion, const std::string& more = "") {
        hear("ID_COMMAND_Other_DropItemData " + fields(id, offset, type, more));
    }
    void answer(int64_t id, int error) {
        hear(engine::format("ID_COMMAND_Other_RolePickupItem n64_serial: %d dw_error: %d", int(id), error));
    }
    void remove(int64_t id) {
        hear("ID_COMMAND_Other_RoleGroundItemDisappear n64_serial: " + std::to_string(id));
    }
    int64_t asked() { return server.receive(ID_COMMAND_Package_C_PickupItem).n64_serial(); }
    // Looks for the single-item request only; a batch request has its own command id and would not
    // count here.
    bool askedNothing() {
        const std::vector<int> commands = sentCommands();
        return std::count(commands.begin(), commands.end(), int(ID_COMMAND_Package_C_PickupItem)) == 0;
    }
    Ids idsAt(const ZVMapPoint& offset) const {
        Ids ids;
        for (const GroundItem* item : ground.getGroundItemForMapPos(startCell + offset))
            ids.push_back(item->getId());
        return ids;
    }
    // Runs until the search returns null, so it ends only because an item already handed out is
    // not offered again.
    Ids searchOrder(bool forPlayer) {
        Ids ids;
        while (const GroundItem* item = ground.GetFirstPickItem(startCell, forPlayer))
            ids.push_back(item->getId());
        return ids;
    }
    static const auto& tips() { return ChatMgr::getInstance().getWaitingLines(); }
    // Counts direct children of the world layer only. An item whose row names this image for both
    // the lower and the upper beam adds two.
    int beamsShown() const {
        const auto& nodes = map.getWorldLayer()->getChildren();
        return std::count_if(nodes.begin(), nodes.end(), [](const auto& node) {
            auto* beam = dynamic_cast<QXAnimNode*>(node.get());
            return beam && beam->isVisible() && beam->strGetImageName() == "7302200000";
        });
    }

    GroundItemManager& ground = GroundItemManager::getInstance();
    // Passed as the extra field of a drop to make the local player its owner.
    const std::string mine = "dw_ownerid: " + std::to_string(ownId);
};

TEST_F(GroundItems, TheyLieInPilesUnderTheirNamesWhileInView) {
    enter();
    drop(1, {2, 1});
    drop(2, {2, 1}, unwanted, "n_create: 1");
    drop(2, {3, 1});  // is there already
    // Fifteen cells to the side is out of view, so its name must not appear.
    drop(3, {15, 0}, 3001);
    drop(4, {-2, 1}, money);
    play(0.5f);
    program.screenshot("map_ground_items");
    EXPECT_EQ(idsAt({2, 1}), Ids({1, 2}));
    // Names in one pile are stacked 15 apart above the middle of the cell: the first at 15, the
    // second at 30.
    EXPECT_EQ(program.find("小瓶红药水")->getPosition(), middle({22, 16}) + engine::Vec2(0, 15));
    EXPECT_EQ(program.find("小瓶蓝药水")->getPosition(), middle({22, 16}) + engine::Vec2(0, 30));
    EXPECT_FALSE(program.isShown("青铜剑"));

    // With the general switch off, the setting of each item type decides, and labels already on
    // the map follow after updateShowName().
    setSwitch(GameSwitch::showAllItemNames, 0);
    AutoGameSetMgr::getInstance().SetAutoItemShowName(unwanted, 0);
    ground.updateShowName();
    EXPECT_TRUE(program.isShown("小瓶红药水") && !program.isShown("小瓶蓝药水"));
    remove(1);
    EXPECT_EQ(idsAt({2, 1}), Ids({2}));
    EXPECT_FALSE(program.isShown("小瓶红药水"));
    for (int id = 10; id < 40; ++id) drop(id, {-3, -3});  // more than the pool holds, and the one just freed
    // Four drops less the removed one leave 3, and 30 more make 33; the repeated serial 2 added
    // nothing.
    EXPECT_EQ(ground.GetUseItemSize(), 33);
    // The last potion dropped on that cell reports 1, although its message carried n_num: 50.
    EXPECT_EQ(ground.getGroundItemForMapPos({17, 12}).back()->GetGoldNum(), 1);
}

TEST_F(GroundItems, BeamsShowToThoseTheyAreFor) {
    const char* row =
        R"(<content TypeId="%d" Name="x" Type="%d" lightbeam="7302200000" upperlightbeam="7302200000" lightModel="%d"/>)";
    addRows("PackageData", engine::format(row, 9000, 1, 0) + engine::format(row, 9001, 1, 1) +
                               engine::format(row, 9002, 1, 2));
    enter();
    // Type, owner and expected beams. With lightModel 0 or 2 a stranger's item is lit too; with 1
    // it is lit only for owner -1 or the player himself, not for owner 0.
    const std::tuple<int, int64_t, int> cases[] = {{9000, 7, 2}, {potion, -1, 0},  {9001, 7, 0},
                                                   {9001, 0, 0}, {9001, ownId, 2}, {9001, -1, 2},
                                                   {9002, 7, 2}};
    for (const auto& [type, owner, beams] : cases) {
        drop(1, {2, 0}, type, "dw_ownerid: " + std::to_string(owner));
        EXPECT_EQ(beamsShown(), beams) << type << " of " << owner;
        // Frees serial 1 for the next case, since a drop with a serial still on the ground is
        // ignored.
        remove(1);
    }

    // Rings of rank 1 to 3; the pair counts by its weaker hand.
    PackageManager& package = PackageManager::getInstance();
    const auto wear = [&](uint32_t type, int16_t slot) {
        ItemDataInfo item;
        item.m_n64Serial = 100 + slot;
        item.m_dwTypeId = type;
        item.m_n16Index = slot;
        package.addNewItem(package.getItemMap(EICT_Equip), item);
    };
    wear(3016, 5);
    // Slots 6 and 2 are still empty, so both items count as better whatever slot 5 holds.
    EXPECT_TRUE(GroundItem::IsBetterMyEquip(3012) && GroundItem::IsBetterMyEquip(3006));
    wear(3012, 6);
    wear(3007, 2);
    EXPECT_TRUE(GroundItem::IsBetterMyEquip(3013));
    // An equal item is no improvement: 3012 only matches the weaker hand, while 3013 above beats
    // it.
    EXPECT_FALSE(GroundItem::IsBetterMyEquip(3012) || GroundItem::IsBetterMyEquip(3006));
}

TEST_F(GroundItems, ThePlayerPicksUpWhatIsWantedUnderfoot) {
    enter();
    drop(1, {0, 0}, unwanted);  // a single drop is asked for whatever it is
    EXPECT_EQ(asked(), 1);
    answer(1, 0);
    // Drops that arrive as a batch are not asked for by themselves, even underfoot; it takes
    // updateLand() below.
    hear("ID_COMMAND_Other_DropItemBatch s_item {" + fields(2, {0, 0}, potion, "") + "} s_item {" +
         fields(3, {0, 0}, money, "") + "} s_item {" + fields(4, {0, 0}, unwanted, "") +
         "} s_item {n64_serial: 5}");
    play(1.5f);
    EXPECT_TRUE(askedNothing());

    ground.updateLand(startCell, false);
    // Money goes ahead of the potion, though its serial is higher.
    EXPECT_EQ(asked(), 3);
    answer(3, 0);
    remove(3);
    // The next request is spaced out: none after 0.8 s, one by 1.2 s.
    play(0.8f);
    EXPECT_TRUE(askedNothing());
    play(0.4f);
    EXPECT_EQ(asked(), 2);
    answer(2, 0);
    remove(2);
    play(1.5f);
    EXPECT_TRUE(askedNothing());
    // Item 1 was answered but never removed, so it still lies here. The timed picking passed it
    // over as unwanted; updatePos() asks for it all the same.
    ground.updatePos();
    EXPECT_EQ(asked(), 1);
}

TEST_F(GroundItems, RefusalsAreExplained) {
    enter();
    const std::tuple<int, std::string, bool> cases[] = {
        {1, config::text(6008), true},    {2, "", false},
        {3, "拾取玩家没找到", false},     {5, "加入背包不成功", true},
        {6, "拾取失败 Code : 6", true},   {7, config::text(101069), true},
        {13, config::text(101075), true}, {14, "", true},
        {15, "拾取失败 Code : 15", true}};
    for (const auto& [error, text, stays] : cases) {
        // After a refusal that leaves the item lying, this repeats its serial and is ignored, so
        // every case starts with exactly one item. That is why the item count can be compared with
        // a bool below.
        drop(1, {2, 0});
        const size_t before = tips().size();
        answer(1, error);
        // Comparing sizes keeps the line of an earlier case from being taken for this one's.
        EXPECT_EQ(tips().size() > before ? tips().back().text : "", text) << error;
        EXPECT_EQ(ground.GetUseItemSize(), stays) << error;
    }
}

TEST_F(GroundItems, TheNextOneIsSoughtInRingsThenAnywhere) {
    addWalls({{0, -1}});
    enter();
    const std::pair<int64_t, ZVMapPoint> places[] = {{1, {-9, 9}}, {2, {7, 0}},  {3, {-1, 1}}, {4, {1, 0}},
                                                     {5, {0, 1}},  {6, {0, -1}}, {7, {12, 0}}};
    for (const auto& [id, offset] : places) drop(id, offset);
    drop(8, {0, 5}, potion, mine);
    drop(9, {0, 2}, unwanted, mine);
    AutoGameSetMgr& settings = AutoGameSetMgr::getInstance();
    settings.SetOpenAutoFightPickItem(true);
    // Nearest ring first, distance being the larger of the two offsets: 1 for items 5, 4 and 3,
    // then 5, 7, 9 and 12. Item 6 lies on the wall and 9 is unwanted, so neither is offered.
    EXPECT_EQ(searchOrder(true), Ids({5, 4, 3, 8, 2, 1, 7}));
    EXPECT_FALSE(settings.GetOpenAutoFightPickItem());

    // The pet: its master's first, and only within its range.
    ground.SetClearPickTipTime(0.05f);
    // Lets the short tag time run out, so that items the player's search has used up are offered
    // again.
    play(0.1f);
    settings.SetPetAutoFilterPick(false);
    // Without the filter the unwanted 9 is included, and the wall does not keep the pet from 6.
    // Item 1 at 9 cells is in range, 7 at 12 is not.
    EXPECT_EQ(searchOrder(false), Ids({9, 8, 5, 4, 6, 3, 2, 1}));

    EXPECT_EQ(ground.GetFirstMyPickItem()->getId(), 8);
    setSwitch(GameSwitch::pickEverything, 1);
    // The same team id that fields() writes into each drop.
    player().m_nTeamID = 9;
    drop(10, {-11, 0});
    EXPECT_EQ(ground.GetFirstMyPickItem()->getId(), 9);
    EXPECT_TRUE(ground.searchPickItem(10) && !ground.IsToPickItem(10) && !ground.searchPickItem(5));
}

TEST_F(GroundItems, ThePetGathersWhatIsFreeAroundIt) {
    enter();
    drop(1, {4, 1}, money);
    drop(2, {6, -1}, potion, mine);
    drop(3, {5, 0}, potion, "dw_ownerid: 7 by_quality: 1");
    drop(4, {5, 1}, unwanted);
    drop(5, {8, 0});
    const ZVMapPoint pet = startCell + ZVMapPoint(5, 0);
    // Nothing is gathered until the pet is set to work.
    EXPECT_FALSE(ground.updatePickPetLand(pet, 2));
    RoleManager::getInstance().getLocalPickPet()->SetWork(true);
    ground.updatePickPetLand(pet, 2);
    EXPECT_EQ(asked(), 1);  // money needs no room in the bag

    PackageManager::getInstance().setConSize(EICT_Bag, 10);
    // Item 1 has been asked for already and would be passed over while its tag stands.
    ground.ClearAllPickItemTag();
    EXPECT_TRUE(ground.updatePickPetLand(pet, 2));
    const auto batch = server.receive(ID_COMMAND_Package_C_PickupItem_batch);
    // Two items at once go out as one batch, the player's own before the money. Item 5 is three
    // cells from the pet, outside the range of 2.
    EXPECT_EQ(Ids(batch.n64_serial().begin(), batch.n64_serial().end()), Ids({2, 1}));
    EXPECT_EQ(tips().back().text, "该物品不属于你");

    remove(1);
    remove(2);
    ground.update(1.1f);
    ground.updatePickPetLand(pet, 2);
    EXPECT_TRUE(askedNothing());
    ground.ClearAllPickItemTag();
    // Item 3 belongs to someone else: it gave only a tip on the earlier round and is asked for
    // once the tags are cleared.
    ground.updatePickPetLand(pet, 2);
    EXPECT_EQ(asked(), 3);
    ground.updatePickPetLand(pet, INT32_MAX);
    EXPECT_EQ(asked(), 5) << "all the map is in reach";
}

TEST_F(GroundItems, DropsDuringAChangeOfMapsLieOnTheNewOne) {
    engine::PropertyList smallCells = emptyMapFile(60, 40);
    smallCells.entry("MapTitleSize") = "{30,20}";
    program.write("upd/map/1002/1002.map", smallCells.toXml());
    enter();
    drop(1, {1, 1});
    // All four messages arrive together, so the drops and the disappearance are handled before the
    // new map has been read.
    hear(
        "ID_COMMAND_WORD_goto_new_map dw_mapid: 1002 f_pos: [315, 0, 210] f_pir: [0, 0, -1]\n"
        "ID_COMMAND_Other_DropItemData n64_serial: 2 dw_dataid: 1002 f_pos: [375, 0, 210]\n"
        "ID_COMMAND_Other_DropItemData n64_serial: 3 dw_dataid: 1001 f_pos: [375, 0, 210]\n"
        "ID_COMMAND_Other_RoleGroundItemDisappear n64_serial: 3");
    ASSERT_TRUE(program.until([&] { return map.getMapId() == secondMap && map.AreaHadRead(); }));
    play(0.5f);
    EXPECT_EQ(ground.GetUseItemSize(), 1);
    // The cell comes from the new map's 30 by 20 cells: 375 / 30 = 12 and 210 / 20 = 10, in rows
    // of 60. Item 1 stayed behind with the old map and 3 was withdrawn, which leaves 2.
    EXPECT_EQ(ground.getGroundItemForID(12 + 10 * 60).size(), 1u);
    EXPECT_TRUE(program.isShown("小瓶蓝药水"));
}
