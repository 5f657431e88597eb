/*
 * Turns a resource path and a C++ type into a bundle name, asks the ABLoader for that bundle and
 * takes the asset out of it, or goes to the built-in resources when there is no bundle. Load does
 * this in one call. LoadAsync leaves the wait to the loader's routine, whose callback goes on to
 * Give, and Give loads on the spot or queues the asset. For a scene both just open bundles and
 * hand back no asset. Test mode skips the bundles in both.
 */
#include "client/assets/bundle/ABMgr.h"

#include <algorithm>
#include <typeindex>

#include "client/assets/bundle/AtlasManager.h"
#include "client/assets/settings/UpSetting.h"
#include "client/core/LogMgr.h"
#include "engine/audio/Audio.h"
#include "engine/render/Material.h"
#include "engine/render/Texture.h"
#include "engine/text/Words.h"

namespace Orvex::inline AB {

using engine::Asset;
using engine::AssetPtr;
using engine::Lower;
using engine::Template;

namespace {

AssetPtr<Asset> BuiltIn(const std::string& resPath, const std::type_info& kind) {
    return engine::Resources::Current().Load(resPath, kind);
}

// The co_return makes this a coroutine though it waits for nothing, so that LoadAsync has a
// Routine to return in test mode too. Both parameters are taken by value, because they must live
// in the coroutine's frame until it runs.
engine::Routine Answer(ResourceAsyncHandler callback, AssetPtr<Asset> asset) {
    if (callback) callback(false, asset);
    co_return;
}

}  // namespace

bool ABMgr::IsTestMode() {
    // The setting is read on the first call and kept with the module, so a later change of it has
    // no effect here.
    std::optional<bool>& mode = Instance().mIsTestMode;
    if (!mode) mode = UpSetting::Instance().GetBoolValue("IsTestMode");
    return *mode;
}

ABLoader& ABMgr::Loader() {
    if (!mABDependsLoader) mABDependsLoader = std::make_unique<ABLoader>();
    return *mABDependsLoader;
}

void ABMgr::UpdateBundleConfigData() {
    Loader().UpdateABManifest();
    ReleaseAllAssetBundle(true);
}

void ABMgr::ReleaseAllAssetBundle(bool force) {
    // The cached maps hold pointers to sprites out of bundles, so they are dropped before the
    // loader releases those bundles. The very first use of AtlasManager also loads its default
    // atlas through this class, before the cache is cleared.
    AtlasManager::Instance().ClearCache();
    Loader().ReleaseAllAssetBundle(force);
}

// The types are compared exactly: a class derived from one of these gets ".asset".
std::string ABMgr::GetAssetBundleName(const std::type_info& kind) {
    if (kind == typeid(Template)) return ".gameobject";
    if (kind == typeid(engine::TextAsset)) return ".text";
    if (kind == typeid(engine::Texture)) return ".texture";
    if (kind == typeid(engine::AudioClip)) return ".sound";
    if (kind == typeid(engine::Material)) return ".mat";
    return ".asset";
}

std::string ABMgr::BundleNameOf(const std::string& resPath, const std::type_info& kind, bool isScene) {
    // What follows a colon names a part of the asset.
    std::string path = Lower(resPath.substr(0, resPath.find(':')));
    // "Effect/common/fx_select" as a Template becomes
    // "assets/resources/effect/common/fx_select.gameobject". "Scenes/Town" as a scene becomes
    // "assets/scenes/town.scene", whatever the kind.
    return isScene ? "assets/" + path + ".scene" : "assets/resources/" + path + GetAssetBundleName(kind);
}

std::string ABMgr::NameIn(const engine::Bundle& bundle, const std::string& resPath) {
    // Without a colon find gives npos. Cut down to the size, it makes the last substr below empty,
    // where npos itself would throw.
    size_t part = std::min(resPath.find(':'), resPath.size());
    std::string path = Lower(resPath.substr(0, part));
    std::string name = path.substr(path.rfind('/') + 1);
    auto holds = [&name](const std::string& asset) { return asset.find(name) != std::string::npos; };
    auto& names = bundle.AssetNames();
    auto found = std::find_if(names.begin(), names.end(), holds);
    // For "UI/Main:Icon" the search is for "main". If the bundle has "assets/ui/main.png" the
    // result is "assets/ui/main.png:Icon", with the part after the colon in its own case. With no
    // match it is "main:Icon".
    return (found == names.end() ? name : *found) + resPath.substr(part);
}

void ABMgr::Give(const BundlePtr& bundle, const std::string& resPath, const std::type_info& resType,
                 ResourceAsyncHandler callback) {
    auto& resources = engine::Resources::Current();
    // Built-in resources are asked by the path as the caller wrote it, not lowered.
    std::string path = bundle ? NameIn(*bundle, resPath) : resPath;
    bool isBundle = bundle != nullptr;
    if (resources.IsQuick(path, resType, bundle.get()))
        return callback(isBundle, isBundle ? bundle->Load(path, resType) : BuiltIn(path, resType));
    // The callback is moved away only here, after the quick branch that calls it directly.
    // isBundle is captured so that the later answer carries the same flag.
    auto loaded = [callback = std::move(callback), isBundle](AssetPtr<Asset> asset) { callback(isBundle, asset); };
    resources.LoadLater(path, resType, {this, std::move(loaded)}, bundle);
}

AssetPtr<Asset> ABMgr::Load(const std::string& resPath, const std::type_info& resType, bool isScene) {
    // Null means test mode or that the loader had no such bundle, and both end at the built-in
    // resources.
    BundlePtr bundle = IsTestMode() ? nullptr : Loader().GetAssetBundle(BundleNameOf(resPath, resType, isScene));
    // A scene is opened by its name once its bundles are.
    if (isScene || (bundle && bundle->IsScene())) return nullptr;
    return bundle ? bundle->Load(NameIn(*bundle, resPath), resType) : BuiltIn(resPath, resType);
}

engine::Routine ABMgr::LoadAsync(std::string resPath, const std::type_info& resType, bool isScene,
                                 ResourceAsyncHandler callback) {
    // No coroutine itself: the mode check, and in test mode the load as well, happen during the
    // call, before the routine is started.
    if (IsTestMode()) return Answer(std::move(callback), isScene ? nullptr : BuiltIn(resPath, resType));
    std::string name = BundleNameOf(resPath, resType, isScene);
    LogMgr::Log("ABMgr.LoadAsync " + name);
    // resPath is copied because the answer may come after this call has returned. resType can stay
    // a reference, since typeid objects live until the program ends.
    return Loader().GetAssetBundleAsync(
        name, [this, resPath, &resType, isScene, callback = std::move(callback)](bool, BundlePtr bundle) {
            // Without a callback the bundle is still asked for, but no asset is loaded from it.
            if (!callback) return;
            if (isScene || (bundle && bundle->IsScene())) return callback(bundle != nullptr, nullptr);
            Give(bundle, resPath, resType, callback);
        });
}

bool ABMgr::CheckAssetDownloaded(const std::string& resPath, const std::type_info& kind, bool isScene) {
    return !IsTestMode() && Loader().CheckAssetBundle(BundleNameOf(resPath, kind, isScene));
}

// Ready means that the list of unfinished bundles is empty, which it always is in test mode.
bool ABMgr::PrefabIsReady(const std::string& resPath) { return GetPrefabUnfinishAssetBundles(resPath).empty(); }

std::vector<std::string> ABMgr::GetPrefabUnfinishAssetBundles(const std::string& resPath) {
    if (IsTestMode()) return {};
    return Loader().GetUnfinishAssetBundles(BundleNameOf(resPath, typeid(Template), false));
}

bool ABMgr::SceneIsReady(const std::string& resPath) { return GetSceneUnfinishAssetBundles(resPath).empty(); }

std::vector<std::string> ABMgr::GetSceneUnfinishAssetBundles(const std::string& resPath) {
    if (IsTestMode()) return {};
    // For a scene BundleNameOf ignores the kind, so any type would do here.
    return Loader().GetUnfinishAssetBundles(BundleNameOf(resPath, typeid(Asset), true));
}

int ABMgr::GetReadyNum(const std::vector<std::string>& abNames) { return Loader().GetAssetBundleReadyNum(abNames); }

}  // namespace Orvex::inline AB
