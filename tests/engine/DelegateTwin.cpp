/*
 * Hands out a delegate bound to this source's own Local, whose namesake lives elsewhere.
 */
#include <string>

#include "engine/core/Delegate.h"

namespace {
struct Local {
    std::string Name() { return "the other"; }
} local;
}  // namespace

engine::Delegate<std::string()> TwinsDelegate() { return engine::Delegate<std::string()>::Of<&Local::Name>(&local); }
