/*
 * Works out where bundles, their lists and the version files lie, on the content server and on the
 * device, and what a bundle needs. Most values are built from one another on first use and then
 * kept: the resource version names the version folder, and under it lie the version files and the
 * Out folder with bundles and lists. Changing one of the early values later therefore doesn't move
 * the paths already derived from it.
 */
#include "client/assets/bundle/ABCommon.h"

#include <chrono>
#include <unordered_set>
#include <utility>

#include "client/assets/settings/UpSetting.h"
#include "client/assets/update/DownLoadTask.h"
#include "client/core/LogMgr.h"
#include "engine/io/Files.h"

namespace Orvex::inline AB {

namespace files = engine::files;

namespace {

// Without a readable file the resource version stands in: with a resversion of 1.2.0 and no
// Version.txt, LocalVersion gives 1.2.0.
std::string ReadVersion(const std::string& file) { return files::ReadText(file).value_or(ABCommon::ResVersion()); }

bool WriteVersion(const std::string& file, const std::string& version) {
    if (files::WriteText(file, version)) return true;
    LogMgr::ErrorLog("The version file " + file + " can't be written");
    return false;
}

}  // namespace

const std::string& ABCommon::RootUrl() {
    std::string& url = Instance().mRootUrl;
    if (url.empty()) url = UpSetting::Instance().GetStringValue("RootUrl");
    return url;
}

const std::string& ABCommon::RemoteUrl() {
    std::string& url = Instance().mRemoteUrl;
    if (url.empty()) url = RootUrl() + "Assets/Android/";
    return url;
}

const std::string& ABCommon::ResVersion() {
    std::string& version = Instance().mResVersion;
    if (version.empty()) {
        version = UpSetting::Instance().GetStringValue("resversion");
        // The fallback keeps the version usable as a folder name, and spares later calls from
        // repeating the lookup and the error line.
        if (version.empty()) {
            LogMgr::ErrorLog("ReSetting contains no key:resversion");
            version = "0.0.0";
        }
        LogMgr::Log("res version:" + version);
    }
    return version;
}

std::string ABCommon::VersionFolder() { return files::DataFolder() + "/" + ResVersion() + "/"; }
std::string ABCommon::LocalVersionFilePath() { return VersionFolder() + RootUrlVersionFileName; }
std::string ABCommon::ForceVersionFilePath() { return VersionFolder() + ForceVersionFileName; }

const std::string& ABCommon::LocalVersion() {
    std::string& version = Instance().mLocalVersion;
    if (version.empty()) version = ReadVersion(LocalVersionFilePath());
    return version;
}

const std::string& ABCommon::ForceVersion() {
    std::string& version = Instance().mForceVersion;
    if (version.empty()) version = ReadVersion(ForceVersionFilePath());
    return version;
}

bool ABCommon::WriteLocalVersion(const std::string& version) {
    // The kept value changes only after the file was written, so memory doesn't claim a version
    // that the next start won't find.
    if (!WriteVersion(LocalVersionFilePath(), version)) return false;
    Instance().mLocalVersion = version;
    return true;
}

bool ABCommon::WriteForceVersion(const std::string& version) {
    if (!WriteVersion(ForceVersionFilePath(), version)) return false;
    Instance().mForceVersion = version;
    return true;
}

void ABCommon::FetchAnew(const std::string& file) {
    // An update knows a bundle by its size. The file stays: loads wait for one that is missing.
    const int64_t size = files::Size(file);
    // A negative size means that there is no file to discard. When the write fails, the recorded
    // version stays as well.
    if (size < 0 || (size > 0 && !files::WriteText(file, ""))) return;
    // The flag lets only the first damage of a run rewrite the version, however many bundles
    // follow.
    if (!std::exchange(Instance().HasDamage, true)) WriteLocalVersion("");
}

const std::string& ABCommon::ABListPath() {
    std::string& path = Instance().mABListPath;
    if (path.empty()) path = RootDir() + "ABList";
    return path;
}

const std::string& ABCommon::RootDir() {
    std::string& folder = Instance().mRootDir;
    if (folder.empty()) folder = VersionFolder() + "Out/";
    return folder;
}

const std::string& ABCommon::LocalListPath() {
    std::string& path = Instance().mLocalListPath;
    if (path.empty()) path = RootDir() + "LocalList";
    return path;
}

std::string ABCommon::GetRandomUrl() {
    auto now = std::chrono::system_clock::now().time_since_epoch();
    // The suffix counts whole seconds, as in ?1700000000, so two calls within one second give the
    // same one.
    return "?" + std::to_string(std::chrono::duration_cast<std::chrono::seconds>(now).count());
}

void ABCommon::GetVersion(TextDownloadHandler callback) {
    TextDownLoadTask(RootUrl() + RootUrlVersionFileName, std::move(callback));
}

std::optional<std::vector<std::string>> ABCommon::GetAllDependencies(
    const std::unordered_map<std::string, AssetBundleConfig>& allDict, const std::string& bundleName) {
    auto bundle = allDict.find(bundleName);
    if (bundle == allDict.end()) return std::nullopt;
    std::vector<std::string> all = bundle->second.Depends;
    std::unordered_set<std::string> known(all.begin(), all.end());
    // The list grows while it is walked, hence the index: push_back may move the elements and
    // would invalidate iterators. If A needs B and C, and B needs C and D, the result is B, C, D.
    // The set of known names also ends circles. A name without a row stays in the result, but adds
    // no needs of its own.
    for (size_t i = 0; i < all.size(); ++i) {
        auto needed = allDict.find(all[i]);
        if (needed == allDict.end()) continue;
        for (const std::string& name : needed->second.Depends)
            if (known.insert(name).second) all.push_back(name);
    }
    return all;
}

}  // namespace Orvex::inline AB
