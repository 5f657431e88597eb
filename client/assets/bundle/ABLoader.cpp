/*
 * Opens bundles from the device's folder, keeps them in a table by name and drops those that lie
 * idle. Direct requests open a bundle at once or give nothing, while the routines first wait until
 * all needed files are there. Both open what a bundle needs before the bundle itself, and renew
 * the time of use of the whole group. The timed release goes by these times and spares what the
 * main and preloaded panels need. Damaged files are reported to ABCommon::FetchAnew.
 */
#include "client/assets/bundle/ABLoader.h"

#include <algorithm>

#include "client/assets/bundle/ABMgr.h"
#include "client/assets/update/ABUpdateMgr.h"
#include "client/assets/update/JsonTool.h"
#include "client/core/LogMgr.h"
#include "engine/io/Digest.h"
#include "engine/io/Files.h"
#include "engine/text/Words.h"

namespace Orvex::inline AB {

namespace {

// Always shown: what they need stays open.
constexpr const char* mainPanels[] = {"ActivityBar",       "BatteryNet", "ChatInfo",      "FunctionBar", "PlayerInfo",
                                      "PageRechargeEntry", "RightBar",   "SkillUIParent", "TaskAndTeam"};

}  // namespace

// The ignore flag is fixed at opening: a later UpdateABIgnoreSet counts only for bundles opened
// after it.
AssetBundleData::AssetBundleData(std::string abPath, bool isIgnore)
    : mPath(std::move(abPath)), mLastUsedTime(engine::RealNow()), mIsIgnore(isIgnore) {}

void AssetBundleData::UpdateUsedTime() { mLastUsedTime = engine::RealNow(); }

// Gives up this entry's share only. A caller who still holds the BundlePtr keeps the bundle object
// alive.
void AssetBundleData::Release() {
    mDependABs.clear();
    mAssetBundle.reset();
}

ABLoader::ABLoader() { UpdateABManifest(); }

void ABLoader::UpdateABManifest() {
    // The dependency lists were worked out from the old rows, so they must go together with them.
    abDepends.clear();
    allDict.clear();
    try {
        for (auto& row : JsonTool::LoadAllABConfig<AssetBundleConfig>(ABCommon::ABListPath())) {
            std::string name = row.RelativePath;
            // The name is a copy, because the row is moved from in the same call. A name listed
            // twice counts as damage, like an unreadable list.
            if (!allDict.try_emplace(name, std::move(row)).second) throw std::runtime_error(name + " is listed twice");
        }
    } catch (const std::exception& e) {
        LogMgr::WarningLog("The bundle list is damaged: " + std::string(e.what()));
        ABCommon::FetchAnew(ABCommon::ABListPath());
        return;
    }
    UpdateABIgnoreSet();
}

void ABLoader::UpdateABIgnoreSet() {
    abIgnoreDict.clear();
    // Keeps what the panel needs, not the panel's own bundle. A panel whose bundle isn't listed
    // adds nothing.
    auto keepNeeds = [this](const std::string& panel) {
        if (auto* needed = GetAllDependencies(ABMgr::BundleNameOf(panel, typeid(engine::Template), false)))
            abIgnoreDict.insert(needed->begin(), needed->end());
    };
    for (const char* panel : mainPanels) keepNeeds(std::string("UI/Prefabs/UIMain/") + panel);
    if (PreloadedPanels)
        for (const std::string& path : PreloadedPanels()) keepNeeds(path);
}

std::string ABLoader::FileOf(const std::string& bundleName) { return ABCommon::RootDir() + bundleName; }

bool ABLoader::HasFile(const std::string& bundleName) {
    // An empty file counts as present, since its size is 0; only a negative size means that there
    // is none.
    return engine::files::IsInside(bundleName) && engine::files::Size(FileOf(bundleName)) >= 0;
}

AssetBundleDataPtr ABLoader::Find(const std::string& bundleName) const {
    auto found = abLoadDict.find(bundleName);
    return found == abLoadDict.end() ? nullptr : found->second;
}

void ABLoader::FetchIfDamaged(const std::string& bundleName) const {
    // One that just can't be read now may be whole.
    const auto file = engine::files::Read(FileOf(bundleName));
    const auto listed = allDict.find(bundleName);
    // The digests are hex text, so case doesn't matter. An unlisted bundle has nothing to be
    // compared with and is left alone.
    if (file && listed != allDict.end() && !engine::SameIgnoringCase(engine::Md5(*file), listed->second.MD5Value))
        ABCommon::FetchAnew(FileOf(bundleName));
}

AssetBundleDataPtr ABLoader::Open(const std::string& bundleName) {
    auto data = std::make_shared<AssetBundleData>(bundleName, IsABIgnore(bundleName));
    // The handler carries just the name and asks ABMgr for the loader when the posted work runs,
    // so it keeps no pointer to this one.
    data->mAssetBundle = engine::Bundle::Open(FileOf(bundleName), [bundleName] {
        engine::Post([bundleName] { ABMgr::Instance().Loader().FetchIfDamaged(bundleName); });
    });
    if (!data->mAssetBundle) {
        FetchIfDamaged(bundleName);
        return nullptr;
    }
    // A copy, because UpdateABManifest clears abDepends while bundles stay open.
    if (auto* needed = GetAllDependencies(bundleName)) data->mDependABs = *needed;
    abLoadDict[bundleName] = data;
    return data;
}

BundlePtr ABLoader::GetAssetBundle(const std::string& bundlePath) {
    AssetBundleDataPtr data = Find(bundlePath);
    if (!data) data = LoadAssetBundle(bundlePath);
    UpdateUsedTime(bundlePath);
    return data ? data->mAssetBundle : nullptr;
}

// Doesn't check whether the bundle itself is open: GetAssetBundle does that first. A direct call
// opens it anew and replaces the entry.
AssetBundleDataPtr ABLoader::LoadAssetBundle(const std::string& bundlePath) {
    if (!HasFile(bundlePath)) return nullptr;
    if (auto* needed = GetAllDependencies(bundlePath)) {
        for (const std::string& name : *needed) {
            if (!Find(name)) {
                // Those opened so far stay in the table, and the timed release takes care of them.
                if (!HasFile(name)) return nullptr;
                Open(name);
            }
            UpdateUsedTime(name);
        }
    }
    return Open(bundlePath);
}

void ABLoader::UpdateUsedTime(const std::string& bundleName) {
    AssetBundleDataPtr data = Find(bundleName);
    if (!data) return;
    data->UpdateUsedTime();
    // One level is enough, since mDependABs already contains the indirect needs.
    for (const std::string& name : data->mDependABs)
        if (AssetBundleDataPtr needed = Find(name)) needed->UpdateUsedTime();
}

// The pointer leads into abDepends and holds until UpdateABManifest clears it; further entries
// don't move it. Null means not listed, an empty list means no needs.
const std::vector<std::string>* ABLoader::GetAllDependencies(const std::string& bundleName) {
    auto known = abDepends.find(bundleName);
    if (known == abDepends.end()) {
        auto needed = ABCommon::GetAllDependencies(allDict, bundleName);
        if (!needed) return nullptr;
        known = abDepends.emplace(bundleName, std::move(*needed)).first;
    }
    return &known->second;
}

engine::Routine ABLoader::GetAssetBundleAsync(std::string bundlePath, ABAsyncHandler callback) {
    return LoadAssetBundleAsync(bundlePath,
                                [this, bundlePath, callback = std::move(callback)](AssetBundleDataPtr data) {
                                    UpdateUsedTime(bundlePath);
                                    // The first argument is true even when nothing could be
                                    // opened, so the receiver must check the handle.
                                    if (callback) callback(true, data ? data->mAssetBundle : nullptr);
                                });
}

// The parameters are taken by value because the routine outlives the call that started it, and
// references could dangle after the first wait.
engine::Routine ABLoader::LoadAssetBundleAsync(std::string bundlePath, ABDependDelegate callback) {
    std::vector<std::string> needed;
    if (!Find(bundlePath)) {
        const std::vector<std::string>* known = GetAllDependencies(bundlePath);
        // Each need must be open or listed; otherwise the loop below could wait for a file that no
        // list announces.
        bool listed = known && std::all_of(known->begin(), known->end(), [this](const std::string& name) {
                          return Find(name) || allDict.contains(name);
                      });
        if (!listed) {
            if (callback) callback(nullptr);
            co_return;
        }
        // Copied before the wait, during which the list may be read anew and the pointer become
        // invalid.
        needed = *known;
        std::vector<std::string> pending{bundlePath};
        for (const std::string& name : needed)
            if (!Find(name)) pending.push_back(name);
        for (;;) {
            // Files already there drop out in the first pass, so a complete bundle causes no wait.
            // Otherwise the look is repeated every 0.2 seconds, without a time limit.
            std::erase_if(pending, HasFile);
            if (pending.empty()) break;
            co_await engine::Seconds(loadWait);
        }
    }
    for (const std::string& name : needed) {
        // Asked again, because other requests may have opened or released bundles during the wait.
        if (!Find(name)) Open(name);
        UpdateUsedTime(name);
    }
    // Another request may have been quicker.
    AssetBundleDataPtr data = Find(bundlePath);
    if (!data) data = Open(bundlePath);
    if (callback) callback(data);
}

bool ABLoader::CheckAssetBundle(const std::string& bundlePath) {
    std::vector<std::string> missing = GetUnfinishAssetBundles(bundlePath);
    for (const std::string& name : missing) ABUpdateMgr::Instance().TopDownloadAsset(name);
    return !missing.empty();
}

bool ABLoader::AssetBundleIsReady(const std::string& bundlePath) { return GetUnfinishAssetBundles(bundlePath).empty(); }

std::vector<std::string> ABLoader::GetUnfinishAssetBundles(const std::string& bundlePath) {
    std::vector<std::string> missing;
    const std::vector<std::string>* needed = GetAllDependencies(bundlePath);
    if (!needed) return missing;  // built in
    if (!HasFile(bundlePath)) missing.push_back(bundlePath);
    std::remove_copy_if(needed->begin(), needed->end(), std::back_inserter(missing), HasFile);
    return missing;
}

int ABLoader::GetAssetBundleReadyNum(const std::vector<std::string>& abNames) const {
    return static_cast<int>(std::count_if(abNames.begin(), abNames.end(), HasFile));
}

// What the bundle needed stays open, as other bundles may use it too.
void ABLoader::ReleaseAssetBundle(const std::string& bundleName) {
    if (AssetBundleDataPtr data = Find(bundleName)) data->Release();
    abLoadDict.erase(bundleName);
}

void ABLoader::ReleaseIdle(double longerThan) {
    std::erase_if(abLoadDict, [oldest = engine::RealNow() - longerThan](const auto& entry) {
        AssetBundleData& data = *entry.second;
        // With a limit of 300 at time 1000, oldest is 700: a bundle last used at 650 goes, one
        // used at 700 stays.
        if (data.mIsIgnore || data.mLastUsedTime >= oldest) return false;
        data.Release();
        return true;
    });
}

// With force even the ignored bundles go. Without it they stay, as does whatever was used within
// the last second.
void ABLoader::ReleaseAllAssetBundle(bool force) {
    if (force) {
        for (auto& [name, data] : abLoadDict) data->Release();
        abLoadDict.clear();
    } else {
        ReleaseIdle(1);
    }
    engine::Resources::Current().UnloadUnused();
}

engine::Routine ABLoader::ReleaseUnusedAssetBundle() {
    for (;;) {
        co_await engine::Seconds(releaseTime);
        // Looks come 60 seconds apart, so a bundle can lie idle for up to about 360 seconds before
        // it goes.
        ReleaseIdle(maxStayTime);
    }
}

}  // namespace Orvex::inline AB
