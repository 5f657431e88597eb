/*
 * Finds interface sprites by atlas and name in a cache of maps, one for each atlas. GetSprite
 * fills the cache on a miss through LoadAtlas, which loads the atlas template with the ResLoader
 * and reads its AtlasSprites component. Instance prepares the default sprite that stands in for a
 * missing one. The two materials are kept apart from the cache, and clearing it leaves them and
 * the default sprite alone.
 */
#include "client/assets/bundle/AtlasManager.h"

#include "client/assets/bundle/ResLoader.h"
#include "client/core/CoreEntry.h"
#include "client/core/LogMgr.h"
#include "engine/core/Describe.h"
#include "engine/text/Split.h"

namespace Orvex {

using engine::AssetPtr;
using engine::Material;
using engine::Sprite;

namespace {

// Goes past the cache: each call loads the atlas and fills a new table, so scripts should keep the
// result.
engine::lua::Table LoadAtlasForScript(AtlasManager& manager, const std::string& atlasName) {
    auto sprites = manager.LoadAtlas(atlasName);
    if (!sprites) return {};
    engine::lua::Table table = engine::lua::Environment::Current()->NewTable();
    for (auto& [name, sprite] : *sprites) table.Set(name, sprite);
    return table;
}

}  // namespace

AtlasSprites::ByName AtlasSprites::GetSprites() const {
    ByName sprites;
    // Empty entries are skipped. "sword.big.png" is filed under "sword.big", and a name without a
    // full stop is kept whole.
    for (const AssetPtr<Sprite>& sprite : Sprites)
        if (sprite) sprites.emplace(sprite->name.substr(0, sprite->name.rfind('.')), sprite);
    return sprites;
}

void AtlasSprites::Describe(engine::TypeBuilder<AtlasSprites>& type) {
    type.Name("AtlasSprites").Field<&AtlasSprites::Sprites>();
}

AtlasManager& AtlasManager::Instance() {
    auto& instance = engine::World::Current().Module<AtlasManager>();
    if (!instance.m_ready) {
        // Set before the load, so that a call of Instance during it would return at once instead
        // of starting over. It also means one try: if the load fails, the default stays null.
        instance.m_ready = true;
        instance.m_Default = instance.GetSprite("ItemIco", "Default");
    }
    return instance;
}

AssetPtr<Sprite> AtlasManager::GetSprite(const std::string& atlasName, const std::string& spriteName) {
    auto atlas = m_AtlasSprites.find(atlasName);
    if (atlas == m_AtlasSprites.end()) {
        auto sprites = LoadAtlas(atlasName);
        // A failed load isn't cached, so the next request for this atlas tries again.
        if (!sprites) return nullptr;
        atlas = m_AtlasSprites.emplace(atlasName, std::move(*sprites)).first;
    }
    if (auto sprite = atlas->second.find(spriteName); sprite != atlas->second.end()) return sprite->second;
    LogMgr::WarningLog("Can not found sprite({0}) in atlas({1}).", spriteName, atlasName);
    return m_Default;
}

AssetPtr<Sprite> AtlasManager::GetSprite(const std::string& path) {
    std::vector<std::string_view> parts = engine::Split(path, ':');
    // "ItemIco:Sword" asks for Sword in ItemIco; anything after a second colon is ignored.
    if (parts.size() >= 2) return GetSprite(std::string(parts[0]), std::string(parts[1]));
    LogMgr::WarningLog("Can not found sprite in path({0}).", path);
    return m_Default;
}

std::optional<AtlasSprites::ByName> AtlasManager::LoadAtlas(const std::string& atlasName) {
    auto atlas = CoreEntry::gResLoader()->Load("UI/Atlas/" + atlasName);
    if (!atlas) return std::nullopt;
    if (auto* sprites = atlas->Root().Get<AtlasSprites>()) return sprites->GetSprites();
    LogMgr::WarningLog("The prefab has not component of 'AtlasSprites'. path:{0}", atlasName);
    return std::nullopt;
}

const AssetPtr<Material>& AtlasManager::UIGrey() {
    if (!m_UIGrey) m_UIGrey = Material::Make("UI/Grey");
    return m_UIGrey;
}

const AssetPtr<Material>& AtlasManager::RTMaterial() {
    if (!m_RTMaterial) m_RTMaterial = CoreEntry::gResLoader()->Load<Material>(PATH_RT_MATERIAL);
    // After a failure the pointer stays null, so each further call tries the load and logs again.
    if (!m_RTMaterial) LogMgr::ErrorLog("no material at path :" + PATH_RT_MATERIAL);
    return m_RTMaterial;
}

void AtlasManager::Describe(engine::TypeBuilder<AtlasManager>& type) {
    // GetSprite has two overloads, so each must be picked by its parameters. Scripts get LoadAtlas
    // as a table, through the function above, in place of the optional map.
    type.Property<&AtlasManager::Instance>()
        .Method<engine::Overload<const std::string&>(&AtlasManager::GetSprite)>()
        .Method<engine::Overload<const std::string&, const std::string&>(&AtlasManager::GetSprite)>()
        .Method<&LoadAtlasForScript>("LoadAtlas")
        .Method<&AtlasManager::RemoveCache>()
        .Method<&AtlasManager::ClearCache>()
        .Property<&AtlasManager::UIGrey>()
        .Property<&AtlasManager::RTMaterial>()
        .Property<&AtlasManager::PATH_UI_GREY>()
        .Property<&AtlasManager::PATH_RT_MATERIAL>();
}

}  // namespace Orvex
