// Shops, trade between two players, and stalls.
#include "item/exchange_business_mgr.h"
#include "item/qx_item_node.h"
#include "item/remote_role_state_mgr.h"
#include "item/shop_mgr.h"
#include "item/stall_mgr.h"
#include "proto/Game_Trade.pb.h"
#include "widgets/qx_layer.h"
#include "with_items.h"

using config::text;

// Drives the client's shop, exchange and stall managers from two ends: tests call them as a window
// would, and feed them server messages, written as protobuf text, through hear(). The results are
// read back as requests (asked), tips and script notices (heard). Reading takes away what it
// returns, so tests sometimes read just to discard, and the order of the checks matters. The
// static builders compose the messages by which different windows come to show a sword. The
// managers are singletons, so calls and messages meet in the same state.
class Trade : public WithItems {
protected:
    // The message texts below spell this number out, so a change here has to be made in them as
    // well.
    static constexpr int64_t otherId = 500002;

    // The sword of another player, wherever it is shown.
    static std::string sword(int serial, int level = 0) {
        // Starts with a space so that it can follow a field name directly. The level comes first
        // in the text, so the arguments are passed in the opposite order to the parameters.
        return engine::format(
            " {byconsolidatelevel: %d item_info {n64_serial: %d dw_data_id: 3001 dw_num: 1}}", level, serial);
    }
    // The response opens an exchange with the other player and the second message lays the goods
    // in it. No n_index is given, so they land at index 0, where getRemoteItems()[0] finds them.
    static std::string offered(const std::string& goods) {
        return "ID_COMMAND_Trade_Exchange_ResponseRequest dw_srcid: 500002 dw_dstid: 500001\n"
               "ID_COMMAND_Trade_Exchange_AddItem_Dest dw_srcid: 500002 s_equipdata" +
               goods;
    }
    // The list alone shows nothing: the goods appear once the sell log of the same keeper has
    // followed, so both messages are needed, in this order.
    static std::string onStall(const std::string& goods) {
        return "ID_COMMAND_Trade_Stall_GetItemList dw_stallroleid: 500002 s_itemdata {s_equipdata" + goods +
               "}\nID_COMMAND_Trade_Stall_GetSellLog dw_stallroleid: 500002";
    }
    static std::string onMarket(const std::string& goods) {
        return "ID_COMMAND_Trade_Consign_GetEquip s_equipdata" + goods +
               "\nID_COMMAND_Trade_Consign_GetPrice b_finish: true";
    }
    // The item names mail 1, which the list has to announce first. Accepting that same mail later
    // takes the item away.
    static std::string mailed(const std::string& goods) {
        return "ID_COMMAND_Email_GetMailList s_mail {s_mailinfo {dw_id: 1}}\n"
               "ID_COMMAND_Email_GetMailItem dw_mailid: 1 s_equipdata" +
               goods;
    }

    ShopMgr& shops = ShopMgr::getInstance();
    ExchangeBusinessMgr& trade = ExchangeBusinessMgr::getInstance();
    StallMgr& stalls = StallMgr::getInstance();
};

TEST_F(Trade, AShopSellsWhatThePlayerCanPayAndCarry) {
    enterWith({{1, 0, 10, 2004}}, 2);
    listen("UPDATE_SHOP");
    // Purchases name the shop by this type, while the request carries the id of the npc in the
    // world, here 77.
    constexpr int grocer = 2001;
    // 19 silver is too little, and the 1000 bound silver must not make up for it: neither attempt
    // below may reach the server.
    items.setCoin(ECT_Silver, 19);
    items.setCoin(ECT_BindSilver, 1000);
    shops.onBuyItem(grocer, 77, 1001, 5);
    shops.onBuyItem(grocer, 77, 3001, 5);
    EXPECT_EQ(tips(), text(2007));
    EXPECT_TRUE(askedNothing());
    // This is 2 to the power of 32, whose low 32 bits are zero. A purse cut down to 32 bits would
    // look empty and the purchase would be refused.
    items.setCoin(ECT_Silver, 0x1'0000'0000);
    shops.onBuyItem(grocer, 77, 1001, 5);
    EXPECT_EQ(asked(ID_COMMAND_Trade_Shop_C_BuyEquip),
              "npc_id: 77 n64_serial: 5 dw_data_id: 1001 by_shelf: 0 dw_safe_code: 0 n16_item_num: 1");
    // The bag was entered with two slots and slot 0 is taken, so this item fills it.
    arrive({1, 1, 11, 1001});
    // Discards the notices of the arrival, so that the next check sees the shop's alone.
    heard();
    shops.onBuyItem(grocer, 77, 1001, 5);
    EXPECT_EQ(heard(), "UPDATE_SHOP(NeedEmptyBlank,0,0)");
    EXPECT_TRUE(askedNothing());
}

TEST_F(Trade, EachSaleHoldsItsItemUntilItsAnswer) {
    enterWith({{1, 0, 10, 2004}, {1, 1, 11, 2005}, {1, 2, 12, 2007}});
    // Serial 13 is in no container. Of the others, 10 and 11 are locked while their sales are
    // pending, and 12 stays free because its sale is not accepted.
    for (int64_t serial : {10, 11, 12, 13}) shops.onSellItem(77, serial);
    EXPECT_EQ(asked(ID_COMMAND_Trade_Shop_C_SellToNPC), "npc_id: 77 item_id: 10");
    EXPECT_EQ(tips(), text(2050));
    EXPECT_EQ(contents(EICT_Bag), "0:10! 1:11! 2:12");
    // The answer names no item, so it is matched to the oldest pending sale: the first failure
    // frees 10, the second frees 11. Unlocking by any other order would free an item whose sale is
    // still undecided.
    hear("ID_COMMAND_Trade_Shop_SellToNPC dw_error_code: 15");
    EXPECT_EQ(contents(EICT_Bag), "0:10 1:11! 2:12");
    EXPECT_TRUE(program.isShown(text(13190)));
    hear("ID_COMMAND_Trade_Shop_SellToNPC dw_error_code: 17");
    EXPECT_EQ(contents(EICT_Bag), "0:10 1:11 2:12");
    // Code 15 has a text of its own. Code 17 has none and falls back to a message built from the
    // manager's name and the number.
    EXPECT_TRUE(program.isShown("UnknowError: ShopMgr_17"));
}

TEST_F(Trade, SecondHandGoodsLeaveTheListWhenBought) {
    enterWith({});
    shops.AskAllSecondHandItem(77);
    EXPECT_EQ(asked(ID_COMMAND_SHOP_C_SCENDITEM), "npc_id: 77");
    // Ids on the wire lie 1000000000 above those the client uses, so 1000000123 is looked up as
    // 123. The third entry carries neither an item nor equipment and must not create a group,
    // which leaves two.
    hear("ID_COMMAND_SHOP_SCENDITEM item_list {item_id: 1000000123 item_info " +
         record({0, 0, 5, 1008, 1, "nusetimes: 3"}) + "} item_list {item_id: 1000000124 equip_info " +
         record({0, 0, 6, 3001, 1, "nusetimes: 105"}) + "} item_list {item_id: 1000000125}");
    const auto& groups = shops.GetAllSecondHandItem();
    ASSERT_EQ(groups.size(), 2u);
    EXPECT_EQ(groups.at(1008).m_n64Price, 25);
    // What is shown is what remains: 3 uses spent out of 5 leave 2.
    EXPECT_EQ(items.getGoodsInfoTemp(123)->m_strDurable, "2/5");
    EXPECT_EQ(items.getGoodsInfoTemp(124)->m_strDurable, "90/100");
    EXPECT_EQ(items.getGoodsInfoTemp(124)->m_n64CostValue, 240);

    // The client's own id goes in, and the request adds the 1000000000 back.
    shops.BuySecondHandItem(77, 123);
    EXPECT_EQ(asked(ID_COMMAND_SHOP_BUY_SCENDHANDITEM), "npc_id: 77 item_id: 1000000123");
    listen("UPDATE_SHOP");
    // The bought item arrives under a new serial, 10, and yet entry 123 is the one to leave. The
    // list changes on arrival, not on the request, and its notice comes before that of the bag.
    arrive({1, 0, 10, 1008});
    EXPECT_EQ(heard(), "UPDATE_SHOP(UpdateSecondHandleList,0,0) UPDATE_SHOP(UpdateTempBagAdd,0,10)");
    EXPECT_EQ(items.getGoodsInfoTemp(123), nullptr);
    // Npc 0 forgets the rest of the list without asking the server anything.
    shops.AskAllSecondHandItem(0);
    EXPECT_EQ(items.getGoodsInfoTemp(124), nullptr);
    EXPECT_TRUE(askedNothing());
}

TEST_F(Trade, InvitationsWaitForTheirAnswers) {
    enterWith({});
    addPlayer(otherId, {2, 0});
    // Discards what was sent so far, because askedNothing() below has to speak for the invitations
    // alone.
    sentCommands();
    // Nobody, the player himself and someone who is not in sight: none of these may lead to a
    // request.
    for (int64_t id : {int64_t{0}, ownId, int64_t{12345}}) trade.InvitePlayerExchange(id);
    // While the player keeps a stall, even an invitation to someone present is refused.
    player().setAttribute(Attribute::stall, 1);
    trade.InvitePlayerExchange(otherId);
    EXPECT_EQ(tips(), text(154));
    EXPECT_TRUE(askedNothing());
    player().setAttribute(Attribute::stall, 0);
    trade.InvitePlayerExchange(otherId);
    EXPECT_EQ(asked(ID_COMMAND_Trade_Exchange_C_Request), "dw_dstid: 500002");

    listen("UPDATE_RED_POINT_TIP");
    listen("CHATFRAME_OTHERINFO");
    // Three requests bring two red points, because the one that bears the player's own id is
    // ignored.
    for (const char* id : {"500001", "7", "500002"})
        hear(std::string("ID_COMMAND_Trade_Exchange_Request dw_srcid: ") + id);
    EXPECT_EQ(tips(), text(13043));
    EXPECT_EQ(heard(), "UPDATE_RED_POINT_TIP(3,1) UPDATE_RED_POINT_TIP(3,1)");
    // Invitations are answered oldest first, so 7 comes before 500002. Choice 2 declines, which
    // goes out as dw_error 1.
    trade.DesideToExchange(trade.GetInviteBusinessAskData(false)->m_nRoleId, 2);
    EXPECT_EQ(asked(ID_COMMAND_Trade_Exchange_C_ResponseRequest), "dw_error: 1 dw_dstid: 7");
    // The answer has already removed 7. Passing true takes the invitation out of the queue, so the
    // second call finds nothing, and the red point goes off once, when the queue is empty.
    EXPECT_EQ(trade.GetInviteBusinessAskData(true)->m_nRoleId, otherId);
    EXPECT_EQ(trade.GetInviteBusinessAskData(true), nullptr);
    EXPECT_EQ(heard(), "UPDATE_RED_POINT_TIP(3,0)");
    hear("ID_COMMAND_Trade_Exchange_ResponseRequest dw_error: 15 dw_srcid: 500001 dw_dstid: 500002");
    // The two strings are joined so that one comparison also shows that no window was opened by
    // the failed response.
    EXPECT_EQ(tips() + heard(), "You Not Lock");
    hear("ID_COMMAND_Trade_Exchange_ResponseRequest dw_srcid: 500001 dw_dstid: 500002");
    EXPECT_EQ(heard(), "CHATFRAME_OTHERINFO(OpenQXExchange,白露,0)");
}

TEST_F(Trade, EveryChangeOfAnOfferOpensBothLocks) {
    enterWith({{1, 0, 10, 1001, 5}, {1, 1, 11, 1002}});
    hear("ID_COMMAND_Trade_Exchange_ResponseRequest dw_srcid: 500002 dw_dstid: 500001");
    trade.DesideToExchange(7, 1);  // a second invitation, which the server refuses
    server.take(ID_COMMAND_Trade_Exchange_C_ResponseRequest);
    // The refusal concerns player 7, so the exchange running with 500002 has to survive it. The
    // checks below depend on that.
    hear("ID_COMMAND_Trade_Exchange_ResponseRequest dw_error: 4 dw_srcid: 7 dw_dstid: 500001");
    tips();
    listen("Exchange_MsgEvent");
    // The record says slot 8, but the place in the exchange comes from n_index of the message that
    // carries it. This string hides the fixture's sword().
    const std::string sword = " s_equipdata " + record({1, 8, 20, 3001});
    // Each message is paired with its expected notice, and an empty notice means that the message
    // must be ignored. That covers index -1, index 10 (9 is still accepted), the unknown serial 99
    // and a sender who is not the partner. The last argument is 1 for the player's own side and 0
    // for the partner's when goods or money change. The sum 9007199254740993 is one more than 2 to
    // the power of 53, so a trip through a double would turn it into 9007199254740992.
    const std::pair<std::string, std::string> changes[] = {
        {"AddItem_Src n64_serial: 10 n_index: 9 dw_count: 2", "RecvAddItem,9,1"},
        {"AddItem_Src n64_serial: 11 n_index: 1 dw_count: 1", "RecvAddItem,1,1"},
        {"AddItem_Src n64_serial: 11 n_index: -1", ""},
        {"AddItem_Src n64_serial: 99 n_index: 2", ""},
        {"AddItem_Dest dw_srcid: 500002 n_index: 3" + sword, "RecvAddItem,3,0"},
        {"AddItem_Dest dw_srcid: 500002 n_index: 10" + sword, ""},
        {"AddItem_Dest dw_srcid: 7 n_index: 4" + sword, ""},
        {"DelItem n64_serial: 11", "RecvBackBag,1,1"},
        {"Money dw_srcid: 500002 n64_money: 9007199254740993", "RecvSetCion,9007199254740993,0"},
        {"yuanbao dw_srcid: 500001 n64_money: 3", "RecvSetMoney,3,1"},
        {"Finish dw_error: 2", "RecvConfirm,2,0"},
    };
    for (const auto& [message, notice] : changes) {
        // Both sides lock again in each round, so that an opened lock can be put down to the one
        // message that follows.
        hear(
            "ID_COMMAND_Trade_Exchange_Lock dw_srcid: 500001\nID_COMMAND_Trade_Exchange_Lock dw_srcid: "
            "500002");
        EXPECT_EQ(heard(), "Exchange_MsgEvent(RecvItemLock,1,0) Exchange_MsgEvent(RecvItemLock,0,0)");
        // Both calls come while the locks hold, so neither may send a request. This is checked
        // once for the whole loop, after it.
        trade.AddExchangeItem(11, 1);
        trade.CancelExchangeItemAny(9);
        hear("ID_COMMAND_Trade_Exchange_" + message);
        EXPECT_EQ(heard(), notice.empty() ? "" : "Exchange_MsgEvent(" + notice + ")");
        // The sum tells both locks (2) from none (0). A single lock left over gives 1 and fails in
        // either case.
        EXPECT_EQ(trade.isLocalLock() + trade.isRemoteLock(), notice.empty() ? 2 : 0) << message;
    }
    EXPECT_TRUE(askedNothing());
    EXPECT_EQ(tips(), text(161));
    EXPECT_EQ(trade.getLocalItems()[9].m_nNum, 2);
    // Compares addresses: the lookup by serial leads to the very entry of the exchange, not to a
    // copy.
    EXPECT_EQ(items.getGoodsInfoTemp(20), &trade.getRemoteItems()[3]);
    // Item 10 is still on offer, while DelItem has released 11.
    EXPECT_EQ(std::pair(items.getItemWith64(10)->m_bTrade, items.getItemWith64(11)->m_bTrade),
              std::pair(true, false));
    // The last round has opened the locks, so the same call that was held back before now sends
    // its request. No answer follows, so 10 stays on offer.
    trade.CancelExchangeItemAny(9);
    EXPECT_EQ(asked(ID_COMMAND_Trade_Exchange_C_DelItem), "n64_serial: 10");

    // Unlike code 2 above, which left the exchange running, this code ends it: the marks on the
    // items, the partner's goods and the count are all cleared.
    hear("ID_COMMAND_Trade_Exchange_Finish dw_error: 7");
    EXPECT_EQ(tips() + heard(), text(159) + "Exchange_MsgEvent(RecvConfirm,7,0)");
    EXPECT_FALSE(items.getItemWith64(10)->m_bTrade);
    EXPECT_EQ(items.getGoodsInfoTemp(20), nullptr);
    EXPECT_EQ(trade.GetPushItemCount(), 0);
}

TEST_F(Trade, AStallIsFilledOpenedAndClosed) {
    enterWith({{1, 0, 10, 1001, 5}, {1, 1, 11, 1002}, {1, 2, 12, 1003}});
    addPlayer(otherId, {1, -1});
    play(0.5f);
    // The other player stands one step away, and a stall so near keeps the player from preparing
    // his own. Once the attribute is cleared, the same call succeeds.
    role(otherId)->setAttribute(Attribute::stall, 1);
    stalls.PrepareBaitan();
    EXPECT_EQ(tips(), text(101051));
    role(otherId)->setAttribute(Attribute::stall, 0);
    stalls.PrepareBaitan();
    server.take(ID_COMMAND_Trade_Stall_C_Start);
    listen("Stall_MsgEvent");
    hear("ID_COMMAND_Trade_Stall_Start");
    EXPECT_EQ(heard(), "Stall_MsgEvent(OpenSellUI)");

    // Three offers are under way at once.
    stalls.StallSetFinish();
    // The price of 0 is refused, as was finishing with nothing on sale just before. Each leaves a
    // tip.
    stalls.StallSetGoods(10, 0, 0, 1001, 5);
    EXPECT_EQ(tips(), text(2037) + "|" + text(13652));
    // The price does not fit into 32 bits and has to arrive whole.
    stalls.StallSetGoods(10, 5'000'000'000, 31, 1001, 5);
    stalls.StallSetGoods(11, 7, 1, 1002, 1);
    stalls.StallSetGoods(12, 8, 2, 1003, 1);
    EXPECT_EQ(asked(ID_COMMAND_Trade_Stall_C_AddItem),
              "n64_serial: 10 n64_unitprice: 5000000000 by_index: 31");
    // The answers do not say which offer they belong to and are matched in the order of sending:
    // 10 is accepted, 11 is refused with 23, 12 is accepted. Slot 2, which holds 12, is then
    // withdrawn, so 10 alone remains.
    hear(
        "ID_COMMAND_Trade_Stall_AddItem\nID_COMMAND_Trade_Stall_AddItem dw_error: "
        "23\nID_COMMAND_Trade_Stall_AddItem");
    EXPECT_EQ(tips(), text(170));
    stalls.StallUnSetGoods(2);
    hear("ID_COMMAND_Trade_Stall_DelItem");
    EXPECT_TRUE(heard().ends_with(
        "(RecvSetGoods,23) Stall_MsgEvent(RecvSetGoods,0) Stall_MsgEvent(RecvUnSetGoods,2)"));
    EXPECT_EQ(stalls.GetPushOnItemCount(), 1);
    EXPECT_EQ(std::pair(items.getItemWith64(10)->m_bTrade, items.getItemWith64(12)->m_bTrade),
              std::pair(true, false));

    std::string title;
    // Twenty characters of three bytes each make 60 bytes, so a limit that counted bytes would
    // refuse this title.
    for (int i = 0; i < 20; ++i) title += "药";
    // The empty title and the one of 21 characters each give a tip, and only the last attempt is
    // sent.
    for (const std::string& attempt : {std::string(), title + "a", title}) stalls.StallSetTitle(attempt);
    EXPECT_EQ(tips(), text(2047) + "|最多20个字");
    EXPECT_EQ(server.receive(ID_COMMAND_Trade_Stall_C_Title).w_data(), title);
    // The answer to the title makes the client ask to finish by itself. That player 7 has finished
    // must not open this stall.
    hear("ID_COMMAND_Trade_Stall_Title\nID_COMMAND_Trade_Stall_SetFinish dw_roleid: 7");
    server.take(ID_COMMAND_Trade_Stall_C_SetFinish);
    EXPECT_TRUE(stalls.IsInStatePreStall());
    // Two of these messages must change nothing: the refresh of index 32 and the closing of player
    // 7's stall. The sale takes 2 of the 5 potions in slot 31, and the refresh then states the 3
    // that are left.
    hear(
        "ID_COMMAND_Trade_Stall_SetFinish dw_roleid: 500001\n"
        "ID_COMMAND_Trade_Stall_BuyItem dw_roleid: 7 dw_time: 184649 dw_dataid: 1001 n_number: 2 n64_price: "
        "5000000000\n"
        "ID_COMMAND_Trade_Stall_BuyRefresh dw_stallroleid: 500001 by_index: 31 n_num: 3\n"
        "ID_COMMAND_Trade_Stall_BuyRefresh dw_stallroleid: 500001 by_index: 32 n_num: 3\n"
        "ID_COMMAND_Trade_Stall_Close dw_stallroleid: 7");
    EXPECT_TRUE(stalls.IsInStateStalling()) << "another's stall has closed";
    // The time 184649 is packed in bits: the lowest six hold 9, the next six 5 and the five above
    // them 13.
    EXPECT_EQ(stalls.getSellLog().at(0).m_szTime, "13:05:09");
    // 2 sold at 5000000000 each, again more than 32 bits can hold.
    EXPECT_EQ(stalls.getSalesTotal(), 10'000'000'000);
    EXPECT_EQ(stalls.GetStallGoodsInfo(ownId)->at(31).m_nNum, 3);

    // This merely asks. The stall ends and the goods are released when the server's message names
    // the player himself.
    stalls.StallSetClose();
    server.take(ID_COMMAND_Trade_Stall_C_Close);
    hear("ID_COMMAND_Trade_Stall_Close dw_stallroleid: 500001");
    EXPECT_FALSE(stalls.IsBeginStalling());
    EXPECT_FALSE(items.getItemWith64(10)->m_bTrade);
}

TEST_F(Trade, AnothersStallIsBrowsed) {
    enterWith({});
    addPlayer(otherId, {3, 0});
    listen("Stall_MsgEvent");
    stalls.GetAllGoodsFromSeller(otherId);
    EXPECT_EQ(asked(ID_COMMAND_Trade_Stall_C_GetItemList), "dw_stallroleid: 500002");
    const std::string ore = record({0, 0, 70, 2004, 5});
    // Of three entries one can be bought. Index 65541 is 65536 + 5 and would pass for slot 5 if it
    // were cut to 16 bits, and the entry at index 6 lacks by_item.
    hear(
        "ID_COMMAND_Trade_Stall_GetItemList dw_stallroleid: 500002 s_itemdata {n64_unitprice: 5000000000 "
        "by_index: 4 by_item: 1 s_itemdata " +
        ore + "} s_itemdata {by_index: 65541 by_item: 1 s_itemdata " + ore +
        "} s_itemdata {by_index: 6 s_itemdata " + ore + "}");
    EXPECT_EQ(asked(ID_COMMAND_Trade_Stall_C_GetSellLog), "dw_stallroleid: 500002");
    hear("ID_COMMAND_Trade_Stall_GetSellLog dw_stallroleid: 500002");
    EXPECT_EQ(heard(), "Stall_MsgEvent(OpenSellPlayerUI,500002)");
    EXPECT_EQ(items.getGoodsInfoTemp(70)->m_n16Index, 4);
    // The usable slot comes last, so an order sent for 5, 6 or 32 would be received first and fail
    // the comparison.
    for (uint8_t slot : {5, 6, 32, 4}) stalls.BuyProduct(slot, 2);
    EXPECT_EQ(
        asked(ID_COMMAND_Trade_Stall_C_Buy),
        "n64_serial: 70 n64_unitprice: 5000000000 dw_stallroleid: 500002 n_num: 2 by_index: 4 dw_safe: 0");
    hear("ID_COMMAND_Trade_Stall_Close dw_stallroleid: 500002");
    EXPECT_EQ(stalls.GetStallGoodsInfo(otherId), nullptr);

    // 120 calls name 70 different keepers, 50 of them twice. Repeated ids are asked for once, and
    // the requests are split into one of 50 and one of 20.
    for (int id = 0; id < 120; ++id) stalls.getStallName(id % 70 + 1);
    play(1.3f);
    for (int count : {50, 20})
        EXPECT_EQ(server.receive(ID_COMMAND_Trade_Stall_C_GetAllTitle).dw_stallroleid_size(), count);
    auto& keeper = static_cast<Player&>(*role(otherId));
    keeper.enterStallState();
    // Angle brackets in a title are replaced by their full-width forms before it is shown.
    hear(R"(ID_COMMAND_Trade_Stall_GetAllTitle dw_stallroleid: 500002 w_title: "<矿石>")");
    EXPECT_EQ(keeper.GetStallName(), "＜矿石＞");
}

// Between the two answers the window still shows the first keeper's goods.
TEST_F(Trade, OrdersGoToTheKeeperWhoseGoodsAreShown) {
    enterWith({});
    // No by_index is given, so the sword lies in slot 0, the one that the loop below orders from.
    auto list = [](int keeper, int serial) {
        return engine::format(
            "ID_COMMAND_Trade_Stall_GetItemList dw_stallroleid: %d s_itemdata {s_equipdata%s}", keeper,
            sword(serial).c_str());
    };
    auto log = [](int keeper) {
        return "ID_COMMAND_Trade_Stall_GetSellLog dw_stallroleid: " + std::to_string(keeper);
    };
    listen("Stall_MsgEvent");
    // Keeper 0 stands for no goods on show, when an order must not go out.
    struct Case {
        std::string message, heard;
        int keeper, serial;  // that an order then names
    };
    // A list waits until the log of the same keeper arrives, and a later list replaces it: after
    // the lists of 2 and 3, the log of 2 opens nothing. When a keeper closes, his waiting list is
    // dropped, but the goods of another stay on show. Closing the shown keeper 3 leaves the
    // waiting list of 2 intact. The log of keeper 0 must not match the state in which no list
    // waits.
    const Case cases[] = {
        {list(1, 70), "", 0, 0},
        {log(1), "OpenSellPlayerUI,1", 1, 70},
        {list(2, 80), "", 1, 70},
        {list(3, 90), "", 1, 70},
        {log(2), "", 1, 70},
        {log(3), "OpenSellPlayerUI,3", 3, 90},
        {list(2, 80), "", 3, 90},
        {"ID_COMMAND_Trade_Stall_Close dw_stallroleid: 2", "RecvClose,2", 3, 90},
        {log(2), "", 3, 90},
        {list(2, 80), "", 3, 90},
        {"ID_COMMAND_Trade_Stall_Close dw_stallroleid: 3", "RecvClose,3", 0, 0},
        {log(2), "OpenSellPlayerUI,2", 2, 80},
        {list(3, 90), "", 2, 80},
        {"ID_COMMAND_Trade_Stall_Close dw_stallroleid: 3", "RecvClose,3", 2, 80},
        {log(0), "", 2, 80},
    };
    for (const auto& [message, notice, keeper, serial] : cases) {
        hear(message);
        EXPECT_EQ(heard(), notice.empty() ? "" : "Stall_MsgEvent(" + notice + ")") << message;
        // Discards the requests that the message itself caused, so that what follows can come from
        // the order alone.
        sentCommands();
        stalls.BuyProduct(0, 1);
        if (keeper == 0) {
            EXPECT_TRUE(askedNothing()) << message;
            continue;
        }
        const auto order = server.receive(ID_COMMAND_Trade_Stall_C_Buy);
        EXPECT_EQ(order.dw_stallroleid(), keeper) << message;
        EXPECT_EQ(order.n64_serial(), serial) << message;
    }
}

// Its level changes from one window to the next, and the serial by which scripts ask about it doesn't.
TEST_F(Trade, EachWindowDescribesTheItemThatItShows) {
    enterWith({});
    // Replaces the tip window's script with one that reports the level of the item it is opened
    // for, so heard() returns a plain number.
    run("QXItemTip = {main = function(slot) "
        "Heard = tostring(QX_DATA.Item_GetConsolidateLevel(QX_DATA.Item_GetDataWithItemCtrl(slot, "
        "0).ItemID)) end}");
    RemoteRoleStateMgr::getInstance().RefreshRemoteRoleAllInfo(otherId, "");
    const std::string lookedAt = "ID_COMMAND_Role_GetRoleEquipInfo dw_role_id: 500002 equip_list";
    // The link has the serial 70 as well, but its level is 15, which none of the windows uses. A
    // mix-up would show at once.
    const widgets::LinkedItem link = widgets::game().readItem("3001|70|1|0|1|0|0|0|15");
    const engine::Ref<engine::Node> linkNode = engine::Node::create();

    auto bySerial = [](QXItemNode& slot) { slot.InitItemWithID(70); };
    auto fromStall = [&](QXItemNode& slot) { slot.initWithItem(&stalls.getSellerGoods()[0]); };
    auto fromTrade = [&](QXItemNode& slot) { slot.initWithItem(&trade.getRemoteItems()[0]); };
    // The levels rise from 1 to 7 in the order of the windows, so the expected level is always the
    // position in the list plus one.
    const std::pair<std::string, std::function<void(QXItemNode&)>> windows[] = {
        {lookedAt + sword(70, 1), bySerial}, {onStall(sword(70, 2)), fromStall},
        {onMarket(sword(70, 3)), bySerial},  {onStall(sword(70, 4)), fromStall},
        {lookedAt + sword(70, 5), bySerial}, {mailed(sword(70, 6)), bySerial},
        {offered(sword(70, 7)), fromTrade},
    };
    // The slots stay alive to the end, because the earlier ones must keep their own description
    // after later messages bring the same serial.
    std::vector<engine::Ref<QXItemNode>> slots;
    for (const auto& [message, fill] : windows) {
        hear(message);
        // A lookup by serial follows the latest message, whichever window it was meant for.
        EXPECT_EQ(items.getGoodsInfoTemp(70)->m_nConsolidateLevel, std::ssize(slots) + 1) << message;
        slots.push_back(QXItemNode::create());
        slots.back()->RegisterHandle();
        fill(*slots.back());
    }
    auto described = [&](QXItemNode& slot) {
        slot.DoSingleClickOpt();
        return heard();
    };
    // Slot i answers i + 1 although the lookup by serial now gives 7. Describing a link in between
    // must not disturb either.
    for (size_t i = 0; i < slots.size(); ++i) {
        EXPECT_EQ(described(*slots[i]), std::to_string(i + 1));
        widgets::game().describeItem(link, *linkNode);
        EXPECT_EQ(heard(), "15");
        EXPECT_EQ(items.getGoodsInfoTemp(70)->m_nConsolidateLevel, 7) << "links speak only for themselves";
    }
    // This record has no level, so 0 shows that the item in the bag takes precedence over the one
    // that the slot remembered.
    arrive({1, 0, 70, 3001});
    EXPECT_EQ(described(*slots[0]), "0") << "it is the player's own now";
}

TEST_F(Trade, TipsCloseWhenTheirGoodsLeave) {
    enterWith({});
    struct Case {
        int serial;
        std::string shown, gone;
    };
    // An empty first message means that the previous row has already put the goods on show: sword
    // 72 comes with the offer that removes 71, and 75 with the list that replaces 74. The rows
    // therefore depend on their order. The refresh gives no n_num, which reads as 0 left in slot
    // 0.
    const Case cases[] = {
        {70, offered(sword(70)), "ID_COMMAND_Trade_Exchange_DelItem n64_serial: 70"},
        {71, offered(sword(71)), offered(sword(72))},
        {72, "", "ID_COMMAND_Trade_Exchange_Cancel"},
        {73, onStall(sword(73)), "ID_COMMAND_Trade_Stall_BuyRefresh dw_stallroleid: 500002"},
        {74, onStall(sword(74)), onStall(sword(75))},
        {75, "", "ID_COMMAND_Trade_Stall_Close dw_stallroleid: 500002"},
        {76, onMarket(sword(76)), "ID_COMMAND_Trade_Jimai_delete_price n64_serial: 76"},
        {77, mailed(sword(77)), "ID_COMMAND_Email_Accept dw_mailid: 1"},
    };
    auto isOpen = [] { return CppLua::getInstance().GetUsedLayer("QXItemTip") != nullptr; };
    for (const auto& [serial, shown, gone] : cases) {
        if (!shown.empty()) hear(shown);
        const engine::Ref<QXItemNode> slot = QXItemNode::create();
        slot->InitItemWithID(serial);
        slot->DoSingleClickOpt();
        // Without this check a tip that never opened would pass the one below.
        EXPECT_TRUE(isOpen());
        hear(gone);
        EXPECT_FALSE(isOpen()) << gone;
    }
}
