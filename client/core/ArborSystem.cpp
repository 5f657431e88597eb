#include "client/core/ArborSystem.h"

#include "engine/core/Describe.h"

namespace Orvex {

void ArborSystem::Describe(engine::TypeBuilder<ArborSystem>& type) {
    type.Name("Orvex.ArborSystem").Base<engine::Component>();
}

}  // namespace Orvex
