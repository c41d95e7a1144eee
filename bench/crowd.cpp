// An hour of play in fast motion, with 100 others around, windows opened and closed, and maps changed.
#include <benchmark/benchmark.h>

#include "support/long_play.h"

static void anHour(benchmark::State& state) {
    LongPlay::Outcome outcome;
    for (auto _ : state) outcome = LongPlay().playRounds(60 / LongPlay::minutesOfARound);
    state.counters["MB more"] = outcome.megabytesMore;
    state.counters["longest frame ms"] = outcome.longestFrame;
    state.counters["lines in the log"] = static_cast<double>(outcome.logged.size());
    state.SetLabel("longest: " + outcome.whileDoing);
    for (const std::string& line : outcome.logged) std::puts(line.c_str());
}
BENCHMARK(anHour)->Iterations(1)->Unit(benchmark::kSecond);
