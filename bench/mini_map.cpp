// The mini map with 200 creatures around the player takes 0.1 ms a frame.
#include <benchmark/benchmark.h>

#include "measure.h"
#include "on_a_map.h"
#include "play/qx_mini_map_node_ui.h"
#include "role/monster.h"

namespace {

// All are near enough for a marker.
void addCrowd(int count) {
    for (int id = 1; id <= count; ++id) {
        Role* monster = roles.newMonster();
        monster->setTypeID(3001);
        place(*monster, id, centre + ZVMapPoint(id % 13 - 6, id / 13 % 13 - 6));
        roles.AddRole(monster);
    }
}

size_t countShown(const engine::Node& node) {
    size_t count = node.isVisible();
    for (const engine::Node* child : node.getChildren()) count += node.isVisible() ? countShown(*child) : 0;
    return count;
}

void miniMap(benchmark::State& state) {
    constexpr int creatures = 200, rounds = 100, framesOfRefresh = 16;
    TemporaryFolder writable;
    enterWorld(writable);
    addCrowd(creatures);

    // Alone in a scene, so that a frame is its update and its visit.
    engine::MainLoop& loop = engine::MainLoop::getInstance();
    engine::Scene* scene = engine::Scene::create();
    QXMiniMapNodeUI* map = QXMiniMapNodeUI::create("6007000021");
    scene->addChild(map);
    loop.replaceScene(scene);
    for (int i = 0; i < 2000 && countShown(*map) < creatures; ++i) {
        frame();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    if (countShown(*map) < creatures) state.SkipWithError("the creatures have no markers");

    for (auto _ : state) {
        Stopwatch watch;
        for (int round = 0; round < rounds; ++round) {
            watch.measure([&] {
                for (int i = 0; i < framesOfRefresh; ++i) {
                    roles.getLocalPlayer()->getNode()->setPositionX(870 + i);  // the picture moves
                    loop.frame(frameTime);
                }
            });
        }
        state.counters["frame ms"] = watch.median() * 1000 / framesOfRefresh;
    }
    leaveWorld();
}
BENCHMARK(miniMap)->Iterations(1)->Unit(benchmark::kSecond);

}  // namespace
