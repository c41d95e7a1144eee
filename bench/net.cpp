// The connection to the servers, against a stand-in on this machine.
#include <benchmark/benchmark.h>
#include <sys/resource.h>

#include "measure.h"
#include "net/messages.h"
#include "net/tcp_client.h"
#include "proto/Game_word.pb.h"
#include "sandbox/game_server.h"

static c_tcp_client& connectTo(const sandbox::GameServer& server) {
    c_tcp_client& client = *c_tcp_client::getSingleton();
    client.initialize();
    client.connect("127.0.0.1", server.port());
    while (!client.is_connected()) client.step(0);
    client.step(0);
    return client;
}

// A creature steps aside, a hundred thousand times.
struct Walkers {
    void onWalk(const SIS_WORD_SynchronizeWalk& message) { sum += message.dw_roleid(); }
    int64_t sum = 0;
    net::Handlers handlers;
};

// "ratio": from the first byte on the wire to the last handler, against protobuf parsing the same bytes.
static void receive100000(benchmark::State& state) {
    constexpr int count = 100'000;
    SIS_WORD_SynchronizeWalk walk;
    walk.set_dw_roleid(123456789);
    for (float coordinate : {1200.f, 0.f, 3400.f}) {
        walk.add_f_srcpos(coordinate);
        walk.add_f_dstpos(coordinate + 60);
    }
    walk.set_f_curtime(0);
    walk.set_f_fxzspeed(1.5f);
    walk.set_b_collide(false);
    const std::string frame =
        sandbox::GameServer::frame(ID_COMMAND_WORD_SynchronizeWalk, walk.SerializePartialAsString());
    std::string frames;
    for (int i = 0; i < count; ++i) frames += frame;

    sandbox::GameServer server;
    c_tcp_client& client = connectTo(server);
    Walkers walkers;
    walkers.handlers.start(&walkers, {{ID_COMMAND_WORD_SynchronizeWalk, &Walkers::onWalk}});
    Stopwatch parsing, receiving;
    for (auto _ : state) {
        parsing.measure([&] {
            for (int i = 0; i < count; ++i) {
                Person::BaseMsg envelope;
                envelope.ParsePartialFromArray(frames.data() + i * frame.size() + 8, frame.size() - 8);
                SIS_WORD_SynchronizeWalk message;
                message.ParsePartialFromString(envelope.info());
                benchmark::DoNotOptimize(message);
            }
        });
        client.getHeartCount();
        receiving.measure([&] {
            std::thread sending([&] { server.sendBytes(frames); });
            for (unsigned int received = 0; received < count; received += client.getHeartCount())
                client.step(0);
            sending.join();
        });
    }
    state.counters["ratio"] = receiving.median() / parsing.median();
    walkers.handlers.stop();
    client.shutdown();
}
BENCHMARK(receive100000)->UseRealTime()->Unit(benchmark::kMillisecond);

// "milliseconds": from the call that sends a message until the server has read it, on a link that was idle.
static void sendOne(benchmark::State& state) {
    sandbox::GameServer server;
    c_tcp_client& client = connectTo(server);
    Stopwatch sending;
    for (auto _ : state) {
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
        sending.measure([&] {
            net::send(ID_COMMAND_Skill_C_PetRest);
            server.take(ID_COMMAND_Skill_C_PetRest);
        });
    }
    state.counters["milliseconds"] = sending.median() * 1000;
    client.shutdown();
}
BENCHMARK(sendOne)->Iterations(500)->Unit(benchmark::kMillisecond);

// "core": the share of one core that a connected client needs while nothing happens. The sixty frames of a
// second come at once, as the sleep between them would cost more than they do.
static void idle(benchmark::State& state) {
    sandbox::GameServer server;
    c_tcp_client& client = connectTo(server);
    auto used = [] {
        rusage usage;
        getrusage(RUSAGE_SELF, &usage);
        return usage.ru_utime.tv_sec + usage.ru_stime.tv_sec +
               (usage.ru_utime.tv_usec + usage.ru_stime.tv_usec) / 1e6;
    };
    const double before = used();
    for (auto _ : state) {
        for (int frame = 0; frame < 60; ++frame) client.step(0);
        std::this_thread::sleep_for(std::chrono::seconds(1));
    }
    state.counters["core"] = (used() - before) / state.iterations();
    client.shutdown();
}
BENCHMARK(idle)->UseRealTime()->Iterations(3)->Unit(benchmark::kMillisecond);
