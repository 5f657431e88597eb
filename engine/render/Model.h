#pragma once

#include <string>
#include <vector>

#include "engine/animation/Clip.h"
#include "engine/core/Tree.h"
#include "engine/render/Mesh.h"
#include "engine/resource/Resources.h"

namespace engine {

/// All that a glTF file holds. Its nodes become a template with renderers and, at the root, a clip player.
/// `Load<Template>("Models/Hero")` gives that template, `Load<Mesh>("Models/Hero:body")` and
/// `Load<Clip>("Models/Hero:run")` give parts; without a ":" the first one.
///
/// An animation loops when its "extras" say {"loop": true} or when "Models/Clips.json" lists its name. A material may
/// name a shader in its "extras": {"shader": "Name"}. What can't be shown is logged and left out.
class Model : public Asset {
public:
    using Asset::Asset;

    AssetPtr<Template> body;
    std::vector<AssetPtr<Mesh>> meshes;
    std::vector<AssetPtr<Clip>> clips;
};

/// What a worker can do for ReadModel.
DecodedFile DecodeModel(const std::string& file, Bytes bytes, AssetSource& source);
/// Throws std::exception when the file is damaged.
AssetPtr<Model> ReadModel(const AssetFile& file, Resources& resources);

}  // namespace engine
