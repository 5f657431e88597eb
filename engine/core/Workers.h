#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <thread>
#include <vector>

namespace engine {

/// A few threads for work that needs nothing of the game's state. Work that throws ends the program.
class Workers {
public:
    explicit Workers(size_t count) : m_count(count) {}
    /// Waits for what is running; what hasn't begun is dropped.
    ~Workers();

    /// In the order of asking.
    void Run(std::function<void()> work);
    /// Returns when nothing is left to do.
    void Wait();

private:
    void Work();

    const size_t m_count;
    std::mutex m_lock;
    std::condition_variable m_wake, m_idle;
    std::deque<std::function<void()>> m_waiting;  // guarded by m_lock
    size_t m_unfinished = 0;                      // guarded by m_lock
    bool m_ending = false;                        // guarded by m_lock
    std::vector<std::thread> m_threads;           // since the first work
};

}  // namespace engine
