#pragma once

#include <algorithm>
#include <unordered_map>
#include <vector>

#include "client/actors/entity/CEntity.h"

namespace Orvex {

/// Entities in the order in which they were added, each once, and found by their ids, which stay as they are meanwhile.
/// Ids aren't unique: of two with the same one the first is found. Owns nothing.
template <class T>
class EntityList {
public:
    using Items = std::vector<engine::LifeRef<T>>;

    /// Also those whose life is over, which read as empty, until they are removed.
    const Items& All() const { return m_items; }

    bool Add(T& entity) {
        if (std::find(m_items.begin(), m_items.end(), &entity) != m_items.end()) return false;
        m_items.push_back(entity);
        // One whose life is over has given its id free.
        auto enter = [&](auto& index, auto id) {
            auto& first = index[id];
            if (!first) first = entity;
        };
        enter(m_byServer, entity.serverID);
        enter(m_byEntity, entity.m_nEntity);
        return true;
    }
    T* ByServerID(int64_t id) const { return Find(m_byServer, id, &T::serverID); }
    T* ByEntityID(int id) const { return Find(m_byEntity, id, &T::m_nEntity); }
    T* ByConfigID(int id) const {
        return First([id](const T& entity) { return entity.m_ConfigID == id; });
    }
    template <class Test>
    T* First(Test test) const {
        for (const auto& item : m_items)
            if (T* entity = item.Get(); entity && test(*entity)) return entity;
        return nullptr;
    }

    /// False for none.
    bool Remove(T* entity) {
        if (!entity) return false;
        std::erase_if(m_items, [entity](const auto& item) { return !item || item == entity; });
        Release(m_byServer, entity->serverID, &T::serverID);
        Release(m_byEntity, entity->m_nEntity, &T::m_nEntity);
        return true;
    }
    void Clear() { *this = {}; }

private:
    template <class Id>
    using Index = std::unordered_map<Id, engine::LifeRef<T>>;

    template <class Id, class Member>
    T* Find(const Index<Id>& index, Id id, Member member) const {
        auto found = index.find(id);
        if (found == index.end()) return nullptr;
        T* entity = found->second.Get();
        return entity ? entity : First([&](const T& other) { return other.*member == id; });
    }
    // The next one with that id takes its place.
    template <class Id, class Member>
    void Release(Index<Id>& index, Id id, Member member) {
        T* next = First([&](const T& other) { return other.*member == id; });
        if (next)
            index[id] = next;
        else
            index.erase(id);
    }

    Items m_items;
    Index<int64_t> m_byServer;
    Index<int> m_byEntity;
};

}  // namespace Orvex
