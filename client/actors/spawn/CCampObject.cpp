#include "client/actors/spawn/CCampObject.h"

#include "engine/core/Describe.h"

namespace Orvex {

void CCampObject::RecycleObj() { engine::Destroy(Owner()); }

void CCampObject::Describe(engine::TypeBuilder<CCampObject>& type) { type.Base<CEntity>(); }

}  // namespace Orvex
