#pragma once

#include <functional>
#include <vector>

#include "client/world/camera/ICameraBase.h"
#include "engine/math/Curve.h"

namespace Orvex {

/// A spot of an explosion field: shows its effect while the local player stands
/// in its volume.
class ExplosionNode final : public engine::Component {
public:
    /// The callbacks are told the index and, for entries, how long the effect
    /// takes.
    void Init(int index, std::function<void(int, float)> enter, std::function<void(int)> exit);

    void OnTriggerEnter(engine::Collider& other) override;
    void OnTriggerLeave(engine::Collider& other) override;
    static void Describe(engine::TypeBuilder<ExplosionNode>& type);

private:
    static bool IsPositiveCollider(const engine::Collider& collider);

    engine::Ref<engine::SceneObject> mEffectGo;
    int mIndex = 0;
    std::function<void(int, float)> mEnterCallback;
    std::function<void(int)> mExitCallback;
    float mDuration = 0;
};

/// A field of explosions, one for each child. The camera bobs with them while
/// the local player is inside.
class ExplosionMgr final : public engine::Component {
public:
    void EnterNode(int index, float time);
    void ExitNode(int index);
    void DoShake();
    void EndShake();

    void OnCreated() override;
    void LateStep() override;
    void OnDisabled() override;
    static void Describe(engine::TypeBuilder<ExplosionMgr>& type);

private:
    engine::Curve mAniCurve;  // height over seconds
    float Delay = 0.3f;       // from the entry to the first bob
    BorrowedCamera mCameraBase;
    double mStartAniTime = 0;
    int mEnterIndex = -1;
    float mDuration = 0;  // from bob to bob
};

}  // namespace Orvex
