#pragma once

#include <benchmark/benchmark.h>

#include <chrono>

template <class Call>
double SecondsOf(Call&& call) {
    auto start = std::chrono::steady_clock::now();
    call();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

/// Runs both in turn. "ratio" is what the subject takes in units of its baseline. Register it with UseManualTime.
template <class Subject, class Baseline>
void Compare(benchmark::State& state, Subject&& subject, Baseline&& baseline) {
    double subjectSeconds = 0, baselineSeconds = 0;
    for (auto _ : state) {
        baselineSeconds += SecondsOf(baseline);
        double seconds = SecondsOf(subject);
        subjectSeconds += seconds;
        state.SetIterationTime(seconds);
    }
    state.counters["ratio"] = subjectSeconds / baselineSeconds;
}
