// 2,000 items arrive on entering in 20 ms; a window of 100 item slots fills in 2 ms; a search through 10,000
// goods of the market takes 2 ms.
#include <benchmark/benchmark.h>

#include <filesystem>

#include "app/introductions.h"
#include "config/text_loader.h"
#include "engine/files.h"
#include "engine/main_loop.h"
#include "engine/renderer.h"
#include "engine/view.h"
#include "item/consign_manager.h"
#include "item/package_manager.h"
#include "item/qx_item_node.h"
#include "lua/script.h"
#include "measure.h"
#include "net/tcp_client.h"
#include "proto/Game_Package.pb.h"
#include "proto/Game_Trade.pb.h"
#include "sandbox/game_server.h"
#include "widgets/cpp_lua.h"
#include "widgets/qx_layer.h"

// Times three jobs with items: taking in an inventory, searching the market and filling the slots
// of a bag window. start() sets the game up once, and later calls return at once. Messages are
// built as protobuf strings, deliver() sends them over a local connection, and the client's step()
// handles them, so deliveries need a step() after them. slotsFill() ends by shutting the client
// down and closing the loop, which start() won't open again, so it is registered last.
static void start() {
    static bool started = false;
    if (std::exchange(started, true)) return;
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    engine::Files::getInstance().setPackagedPath(std::filesystem::absolute("sandbox/data"));
    engine::View::getInstance().open("benchmark", 1280, 720);
    engine::MainLoop::getInstance().replaceScene(engine::Scene::create());
    engine::MainLoop::getInstance().frame(0);
    engine::Renderer::getInstance().setDrawing(false);
    app::introduce();
    TextLoader::LoadAllTable();
    LuaControl::GetInstance()->DoLuaDataInfo("QXItemNodeEffect = {LoadEffect = function() end}");
    PackageManager::getInstance().init();
}

// Every other one is equipment with twenty attributes. The first 200 lie in the bag.
static std::string makeInventory(int count) {
    SIS_Package_SetRoleInitAllItem message;
    message.set_n_bagsize(200);
    message.set_n_storesize(count);
    for (int i = 0; i < count; ++i) {
        const bool isEquipment = i % 2 == 0;
        if (isEquipment) message.add_s_equipdata()->set_equipattitionalatt(std::string(20 * 12, '\1'));
        // Equipment is at the even i, so the one just added has the index i / 2: for i = 6 it is
        // the fourth, with index 3.
        st_db_Item_Info& item = isEquipment ? *message.mutable_s_equipdata(i / 2)->mutable_item_info()
                                            : *message.add_s_itemdata();
        item.set_n64_serial(50000 + i);
        item.set_dw_data_id(isEquipment ? 3001 + i % 15 : 1001 + i % 8);
        item.set_dw_num(isEquipment ? 1 : 2 + i % 90);
        item.set_bybind(i % 3);
        item.set_econtype(i < 200 ? EICT_Bag : EICT_Storage);
        item.set_n16index(i);
        item.set_gain_time("1798606848");
    }
    return message.SerializePartialAsString();
}

// Sends it over the wire; the main thread's work is all in the next step.
static void deliver(int command, const std::string& message) {
    static auto* server = new sandbox::GameServer;
    c_tcp_client& client = *c_tcp_client::getSingleton();
    if (!client.is_connected()) {
        client.initialize();
        client.connect("127.0.0.1", server->port());
    }
    server->sendBytes(sandbox::GameServer::frame(command, message));
    // Time for the bytes to cross the connection; after too short a wait the next step() could
    // find only a part of them. Callers keep it out of what they measure.
    std::this_thread::sleep_for(std::chrono::milliseconds(30));
}

static void itemsArrive(benchmark::State& state) {
    start();
    const std::string inventory = makeInventory(2000);
    Stopwatch arrival;
    for (auto _ : state) {
        // The rounds all bring the same 2,000 serials, so initData() runs before each delivery,
        // outside the measured part.
        PackageManager::getInstance().initData();
        deliver(ID_COMMAND_Package_SetRoleInitAllItem, inventory);
        arrival.measure([] { c_tcp_client::getSingleton()->step(0); });
    }
    state.counters["arrival ms"] = arrival.median() * 1e3;
    // The 200 of the bag are added as a constant, so 2,000 appears here when the other 1,800 have
    // reached the storage.
    state.counters["items"] = PackageManager::getInstance().GetUsedCount(EICT_Storage) + 200;
}
BENCHMARK(itemsArrive)->Unit(benchmark::kMillisecond)->Iterations(50);

// In portions, as a server sends them. Every other one is equipment.
static void fillMarket(int count) {
    constexpr int portion = 1000;
    // Makes full portions only, so count has to be a multiple of 1,000.
    for (int first = 0; first < count; first += portion) {
        SIS_Trade_Consign_GetItem items;
        SIS_Trade_Consign_GetEquip equipment;
        SIS_Trade_Consign_GetPrice prices;
        for (int i = first; i < first + portion; ++i) {
            // 7919 shares no factor with 10,000, so each serial comes up once: 100000, 107919,
            // 105838 and so on. A count that shares a factor with it would repeat serials.
            const int64_t serial = 100000 + i * 7919 % count;  // in no order
            st_db_Item_Info& item =
                i % 2 == 0 ? *equipment.add_s_equipdata()->mutable_item_info() : *items.add_s_itemdata();
            item.set_n64_serial(serial);
            item.set_dw_data_id(i % 2 == 0 ? 3001 + i % 15 : 1001 + i % 8);
            item.set_dwownerid(600000 + i / 6);
            st_jimai_item_price& price = *prices.add_s_price();
            price.set_n64_serial(serial);
            price.set_ipaytype(i % 3 == 0);
            price.set_jimai_time(INT64_MAX);
        }
        // True for the last portion alone: with 10,000 goods that is the one where first is 9000.
        prices.set_b_finish(first + portion >= count);
        deliver(ID_COMMAND_Trade_Consign_GetItem, items.SerializePartialAsString());
        deliver(ID_COMMAND_Trade_Consign_GetEquip, equipment.SerializePartialAsString());
        deliver(ID_COMMAND_Trade_Consign_GetPrice, prices.SerializePartialAsString());
        c_tcp_client::getSingleton()->step(0);
    }
}

// Each kind of goods and of money in turn.
static void marketSearch(benchmark::State& state) {
    start();
    ConsignManager& market = ConsignManager::getInstance();
    market.Init();
    fillMarket(10000);
    Stopwatch search;
    int round = 0;
    for (auto _ : state) {
        // The arguments repeat after 12 rounds, so the 240 rounds run each combination 20 times.
        search.measure([&] { market.SearchAllGoods(round % 4, round % 2, 0, round % 3, 0); });
        ++round;
    }
    // One more search with fixed arguments, so that the number of goods reported doesn't depend on
    // the last round. It is read before Destroy().
    market.SearchAllGoods(0, 0, 0, 0, 0);
    state.counters["search ms"] = search.median() * 1e3;
    state.counters["goods"] = static_cast<double>(market.GetItemShowList().size());
    market.Destroy();
}
BENCHMARK(marketSearch)->Unit(benchmark::kMillisecond)->Iterations(240);

// The first filling of a new window, which makes its icons, marks and labels.
static void slotsFill(benchmark::State& state) {
    start();
    // The bag's items have the indices 0 to 199, so there is one for each of the 100 slots below.
    deliver(ID_COMMAND_Package_SetRoleInitAllItem, makeInventory(2000));
    c_tcp_client::getSingleton()->step(0);
    engine::MainLoop& loop = engine::MainLoop::getInstance();
    Stopwatch fill;
    for (auto _ : state) {
        QXLayer* window = openScriptWindow("QXBag");
        for (int box = 0; box < 100; ++box) {
            QXItemNode* slot = QXItemNode::create();
            slot->setConType(EICT_Bag);
            slot->setBoxID(box);
            slot->joinWindow(*window, "slot" + std::to_string(box));
            CppLua::getInstance().AddBindBagNode(window, slot);
        }
        // Opening the window and binding the slots stay outside the time; only the update that
        // fills them is measured.
        fill.measure([] { PackageManager::getInstance().UpdateLuaPackage(); });
        loop.frame(0);
    }
    state.counters["fill ms"] = fill.median() * 1e3;
    c_tcp_client::getSingleton()->shutdown();
    loop.close();
}
BENCHMARK(slotsFill)->Unit(benchmark::kMillisecond)->Iterations(200);
