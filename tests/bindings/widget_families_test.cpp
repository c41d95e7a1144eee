// Scripts build slots, boxes, lists, bars and boards, and hear of what the player does with them.
#include "bindings/ui/translate_word.h"
#include "engine/label.h"
#include "engine/log.h"
#include "item/package_manager.h"
#include "item/qx_item_node.h"
#include "item/remote_role_state_mgr.h"
#include "social/chat_mgr.h"
#include "support/scripts.h"
#include "widgets/boards.h"
#include "widgets/lists/qx_scroll_view.h"
#include "widgets/pictures/qx_stretch_scale9_sprite.h"

using engine::Node;
using engine::Vec2;

namespace {

// What a script can't ask for itself.

// The lower left corner on the screen, and the size; "tag" marks a widget that was placed from the top.
std::string area(Node& widget) {
    // The origin is the lower left corner of the screen. An edit box 30 high that is placed 20
    // from the top of 240 has its corner at 240 - 20 - 30 = 190.
    const Vec2 corner = widget.toWorld({0, 0});
    const engine::Size size = widgets::sizeOf(widget);
    return engine::format("%g,%g %gx%g%s", corner.x, corner.y, size.width, size.height,
                          CppLua::getInstance().GetNodeRootInfo(&widget).wndTag ? " tag" : "");
}

int at(const std::string& path) {
    CppLua& lua = CppLua::getInstance();
    return lua.GetNodeRootInfo(lua.GetNode("Trial", path)).thisHandleID;
}

bool shown(Node& widget) {
    return widget.isShown();
}

// All texts that are on show in a node.
std::string texts(Node& node) {
    // An invisible node hides its whole subtree. A label ends the descent with its own text, and
    // the texts of children are joined without a gap.
    if (!node.isVisible()) return "";
    if (auto* label = dynamic_cast<engine::Label*>(&node)) return label->getString();
    std::string all;
    for (Node* child : node.getChildren()) all += texts(*child);
    return all;
}

}  // namespace

// The window "Trial" fills the screen of 320 x 240 with its widget `frame`. The functions of QX_UI are
// globals; `tell` says all its arguments, a handle as the name of the global that holds it.
class WidgetFamilies : public Scripts {
protected:
    // A piece of script and the words that must be heard after it, joined by blanks. The default
    // demands silence.
    struct Step {
        const char* code;
        const char* told = "";
    };

    WidgetFamilies() {
        openWorld();
        QXLayer* window = openScriptWindow("Trial");
        window->setVisible(true);
        QXStretchScale9Sprite* frame = QXStretchScale9Sprite::create();
        frame->setContentSize({320, 240});
        frame->setAnchorPoint({0, 0});
        window->setMainFrame(frame);
        script.RegFunc("area", lua::native<area>);
        script.RegFunc("at", lua::native<at>);
        script.RegFunc("shown", lua::native<shown>);
        script.RegFunc("texts", lua::native<texts>);
        // The name "F" begins the paths that the tests use. `tell` looks up only numbers above
        // 20000000, so a count isn't taken for a global that happens to hold it. A handle must be
        // in a global before it is told. An empty text becomes "-", since it would vanish among
        // the words.
        run("frame = " + std::to_string(frame->joinWindow(*window, "F")) + R"(
            for name, f in pairs(QX_UI) do _G[name] = f end
            function tell(...)
                for i = 1, select('#', ...) do
                    local value = select(i, ...)
                    for name, held in pairs(_G) do
                        if type(held) == 'number' and held > 20000000 and held == value then value = name end
                    end
                    say(value == '' and '-' or value)
                end
            end)");
        stage.frames(3);
    }

    // Steps share the script's globals, so a later one can use the widgets of an earlier one. A
    // frame passes before the comparison, so callbacks from that frame count towards the step.
    void play(std::initializer_list<Step> steps) {
        for (const Step& step : steps) {
            run(step.code);
            stage.frame();
            EXPECT_EQ(heard(), step.told) << step.code;
        }
    }
    // What the scripts said to a tap, counted from the upper left corner.
    std::string tap(float x, float fromTop) {
        stage.tap(x, 240 - fromTop);
        stage.frames(5);
        return heard();
    }
    // Both points are counted from the top, as in tap. The way is cut into five equal moves with a
    // frame after each: from x 280 to 110 the finger passes 246, 212, 178 and 144.
    std::string drag(Vec2 from, Vec2 to) {
        engine::Input& input = engine::Input::getInstance();
        const auto place = [&](float share) {
            return Vec2(from.x + (to.x - from.x) * share, 240 - from.y - (to.y - from.y) * share);
        };
        input.touchBegan(1, place(0));
        for (int step = 1; step <= 5; ++step) {
            input.touchMoved(1, place(step / 5.f));
            stage.frame();
        }
        input.touchEnded(1, place(1));
        stage.frames(10);
        return heard();
    }
    // The global must hold the handle of a living widget of this kind, as the pointer is followed
    // unchecked.
    template <class Kind>
    Kind& widget(const std::string& global) {
        return *lua.find<Kind>(std::stoi(value(global)));
    }
};

TEST_F(WidgetFamilies, SlotsShowWhatTheyAreGiven) {
    // 2^53 + 1 is the first whole number that a double can't hold; as a Lua number it would become
    // 9007199254740992. The script must therefore get the id as text.
    RemoteRoleStateMgr::getInstance().GetRemoteRoleData().roleId = 9007199254740993;
    play({{"slot = ItemCtrlCreate(frame, 'Slot', '0', 100.9, 60, 70, 70) ItemCtrlAllowEffect(slot, false) "
           "tell(at('F,Slot'), P_ItemCtrlGetConType(slot), P_ItemCtrlGetConType(frame))",
           "slot 1035 -1"},
          {"ItemCtrlSetItemChangeLua(slot, 'tell') ItemCtrlSetItemWithID(slot, 'mp_small', 25) "
           "tell(texts(slot))",
           "slot 25"},
          {"ItemCtrlSetItemWithID(slot, 'unknown', 3) ItemCtrlSetItemWithID(slot, 0, 3) tell(texts(slot))",
           "25"}});
    // Neither the unknown key nor the id 0 has replaced the item or called the change function, so
    // the slot still holds the type 1002 that 'mp_small' gave it.
    EXPECT_EQ(widget<QXItemNode>("slot").get_item_type_id(), 1002u);
    // A single item is shown without its count, hence the empty text. A button without a picture
    // gets 6000100001, and for a widget that is no slot the list of buttons isn't returned at all.
    play({{"ItemCtrlSetItemWithID(slot, 1001, 1) tell(texts(slot))", "slot -"},
          {"ItemCtrlSetBlank(slot)", "slot"},
          {"ItemCtrlSetItemChangeLua(slot, '') P_ItemCtrlInitBuff(slot, 1030101, 60000, -2) "
           "tell(P_ItemCtrlGetConType(slot), P_ItemCtrlGetBuffTime(slot) > 50000)",
           "1030 true"},
          {"P_ItemCtrlInitBuff(slot, 0, 5000, 0) tell(P_ItemCtrlGetBuffTime(slot))", "0"},
          {"ItemCtrlLookOtherPlayer(slot) tell(ItemCtrlGetOtherPlayerID(slot), ItemCtrlGetOtherPlayerID(0))",
           "9007199254740993 0"},
          {"tell(#ItemCtrlGetAllTipBtnData(slot), select('#', ItemCtrlGetAllTipBtnData(frame)))", "0 0"},
          {"ItemCtrlAddTipBtnData(slot, '7', 'Use', 'f') ItemCtrlAddTipBtnData(slot, '', 'Sell', 'g') "
           "for _, b in ipairs(ItemCtrlGetAllTipBtnData(slot)) do tell(b.BtnPic, b.BtnName, b.BtnEvent) end",
           "7 Use f 6000100001 Sell g"}});

    // The touch rectangle lies around the slot's origin, and leaves its size alone.
    const Vec2 origin = widget<QXItemNode>("slot").toWorld({0, 0});
    // A slot 70 wide reaches 35 to either side, so 20 is inside; at a width of 1 it reaches just
    // 0.5. The second point, half a unit off both ways, still counts as inside, although the
    // height given is negative.
    lua.SetTouchPoint(origin + Vec2(20, 0));
    play({{"tell(ItemCtrlIsTouchInIcon(slot))", "true"},
          {"ItemCtrlSetTouchRect(slot, 1, -5) tell(ItemCtrlIsTouchInIcon(slot))", "false"}});
    lua.SetTouchPoint(origin + Vec2(0.5f, -0.5f));
    play({{"tell(ItemCtrlIsTouchInIcon(slot))", "true"}});
    EXPECT_EQ(widget<QXItemNode>("slot").getContentSize(), engine::Size(70, 70));
}

TEST_F(WidgetFamilies, ASlotThatNeedsAnItemOffersThoseThatPassItsFilter) {
    PackageManager& items = PackageManager::getInstance();
    items.setConSize(EICT_Bag, 10);
    // The index is raised after its use, so the types 1001, 1002 and 3001 get the serials 11, 12
    // and 13. The filter '1001,3001' thus has to offer "11#13".
    for (int16_t index = 0; int typeId : {1001, 1002, 3001}) {
        ItemDataInfo item;
        items.TranslationGoodsDataWithTypeID(typeId, item, index);
        item.m_n64Serial = 11 + index++;
        items.addNewItem(items.getItemMap(EICT_Bag), item);
    }
    // The bag's script just tells what its main is given when a tap opens it: the slot and the
    // serials joined by "#".
    data.write("Script/QXTempBag.lua", "QXTempBag = {main = tell}");
    play({{"slot = Nivra_ItemCtrlCreate(frame, '', '', 100, 120, 70, 70)"}});
    const Vec2 middle = widget<QXItemNode>("slot").toWorld({0, 0});
    // Ids may come as a text list or as a number, and an unknown key such as 'other' is passed
    // over. A filter that is no table lets the whole bag through.
    for (const auto& [filter, told] : {std::pair("{FindItem = '1001,3001'}", "slot 11#13"),
                                       {"{FindItem = 1002}", "slot 12"},
                                       {"{iNeedType = 1}", "slot 13"},
                                       {"{iNeedType = '0', ItemKey = 'mp_small,other'}", "slot 12"},
                                       {"'no table'", "slot 11#12#13"}}) {
        run("ItemCtrlNeedItem(slot, 'tell', " + std::string(filter) + ")");
        EXPECT_EQ(tap(middle.x, 240 - middle.y), told) << filter;
        G_CloseLuaFile("QXTempBag");
        stage.frames(5);
    }
    play({{"ItemCtrlDoPutLua(slot) ItemCtrlCloseNeedItem(slot)", "slot"}});
    EXPECT_EQ(tap(middle.x, 240 - middle.y), "");
}

TEST_F(WidgetFamilies, EditBoxesKeepTheirRulesOfTyping) {
    // A width of 4 is raised to 10. Number mode and several lines switch each other off. Outside
    // number mode EditGetInt gives 0 even for the text "12". The limit of 9 characters doesn't cut
    // what a script sets, as the ten digits of 1500000000 show. The password switch takes the
    // number 1, not true.
    play({{"tell(area(EditCreate(frame, '', 10, 20, 4, 30)))", "10,190 10x30 tag"},
          {"box = EditCreate(frame, 'Box', 50, 20, 200, 30) tell(EditGetMaxCharNum(box), "
           "EditGetMaxCharNum(0))",
           "255 1"},
          {"EditSetTextM(box, '<a>[b]') tell(EditGetTextM(box))", "*a*[b]"},
          {"EditSetInt(box, 12.9) tell(EditGetTextM(box), EditGetInt(box))", "12 0"},
          {"EditSetBNumber(box, 1) tell(EditGetInt(box), EditGetBNumber(box), EditGetMaxCharNum(box))",
           "12 1 9"},
          {"EditSetInt(box, 1500000000) tell(EditGetInt(box))", "1500000000"},
          {"EditSetMultiLineEdit(box, 0) tell(EditGetBNumber(box), EditGetMultiLineEdit(box))", "0 true"},
          {"EditSetBNumber(box, 2) tell(EditGetMultiLineEdit(box), EditGetMaxCharNum(box))", "false 9"},
          {"EditSetIsPassWord(box, 1) tell(EditGetIsPassWord(box))", "1"},
          {"EditSetIsPassWord(box, true) tell(EditGetIsPassWord(box))", "0"},
          {"EditSetMaxCharNum(box, 0) tell(EditGetMaxCharNum(box)) EditSetMaxCharNum(box, 3)", "1"},
          {"tell(EditSetProp(box, 1, 0, 1, 1, '#FF0000', 1, '7'), EditGetCanEdit(box), EditGetInt(box))",
           "1 0 7"},
          {"EditSetCanEdit(box, 1) EditSetTextM(box, '') EditSetCheckNum(box, true, '1', '500') "
           "WndRegistScript(box, 12, 'tell')"}});
    tap(100, 35);
    // The letter is dropped and the digits make more than 500, so the check puts its upper bound
    // in their place. The function registered for event 12 hears that corrected value.
    engine::Input::getInstance().textTyped("9x876");
    stage.frames(3);
    EXPECT_EQ(heard(), "box 500");
}

TEST_F(WidgetFamilies, TypedTextsLoseTheirBracketsAndGetTheirFaces) {
    const std::string face = "<Image=" + ChatMgr::getInstance().GetFacePic(0) + ">";
    ASSERT_NE(face, "<Image=>");
    // A code is "#" and exactly three digits: a fourth stays as text, and a sign or a byte of a
    // Chinese character isn't a digit. 000 and 999 have no face and stay as typed. A typed tag
    // loses its brackets while one made from a code keeps them, so brackets must be replaced
    // before codes.
    const std::pair<std::string, std::string> cases[] = {{"", ""},
                                                         {"a[b]<Image=1>", "a*b**Image=1*"},
                                                         {"ab#001", "ab" + face},
                                                         {"##001", "#" + face},
                                                         {"#0012", face + "2"},
                                                         {"#1a#00", "#1a#00"},
                                                         {"#0中1", "#0中1"},
                                                         {"#999#000", "#999#000"},
                                                         {"#+01", "#+01"}};
    for (auto [text, expected] : cases) {
        TranslateWord(text);
        EXPECT_EQ(text, expected);
    }
}

TEST_F(WidgetFamilies, ListsOfLinesAreKeyedSelectedAndThinnedOut) {
    play({{"list = ListBoxCreate(frame, 'List', 10, 20, 300, 100) tell(area(list))", "10,120 300x100 tag"},
          {"tell(ListGetCurSelIndex(list), ListGetCurSelKey(list), ListGetCurSelKeyInt(list), "
           "ListGetCurSelIndex(0), ListGetCurSelKey(0))",
           "-1 -1 -1 0 0"},
          {"ListBoxSetColumnNum(list, 3) ListBoxItemHeight(list, 40) ListSetSingleClickEvent(list, 'tell') "
           "for c in ('abcdefg'):gmatch('.') do ListBoxAddString(list, c, 18, 0xFFFFFF) end "
           "ListUpdateItem(list) "
           "tell(ListBoxGetItemCount(list), ListBoxGetLineCount(list), ListBoxGetLineString(list, 1), "
           "ListBoxGetString(list, 1, 2), ListBoxGetString(list, 2, 1), ListGetItem(list, '5'))",
           "7 3 d f - 0"}});
    EXPECT_EQ(tap(160, 80), "0 4 5 5");
    play({{"tell(ListBoxGetCurSelCol(list)) item = ListAddNewItem(list, '5') "
           "tell(ListAddNewItem(list, '5'), ListGetItemWithIndex(list, 4), area(item))",
           "1 item item 110,140 100x40"},
          {"ListSetCurSelIndex(list, 4) ListSetCurSelIndex(list, -1) tell(ListGetCurSelKey(list))",
           "item 4 5 5 -1"},
          {"ListSetCurSel(list, '77') tell(ListGetCurSelKey(list), ListGetCurSelIndex(list))", "77 -1"},
          {"ListMoveToDown(list) tell(area(item))", "110,160 100x40"},
          {"ListBoxDelString(list, 1) tell(ListBoxGetLineString(list, 1), area(item))", "e 10,140 100x40"},
          {"ListDeleteItem(list, '7') ListDeleteItemWithIndex(list, 0) ListBoxAddString(list, 'h', 18, 0) "
           "ListSetCurSelIndex(list, 4)",
           "0 4 8 8"},
          {"ListBoxClear(list) ListBoxAddString(list, 'i', 18, 0) tell(ListGetItemKey(list, "
           "ListAddNewItem(list, "
           "'-9007199254740993')), ListGetItemKey(list, frame), ListBoxGetLineString(list, 0)) "
           "ListSetCurSelIndex(list, 0) ListUpdateItem(list) ListBoxSetCanTouch(list, false)",
           "-9007199254740993 0 i 0 0 1 1"}});
    EXPECT_EQ(tap(50, 40), "");
    play({{"ListResetFrameSize(list, 4, 100.5) tell(area(list))", "10,120 20x100.5 tag"}});
}

TEST_F(WidgetFamilies, ListsHoldRadioButtonsAndAreDraggedByCheckBoxes) {
    // ListAddNewItem makes no second entry for the key '20' but puts its item into the radio
    // button's cell. Choosing the key by script therefore tells this item with index 1.
    play(
        {{"list = ListBoxCreate(frame, '', 0, 0, 100, 100) ListBoxItemHeight(list, 40) "
          "ListSetSingleClickEvent(list, 'tell') "
          "first = ListAddRadioBtn(list, '6005200010', '10') second = ListAddRadioBtn(list, '6005200010', "
          "'20') "
          "item = ListAddNewItem(list, '20') ListUpdateItem(list) tell(area(second), ListGetCurSelKey(list))",
          "0,160 100x40 -1"},
         {"ListSetCurSel(list, '20')", "item 1 20 20"},
         {"ticks = ListBoxCreate(frame, '', 150, 0, 100, 100) ListBoxItemHeight(ticks, 100) "
          "row = ListAddNewItem(ticks, '1') ListAddNewItem(ticks, '2') ListUpdateItem(ticks) "
          "CheckBoxCreate(row, '', '6005200000', '', 0, 70)"}});
    // The finger comes down on the check box and moves 80 upwards. Two rows of 100 in a view of
    // 100 leave room to scroll, so the list must follow.
    drag({160, 85}, {160, 5});
    play({{"tell(area(row) ~= '150,140 100x100')", "true"}});
}

TEST_F(WidgetFamilies, TreesTellTheirKeysAsNumbersOrAsTexts) {
    // A second menu with the tag 4 is answered with true but adds nothing, and an item for the
    // missing tag 5 isn't counted. The function set by TreeSetIDSingleClickEvent gets the key as
    // text, exact beyond 2^53; the one set by TreeSetSingleClickEvent replaces it and gets a
    // number. Deleting a menu takes its items along: 3 - 1 - 2 = 0.
    play({{"tell(area(Nivra_TreeCreate(frame, '', 300, 5, 4, 0)))", "300,5 10x10"},
          {"tree = TreeCreate(frame, 'Tree', 10, 10, 240, 200) "
           "tell(TreeGetCurSelItemKey(tree), TreeGetCurSelMenuKey(tree), TreeGetCurSelItemKey(frame))",
           "-1 -1 0"},
          {"TreeSetPicData(tree, '6000100073', 300, '6000100026', '6000100029', 20, 20, 6, '#FFFFFF') "
           "for _, tag in ipairs{4, 4, 6} do tell(TreeCreateMenu(tree, '6005200020', 'M' .. tag, tag)) end "
           "tell(TreeGetMenuCount(tree), texts(tree))",
           "true true true 2 M4M6"},
          {"small = TreeAddNewItem(tree, 4, '7') large = TreeAddNewItem(tree, 4, '9007199254740993') "
           "TreeAddNewItem(tree, 6, '7') TreeAddNewItem(tree, 5, '8') "
           "for _, item in ipairs{small, large} do Nivra_EditCreate(item, '', 0, 0, 100, 30) end "
           "tell(TreeUpdateItem(tree), TreeGetItemCount(tree, 4), TreeGetAllItemCount(tree), shown(small))",
           "true 2 3 false"},
          {"tell(TreeGetItemKey(tree, large), TreeGetItemKeyInt(tree, small), TreeGetItemKey(tree, frame))",
           "9007199254740993 7 0"},
          {"TreeSetIDSingleClickEvent(tree, 'tell') TreeSetItemAct(tree, 4, '9007199254740993') "
           "tell(shown(small), TreeGetCurSelItemIndex(tree), TreeGetCurSelMenuKey(tree))",
           "large 4 9007199254740993 true 1 4"},
          {"function typed(item, tag, key) tell(item, tag, key, type(key)) end "
           "TreeSetSingleClickEvent(tree, 'typed') TreeSetItemAct(tree, 4, '7')",
           "small 4 7 number"},
          {"TreeDeleteItem(tree, 6, '7', true) TreeDeleteMenu(tree, 4, false) "
           "tell(TreeGetMenuCount(tree), TreeGetAllItemCount(tree))",
           "1 0"},
          {"tell(TreeDeleteAll(tree, true), TreeGetMenuCount(tree), TreeDeleteAll(frame, true))",
           "true 0 false"}});
}

TEST_F(WidgetFamilies, TabsTurnPagesAndAreFoundByTheirPaths) {
    // A page's button is named like the page with "(Btn)" behind it, so an unnamed page has the
    // button "(Btn)" but can't be found by path itself. The second button starts at 20 + 10 + 100
    // + 3 = 133: left edge, indent, first button, gap. An index past the last page is ignored.
    play({{"tabs = TabCreate(frame, 'T', '6000100064', 250.5, 100, 0, 'tell', 20, 60) "
           "one = TabAddOnePage(tabs, 'A', '6005200010', 'First', 18, 0) "
           "two = TabAddOnePage(tabs, '', '6005200010', 'Second', 18, 0) button = TabGetBtn(tabs, 1) "
           "tell(area(tabs), at('F,T,A'), at('F,T,(Btn)'), at('F,T,'), TabGetPage(tabs, 1), TabGetPage(tabs, "
           "2))",
           "20,80 250.5x100 tag one button 0 two 0"},
          {"inner = EditCreate(one, 'E', 5, 5, 50, 20) tell(at('F,T,A,E'), area(inner), shown(one), "
           "shown(two))",
           "inner 25,155 50x20 tag true false"},
          {"TabSetBtnDistance(tabs, 3, 10, 2) tell(area(button), texts(button))", "133,182 100x40 Second"},
          {"TabChangePage(tabs, 2) TabChangePage(tabs, 0)", "tabs 0"}});
    // The buttons stand above the tabs, 18 to 58 from the top of the screen, and 180 falls on the
    // second.
    EXPECT_EQ(tap(180, 40), "tabs 1");
    play({{"tell(shown(one), shown(two)) TabSetBtnEnable(tabs, 0, false)", "false true"}});
    EXPECT_EQ(tap(70, 40), "");
    widget<Node>("tabs").removeFromParent();
    stage.frame();
    EXPECT_EQ(lua.GetNode("Trial", "F,T,A(Btn)"), nullptr);
}

TEST_F(WidgetFamilies, BarsShowShares) {
    // Shares are kept within 0 to 100 and rounded down, so 2 of 3 gives 66; a maximum of 0 counts
    // as full. The last pair doesn't fit into 32 bits. A boss has a line for each started 1000, so
    // 3500 of 5000 are 4 of 5 lines; at 2500 a line, 2000 of 5000 are 1 of 2. The last boss is
    // limited to 3.
    play({{"bar = ProgressCreate(frame, 'B', '6005000003', '6005000002', 1, 0.5, 16) tell(at('F,B'), "
           "area(bar))",
           "bar 0,0 1x16 tag"},
          {"for _, share in ipairs{{'50', '200'}, {'300', '200'}, {'-5', '200'}, {'50', '0'}, "
           "{'6000000000', '8000000000'}} do ProgressSetPercent(bar, unpack(share)) "
           "tell(ProgressGetPercent(bar)) end",
           "25 100 0 100 75"},
          {"ProgressResetPic(bar, '6005000004', 100, 10, 2) tell(ProgressGetPercent(bar))", "75"},
          {"glint = P_AnimProgressCreate(frame, '', '6005000011', '6005000003', 1, 15, 30, 0, 0, 5, 5) "
           "ProgressSetPercent(glint, '2', '3') tell(area(glint), ProgressGetPercent(glint))",
           "0,0 20x30 66"},
          {"function lines(b) tell(ProgressGetMultiCurLineCount(b), ProgressGetMultiMaxLineCount(b)) end "
           "boss = ProgressMultiHpCreate(frame, '', '6005000003', 1, 1000, -1, 0, '6005000003,6005000004') "
           "ProgressSetPercent(boss, '3500', '5000') lines(boss) lines(bar)",
           "4 5 1 1"},
          {"ProgressSetMultiDefaultLineHp(boss, '2500') ProgressSetPercent(boss, '2000', '5000') lines(boss)",
           "1 2"},
          {"boss = ProgressMultiHpCreate(frame, '', '6005000003', 1, 1000, 3, 1, '') "
           "ProgressSetPercent(boss, '4000', '5000') lines(boss)",
           "3 3"}});
}

TEST_F(WidgetFamilies, CheckBoxesAndRadioButtonsReportOnlyWhatTheyShould) {
    // The plain function places the upper left corner, the one with Nivra the centre: 300 - 14 =
    // 286 and 20 - 14 = 6. Changes by script aren't reported. The value 2 clears the tick, so the
    // next tap reports 1.
    play({{"box = CheckBoxCreate(frame, 'C', '6005200000', 'Agree', 10, 10) CheckSetClickLua(box, 'tell') "
           "tell(area(box), area(Nivra_CheckBoxCreate(frame, '', '6005200000', '', 300, 20)), texts(box))",
           "10,202 28x28 tag 286,6 28x28 Agree"},
          {"CheckBoxSetCheck(box, 1) tell(CheckBoxGetCheck(box)) CheckBoxSetCheck(box, 2)", "1"}});
    EXPECT_EQ(tap(20, 20), "box 1");
    EXPECT_EQ(tap(70, 24), "box 0");
    play(
        {{"tell(CheckSetProp(box, 1, 0, 0, 1, '', '6005200000'), CheckBoxGetCheck(box), "
          "CheckBoxGetText(box))",
          "1 1 -"}});
    EXPECT_EQ(tap(20, 20), "");

    play(
        {{"group = RadioBtnCreate(frame, 'G', 'tell') a = RadioBtnAdd(group, 'A', '6005200000', 10, 100, 0, "
          "40) "
          "b = Nivra_RadioBtnAdd(group, 'B', '6005200000', 150, 50, 80, 40) "
          "tell(at('F,G'), at('F,G,A'), area(a), area(b), RadioBtnAdd(frame, '', '6005200000', 0, 0))",
          "0 a 10,112 28x28 tag 110,30 80x40 0"}});
    EXPECT_EQ(tap(20, 114), "group 0");
    EXPECT_EQ(tap(20, 114), "");
    // The indices 2 and -1 lie outside the two buttons and are ignored. Unlike a check box, a
    // group reports a choice made by script.
    play({{"RadioBtnSetSelect(group, 2) RadioBtnSetSelect(group, -1) RadioBtnSetSelect(group, 1) "
           "tell(RadioBtnGetRadioWithIndex(group, 1), RadioBtnGetRadioWithIndex(group, 2))",
           "group 1 b 0"},
          {"CheckLinkWnd(a, ProgressCreate(frame, '', '6005000003', '', 1, 40, 10))"}});
    // This tap falls on the progress bar in the lower left corner, which CheckLinkWnd has made to
    // act for the button `a`.
    EXPECT_EQ(tap(20, 235), "group 0");
    EXPECT_EQ(tap(185, 190), "group 1");
}

TEST_F(WidgetFamilies, SlidersReportChangesAndTheBall) {
    // A value that is already set isn't reported again: 150 tells 100, the next 100 is silent, and
    // -3 tells 0. After SliderLuaTouchOnly, changes by script are silent too.
    play({{"slider = SliderCreate(frame, '', '6005100020', 'tell', 20, 100) tell(area(slider))",
           "20,126 200x14 tag"},
          {"SliderSetPercent(slider, 150) SliderSetPercent(slider, 100) SliderSetPercent(slider, -3)",
           "slider 100 100 slider 0 100"},
          {"SliderSetMaxPercent(slider, 1000) SliderSetPercent(slider, 500)", "slider 100 1000"},
          {"SliderLuaTouchOnly(slider, 0) SliderSetMaxPercent(slider, 1) SliderSetPercent(slider, 0) "
           "function down(...) tell('down', ...) end function up(...) tell('up', ...) end "
           "Slider_SetBallDownLua(slider, 'down') Slider_SetBallUpLua(slider, 'up')"}});
    // The maximum of 1 was raised to 2, the last number told. The finger ends beyond the slider's
    // right edge at 220, where the value stays at 2. Five moves bring two changes, each told once.
    EXPECT_EQ(drag({22, 107}, {250, 107}), "down slider 0 2 slider 1 2 slider 2 2 up slider 2 2");
}

TEST_F(WidgetFamilies, MenusCallWithTheTagAndHide) {
    // The distances are top, left, bottom, right, between columns and between rows. The width is 2
    // + 120 + 5 + 120 + 4 = 251 and the height 1 + 40 + 6 + 40 + 3 = 90. Tags needn't be unique:
    // MenuGetItem and MenuDelItem take the first match, so 7 leads to `b` once `a` has gone.
    play({{"menu = MenuCreate(frame, 'M', '6000100064', 2, 'tell') MenuSetDistance(menu, 1, 2, 3, 4, 5, 6) "
           "a = MenuAddItem(menu, 'A', 7, 'a', '6002900022', 0) b = MenuAddItem(menu, 'B', 7, 'b', "
           "'6002900022', 0) "
           "c = MenuAddItem(menu, 'C', 9, 'c', '6002900022', 0) "
           "tell(area(menu), area(b), area(c), at('F,M,A'), MenuGetItem(menu, 7), MenuGetItem(menu, 8))",
           "0,0 251x90 127,49 120x40 2,3 120x40 a a 0"},
          {"MenuDelItem(menu, 8) MenuDelItem(menu, 7) tell(at('F,M,A'), MenuGetItem(menu, 7), texts(menu))",
           "0 b bc"}});
    EXPECT_EQ(tap(200, 222), "c 9");
    play({{"tell(shown(menu))", "false"}});
}

TEST_F(WidgetFamilies, ViewsScrollAndTurnPages) {
    // A width of 10 is raised to 30. The item sits at the lower left corner of the inner area.
    // With the upper end of its 300 in view, 200 hang below, so the item is at 130 - 200 = -70.
    play({{"view = ScrollViewCreate(frame, 'V', 5, 10, 10, 100) item = ScrollViewAddNewItem(view) "
           "tell(area(view), area(item))",
           "5,130 30x100 tag 5,130 0x0"},
          {"ScrollViewSetInnerSize(view, 0, 300) ScrollViewJump(view, 0) ScrollViewJump(view, 4) "
           "tell(area(item))",
           "5,-70 0x0"},
          {"ScrollViewJump(view, 2) tell(area(item))", "5,130 0x0"},
          {"ScrollViewSetSize(view, 40, 50)"}});
    EXPECT_EQ(widget<QXScrollView>("view").getInnerSize(), engine::Size(40, 50));

    play({{"pages = PageViewCreate(frame, 'P', 100, 0, 200, 100, 2, 20) "
           "function done(...) tell('done', ...) end PageViewTurnPageLua(pages, 'tell') "
           "PageViewTurnDoneLua(pages, 'done') one = PageViewAddPage(pages, 'One', '') "
           "two = PageViewAddPage(pages, 'Two', '') three = PageViewAddPage(pages, '', '')"},
          {"tell(at('F,P,Two'), area(one), area(two))", "two 100,140 220x100 320,140 220x100"}});
    // The callbacks count pages from 1, while PageViewJumpToPage and PageViewScrollToPage count
    // from 0.
    EXPECT_EQ(drag({280, 50}, {110, 50}), "pages 2 done pages 2");
    play({{"tell(area(two)) PageViewJumpToPage(pages, -4)", "100,140 220x100 pages 1"},
          {"PageViewSetCanTouch(pages, false)"}});
    EXPECT_EQ(drag({280, 50}, {110, 50}), "");

    // Without a direction the pages lie below each other. A script may turn to one at once.
    play({{"column = PageViewCreate(frame, '', 100, 120, 200, 100, 0, 0) PageViewAddPage(column, '', '') "
           "lower = PageViewAddPage(column, '', '') PageViewJumpToPage(column, 1)"},
          {"tell(area(lower))", "100,20 200x100"}});
    // The finger moves 70 downwards, which brings the upper page back and puts the lower one at 20
    // - 100 = -80.
    drag({200, 130}, {200, 200});
    play({{"tell(area(lower))", "100,-80 200x100"}});
}

// The button's own function clears the list that holds it, so the button goes while its touch is
// being handled. The pages must still turn afterwards, by a finger as well as by a script.
TEST_F(WidgetFamilies, PagesTurnAfterAButtonOfTheirListHasGone) {
    play(
        {{"pages = PageViewCreate(frame, '', 0, 0, 200, 100, 2, 0) PageViewTurnDoneLua(pages, 'tell') "
          "list = ListBoxCreate(PageViewAddPage(pages, '', ''), '', 0, 0, 100, 100) "
          "PageViewAddPage(pages, '', '') ListBoxItemHeight(list, 40) "
          "function clear() ListBoxClear(list) say('gone') end"}});
    for (const std::string event : {"ButtonSetClickLua", "ButtonSetTouchBeginLua"}) {
        for (const bool byFinger : {false, true}) {
            SCOPED_TRACE(event + (byFinger ? " and a swipe" : " and a script's turn"));
            run("PageViewJumpToPage(pages, 0) button = ButtonCreate(ListAddNewItem(list, '1'), '', "
                "'6005200010') ListUpdateItem(list) " +
                event + "(button, 'clear')");
            EXPECT_EQ(tap(50, 20), "gone");
            if (event == "ButtonSetClickLua") {
                EXPECT_EQ(value("IsTextureExists(button)"), "false");
            }
            if (!byFinger) run("PageViewScrollToPage(pages, 1)");
            // The second drag doesn't move and lies outside the pages; it just lets 15 frames pass
            // for the script's turn to end.
            EXPECT_EQ(byFinger ? drag({190, 50}, {20, 50}) : drag({300, 200}, {300, 200}), "pages 2");
        }
    }
}

TEST_F(WidgetFamilies, MessageBoxesAnswerWithTheirArguments) {
    engine::View::getInstance().setDesignSize({640, 480});  // a box needs more room than the other widgets
    // Taps the first control of a kind whose text is this one.
    const auto press = [&](const std::string& caption) {
        // Goes through the box breadth first. The list grows while it is read, so an index is used
        // and no iterator. The first entry is null when no box is open.
        std::vector<Node*> nodes{stage.scene->getChildByTag(109)};
        for (size_t i = 0; i < nodes.size() && nodes[i]; ++i) {
            if (dynamic_cast<engine::Control*>(nodes[i]) && texts(*nodes[i]) == caption) {
                const Vec2 middle = nodes[i]->toWorld(Vec2(nodes[i]->getContentSize()) / 2);
                return tap(middle.x, 240 - middle.y);
            }
            for (Node* child : nodes[i]->getChildren()) nodes.push_back(child);
        }
        return std::string("no such button");
    };
    play({{"Wnd_MessageBoxCreate1('T', 'M', 'Yes', '', 'unheard')"}});
    EXPECT_EQ(press("Yes"), "");
    play({{"Wnd_MessageBoxCreate2('T', 'M', 'Yes', 'No', 'tell', 'agreed', 'tell', 'refused')"}});
    EXPECT_EQ(press("No"), "refused");
    play(
        {{"Wnd_MessageBoxCreate3('T', 'M', 'Yes', 'No', 'tell', 'agreed', 'tell', 'refused', 'Always', 2, "
          "'tell')"}});
    EXPECT_EQ(press("Always"), "0");
    EXPECT_EQ(press("Yes"), "agreed");
    EXPECT_EQ(stage.scene->getChildByTag(109), nullptr);
}

TEST_F(WidgetFamilies, BoardsShowWhatTheyAreBoundFor) {
    widgets::Boards& boards = widgets::Boards::getInstance();
    // The text 'early' comes before there is a board and is never shown. Boards for running and
    // flashing messages stay hidden until they have one.
    play({{"BoardUI_AddVerMsgInfo('early') "
           "function vertical() local board = BoardUI_CreateVerMsg(frame, '', 200, 100, 0, 3, 20) "
           "BoardUI_SetVerMsgData(board, 1, 100, 1) return board end "
           "notices = vertical() waiting = vertical() warnings = vertical() "
           "running = BoardUI_CreateHoriMsg(frame, 'H', 10, 5, '6000100064') "
           "flashing = BoardUI_CreateFlashMsg(frame, '', '6000100064', 0, 0.05, 1, 2) "
           "tell(at('F,H'), shown(running), shown(flashing), area(BoardUI_CreateMainChat(frame, '', 30, 10, "
           "3)))",
           "running false false 0,0 50x20"},
          {"BoardUI_BindIEC(notices) BoardUI_BindIEC(running) BoardUI_BindWaitVerMsg(waiting) "
           "BoardUI_BindHoriMsg(running) BoardUI_BindFlashMsg(flashing) BoardUI_BindHoriMsg(flashing) "
           "BoardUI_AddVerMsgInfo('v') BoardUI_AddIECInfo('i')"}});
    // A board of the wrong kind isn't bound: BoardUI_BindIEC(running) leaves 'i' with `notices`,
    // and BoardUI_BindHoriMsg(flashing) leaves "r" with `running`.
    boards.PlayWaitVerticalMsg("w");
    boards.PlayBoardMsg("r", 0, 1, 1, true);
    boards.PlayFlashMsg("f", 0, 1, 1, true);
    boards.UpdateMsgBoard(0.1f);
    stage.frame();
    // `warnings` was bound to nothing and still gets 'v', the plain vertical message. The 65536
    // lines asked for at the end are cut to 200.
    play({{"tell(texts(notices), texts(waiting), texts(warnings), texts(running), texts(flashing))",
           "i w v r f"},
          {"tell(WndGetChildCount(BoardUI_CreateVerMsg(frame, '', 200, 100, 0, 65536, 20)))", "200"}});
}
