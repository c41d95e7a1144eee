// Frames, pictures, texts, buttons, animations and actions as scripts make and drive them.
#include "bindings/ui/reload.h"
#include "lua/event_manage.h"
#include "role/creature_info.h"
#include "role/role_manager.h"
#include "support/scripts.h"
#include "widgets/controls/qx_normal_button.h"
#include "widgets/dialogs/message_box_ui.h"
#include "widgets/pictures/picture_sizes.h"
#include "widgets/pictures/qx_anim_node.h"
#include "widgets/pictures/qx_ui_sprite.h"

namespace {

using engine::Size;
using engine::Vec2;

// The screen is 320 x 240. The window's frame `f` is 300 x 200 and lies at (10, 20).
constexpr const char* helpers = R"(
    setmetatable(_G, {__index = QX_UI})
    emblem, button, digits, nine, fire = "6005000001", "6005200010", "6005100000", "96000100064", "7302200000"
    function open()
        LoadLuaFileForce("W", "", "")
        f = Nivra_WndCreateWnd(AttachPartent, "Frame", "90", 10, 20, 300, 200)
        WndSetAutoClose(f, false)
    end
    function pair(t) return (t.PosX or t.Pos_X or t.width) .. "," .. (t.PosY or t.Pos_Y or t.height) end
    function at(h) return pair(Nivra_WndGetPostion(h)) end
    function corner(h) return pair(WndGetPostion(h)) end
    function size(h) return pair(WndGetSize(h)) end
    function all(...) for i = 1, select("#", ...) do say((select(i, ...))) end end
    function told(first, ...) all(first == h and "h" or first, ...) end
)";

// Opens a window for each test and reads results as text. The Lua helpers let scripts call the
// QX_UI functions without a prefix. at() reads the engine's coordinates, which count from the
// bottom to the anchor, corner() those that count from the top to the upper left corner. told() is
// the usual callback: it says "h" when it is handed the widget in the global h, so a wrong sender
// shows up as a number.
class BasicWidgets : public Scripts {
protected:
    BasicWidgets() {
        widgets::readPictureSizes(sourceFolder() + "/sandbox/web/update/picinfo.txt");
        openWorld();
        // Has to be written before open(), which loads it by name.
        data.write("Script/W.lua", "W = {main = function() end}");
        run(helpers);
        run("open()");
        stage.frame();
    }

    // Each case runs in a new window and has to say what stands beside it.
    void expectAll(std::initializer_list<std::pair<const char*, const char*>> cases) {
        // open() loads the window anew, so f is fresh and widgets of the case before are gone.
        // Globals of earlier cases remain, though.
        for (const auto& [code, expected] : cases) {
            run("open()");
            EXPECT_EQ(says(code), expected) << code;
            stage.frame();
        }
    }
    // What the code says at once and in the time after it.
    std::string says(const std::string& code, float seconds = 0) {
        // With empty code just the time passes, which lets a test look at the same script twice.
        if (!code.empty()) run(code);
        // An eighth of a second has an exact binary value, so the steps add up without error. One
        // extra step makes sure that what is due at the end has happened: 1 second becomes 9
        // steps, or 1.125 seconds.
        if (seconds > 0) stage.frames(1 + std::lround(seconds / 0.125f), 0.125f);
        return heard();
    }
    template <class Kind = engine::Node>
    Kind& widget(const std::string& handle = "h") {
        // The handle may be any Lua expression. The cast to a reference throws when the widget is
        // of another kind, which fails the test instead of reading a wrong object.
        return dynamic_cast<Kind&>(*lua.GetNodeHandleID(std::stoi(value(handle))));
    }
};

TEST_F(BasicWidgets, ArePlacedInBothKindsOfCoordinates) {
    // Traced for the emblem of 96 x 96 in the frame of 300 x 200: placed by its corner at 5, 7 its
    // centre is at 5 + 48 = 53 and 200 - 7 - 48 = 145. The Nivra_ call takes 5, 7 as the centre
    // itself, so the corner lies at 5 - 48 = -43. Fractions are cut off first. The stretched frame
    // is anchored at its lower left: 200 - 7 - 72 = 121. After shrinking the emblem to 48 x 24 the
    // corner still holds: 5 + 24 = 29 and 200 - 7 - 12 = 181.
    expectAll({
        {"h = ImageCreate(f, 'a', emblem, 5.9, 7.9) all(at(h), corner(h), size(h))", "53,145 5,7 96,96"},
        {"h = Nivra_ImageCreate(f, 'a', emblem, 5.9, 7.9) all(at(h), corner(h))", "5,7 -43,145"},
        {"h = ImageCreate(f, 'a', nine, 5, 7) all(at(h), size(h), pair(WndGetWorldPostion(h)))",
         "5,121 72,72 15,141"},
        {"all(at(ButtonCreate(f, 'a', button, 5, 7)), at(Nivra_ButtonCreate(f, 'b', button, 5, 7)))",
         "55,173 5,7"},
        {"all(at(CreateStatic(f, 'a', 0, 5, 7, 100, 40)), at(Nivra_CreateStatic(f, 'b', 0, 5, 7)))",
         "5,173 5,7"},
        {"h = CreateStatic(f, 'a', 0, 5, 7, 100, 0) StaticSetText(h, 'AAA') say(WndGetPostion(h).PosY)", "7"},
        {"h = PicNumberCreate(f, 'a', digits, 0, 5, 7) all(at(h), WndGetText(h) == '')", "5,165 true"},
        {"all(corner(SlotMachinerCreate(f, 'a', digits, 10, 5, 7, 0)), SlotMachinerCreate(f, '', digits, "
         "1e9))",
         "5,7 0"},
        {"all(at(AnimNodeCreate(f, 'a', fire, 0, 5, 7)), at(AnimNodeCreate(f, 'b', '0', 0, 5, 7)))",
         "29,161 5,193"},
        {"say(at(MapAnimNodeCreate(f, 'a', fire, 0, 5, 7, '', 8, 100, 50, 50)))", "5,193"},
        {"say(at(ImageCreate(ImageCreate(f, 'a', '6999900001'), 'b', nine, 5, 7)))", "5,-79"},
        // Growing: the corner stays where it was given, otherwise the anchor.
        {"h = ImageCreate(f, 'a', emblem, 5, 7) WndSetSize(h, 48, 24) all(at(h), size(h))", "29,181 48,24"},
        {"h = Nivra_ImageCreate(f, 'a', emblem, 5, 7) WndSetScale(h, -1, 0.5) all(at(h), size(h))",
         "5,7 96,48"},
        {"h = ImageCreate(f, 'a', nine, 5, 7) WndSetSize(h, 0, -5) all(corner(h), size(h))", "5,7 1,1"},
        {"h = ImageCreate(f, 'a', emblem) WndSetScale(h, 2, 2) WndSetPostion(h, 0, 0) all(at(h), corner(h))",
         "96,104 48,48"},
        {"WndSetScale(f, 2, 2) WndSetPostion(f, 0, 0) all(at(f), size(f))", "0,40 300,200"},
        {"h = ButtonCreate(f, 'a', button) WndSetAchPoint(h, -1, 7) WndSetPostion(h, 5, 7) say(at(h))",
         "5,193"},
        {"h = ButtonCreate(f, 'a', button, 5, 7) all(WndIsPointInFrame(h, 15, 173), WndIsPointInFrame(h, "
         "115, 213), "
         "WndIsPointInFrame(h, 14.5, 190), WndPtInWindowM(h, 11, 21), WndPtInWindowM(h, 9, 21))",
         "true true false 1 0"},
    });
    // The fractions show where values are cut: from the top the touch is at 240 - 200.2 = 39.8,
    // reported as 39. Inside the frame its corner at 10, 20 is taken off, which gives 90, 180.
    lua.SetTouchPoint({100.7f, 200.2f});
    EXPECT_EQ(
        says("all(pair(Nivra_WndGetTouchPos()), pair(WndGetTouchPos()), pair(Nivra_WndGetTouchPosM(f)), "
             "pair(WndGetTouchPosM(f)), pair(WndGetScreenSize()))"),
        "100,200 100,39 90,180 90,20 320,240");
}

TEST_F(BasicWidgets, KeepWhatScriptsSet) {
    // Setters cut or limit their values: the colour 010203 is read back as 65536 + 512 + 3 =
    // 66051, an alpha of -5 as 0 and a parameter of -2.9 as -2. The number 9007199254740993 is
    // 2^53 + 1, which a double can't hold, so its odd last bit shows that a text parameter isn't
    // read as one. Switches follow Lua, where 0 counts as true, hence the gray picture and the
    // shining button.
    expectAll({
        {"h = ImageCreate(f, '', '') all(ImageGetImageID(h), ImageSetImageID(h, nine), ImageGetImageID(h), "
         "size(h))",
         "6000100143 1 6000100064 24,24"},
        {"ImageSetImageID(f, '6000100064') all(ImageGetImageID(f), size(f))", "6000100064 300,200"},
        {"ImageSetAroundImage(f, '0') say(ImageGetImageID(f))", "6000100133"},
        {"ImageSetColor(f, '#010203') ImageSetAlpha(f, -5) ImageSetGray(f, 0) "
         "all(ImageGetColor(f), ImageGetAlpha(f), ImageGetGray(f))",
         "66051 0 true"},
        {"h = ButtonCreate(f, '', button) ImageSetAlpha(h, 9) all(ImageGetAlpha(h), ImageGetColor(h), "
         "ImageSetImageID(h))",
         "255 0 1"},
        {"ImageSetParam(f, '9007199254740993x') all(WndGetParamString(f), WndFlagMask(f, 1), WndFlagMask(f, "
         "2))",
         "9007199254740993 1 0"},
        {"WndSetParam(f, -2.9) all(WndGetParam(f), ImageGetParam(f), WndFlagMask(f, -1), WndGetString(f) == "
         "'')",
         "-2 -2 0 true"},
        {R"(h = CreateStatic(f) StaticSetText(h, 'a\\nb') say(StaticGetText(h)) WndSetText(h, 'a\\nb') say(WndGetText(h)))",
         "a\nb a\\nb"},
        {"h = CreateStatic(f) StaticSetSize(h, 3, 12) say(size(h)) StaticSetFontSize(h, 20) say(size(h))",
         "5,12 5,28"},
        {"all(CreateBMStatic(f, 'a', ''), CreateBMStatic(f, 'a', 'no.fnt'), StaticSetText(LineWordCreate(f), "
         "'a'))",
         "0 0 0"},
        {"h = RichStaticCreate(f, '', 20) all(WndSetText(h, 'a'), RichStaticGetString(h), WndSetText(f, "
         "'a'))",
         "1 a 0"},
        {"h = ButtonCreate(f, '', button) ButtonSetProp(h, 2, 1, 0, button) all(WndGetVisible(h), "
         "ButtonGetShowDisable(h)) "
         "ButtonSetProp(h, 1, nil, 0, button) all(WndGetVisible(h), ButtonGetShowDisable(h))",
         "false true true false"},
        {"h = ButtonCreate(f, '', button) ButtonSetShine(h, 0) ButtonSetCheckPoint(h, 2) ButtonSetText(h, 7) "
         "all(ButtonGetShine(h), ButtonGetCheckPoint(h), WndGetText(h))",
         "true 0 7"},
        {"h = ButtonCreate(f, '', button) say(WndGetCanRevMsg(h)) WndSetCanRevMsg(h, 2) "
         "all(WndGetCanRevMsg(h), WndGetCanRevMsg(CreateStatic(f)))",
         "1 0 1"},
        {"h = WndGetParentM(f) WndSetZorder(f, 4999) WndMoveToParentTop(f) all(WndGetZorder(h), "
         "WndGetZorder(f)) "
         "WndSetWndZorder('W', 6000) WndMoveToParentTop(f) say(WndGetZorder(h))",
         "5000 0 6000"},
        {"h = WndGetParentM(f) WndSetVisible(f, false) say(WndGetVisible(h)) WndSetWndVisible('W', false) "
         "say(WndGetVisible(f))",
         "false true"},
        {"WndSetMagicUI(f, 1) say(WndGetMagicUI(f)) WndSetMagicUI(f, 2) say(WndGetMagicUI(f))", "1 0"},
    });

    // Scales come in ten-thousandths and a negative one mirrors: -5000 becomes 0.5 with the
    // picture flipped sideways, 20000 becomes 2. The angle loses its fraction.
    run("h = ImageCreate(f, '', emblem) ImageSetTransfrom(h, -5000, 20000, 45.9) WndSetTransparent(h, 256)");
    EXPECT_EQ(Vec2(widget().getScaleX(), widget().getScaleY()), Vec2(0.5f, 2));
    EXPECT_TRUE(widget().isFlippedX() && !widget().isFlippedY());
    EXPECT_EQ(widget().getRotation(), 45);
    EXPECT_EQ(widget().getOpacity(), 0);

    // Width 5 and font size 8 are both raised to 10. The second button sits in a list row, where
    // it must let touches through to what lies below it.
    run("h = ButtonCreate(f, '', button) ButtonSetSize(h, 5, 40) ButtonSetFontSize(h, 8) "
        "inRow = ButtonCreate(ImageCreate(ListAddNewItem(ListBoxCreate(f, '', 0, 0, 99, 99), '1')), '', "
        "button)");
    EXPECT_EQ(widget().getContentSize(), Size(10, 40));
    EXPECT_EQ(widget<QXNormalButton>().GetQxBtnFontSize(), 10);
    EXPECT_TRUE(widget<QXNormalButton>().isSwallowsTouches());
    EXPECT_FALSE(widget<QXNormalButton>("inRow").isSwallowsTouches());
}

TEST_F(BasicWidgets, APictureShowsThePartThatIsAskedFor) {
    // Looks for strong red, which tells the picture from what is behind it.
    const auto isDrawnAt = [&](int x, int y) { return stage.pixel(x, y).r > 200; };
    // Asks for the left half and the upper quarter. The frame's upper left corner is at (10, 220)
    // on the screen, so the drawn points are 2 and 14 pixels to the right and 2 and 7 down. The
    // points 18 to the right or 10 down lie outside the part.
    run("h = ImageCreate(f, '', '6000100073', 0, 0) ImageSetDrawRect(h, 0, 0.5, 0, 0.25)");
    stage.frame();
    EXPECT_TRUE(isDrawnAt(12, 218) && isDrawnAt(24, 213));
    EXPECT_FALSE(isDrawnAt(28, 218) || isDrawnAt(12, 210));
}

TEST_F(BasicWidgets, APictureThatIsNotThereYetKeepsItsPlaceForLater) {
    // The picture has no size yet, so its place can't be converted for good. It remembers that it
    // was given a corner and stays at 1, 200 - 2 = 198, whatever the later calls ask for.
    run("h = ImageCreate(f, '', '6999900001', 1, 2) WndSetPostion(h, 5, 7) WndSetScale(h, 1, 1)");
    EXPECT_TRUE(widget<QXUISprite>().IsWindowPos());
    EXPECT_EQ(value("at(h)"), "1,198");
}

TEST_F(BasicWidgets, FramesOpenFurtherWindowsBesideAndInsideTheirOwn) {
    // A window is known by its name, an inner one by the path "W,In". Making an inner window twice
    // under one name replaces the first, so the child count stays 1. Paths inside it are found
    // from the inner window but not from the outer frame. A list row, an unknown handle and a
    // number out of range are no parents and give 0.
    expectAll({
        {"h = WndCreateWnd(AttachPartent, 'Pop', nine, 5, 7, 100, 20) all(WndGetMainFrame('Pop') == h, "
         "at(h), size(h), "
         "WndGetMainFrame('W') == f) WndClose(h) all(WndIsLiveName('Pop'), WndIsLive(f))",
         "true 5,161 100,20 true false true"},
        {"h = WndCreateWnd(ImageCreate(f, 'a'), 'In', emblem) all(size(WndGetParentM(h)), "
         "WndGetMainFrame('W,In') == h, "
         "WndFindWindow(h, 'Frame,a,In') == h, WndFindWindow(h, '') == h, WndFindWindow(f, 'Frame,a,In'))",
         "300,200 true true true 0"},
        {"WndCreateWnd(f, 'In') h = WndCreateWnd(f, 'In') all(WndGetChildCount(f), WndGetMainFrame('W,In') "
         "== h)",
         "1 true"},
        {"say(size(WndGetParentM(WndCreateWnd(WndGetParentM(f), 'In'))))", "1024,768"},
        {"all(WndCreateWnd(ImageCreate(ListAddNewItem(ListBoxCreate(f), '1'))), WndCreateWnd(99), "
         "WndCreateWnd(1e8))",
         "0 0 0"},
        {"h = WndAddBackFrame(AttachPartent, 'Back', emblem, 300) all(at(h), ImageGetAlpha(h), "
         "WndGetZorder(h), "
         "WndFindWindow(0, 'Back') == h)",
         "160,120 255 -1 true"},
        {"h = WndAddBackFrame(WndCreateWnd(f, 'In'), 'Back', nine, 9) all(pair(WndGetWorldPostion(h)), "
         "size(h), "
         "WndFindWindow(h, 'Back') == h)",
         "0,0 320,240 true"},
    });
    // Message boxes are added directly to the scene, so looking at its own children is enough.
    const auto boxes = [&] {
        return std::ranges::count_if(stage.scene->getChildren(),
                                     [](auto& child) { return dynamic_cast<MessageBoxUi*>(child.get()); });
    };
    EXPECT_EQ(boxes(), 0);
    EXPECT_EQ(value("WndCreateWnd(ACT_ActionShowCreate())"), "0");
    // The refused parents above failed silently, while an action given as parent brings up a
    // message box besides the 0.
    EXPECT_EQ(boxes(), 1);
}

TEST_F(BasicWidgets, MoveToOtherParentsButNotIntoThemselves) {
    // Moving keeps name, place and depth, and the widget is found under its new path and no longer
    // under the old one. From then on it belongs to the new window, so closing through it closes
    // "Pop" and not "W". A move into itself or its own child is ignored, since it would cut the
    // branch off from the window.
    expectAll({
        {"a, h = ImageCreate(f, 'a'), Nivra_ImageCreate(f, 'h', '', 5, 7) WndSetZorder(h, 3) "
         "WndChangeParent(h, a) "
         "all(WndFindWindow(f, 'Frame,a,h') == h, WndFindWindow(f, 'Frame,h'), WndGetChild(a, 'h') == h, "
         "at(h), "
         "WndGetZorder(h))",
         "true 0 true 5,7 3"},
        {"h = ImageCreate(f, 'h') WndChangeParent(h, WndCreateWnd(AttachPartent, 'Pop')) WndClose(h) "
         "all(WndIsLiveName('Pop'), WndIsLiveName('W'))",
         "false true"},
        {"h = ImageCreate(f, 'h') WndChangeParent(h, ImageCreate(h)) WndChangeParent(h, h) "
         "say(WndGetParentM(h) == f)",
         "true"},
        {"h = WndCreateWnd(f, 'In') a = ImageCreate(f) WndChangeParent(WndGetParentM(h), a) WndClear(a) "
         "say(WndGetChildCount(a))",
         "0"},
    });
    // The inner window was moved below a picture that was then cleared. Its name must be free
    // again as well, not just its node gone.
    EXPECT_EQ(value("WndIsLiveName('W,In')"), "false");
}

TEST_F(BasicWidgets, OutliveTheOwnersThatTheyWereTakenFrom) {
    // Takes a menu button, a list row and a row that the list had already deleted away from their
    // owners. The height is changed afterwards: rows that the list still managed would now be 50
    // high instead of 30.
    run(R"(
        owners = ImageCreate(f)
        list, menu = ListBoxCreate(owners, '', 0, 0, 80, 99), MenuCreate(owners, '', nine, 1, 'told')
        h = MenuAddItem(menu, '', 1, '', button)
        ListBoxItemHeight(list, 30)
        listed, parked = ListAddNewItem(list, '1'), ListAddNewItem(list, '2')
        ListDeleteItem(list, '2')
        for _, widget in ipairs({h, listed, parked}) do WndChangeParent(widget, f) end
        WndSetPostion(h, 0, 0)
        ButtonSetClickLua(h, 'told')
        ListBoxItemHeight(list, 50))");
    EXPECT_EQ(says("all(size(listed), size(parked)) WndClear(owners)", 0.125f), "80,30 80,30");
    // The owners are destroyed by now. The tap lands on the button in its new place, and its click
    // must work without the menu that made it.
    EXPECT_EQ(says("all(IsTextureExists(list), IsTextureExists(menu), size(parked)) WndTouchPos(50, 200)"),
              "false false 80,30 h");
}

TEST_F(BasicWidgets, WhatIsClearedOrReplacedIsGone) {
    // The picture lies two levels deep, inside a page, so clearing the outer widget has to reach
    // it through the page.
    run("pages = PageViewCreate(f, 'p', 0, 0, 99, 99) h = ImageCreate(PageViewAddPage(pages, 'a'), 'b') "
        "WndClear(pages)");
    stage.frame();
    EXPECT_EQ(says("all(IsTextureExists(h), WndFindWindow(f, 'Frame,p,a,b'))"), "false 0");

    run("function stale() say('stale') end");
    // Three ways for the inner window to go: replaced by one of the same name, cleared with the
    // frame, or lost when the outer window loads anew.
    for (const char* removal : {"", "WndClear(f)", "open()"}) {
        run("QX_SYS.P_EventListener(WndCreateWnd(f, 'In'), 'E', 'stale') " + std::string(removal) +
            " h = WndCreateWnd(f, 'In')");
        stage.frame();
        // The listener belonged to the old window. If it outlived it, or passed to the new one of
        // the same name, "stale" would be heard before "true".
        raiseLuaEvent("E", "");
        EXPECT_EQ(says("say(WndIsLive(h))"), "true") << removal;
    }
}

// Their owners go on without them.
TEST_F(BasicWidgets, ItemsPagesAndChoicesMayBeRemovedByAnAction) {
    // The action removes each part behind its owner's back, without a call to list, tree, tabs,
    // group or menu.
    run(R"(
        list, tree, tabs = ListBoxCreate(f), TreeCreate(f), TabCreate(f, '', nine, 99, 99)
        group, menu = RadioBtnCreate(f), MenuCreate(f, '', nine, 1)
        TreeCreateMenu(tree, button, 'a', 1)
        TabAddOnePage(tabs, 'a', button)
        parts = {ListAddNewItem(list, '1'), ListAddRadioBtn(list, button, '2'), TreeAddNewItem(tree, 1, '1'),
                 TabGetBtn(tabs, 0), TabAddOnePage(tabs, 'b', button), RadioBtnAdd(group, '', button),
                 MenuAddItem(menu, '', 1, '', button)}
        for _, part in ipairs(parts) do ACT_RunAction(part, ACT_ActioRemoveCreate()) end)");
    // Gives the actions time to run and the removed parts time to be destroyed before the owners
    // are used again.
    stage.frames(3);
    // Each owner is now made to walk over or select what it once held. A pointer kept to a removed
    // part would be used here, and the lookups have to answer 0.
    EXPECT_EQ(says(R"(
        ListUpdateItem(list) ListSetCurSelIndex(list, 0) TreeUpdateItem(tree) TreeSetItemAct(tree, 1, '1')
        TabChangePage(tabs, 1) TabChangePage(tabs, 0) TabAddOnePage(tabs, 'c', button)
        RadioBtnSetSelect(group, 0) MenuAddItem(menu, '', 2, '', button)
        all(ListGetItem(list, '1'), TreeGetItemCount(tree, 1), RadioBtnGetRadioWithIndex(group, 0),
            MenuGetItem(menu, 1))
        ListBoxClear(list) TreeDeleteAll(tree, true))"),
              "0 0 0 0");
    // Updates that the calls above put off run now, after list and tree have been emptied.
    stage.frame();
}

TEST_F(BasicWidgets, ClipsCutOffThePictureButNoTouch) {
    // The tap at (160, 170) on the screen is (150, 150) in the frame, the centre of the button,
    // because the Nivra_ call places it by its centre. An area of 30 x 30 is smaller than the
    // button of 100 x 40, yet the click arrives.
    run("function tapIn(clip) h = Nivra_ButtonCreate(clip, '', button, 150, 150) ButtonSetClickLua(h, "
        "'told') "
        "WndTouchPos(160, 170) end");
    expectAll({
        {"c = ClippingCreate(f, '', 1, true) ClippingAddArea(c, 150, 150, 30) tapIn(c)", "h"},
        {"c = ClippingCreate(f, '', 1, false) ClippingSetArea(c, 30, 30) tapIn(c)", "h"},
        {"tapIn(PicClippingCreate(f, '', emblem, false))", "h"},
    });
}

// As a tutorial does, which taps for the player.
TEST_F(BasicWidgets, AClickMayTapElsewhere) {
    // The first button's script taps the second one. The inner tap runs to its end before
    // WndTouchPos returns, so "h" is heard before "relayed", and the outer tap must still finish
    // properly afterwards.
    EXPECT_EQ(
        says("function relay() WndTouchPos(200, 200) say('relayed') end "
             "ButtonSetClickLua(ButtonCreate(f, '', button), 'relay') "
             "h = ButtonCreate(f, '', button, 150, 0) ButtonSetClickLua(h, 'told') WndTouchPos(50, 200)"),
        "h relayed");
}

TEST_F(BasicWidgets, CallTheirScriptsFunctions) {
    // One tap gives two calls, one when the finger goes down and one for the click.
    EXPECT_EQ(
        says("h = ButtonCreate(f, '', button) ButtonSetTouchBeginLua(h, 'told') ButtonSetClickLua(h, 'told') "
             "WndTouchPos(50, 200)"),
        "h h");
    // The link hands over its handle and the text it was given as last argument.
    EXPECT_EQ(says("h = LineWordCreate(f, '', 20, 0, 0, 'abc', 1, 'told', 'x') WndTouchPos(20, 30)"), "h x");
    // A click on the frame is reported with the handle of its window, which is why h is the parent
    // here. The second tap comes after messages were switched off and stays silent.
    EXPECT_EQ(says("h = WndGetParentM(f) WndClick(f, 'told') WndTouchPos(250, 100) WndSetCanRevMsg(f, 0) "
                   "WndTouchPos(250, 100)"),
              "h");

    // 90061 seconds are 86400 + 3600 + 60 + 1. The clock is stopped at once, so two seconds later
    // it has neither moved nor called back.
    EXPECT_EQ(
        says("h = CreateStatic(f) StaticSetTime(h, 90061, 0, 'told') say(WndGetText(h)) StaticStopTime(h)",
             2),
        "1天 01:01:01");
    // Reset to one second it runs again and reports its end to the function given at the start.
    EXPECT_EQ(says("say(WndGetText(h)) StaticResetTime(h, 1)", 1.25f), "1天 01:01:01 h");
    EXPECT_EQ(says("h = PicNumberCreate(f, '', digits) PicNumberSetTime(h, 0, 1, 'told')", 1.25f), "h");
    // The speed of 0 comes after 1000 and would keep the wheel from arriving if it were taken
    // over. The callback gets the handle and the final number.
    EXPECT_EQ(
        says("h = SlotMachinerCreate(f, '', digits, 3) SlotMachinerSetStartAndEnd(h, 0, 2) "
             "SlotMachinerSetSpeed(h, 1000) SlotMachinerSetSpeed(h, 0) SlotMachinerSetCallBack(h, 'told') "
             "SlotMachinerPlay(h)",
             1),
        "h 2");

    // The fire's 8 frames take 0.72 seconds.
    EXPECT_EQ(
        says("h = AnimNodeCreate(f, '', fire, 2, 0, 0, 'told') AnimNodeCreate(f, '', fire, 0, 0, 0, 'told')",
             1),
        "");
    // Two rounds take 1.44 seconds. The call above covers 1.125 of them, this one goes up to 2.25.
    // The second animation has a count of 0, repeats without end and so never calls back.
    EXPECT_EQ(says("", 1), "h");
    // There is no picture "0", so the animation and its callback stay as they were, and playing
    // again reports through the old function.
    EXPECT_EQ(says("AnimNodePlayAnim(h, '0', 1, 'other') AnimNodePlayAgain(h)", 2), "h");
    // Each half second becomes 5 steps, or 0.625 seconds, so the end falls between 0.625 and 1.25
    // seconds.
    EXPECT_EQ(says("h = Nivra_MapAnimNodeCreate(f, '', '6005100030', 1, 0, 0, 'told', 8, 100)", 0.5f), "");
    EXPECT_EQ(says("", 0.5f), "h");
    // A callback that fails would merely be missing from the text, so errors are asked for
    // separately.
    EXPECT_EQ(script.getLastError(), "");
}

TEST_F(BasicWidgets, AnimationsPreviewTheLooksOfCreatures) {
    const std::string look = RoleManager::getInstance().getCreatureInfo(3001).AnimaterFileName;
    // The last two arguments become part of the picture's name: 3 and 5 give "03500", 12 and 1
    // give "12100". The number before them chooses the part of the creature to show.
    run("h = AnimNodeCreate(f) AnimNodePlayMonsterAnim(h, 3001, 9, 3, 5)");
    EXPECT_EQ(widget<QXAnimNode>().strGetImageName(), look + "03500");
    run("AnimNodePlayMonsterAnim(h, 3001, 0, 12, 1) AnimNodePlayMonsterAnim(h, 3001, 2, 0, 0)");  // it has no
                                                                                                  // wings
    EXPECT_EQ(widget<QXAnimNode>().strGetImageName(), look + "12100");
}

TEST_F(BasicWidgets, ActionsServeOnce) {
    // step() defines a global function that says its own name and returns an action that calls it,
    // so the order of the words is the order in which the actions ran.
    run("function step(word) _G[word] = function() say(word) end return ACT_ActionCallFuncCreate(word) end "
        "h = ImageCreate(f, '', emblem)");
    // The cases share h and x and build on each other, so their order counts. A sequence ends at
    // the first 0 and needs more than one action, so the first fails and leaves x usable. The
    // second uses x up although it stands behind the 0. Handles that are no actions are skipped.
    // Running a new action replaces the one before it, even before that has begun. The move by
    // 10.9 is cut to 10: 5, 7 becomes 15, 27. WndDelItem removes a widget just for the exact key
    // its callback got.
    const std::pair<const char*, const char*> cases[] = {
        {"x = step('a') say(ACT_ActionSequenceCreate(x, 0, step('b'))) ACT_RunAction(h, x)", "0 a"},
        {"x = step('c') ACT_RunAction(h, ACT_ActionSequenceCreate(step('a'), step('b'), 0, x)) "
         "ACT_RunAction(f, x)",
         "a b"},
        {"ACT_RunAction(h, ACT_ActionSpawnCreate(step('a'), x, f, step('b'))) say(IsTextureExists(f))",
         "true a b"},
        {"ACT_RunAction(h, step('a')) ACT_RunAction(h, step('b')) ACT_RunAction(h, f)", "b"},
        {"x = step('a') all(ACT_EaseSineInCreate(x), ACT_ActionForeverCreate(f)) ACT_RunAction(h, x)",
         "0 0 a"},
        {"ACT_RunAction(h, ACT_ActionForeverCreate(ACT_ActionSequenceCreate(ACT_ActionDelayTimeCreate(0.4), "
         "step('a'))))",
         "a a"},
        {"ACT_RunAction(h, ACT_EaseExponentialOutCreate(ACT_ActionWndMoveToCreate(0.5, 5, 7, h)))", ""},
        {"say(corner(h)) ACT_RunAction(h, ACT_ActionMoveByCreate(0.5, 10.9, 20))", "5,7"},
        {"say(corner(h)) function gone(key) ACT_StopAction(h) WndDelItem(key + 64) say(WndGetChildCount(f)) "
         "end "
         "ACT_RunAction(h, ACT_ActioRemoveCreate('gone'))",
         "15,27 1"},
        {"say(IsTextureExists(h)) h = ImageCreate(f) function gone(key) WndDelItem(key) "
         "say(WndGetChildCount(f)) end "
         "ACT_RunAction(h, ACT_ActioRemoveCreate('gone'))",
         "false 0"},
    };
    for (const auto& [code, expected] : cases) EXPECT_EQ(says(code, 1), expected) << code;
}

TEST_F(BasicWidgets, ActionsDontStopAWindowsOpeningOrClosing) {
    // WndSetMagicUI makes the window grow when it opens, which is an action of its own on the same
    // frame.
    data.write("Script/Flashing.lua", R"(
        Flashing = {}
        function Flashing.main()
            h = Nivra_WndCreateWnd(AttachPartent, "Frame", "90", 10, 20, 300, 200)
            WndSetMagicUI(h, 1)
        end)");
    // Running an action normally replaces the current one, and stopping ends it. Either would
    // freeze a half-open window, or keep a closing one from ever being removed.
    const std::pair<std::string, const char*> cases[] = {
        {"ACT_RunAction(h, ACT_ActionMoveByCreate(0.5, 10, 0))", "20,20"},
        {"ACT_StopAction(h) ACT_StopAction(WndGetParentM(h))", "10,20"},
        {"ACT_RunAction(h, ACT_ActionScaleToCreate(0.5, 1))", "10,20"},
    };
    for (const auto& [code, place] : cases) {
        run("LoadLuaFileForce('Flashing', '', '')");
        // Confirms that the window is still at the start of its growth, since otherwise the code
        // below would interrupt nothing.
        ASSERT_EQ(widget().getScale(), 0.25f);
        says(code, 1);
        EXPECT_EQ(widget().getScale(), 1) << code;
        EXPECT_EQ(value("at(h)"), place);
        // The same interference while closing. The window must be gone afterwards, because its
        // removal waits for the end of that movement.
        says("WndClose(h) " + code, 1);
        EXPECT_EQ(value("IsTextureExists(h)"), "false") << code;
    }
}

TEST_F(BasicWidgets, OneSpotlightShinesAtATime) {
    // The second spotlight replaces the first, whose callback is never heard. Its place is the
    // centre of the button counted from the top of the screen: 10 + 50 = 60, and 240 - (20 + 200 -
    // 20) = 40.
    EXPECT_EQ(says("first = FlashMan_GuideRect(300, 0.5, 'told', 30, 40, 4, 40) "
                   "say(pair(FlashMan_GuideGetNodePos(first))) "
                   "h = FlashMan_GuideNode(100, 0.5, 'told', ButtonCreate(f, '', button))",
                   1),
              "30,40 h 60 40");
    // The spotlight stays after its callback, far above other widgets, and doesn't count as a
    // window.
    EXPECT_EQ(
        says("all(IsTextureExists(first), pair(FlashMan_GuideGetNodePos(h)), WndIsLive(h), WndGetZorder(h))"),
        "false 60,40 false 10000");
}

TEST_F(BasicWidgets, AScriptMayCloseItsWindowAndThenFailInsideACall) {
    // The function closes the window that holds the slot it was called for and then raises an
    // error, so the call has to return through a widget that its own script gave up.
    run("h = ItemCtrlCreate(f, 'slot', '', 0, 0, 60, 60) WndRegistScript(h, 4, 'put') "
        "function put(slot) WndClose(slot) error('broken') end");
    stage.frame();  // from here on only the window holds the slot
    // The calling script isn't broken off by the error in the callback: it goes on and finds
    // window and slot gone.
    EXPECT_EQ(says("ItemCtrlDoPutLua(h) all('goes on', WndIsLiveName('W'), IsTextureExists(h))"),
              "goes on false false");
    EXPECT_THAT(script.getLastError(), testing::HasSubstr("broken"));
    stage.frames(2);
    // After the error and the removal a new window opens under the same name, so nothing of the
    // old one was left half closed.
    EXPECT_EQ(says("open() say(WndIsLive(f))"), "true");
}

TEST_F(BasicWidgets, AChatCommandRunsAWindowsScriptAnew) {
    // main repeats its arguments, which shows what a command hands over.
    data.write("Script/W.lua", "W = {main = function(...) say('new') all(...) end}");
    data.write("Outside.lua", "say('outside')");
    // A command without a function, one with a blank before it and ordinary chat are all refused,
    // and the open window stays untouched.
    for (const char* text : {"~LUAUI=W,W", " ~LUAUI=W,W,W.main", "hello"})
        EXPECT_FALSE(DoNewLua(text)) << text;
    EXPECT_EQ(value("WndIsLive(f)"), "true");

    // The fields are window, script, function and an optional argument. A fifth field voids the
    // argument, so main hears none. A script that doesn't exist is no obstacle when the function
    // is already known, as with "all". The native function say isn't called, and a path that
    // leaves the script folder isn't loaded, so "outside" is never heard.
    const std::pair<const char*, const char*> cases[] = {
        {"W,W,W.main", "new"},      {"W,W,W.main,7", "new 7"}, {"W,W,W.main,1,2", "new"},
        {"W,all,all,kept", "kept"}, {"W,W,say,native", ""},    {"W,../Outside,W.main", "new"},
    };
    for (const auto& [fields, expected] : cases) {
        // True means that the text was taken as a command, even when no function ran.
        EXPECT_TRUE(DoNewLua(std::string("~LUAUI=") + fields));
        EXPECT_EQ(heard(), expected) << fields;
    }
    // The commands closed the window, and this main opens no new one.
    EXPECT_EQ(value("WndIsLiveName('W')"), "false");
}

}  // namespace
