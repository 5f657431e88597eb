#pragma once

#include "engine/core/Component.h"
#include "engine/core/SceneObject.h"
#include "engine/core/WorldValue.h"

namespace Orvex {

/// The other role that the player looks at, as OtherPlayerData has it. On the rig's template; the rig stays all run.
class OtherPlayerModelShow final : public engine::Component {
public:
    inline static const std::string PrefabPath = "UI/Prefabs/RoleInfo/OtherPlayerModelShow";

    inline static engine::Ref<OtherPlayerModelShow> CurModeShow;
    inline static engine::WorldValue<engine::Quat> DefaultRotate = engine::noRotation;  // of ModelParent

    static void ShowOtherPlayerModel();
    static void HideModel();
    static void Rotate(engine::Vec3 degrees);

    /// Makes the model anew.
    void ShowModel();

    engine::Ref<engine::Node> ModelParent;  // a drag turns it

    static void Describe(engine::TypeBuilder<OtherPlayerModelShow>& type);

private:
    engine::Ref<engine::SceneObject> mPlayerObject;
};

}  // namespace Orvex
