#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <typeindex>
#include <unordered_map>
#include <vector>

#include "engine/core/World.h"
#include "engine/resource/Asset.h"

namespace engine {

/// Where the files of assets come from: the folder of the built-in resources, or an open bundle.
class AssetSource {
public:
    virtual ~AssetSource() = default;
    /// By path within the source, extension included.
    virtual std::optional<std::vector<uint8_t>> Read(const std::string& file) = 0;
    virtual bool Has(const std::string& file) = 0;
};

/// Makes an asset out of a file's bytes; throws std::runtime_error when they are damaged. Further files (a model's
/// textures) come from the same source.
using AssetReader = std::function<AssetPtr<Asset>(const std::string& path, std::vector<uint8_t> bytes, AssetSource& source)>;

/// A load under way: `co_await Until([load] { return load->done; })`, or a callback.
struct AssetLoad {
    bool done = false;
    AssetPtr<Asset> asset;  // none when it failed
};

/// The resources that ship with the application, by path without extension: "Data/UpSetting" and the kind decide the file.
/// What is in use is shared; a path that gave nothing is remembered.
class Resources final : public WorldModule {
public:
    explicit Resources(World&);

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
    /// Done a frame later at the earliest; `loaded` always gets its call, with none on failure.
    std::shared_ptr<AssetLoad> LoadLater(const std::string& path, const std::type_info& kind,
                                         std::function<void(AssetPtr<Asset>)> loaded = {});

    /// Reads an asset out of any source; bundles use the same kinds.
    AssetPtr<Asset> LoadFrom(AssetSource& source, const std::string& path, const std::type_info& kind);
    /// Null for a kind that nobody has added.
    const std::vector<std::string>* ExtensionsOf(const std::type_info& kind) const;

    /// Changes to the scene file "Scenes/" + name + ".json" at the frame's end. False when there is none.
    bool LoadScene(const std::string& name);
    bool LoadSceneFrom(AssetSource& source, const std::string& path, const std::string& name);

private:
    struct Kind {
        std::vector<std::string> extensions;
        AssetReader read;
    };
    struct Known {
        std::weak_ptr<Asset> asset;
        bool missing = false;
    };

    std::string m_folder = "content";
    std::unique_ptr<AssetSource> m_source;
    std::unordered_map<std::type_index, Kind> m_kinds;
    std::unordered_map<std::string, Known> m_known;  // by kind and path
};

}  // namespace engine
