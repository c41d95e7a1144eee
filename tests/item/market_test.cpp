// The consignment market, the mall and topping up, and the scripts' side of shops and trade.
#include <gmock/gmock.h>

#include "base/clock.h"
#include "base/codecs.h"
#include "base/md5.h"
#include "base/settings.h"
#include "config/game_config.h"
#include "engine/java.h"
#include "engine/log.h"
#include "item/exchange_mgr.h"
#include "item/goods_name_manager.h"
#include "item/mall_mgr.h"
#include "item/package_manager.h"
#include "item/qx_item_node.h"
#include "item/reward_mgr.h"
#include "item/top_up.h"
#include "item/web_pay.h"
#include "lua/event_manage.h"
#include "support/exchanges.h"
#include "support/http_server.h"
#include "support/java_machine.h"
#include "support/lost_context.h"
#include "widgets/cpp_lua.h"
#include "widgets/game.h"
#include "widgets/pictures/qx_ui_sprite.h"
#include "widgets/qx_layer.h"

using testing::ElementsAre;

namespace {

// A test calls start, or enter when it needs no goods, and then hands steps to expect. A step is a
// server message, script expressions or a function, paired with the text of what came of it:
// script results, requests, events and tips.
class Trading : public Exchanges {
protected:
    void start() {
        // The two events are heard under short names, which then stand in the expected texts, as
        // in market(DownLoadComplete,0,0).
        Exchanges::start(
            {{LuaEvent::Consign_UpdateAllItems, "market"}, {LuaEvent::Mall_UpdateAllItem, "mall"}});
        // Three of the four places are taken: 11 is a stack of five, 12 is of the same type but
        // bound, and 13 is of type 2007. Tests that need a full bag set its size to 3.
        hear(R"(ID_COMMAND_Package_SetRoleInitAllItem n_bagsize: 4
            s_itemdata {econtype: 1 n16index: 0 n64_serial: 11 dw_data_id: 1001 dw_num: 5}
            s_itemdata {econtype: 1 n16index: 1 n64_serial: 12 dw_data_id: 1001 dw_num: 1 bybind: 2}
            s_itemdata {econtype: 1 n16index: 2 n64_serial: 13 dw_data_id: 2007 dw_num: 1})");
        // Takes away what entering has caused, so that the first step sees just its own results.
        outcome();
    }
    // A new widget, which scripts know under a global name.
    template <class Kind>
    Kind& addWidget(const std::string& name) {
        // The first widget opens the window, and later ones share it.
        if (!m_window) m_window = openScriptWindow("Trial");
        Kind* widget = Kind::create();
        // The global holds the number that joinWindow returns, so a script refers to the widget by
        // handle and not by pointer.
        run(name + " = " + std::to_string(widget->joinWindow(*m_window, name)));
        return *widget;
    }
    // Whether a box says this; it is answered.
    bool answers(const std::string& text, const std::string& button = "确定") {
        // The last check makes sure that the tap has closed the box, or it could be mistaken for
        // the box of a later step.
        return program.isShown(text) && program.tap(button) && !program.isShown(text);
    }

    PackageManager& items = PackageManager::getInstance();

private:
    QXLayer* m_window = nullptr;
};

// An offer comes in parts: goods bring the item, terms its price and end, and finish closes the
// download. The helpers return texts, so one step can string several messages together.
class Market : public Trading {
protected:
    void start() {
        Trading::start();
        // Found reads the whole result as one page and turns the serials into numbers, so it
        // prints as {1 2 3}. The empty table stands in when the page is nil. Search filters first
        // and then reads.
        run(R"(function Found()
                   local serials = {}
                   for i, entry in ipairs(QX_SYS.Consign_GetScreenID(1, QX_SYS.Consign_GetScreenCount()) or {}) do
                       serials[i] = tonumber(entry.ConsignID)
                   end
                   return serials
               end
               function Search(...) QX_SYS.Consign_ScreenItem(...) return Found() end)");
    }
    // Types from 3000 on are equipment.
    static std::string goods(int serial, int type, int64_t owner = 7) {
        // The default owner 7 is a stranger; tests pass ownId for the player's own offers.
        const std::string info = engine::format("{n64_serial: %d dw_data_id: %d dw_num: 2 dwownerid: %d}",
                                                serial, type, static_cast<int>(owner));
        // Equipment carries the same fields, but nested in item_info and in a message of its own.
        return type >= 3000 ? "ID_COMMAND_Trade_Consign_GetEquip s_equipdata {item_info " + info + "}\n"
                            : "ID_COMMAND_Trade_Consign_GetItem s_itemdata " + info + "\n";
    }
    // The end is a time in seconds. The default lies decades ahead, so an offer runs out just
    // where a test gives another end.
    static std::string terms(int serial, const std::string& fields = "", int64_t end = 4'000'000'000) {
        return "ID_COMMAND_Trade_Consign_GetPrice s_price {n64_serial: " + std::to_string(serial) +
               " jimai_time: " + std::to_string(end) + " " + fields + "}\n";
    }
    const std::string finish = "ID_COMMAND_Trade_Consign_GetPrice b_finish: true";
    const std::string changed = "market(DownLoadComplete,0,0)";
};

TEST_F(Market, IsSearchedByKindMoneyAndGuild) {
    // The texts of the classes are their numbers here.
    program.write("upd/xml/EquipData.xml", R"(<root><content typeId="3001" Profession="#10075"/>
        <content typeId="3003" Profession="#10077"/><content typeId="3004"/></root>)");
    // The data file has to be in place before this. Type 3004 has no Profession there, so offer 6
    // is found among all equipment but under none of the single classes asked for.
    start();
    // Before the finish message Item_GetNum gives 0, though the own offers 2 and 8 are listed.
    // Offer 7 is left out of the plain search because it belongs to guild 9, 8 because its time is
    // up, 0 for its serial, and 99 because it has terms but no goods. Filters out of range, as in
    // Search(4, 1, 1, 5, 2), exclude nothing. Page 2 of four entries holds 5 and 6 and is padded
    // with zeros. Offer 3 is the player's own bid, since role 500001 leads it. Asking again
    // empties the market but keeps the update time.
    expect({
        {"Consign_AskAll()", "3065()"},
        {goods(1, 1001) + goods(2, 2003, ownId) + goods(3, 2007) + goods(4, 3001) + goods(5, 3003) +
             goods(6, 3004) + goods(7, 1001) + goods(8, 1001, ownId) + goods(0, 1001) + terms(1) +
             terms(2, "ipaytype: 1") + terms(3, "ipaytype: 5 cur_jingjia_role_id: 500001") +
             terms(4, "ipaytype: 6") + terms(5) + terms(6) + terms(7, "guild_id: 9") +
             terms(8, "", timeout_gettime()) + terms(99),
         ""},
        {"Item_GetNum('1'), Consign_GetMyList()", "0 {{ConsignID='2'} {ConsignID='8'}}"},
        {finish, changed},
        {"Item_GetNum('1'), Consign_GetScreenID(1, 5)", "2"},
        {"Search(0, 0, 0, 0, 0), Search(4, 1, 1, 5, 2)", "{1 2 3 4 5 6} {1 2 3 4 5 6}"},
        {"Item_GetNum('8'), Consign_GetMyList()", "0 {{ConsignID='2'}}"},
        {"Consign_GetScreenID(2, 4)", "{{ConsignID='5'} {ConsignID='6'} {ConsignID='0'} {ConsignID='0'}}"},
        {"Consign_GetScreenID(0, 4)", ""},
        {"Consign_GetScreenID(1, 2e9)", ""},
        {"Search(1), Search(1, 1), Search(1, 2), Search(1, 3), Search(2), Search(3)",
         "{4 5 6} {4} {} {5} {1 2} {3}"},
        {"Search(0, 0, 0, 1), Search(0, 0, 0, 2), Search(0, 0, 0, 3), Search(0, 0, 0, 4)",
         "{1 5 6} {2} {3} {4}"},
        {"Search(0, 0, 0, 0, 1)", "{}"},
        {[] { player().setGuild(9); }, ""},
        {"Search(0, 0, 0, 0, 1), Consign_ScreenMyItem(), Found()", "{7} nil {3}"},
        {"P_ConsignSetNextUpdateTime('5000000000'), Consign_AskAll()", "nil 3065()"},
        {"P_ConsignGetNextUpdateTime(), Found(), Item_GetNum('1'), Consign_GetMyList()", "5000000000 {} 0"},
    });
}

TEST_F(Market, ASearchDuringTheDownloadLosesNothing) {
    start();
    // Goods without terms wait and aren't found. A search midway must not throw them away: 2 gets
    // its terms afterwards and joins the results. Offer 3 gets none before the finish and is
    // dropped.
    expect({
        {goods(1, 1001) + goods(2, 3001, ownId) + goods(3, 1001) + terms(1), ""},
        {"Search(0), Consign_GetMyList()", "{1} {{ConsignID='2'}}"},
        {terms(2) + finish, changed},
        {"Search(0), Consign_GetItemData('3')", "{1 2}"},
    });
}

TEST_F(Market, TheOwnOfferIsListedOnce) {
    // The parts are divided by #, and the value follows the bar, which gives Tax 5.5 and
    // RackUpCount 8.
    program.write("upd/xml/Miscellaneous.xml", R"(<root><content id="43" data="0|5.5#tax|8"/></root>)");
    start();
    // Serial 0, the unknown 99, the bound 12 and also 13 are refused with 1, and nothing is sent.
    // The amount 9007199254740993 is 2^53 + 1, which a double can't hold, so it passes through Lua
    // as text and must keep its last digit. The price of 21 arrives before the item and has to
    // wait for it. Item 22 gets no price, so it isn't listed.
    expect({
        {"Consign_GetTaxAndRackUpCount()", "{RackUpCount=8 Tax=5.5}"},
        {"Consign_SendItem('0'), Consign_SendItem('99'), Consign_SendItem('12'), Consign_SendItem('13')",
         "1 1 1 1"},
        {"Consign_SendItem('11', '9007199254740993', 1, 5, '40')",
         "0 3061(n64_serial: 11 u_paytype: 1 dw_money: 9007199254740993 jimai_type: 2 jingjia_price: 40)"},
        {"Consign_SendItem('11', '0', 0, 0)",
         "0 3061(n64_serial: 11 u_paytype: 0 dw_money: 0 jimai_type: 1 jingjia_price: 0)"},
        {"ID_COMMAND_Trade_Consign_UpdatePrice n64_serial: 21 pay_type: 1 n_price: 9007199254740993 role_id: "
         "500001 "
         "guild_id: 9 jingjia_money: 40",
         ""},
        {"ID_COMMAND_Package_AddNewItem s_item {econtype: 13 n64_serial: 21 dw_data_id: 1001 dw_num: 5}",
         changed},
        {"ID_COMMAND_Package_AddNewEquip s_equipdata {item_info {econtype: 13 n64_serial: 22 dw_data_id: "
         "3001}}",
         changed},
        {"Consign_GetMyList(), Item_GetNum('21'), Consign_GetItemData('22')", "{{ConsignID='21'}} 5"},
        {[] {
             // The time left changes with the clock, so a truth value replaces it. Time left plus
             // now is the end, which is 0 here because the message gave none, and so below 5. Lua
             // adds before it compares.
             run("Offer = QX_SYS.Consign_GetItemData('21') Offer.iLeftTime = Offer.iLeftTime + os.time() < "
                 "5");
         },
         ""},
        {"Offer",
         "{GuildID=9 ItemName='小瓶红药水' MyItem=1 PayType=1 TotalPirce='9007199254740993' TypeID=1001 "
         "iLeftTime=true id='21' jingjia_Pirce='40'}"},
        {"Consign_PutOff('21')", "3062(n64_serial: 21 dwRoleId: 500001)"},
        {"ID_COMMAND_Package_ItemRemove e_contype: 13 n64_serial: 21", changed},
        {"Item_GetNum('21'), Consign_GetMyList()", "0"},
    });
}

TEST_F(Market, BidsAndRefusalsChangeTheGoods) {
    start();
    // The text stops before the error number, which each step appends.
    const std::string refusal =
        "ID_COMMAND_Trade_Consign_Error n_optype: 3 price {n64_serial: 2 dwprice: 70} dw_error: ";
    // Error 0 does nothing. Errors 1 and 2 both announce a new price for offer 2, which then reads
    // 70; after error 1 the offer 1, bid for just before, is gone as well. A price for that
    // missing offer is ignored. The later update with guild 5 raises no event and leaves GuildID
    // at 4, but offer 2 no longer counts among the player's bids. Deleting the price of the
    // unknown 99 announces a change, whereas Consign_DelItem('99') is silent.
    expect({
        {goods(1, 1001) + goods(2, 1001) + goods(3, 1001) + terms(1) + terms(2) + terms(3) + finish, changed},
        {"Search(), Consign_Buy('1', '5000000000')",
         "{1 2 3} 3063(n64_serial: 1 dw_money: 5000000000 dw_roleid: 500001)"},
        {refusal + "0", ""},
        {refusal + "2", "market(UpdateOneItemPrice,2,0) market(ConsignError,3,2)"},
        {refusal + "1", changed + " market(UpdateOneItemPrice,2,0) market(ConsignError,3,1)"},
        {"Found(), Consign_GetItemData('2').TotalPirce", "{2 3} '70'"},
        {"ID_COMMAND_Trade_Jimai_update_price price_ {n64_serial: 1}", ""},
        {"ID_COMMAND_Trade_Jimai_update_price price_ {n64_serial: 2 guild_id: 4 cur_jingjia_role_id: 500001}",
         "market(UpdateOneItemPrice,2,0)"},
        {"Consign_ScreenMyItem(), Found()", "nil {2}"},
        {"ID_COMMAND_Trade_Consign_UpdatePrice n64_serial: 2 guild_id: 5 jingjia_money: 80 role_id: 500001",
         ""},
        {"Consign_ScreenMyItem(), Found(), Consign_GetItemData('2').GuildID, Consign_GetMyList()",
         "nil {} 4"},
        {"ID_COMMAND_Trade_Jimai_delete_price n64_serial: 99", changed},
        {"Consign_DelItem('99')", ""},
        {"Consign_DelItem('3')", changed},
    });
}

class Mall : public Trading {
protected:
    static std::string entry(int id, int sheet, const std::string& terms,
                             const std::string& rank = "4294967295") {
        // The type is 1000 + id, so entry 1 sells type 1001. The default rank is the highest
        // 32-bit value and leaves the price to the terms. A lower one is taken as the price
        // itself: entry 2 of the selling test costs 5, not 100.
        return engine::format(" by_data {n_kind: %d dw_dataid: %d by_rank: %s s_itembasedata {dw_id: %d %s}}",
                              sheet, 1000 + id, rank.c_str(), id, terms.c_str());
    }
    static std::function<void()> buy(const std::string& wanted) {
        // The step runs after buy has returned, so the text is captured by copy. It holds the
        // sheet, the id and the count.
        return [=] {
            run("QX_SYS.Mail_SetBuyInfo(" + wanted + ")");
            widgets::game().buyMallProduct();
        };
    }
};

TEST_F(Mall, ShowsItsSheets) {
    start();
    // The second entry 1 is ignored, so the price stays 100. Entries 2 and 3 share index 4, and
    // the later one takes the place. The page is sorted by index, which puts 3 before 1. Sheets 6
    // and -1 don't exist, and 261 is 256 + 5, so it would show sheet 5 if it were cut to a byte.
    // Asking again empties the sheets.
    expect({
        {"ID_COMMAND_Trade_Mall_ItemList" +
             entry(1, 5,
                   "by_indexinserver: 9 n_pricetype: 1 n_price: 100 n_saleprice: 80 by_num: 3 b_hot: true") +
             entry(1, 5, "n_price: 1") + entry(2, 5, "by_indexinserver: 4") +
             entry(3, 5, "by_indexinserver: 4") + entry(4, 6, "") + entry(5, -1, ""),
         "mall(UpdateAllItem,0,0)"},
        {"Mall_GetOnePageItemID(5)", "{{MailItemID=3} {MailItemID=1}}"},
        {"Mall_GetOnePageItemID(0), Mall_GetOnePageItemID(6), Mall_GetOnePageItemID(261), "
         "Mall_GetItemData(0, 1)",
         "nil nil nil"},
        {"Mall_GetItemData(5, 1)",
         "{HotGoods=1 Id=1 Kind=5 OrderNumber=9 PriceType=1 PromotePrice=80 PurchasePrice=100 SaleNumber=3 "
         "TypeId=1001}"},
        {"P_GetMailItemTypeID(5, 1), P_GetMailItemCostType(5, 1), P_GetMailItemPrice(5, 1, 0), "
         "P_GetMailItemPrice(5, 1, 2), P_GetMailItemPrice(-1, 1, 0)",
         "1001 1 100 80 0"},
        {"Mall_AskAllItem(), Mall_GetOnePageItemID(5)", "nil 3021()"},
    });

    // The highest value marks an open end of the period.
    constexpr uint32_t open = UINT32_MAX;
    const std::tuple<uint32_t, uint32_t, bool> periods[] = {
        {open, open, true}, {open, 9, false}, {1, open, false}, {4, 6, true}, {5, 6, false}, {4, 5, false}};
    // The time asked about is 5. Both ends are exclusive, so neither 5 to 6 nor 4 to 5 shows the
    // item. A period with just one open end doesn't show it either.
    for (const auto& [begin, end, shown] : periods)
        EXPECT_EQ(MallMgr::CanShowInShell({.dw_salebegin = begin, .dw_saleend = end}, 5), shown)
            << begin << " " << end;
}

TEST_F(Mall, SellsWhatThePlayerCanPayAndCarry) {
    start();
    // This pays exactly for 2 * 100 and for 40 * 5, while 3 * 100 is too much.
    items.setCoin(ECT_Yuanbao, 200);
    // Buying uses up the stated wish, so a second call without a new one sends nothing. Neither
    // does a count of 0 or a sheet without the item. For entry 4 the sum is 65536 * 65536 = 2^32,
    // which would be 0 in 32 bits and must still count as too dear. The requests of the window
    // send the index plus one, 10 for 9, but BuyOneProduct sends 9. Error 4294967095 is -201 as a
    // signed number and has a tip of its own.
    expect({
        {"ID_COMMAND_Trade_Mall_ItemList" + entry(1, 0, "by_indexinserver: 9 n_pricetype: 1 n_price: 100") +
             entry(2, 0, "n_pricetype: 1 n_price: 100", "5") + entry(3, 0, "n_pricetype: 4 n_price: 100") +
             entry(4, 0, "n_pricetype: 2 n_price: 65536"),
         "mall(UpdateAllItem,0,0)"},
        {buy("0, 1, 2"), "3022(dw_dataid: 1 n_price: 100 n_buycount: 2 by_index: 10)"},
        {[] { widgets::game().buyMallProduct(); }, ""},
        {buy("0, 2, 40"), "3022(dw_dataid: 2 n_price: 5 n_buycount: 40 by_index: 1)"},
        {buy("0, 3, 1"), "3022(dw_dataid: 3 n_price: 100 n_buycount: 1 by_index: 1)"},
        {buy("0, 1, 0"), ""},
        {buy("1, 1, 1"), ""},
        {buy("0, 1, 3"), ""},
        {[this] { EXPECT_TRUE(answers("您的元宝不足", "充值")); }, "mall(TurnToAddMoney,0,0)"},
        {buy("0, 4, 65536"), ""},
        {[this] { EXPECT_TRUE(answers("您的绑定金币不足")); }, ""},
        {[this] { items.setConSize(EICT_Bag, 3); }, ""},
        {buy("0, 1, 1"), "tip(#161)"},
        {[] { MallMgr::getInstance().BuyOneProduct(1001); },
         "3022(dw_dataid: 1 n_price: 100 n_buycount: 1 by_index: 9)"},
        {"ID_COMMAND_Trade_Mall_BuyItem dw_error: 0", ""},
        {"ID_COMMAND_Trade_Mall_BuyItem dw_error: 60", "tip(#2225)"},
        {"ID_COMMAND_Trade_Mall_BuyItem dw_error: 4294967095", "tip(#232)"},
    });
}

class ToppingUp : public Trading {
protected:
    void start() {
        // The file is written before Trading::start, so that its values are there once the game
        // runs.
        program.write("upd/deployment.ini",
                      "webSignToken = token\nrechargeSignKey = key\nrechargeAddress = http://pay\n"
                      "weChatAppId = app\nweChatMerchantId = merchant\n");
        Trading::start();
        ClientCfg& settings = ClientCfg::getInstance();
        settings.setInt("general", "AccountID", 7);
        settings.setInt("general", "iServeriD", 9);
        settings.setString("general", "user", "guest");
        gameConfig::getInstance()->setStrInfo(gameConfig::landerId, "33");
        gameConfig::getInstance()->setStrInfo(gameConfig::agentId, "agent");
    }
    // The expected signatures are made from plain text, so a test shows which values are joined
    // and in what order.
    static std::string md5(const char* text) { return c_md5_creator().make(text); }
};

TEST_F(ToppingUp, OrdersReachThePaymentApps) {
    start();
    constexpr const char* activity = "org/client/AppActivity";
    // This class takes the place of the app's activity. Its methods append their arguments to one
    // string, and takeCalls hands that over and empties it, so each step sees its own calls.
    engine::Java::setMachine(startJavaMachine(activity, R"(package org.client;
        public class AppActivity {
            static String calls = "";
            static String takeCalls() { String taken = calls; calls = ""; return taken; }
            void ToWebUrl(String address) { calls += "web " + address; }
            static void weixinPay(String json) { calls += "wechat " + json; }
            static void weixinH5pay(String json, int amount, String goods) { calls += json + " " + amount + " " + goods; }
            static void doAliPay(String order, String json) { calls += "alipay " + order + " " + json; }
        })"));
    JNIEnv* java = engine::Java::getEnvironment();
    // AllocObject makes the object without running a constructor. An object is needed because
    // ToWebUrl isn't static.
    engine::Java::setActivity(java->AllocObject(java->FindClass(activity)));
    const engine::JavaMethod<std::string()> takeCalls(activity, "takeCalls");
    // Without a box text no question may be on the screen. Otherwise the box has to say the text
    // and is answered, so that it doesn't stand in the way of the next step.
    auto step = [&](const Step& step, const std::string& call, const std::string& box = "") {
        expect({step});
        EXPECT_EQ(takeCalls(), call) << step.messages;
        EXPECT_TRUE(box.empty() ? !program.isShown("确定") : answers(box)) << step.messages;
    };

    // Until the role's age has arrived the player counts as a minor. The message with age 18 lifts
    // that.
    step({"Mail_AddMoney(0, 0, 4, '')", ""}, "", "未成年人禁止充值，请您谅解!");
    step({"ID_COMMAND_ROLE_MONEY_LIST role_age: 18", ""}, "");
    step({"Mail_AddMoney(0, 0, 4, '')", ""}, "");
    // The fourth argument is left out here, which isn't the same as the empty text in the steps
    // around it.
    step({"Mail_AddMoney(6, 1, 4)", ""}, "", "订单失败，参数丢失");
    // Times 100 this is 4294967300, which is 4 more than 2^32. Cut to 32 bits it would be an order
    // for 4, so it has to be refused.
    step({"Mail_AddMoney(42949673, 1, 4, '')", ""}, "", "订单失败，参数丢失");

    // The app gets the amount times 100, here 600, and the goods are 6 * 10000. An empty note is
    // sent as null.
    step({"Mail_AddMoney(6, 1, 4, '')", ""},
         R"({"SID":"9","LID":"33","AID":"agent","UID":"7","PT":"wx","ST":"4","Des":"null"} 600 60000元宝)");
    // After 1.5 s the wait of three seconds isn't over, so the next order is turned away. The 4 s
    // after it are enough.
    play(1.5f);
    step({"Mail_AddMoney(6, 0, 4, '')", ""}, "", "您正在提交挂单中，请在3秒后再试");
    play(4);
    // The quotes in the note must arrive escaped, or the note would end early and a second UID
    // would follow in the JSON. Score type 5 gives 1000 for one, so 30000 makes 30000000.
    step(
        {R"(Mail_AddMoney(30000, 1, 5, '","UID":"8'))", ""},
        R"({"SID":"9","LID":"33","AID":"agent","UID":"7","PT":"wx","ST":"5","Des":"\",\"UID\":\"8"} 3000000 30000000砖石)");
    EXPECT_EQ(TopUp::getInstance().getExchangeBytype(5), 1000);

    step({"ID_COMMAND_QX_PAY_RET pay_type: 1 pay_error: 1", ""}, "", "充值挂单失败，请稍后再试。");
    // With 0 as the second argument the order goes to the server first, and the app isn't called
    // yet. Score type 9 is sent as 4, and the agent id, which isn't a number, as 0.
    step(
        {"Mail_AddMoney(6, 0, 9, 'x')",
         R"(5221(pay_type: 2 pay_count: 6 pay_server_id: 9 pay_lander_id: 33 pay_agentid_id: 0 scoretype: 4 demo: "x"))"},
        "");
    // The answer completes that order: its signature goes to the app together with the amount 6
    // from the step before.
    step({"ID_COMMAND_QX_PAY_RET pay_type: 2 pay_sign: 'signed'", ""},
         R"(alipay signed {"userid":"guest","amount":"6" ,"subpersent":"0"})");
    // The app and merchant ids come from the deployment file, the other two ids from the message.
    step(
        {"ID_COMMAND_QX_PAY_RET pay_type: 1 pre_pay_id: 'id' pay_nonce_str: 'nonce'", ""},
        R"(wechat {"appid":"app","partnerid":"merchant","prepayid":"id","package":"Sign=WXPay","noncestr":"nonce"})");

    // WebPay keeps its own account and server numbers, so they are set here in addition to those
    // in start.
    WebPay::GetInstance().SetAccountID(7);
    WebPay::GetInstance().SetServerID(9);
    // The signed text has the order account, server, amount, type, key, while the query begins
    // with the type.
    const std::string query = "?ReqJson=&TypeID=2&UID=7&SerID=9&Amount=600&Sign=" + md5("7&9&600&2&key");
    step({"Recharge_ToPay(1, 2, 600)", ""}, "web http://pay/WeiScan_UrlInter.aspx" + query);
    step({"Recharge_ToPay(2, 2, 600)", ""}, "web http://pay/Ali_UrlInter.aspx" + query);
    // There is no page for 3, so the app is called with an empty address.
    step({"Recharge_ToPay(3, 2, 600)", ""}, "web ");
}

// The site's code is as wide as the amount is high. That of 3 is slow, and that of 4 damaged.
TEST_F(ToppingUp, TheCodeOfTheLastAmountIsShown) {
    start();
    // Each amount's picture is as wide as the amount. They are made here, not on the site's threads.
    std::map<int, std::string> codes = {{4, "abc"}};
    // emplace doesn't replace an existing key, so amount 4 keeps its damaged code.
    for (int amount = 1; amount <= 9; ++amount)
        codes.emplace(amount, base64_encode(png({std::string(amount, 'r')})));
    // The server is declared after codes and so destroyed before it, because its handler reads
    // codes by reference.
    HttpServer site;
    site.answerBy("/GameRecharge/", [&codes](const HttpServer::Request& request) {
        const int amount = std::stoi(request.query.at("Amount"));
        return HttpServer::Answer{.body = R"({"Data":")" + codes.at(amount) + R"("})",
                                  .delay = std::chrono::milliseconds(amount == 3 ? 300 : 0)};
    });
    gameConfig::getInstance()->setStrInfo(gameConfig::loginSite, site.url());
    QXUISprite &weChat = addWidget<QXUISprite>("WeChat"), &aliPay = addWidget<QXUISprite>("AliPay");
    // The width of a picture equals its amount, so it tells which code is shown.
    auto shows = [](QXUISprite& picture, float width) { return picture.getContentSize().width == width; };
    // The condition is never met, so the program runs for the full 0.8 s, longer than the 0.3 s
    // that the code of 3 takes.
    auto waitForAnswers = [&] { program.until([] { return false; }, 0.8); };

    // The second argument of the call chooses the picture: 1 the first one bound, 0 the second.
    evaluate("Mail_BindPayCodePic(WeChat, AliPay), Mail_PayCodePicCall(6, 1, 5, 'a b&Amount=1')");
    ASSERT_TRUE(program.until([&] { return shows(weChat, 6); }));
    const HttpServer::Request request = site.requests().at(0);
    EXPECT_EQ(request.path, "/GameRecharge/RechargeWxQr");
    // The note contains an ampersand and must arrive as one value, not as a second Amount. The
    // token is made of account 7, server 9 and amount 6, followed by the web token.
    EXPECT_EQ(request.query, (std::map<std::string, std::string>{{"UID", "7"},
                                                                 {"SerID", "9"},
                                                                 {"Amount", "6"},
                                                                 {"ScoreType", "5"},
                                                                 {"Info", "a b&Amount=1"},
                                                                 {"TokenIn", md5("796token")}}));

    // The answer for 3 comes when 8 is already on show, and it must be dropped. The other picture
    // keeps its 6.
    evaluate("Mail_PayCodePicCall(3, 0, 4, ''), Mail_PayCodePicCall(8, 0, 4, '')");
    ASSERT_TRUE(program.until([&] { return shows(aliPay, 8); }));
    waitForAnswers();
    EXPECT_TRUE(shows(aliPay, 8) && shows(weChat, 6));
    // A lost context takes the textures with it. The first picture has to come back from pixels of
    // its own, not from the file.
    loseContext();
    program.frame();
    EXPECT_TRUE(weChat.getTexture()->hasPixels()) << "its file holds the other code by now";

    // The old code goes as soon as another amount is asked for, or the player could pay 6 under a
    // text that says 4. The damaged answer then leaves the picture empty.
    evaluate("Mail_PayCodePicCall(4, 1, 4, '')");
    EXPECT_FALSE(weChat.getTexture()) << "the window says 4 already";
    waitForAnswers();
    EXPECT_FALSE(weChat.getTexture());

    evaluate("Mail_PayCodePicCall(9, 1, 4, '')");
    // The picture is removed while its request is under way. The answer must not reach for it, nor
    // land in the other picture.
    weChat.removeFromParent();
    waitForAnswers();
    EXPECT_TRUE(shows(aliPay, 8));
}

TEST_F(Trading, ScriptsReadTheShops) {
    program.write("upd/xml/ShopItem.xml",
                  R"(<root><content id="1" shopid="1" itemid="1001" page="1" sellprice="20"/>
        <content id="2" shopid="1" itemid="1003" page="2" sellprice="100"/></root>)");
    start();
    // Page 0 means the whole shop, so it counts two goods where page 2 has one. Npc 2002 lists the
    // kinds 5 and 2, so it takes 5 and refuses 1, while 2001 gives a count of -1. Npc 3001 has no
    // shop and answers with an empty list, 0 and nil. Prices are texts, and an unknown serial is
    // worth '0'.
    expect({
        {"Shop_GetTypeTitle('2001')", "{SellMenu={{Menu='药品'} {Menu='卷轴'} {Menu='杂物'}}}"},
        {"Shop_GetItemIDList('2001', 2), #Shop_GetItemIDList('2001', 0)", "{{ItemTypeID=1003 Price=100}} 2"},
        {"Shop_CanSell('2001').SellCount, Shop_CanSell('2002')",
         "-1 {ItemData={{CanSelItemID=5} {CanSelItemID=2}} SellCount=2 ShopName='铁匠铺'}"},
        {"Shop_EnableSell('2002', 5), Shop_EnableSell('2002', 1)", "true false"},
        {"Shop_GetItemIDList('3001', 0), Shop_GetSellType('3001'), Shop_CanSell('3001'), "
         "Shop_GetTypeTitle('3001')",
         "{} 0 nil"},
        {"Shop_GetSellPrice('99'), Shop_GetSellPrice('11')",
         "'0' '" + std::to_string(items.GetSellShopPrice(items.getItemWith64(11), true)) + "'"},
        {"Shop_GetSecondItemMenu(), Shop_GetSecondItemData(3001)", "{}"},
    });
}

TEST_F(Trading, ScriptsTradeWithPlayersOnly) {
    start();
    addPlayer(77, {1, 0}, "n_level: 5");
    addMonster(900001, {2, 0});
    QXItemNode& slot = addWidget<QXItemNode>("Slot");
    slot.setBoxID(3);
    slot.initWithItem(items.getItemWith64(11));
    outcome();
    // A monster isn't invited, nor is a player while the own trading attribute is 1. Answering a
    // request uses it up, so its RoleID is '0' afterwards. Item 11 can't be offered again once it
    // lies in the trade. Place 259 is 256 + 3 and would hit place 3 if it were cut to a byte.
    // Confirming sends nothing while the other side hasn't locked.
    expect({
        {"Exchange_InvitePlayerExchange('900001')", ""},
        {"Exchange_InvitePlayerExchange('77')", "3101(dw_dstid: 77)"},
        {[] { player().setAttribute(Attribute::trading, 1); }, ""},
        {"Exchange_InvitePlayerExchange('77')", ""},
        {"Exchange_GetBusinessAskData(), Exchange_BusinessAskDesideData(1)", "{RoleID='0' RoleName=''}"},
        {"ID_COMMAND_Trade_Exchange_Request dw_srcid: 77 role_name: 'a'", ""},
        {"Exchange_GetBusinessAskData(), Exchange_BusinessAskDesideData(1), "
         "Exchange_GetBusinessAskData().RoleID",
         "{RoleID='77' RoleName='a'} nil '0' 3102(dw_error: 0 dw_dstid: 77)"},

        {"Exchange_CanAddItem(0)", "0 ''"},
        {"Exchange_CanAddItem(Slot)", "5 '11'"},
        {"ID_COMMAND_Trade_Exchange_AddItem_Src n64_serial: 11 n_index: 3 dw_count: 5", ""},
        {"Exchange_CanAddItem(Slot)", "0 ''"},
        {"Exchange_ReqBackToBag(259), Exchange_ReqBackToBag(-1), Exchange_ReqBackToBag(3)",
         "nil nil 3104(n64_serial: 11)"},
        {"ID_COMMAND_Trade_Exchange_Lock dw_srcid: 500001", ""},
        {"Exchange_GetLockState(), Exchange_ReqConfirm()", "{MyLock=true PlayerLock=false}"},
    });
    // Place 10 is out of range and leaves the slot as it is. Place 3 of side 2 is empty and clears
    // it, so the last step really has to fill it again from side 1.
    for (const auto& [place, serial] : {std::pair{"10, 2", 11}, {"3, 2", 0}, {"3, 1", 11}}) {
        evaluate(std::string("Exchange_UpdateItemNode(Slot, ") + place + ")");
        EXPECT_EQ(slot.GetCurItemData()->serial, serial) << place;
    }
}

TEST_F(Trading, MenusOfNpcsFitThePlayerAndFormulasOutliveTheWorld) {
    // Formula 5 occurs twice. The list of its type keeps both entries in file order, but the data
    // stay those of the first, since the second has no materials.
    program.write("upd/xml/ForgingFormula.xml", R"(<root>
        <content peifangid="5" TypeID="1" TypeName="first" ItemId="3006" cailiao5Id="2004" cailiao5Number="9"/>
        <content peifangid="2" TypeID="1" TypeName="second"/><content peifangid="5" TypeID="1"/></root>)");
    start();
    ExchangeMgr& menus = ExchangeMgr::getInstance();
    // A selection refers to the menu that is open, so the step opens the npc's menu and picks from
    // it in one go.
    auto choose = [&](uint32_t npc, uint32_t index) {
        return [&menus, npc, index] { menus.doTransScript(npc, 1), menus.onSelect(index); };
    };
    // Entry 0 of npc 1002012 gives tip 2183 at first, none at level 45 with day value 13 at 0, and
    // tip 2179 once that value is 1. A size of 3 makes the bag full, which stops entry 4 of
    // 1003024. The sign reward is asked for while day value 0 is 0, and a tip refuses it when it
    // is 1.
    expect({
        {choose(1003001, 1), ""},
        {[this] { EXPECT_TRUE(answers("#2011#12001")); }, ""},
        {choose(1003001, 2), ""},
        {choose(1002012, 0), "tip(#2183)"},
        {choose(1002015, 0), ""},
        {[] { player().setLevel(45), player().setRoleDayClearInfo(13, 0); }, ""},
        {choose(1002012, 0), ""},
        {[] { player().setRoleDayClearInfo(13, 1); }, ""},
        {choose(1002012, 0), "tip(#2179)"},
        {[this] { items.setConSize(EICT_Bag, 3); }, ""},
        {choose(1003024, 0), ""},
        {choose(1003024, 4), "tip(#161)"},
        {[] { player().setRoleDayClearInfo(0, 0), RewardMgr::getInstance().sendSignReward(); }, "5004()"},
        {[] { player().setRoleDayClearInfo(0, 1), RewardMgr::getInstance().sendSignReward(); }, "tip(#2052)"},
    });

    // Leaving the world closes the menu, but the formulas come from a file and must stay.
    leave();
    EXPECT_FALSE(menus.getOpenMenu());
    EXPECT_EQ(menus.GetAllComposeMenuData()->at(1).m_strTypeName, "first");
    EXPECT_THAT(menus.GetAllComposeMenuData()->at(1).m_vecFormulaIds, ElementsAre(5, 2, 5));
    // The fifth material is at index 4, and the four that the file doesn't give are 0.
    EXPECT_THAT(menus.getComposeData(5)->m_arrMaterialNum, ElementsAre(0, 0, 0, 0, 9));
    EXPECT_FALSE(menus.getComposeData(3));
}

TEST_F(Trading, GoodsAreNamedForLists) {
    // The names come from the types alone, so no goods are needed in the bag.
    enter();
    auto names = [](uint32_t typeId) {
        const GoodsNameInfo& info = GoodsNameManager::getInstance().GetGoodsNameInfo(typeId);
        return engine::format("%s %d %s %d %s", info.m_strName.c_str(), info.m_nClass, info.m_strKind.c_str(),
                              info.m_nPosIndex, info.m_strPos.c_str());
    };
    EXPECT_EQ(names(3008), "青云道袍 2 道士 2 衣服");
    // 10000 stands for no particular class, and the text of the kind is then empty.
    EXPECT_EQ(names(3010), "铁盔 10000  1 头盔");
    // An unknown type has no name but still gets a kind and a place, so a list can show it.
    EXPECT_EQ(names(4242), " 10000 道具 10000 其他");
}

}  // namespace
