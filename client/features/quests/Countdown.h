#pragma once

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdint>

namespace Orvex {

/// What is left now of so many seconds from that time on, by the device's clock; never below 0.
struct Countdown {
    using Time = std::chrono::system_clock::time_point;

    static Time Now() { return std::chrono::system_clock::now(); }
    /// Counts the seconds that are over.
    static int32_t Left(int32_t seconds, Time since) { return Rest(seconds, std::trunc(Passed(since))); }
    /// Counts a second from its half on.
    static int32_t LeftRounded(int32_t seconds, Time since) { return Rest(seconds, std::round(Passed(since))); }

private:
    static double Passed(Time since) { return std::chrono::duration<double>(Now() - since).count(); }
    static int32_t Rest(int32_t seconds, double passed) {
        return static_cast<int32_t>(std::clamp<double>(seconds - passed, 0, INT32_MAX));
    }
};

}  // namespace Orvex
