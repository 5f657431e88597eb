/*
 * Adds up frame time and destroys the owner in the first step in which the sum reaches the delay.
 */
#include "client/world/effects/AutoRemove.h"

#include "engine/core/Describe.h"
#include "engine/core/World.h"

namespace Orvex {

void AutoRemove::FrameStep() {
    m_passed += engine::World::Current().time.delta;
    if (m_passed >= Delay) engine::Destroy(Owner());
}

void AutoRemove::Describe(engine::TypeBuilder<AutoRemove>& type) { type.Field<&AutoRemove::Delay>(); }

}  // namespace Orvex
