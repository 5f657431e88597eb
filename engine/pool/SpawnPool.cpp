#include "engine/pool/SpawnPool.h"

#include <algorithm>
#include <utility>

#include "engine/core/Describe.h"
#include "engine/core/Log.h"
#include "engine/core/World.h"

namespace engine {

namespace {

struct Placement {
    explicit Placement(Node& node)
        : isRect(node.AsRect()),
          position(isRect ? node.AsRect()->AnchoredPosition3D() : node.LocalPosition()),
          rotation(node.LocalRotation()),
          scale(node.LocalScale()) {}

    void Apply(Node& node) const {
        isRect ? node.AsRect()->SetAnchoredPosition3D(position) : node.SetLocalPosition(position);
        node.SetLocalRotation(rotation);
        node.SetLocalScale(scale);
    }

    bool isRect;
    Vec3 position;
    Quat rotation;
    Vec3 scale;
};

void CancelCallsBelow(Node& node) {
    for (Component* component : node.Owner().Components()) component->CancelCalls();
    for (Node* child : node.Children()) CancelCallsBelow(*child);
}

/// What is to be returned when the frame ends.
struct Returns final : WorldModule {
    explicit Returns(World& world) {
        world.AddStep(Stage::End, "returns to pools", [this](float) {
            for (auto& [object, life] : std::exchange(waiting, {}))
                if (object && SpawnPool::LifeOf(*object) == life) SpawnPool::Return(*object);
        });
    }
    std::vector<std::pair<Ref<SceneObject>, int>> waiting;
};

}  // namespace

/// On each copy of a pool: where it belongs, and how it was made.
class SpawnPool::Copy final : public Component {
public:
    Ref<SpawnPool> pool;
    std::string path;
    int life = 0;
    bool isOut = false;

    void RememberParts() {
        for (Node* node : GetNode().All())
            if (node != &GetNode()) m_parts.push_back({node, node->Parent(), Placement(*node)});
    }
    /// False when a part is lost.
    bool CollectParts() const {
        for (const Part& part : m_parts) {
            if (!part.node || !part.parent) return false;
            if (part.parent == part.node->Parent()) continue;
            part.node->SetParent(part.parent.Get(), false);
            part.placement.Apply(*part.node);
        }
        return true;
    }

private:
    struct Part {
        Ref<Node> node, parent;
        Placement placement;
    };
    std::vector<Part> m_parts;
};

void SpawnPool::Add(const std::string& path, AssetPtr<Template> original, PoolLimits limits) {
    m_kinds[path] = {std::move(original), limits};
}

SpawnPool::Copy* SpawnPool::Make(const std::string& path, Kind& kind) {
    auto most = static_cast<size_t>(std::max(kind.limits.copies, 0));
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
    copy.pool = this;
    copy.path = path;
    copy.RememberParts();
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
    copy->isOut = true;
    ++copy->life;
    Ref<SceneObject> object = copy->Owner();
    Placement placement(kind.original->Root().GetNode());
    object->GetNode().SetParent(nullptr, false);
    if (object) placement.Apply(object->GetNode());
    if (object) object->SetActive(true);
    // One of its own hooks may have destroyed or returned it.
    return object && copy->isOut ? object.Get() : nullptr;
}

bool SpawnPool::Return(SceneObject& object) {
    Copy* copy = object.Get<Copy>();
    if (!copy || !copy->isOut) return false;
    copy->isOut = false;
    Ref<SceneObject> self = object;
    bool isWhole = copy->CollectParts();
    object.SetActive(false);
    if (!self) return true;
    CancelCallsBelow(object.GetNode());
    if (copy->pool && isWhole)
        copy->pool->Keep(*copy);
    else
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
    if (IsOut(object)) World::Current().Module<Returns>().waiting.emplace_back(object, LifeOf(object));
}

void SpawnPool::Clear() {
    auto kinds = std::exchange(m_kinds, {});
    for (auto& [path, kind] : kinds)
        for (Ref<SceneObject>& idle : kind.idle)
            if (idle) DestroyNow(*idle);
    if (m_nursery) DestroyNow(*m_nursery);
}

bool SpawnPool::IsOut(const SceneObject& object) {
    Copy* copy = object.Get<Copy>();
    return copy && copy->isOut;
}

int SpawnPool::LifeOf(const SceneObject& object) {
    Copy* copy = object.Get<Copy>();
    return copy ? copy->life : 0;
}

void SpawnPool::Describe(TypeBuilder<SpawnPool>& type) { type.Name("SpawnPool").Base<Component>(); }

}  // namespace engine
