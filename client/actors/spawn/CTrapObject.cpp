#include "client/actors/spawn/CTrapObject.h"

#include "client/assets/pool/GameObjectPoolMgr.h"
#include "client/core/CoreEntry.h"
#include "engine/core/Describe.h"
#include "engine/pool/Pooled.h"

namespace Orvex {

void CTrapObject::InitTrap(engine::SceneObject& obj, Vec3) { m_trap = obj; }
void CTrapObject::OnTrigger() {
    if (m_trap) m_trap->SetActive(true);
}

void CTrapObject::RecycleObj() {
    if (Owner().Get<engine::Pooled>())
        CoreEntry::gGameObjPoolMgr()->Destroy(Owner());
    else
        engine::Destroy(Owner());
}

void CTrapObject::Describe(engine::TypeBuilder<CTrapObject>& type) { type.Base<CEntity>(); }

}  // namespace Orvex
