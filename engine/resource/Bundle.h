#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

#include "engine/io/Archive.h"
#include "engine/resource/Resources.h"

namespace engine {

/// An open bundle: a zip file with assets and the manifest "bundle.json", {"assets": ["ui/hpbar", ...], "scene":
/// false}. Open those that it needs first, or at least before taking an asset that refers to theirs: references look in
/// the bundle itself, in all other open ones and among the built-in resources. Letting the last pointer go closes it;
/// assets taken out of it stay with their holders.
class Bundle final : public AssetSource {
public:
    /// Null, with a line in the log, when there is no such file or it is damaged.
    static std::shared_ptr<Bundle> Open(const std::string& file);
    ~Bundle() override;

    /// Resource paths in lower case, as AssetNameOf makes them, in the bundle's order.
    const std::vector<std::string>& AssetNames() const { return m_names; }
    bool IsScene() const { return m_scene; }

    /// Null when the bundle holds no such asset of that kind. The case of the name doesn't matter.
    template <class T>
    AssetPtr<T> Load(const std::string& name) {
        return std::static_pointer_cast<T>(Load(name, typeid(T)));
    }
    AssetPtr<Asset> Load(const std::string& name, const std::type_info& kind);

    std::optional<std::vector<uint8_t>> Read(const std::string& file) override;
    bool Has(const std::string& file) override;
    std::string KeyOf(const std::string& path) const override;
    /// Path of the scene whose last part is that name.
    std::optional<std::string> FindScene(const std::string& name) const;

private:
    explicit Bundle(const std::string& file) : m_zip(file) {}

    ZipReader m_zip;
    std::vector<std::string> m_names;
    bool m_scene = false;
};

struct BundleFile {
    std::string path;  // resource path with extension, "UI/HPBar.json"
    Bytes bytes;
    bool isAsset = true;  // false for what only other files of the bundle read
};

/// The resource path under which a file is asked for: without its extension, but for scripts, "Lua/main.lua".
std::string AssetNameOf(const std::string& file);

/// A bundle's file, for those who publish. Throws std::runtime_error when two paths differ in nothing but case.
Bytes MakeBundle(std::vector<BundleFile> files, bool isScene = false);

}  // namespace engine
