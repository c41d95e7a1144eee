// On a map of 1,000 x 1,000 cells: no frame takes 8 ms while it loads or changes, nor 2 ms for the pieces
// that come and go while the player crosses it; a cell takes little more than its 3 bytes; a way through a
// maze takes at most twice the time of a search with arrays alone.
#include <benchmark/benchmark.h>
#include <malloc.h>

#include <filesystem>
#include <random>
#include <thread>

#include "app/introductions.h"
#include "base/file_tools.h"
#include "config/text_loader.h"
#include "engine/files.h"
#include "engine/log.h"
#include "engine/main_loop.h"
#include "engine/property_list.h"
#include "engine/renderer.h"
#include "engine/view.h"
#include "map/map_manager.h"
#include "map/zv_tmx_tiled_map_fast.h"
#include "measure.h"
#include "resource/zq_animation_cache.h"
#include "role/role_manager.h"
#include "support/plain_search.h"
#include "support/temporary_folder.h"
#include "widgets/windows.h"

using engine::format;

// Digs a maze of 1,000 x 1,000 cells, installs it as map 1002, and measures loading, crossing and
// path finding on it. startGame() writes the map's files and opens the engine once, so each
// benchmark begins with it. Longest drives the map manager and the main loop frame by frame and
// keeps the worst time. cellsAndWays() draws no frames: it counts heap bytes and sets PathFinder
// against a plain search.
static constexpr int side = 1000, village = 1001, large = 1002;

// Corridors three cells wide between walls of one, dug at random until all are joined.
static std::vector<uint8_t> digMaze() {
    constexpr int pitch = 4, rooms = side / pitch;
    std::vector<uint8_t> walls(side * side, 1);
    // Shifted by one, so that row 0 and column 0 stay wall. Room 0 covers the cells 1 to 3, room
    // 249 the cells 997 to 999.
    const auto at = [&](int x, int y) -> uint8_t& { return walls[1 + x + (1 + y) * side]; };
    const auto dig = [&](const ZVMapPoint& a, const ZVMapPoint& b) {
        // Clears both rooms and the wall between them: for rooms 0 and 1 side by side, x runs from
        // 0 to 6 and y from 0 to 2.
        for (int y = std::min(a.y, b.y) * pitch; y < std::max(a.y, b.y) * pitch + pitch - 1; ++y) {
            for (int x = std::min(a.x, b.x) * pitch; x < std::max(a.x, b.x) * pitch + pitch - 1; ++x)
                at(x, y) = 0;
        }
    };
    std::mt19937 dice(1);
    for (std::vector<ZVMapPoint> way(1); !way.empty();) {
        std::vector<ZVMapPoint> untouched;
        for (int dir : {DIR_UP, DIR_RIGHT, DIR_DOWN, DIR_LEFT}) {
            const ZVMapPoint room = way.back() + stepOf(dir);
            // The bounds are tested first, as at() would reach outside the walls for a room beyond
            // the edge. A room whose first cell is still wall hasn't been entered.
            if (ZVMapRect(0, 0, rooms - 1, rooms - 1).PointInRect(room) && at(room.x * pitch, room.y * pitch))
                untouched.push_back(room);
        }
        if (untouched.empty()) {
            way.pop_back();
        } else {
            way.push_back(untouched[dice() % untouched.size()]);
            dig(way.back(), way[way.size() - 2]);
        }
    }
    return walls;
}

// The maze takes the place of the sandbox's wood: one of its pictures for each piece, a mask every 10 x 10
// cells, a flame every 40 x 40.
static void writeLargeMap(const std::string& folder, const std::string& wood) {
    namespace fs = std::filesystem;
    fs::create_directories(folder + "data");
    const std::vector<uint8_t> walls = digMaze();
    // The first file found there serves for every mask, so the folder must hold at least one.
    const fs::path maskPicture = fs::directory_iterator(wood + "data")->path();
    std::string blocks, masks, sounds = "||||||";
    engine::PropertyList file, &flames = file.entry("sme_tag_underenv");
    int flameCount = 0;
    for (int cell = 0; cell < side * side; ++cell) {
        const int x = cell % side, y = cell / side;
        sounds += "1,";
        if (walls[cell]) blocks += format("{%d,%d}|", x, y);
        if (x % 10 != 0 || y % 10 != 0) continue;
        // Masks are placed in pixels, 60 x 40 to a cell, and the picture's name repeats the place:
        // cell (10, 20) has data/600_800.png.
        masks += format("{%d,%d,200,220}|", x * 60, y * 40);
        fs::create_symlink(maskPicture, folder + format("data/%d_%d.png", x * 60, y * 40));
        if (x % 40 != 0 || y % 40 != 0) continue;
        flames.entry("frames").entry(format("frame-%d", flameCount++)) = engine::PropertyList::Dictionary{
            {"rect", format("{%d,%d,%d,%d}", x, y, x, y)}, {"TPname", "7302200000"}};
    }
    flames.entry("datesize") = flameCount;
    file.entry("MapTitleSize") = "{60,40}";
    file.entry("MapSize") = format("{%d,%d}", side, side);
    file.entry("sme_Block").entry("date") = blocks;
    file.entry("sme_Mask").entry("date") = masks;
    file.save(folder + "1002.map");
    engine::Files::getInstance().write(folder + "1002.md", sounds);
    // Pieces of 1,023 pixels until 60,000 x 40,000 are covered: 59 across and 40 down, all links
    // to one picture.
    for (int x = 0; x * 1023 < side * 60; ++x) {
        for (int y = 0; y * 1023 < side * 40; ++y)
            fs::create_symlink(wood + "0_0.jpg", folder + format("%d_%d.jpg", x, y));
    }
}

static MapManager& startGame() {
    // Static, so that the map's files last until the process ends and all benchmarks can use them.
    static const TemporaryFolder folder;
    static bool started = false;
    if (std::exchange(started, true)) return MapManager::getInstance();
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    const std::string data = std::filesystem::absolute("sandbox/data");
    engine::Files::getInstance().setWritablePath(folder.path());
    engine::Files::getInstance().setPackagedPath(data);
    engine::Files::getInstance().addSearchPath(base::updateFolder(), true);  // as the client does
    writeLargeMap(folder.path() + "upd/map/1002/", data + "/map/1002/");
    if (!engine::View::getInstance().open("benchmark", 1280, 720)) std::abort();
    engine::Renderer::getInstance().setDrawing(false);
    app::introduce();
    TextLoader::LoadAllTable();
    ZQAnimationCache::getInstance().init();
    RoleManager::getInstance().init(1);
    engine::MainLoop::getInstance().replaceScene(widgets::Windows::getInstance().getWorldScene());
    return MapManager::getInstance();
}

// The longest of many pieces of work, by the processor time of this thread, so that a busy machine disturbs
// less.
struct Longest {
    template <class Work>
    void measure(Work work) {
        const double start = now();
        work();
        milliseconds = std::max(milliseconds, now() - start);
    }
    void frame() {
        measure([] {
            MapManager::getInstance().update(1 / 60.f);
            engine::MainLoop::getInstance().frame(1 / 60.f);
        });
        // Leaves other threads time for loading. It lies outside measure(), and the thread's
        // processor clock wouldn't count a sleep anyway.
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }
    void changeTo(unsigned int id) {
        MapManager& map = MapManager::getInstance();
        // The change itself counts as one piece of work, then each frame until the map is
        // complete, so either can be the longest.
        measure([&] {
            map.changeMap(id);
            map.closeMap(false);
            map.openMap();
        });
        while (!map.isMapLoadFinish()) frame();
    }
    static double now() {
        timespec time;
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return time.tv_sec * 1e3 + time.tv_nsec / 1e6;
    }

    double milliseconds = 0;
};

static void placePlayer(const engine::Vec2& position) {
    RoleManager::getInstance().getLocalPlayer()->setPosition(position);
}

static void loadAndChange(benchmark::State& state) {
    startGame();
    placePlayer({1500, 1100});
    Longest first, load, change;
    first.changeTo(village);  // also makes the joystick and the fonts
    for (auto _ : state) {
        load.changeTo(large);
        // Both maps have been opened before, so these are repeated changes; the first opening of
        // the large one is kept apart in load.
        for (int id : {village, large, village}) change.changeTo(id);
    }
    state.counters["first map ms"] = first.milliseconds;
    state.counters["load ms"] = load.milliseconds;
    state.counters["change ms"] = change.milliseconds;
}
BENCHMARK(loadAndChange)->Iterations(1)->Unit(benchmark::kMillisecond);

static void walkAcross(benchmark::State& state) {
    MapManager& map = startGame();
    placePlayer({1500, 1100});
    Longest walk;
    // A temporary takes the times of loading, so they don't enter walk.
    Longest().changeTo(large);
    for (auto _ : state) {
        // Several times as fast as a rider; it waits for the pictures that a rider would have had in time.
        for (engine::Vec2 place(1500, 1100); place.x < 20000; place += {12, 8}) {
            // At least one frame follows each step, and more while pieces are still loading. There
            // are 1,542 steps, the last at x = 19992.
            placePlayer(place);
            do walk.frame();
            while (!map.isMapLoadFinish());
        }
    }
    state.counters["longest frame ms"] = walk.milliseconds;
}
BENCHMARK(walkAcross)->Iterations(1)->Unit(benchmark::kMillisecond);

static size_t bytesInUse() {
    // glibc gives large blocks their own mappings, which uordblks leaves out, so hblkhd is added.
    return mallinfo2().uordblks + mallinfo2().hblkhd;
}

static void cellsAndWays(benchmark::State& state) {
    startGame();
    MapXMLArea::getInstance().add("1002", nullptr);  // so that it is read again
    const size_t before = bytesInUse();
    MapData::File lacking;
    const auto zone = MapData::load("1002", "1002", lacking)->zone;
    const size_t loaded = bytesInUse();

    // The middles of the first and the last room, the latter at 249 * 4 + 2 = 998, so both ends
    // are free cells in opposite corners.
    const ZVMapPoint start(2, 2), end(side - 2, side - 2);
    PathFinder finder(zone);
    std::vector<ZVMapPoint> path, plainPath;
    // One search ahead of the timing, so that memory the finder takes during a search is included
    // when its bytes are counted.
    finder.route(start, end, path);
    state.counters["bytes a cell"] = double(loaded - before) / zone->cellCount();
    state.counters["of a finder"] = double(bytesInUse() - loaded) / zone->cellCount();

    PlainSearch plain{side, side, zone->cells};
    Stopwatch ours, bare;
    for (auto _ : state) {
        ours.measure([&] { finder.route(start, end, path); });
        bare.measure([&] { plainPath = plain.route(start, end); });
    }
    // The times can be compared only if both searches found the same way, cell by cell. An empty
    // way is an error too, even if both agree on it.
    if (path.empty() || path != plainPath) state.SkipWithError("The ways differ");
    state.counters["way ms"] = ours.median() * 1e3;
    state.counters["times the bare"] = ours.median() / bare.median();
}
BENCHMARK(cellsAndWays)->Iterations(15)->Unit(benchmark::kMillisecond);
