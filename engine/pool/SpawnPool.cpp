/*
 * Hands out copies of templates and takes them back for the next use. Take prefers a waiting copy
 * and has Make build one below an inactive nursery when none is left; Return ends the use, and
 * Keep either parks the copy or destroys it. The Copy component on each object carries its pool
 * and path, so the static calls find the way back from the object alone. ReturnLater queues
 * objects in a world module that returns them at Stage::End.
 */
#include "engine/pool/SpawnPool.h"

#include <algorithm>
#include <utility>

#include "engine/core/Log.h"
#include "engine/core/World.h"
#include "engine/pool/LifeRef.h"
#include "engine/pool/Pooled.h"

namespace engine {

namespace {

/// What is to be returned when the frame ends.
struct Returns final : WorldModule {
    explicit Returns(World& world) {
        world.AddStep(Stage::End, "returns to pools", [this](float) {
            // The list is emptied first, so what is queued during these returns waits for the next
            // run and cannot disturb the loop.
            for (auto& object : std::exchange(waiting, {}))
                if (object) SpawnPool::Return(*object);
        });
    }
    std::vector<LifeRef<SceneObject>> waiting;
};

}  // namespace

class SpawnPool::Copy final : public Pooled {
public:
    std::string path;  // of its sub-pool
};

void SpawnPool::Add(const std::string& path, AssetPtr<Template> original, PoolLimits limits) {
    m_kinds[path] = {std::move(original), limits};
}

SpawnPool::Copy* SpawnPool::Make(const std::string& path, Kind& kind) {
    auto most = static_cast<size_t>(std::max(kind.limits.copies, 0));
    // Copies destroyed elsewhere are swept out only when the limit seems reached: with a limit of
    // 2 and one of two gone, one place is free again.
    if (kind.copies.size() >= most) std::erase_if(kind.copies, [](auto& copy) { return !copy; });
    if (kind.copies.size() >= most) {
        if (!std::exchange(kind.toldLimit, true))
            log::Warning("All " + std::to_string(most) + " copies of " + path + " are in use");
        return nullptr;
    }
    if (!m_nursery) {
        m_nursery = SceneObject::Create("new", &GetNode());
        m_nursery->SetActive(false);
    }
    SceneObject& object = Instantiate(kind.original->Root(), &m_nursery->GetNode());
    kind.copies.push_back(object);
    Copy& copy = object.Add<Copy>();
    copy.Init(*this);
    copy.path = path;
    return &copy;
}

SceneObject* SpawnPool::Take(const std::string& path) {
    auto found = m_kinds.find(path);
    if (found == m_kinds.end()) return nullptr;
    Kind& kind = found->second;
    Copy* copy = nullptr;
    while (!copy && !kind.idle.empty()) {
        SceneObject* idle = kind.idle.back().Get();
        kind.idle.pop_back();
        if (idle) copy = idle->Get<Copy>();
    }
    if (!copy) copy = Make(path, kind);
    if (!copy) return nullptr;
    copy->BeginUse();
    LifeRef<SceneObject> object = copy->Owner();
    auto original = kind.original;  // a hook may clear the pool
    object->GetNode().SetParent(nullptr, false);
    // SetParent may already have run hooks that end the object, hence a fresh check before each
    // step.
    if (object) Pooled::Placement(original->Root().GetNode()).Apply(object->GetNode());
    if (object) object->SetActive(true);
    return object.Get();  // none when one of its own hooks has destroyed or returned it
}

bool SpawnPool::Return(SceneObject& object) {
    Copy* copy = object.Get<Copy>();
    if (!copy || !copy->IsOut()) return false;
    // EndUse may destroy the object; then this reference is empty and it is not destroyed twice.
    Ref<SceneObject> self = object;
    bool isWhole = copy->EndUse();
    auto* pool = static_cast<SpawnPool*>(copy->Pool());
    if (isWhole && pool)
        pool->Keep(*copy);
    else if (self)
        DestroyNow(object);
    return true;
}

void SpawnPool::Keep(Copy& copy) {
    auto found = m_kinds.find(copy.path);
    SceneObject& object = copy.Owner();
    // After a Clear another sub-pool may have the path.
    if (found == m_kinds.end() || static_cast<int>(found->second.idle.size()) >= found->second.limits.idle ||
        std::find(found->second.copies.begin(), found->second.copies.end(), &object) == found->second.copies.end())
        return DestroyNow(object);
    object.GetNode().SetParent(&GetNode());
    found->second.idle.push_back(object);
}

void SpawnPool::ReturnLater(SceneObject& object) {
    if (IsOut(object)) World::Current().Module<Returns>().waiting.emplace_back(object);
}

void SpawnPool::Clear() {
    // DestroyNow can run hooks that call Add or Take; they find an empty pool, not the map being
    // walked.
    auto kinds = std::exchange(m_kinds, {});
    for (auto& [path, kind] : kinds)
        for (Ref<SceneObject>& idle : kind.idle)
            if (idle) DestroyNow(*idle);
    if (m_nursery) DestroyNow(*m_nursery);
}

bool SpawnPool::IsOut(const SceneObject& object) {
    Copy* copy = object.Get<Copy>();
    return copy && copy->IsOut();
}

}  // namespace engine
