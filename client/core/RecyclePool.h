#pragma once

#include <algorithm>
#include <functional>
#include <memory>
#include <vector>

#include "engine/core/Any.h"

namespace Orvex {

/// What a RecyclePool hands out and takes back.
class IRecyclable {
public:
    virtual ~IRecyclable() = default;
    /// Once, when the pool makes the object.
    virtual void OnCreate() = 0;
    /// Each time it is handed out.
    virtual void OnUse(const engine::Any& data) = 0;
    virtual void OnRecycle() = 0;
    /// The pool drops it.
    virtual void OnRelease() = 0;
};

/// Base of pooled objects that need few of the calls.
class RecycleObject : public IRecyclable {
public:
    void OnCreate() override {}
    void OnUse(const engine::Any&) override {}
    void OnRecycle() override {}
    void OnRelease() override {}
};

/// A small stack of reusable plain objects. Not thread-safe: callers lock.
template <class T>
class RecyclePool {
public:
    using Pointer = std::shared_ptr<T>;
    using NewFunction = std::function<Pointer()>;

    explicit RecyclePool(int size, NewFunction newfun = {})
        : m_NewFunction(std::move(newfun)), m_Size(std::max(size, 0)) {
        m_CacheObjects.reserve(static_cast<size_t>(std::min(m_Size, 64)));
    }

    /// An idle object or a new one.
    Pointer Get(const engine::Any& data = {}) {
        Pointer object;
        if (m_CacheObjects.empty()) {
            object = m_NewFunction ? m_NewFunction() : std::make_shared<T>();
            if (!object) return nullptr;
            object->OnCreate();
        } else {
            object = std::move(m_CacheObjects.back());
            m_CacheObjects.pop_back();
        }
        object->OnUse(data);
        return object;
    }

    /// Takes it back. None, and one that is back already, are ignored.
    void Cache(const Pointer& object) {
        if (!object || std::find(m_CacheObjects.begin(), m_CacheObjects.end(), object) != m_CacheObjects.end()) return;
        object->OnRecycle();
        if (Count() < m_Size)
            m_CacheObjects.push_back(object);
        else
            object->OnRelease();
    }

    void Clear() {
        while (!m_CacheObjects.empty()) Drop();
    }
    int Count() const { return static_cast<int>(m_CacheObjects.size()); }
    int Size() const { return m_Size; }
    /// Releases what is more than that.
    void SetSize(int size) {
        m_Size = std::max(size, 0);
        while (Count() > m_Size) Drop();
    }

private:
    void Drop() {
        Pointer object = std::move(m_CacheObjects.back());
        m_CacheObjects.pop_back();
        object->OnRelease();
    }

    NewFunction m_NewFunction;
    std::vector<Pointer> m_CacheObjects;
    int m_Size;
};

}  // namespace Orvex
