/*
 * Draws a progress timer at various settings and compares the pixels with pictures made of
 * letters, one letter a pixel, the top row first. A table covers round and straight timers; each
 * case sets everything before the timer has a picture and gives it one afterwards. The last part
 * cuts a picture with a mesh while an action runs the percentage down, with the time passed in by
 * hand.
 */
#include "engine/progress_timer.h"

#include "engine/frame.h"
#include "support/pictures.h"

using namespace engine;

namespace {

Ref<Sprite> quarters() {
    Letters rows = {"rrrrgggg", "rrrrgggg", "rrrrgggg", "rrrrgggg",
                    "bbbbyyyy", "bbbbyyyy", "bbbbyyyy", "bbbbyyyy"};
    return Sprite::create(textureOf(rows));
}

}  // namespace

TEST(ProgressTimer, ShowsItsShare) {
    using Type = ProgressTimer::Type;
    // The midpoint is given in shares of the picture, counted from the lower left. For a bar, a
    // rate of 1 lets that direction shrink with the percentage, and 0 keeps it whole.
    struct Case {
        const char* name;
        Type type;
        Vec2 midpoint, rate;
        bool reverse;
        float percentage;
        Letters shown;
    };
    const Letters whole = {"rrrrgggg", "rrrrgggg", "rrrrgggg", "rrrrgggg",
                           "bbbbyyyy", "bbbbyyyy", "bbbbyyyy", "bbbbyyyy"};
    const Letters nothing(8, "........");
    const Letters right(8, "....gggg");
    // Radial cases start at the top and go clockwise, or the other way in reverse. Bars are shares
    // of 8 pixels: 25 percent from the left is 2 columns, 62.5 from the right is 5, and 50 in both
    // directions is a square of 4 by 4 about the middle.
    const Case cases[] = {
        {"empty", Type::radial, {0.5f, 0.5f}, {1, 0}, false, 0, nothing},
        {"full", Type::radial, {0.5f, 0.5f}, {1, 0}, false, 100, whole},
        {"a quarter turn",
         Type::radial,
         {0.5f, 0.5f},
         {1, 0},
         false,
         25,
         {"....gggg", "....gggg", "....gggg", "....gggg", "........", "........", "........", "........"}},
        {"three quarters backwards",
         Type::radial,
         {0.5f, 0.5f},
         {1, 0},
         true,
         75,
         {"rrrr....", "rrrr....", "rrrr....", "rrrr....", "bbbbyyyy", "bbbbyyyy", "bbbbyyyy", "bbbbyyyy"}},
        {"from the left",
         Type::bar,
         {0, 0},
         {1, 0},
         false,
         25,
         {"rr......", "rr......", "rr......", "rr......", "bb......", "bb......", "bb......", "bb......"}},
        {"from the right",
         Type::bar,
         {1, 0},
         {1, 0},
         false,
         62.5f,
         {"...rgggg", "...rgggg", "...rgggg", "...rgggg", "...byyyy", "...byyyy", "...byyyy", "...byyyy"}},
        {"upwards",
         Type::bar,
         {0, 0},
         {0, 1},
         false,
         75,
         {"........", "........", "rrrrgggg", "rrrrgggg", "bbbbyyyy", "bbbbyyyy", "bbbbyyyy", "bbbbyyyy"}},
        {"out of the middle",
         Type::bar,
         {0.5f, 0.5f},
         {1, 1},
         false,
         50,
         {"........", "........", "..rrgg..", "..rrgg..", "..bbyy..", "..bbyy..", "........", "........"}},
    };
    Stage stage(16, 16);
    for (const Case& test : cases) {
        SCOPED_TRACE(test.name);
        Ref<ProgressTimer> timer = ProgressTimer::create();
        timer->setPosition(8, 8);
        stage.scene->addChild(timer);
        timer->setType(test.type);
        timer->setMidpoint(test.midpoint);
        timer->setBarChangeRate(test.rate);
        timer->setReverseDirection(test.reverse);
        timer->setPercentage(test.percentage);
        stage.frame();
        EXPECT_EQ(shown(stage, 4, 4, 8, 8), nothing);
        timer->setPicture(quarters());  // all of that holds for a picture that comes late
        stage.frame();
        EXPECT_EQ(shown(stage, 4, 4, 8, 8), test.shown);
        timer->removeFromParent();
    }

    // A picture with a mesh: what its neighbours in the atlas have inside its rectangle never shows.
    Ref<Frame> frame = Frame::create(textureOf(Letters(4, "mrgm")), Rect(0, 0, 4, 4));
    // x and y in turn: the mesh spans x from 1 to 3 of 4, so r and g are in it and the m on either
    // side is not.
    std::vector<int> corners = {1, 0, 3, 0, 1, 4, 3, 4};
    frame->setPolygon(Polygon::create({4, 4}, corners, corners, {0, 1, 2, 2, 1, 3}));
    Ref<ProgressTimer> timer = ProgressTimer::create(Sprite::create(frame));
    timer->setPosition(8, 8);
    timer->setType(Type::bar);
    timer->setMidpoint({0, 0});
    timer->setBarChangeRate({1, 0});
    stage.scene->addChild(timer);
    timer->runAction(ProgressFromTo::create(1, 100, 0));
    stage.frame(0);
    EXPECT_EQ(shown(stage, 5, 5, 6, 6),
              (Letters{"......", "..rg..", "..rg..", "..rg..", "..rg..", "......"}));
    stage.frame(0.5f);
    EXPECT_EQ(timer->getPercentage(), 50);
    // Half of the frame's 4 columns ends at 2, between r and g. The first column, an m, lies
    // outside the mesh, so r is left alone.
    EXPECT_EQ(shown(stage, 5, 5, 6, 6),
              (Letters{"......", "..r...", "..r...", "..r...", "..r...", "......"}));
    stage.frame(0.5f);
    EXPECT_EQ(shown(stage, 5, 5, 6, 6), Letters(6, "......"));
}
