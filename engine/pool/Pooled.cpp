/*
 * Readies a pool's copy for its next user. Init records where each part hangs and how it is
 * placed; EndUse frees the copies of pools that hang in it, fetches parts that were moved away,
 * switches the copy off and ends its life. Hooks may run in between and destroy things, so the
 * Refs are tested again after such steps.
 */
#include "engine/pool/Pooled.h"

#include "engine/pool/LifeRef.h"

namespace engine {

namespace {

void GatherGuests(Node& node, std::vector<LifeRef<SceneObject>>& guests) {
    for (Node* child : node.Children()) {
        auto* copy = child->Owner().Get<Pooled>();
        if (copy && copy->IsOut())
            guests.push_back(child->Owner());
        else
            GatherGuests(*child, guests);
    }
}

/// What other users have taken from pools goes on, and returns by itself.
void SetGuestsFree(Node& node) {
    // Gathered before any is moved, because taking a child away changes the lists that the walk
    // goes through.
    std::vector<LifeRef<SceneObject>> guests;
    GatherGuests(node, guests);
    for (auto& guest : guests)
        if (guest) guest->GetNode().SetParent(nullptr);
}

}  // namespace

Pooled::Placement::Placement(Node& node)
    : position(node.AsRect() ? node.AsRect()->AnchoredPosition3D() : node.LocalPosition()),
      rotation(node.LocalRotation()),
      scale(node.LocalScale()) {}

void Pooled::Placement::Apply(Node& node) const {
    node.AsRect() ? node.AsRect()->SetAnchoredPosition3D(position) : node.SetLocalPosition(position);
    node.SetLocalRotation(rotation);
    node.SetLocalScale(scale);
}

void Pooled::Init(Object& pool) {
    m_pool = pool;
    for (Node* node : GetNode().All())
        if (node != &GetNode()) m_parts.push_back({node, node->Parent(), Placement(*node)});
}

void Pooled::BeginUse() {
    // What somebody set off in it since its return isn't the next user's.
    if (m_wasOut) EndLife(Owner());
    m_isOut = m_wasOut = true;
}

bool Pooled::EndUse() {
    m_isOut = false;
    Ref<SceneObject> self = Owner();
    SetGuestsFree(GetNode());
    // Comes before EndLife, which walks down the children and so reaches the parts that were
    // brought back.
    bool isWhole = self && CollectParts();
    if (self) self->SetActive(false);
    if (self) SetGuestsFree(GetNode());  // a hook may just have put one here
    if (self) EndLife(*self);
    return self && isWhole;
}

bool Pooled::CollectParts() {
    for (const Part& part : m_parts) {
        if (!part.node || !part.parent) return false;
        if (part.parent == part.node->Parent()) continue;
        // Guests below the part are freed first, or they would come along into the copy.
        SetGuestsFree(*part.node);
        // The copy itself may hang below its own moved part; fetching the part would then close a
        // loop, so the copy is detached first.
        if (part.node && GetNode().IsBelow(*part.node)) GetNode().SetParent(nullptr);
        if (!part.node || !part.parent) return false;
        part.node->SetParent(part.parent.Get(), false);
        if (part.node) part.placement.Apply(*part.node);
    }
    return true;
}

}  // namespace engine
