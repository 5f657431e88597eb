#pragma once

#include <nlohmann/json.hpp>

#include <memory>
#include <string>
#include <utility>

#include "engine/resource/AssetFile.h"

namespace engine {

/// What the file of a scene says, while the scene loads: a warm-up for this kind sees to what stands there itself and
/// in no template.
struct SceneText : Asset {
    SceneText(std::string name, std::shared_ptr<AssetSource> source, std::shared_ptr<const nlohmann::json> json)
        : Asset(std::move(name)), source(std::move(source)), json(std::move(json)) {}

    const std::shared_ptr<AssetSource> source;
    const std::shared_ptr<const nlohmann::json> json;
};

}  // namespace engine
