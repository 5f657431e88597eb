#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "client/assets/bundle/ABCommon.h"
#include "engine/core/Routine.h"
#include "engine/core/WorldValue.h"
#include "engine/resource/Bundle.h"

namespace Orvex::inline AB {

using BundlePtr = std::shared_ptr<engine::Bundle>;

/// An open bundle.
struct AssetBundleData {
    AssetBundleData(std::string abPath, bool isIgnore);
    void UpdateUsedTime();
    /// Assets taken out of the bundle stay.
    void Release();

    std::string mPath;
    BundlePtr mAssetBundle;               // none when the file can't be opened
    double mLastUsedTime = 0;             // real time
    std::vector<std::string> mDependABs;  // each use of this bundle is one of theirs
    bool mIsIgnore;                       // no timed release drops it
};
using AssetBundleDataPtr = std::shared_ptr<AssetBundleData>;

using ABAsyncHandler = std::function<void(bool isBundle, BundlePtr handle)>;
using ABDependDelegate = std::function<void(AssetBundleDataPtr data)>;

/// The table of open bundles by name. A bundle is opened after those that it needs.
class ABLoader {
public:
    ABLoader();

    /// Reads the bundle list anew.
    void UpdateABManifest();
    void UpdateABIgnoreSet();

    BundlePtr GetAssetBundle(const std::string& bundlePath);
    AssetBundleDataPtr LoadAssetBundle(const std::string& bundlePath);
    void UpdateUsedTime(const std::string& bundleName);
    const std::vector<std::string>* GetAllDependencies(const std::string& bundleName);
    bool IsABIgnore(const std::string& abPath) const { return abIgnoreDict.contains(abPath); }

    /// Waits for files that are still being downloaded.
    engine::Routine GetAssetBundleAsync(std::string bundlePath, ABAsyncHandler callback);
    engine::Routine LoadAssetBundleAsync(std::string bundlePath, ABDependDelegate callback);

    /// True when files of the bundle are missing; they are fetched ahead of all others from now on.
    bool CheckAssetBundle(const std::string& bundlePath);
    bool AssetBundleIsReady(const std::string& bundlePath);
    std::vector<std::string> GetUnfinishAssetBundles(const std::string& bundlePath);
    int GetAssetBundleReadyNum(const std::vector<std::string>& abNames) const;

    void ReleaseAssetBundle(const std::string& bundleName);
    void ReleaseAllAssetBundle(bool force);
    /// Without end: drops what has been idle for long.
    engine::Routine ReleaseUnusedAssetBundle();

    std::unordered_map<std::string, AssetBundleConfig> allDict;      // the bundle list
    std::unordered_map<std::string, AssetBundleDataPtr> abLoadDict;  // what is open
    /// Gives the template paths of the panels that are loaded ahead: what they need stays open. Set by their manager.
    inline static engine::WorldValue<std::function<std::vector<std::string>()>> PreloadedPanels;

    static constexpr float releaseTime = 60, maxStayTime = 300;  // seconds
    static constexpr float loadWait = 0.2f;                      // between two looks for missing files

private:
    static std::string FileOf(const std::string& bundleName);
    static bool HasFile(const std::string& bundleName);
    AssetBundleDataPtr Find(const std::string& bundleName) const;
    /// None, and no entry, when the file can't be opened.
    AssetBundleDataPtr Open(const std::string& bundleName);
    /// The next start does it, when the bundle's file isn't the listed one.
    void FetchIfDamaged(const std::string& bundleName) const;
    void ReleaseIdle(double longerThan);

    std::unordered_map<std::string, std::vector<std::string>> abDepends;
    std::unordered_set<std::string> abIgnoreDict;
};

}  // namespace Orvex::inline AB
