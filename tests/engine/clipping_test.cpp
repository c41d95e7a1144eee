#include "engine/clipping.h"

#include "engine/sprite.h"
#include "support/stage.h"

using namespace engine;

namespace {

const Color4 black(0, 0, 0, 255), red(255, 0, 0, 255), green(0, 255, 0, 255);

// A picture of one colour with its lower left corner at a place.
Sprite* block(const Color4& color, float x, float y, int width, int height) {
    std::vector<uint8_t> pixels;
    for (int i = 0; i < width * height; ++i) {
        Color4 pixel = color.premultiplied();
        pixels.insert(pixels.end(), {pixel.r, pixel.g, pixel.b, pixel.a});
    }
    Sprite* sprite =
        Sprite::create(Texture::create(*Image::create(width, height, PixelFormat::rgba8888, pixels)));
    sprite->setAnchorPoint({0, 0});
    sprite->setPosition(x, y);
    return sprite;
}

}  // namespace

TEST(Clipping, ShowsWhatTheShapeLeaves) {
    Stage stage;
    Ref<Sprite> shape = block(green, 8, 8, 16, 16);
    Ref<ClippingNode> clip = ClippingNode::create(shape);
    clip->setPosition(8, 0);
    clip->addChild(block(red, 0, 0, 48, 48));
    stage.scene->addChild(clip);

    struct Case {
        const char* name;
        uint8_t opacity;
        float threshold;
        bool inverted;
        bool insideShows;
    };
    const Case cases[] = {
        {"whole area", 255, 1, false, true},
        {"whole area of an invisible shape", 0, 1, false, true},
        {"outside", 255, 1, true, false},
        {"outside an invisible shape", 0, 1, true, false},
        {"more opaque than the threshold", 255, 0.5, false, true},
        {"less opaque than the threshold", 100, 0.5, false, false},
        {"anything that isn't transparent", 100, 0, false, true},
        {"a transparent shape", 0, 0, false, false},
        {"outside what is opaque enough", 100, 0.5, true, true},
    };
    for (const Case& test : cases) {
        SCOPED_TRACE(test.name);
        shape->setOpacity(test.opacity);
        clip->setAlphaThreshold(test.threshold);
        clip->setInverted(test.inverted);
        stage.frame();
        bool outsideShows = test.inverted;
        EXPECT_EQ(stage.pixel(16, 8), test.insideShows ? red : black);
        EXPECT_EQ(stage.pixel(31, 23), test.insideShows ? red : black);
        EXPECT_EQ(stage.pixel(15, 8), outsideShows ? red : black);
        EXPECT_EQ(stage.pixel(32, 23), outsideShows ? red : black);
    }

    clip->setShape(nullptr);
    stage.frame();
    EXPECT_EQ(stage.pixel(50, 40), red);
}

TEST(Clipping, ClipsLieWithinOneAnother) {
    Stage stage;
    // A window of 32 x 32 with a hole of 8 x 8, seen through a rectangle that cuts the left 4 columns.
    Ref<ClippingNode> window = ClippingNode::create(block(green, 0, 0, 32, 32)),
                      hole = ClippingNode::create();
    // The hole's shape is clipped as well: only its lower half counts.
    Ref<ClippingNode> shape = ClippingNode::create(block(green, 8, 8, 8, 4));
    shape->addChild(block(green, 8, 8, 8, 8));
    hole->setShape(shape);
    hole->setInverted(true);
    hole->addChild(block(red, 0, 0, 64, 64));
    window->addChild(hole);
    Ref<Sprite> after = block(green, 40, 40, 8, 8);

    struct Cut : Node {
        void visit(Renderer& renderer) override {
            renderer.beginClip({4, 0, 60, 64});
            Node::visit(renderer);
            renderer.endClip();
        }
    };
    Ref<Cut> cut = make<Cut>();
    cut->addChild(window);
    cut->addChild(after);
    stage.scene->addChild(cut);
    stage.frame();
    EXPECT_EQ(stage.pixel(3, 20), black);
    EXPECT_EQ(stage.pixel(4, 20), red);
    EXPECT_EQ(stage.pixel(31, 31), red);
    EXPECT_EQ(stage.pixel(32, 31), black);
    EXPECT_EQ(stage.pixel(10, 10), black);  // the hole
    EXPECT_EQ(stage.pixel(10, 13), red);    // the part of it that doesn't count
    EXPECT_EQ(stage.pixel(44, 44), green);  // what follows is unclipped
}

TEST(Clipping, TheShapeLivesWithItsOwner) {
    Stage stage;
    struct Moving : Node {
        void update(float) override { ++updates; }
        int updates = 0;
    };
    Ref<Moving> shape = make<Moving>();
    shape->startUpdates();
    shape->addChild(block(green, 0, 0, 8, 8));
    Ref<ClippingNode> clip = ClippingNode::create(shape);
    clip->addChild(block(red, 0, 0, 64, 64));
    EXPECT_EQ(clip->getChildrenCount(), 1u);
    stage.scene->addChild(clip);
    stage.frame();
    EXPECT_EQ(shape->updates, 1);
    shape->setPosition(32, 32);
    stage.frame();
    EXPECT_EQ(stage.pixel(4, 4), black);
    EXPECT_EQ(stage.pixel(36, 36), red);
    clip->removeFromParent();
    EXPECT_FALSE(shape->isEntered());
    stage.frame();
    EXPECT_EQ(shape->updates, 2);
}
