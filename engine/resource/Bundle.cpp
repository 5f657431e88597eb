#include "engine/resource/Bundle.h"

#include <algorithm>
#include <nlohmann/json.hpp>

#include "engine/core/Log.h"
#include "engine/text/Words.h"

namespace engine {

namespace {

constexpr const char* manifestName = "bundle.json";

std::string LastPart(const std::string& path) { return path.substr(path.rfind('/') + 1); }

}  // namespace

std::shared_ptr<Bundle> Bundle::Open(const std::string& file) {
    try {
        std::shared_ptr<Bundle> bundle(new Bundle(file));
        auto text = bundle->Read(manifestName);
        if (!text) throw std::runtime_error("it has no manifest");
        auto manifest = nlohmann::json::parse(*text);
        bundle->m_names = manifest.at("assets").get<std::vector<std::string>>();
        bundle->m_scene = manifest.value("scene", false);
        auto& open = Resources::Current().m_bundles;
        std::erase_if(open, [](auto& other) { return other.expired(); });
        open.push_back(bundle);
        return bundle;
    } catch (const std::exception& e) {
        log::Error("The bundle " + file + " can't be opened: " + e.what());
        return nullptr;
    }
}

Bundle::~Bundle() = default;

AssetPtr<Asset> Bundle::Load(const std::string& name, const std::type_info& kind) {
    return Resources::Current().LoadFrom(*this, name, kind);
}

std::optional<std::vector<uint8_t>> Bundle::Read(const std::string& file) {
    auto entry = m_zip.Find(Lower(file));
    if (!entry) return std::nullopt;
    return m_zip.Read(*entry);
}

bool Bundle::Has(const std::string& file) { return m_zip.Find(Lower(file)).has_value(); }

std::string Bundle::KeyOf(const std::string& path) const { return Lower(path); }

std::optional<std::string> Bundle::FindScene(const std::string& name) const {
    if (!m_scene) return std::nullopt;
    auto found = std::find_if(m_names.begin(), m_names.end(),
                              [wanted = Lower(name)](const std::string& path) { return LastPart(path) == wanted; });
    return found == m_names.end() ? std::nullopt : std::optional(*found);
}

std::string AssetNameOf(const std::string& file) {
    if (file.ends_with(".lua")) return file;
    return file.substr(0, file.size() - LastPart(file).size()) + LastPart(file).substr(0, LastPart(file).rfind('.'));
}

Bytes MakeBundle(std::vector<BundleFile> files, bool isScene) {
    std::vector<std::string> names;
    for (const BundleFile& file : files) {
        std::string name = Lower(AssetNameOf(file.path));
        if (file.isAsset && std::find(names.begin(), names.end(), name) == names.end()) names.push_back(name);
    }
    ZipWriter zip;
    std::string manifest = nlohmann::json{{"assets", names}, {"scene", isScene}}.dump();
    zip.Add(manifestName, Bytes(manifest.begin(), manifest.end()));
    for (BundleFile& file : files) zip.Add(Lower(file.path), std::move(file.bytes));
    return zip.Finish();
}

}  // namespace engine
