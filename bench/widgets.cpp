// A window of 300 widgets opens within one frame of 16 ms; frames in which nothing changes allocate nothing
// and take well under one.
#include <benchmark/benchmark.h>

#include <filesystem>

#include "engine/files.h"
#include "engine/main_loop.h"
#include "engine/view.h"
#include "measure.h"
#include "widgets/controls/qx_lua_progress.h"
#include "widgets/controls/qx_normal_button.h"
#include "widgets/pictures/qx_lua_scale9_sprite.h"
#include "widgets/qx_layer.h"

static QXLayer* makeWindow() {
    QXLayer* window = QXLayer::create();
    auto* frame = QXLuaScale9Sprite::create();
    frame->loadPIR("6000100064");
    frame->setSizeEx({1200, 700});
    frame->joinWindow(*window, "frame");
    const auto add = [&](auto* widget, const char* kind, int i) {
        widget->setPosition(40 + i % 20 * 60, 40 + i / 20 * 40);
        widget->joinWindow(*frame, kind + std::to_string(i));
    };
    for (int i = 0; i < 300; ++i) {
        if (i % 10 == 0) {
            QXNormalButton* button = QXNormalButton::CreateByPIR("6002900022");
            button->SetBtnText("确定");
            add(button, "button", i);
        } else if (i % 10 == 1) {
            add(QXNormalLuaProgress::create("6005000003", "6005000002", 50, 10, 1), "bar", i);
        } else if (i % 2 == 0) {
            QXUISprite* picture = QXUISprite::create("6005000001", {36, 36});
            picture->setTouchLua("touched");
            add(picture, "picture", i);
        } else {
            QXLabel* label = QXLabel::create(false);
            label->setFontSize(18);
            label->setString("等级" + std::to_string(i));
            add(label, "label", i);
        }
    }
    return window;
}

static void openWindow(benchmark::State& state) {
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    engine::Files::getInstance().setPackagedPath(std::filesystem::absolute("sandbox/data"));
    engine::View::getInstance().open("benchmark", 1280, 720);
    engine::MainLoop& loop = engine::MainLoop::getInstance();
    engine::Ref<engine::Scene> scene = engine::Scene::create();
    loop.replaceScene(scene);
    loop.frame(0);
    engine::Renderer::getInstance().setDrawing(false);

    Stopwatch open, still;
    size_t allocated = 0;
    for (auto _ : state) {
        QXLayer* window = nullptr;
        open.measure([&] {
            scene->addChild(window = makeWindow());
            loop.frame(0);
        });
        loop.frame(0);
        const size_t before = allocations;
        still.measure([&] { loop.frame(0); });
        allocated += allocations - before;
        window->removeFromParent();
        loop.frame(0);
    }
    state.counters["open ms"] = open.median() * 1e3;
    state.counters["still ms"] = still.median() * 1e3;
    state.counters["still allocations"] = static_cast<double>(allocated) / state.iterations();
    loop.close();
}
BENCHMARK(openWindow)->Unit(benchmark::kMillisecond)->Iterations(200);
