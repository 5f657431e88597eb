#pragma once

#include "client/actors/entity/CEntity.h"

namespace Orvex {

enum class CampType : int { NONE, ME, FRIEND, ENEMY, NEUTRAL };

/// Shows on the ground whose side an area belongs to.
class CCampObject final : public CEntity {
public:
    void ChangeType(CampType type) { m_CampType = type; }
    void RecycleObj() override;

    CampType m_CampType = CampType::NONE;
    Vec3 m_EffectSize{1};

    static void Describe(engine::TypeBuilder<CCampObject>& type);
};

}  // namespace Orvex
