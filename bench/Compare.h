#pragma once

#include <benchmark/benchmark.h>
#include <malloc.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <cstring>
#include <ctime>
#include <limits>
#include <utility>

template <class Call>
double SecondsOf(Call&& call) {
    auto start = std::chrono::steady_clock::now();
    call();
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
}

/// What this thread works on it, however busy the machine is.
template <class Call>
double WorkOf(Call&& call) {
    auto now = [] {
        timespec time{};
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) * 1e-9;
    };
    const double start = now();
    call();
    return now() - start;
}

/// A virtual machine takes up to 5 milliseconds for each megabyte that is touched for the first time, and a graphics
/// card that is a program keeps its textures there. After this the process has enough for what is measured.
inline void TouchMemory() {
    static bool isDone = false;
    if (std::exchange(isDone, true)) return;
    constexpr size_t size = size_t{256} << 20;
    mallopt(M_MMAP_MAX, 0);
    mallopt(M_TRIM_THRESHOLD, std::numeric_limits<int>::max());
    void* memory = std::malloc(size);
    std::memset(memory, 1, size);
    benchmark::DoNotOptimize(memory);
    std::free(memory);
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
