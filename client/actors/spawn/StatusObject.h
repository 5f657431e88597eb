#pragma once

#include "engine/core/SceneObject.h"

namespace Orvex {

/// A statue: a pedestal and, on it, a player in a pose.
class StatusObject final : public engine::Component {
public:
    void Init(int configId);
    /// In place of the one that stands there.
    void ShowModel(int modelId, int fashionWeapon, int shenbing, int weapon, int wing, int job);

    int ConfigID = 0;
    engine::SceneObject* MdodelGo() const { return m_ModelGo.Get(); }

    static void Describe(engine::TypeBuilder<StatusObject>& type);

private:
    engine::Ref<engine::SceneObject> m_ModelGo;
};

}  // namespace Orvex
