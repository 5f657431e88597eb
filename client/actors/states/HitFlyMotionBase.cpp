#include "client/actors/states/HitFlyMotionBase.h"

namespace Orvex {

void HitFlyMotionBase::StartMove(float, float, CActorObject*) {}
void HitFlyMotionBase::FrameStep() {}
}  // namespace Orvex
