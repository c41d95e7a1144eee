// Lists, trees, tabs and pages under fingers and under scripts.
#include "widgets/controls/qx_button_ex.h"
#include "widgets/controls/qx_menu.h"
#include "widgets/controls/qx_normal_button.h"
#include "widgets/controls/qx_normal_check_box.h"
#include "widgets/controls/qx_radio_button.h"
#include "widgets/cpp_lua.h"
#include "widgets/dialogs/qx_flash_man_layer.h"
#include "widgets/lists/qx_page_view.h"
#include "widgets/lists/qx_scroll_frame.h"
#include "widgets/lists/qx_tab_frame_ui.h"
#include "widgets/lists/qx_tree_frame.h"
#include "widgets/pictures/qx_ui_sprite.h"
#include "widgets/qx_layer.h"
#include "window.h"

using engine::Size;
using engine::Vec2;

// The touches and expected places below are worked out from these picture sizes, so other pictures
// would move them off their targets.
constexpr const char *tab = "6005200010", *header = "6005200020";  // 100 x 40 and 236 x 40

// A list from (50, 50) to (170, 150), with rows 20 high.
class Lists : public Window {
protected:
    Lists() {
        overhear({"tap", "double", "empty", "outside", "button"});
        list->setVisible(true);
        list->SetItemHeight(20);
        // Number 0 reports a tap on a row, 1 a second tap soon after another, and 11 a tap where
        // no row is.
        for (const auto& [event, function] : {std::pair{0, "tap"}, {1, "double"}, {11, "empty"}})
            CppLua::getInstance().SetNodeTouchLua(list, event, function);
    }
    // Keys run 10, 20, 30 and so on, so the item with index i has the key (i + 1) * 10.
    void fill(int count) {
        for (int key = 1; key <= count; ++key) list->AddItem(key * 10);
        list->UpdateNodeFrame(true);
    }
    // Zero is the top, and the value grows towards the end, which is the height of all rows less
    // the frame's 100.
    float position() const { return list->GetCurPos().y; }
    std::string shownKeys() const {
        std::string keys;
        // The loop relies on GetItemWithIndex giving null past the last item.
        for (int i = 0; const QXListNode* item = list->GetItemWithIndex(i); ++i) {
            if (item->isVisible()) keys += (keys.empty() ? "" : " ") + std::to_string(item->GetKey());
        }
        return keys;
    }
    // Moves the game clock without running a frame, so that the time between two touches changes
    // while nothing is animated.
    void wait(int milliseconds) { base::setGameTime(base::gameTime() + milliseconds); }

    // Made before the constructor's body runs, which already sets the list up. The reference keeps
    // the list alive even when a test takes it out of the scene.
    engine::Ref<QXScrollFrame> list = add(QXScrollFrame::create({120, 100}), 50, 50);
};

TEST_F(Lists, KeepTheOrderOfAddingAndUseRemovedItemsAgain) {
    for (int key : {30, 10, 20}) list->AddItem(key)->addChild(engine::Node::create());
    EXPECT_EQ(shownKeys(), "30 10 20");
    QXListNode* removed = list->GetItem(10);
    list->SetSelItem(10);
    EXPECT_EQ(heard(), "tap:1,10,10");
    list->DelItem(10);
    EXPECT_EQ(list->GetCurSelKey(), -1);
    EXPECT_EQ(list->AddItem(30), list->GetItemWithIndex(0)) << "a key that is there takes no parked item";
    // The deleted item was parked and comes back under the new key, at the end of the order and
    // without its old child.
    EXPECT_EQ(list->AddItem(5), removed);
    EXPECT_EQ(removed->getChildrenCount(), 0u);
    EXPECT_EQ(shownKeys(), "30 20 5");
    EXPECT_EQ(list->GetCurMaxKey(), 30);

    // An unknown key is still remembered as the selection, but it has no index and isn't reported
    // to the script.
    list->SetSelItem(77);
    EXPECT_EQ(list->GetCurSelKey(), 77);
    EXPECT_EQ(list->GetSelItemIndex(), -1);
    // Only the indices 0 to 2 exist here, so both calls must do nothing.
    list->SetSelItemWithIndex(3);
    list->DelItemWithIndex(-1);
    EXPECT_EQ(heard(), "");
    EXPECT_FALSE(list->GetItemWithLine(3) || list->GetItemWithLine(-1) || list->GetItem(77));

    // Without recycling, items are handed out again with their children still on them, and the
    // caller has to deal with those.
    list->SetDelRecycle(false);
    list->ReleaseAllItem();
    EXPECT_EQ(list->GetCurMaxKey(), 0);
    EXPECT_EQ(list->AddItem(1)->getChildrenCount(), 1u) << "as the chat wants it";
}

TEST_F(Lists, LayOutColumnsAndShowTheSelection) {
    list->SetColumnCount(3);
    list->SetItemHeight(40);
    fill(7);
    // Seven items in three columns need three lines, the last holding one item.
    EXPECT_EQ(list->GetLineCount(), 3);
    EXPECT_EQ(list->GetItemWithLineAndColumn(1, 2)->toWorld({}), Vec2(130, 70));
    EXPECT_EQ(list->GetItemWithLine(2)->toWorld({}), Vec2(50, 30));
    list->SetSelItemWithIndex(5);
    EXPECT_EQ(list->GetSelItemColumn(), 2);
    stage.frame();
    const engine::Color4 plain = stage.pixel(60, 90);
    EXPECT_NE(stage.pixel(150, 90), plain);
    EXPECT_EQ(stage.pixel(150, 115), plain);

    list->SetSelItemWithIndex(6);
    stage.frame();
    EXPECT_NE(stage.pixel(60, 55), plain);
    // The row reaches from 30 to 70 but the frame ends at 50, so its lower part must stay black.
    EXPECT_EQ(stage.pixel(60, 45), engine::Color4(0, 0, 0, 255)) << "cut off at the frame";

    list->SetLockDown(true);
    list->UpdateNodeFrame(true);
    // Three lines of 40 make 120, which is 20 more than the frame shows.
    EXPECT_EQ(position(), 20);
    EXPECT_TRUE(list->IsInDown() && list->IsHightThanFrame());
    list->ReleaseAllItem();
    list->UpdateNodeFrame(false);
    EXPECT_EQ(position(), 0);
    EXPECT_FALSE(list->IsHightThanFrame());
}

// GetCurSelKey also gives -1 when nothing is selected, so a real row with that key must not be
// taken for no selection.
TEST_F(Lists, SelectARowWhoseKeyIsMinusOne) {
    for (int key : {5, -1}) list->AddItem(key);
    list->UpdateNodeFrame(true);
    const auto isBoxed = [&] {
        stage.frame();
        // The second row covers 110 to 130, so 120 lies in it and 100 below both rows; the two
        // differ only while that row is marked.
        return stage.pixel(100, 120) != stage.pixel(100, 100);
    };
    list->SetSelItemWithIndex(0);
    EXPECT_FALSE(isBoxed());
    list->SetSelItemWithIndex(1);
    EXPECT_TRUE(isBoxed());
    list->SetSelItem(5);
    list->SetSelItem(-1);
    EXPECT_TRUE(isBoxed());
    // Chosen by key, the row with -1 is reported with index -1, though its real index is 1 and it
    // is marked.
    EXPECT_EQ(heard(), "tap:0,5,5 tap:1,-1,-1 tap:0,5,5 tap:-1,-1,-1");
}

TEST_F(Lists, HideWhatIsOutOfView) {
    fill(25);
    list->SetMovePos({0, 40});
    // The view covers 40 to 140. Key 20 ends exactly at 40 and still counts, and below the view
    // one more row height is kept, up to key 90, which starts at 160.
    EXPECT_EQ(shownKeys(), "20 30 40 50 60 70 80 90");
    list->SetMovePos({0, 41});
    EXPECT_EQ(shownKeys(), "30 40 50 60 70 80 90");
    input.touchBegan(1, {100, 60});
    input.touchMoved(1, {100, 220});
    // The finger goes up by 160, from position 41 to 201, and rows are shown and hidden during the
    // move, not just after its end.
    EXPECT_EQ(shownKeys(), "110 120 130 140 150 160 170") << "under the finger";
}

TEST_F(Lists, TellTapsFromDrags) {
    fill(3);
    const struct {
        int pause;
        std::vector<Vec2> way;
        const char* said;
    } cases[] = {
        {1000, {{60, 140}}, "tap:0,10,10"},        {250, {{60, 120}}, "double:1,20,20"},
        {251, {{60, 120}}, "tap:1,20,20"},         {1000, {{60, 51}, {160, 100}}, "tap:2,30,30"},
        {1000, {{60, 51}, {60, 101}}, ""},         {1000, {{60, 60}}, "empty:"},
        {1000, {{60, 140}, {300, 140}}, "empty:"}, {1000, {{300, 140}}, ""},
    };
    for (const auto& [pause, way, said] : cases) {
        wait(pause);
        touch(way);
        EXPECT_EQ(heard(), said) << way.back().x << ',' << way.back().y;
    }
    // Taps on empty space leave the last selection as it was.
    EXPECT_EQ(list->GetCurSelKey(), 30);

    CppLua::getInstance().SetNodeTouchLua(list, 13, "outside");
    // A touch belongs to where it began, so sliding onto a row afterwards selects nothing.
    touch({{300, 140}, {60, 140}});
    EXPECT_EQ(heard(), "outside:");
    list->SetCanTouch(false);
    touch({{60, 140}});
    EXPECT_EQ(heard(), "");
}

TEST_F(Lists, FlingAndComeBack) {
    fill(25);  // the end is at 400
    auto drag = [&](float by, int milliseconds) {
        input.touchBegan(1, {100, 100});
        wait(milliseconds);
        input.touchMoved(1, {100, 100 + by});
        input.touchEnded(1, {100, 100 + by});
    };
    // Pulled beyond the top, the list must come back to 0.
    drag(-80, 10);
    pass(1.2f);
    EXPECT_EQ(position(), 0);
    drag(60, 600);
    pass(0.2f);
    EXPECT_GT(position(), 110) << "most of the way comes first";
    pass(1);
    // The finger carried it 60 in 600 milliseconds, and the fling adds another 100.
    EXPECT_EQ(position(), 160);
    drag(60, 120);
    pass(1.2f);
    // This faster drag leaves it at 160 + 60 = 220, and the fling would run on but stops at the
    // end.
    EXPECT_EQ(position(), 400);

    drag(-60, 120);
    pass(0.2f);
    input.touchBegan(1, {100, 100});
    const float caught = position();
    pass(1);
    EXPECT_EQ(position(), caught) << "a finger stops it";
    input.touchCancelled(1);

    list->MoveToDown();
    for (int key = 110; key <= 250; key += 10) list->DelItem(key);
    list->UpdateNodeFrame(false);
    // Ten rows are left, 200 high, so the end moves from 400 to 200 - 100 = 100 and the position
    // has to follow.
    EXPECT_EQ(position(), 100) << "at the new end";
    EXPECT_EQ(shownKeys(), "50 60 70 80 90 100");

    list->MoveToTop();
    drag(20, 100);
    for (int key : {90, 100}) list->DelItem(key);
    list->UpdateNodeFrame(false);
    // Eight rows put the end at 160 - 100 = 60. Position 20 is still valid and stays, but the
    // fling under way has to take the new end.
    EXPECT_EQ(position(), 20);
    pass(0.5f);
    EXPECT_LE(position(), 60) << "a fling ends there too";
}

TEST_F(Lists, ScrollUnderACarriedItem) {
    fill(25);
    input.touchBegan(1, {100, 100});
    // Stops the finger from scrolling while it carries an item; from here on the position checks
    // move the list.
    ScrollingArea::around(*list->GetItem(10))->SetCanMove(false);
    input.touchMoved(1, {100, 140});
    list->MoveToNaxtPageCheck({100, 30});
    stage.frames(29);
    // Scrolling waits until the 30th frame, and then goes 5 a frame.
    EXPECT_EQ(position(), 0);
    input.touchMoved(1, {100, 30});
    // Checking again on the same side doesn't restart the wait: frames 30 to 32 give 3 * 5 = 15.
    list->MoveToNaxtPageCheck({100, 30});
    stage.frames(3);
    EXPECT_EQ(position(), 15);
    stage.frames(100);
    EXPECT_EQ(position(), 400);
    list->MoveToNaxtPageCheck({100, 170});
    stage.frames(31);
    EXPECT_EQ(position(), 390);
    // 191 is 41 above the frame, too far to count as its edge, so the scrolling stops; 170 was
    // only 20 above.
    list->MoveToNaxtPageCheck({100, 191});
    stage.frames(5);
    input.touchEnded(1, {100, 100});
    pass(1);
    EXPECT_EQ(position(), 390);
    EXPECT_EQ(heard(), "");
    EXPECT_FALSE(list->isTouching());

    input.touchBegan(1, {100, 100});
    list->SetCanMove(false);
    // The other finger's tap must not end the carrying, which belongs to the first one.
    touch({{100, 100}}, 2);
    list->MoveToNaxtPageCheck({100, 170});
    input.touchMoved(1, {100, 170});
    stage.frames(31);
    EXPECT_EQ(position(), 380) << "after a second finger's tap";
}

TEST_F(Lists, LetOnlyWhatIsSeenBePressed) {
    fill(25);
    auto* button = QXNormalButton::CreateByPIR(tab);
    button->RegisterHandle();
    button->SetLuaClickEvent("button");
    button->setPosition(50, 0);
    // The row covers 50 to 70, so half of the 40 high button hangs below the frame. A touch there
    // must not press it, although it lies on the button.
    list->GetItem(50)->addChild(button);  // on the frame's lower edge
    touch({{100, 40}});
    EXPECT_EQ(heard(), "");
    touch({{100, 60}});
    EXPECT_EQ(heard(), "button:");
}

TEST_F(Lists, OfRadioButtonsTellTheirSelection) {
    list->SetItemHeight(40);
    std::vector<QXRadioButton*> radios;
    for (int key : {7, 8, 9, 10, 11}) radios.push_back(list->AddRadioBtn(tab, tab, tab, tab, tab, key));
    list->UpdateNodeFrame(true);
    // The first radio button is selected when it is added, but the list reports nothing and keeps
    // no key for it.
    EXPECT_TRUE(radios[0]->isSelected());
    EXPECT_EQ(heard(), "");
    EXPECT_EQ(list->GetCurSelKey(), -1);
    touch({{100, 90}, {100, 120}, {100, 145}});
    EXPECT_TRUE(radios[0]->isSelected()) << "a finger that scrolls selects nothing";
    list->DelItem(7);
    EXPECT_TRUE(radios[1]->isSelected()) << "as silently as the first one was";
    list->SetSelItem(9);
    list->SetSelItemWithIndex(1);
    // Choosing the selected item again by a call is reported again.
    EXPECT_EQ(heard(), "tap:1,9,9 tap:1,9,9");
    list->DelItem(11);
    EXPECT_TRUE(radios[2]->isSelected());

    // The button that takes over can be chosen, though its group has nothing new to report.
    list->DelItem(9);
    list->UpdateNodeFrame(true);
    ASSERT_TRUE(radios[1]->isSelected());
    touch({radios[1]->toWorldFromAnchor({})});
    EXPECT_EQ(heard(), "tap:0,8,8");
    EXPECT_EQ(list->GetCurSelKey(), 8);
}

TEST_F(Lists, SurviveTheirScripts) {
    // Static, because a function handed to Lua can't capture anything.
    static QXScrollFrame* victim = list;
    LuaControl::GetInstance()->RegFunc("close", [](lua_State*) {
        victim->ReleaseAllItem();
        victim->removeFromParent();
        return 0;
    });
    fill(25);
    list->SetSelItem(20);
    // Taken out behind the list's back, the item must also leave its count and its selection.
    list->GetItem(20)->removeFromParent();
    stage.frame();
    EXPECT_EQ(list->GetItemCount(), 24);
    EXPECT_EQ(list->GetCurSelKey(), -1);
    list->DelItem(30);
    // Empties the node that holds the rows while one item, key 30, is parked; the list has to
    // notice and still be fit for refilling.
    list->GetItem(10)->getParent()->removeAllChildren();
    stage.frame();
    EXPECT_EQ(list->GetItemCount(), 0);

    fill(25);
    list->setSingleClickLuaEvent("close");
    // Leaves a scroll waiting, so that its frames would still come after the list is gone.
    list->MoveToNaxtPageCheck({100, 30});
    const uint32_t handle = list->RegisterHandle();
    // Drops the test's own reference, so that the script's removeFromParent can really destroy the
    // list during its own click.
    list = nullptr;
    touch({{100, 100}, {100, 110}});
    pass(1);
    EXPECT_FALSE(CppLua::getInstance().GetNodeHandleID(handle));
}

// A tree from (0, 0) to (240, 200): two menus of three items, each 20 high.
class Trees : public Window {
protected:
    Trees() {
        overhear({"tap", "text"});
        tree->setSingleClickLuaStrEvent("text");
        for (int tag : {4, 5}) {
            tree->CreateTreeMenu(header, header, header, header, header, "menu", tag);
            for (int key : {1, 2, 3}) {
                QXListNode* item = QXListNode::create();
                item->addChild(engine::Node::create());
                // The child gives the row its height of 20. It is just 30 wide, so a touch far to
                // the right tells whether the whole row reacts.
                item->getChildren()[0]->setContentSize({30, 20});
                tree->AddItem(item, key, tag);
            }
        }
        tree->UpdateNodeFrame();
    }

    QXTreeFrame* tree = add(QXTreeFrame::create({240, 200}), 0, 0);
};

TEST_F(Trees, OpenTheirMenusAndTellTaps) {
    // A tag that is already there is accepted but makes no further menu.
    EXPECT_TRUE(tree->CreateTreeMenu(header, header, header, header, header, "again", 4));
    EXPECT_EQ(tree->GetMenuCount(), 2);
    touch({{100, 140}});  // the second header
    EXPECT_EQ(heard(), "");
    // The 236 wide header is centred in 240, which leaves 2 at the left; the first item starts
    // below two headers of 40.
    EXPECT_EQ(tree->GetItem(5, 1)->toWorld({}), Vec2(2, 98));
    EXPECT_FALSE(tree->GetItem(4, 1)->isVisible());
    touch({{230, 88}});
    EXPECT_EQ(heard(), "text:5,2") << "the whole row counts";
    EXPECT_EQ(tree->GetSelItemIndex(), 1);

    CppLua::getInstance().SetNodeTouchLua(tree, 0, "tap");
    tree->SetSelItem(4, 3);
    // The function set for event 0 is called instead of the one for text.
    EXPECT_EQ(heard(), "tap:4,3");
    // Opening the first menu pushes the second one's items down by 3 * 20, from 98 to 38.
    EXPECT_EQ(tree->GetItem(5, 1)->toWorld({}), Vec2(2, 38));

    input.touchBegan(1, {100, 180});
    input.touchMoved(1, {100, 150});
    input.touchMoved(1, {100, 110});
    // The rows don't exceed the frame, so there is nothing to scroll to, yet the tree follows the
    // finger by 70 until it is let go.
    EXPECT_EQ(tree->GetCurPos().y, -70) << "it gives way";
    input.touchEnded(1, {100, 110});
    pass(0.4f);
    EXPECT_EQ(tree->GetCurPos().y, 0);
    EXPECT_TRUE(tree->GetItem(4, 1)->isVisible()) << "a finger that scrolls closes no menu";
}

TEST_F(Trees, StayWithinTheirEndWhenTheyShrink) {
    tree->ResetFrameSize({240, 100});
    for (int tag : {4, 5}) tree->SetSelItem(tag, 1);
    // Throws away the reports of the two selections.
    heard();
    tree->MoveToDown();
    tree->DelItem(5, 3, false);
    // Two headers and five items make 180, less the frame's 100.
    EXPECT_EQ(tree->GetCurPos().y, 80);
    touch({{100, 68}});  // the second header, whose place an item of the first menu takes
    pass(0.4f);
    // The closed second menu leaves 40 + 60 + 40 = 140, so the tree slides back to 40. The touch
    // that closed it must not also select the item that slides under it.
    EXPECT_EQ(tree->GetCurPos().y, 40);
    EXPECT_EQ(heard(), "");
}

TEST_F(Trees, HandTheSelectionOnWhenItemsGo) {
    tree->SetSelItem(4, 2);
    tree->DelItem(4, 2, true);
    // The selection goes to the next item of the menu; after the last one it is cleared, although
    // an item before it remains.
    EXPECT_EQ(tree->GetCurSelKey(), 3);
    tree->DelItem(4, 3, true);
    EXPECT_EQ(tree->GetCurSelKey(), -1);
    EXPECT_EQ(tree->GetMenuCount(), 2);
    // With true, the menu goes together with its last item.
    tree->DelItem(4, 1, true);
    EXPECT_EQ(tree->GetMenuCount(), 1);
    EXPECT_EQ(tree->GetCurSelMenu(), -1);

    tree->GetItem(5, 1)->removeFromParent();
    stage.frame();
    EXPECT_EQ(tree->GetAllItemCount(), 2);
    // With false, the items go but the header stays.
    tree->DelMenu(5, false);
    EXPECT_EQ(tree->GetItemCount(5), 0);
    EXPECT_EQ(tree->GetMenuCount(), 1);
    tree->ReleaseAllItem(true);
    stage.frame();
    touch({{100, 180}});
    EXPECT_EQ(tree->GetMenuCount(), 0);
}

TEST_F(Window, TabsLieAlongTheirSideAndShowTheirPages) {
    overhear({"page"});
    const std::pair<int, Vec2> secondTabs[] = {
        {0, {160, 323}}, {1, {-53, 238}}, {2, {160, -23}}, {9, {253, 238}}};
    QXTabFrameUI* tabs = nullptr;
    for (const auto& [side, place] : secondTabs) {
        if (tabs) tabs->removeFromParent();
        tabs = add(QXTabFrameUI::create("", {200, 300}, side, "page"), 0, -100);
        // Each AddOnePage overwrites the handle, so after the loop it belongs to the last button,
        // index 3.
        unsigned handle = 0;
        for (int i = 0; i < 4; ++i) tabs->AddOnePage(tab, tab, tab, "", "", "text", 18, {}, handle);
        // The 4 shifts the row of tabs, the 6 is the gap between them and the 3 keeps them off the
        // frame. Above, the second tab's centre is 4 + 50 + 100 + 6 = 160 and 300 + 20 + 3 = 323;
        // at the left its height is 300 + 4 - 20 - 40 - 6 = 238.
        tabs->SetBtnOffset(4, 6, 3);
        EXPECT_EQ(tabs->GetPageBtn(1)->getPosition(), place) << side;
        EXPECT_EQ(CppLua::getInstance().find<QXRadioButton>(handle), tabs->GetPageBtn(3));
    }
    EXPECT_EQ(heard(), "");
    EXPECT_TRUE(tabs->GetListNode(0)->isVisible() && !tabs->GetListNode(1)->isVisible());
    for (int time = 0; time < 2; ++time) touch({tabs->GetPageBtn(0)->toWorldFromAnchor({})});
    EXPECT_EQ(heard(), "page:0") << "the script, which didn't hear of the first page, asks for it by a tap";
    // The third tab: one step of 46 below 238 is 192, less the 100 by which the frame is set down.
    // The second tap on it isn't reported.
    for (int time = 0; time < 2; ++time) touch({{253, 92}});
    EXPECT_EQ(heard(), "page:2");
    for (const auto& [i, order] : {std::pair{0, 5}, {1, 4}, {2, 5}, {3, 2}}) {
        // Pages 0 and 2 share the order 5, so the visibility checked next is what tells them
        // apart.
        EXPECT_EQ(tabs->GetListNode(i)->getOrder(), order);
        EXPECT_EQ(tabs->GetListNode(i)->isVisible(), i == 2);
    }
    tabs->SetBtnEnable(1, false);
    touch({{253, 138}});
    tabs->GetListNode(0)->removeFromParent();
    tabs->GetPageBtn(0)->removeFromParent();
    stage.frame();
    // Page 0 has lost its node and its button, and 4 and -1 don't exist, so just the turn to 2 is
    // reported.
    for (int page : {0, 2, 4, -1}) tabs->TurnToPage(page);
    EXPECT_EQ(heard(), "page:2");
}

TEST_F(Window, PagesTurnUnderAFingerAndUnderACarriedItem) {
    overhear({"change", "done"});
    QXPageView* view = add(QXPageView::create(), 150, 100);
    view->setContentSize({100, 100});
    for (int i = 0; i < 4; ++i) {
        engine::Node* page = engine::Node::create();
        page->setContentSize({110, 100});
        view->addItem(page);
    }
    view->SetChangePageLua("change");
    view->SetChangePageDoneLua("done");
    touch({{190, 100}, {90, 100}, {0, 100}});
    // Scripts count pages from 1. The view is 100 wide, so a pull of 100 and then 190 to the left
    // reports pages 2 and 3 while the finger is still down.
    EXPECT_EQ(heard(), "change:2 change:3");
    touch({{110, 100}, {300, 100}});  // while it snaps
    stage.frames(3, 0.075f);
    EXPECT_EQ(heard(), "done:3");
    // The page keeps its own width of 110, though the steps between pages follow the view's 100.
    EXPECT_EQ(view->getItem(0)->getContentSize(), Size(110, 100));

    input.touchBegan(1, {150, 100});
    input.touchMoved(1, {130, 100});
    // The page has been pulled 20 aside by now. Taking the finger's control away has to bring it
    // back into place, since no release will do it.
    view->SetCanMove(false);
    input.touchMoved(1, {210, 100});
    // 210 is just right of the view, which ends at 200, and turns to the next page after the same
    // wait as in a list.
    view->MoveToNaxtPageCheck({210, 100});
    stage.frames(29);
    EXPECT_EQ(view->getItem(2)->toWorld({}).x, 100) << "not left askew";
    stage.frames(70);
    EXPECT_EQ(heard(), "change:4 done:4");
    // Above the view leads to the previous page. Letting go after 35 frames, once the turn has
    // begun, keeps it to one page.
    view->MoveToNaxtPageCheck({150, 160});
    stage.frames(35);
    input.touchEnded(1, {150, 160});
    stage.frames(70);
    EXPECT_EQ(heard(), "change:3 done:3");

    view->SetCanScroll(false);
    touch({{110, 100}, {300, 100}});
    pass(1);
    EXPECT_EQ(heard(), "");
}

// Each widget lies around (100, 100), and its script's function closes the window.
TEST_F(Window, WidgetsOutliveTheCallThatClosesTheirWindow) {
    using engine::Node;
    // Empties itself when the widget is destroyed, so it tells whether the widget is still there
    // without keeping it alive.
    static WidgetPointer caller;
    LuaControl::GetInstance()->RegFunc("close", [](lua_State*) {
        G_CloseLuaFile("W");
        // Asked right after the window closed but still inside the widget's own call, where the
        // widget must be held.
        said() += caller.get() ? "held" : "destroyed";
        return 0;
    });
    const auto put = [](auto* widget, Node& parent, Vec2 place = {100, 100}) {
        widget->setPosition(place);
        widget->joinWindow(parent, "widget");
        // The widget put last is the one watched, so each case has to put the one that calls the
        // script at the end.
        caller = widget;
        return widget;
    };
    const auto addPages = [&](Node& window) {
        QXPageView* view = QXPageView::create();
        view->setContentSize({100, 100});
        for (int i = 0; i < 2; ++i) {
            Node* page = Node::create();
            page->setContentSize({100, 100});
            view->addItem(page);
            // The button fills the middle of the page, so the drag begins on it and must still
            // turn the page.
            put(QXNormalButton::CreateByPIR(tab), *page, {50, 50});
        }
        // Comes after the buttons, so that the view is the one watched.
        return put(view, window);
    };
    const std::vector<Vec2> tap{{100, 100}}, toLastPage{{100, 100}, {80, 100}, {-50, 100}};
    const struct {
        const char* name;
        std::vector<Vec2> way;
        std::function<void(QXLayer&)> build;
    } cases[] = {
        {"click", tap,
         [&](QXLayer& w) { put(QXNormalButton::CreateByPIR(tab), w)->SetLuaClickEvent("close"); }},
        {"press", tap,
         [&](QXLayer& w) { put(QXNormalButton::CreateByPIR(tab), w)->SetTouchBeginLua("close"); }},
        {"picture button", tap,
         [&](QXLayer& w) { put(QXButtonEx::create(tab), w)->setLuaClickEvent("close"); }},
        {"check box", tap,
         [&](QXLayer& w) {
             put(QXNormalCheckBox::create(), w)->LoadByPIR(tab, tab, tab, tab, tab);
             CppLua::getInstance().SetNodeTouchLua(caller.get(), 0, "close");
         }},
        {"radio group", tap,
         [&](QXLayer& w) {
             QXRadioButtonGroup* group = put(QXRadioButtonGroup::create(), w);
             group->SetLayerNode(&w);
             group->SetLua("close");
             // The tap at (100, 100) hits the second button, because the first one could already
             // be selected and have nothing to report.
             for (float y : {200, 100}) group->AddOneRadio(tab, tab, tab, tab, tab, 100, y, true);
         }},
        {"tab", tap,
         [&](QXLayer& w) {
             unsigned handle = 0;
             auto* tabs =
                 put(QXTabFrameUI::create("", {200, 40}, QXTabFrameUI::above, "close"), w, {-50, 40});
             for (int i = 0; i < 2; ++i) tabs->AddOnePage(tab, tab, tab, "", "", "", 18, {}, handle);
         }},
        {"radio list", tap,
         [&](QXLayer& w) {
             // The rows of 40 put the second button between 80 and 120, under the tap, while the
             // first is selected from the start.
             QXScrollFrame* list = put(QXScrollFrame::create({100, 80}), w, {50, 80});
             list->setVisible(true);
             list->SetItemHeight(40);
             list->setSingleClickLuaEvent("close");
             for (int key : {1, 2}) list->AddRadioBtn(tab, tab, tab, tab, tab, key);
             list->UpdateNodeFrame(true);
         }},
        {"menu", tap,
         [&](QXLayer& w) {
             put(QXMenu::create("0", 1, "close"), w, {50, 80})->AddMenuBtn(tab, tab, tab, "", {}, 1);
         }},
        {"beside a tree", tap,
         [&](QXLayer& w) {
             // The tree ends at (50, 50), so the tap lies beside it.
             put(QXTreeFrame::create({50, 50}), w, {0, 0})->setTouchOutsideEvent("close");
         }},
        {"page under a button", toLastPage, [&](QXLayer& w) { addPages(w)->SetChangePageLua("close"); }},
        {"last page under a button", toLastPage,
         [&](QXLayer& w) { addPages(w)->SetChangePageDoneLua("close"); }},
        {"spotlight", tap, [&](QXLayer& w) { put(QXFlashManLayer::create(&w, 100, 0.3f, "close"), w); }},
    };
    for (const auto& [name, way, build] : cases) {
        QXLayer* window = openScriptWindow("W");
        window->FlashOpen();
        build(*window);
        stage.frame();
        touch(way);
        // Gives a page time to settle, since the last page's event comes after the finger has
        // left.
        pass(1);
        // A second call would add to the text, so this also proves that the function ran once.
        EXPECT_EQ(heard(), "held") << name;
        // Once the call is over nothing may hold the widget any longer.
        EXPECT_FALSE(caller.get()) << name;
    }
}
