/*
 * Finds assets by path and kind, and shares what was read until it is unloaded. A load first looks
 * in the source's m_taken, else picks a file by the kind's extensions and hands it to the kind's
 * reader, which may load further assets the same way. LoadFor goes on to open bundles and the
 * built-in folder. Decoded content comes from m_later if it has it ready, else it is decoded on
 * the spot. Scenes are decoded likewise, but their objects are built in a callback handed to the
 * World. m_partFailed and m_nested follow the nesting, so LoadFrom has to restore both.
 */
#include "engine/resource/Resources.h"

#include <nlohmann/json.hpp>

#include <algorithm>
#include <mutex>

#include "engine/core/Log.h"
#include "engine/core/Tree.h"
#include "engine/io/Files.h"
#include "engine/resource/Bundle.h"
#include "engine/resource/LaterLoads.h"
#include "engine/text/Words.h"

namespace engine {

namespace {

constexpr int mostNested = 20;  // loads, each within the one before: all lie on the stack

class FolderSource final : public AssetSource {
public:
    explicit FolderSource(std::string folder) : m_folder(std::move(folder)) {}

    std::optional<Bytes> Read(const std::string& file) override {
        auto spelled = Spelled(file);
        return spelled ? files::Read(m_folder + "/" + *spelled) : std::nullopt;
    }
    bool Has(const std::string& file) override { return Spelled(file).has_value(); }

private:
    /// As the disk has it, whatever its case.
    std::optional<std::string> Spelled(const std::string& file) {
        if (!files::IsInside(file)) return std::nullopt;
        // The exact spelling needs neither the list nor the lock, since m_folder is const.
        if (files::Size(m_folder + "/" + file) >= 0) return file;
        std::lock_guard guard(m_lock);
        // The folder is listed once, at the first name that isn't found as written. A file added
        // after that is found only by its exact spelling. Of two names that differ only in case,
        // emplace keeps the one listed first.
        if (!m_listed)
            for (const std::string& known : files::List(m_folder)) m_spelled.emplace(Lower(known), known);
        m_listed = true;
        auto found = m_spelled.find(Lower(file));
        return found == m_spelled.end() ? std::nullopt : std::optional(found->second);
    }

    const std::string m_folder;
    std::mutex m_lock;
    bool m_listed = false;                                   // guarded by m_lock
    std::unordered_map<std::string, std::string> m_spelled;  // guarded by m_lock
};

/// The same for all spellings of a path that lead to one asset.
std::string KeyOf(const std::string& path, const std::type_info& kind) {
    // "UI/Atlas/Common:button" and "ui/atlas/common:button" share a key, but ":Button" gets
    // another. The kind goes in front because one path can be loaded as several kinds, each with
    // its own entry.
    std::string key = path;
    // What follows a colon is a name within the file.
    std::transform(key.begin(), std::find(key.begin(), key.end(), ':'), key.begin(), [](char c) { return Lower(c); });
    return std::string(kind.name()) + " " + key;
}

/// All texts that may name an asset.
void FindNeeds(const Json& json, bool isTemplate, std::vector<AssetNeed>& needs) {
    // Only a string directly under "template" is surely a Template. The flag isn't passed on
    // through an array, so strings there count only if they have a '/', and then without a kind.
    if (json.is_object())
        for (auto& [key, value] : json.items()) FindNeeds(value, key == "template", needs);
    if (json.is_array())
        for (const Json& item : json) FindNeeds(item, false, needs);
    if (!json.is_string()) return;
    const auto& text = json.get_ref<const std::string&>();
    if (isTemplate || text.find('/') != std::string::npos)
        needs.push_back({text, isTemplate ? &typeid(Template) : nullptr});
}

DecodedFile DecodeTree(const std::string& file, Bytes bytes, AssetSource&) {
    auto json = std::make_shared<Json>(ParseTree(file, AsText(bytes)));
    std::vector<AssetNeed> needs;
    FindNeeds(*json, false, needs);
    return {std::move(json), std::move(needs)};
}

}  // namespace

Bytes AssetFile::Bytes() const {
    auto bytes = source.Read(name);
    // LoadFrom catches this and logs the resource as damaged.
    if (!bytes) throw std::runtime_error("it can't be read");
    return std::move(*bytes);
}

std::shared_ptr<void> AssetFile::Decode() const { return m_resources.Decode(source, name); }

Resources::Resources(World&)
    : m_source(std::make_shared<FolderSource>(m_folder)),
      m_bundles(std::make_shared<BundleIndex>()),
      m_later(std::make_unique<LaterLoads>(*this)) {
    // The empty extension comes last, so "Data/a.txt" is found as it stands once "Data/a.txt.txt"
    // and the like have failed.
    AddKind<TextAsset>({".txt", ".xml", ".bytes", ".lua", ".json", ""},
                       [](const AssetFile& file) { return std::make_shared<TextAsset>(file.path, file.Bytes()); });
    // Parts are looked up from the template's own source, so a template in a bundle gets the
    // bundle's assets before built-in ones.
    AddKind<Template>({".json"}, [this](const AssetFile& file) {
        return MakeTemplate(
            file.path, *file.Decoded<Json>(),
            [&](const std::string& asset, const std::type_info& kind) { return LoadFor(file.source, asset, kind); });
    });
    // What a ".json" becomes depends on who asks for it.
    m_later->AddDecoder(".json", {DecodeTree, nullptr});
}

Resources::~Resources() {
    // The pending loads go first, while the kinds and sources of this object still exist.
    m_later.reset();
    // A bundle may be held for longer than the world in which its templates live.
    for (auto& bundle : m_bundles->All()) bundle->m_taken.clear();
}

void Resources::SetFolder(std::string folder) {
    m_folder = std::move(folder);
    // The new source starts with an empty m_taken, so everything is read anew from there. Loads
    // already queued keep the source they were asked with.
    m_source = std::make_shared<FolderSource>(m_folder);
}

void Resources::AddDecoder(const std::string& extension, const std::type_info& kind, FileDecoder decoder) {
    m_later->AddDecoder(extension, {std::move(decoder), &kind});
}

const std::vector<std::string>* Resources::ExtensionsOf(const std::type_info& kind) const {
    auto found = m_kinds.find(kind);
    return found == m_kinds.end() ? nullptr : &found->second.extensions;
}

std::optional<std::string> Resources::FindFile(AssetSource& source, const std::string& path,
                                               const std::type_info& kind) const {
    const auto* extensions = ExtensionsOf(kind);
    if (!extensions) return std::nullopt;
    // Without a colon, find gives npos and substr keeps the whole path. "UI/Atlas/Common:button"
    // leaves "UI/Atlas/Common", to which the extensions are added in their order.
    std::string whole = path.substr(0, path.find(':'));
    for (const std::string& extension : *extensions)
        if (source.Has(whole + extension)) return whole + extension;
    return std::nullopt;
}

AssetPtr<Asset> Resources::FindTaken(const AssetSource& source, const std::string& path,
                                     const std::type_info& kind) const {
    auto found = source.m_taken.find(KeyOf(path, kind));
    // Null also stands for an entry that was tried and gave nothing.
    return found == source.m_taken.end() ? nullptr : found->second.asset;
}

std::shared_ptr<void> Resources::Decode(AssetSource& source, const std::string& file) {
    // What was decoded ahead is used first, which saves reading the file again.
    if (auto made = m_later->Take(source, file)) return made;
    const auto* decoder = m_later->FindDecoder(file);
    auto bytes = source.Read(file);
    if (!decoder || !bytes) throw std::runtime_error("it can't be read");
    // The needs are dropped here: on this path the reader loads its parts itself when it comes to
    // them.
    return decoder->decode(file, std::move(*bytes), source).content;
}

AssetPtr<Asset> Resources::LoadFrom(AssetSource& source, const std::string& path, const std::type_info& kind) {
    auto reader = m_kinds.find(kind);
    if (reader == m_kinds.end()) {
        log::Error("Nothing reads assets like " + path);
        return nullptr;
    }
    auto [entry, isNew] = source.m_taken.try_emplace(KeyOf(path, kind));
    // Reading may add parts to this same map. A rehash invalidates iterators but not references to
    // elements, so only `taken` is used from here on.
    AssetSource::Taken& taken = entry->second;
    // An entry still loading has no asset yet, so a circle ends with null here instead of
    // recursing on.
    if (taken.loading) log::Error("The resource " + path + " refers to itself");
    if (!isNew) {
        // A part that failed earlier marks the asset now being read, just as if it had failed
        // within it.
        m_partFailed |= taken.failed;
        return taken.asset;
    }

    auto file = FindFile(source, path, kind);
    // The entry stays, with no asset and not marked as failed, so the next request returns null
    // without looking for the file.
    if (!file) return nullptr;
    taken.loading = true;
    // The flag belongs to the asset being read. It starts out false for this one, and the value of
    // the one around it is put back below.
    const bool earlierPartFailed = std::exchange(m_partFailed, false);
    ++m_nested;
    try {
        // The 20th nested load still runs, the 21st throws. It throws inside the try, so that the
        // count and the loading flag are reset as after other errors.
        if (m_nested > mostNested) throw std::runtime_error("it is nested too deeply in others");
        taken.asset = reader->second.read(AssetFile(*this, path, *file, source));
    } catch (const std::exception& e) {
        log::Error("The resource " + *file + " is damaged: " + e.what());
        taken.failed = true;
    }
    // What was made without one of its parts is tried again like that part.
    taken.failed |= m_partFailed;
    // Failure travels outwards: if A uses B and B uses a damaged C, all three are marked, although
    // A and B may have been made. UnloadUnused then drops all three entries, and the next load of
    // A tries C again.
    m_partFailed = earlierPartFailed || taken.failed;
    taken.loading = false;
    --m_nested;
    return taken.asset;
}

AssetPtr<Asset> Resources::LoadFor(AssetSource& source, const std::string& path, const std::type_info& kind) {
    auto asset = LoadFrom(source, path, kind);
    const auto* extensions = ExtensionsOf(kind);
    if (asset || !extensions) return asset;
    std::string whole = path.substr(0, path.find(':'));
    // The first other bundle with a matching file decides: if its load gives null, the built-in
    // folder isn't asked. The asset's own source is skipped, as it was tried above.
    for (const std::string& extension : *extensions)
        if (auto bundle = m_bundles->Find(whole + extension); bundle && bundle.get() != &source)
            return LoadFrom(*bundle, path, kind);
    return &source == m_source.get() ? nullptr : Load(path, kind);
}

AssetPtr<Asset> Resources::Load(const std::string& path, const std::type_info& kind) {
    return LoadFrom(*m_source, path, kind);
}

std::optional<std::string> Resources::FileToDecode(AssetSource& source, const std::string& path,
                                                   const std::type_info& kind) const {
    // The reader of TextAsset takes raw bytes, so decoding a ".json" ahead would be of no use to
    // it.
    if (kind == typeid(TextAsset) || FindTaken(source, path, kind)) return std::nullopt;
    auto file = FindFile(source, path, kind);
    return file && m_later->FindDecoder(*file) ? file : std::nullopt;
}

std::shared_ptr<AssetLoad> Resources::LoadLater(const std::string& path, const std::type_info& kind,
                                                Callback<void(AssetPtr<Asset>)> loaded,
                                                std::shared_ptr<AssetSource> source) {
    auto load = std::make_shared<AssetLoad>();
    if (!source) source = m_source;
    // This has to come before the call below, which moves `source` away.
    auto file = FileToDecode(*source, path, kind);
    m_later->Add({std::move(source), path, &kind}, file,
                 [load, loaded = std::move(loaded)](const AssetPtr<Asset>& asset) {
                     load->asset = asset;
                     load->done = true;
                     if (loaded) loaded(asset);
                 });
    return load;
}

bool Resources::IsQuick(const std::string& path, const std::type_info& kind, AssetSource* source) const {
    return m_later->IsEmpty() && !FileToDecode(source ? *source : *m_source, path, kind);
}

void Resources::WaitForWorkers() { m_later->WaitForWorkers(); }

void Resources::UnloadUnused() {
    // What goes may have held others.
    for (bool freed = true; freed;) {
        freed = false;
        auto unload = [&freed](AssetSource& source) {
            // A count of 1 means that only this map holds the asset. Entries without an asset have
            // a count of 0 and stay, so missing files remain remembered. Failed ones go even while
            // somebody holds the asset: the holder keeps it, and the next load makes a new one.
            freed |= std::erase_if(source.m_taken, [](const auto& entry) {
                         const AssetSource::Taken& taken = entry.second;
                         return taken.failed || taken.asset.use_count() == 1;
                     }) > 0;
        };
        unload(*m_source);
        for (auto& bundle : m_bundles->All()) unload(*bundle);
    }
}

std::optional<Resources::SceneFile> Resources::FindScene(const std::string& name) const {
    SceneFile scene{m_source, name, "Scenes/" + name};
    // There is no break, so the last bundle that knows the name wins, and the folder's "Scenes/"
    // path stands only if none does.
    for (auto& bundle : m_bundles->All())
        if (auto path = bundle->FindScene(name)) scene = {bundle, name, *path};
    if (scene.source->Has(scene.path + ".json")) return scene;
    log::Error("There is no scene " + name);
    return std::nullopt;
}

/// Tells the load how it ended: with the scene, or without it when the last one who could build it is gone.
std::shared_ptr<bool> Resources::Promise(std::shared_ptr<SceneLoad> load) {
    // The deleter runs when the last copy of the pointer goes, whether the scene was built, an
    // error was thrown or the callback was destroyed without a call. The load therefore ends in
    // each of these cases.
    return {new bool(false), [load = std::move(load)](bool* built) {
                load->done = true;
                load->failed = !*built;
                delete built;
            }};
}

void Resources::ChangeScene(const SceneFile& scene, std::shared_ptr<bool> built) {
    auto json = std::static_pointer_cast<Json>(Decode(*scene.source, scene.path + ".json"));
    // The callback runs later, so it copies `scene`, which keeps its source alive. If MakeScene
    // throws, *built stays false and the load counts as failed.
    World::Current().ChangeScene(scene.name, [this, scene, json = std::move(json), built = std::move(built)] {
        MakeScene(scene.name, *json, [&](const std::string& asset, const std::type_info& kind) {
            return LoadFor(*scene.source, asset, kind);
        });
        *built = true;
    });
}

bool Resources::LoadScene(const std::string& name) {
    auto scene = FindScene(name);
    if (!scene) return false;
    // Only after the scene is found, so that a wrong name leaves earlier requests in place.
    m_later->DropScenes();
    return World::Guarded("Scene " + name, [&] { ChangeScene(*scene, Promise(std::make_shared<SceneLoad>())); });
}

std::shared_ptr<SceneLoad> Resources::LoadSceneLater(const std::string& name) {
    auto load = std::make_shared<SceneLoad>();
    // Made before the search: if there is no scene, `built` goes at the return, and the caller
    // gets a load that is done and failed.
    auto built = Promise(load);
    auto scene = FindScene(name);
    if (!scene) return load;
    m_later->DropScenes();
    m_later->Add(
        {scene->source, scene->path, nullptr}, scene->path + ".json",
        [this, scene = *scene, built = std::move(built)](const AssetPtr<Asset>&) { ChangeScene(scene, built); });
    return load;
}

}  // namespace engine
