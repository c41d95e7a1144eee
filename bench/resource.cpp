// The longest frame while atlases of 1024 x 1024 pixels and 400 frames arrive from the web, by who wants
// them: what the main thread computes, which must stay below 5 ms.
#include <benchmark/benchmark.h>

#include <ctime>

#include "engine/log.h"
#include "resource/down_load_manager.h"
#include "resource/resours_load_mgr.h"
#include "resource/textrue_data_mgr.h"
#include "support/atlases.h"

namespace {

// Writes thirty atlases into the folder of a local host and requests them in three ways: for a
// widget, for a role and for an effect. arrival runs one of these ways for ten numbers, and each
// waits in longestUntil, which steps the managers and the stage and returns the costliest frame.
// The three share one World, so each has its own ten names: 20000 to 20009, 20010 to 20019 and
// 20020 to 20029. Otherwise one would find what another had already loaded.
constexpr int side = 1024, frames = 400, atlases = 10;

// Processor time of the calling thread alone, so sleeping and the work of other threads don't
// count. Only the difference of two calls means anything.
double secondsOfWork() {
    timespec time;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return time.tv_sec + time.tv_nsec / 1e9;
}

// Frames as a packer of pictures writes them, with a mesh of 20 corners each.
std::string listOf(const std::string& atlas) {
    engine::PropertyList list;
    list.entry("metadata").entry("format") = 3;
    std::string corners, triangles;
    // Corners stay within the 50 x 50 picture: x ends at 38, and y is a square taken modulo 50, so
    // corner 8 is "16 14".
    for (int i = 0; i < 20; ++i) corners += std::to_string(i * 2) + " " + std::to_string(i * i % 50) + " ";
    // A fan around corner 0: twenty corners make 18 triangles, from "0 1 2" to "0 18 19".
    for (int i = 0; i < 18; ++i)
        triangles += "0 " + std::to_string(i + 1) + " " + std::to_string(i + 2) + " ";
    for (int i = 0; i < frames; ++i) {
        // Frame 0 of atlas 20020 is called "20020000.png", the kind of name that forEffect waits
        // for.
        engine::PropertyList& entry =
            list.entry("frames").entry(engine::format("%s%03d.png", atlas.c_str(), i));
        entry.entry("spriteSize") = "{50,50}";
        entry.entry("spriteSourceSize") = "{60,60}";
        entry.entry("spriteOffset") = "{1,-2}";
        // Twenty frames in a row and twenty rows fill 1000 x 1000 pixels, which fits into the side
        // of 1024. Frame 21 gives "{{50,50},{50,50}}".
        entry.entry("textureRect") = engine::format("{{%d,%d},{50,50}}", i % 20 * 50, i / 20 * 50);
        entry.entry("vertices") = corners;
        entry.entry("verticesUV") = corners;
        entry.entry("triangles") = triangles;
    }
    return list.toXml();
}

// Stands for a widget that wants a picture: isShown turns true once the download has been reported
// and its frames could be added.
struct Widget : engine::Object {
    void downloadFinished(const std::string&, const std::string& name, bool present) {
        isShown = DownLoadManager::sharedInstance().addSpriteFramesWithFile(name, present, false);
    }
    bool isShown = false;
};

class World {
public:
    World() {
        engine::Texture::setDefaultFormat(engine::PixelFormat::rgba4444);  // as the game does
        std::vector<uint8_t> pixels(side * side * 4);
        // Runs of 16 pixels share one value, as 64 bytes hold 16 pixels of four bytes. The runs go
        // 0, 37, 74 and wrap after 255, so the eighth is 3.
        for (size_t i = 0; i < pixels.size(); ++i) pixels[i] = i / 64 * 37 % 256;
        const std::vector<uint8_t> picture = pngOf(side, side, pixels);
        engine::Files::getInstance().makeDirectories(host.host.path() + "rawImg/");
        for (int i = 0; i < 3 * atlases; ++i) {
            const std::string path = host.host.path() + "rawImg/" + nameOf(i);
            engine::Files::getInstance().write(path + ".png", picture.data(), picture.size());
            engine::Files::getInstance().write(path + ".plist", listOf(nameOf(i)));
        }
    }
    static std::string nameOf(int number) { return std::to_string(20000 + number); }

    // The longest frame until the condition holds.
    double longestUntil(const std::function<bool()>& isDone) {
        double longest = 0;
        framesUntil(
            [&] {
                const double start = secondsOfWork();
                DownLoadManager::sharedInstance().update(0.016f);
                ResoursLoadMgr::getInstance().update(1);
                CTextrueDataMgr::getInstance().update(0.016f);
                stage.frame(0.016f);
                // Taken before the condition is asked, so that the check isn't counted as work of
                // the frame.
                longest = std::max(longest, secondsOfWork() - start);
                return isDone();
            },
            120);
        return longest;
    }

    AtlasHost host;
    Stage stage;
};

World& world() {
    // Made on the first call and never deleted, so its host and stage outlive the three
    // benchmarks.
    static auto* instance = new World;
    return *instance;
}

void arrival(benchmark::State& state, double (*longest)(int)) {
    // Makes the world and lets twenty frames pass, whose result is dropped, so that the costs of
    // starting don't count as the longest frame.
    world().longestUntil([frames = 20]() mutable { return --frames == 0; });
    double worst = 0;
    for (auto _ : state) {
        for (int i = 0; i < atlases; ++i) worst = std::max(worst, longest(i));
    }
    state.counters["longest_frame_ms"] = worst * 1000;
    double memory = 0;
    // For comparison, the cost of a texture of the same size that gets no pixels.
    for (int i = 0; i < atlases; ++i) {
        const double start = secondsOfWork();
        engine::Texture::create()->fill(side, side, nullptr);
        memory = std::max(memory, secondsOfWork() - start);
    }
    state.counters["driver_memory_ms"] = memory * 1000;
}

// The download is given a bare pointer, so the reference here has to keep the widget alive until
// the wait is over.
double forWidget(int number) {
    auto widget = engine::Ref<Widget>::adopt(new Widget);
    DownLoadManager::sharedInstance().initWithUrl(World::nameOf(number),
                                                  {widget.get(), &Widget::downloadFinished}, false);
    return world().longestUntil([&widget] { return widget->isShown; });
}
BENCHMARK_CAPTURE(arrival, widget, forWidget)->Iterations(1)->Unit(benchmark::kMillisecond);

double forRole(int number) {
    const std::string name = World::nameOf(atlases + number) + ".png";
    CTextureData* atlas = CTextrueDataMgr::getInstance().GetTextureData(name, CTextureData::player);
    atlas->addRef(true);
    return world().longestUntil([atlas] { return atlas->isCanPaint(); });
}
BENCHMARK_CAPTURE(arrival, role, forRole)->Iterations(1)->Unit(benchmark::kMillisecond);

// Picture and list are two separate tasks. The wait ends when the first frame of the list can be
// found by name.
double forEffect(int number) {
    const std::string name = World::nameOf(2 * atlases + number);
    ResoursLoadMgr& loader = ResoursLoadMgr::getInstance();
    for (const char* extension : {".png", ".plist"}) loader.addDownLoadTask("rawImg/" + name + extension, 1);
    return world().longestUntil([&name] { return engine::FrameCache::getInstance().find(name + "000.png"); });
}
BENCHMARK_CAPTURE(arrival, effect, forEffect)->Iterations(1)->Unit(benchmark::kMillisecond);

}  // namespace
