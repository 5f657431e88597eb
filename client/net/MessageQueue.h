/*
 * Guards a queue and a pool with a mutex each. Messages leave the queue in the order in which they
 * were added, and Add wakes one thread that waits in TakeFirst.
 */
#pragma once

#include <chrono>
#include <condition_variable>
#include <deque>
#include <mutex>

#include "client/core/RecyclePool.h"

namespace Orvex {

/// Hands messages from one thread to another.
template <class T>
class MessageQueue {
public:
    using Pointer = std::shared_ptr<T>;

    void Add(Pointer message) {
        {
            std::lock_guard guard(m_lock);
            m_messages.push_back(std::move(message));
        }
        // Notifies after the lock is released, so that the woken thread need not wait for it.
        m_added.notify_one();
    }
    /// Null when there is none within that time.
    Pointer TakeFirst(std::chrono::milliseconds patience = {}) {
        std::unique_lock guard(m_lock);
        // Without patience it does not wait at all. The queue is tested again below, since
        // wait_for also returns when the time is up.
        if (m_messages.empty() && patience.count() > 0) m_added.wait_for(guard, patience);
        if (m_messages.empty()) return nullptr;
        Pointer first = std::move(m_messages.front());
        m_messages.pop_front();
        return first;
    }
    void Clear() {
        std::lock_guard guard(m_lock);
        m_messages.clear();
    }
    // Another thread may change the answer as soon as the lock is released, so a taker still has
    // to test for null.
    bool IsEmpty() const {
        std::lock_guard guard(m_lock);
        return m_messages.empty();
    }

private:
    // Mutable, because IsEmpty is const and locks it.
    mutable std::mutex m_lock;
    std::condition_variable m_added;
    std::deque<Pointer> m_messages;  // guarded by m_lock
};

/// A RecyclePool for several threads.
template <class T>
class SharedPool {
public:
    explicit SharedPool(int size) : m_pool(size) {}

    std::shared_ptr<T> Get() {
        std::lock_guard guard(m_lock);
        return m_pool.Get();
    }
    void Cache(const std::shared_ptr<T>& object) {
        std::lock_guard guard(m_lock);
        m_pool.Cache(object);
    }

private:
    std::mutex m_lock;
    RecyclePool<T> m_pool;  // guarded by m_lock
};

}  // namespace Orvex
