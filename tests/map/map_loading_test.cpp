// Maps and their pictures as they come from the device and from the host.
#include "app/update_manager.h"
#include "base/file_tools.h"
#include "config/game_config.h"
#include "engine/grid.h"
#include "map/czmp_node.h"
#include "map/hot_wave_3d.h"
#include "map/zv_tmx_tiled_map_fast.h"
#include "resource/c_downloader.h"
#include "resource/zq_animation_cache.h"
#include "support/frames.h"
#include "support/game_data.h"
#include "support/http_server.h"
#include "support/maps.h"
#include "support/pictures.h"
#include "support/stage.h"

using engine::Color4;
using LoadState = ZVTMXTiledMapFast::LoadState;

// A map numbered 7 on a stage of 200 by 100, with a host of its own to fetch from. data writes to
// the device, serve() to the host, and stored() tells what a download left in the update folder.
class MapLoading : public testing::Test {
protected:
    // The map is created, but its files are read only after doWork(), so a test can still lay them
    // out.
    MapLoading() {
        engine::Files::getInstance().addSearchPath(base::updateFolder(), true);  // as the client does
        gameConfig::getInstance()->logger.officialurl = {host.url()};
        ZQAnimationCache::getInstance().init();
        map = ZVTMXTiledMapFast::create("Art/Scene/7.zmp");
        stage.scene->addChild(map);
    }

    // Starts the reading and runs frames until the map is ready or has failed; it may be called
    // again after a failure. When the time runs out, the state reached so far is returned.
    LoadState load() {
        map->doWork();
        framesUntil([&] { return map->isLoadOK() || map->getLoadState() == LoadState::failed; }, 60, 0.1f);
        return map->getLoadState();
    }
    void serve(const std::string& file, const std::string& body) {
        host.answer("/map/7/" + file, {.body = body});
    }
    int requestsFor(const std::string& file) const {
        const auto requests = host.requests();
        return std::count_if(requests.begin(), requests.end(),
                             [&](const auto& request) { return request.path == "/map/7/" + file; });
    }
    static std::string stored(const std::string& file) {
        return engine::Files::getInstance().readText(base::updateFolder() + "map/7/" + file);
    }
    engine::GridNode& ground() const { return static_cast<engine::GridNode&>(*map->getChildren().front()); }
    std::map<int, CZMPNode*> shownPieces() const {
        std::map<int, CZMPNode*> pieces;
        for (const auto& child : ground().getChildren()) {
            if (auto* piece = dynamic_cast<CZMPNode*>(child.get())) pieces[piece->getID()] = piece;
        }
        return pieces;
    }
    std::vector<int> shownIds() const {
        std::vector<int> ids;
        for (const auto& [id, piece] : shownPieces()) ids.push_back(id);
        return ids;
    }

    GameData data;
    sandbox::HttpServer host;
    engine::Ref<ZVTMXTiledMapFast> map;
    Stage stage{200, 100};
    const std::string good = emptyMapFile(2, 1).toXml();
    // A PNG, though the tests keep it under names ending in jpg, so the content has to decide how
    // it is read.
    const std::string red = png(std::vector<std::string>(8, "rrrrrrrr"));
};

TEST_F(MapLoading, MissingAndDamagedFilesAreFetched) {
    data.write("map/7/7.map", good.substr(0, good.size() / 2));
    serve("7.map", good);
    serve("7.md", "||||||3,4");
    ASSERT_EQ(load(), LoadState::ready);
    EXPECT_EQ(map->getSoundUnit({1, 0}), 4);
    EXPECT_EQ(stored("7.map"), good);
    EXPECT_EQ(host.requests().size(), 2u);
}

TEST_F(MapLoading, TheFilesOfTheChosenServerComeFirst) {
    data.write("upd/map/7/7.map", good);
    data.write("upd/map/7/0_0.jpg", png({"b"}));
    // The two maps differ in size and picture, so 3 by 2 cells and a red pixel prove that the
    // chosen folder goes before the update folder.
    data.write("chosen/map/7/7.map", emptyMapFile(3, 2).toXml());
    data.write("chosen/map/7/0_0.jpg", red);
    UpdateManager::createWithUrl("chosen", false);
    load();
    EXPECT_EQ(map->getMapTMXSize(), ZVMapPoint(3, 2));
    map->setLocalPostion({0, 0});
    ASSERT_TRUE(framesUntil([&] { return map->isAllDownLoad(); }));
    stage.frame();
    EXPECT_EQ(stage.pixel(3, 3), Color4(255, 0, 0, 255));
}

// A fetched file goes to the update folder, which is searched after the chosen one. The damaged
// file would be found first again after the download, so one that can't be read must be passed
// over and not end the search.
TEST_F(MapLoading, ADamagedFileOfTheChosenServerHidesNoneThatIsFetched) {
    data.write("chosen/map/7/7.map", good.substr(0, good.size() / 2));
    data.write("chosen/map/7/0_0.jpg", "damaged");
    serve("7.map", good);
    serve("7.md", "||||||3,4");
    serve("0_0.jpg", red);
    UpdateManager::createWithUrl("chosen", false);
    ASSERT_EQ(load(), LoadState::ready);
    map->setLocalPostion({0, 0});
    ASSERT_TRUE(framesUntil([&] { return map->isAllDownLoad(); }));
    stage.frame();
    EXPECT_EQ(stage.pixel(3, 3), Color4(255, 0, 0, 255));
}

TEST_F(MapLoading, WithoutTheHostADamagedPictureOfTheChosenServerCostsNoOther) {
    data.write("upd/map/7/7.map", good);
    data.write("upd/map/7/0_0.jpg", red);
    data.write("chosen/map/7/0_0.jpg", "damaged");
    UpdateManager::createWithUrl("chosen", false);
    load();
    map->setLocalPostion({0, 0});
    EXPECT_TRUE(framesUntil([&] { return map->isAllDownLoad() || shownPieces()[0]->hasGivenUp(); }));
    EXPECT_TRUE(map->isAllDownLoad());
    EXPECT_EQ(stored("0_0.jpg"), red);
}

TEST_F(MapLoading, AMapThatDoesNotComeMayBeTriedAgainAndNeedsNoSounds) {
    // A missing file, a connection that breaks after 40 bytes, and a page in place of the map.
    // None may be stored, or the next try would read it from the device.
    const sandbox::HttpServer::Answer failures[] = {{.status = 404, .body = ""},
                                                    {.body = good, .breakAfter = 40},
                                                    {.body = "<html>Please log in</html>"}};
    for (const auto& answer : failures) {
        host.answer("/map/7/7.map", answer);
        EXPECT_EQ(load(), LoadState::failed);
        EXPECT_EQ(stored("7.map"), "");
        EXPECT_TRUE(map->isBlock(ZVMapPoint(0, 0)));
    }
    serve("7.map", good);
    map->doWork();
    EXPECT_FALSE(map->isGroundComing()) << "other downloads don't wait for it a second time";
    EXPECT_EQ(load(), LoadState::ready);
    EXPECT_EQ(map->getSoundUnit({0, 0}), 0);
}

TEST_F(MapLoading, AFlawedFileIsPlayedAndReplacedOnlyByAUsableOne) {
    engine::PropertyList flawed = emptyMapFile(2, 1);
    // The cell 9,9 lies off the ground of 2 by 1, which makes the file flawed but playable. Its
    // replacement stops after 90 characters, so the old one stays, while the sounds are replaced.
    flawed.entry("sme_Block").entry("date") = "{9,9}";
    data.write("upd/map/7/7.map", flawed.toXml());
    data.write("upd/map/7/7.md", "||||||3");
    serve("7.map", good.substr(0, 90));
    serve("7.md", "||||||3,4");
    ASSERT_EQ(load(), LoadState::ready);
    ASSERT_TRUE(framesUntil([&] { return stored("7.md") == "||||||3,4"; }));
    EXPECT_EQ(requestsFor("7.map"), 1);
    EXPECT_EQ(stored("7.map"), flawed.toXml());
}

TEST_F(MapLoading, AFlawedFileOfTheChosenServerIsKept) {
    engine::PropertyList flawed = emptyMapFile(3, 2);
    flawed.entry("sme_Block").entry("date") = "{9,9}";
    data.write("chosen/map/7/7.map", flawed.toXml());
    serve("7.map", good);
    UpdateManager::createWithUrl("chosen", false);
    ASSERT_EQ(load(), LoadState::ready);
    // The good file is stored in the update folder, yet the search still finds that of the chosen
    // server first.
    ASSERT_TRUE(framesUntil([&] { return stored("7.map") == good; }));
    EXPECT_EQ(engine::Files::getInstance().readText("map/7/7.map"), flawed.toXml());
}

TEST_F(MapLoading, CellsAndPixels) {
    engine::PropertyList file = emptyMapFile(100, 80);
    file.entry("MapTitleSize") = "{48,32}";
    writeMap(data, "7", file);
    EXPECT_EQ(map->WorldToMapPoint({130, 90}), ZVMapPoint(2, 2));  // as on most maps, until it is read
    load();
    // With cells 48 wide, 95.995 is 1.9999 cells and counts as 2, while 95.98 is 1.9996 and stays
    // 1, so tiny rounding errors at an edge are forgiven. Places before the first cell become 0,
    // as does NaN; those beyond the end become 100 or 80, one past the last cell.
    const std::pair<engine::Vec2, ZVMapPoint> cases[] = {
        {{95.995f, 0}, {2, 0}}, {{95.98f, -70}, {1, 0}}, {{4800, 1e30f}, {100, 80}}, {{NAN, 33}, {0, 1}}};
    for (const auto& [position, cell] : cases) EXPECT_EQ(map->WorldToMapPoint(position), cell);
    EXPECT_TRUE(map->isBlockForWorld({4800, 10}));
    // The middle of the cell: 2.5 times 48 is 120 and 3.5 times 32 is 112. NormalPointGirlLB()
    // goes from there to the corner at 96,96.
    EXPECT_EQ(map->MapToWorldPoint({2, 3}, true), engine::Vec2(120, 112));
    EXPECT_EQ(map->NormalPointGirlLB({120, 112}), engine::Vec2(96, 96));
    EXPECT_EQ(map->XYForID(map->IDForXY(2, 1)), ZVMapPoint(2, 1));
    EXPECT_TRUE(map->IsOutSideWorldMap({0, 5}) && !map->IsOutSideWorldMap({1, 1}));
    EXPECT_EQ(ZVMapPoint(engine::Vec2(-0.7f, 1.49f)), ZVMapPoint(0, 1));
    // From 3,3 a cell two steps away counts if it lies straight or on a diagonal; one step across
    // and two along, or the cell itself, doesn't.
    for (const auto& [cell, thrust] :
         {std::pair(ZVMapPoint(1, 1), true), {{1, 3}, true}, {{2, 1}, false}, {{3, 3}, false}})
        EXPECT_EQ(ZVMapPoint(3, 3).isCiSha(cell), thrust);
}

TEST_F(MapLoading, OnlyThePiecesAroundTheViewHoldPictures) {
    writeMap(data, "7", emptyMapFile(69, 64));  // 5 x 3 pieces, the last column 48 pixels wide
    // The empty name makes this the answer for the paths below /map/7/, so each piece gets the red
    // picture.
    serve("", red);
    load();
    EXPECT_FALSE(map->isAllDownLoad());
    // This is set before there is any piece, so pieces shown later have to take it over.
    map->SetZMPNodeGray(true);
    map->setLocalPostion({1500, 500});
    EXPECT_EQ(shownIds(), std::vector({0, 1, 2, 5, 6, 7}));
    ASSERT_TRUE(framesUntil([&] { return map->isAllDownLoad(); }));
    stage.frame();
    EXPECT_EQ(stage.pixel(3, 3).r, stage.pixel(3, 3).g);
    map->SetZMPNodeGray(false);
    stage.frame();
    EXPECT_EQ(stage.pixel(3, 3), Color4(255, 0, 0, 255));

    const CZMPNode* first = shownPieces()[0];
    map->setLocalPostion({2100, 900});
    EXPECT_EQ(shownIds(), std::vector({1, 2, 3, 6, 7, 8}));
    // A piece out of view gives back its picture while the object remains, so the pointer may
    // still be asked.
    EXPECT_FALSE(first->isLoadSuccess());
    // Pieces leave and come back while their downloads run. Piece 0 was stored the first time, so
    // it must not be requested again.
    for (float x : {1500, 2100, 1500}) map->setLocalPostion({x, 500});  // to and fro while they load
    ASSERT_TRUE(framesUntil([&] { return map->isAllDownLoad(); }));
    EXPECT_EQ(requestsFor("0_0.jpg"), 1);
    EXPECT_EQ(DownloaderMsg::getInstance().getCurProgress(), std::pair(0, 0))
        << "no bar shows for the ground";

    // At the right edge a wide window shows more than the next piece.
    engine::View::getInstance().setDesignSize({1280, 640});
    map->setLocalPostion({4120, 100});
    EXPECT_EQ(shownIds(), std::vector({2, 3, 4, 7, 8, 9}));
    map->LeaveMap();
    EXPECT_TRUE(shownIds().empty());
}

TEST_F(MapLoading, TheNextMapDoesNotWaitForThePicturesOfTheLast) {
    writeMap(data, "7", emptyMapFile(69, 64));
    // These answers take an hour, so the next map can only come if LeaveMap() gets the requests
    // for pieces and masks out of its way. The waits below make sure that requests are under way
    // before the map is left.
    host.answer("/map/7/", {.body = red, .delay = std::chrono::hours(1)});
    load();
    map->setLocalPostion({1500, 500});
    ASSERT_TRUE(framesUntil([&] { return requestsFor("1_0.jpg") > 0; }));
    for (int x = 0; x < 4; ++x) CNodeMapMask::create("7", {x, 0, 8, 8})->load();
    ASSERT_TRUE(framesUntil([&] { return requestsFor("data/3_0.png") > 0; }));
    map->LeaveMap();

    host.answer("/map/8/8.map", {.body = good});
    const engine::Ref next = ZVTMXTiledMapFast::create("Art/Scene/8.zmp");
    next->doWork();
    EXPECT_TRUE(framesUntil([&] { return next->isLoadOK(); }, 30));
}

TEST_F(MapLoading, APieceGivesUpAfterFourFailuresUntilTheMapIsLeft) {
    writeMap(data, "7", emptyMapFile(2, 1));
    serve("0_0.jpg", "no picture");
    load();
    map->setLocalPostion({0, 0});
    EXPECT_TRUE(map->isGroundComing());
    ASSERT_TRUE(framesUntil([&] { return shownPieces()[0]->hasGivenUp(); }));
    EXPECT_FALSE(map->isGroundComing()) << "other downloads would wait for ever";
    EXPECT_EQ(stored("0_0.jpg"), "");
    serve("0_0.jpg", red);
    // Neither a reset nor the same place again makes a piece that has given up try once more;
    // LeaveMap() below does.
    map->ResetMyPos();
    map->setLocalPostion({0, 0});
    EXPECT_FALSE(framesUntil([&] { return map->isAllDownLoad(); }, 0.1));
    EXPECT_EQ(requestsFor("0_0.jpg"), 4);

    map->LeaveMap();
    map->setLocalPostion({0, 0});
    EXPECT_TRUE(framesUntil([&] { return map->isAllDownLoad(); }));
}

TEST_F(MapLoading, TheGroundComesWhenItsHostIsBack) {
    writeMap(data, "7", emptyMapFile(2, 1));
    // A host that answers 503 may recover, so the piece is asked for again some time after it has
    // given up, unlike the picture in the test before, which came but couldn't be read.
    host.answer("/map/7/0_0.jpg", {.status = 503, .body = "later"});
    load();
    map->setLocalPostion({0, 0});
    ASSERT_TRUE(framesUntil([&] { return shownPieces()[0]->hasGivenUp(); }, 60, 0.1f));
    const int asked = requestsFor("0_0.jpg");
    ASSERT_TRUE(framesUntil([&] { return requestsFor("0_0.jpg") > asked; }, 60, 0.1f));
    EXPECT_FALSE(map->isGroundComing()) << "other downloads don't wait for it a second time";
    serve("0_0.jpg", red);
    EXPECT_TRUE(framesUntil([&] { return map->isAllDownLoad(); }, 60, 0.1f));
}

TEST_F(MapLoading, AMaskIsFetchedInViewAndMayGoMeanwhile) {
    // The delay lets the first mask vanish before its picture arrives; the download has to finish
    // without it and still store the file.
    host.answer("/map/7/data/", {.body = red, .delay = std::chrono::milliseconds(30)});
    CNodeMapMask::create("7", {0, 0, 8, 8})->load();  // nobody keeps it
    CNodeMapMask* mask = CNodeMapMask::create("7", {20, 10, 8, 8});
    stage.scene->addChild(mask);
    // The view begins at 40 and the mask ends at 28, so it must not ask for its picture yet.
    mask->update(engine::Rect(40, 0, 100, 100));
    ASSERT_TRUE(framesUntil([&] { return stored("data/0_0.png") == red; }));
    EXPECT_EQ(requestsFor("data/20_10.png"), 0);

    mask->update(engine::Rect(0, 0, 100, 100));
    ASSERT_TRUE(framesUntil([&] { return mask->isLoadSuccess(); }));
    stage.frame();
    // The mask is drawn partly transparent: 180 of the full 255 over black.
    EXPECT_EQ(stage.pixel(24, 14).r, 180);
    mask->update(engine::Rect(40, 0, 100, 100));
    stage.frame();
    EXPECT_EQ(stage.pixel(24, 14).r, 0);
}

// The window has a vertex every 10 pixels.
TEST_F(MapLoading, WavesShareAGridForAsLongAsOneRuns) {
    // Tells how far a vertex has moved from its place, rounded to whole pixels. Vertex 5,5 lies at
    // 50,50.
    const auto shift = [&](int column, int row) {
        const engine::Vec3 moved = ground().getVertex(column, row) - ground().getOriginalVertex(column, row);
        return ZVMapPoint(std::lround(moved.x), std::lround(moved.y));
    };
    // createHotWave3D() hands out the object that runs the waves added through the map, so the
    // test can move their time on by itself.
    const auto step = [&](float seconds) { map->createHotWave3D()->step(seconds); };
    map->addHotWaveEffect({20, 30}, {120, 30}, 0.5f, 1, 20, 1);
    step(0.25f);
    EXPECT_EQ(shift(5, 5), ZVMapPoint(0, 0));
    step(0.25f);
    EXPECT_EQ(shift(5, 5), ZVMapPoint(-107, -71));  // 128 along the diagonal of a cell
    step(0.5f);
    EXPECT_EQ(shift(5, 5), ZVMapPoint(0, 0));
    EXPECT_EQ(shift(11, 5), ZVMapPoint(-13, -9));  // half the life, half the radius

    map->addKaitianWaveEffect({50, 50}, {50.2f, 50}, 0, 2, 0, 1);  // to the right
    map->addWaterRippleEffect({500, 50}, {50, 50}, 0, 9, 0, 1);    // starts outside, so it ends at once
    step(0.5f);
    EXPECT_EQ(shift(5, 6), ZVMapPoint(-9, 0));
    EXPECT_EQ(shift(5, 4), ZVMapPoint(0, 0));
    EXPECT_EQ(shift(0, 6), ZVMapPoint(0, 0));
    stage.frames(20);
    // The grid goes with the last wave; until then the waves that still run need it.
    EXPECT_EQ(ground().getColumns(), 0);

    map->addWaterRippleEffect({100, 50}, {100, 50}, 0, 1, 0, 1);
    step(0.5f);
    EXPECT_NEAR(ground().getVertex(8, 5).x, 80 + std::sin(2 - 400.f) * 0.01f * 0.8f * 200, 0.01);
    // An x of 0.05 beside a y of 200 counts as none, and no movement at all means left.
    EXPECT_EQ(HotWave3D::directionOf({0.05f, 200}), HotWave3D::up);
    EXPECT_EQ(HotWave3D::directionOf({-1, -1}), HotWave3D::downLeft);
    EXPECT_EQ(HotWave3D::directionOf({}), HotWave3D::left);
}
