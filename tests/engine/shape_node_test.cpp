/*
 * Draws shapes, a colour layer and particles on a small stage and checks the pixels that come out.
 * Each test adds a node to the scene, runs frames, since nothing is seen before one, and reads the
 * picture back with its top row first.
 */
#include "engine/shape_node.h"

#include "engine/color_layer.h"
#include "engine/particles.h"
#include "support/pictures.h"

using namespace engine;
using testing::ElementsAre;

TEST(ShapeNode, FillsAndBordersPolygonsAndShowsFlatOnesAsLines) {
    Stage stage(8, 8);
    Ref<ShapeNode> shapes = ShapeNode::create();
    stage.scene->addChild(shapes);
    // The border reaches 1 to both sides of the edge: the square from 2 to 6 is green from 1 to 7,
    // and red is left only from 3 to 5.
    shapes->addPolygon({{2, 2}, {6, 2}, {6, 6}, {2, 6}}, colorOf('r'), 1, colorOf('g'));
    stage.frame();
    EXPECT_THAT(shown(stage, 0, 0, 8, 8), ElementsAre("........", ".gggggg.", ".gggggg.", ".ggrrgg.",
                                                      ".ggrrgg.", ".gggggg.", ".gggggg.", "........"));
    shapes->clear();
    // Half opaque, and drawn once: both ends come twice.
    Color4 half(255, 0, 0, 128);
    // Half red over black gives 128 once; a second layer would give about 192. The line ends at x
    // = 5, so pixel 4 is covered and pixel 5 is not.
    shapes->addPolygon({{1, 3.5f}, {1, 3.5f}, {5, 3.5f}, {5, 3.5f}}, half, 0.5f, half);
    stage.frame();
    EXPECT_EQ(stage.pixel(1, 3), Color4(128, 0, 0, 255));
    EXPECT_EQ(stage.pixel(4, 3), Color4(128, 0, 0, 255));
    for (Vec2 beside : {Vec2(0, 3), Vec2(5, 3), Vec2(2, 2), Vec2(2, 4)})
        EXPECT_EQ(stage.pixel(static_cast<int>(beside.x), static_cast<int>(beside.y)), Color4(0, 0, 0, 255));
    shapes->clear();
    shapes->addPoint({4, 4}, 3, colorOf('w'));
    // Tints what was added before: white turns blue. The disc of radius 3 leaves pixel (1, 1)
    // free, whose centre is about 3.5 away.
    shapes->setColor({0, 0, 255});
    stage.frame();
    EXPECT_EQ(shown(stage, 4, 4, 1, 1)[0], "b");
    EXPECT_EQ(shown(stage, 1, 4, 6, 1)[0], "bbbbbb");
    EXPECT_EQ(shown(stage, 1, 1, 1, 1)[0], ".");
}

TEST(ColorLayer, CoversTheWindowOrItsSize) {
    Stage stage(6, 6);
    Ref<ColorLayer> layer = ColorLayer::create(colorOf('g'));
    stage.scene->addChild(layer);
    stage.frame();
    EXPECT_EQ(shown(stage, 0, 5, 6, 1)[0], "gggggg");
    layer->setContentSize({2, 2});
    layer->setPosition(1, 1);
    stage.frame();
    EXPECT_THAT(shown(stage, 0, 0, 4, 4), ElementsAre("....", ".gg.", ".gg.", "...."));
}

TEST(Particles, AreBornFlyAndDie) {
    Stage stage;
    Particles::Settings settings;
    settings.count = 20;
    settings.rate = 10;
    // No multiple of a tenth, so that the end of a life doesn't hang on rounding.
    settings.life = {1.05f, 0};
    settings.angle = {0, 0};
    settings.speed = {40, 0};
    settings.startSize = {4, 0};
    Ref<Particles> particles = Particles::create(settings);
    particles->setTexture(textureOf({"r"}));
    particles->setPosition(4, 32);
    stage.scene->addChild(particles);
    stage.frame();  // born in it
    EXPECT_EQ(stage.pixel(4, 32), colorOf('r'));
    // With frames of 0.1 seconds the first particle has flown 4 + 40 * 0.4 = 20, and one more was
    // born in each frame. It is 4 wide, so it ends at 22, short of pixel 24.
    stage.frames(4);
    EXPECT_EQ(particles->getParticleCount(), 5);
    EXPECT_EQ(stage.pixel(20, 32), colorOf('r'));
    EXPECT_EQ(stage.pixel(24, 32), Color4(0, 0, 0, 255));
    particles->settings.rate = 0;
    stage.frames(12);
    EXPECT_EQ(particles->getParticleCount(), 0);

    for (auto create : {&Particles::createSmoke, &Particles::createRain, &Particles::createSnow}) {
        Ref<Particles> preset = create();
        stage.scene->addChild(preset);
        stage.frames(20);
        EXPECT_GT(preset->getParticleCount(), 0);
        preset->removeFromParent();
    }
}
