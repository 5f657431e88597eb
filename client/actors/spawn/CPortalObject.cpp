#include "client/actors/spawn/CPortalObject.h"

#include "engine/core/Describe.h"

namespace Orvex {

void CPortalObject::Describe(engine::TypeBuilder<CPortalObject>& type) { type.Base<CEntity>(); }

}  // namespace Orvex
