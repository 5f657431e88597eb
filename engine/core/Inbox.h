#pragma once

#include <limits>
#include <mutex>
#include <optional>
#include <utility>
#include <vector>

namespace engine {

/// What other threads hand to the main thread, in the order in which it came. The taker sets the pace.
template <class T>
class Inbox {
public:
    /// What comes while `most` items wait is dropped and counted.
    explicit Inbox(size_t most = std::numeric_limits<size_t>::max()) : m_most(most) {}

    /// Any thread.
    void Put(T item) {
        std::lock_guard guard(m_lock);
        if (m_items.size() < m_most)
            m_items.push_back(std::move(item));
        else
            ++m_dropped;
    }
    std::vector<T> TakeAll() {
        std::lock_guard guard(m_lock);
        return std::exchange(m_items, {});
    }
    std::optional<T> TakeFirst() {
        std::lock_guard guard(m_lock);
        if (m_items.empty()) return {};
        std::optional<T> first(std::move(m_items.front()));
        m_items.erase(m_items.begin());
        return first;
    }
    /// How many were dropped since the last call.
    size_t TakeDropped() {
        std::lock_guard guard(m_lock);
        return std::exchange(m_dropped, 0);
    }

private:
    std::mutex m_lock;
    std::vector<T> m_items;  // guarded by m_lock
    size_t m_dropped = 0;    // guarded by m_lock
    const size_t m_most;
};

}  // namespace engine
