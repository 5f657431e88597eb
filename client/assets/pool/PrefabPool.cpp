/*
 * Keeps idle copies of one object and lends them out. Obtaining takes a stored copy or makes new
 * ones, and recycling stores the copy again or destroys it when there is no room. A Pooled
 * component on each copy records its pool and whether it is in use. The maximum limits the stored
 * copies, not those in use.
 */
#include "client/assets/pool/PrefabPool.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

#include "client/core/LogMgr.h"
#include "engine/pool/Pooled.h"

namespace Orvex {

PrefabPoolBase::PrefabPoolBase(Copy objectToCopy, Copy parent, int32_t growth, int32_t availableItemsMaximum)
    : AvailablePrefabCountMaximum(availableItemsMaximum),
      _objectToCopy(objectToCopy),
      _parent(parent),
      _growth(growth) {
    // Checked before any copy exists, since copies are first made when GameObjectPool calls Fill.
    if (growth < 1) throw std::out_of_range("growth must be greater than 0!");
    if (availableItemsMaximum < 0) throw std::out_of_range("availableItemsMaximum must be at least 0!");
}

void PrefabPoolBase::Fill(int32_t initialSize) {
    m_PoolCount = initialSize;
    BatchAllocatePoolItems(initialSize);
}

PrefabPoolBase::Copy PrefabPoolBase::Allocate() {
    // The object to copy may be gone by now; callers must expect an empty result.
    if (!_objectToCopy) return {};
    Copy copy = engine::Instantiate(*_objectToCopy);
    engine::Node& node = copy->GetNode();
    node.SetPosition(engine::Vec3(0));
    node.SetRotation(engine::noRotation);
    OnHandleAllocatePrefab(copy);
    if (_parent) node.SetParent(&_parent->GetNode());
    copy->GetOrAdd<engine::Pooled>().Init(*this);
    return copy;
}

void PrefabPoolBase::BatchAllocatePoolItems(int32_t count) {
    // With a maximum of 10, 8 copies stored and a count of 5, two are made. When the store is full
    // the loop doesn't run.
    for (count = std::min(count, AvailablePrefabCountMaximum - AvailablePrefabCount()); count > 0; --count)
        if (Copy copy = Allocate()) _availableInstances.push_back(copy);
}

PrefabPoolBase::Copy PrefabPoolBase::ObtainPrefabInstance() {
    bool exhausted = _availableInstances.empty();
    Copy copy;
    // A growth of 1 or a maximum of 0 skips the batch, and the single Allocate below serves the
    // request. With a growth of 5 and a maximum of 3, three are made, one is handed out and two
    // stay.
    if (exhausted && _growth != 1 && AvailablePrefabCountMaximum != 0) BatchAllocatePoolItems(_growth);
    if (_availableInstances.empty()) {
        copy = Allocate();
    } else {
        copy = _availableInstances.back();
        _availableInstances.pop_back();
    }
    // Also catches a stored copy that was destroyed in the meantime. It has left the list already,
    // and the counters stay as they were.
    if (!copy) return {};
    if (exhausted) {
        LogMgr::Log("Orvex.GameObjectPool<{0}> was exhausted, with {1} items not yet recycled.  Allocated {2} more.",
                    engine::TypeOf<engine::SceneObject>().name, UnrecycledPrefabCount, _growth);
        m_PoolCount += _growth;
    }
    // The use begins before the hook runs, so the hook gets a copy that is already marked as out.
    copy->Get<engine::Pooled>()->BeginUse();
    OnHandleObtainPrefab(copy);
    ++UnrecycledPrefabCount;
    return copy;
}

void PrefabPoolBase::RecyclePrefabInstance(Copy prefab) {
    if (!prefab) throw std::invalid_argument("Cannot recycle null item!");
    auto* pooled = prefab->Get<engine::Pooled>();
    // An object without Pooled wasn't made by a pool; it is adopted by this one.
    if (!pooled) {
        pooled = &prefab->Add<engine::Pooled>();
        pooled->Init(*this);
    } else if (!pooled->IsOut()) {
        return LogMgr::WarningLog(prefab->Path() + " is in its pool already");
    } else if (pooled->Pool() != this) {
        throw std::invalid_argument(prefab->Path() + " is from another pool");
    }
    bool isWhole = pooled->EndUse();
    // The reference is tested again from here on, since the copy may be destroyed while its use
    // ends.
    if (prefab) OnHandleRecyclePrefab(prefab);
    if (isWhole && prefab && AvailablePrefabCount() < AvailablePrefabCountMaximum) {
        if (_parent) prefab->GetNode().SetParent(&_parent->GetNode());
        _availableInstances.push_back(prefab);
    } else if (prefab) {
        engine::Destroy(*prefab);
    }
    // Adopted objects lower the count without having raised it, which is how it can fall below
    // zero.
    if (--UnrecycledPrefabCount < 0) LogMgr::Log("More items recycled than obtained");
}

void PrefabPoolBase::Clear() {
    // The list is emptied before the first copy is destroyed, so the loop runs over its own list.
    // Copies in use aren't touched and can still be recycled here.
    for (Copy copy : std::exchange(_availableInstances, {}))
        if (copy) engine::Destroy(*copy);
}

GameObjectPool::GameObjectPool(Copy objectToCopy, Copy parent, int32_t initialSize, int32_t growth,
                               int32_t availableItemsMaximum)
    : PrefabPoolBase(objectToCopy, parent, growth, availableItemsMaximum) {
    Fill(initialSize);
}

GameObjectPool::GameObjectPool(engine::AssetPtr<engine::Template> objectToCopy, Copy parent, int32_t initialSize,
                               int32_t growth, int32_t availableItemsMaximum)
    : GameObjectPool(objectToCopy ? Copy(objectToCopy->Root()) : Copy(), parent, initialSize, growth,
                     availableItemsMaximum) {
    // Moved only now, after the delegated constructor has used the root. Holding the template
    // keeps that root alive for later copies.
    m_template = std::move(objectToCopy);
}

}  // namespace Orvex
