#pragma once

#include <string>
#include <typeinfo>

#include "client/assets/bundle/ABMgr.h"
#include "engine/core/Component.h"

namespace Orvex {

/// The one service that loads resources, by a path without extension. The C++ type of the asset picks the kind:
///
///     auto bar = CoreEntry::gResLoader()->LoadResource("UI/Prefabs/HPBar/HPBarRoot");
///     auto text = CoreEntry::gResLoader()->Load<engine::TextAsset>("Data/CommonSetting");
///
/// What can't be found is none. `remainTime` and `argPrePath` have no effect.
class ResLoader final : public engine::Component {
public:
    engine::AssetPtr<engine::Template> LoadResource(const std::string& path) { return Load(path); }
    engine::AssetPtr<engine::Template> Load(const std::string& path, float remainTime = 0,
                                            const std::string& argPrePath = {});
    engine::AssetPtr<engine::Asset> Load(const std::string& path, const std::type_info& resType, float remainTime = 0,
                                         const std::string& argPrePath = {});
    template <class T>
    engine::AssetPtr<T> Load(const std::string& path) {
        return ABMgr::Instance().Load<T>(path);
    }

    /// Replaces the current scene at the end of this frame. The scene's name is what follows the last slash.
    bool LoadLevel(const std::string& _fileName, float remainTime = 0);
    /// Opens the scene's bundles; the scene itself is the caller's next step.
    void LoadSceneAsync(const std::string& sceneName, ResourceAsyncHandler loadedCallback);

    // Wait for files that are still being downloaded; the callback may come before the call returns.
    void LoadGameObjectAsync(const std::string& path, ResourceAsyncHandler loadedCallback);
    template <class T>
    void LoadAsync(const std::string& path, ResourceAsyncHandler loadedCallback) {
        LoadAsync(path, typeid(T), std::move(loadedCallback));
    }
    void LoadAsync(const std::string& path, const std::type_info& resType, ResourceAsyncHandler loadedCallback);

    static void Describe(engine::TypeBuilder<ResLoader>& type);
};

}  // namespace Orvex
