#pragma once

#include <map>
#include <set>
#include <string>
#include <string_view>

#include "engine/core/World.h"
#include "engine/render/Shader.h"
#include "engine/resource/Resources.h"

/// The files that textures, sprites, materials and shaders come from; for the sources of this folder.
namespace engine {

/// The shaders that "Shaders/Shaders.json" lists by name:
///
///     "Name": {"code": "File", "blend": "alpha", "queue": 3000, "depthWrite": false, "depthTest": true,
///              "bothSides": false, "backSides": false, "detail": 600, "tags": {...}, "values": {"_Color": [1, 1, 1,
///              1]}}
///
/// All members may be missing. The code is in "Shaders/File.glsl". A ".material" file has "shader" (a name), "queue",
/// "keywords", "tags" and "values"; a text among the values is the path of a texture.
class ShaderList final : public WorldModule {
public:
    explicit ShaderList(World&);

    /// Null for a name that isn't listed.
    AssetPtr<Shader> Find(const std::string& name) const;
    /// True the first time for each text: what is missing is told once.
    bool IsNews(const std::string& text) { return m_told.insert(text).second; }

private:
    std::map<std::string, AssetPtr<Shader>> m_shaders;
    std::set<std::string> m_told;
};

/// Tells `Resources` how to read textures, sprites, materials, meshes, clips and models.
void AddRenderKinds(Resources& resources);
/// Tells it how to prepare them for being drawn.
void AddWarmUps(Resources& resources);
/// The graphics driver wakes its compiler with the first shader that draws: for an open picture, before its first
/// frame.
void WarmUpDriver();

/// The path without its last part, ending in "/" unless it is empty.
std::string FolderOf(const std::string& path);

}  // namespace engine
