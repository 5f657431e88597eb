#pragma once

#include "client/actors/entity/CEntity.h"

namespace Orvex {

/// A trap on the ground. A hidden one warns first, and shows itself two seconds later or when the server says that it
/// has snapped.
class CTrapObject final : public CEntity {
public:
    void Init(int resID, int configID, int64_t ServerID, const std::string& strEnterAction, bool isNpc,
              bool isSimple) override;
    /// For a hidden one: its model, and where it lies.
    void InitTrap(engine::SceneObject& obj, Vec3 pos);
    void OnTrigger();
    void RecycleObj() override;

    static void Describe(engine::TypeBuilder<CTrapObject>& type);

private:
    engine::LifeRef<engine::SceneObject> m_WarningefxObj, m_trap;
};

}  // namespace Orvex
