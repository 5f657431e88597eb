/*
 * Runs queued work on a fixed number of threads, which the first Run starts. Wait goes by the
 * count of unfinished pieces, since an empty queue may still leave some running.
 */
#include "engine/core/Workers.h"

namespace engine {

Workers::~Workers() {
    {
        std::lock_guard guard(m_lock);
        m_ending = true;
        m_waiting.clear();
    }
    m_wake.notify_all();
    for (std::thread& thread : m_threads) thread.join();
}

void Workers::Run(std::function<void()> work) {
    {
        std::lock_guard guard(m_lock);
        m_waiting.push_back(std::move(work));
        ++m_unfinished;
    }
    m_wake.notify_one();
    while (m_threads.size() < m_count) m_threads.emplace_back([this] { Work(); });
}

void Workers::Work() {
    for (;;) {
        std::function<void()> work;
        {
            std::unique_lock lock(m_lock);
            m_wake.wait(lock, [this] { return m_ending || !m_waiting.empty(); });
            if (m_ending) return;
            work = std::move(m_waiting.front());
            m_waiting.pop_front();
        }
        // Called without the lock, so others can queue and take work meanwhile.
        work();
        // Frees what the work captured before it counts as done for Wait.
        work = nullptr;
        std::lock_guard guard(m_lock);
        if (--m_unfinished == 0) m_idle.notify_all();
    }
}

void Workers::Wait() {
    std::unique_lock lock(m_lock);
    m_idle.wait(lock, [this] { return m_unfinished == 0; });
}

}  // namespace engine
