#pragma once

#include <deque>
#include <limits>
#include <optional>

#include "engine/core/World.h"

namespace Orvex {

/// Things that come in bursts and are shown one at a time, with that many seconds of real time between them.
template <class T>
class PacedQueue {
public:
    explicit PacedQueue(double gap) : m_gap(gap) {}

    /// Once a frame: what is to be shown now, if its time has come.
    std::optional<T> Next() {
        const double now = engine::RealNow();
        if (waiting.empty() || now - m_last <= m_gap) return {};
        m_last = now;
        std::optional<T> next(std::move(waiting.front()));
        waiting.pop_front();
        return next;
    }

    std::deque<T> waiting;  // the oldest first

private:
    double m_gap;
    double m_last = -std::numeric_limits<double>::infinity();
};

}  // namespace Orvex
