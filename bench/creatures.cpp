// 300 creatures walk on the screen for 3 ms a frame, without drawing and without allocations; 2,000 on the
// map, most of them out of sight, cost at most 1 ms more; the next target among 300 is found in 0.1 ms.
#include <benchmark/benchmark.h>

#include <filesystem>
#include <thread>

#include "app/introductions.h"
#include "config/text_loader.h"
#include "engine/files.h"
#include "engine/main_loop.h"
#include "engine/renderer.h"
#include "engine/view.h"
#include "map/map_manager.h"
#include "measure.h"
#include "render/actor_role.h"
#include "resource/resours_load_mgr.h"
#include "resource/textrue_data_mgr.h"
#include "resource/zq_animation_cache.h"
#include "role/monster.h"
#include "role/role_manager.h"
#include "support/temporary_folder.h"
#include "widgets/windows.h"

namespace {

constexpr float frameTime = 1 / 60.f;
constexpr int inSight = 300, columns = 20;
constexpr ZVMapPoint centre{14, 14};

RoleManager& roles = RoleManager::getInstance();

void frame() {
    CActorRole::onRoleStandUpdata(frameTime);
    ResoursLoadMgr::getInstance().update(frameTime);
    CTextrueDataMgr::getInstance().update(frameTime);
    roles.update(frameTime);
    MapManager::getInstance().update(frameTime);
    engine::MainLoop::getInstance().frame(frameTime);
}

void place(Role& role, int64_t id, const ZVMapPoint& cell) {
    const engine::Vec2 position = MapManager::getInstance().getMapForTitle(cell);
    role.setID(id);
    role.initBloodUi();
    role.initFsm();
    role.setName("路人" + std::to_string(id));
    role.setAttribute(Attribute::maxHp, 50);
    role.setAttribute(Attribute::hp, 40);
    role.setAttribute(Attribute::moveSpeed, 100);
    role.setPosition(position);
    role.loadAnimate(role.getTypeID(), position);
    role.addToMap();
}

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

void enterWorld(const TemporaryFolder& writable) {
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    engine::Files::getInstance().setWritablePath(writable.path());
    engine::Files::getInstance().setPackagedPath(std::filesystem::absolute("sandbox/data"));
    engine::View::getInstance().open("benchmark", 1280, 720);
    engine::Renderer::getInstance().setDrawing(false);
    app::introduce();
    TextLoader::LoadAllTable();
    ZQAnimationCache::getInstance().init();
    engine::MainLoop::getInstance().replaceScene(widgets::Windows::getInstance().getWorldScene());

    MapManager& maps = MapManager::getInstance();
    roles.init();
    maps.changeMap(1001);
    maps.openMap();
    for (int i = 0; i < 5000 && !maps.isMapLoaded(); ++i) {
        frame();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    place(*roles.getLocalPlayer(), 1000000, centre);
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
    roles.freeAll();
    roles.destory();
    ZQAnimationCache::getInstance().SetThreadEnd();
    engine::MainLoop::getInstance().close();
}
BENCHMARK(crowd)->Iterations(1)->Unit(benchmark::kSecond);

}  // namespace
