// 300 creatures walk on the screen for 3 ms a frame, without drawing and without allocations; 2,000 on the
// map, most of them out of sight, cost at most 1 ms more; the next target among 300 is found in 0.1 ms.
#include <benchmark/benchmark.h>

#include <thread>

#include "measure.h"
#include "on_a_map.h"
#include "role/monster.h"

namespace {

constexpr int inSight = 300, columns = 20;

ZVMapPoint homeOf(int64_t id) {
    const int index = static_cast<int>(id - 1);
    const ZVMapPoint corner = centre - ZVMapPoint(columns / 2, inSight / columns / 2);
    return corner + ZVMapPoint(index % columns + (index < inSight ? 0 : 2 * columns), index / columns % 15);
}

// Every third is a player.
void fillUpTo(int count) {
    for (int64_t id = roles.getRoles().size() + 1; id <= count; ++id) {
        Role* role = nullptr;
        if (id % 3 == 0) {
            Player* player = roles.newPlayer();
            player->setDisplayAttr(DISPLAY_BODY, 3004);
            player->setDisplayAttr(DISPLAY_WEAPON, 3001);
            role = player;
        } else {
            role = roles.newMonster();
            role->setTypeID(3001);
        }
        place(*role, id, homeOf(id));
        roles.AddRole(role);
    }
}

// Those in sight go to and fro, as the server would tell them.
void sendOnTheirWay() {
    for (int64_t id = 1; id <= inSight; ++id) {
        Role& role = *roles.findRoleOny(id);
        if (role.isMoving()) continue;
        const ZVMapPoint home = homeOf(id),
                         goal = role.getMapTitlePoint() == home ? home + ZVMapPoint(1, 0) : home;
        role.setRoleWalk(true);
        role.tell(eMessage::moveTo, MapManager::getInstance().getMapForTitle(goal));
    }
}

// Until all have been shown, with their pictures.
void warmUp() {
    for (size_t i = 0; i < roles.getRoles().size() + 300; ++i) {
        sendOnTheirWay();
        frame();
        if (i < 300) std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }
}

bool isCrowdWalking() {
    sendOnTheirWay();
    auto walks = [](const auto& entry) { return entry.second->isVisible() && entry.second->isMoving(); };
    return MapManager::getInstance().isMapLoaded() &&
           std::all_of(roles.getRoles().begin(), roles.getRoles().end(), walks);
}

// Milliseconds of a frame, and the allocations in one.
std::pair<double, double> measureFrames() {
    constexpr int frames = 600;
    Stopwatch watch;
    const size_t before = allocations;
    for (int i = 0; i < frames; ++i) {
        watch.measure([] {
            sendOnTheirWay();
            frame();
        });
    }
    return {watch.median() * 1000, static_cast<double>(allocations - before) / frames};
}

template <class Search>
double measureSearch(Search search) {
    Stopwatch watch;
    for (int i = 0; i < 1000; ++i) watch.measure([&] { benchmark::DoNotOptimize(search()); });
    return watch.median() * 1000;
}

void crowd(benchmark::State& state) {
    TemporaryFolder writable;
    enterWorld(writable);
    for (auto _ : state) {
        fillUpTo(inSight);
        warmUp();
        if (!isCrowdWalking()) {
            state.SkipWithError("the creatures aren't on their way");
            break;
        }
        const auto [milliseconds, allocated] = measureFrames();
        state.counters["ms for 300"] = milliseconds;
        state.counters["allocations"] = allocated;
        state.counters["ms for the next target"] =
            measureSearch([] { return roles.findNextRole(eCreatureType::monster); });
        state.counters["ms for a monster"] = measureSearch([] { return roles.FindOutCanAttackMonster(); });

        fillUpTo(2000);
        warmUp();
        state.counters["ms more for 2000"] = measureFrames().first - milliseconds;
    }
    leaveWorld();
}
BENCHMARK(crowd)->Iterations(1)->Unit(benchmark::kSecond);

}  // namespace
