#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <typeinfo>
#include <unordered_map>
#include <vector>

#include "engine/io/Bytes.h"
#include "engine/resource/Asset.h"

/// From files to assets: what those need who teach `Resources` a kind.
namespace engine {

/// Where the files of assets come from: the folder of the built-in resources, or an open bundle. The case of a path
/// doesn't matter.
class AssetSource : public std::enable_shared_from_this<AssetSource> {
public:
    virtual ~AssetSource() = default;
    // Any thread; by path within the source, extension included.
    virtual std::optional<Bytes> Read(const std::string& file) = 0;
    virtual bool Has(const std::string& file) = 0;

private:
    friend class Resources;
    struct Taken {
        AssetPtr<Asset> asset;  // none: there is no such asset
        bool loading = false;
        bool failed = false;  // there is a file, but it, or one that it refers to, couldn't be read
    };
    std::unordered_map<std::string, Taken> m_taken;  // by kind and path
};

/// Something else that the reader of a file will ask for.
struct AssetNeed {
    std::string path;
    /// None where only the reader can tell, who may not even mean an asset.
    const std::type_info* kind = nullptr;
};

/// What can be made of a file without the game's state.
struct DecodedFile {
    std::shared_ptr<void> content;
    std::vector<AssetNeed> needs;
};

/// Runs on any thread, and throws std::exception when the file is damaged. Further files (a model's buffers) come from
/// the same source.
using FileDecoder = std::function<DecodedFile(const std::string& file, Bytes bytes, AssetSource& source)>;

/// The file of an asset that is being read.
class AssetFile {
public:
    AssetFile(class Resources& resources, std::string path, std::string name, AssetSource& source)
        : path(std::move(path)), name(std::move(name)), source(source), m_resources(resources) {}

    const std::string path;  // as it was asked for, without extension; may end in ":" and the name of a part
    const std::string name;  // within the source, with extension
    AssetSource& source;

    /// Throws std::runtime_error when it can't be read.
    engine::Bytes Bytes() const;
    /// What the decoder for its extension has made of it: on a worker thread, where there was time, else now.
    template <class T>
    std::shared_ptr<T> Decoded() const {
        return std::static_pointer_cast<T>(Decode());
    }

private:
    std::shared_ptr<void> Decode() const;

    Resources& m_resources;
};

/// Makes an asset out of its file; throws std::runtime_error when that is damaged. Assets that this one refers to come
/// from Resources::LoadFor.
using AssetReader = std::function<AssetPtr<Asset>(const AssetFile& file)>;

/// Pieces of work for the main thread, each short enough for any frame.
struct SmallSteps : std::vector<std::function<void()>> {
    /// What needs nothing of the game's state, however long it takes.
    std::vector<std::function<void()>> forWorkers;
};

}  // namespace engine
