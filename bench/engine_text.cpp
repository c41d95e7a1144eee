// 500 labels, 20 of which change in each frame: at most 1 ms over the same scene with none changing. Frames
// in which nothing changes allocate nothing.
#include <benchmark/benchmark.h>

#include "engine/label.h"
#include "engine/main_loop.h"
#include "engine/view.h"
#include "measure.h"

using namespace engine;

// A crowd's names with levels and hit points, half of them shadowed.
static void changingLabels(benchmark::State& state) {
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    View::getInstance().open("benchmark", 1280, 720);
    MainLoop& loop = MainLoop::getInstance();
    Ref<Scene> scene = Scene::create();
    std::vector<Label*> labels;
    int number = 0;
    auto text = [&] {
        ++number;
        return "等级" + std::to_string(number % 100) + " 生命 " + std::to_string(number);
    };
    for (int i = 0; i < 500; ++i) {
        labels.push_back(Label::create(text(), 14 + i % 3 * 4));
        labels[i]->setPosition(i % 20 * 64.f, i / 20 * 28.f);
        if (i % 2) labels[i]->setShadow({51, 51, 51, 255}, {1, 1});
        scene->addChild(labels[i]);
    }
    loop.replaceScene(scene);
    for (int i = 0; i < 3; ++i) loop.frame(0);
    state.counters["draw calls"] = static_cast<double>(Renderer::getInstance().getDrawCalls());
    Renderer::getInstance().setDrawing(false);  // the GPU does the same for both

    Stopwatch still, changing;
    size_t allocated = 0;
    for (auto _ : state) {
        size_t before = allocations;
        still.measure([&] { loop.frame(0); });
        allocated += allocations - before;
        changing.measure([&] {
            for (int i = 0; i < 20; ++i) labels[(number * 7) % labels.size()]->setString(text());
            loop.frame(0);
        });
    }
    state.counters["still ms"] = still.median() * 1e3;
    state.counters["over still ms"] = (changing.median() - still.median()) * 1e3;
    state.counters["still allocations"] = static_cast<double>(allocated) / state.iterations();
    loop.close();
}
BENCHMARK(changingLabels)->Unit(benchmark::kMillisecond)->Iterations(2000);
