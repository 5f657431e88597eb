#pragma once

#include <atomic>
#include <deque>
#include <map>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "engine/core/Inbox.h"
#include "engine/core/Workers.h"
#include "engine/resource/Resources.h"

namespace engine {

/// The loads that go on over several frames, for Resources. Workers read and decode the files of a load, and then what
/// those refer to; the main thread makes assets of them in small steps, one load after the other.
class LaterLoads {
public:
    explicit LaterLoads(Resources& resources);

    struct Decoder {
        FileDecoder decode;
        const std::type_info* kind;  // of the asset that such a file becomes; none when that differs
    };
    void AddDecoder(const std::string& extension, Decoder decoder);
    const Decoder* FindDecoder(const std::string& file) const;

    struct Asked {
        std::shared_ptr<AssetSource> source;
        std::string path;
        const std::type_info* kind;  // none: a scene, of which only what it refers to is loaded
    };
    using Done = std::function<void(const AssetPtr<Asset>&)>;
    /// `file` is the one to begin with; none when there is nothing to decode.
    void Add(Asked asked, const std::optional<std::string>& file, Done done);
    void DropScenes();
    bool IsEmpty() const { return m_loads.empty(); }
    void WaitForWorkers() { m_workers.Wait(); }

    /// What a worker has made of the file: once, and none when it isn't ready. Throws when the file is damaged.
    std::shared_ptr<void> Take(const AssetSource& source, const std::string& file);

private:
    struct File;
    struct Load {
        Asked asked;
        Done done;
        size_t missing = 0;              // files that workers are busy with
        std::set<const void*> files;     // all that it needs
        std::vector<const File*> ready;  // those of them whose own needs are still to be added
        std::vector<Asked> parts;        // what it refers to
        std::vector<AssetPtr<Asset>> held;
        AssetPtr<Asset> asset;
        SmallSteps steps;
        std::shared_ptr<std::atomic<int>> working = std::make_shared<std::atomic<int>>(0);  // on such work
        size_t next = 0;
        bool begun = false;
    };
    using LoadPtr = std::shared_ptr<Load>;

    /// A file that some load needs, found by a path.
    struct Found {
        std::shared_ptr<AssetSource> source;
        std::string path, extension;
        const std::type_info* kind;
    };
    struct Decoded {
        std::shared_ptr<AssetSource> source;
        std::string file;
        std::shared_ptr<void> content;
        std::string fault;
        std::vector<Found> found;          // what it needs of its own source
        std::vector<AssetNeed> elsewhere;  // what isn't there
    };
    struct File {
        bool ready = false;
        Decoded decoded;
        std::vector<LoadPtr> waiting;
    };
    using Decoders = std::map<std::string, Decoder>;  // by extension

    static bool FindIn(const std::shared_ptr<AssetSource>& source, const AssetNeed& need, const Decoders& decoders,
                       std::vector<Found>& found);
    static Decoded Decode(const FileDecoder& decode, std::shared_ptr<AssetSource> source, std::string file,
                          const Decoders& decoders);
    void Step();
    void Arrive(Decoded decoded);
    /// Of all its ready files, and of what those need in turn.
    void AddNeeds(const LoadPtr& load);
    void AddNeeds(const LoadPtr& load, const File& file);
    void AddFile(const LoadPtr& load, const Found& found);
    void AddFile(const LoadPtr& load, const std::shared_ptr<AssetSource>& source, const std::string& file);
    void Begin(Load& load);
    void LoadPart(Load& load, const Asked& part);
    void WarmUp(Load& load, const AssetPtr<Asset>& asset, const std::type_info& kind);
    void WarmUpScene(Load& load);

    Resources& m_resources;
    std::shared_ptr<const Decoders> m_decoders = std::make_shared<Decoders>();  // workers may hold the one before
    std::deque<LoadPtr> m_loads;
    std::map<std::pair<const AssetSource*, std::string>, File> m_files;  // until no load is left
    Inbox<Decoded> m_decoded;
    Workers m_workers;
};

}  // namespace engine
