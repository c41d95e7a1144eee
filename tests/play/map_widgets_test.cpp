// The mini map, the picture of any map and the world map, on the sandbox's maps.
#include <gmock/gmock.h>

#include "engine/log.h"
#include "map/map_manager.h"
#include "play/qx_big_map.h"
#include "resource/mini_map_asyn.h"
#include "resource/zq_animation_cache.h"
#include "skill/auto_game_set_mgr.h"
#include "support/scripted_arena.h"
#include "widgets/pictures/qx_ui_sprite.h"

using engine::Node;
using engine::Vec2;

// Builds the mini map, the map picture and the world map from Lua scripts and checks what their
// node trees show. A test creates its widget under the script name `map`, and the helpers look it
// up there, so they work only after that. Markers and names are compared as offsets in points,
// which the helpers gather from the visible nodes. A map's picture is awaited by its size instead,
// as it doesn't appear at once. Creatures and map changes come from the arena, and a short pass()
// then gives the widget time to follow them.
class MapWidgets : public ScriptedArena {
protected:
    static constexpr char arrow[] = "6000100047", monster[] = "6000100048", npc[] = "6000100049",
                          guildMate[] = "6000100050", stranger[] = "6000100051", teammate[] = "6000100053",
                          area[] = "6000100059", transfer[] = "6000100062";
    static inline const Vec2 middleOfMap{640, 360};

    // Positions can be read without drawing, so it stays off until a test needs pixels. In the
    // table, MapId is the map on which a name stands, and JumpName names the map next to it. MapY
    // counts rows from the top, while the cells in the tests count upwards.
    void SetUp() override {
        engine::Renderer::getInstance().setDrawing(false);
        program.write("upd/xml/mapicon.xml", R"(<root>
            <content id="1" MapId="1001" JumpName="落叶林" MapX="37" MapY="15" NameColor="{255,228,0}"/>
            <content id="2" MapId="1002" JumpName="青石镇" MapX="2" MapY="15" NameColor="{255,228,0}"/>
            <content id="3" MapId="1002" JumpName="林下石窟" MapX="49" MapY="8" NameColor="{255,228,0}"/></root>)");
        enter();
        openWindow();
    }

    // A hidden node ends the walk for its whole subtree, so a marker under a hidden parent is
    // never reported, even if it is visible itself.
    static void visit(Node& node, const std::function<void(Node&)>& visitor) {
        if (!node.isVisible()) return;
        visitor(node);
        for (Node* child : node.getChildren()) visit(*child, visitor);
    }
    // Where the widget `map` shows a picture or a text: so many points from a place on the screen.
    static std::string placesOf(const std::string& what, const Vec2& origin = middleOfMap) {
        std::string places;
        visit(widget("map"), [&](Node& node) {
            auto* picture = dynamic_cast<QXUISprite*>(&node);
            auto* label = dynamic_cast<engine::Label*>(&node);
            if (!(picture && picture->getPicName() == what) && !(label && label->getString() == what)) return;
            const Vec2 place = node.toWorldFromAnchor({}) - origin;
            places += engine::format(" %ld,%ld", std::lround(place.x), std::lround(place.y));
        });
        // Each place was added with a space before it. Erasing from an empty string does nothing,
        // so "" means that no visible node matched.
        return places.erase(0, 1);
    }
    // The map's picture, or null; and its size as "pixels in points".
    static Node* findPicture() {
        Node* found = nullptr;
        visit(widget("map"), [&](Node& node) {
            // The exact type matters: a dynamic_cast would also accept classes derived from
            // Sprite. A sprite without width has no picture yet and is passed over.
            if (typeid(node) == typeid(engine::Sprite) && node.getContentSize().width > 0) found = &node;
        });
        return found;
    }
    bool showsPicture(const std::string& wanted) {
        const auto size = [] {
            const Node* picture = findPicture();
            if (!picture) return std::string();
            const engine::Size own = picture->getContentSize(), shown = picture->getBoundingBox().size;
            return engine::format("%gx%g in %.0fx%.0f", own.width, own.height, shown.width, shown.height);
        };
        // The size is read anew on each try, as the picture may still be missing, which gives ""
        // and simply doesn't match.
        return program.until([&] { return size() == wanted; }, 5);
    }
    // Hidden children count too, unlike in placesOf. The picture must already be there, as null
    // isn't checked.
    static int countNodes() { return static_cast<int>(findPicture()->getChildrenCount()); }

    // The arrow lies in the middle of the screen.
    void makeMiniMap() {
        // With 240 x 120 points for 40 x 30 cells, a cell takes 6 x 4 points here; the offsets in
        // the tests follow from that.
        run("map = UI.Map_MiniMapCreate(frame, 'Mini', 6007000021, 556, 276)");
        ASSERT_TRUE(showsPicture("240x120 in 240x120"));
    }
    // The village's 40 x 30 cells are 15 x 10 points each.
    void makeWorldMap() {
        run(R"(map = UI.Map_BigMapCreate(frame, "World", 600, 300)
               name, own, tapped = UI.CreateStatic(frame, "", 0), UI.CreateStatic(frame, "", 0), UI.CreateStatic(frame, "", 0)
               UI.Map_BigMapBindLabel(map, name, own, tapped))");
        widget("map").setPosition(middleOfMap);
        ASSERT_TRUE(showsPicture("480x240 in 600x300"));
    }
    // The middle of a cell: the map's left edge is 640 - 300 = 340 and its lower edge 360 - 150 =
    // 210, and half a cell adds 7.5 and 5.
    static Vec2 onWorldMap(const ZVMapPoint& cell) { return Vec2(347.5f + 15 * cell.x, 215 + 10 * cell.y); }
    static std::string labels() {
        return value("UI.WndGetText(name) .. '|' .. UI.WndGetText(own) .. '|' .. UI.WndGetText(tapped)");
    }
    void drag(const Vec2& from, const Vec2& to) {
        input.touchBegan(1, from);
        input.touchMoved(1, to);
        input.touchEnded(1, to);
    }

    engine::Input& input = engine::Input::getInstance();
};

TEST_F(MapWidgets, TheMiniMapMarksThoseNearby) {
    makeMiniMap();
    // A '0' leaves the standard picture in place, as the ids expected below show.
    run("UI.Map_MiniMapSetPic(map, '0', '', '0', '0', '0', '0', '0', '0')");
    // The distance is the sum of both axes: 7 + 5 = 12 is still shown, 8 + 5 = 13 isn't. At 6 x 4
    // points a cell, the first lies at 42,-20.
    addMonster(1, {7, -5});
    addMonster(2, {8, 5});
    addNpc(3, {-2, 1});
    addPlayer(4, {1, 0}, "dw_guildid: 0 dw_teamid: 4294967295");
    addPlayer(5, {2, 0}, "dw_guildid: 9 dw_teamid: 3");
    addPlayer(6, {3, 0}, "dw_guildid: 8 dw_teamid: 3");
    pass(0.3f);
    EXPECT_EQ(placesOf(arrow), "0,0");
    EXPECT_EQ(placesOf(monster), "42,-20") << "12 cells away, but not 13";
    EXPECT_EQ(placesOf(npc), "-12,4");
    EXPECT_EQ(placesOf(stranger), "6,0 12,0 18,0");
    // A name stands on the lower left corner of its cell, the arrow in the middle of the player's.
    // From cell 20,15 to column 37 that is (37 - 20.5) * 6 = 99; row 15 from the top is 14 from
    // below, so (14 - 15.5) * 4 = -6.
    EXPECT_EQ(placesOf("落叶林"), "99,-6");

    player().setGuild(9);
    // Player 5 now shares both guild and team, and the guild's marker wins; player 6 shares the
    // team alone.
    player().m_nTeamID = 3;
    pass(0.3f);
    EXPECT_EQ(placesOf(stranger) + "|" + placesOf(guildMate) + "|" + placesOf(teammate), "6,0|12,0|18,0");

    const int nodes = countNodes();
    // One cell up, the first monster is 7 + 6 = 13 cells away and drops out, while the second
    // comes within 8 + 4 = 12.
    player().runToPoint(at({0, 1}));
    passUntilStill();
    hear("ID_COMMAND_WORD_RemoveRemote dw_roleid: [3]");
    pass(0.3f);
    EXPECT_EQ(placesOf(monster) + "|" + placesOf(npc), "48,16|");
    EXPECT_EQ(countNodes(), nodes) << "the marker of one monster serves the other";
    visit(widget("map"), [](Node& node) {
        auto* picture = dynamic_cast<QXUISprite*>(&node);
        if (picture && picture->getPicName() == arrow) {
            EXPECT_NEAR(node.getRotation(), -90, 0.1) << "upwards";
        }
    });

    run("UI.Map_MiniMapSetPic(map, '0', '6000100054')");
    addMonster(7, {1, 1});
    // The monster at 48,16 is still in range but isn't listed under the new id, so a changed
    // picture counts only for markers made later.
    pass(0.3f);
    EXPECT_EQ(placesOf("6000100054"), "6,0");
}

TEST_F(MapWidgets, TheMiniMapIsRoundAndFollowsToTheNextMap) {
    engine::Renderer::getInstance().setDrawing(true);
    waitForPictures();
    const auto pixel = [](int x, int y) { return engine::View::getInstance().readPixel(x, y); };
    // Both points lie within the picture's rectangle. The first is 70 from the middle, the second
    // about 88, where the round edge has already cut the map off. They are read before the map
    // exists, for comparison.
    const engine::Color4 inside = pixel(710, 360), corner = pixel(712, 410);
    makeMiniMap();
    program.frame();
    EXPECT_NE(pixel(710, 360), inside);
    EXPECT_EQ(pixel(712, 410), corner);
    EXPECT_EQ(placesOf(transfer), "") << "too far from the player";

    engine::Renderer::getInstance().setDrawing(false);
    // This marker has to be gone after the change of map, together with the old map's name.
    addMonster(1, {1, 0});
    pass(0.3f);
    sendMap(secondMap, {6, 24});
    ASSERT_TRUE(showsPicture("360x160 in 360x160"));
    EXPECT_EQ(placesOf(monster) + placesOf("落叶林"), "");
    EXPECT_EQ(placesOf("青石镇"), "-27,-2");
    // The expression must match the whole text, so it leaves room for one place only.
    EXPECT_THAT(placesOf(transfer), testing::MatchesRegex("-[0-9]+,-?[0-9]")) << "the near one of its two";

    // The pictures of the maps before leave the memory, and come back with their maps.
    sendMap(1003, {6, 6});
    ASSERT_TRUE(showsPicture("300x160 in 300x160"));
    EXPECT_FALSE(ZQAnimationCache::getInstance().getMiniMap("1001", 1)->loadMap());
    sendMap(firstMap);
    EXPECT_TRUE(showsPicture("240x120 in 240x120"));
}

TEST_F(MapWidgets, APictureShowsAnyMap) {
    run("map = UI.Map_MapNodeCreate(frame, 'Picture', 1002, 300, 200)");
    EXPECT_TRUE(showsPicture("720x320 in 300x200"));
    // The stretched picture starts at its parent's origin and so fills the widget exactly.
    EXPECT_EQ(findPicture()->getBoundingBox().origin, Vec2());
    // Id 0 keeps the map shown before, here 1003.
    run("UI.Map_SetMapNodeID(map, 1003) UI.Map_SetMapNodeID(map, 0)");
    EXPECT_TRUE(showsPicture("600x320 in 300x200"));
    run("UI.Map_SetMapNodeID(map, 4242)");
    // Without this wait the check would pass at once on the old picture, before a wrong change
    // could show.
    pass(0.3f);
    EXPECT_TRUE(showsPicture("600x320 in 300x200")) << "there is no such map";
}

TEST_F(MapWidgets, ATapOnTheWorldMapLetsThePlayerRunThere) {
    makeWorldMap();
    // The labels count rows from the top: the village has 30 rows, so cell 20,15 reads 29 - 15 =
    // 14.
    EXPECT_EQ(labels(), "青石镇|20,14|");
    EXPECT_EQ(placesOf(arrow, onWorldMap(startCell)), "0,0");

    input.touchBegan(1, onWorldMap({22, 15}));
    input.touchMoved(1, onWorldMap({23, 16}));
    EXPECT_EQ(placesOf("23, 13", onWorldMap({23, 16})), "0,5");
    // The map ends at x = 940, so this finger is lifted outside. The sent() below also proves that
    // no run came of it.
    input.touchEnded(1, {1000, 360});
    EXPECT_EQ(placesOf("23, 13"), "");
    player().SetBuffCanRun(false);
    player().SetBuffCanWalk(false);
    drag(onWorldMap({24, 15}), onWorldMap({24, 15}));
    pass(0.5f);
    EXPECT_EQ(labels() + sent(), "青石镇|20,14|24, 14") << "lifted outside; unable to move";

    player().SetBuffCanRun(true);
    player().SetBuffCanWalk(true);
    AutoGameSetMgr::getInstance().SetAutoFight(true);
    drag(onWorldMap({27, 15}), onWorldMap({27, 15}));
    EXPECT_EQ(value("SYS.Auto_RefuseCommand()"), "3");
    ASSERT_TRUE(passUntil([] { return player().isMoving(); }));
    program.frame(0);
    // The route is marked with the teammate's picture, one per cell of 15 points from the goal
    // backwards. The rest of it isn't fixed here.
    EXPECT_THAT(placesOf(teammate, onWorldMap({27, 15})), testing::StartsWith("0,0 -15,0 -30,0"));
    passUntilStill();
    EXPECT_EQ(labels() + placesOf(teammate), "青石镇|27,14|27, 14");

    // The second case first lets the map take touches again, so that the hidden window alone must
    // keep them off.
    for (const char* code :
         {"UI.WndSetCanRevMsg(map, 0)", "UI.WndSetCanRevMsg(map, 1) UI.WndSetVisible(frame, false)"}) {
        run(code);
        drag(onWorldMap(startCell), onWorldMap(startCell));
        EXPECT_EQ(value("UI.WndGetText(tapped)"), "27, 14") << code;
    }
}

TEST_F(MapWidgets, TheWorldMapGetsItsMarksOnceTheNextMapHasLoaded) {
    listen("UPDATE_MAPINFO");
    makeWorldMap();
    EXPECT_EQ(heard(), "UPDATE_MAPINFO(NewName,青石镇,0)");
    const MapManager& maps = MapManager::getInstance();
    // Each place holds one comma, so the commas give the number of places.
    const auto count = [](const char* picture) { return std::ranges::count(placesOf(picture), ','); };
    EXPECT_EQ(count(npc), std::ssize(maps.getNpcInfo()));
    EXPECT_EQ(count(transfer), 1);
    EXPECT_EQ(count(area), 0);
    const std::string type = std::to_string(maps.GetAreaVector().at(0).type);
    // The unknown type 4242 must add nothing; a last argument of 0 takes the area away again.
    run("UI.Map_BigMapShowArea(map, " + type + ", 0.5) UI.Map_BigMapShowArea(map, 4242, 1)");
    EXPECT_EQ(count(area), 1);
    run("UI.Map_BigMapShowArea(map, " + type + ", 0)");
    EXPECT_EQ(count(area), 0);

    // One of the bound labels goes before the map changes, and the update has to manage without
    // it.
    widget("own").removeFromParent();
    sendMap(secondMap, {6, 24});
    ASSERT_TRUE(showsPicture("720x320 in 600x300"));
    EXPECT_EQ(heard(), "UPDATE_MAPINFO(NewName,落叶林,0)");
    EXPECT_EQ(count(transfer), 2);
    // The second map has 60 x 40 cells, now 10 x 7.5 points each: 49 * 10 - 300 = 190, and (39 -
    // 8) * 7.5 - 150 = 82.5, rounded to 83.
    EXPECT_EQ(placesOf("林下石窟"), "190,83");

    listen("UPDATE_MapUI_AttackCity");
    // A single frame brings the event exactly once.
    program.frame();
    EXPECT_EQ(heard(), "UPDATE_MapUI_AttackCity(0,0)");
}
