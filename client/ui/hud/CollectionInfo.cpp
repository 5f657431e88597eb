#include "client/ui/hud/CollectionInfo.h"

#include "client/core/LogMgr.h"
#include "client/ui/OverScene.h"
#include "engine/core/Describe.h"

namespace Orvex {

void CollectionInfo::Init(engine::SceneObject& owner, const std::string& name) {
    constexpr const char* top = "E_top";
    engine::Node* child = owner.GetNode().DeepFindChild(top);
    if (!child) LogMgr::LogWarning("{0} has no child {1}. Use self instead.", owner.Name(), top);
    BindNode = child ? child : &owner.GetNode();
    if (NameText) NameText->text = name;
    FollowStep();
}

void CollectionInfo::FollowStep() {
    if (BindNode) PlaceOverScene(GetNode(), BindNode->Position());
}

void CollectionInfo::Describe(engine::TypeBuilder<CollectionInfo>& type) {
    type.Field<&CollectionInfo::NameText>().Field<&CollectionInfo::NameRT>().Method<&CollectionInfo::Init>();
}

}  // namespace Orvex
