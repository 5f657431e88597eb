#pragma once

#include <vector>

#include "engine/core/SceneObject.h"

namespace Orvex {

/// Shows one of several objects.
class RoleAniCtrl final : public engine::Component {
public:
    /// The last one that was made.
    static engine::Ref<RoleAniCtrl> Instance() { return instance; }

    /// The default one for an index without an object.
    void ShowAnimation(int index);

    std::vector<engine::Ref<engine::SceneObject>> mAnimationGo;
    engine::Ref<engine::SceneObject> mDefaultGo;

    void OnCreated() override { instance = this; }
    static void Describe(engine::TypeBuilder<RoleAniCtrl>& type);

private:
    void SetShown(bool shown);

    inline static engine::Ref<RoleAniCtrl> instance;
    int mCurIndex = -1;  // -1: the default one
};

}  // namespace Orvex
