/*
 * Draws tiny pictures made of letters through canvases, clips and grids, and compares the pixels.
 * A canvas keeps what is drawn into it, while a grid collects its children off screen and shows
 * them on a mesh whose vertices can be moved. Pictures stand with their lower left corner on whole
 * pixels and list their rows from the top, so the expected result can be counted out. The later
 * tests change the surroundings or nest the grids, where leftovers of earlier drawing would show.
 */
#include "engine/canvas.h"

#include "engine/clipping.h"
#include "engine/grid.h"
#include "engine/sprite.h"
#include "support/lost_context.h"
#include "support/pictures.h"

using namespace engine;
using testing::ElementsAre;

namespace {

Sprite* picture(const Letters& rows, float x, float y) {
    Sprite* sprite = Sprite::create(textureOf(rows));
    sprite->setAnchorPoint({0, 0});
    sprite->setPosition(x, y);
    return sprite;
}

}  // namespace

TEST(Canvas, ShowsNodesAsTheyStandInTheirParentAndIsReadBack) {
    Stage stage(8, 8);
    // Where the parent stands, and how large it is, doesn't matter.
    Ref<Node> parent = Node::create();
    parent->setPosition(30, 40);
    parent->setScale(3);
    parent->setRotation(90);
    Ref<Sprite> sprite = picture({"rg", "b."}, 1, 0);
    parent->addChild(sprite);
    Ref<Canvas> canvas = Canvas::create(4, 3);
    EXPECT_EQ(canvas->readPixel(0, 0), Color4(0, 0, 0, 0));
    canvas->draw(*sprite);
    EXPECT_EQ(canvas->readPixel(0, 0), Color4(0, 0, 0, 0));
    // Rows count from the bottom: "b." lies at y = 0 and "rg" at y = 1, both moved right by the
    // sprite's own position.
    EXPECT_EQ(canvas->readPixel(1, 0), Color4(0, 0, 255, 255));
    EXPECT_EQ(canvas->readPixel(1, 1), Color4(255, 0, 0, 255));
    EXPECT_EQ(canvas->readPixel(2, 1), Color4(0, 255, 0, 255));
    EXPECT_EQ(canvas->readPixel(2, 0), Color4(0, 0, 0, 0));
    EXPECT_EQ(canvas->readPixel(9, -1), Color4(0, 0, 0, 0));

    // It keeps what was drawn; clips work in it; and it is a texture like any other.
    Ref<ClippingNode> clip = ClippingNode::create(picture({"g"}, 3, 2));
    // The mask covers the pixel (3, 2) alone, so one of these four white pixels gets through.
    clip->addChild(picture({"ww", "ww"}, 2, 1));
    canvas->draw(*clip);
    stage.scene->addChild(Sprite::create(canvas->getTexture()));
    stage.scene->getChildren()[0]->setAnchorPoint({0, 0});
    stage.frame();
    EXPECT_THAT(shown(stage, 0, 0, 4, 3), ElementsAre("...w", ".rg.", ".b.."));

    canvas->clear({0, 255, 0, 255});
    EXPECT_EQ(canvas->readPixel(2, 2), Color4(0, 255, 0, 255));
    EXPECT_EQ(Canvas::create(0, 3), nullptr);
}

TEST(Grid, ShowsItsChildrenThroughMovedVertices) {
    // Moves one column of vertices for three frames, then ends itself.
    struct Push : GridAction {
        // The duration is never reached, because setDone comes first. Two columns and one row on a
        // stage of 8 x 8 put the vertices at x = 0, 4, 8 and y = 0, 8.
        bool init() { return initWithDuration(1000, 2, 1); }
        void step(float) override {
            for (int row = 0; row <= getRows(); ++row) {
                // Reckoned from the original place, so the column stays at 4 + 2 = 6 instead of
                // moving further with each frame.
                Vec3 place = getGrid()->getOriginalVertex(1, row);
                getGrid()->setVertex(1, row, place + Vec3{2, 0, 0});
            }
            if (++steps == 3) setDone();
        }
        int steps = 0;
    };

    Stage stage(8, 8);
    Ref<GridNode> grid = GridNode::create();
    grid->setPosition(0, 1);  // moves the children; the grid stays on the screen
    Ref<Sprite> left = picture({"r"}, 0, 0), right = picture({"g"}, 4, 0);
    left->setContentSize({4, 2});
    right->setContentSize({4, 2});
    grid->addChild(left);
    grid->addChild(right);
    stage.scene->addChild(picture({"b"}, 0, 0));
    stage.scene->addChild(grid);
    // The left half is stretched from 4 pixels to 6, the right half squeezed into 2. The middle of
    // pixel 5 shows the place 5.5 * 4 / 6 = 3.67, between the last red and the first green pixel,
    // hence the mixture "?".
    const Letters straight = {"........", "rrrrgggg", "rrrrgggg", "b......."},
                  pushed = {"........", "rrrrr?gg", "rrrrr?gg", "b......."};
    stage.frame();
    EXPECT_EQ(shown(stage, 0, 0, 8, 4), straight);
    Ref<Push> push = make<Push>();
    grid->runAction(push);
    stage.frame();
    EXPECT_EQ(shown(stage, 0, 0, 8, 4), pushed);
    EXPECT_EQ(grid->getOriginalVertex(1, 1), (Vec3{4, 8, 0}));
    EXPECT_EQ(grid->getVertex(1, 1), (Vec3{6, 8, 0}));
    // Columns run from 0 to 2; a vertex beyond them reads as zero.
    EXPECT_EQ(grid->getVertex(3, 0), Vec3());
    stage.frames(2);
    EXPECT_EQ(grid->getRunningActionsCount(), 0u);
    // The last step moved the vertices too, so the straight picture shows that the grid went with
    // its action.
    EXPECT_EQ(shown(stage, 0, 0, 8, 4), straight);
    stage.frame();
    EXPECT_EQ(push->steps, 3);

    // Nearer to the eye is larger: two rows at a height of 2 reach down to the ground.
    grid->setGrid(1, 1);
    for (int column : {0, 1}) {
        for (int row : {0, 1})
            grid->setVertex(column, row, grid->getOriginalVertex(column, row) + Vec3{0, 0, 4});
    }
    grid->setPosition(0, 2);
    stage.frame();
    EXPECT_THAT(shown(stage, 0, 1, 8, 2), ElementsAre("rrr??ggg", "rrr??ggg"));
}

TEST(Grid, StartsAnewWhateverHasHappenedMeanwhile) {
    Stage stage(8, 4);
    const Ref<GridNode> grids[] = {GridNode::create(), GridNode::create()};
    const Ref<Sprite> pictures[] = {picture({"r"}, 0, 0), picture({"g"}, 0, 1)};
    for (int i : {0, 1}) {
        grids[i]->addChild(pictures[i]);
        stage.scene->addChild(grids[i]);
    }
    const std::pair<const char*, std::function<void()>> events[] = {
        {"nothing", [] {}},
        {"a lost context", loseContext},
        {"another window", [] { View::getInstance().setFrameSize(6, 5); }},
        {"another scene", [&] { stage.scene->removeChild(grids[1]), stage.scene->addChild(grids[1]); }}};
    int x = 0;
    for (const auto& [name, happen] : events) {
        happen();
        stage.frame();
        // A new column for each round, so that a picture left from the round before would be seen
        // in the wrong place.
        ++x;
        for (int i : {0, 1}) {
            pictures[i]->setPosition(x, i);
            // Taken anew each time, as one of the events changes the size of the window.
            grids[i]->setArea(Rect({}, View::getInstance().getWindowSize()));
            grids[i]->setGrid(3, 2);
        }
        stage.frame();
        const std::string before(x, '.'), after(4 - x, '.');
        EXPECT_THAT(shown(stage, 0, 0, 5, 2), ElementsAre(before + "g" + after, before + "r" + after))
            << name;
        // Both grids are off during the next event and the frame after it, and have to start again
        // from there.
        for (const auto& grid : grids) grid->setGrid(0, 0);
    }
}

// Each is drawn off screen, the inner one while the outer one is collected.
TEST(Grid, WavesWithinWavesKeepTheirClipsAndTheColourBehind) {
    Stage stage(6, 3);
    Renderer::getInstance().setClearColor({0, 0, 255, 255});
    Ref<GridNode> outer = GridNode::create(), inner = GridNode::create();
    Ref<ClippingNode> clip = ClippingNode::create(picture({"w", "w"}, 1, 0));
    // The mask is column 1 in rows 0 and 1, and the green square reaches from (0, 1) to (1, 2).
    // They share the pixel (1, 1).
    clip->addChild(picture({"gg", "gg"}, 0, 1));
    for (Node* child : {static_cast<Node*>(clip), static_cast<Node*>(picture({"r"}, 4, 0))})
        inner->addChild(child);
    outer->addChild(picture({"r"}, 3, 2));
    outer->addChild(inner);
    stage.scene->addChild(outer);
    for (GridNode* grid : {outer.get(), inner.get()}) grid->setGrid(2, 2);
    // The second frame draws over whatever the first left off screen and must look the same.
    for (int i = 0; i < 2; ++i) {
        stage.frame();
        EXPECT_THAT(shown(stage, 0, 0, 6, 3), ElementsAre("bbbrbb", "bgbbbb", "bbbbrb"));
    }
}
