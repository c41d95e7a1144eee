// The start of the client, on the screen of a phone.
#include <benchmark/benchmark.h>

#include <ctime>

#include "support/client_program.h"

// "ms": of the processor, from the beginning of the process until the first frame is drawn.
static void firstPicture(benchmark::State& state) {
    ClientProgram program;
    engine::View::getInstance().setFrameSize(2400, 1080);
    for (auto _ : state) program.start();
    state.counters["ms"] = 1000.0 * std::clock() / CLOCKS_PER_SEC;
}
BENCHMARK(firstPicture)->Iterations(1)->Unit(benchmark::kMillisecond);
