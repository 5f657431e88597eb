#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "engine/core/World.h"

namespace Orvex::inline AB {

/// Gets the text, or an empty one without success.
using TextDownloadHandler = std::function<void(bool sucess, const std::string& content)>;

/// One row of the bundle list.
struct AssetBundleConfig {
    std::string RelativePath;  // the bundle's name
    std::string MD5Value;
    int64_t FileSize = 0;
    int32_t Build = 0;
    std::vector<std::string> Depends;
};

/// Where the content server is, which resource version this device holds, and where its files lie. Everything is read
/// once and kept. Main thread only, but for GetRandomUrl.
class ABCommon final : public engine::WorldModule {
public:
    explicit ABCommon(engine::World&) {}
    static ABCommon& Instance() { return engine::World::Current().Module<ABCommon>(); }

    /// Ends with a slash, as all addresses and folders here do.
    static const std::string& RootUrl();
    static const std::string& RemoteUrl();
    static const std::string& ResVersion();

    static std::string LocalVersionFilePath();
    static std::string ForceVersionFilePath();
    /// The version of which everything was fetched, and the one of which all that play needs was.
    static const std::string& LocalVersion();
    static const std::string& ForceVersion();
    /// False, with a line in the log, when the file can't be written.
    static bool WriteLocalVersion(const std::string& version);
    static bool WriteForceVersion(const std::string& version);

    /// Of a damaged bundle or their list: the next start doesn't take its version for complete.
    static void FetchAnew(const std::string& file);

    static const std::string& ABListPath();
    static const std::string& RootDir();
    static const std::string& LocalListPath();

    /// Makes an address that no cache on the way has seen. Any thread.
    static std::string GetRandomUrl();
    static void GetVersion(TextDownloadHandler callback);

    /// All that the bundle needs, directly or not, nearest first; none for a bundle that isn't listed.
    static std::optional<std::vector<std::string>> GetAllDependencies(
        const std::unordered_map<std::string, AssetBundleConfig>& allDict, const std::string& bundleName);

    std::string NewPkgVersion;             // announced by the content server
    std::string RootUrlVersion = "1.0.0";  // the content server's, as last read
    bool HasDamage = false;                // a bundle or their list was damaged in this run
    inline static const std::string RootUrlVersionFileName = "Version.txt";
    inline static const std::string ForceVersionFileName = "Force.txt";

private:
    static std::string VersionFolder();

    std::string mRootUrl, mRemoteUrl, mResVersion, mLocalVersion, mForceVersion, mABListPath, mRootDir, mLocalListPath;
};

}  // namespace Orvex::inline AB
