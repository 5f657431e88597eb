#pragma once

#include <string>

#include "engine/core/Component.h"

namespace Orvex {

/// The fight manager that stands for the actors' behaviour: the agents act while it is enabled.
class ArborSystem final : public engine::Component {
public:
    /// The folder of exported behaviour trees.
    static std::string WorkspaceExportPath() { return "Assets/Resources/Data/ArborData/exported"; }
};

}  // namespace Orvex
