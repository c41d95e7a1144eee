/*
 * Checks the map manager's tables, view, obstacles, route finding, effects and travel between
 * maps. The table tests need only GameData; the rest use the Map fixture, where walls and objects
 * are put in place before enter(), and messages, taps and direct calls come after. play() and
 * program.until() let frames pass before a result is read, because loading, threaded searches and
 * visibility take effect over time. Cells are 60 by 40 units with y counted from the bottom, while
 * map effects count their rows from the top.
 */
#include "config/game_config.h"
#include "map/czmp_node.h"
#include "map/db_buffer.h"
#include "map/instance_mgr.h"
#include "map/zv_tmx_tiled_map_fast.h"
#include "play/auto_action_mgr.h"
#include "support/game_data.h"
#include "support/http_server.h"
#include "support/on_plain_map.h"
#include "widgets/pictures/qx_anim_node.h"
#include "widgets/pictures/qx_pic_number.h"
#include "widgets/texts/qx_label.h"

using engine::Node;
using engine::Vec2;
using Dictionary = engine::PropertyList::Dictionary;
using Path = std::vector<ZVMapPoint>;

TEST(MapTables, MapsHaveNamesKeysAndSharedFiles) {
    GameData data;
    // Both rows share one id, and the later one wins: the name read back is "新", not "old". The
    // mapid 77 serves as a second key for the same map and also names its scene file.
    data.write("xml/MapInfo.xml", R"(<root>
        <content id="-5" mapid="77" mapname="old" mapcopy="1002"/>
        <content id="-5" mapid="77" mapname="新" mapcopy="1002" SceneType="1" raid="1"/></root>)");
    TextLoader::LoadAllTable();
    MapManager& maps = MapManager::getInstance();
    // Map ids are unsigned, so the -5 of the table wraps around to a large number, and lookups
    // must use that converted value.
    const unsigned int hashed = -5;
    EXPECT_EQ(maps.getMapName(1003), "林下石窟");
    EXPECT_EQ(maps.getMapName(9) + maps.GetMapTmxName(9) + maps.GetMapInfoID(9), "0");
    EXPECT_EQ(maps.GetMapBoxSize(maps.getMapCopyName(hashed))->SceneHeight, 40);
    EXPECT_EQ(maps.GetMapBoxSize(maps.getMapCopyName(9)), nullptr);
    EXPECT_EQ(maps.GetMapTmxName(hashed), "Art/Scene/77.zmp");
    EXPECT_EQ(maps.GetMapIconData(1003)->jumps.at(0).color, engine::Color3({255, 228, 0}));
    EXPECT_EQ(maps.GetMapIconData(1003)->monsters.at(3002).second, "6000300012");

    maps.changeMap(1001);
    EXPECT_FALSE(InstanceMgr::getInstance().IsPlayerInInstanceMap());
    // changeMap accepts 77 although the map's id is -5, and getMapId() then reports the id. The
    // unknown 9 changes only the requested id; the current map stays.
    maps.changeMap(77);  // a key
    maps.changeMap(9);   // no map
    EXPECT_EQ(
        std::tuple(maps.getMapId(), maps.getRequestedMapId(), maps.getMapName(hashed), maps.getCurBgm()),
        std::tuple(hashed, 9u, "新", "0"));
    EXPECT_TRUE(InstanceMgr::getInstance().IsPlayerInInstanceMap() && maps.canCurMapRide());
    EXPECT_EQ(InstanceMgr::getInstance().getInstanceList().at(0).level, 10);
}

TEST(MapTables, EveryBuffHasOneRecordForGood) {
    GameData data;
    MapManager& maps = MapManager::getInstance();
    const auto& row = ConfigTable::BufferConfig::s_kInstance.rows().front();
    // Both pointers are taken before InitBuffer() and read after it, so filling the table must
    // neither move nor replace records already handed out. An id without a row still gets a record
    // with that id and an empty name, and asking again returns the same one.
    const stuDBBuffer *known = maps.getBufferForDB(row.BufferId), *unknown = maps.getBufferForDB(-7);
    maps.InitBuffer();
    EXPECT_EQ(std::tuple(known->id, known->name), std::tuple(row.BufferId, row.name));
    EXPECT_EQ(std::tuple(unknown->id, unknown->name, unknown->avatar), std::tuple(-7, "", 0));
    EXPECT_EQ(maps.getBufferForDB(-7), unknown);
}

class Map : public OnPlainMap {
protected:
    // Those that play an animation, anywhere below a node.
    static std::vector<QXAnimNode*> animations(const std::string& id,
                                               Node* node = MapManager::getInstance().getMapNode()) {
        // Searches depth first, with the starting node itself included, so a parent comes before
        // its children. The node must not be null. The default root is looked up anew at each
        // call, which matters because the map node belongs to the map entered at that time.
        std::vector<QXAnimNode*> found;
        auto* animation = dynamic_cast<QXAnimNode*>(node);
        if (animation && animation->strGetImageName() == id) found.push_back(animation);
        for (const auto& child : node->getChildren()) {
            for (QXAnimNode* below : animations(id, child)) found.push_back(below);
        }
        return found;
    }
    // Waits for the map id, the finished load and the player's cell together, since any one of
    // them alone could still describe the state before the jump. The ASSERT leaves only this
    // helper; the calling test goes on after a timeout.
    void jumpTo(const ZVMapPoint& cell, int mapId = firstMap) {
        sendMap(mapId, cell);
        ASSERT_TRUE(program.until([&] {
            return map.getMapId() == unsigned(mapId) && map.isMapLoadFinish() &&
                   player().getMapTitlePoint() == cell;
        }));
        play(1.2f);
    }
    // The search runs within the call. The path leaves out the start cell and ends with the
    // target, so a neighbouring cell gives a path of length one.
    Path wayTo(const ZVMapPoint& offset, bool throughCreatures = false) {
        return map.findPathDirect(startCell, startCell + offset, true, throughCreatures)->path;
    }
    stuFinderAStar* waitForWay(const ZVMapPoint& offset) {
        stuFinderAStar* job = nullptr;
        // The same question is put again and again until the answer is there; the assignment
        // doubles as the condition. If the wait runs out, the result is null.
        program.until([&] { return job = map.findPathThread(startCell, startCell + offset, false, false); });
        return job;
    }
};

TEST_F(Map, TheViewFollowsThePlayerUpToTheEdges) {
    enter();
    const Vec2 window(engine::View::getInstance().getWindowSize());
    EXPECT_EQ(map.getWorldLayer()->toWorld(player().getPosition()), window / 2);
    // At the start cell the player stays in the middle of the window at either scale. Near the
    // corner, at {2, 28}, the view stops at the map's edge instead: x stays 0 and y ends at 1200
    // minus the window's height.
    map.setMapScale(2);
    EXPECT_EQ(map.getWorldLayer()->toWorld(player().getPosition()), window / 2);
    map.resetMapPos();
    jumpTo({2, 28});
    EXPECT_EQ(map.getMousePointForMap(), Vec2(0, 1200 - window.y));
    EXPECT_EQ(map.getHeadLayer()->getPosition(), map.getCurMap()->getPosition());

    // At any scale the map's corner is that of the window.
    for (float scale : {2.f, 1.5f, 0.9f, 1.f}) {
        map.setMapScale(scale);
        play(0.1f);
        EXPECT_LE(map.getWorldLayer()->toWorld({0, 1200}).distance({0, window.y}), 2) << scale;
    }

    // With updates locked the view no longer follows, so moving the player back to the start cell
    // leaves the view's x at 0.
    map.LockMapUpdate();
    player().setPosition(middle(startCell));
    play(0.1f);
    EXPECT_EQ(map.getMousePointForMap().x, 0);
}

TEST_F(Map, ObjectsOfTheFileBecomeTransfersAreasAndPictures) {
    const Dictionary target = {{"name", "MapName"}, {"value", "1002"}};
    addMapObject(file, "sme_tag_trigger", {{"rect", "{21,13,24,16}"}, {"HideTP", 1}, {"TPname", "密道"}});
    addMapObject(file, "sme_tag_trigger",
                 {{"rect", "{22,13,26,16}"}, {"TPname", "出口"}, {"CustomSize", 1}, {"Custom-0", target}});
    addMapObject(file, "sme_tag_area", {{"type", 2}, {"rect", "{10,10,20,15}"}});
    addMapObject(file, "sme_tag_area", {{"type", 17}, {"rect", "{21,15,23,16}"}});
    addMapObject(file, "sme_tag_area", {{"type", 9}, {"rect", "{17,17,19,18}"}, {"TPname", "7300900000"}});
    addMapObject(
        file, "sme_tag_underenv",
        {{"rect", "{1,15,1,15}"}, {"TPname", "7302200000"}, {"offsetx", "5"}, {"rotateAngel", "1.5708"}});
    for (int twice = 0; twice < 2; ++twice)
        addMapObject(file, "sme_tag_unit", {{"rect", "{18,15,18,15}"}, {"name", 2001}});
    addWalls({{-3, 2}});
    enter();

    // The rect {22,13,26,16} has exclusive ends: 22 * 60 = 1320 for x, 4 * 60 = 240 wide and 3 *
    // 40 = 120 high. On 30 rows counted from the other side, y starts at (30 - 16) * 40 = 560.
    EXPECT_EQ(map.getTriggerMap().at(2).rect, engine::Rect(1320, 560, 240, 120));
    EXPECT_EQ(map.getTriggerMap().at(2).targetId, 1002);
    // Triggers are numbered from 1 in the order they were added. Cell {23, 16} lies in both, and
    // the first one wins; {25, 14} lies only in the second. {25, 13} is one row below it and {26,
    // 14} one column past its exclusive end, so both give 0.
    for (const auto& [cell, number] :
         {std::pair(ZVMapPoint(23, 16), 1), {{25, 14}, 2}, {{25, 13}, 0}, {{26, 14}, 0}})
        EXPECT_EQ(map.CheckTriggerID(middle(cell)), number);
    EXPECT_TRUE(program.isShown("出口") && !program.isShown("密道"));

    std::vector<int> types;
    for (const auto& area : map.GetAreaVector()) types.push_back(area.type);
    // Added as 2, 17, 9, the areas come out with the higher type first.
    EXPECT_EQ(types, std::vector({17, 9, 2}));
    // Unlike triggers, areas include their far ends: the start cell {20, 15} is a corner of the
    // type 2 rect, and x = 23 is still inside the type 17 one while 23.5 is not.
    EXPECT_TRUE(map.isInSafeArea(2) && !map.isInSafeArea(17));
    EXPECT_TRUE(map.is_in_attack_city_area(23, 16) && !map.is_in_attack_city_area(23.5f, 16));
    EXPECT_EQ(animations("7300900000").size(), 5u);  // one of its six cells is a wall
    // The same unit was added twice but is listed once, and its name is looked up by the number
    // 2001.
    ASSERT_EQ(map.getNpcInfo().size(), 1u);
    EXPECT_EQ(map.getNpcInfo()[0].name, "杂货商");

    const QXAnimNode* flame = animations("7302200000").at(0);
    // Cell 1 gives 60, plus the offset of 5 makes 65; row 15 gives 600. The angle is stored in
    // radians, so 1.5708 becomes 90 degrees.
    EXPECT_EQ(flame->getPosition(), Vec2(65, 600));
    EXPECT_NEAR(flame->getRotation(), 90, 0.01);
    EXPECT_FALSE(flame->isVisible());
    jumpTo({3, 15});
    EXPECT_TRUE(flame->isVisible() && flame->getRunningActionsCount() > 0 && !program.isShown("出口"));
}

TEST_F(Map, WallsAndCreaturesAreInTheWay) {
    addWalls({{0, 1}});
    addMapObject(file, "sme_tag_area", {{"type", 18}, {"rect", "{20,13,20,13}"}});
    enter();
    addMonster(900001, {1, 0});
    addNpc(800001, {-1, 0});
    addMonster(900002, {0, -2});
    play(0.5f);
    // Of the wall, the monster, the NPC and the monster on free ground.
    const auto blocked = [&](auto test) {
        std::string marks;
        for (const ZVMapPoint& offset : {ZVMapPoint(0, 1), {1, 0}, {-1, 0}, {0, -2}})
            marks += test(startCell + offset) ? '#' : '.';
        return marks;
    };
    const auto byCell = [&](const ZVMapPoint& cell) { return map.isBlock(cell); };
    const auto byPosition = [&](const ZVMapPoint& cell) { return map.isBlock(middle(cell)); };
    const auto forGhosts = [&](const ZVMapPoint& cell) { return map.isGhostBlock(cell.x, cell.y); };
    // A monster blocks cells but not ghosts, while an NPC blocks both. The monster at {0, -2}
    // stands on the type 18 area, where creatures don't get in the way, so the last mark stays
    // free.
    EXPECT_EQ(blocked(byCell) + " " + blocked(forGhosts), "###. #.#.");
    EXPECT_EQ(map.findNoBlockPoint(middle(startCell + ZVMapPoint(1, 0))),
              middle(startCell + ZVMapPoint(1, -1)));

    const auto isStraight = [&](const ZVMapPoint& step, bool throughCreatures = false) {
        // Asks for a cell three steps away and accepts only the three cells in a row; a detour or
        // an empty path counts as not straight.
        const Path way = wayTo(step * ZVMapPoint(3, 3), throughCreatures);
        return way == Path{startCell + step, startCell + step + step, startCell + step + step + step};
    };
    EXPECT_TRUE(!isStraight({1, 0}) && isStraight({1, 0}, true) && !isStraight({-1, 0}, true) &&
                isStraight({0, -1}));
    // The target is the monster's own cell. A creature on the target doesn't prevent the route,
    // only one in between does.
    EXPECT_EQ(wayTo({1, 0}).size(), 1u);
    map.setCross(0, 1);
    // After setCross(0, 1) the two isBlock overloads differ: by cell the monster no longer blocks,
    // by position it still does.
    EXPECT_EQ(blocked(byCell) + " " + blocked(byPosition), "#.#. ###.");
    map.setCross(1, 1);
    EXPECT_TRUE(isStraight({1, 0}) && !isStraight({-1, 0}));
    map.setTestBlock(false);
    EXPECT_EQ(blocked(byCell) + blocked(byPosition) + blocked(forGhosts), "............");

    // What automatic fighting avoids is forgotten once there are four.
    AutoActionMgr& automatic = AutoActionMgr::getInstance();
    for (int dir : {DIR_RIGHT, DIR_UP, DIR_LEFT, DIR_DOWN}) {
        automatic.AddTempBlock(startCell, dir);
        // The temporary blocks count even though setTestBlock(false) has switched off the others.
        // The route is asked for before the list is read: with the fourth entry the search still
        // avoids them, and only afterwards is the list empty.
        EXPECT_FALSE(isStraight({1, 0}));
        EXPECT_EQ(automatic.GetTempBlock().empty(), dir == DIR_DOWN);
    }
}

TEST_F(Map, WaysAreAskedForUntilTheyAreThere) {
    // The eight walls form a closed ring around the offset {5, 5}, which is free itself but can't
    // be reached.
    addWalls({{4, 4}, {5, 4}, {6, 4}, {4, 5}, {6, 5}, {4, 6}, {5, 6}, {6, 6}});
    enter();
    const auto ask = [&](const ZVMapPoint& offset, bool force = false) {
        return map.findPathThread(startCell, startCell + offset, force, false);
    };
    EXPECT_EQ(ask({3, 0}), nullptr);
    EXPECT_EQ(ask({0, 2}, true), nullptr);  // while the worker may have the first
    EXPECT_EQ(waitForWay({0, 2})->path, Path({{20, 16}, {20, 17}}));
    // A found way can be fetched again until reloadAstarFinder() drops it; the next request then
    // starts from nothing.
    EXPECT_NE(ask({0, 2}), nullptr);
    map.reloadAstarFinder();
    EXPECT_EQ(ask({0, 2}), nullptr);
    EXPECT_EQ(wayTo({-2, 0}), Path({{19, 15}, {18, 15}}));  // overtakes it
    EXPECT_EQ(waitForWay({-2, 0})->path.size(), 2u);

    // The player hears "no way" once; the pet's answer stays.
    const stuFinderAStar* walledIn = waitForWay({5, 5});
    // The result tells that the search ran to its end, not that a way exists; "no way" is success
    // with an empty path.
    EXPECT_TRUE(walledIn->result == stuFinderAStar::succeeded && walledIn->path.empty());
    EXPECT_EQ(ask({5, 5}), nullptr);
    const auto askForPet = [&] { return map.PickPetFindPathThread(startCell, {25, 20}, false); };
    ASSERT_TRUE(program.until(askForPet));
    EXPECT_NE(askForPet(), nullptr);
}

TEST_F(Map, RandomPlacesAreFree) {
    std::vector<std::string> rows(60, std::string(90, '#'));
    // Rows are written from the top while cells count from the bottom, hence 59 - y for 60 rows.
    // With only two free cells, each in a region of its own, the random choice has one possible
    // outcome.
    for (const ZVMapPoint& cell : {ZVMapPoint(62, 42), {31, 20}}) rows[59 - cell.y][cell.x] = '.';
    file = mapFile(rows);
    enter();
    map.CreateWhiteData();
    EXPECT_EQ(map.GetRandPos(8), ZVMapPoint(62, 42));
    EXPECT_EQ(map.GetRandPos(1), ZVMapPoint(31, 20));
    for (int region : {-1, 0, 9}) EXPECT_FALSE(map.GetRandPos(region));
    const ZVMapPoint any = map.randTitleMapPoint();
    // The random search may give up with {-1, -1}, as only 2 of the 5400 cells are free, so both
    // outcomes are accepted.
    EXPECT_TRUE(any == ZVMapPoint(-1, -1) || !map.isBlock(any));

    Path sides(4);
    // Writes four cells into the given memory, which must have room for them. Facing up from {5,
    // 5} they are right, front right, front left and left.
    map.getMapPostionForDirSideEX({5, 5}, DIR_UP, sides.data());
    EXPECT_EQ(sides, Path({{6, 5}, {6, 6}, {4, 6}, {4, 5}}));
    EXPECT_EQ(map.getPostionForDir({100, 100}, DIR_DOWN_RIGHT), Vec2(160, 60));
    EXPECT_EQ(map.getTitleForMapGame({70, 10}), ZVMapPoint(1, 59));
}

TEST_F(Map, TheSelectedCreatureStandsOnTheMarkOfItsKind) {
    enter();
    addMonster(900001, {2, 0});
    addPlayer(500002, {-2, 0});
    const QXAnimNode *playerMark = animations("7409100000").at(0),
                     *monsterMark = animations("7409200000").at(0);
    // The id 0 selects nobody and must hide both marks. The marks are found once and kept, since
    // they exist before anything is selected.
    for (int64_t id : {900001, 500002, 0}) {
        RoleManager::getInstance().setSelectedRole(id);
        play(0.1f);
        EXPECT_EQ(std::pair(monsterMark->isVisible(), playerMark->isVisible()),
                  std::pair(id == 900001, id == 500002));
    }
    EXPECT_EQ(monsterMark->getPosition(), role(900001)->getPosition());
}

TEST_F(Map, EffectsOnCellsLastAsLongAsTheServerSays) {
    enter();
    const int64_t flame = 7302200000;
    const auto flames = [] { return animations("7302200000"); };
    const auto seconds = [&](int count) {
        while (count-- > 0) map.UpdateMapEffect(1);
    };
    map.AddMapEffect(flame, {21, 14}, 5000);
    // Sending the same effect to the same cell replaces its time instead of adding a second
    // picture. Times are in milliseconds, steps in seconds: after two steps the 2000 aren't
    // exceeded yet, the third step ends it.
    map.AddMapEffect(flame, {21, 14}, 2000);
    ASSERT_EQ(flames().size(), 1u);
    // The effect's row 14 counts from the top, so on 30 rows it is row 30 - 1 - 14 = 15 from the
    // bottom.
    EXPECT_EQ(flames()[0]->getPosition(), middle({21, 15}));
    seconds(2);
    EXPECT_EQ(flames().size(), 1u);
    seconds(1);
    EXPECT_EQ(flames().size(), 0u);

    map.AddMapEffect(flame, {21, 11}, 0);
    map.AddMapEffect(flame, {2, 111}, 0);  // far away, so it waits
    // A time of 0 lasts until the effect is deleted, -1 plays it once. That is why two are shown
    // at first and only the one with 0 is left after two seconds.
    map.AddMapEffect(flame, {19, 14}, -1);
    map.DelMapEffect(flame, {2, 111});
    EXPECT_EQ(flames().size(), 2u);
    play(2);
    EXPECT_EQ(flames().size(), 1u);
    map.DelMapEffect(flame, {21, 11});
    seconds(1);
    EXPECT_EQ(flames().size(), 0u);
}

TEST_F(Map, AnEffectThatIsPlayedOnceEndsAlsoWhenItIsSentAgain) {
    enter();
    map.LockMapUpdate();  // what has ended isn't cleared away yet
    for (int round = 0; round < 2; ++round) {
        // In the second round the ended effect of the first is still listed, so this meets an
        // entry that has already played. One update must then clear everything.
        map.AddMapEffect(7302200000, {21, 14}, -1);
        play(2);
    }
    map.UpdateMapEffect(1);
    EXPECT_TRUE(animations("7302200000").empty());
}

TEST_F(Map, EffectsShowAcrossTheWholeWindowAtTheMapsEdge) {
    enter();
    jumpTo({2, 15});
    // The view stops at the left edge, so the player isn't in its middle. The effect is 17 cells
    // or 1020 units away, yet within the window; a distance measured from the player could wrongly
    // hide it.
    map.AddMapEffect(7302200000, {19, 14}, 0);
    ASSERT_EQ(animations("7302200000").size(), 1u);
    EXPECT_TRUE(animations("7302200000")[0]->isVisible());
}

TEST_F(Map, BlindnessCoversItAndShakesLeaveItInPlace) {
    enter();
    play(1);
    map.ShowDark(true, 9);
    map.SetDark("Hello,5|,7,8");
    play(1.2f);
    EXPECT_EQ(engine::View::getInstance().readPixel(900, 100), engine::Color4(0, 0, 0, 255));
    auto* caption = static_cast<QXLabel*>(program.find("QXLabel"));
    auto* countdown = static_cast<QXPicNumber*>(program.find("QXPicNumber"));
    EXPECT_EQ(std::tuple(caption->getString(), caption->getFontSize(), countdown->GetNumber()),
              std::tuple("Hello", 10, "8"));
    EXPECT_EQ(caption->getPosition() - countdown->getPosition(), Vec2(83, 12));
    map.ShowDark(false, 0);
    EXPECT_FALSE(map.IsDark());

    // Returns the map node's largest offset in x or y over a number of frames of 0.05 seconds.
    const auto strayingIn = [&](int frames) {
        float most = 0;
        for (int i = 0; i < frames; ++i) {
            program.frame(0.05f);
            const Vec2 place = map.getMapNode()->getPosition();
            most = std::max({most, std::abs(place.x), std::abs(place.y)});
        }
        return most;
    };
    map.playShake(0, 300, 0, 0);
    EXPECT_EQ(strayingIn(6), 0);
    // The first 200 milliseconds are a delay, which is 4 frames without movement. The 500 that
    // follow fit into the next 12 frames, and after them the node must be back at exactly zero.
    map.playShake(200, 500, 40, 0);
    EXPECT_EQ(strayingIn(4), 0);
    EXPECT_NEAR(strayingIn(12), 3, 2);
    EXPECT_EQ(strayingIn(1), 0);
}

TEST_F(Map, ATravelEndsOnceOnItsMapOrByATap) {
    enter();
    std::string ended;
    const auto note = [&](int reason, int value) { ended += engine::format("%d:%d ", reason, value); };
    map.AutoFindMap("1002", {1, 1}, note, 5);
    map.StopMove(0);
    // Replaces the travel to 1002, whose callback is never called. StopMove(1) doesn't end the new
    // one, the first StopMove(0) does, and the second finds nothing left to report.
    map.AutoFindMap("1001", {1, 1}, note, 6);
    map.StopMove(1);
    map.StopMove(0);
    map.StopMove(0);
    map.AutoFindMap("1002", {1, 1}, note, 7);
    tapCell(startCell + ZVMapPoint(1, 0));
    EXPECT_EQ(ended, "0:6 1:7 ");
}

TEST_F(Map, WithoutItsFileThePlayerWaitsUntilItComes) {
    enter();
    sandbox::HttpServer host;
    gameConfig::getInstance()->logger.officialurl = {host.url()};
    // A cut-off file is put in place before the map is sent, so loading meets data it can't parse
    // and ends in the failed state.
    program.write("upd/map/1002/1002.map", "<plist><dict><key>MapSi");
    sendMap(secondMap, {5, 24});
    ASSERT_TRUE(program.until([&] {
        return map.getMapId() == secondMap &&
               map.getCurMap()->getLoadState() == ZVTMXTiledMapFast::LoadState::failed;
    }));
    tapCell({9, 24});
    play(1);
    // Loading counts as finished even when it has failed, so this alone doesn't mean that the map
    // can be walked on. The wait further down therefore asks AreaHadRead() as well.
    EXPECT_TRUE(map.isMapLoadFinish());
    EXPECT_EQ(player().getMapTitlePoint(), ZVMapPoint(5, 24));

    host.answerWithFiles("/map/", sourceFolder() + "/sandbox/data/map/");
    play(5);
    ASSERT_TRUE(program.until([&] { return map.AreaHadRead() && player().isLoadFisnish(); }));
    setSwitch(GameSwitch::tapToMove, 1);
    tapCell({9, 24});
    EXPECT_TRUE(program.until([] { return player().getMapTitlePoint() == ZVMapPoint(9, 24); }));
}

TEST_F(Map, TheSandboxsRegionIsShownMapByMap) {
    // Calls the base version directly to enter the sandbox's own map instead of the plain one.
    InWorld::enter();
    const ZVTMXTiledMapFast* village = map.getCurMap();
    // Counts loaded masks that cover the role's position and are drawn after it, which is what
    // hides a role behind scenery.
    const auto masksOver = [&](const Role& role) {
        const auto& nodes = map.getWorldLayer()->getChildren();
        return std::count_if(nodes.begin(), nodes.end(), [&](const auto& node) {
            auto* mask = dynamic_cast<CNodeMapMask*>(node.get());
            return mask && mask->isLoadSuccess() && mask->getBoundingBox().contains(role.getPosition()) &&
                   mask->getOrder() > role.getNode()->getOrder();
        });
    };
    jumpTo({13, 12});
    EXPECT_TRUE(program.until([&] { return masksOver(player()) == 1; }));  // behind a tree
    program.screenshot("map_village");
    jumpTo({49, 28}, secondMap);
    EXPECT_TRUE(program.isShown("林下石窟"));
    // The map left behind is detached and no longer fully loaded, but the object lives on: the
    // pointer is compared again after the return.
    EXPECT_TRUE(!village->getParent() && !village->isAllDownLoad());
    program.screenshot("map_wood");
    jumpTo({36, 23}, 1003);
    // The search starts at the root of the scene, not at the map node as by default, so that
    // leftovers elsewhere would be counted too.
    EXPECT_EQ(animations("7302100400", program.find("")).size(), 1u);
    program.screenshot("map_cave");
    jumpTo({34, 14});
    EXPECT_EQ(map.getCurMap(), village);
    EXPECT_EQ(animations("7302100400", program.find("")).size(), 0u);
    EXPECT_EQ(map.getTriggerMap().size(), 1u);

    leave();
    EXPECT_TRUE(!map.getWorldLayer() && !map.getCurMap());
    InWorld::enter();
    EXPECT_TRUE(program.until([&] { return map.getCurMap()->isAllDownLoad(); }));
}
