// The scripts' functions deal with the living sandbox and another player: afterwards both sides hold the
// same.
#include "item/package_manager.h"
#include "item/stall_mgr.h"
#include "lua/script.h"
#include "proto/Game_Trade.pb.h"
#include "support/playing.h"
#include "support/script_values.h"
#include "support/wire_player.h"
#include "widgets/game.h"

namespace {

// Calls the functions that the game's scripts use and lets the sandbox servers carry them out,
// while a second player takes part over a connection of his own. Set-up brings in both players and
// stores the other's id and the potions' serial as script globals. A test then asks through
// evaluate() or other.ask() and waits with comesTrue(), comesToHave() or comesToOwn(), because
// answers arrive only while play goes on. After each test the bag and the purse of the client are
// compared with those of the server, so a dealing that only one side has booked fails even if the
// test did not look at it.
class Dealings : public Playing {
protected:
    void SetUp() override {
        other.enter("小满", 2, 0);
        ASSERT_NO_FATAL_FAILURE(enter());
        // The bag must be there before serialOf() is used below, and the other role must be known
        // before a test deals with it.
        ASSERT_TRUE(playUntil(
            [this] { return items.hasInitItems() && RoleManager::getInstance().findRole(other.id); }));
        // Both are strings, as scripts compare Other with ids they get back, and in Lua a string
        // never equals a number.
        LuaControl::GetInstance()->DoLuaDataInfo("Other = '" + std::to_string(other.id) + "' Potions = '" +
                                                 std::to_string(serialOf(1001)) + "'");
    }
    void TearDown() override {
        // Gives the last answers time to arrive before the two sides are compared.
        play(1);
        EXPECT_EQ(clientsGoods(), serversGoods());
    }

    // Waits until a script's expression is true.
    bool comesTrue(const std::string& condition) {
        // The double negation turns every value into a boolean: nil and false fail, anything else
        // passes, even 0. The expression runs again at each poll, so one with side effects repeats
        // them.
        return playUntil([&] { return evaluate("not not (" + condition + ")") == "true"; });
    }
    bool comesToHave(int typeId, int count) {
        return playUntil([&] { return items.getItemNumber(EICT_Bag, typeId) == count; });
    }
    bool comesToOwn(ECoinType coin, int64_t amount) {
        return playUntil([&] { return items.GetCoin(coin) == amount; });
    }
    // The item must be in the bag, for the result is used without a check. Take the serial before
    // a dealing removes the item.
    int64_t serialOf(int typeId) { return items.getItemWithConType(EICT_Bag, typeId)->m_n64Serial; }

    // Counts by serial, and silver and yuanbao under -1 and -2. A locked item counts as none.
    using Goods = std::map<int64_t, int64_t>;
    Goods clientsGoods() {
        Goods goods = {{-1, items.GetCoin(ECT_Silver)}, {-2, items.GetCoin(ECT_Yuanbao)}};
        // A locked item keeps its entry with the count 0, so a lock that the client forgot to lift
        // shows up as a difference from the server.
        for (const auto& [slot, item] : *items.getItemMap(EICT_Bag))
            goods[item.m_n64Serial] = item.m_bLock || item.m_bTrade ? 0 : item.m_nNum;
        return goods;
    }
    Goods serversGoods() {
        Goods goods = {{-1, hero.purse(sandbox::Coin::silver)}, {-2, hero.purse(sandbox::Coin::yuanbao)}};
        for (const auto& [serial, item] : hero.items) {
            // Leaves out items in other containers, because the client's side lists only its bag.
            if (sandbox::containerOf(item) == sandbox::bag) goods[serial] = sandbox::countOf(item);
        }
        return goods;
    }

    // Each call of the function moves the servers on by 0.01 s, so that they can answer this
    // player too.
    WirePlayer other{servers.port(), [this] { servers.step(0.01); }};
    PackageManager& items = PackageManager::getInstance();
};

TEST_F(Dealings, GoodsAreSoldOnTheMarketAndPaidByMail) {
    evaluate("Consign_AskAll()");
    // Screens again at every poll, since the list asked for may not have arrived yet; as long as
    // that call yields nil or false, the count decides.
    ASSERT_TRUE(comesTrue("Consign_ScreenItem(2) or Consign_GetScreenCount() == 1"));
    evaluate("Consign_Buy(Consign_GetScreenID(1, 1)[1].ConsignID, '900')");
    // 5000 - 900 = 4100 silver.
    ASSERT_TRUE(comesToHave(2003, 1) && comesToOwn(ECT_Silver, 4100));
    EXPECT_TRUE(comesTrue("Consign_GetScreenCount() == 0"));

    const int64_t potions = serialOf(1001);
    // The comma makes one expression of two calls, which run in order. The first offers the
    // potions for the coin 5 and must be refused, so that the second still finds them.
    evaluate("Consign_SendItem(Potions, '300', 5, 0, '0'), Consign_SendItem(Potions, '300', 0, 0, '0')");
    ASSERT_TRUE(comesToHave(1001, 0));
    ASSERT_TRUE(comesTrue("Consign_GetMyList() and Consign_GetItemData(Potions).TotalPirce == '300'"));
    EXPECT_TRUE(comesTrue("Consign_GetItemData(Potions).PayType == 0")) << "no market takes the coin 5";
    auto buyFor = [&](int money) {
        other.ask(ID_COMMAND_Trade_Consign_C_BuyItem, [&](auto& order) {
            order.set_n64_serial(potions);
            order.set_dw_money(money);
        });
    };
    // Too little money is answered with the true price and leaves the offer standing for the next
    // order.
    buyFor(200);
    EXPECT_EQ(other.hear(ID_COMMAND_Trade_Consign_Error).price().dwprice(), 300);
    buyFor(300);
    ASSERT_TRUE(comesTrue("not Consign_GetMyList()"));

    // The proceeds, and the letter of welcome with 500 and ten potions.
    ASSERT_TRUE(comesTrue("Email_GetNumber() == 2 and DT_GetEmailInfo()[2].money ~= '0'"));
    // Expects the date to begin with the two-digit year and a dash; the dash is escaped because it
    // has a meaning of its own in Lua patterns.
    EXPECT_TRUE(comesTrue("DT_GetEmailInfo()[1].SendTime:match('^' .. os.date('%y') .. '%-')"));
    evaluate("Email_GetAll()");
    // 4100 + 500 from the welcome + 300 from the sale = 4900.
    ASSERT_TRUE(comesToOwn(ECT_Silver, 4900) && comesToHave(1001, 10));
    ASSERT_TRUE(comesTrue("Email_GetHadReadNumber() == 2"));
    evaluate("Email_DelAll()");
    ASSERT_TRUE(comesTrue("Email_GetNumber() == 0"));

    evaluate("Email_Send('0', '', '小满', 'thanks', 0, 100, '" + std::to_string(serialOf(2003)) + "')");
    ASSERT_TRUE(comesToHave(2003, 0));
    // Looked up only after the item has left the bag, as the result of the search is dereferenced
    // at once and the letter must exist.
    const sandbox::Mail& sent =
        *std::ranges::find(servers.realm().findPlayer(other.id)->mails, "thanks", &sandbox::Mail::text);
    EXPECT_EQ(sent.silver, 100);
    EXPECT_EQ(sent.items.size(), 1u);
}

TEST_F(Dealings, TheShopAndTheMallSell) {
    const std::string grocer = std::to_string(native(2001).id), smith = std::to_string(native(2002).id);
    evaluate("Shop_Buy('2001', '" + grocer + "', 1003, '0')");
    // The order costs 100 of the 5000 silver.
    ASSERT_TRUE(comesToHave(1003, 4) && comesToOwn(ECT_Silver, 4900));
    evaluate("Shop_Sell('" + smith + "', '" + std::to_string(serialOf(3001)) + "')");
    ASSERT_TRUE(comesToHave(3001, 0));
    evaluate("Shop_SendGetAllSecondHandItem(" + smith + ")");
    ASSERT_TRUE(
        comesTrue("Shop_GetSecondItemData(3001) and Shop_GetSecondItemData(3001)[1].ItemTypeID == 3001"));
    EXPECT_TRUE(comesTrue("Shop_GetSecondItemMenu()[1].MenuPrice == Shop_GetSecondHandeTypePrice(3001)"));
    // Buys back the very piece just sold, by the serial that the smith's list gives for it.
    evaluate("Shop_BuySecondHandItem(" + smith + ", Shop_GetSecondItemData(3001)[1].ItemServerID)");
    ASSERT_TRUE(comesToHave(3001, 1));

    evaluate("Mail_AddMoney(30, 0, 4, ''), Mall_AskAllItem()");
    // 100 yuanbao at the start and the 30 just added.
    ASSERT_TRUE(comesToOwn(ECT_Yuanbao, 130));
    ASSERT_TRUE(comesTrue("#Mall_GetOnePageItemID(0) > 0"));
    // A loop is no expression, so it is wrapped in a function that is called on the spot. The
    // entry is searched by its type, and the choice of three pieces is kept for buyMallProduct()
    // below.
    evaluate(R"((function()
        for _, entry in ipairs(Mall_GetOnePageItemID(0)) do
            local goods = Mall_GetItemData(0, entry.MailItemID)
            if goods.TypeId == 1004 then Mail_SetBuyInfo(0, entry.MailItemID, 3, 0) end
        end
    end)())");
    widgets::game().buyMallProduct();
    EXPECT_TRUE(comesToHave(1004, 3));
}

TEST_F(Dealings, TwoPlayersTrade) {
    evaluate("Exchange_InvitePlayerExchange(Other)");
    other.hear(ID_COMMAND_Trade_Exchange_Request);
    other.ask(ID_COMMAND_Trade_Exchange_C_ResponseRequest, [&](auto& reply) { reply.set_dw_dstid(hero.id); });
    ASSERT_TRUE(playUntil([] { return player().isInRoleStateAny(Attribute::trading); }));
    // The lock comes last, after the goods, the silver and the yuanbao have been offered.
    evaluate(
        "Exchange_ReqAddItem(Potions, 20), Exchange_ReqSetCoin('700'), Exchange_ReqSetMoney('5'), "
        "Exchange_ReqItemLock()");
    other.hear(ID_COMMAND_Trade_Exchange_Lock);
    other.ask(ID_COMMAND_Trade_Exchange_C_Lock);
    other.ask(ID_COMMAND_Trade_Exchange_C_Finish);
    // The confirmation waits until the client knows of the other side's lock.
    ASSERT_TRUE(comesTrue("Exchange_GetLockState().PlayerLock"));
    evaluate("Exchange_ReqConfirm()");
    // 5000 - 700 = 4300 silver and 100 - 5 = 95 yuanbao.
    EXPECT_TRUE(comesToOwn(ECT_Silver, 4300) && comesToOwn(ECT_Yuanbao, 95));
    EXPECT_TRUE(comesToHave(1001, 0));
}

TEST_F(Dealings, StallsSellBothWays) {
    evaluate("Bag_Stall()");
    ASSERT_TRUE(comesTrue("Stall_GetState().Prepared == 1"));
    // The first request names the place 288 and must not hold on to the potions; all 20 have to
    // lie at 31.
    evaluate("Stall_ReqAddItem(Potions, '15', 288), Stall_ReqAddItem(Potions, '15', 31)");
    ASSERT_TRUE(comesTrue("Stall_GetGoods(31, 1).Count == 20"));
    evaluate("Stall_ReqOpen('药铺')");
    ASSERT_TRUE(comesTrue("Stall_GetState().Open == 1 and Stall_GetState().Title == '药铺'"));
    const int64_t potions = serialOf(1001);
    // Only the last order is right. The first offers 14 instead of 15, the second names a wrong
    // serial, and neither may take anything.
    for (auto [serial, price] : {std::pair(potions, 14), {potions + 1, 15}, {potions, 15}}) {
        other.ask(ID_COMMAND_Trade_Stall_C_Buy, [&](auto& order) {
            order.set_dw_stallroleid(hero.id);
            order.set_by_index(31);
            order.set_n64_serial(serial);
            order.set_n64_unitprice(price);
            order.set_n_num(4);
        });
    }
    // One sale of 4 at 15 each: 20 - 4 = 16 are left and 60 are earned.
    ASSERT_TRUE(comesTrue("Stall_GetGoods(31, 1).Count == 16 and Stall_GetState().SalesTotal == '60'"));
    EXPECT_TRUE(comesTrue("Stall_GetSellLog()[1].RoleID == Other"));
    evaluate("Stall_ReqClose()");
    ASSERT_TRUE(comesTrue("Stall_GetState().Open == 0"));

    other.ask(ID_COMMAND_Trade_Stall_C_Start);
    other.ask(ID_COMMAND_Trade_Stall_C_AddItem, [&](auto& offer) {
        // Reads the serial of the first thing in the other's bag straight from the server's data.
        offer.set_n64_serial(
            sandbox::serialOf(*itemAt(*servers.realm().findPlayer(other.id), sandbox::bag, 0)));
        offer.set_n64_unitprice(99);
    });
    other.ask(ID_COMMAND_Trade_Stall_C_SetFinish);
    // The stall must be open before the client asks for its goods.
    other.hear(ID_COMMAND_Trade_Stall_SetFinish);
    StallMgr::getInstance().GetAllGoodsFromSeller(other.id);
    ASSERT_TRUE(comesTrue("Stall_GetState().SellerID == Other and Stall_GetGoods(0, 2).Price == '99'"));
    evaluate("Stall_ReqBuy(0, 1)");
    EXPECT_TRUE(comesToHave(3002, 1) && comesToOwn(ECT_Silver, 5000 + 60 - 99));
}

}  // namespace
