#pragma once

#include "client/actors/entity/CEntity.h"

namespace Orvex {

/// A trap on the ground; some are hidden until they are triggered.
class CTrapObject final : public CEntity {
public:
    /// For a hidden one, whose model that is.
    void InitTrap(engine::SceneObject& obj, Vec3 pos);
    void OnTrigger();
    void RecycleObj() override;

    static void Describe(engine::TypeBuilder<CTrapObject>& type);

private:
    engine::Ref<engine::SceneObject> m_trap;
};

}  // namespace Orvex
