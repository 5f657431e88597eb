/*
 * Shows a name over an object of the scene: Init sets the text and picks the node to follow, and
 * each FollowStep moves the plate to where the main camera sees that node.
 */
#include "client/ui/hud/CollectionInfo.h"

#include "client/actors/spawn/CCollectionObject.h"
#include "client/core/LogMgr.h"
#include "client/ui/OverScene.h"
#include "engine/core/Describe.h"

namespace Orvex {

void CollectionInfo::Init(engine::SceneObject* owner) {
    auto* thing = owner ? owner->Get<CCollectionObject>() : nullptr;
    // A null owner also passes here; the other Init returns for it at once.
    Init(owner, thing ? thing->Name() : "test");
}

void CollectionInfo::Init(engine::SceneObject* owner, const std::string& name) {
    if (!owner) return;
    SetBindNode(owner, "E_top");
    if (NameText) NameText->text = name;
}

void CollectionInfo::SetBindNode(engine::SceneObject* owner, const std::string& name) {
    if (!owner) return;
    engine::Node* child = owner->GetNode().DeepFindChild(name);
    if (!child) LogMgr::LogWarning("{0} has no child {1}. Use self instead.", owner->Name(), name);
    BindNode = child ? child : &owner->GetNode();
    // Places the plate now, so that it doesn't wait at its old position for the next step.
    FollowStep();
}

void CollectionInfo::FollowStep() {
    if (BindNode) PlaceOverScene(GetNode(), BindNode->Position());
}

void CollectionInfo::Describe(engine::TypeBuilder<CollectionInfo>& type) {
    using engine::Overload;
    type.Field<&CollectionInfo::NameText>()
        .Field<&CollectionInfo::NameRT>()
        .Method<Overload<engine::SceneObject*>(&CollectionInfo::Init)>()
        .Method<Overload<engine::SceneObject*, const std::string&>(&CollectionInfo::Init)>()
        .Method<&CollectionInfo::SetBindNode>();
}

}  // namespace Orvex
