/*
 * An entity with one side and the effect that shows it; the two change together in ChangeType.
 */
#pragma once

#include "client/actors/entity/CEntity.h"

namespace Orvex {

enum class CampType : int { NONE, ME, FRIEND, ENEMY, NEUTRAL };

/// Shows on the ground whose side an area belongs to.
class CCampObject final : public CEntity {
public:
    void Init(int resID, int configID, int64_t ServerID, const std::string& strEnterAction, bool isNpc,
              bool isSimple) override;
    void ChangeType(CampType type);
    void RecycleObj() override;

    CampType CampObjType() const { return m_CampType; }
    engine::SceneObject* CampEffect() const { return m_CampEffect.Get(); }
    // Just x and y count, and they are read when ChangeType hangs an effect; a later change
    // doesn't resize one already shown.
    Vec3 m_EffectSize{1};

    static void Describe(engine::TypeBuilder<CCampObject>& type);

private:
    CampType m_CampType = CampType::NONE;
    engine::LifeRef<engine::SceneObject> m_CampEffect;
};

}  // namespace Orvex
