/*
 * Holds PathFinder against a plain search on random maps, then checks its window, blocked cells
 * and step limit on a small drawn one. The CMapRelation tests cover chains of linked maps, the
 * NPCs registered on them and the reading of scene files. In route(), the return value tells
 * whether the search was completed, and an empty path that there is no way.
 */
#include "map/path_finder.h"

#include <random>

#include "map/map_file.h"
#include "map/map_relation.h"
#include "support/game_data.h"
#include "support/maps.h"
#include "support/plain_search.h"

using Path = std::vector<ZVMapPoint>;

static PathFinder finderFor(const std::vector<std::string>& rows) {
    auto zone = std::make_shared<ZMPAreaZone>();
    zone->read(mapFile(rows), "test");
    return PathFinder(zone);
}

TEST(PathFinder, FindsTheVeryWayOfThePlainSearch) {
    // The fixed seed makes each run use the same maps, so a failure can be repeated from the
    // printed wall share and index.
    std::mt19937 dice(1);
    for (unsigned int wallsInHundred : {0, 20, 45, 60}) {
        std::vector<std::string> rows(23, std::string(31, '.'));
        for (std::string& row : rows) {
            for (char& cell : row) cell = dice() % 100 < wallsInHundred ? '#' : '.';
        }
        PathFinder finder = finderFor(rows);
        PlainSearch plain{31, 23, finder.getZone().cells};
        const auto anyCell = [&] { return ZVMapPoint(dice() % 31, dice() % 23); };
        for (int i = 0; i < 200; ++i) {
            const ZVMapPoint start = anyCell(), end = anyCell();
            // Starts with a stray cell to show that route() replaces the old contents, also when
            // there is no way. Start and end may be walls or the same cell.
            Path path{{9, 9}};
            ASSERT_TRUE(finder.route(start, end, path));
            ASSERT_EQ(path, plain.route(start, end)) << wallsInHundred << " " << i;
        }
    }
}

TEST(PathFinder, KeepsToBlocksWindowAndLimit) {
    // The last row is y = 0. The way from {1, 0} to {3, 0} must pass over the top row, and
    // diagonal steps may cut the corners of walls.
    PathFinder finder = finderFor({".....",  //
                                   ".###.",  //
                                   "..#.."});
    const ZVMapPoint start(1, 0), end(3, 0);
    const Path around = {{0, 1}, {1, 2}, {2, 2}, {3, 2}, {4, 1}, {3, 0}};
    Path path;
    // The window's upper ends are exclusive: with 2 the top row is left out, and no way remains.
    // Larger windows are cut to the map.
    EXPECT_TRUE(finder.route(0, 0, 5, 2, start, end, path) && path.empty());
    EXPECT_TRUE(finder.route(-9, -9, 99, 99, start, end, path));
    EXPECT_EQ(path, around);
    // A block on the target itself is ignored, and a key from outside the map must not hit a cell
    // on the way.
    EXPECT_TRUE(finder.route(start, end, path, {PathFinder::keyOf(end), PathFinder::keyOf({-1, 70000})}));
    EXPECT_EQ(path, around);
    EXPECT_TRUE(finder.route(start, end, path, {PathFinder::keyOf({2, 2})}) && path.empty());

    // The start may lie just outside the window; what lies outside the map is never reached.
    EXPECT_TRUE(finder.route(1, 2, 4, 3, {0, 1}, {2, 2}, path));
    EXPECT_EQ(path, Path({{1, 2}, {2, 2}}));
    for (const ZVMapPoint& outside : {ZVMapPoint(5, 0), {-40, 7}, {0, 3}})
        EXPECT_TRUE(finder.route(start, outside, path) && path.empty());
    EXPECT_TRUE(finder.route({400, 400}, end, path) && path.empty());

    // A limit of 2 breaks the search off: the result is false and the path holds the part found,
    // ending short of {4, 2}.
    EXPECT_FALSE(finder.route({0, 2}, {4, 2}, path, {}, 2));
    EXPECT_EQ(path, Path({{1, 2}, {2, 2}, {3, 2}}));
}

TEST(MapRelation, FindsAChainOfMapsByTheOrderOfTheirNames) {
    CMapRelation graph;
    const auto link = [&](const char* from, const char* to) {
        // addMap returns the existing item for a known name, and its reference must survive adding
        // the second map.
        graph.addMap(from).addParentNode(&graph.addMap(to));
    };
    const auto chain = [&](const char* from, const char* to) {
        std::vector<stuMapRelationItem*> path;
        std::string names;
        graph.searchMapPath(path, to, from);
        for (const stuMapRelationItem* map : path) names += map->name;
        return names;
    };
    for (const auto& [from, to] : {std::pair("A", "B"), {"B", "A"}, {"A", "C"}, {"C", "D"}, {"E", "A"}})
        link(from, to);
    // The chain is listed from the target back to the start. A and B link to each other, so the
    // search must also cope with circles.
    EXPECT_EQ(chain("A", "D"), "DCA");
    EXPECT_EQ(graph.searchMapForName("A")->searchParentForName("D", false, true), nullptr);
    link("B", "D");
    // Both ways are now equally long, and B comes before C.
    EXPECT_EQ(chain("A", "D"), "DBA");
    EXPECT_EQ(chain("A", "A"), "A");
    EXPECT_EQ(chain("A", "E") + chain("X", "A"), "");

    EXPECT_EQ(graph.addMap("D").addNPCNode(0, {1, 1}), nullptr);
    const stuMapRelationObject* npc = graph.addMap("D").addNPCNode(7, {1, 2});
    // A repeated id keeps its first place.
    EXPECT_EQ(graph.addMap("D").addNPCNode(7, {5, 5})->point, ZVMapPoint(1, 2));
    EXPECT_EQ(graph.seatchNPCForID(7), npc);
    EXPECT_EQ(graph.searchNPCForMapAndID("C", 7), nullptr);
}

TEST(MapRelation, KeepsASceneFileWithoutItsLayers) {
    GameData data;
    using Dictionary = engine::PropertyList::Dictionary;
    data.write("Art/Scene/a.zmp", engine::PropertyList(Dictionary{{"Layers", "big"}, {"Name", "a"}}).toXml());
    EXPECT_FALSE(CMapRelation::readMapInfo("a").has("Layers"));
    data.write("Art/Scene/a.zmp", "broken");
    // The earlier result is remembered, so the spoiled file isn't read again.
    EXPECT_EQ(CMapRelation::readMapInfo("a")["Name"].getText(), "a");
    EXPECT_TRUE(CMapRelation::readMapInfo("b").isEmpty());
}
