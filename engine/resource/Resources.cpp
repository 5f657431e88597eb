#include "engine/resource/Resources.h"

#include "engine/core/Log.h"
#include "engine/core/Tree.h"
#include "engine/io/Files.h"

namespace engine {

namespace {

class FolderSource final : public AssetSource {
public:
    explicit FolderSource(std::string folder) : m_folder(std::move(folder)) {}

    std::optional<std::vector<uint8_t>> Read(const std::string& file) override {
        if (!files::IsInside(file)) return std::nullopt;
        return files::Read(m_folder + "/" + file);
    }
    bool Has(const std::string& file) override { return files::IsInside(file) && files::Size(m_folder + "/" + file) >= 0; }

private:
    std::string m_folder;
};

}  // namespace

Resources::Resources(World&) : m_source(std::make_unique<FolderSource>(m_folder)) {
    AddKind<TextAsset>({".txt", ".xml", ".bytes", ".lua", ".json", ""},
                       [](const std::string& path, std::vector<uint8_t> bytes, AssetSource&) {
                           return std::make_shared<TextAsset>(path, std::move(bytes));
                       });
    AddKind<Template>({".json"}, [this](const std::string& path, std::vector<uint8_t> bytes, AssetSource& source) {
        std::string_view text(reinterpret_cast<const char*>(bytes.data()), bytes.size());
        return ReadTemplate(path, text, [this, &source](const std::string& asset, const std::type_info& kind) {
            AssetPtr<Asset> found = LoadFrom(source, asset, kind);
            return found ? found : Load(asset, kind);
        });
    });
}

void Resources::SetFolder(std::string folder) {
    m_folder = std::move(folder);
    m_source = std::make_unique<FolderSource>(m_folder);
    m_known.clear();
}

const std::vector<std::string>* Resources::ExtensionsOf(const std::type_info& kind) const {
    auto found = m_kinds.find(kind);
    return found == m_kinds.end() ? nullptr : &found->second.extensions;
}

AssetPtr<Asset> Resources::LoadFrom(AssetSource& source, const std::string& path, const std::type_info& kind) {
    auto found = m_kinds.find(kind);
    if (found == m_kinds.end()) {
        log::Error("Nothing reads assets like " + path);
        return nullptr;
    }
    for (const std::string& extension : found->second.extensions) {
        std::string file = path + extension;
        if (!source.Has(file)) continue;
        try {
            if (auto bytes = source.Read(file)) return found->second.read(path, std::move(*bytes), source);
            log::Error("The resource " + file + " can't be read");
        } catch (const std::exception& e) {
            log::Error("The resource " + file + " is damaged: " + e.what());
        }
        return nullptr;
    }
    return nullptr;
}

AssetPtr<Asset> Resources::Load(const std::string& path, const std::type_info& kind) {
    Known& known = m_known[std::string(kind.name()) + " " + path];
    if (known.missing) return nullptr;
    if (auto asset = known.asset.lock()) return asset;
    auto asset = LoadFrom(*m_source, path, kind);
    // Loading may have loaded others, and the table may have moved.
    Known& entry = m_known[std::string(kind.name()) + " " + path];
    entry.asset = asset;
    entry.missing = !asset;
    return asset;
}

std::shared_ptr<AssetLoad> Resources::LoadLater(const std::string& path, const std::type_info& kind,
                                                std::function<void(AssetPtr<Asset>)> loaded) {
    auto load = std::make_shared<AssetLoad>();
    Post([this, load, path, &kind, loaded = std::move(loaded)] {
        load->asset = Load(path, kind);
        load->done = true;
        if (loaded) loaded(load->asset);
    });
    return load;
}

bool Resources::LoadScene(const std::string& name) { return LoadSceneFrom(*m_source, "Scenes/" + name, name); }

bool Resources::LoadSceneFrom(AssetSource& source, const std::string& path, const std::string& name) {
    auto bytes = source.Read(path + ".json");
    if (!bytes) {
        log::Error("There is no scene " + path);
        return false;
    }
    World::Current().ChangeScene(name, [this, name, text = std::string(bytes->begin(), bytes->end())] {
        BuildScene(name, text, [this](const std::string& asset, const std::type_info& kind) { return Load(asset, kind); });
    });
    return true;
}

}  // namespace engine
