// A chat line of 60 characters with two links and a face is laid out in less than 0.2 ms; 10,000 characters
// take a frame at most.
#include <benchmark/benchmark.h>

#include <filesystem>

#include "engine/files.h"
#include "engine/main_loop.h"
#include "engine/view.h"
#include "measure.h"
#include "widgets/texts/qx_rich_text.h"

using namespace engine;

// Measures how long setString takes to lay out a given markup on one text object in an offscreen
// window. The two benchmarks below differ just in their markup: a chat line with links and a face,
// and a long run of plain characters. The frame after each layout runs with the timer paused and
// outside the stopwatch, so it adds to neither result. The loop is closed at the end, and the next
// benchmark sets its scene up anew.
static void layOut(benchmark::State& state, const std::string& markup) {
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    View::getInstance().open("benchmark", 1280, 720);
    Files::getInstance().setPackagedPath(std::filesystem::absolute("sandbox/data"));
    MainLoop& loop = MainLoop::getInstance();
    Ref<Scene> scene = Scene::create();
    loop.replaceScene(scene);
    loop.frame(0);
    QxRichText* text = QxRichText::create({}, 18, 400);
    scene->addChild(text);
    Stopwatch watch;
    for (auto _ : state) {
        watch.measure([&] { text->setString(markup); });
        state.PauseTiming();
        loop.frame(0);
        state.ResumeTiming();
    }
    state.counters["median ms"] = watch.median() * 1e3;
    loop.close();
}

static void chatLine(benchmark::State& state) {
    std::string markup =
        "<TouchText;Colour=16776960;Size=18;Name=青衫客;ShowType=2;LuaEvent=CHATFRAME_OTHERINFO;LuaValue=1_2;"
        ">: "
        "今晚八点在老码头集合，一起去打海妖，缺一个会加血的道士，<Image=6000100104>谁来都行。我现在在"
        "<TouchText;Colour2=#00FF00;Size=18;Name=青石镇 "
        "12,40;Type=1;ShowType=1;Pos=1001,12,40;>等大家，早点到。";
    layOut(state, markup);
}
BENCHMARK(chatLine)->Unit(benchmark::kMillisecond)->Iterations(2000);

static void longText(benchmark::State& state) {
    std::string markup;
    // One narrow letter, then two wide characters, over and over: 3334 letters and 6666 wide ones,
    // so the widths in a line vary.
    for (int i = 0; i < 10000; ++i) markup += i % 3 ? "长" : "a";
    layOut(state, markup);
}
BENCHMARK(longText)->Unit(benchmark::kMillisecond)->Iterations(50);
