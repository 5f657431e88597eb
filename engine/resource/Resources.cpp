#include "engine/resource/Resources.h"

#include <algorithm>

#include "engine/core/Log.h"
#include "engine/core/Tree.h"
#include "engine/io/Files.h"
#include "engine/resource/Bundle.h"

namespace engine {

namespace {

class FolderSource final : public AssetSource {
public:
    explicit FolderSource(std::string folder) : m_folder(std::move(folder)) {}

    std::optional<std::vector<uint8_t>> Read(const std::string& file) override {
        if (!files::IsInside(file)) return std::nullopt;
        return files::Read(m_folder + "/" + file);
    }
    bool Has(const std::string& file) override {
        return files::IsInside(file) && files::Size(m_folder + "/" + file) >= 0;
    }

private:
    std::string m_folder;
};

}  // namespace

Resources::Resources(World& world) : m_source(std::make_shared<FolderSource>(m_folder)) {
    AddKind<TextAsset>({".txt", ".xml", ".bytes", ".lua", ".json", ""},
                       [](const std::string& path, std::vector<uint8_t> bytes, AssetSource&) {
                           return std::make_shared<TextAsset>(path, std::move(bytes));
                       });
    AddKind<Template>({".json"}, [this](const std::string& path, std::vector<uint8_t> bytes, AssetSource& source) {
        return ReadTemplate(path, AsText(bytes), [this, &source](const std::string& asset, const std::type_info& kind) {
            return LoadFor(source, asset, kind);
        });
    });
    world.AddStep(Stage::Input, "resources", [this](float) { RunLater(); });
}

Resources::~Resources() {
    // A bundle may be held for longer than the world in which its templates live.
    for (auto& bundle : OpenBundles()) bundle->m_taken.clear();
}

void Resources::SetFolder(std::string folder) {
    m_folder = std::move(folder);
    m_source = std::make_shared<FolderSource>(m_folder);
}

const std::vector<std::string>* Resources::ExtensionsOf(const std::type_info& kind) const {
    auto found = m_kinds.find(kind);
    return found == m_kinds.end() ? nullptr : &found->second.extensions;
}

std::optional<std::string> Resources::FindFile(AssetSource& source, const std::string& path, const Kind& kind) const {
    std::string whole = path.substr(0, path.find(':'));
    for (const std::string& extension : kind.extensions)
        if (source.Has(whole + extension)) return whole + extension;
    return std::nullopt;
}

AssetPtr<Asset> Resources::LoadFrom(AssetSource& source, const std::string& path, const std::type_info& kind) {
    auto reader = m_kinds.find(kind);
    if (reader == m_kinds.end()) {
        log::Error("Nothing reads assets like " + path);
        return nullptr;
    }
    auto [entry, isNew] = source.m_taken.try_emplace(std::string(kind.name()) + " " + source.KeyOf(path));
    AssetSource::Taken& taken = entry->second;
    if (taken.loading) log::Error("The resource " + path + " refers to itself");
    if (!isNew) return taken.asset;

    auto file = FindFile(source, path, reader->second);
    if (!file) return nullptr;
    taken.loading = true;
    try {
        auto bytes = source.Read(*file);
        if (!bytes) throw std::runtime_error("it can't be read");
        taken.asset = reader->second.read(path, std::move(*bytes), source);
    } catch (const std::exception& e) {
        log::Error("The resource " + *file + " is damaged: " + e.what());
    }
    taken.loading = false;
    return taken.asset;
}

AssetPtr<Asset> Resources::LoadFor(AssetSource& source, const std::string& path, const std::type_info& kind) {
    auto asset = LoadFrom(source, path, kind);
    auto reader = m_kinds.find(kind);
    if (asset || reader == m_kinds.end()) return asset;
    for (auto& bundle : OpenBundles())
        if (bundle.get() != &source && FindFile(*bundle, path, reader->second)) return LoadFrom(*bundle, path, kind);
    return &source == m_source.get() ? nullptr : Load(path, kind);
}

AssetPtr<Asset> Resources::Load(const std::string& path, const std::type_info& kind) {
    return LoadFrom(*m_source, path, kind);
}

std::shared_ptr<AssetLoad> Resources::LoadLater(const std::string& path, const std::type_info& kind,
                                                Callback<void(AssetPtr<Asset>)> loaded) {
    auto load = std::make_shared<AssetLoad>();
    m_later.push_back([this, load, path, &kind, loaded = std::move(loaded)] {
        load->asset = Load(path, kind);
        load->done = true;
        if (loaded) loaded(load->asset);
    });
    return load;
}

void Resources::RunLater() {
    for (auto& load : std::exchange(m_later, {})) World::Guarded("Loaded resource", load);
}

void Resources::UnloadUnused() {
    // What goes may have held others.
    for (bool freed = true; freed;) {
        freed = false;
        auto unload = [&freed](AssetSource& source) {
            freed |= std::erase_if(source.m_taken,
                                   [](const auto& entry) { return entry.second.asset.use_count() == 1; }) > 0;
        };
        unload(*m_source);
        for (auto& bundle : OpenBundles()) unload(*bundle);
    }
}

std::vector<std::shared_ptr<Bundle>> Resources::OpenBundles() const {
    std::vector<std::shared_ptr<Bundle>> open;
    for (auto& bundle : m_bundles)
        if (auto held = bundle.lock()) open.push_back(std::move(held));
    return open;
}

std::shared_ptr<SceneLoad> Resources::LoadSceneLater(const std::string& name) {
    auto load = std::make_shared<SceneLoad>();
    std::shared_ptr<AssetSource> source = m_source;
    std::string path = "Scenes/" + name;
    for (auto& bundle : OpenBundles())
        if (auto scene = bundle->FindScene(name)) {
            source = bundle;
            path = *scene;
        }
    std::optional<Bytes> bytes;
    World::Guarded("Scene " + name, [&] { bytes = source->Read(path + ".json"); });
    if (!bytes) {
        log::Error("There is no scene " + name);
        load->done = load->failed = true;
        return load;
    }
    // Gone with the change, which never runs when another scene was asked for in the same frame.
    std::shared_ptr<bool> built(new bool(false), [load](bool* flag) {
        load->done = true;
        load->failed = !*flag;
        delete flag;
    });
    World::Current().ChangeScene(name, [this, name, source, bytes = std::move(*bytes), built = std::move(built)] {
        BuildScene(name, AsText(bytes),
                   [&](const std::string& asset, const std::type_info& kind) { return LoadFor(*source, asset, kind); });
        *built = true;
    });
    return load;
}

}  // namespace engine
