// A script builds a window of 300 widgets in 8 ms. An ordinary call of QX_UI costs at most 1.5 times a
// function that does the same with the script library's own interface.
#include <benchmark/benchmark.h>

#include <filesystem>

#include "bindings/binding.h"
#include "bindings/functions.h"
#include "engine/files.h"
#include "engine/main_loop.h"
#include "engine/renderer.h"
#include "engine/view.h"
#include "measure.h"
#include "widgets/pictures/picture_sizes.h"
#include "widgets/qx_layer.h"
#include "widgets/windows.h"

// Measures the way from scripts to widgets: how long a script needs to build a window, and what a
// bound function costs beside a handwritten one. openScene loads this script, buildWindow times
// its build function, and callWithWidget times callOften, which looks up a function of QX_UI by
// name and calls it in a loop. The window holds 30 buttons, 120 pictures and 150 labels in 15 rows
// of 20. build leaves the last widget in a global, which callOften reads, so build must have run
// before it.
constexpr const char* windowScript = R"(
    function QX_setCurLuaGlobal(name, value) _G[name] = value end
    function build()
        local frame = QX_UI.WndCreateWnd(AttachPartent, "Frame", "96000100064", 0, 0, 1200, 700)
        for i = 0, 299 do
            local x, y = 20 + i % 20 * 58, 20 + math.floor(i / 20) * 44
            if i % 10 == 0 then
                widget = QX_UI.ButtonCreate(frame, "button" .. i, "6002900022", x, y)
                QX_UI.ButtonSetText(widget, "确定")
                QX_UI.ButtonSetClickLua(widget, "clicked")
            elseif i % 2 == 0 then
                widget = QX_UI.ImageCreate(frame, "picture" .. i, "6005000001", x, y)
                QX_UI.WndSetSize(widget, 36, 36)
                QX_UI.WndRegistScript(widget, 0, "clicked")
            else
                widget = QX_UI.CreateStatic(frame, "label" .. i, 0, x, y)
                QX_UI.StaticSetFontSize(widget, 18)
                QX_UI.StaticSetText(widget, "等级" .. i)
            end
        end
        return widget
    end
    function callOften(name, times)
        local call, widget = QX_UI[name], widget
        for i = 1, times do call(widget, i, 2) end
    end
)";

// The view opens once in a process, while the scene, the bindings and the script are set up again
// for each benchmark. The video driver has to be chosen before the view opens.
static script_luac& openScene() {
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    engine::Files::getInstance().setPackagedPath(std::filesystem::absolute("sandbox/data"));
    widgets::readPictureSizes(std::filesystem::absolute("sandbox/web/update/picinfo.txt"));
    static const bool isOpen = engine::View::getInstance().open("benchmark", 1280, 720);
    if (!isOpen) std::abort();
    engine::MainLoop::getInstance().replaceScene(engine::Scene::create());
    engine::MainLoop::getInstance().frame(0);
    engine::Renderer::getInstance().setDrawing(false);
    RegistLuaLumethUI();
    LuaControl::GetInstance()->DoLuaDataInfo(windowScript);
    return *LuaControl::GetInstance();
}

static void buildWindow(benchmark::State& state) {
    script_luac& script = openScene();
    engine::MainLoop& loop = engine::MainLoop::getInstance();
    Stopwatch watch;
    for (auto _ : state) {
        watch.measure([&] {
            openScriptWindow("Bench");
            if (script.CallFunc("build", "") <= 0) std::abort();
        });
        // Not timed. The window is removed so that the next round can build one of the same name
        // from nothing.
        loop.frame(0);
        widgets::Windows::getInstance().remove("Bench");
        loop.frame(0);
    }
    state.counters["ms"] = watch.median() * 1e3;
    loop.close();
}
BENCHMARK(buildWindow)->Unit(benchmark::kMillisecond)->Iterations(200);

// The yardstick for the bound function: reads handle, x and y from the script's stack, finds the
// node and moves it. The type is checked before the cast, so a handle without a known widget does
// nothing. It returns 0 because the script gets no results.
static int plainSetPosition(lua_State* state) {
    const CppLua& lua = CppLua::getInstance();
    engine::Object* widget = lua.GetNodeHandleID(static_cast<uint32_t>(lua_tonumber(state, 1)));
    if (lua.GetNodeType(widget) == ENT_NONE) return 0;
    static_cast<engine::Node*>(widget)->setPosition(lua_tointeger(state, 2), lua_tointeger(state, 3));
    return 0;
}

static void callWithWidget(benchmark::State& state) {
    constexpr int calls = 1000;
    script_luac& script = openScene();
    // Put into the same table as the bound functions, so that callOften reaches both by the same
    // lookup and the ratio compares the calls alone.
    script.RegFuncs("QX_UI", {{"plain", &plainSetPosition}});
    openScriptWindow("Bench");
    script.CallFunc("build", "");
    Stopwatch plain, ours;
    for (auto _ : state) {
        // One sample holds 1000 calls, which spreads the cost of entering the script thinly. Both
        // kinds take turns within a round, so a slow spell of the machine touches them alike.
        plain.measure([&] { script.CallFunc("callOften", "%s%i", "plain", calls); });
        ours.measure([&] { script.CallFunc("callOften", "%s%i", "Nivra_WndSetPostion", calls); });
    }
    // Seconds for 1000 calls become nanoseconds for one: a median of 0.0002 s gives 200.
    state.counters["ns"] = ours.median() / calls * 1e9;
    state.counters["ratio"] = ours.median() / plain.median();
    engine::MainLoop::getInstance().close();
}
BENCHMARK(callWithWidget)->Iterations(2000);
