#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <typeindex>
#include <unordered_map>
#include <vector>

#include "engine/core/Callback.h"
#include "engine/core/World.h"
#include "engine/resource/Asset.h"
#include "engine/resource/AssetFile.h"

namespace engine {

class Bundle;
class BundleIndex;
class LaterLoads;

/// A load under way: `co_await Until([load] { return load->done; })`, or a callback.
struct AssetLoad {
    bool done = false;
    AssetPtr<Asset> asset;  // none when it failed
};

struct SceneLoad {
    bool done = false;  // its objects can be found, or it failed
    bool failed = false;
};

/// The resources that ship with the application, by path without extension: "Data/UpSetting" and the kind decide the
/// file. An asset is read once and shared until `UnloadUnused`; a path that gave nothing is remembered. What follows a
/// ":" names a part of the file, "UI/Atlas/Common:button", which the kind's reader picks.
class Resources final : public WorldModule {
public:
    explicit Resources(World&);
    ~Resources() override;
    static Resources& Current() { return World::Current().Module<Resources>(); }

    /// The folder "content/" when never set.
    void SetFolder(std::string folder);
    const std::string& Folder() const { return m_folder; }

    /// Tells how assets of type T are read. Extensions are tried in their order, for example {".png", ".jpg"}.
    template <class T>
    void AddKind(std::vector<std::string> extensions, AssetReader reader) {
        Kind& kind = m_kinds[typeid(T)];
        kind.extensions = std::move(extensions);
        kind.read = std::move(reader);
    }
    /// Tells what workers can do ahead for files with that extension, most of which become a T.
    template <class T>
    void AddDecoder(const std::string& extension, FileDecoder decoder) {
        AddDecoder(extension, typeid(T), std::move(decoder));
    }
    /// Tells what the first use of a T would cost a frame, so that it can be done before.
    template <class T>
    void AddWarmUp(std::function<void(const AssetPtr<T>& asset, SmallSteps& steps)> warmUp) {
        m_kinds[typeid(T)].warmUps.push_back(
            [warmUp = std::move(warmUp)](const AssetPtr<Asset>& asset, SmallSteps& steps) {
                warmUp(std::static_pointer_cast<T>(asset), steps);
            });
    }

    /// Null when there is no such file or it is damaged, which is logged.
    template <class T>
    AssetPtr<T> Load(const std::string& path) {
        return std::static_pointer_cast<T>(Load(path, typeid(T)));
    }
    AssetPtr<Asset> Load(const std::string& path, const std::type_info& kind);
    /// Read and decoded by worker threads, then warmed up over as many frames as that takes. Never done inside this
    /// call; loads end in the order in which they were asked for. `loaded` gets its call with none on failure, too.
    /// Without a source the asset is a built-in one.
    std::shared_ptr<AssetLoad> LoadLater(const std::string& path, const std::type_info& kind,
                                         Callback<void(AssetPtr<Asset>)> loaded = {},
                                         std::shared_ptr<AssetSource> source = nullptr);
    /// True when to load it at once takes no time worth a thread, and comes before no load that was asked for earlier.
    bool IsQuick(const std::string& path, const std::type_info& kind, AssetSource* source = nullptr) const;

    /// For those whose frames take no time, as in tests: returns when the next frame can go on with all loads.
    void WaitForWorkers();

    /// Out of that source alone.
    AssetPtr<Asset> LoadFrom(AssetSource& source, const std::string& path, const std::type_info& kind);
    /// What an asset of that source refers to: from there, from an open bundle, or built in.
    AssetPtr<Asset> LoadFor(AssetSource& source, const std::string& path, const std::type_info& kind);
    /// Null for a kind that nobody has added.
    const std::vector<std::string>* ExtensionsOf(const std::type_info& kind) const;
    /// Frees what was loaded and is held by nobody else, also out of open bundles. What was there but couldn't be read
    /// is tried again from then on.
    void UnloadUnused();

    /// Changes to the scene of that name at the frame's end: out of an open bundle, else the built-in one below
    /// "Scenes/". False when there is none. A scene that was asked for before and isn't there yet never comes.
    bool LoadScene(const std::string& name);
    /// The same once all that the scene shows is loaded and warm, while frames go on.
    std::shared_ptr<SceneLoad> LoadSceneLater(const std::string& name);

private:
    friend class AssetFile;
    friend class Bundle;
    friend class LaterLoads;
    struct Kind {
        std::vector<std::string> extensions;
        AssetReader read;
        std::vector<std::function<void(const AssetPtr<Asset>&, SmallSteps&)>> warmUps;
    };
    struct SceneFile {
        std::shared_ptr<AssetSource> source;
        std::string name, path;
    };

    void AddDecoder(const std::string& extension, const std::type_info& kind, FileDecoder decoder);
    std::optional<std::string> FindFile(AssetSource& source, const std::string& path, const std::type_info& kind) const;
    /// None unless it is loaded already.
    AssetPtr<Asset> FindTaken(const AssetSource& source, const std::string& path, const std::type_info& kind) const;
    /// None where there is nothing that a worker could do ahead.
    std::optional<std::string> FileToDecode(AssetSource& source, const std::string& path,
                                            const std::type_info& kind) const;
    std::shared_ptr<void> Decode(AssetSource& source, const std::string& file);
    std::optional<SceneFile> FindScene(const std::string& name) const;
    static std::shared_ptr<bool> Promise(std::shared_ptr<SceneLoad> load);
    void ChangeScene(const SceneFile& scene, std::shared_ptr<bool> built);

    std::string m_folder = "content";
    std::shared_ptr<AssetSource> m_source;
    std::unordered_map<std::type_index, Kind> m_kinds;
    std::shared_ptr<BundleIndex> m_bundles;
    std::unordered_map<std::string, std::string> m_damaged;  // bundles by file, and the state in which they were read
    std::unique_ptr<LaterLoads> m_later;
    bool m_partFailed = false;  // of the asset that is being read
    int m_nested = 0;           // assets that are being read, each for the one before
};

}  // namespace engine
