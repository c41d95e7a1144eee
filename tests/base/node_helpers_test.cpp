/*
 * Tests the helpers around nodes: places in the window, touches, polygons, the loading of an
 * atlas, and actions, inputs and bars made from given nodes. A Stage supplies the window and the
 * scene where these are needed. Helpers that take a node are also given null, and answer with
 * false or null rather than fail.
 */
#include "base/node_helpers.h"

#include "engine/files.h"
#include "support/pictures.h"
#include "support/temporary_folder.h"

using engine::Touch;
using engine::Vec2;

TEST(NodeHelpers, PlacesOfTheWindow) {
    Stage stage(1280, 720);
    // Points count row by row from the top left, three to a row, with y upwards. Point 5 is column
    // 2, row 1: x = 2 * 640, y = 720 - 360. Any number outside 0 to 8 given here ends at the
    // bottom right.
    const std::pair<int, std::pair<int, int>> points[] = {{0, {0, 720}},   {1, {640, 720}}, {5, {1280, 360}},
                                                          {4, {640, 360}}, {6, {0, 0}},     {8, {1280, 0}},
                                                          {9, {1280, 0}},  {-1, {1280, 0}}};
    for (const auto& [point, expected] : points) {
        int x = -1, y = -1;
        GetWinDirPos(x, y, point);
        EXPECT_EQ(std::make_pair(x, y), expected) << point;
    }
}

TEST(NodeHelpers, TouchesOnNodes) {
    engine::Ref<engine::Node> node = engine::Node::create();
    node->setContentSize({40, 20});
    node->setAnchorPoint({0.5f, 0.5f});
    // With its anchor in the middle, the node covers x from 80 to 120 and y from 90 to 110.
    node->setPosition(100, 100);
    auto at = [](float x, float y) { return Touch{1, {x, y}, {}, {}}; };
    Touch left = at(85, 95), right = at(110, 105), outside = at(121, 100);
    EXPECT_TRUE(isTouchOnNodeContent(node, &left, false) && isTouchOnNodeContent(node, &right, false));
    EXPECT_FALSE(isTouchOnNodeContent(node, &outside, false));
    // From (100, 100) this touch is at (10, 5), within 40 by 20, while the left one is at (-15,
    // -5).
    EXPECT_TRUE(isTouchOnNodeContent(node, &right, true));  // counted from the anchor
    EXPECT_FALSE(isTouchOnNodeContent(node, &left, true));
    EXPECT_FALSE(isTouchOnNodeContent(nullptr, &left, false) || isTouchOnNodeContent(node, nullptr, false));
    Vec2 point;
    EXPECT_TRUE(IsInFrame(left, node, point));
    // The point is counted from the node's position, not from its lower left corner.
    EXPECT_EQ(point, Vec2(-15, -5));
    EXPECT_FALSE(IsInFrame(outside, node, point));
}

TEST(NodeHelpers, PointsInPolygons) {
    engine::Polygon polygon;
    EXPECT_FALSE(PointInThisPolygon(polygon, {5, 5}));
    polygon.vertices = {{0, 0}, {10, 0}, {10, 10}, {0, 10}};
    polygon.triangles = {0, 1, 2, 0, 2, 3, 1, 1, 1, 0, 1, 9};  // two good ones, a point and a wrong number
    // (5, 5) lies on the edge that both triangles share and (0, 10) is a corner: borders count as
    // inside. The outer points must not be found in the triangle that is a single point.
    const std::pair<Vec2, bool> points[] = {
        {{5, 5}, true}, {{9, 1}, true}, {{0, 10}, true}, {{11, 5}, false}, {{20, 20}, false}};
    for (const auto& [point, inside] : points) EXPECT_EQ(PointInThisPolygon(polygon, point), inside);
}

TEST(NodeHelpers, APictureOfANewAtlas) {
    TemporaryFolder folder;
    Stage stage;
    engine::Files::getInstance().setPackagedPath(folder.path());
    engine::Files::getInstance().makeDirectories(folder.path() + "rawImg");
    engine::Files::getInstance().write(folder.path() + "rawImg/60001.png", png({"rg"}));
    engine::PropertyList list;
    list.entry("metadata").entry("format") = 2;
    // The first five digits of the id name the atlas, 60001, and the whole id with ".png" names
    // the frame in it. This frame is the second pixel of the picture.
    list.entry("frames").entry("6000100143.png").entry("frame") = "{{1,0},{1,1}}";
    ASSERT_TRUE(list.save(folder.path() + "rawImg/60001.plist"));

    // No atlas 60002 exists.
    EXPECT_EQ(GetPIRPicA("6000200143"), nullptr);
    engine::Frame* frame = GetPIRPicA("6000100143");
    ASSERT_TRUE(frame);
    EXPECT_EQ(frame->getRect(), engine::Rect(1, 0, 1, 1));
    // A frame is returned only by the call that loads its atlas, so null doesn't mean that the
    // picture is missing.
    EXPECT_EQ(GetPIRPicA("6000100143"), nullptr);  // no longer a new one
}

TEST(NodeHelpers, ThingsMadeOfNodes) {
    Stage stage;
    auto* move = dynamic_cast<engine::IntervalAction*>(createMoveTo({0, 0}, {300, 400}, 0));
    ASSERT_TRUE(move);
    // The way is 500 long (300, 400, 500), and takes half a second: the speed is 1000 a second.
    EXPECT_FLOAT_EQ(move->getDuration(), 0.5f);

    auto* node = engine::Node::create();
    stage.scene->addChild(node, 0, 7);
    node->runAction(createMoveTo({0, 0}, {0, 500}, 1));
    // Six frames outlast the half second. With 1 as the last argument, the node has also faded out
    // on arrival.
    stage.frames(6);
    EXPECT_EQ(node->getPosition(), Vec2(0, 500));
    EXPECT_EQ(node->getOpacity(), 0);

    node->setContentSize({60, 20});
    auto* input = createInputWithContent(node, 12, false);
    EXPECT_EQ(input->getContentSize(), node->getContentSize());
    EXPECT_EQ(input->getPosition(), node->getPosition());
    EXPECT_EQ(input->getFontSize(), 12);
    EXPECT_EQ(createInputWithContent(nullptr, 12, false), nullptr);

    auto* picture = engine::Sprite::create();
    picture->setPosition(3, 4);
    picture->setAnchorPoint({0, 1});
    auto* bar = initVProgressBarWithSprite(picture, false);
    EXPECT_EQ(bar->getPosition(), Vec2(3, 4));
    EXPECT_EQ(bar->getAnchorPoint(), Vec2(0, 1));
    // Only the height changes with the progress.
    EXPECT_EQ(bar->getBarChangeRate(), Vec2(0, 1));
    EXPECT_EQ(initHProgressBarWithSprite(nullptr, true), nullptr);

    // Before a scene is known, no window counts as open.
    EXPECT_FALSE(isUiOpen(7));
    // The function holds the stage by reference, so it may be called only while this test runs.
    // Windows are found by the tag given to addChild() above, 7.
    base::setWindowScene([&] { return stage.scene.get(); });
    EXPECT_EQ(getUiNode(7), node);
    EXPECT_TRUE(isUiOpen(7));
    EXPECT_FALSE(isUiOpen(8) || isUiOpen(-1));
}
