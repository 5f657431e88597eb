#include "client/actors/entity/CActorObject.h"
#include "engine/core/Describe.h"

namespace Orvex {

void CActorObject::MountRide(int) {}
void CActorObject::GetDownHorse() { mOnHorse = false; }
void CActorObject::LoadMount(int) {}
void CActorObject::ReqRideHorse() {}
void CActorObject::MountRun() {}
void CActorObject::SetShadow(engine::SceneObject&, int, float) {}

void CActorObject::DescribeMount(engine::TypeBuilder<CActorObject>&) {}

}  // namespace Orvex
