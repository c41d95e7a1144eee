// A touch among 1,000 controls that listen: at most 0.1 ms from its begin to its end.
#include <benchmark/benchmark.h>

#include "engine/control.h"
#include "engine/main_loop.h"

using namespace engine;

// 10 windows of 100 controls, each with pictures around it, and none of them under the finger: all are asked.
static void touch(benchmark::State& state) {
    bool orderChanges = state.range(0);
    MainLoop& loop = MainLoop::getInstance();
    Ref<Scene> scene = Scene::create();
    loop.replaceScene(scene);
    Node* last = nullptr;
    for (int window = 0; window < 10; ++window) {
        Ref<Container> frame = Container::create();
        scene->addChild(frame);
        for (int i = 0; i < 100; ++i) {
            Ref<Control> control = Container::create();
            control->setContentSize({50, 20});
            control->setPosition(i % 10 * 60.f, i / 10 * 30.f);
            control->setTouchEnabled(true);
            for (int picture = 0; picture < 5; ++picture) control->addChild(Node::create());
            frame->addChild(control);
            last = control;
        }
    }
    loop.frame(0);
    Input& input = Input::getInstance();
    int order = 0;
    for (auto _ : state) {
        if (orderChanges) last->setOrder(++order);
        input.touchBegan(1, {1000, 1000});
        input.touchEnded(1, {1000, 1000});
    }
    loop.close();
}
BENCHMARK(touch)->ArgName("order changed")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);
