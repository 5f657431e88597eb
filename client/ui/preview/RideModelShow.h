#pragma once

#include "engine/core/Component.h"
#include "engine/core/SceneObject.h"
#include "engine/render/Camera.h"

namespace Orvex {

/// A mount as panels show it. On the rig's template; the rig stays all run.
class RideModelShow final : public engine::Component {
public:
    inline static const std::string PrefabPath = "UI/Prefabs/Ride/RideModelShow";

    inline static engine::Ref<RideModelShow> CurModeShow;

    /// By the row of the mount or of its skin.
    static void ShowRideModel(int skin);
    static void HideRideModel();
    static void ShowEnterAnimation();
    /// Not while it still appears.
    static void ShowHorseActionAnimation();
    static void Rotate(engine::Vec3 degrees);

    void ShowModel(int skin);
    /// Where the row of its model has it.
    void SetCfgPosition();
    engine::SceneObject* GetHorseModel() const { return mRide.Get(); }

    engine::Ref<engine::Camera> mCarmera;
    engine::Ref<engine::Node> ModelParent;  // a drag turns it

    void FrameStep() override;
    static void Describe(engine::TypeBuilder<RideModelShow>& type);

private:
    static void Act(const std::string& name);

    inline static const std::string mStandActionName = "stand", mIdleActionName = "idle", mEnterActionName = "enter001";

    int mCurID = 0;
    engine::Ref<engine::SceneObject> mRide;
    bool bFinishReturn = false;  // it stands again once its clip has ended
};

}  // namespace Orvex
