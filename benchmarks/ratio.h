#pragma once

#include <benchmark/benchmark.h>

#include <chrono>

namespace fbxkit::bench {

template <class Operation>
double SecondsOf(Operation&& operation) {
    const auto start = std::chrono::steady_clock::now();
    operation();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

/// Measures `ours` and, in turn with it, the standard way to do the same. The row shows the time of
/// ours and, as "ratio", how many times the standard's time that is (below 1 is faster).
template <class Ours, class Standard>
void MeasureRatio(benchmark::State& state, Ours&& ours, Standard&& standard) {
    double oursTotal = 0, standardTotal = 0;
    for (auto _ : state) {
        const double seconds = SecondsOf(ours);
        state.SetIterationTime(seconds);
        oursTotal += seconds;
        standardTotal += SecondsOf(standard);
    }
    state.counters["ratio"] = oursTotal / standardTotal;
}

}  // namespace fbxkit::bench
