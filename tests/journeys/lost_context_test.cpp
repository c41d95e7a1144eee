// A phone takes the drawing context away while the game is in the background.
#include "support/lost_context.h"

#include "support/playing.h"
#include "widgets/pictures/qx_ui_sprite.h"

// Draws the world, a sprite with a shader of the game's own included, loses the context, and
// expects three further frames to equal the earlier one pixel for pixel.
TEST_F(Playing, TheWorldLooksTheSameInANewDrawingContext) {
    ASSERT_NO_FATAL_FAILURE(enter());
    tap("OpenQXBag");
    QXUISprite* turned = QXUISprite::create("6005000001");
    turned->setPosition(200, 400);
    program.loop.getRunningScene()->addChild(turned, 100000);
    play(1);
    turned->InitHue();
    turned->setHue(200);
    ASSERT_TRUE(turned->getShader()) << "one of the game's own";
    photograph("context-before");

    engine::Renderer::getInstance().setDrawing(true);
    // The time step is 0, so nothing moves on between two frames and the pixels can be compared
    // exactly.
    auto nextFrame = [this] {
        program.loop.frame(0);
        return engine::View::getInstance().readPixels();
    };
    const std::vector<uint8_t> before = nextFrame();
    loseContext();
    for (int frame = 0; frame < 3; ++frame) EXPECT_TRUE(nextFrame() == before) << frame;
    program.screenshot("context-after");
}
