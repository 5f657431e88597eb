#pragma once

#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <typeinfo>
#include <unordered_map>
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
    /// Null when there is no such file or it is damaged, which is logged once for each state of the file. Damage within
    /// shows only later: built-in files take the place of those that can't be read, and `onDamage` is told, on any
    /// thread.
    static std::shared_ptr<Bundle> Open(const std::string& file, std::function<void()> onDamage = {});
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

    std::optional<Bytes> Read(const std::string& file) override;
    bool Has(const std::string& file) override;
    /// Path of the scene whose last part is that name.
    std::optional<std::string> FindScene(const std::string& name) const;

private:
    friend class BundleIndex;

    explicit Bundle(const std::string& file);
    void CheckNames() const;

    const ZipReader m_zip;  // of which each reading thread has a copy
    std::mutex m_lock;
    std::vector<ZipReader> m_idle;  // such copies; guarded by m_lock
    std::unordered_map<std::string, size_t> m_files;
    std::vector<std::string> m_names;
    bool m_scene = false;
    std::weak_ptr<BundleIndex> m_index;
    std::shared_ptr<AssetSource> m_builtIn;
    std::function<void()> m_onDamage;
};

/// Which of the open bundles holds a file. The main thread's.
class BundleIndex {
public:
    void Add(Bundle& bundle);
    void Remove(Bundle& bundle);
    /// The one that was opened first; none when no bundle has it. The case of the name doesn't matter.
    std::shared_ptr<Bundle> Find(const std::string& file) const;
    std::vector<std::shared_ptr<Bundle>> All() const;

private:
    std::unordered_map<std::string, std::vector<Bundle*>> m_byFile;
    std::vector<Bundle*> m_all;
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
