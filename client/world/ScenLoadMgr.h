#pragma once

#include <string>

#include "client/core/EventMgr.h"

namespace Orvex {

/// Stands in the loading scene, "SceneLoad": starts the load of the map's scene and goes when that is there.
class ScenLoadMgr final : public engine::Component {
public:
    /// Shows the loading scene first.
    static void LoadScene(const std::string& strLevel);

    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;

private:
    void OnLoadSceneFinish(GameEvent ge, EventParameter* parameter);
};

}  // namespace Orvex
