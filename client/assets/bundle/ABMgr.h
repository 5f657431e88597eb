#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <typeinfo>
#include <vector>

#include "client/assets/bundle/ABLoader.h"
#include "engine/core/Callback.h"
#include "engine/core/Routine.h"
#include "engine/core/Tree.h"
#include "engine/core/World.h"

namespace Orvex::inline AB {

/// Gets the asset, or none, and whether it came from a bundle.
using ResourceAsyncHandler = engine::Callback<void(bool isBunlde, engine::AssetPtr<engine::Asset> o)>;

/// Turns a resource path, "Effect/common/fx_select", into a loaded asset: from the bundle that holds it, else from the
/// built-in resources. In test mode everything is built in.
class ABMgr final : public engine::WorldModule {
public:
    explicit ABMgr(engine::World&) {}
    static ABMgr& Instance() { return engine::World::Current().Module<ABMgr>(); }

    static bool IsTestMode();

    /// After an update: everything is opened anew.
    void UpdateBundleConfigData();
    void ReleaseAllAssetBundle(bool force);

    engine::AssetPtr<engine::Asset> Load(const std::string& resPath, const std::type_info& resType, bool isScene);
    template <class T>
    engine::AssetPtr<T> Load(const std::string& resPath, bool isScene = false) {
        return std::dynamic_pointer_cast<T>(Load(resPath, typeid(T), isScene));
    }
    /// For a component that starts it. Waits for bundles that are still being downloaded; workers read and decode.
    engine::Routine LoadAsync(std::string resPath, const std::type_info& resType, bool isScene,
                              ResourceAsyncHandler callback);

    /// What the name of the bundle with an asset of that kind ends in.
    static std::string GetAssetBundleName(const std::type_info& kind);
    static std::string BundleNameOf(const std::string& resPath, const std::type_info& kind, bool isScene);

    /// True when bundles of the resource are still missing: they are fetched ahead of all others from now on.
    template <class T>
    bool CheckAssetDownloaded(const std::string& resPath, bool isScene) {
        return CheckAssetDownloaded(resPath, typeid(T), isScene);
    }
    bool CheckAssetDownloaded(const std::string& resPath, const std::type_info& kind, bool isScene);
    bool PrefabIsReady(const std::string& resPath);
    std::vector<std::string> GetPrefabUnfinishAssetBundles(const std::string& resPath);
    bool SceneIsReady(const std::string& resPath);
    std::vector<std::string> GetSceneUnfinishAssetBundles(const std::string& resPath);
    int GetReadyNum(const std::vector<std::string>& abNames);

    ABLoader& Loader();

private:
    /// The first of the bundle's assets that has the path's last part in its name.
    static std::string NameIn(const engine::Bundle& bundle, const std::string& resPath);
    /// At once when that costs no time, else in one of the next frames; always in the order of asking.
    void Give(const BundlePtr& bundle, const std::string& resPath, const std::type_info& resType,
              ResourceAsyncHandler callback);

    std::optional<bool> mIsTestMode;
    std::unique_ptr<ABLoader> mABDependsLoader;
};

}  // namespace Orvex::inline AB
