#pragma once

#include <cstdint>
#include <limits>
#include <vector>

#include "engine/core/SceneObject.h"
#include "engine/core/Tree.h"

namespace Orvex {

/// Copies of one template that are used again: a few made ahead, the most recently returned one first. What a copy does
/// at its turns is for the derived class to say.
class PrefabPoolBase : public engine::Object {
public:
    using Copy = engine::Ref<engine::SceneObject>;

    /// None when the template is gone, or the copy was destroyed while it lay here.
    Copy ObtainPrefabInstance();
    /// All that its user has set off in the copy ends. Beyond the maximum it is destroyed at the frame's end. A second
    /// return is refused. Throws std::invalid_argument for none, and for a copy of another pool.
    void RecyclePrefabInstance(Copy prefab);

    /// Destroys the copies that lie here.
    void Clear();

    int32_t AvailablePrefabCount() const { return static_cast<int32_t>(_availableInstances.size()); }
    /// Initial size plus all growth.
    int32_t GetPoolCount() const { return m_PoolCount; }

    int32_t UnrecycledPrefabCount = 0;  // handed out and not yet back
    int32_t AvailablePrefabCountMaximum;

protected:
    /// `growth` copies are made whenever none is left. Throws std::out_of_range for a growth below 1 or a maximum below
    /// 0.
    PrefabPoolBase(Copy objectToCopy, Copy parent, int32_t growth, int32_t availableItemsMaximum);
    void Fill(int32_t initialSize);

    virtual void OnHandleAllocatePrefab(Copy) {}
    virtual void OnHandleObtainPrefab(Copy) {}
    virtual void OnHandleRecyclePrefab(Copy) {}

private:
    Copy Allocate();
    void BatchAllocatePoolItems(int32_t count);

    std::vector<Copy> _availableInstances;
    Copy _objectToCopy, _parent;
    int32_t _growth;
    int32_t m_PoolCount = 0;
};

/// A pool whose copies are active while they are in use.
class GameObjectPool final : public PrefabPoolBase {
public:
    static constexpr int32_t noMaximum = std::numeric_limits<int32_t>::max();

    GameObjectPool(Copy objectToCopy, Copy parent, int32_t initialSize = 0, int32_t growth = 1,
                   int32_t availableItemsMaximum = noMaximum);
    /// Holds the template for as long as the pool lives.
    GameObjectPool(engine::AssetPtr<engine::Template> objectToCopy, Copy parent, int32_t initialSize = 0,
                   int32_t growth = 1, int32_t availableItemsMaximum = noMaximum);

private:
    void OnHandleAllocatePrefab(Copy prefab) override { prefab->SetActive(false); }
    void OnHandleObtainPrefab(Copy prefab) override { prefab->SetActive(true); }
    void OnHandleRecyclePrefab(Copy prefab) override { prefab->SetActive(false); }

    engine::AssetPtr<engine::Template> m_template;
};

}  // namespace Orvex
