/*
 * Opens zip bundles, reads files out of them, keeps an index of which open bundle holds which
 * file, and builds new bundles. Bundle::Open reads and checks the manifest before it adds the
 * bundle to the index that Resources holds, and the destructor takes it out again. Read may run on
 * several threads at once, each with a zip reader of its own, while the index belongs to the main
 * thread. Names are compared in lower case throughout: MakeBundle writes them so, and lookups
 * convert what they are asked for.
 */
#include "engine/resource/Bundle.h"

#include <algorithm>
#include <nlohmann/json.hpp>
#include <unordered_set>

#include "engine/core/Log.h"
#include "engine/io/Files.h"
#include "engine/text/Words.h"

namespace engine {

namespace {

constexpr const char* manifestName = "bundle.json";

std::string LastPart(const std::string& path) { return path.substr(path.rfind('/') + 1); }

/// Pictures, sounds and films of kinds that are packed by themselves.
bool IsPacked(const std::string& path) {
    // The comparison minds case, so the path has to be in lower case already, as MakeBundle passes
    // it.
    constexpr std::string_view kinds[] = {".png", ".jpg", ".ogg", ".opus", ".flac", ".webm", ".mp4"};
    return std::any_of(std::begin(kinds), std::end(kinds), [&](auto kind) { return path.ends_with(kind); });
}

}  // namespace

Bundle::Bundle(const std::string& file) : m_zip(file) {
    const auto& entries = m_zip.Entries();
    m_files.reserve(entries.size());
    for (size_t i = 0; i < entries.size(); ++i) m_files.emplace(entries[i].name, i);
}

std::shared_ptr<Bundle> Bundle::Open(const std::string& file, std::function<void()> onDamage) {
    Resources& resources = Resources::Current();
    std::string state = files::StateOf(file);
    auto damaged = resources.m_damaged.find(file);
    if (damaged != resources.m_damaged.end()) {
        // The same state has failed before and been logged, so it isn't tried again. A changed
        // file loses its entry and gets a new attempt.
        if (damaged->second == state) return nullptr;
        resources.m_damaged.erase(damaged);
    }
    try {
        std::shared_ptr<Bundle> bundle(new Bundle(file));
        // Neither m_builtIn nor m_onDamage is set yet, so a damaged manifest ends in the catch
        // below instead of being replaced by a built-in file.
        auto text = bundle->Read(manifestName);
        if (!text) throw std::runtime_error("it has no manifest");
        auto manifest = nlohmann::json::parse(*text);
        bundle->m_names = manifest.at("assets").get<std::vector<std::string>>();
        bundle->m_scene = manifest.value("scene", false);
        bundle->CheckNames();
        bundle->m_builtIn = resources.m_source;
        bundle->m_onDamage = std::move(onDamage);
        bundle->m_index = resources.m_bundles;
        // Comes last, so that a bundle that fails a check never gets into the index. Until m_index
        // is set, the destructor has nothing to remove.
        resources.m_bundles->Add(*bundle);
        return bundle;
    } catch (const std::exception& e) {
        log::Error("The bundle " + file + " can't be opened: " + e.what());
        resources.m_damaged[file] = std::move(state);
        return nullptr;
    }
}

/// A name that is damaged would hide the built-in asset, too.
void Bundle::CheckNames() const {
    std::unordered_set<std::string> there;
    for (auto& [file, entry] : m_files) there.insert(AssetNameOf(file));
    for (const std::string& name : m_names)
        if (!there.contains(name)) throw std::runtime_error("it lacks " + name);
}

Bundle::~Bundle() {
    if (auto index = m_index.lock()) index->Remove(*this);
}

AssetPtr<Asset> Bundle::Load(const std::string& name, const std::type_info& kind) {
    return Resources::Current().LoadFrom(*this, name, kind);
}

std::optional<Bytes> Bundle::Read(const std::string& file) {
    auto entry = m_files.find(Lower(file));
    if (entry == m_files.end()) return std::nullopt;
    std::optional<ZipReader> reader;
    {
        // The lock covers only the list of idle readers, not the reading itself, so threads don't
        // wait for each other's files.
        std::lock_guard guard(m_lock);
        if (!m_idle.empty()) {
            reader = std::move(m_idle.back());
            m_idle.pop_back();
        }
    }
    if (!reader) reader = m_zip.Another();
    try {
        Bytes bytes = reader->Read(entry->second);
        std::lock_guard guard(m_lock);
        m_idle.push_back(std::move(*reader));
        return bytes;
    } catch (const std::exception& e) {
        // The reader that failed isn't put back among the idle ones. Without a built-in file the
        // first exception goes on to the caller, so a damaged file differs from a missing one,
        // which gives nullopt.
        if (m_onDamage) m_onDamage();
        auto builtIn = m_builtIn ? m_builtIn->Read(file) : std::nullopt;
        if (!builtIn) throw;
        log::Warning("The built-in file takes the place of a damaged one: " + std::string(e.what()));
        return builtIn;
    }
}

bool Bundle::Has(const std::string& file) { return m_files.contains(Lower(file)); }

std::optional<std::string> Bundle::FindScene(const std::string& name) const {
    if (!m_scene) return std::nullopt;
    auto found = std::find_if(m_names.begin(), m_names.end(),
                              [wanted = Lower(name)](const std::string& path) { return LastPart(path) == wanted; });
    return found == m_names.end() ? std::nullopt : std::optional(*found);
}

void BundleIndex::Add(Bundle& bundle) {
    m_all.push_back(&bundle);
    // Holders stay in the order of opening, which lets Find take the first. The manifest is left
    // out because every bundle has one.
    for (auto& [file, entry] : bundle.m_files)
        if (file != manifestName) m_byFile[file].push_back(&bundle);
}

void BundleIndex::Remove(Bundle& bundle) {
    std::erase(m_all, &bundle);
    for (auto& [file, entry] : bundle.m_files) {
        auto holders = m_byFile.find(file);
        if (holders == m_byFile.end()) continue;
        std::erase(holders->second, &bundle);
        // Find takes front() without a check, so no empty list may stay behind.
        if (holders->second.empty()) m_byFile.erase(holders);
    }
}

std::shared_ptr<Bundle> BundleIndex::Find(const std::string& file) const {
    auto holders = m_byFile.find(Lower(file));
    return holders == m_byFile.end() ? nullptr
                                     : std::static_pointer_cast<Bundle>(holders->second.front()->shared_from_this());
}

std::vector<std::shared_ptr<Bundle>> BundleIndex::All() const {
    std::vector<std::shared_ptr<Bundle>> all;
    for (Bundle* bundle : m_all) all.push_back(std::static_pointer_cast<Bundle>(bundle->shared_from_this()));
    return all;
}

std::string AssetNameOf(const std::string& file) {
    if (file.ends_with(".lua")) return file;
    // "ui/hpbar.json" becomes "ui/" and "hpbar"; of "ui/a.b.json" only ".json" goes, which leaves
    // "ui/a.b". A name without a dot stays whole, as rfind then gives npos.
    return file.substr(0, file.size() - LastPart(file).size()) + LastPart(file).substr(0, LastPart(file).rfind('.'));
}

Bytes MakeBundle(std::vector<BundleFile> files, bool isScene) {
    std::vector<std::string> names;
    for (const BundleFile& file : files) {
        std::string name = Lower(AssetNameOf(file.path));
        // Files that differ only in extension share one name: "UI/Icon.png" and "UI/Icon.json" are
        // listed once, as "ui/icon".
        if (file.isAsset && std::find(names.begin(), names.end(), name) == names.end()) names.push_back(name);
    }
    ZipWriter zip;
    std::string manifest = nlohmann::json{{"assets", names}, {"scene", isScene}}.dump();
    zip.Add(manifestName, Bytes(manifest.begin(), manifest.end()));
    for (BundleFile& file : files) {
        const std::string path = Lower(file.path);
        zip.Add(path, std::move(file.bytes), IsPacked(path));
    }
    return zip.Finish();
}

}  // namespace engine
