#pragma once

#include <string>
#include <vector>

#include "client/ui/preview/RolePoses.h"
#include "engine/core/Component.h"
#include "engine/core/SceneObject.h"

namespace Orvex {

/// A role on a panel's element, on a rig of its own. A tap lets it pose, a drag turns it.
class RoleDrag final : public engine::Component {
public:
    std::string modelParentPath;  // the rig's template
    engine::Ref<engine::SceneObject> CameraObj, modelParent;

    void LoadParent();
    void SetModel(int CreatureDisplayId);
    /// Not before the last pose is over.
    void OnClick();
    void OnDrag(engine::Vec2 delta);
    /// Whether a clip of the model has that in its name.
    bool findAction(const std::string& actionName) const;

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;
    static void Describe(engine::TypeBuilder<RoleDrag>& type);

private:
    static constexpr const char* mStandActionName = "standby";

    engine::Ref<engine::SceneObject> mRoleModel;
    std::vector<std::string> mAnimationClips;  // their names
    RolePoses m_poses{.actionNames = {"skill003", "skill001", "skill002"}, .stand = mStandActionName};
    int preCreatureDisplayId = 0;
};

}  // namespace Orvex
