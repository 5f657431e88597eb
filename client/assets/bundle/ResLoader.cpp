/*
 * Passes every load on to ABMgr and adds no cache of its own. The direct loads return the asset,
 * while the asynchronous ones start ABMgr's routine on this component and answer through the
 * callback. The free functions at the top give scripts a Load that names the kind of asset by a
 * string instead of a C++ type.
 */
#include "client/assets/bundle/ResLoader.h"

#include "engine/core/Describe.h"

namespace Orvex {

namespace {

engine::AssetPtr<engine::Template> LoadTemplate(ResLoader& loader, const std::string& path, float, const std::string&) {
    return loader.Load(path);
}

// "GameObject" and "TextAsset" are settled before the engine's type list is asked. An unknown name
// throws, unlike a missing asset, which is just none.
const std::type_info& KindOf(const std::string& name) {
    if (name == "GameObject") return typeid(engine::Template);
    if (name == "TextAsset") return typeid(engine::TextAsset);
    if (const engine::TypeInfo* type = engine::FindType(name)) return *type->cpp;
    throw std::runtime_error("there is no kind of asset " + name);
}

/// By the name of the asset's type: "GameObject", "TextAsset", "Sprite" ...
engine::AssetPtr<engine::Asset> LoadKind(ResLoader& loader, const std::string& path, const std::string& kind, float,
                                         const std::string&) {
    return loader.Load(path, KindOf(kind));
}

}  // namespace

engine::AssetPtr<engine::Template> ResLoader::Load(const std::string& path, float, const std::string&) {
    return ABMgr::Instance().Load<engine::Template>(path);
}

engine::AssetPtr<engine::Asset> ResLoader::Load(const std::string& path, const std::type_info& resType, float,
                                                const std::string&) {
    return ABMgr::Instance().Load(path, resType, false);
}

bool ResLoader::LoadLevel(const std::string& _fileName, float) {
    // The result is dropped on purpose: a scene load returns null, and the call is there to open
    // the bundles before LoadScene asks for the scene by name. "Level/Town" is opened as "Town".
    ABMgr::Instance().Load<engine::Asset>(_fileName, true);
    engine::Resources::Current().LoadScene(_fileName.substr(_fileName.rfind('/') + 1));
    return true;
}

void ResLoader::LoadSceneAsync(const std::string& sceneName, ResourceAsyncHandler loadedCallback) {
    // The callback gets no asset for a scene; its flag tells whether a bundle was found.
    StartRoutine(ABMgr::Instance().LoadAsync(sceneName, typeid(engine::Asset), true, std::move(loadedCallback)));
}

void ResLoader::LoadGameObjectAsync(const std::string& path, ResourceAsyncHandler loadedCallback) {
    LoadAsync(path, typeid(engine::Template), std::move(loadedCallback));
}

void ResLoader::LoadAsync(const std::string& path, const std::type_info& resType, ResourceAsyncHandler loadedCallback) {
    StartRoutine(ABMgr::Instance().LoadAsync(path, resType, false, std::move(loadedCallback)));
}

void ResLoader::Describe(engine::TypeBuilder<ResLoader>& type) {
    // Both free functions are registered as "Load", one without and one with the name of a kind.
    type.Method<&ResLoader::LoadResource>()
        .Method<&LoadTemplate, 0, "">("Load")
        .Method<&LoadKind, 0, "">("Load")
        .Method<&ResLoader::LoadLevel, 0>()
        .Method<&ResLoader::LoadSceneAsync>()
        .Method<&ResLoader::LoadGameObjectAsync>();
}

}  // namespace Orvex
