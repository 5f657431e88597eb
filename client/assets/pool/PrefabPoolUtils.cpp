#include "client/assets/pool/PrefabPoolUtils.h"

#include "engine/render/Renderer.h"

namespace Orvex {

void PrefabPoolUtils::AddChild(engine::SceneObject* parent, engine::SceneObject& child) {
    child.GetNode().SetParent(parent ? &parent->GetNode() : nullptr);
    ResetTransform(child.GetNode());
    if (parent) child.layer = parent->layer;
}

void RenderQueueUtil::ChangeAllChild(int rg, engine::SceneObject& t) {
    if (auto* renderer = t.Get<engine::Renderer>())
        if (auto material = renderer->GetMaterial()) material->SetQueue(rg);
    for (engine::Node* child : t.GetNode().Children()) ChangeAllChild(rg, child->Owner());
}

}  // namespace Orvex
