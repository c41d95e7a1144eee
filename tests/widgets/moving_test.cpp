// Widgets that count, roll, drain and play by themselves.
#include "base/pictures.h"
#include "engine/actions.h"
#include "render/skill_item_node.h"
#include "widgets/controls/qx_menu.h"
#include "widgets/controls/qx_multi_hp_progress.h"
#include "widgets/controls/qx_normal_slider.h"
#include "widgets/move_acts.h"
#include "widgets/pictures/picture_sizes.h"
#include "widgets/pictures/qx_anim_node.h"
#include "widgets/pictures/qx_base_sprite.h"
#include "widgets/pictures/qx_pic_number.h"
#include "widgets/pictures/qx_slot_machine.h"
#include "window.h"

namespace {

const std::string first = "6000100064";  // nine pictures of 24 x 24 follow each other from here

// Index 0 is the name in first itself and index 8 the eighth name after it, so a digit drawn from
// this list is 24 pixels wide.
std::vector<std::string> digits() {
    std::vector<std::string> pictures;
    for (int i = 0; i < 9; ++i) pictures.push_back(getZPKImageName(first, i));
    return pictures;
}

}  // namespace

TEST_F(Window, PictureNumbersStandAboutTheirPlaceAndCountDown) {
    auto* number = add(QXPicNumber::create(digits()), 100, 100);
    number->RegisterHandle();
    number->setNumber("123");
    EXPECT_EQ(number->getContentSize(), engine::Size(72, 24));
    auto left = [&](size_t i) { return number->getChildren()[0]->getChildren()[i]->getPositionX(); };
    // Style 0 begins at the place, 1 is centred on it and 2 ends there. The text is 3 * 24 = 72
    // wide, so its first digit lies at 0, -36 or -72, and the third one two pictures, 48 pixels,
    // further right.
    for (const auto& [style, x] : {std::pair(0, 0.f), std::pair(1, -36.f), std::pair(2, -72.f)}) {
        number->SetStyle(style);
        EXPECT_EQ(left(0), x);
        EXPECT_EQ(left(2), x + 48);
    }
    // 3725 is 1 * 3600 + 2 * 60 + 5. A second argument of 0 writes it as hours, minutes and
    // seconds, while the 1 below gives bare seconds.
    number->SetTime(3725, 0, "");
    EXPECT_EQ(number->GetNumber(), "01:02:05");
    number->SetTime(3, 1, "say");
    // The extra 0.05 puts the checks just behind a full second. After 2.05 the count stands at 3 -
    // 2 = 1 and nothing has been told; after 3.05 it is 0 and the script has got the handle.
    // Nothing follows in the next three seconds, so the end is told once.
    pass(2.05f);
    EXPECT_EQ(number->GetNumber(), "1");
    EXPECT_EQ(heard(), "");
    pass(1);
    EXPECT_EQ(number->GetNumber(), "0");
    EXPECT_EQ(heard(), std::to_string(number->getThisHandleID()));
    pass(3);
    EXPECT_EQ(heard(), "");
}

TEST_F(Window, ASliderTellsOnlyThePlayersChanges) {
    auto* slider = add(QXNormalSlider::create(), 160, 100);
    slider->LoadByPIR("6000100023", "6000100024", first, first, first);
    slider->SetLuaChangeEvent("say");
    slider->SetOnlyTouchActLua(true);
    pass(0.1f);
    slider->setPercent(10);
    EXPECT_EQ(heard(), "");
    // The finger goes down on the slider's own place and ends far beyond its right end, where the
    // value stops at 100. What is said is 0 because nothing registered a handle for the slider.
    touch({{160, 100}, {175, 100}, {500, 100}});
    EXPECT_EQ(slider->getPercent(), 100);
    EXPECT_EQ(heard(), "0 0") << "two moves; the jump to the finger comes before the ball is held";
    slider->SetOnlyTouchActLua(false);
    // Now changes by code are told as well, but only real ones: 100 to 20 is heard, the second 20
    // isn't.
    slider->setPercent(20);
    slider->setPercent(20);
    EXPECT_EQ(heard(), "0");
}

TEST_F(Window, AMenuOpensItsButtonsInAGridAndHides) {
    auto* menu = add(QXMenu::create("0", 2, "say"), 50, 50);
    // It lies well outside the menu and has no handle, just like the menu, so its tap and the
    // menu's hide event both say 0. The loop below therefore tells them apart by counting zeros.
    auto* below = add(QXUISprite::create(first), 300, 200, -1);
    below->setTouchLua("say");
    menu->SetHideEventLua("say");
    menu->SetDistance(10, 5, 10, 5, 4, 6);
    std::vector<engine::Vec2> places;
    for (int tag : {1, 2, 3}) menu->AddMenuBtn(first, first, first, "", {}, tag)->RegisterHandle();
    for (int tag : {1, 2, 3}) places.push_back(menu->GetMenuBtn(tag)->getPosition());
    // The margins are 10 above and below and 5 at the sides, the gaps 4 across and 6 down. Two
    // columns of 24 give 5 + 24 + 4 + 24 + 5 = 62, two rows 10 + 24 + 6 + 24 + 10 = 74. The first
    // button's centre is at 5 + 12 = 17 and 74 - 10 - 12 = 52; its neighbours are 28 to the right
    // and 30 below.
    EXPECT_EQ(menu->getContentSize(), engine::Size(62, 74));
    EXPECT_EQ(places, (std::vector<engine::Vec2>{{17, 52}, {45, 52}, {17, 22}}));
    pass(0.1f);

    touch({engine::Vec2(50, 50) + places[2]});
    // Only the button's handle is heard, so a tap on a button hides the menu without telling the
    // hide event.
    EXPECT_EQ(heard(), std::to_string(menu->GetMenuBtn(3)->getThisHandleID()));
    EXPECT_FALSE(menu->isVisible());
    for (bool through : {false, true}) {
        // The pause keeps the two taps on the same spot from counting as a double tap, of which
        // the second isn't told.
        pass(1);
        menu->setVisible(true);
        menu->SetTouchThrough(through);
        touch({{300, 200}});
        EXPECT_EQ(heard(), through ? "0 0" : "0") << "the picture below hears what goes through";
        EXPECT_FALSE(menu->isVisible());
    }
}

TEST_F(Window, ASlotMachineStopsWhereItShould) {
    auto* machine = add(QXSlotMachine::create(first, 9, 0), 100, 100);
    machine->SetRound(3);
    machine->SetRunType(1);
    machine->SetSpeed(240);
    machine->SetStartValue(2);
    machine->SetEndValue(7);
    machine->SetStopEvent("say");
    machine->DoRun();
    machine->SetEndValue(1);  // of the next run
    // Three rounds of nine pictures and five more, from 2 to 7, make 32 pictures or 768 pixels,
    // which take 3.2 seconds at 240 a second. The checks lie 0.2 seconds on either side of that.
    const float seconds = (3 * 9 + 7 - 2) * 24 / 240.f;
    pass(seconds - 0.2f);
    EXPECT_EQ(heard(), "");
    pass(0.4f);
    EXPECT_EQ(heard(), "0");
    engine::Node* wheel = static_cast<engine::Node*>(machine->getChildByTag(1))->getChildren()[0];
    EXPECT_EQ(wheel->getPosition(), engine::Vec2(0, -7 * 24));
    machine->DoRun();
    // The time of 33 pictures, 3.3 seconds, is enough for this run to reach 1, the end that was
    // set during the first run.
    pass((3 * 9 + 6) * 24 / 240.f);
    EXPECT_EQ(wheel->getPosition(), engine::Vec2(0, -24));
    machine->SetStartValue(4);
    EXPECT_TRUE(wheel->getChildren()[0]->getChildren()[4]->isShown()) << "a new start value after a run";
    EXPECT_EQ(QXSlotMachine::create(first, -1, 0), nullptr);
}

TEST_F(Window, LifeInLines) {
    // Lines are rounded up: 9500 at 1000 a line needs 10, 9000 needs 9, and an empty bar still
    // counts 1. Where the limit cuts the lines down, the life is shared out anew: 5000 over 3
    // lines is 1666 a line with the rest in the last, so 3333 still reaches the third line and
    // 3332 = 2 * 1666 doesn't. A line amount or maximum of 0 leaves a single line.
    struct Case {
        int64_t value, maximum;
        int lineAmount, limit, lines, maxLines;
    };
    for (const Case& each :
         {Case{10000, 10000, 1000, 0, 10, 10}, Case{9500, 10000, 1000, 0, 10, 10},
          Case{9000, 10000, 1000, 0, 9, 10}, Case{0, 10000, 1000, 0, 1, 10},
          Case{10000, 10000, 1000, 4, 4, 4}, Case{10000, 10000, 0, 0, 1, 1}, Case{-5, 0, 1000, 0, 1, 1},
          Case{5000, 5000, 1000, 3, 3, 3}, Case{3333, 5000, 1000, 3, 3, 3}, Case{3332, 5000, 1000, 3, 2, 3},
          Case{11, 11, 1, 4, 4, 4}}) {
        auto* bar = QXMultiHpProgress::create(first, 1, each.lineAmount, each.limit, 0.5f, "");
        bar->SetProgressPercent(each.value, each.maximum);
        EXPECT_EQ(bar->GetCurLineCount(), each.lines) << each.value;
        EXPECT_EQ(bar->GetMaxLineCount(), each.maxLines) << each.value;
    }

    // What was lost runs out behind what is left, and then the next line is the uppermost.
    auto* bar = add(QXMultiHpProgress::create(first, 1, 1000, 0, 1, ""), 100, 100);
    bar->SetProgressPercent(9500, 10000);
    auto percentages = [bar] {
        std::vector<int> shares;
        for (const auto& child : bar->getChildren()) {
            // The cast checks nothing, so the bar may have no children but progress timers here.
            // Rounding keeps a share such as 29.9999 from failing as 29.
            shares.push_back(std::lround(static_cast<QXNormalProgressTimer*>(child.get())->getPercentage()));
        }
        return shares;  // backing, next line, trail, top
    };
    pass(0.1f);
    // 9300 leaves 300 of the 1000 in the tenth line, so the top drops to 30 at once. The trail
    // still stands at the old 50 and needs a moment to follow.
    bar->SetProgressPercent(9300, 10000);
    EXPECT_THAT(percentages(), testing::ElementsAre(100, 100, 50, 30));
    pass(0.3f);
    EXPECT_THAT(percentages(), testing::ElementsAre(100, 100, 30, 30));
    // 8800 is 800 into the ninth line. The count changes at once, but the shares are read a second
    // later, when the trail has run out.
    bar->SetProgressPercent(8800, 10000);
    EXPECT_EQ(bar->GetCurLineCount(), 9);
    pass(1);
    EXPECT_THAT(percentages(), testing::ElementsAre(100, 100, 80, 80));
    EXPECT_EQ(bar->GetProgressPercent(), 88);

    // Lines of 2, 2, 2 and 5.
    bar->SetMaxDefaultLineHp(1);
    bar->SetMaxDefaultLineCount(4);
    // The last line holds 11 - 3 * 2 = 5. So 11 fills it, 10 leaves 4 of 5 or 80 percent, and 5 is
    // 1 of the 2 in the third line, 50 percent.
    for (const auto& [value, share] : {std::pair{11, 100}, {10, 80}, {5, 50}}) {
        bar->SetProgressPercent(value, 11);
        pass(2);
        EXPECT_EQ(percentages().back(), share) << value;
    }
}

TEST_F(Window, AnimationsPlayAndTellTheirEnd) {
    int halves = 0;
    auto* animation = add(QXAnimNode::create(), 100, 100);
    animation->RegisterHandle();
    animation->SetEndLua("say");
    animation->DoSetHafLua(true);
    animation->SetWaitPlay(0.5f);
    animation->addEventPlayHalf([&](engine::Node*) { ++halves; });
    animation->loadPIRAnim(first, 7, 0.1f, 1);
    ASSERT_TRUE(animation->IsDownLoadFinish());
    // The half comes at 0.5 + 3 * 0.1 = 0.8 seconds and the end at 0.5 + 7 * 0.1 = 1.2. The checks
    // at 0.7, 0.9 and 1.4 lie around these moments.
    pass(0.7f);
    EXPECT_EQ(halves, 0);
    pass(0.2f);
    EXPECT_EQ(halves, 1) << "after the wait and three frames";
    EXPECT_EQ(heard(), "");
    pass(0.5f);
    EXPECT_EQ(heard(), std::to_string(animation->getThisHandleID()));
}

TEST_F(Window, AnAnimationLeavesNothingAndTakesItsTime) {
    auto* once = add(QXAnimNode::create(), 100, 100);
    once->loadPIRAnim(first, 4, 0.1f, 1);
    pass(0.2f);
    EXPECT_TRUE(once->getTexture());
    // A pass lasts 0.4 seconds, and this starts it anew in the middle. A second later it has ended
    // and taken its texture away.
    once->PlayAgain();
    pass(1);
    EXPECT_FALSE(once->getTexture());

    once->SetEndLua("say");
    // Four frames 999999 times over are about four million. Were a time of 0 taken literally, a
    // single step would run through them and tell the end.
    once->loadPIRAnim(first, 4, 0, 999999);
    pass(0.3f);
    EXPECT_EQ(heard(), "") << "frames without a time aren't all played at once";
}

TEST_F(Window, AMenuForgetsButtonsThatWereRemovedBehindItsBack) {
    auto* menu = add(QXMenu::create("0", 1, ""), 50, 50);
    for (int tag : {1, 2, 3}) menu->AddMenuBtn(first, first, first, "", {}, tag);
    menu->GetMenuBtn(2)->removeFromParent();
    EXPECT_FALSE(menu->GetMenuBtn(2));
    stage.frame();
    // This goes over the buttons after one of them has left without DelMenuBtn, so the menu must
    // not hold on to it. With tag 1 deleted too only tag 3 remains, and without distances the menu
    // is as large as its one picture.
    menu->SetBtnFontSize(10);
    menu->DelMenuBtn(1);
    EXPECT_EQ(menu->getContentSize(), engine::Size(24, 24));
}

TEST_F(Window, AnchorsMoveBarsAndLabels) {
    widgets::readPictureSizes(sourceFolder() + "/sandbox/web/update/picinfo.txt");
    auto* life = add(QXMultiHpProgress::create(first, 1, 0, 0, 1, first), 100, 100);
    life->setAnchorPoint({1, 0});
    // The anchor is the right end of a picture 24 wide, so its left corner lies at 100 - 24 = 76.
    EXPECT_EQ(life->toWorld({}), engine::Vec2(76, 100));
    auto* number = add(QXBMLabel::create("fonts/itemFont.fnt"), 100, 100);
    number->setString("100");
    EXPECT_EQ(number->toWorld(engine::Vec2(number->getContentSize()) / 2), engine::Vec2(100, 100));
}

TEST_F(Window, EffectsOfSkillsEndByThemselves) {
    struct Case {
        int frames, passes;
        bool remains;
        float seconds;  // 0: never
    };
    // Eight frames of 0.1 seconds played twice last 1.6 seconds. An effect that remains, or that
    // has -1 passes, tells no end.
    for (const Case& each :
         {Case{1, 1, false, 0.1f}, Case{8, 2, false, 1.6f}, Case{8, 2, true, 0}, Case{8, -1, false, 0}}) {
        int ends = 0;
        auto* effect = add(SkillItemNode::create(), 100, 100);
        effect->addEventPlayOver([&](SkillItemNode*) { ++ends; });
        effect->setFrameFps(0.005f);  // too short: a tenth of a second
        effect->setRemain(each.remains);
        effect->loadPIRAnim("7000100001", 3, each.frames);
        // An end that was told while loading must not be counted with those of playRepeat.
        ends = 0;
        effect->playRepeat(each.passes);
        if (each.seconds > 0.5f) pass(each.seconds - 0.2f);
        // The effect of one frame has told its end already, without any time passing; the one of
        // 1.6 seconds is looked at after 1.4 and must not have.
        EXPECT_EQ(ends, each.seconds > 0 && each.seconds < 0.5f) << each.frames;
        pass(0.5f);
        EXPECT_EQ(ends, each.seconds > 0) << each.frames;
        effect->removeFromParent();
    }
}

TEST_F(Window, BodiesChangeTheirLookAndBack) {
    auto* body = add(QXBaseSprite::createWithSpriteFrame(AtlasPicture::find("6002900022")), 100, 100);
    auto colour = [&] {
        pass(0.1f);
        return stage.pixel(100, 100);
    };
    const engine::Color4 plain = colour();
    body->setHightlight(true);
    EXPECT_GT(colour().r, plain.r);
    body->setHightlight(false);
    EXPECT_EQ(colour(), plain);
    body->setGray(true);
    EXPECT_EQ(colour().r, colour().b);
    body->setHslMode(128);
    EXPECT_EQ(colour().r, colour().b) << "grey is in the way";
    body->setGray(false);
    // With the grey gone the hue mode takes hold, and getGray answers true for it as well. The
    // same setGray(false) takes it off again.
    body->setHslMode(128);
    EXPECT_TRUE(body->getGray());
    body->setGray(false);
    EXPECT_EQ(colour(), plain);
    EXPECT_TRUE(body->getStrokeProgramState(2, {}, {64, 64}, {}));
}

TEST_F(Window, NodesMoveOverCirclesAndEllipses) {
    auto* node = add(engine::Node::create(), 10, 0);
    // Centre, half axes of 40 and 20, then a start at 90 degrees and a sweep of 180. The way leads
    // from (100, 120) over (60, 100) at half time to (100, 80).
    OvalConfig oval{{100, 100}, 40, 20, true, 90, 180};
    auto at = [node](float x, float y) { return node->getPosition().distance({x, y}) < 0.01f; };
    node->runAction(MoveOvalBy::create(1, oval));
    pass(0.3f);
    node->stopAllActions();
    // The first action was stopped halfway, which leaves the node somewhere else. This one must
    // still follow the ellipse about its own centre.
    node->runAction(MoveOvalTo::create(1, oval));
    pass(0.5f);
    EXPECT_TRUE(at(60, 100)) << node->getPositionX();
    pass(0.6f);
    EXPECT_TRUE(at(100, 80));
    node->setPosition(10, 0);
    node->runAction(CircleMoveAct::create(1, {0, 0}, 0.01f, 90));
    stage.frame(1 / 60.f);
    stage.frame(1 / 60.f);
    // The radius starts at 10 and grows by 0.1 in each of the two frames. At 90 degrees a second,
    // 2 / 60 of a second turn the node by 3 degrees.
    EXPECT_NEAR(node->getPosition().length(), 10.2f, 0.001f);
    EXPECT_NEAR(node->getPosition().angle() * 180 / 3.14159f, 3, 0.01f);
}
