// Widgets of a script's window that follow the player's values and containers, and hand touches to scripts.
#include "base/clock.h"
#include "engine/log.h"
#include "item/package_manager.h"
#include "item/qx_item_node.h"
#include "role/role_manager.h"
#include "support/scripts.h"
#include "widgets/controls/qx_edit_box.h"
#include "widgets/controls/qx_lua_progress.h"
#include "widgets/controls/qx_normal_button.h"
#include "widgets/pictures/qx_anim_node.h"
#include "widgets/pictures/qx_pic_number.h"
#include "world/world.h"

class Bindings : public Scripts {
protected:
    Bindings() {
        base::setGameTime(100'000);
        openWorld();
        data.write(
            "Script/W.lua",
            "W = {} function W.main() W.frame = QX_UI.Nivra_WndCreateWnd(AttachPartent, 'Frame', '90', 0, 0, "
            "320, 240) "
            "end function W.close() QX_UI.WndClose(W.frame) end");
        run("LoadLuaFileForce('W', '', '')");
        stage.frame();
    }

    // A widget of the window, which its script knows by the name.
    template <class Kind>
    Kind* add(Kind* widget, const std::string& name, float x = 0, float y = 0) {
        widget->setPosition(x, y);
        const int handle = widget->joinWindow(*lua.GetUsedLayer("W")->getMainFrame(), name);
        run("W." + name + " = " + std::to_string(handle));
        return widget;
    }
    QXLabel* follow(const std::string& name, int kind, int param = 0) {
        QXLabel* label = add(QXLabel::create(true), name);
        label->setString("-");
        EXPECT_EQ(value(engine::format("QX_SYS.P_BindTextValue(W.%s, %d, %d)", name.c_str(), param, kind)),
                  "true");
        return label;
    }
    QXItemNode* slot(const std::string& name, int index, const char* bind, float x = 0) {
        QXItemNode* slot = add(QXItemNode::create(), name, x, 100);
        slot->setBoxID(index);
        run(engine::format("QX_SYS.%s(W.frame, W.%s)", bind, name.c_str()));
        return slot;
    }
    void put(EItemConType container, int16_t index, int64_t serial, uint32_t type = 1001) {
        ItemDataInfo item;
        item.m_eConType = container;
        item.m_n16Index = index;
        item.m_n64Serial = serial;
        item.m_dwTypeId = type;
        item.m_nNum = 3;
        item.m_nWeight = 2;
        items.addNewItem(item);
        items.ResetBagAllItemWeight();
    }
    // What a slot shows: an item's number, "" for nothing.
    static std::string shown(const QXItemNode* slot) {
        return slot->HadItem() ? std::to_string(slot->GetCurItemData()->serial) : "";
    }

    PackageManager& items = PackageManager::getInstance();
};

TEST_F(Bindings, ValuesThatChangeAreShown) {
    struct {
        int kind, param;
        int64_t current, maximum;
        const char* text;
    } const cases[] = {
        {ESV_HP, 0, 0, 1, "-"},  // as after every way into the world: nothing has changed
        {ESV_HP, 0, 0, 0, "0/0"},
        {ESV_HP, 0, 5, 40, "5/40"},
        {ESV_HP, 1, 6, 40, "15%"},
        {ESV_MP, 1, 5, 40, "12%"},
        {ESV_MP, 1, 50, 200, "25%"},
        {ESV_EXP, 1, 7, 0, "0%"},
        {ESV_EXP, 1, INT64_MAX, 300, "100%"},
        {ESV_LEVEL, 0, 0, 0, "7"},
        {ESV_NAME, 0, 0, 0, "阿澄"},
        {ESV_POWER, 0, 1, 0, "-"},
        {ESV_POWER, 0, 12, 0, "12"},
        {ESV_BAG, 0, 0, 0, "2/30"},
        {ESV_STORAGE, 1, 0, 0, "10%"},
        {ESV_WEIGHT, 0, 0, 0, "12/80"},
    };
    RoleManager::getInstance().init(1);
    LocalPlayer& player = *RoleManager::getInstance().getLocalPlayer();
    player.setLevel(7);
    player.setName("阿澄");
    player.setAttribute(84, 80);
    items.setConSize(EICT_Bag, 30);
    items.setConSize(EICT_Storage, 10);
    put(EICT_Bag, 0, 1);
    put(EICT_Bag, 4, 2);
    put(EICT_Storage, 0, 3);
    for (const auto& [kind, param, current, maximum, text] : cases) {
        QXLabel* label = follow("value", kind, param);
        lua.UpdateNodeShowValue(current, maximum, kind);
        EXPECT_EQ(label->getString(), text) << kind;
        label->setString("kept");
        if (kind <= ESV_POWER) lua.UpdateNodeShowValue(current, maximum, kind);
        EXPECT_EQ(label->getString(), "kept") << "what didn't change isn't shown again";
        label->removeFromParent();
        stage.frame();
    }

    auto* bar = add(QXNormalLuaProgress::create("6002900021", "0", 60, 10, 1), "bar");
    run("QX_SYS.P_BindTextValue(W.bar, 1, 0)");
    lua.UpdateNodeShowValue(30, 40, ESV_HP);
    EXPECT_EQ(bar->GetProgressPercent(), 75);
    auto* number = add(QXPicNumber::create({"6005000001"}), "number");
    run("QX_SYS.P_BindTextValue(W.number, 0, 0)");
    lua.UpdateNodeShowValue(31, 40, ESV_HP);
    EXPECT_EQ(number->GetNumber(), "31/40");
    for (const char* wrong : {"W.bar, 0, 14", "W.bar, 0, 2^31", "0, 0, 0", "77, 0, 0"}) {
        EXPECT_EQ(value("QX_SYS.P_BindTextValue(" + std::string(wrong) + ")"), "false") << wrong;
    }
    lua.UpdateNodeShowValue(1, 1, 14);
    lua.UpdateNodeShowValue(1, 1, -1);
}

TEST_F(Bindings, MoneyIsWrittenByTheScriptWhichMayCloseTheWindow) {
    run("function G_ShowMyMoneyNum(handle, amount, param) "
        "say((handle == W.money and 'money' or 'coins') .. ':' .. amount .. ':' .. param) end");
    follow("money", ESV_MONEY + 1, 5);
    run("QX_SYS.P_BindTextValue(W.money, 6, 9)");
    lua.SetNodeValue(follow("coins", ESV_OTHER_COINS, 7), 40);
    items.setCoin(1, 9'000'000'000);
    items.setOtherCoin(40, 12);
    heard();
    lua.UpdateNodeShowValue(0, 0, ESV_OTHER_COINS);
    run("QX_SYS.Bag_UpdatePlayerCapital()");
    EXPECT_EQ(heard(), "coins:12:7 money:9000000000:5 money:9000000000:6");

    run("function G_ShowMyMoneyNum() say('closed') W.close() end");
    lua.UpdateNodeShowValue(0, 0, ESV_MONEY + 1);
    stage.frame();
    heard();
    lua.UpdateNodeShowValue(0, 0, ESV_MONEY + 1);
    EXPECT_EQ(heard(), "");
}

TEST_F(Bindings, SlotsFollowTheirContainers) {
    items.setConSize(EICT_Bag, 2);
    items.setConSize(EICT_Storage, 2);
    QXItemNode* bag[] = {slot("b0", 0, "Bag_BindBagItemCtrl"), slot("b1", 1, "Bag_BindBagItemCtrl"),
                         slot("b2", 2, "Bag_BindBagItemCtrl")};
    QXItemNode* stored = slot("s", 1, "Storage_BindItem");
    QXItemNode* worn[] = {slot("e99", 99, "Bag_BindEquipItemCtrl"),
                          slot("e100", 100, "Bag_BindEquipItemCtrl")};
    put(EICT_Bag, 0, 10);
    put(EICT_Storage, 1, 11);
    put(EICT_Equip, 99, 12);
    put(EICT_Equip2, 0, 13);
    run("function changed(handle) say('changed') end QX_UI.WndRegistScript(W.b0, 2, 'changed') "
        "QX_SYS.Bag_Update() QX_SYS.Storage_UpdatePage()");
    EXPECT_EQ(heard(), "changed");
    lua.UpdateEquipAllItem();
    EXPECT_EQ(shown(bag[0]), "10");
    EXPECT_EQ(shown(bag[1]), "");
    EXPECT_EQ(shown(stored), "11");
    EXPECT_EQ(shown(worn[0]), "12");
    EXPECT_EQ(shown(worn[1]), "13");

    put(EICT_Bag, 1, 14);
    items.removeItemWithIndex(EICT_Bag, 0);
    lua.UpdateBagOneItem(1);
    EXPECT_EQ(shown(bag[0]) + " " + shown(bag[1]), "10 14");
    lua.UpdateBagNode(1);
    EXPECT_EQ(shown(bag[0]) + " " + shown(bag[1]), " 14");
    lua.UpdateAllItemNodeNewID(14, 15);
    EXPECT_EQ(shown(bag[1]), "15");

    // What a listening slot shows is followed wherever it goes, until the player has it no more.
    QXItemNode* link = add(QXItemNode::create(), "link");
    run("QX_UI.P_ItemCtrlAddListen(W.link)");
    link->InitItemWithID(11);
    items.removeItemWithIndex(EICT_Storage, 1);
    put(EICT_Bag, 0, 11);
    lua.UpdateListenItemNode();
    EXPECT_EQ(shown(link), "11");
    items.removeItemWithIndex(EICT_Bag, 0);
    lua.UpdateListenItemNode();
    EXPECT_EQ(shown(link), "");

    items.removeItemWithIndex(EICT_Equip, 99);
    lua.GetUsedLayer("W")->setVisible(false);
    lua.UpdateEquipOneItem(99);
    EXPECT_EQ(shown(worn[0]), "12") << "hidden windows wait";
    lua.GetUsedLayer("W")->setVisible(true);
    lua.UpdateEquipOneItem(99);
    EXPECT_EQ(shown(worn[0]), "");

    // A slot that is gone is forgotten, and so is a window that closes while it is filled.
    bag[1]->removeFromParent();
    stage.frame();
    EXPECT_EQ(lua.GetBindNodeLayer(0)->begin()->second.vecItemNode.size(), 2u);
    run("function changed() W.close() end");
    put(EICT_Bag, 0, 16);
    lua.UpdateBagNode(0);
    stage.frame();
    EXPECT_TRUE(lua.GetBindNodeLayer(0)->empty());
    lua.UpdateBagNode(0);
}

TEST_F(Bindings, PreviewsOfEquipmentStartTogether) {
    std::vector<QXAnimNode*> previews;
    for (const char* bind : {"Bag_BindEquipItemCtrl", "Bag_BindOtherEquipCtrl"}) {
        const int16_t index = previews.size();
        put(EICT_Equip, index, 20 + index, 3010);
        QXItemNode* worn = slot(bind, index, bind);
        worn->SetEquipView(QXItemNode::previewOnly);
        worn->InitItemWithID(20 + index);
        for (const auto& holder : worn->getChildren()) {
            for (const auto& layer : holder->getChildren()) {
                if (auto* look = dynamic_cast<QXAnimNode*>(layer.get())) previews.push_back(look);
            }
        }
        previews.at(index)->Stop();
    }
    World& world = World::getInstance();
    auto playing = [&] {
        return previews[0]->getRunningActionsCount() + previews[1]->getRunningActionsCount();
    };
    world.AddUpdateEquipViewTime();
    world.update(0.15f);
    world.AddUpdateEquipViewTime();
    EXPECT_EQ(playing(), 0u);
    world.update(0.1f);
    EXPECT_EQ(playing(), 2u);
    for (QXAnimNode* preview : previews) preview->Stop();
    world.update(0.3f);
    EXPECT_EQ(playing(), 0u);
}

TEST_F(Bindings, CoolDownsSweepOverTheirSlots) {
    items.setConSize(EICT_Bag, 2);
    QXItemNode* used = slot("b0", 0, "Bag_BindBagItemCtrl");
    QXItemNode* other = slot("b1", 1, "Bag_BindBagItemCtrl");
    put(EICT_Bag, 0, 10, 1003);
    put(EICT_Bag, 1, 11, 1002);
    lua.UpdateBagNode(0);
    EXPECT_EQ(lua.GetItemEndCD(1003), -1);
    lua.AddItemCD(1003, 100'000 + 2000);
    lua.AddItemCD(1002, 0);
    EXPECT_EQ(value("QX_DATA.Item_GetCD(1003).CurCD .. '/' .. QX_DATA.Item_GetCD(1003).ItemCD"), "2000/3000");
    lua.UpdateBagCD();
    EXPECT_TRUE(used->IsInCD());
    EXPECT_FALSE(other->IsInCD());
    stage.frames(19);
    EXPECT_TRUE(used->IsInCD());
    stage.frames(2);
    EXPECT_FALSE(used->IsInCD());
    EXPECT_EQ(lua.GetItemEndCD(1003), -1);
    lua.AddItemCD(1003, 99'000);  // over before it is seen
    lua.UpdateBagCD();
    EXPECT_FALSE(used->IsInCD());
    EXPECT_EQ(value("QX_DATA.Item_GetCD(1003).CurCD"), "0");
}

TEST_F(Bindings, AFingerReachesTheScriptsFunction) {
    run("function first() say('first') end function tapped(h) say('tap' .. h - W.frame) end "
        "function twice() say('twice') end");
    auto tapped = [&](const char* name) { return "tap" + value(engine::format("W.%s - W.frame", name)); };
    auto tap = [&](float x, float y) {
        stage.tap(x, y);
        stage.frames(4);
        return heard();
    };
    auto bind = [&](const char* name, int event, const char* function) {
        run(engine::format("QX_UI.WndRegistScript(W.%s, %d, '%s')", name, event, function));
    };
    add(QXNormalButton::CreateByPIR("6000100023"), "button", 60, 200);
    add(QXItemNode::create(), "slot", 60, 100);
    add(QXLabel::create(true), "label", 200, 200)->setString("label");
    auto* box = add(QXEditBox::create({80, 30}, engine::Sprite::create()), "box", 200, 100);
    stage.frame();

    for (const char* name : {"button", "slot"}) {
        const float y = name == std::string("button") ? 200 : 100;
        bind(name, 0, "first");
        bind(name, 0, "tapped");
        EXPECT_EQ(tap(60, y), tapped(name));
        bind(name, 0, "");
        EXPECT_EQ(tap(60, y), "");
    }
    bind("slot", 0, "first");
    bind("slot", 1, "twice");
    stage.tap(60, 100);
    EXPECT_EQ(tap(60, 100), "twice");

    for (const char* name : {"label", "box"}) bind(name, 0, "first");
    bind("label", 13, "first");
    bind("box", 8, "tapped");
    EXPECT_EQ(tap(200, 200), "");
    EXPECT_EQ(box->GetLuaClickEvent(), "tapped");

    lua.SetNodeTouchLua(lua.GetUsedLayer("W"), 0, "first");
    EXPECT_EQ(tap(300, 20), "first");
    lua.SetNodeTouchLua(nullptr, 0, "first");

    // An item tells about itself.
    put(EICT_Bag, 0, 10);
    lua.cast<QXItemNode>(lua.GetNode("W", "Frame,slot"))->InitItemWithID(10);
    tap(60, 100);
    EXPECT_TRUE(lua.GetUsedLayer("QXItemTip"));
    EXPECT_EQ(value("QXItemTip.slot == W.slot"), "true");
}
