/*
 * Shows a warning on the ground for a hidden trap and then the trap itself. InitTrap keeps the
 * model, places the effect and schedules OnTrigger, which swaps the one for the other and can also
 * be called from outside before the time is up.
 */
#include "client/actors/spawn/CTrapObject.h"

#include "client/actors/HungEffect.h"
#include "client/assets/pool/GameObjectPoolMgr.h"
#include "client/core/CoreEntry.h"
#include "client/core/tools/CommonTools.h"
#include "engine/core/Describe.h"
#include "engine/pool/Pooled.h"
#include "engine/render/ParticleSystem.h"

namespace Orvex {

void CTrapObject::Init(int resID, int configID, int64_t ServerID, const std::string& strEnterAction, bool isNpc,
                       bool isSimple) {
    m_shadowType = 0;
    CEntity::Init(resID, configID, ServerID, strEnterAction, isNpc, isSimple);
}

// Leaves hiding the model to the caller.
void CTrapObject::InitTrap(engine::SceneObject& obj, Vec3 pos) {
    constexpr float size = 5, untilShown = 2, aboveGround = 0.3f;
    m_trap = obj;
    if (!m_WarningefxObj)
        m_WarningefxObj = CoreEntry::gGameObjPoolMgr()->InstantiateEffect("Effect/skill/remain/fx_yujing_yuan");
    if (!m_WarningefxObj) return;
    m_WarningefxObj->SetActive(true);
    m_WarningefxObj->GetOrAdd<engine::ParticleScaler>().SetScale(size);
    engine::Node& warning = m_WarningefxObj->GetNode();
    // The height comes from the terrain: over ground at 12 the warning lies at 12.3.
    warning.SetPosition({pos.x, CommonTools::GetTerrainHeight(pos) + aboveGround, pos.z});
    warning.SetLocalScale(Vec3(size));
    // Called again after 1.5 s, the first call would otherwise end the new warning at 2 s instead
    // of 3.5.
    CancelCalls("OnTrigger");
    CallLater("OnTrigger", untilShown, [this] { OnTrigger(); });
}

void CTrapObject::OnTrigger() {
    TakeEffectOff(m_WarningefxObj);
    // The model may be gone by the time the delayed call runs.
    if (m_trap) m_trap->SetActive(true);
}

void CTrapObject::RecycleObj() {
    TakeEffectOff(m_WarningefxObj);
    // An object that carries Pooled goes back to its pool; another one is destroyed for good.
    if (Owner().Get<engine::Pooled>())
        CoreEntry::gGameObjPoolMgr()->Destroy(Owner());
    else
        engine::Destroy(Owner());
}

void CTrapObject::Describe(engine::TypeBuilder<CTrapObject>& type) {
    type.Base<CEntity>().Method<&CTrapObject::InitTrap>().Method<&CTrapObject::OnTrigger>();
}

}  // namespace Orvex
