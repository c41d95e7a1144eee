/*
 * Checks which pixels of a ClippingNode's children reach the stage for a given shape, threshold
 * and inversion. Each test builds a small scene of one-coloured rectangles, draws a frame and
 * compares the letters read back from the stage with an expected picture. The rows of a picture
 * run from the top down, while y grows upwards, and a dot is a pixel where nothing was drawn.
 */
#include "engine/clipping.h"

#include "engine/shape_node.h"
#include "engine/sprite.h"
#include "support/pictures.h"

using namespace engine;
using testing::ElementsAre;

namespace {

// A rectangle of one colour.
Sprite* block(char color, float x, float y, float width, float height) {
    // The texture is a single pixel, which the content size stretches to the wanted rectangle.
    Sprite* sprite = Sprite::create(textureOf({{color}}));
    sprite->setAnchorPoint({0, 0});
    sprite->setPosition(x, y);
    sprite->setContentSize({width, height});
    return sprite;
}

}  // namespace

TEST(Clipping, ShowsWhatTheShapeLeaves) {
    Stage stage(8, 8);
    Ref<Sprite> shape = block('g', 1, 1, 2, 2);
    // The shape stands in the clip's own space: at x 1 within a clip at x 1 it covers columns 2
    // and 3 of the stage.
    Ref<ClippingNode> clip = ClippingNode::create(shape);
    clip->setPosition(1, 0);
    clip->addChild(block('r', 0, 0, 4, 4));
    stage.scene->addChild(clip);

    struct Case {
        const char* name;
        uint8_t opacity;
        float threshold;
        bool inverted;
        Letters shown;
    };
    const Letters all = {".rrrr", ".rrrr", ".rrrr", ".rrrr"}, inside = {".....", "..rr.", "..rr.", "....."},
                  outside = {".rrrr", ".r..r", ".r..r", ".rrrr"}, nothing(4, ".....");
    // A threshold of 1 takes the shape's whole area whatever its opacity. Below that a pixel
    // counts when its alpha is greater than the threshold: 100 of 255 is about 0.39, which fails
    // 0.5 but passes 0, while an alpha of 0 fails even 0.
    const Case cases[] = {
        {"the whole area", 255, 1, false, inside},
        {"the whole area of an invisible shape", 0, 1, false, inside},
        {"outside", 255, 1, true, outside},
        {"outside an invisible shape", 0, 1, true, outside},
        {"more opaque than the threshold", 255, 0.5, false, inside},
        {"less opaque than the threshold", 100, 0.5, false, nothing},
        {"anything that isn't transparent", 100, 0, false, inside},
        {"a transparent shape", 0, 0, false, nothing},
        {"outside what is opaque enough", 100, 0.5, true, all},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.name);
        shape->setOpacity(test.opacity);
        clip->setAlphaThreshold(test.threshold);
        clip->setInverted(test.inverted);
        stage.frame();
        EXPECT_EQ(shown(stage, 0, 0, 5, 4), test.shown);
    }
    // Without a shape the children show in full, although the node is still inverted with a
    // threshold of 0.5 from the last case.
    clip->setShape(nullptr);
    stage.frame();
    EXPECT_EQ(shown(stage, 0, 0, 5, 4), all);
}

TEST(Clipping, DrawnShapesCountWithTheirChildren) {
    Stage stage(8, 8);
    Ref<ShapeNode> shape = ShapeNode::create();
    shape->addPolygon({{0, 0}, {2, 0}, {2, 2}, {0, 2}}, {0, 0, 0, 255});
    // An alpha of 100 is about 0.39, so this strip counts at the threshold of a new node and drops
    // out at 0.5.
    shape->addPolygon({{4, 0}, {5, 0}, {5, 2}, {4, 2}}, {0, 0, 0, 100});
    shape->addChild(block('g', 6, 0, 2, 1));
    Ref<ClippingNode> clip = ClippingNode::create(shape);
    clip->addChild(block('r', 0, 0, 8, 8));
    stage.scene->addChild(clip);
    stage.frame();
    EXPECT_THAT(shown(stage, 0, 0, 8, 3), ElementsAre("........", "rr..r...", "rr..r.rr"));
    clip->setAlphaThreshold(0.5f);
    stage.frame();
    EXPECT_THAT(shown(stage, 0, 0, 8, 3), ElementsAre("........", "rr......", "rr....rr"));
}

TEST(Clipping, ClipsLieWithinOneAnother) {
    Stage stage(8, 8);
    // A window of 6 x 6 with a hole of 3 x 3; of the hole's shape only the lower two rows count.
    Ref<ClippingNode> window = ClippingNode::create(block('g', 0, 0, 6, 6)),
                      shape = ClippingNode::create(block('g', 2, 1, 3, 2)),
                      hole = ClippingNode::create(shape);
    shape->addChild(block('g', 2, 1, 3, 3));
    hole->setInverted(true);
    hole->addChild(block('r', 0, 0, 8, 8));
    window->addChild(hole);

    // All of it is seen through a rectangle that cuts the left column.
    struct Cut : Node {
        void visit(Renderer& renderer) override {
            renderer.beginClip({1, 0, 7, 8}, 0);
            Node::visit(renderer);
            renderer.endClip();
        }
    };
    Ref<Cut> cut = make<Cut>();
    cut->addChild(window);
    // This strip comes after the window, so it shows only if the window's clip has ended while the
    // rectangle's still holds: it loses column 0 but reaches column 7.
    cut->addChild(block('b', 0, 7, 8, 1));
    stage.scene->addChild(cut);
    stage.frame();
    EXPECT_THAT(shown(stage, 0, 0, 8, 8), ElementsAre(".bbbbbbb",  // not within the window
                                                      "........",  //
                                                      ".rrrrr..",  //
                                                      ".rrrrr..",  //
                                                      ".rrrrr..",  //
                                                      ".r...r..",  //
                                                      ".r...r..",  //
                                                      ".rrrrr.."));
}

TEST(Clipping, TheShapeLivesWithItsOwner) {
    Stage stage(8, 8);
    struct Moving : Node {
        void update(float) override { setPosition(getPositionX() + 1, 0); }
    };
    Ref<Moving> shape = make<Moving>();
    shape->startUpdates();
    shape->addChild(block('g', 0, 0, 1, 1));
    Ref<ClippingNode> clip = ClippingNode::create(shape);
    clip->addChild(block('r', 0, 0, 8, 1));
    // The shape isn't counted as a child, yet the frames below update it while its clip is in the
    // scene.
    EXPECT_EQ(clip->getChildrenCount(), 1u);
    stage.scene->addChild(clip);
    stage.frame();
    EXPECT_THAT(shown(stage, 0, 0, 8, 1), ElementsAre(".r......"));
    stage.frame();
    EXPECT_THAT(shown(stage, 0, 0, 8, 1), ElementsAre("..r....."));
    clip->removeFromParent();
    stage.frame();
    // Outside the scene the shape gets no more updates, so x stays at 2 after the third frame.
    EXPECT_EQ(shape->getPositionX(), 2);
}
