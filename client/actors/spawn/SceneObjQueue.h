/*
 * Pairs a list, which keeps the order, with a hash map from each ID to its place in the list, so
 * finding and removing need no walk. Both must always hold the same objects, so every change
 * touches both.
 */
#pragma once

#include <algorithm>
#include <list>
#include <memory>
#include <unordered_map>

#include "client/world/SceneObj.h"

namespace Orvex {

using SceneObjPtr = std::shared_ptr<SceneObj>;

/// Objects that wait to be loaded, in the order of their arrival, each id once.
class SceneObjQueue {
public:
    void Add(SceneObjPtr object) {
        const int64_t id = object->ObjGuid;
        // An object that comes again loses its old place: adding 7, 8, 7 leaves 8, 7.
        Remove(id);
        m_byId[id] = m_order.insert(m_order.end(), std::move(object));
    }
    /// Null without one.
    SceneObj* Find(int64_t id) const {
        auto found = m_byId.find(id);
        return found == m_byId.end() ? nullptr : found->second->get();
    }
    void Remove(int64_t id) {
        auto found = m_byId.find(id);
        if (found == m_byId.end()) return;
        m_order.erase(found->second);
        m_byId.erase(found);
    }
    SceneObjPtr TakeFirst() {
        // The queue must not be empty. This copy keeps the object alive once Remove has dropped
        // the list's own pointer.
        SceneObjPtr first = m_order.front();
        Remove(first->ObjGuid);
        return first;
    }
    bool IsEmpty() const { return m_order.empty(); }
    int Count(uint8_t type) const {
        return static_cast<int>(
            std::ranges::count_if(m_order, [type](const SceneObjPtr& object) { return object->ObjType == type; }));
    }
    void Clear() {
        m_order.clear();
        m_byId.clear();
    }

private:
    std::list<SceneObjPtr> m_order;
    // List iterators stay valid while other elements come and go, so they can be stored.
    std::unordered_map<int64_t, std::list<SceneObjPtr>::iterator> m_byId;
};

}  // namespace Orvex
