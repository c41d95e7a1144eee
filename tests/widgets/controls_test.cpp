/*
 * Puts labels, bars, check boxes and edit boxes on a small scene, feeds them time, touches and
 * text, and checks what they show and what they tell the scripts. The callbacks are Lua functions
 * that end in `say`; heard() returns what was said and forgets it, so a check covers only what
 * happened since the one before. The last test counts memory, to show that closed windows are
 * released whole.
 */
#include <malloc.h>

#include "engine/actions.h"
#include "widgets/controls/qx_edit_box.h"
#include "widgets/controls/qx_lua_progress.h"
#include "widgets/controls/qx_normal_check_box.h"
#include "widgets/cpp_lua.h"
#include "widgets/pictures/qx_lua_scale9_sprite.h"
#include "widgets/qx_layer.h"
#include "window.h"

TEST_F(Window, TimesReadAsPlayersSayThem) {
    struct Case {
        int format, seconds;
        const char* text;
    };
    engine::Ref<QXLabel> label = QXLabel::create(false);
    label->SetTime(0, "");
    // 90061 is 86400 + 3600 + 60 + 1, one of each unit. Format 0 shows them all, format 1 the bare
    // seconds, and format 2 just the largest unit with the rest cut off, so 61 seconds are 1 M. In
    // formats 0 and 2 a negative time gives the sign for endless.
    for (const Case& each :
         {Case{0, 90061, "1天 01:01:01"}, Case{0, 59, "00:00:59"}, Case{0, -5, "∞"}, Case{1, 90061, "90061"},
          Case{2, 90061, "1 D"}, Case{2, 7200, "2 H"}, Case{2, 3600, "1 H"}, Case{2, 61, "1 M"},
          Case{2, 59, "59 S"}, Case{2, -5, "∞"}, Case{9, 5, "∞"}}) {
        label->ShowType(each.format);
        // The sign is put there beforehand, so the case also holds when ShowChangeTime leaves the
        // text as it is.
        if (each.format == 9) label->setString("∞");
        label->ShowChangeTime(each.seconds);
        EXPECT_EQ(label->getString(), each.text) << each.format << ": " << each.seconds;
    }
}

TEST_F(Window, ACountdownEndsOnce) {
    auto* label = add(QXLabel::create(false), 100, 100);
    label->SetTime(0, "say");
    pass(2);
    EXPECT_EQ(heard(), "") << "none to count";
    label->SetTime(3, "say");
    EXPECT_EQ(label->getString(), "00:00:03");
    pass(2.05f);
    EXPECT_EQ(label->getString(), "00:00:01");
    label->StopTime();
    pass(3);
    EXPECT_EQ(label->getString(), "00:00:01");
    label->PlayAgain();
    // One second was left, so five run well past the end; a callback that fired again would be
    // heard as a second 0.
    pass(5);
    EXPECT_EQ(label->getString(), "00:00:00");
    EXPECT_EQ(heard(), "0") << "the handle of a label that no script knows";
}

// The size that a text names is that of its letters, whichever font has them.
TEST_F(Window, BothFontsAreAsLarge) {
    auto* own = add(QXLabel::create(false), 0, 0);
    auto* system = add(QXLabel::create(true), 0, 0);
    for (QXLabel* label : {own, system}) {
        label->setFontSize(24);
        label->setString("游戏");
    }
    EXPECT_EQ(own->getContentSize(), system->getContentSize());
    own->setPosition(100, 100);
    // Two letters of 24 are 48 wide, so the text begins 24 to the left of its middle at 100. A
    // touch 7 beyond that edge still counts, one 9 beyond doesn't.
    EXPECT_TRUE(own->hitText({100 - 24 - 7, 100}));
    EXPECT_FALSE(own->hitText({100 - 24 - 9, 100}));
    own->setVisible(false);
    EXPECT_FALSE(own->hitText({100, 100}));
}

TEST_F(Window, ALabelKnowsWhatItCanShowAndWhereItMayBreak) {
    QXLabel* label = QXLabel::create(false);
    EXPECT_TRUE(label->CheckString("青衫客 99"));
    // U+0378 is assigned to no character, so a font has nothing to show for it.
    EXPECT_FALSE(label->CheckString("a\u0378"));
    label->setFontSize(20);
    label->setDimensions({61, 0});
    label->setString("一二三，四");
    // Three characters of 20 fit into 61, but the comma may not begin a line, so the third
    // character goes down with it. Index 4 then stands after two characters, at 40; a comma alone
    // would put it at 20.
    EXPECT_NEAR(label->getPen(4).x, 40, 1) << "the comma takes a character along";
}

TEST_F(Window, ABarShowsItsShare) {
    struct Case {
        int64_t current, maximum;
        int percent;
    };
    auto* bar = add(QXNormalLuaProgress::create("6005000003", "6005000002", 100, 20, 1), 160, 120);
    auto* shining = add(QXAdvLuaProgress::create("6005000003", "6005000011", 15, 5, 1), 160, 60);
    // The share is cut, not rounded, and kept between 0 and 100; a maximum of 0 counts as full. 29
    // of 100 catches a calculation in floating point, where 0.29 * 100 falls just short of 29 and
    // would be cut to 28.
    for (const Case& each : {Case{2, 3, 66}, Case{29, 100, 29}, Case{5, 3, 100}, Case{-4, 3, 0},
                             Case{1, 0, 100}, Case{1, 1000000, 0}}) {
        bar->SetProgressPercent(each.current, each.maximum);
        shining->SetProgressPercent(each.current, each.maximum);
        EXPECT_EQ(bar->GetProgressPercent(), each.percent) << each.current << " of " << each.maximum;
        EXPECT_EQ(shining->GetProgressPercent(), each.percent) << each.current << " of " << each.maximum;
    }
    EXPECT_EQ(shining->getContentSize(), (engine::Size{20, 10}));
    bar->SetProgressPercent(1, 2);
    stage.frame();
    // The bar is 100 wide around x = 160, from 110 to 210. Half full it ends at 160, so 140 is lit
    // and 180 is dark.
    EXPECT_GT(stage.pixel(140, 120).r, 100);
    EXPECT_LT(stage.pixel(180, 120).r, 60);
    bar->RunProgress(engine::ProgressFromTo::create(1, 100, 0));
    pass(0.5f);
    EXPECT_NEAR(bar->GetProgressPercent(), 50, 11);
    EXPECT_FALSE(QXNormalLuaProgress::create("60050", "0", 1, 1, 1));
}

TEST_F(Window, ACheckBoxIsTickedByItsTextAndWhatIsLinked) {
    auto* box = add(QXNormalCheckBox::create(), 50, 100);
    box->LoadByPIR("6002900017", "6002900019", "6002900020", "6002900020", "6002900020");
    box->SetText("今天不再提示", 20, {});
    box->SetLuaClickEvent("ticked");
    auto* linked = add(QXUISprite::create("6002900022"), 250, 200);
    box->SetLinkNode(linked);
    LuaControl::GetInstance()->DoLuaDataInfo("function ticked(handle, on) say(on) end");
    // The box, its text and the linked picture all toggle the same state, hence on, off, on.
    touch({{50, 100}});
    touch({{120, 100}});
    touch({{250, 200}});
    EXPECT_EQ(heard(), "1 0 1");
    box->setSelected(false);
    touch({{50, 100}, {50, 200}});
    EXPECT_EQ(heard(), "") << "set by code, or left in time";
    linked->removeFromParent();
    pass(0.1f);
    touch({{250, 200}});
    EXPECT_EQ(heard(), "");
}

TEST_F(Window, TypedNumbersStayInTheirRange) {
    auto* edit = add(QXEditBox::create({100, 30}, nullptr), 100, 100);
    edit->SetLuaClickEvent("clicked");
    edit->SetLuaTextChangeEvent("changed");
    LuaControl::GetInstance()->DoLuaDataInfo(
        "function clicked(handle, text) say('click' .. text) end function changed(handle, text) say(text) "
        "end");
    const auto type = [&](const char* text) {
        edit->setText(text);
        pass(0.5f);
        return heard();
    };
    touch({{100, 100}});
    EXPECT_EQ(heard(), "click");
    EXPECT_EQ(type("150"), "150");
    EXPECT_EQ(type("150"), "");
    edit->SetCheckNum(true, 1, 99);
    EXPECT_EQ(type("1500"), "99");
    EXPECT_EQ(edit->getText(), "99");
    EXPECT_EQ(type(""), "1");
    // A corrected text is reported again even when the correction gives the same 1 as before.
    EXPECT_EQ(type("abc"), "1");
    // Twenty nines are more than 64 bits can hold, and must still end at the upper limit.
    EXPECT_EQ(type("99999999999999999999"), "99");
}

TEST_F(Window, AThousandWindowsLeaveNothingBehind) {
    engine::Renderer::getInstance().setDrawing(false);  // its driver takes and gives back memory as it likes
    const auto openAndClose = [this] {
        auto* window = add(QXLayer::create(), 0, 0);
        auto* frame = QXLuaScale9Sprite::create();
        frame->loadPIR("6000100064");
        frame->setSizeEx({200, 100});
        frame->joinWindow(*window, "frame");
        auto* picture = QXUISprite::create("6005000001");
        picture->setTouchLua("say");
        picture->joinWindow(*frame, "picture");
        auto* time = QXLabel::create(false);
        time->joinWindow(*frame, "time");
        // Still counting when the window goes, so a running countdown must not keep its label
        // alive.
        time->SetTime(100, "say");
        auto* edit = QXEditBox::create({100, 30}, nullptr);
        edit->SetLuaTextChangeEvent("say");
        edit->joinWindow(*frame, "edit");
        auto* box = QXNormalCheckBox::create();
        box->LoadByPIR("6002900017", "6002900019", "6002900020", "6002900020", "6002900020");
        box->SetString("记住");
        box->joinWindow(*frame, "box");
        QXNormalLuaProgress::create("6005000003", "6005000002", 100, 20, 1)->joinWindow(*frame, "bar");
        stage.frame();
        const int handle = picture->getThisHandleID();
        window->removeFromParent();
        stage.frame();
        EXPECT_FALSE(CppLua::getInstance().GetNodeHandleID(handle));
    };
    for (int i = 0; i < 1000; ++i) openAndClose();  // lists and tables take their room
    const size_t before = mallinfo2().uordblks;
    for (int i = 0; i < 1000; ++i) openAndClose();
    EXPECT_LT(mallinfo2().uordblks, before + 16000) << "less than the smallest block for each";
}
