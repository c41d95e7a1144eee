// The world with a crowd in it, and the forbidden words.
#include <benchmark/benchmark.h>

#include <filesystem>
#include <random>

#include "app/introductions.h"
#include "base/text.h"
#include "config/text_loader.h"
#include "config/word_list.h"
#include "engine/files.h"
#include "engine/log.h"
#include "login/select_role.h"
#include "measure.h"
#include "net/tcp_client.h"
#include "role/role_manager.h"
#include "sandbox/game_server.h"
#include "support/stage.h"
#include "support/temporary_folder.h"

namespace {

using sandbox::GameServer;

// Sends the messages and waits until they have arrived; `stopwatch` takes the time of their handling.
void deliver(GameServer& server, const std::string& frames, unsigned int count, Stopwatch& stopwatch) {
    // `count` has to be the number of messages in `frames`: with a larger one the loop below would
    // wait for messages that never come.
    c_tcp_client& client = *c_tcp_client::getSingleton();
    // Drops the count of earlier messages, as the loop below adds up what each call returns.
    client.getHeartCount();
    server.sendBytes(frames);
    // The bytes travel during this pause, outside the stopwatch, so that the handling is measured
    // and not the network.
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    stopwatch.measure([&] {
        for (unsigned int handled = 0; handled < count; handled += client.getHeartCount()) client.step(0);
    });
}

// "ms" is good below 10: 25 steps each of 200 creatures, half of them players.
void move5000(benchmark::State& state) {
    constexpr int creatures = 200, steps = 25;
    TemporaryFolder writable;
    engine::Files::getInstance().setWritablePath(writable.path());
    engine::Files::getInstance().setPackagedPath(std::filesystem::absolute("sandbox/data"));
    Stage stage(1280, 720);
    app::introduce();
    TextLoader::LoadAllTable();
    GameServer server;
    c_tcp_client& client = *c_tcp_client::getSingleton();
    client.initialize();
    client.connect("127.0.0.1", server.port());
    while (!client.is_connected()) client.step(0);
    SelectRole::getInstance().gameStart(500001, 1001);
    SelectRole::getInstance().open();

    Stopwatch entering, moving;
    // The player has to be on a map before others can appear around it. These are two messages,
    // hence the count of 2.
    deliver(server,
            GameServer::frames(
                "ID_COMMAND_WORD_goto_new_map dw_mapid: 1001 f_pos: [1230, 0, 620] f_pir: [0, 0, -1]\n"
                "ID_COMMAND_WORD_GetRoleInitStateAtti e_classtype: 1"),
            2, entering);
    // Twenty to a line, and odd steps stand one place further right, so that everyone walks to and
    // fro. Creature 25 is at 930, 460 in step 0 and at 990, 460 in step 1.
    auto place = [](int id, int step) {
        return engine::format("[%d, 0, %d]", 630 + (id % 20 + step % 2) * 60, 420 + id / 20 * 40);
    };
    std::string crowd, leaving = "ID_COMMAND_WORD_RemoveRemote", moves;
    for (int id = 1; id <= creatures; ++id) {
        crowd += id % 2 ? "ID_COMMAND_WORD_RemoteRoleState s_roledata {e_classtype: 1 f_faceTo: [1, 0, 0]"
                        : "ID_COMMAND_WORD_GetRemoteCreatureState s_creaturedata {e_cretype: 1 dw_dataid: "
                          "3001 f_faceto: [1, 0, 0]";
        // Closes the brace that both kinds of message open above.
        crowd += engine::format(" dw_id: %d f_pos: %s}\n", id, place(id, 0).c_str());
        leaving += engine::format(" dw_roleid: %d", id);
    }
    // Everyone takes one step before anyone takes the next: move 250 is step 1 of creature 51.
    // Steps 0, 3, 6 and so on are walked, the others run.
    for (int move = 0; move < creatures * steps; ++move) {
        const int id = move % creatures + 1, step = move / creatures;
        moves += engine::format(
            "ID_COMMAND_WORD_Synchronize%s dw_roleid: %d f_fxzspeed: 100 f_srcpos: %s f_dstpos: %s\n",
            step % 3 ? "Run" : "Walk", id, place(id, step).c_str(), place(id, step + 1).c_str());
    }
    // The crowd of the round before leaves first, in a single message, so each round begins from
    // the same places. With the 200 that appear this makes the `creatures + 1` below.
    const std::string crowdFrames = GameServer::frames(leaving + '\n' + crowd),
                      moveFrames = GameServer::frames(moves);

    for (auto _ : state) {
        deliver(server, crowdFrames, creatures + 1, entering);
        for (int frame = 0; frame < creatures; ++frame)
            RoleManager::getInstance().update(0.017f);  // one creature appears in each frame
        deliver(server, moveFrames, creatures * steps, moving);
    }
    state.counters["ms"] = moving.median() * 1000;
    client.shutdown();
}

// "ms" is good below 0.05: a line of 200 Chinese characters with five of 30,000 words in it.
void filterLine(benchmark::State& state) {
    // A fixed seed gives the same words and the same line in each run.
    std::mt19937 random(1);
    auto characters = [&](int count) {
        // One unit more than needed: it stays zero and ends the text. The others come from the
        // first 3,000 places of the Chinese block of Unicode, which begins at 0x4E00.
        std::vector<unsigned short> units(count + 1);
        for (int i = 0; i < count; ++i) units[i] = 0x4E00 + random() % 3000;
        return convertName(units.data());
    };
    WordList list;
    std::string line;
    for (int i = 0; i < 30000; ++i) {
        // Words have 2 to 6 characters. The first five have 20 together, and with five times 36
        // between them the line reaches its 200.
        const std::string word = characters(2 + i % 5);
        list.add(word);
        if (i < 5) line += characters(36) + word;
    }
    Stopwatch filtering;
    for (auto _ : state) {
        // A fresh copy each time, made outside the stopwatch, because masking changes the text in
        // place.
        std::string text = line;
        filtering.measure([&] { list.mask(text); });
        benchmark::DoNotOptimize(text);
    }
    state.counters["ms"] = filtering.median() * 1000;
}

}  // namespace

BENCHMARK(move5000)->Iterations(9);
BENCHMARK(filterLine)->Iterations(10000);
