// Items and money against the sandbox's living servers: both sides end with the same, and the windows show
// it.
#include <random>

#include "item/package_manager.h"
#include "item/qx_item_node.h"
#include "item/shop_mgr.h"
#include "item/stall_mgr.h"
#include "proto/Game_Trade.pb.h"
#include "support/playing.h"
#include "support/wire_player.h"
#include "widgets/cpp_lua.h"

using namespace sandbox;

// Plays the real client against running sandbox servers, through touches and manager calls, and
// then compares the two sides. The hero is the server's record of the player, while the managers
// hold the client's view. Since answers take time, each test plays on or waits for a condition
// before it checks. expectAgreement() is the common measure at the end: items, silver and the
// slots on screen must match the server.
class Belongings : public Playing {
protected:
    enum ItemType { redPotion = 1001, gourd = 1008, pelt = 2005, sword = 3001, horse = 3009, ring = 3012 };
    static constexpr int grocer = 2001;
    const int64_t grocerId = native(grocer).id;

    // Gives the items on the server's side. The tests call it before enter(), so the client learns
    // of them with its first list.
    void own(std::initializer_list<int> types) {
        for (int type : types) give(hero, makeItem(servers.realm(), type));
    }
    // The type must be present, since the result of the search is dereferenced unchecked.
    int64_t serialOfType(int type) { return serialOf(*itemOfType(type)); }

    // Presses on the first node, rests for half a second, then moves and lets go. The second that
    // follows leaves time for the server's answer, so callers can check at once.
    void carry(const std::string& from, const std::string& to) {
        ASSERT_TRUE(find(from) && find(to)) << from << " to " << to;
        engine::Input& input = engine::Input::getInstance();
        const engine::Vec2 goal = find(to)->toWorld({});
        input.touchBegan(1, find(from)->toWorld({}));
        play(0.5f);
        input.touchMoved(1, goal);
        input.touchEnded(1, goal);
        play(1);
    }
    std::string slotOfType(int type) { return "QXBag/Slot" + std::to_string(slotOf(*itemOfType(type))); }

    // Call it when no request is under way, because a lock still held counts as a difference.
    void expectAgreement() {
        using Place = std::tuple<int, int, int, int, bool>;  // container, slot, count, uses, locked
        std::map<int64_t, Place> onServer, onClient;
        // The server knows no locks, so false is entered for each item and a lock forgotten by the
        // client makes the maps differ.
        for (const auto& [serial, item] : hero.items)
            onServer[serial] = {containerOf(item), slotOf(item), countOf(item), item.item_info().nusetimes(),
                                false};
        for (int kind : {EICT_Bag, EICT_Storage, EICT_Equip, EICT_Horse}) {
            for (const auto& [slot, item] : *items.getItemMap(kind))
                onClient[item.m_n64Serial] = {kind, slot, item.m_nNum, item.m_nUseTimes, item.m_bLock};
        }
        EXPECT_EQ(onClient, onServer);
        EXPECT_EQ(items.GetCoin(ECT_Silver), hero.purse(Coin::silver));
        // Goes through the slots that windows have bound. What a slot shows is compared with the
        // server's item at that place, and an empty place must show serial 0.
        for (int table = 0; table < 3; ++table) {
            for (const auto& [window, bound] : *CppLua::getInstance().GetBindNodeLayer(table)) {
                for (const QXItemNode* slot : bound.vecItemNode) {
                    const Item* item = itemAt(hero, slot->getConType(), slot->getBoxID());
                    EXPECT_EQ(slot->get_Item_Server_id(), item ? serialOf(*item) : 0)
                        << slot->getConType() << ":" << slot->getBoxID();
                    EXPECT_FALSE(slot->IsLock()) << slot->getConType() << ":" << slot->getBoxID();
                }
            }
        }
    }

    PackageManager& items = PackageManager::getInstance();
    ShopMgr& shops = ShopMgr::getInstance();
    StallMgr& stalls = StallMgr::getInstance();
};

TEST_F(Belongings, AreCarriedWornUsedAndSoldAtTheShownPrice) {
    own({ring, gourd});
    ASSERT_NO_FATAL_FAILURE(enter());
    tap("OpenQXRole");
    tap("OpenQXBag");
    carry(slotOfType(sword), "Worn1");
    EXPECT_EQ(containerOf(*itemOfType(sword)), bag) << "it is no helmet";
    carry(slotOfType(ring), "Worn6");
    // Moves the ring between two worn slots without a wait of its own. The next carry plays long
    // enough for the answer to arrive.
    items.changeItemPosition(EICT_Equip, 6, 5, 0);
    carry(slotOfType(redPotion), "QXBag/Slot20");
    EXPECT_EQ(itemAt(hero, worn, 5), itemOfType(ring));
    EXPECT_EQ(slotOf(*itemOfType(redPotion)), 20);
    carry("Worn2", "QXBag/Slot20");
    EXPECT_FALSE(itemAt(hero, worn, clothesSlot));
    items.useBagItemWithType(gourd, 0);
    play(5);  // tidying has to wait after entering
    tap("整理");
    play(1);
    EXPECT_EQ(itemOfType(gourd)->item_info().nusetimes(), 1);
    EXPECT_FALSE(itemAt(hero, bag, 20));
    expectAgreement();
    photograph("items-tidied");

    for (int type : {sword, gourd, redPotion}) {
        const int64_t serial = serialOfType(type), before = hero.purse(Coin::silver);
        // The price has to be read before the sale, while the client still holds the item.
        const int64_t shown = items.GetSellShopPrice(items.getItemWith64(serial), true);
        shops.onSellItem(grocerId, serial);
        play(1);
        EXPECT_EQ(hero.purse(Coin::silver) - before, shown) << type;
    }
    shops.AskAllSecondHandItem(grocerId);
    ASSERT_TRUE(playUntil([&] { return shops.GetAllSecondHandItem().contains(sword); }, 5));
    // Kept as a reference, so that the wait below sees the list become empty. A copy would never
    // change.
    const auto& swords = shops.GetAllSecondHandItem().at(sword).m_mapItems;
    // Worked out in advance, because the entry with the price leaves the list once it is bought.
    const int64_t left = hero.purse(Coin::silver) - swords.begin()->second.m_n64CostValue;
    shops.BuySecondHandItem(grocerId, swords.begin()->first);
    EXPECT_TRUE(playUntil([&] { return swords.empty(); }, 5));
    EXPECT_EQ(hero.purse(Coin::silver), left);
    expectAgreement();
}

TEST_F(Belongings, AreSoldFromAStall) {
    ASSERT_NO_FATAL_FAILURE(enter());
    // A second player on a connection of his own. The function lets the game run on by 0.05
    // seconds at a time.
    WirePlayer buyer(servers.port(), [this] { play(0.05f); });
    buyer.enter("买家");
    const int64_t potions = serialOfType(redPotion);
    stalls.PrepareBaitan();
    ASSERT_TRUE(playUntil([&] { return stalls.IsInStatePreStall(); }, 5));
    stalls.StallSetGoods(potions, 7, 3, redPotion, 20);
    // There is no call to finish: the accepted title leads the client to open the stall by itself.
    stalls.StallSetTitle("药铺");
    ASSERT_TRUE(playUntil([&] { return stalls.IsInStateStalling(); }, 5));
    EXPECT_TRUE(comesTo("药铺"));

    // Taken before the purchase, since the minute may turn before the log is checked. Either
    // minute is accepted then.
    const tagDWORDTime before = GetCurrentDWORDTime();
    // The order repeats the slot, serial and price under which the goods were laid out. 5 of 20
    // potions leave 15, and 5 at 7 silver make 35.
    buyer.ask(ID_COMMAND_Trade_Stall_C_Buy, [&](SIC_Trade_Stall_C_Buy& request) {
        request.set_dw_stallroleid(hero.id);
        request.set_by_index(3);
        request.set_n64_serial(potions);
        request.set_n64_unitprice(7);
        request.set_n_num(5);
    });
    ASSERT_TRUE(playUntil([&] { return stalls.getOwnGoods()[3].m_nNum == 15; }, 5));
    EXPECT_EQ(stalls.getSalesTotal(), 35);
    // From a time such as "13:05:09", substr(3) leaves "05:09", and stoi stops at the colon and
    // gives 5.
    const int minutes = std::stoi(stalls.getSellLog().at(0).m_szTime.substr(3));
    EXPECT_TRUE(minutes == static_cast<int>(before.minute) ||
                minutes == static_cast<int>(GetCurrentDWORDTime().minute));
    // The 15 unsold potions stay marked until the stall has closed.
    EXPECT_TRUE(items.getItemWith64(potions)->m_bTrade);
    stalls.StallSetClose();
    EXPECT_TRUE(playUntil([&] { return !player().isInRoleStateAny(Attribute::stall); }, 5));
    EXPECT_FALSE(items.getItemWith64(potions)->m_bTrade);
    expectAgreement();
}

// He never waits for an answer, and some of his requests are lost.
TEST_F(Belongings, SurviveAHastyPlayer) {
    own({ring, ring, ring, gourd, horse, horse, sword, pelt});
    earn(hero, Coin::silver, 1'000'000);
    ASSERT_NO_FATAL_FAILURE(enter());
    tap("OpenQXRole");
    hero.send(ID_COMMAND_Other_OpenStore);
    ASSERT_TRUE(comesTo("QXStorage"));
    // The fixed seed gives the same series of numbers in each run.
    std::mt19937 dice(7);
    auto below = [&](int limit) { return static_cast<int16_t>(dice() % limit); };
    // An empty slot gives serial 0, so the deeds are also tried with no item at all.
    auto serialAt = [&](int kind, int16_t slot) {
        const ItemDataInfo* item = items.getItemWithConIndex(kind, slot);
        return item ? item->m_n64Serial : 0;
    };
    int requests = 0;
    servers.realm().lag = 0.2;
    // Counts each request as it reaches the server and drops every fortieth. The lambda refers to
    // the local counter, so it must be replaced before the test returns.
    servers.admit = [&](Client&, const Envelope&) { return ++requests % 40 != 0; };
    // The deeds share one signature so that one can be drawn by number. Those that need no slots
    // ignore them, and the mounts use from % 2 to choose between slots 0 and 1.
    const std::function<void(int16_t, int16_t)> deeds[] = {
        [&](auto from, auto to) { items.changeItemPosition(EICT_Bag, from, to, below(4)); },
        [&](auto from, auto to) { items.changeItemPosition(EICT_Storage, from, to, 0); },
        [&](auto from, auto to) { items.changeItemPosition(EICT_Bag, EICT_Storage, from, to, 0); },
        [&](auto from, auto to) { items.changeItemPosition(EICT_Storage, EICT_Bag, from, to, 0); },
        [&](auto from, auto to) { items.changeItemPosition(EICT_Equip, EICT_Bag, from, to, 0); },
        [&](auto from, auto) { items.changEquip(serialAt(EICT_Bag, from), false); },
        [&](auto from, auto) { items.equipRide(serialAt(EICT_Horse, from % 2)); },
        [&](auto, auto) { items.unEquipRide(serialAt(EICT_Equip, EquipPos::mount)); },
        [&](auto from, auto) { items.reorderPackage(from % 2 ? EICT_Bag : EICT_Storage); },
        [&](auto, auto) { items.useBagItemWithType(redPotion, 0); },
        [&](auto, auto) { shops.onBuyItem(grocer, grocerId, redPotion, 0); },
    };
    // Four rounds of 2500 requests, each ending in a comparison. A failure stops the series, so
    // that later rounds don't bury the first difference.
    for (int goal = 2500; goal <= 10'000 && !HasFailure(); goal += 2500) {
        while (requests < goal) {
            const int16_t from = below(14), to = below(14);
            deeds[below(std::size(deeds))](from, to);
            // About one deed in twelve is followed by a short step of time, so that many are done
            // before earlier ones are answered.
            if (below(12) == 0) play(0.05f);
        }
        play(32);  // the locks of lost requests lapse
        expectAgreement();
    }
    servers.admit = [](Client&, const Envelope&) { return true; };
}
