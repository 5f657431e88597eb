#pragma once

#include <cstdint>
#include <functional>
#include <stdexcept>
#include <type_traits>

namespace engine {

class Object;

/// Where an object is entered in the table of living objects, and which of the slot's lives it is. Slot 0 is nobody's.
struct ObjectId {
    uint32_t slot = 0;
    uint32_t generation = 0;
    bool operator==(const ObjectId&) const = default;
};

/// Thrown by `->` and `*` of an empty reference. The guard around each hook and each message logs it.
struct EmptyReference : std::runtime_error {
    explicit EmptyReference(bool wasSet);
    const bool wasSet;  // the object is gone; else the reference never had one
};

namespace detail {
struct Slot {
    Object* object;
    uint32_t generation;
    uint32_t life;  // goes up when a pool takes the object back: a LifeRef compares it
};
// All zero at first; memory that no object has used costs nothing. It never moves: other threads may use a reference
// while objects come and go, as long as its own lives.
constexpr uint32_t mostObjects = 1 << 22;
extern Slot slots[mostObjects];
[[noreturn]] void ThrowEmpty(bool wasSet);
}  // namespace detail

/// Null when the object is gone.
inline Object* Find(ObjectId id) {
    const detail::Slot& slot = detail::slots[id.slot];
    return slot.generation == id.generation ? slot.object : nullptr;
}

/// Base of all that can be referred to and destroyed: scene objects, nodes, components. Main thread only.
class Object {
public:
    Object();
    virtual ~Object();
    Object(const Object&) = delete;
    Object& operator=(const Object&) = delete;

    ObjectId Id() const { return m_id; }
    /// Never given twice in a run.
    int32_t InstanceId() const { return m_instanceId; }

protected:
    /// From now on every reference to this object reads as empty.
    void EmptyReferences();

private:
    ObjectId m_id;
    int32_t m_instanceId;
};

/// Holds something that may be destroyed: reads as empty from the moment it is gone.
template <class T>
class Ref {
public:
    Ref() = default;
    Ref(std::nullptr_t) {}
    Ref(T* object) : m_id(object ? object->Id() : ObjectId{}) {}
    Ref(T& object) : m_id(object.Id()) {}
    template <class U>
        requires(!std::is_same_v<U, T> && std::is_convertible_v<U*, T*>)
    Ref(const Ref<U>& other) : m_id(other.Id()) {}

    /// For an object of a type that isn't complete here.
    static Ref FromId(ObjectId id) {
        Ref ref;
        ref.m_id = id;
        return ref;
    }

    T* Get() const { return static_cast<T*>(Find(m_id)); }
    T* operator->() const {
        Object* object = Find(m_id);
        if (!object) [[unlikely]]
            detail::ThrowEmpty(WasSet());
        return static_cast<T*>(object);
    }
    T& operator*() const { return *operator->(); }
    explicit operator bool() const { return Find(m_id) != nullptr; }

    /// True for a reference that was given an object, even when that object is gone by now.
    bool WasSet() const { return m_id.slot != 0; }
    ObjectId Id() const { return m_id; }

    bool operator==(const Ref& other) const { return m_id == other.m_id; }
    bool operator==(const T* other) const { return Get() == other; }
    bool operator==(std::nullptr_t) const { return !*this; }

private:
    ObjectId m_id;
};

}  // namespace engine

template <>
struct std::hash<engine::ObjectId> {
    size_t operator()(engine::ObjectId id) const noexcept {
        return std::hash<uint64_t>()(uint64_t{id.generation} << 32 | id.slot);
    }
};
template <class T>
struct std::hash<engine::Ref<T>> {
    size_t operator()(const engine::Ref<T>& ref) const noexcept { return std::hash<engine::ObjectId>()(ref.Id()); }
};
