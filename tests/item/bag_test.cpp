// The player's requests about his items, and the server's answers.
#include <random>

#include "base/clock.h"
#include "item/awaited.h"
#include "item/item_cool_downs.h"
#include "net/client_state.h"
#include "proto/Game_Package.pb.h"
#include "proto/Game_skill.pb.h"
#include "widgets/cpp_lua.h"
#include "with_items.h"

using config::text;

// Builds as text the two messages by which the server moves items, within a container and between
// two. The tests hand them to hear, and RandomPlayer answers requests with them.
class Bag : public WithItems {
protected:
    // Names two items with their new slots and counts. A first count of 0 means that this stack
    // has gone into the second; a second serial of 0 means that there is no other item. The line
    // break lets messages be strung together.
    static std::string moved(int kind, int64_t first, int to, int count, int64_t second, int secondTo,
                             int secondCount) {
        return engine::format(
            "ID_COMMAND_Package_ChangeItemPosInSameCon e_contype: %d n64_serial_1: %ld n_posdst_1: %d "
            "n_num_1: %d "
            "n64_serial_2: %ld n_posdst_2: %d n_num_2: %d\n",
            kind, first, to, count, second, secondTo, secondCount);
    }
    // One direction of an exchange: the item with this serial goes from source to slot of
    // destination. A serial of -1 stands for nothing going that way.
    struct Way {
        int source, destination, slot;
        int64_t serial;
        int count;
    };
    // Writes the same five fields twice, with 1 and 2 as the suffix for the two directions. With
    // an error other than 0 nothing may move.
    static std::string crossed(const Way& first, const Way& second, int error = 0) {
        std::string message =
            "ID_COMMAND_Package_ChangeItemPosInDifferentCon i_errorid: " + std::to_string(error);
        for (const auto& [n, way] : {std::pair(1, first), std::pair(2, second)}) {
            message += engine::format(
                " e_contypesrc_%d: %d e_contypedst_%d: %d n_posdst_%d: %d n64_serial_%d: %ld n_num_%d: %d", n,
                way.source, n, way.destination, n, way.slot, n, way.serial, n, way.count);
        }
        return message + "\n";
    }
};

TEST_F(Bag, ItemsMoveWhenTheServerSaysSo) {
    // Container, slot, serial, type and count, the count being 1 if left out. In contents, 3:7*5!
    // is slot 3 with serial 7, five pieces, locked.
    enterWith({{1, 3, 7, 1001, 5}, {1, 5, 9, 3004}, {1, 6, 11, 1001, 2}, {5, 5, 20, 3012}});
    items.getItemWith64(9)->m_nHue = 40;
    // Asking moves nothing but locks both slots until the answer comes. The four calls after the
    // check meet a lock or an equipment slot that doesn't suit, so they must send nothing.
    items.changeItemPosition(EICT_Bag, 3, 5, 0);
    EXPECT_EQ(asked(ID_COMMAND_Package_C_ChangeItemPosInSameCon),
              "e_contype: 1 n64_serial: 7 n_num: 0 n_posdst: 5 dw_npcid: 4294967295");
    EXPECT_EQ(contents(EICT_Bag), "3:7*5! 5:9! 6:11*2");
    items.changeItemPosition(EICT_Bag, 6, 5, 0);
    items.changeItemPosition(EICT_Equip, 5, 9, 0);
    items.changeItemPosition(EICT_Equip, 5, 14, 0);
    items.reorderPackage(EICT_Bag);
    EXPECT_TRUE(askedNothing());
    hear(moved(1, 7, 5, 5, 9, 3, 1));
    EXPECT_EQ(contents(EICT_Bag), "3:9 5:7*5 6:11*2");
    EXPECT_EQ(items.getItemWith64(9)->m_nHue, 40);

    hear(moved(1, 11, 6, 0, 7, 5, 7));
    EXPECT_EQ(contents(EICT_Bag), "3:9 5:7*7");
    listen("UPDATE_IEC_MSG");
    // Marks the coming arrival as part of a stack the player already had; serial 12 would be
    // announced as a gain otherwise.
    items.SetSplitAction(true);
    // A split takes two messages: this one lowers serial 7 from seven to four and names a serial
    // not yet known, and the arrival brings 12 with the other three.
    hear(moved(1, 7, 5, 4, 12, 0, 3));
    arrive({1, 0, 12, 1001, 3});
    EXPECT_EQ(contents(EICT_Bag), "0:12*3 3:9 5:7*4");
    EXPECT_EQ(heard(), "") << "a split is no gain";

    items.changeItemPosition(EICT_Bag, EICT_Storage, 5, 2, 0);
    EXPECT_EQ(server.receive(ID_COMMAND_Package_C_ChangeItemPosInDifferentCon).dw_npcid(), 1002006u);
    hear(crossed({1, 4, 5, 7, 4}, {4, 1, 2, -1, 0}, 1));
    EXPECT_EQ(contents(EICT_Bag), "0:12*3 3:9 5:7*4");
    for (const char* event : {"CHANGE_EQUIP", "UPDATE_SHOP", "UPDATE_SKILL_ITEM_COUNT"}) listen(event);
    // The server chooses slot 3 although 2 was asked for, and its word counts.
    hear(crossed({1, 4, 3, 7, 4}, {4, 1, -1, -1, 0}));
    EXPECT_EQ(
        heard(),
        "UPDATE_SHOP(UpdateTempBagChangePos_2,0,0) UPDATE_SKILL_ITEM_COUNT(7,1001,hp_small,小瓶红药水)");
    hear(crossed({1, 4, 3, 7, 4}, {4, 1, -1, -1, 0}));
    EXPECT_EQ(contents(EICT_Bag) + " | " + contents(EICT_Storage), "0:12*3 3:9 | 3:7*4");
    EXPECT_EQ(items.GetAllItemBagWeight(), 8);
}

TEST_F(Bag, TidyingOrdersByTheTable) {
    enterWith({{1, 4, 1, 1001}, {1, 1, 2, 1001}, {1, 7, 3, 99}, {1, 0, 4, 2001}, {1, 9, 5, 1002}});
    // The server's message about stacking is what makes the client work out an order and ask for
    // it.
    hear("ID_COMMAND_Package_StackItem e_contype: 1");
    const auto order = server.receive(ID_COMMAND_Package_C_ItemReorderWithIndex).n_listindex();
    // These are the old slots in their new order: type 99 from slot 7, both 1001 from 1 and 4,
    // then 1002 and 2001. Equal types keep the order of their slots.
    EXPECT_EQ(std::vector(order.begin(), order.end()), (std::vector{7, 1, 4, 9, 0}));
    // The slot numbers refer to the bag before tidying, so applying the message twice would
    // shuffle the items again. The second time has to leave them alone.
    for (int time = 0; time < 2; ++time) {
        hear("ID_COMMAND_Package_ItemReorderWithIndex e_contype: 1 i_index: [7, 1, 4, 9, 0]");
        EXPECT_EQ(contents(EICT_Bag), "0:3 1:2 2:1 3:5 4:4");
    }
    const std::string swap =
        " e_contype: 1 s_order {n_oldindex: 0 n_newindex: 1} s_order {n_oldindex: 1 n_newindex: 0}";
    // The refusal moves nothing but takes the locks off: the contents after it show no marks.
    items.LockAllItem(EICT_Bag, true);
    hear("ID_COMMAND_Package_ItemReorderWithOrder dw_error: 3" + swap);
    EXPECT_EQ(contents(EICT_Bag), "0:3 1:2 2:1 3:5 4:4");
    hear("ID_COMMAND_Package_ItemReorderWithOrder" + swap);
    EXPECT_EQ(contents(EICT_Bag), "0:2 1:3 2:1 3:5 4:4");
}

TEST_F(Bag, AnOrderIsAppliedAgainWhenItIsAwaitedOrTheBagHasChanged) {
    enterWith({{1, 0, 1, 2001}, {1, 1, 2, 1001}});
    // A swap is its own reverse, so the result tells whether the message was applied or ignored.
    auto swapped = [&] {
        hear("ID_COMMAND_Package_ItemReorderWithIndex e_contype: 1 i_index: [1, 0]");
        return contents(EICT_Bag);
    };
    // The clock passes the time limit in between, so the second request goes out although the
    // first has had no answer. Two answers are then due, and both are applied.
    for (int time = 0; time < 2; ++time) {
        hear("ID_COMMAND_Package_StackItem e_contype: 1");
        server.take(ID_COMMAND_Package_C_ItemReorderWithIndex);
        base::setGameTime(base::gameTime() + item::answerTimeout);
    }
    EXPECT_EQ(swapped(), "0:2 1:1");
    EXPECT_EQ(swapped(), "0:1 1:2") << "it was sent twice";
    // An arrival in the storage doesn't change the bag, so the next message still counts as a
    // repeat.
    arrive({4, 0, 3, 1001});
    EXPECT_EQ(swapped(), "0:1 1:2") << "a mere repeat";

    // The bag ends up holding the same as before, but it has changed in between, and that makes
    // the order count anew. The move below does the same.
    arrive({1, 2, 4, 1002});
    hear("ID_COMMAND_Package_ItemRemove e_contype: 1 n64_serial: 4 n_index: 2");
    EXPECT_EQ(swapped(), "0:2 1:1");
    hear(moved(1, 1, 0, 1, 2, 1, 1));
    EXPECT_EQ(swapped(), "0:2 1:1");
}

TEST_F(Bag, MoneyKeepsItsBitsAndIsAnnounced) {
    enterWith({});
    listen("UPDATE_IEC_MSG");
    // 9007199254740993 is 2^53 + 1, the first whole number a double can't hold, so a detour
    // through floating point would turn the last digit into 2.
    hear(
        "ID_COMMAND_Package_InitAllMoney n64_bagsilver: 9007199254740993 n64_baibaoyuanbao: 2 n64_bagcoin_1: "
        "3 n64_bagcoin_2: 4\n"
        "ID_COMMAND_Package_ChangeYuanbao money_type: 4 n_curyuanbao: 100 n_changeyuanbao: 30 b_billyuanbao: "
        "2");
    EXPECT_EQ(heard(), "") << "not in the first seconds";
    EXPECT_EQ(items.getTotalBillYuanbao(), 30);
    ClientState::getInstance().m_nNoMsgShowCD = 0;
    // A notice gives the amount, then 1 for a loss or 0 for a gain. For money_type 4 the amount
    // comes from the balances, 100 - 90 = 10, and not from the 5 in the message. For type 7 it
    // keeps its sign, 10 - 15 = -5, and the type comes last.
    const std::pair<const char*, const char*> cases[] = {
        {"ChangeSilver b_bind: true n64_cursilver: 500 n64_changesilver: -9007199254740993",
         "BandDingJinBi,9007199254740993,1"},
        {"ChangeBagCoin2 n_curcoin_2: 9 n_changecoin_2: 5", "BangDingYuanBao,5,0"},
        {"ChangeBagCoin2 n_curcoin_2: 9", ""},
        {"ChangeYuanbao money_type: 4 n_curyuanbao: 90 n_changeyuanbao: 5", "YuanBao,10,1"},
        {"ChangeYuanbao money_type: 7 n_curyuanbao: 15", "AddOtherMoney,15,7"},
        {"ChangeYuanbao money_type: 7 n_curyuanbao: 10", "AddOtherMoney,-5,7"},
        {"ChangeYuanbao money_type: 0 n_curyuanbao: 10", ""},
    };
    for (const auto& [message, notice] : cases) {
        hear(std::string("ID_COMMAND_Package_") + message);
        EXPECT_EQ(heard(), *notice ? "UPDATE_IEC_MSG(" + std::string(notice) + ")" : "");
    }
    EXPECT_EQ((std::vector{items.GetCoin(0), items.GetCoin(1), items.GetCoin(2), items.GetCoin(3),
                           items.GetOtherCoin(7), items.GetOtherCoin(0)}),
              (std::vector<int64_t>{9007199254740993, 90, 500, 9, 10, 0}));
    for (const auto& [age, isAdult] : {std::pair(17, false), {0, true}, {-1, false}, {18, true}}) {
        hear("ID_COMMAND_ROLE_MONEY_LIST role_age: " + std::to_string(age));
        EXPECT_EQ(player().IsGrownups(), isAdult) << age;
    }
}

TEST_F(Bag, ArrivalsAndRemovalsAreTold) {
    enterWith({{1, 0, 10, 1001, 3}, {1, 1, 11, 1008}});
    for (const char* event : {"UPDATE_IEC_MSG", "UPDATE_SHOP", "UPDATE_HORSE_EVENT"}) listen(event);
    // n_num is the new total: 5 after 3 is announced as a gain of 2. The fall to 4 below is passed
    // over.
    hear("ID_COMMAND_Package_AddStackItem e_contype: 1 n_index: 0 n_num: 5");
    EXPECT_EQ(heard(), "UPDATE_IEC_MSG(AddItem,小瓶红药水,2) UPDATE_SHOP(UpdateTempBagOneItem,0,10)");
    hear("ID_COMMAND_Package_AddStackItem e_contype: 1 n_index: 0 n_num: 4");
    EXPECT_EQ(heard(), "");

    items.SetBagChangeEvent("OnUPDATE_SHOP");
    // The next item of this type is used as soon as it arrives, and the number then goes back to
    // 0.
    items.SetBuyUseItemID(1002);
    arrive({1, 2, 12, 1002, 2});
    EXPECT_EQ(
        heard(),
        "UPDATE_IEC_MSG(AddItem,小瓶蓝药水,2) UPDATE_SHOP(12,1002,1) UPDATE_SHOP(UpdateTempBagAdd,0,12)");
    EXPECT_EQ(server.receive(ID_COMMAND_Package_C_UseItem).n64_itemid(), 12);
    EXPECT_EQ(items.GetBuyUseItemID(), 0);

    // Container 14 holds the horses. With none there yet, the arrival sends a request to take this
    // one; the second horse sends nothing.
    arrive({14, 0, 13, 3009});
    EXPECT_EQ(asked(ID_COMMAND_Package_C_Equip_ride), "n64_itemid: 13") << "the first horse is taken at once";
    arrive({14, 1, 14, 3009});
    EXPECT_TRUE(askedNothing());
    heard();
    hear("ID_COMMAND_Package_ItemRemove e_contype: 14 n64_serial: 14 n_index: 1");
    EXPECT_EQ(heard(), "UPDATE_HORSE_EVENT(DiscardHorse,3009,0) UPDATE_SHOP(UpdateTempBagDel,1,14)");

    // The tip must be loaded and belong to item 12 for the removal of that item to close it.
    G_LoadLuaFileForce("QXItemTip", "", "", "QXItemTip");
    items.SetTouchItemID(12);
    // n_num is what is left: two of serial 10 stay. For 11 the 3 goes into m_nUseTimes and the
    // count stays 1. Serial 99 is unknown and ignored, and 12, without a number, is gone.
    hear(
        "ID_COMMAND_Package_ItemRemove e_contype: 1 n64_serial: 10 n_index: 0 n_num: 2\n"
        "ID_COMMAND_Package_ItemRemove e_contype: 1 n64_serial: 11 n_index: 1 n_num: 3\n"
        "ID_COMMAND_Package_ItemRemove e_contype: 1 n64_serial: 99 n_index: 0\n"
        "ID_COMMAND_Package_ItemRemove e_contype: 1 n64_serial: 12 n_index: 2");
    EXPECT_EQ(contents(EICT_Bag), "0:10*2 1:11");
    EXPECT_EQ(items.getItemWith64(11)->m_nUseTimes, 3);
    EXPECT_FALSE(CppLua::getInstance().GetUsedLayer("QXItemTip"));

    heard();
    hear(
        "ID_COMMAND_Other_OpenStore\nID_COMMAND_Package_VolumeExtend n32_type: 1 n_bagnum: "
        "8\nID_COMMAND_Package_VolumeExtend dw_error: 1");
    EXPECT_EQ(heard(), "QXBag(,) QXStorage(-40#42,)");
    EXPECT_EQ(std::pair(items.getConSize(EICT_Bag), items.getConSize(EICT_Storage)), std::pair(10, 8));
}

TEST_F(Bag, EquipmentFindsItsPosition) {
    enterWith({{1, 0, 10, 3012},
               {1, 1, 11, 3013},
               {1, 2, 12, 3012},
               {1, 3, 13, 3005},
               {1, 4, 14, 3001},
               {16, 3, 15, 3004}});
    auto positionFor = [&](int64_t serial, bool byRank) {
        items.changEquip(serial, byRank);
        return server.receive(ID_COMMAND_Package_C_OnEquip).e_posdst();
    };
    EXPECT_EQ(positionFor(11, false), 5);
    listen("CHANGE_EQUIP");
    hear(crossed({1, 5, 5, 11, 1}, {5, 1, -1, -1, 0}));
    EXPECT_EQ(heard(), "CHANGE_EQUIP(OnEquip,5,0)");
    EXPECT_EQ(positionFor(10, false), 6);
    hear(crossed({1, 5, 6, 10, 1}, {5, 1, -1, -1, 0}));
    // With both positions full, the choice alternates between them.
    for (int expected : {5, 6, 5}) EXPECT_EQ(positionFor(12, false), expected);
    // By rank, it is the weaker piece that gives way: type 3012 in position 6, not 3013 in 5.
    EXPECT_EQ(positionFor(12, true), 6);
    items.LockAllItem(EICT_Equip, false);
    EXPECT_EQ(positionFor(12, true), 6);
    EXPECT_EQ(contents(EICT_Equip), "5:11 6:10!");
    // The refusal must lift the locks in both containers, on the worn piece and on the one in the
    // bag.
    hear("ID_COMMAND_Package_OnEquipResult dw_error: 177 n64_serial: 12");
    EXPECT_EQ(tips(), text(6015));
    EXPECT_EQ(contents(EICT_Equip) + " | " + contents(EICT_Bag), "5:11 6:10 | 2:12 3:13 4:14");

    items.P_BagUseItem(13);
    EXPECT_EQ(tips(), text(2019));
    // Slot 2 of the bag is occupied, and worn equipment doesn't go straight into the storage.
    items.changeItemPosition(EICT_Equip, EICT_Bag, 5, 2, 0);
    items.changeItemPosition(EICT_Equip, EICT_Storage, 5, 0, 0);
    EXPECT_TRUE(askedNothing());
    // For the second set 100 is added to the position, so 3 is asked for as 103.
    items.changeItemPosition(EICT_Equip2, EICT_Bag, 3, 0, 0);
    EXPECT_EQ(asked(ID_COMMAND_Package_C_OnUnequip), "n_bagpos: 0 n64_serial: 15 e_posdst: 103");
    EXPECT_EQ(contents(EICT_Equip2), "3:15!");
    hear("ID_COMMAND_Package_OnUnequipResult dw_error: 179 n64_serial: 15");
    EXPECT_EQ(tips() + contents(EICT_Equip2), "该装备不可脱下3:15");

    // A weapon asks for brawn as soon as it is in the hand.
    hear(crossed({1, 5, 0, 14, 1}, {5, 1, -1, -1, 0}));
    EXPECT_EQ(std::pair(items.GetAllItemEquipBrawn(), items.GetAllEquipWeight()), std::pair(5, 7));
    heard();
    hear(crossed({5, 5, 0, -1, 0}, {5, 1, 0, 14, 1}));
    EXPECT_EQ(heard(), "CHANGE_EQUIP(OffEquip,0,0)");
    EXPECT_EQ(items.GetAllItemEquipBrawn(), 0);
}

TEST_F(Bag, WornEquipmentIsWarnedOf) {
    // Ten uses cost one of the points shown: 850 leaves 15 of 100, which is listed, while the
    // sword at 800 has 20 left and isn't.
    enterWith(
        {{5, 0, 10, 3001, 1, "nusetimes: 800"}, {5, 2, 11, 3004, 1, "nusetimes: 850"}, {14, 0, 12, 3009}});
    run("RoleHead = {UpdateEquipDurable = function(text) Heard = text end}");
    items.UpdateLuaEquip(0);
    EXPECT_EQ(heard(), "<*WordColour;255,255,0;>布衣(男) 15/100</n>");
    hear("ID_COMMAND_Package_DurabilityChange n64_serial: 10 n_attacktimes: 900");
    EXPECT_EQ(tips(), "");
    // More wear than the item can take gives 0 and no negative number. The tip comes now; at 900,
    // with 10 points left, there was none.
    hear("ID_COMMAND_Package_DurabilityChange n64_serial: 10 n_attacktimes: 5000");
    EXPECT_EQ(tips(), "您的青铜剑快要损坏了，请及时修理");
    items.UpdateLuaEquip(0);
    EXPECT_TRUE(heard().starts_with("<*WordColour;255,0,0;>青铜剑 0/100</n><"));

    hear(
        "ID_COMMAND_Package_EquipLuckChangeShow i_curluck: 3 i_changeluck: "
        "-1\nID_COMMAND_Package_EquipLuckChangeShow i_changeluck: 2");
    EXPECT_EQ(tips(), "武器受到了诅咒，幸运为3");
    // Put there by hand so that the check can see it go: the message replaces the whole list, and
    // index 4 has to end as -1.
    items.getItemWith64(10)->m_arrEquipAtt[4] = {33, 1};
    hear(
        R"(ID_COMMAND_Package_EquipAttriChange n64_serial: 10 byLuck: 4 EquipAttitionalAtt: "\42\0\0\0\5\0\0\0\0\0\0\0")");
    const ItemDataInfo& sword = *items.getItemWith64(10);
    EXPECT_EQ(std::tuple(sword.m_nLuck, sword.m_arrEquipAtt[0].m_nType, sword.m_arrEquipAtt[4].m_nType),
              std::tuple(4, 34, -1));

    // A rider who changes horses rides on.
    player().setAttribute(Attribute::riding, 1);
    items.equipRide(12);
    hear("ID_COMMAND_Package_EquipRide dw_error: 7 n64_serial: 12");
    EXPECT_EQ(tips() + " " + contents(EICT_Horse), "ID_COMMAND_Package_EquipRide Error: 7 0:12");
    // The request to ride must have been sent by now, even though the horse was refused with error
    // 7.
    server.take(ID_COMMAND_WORD_C_BeginRide);
}

TEST_F(Bag, BetterEquipmentIsRecommended) {
    enterWith({{5, 2, 1, 3004}});
    listen("UPDATE_NEW_EQUIP_TIP");
    using Positions = std::map<int16_t, int64_t>;
    arrive({1, 0, 10, 3004});
    EXPECT_EQ(heard(), "");
    arrive({1, 1, 11, 3013});
    EXPECT_EQ(heard(), "QXNewEquipTipUI(,)");
    arrive({1, 2, 12, 3012});
    EXPECT_EQ(heard(), "UPDATE_NEW_EQUIP_TIP()");
    arrive({1, 3, 13, 3012});
    EXPECT_EQ(items.getRecommendMap(), (Positions{{5, 11}, {6, 12}}));
    // Type 3016 takes position 6 from serial 12 and leaves 11 in 5, while 15 is proposed for
    // position 2 in place of the 3004 worn there.
    arrive({1, 4, 14, 3016});
    arrive({1, 5, 15, 3006});
    EXPECT_EQ(items.getRecommendMap(), (Positions{{2, 15}, {5, 11}, {6, 14}}));
    heard();
    hear("ID_COMMAND_Package_ItemRemove e_contype: 1 n64_serial: 15 n_index: 5");
    EXPECT_EQ(heard(), "UPDATE_NEW_EQUIP_TIP()");
    // Serial 12 is in the list although the map gave its position to 14.
    EXPECT_EQ(items.getRecommendList(), (std::vector<int64_t>{11, 12, 14}));

    items.ClearAllEquipRecommend();
    arrive({5, 9, 16, 3016});
    arrive({1, 6, 17, 3014});
    player().setAttribute(Attribute::trading, 1);
    arrive({1, 7, 18, 3006});
    EXPECT_EQ(items.getRecommendMap(), (Positions{{10, 17}}));
}

TEST_F(Bag, EachKindOfItemHasItsUse) {
    enterWith({{1, 0, 10, 1001, 5},
               {1, 1, 11, 1001, 3},
               {1, 2, 12, 1004},
               {1, 3, 13, 1101},
               {1, 4, 14, 1201},
               {1, 5, 15, 1102},
               {1, 6, 16, 1103},
               {1, 7, 17, 2004},
               {1, 8, 18, 1007},
               {4, 0, 19, 1002}});
    // Two stacks of 1001 lie in the bag, and the smaller one, serial 11 with three pieces, is
    // used.
    EXPECT_EQ(items.useBagItemWithType(1001, 0), 1);
    const auto use = server.receive(ID_COMMAND_Package_C_UseItem);
    EXPECT_EQ(std::tuple(use.n64_itemid(), use.dw_targetroleid(), use.v_fsrcpos(2)),
              std::tuple(11, ownId, player().getPosition().y));
    listen("UPDATE_SKILL_CD");
    hear("ID_COMMAND_Package_UseItemResult n64_itemid: 11 dw_srcroleid: 500001");
    EXPECT_EQ(heard(), "UPDATE_SKILL_CD(1,1001,-1)");
    const int now = getCurSysTime();
    // Using 1001 holds back 1004 as well, and for longer: 1000 against 500. 1007 isn't affected
    // and gives -1.
    for (const auto& [type, end] : {std::pair(1001, now + 500), {1004, now + 1000}, {1007, -1}}) {
        EXPECT_EQ(CppLua::getInstance().GetItemEndCD(type), end);
    }
    // 0.6 seconds are 600 of these units, which ends the 500 of 1001 and leaves 1000 - 600 = 400
    // of 1004.
    item::shortenCoolDowns(0.6f);
    EXPECT_EQ(heard(), "UPDATE_SKILL_CD(1,1001,1) UPDATE_SKILL_CD(1,1004,400)");
    EXPECT_EQ(CppLua::getInstance().GetItemEndCD(1004), now + 400);
    hear(
        "ID_COMMAND_Package_UseItemResult n64_itemid: 11 dw_error: 33\nID_COMMAND_Package_UseItemResult "
        "n64_itemid: 11 dw_error: 5");
    EXPECT_EQ(tips(), text(101005));

    // Serial 16 needs a weapon in the hand, so it gives a tip now and is sent after the arrival of
    // 20. Serial 19 lies in slot 0 of the storage; slot 0 of the bag holds 10, which mustn't be
    // used in its place.
    for (int64_t serial = 13; serial <= 17; ++serial) items.P_BagUseItem(serial);
    items.P_BagUseItem(19);
    EXPECT_EQ(asked(ID_COMMAND_Package_C_VolumeExtend), "n64_serial: 13 n_type: 0");
    EXPECT_EQ(server.receive(ID_COMMAND_Skill_C_LearnedNewSkill).dw_skillid(),
              uint32_t(items.getItemTypeData(1201).special_value_1));
    EXPECT_EQ(asked(ID_COMMAND_Package_C_UseRepairItem), "n64_itemid: 15");
    EXPECT_EQ(tips(), text(2122));
    EXPECT_TRUE(askedNothing()) << "neither ore, nor what lies in the bag's slot of a stored item";
    arrive({5, 0, 20, 3001});
    items.P_BagUseItem(16);
    EXPECT_EQ(asked(ID_COMMAND_Package_C_EquipLuckChange), "n64_itemid: 16");

    // A bundle is opened for the potion, which is drunk once.
    EXPECT_EQ(items.useBagItemWithType(1005, 1006), 0);
    EXPECT_EQ(tips(), "[大瓶蓝药水]" + text(13299));
    // There is no potion 1005, so its bundle, 1007, is opened. The potion is used when it arrives
    // as serial 21, and the growth of that stack to 7 mustn't use a second one.
    EXPECT_EQ(items.useBagItemWithType(1005, 1007), 0);
    arrive({1, 9, 21, 1005, 6});
    hear("ID_COMMAND_Package_AddStackItem e_contype: 1 n_index: 9 n_num: 7");
    for (int64_t serial : {18, 21})
        EXPECT_EQ(server.receive(ID_COMMAND_Package_C_UseItem).n64_itemid(), serial);

    heard();
    listen("UPDATE_IEC_MSG");
    player().SetBuffCanUseItem(false);
    items.P_BagUseItem(10);
    items.putDownBagItem(0, EICT_Bag);
    EXPECT_EQ(heard(), "UPDATE_IEC_MSG(OtherString,,1) UPDATE_IEC_MSG(OtherString,,4)");
    EXPECT_TRUE(askedNothing());
    EXPECT_FALSE(items.hasLockItem(EICT_Bag));
}

TEST_F(Bag, ABoundItemIsDroppedOnlyWhenThePlayerAgrees) {
    enterWith({{1, 0, 10, 1001, 1, "bybind: 2"}, {1, 1, 11, 1001, 1, "block: true"}});
    items.putDownBagItem(0, EICT_Bag);
    // The question comes before the request, so cancelling sends nothing and leaves 10 unlocked.
    ASSERT_TRUE(program.tap("取消"));
    EXPECT_TRUE(askedNothing());
    EXPECT_EQ(contents(EICT_Bag), "0:10 1:11!");
    // The lock on 10 can go in two ways: the server refuses, or it stays silent until the time
    // limit.
    for (bool answers : {true, false}) {
        play(0.5f);
        items.putDownBagItem(0, EICT_Bag);
        ASSERT_TRUE(program.tap("确定"));
        EXPECT_EQ(asked(ID_COMMAND_Package_C_PutdownItem), "n64_serial: 10 by_type: 0 dw_safe: 0");
        EXPECT_EQ(contents(EICT_Bag), "0:10! 1:11!");
        if (answers) hear("ID_COMMAND_Package_PutdownFail n64_serial: 10 dw_error: 1");
        if (!answers) base::setGameTime(base::gameTime() + item::answerTimeout), play(1.2f);
        EXPECT_EQ(contents(EICT_Bag), "0:10 1:11!") << "the server's own lock stays";
    }
}

TEST_F(Bag, TheServersLockOutlastsARequestWithoutAnswer) {
    enterWith({{1, 0, 10, 1001, 1, "block: true bybind: 2"}, {1, 1, 11, 1001}});
    auto lapse = [&] {
        base::setGameTime(base::gameTime() + item::answerTimeout);
        items.update(1);
        return contents(EICT_Bag);
    };
    // The move to slot 1 also locks serial 11 there. After the time limit 11 is free again, while
    // 10 keeps the lock it came with.
    for (int16_t to : {1, 2}) items.changeItemPosition(EICT_Bag, 0, to, 0);
    EXPECT_EQ(lapse(), "0:10! 1:11");
    items.putDownBagItem(0, EICT_Bag);
    ASSERT_TRUE(program.tap("取消"));
    EXPECT_EQ(contents(EICT_Bag), "0:10! 1:11");

    items.changeItemPosition(EICT_Bag, 0, 2, 0);
    // The server's move ends the lock that came with the item too, so the next request lapses to
    // an unlocked one.
    hear(moved(1, 10, 2, 1, 0, 0, 0));
    items.changeItemPosition(EICT_Bag, 2, 3, 0);
    EXPECT_EQ(lapse(), "1:11 2:10") << "an answer has lifted it";
}

TEST_F(Bag, VariablesAndNewSerialsReachTheirItems) {
    enterWith({{5, 2, 10, 3004}, {1, 7, 11, 1001}});
    // One message per line. The variable is loaded as 3 and changed to 5, while its clear_type
    // stays at 1. The variable of role 500002 isn't the player's and is dropped. Serial 10 becomes
    // 20; 11 becomes 21 and then 22, and the change to -1 is ignored.
    hear(
        R"(ID_COMMAND_ITEM_CUSTOM_VAR_LOAD item_id: 10 var_list_ {sz_key: "talvo_color_change" dw_value: 3 clear_type: 1}
ID_COMMAND_CUSTOM_VAR_UPDATE var_ {itemserial_id: 10 role_id: 500001 sz_key: "talvo_color_change" dw_value: 5 clear_type: 2}
ID_COMMAND_CUSTOM_VAR_UPDATE var_ {role_id: 500001 sz_key: "mine" dw_value: 6}
ID_COMMAND_CUSTOM_VAR_UPDATE var_ {role_id: 500002 sz_key: "anothers"}
ID_COMMAND_UPDATE_ITEM_NEW_ID old_id: 10 new_id: 20
ID_COMMAND_UPDATE_ITEM_NEW_ID old_id: 11 new_id: -1
ID_COMMAND_UPDATE_ITEM_NEW_ID old_id: 11 new_id: 21
ID_COMMAND_UPDATE_ITEM_NEW_ID old_id: 21 new_id: 22
ID_COMMAND_Package_UpdateEquip s_equipdata )" +
        record({5, 2, 20, 3004}));
    EXPECT_EQ(items.getItemWith64(20)->m_nHue, 5);
    const stCustomVar& dye = items.GetItemCustomVar(20)->at("talvo_color_change");
    EXPECT_EQ(std::pair(dye.dw_value, dye.clear_type), std::pair(int64_t{5}, 1u));
    EXPECT_EQ(items.GetRoleCustomVar()->size(), 1u);
    // The old serial still works, followed through 21 to 22.
    items.P_BagUseItem(11);
    EXPECT_EQ(server.receive(ID_COMMAND_Package_C_UseItem).n64_itemid(), 22);

    // A link says nothing about an own item, but has the newer word once the item is given away.
    std::string code = "3004|20";
    for (int field = 2; field < 31; ++field) code += "|0";
    widgets::LinkedItem link = widgets::game().readItem(code + "|1|talvo_color_change|9||1");
    EXPECT_EQ(items.GetItemCustomVar(20)->at("talvo_color_change").dw_value, 5);
    // With the item gone, the 9 from the link counts. When the item comes back so does the 5,
    // which must therefore have been kept.
    hear("ID_COMMAND_Package_ItemRemove e_contype: 5 n64_serial: 20 n_index: 2");
    EXPECT_EQ(items.GetItemCustomVar(20)->at("talvo_color_change").dw_value, 9);
    arrive({5, 2, 20, 3004});
    EXPECT_EQ(items.GetItemCustomVar(20)->at("talvo_color_change").dw_value, 5);
    link = {};

    leave();
    EXPECT_EQ(contents(EICT_Equip), "");
    EXPECT_EQ(items.GetTempToTruleID(10), 0);
    EXPECT_EQ(items.GetItemCustomVar(20), nullptr);
}

// The server's side of the random player: its own containers, and the answers that change them.
class RandomPlayer : public Bag {
protected:
    struct Stack {
        int64_t serial;
        int type, count;
    };
    using Container = std::map<int, Stack>;
    static constexpr int bagSize = 16, storageSize = 4;

    int below(int limit) { return static_cast<int>(dice() % limit); }
    // Searches the container for the serial; -1 tells the answers that the item has moved or gone
    // since it was asked about.
    int slotOf(int kind, int64_t serial) {
        for (const auto& [slot, stack] : held[kind]) {
            if (stack.serial == serial) return slot;
        }
        return -1;
    }
    std::string serverContents(int kind) {
        std::string text;
        for (const auto& [slot, stack] : held[kind]) {
            text += (text.empty() ? "" : " ") + std::to_string(slot) + ":" + std::to_string(stack.serial);
            if (stack.count != 1) text += "*" + std::to_string(stack.count);
        }
        return text;
    }

    // Draws one of nine numbers, some of which share a call. It doesn't check that the request
    // makes sense: slots may be empty, equal or locked, and the client itself has to hold back.
    void request() {
        const auto slot = static_cast<int16_t>(below(bagSize)), other = static_cast<int16_t>(below(bagSize));
        const auto stored = static_cast<int16_t>(below(storageSize));
        const ItemDataInfo* item = items.getItemWithConIndex(EICT_Bag, slot);
        switch (below(9)) {
            case 0:
            case 1:
                return items.changeItemPosition(EICT_Bag, slot, other, below(3));
            case 2:
                return items.changeItemPosition(EICT_Bag, EICT_Storage, slot, stored, 0);
            case 3:
                return items.changeItemPosition(EICT_Storage, EICT_Bag, stored, slot, 0);
            case 4:
            case 5:
                return items.P_BagUseItem(item ? item->m_n64Serial : 0);
            case 6:
                return items.changeItemPosition(EICT_Equip, EICT_Bag, static_cast<int16_t>(below(7)), slot,
                                                0);
            case 7:
                return items.putDownBagItem(slot, EICT_Bag);
            default:
                return items.reorderPackage(EICT_Bag);
        }
    }

    // Creates an item with the next serial in the server's bag and returns the message about it.
    // The slot must be empty, as its entry is overwritten. Types from 3000 are equipment and have
    // a command of their own.
    std::string give(int slot, int type, int count) {
        held[EICT_Bag][slot] = {++lastSerial, type, count};
        return (type >= 3000 ? "ID_COMMAND_Package_AddNewEquip s_equipdata "
                             : "ID_COMMAND_Package_AddNewItem s_item ") +
               record({EICT_Bag, slot, lastSerial, type, count}) + "\n";
    }
    // Lowers the stack and reports what is left: one piece of nine leaves 8, and INT16_MAX empties
    // it. The serial must be in the bag, which the callers check.
    std::string takeAway(int64_t serial, int count) {
        const int slot = slotOf(EICT_Bag, serial);
        const int left = std::max(held[EICT_Bag][slot].count -= count, 0);
        if (left == 0) held[EICT_Bag].erase(slot);
        return engine::format(
            "ID_COMMAND_Package_ItemRemove e_contype: 1 n64_serial: %ld n_index: %d n_num: %d\n", serial,
            slot, left);
    }
    // Moves an item to another container and swaps it with whatever lies in the target slot. The
    // source must hold the serial. The message has the item first and the occupant second, except
    // when it comes from the equipment, where the first direction is empty.
    std::string cross(int source, int64_t serial, int destination, int to) {
        const int from = slotOf(source, serial);
        const Stack stack = held[source].extract(from).mapped();
        Way back{destination, source, -1, -1, 0};
        // A free slot gives an empty handle, and back then keeps its serial of -1.
        if (auto occupant = held[destination].extract(to)) {
            held[source][from] = occupant.mapped();
            back = {destination, source, from, occupant.mapped().serial, occupant.mapped().count};
        }
        held[destination][to] = stack;
        const Way way{source, destination, to, serial, stack.count};
        return source == EICT_Equip ? crossed({source, source, from, -1, 0}, way) : crossed(way, back);
    }

    std::string answer(const SIC_Package_C_ChangeItemPosInSameCon& request, bool agrees) {
        Container& bag = held[EICT_Bag];
        const int from = slotOf(EICT_Bag, request.n64_serial()), to = request.n_posdst();
        // There is no answer at all, so the client's locks have to lapse by themselves.
        if (from < 0 || from == to) return "";
        // Both are copied before the bag changes, and asking contains first keeps bag[to] from
        // creating an entry.
        const Stack stack = bag[from], other = bag.contains(to) ? bag[to] : Stack{};
        // A refusal repeats both items where they are, so nothing moves.
        if (!agrees) return moved(1, stack.serial, from, stack.count, other.serial, to, other.count);
        // Part of a stack into an empty slot is a split: two of nine leave seven. The message
        // names the new item as lastSerial + 1, the number give assigns right after, so it must be
        // built before give is called.
        if (!other.serial && request.n_num() > 0 && request.n_num() < stack.count) {
            const std::string rest = moved(1, stack.serial, from, bag[from].count -= request.n_num(),
                                           lastSerial + 1, to, request.n_num());
            return rest + give(to, stack.type, request.n_num());
        }
        bag.erase(from);
        // Equal types below 3000 are merged whole, even if a smaller number was asked for.
        if (other.type == stack.type && stack.type < 3000)
            return moved(1, stack.serial, from, 0, other.serial, to, bag[to].count += stack.count);
        if (other.serial) bag[from] = other;
        bag[to] = stack;
        return moved(1, stack.serial, to, stack.count, other.serial, from, other.count);
    }
    std::string answer(const SIC_Package_C_ChangeItemPosInDifferentCon& request, bool agrees) {
        const int source = request.e_contypesrc(), destination = request.e_contypedst();
        const int from = slotOf(source, request.n64_serial());
        if (agrees && from >= 0) return cross(source, request.n64_serial(), destination, request.n_posdst());
        return crossed({source, destination, from, 0, 0}, {destination, source, request.n_posdst(), 0, 0}, 1);
    }
    std::string answer(const SIC_Package_C_OnEquip& request, bool agrees) {
        const std::string result =
            "ID_COMMAND_Package_OnEquipResult n64_serial: " + std::to_string(request.n64_serial());
        if (!agrees || slotOf(EICT_Bag, request.n64_serial()) < 0) return result + " dw_error: 1\n";
        return cross(EICT_Bag, request.n64_serial(), EICT_Equip, request.e_posdst()) + result + "\n";
    }
    std::string answer(const SIC_Package_C_OnUnequip& request, bool agrees) {
        // An item is taken off into an empty slot; an occupied one brings a refusal, not a swap.
        if (agrees && slotOf(EICT_Equip, request.n64_serial()) >= 0 &&
            !held[EICT_Bag].contains(request.n_bagpos())) {
            return cross(EICT_Equip, request.n64_serial(), EICT_Bag, request.n_bagpos());
        }
        return engine::format("ID_COMMAND_Package_OnUnequipResult dw_error: 1 n64_serial: %ld\n",
                              request.n64_serial());
    }
    std::string answer(const SIC_Package_C_UseItem& request, bool agrees) {
        return agrees && slotOf(EICT_Bag, request.n64_itemid()) >= 0 ? takeAway(request.n64_itemid(), 1) : "";
    }
    std::string answer(const SIC_Package_C_PutdownItem& request, bool agrees) {
        if (agrees && slotOf(EICT_Bag, request.n64_serial()) >= 0)
            return takeAway(request.n64_serial(), INT16_MAX);
        return engine::format("ID_COMMAND_Package_PutdownFail dw_error: 1 n64_serial: %ld\n",
                              request.n64_serial());
    }
    // Nothing is stacked here. The message makes the client send its order, which the overload
    // below answers.
    std::string answer(const SIC_Package_C_StackItem&, bool agrees) {
        return agrees ? "ID_COMMAND_Package_StackItem e_contype: 1\n" : "";
    }
    // An order that doesn't name every item any more is refused.
    std::string answer(const SIC_Package_C_ItemReorderWithIndex& request, bool agrees) {
        // The named items are numbered from 0, so slots 7, 1 and 4 become 0, 1 and 2. A slot that
        // is empty by now, or a number of items that differs from the bag's, turns the answer into
        // a refusal.
        Container tidy;
        std::string message = "ID_COMMAND_Package_ItemReorderWithIndex e_contype: 1";
        for (int slot : request.n_listindex()) {
            agrees = agrees && held[EICT_Bag].contains(slot);
            if (agrees) tidy.emplace(tidy.size(), held[EICT_Bag][slot]);
            message += " i_index: " + std::to_string(slot);
        }
        if (!agrees || tidy.size() != held[EICT_Bag].size()) return message + " dw_error: 1\n";
        held[EICT_Bag] = tidy;
        ++tidyings;
        return message + "\n";
    }
    template <class... Commands>
    std::string answerAny(const Person::BaseMsg& envelope, Commands... commands) {
        std::string answers;
        // Runs for each listed command, and the one whose id matches fixes the type of the request
        // and with it the overload of answer. The server agrees four times in five. An unlisted
        // command gives an empty answer.
        auto attempt = [&](auto command) {
            typename decltype(command)::Sent request;
            if (envelope.id() != command) return;
            request.ParsePartialFromString(envelope.info());
            answers = answer(request, below(5) != 0);
        };
        (attempt(commands), ...);
        return answers;
    }

    // The fixed seed gives the same numbers in each run, so a failure can be followed up.
    std::mt19937 dice{19};
    std::map<int, Container> held;
    int64_t lastSerial = 0;
    int tidyings = 0;
};

// The server takes requests in any order, lets some wait, forgets some, and says some things twice.
TEST_F(RandomPlayer, EndsWithWhatTheServerHolds) {
    enterWith({}, bagSize);
    items.SetNoNewEquipTip(true);
    std::vector<Person::BaseMsg> waiting;
    // Counts the requests that reached the server, not the attempts, since the client holds some
    // back.
    for (int requests = 0; requests < 10'000;) {
        for (int burst = below(12); burst >= 0; --burst) request();
        // The mark is sent last, so once the server has it, the requests made before it are there
        // for takeAll.
        constexpr int mark = 65001;
        net::sendCommand(mark);
        server.take(mark);
        for (const Person::BaseMsg& envelope : server.takeAll()) {
            waiting.push_back(envelope);
            ++requests;
        }
        // Answers come in a random order, and up to two requests wait for a later round, when the
        // items may have moved on.
        std::shuffle(waiting.begin(), waiting.end(), dice);
        std::string answers;
        for (const size_t left = below(3); waiting.size() > left; waiting.pop_back()) {
            // One request in fifty is forgotten; continue still runs pop_back, so it doesn't come
            // up again.
            if (below(50) == 0) continue;
            const std::string next =
                answerAny(waiting.back(), ID_COMMAND_Package_C_ChangeItemPosInSameCon,
                          ID_COMMAND_Package_C_ChangeItemPosInDifferentCon, ID_COMMAND_Package_C_OnEquip,
                          ID_COMMAND_Package_C_OnUnequip, ID_COMMAND_Package_C_UseItem,
                          ID_COMMAND_Package_C_PutdownItem, ID_COMMAND_Package_C_StackItem,
                          ID_COMMAND_Package_C_ItemReorderWithIndex);
            answers += below(10) == 0 ? next + next : next;
        }
        const int types[] = {1001, 1002, 3001, 3004, 3012, 3013}, type = types[below(6)],
                  slot = below(bagSize);
        if (!held[EICT_Bag].contains(slot)) answers += give(slot, type, type < 3000 ? 9 : 1);
        hear(answers);
        base::setGameTime(base::gameTime() + 3000);
        items.update(3);
        for (int kind : {EICT_Bag, EICT_Storage, EICT_Equip}) {
            // Locks are ignored here because requests may still be unanswered. Slots, serials and
            // counts must agree after every round.
            std::string unlocked = contents(kind);
            std::erase(unlocked, '!');
            ASSERT_EQ(unlocked, serverContents(kind)) << answers;
        }
    }
    // Past the time limit no request may still hold a lock, so this comparison includes the lock
    // marks.
    base::setGameTime(base::gameTime() + item::answerTimeout);
    items.update(1);
    for (int kind : {EICT_Bag, EICT_Storage, EICT_Equip}) EXPECT_EQ(contents(kind), serverContents(kind));
    // The server may refuse an order, so this makes sure that more than a few were carried out.
    EXPECT_GT(tidyings, 5);
}
