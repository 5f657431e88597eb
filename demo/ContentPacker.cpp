/*
 * Turns a content folder into what a content server hands out. Run collects the files, groups them
 * by bundle, packs each group and leaves the publishing to PublishChanges, which compares the new
 * rows with the last list and zips only bundles whose MD5 differs. The private methods share the
 * member maps, so their order matters: Collect must have filled m_byPath before Pack asks Needs
 * for dependencies, and m_rows and m_bundles must be complete before packets are written. Failed
 * reads and writes surface as exceptions from Load and Save. PublishCode stands apart and uses
 * none of these maps.
 */
#include "demo/ContentPacker.h"

#include <algorithm>
#include <nlohmann/json.hpp>
#include <stdexcept>

#include "client/assets/bundle/ABMgr.h"
#include "client/assets/update/CompTools.h"
#include "client/assets/update/JsonTool.h"
#include "engine/audio/Audio.h"
#include "engine/io/Archive.h"
#include "engine/io/Digest.h"
#include "engine/io/Files.h"
#include "engine/render/Gltf.h"
#include "engine/render/Material.h"
#include "engine/render/Sprite.h"
#include "engine/resource/Bundle.h"

namespace demo {

namespace files = engine::files;
using engine::Bytes;
using Json = nlohmann::json;
using Orvex::ABMgr;
using Orvex::ABPacket;
using Orvex::AssetBundleConfig;

namespace {

// Beginnings of paths, not whole names. One that ends in a dot stands for a single file with
// whatever extension: "Data/UpSetting." fits "Data/UpSetting.xml" but not "Data/UpSettings.xml".
constexpr const char* builtInOnly[] = {"Shaders/",   "Data/UpSetting.", "UI/Localization.",
                                       "UI/Colors.", "Models/Clips.",   "Movies/Opening."};
// Fetched while the player plays, but for what the rest needs.
constexpr const char* canWait[] = {"assets/resources/audio/", "assets/resources/effect/", "assets/scene/allmap/map"};

// Taking the array by reference keeps its length N, which std::end needs; a plain pointer would
// lose it.
template <size_t N>
bool StartsWithOneOf(const char* const (&beginnings)[N], const std::string& text) {
    return std::any_of(std::begin(beginnings), std::end(beginnings),
                       [&](const char* start) { return text.starts_with(start); });
}

Bytes Load(const std::string& path) {
    auto bytes = files::Read(path);
    if (!bytes) throw std::runtime_error(path + " can't be read");
    // The move matters: returning `*bytes` as it is would copy the whole file.
    return std::move(*bytes);
}

void Save(const std::string& path, engine::ByteView bytes) {
    if (!files::Write(path, bytes)) throw std::runtime_error(path + " can't be written");
}

// Includes the dot: "a/b.tar.gz" gives ".gz". A dot in a folder's name doesn't count, so "a.b/c"
// gives "", as does a name without a dot.
std::string Extension(const std::string& file) {
    size_t dot = file.rfind('.');
    return dot == std::string::npos || file.find('/', dot) != std::string::npos ? "" : file.substr(dot);
}

std::string WithoutExtension(const std::string& file) { return file.substr(0, file.size() - Extension(file).size()); }

/// As the client names the bundle when it asks for an asset of that kind.
std::string BundleOf(const std::string& file, const Json& json) {
    std::string path = engine::AssetNameOf(file), extension = Extension(file);
    auto one = [&](std::initializer_list<const char*> known) {
        return std::find(known.begin(), known.end(), extension) != known.end();
    };
    if (file.starts_with("Scenes/")) {
        // The null JSON that Needs passes, and JSON that is no object, lead to the empty name;
        // Collect takes that as a sign to leave the file out.
        std::string scene = json.is_object() ? json.value("path", "") : "";
        return scene.empty() ? "" : ABMgr::BundleNameOf(scene, typeid(engine::Asset), true);
    }
    const std::type_info* kind = &typeid(engine::Asset);
    // The same extension can mean two kinds: a .json below Data/ is a text, elsewhere it is a
    // template. Whatever fits no branch stays a plain Asset.
    if (one({".gltf", ".glb"}) || (extension == ".json" && !file.starts_with("Data/")))
        kind = &typeid(engine::Template);
    else if (one({".txt", ".xml", ".bytes", ".lua", ".json", ""}))
        kind = &typeid(engine::TextAsset);
    else if (one({".png", ".jpg"}))
        kind = &typeid(engine::Texture);
    else if (one({".wav", ".ogg", ".flac", ".opus"}))
        kind = &typeid(engine::AudioClip);
    else if (one({".material"}))
        kind = &typeid(engine::Material);
    return ABMgr::BundleNameOf(path, *kind, false);
}

/// All models beside one picture use the picture's own bundle.
bool IsShared(const std::string& user, const std::string& file) {
    return Extension(user) == ".gltf" && (Extension(file) == ".png" || Extension(file) == ".jpg");
}

/// As the engine reads it; discarded where a file needn't be JSON.
Json ReadJson(const std::string& file, const Bytes& bytes) {
    const bool hasToBe = Extension(file) == ".json";
    try {
        // The third argument lets the parser throw, the fourth makes it skip comments. A picture
        // or plain text thus yields a discarded value instead of an exception, and CollectTexts
        // finds nothing in it.
        return Json::parse(bytes, nullptr, hasToBe, true);
    } catch (const Json::exception& e) {
        throw std::runtime_error(file + " can't be read: " + e.what());
    }
}

// Goes down through arrays and objects. Iterating over an object gives its values, so keys aren't
// collected.
void CollectTexts(const Json& json, std::vector<std::string>& texts) {
    if (json.is_string()) texts.push_back(json.get<std::string>());
    if (json.is_structured())
        for (const Json& item : json) CollectTexts(item, texts);
}

}  // namespace

// m_assets is built from m_server, which works because the header declares m_server before it;
// members are initialised in that order, whatever the order here.
ContentPacker::ContentPacker(std::string contentFolder, std::string serverFolder)
    : m_content(std::move(contentFolder) + "/"),
      m_server(std::move(serverFolder) + "/"),
      m_assets(m_server + "Assets/Android/") {}

int ContentPacker::Run() {
    // Lets one packer run several times: leftovers would publish files that have since been
    // deleted.
    m_found.clear(), m_byPath.clear(), m_rows.clear(), m_bundles.clear();
    Collect();
    std::map<std::string, std::vector<const Asset*>> byBundle;
    // The pointers stay valid because m_found doesn't grow after Collect.
    for (const Asset& asset : m_found) byBundle[asset.bundle].push_back(&asset);
    for (auto& [bundle, assets] : byBundle) Pack(bundle, assets);
    // Clients ask for it before they have any bundle.
    if (auto servers = files::Read(m_content + "Data/ServerList.xml")) Save(m_server + "ServerList.xml", *servers);
    return PublishChanges();
}

void ContentPacker::Collect() {
    for (const std::string& file : files::List(m_content)) {
        if (file.find('/') == std::string::npos || StartsWithOneOf(builtInOnly, file)) continue;
        Asset asset{.file = file, .bytes = Load(m_content + file)};
        // Parsed before the bundle is known, since a scene's bundle comes from the "path" within
        // its JSON.
        Json json = ReadJson(asset.file, asset.bytes);
        asset.bundle = BundleOf(file, json);
        if (asset.bundle.empty()) continue;
        CollectTexts(json, asset.references);
        // Other files may refer to an asset by either form of its path. The value is a set because
        // files that differ in extension alone, such as a picture and a text, share a path but can
        // lie in different bundles.
        m_byPath[WithoutExtension(file)].insert(asset.bundle);
        m_byPath[engine::AssetNameOf(file)].insert(asset.bundle);
        m_found.push_back(std::move(asset));
    }
}

// Works out which other bundles have to be there for this asset: first pictures beside a model,
// then whatever its texts name. Texts that match no known path are ordinary words and are passed
// over. The result is sorted and free of duplicates.
std::vector<std::string> ContentPacker::Needs(const Asset& asset) const {
    std::set<std::string> needed;
    for (const std::string& file : FilesBeside(asset))
        if (IsShared(asset.file, file)) needed.insert(BundleOf(file, {}));
    for (const std::string& text : asset.references) {
        size_t colon = text.find(':');
        // Without a colon, substr(0, npos) keeps the whole text; "UI/Hall:button" is looked up as
        // "UI/Hall".
        auto found = m_byPath.find(text.substr(0, colon));
        if (found == m_byPath.end()) continue;
        // "Atlas:sprite" names a part of the atlas, not the texture beside it.
        std::string atlas = ABMgr::BundleNameOf(text, typeid(engine::Sprite), false);
        if (colon != std::string::npos && found->second.contains(atlas))
            needed.insert(atlas);
        else
            needed.insert(found->second.begin(), found->second.end());
    }
    // Assets of one bundle may name each other, but a bundle must not be listed as its own
    // dependency.
    needed.erase(asset.bundle);
    return {needed.begin(), needed.end()};
}

// Finds files that an asset names relative to its own folder. Any text may turn up among the
// references, so one counts only if it has an extension, passes IsInside and belongs to a file
// that exists.
std::vector<std::string> ContentPacker::FilesBeside(const Asset& asset) const {
    std::string folder = asset.file.substr(0, asset.file.rfind('/') + 1);
    std::vector<std::string> beside;
    for (const std::string& text : asset.references) {
        std::string file = Extension(asset.file) == ".gltf" ? engine::gltf::FileNameOf(text) : text;
        if (!Extension(file).empty() && files::IsInside(file) && files::Size(m_content + folder + file) >= 0)
            beside.push_back(folder + file);
    }
    return beside;
}

void ContentPacker::Pack(const std::string& bundle, const std::vector<const Asset*>& assets) {
    // Keyed by file name, so a file that several assets use is packed once, and the order of files
    // doesn't depend on who named them first.
    std::map<std::string, engine::BundleFile> content;
    AssetBundleConfig row{.RelativePath = bundle, .Build = 1};
    bool isScene = bundle.ends_with(".scene");
    for (const Asset* asset : assets) {
        // Assigned, while files beside are added with try_emplace: a file that is an asset of this
        // bundle keeps its `true`, whichever of the two comes first.
        content[asset->file] = {asset->file, asset->bytes, true};
        for (const std::string& file : FilesBeside(*asset))
            if (!IsShared(asset->file, file))
                content.try_emplace(file, engine::BundleFile{file, Load(m_content + file), false});
        // Two assets can add the same name here; NeededFirst copes with repeated ones.
        for (const std::string& name : Needs(*asset)) row.Depends.push_back(name);
    }
    std::vector<engine::BundleFile> files;
    for (auto& [name, file] : content) files.push_back(std::move(file));
    Bytes packed = engine::MakeBundle(std::move(files), isScene);
    row.FileSize = static_cast<int64_t>(packed.size());
    row.MD5Value = engine::Md5(packed);
    m_rows[bundle] = std::move(row);
    m_bundles[bundle] = std::move(packed);
}

// Starts from the bundles that don't match canWait and follows their dependencies with a stack. An
// effect that an interface bundle depends on therefore comes first too, although its own name says
// it can wait.
std::set<std::string> ContentPacker::NeededFirst() const {
    std::set<std::string> needed;
    std::vector<std::string> open;
    for (auto& [name, row] : m_rows)
        if (!StartsWithOneOf(canWait, name)) open.push_back(name);
    while (!open.empty()) {
        std::string name = std::move(open.back());
        open.pop_back();
        // Also ends cycles: a name that is already in the set isn't followed again.
        if (!needed.insert(name).second) continue;
        if (auto row = m_rows.find(name); row != m_rows.end())
            open.insert(open.end(), row->second.Depends.begin(), row->second.Depends.end());
    }
    return needed;
}

int ContentPacker::PublishChanges() {
    const std::string bundleList = m_assets + "ABList", versionFile = m_server + "Version.txt";
    std::vector<AssetBundleConfig> rows;
    // m_rows is sorted by name, so unchanged content gives the same text as last time and the
    // comparison below can end the run early.
    for (auto& [name, row] : m_rows) rows.push_back(row);
    std::string text = Orvex::JsonHelper::ToJson(rows, true);
    if (files::ReadText(bundleList) == text) return 0;

    std::map<std::string, std::string> published;
    for (auto& row : Orvex::JsonTool::LoadAllABConfig<AssetBundleConfig>(bundleList))
        published[row.RelativePath] = row.MD5Value;
    ABPacket list(m_assets);
    list.LoadDataFromBytes();
    size_t before = list.GetPacketData().size();
    std::string lastVersion = files::ReadText(versionFile).value_or("1.0.0");
    // Takes the number after the last dot: "1.0.0" gives 0. This run's packets bear 0 and the file
    // then says "1.0.1"; the next run with changes makes packets of version 1.
    int version = std::stoi(lastVersion.substr(lastVersion.rfind('.') + 1));
    std::vector<std::string> first, later;
    const std::set<std::string> neededFirst = NeededFirst();
    for (auto& [name, row] : m_rows) {
        if (auto known = published.find(name); known != published.end() && known->second == row.MD5Value) continue;
        // An update replaces what the player may have in use: it never waits.
        (version == 0 && !neededFirst.contains(name) ? later : first).push_back(name);
    }
    WritePackets(version, 0, first, list);
    WritePackets(version, 1, later, list);

    list.SaveDataToBytes();
    list.SaveDataToText();
    Orvex::ZipCompTool::CompressFile(list.BytesFilePath(), list.BytesFilePath() + "_Compress");
    Save(bundleList + "_Compress", Orvex::ZipCompTool::CompressBytes(Bytes(text.begin(), text.end())));
    // Clients look here first: by now they find all that belongs to it.
    Save(versionFile, engine::AsBytes("1.0." + std::to_string(version + 1)));
    // Written last because the next run compares with it: a run that fails earlier isn't mistaken
    // for a finished one.
    Save(bundleList, engine::AsBytes(text));
    return static_cast<int>(list.GetPacketData().size() - before);
}

void ContentPacker::WritePackets(int version, int level, const std::vector<std::string>& bundles,
                                 ABPacket& list) const {
    for (size_t next = 0, number = 0; next < bundles.size(); ++number) {
        auto packet = std::make_shared<Orvex::ABPacketData>(version, level, static_cast<int32_t>(number));
        engine::ZipWriter zip;
        // The size is checked before a bundle is added, so the last one may exceed the limit and a
        // large bundle still finds a place. With 64 KiB, bundles of 40, 30 and 10 KiB make one
        // packet of the first two and another of the third. Sizes are counted before zipping.
        // packetSize must be above 0, or no bundle would ever be taken.
        for (int64_t size = 0; next < bundles.size() && size < packetSize; ++next) {
            const Bytes& bundle = m_bundles.at(bundles[next]);
            size += static_cast<int64_t>(bundle.size());
            packet->AddFile(bundles[next]);
            zip.Add(bundles[next], bundle);
        }
        Bytes packed = zip.Finish();
        packet->UpdatePacketSize(static_cast<int64_t>(packed.size()));
        Save(m_assets + packet->PacketName, packed);
        list.AppendPacketData(std::move(packet));
    }
}

void ContentPacker::PublishCode(const std::string& file, const std::string& version,
                                engine::ByteView privateKey) const {
    const std::string folder = m_server + "Dll/";
    Bytes code = Load(file);
    // The signature covers the uncompressed code, and must be made before the next line moves
    // `code` away.
    Save(folder + "GameCode.bytes.sig", engine::AsBytes(engine::EncodeBase64(engine::Sign(code, privateKey))));
    Save(folder + "GameCode.bytes", Orvex::ZipCompTool::CompressBytes(std::move(code)));
    // Comes after the code and its signature, so a failure in saving those leaves the old version
    // in place.
    Save(folder + "DllVersion.txt", engine::AsBytes(version));
}

}  // namespace demo
