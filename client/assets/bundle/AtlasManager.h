#pragma once

#include <map>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/World.h"
#include "engine/render/Material.h"
#include "engine/render/Sprite.h"

namespace Orvex {

/// On the template of an atlas: what it holds.
class AtlasSprites final : public engine::Component {
public:
    using ByName = std::map<std::string, engine::AssetPtr<engine::Sprite>>;

    std::vector<engine::AssetPtr<engine::Sprite>> Sprites;

    /// A sprite's name ends before its last full stop. Of two with one name the first counts.
    ByName GetSprites() const;

    static void Describe(engine::TypeBuilder<AtlasSprites>& type);
};

/// The sprites of the interface by atlas and name. An atlas, the template "UI/Atlas/" + name, is loaded with the first
/// of its sprites.
class AtlasManager final : public engine::WorldModule {
public:
    explicit AtlasManager(engine::World&) {}
    AtlasManager(const AtlasManager&) = delete;
    static AtlasManager& Instance();

    /// A sprite that the atlas lacks is the default one; without the atlas there is none.
    engine::AssetPtr<engine::Sprite> GetSprite(const std::string& atlasName, const std::string& spriteName);
    /// "atlas:sprite".
    engine::AssetPtr<engine::Sprite> GetSprite(const std::string& path);
    /// None when there is no such atlas.
    std::optional<AtlasSprites::ByName> LoadAtlas(const std::string& atlasName);
    void RemoveCache(const std::string& atlasName) { m_AtlasSprites.erase(atlasName); }
    void ClearCache() { m_AtlasSprites.clear(); }

    /// Shows what is disabled.
    const engine::AssetPtr<engine::Material>& UIGrey();
    /// Shows what a camera has drawn.
    const engine::AssetPtr<engine::Material>& RTMaterial();

    inline static const std::string PATH_UI_GREY = "Shaders/UI/UIGrey";
    inline static const std::string PATH_RT_MATERIAL = "Material/RTMaterial";

    static void Describe(engine::TypeBuilder<AtlasManager>& type);

private:
    std::unordered_map<std::string, AtlasSprites::ByName> m_AtlasSprites;
    engine::AssetPtr<engine::Sprite> m_Default;
    engine::AssetPtr<engine::Material> m_UIGrey, m_RTMaterial;
    bool m_ready = false;
};

}  // namespace Orvex
