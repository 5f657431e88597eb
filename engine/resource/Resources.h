#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <typeindex>
#include <unordered_map>
#include <vector>

#include "engine/core/Callback.h"
#include "engine/core/World.h"
#include "engine/resource/Asset.h"

namespace engine {

class Bundle;

/// Where the files of assets come from: the folder of the built-in resources, or an open bundle.
class AssetSource {
public:
    virtual ~AssetSource() = default;
    /// By path within the source, extension included.
    virtual std::optional<std::vector<uint8_t>> Read(const std::string& file) = 0;
    virtual bool Has(const std::string& file) = 0;
    /// The same for all spellings of a path that lead to the same file.
    virtual std::string KeyOf(const std::string& path) const { return path; }

private:
    friend class Resources;
    struct Taken {
        AssetPtr<Asset> asset;  // none: there is no such asset
        bool loading = false;
    };
    std::unordered_map<std::string, Taken> m_taken;  // by kind and path
};

/// Makes an asset out of a file's bytes; throws std::runtime_error when they are damaged. Further files (a model's
/// buffers) come from the same source, assets that this one refers to from Resources::LoadFor.
using AssetReader =
    std::function<AssetPtr<Asset>(const std::string& path, std::vector<uint8_t> bytes, AssetSource& source)>;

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
        m_kinds[typeid(T)] = {std::move(extensions), std::move(reader)};
    }

    /// Null when there is no such file or it is damaged, which is logged.
    template <class T>
    AssetPtr<T> Load(const std::string& path) {
        return std::static_pointer_cast<T>(Load(path, typeid(T)));
    }
    AssetPtr<Asset> Load(const std::string& path, const std::type_info& kind);
    /// Never done inside this call; `loaded` gets its call with none on failure, too.
    std::shared_ptr<AssetLoad> LoadLater(const std::string& path, const std::type_info& kind,
                                         Callback<void(AssetPtr<Asset>)> loaded = {});

    /// Out of that source alone.
    AssetPtr<Asset> LoadFrom(AssetSource& source, const std::string& path, const std::type_info& kind);
    /// What an asset of that source refers to: from there, from an open bundle, or built in.
    AssetPtr<Asset> LoadFor(AssetSource& source, const std::string& path, const std::type_info& kind);
    /// Null for a kind that nobody has added.
    const std::vector<std::string>* ExtensionsOf(const std::type_info& kind) const;
    /// Frees what was loaded and is held by nobody else, also out of open bundles.
    void UnloadUnused();

    /// Changes to the scene of that name at the frame's end: out of an open bundle, else the built-in one below
    /// "Scenes/". False when there is none.
    bool LoadScene(const std::string& name) { return !LoadSceneLater(name)->failed; }
    std::shared_ptr<SceneLoad> LoadSceneLater(const std::string& name);

private:
    friend class Bundle;
    struct Kind {
        std::vector<std::string> extensions;
        AssetReader read;
    };

    std::optional<std::string> FindFile(AssetSource& source, const std::string& path, const Kind& kind) const;
    std::vector<std::shared_ptr<Bundle>> OpenBundles() const;
    void RunLater();

    std::string m_folder = "content";
    std::shared_ptr<AssetSource> m_source;
    std::unordered_map<std::type_index, Kind> m_kinds;
    std::vector<std::weak_ptr<Bundle>> m_bundles;
    std::vector<std::function<void()>> m_later;
};

}  // namespace engine
