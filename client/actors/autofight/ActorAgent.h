#pragma once

#include "engine/core/Component.h"

namespace Orvex {

/// Decides for an actor that acts on its own.
class ActorAgent : public engine::Component {};

}  // namespace Orvex
