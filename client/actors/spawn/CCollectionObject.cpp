#include "client/actors/spawn/CCollectionObject.h"

#include "engine/core/Describe.h"

namespace Orvex {

void CCollectionObject::RecycleObj() { engine::Destroy(Owner()); }

void CCollectionObject::Describe(engine::TypeBuilder<CCollectionObject>& type) { type.Base<CEntity>(); }

}  // namespace Orvex
