#pragma once

#include <string>

#include "engine/core/Component.h"

namespace Orvex {

/// The fight manager that stands for the actors' behaviour. The agents act without it, while the game has started.
class ArborSystem final : public engine::Component {
public:
    /// The folder of exported behaviour trees.
    static std::string WorkspaceExportPath() { return "Assets/Resources/Data/ArborData/exported"; }
};

}  // namespace Orvex
