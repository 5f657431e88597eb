/*
 * Marks an area with a coloured effect for the side it belongs to. Init starts without a side,
 * ChangeType swaps the effect when the side changes, and RecycleObj takes it off before the object
 * is destroyed.
 */
#include "client/actors/spawn/CCampObject.h"

#include "client/actors/HungEffect.h"
#include "engine/core/Describe.h"

namespace Orvex {

namespace {

constexpr const char* effect_mine = "Effect/scence/sf_effect/xianzhi_lv";
constexpr const char* effect_enmy = "Effect/scence/sf_effect/xianzhi_hong";

}  // namespace

void CCampObject::Init(int resID, int configID, int64_t ServerID, const std::string& strEnterAction, bool,
                       bool isSimple) {
    m_shadowType = 0;
    CEntity::Init(resID, configID, ServerID, strEnterAction, false, isSimple);
    // Back to NONE, so that the next ChangeType to a real side isn't taken for no change.
    m_CampType = CampType::NONE;
}

void CCampObject::ChangeType(CampType type) {
    // Asking for the present side again keeps the running effect.
    if (type == m_CampType) return;
    TakeEffectOff(m_CampEffect);
    m_CampType = type;
    const bool isFriend = type == CampType::ME || type == CampType::FRIEND;
    // ME and FRIEND look the same; for NONE and NEUTRAL nothing new is hung.
    if (isFriend || type == CampType::ENEMY) m_CampEffect = HangEffect(isFriend ? effect_mine : effect_enmy, GetNode());
    if (!m_CampEffect) return;
    m_CampEffect->GetNode().SetLocalEuler({-90, 0, 90});
    m_CampEffect->GetNode().SetLocalScale({m_EffectSize.x, m_EffectSize.y, 1});
}

void CCampObject::RecycleObj() {
    TakeEffectOff(m_CampEffect);
    engine::Destroy(Owner());
}

void CCampObject::Describe(engine::TypeBuilder<CCampObject>& type) {
    type.Base<CEntity>()
        .Method<&CCampObject::ChangeType>()
        .Property<&CCampObject::CampObjType>()
        .Property<&CCampObject::CampEffect>()
        .Property<&CCampObject::m_EffectSize>("EffectSize");
}

}  // namespace Orvex
