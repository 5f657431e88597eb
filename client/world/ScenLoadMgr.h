#pragma once

#include <string>

#include "engine/core/Component.h"

namespace Orvex {

/// Stands in the loading scene, "SceneLoad": starts the load of the map's scene and goes when that is there. The panels
/// of the last map end with it.
class ScenLoadMgr final : public engine::Component {
public:
    /// Shows the loading scene first.
    static void LoadScene(const std::string& strLevel);

    void OnEnabled() override;
    void OnDestroyed() override;
};

}  // namespace Orvex
