/*
 * Drives buttons with touches at fixed points and reads back pixels, a letter for each colour. The
 * pictures have an edge of their own colour, so one row tells which picture is up, how wide it is
 * and whether the edge was stretched with it. Input changes the state, and the next frame makes it
 * visible. The last test overrides the button's hooks and logs the order in which a press calls
 * them.
 */
#include "engine/button.h"

#include "engine/frame_cache.h"
#include "support/pictures.h"

using namespace engine;
using testing::ElementsAre;

namespace {

// A square with an edge of one pixel in another colour.
Frame* framed(char edge, char inside) {
    std::string side(6, edge), middle = edge + std::string(4, inside) + edge;
    Ref<Texture> texture = textureOf({side, middle, middle, middle, middle, side});
    // Without smoothing an enlarged pixel keeps its exact colour and can still be read as a
    // letter.
    texture->setSmooth(false);
    Frame* frame = Frame::create(texture, Rect({}, texture->getSize()));
    frame->setCentre({1, 1, 4, 4});
    return frame;
}

}  // namespace

TEST(Button, ShowsItsState) {
    Stage stage(16, 16);
    FrameCache::getInstance().add("normal.png", framed('r', 'g'));
    FrameCache::getInstance().add("pressed.png", framed('b', 'y'));
    Ref<Button> button = Button::create("normal.png", "pressed.png", "no such picture.png");
    button->setPressZoom(0);
    button->setPosition(8, 8);
    stage.scene->addChild(button);
    auto look = [&] {
        stage.frame();
        return shown(stage, 0, 8, 16, 1).front();
    };
    EXPECT_EQ(look(), ".....rggggr.....");
    Input& input = Input::getInstance();
    input.touchBegan(1, {8, 8});
    EXPECT_EQ(look(), ".....byyyyb.....");
    // The button covers x from 5 to 11, so the finger is now outside and the pressed look goes,
    // though the touch goes on.
    input.touchMoved(1, {1, 8});
    EXPECT_EQ(look(), ".....rggggr.....");
    input.touchEnded(1, {1, 8});
    button->setEnabled(false);  // without a picture for that
    EXPECT_EQ(look(), ".....rggggr.....");
    button->setEnabled(true);

    // A fixed size stays with the next picture, and only the inside of the picture stretches.
    button->setSizeFollowsPicture(false);
    button->setContentSize({12, 8});
    button->setNormalPicture(framed('c', 'm'));
    // Of the 12 pixels one on either side is edge, and the inside has grown from 4 to 10.
    EXPECT_EQ(look(), "..cmmmmmmmmmmc..");
    button->setSizeFollowsPicture(true);
    button->setNormalPicture("normal.png");
    EXPECT_EQ(look(), ".....rggggr.....");

    // Pressed, it grows about its middle.
    button->setPressedPicture(nullptr);
    button->setPressZoom(1);
    input.touchBegan(1, {8, 8});
    // A zoom of 1 adds the whole size once more: 6 pixels become 12. Unlike the fixed size above,
    // it scales the edge as well, here to two pixels.
    EXPECT_EQ(look(), "..rrggggggggrr..");
    input.touchEnded(1, {8, 8});
    EXPECT_EQ(look(), ".....rggggr.....");
}

TEST(Button, HasACaptionInTheMiddle) {
    Stage stage(64, 32);
    Ref<Button> button = Button::create();
    button->setContentSize({60, 30});
    button->setPosition(32, 16);
    button->setCaption("确定");
    button->setCaptionFontSize(16);
    button->setCaptionColor({255, 0, 0});
    stage.scene->addChild(button);
    stage.frame();
    int left = 64, right = 0;
    for (int x = 0; x < 64; ++x) {
        for (int y = 0; y < 32; ++y) {
            // Skips the background and the faint rims of the characters. If nothing is drawn, left
            // stays 64 and right 0, and the checks below fail.
            if (stage.pixel(x, y).r < 100) continue;
            EXPECT_EQ(stage.pixel(x, y).g, 0);
            left = std::min(left, x);
            right = std::max(right, x);
        }
    }
    // Two characters of 16 pixels are 32 wide; centred on 32 they fill columns 16 to 47.
    EXPECT_NEAR(left, 16, 3);
    EXPECT_NEAR(right, 47, 3);
}

// A game's button: looks of its own kind, a title that changes with the press, and its own rule for a click.
TEST(Button, CanBeExtended) {
    struct GameButton : Button {
        // Button's own version isn't called, so each of the three renderers has to be made here.
        void initRenderer() override {
            m_normalRenderer = SlicedSprite::create();
            m_pressedRenderer = SlicedSprite::create();
            m_disabledRenderer = SlicedSprite::create();
            for (SlicedSprite* renderer :
                 {m_normalRenderer.get(), m_pressedRenderer.get(), m_disabledRenderer.get()}) {
                renderer->setSliced(false);
                addProtectedChild(renderer, -2, -1);
            }
        }
        void onPressStateChangedToNormal() override {
            Button::onPressStateChangedToNormal();
            told.push_back("normal");
        }
        void onPressStateChangedToPressed() override {
            Button::onPressStateChangedToPressed();
            told.push_back("pressed");
        }
        bool onTouchBegan(const Touch& touch) override {
            if (!isPressable() || !isHit(touch.location) || isCutOff(touch.location)) return false;
            // Starting the press calls the pressed hook at once, hence "pressed" before "began" in
            // the log.
            beginPress(touch);
            told.push_back("began");
            return true;
        }
        void onTouchEnded(const Touch& touch) override {
            // Has to be asked first: the base class ends the press and with it the highlight.
            bool click = isHighlighted();
            Button::onTouchEnded(touch);
            if (click) told.push_back("click");
        }
        std::vector<std::string> told;
    };
    Stage stage(16, 16);
    Ref<GameButton> button = make<GameButton>();
    button->setPictures(framed('r', 'g'), nullptr, nullptr);
    button->setPosition(8, 8);
    stage.scene->addChild(button);
    stage.frame();
    EXPECT_EQ(shown(stage, 4, 8, 8, 1).front(), ".rggggr.");
    button->told.clear();
    stage.tap(8, 8);
    EXPECT_THAT(button->told, ElementsAre("pressed", "began", "normal", "click"));
}
