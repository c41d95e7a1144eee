// Calls between native code and scripts, each against the same call through the script library's own
// interface.
#include <benchmark/benchmark.h>

#include "bench/measure.h"
#include "bindings/binding.h"
#include "lua/event_manage.h"
#include "widgets/qx_layer.h"

// Measures what the bindings add to calls between C++ and Lua, in both directions, and what a
// frame with many timers and listeners costs. The first two benchmarks do the same work through
// the raw C interface and through the bindings, 1,000 calls to a timed piece, and compare the
// medians. All three use the one Lua state behind script(), where the functions they define are
// global.
constexpr int calls = 1000;

static script_luac& script() {
    return *LuaControl::GetInstance();
}

// "ratio": an event with a text and two numbers.
static void callScript(benchmark::State& state) {
    script().DoLuaDataInfo("function listener(event, a, b) return a + b end");
    lua_State* lua = script().GetLuaState();
    Stopwatch plain, ours;
    for (auto _ : state) {
        plain.measure([&] {
            for (int i = 0; i < calls; ++i) {
                lua_getglobal(lua, "listener");
                lua_pushstring(lua, "UpdateMember");
                lua_pushnumber(lua, i);
                lua_pushnumber(lua, 4);
                lua_pcall(lua, 3, 1, 0);
                benchmark::DoNotOptimize(lua_tointeger(lua, -1));
                // lua_pcall leaves one value, the result or an error message, so one pop keeps the
                // stack level over the 1,000 calls.
                lua_pop(lua, 1);
            }
        });
        ours.measure([&] {
            for (int i = 0; i < calls; ++i) {
                benchmark::DoNotOptimize(script().CallFunc("listener", "%s%i%i", "UpdateMember", i, 4));
            }
        });
    }
    state.counters["ns"] = ours.median() / calls * 1e9;
    state.counters["ratio"] = ours.median() / plain.median();
}
BENCHMARK(callScript)->Iterations(2000);

static int plainNative(lua_State* lua) {
    const char* text = lua_tostring(lua, 1);
    // lua_tostring gives null for a value that is neither text nor number, hence the test. For
    // ('text', 1, 2) the answer is 116 + 1 + 2 = 119.
    lua_pushnumber(lua, (text ? text[0] : 0) + lua_tonumber(lua, 2) + lua_tonumber(lua, 3));
    return 1;
}
// text must not be empty, as its first character is read without a test.
static double ourNative(std::string_view text, int a, double b) {
    return text[0] + a + b;
}

// "ratio": a function that reads a text and two numbers and answers a number.
static void callNative(benchmark::State& state) {
    script().RegFunc("plain", &plainNative);
    script().RegFunc("ours", lua::native<ourNative>);
    // The loops are in Lua, so a timed piece has a single call from C++ and 1,000 back into it.
    // The space that ends the first string keeps "end" and "function" apart.
    script().DoLuaDataInfo(
        "function callPlain(n) for i = 1, n do plain('text', i, 2) end end "
        "function callOurs(n) for i = 1, n do ours('text', i, 2) end end");
    Stopwatch plain, ours;
    for (auto _ : state) {
        plain.measure([&] { script().CallFunc("callPlain", "%i", calls); });
        ours.measure([&] { script().CallFunc("callOurs", "%i", calls); });
    }
    state.counters["ns"] = ours.median() / calls * 1e9;
    state.counters["ratio"] = ours.median() / plain.median();
}
BENCHMARK(callNative)->Iterations(2000);

// "ms": a frame with 1,000 running timers, and an event that 1,000 windows hear.
static void frameWith1000TimersAndListeners(benchmark::State& state) {
    CppLua& lua = CppLua::getInstance();
    engine::Ref<QXLayer> window = QXLayer::create();
    script().DoLuaDataInfo("function listener(event, a, b) return a + b end");
    for (int i = 1; i <= 1000; ++i) {
        // 5,000 frames of 0.016 s make 80 s, far less than the 1e9 given here, so the timers stay
        // pending throughout.
        lua.RegistTimeEvent(window, "listener", 1e9f, i, 0, 0);
        LuaEventManage::getInstance().Register("window" + std::to_string(i), "event", "listener");
    }
    Stopwatch watch;
    for (auto _ : state) {
        watch.measure([&] {
            lua.DoEvent(0.016f);
            raiseLuaEvent("event", "%s%i%i", "UpdateMember", 3, 4);
        });
    }
    state.counters["ms"] = watch.median() * 1e3;
}
BENCHMARK(frameWith1000TimersAndListeners)->Iterations(5000);
