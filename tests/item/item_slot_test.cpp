// Item slots: what they show, and what fingers do with them.
#include "base/clock.h"
#include "item/item_node_move_helper.h"
#include "item/pick_item_act_layer.h"
#include "item/qx_item_node.h"
#include "item/remote_role_state_mgr.h"
#include "lua/script.h"
#include "proto/Game_Package.pb.h"
#include "widgets/controls/qx_normal_button.h"
#include "widgets/lists/qx_scroll_frame.h"
#include "widgets/pictures/qx_anim_node.h"
#include "widgets/pictures/qx_ui_sprite.h"
#include "widgets/qx_layer.h"
#include "widgets/windows.h"
#include "with_items.h"

using engine::Vec2;

// Tests enter the world with items first, then open a window, since addSlot puts its slots into
// the current frame. After that redraw fills the bound slots, and lift, carry and tap send touches
// to the places that placeOf gives.
class Slots : public WithItems {
protected:
    // A window over the left half of the screen.
    void openWindow(const char* name = "QXBag") {
        // Another call replaces both window and frame, so slots added later go into the newest
        // window.
        window = openScriptWindow(name);
        frame = QXListNode::create();
        frame->setContentSize({640, 720});
        frame->joinWindow(*window, "Frame");
        window->setMainFrame(frame);
        window->SetTouchOutsideClose(false);
        window->setVisible(true);
        window->setOrder(100);  // above the joystick, as over a whole main screen
    }
    // The slots of a container lie in a row.
    static Vec2 placeOf(int kind, int box) {
        // The box is taken modulo 100, so box 103 of EICT_Equip2 lies at x = 100 + 3 * 80 = 340
        // instead of far off the screen.
        return {100 + box % 100 * 80.f, kind == EICT_Bag       ? 300.f
                                        : kind == EICT_Storage ? 400.f
                                        : kind == EICT_Equip   ? 500.f
                                                               : 600.f};
    }
    QXItemNode* addSlot(int kind, int box, engine::Node* parent = nullptr) {
        QXItemNode* slot = QXItemNode::create();
        slot->setConType(kind);
        slot->setBoxID(box);
        // Under a parent the place is relative to it: 40, 40 is the middle of a row 80 high.
        slot->setPosition(parent ? Vec2(40, 40) : placeOf(kind, box));
        slot->joinWindow(parent ? *parent : *frame, engine::format("slot%d_%d", kind, box));
        // Binding registers the slot for the updates of its container. An EICT_PlainSlot is bound
        // to nothing, so the tests fill it themselves.
        if (kind == EICT_Bag) lua.AddBindBagNode(window, slot);
        if (kind == EICT_Storage) lua.AddBindStoneNode(window, slot);
        if (kind == EICT_Equip || kind == EICT_Equip2) lua.AddBindEquipNode(window, slot);
        return slot;
    }
    // Tests call this after adding slots, and again after something the slots must survive, such
    // as removed children or an item under a finger.
    void redraw() {
        items.UpdateLuaPackage();
        items.UpdateLuaStorage();
        items.UpdateLuaEquip(0);
        program.frame();
    }

    // The ids of the pictures that are seen, by their last four digits, and texts.
    static std::string looks(const engine::Node* node) {
        // A hidden node hides its whole subtree, so a mark that exists but is switched off leaves
        // no trace in the text.
        if (!node->isVisible()) return "";
        std::string all;
        // The first six characters are cut, so 6001005001 reads 5001. A name that isn't empty
        // needs at least six, or substr throws.
        if (auto* sprite = dynamic_cast<const QXUISprite*>(node); sprite && !sprite->getPicName().empty()) {
            all = (sprite->getGray() ? " grey" : " ") + sprite->getPicName().substr(6);
        }
        // An animation replaces what the sprite branch wrote and keeps its full name. Grey isn't
        // noted for it.
        if (auto* animation = dynamic_cast<const QXAnimNode*>(node))
            all = " ~" + animation->strGetImageName();
        if (auto* label = dynamic_cast<const engine::Label*>(node)) all = " x" + label->getString();
        std::vector<engine::Node*> children(node->getChildren().begin(), node->getChildren().end());
        // Sorting a copy leaves the node's own children alone. Children of equal order keep their
        // sequence, so the text is the same on each run.
        std::stable_sort(children.begin(), children.end(),
                         [](auto* a, auto* b) { return a->getOrder() < b->getOrder(); });
        for (const engine::Node* child : children) all += looks(child);
        return all;
    }

    // The finger rests for 7 frames of 0.05 s, 0.35 s together, long enough for the slot to give
    // up its item. It stays down, so the caller has to end or cancel touch 1.
    void lift(const Vec2& place) {
        input.touchBegan(1, place);
        for (int i = 0; i < 7; ++i) program.frame(0.05f);
    }
    // The finger reaches its goal in one move with no frame in between, so a list has no time to
    // scroll on the way.
    void carry(const Vec2& from, const Vec2& to) {
        lift(from);
        input.touchMoved(1, to);
        input.touchEnded(1, to);
    }
    // No frame passes between the two calls, so a tap can't turn into a lift.
    void tap(const Vec2& place) {
        input.touchBegan(1, place);
        input.touchEnded(1, place);
    }
    // The serial of the item under the finger, or 0 while nothing is carried.
    static int64_t carried() { return ItemNodeMoveHelper::GetTouchNodeLayer()->GetCarryItemServerID(); }

    engine::Input& input = engine::Input::getInstance();
    CppLua& lua = CppLua::getInstance();
    QXLayer* window = nullptr;
    QXListNode* frame = nullptr;
};

TEST_F(Slots, ShowTheirContentAndItsMarks) {
    // The fields of an item are container, box, serial, type, count and further message fields.
    // Serials 10 and 11 share type 1001.
    enterWith({{1, 0, 10, 1001, 5, "bybind: 2"}, {1, 1, 11, 1001}, {1, 2, 12, 3016}});
    openWindow();
    QXItemNode& slot = *addSlot(EICT_PlainSlot, 0);
    // Each call adds a plus, so the text tells how often the slot has reported a change since
    // heard was last read.
    run("function changed() Heard = (Heard or '') .. '+' end");
    slot.SetItemChangeLua("changed");
    slot.SetEquipBack("6001005001");
    auto state = [&] { return heard() + looks(&slot); };
    EXPECT_EQ(state(), " 0035 5001");
    slot.InitItemWithID(10);
    slot.setSelected(true);
    EXPECT_EQ(state(), "+ 0035 1001 0037 x5 0038");
    items.lockItemBy64(EICT_Bag, 11, false);
    // The type stays 1001, so no change is reported and the selection 0038 stays. The count and
    // the 0037 of the bound stack go, and the 0039 of the locked one comes.
    slot.InitItemWithID(11);
    EXPECT_EQ(state(), " 0035 1001 0038 0039") << "a stack of the same type";
    // Another type under the same serial is a change, and it clears the selection too.
    arrive({1, 1, 11, 1002});
    slot.InitItemWithID(11);
    EXPECT_EQ(state(), "+ 0035 1002");
    slot.InitItemWithID(12);
    // Type 3016 is shown by an animation, for which looks notes no grey, so the text has no sign
    // of it.
    slot.SetItemGray(true);
    EXPECT_EQ(state(), "+ 0035 ~6001004001");
    slot.initWithGrayID(3001, 0);
    EXPECT_EQ(state(), "+ 0035 grey3001");
    // initWithGrayID got a type but no serial. The slot now holds a temporary record under a
    // serial of its own.
    const int64_t temporary = slot.get_Item_Server_id();
    slot.setBind(true);
    // The slot is refilled from the very record it holds. Releasing that record first would lose
    // the bind and make the lookup below return null.
    slot.InitItemWithID(temporary);
    EXPECT_TRUE(items.getGoodsInfoTemp(temporary)->m_bBind);
    // In this code 77 becomes the serial and the last field, 3, the count. The earlier temporary
    // record goes when the slot takes the new item.
    slot.InitItemWithCode("<Equip=99|77|0|0|3>");
    EXPECT_EQ(state(), "+ 0035 0041 x3");
    EXPECT_EQ(items.getGoodsInfoTemp(temporary), nullptr);
    EXPECT_EQ(items.getGoodsInfoTemp(77)->m_nNum, 3);
    // Blanking a blank slot is no change, so two calls give one plus.
    for (int time = 0; time < 2; ++time) slot.setBlank(true);
    EXPECT_EQ(state(), "+ 0035 5001");
    slot.setBlock();
    EXPECT_EQ(state(), " 0040 5001");
    // A code that ends early, has no fields or follows other text leaves the slot empty.
    for (const char* damaged : {"<Equip=", "<Equip=>", "see <Equip=1001|5>"}) {
        slot.InitItemWithCode(damaged);
        EXPECT_FALSE(slot.HadItem()) << damaged;
    }

    // The end 1 is long past, so the cooldown seen below comes from the buff, which ends in 300
    // ms. After 0.6 s both values are 0, and the cooldown recorded for the type is still 1.
    lua.AddItemCD(424242, 1);
    slot.initWithBuffItem(424242, 300, getCurSysTime() + 300);
    EXPECT_TRUE(slot.IsInCD());
    EXPECT_EQ(slot.GetBuffLeftTime(), 300);
    play(0.6f);
    EXPECT_EQ(slot.GetBuffLeftTime() + slot.IsInCD(), 0);
    EXPECT_EQ(lua.GetItemEndCD(424242), 1);
}

TEST_F(Slots, ShowEquipmentAnewUnlessItIsTheSameBareType) {
    enterWith({{1, 0, 10, 3001}, {1, 1, 11, 3001}});
    openWindow();
    QXItemNode& slot = *addSlot(EICT_PlainSlot, 0);
    run("function changed() Heard = (Heard or '') .. '+' end");
    slot.SetItemChangeLua("changed");
    constexpr int64_t bareType = 0;
    // The loop greys and selects the slot after each check, so a text shows whether the next step
    // resets that. Repeating the bare type keeps both marks and gives no plus. Going from 10 to 11
    // resets them, though the type is 3001 both times.
    const std::pair<int64_t, const char*> steps[] = {
        {bareType, "+ 0035 3001"}, {bareType, " 0035 grey3001 0038"}, {10, "+ 0035 3001"},
        {11, "+ 0035 3001"},       {bareType, "+ 0035 3001"},
    };
    for (const auto& [serial, expected] : steps) {
        if (serial == bareType) {
            slot.initNoDataItem(3001, 0);
        } else {
            slot.InitItemWithID(serial);
        }
        EXPECT_EQ(heard() + looks(&slot), expected) << serial;
        slot.SetItemGray(true);
        slot.setSelected(true);
    }
}

TEST_F(Slots, TellNothingOfAnItemThatIsUsedUp) {
    enterWith({{EICT_Bag, 0, 10, 1001, 5}, {EICT_Bag2, 0, 11, 1001, 5}});
    openWindow();
    QXItemNode& slot = *addSlot(EICT_PlainSlot, 0);
    // The script reaches the count through the slot's item data, so after the removal it works
    // with an item that the container no longer has.
    run("function counted(slot) Heard = tostring(QX_DATA.Item_GetNum(QX_DATA.Item_GetDataWithItemCtrl(slot, "
        "0).ItemID)) end");
    slot.SetNumChangeLua("counted");
    for (auto [container, serial] : {std::pair(EICT_Bag, 10), {EICT_Bag2, 11}}) {
        slot.initWithItem(items.getItemWithCon64(container, serial));
        slot.DoNumChangeLua();
        EXPECT_EQ(heard(), "5");
        hear("ID_COMMAND_Package_ItemRemove e_contype: " + std::to_string(container) +
             " n64_serial: " + std::to_string(serial) + " n_index: 0");
        // The slot hasn't been refilled since the removal, yet the script must read 0 and not the
        // old 5.
        slot.DoNumChangeLua();
        EXPECT_EQ(heard(), "0");
    }
}

TEST_F(Slots, OnlyTheSlotOfAChangeIsFilledAndCoolsDown) {
    enterWith({{4, 1, 10, 1003, 2}});
    openWindow();
    QXItemNode* slots[] = {addSlot(EICT_Storage, 0), addSlot(EICT_Storage, 1), addSlot(EICT_Storage, 2)};
    redraw();
    // The first slot goes while it is bound. The update below names a box, not a position among
    // the slots, so box 1 must still reach slots[1].
    slots[0]->removeFromParent();
    program.frame();
    lua.AddItemCD(1003, getCurSysTime() + 3000);
    lua.UpdateStoneOneItem(1);
    EXPECT_TRUE(slots[1]->IsInCD());
    EXPECT_FALSE(slots[2]->HadItem());
}

TEST_F(Slots, LoseTheirLockWhenTidyingIsRefused) {
    enterWith({{1, 0, 10, 1003}});
    openWindow();
    QXItemNode* slot = addSlot(EICT_Bag, 0);
    for (const std::string answer : {"ItemReorderWithIndex", "ItemReorderWithOrder"}) {
        // The lock is set anew for each answer. The slot must then lose it through the refusal
        // alone, without another redraw.
        items.LockAllItem(EICT_Bag, true);
        redraw();
        ASSERT_TRUE(slot->IsLock());
        hear("ID_COMMAND_Package_" + answer + " e_contype: 1 dw_error: 3");
        EXPECT_FALSE(slot->IsLock()) << answer;
    }
}

TEST_F(Slots, PreviewsShowTheWearer) {
    enterWith({{5, 2, 10, 3004}});
    player().setAttribute(Attribute::hair, 0);
    openWindow();
    QXItemNode *head = addSlot(EICT_Equip, 1), *body = addSlot(EICT_Equip, 2);
    // Before a preview is asked for, the state is -1.
    EXPECT_EQ(body->DownLoadFinishState(), -1);
    for (QXItemNode* slot : {head, body}) slot->SetEquipView(QXItemNode::previewOnly);
    redraw();
    // The head slot holds no item and still shows an animation of the wearer. The body slot shows
    // the wearer and the worn piece.
    EXPECT_EQ(looks(head) + looks(body), " ~1990400003 ~3040100000 ~6001130040");
    // Switching the preview off takes its animations away, and switching it on must bring them
    // back without a redraw.
    for (QXItemNode* slot : {head, body}) {
        slot->SetEquipView(QXItemNode::noPreview);
        EXPECT_EQ(looks(slot), " 0035");
        slot->SetEquipView(QXItemNode::previewOnly);
    }
    EXPECT_EQ(looks(head) + looks(body), " ~1990400003 ~3040100000 ~6001130040") << "switched on again";
    // One number checks both states: 0 * 10 for the head plus 2 for the body.
    EXPECT_EQ(head->DownLoadFinishState() * 10 + body->DownLoadFinishState(), 2);
    // What is worn in box 24 appears in the preview of the head slot, which is box 1.
    arrive({5, 24, 11, 3015});
    EXPECT_EQ(looks(head), " ~6001130150");
    arrive({5, 1, 12, 3010});
    EXPECT_EQ(looks(head), " ~6001130150") << "the hat hides the helmet";
    // With the hat gone, the helmet that arrived under it is seen. The body slot falls back to the
    // wearer alone.
    hear(
        "ID_COMMAND_Package_ItemRemove e_contype: 5 n64_serial: 11 n_index: 24\n"
        "ID_COMMAND_Package_ItemRemove e_contype: 5 n64_serial: 10 n_index: 2");
    EXPECT_EQ(looks(head) + looks(body), " ~6001130100 ~3040100000");

    // The wearer is now the remote role with the matching id 7, so the lower animation differs
    // from the player's.
    RemoteRoleStateMgr::getInstance().GetRemoteRoleData().roleId = 7;
    body->setOtherRoleID(7);
    body->SetEquipView(QXItemNode::previewWithIcon);
    body->initNoDataItem(3005, 2);
    EXPECT_EQ(looks(body), " 0035 3005 ~3070100000 ~6001130050");
}

TEST_F(Slots, TapsTellUseAndMove) {
    enterWith({{1, 0, 10, 1001}, {1, 1, 11, 1002}, {4, 0, 12, 1003}});
    openWindow();
    QXItemNode *slot = addSlot(EICT_Bag, 0), *wanting = addSlot(EICT_PlainSlot, 3);
    addSlot(EICT_Storage, 0);
    redraw();
    const Vec2 bag = placeOf(EICT_Bag, 0);
    // The wait gives a tap time to count as a single one. Removing the window tells whether it was
    // open and clears it for the next check.
    auto closed = [&](const char* name) {
        play(0.5f);
        return widgets::Windows::getInstance().remove(name);
    };
    // Two taps in quick succession use the item and must not open the tip as well.
    tap(bag);
    tap(bag);
    EXPECT_EQ(server.receive(ID_COMMAND_Package_C_UseItem).n64_itemid(), 10);
    EXPECT_FALSE(closed("QXItemTip"));
    tap(bag);
    EXPECT_TRUE(closed("QXItemTip"));
    EXPECT_EQ(heard(), "QXItemTip(" + std::to_string(slot->getThisHandleID()) + ")");

    // An empty need fits both bag items, 10 and 11. Item 12 lies in the storage and isn't offered.
    const NeedItemData anything;
    wanting->SetNeedItemData(&anything);
    tap(wanting->getPosition());
    EXPECT_TRUE(closed("QXTempBag"));
    EXPECT_EQ(heard(), "QXTempBag(" + std::to_string(wanting->getThisHandleID()) + ",10#11)");

    // While a window of this name is open, a double tap moves an item instead of using it. Item 10
    // goes to storage box 1, since 12 takes box 0, and 12 goes to bag box 2, since 10 and 11 take
    // boxes 0 and 1.
    widgets::Windows::getInstance().add(engine::Node::create(), "QXStorage");
    for (const Vec2& place : {bag, bag, placeOf(EICT_Storage, 0), placeOf(EICT_Storage, 0)}) tap(place);
    for (const auto& [serial, to] : {std::pair(10, 1), std::pair(12, 2)}) {
        const auto request = server.receive(ID_COMMAND_Package_C_ChangeItemPosInDifferentCon);
        EXPECT_EQ(std::pair(static_cast<int>(request.n64_serial()), request.n_posdst()),
                  std::pair(serial, to));
    }
}

TEST_F(Slots, TheTipsButtonDropsTheItem) {
    enterWith({{1, 0, 10, 1001}});
    openWindow();
    QXItemNode* slot = addSlot(EICT_Bag, 0);
    redraw();
    slot->AddTipBtnData("", "other", "QXBag.Other");
    slot->AddTipBtnData("", "drop", "QXBag.Discarded");
    // Builds the frames and the button of the tip in place of a script. The button carries the
    // event of the second entry added above.
    LuaControl::GetInstance()->RegFunc("buildTip", [](lua_State*) {
        QXLayer* tip = CppLua::getInstance().GetUsedLayer("QXItemTip");
        QXListNode *outer = QXListNode::create(), *inner = QXListNode::create();
        outer->joinWindow(*tip, "Frame");
        tip->setMainFrame(outer);
        inner->joinWindow(*outer, "ItemFrame_1");
        QXNormalButton* button = QXNormalButton::CreateByPIR("6000100001");
        button->setPosition(900, 500);
        button->joinWindow(*inner, "Btn_Menu2");
        button->SetLuaClickEvent("QXBag.Discarded");
        return 0;
    });
    // The table reads buildTip while this runs, so it has to be registered before. Discarded is
    // empty, so the request to the server comes from the C++ side.
    run("QXItemTip = {main = buildTip} QXBag = {Discarded = function() end}");
    slot->DoSingleClickOpt();
    play(0.5f);
    ASSERT_TRUE(program.tap("Btn_Menu2"));
    EXPECT_EQ(server.receive(ID_COMMAND_Package_C_PutdownItem).n64_serial(), 10);
}

TEST_F(Slots, SurviveWhatScriptsDoToThem) {
    enterWith({{1, 0, 10, 1001, 5, "bybind: 2"}, {5, 2, 11, 3004}});
    openWindow();
    QXItemNode *bag = addSlot(EICT_Bag, 0), *body = addSlot(EICT_Equip, 2);
    body->SetEquipView(QXItemNode::previewWithIcon);
    lua.AddItemCD(1001, getCurSysTime() + 5000);
    redraw();
    for (QXItemNode* slot : {bag, body}) {
        // The slot loses its own pictures here. Blanking and refilling it must build them anew and
        // not reach for the removed ones.
        slot->removeAllChildren();
        program.frame();
        slot->setBlank(true);
    }
    redraw();
    EXPECT_TRUE(bag->HadItem() && body->HadItem());

    run("function close(slot) QX_UI.WndClose(slot) end");
    // The change script closes the window that holds the slot in the middle of the slot's own
    // update, which must still run to its end.
    bag->SetItemChangeLua("close");
    bag->setBlank(false);
    lua.UpdateBagNode(0);
    play(0.5f);
    EXPECT_FALSE(lua.GetUsedLayer("QXBag"));
}

TEST_F(Slots, ItemsAreCarriedToTheirPlaces) {
    enterWith({{1, 0, 10, 1001}, {1, 1, 11, 3004}, {1, 2, 12, 3005}, {4, 0, 13, 1003}, {16, 3, 14, 3004}});
    openWindow();
    QXItemNode* bag[] = {addSlot(EICT_Bag, 0), addSlot(EICT_Bag, 1), addSlot(EICT_Bag, 2),
                         addSlot(EICT_Bag, 3)};
    addSlot(EICT_Storage, 0);
    addSlot(EICT_Equip, 2);
    addSlot(EICT_Equip2, 103);
    redraw();
    const Vec2 potion = placeOf(EICT_Bag, 0), worn = placeOf(EICT_Equip, 2), ground(900, 500);

    input.touchBegan(1, potion);
    // A finger that strays by 41 before the item is lifted doesn't lift it any more, however long
    // it then rests.
    input.touchMoved(1, potion + Vec2(41, 0));
    play(0.5f);
    EXPECT_EQ(carried(), 0);
    input.touchEnded(1, potion + Vec2(41, 0));
    lift(potion);
    // A redraw during the carry must not put the item back, or it would be seen twice.
    redraw();
    EXPECT_EQ(carried(), 10);
    EXPECT_FALSE(bag[0]->HadItem());
    input.touchMoved(1, ground);
    // A cancelled touch is no drop, even outside the window, so the item returns.
    input.touchCancelled(1);
    EXPECT_TRUE(bag[0]->HadItem());

    // A second finger puts it back and lifts another item, which the first finger doesn't drop.
    lift(potion);
    input.touchMoved(1, ground);
    input.touchBegan(2, ground);
    input.touchEnded(2, ground);
    input.touchBegan(2, placeOf(EICT_Bag, 1));
    play(0.4f);
    input.touchEnded(1, ground);
    EXPECT_EQ(carried(), 11);
    input.touchCancelled(2);

    // Where nothing is asked, the item is back in its slot.
    for (const auto& [box, to] : {std::pair(0, potion), {0, worn}, {0, Vec2(600, 200)}, {2, worn}}) {
        // The goals are the item's own slot, worn equipment under a potion, a spot of the window
        // without a slot, and worn equipment under type 3005.
        carry(placeOf(EICT_Bag, box), to);
        EXPECT_TRUE(bag[box]->HadItem()) << to.x;
        EXPECT_EQ(carried(), 0);
    }
    carry(placeOf(EICT_Storage, 0), ground);
    EXPECT_TRUE(askedNothing());

    carry(potion, placeOf(EICT_Storage, 0));
    EXPECT_EQ(server.receive(ID_COMMAND_Package_C_ChangeItemPosInDifferentCon).n_posdst(), 1)
        << "the first free one";
    carry(placeOf(EICT_Bag, 1), placeOf(EICT_Equip2, 103));
    EXPECT_EQ(asked(ID_COMMAND_Package_C_OnEquip), "e_posdst: 103 n64_serial: 11");
    hear("ID_COMMAND_Package_OnEquipResult dw_error: 1 n64_serial: 11");
    EXPECT_TRUE(bag[1]->HadItem());
    // Bag boxes 0 to 2 are taken, so the worn piece is sent to box 3 although the finger ended on
    // box 1.
    carry(placeOf(EICT_Equip2, 103), placeOf(EICT_Bag, 1));
    EXPECT_EQ(asked(ID_COMMAND_Package_C_OnUnequip), "n_bagpos: 3 n64_serial: 14 e_posdst: 103");
    carry(placeOf(EICT_Bag, 1), placeOf(EICT_Bag, 3));
    EXPECT_EQ(server.receive(ID_COMMAND_Package_C_ChangeItemPosInSameCon).n_posdst(), 3);
    // This item isn't bound, so the request goes out at once. A bound one is asked about first, as
    // the next test shows.
    carry(placeOf(EICT_Bag, 2), ground);
    EXPECT_EQ(server.receive(ID_COMMAND_Package_C_PutdownItem).n64_serial(), 12);
}

TEST_F(Slots, ShowAnItemAgainWhenItsDropIsForgottenWithTheConnection) {
    const Piece bound{1, 0, 10, 1001, 1, "bybind: 2"};
    enterWith({bound});
    openWindow();
    QXItemNode* slot = addSlot(EICT_Bag, 0);
    redraw();
    carry(placeOf(EICT_Bag, 0), {900, 500});
    ASSERT_FALSE(slot->HadItem());
    // The data are cleared and sent again, as after a new login. The question is still on the
    // screen, but its answer must no longer drop anything.
    items.initData();
    hear("ID_COMMAND_Package_SetRoleInitAllItem n_bagsize: 10 s_itemdata " + record(bound));
    EXPECT_TRUE(slot->HadItem());
    ASSERT_TRUE(program.tap("确定"));
    EXPECT_TRUE(askedNothing());
}

TEST_F(Slots, AListScrollsUnderACarriedItemAndAWindowClosesUnderIt) {
    enterWith({{1, 0, 10, 1001}});
    openWindow();
    // Rows are 80 high and the list 240, so three of the eight rows are in sight.
    QXScrollFrame* list = QXScrollFrame::create({200, 240});
    list->joinWindow(*frame, "list");
    list->setPosition(100, 300);
    list->SetItemHeight(80);
    list->setVisible(true);
    std::vector<QXItemNode*> slots;
    for (int box = 0; box < 8; ++box) slots.push_back(addSlot(EICT_Bag, box, list->AddItem(box)));
    list->UpdateNodeFrame(true);
    redraw();
    auto middle = [&](int box) { return slots[box]->toWorld({0, 0}); };

    carry(middle(0), middle(4));
    EXPECT_TRUE(askedNothing()) << "that row is out of sight";
    // The edge is 60 below the middle of the third row, so 20 past its lower border, where a
    // carried item makes the list scroll.
    const Vec2 top = middle(0), edge = middle(2) - Vec2(0, 60);
    lift(top);
    // The finger wavers by one so that it keeps sending moves. The loop ends when row 4 has risen
    // to where row 2 was, edge.y + 60, or after 600 frames.
    for (int step = 0; step < 600 && middle(4).y < edge.y + 60; ++step) {
        input.touchMoved(1, edge + Vec2(step % 2, 0));
        program.frame();
    }
    EXPECT_EQ(carried(), 10);
    const Vec2 target = middle(4);
    input.touchMoved(1, target);
    input.touchEnded(1, target);
    EXPECT_EQ(server.receive(ID_COMMAND_Package_C_ChangeItemPosInSameCon).n_posdst(), 4);

    hear("ID_COMMAND_Package_ChangeItemPosInSameCon e_contype: 1 n64_serial_1: 10 n_posdst_1: 4 n_num_1: 1");
    play(1);
    lift(middle(4));
    EXPECT_EQ(carried(), 10);
    // The window goes while its item is under the finger. The place now lies outside any bag
    // window, and the end of the touch must still not count as a drop on the ground.
    widgets::Windows::getInstance().remove("QXBag");
    program.frame();
    input.touchEnded(1, target);
    EXPECT_EQ(carried(), 0);
    EXPECT_TRUE(askedNothing()) << "it isn't dropped where the window was";
}

TEST_F(Slots, AnItemGoesToAnotherWindowAfterItsRowHasScrolledAway) {
    enterWith({{1, 0, 10, 1001}});
    openWindow();
    QXScrollFrame* list = QXScrollFrame::create({200, 240});
    list->joinWindow(*frame, "list");
    list->setPosition(100, 300);
    list->SetItemHeight(80);
    list->setVisible(true);
    QXItemNode* first = addSlot(EICT_Bag, 0, list->AddItem(0));
    // The touch also passes through to the list, which could then follow the same finger. The last
    // check guards against that.
    first->setNodeSwallowTouches(false);
    for (int box = 1; box < 8; ++box) list->AddItem(box);
    list->UpdateNodeFrame(true);
    openWindow("QXStorage");
    frame->setPosition(640, 0);
    const Vec2 target = addSlot(EICT_Storage, 2)->toWorld({});
    redraw();

    lift(first->toWorld({}));
    // A point just below the list scrolls it until the item's own row is out of sight. The carry
    // must go on without a visible slot behind it.
    input.touchMoved(1, {150, 280});
    for (int i = 0; i < 70; ++i) program.frame();
    EXPECT_FALSE(first->isShown());
    input.touchMoved(1, target);
    // From here the list must stand still, although the finger moves on and is lifted elsewhere.
    const Vec2 reached = list->GetCurPos();
    play(0.2f);
    input.touchEnded(1, target);
    EXPECT_EQ(server.receive(ID_COMMAND_Package_C_ChangeItemPosInDifferentCon).n_posdst(), 2);
    play(0.2f);
    EXPECT_EQ(list->GetCurPos(), reached);
}

TEST_F(Slots, APickedItemFliesToTheBag) {
    enterWith({});
    openWindow();
    QXNormalButton* button = QXNormalButton::CreateByPIR("6000100023");
    button->setPosition(300, 50);
    // The layer gets the button's handle, not a pointer, so it can find out later that the button
    // has gone.
    PickItemActLayer* layer = PickItemActLayer::create(button->joinWindow(*frame, "bag"));
    frame->addChild(layer);
    items.setPickItemLayer(layer);
    const Vec2 beside = player().getPosition() + Vec2(60, 0);
    items.AddPickItemActData(1, ItemTypeData::moneyTypeId, beside, 150);
    items.AddPickItemActData(2, 3016, beside, 1);
    items.AddPickItemActData(3, 1001, beside, 1);
    items.DeletePickItemActData(3);
    // A flight is played once. The second call for 1 and the call for the deleted 3 add nothing,
    // which leaves two pictures.
    for (int id : {1, 1, 2, 3}) items.PlayPickItemActData(id);
    EXPECT_EQ(looks(layer), " 0002 ~6001004001");
    const engine::Node& coins = *layer->getChildren().at(0);
    // The player is drawn at 640, 360, and the item lay 60 to the right.
    EXPECT_EQ(coins.getPosition(), Vec2(700, 360));
    play(1);
    EXPECT_EQ(coins.getPosition(), Vec2(300, 50));
    EXPECT_EQ(looks(layer), "");

    // Without its button the layer has no goal left, and updating the goal must stop it.
    button->removeFromParent();
    program.frame();
    items.UpdatePickItemBagPos();
    EXPECT_FALSE(layer->IsRunning());
}
