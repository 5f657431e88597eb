#pragma once

#include <benchmark/benchmark.h>

#include <algorithm>
#include <chrono>

template <class Call>
double SecondsOf(Call&& call) {
    auto start = std::chrono::steady_clock::now();
    call();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

/// Runs both in turn. "ratio" is what the subject's best run takes in units of its baseline's: other programs disturb
/// it least. Register it with UseManualTime.
template <class Subject, class Baseline>
void Compare(benchmark::State& state, Subject&& subject, Baseline&& baseline) {
    double subjectSeconds = 1e9, baselineSeconds = 1e9;
    for (auto _ : state) {
        baselineSeconds = std::min(baselineSeconds, SecondsOf(baseline));
        double seconds = SecondsOf(subject);
        subjectSeconds = std::min(subjectSeconds, seconds);
        state.SetIterationTime(seconds);
    }
    state.counters["ratio"] = subjectSeconds / baselineSeconds;
}
