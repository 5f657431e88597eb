#pragma once

#include <functional>
#include <memory>
#include <string>

#include "client/assets/bundle/ABCommon.h"
#include "client/assets/update/CompareThread.h"
#include "engine/io/Bytes.h"

namespace Orvex::inline AB {

class ABUpdateMgr;

/// Told the new version, or none when this device has it already; whether a new package must be installed; and what the
/// server has to say about that.
using ABVersionHandler =
    std::function<void(bool sucess, const std::string& version, bool bInstall, const std::string& userData)>;
/// Told which list is missing without success: 1 the bundle list, 2 the packet list.
using ABCompareHandler = std::function<void(bool sucess, int step)>;

/// Fetches the version file: fields split by "#".
class ABVersion {
public:
    void GetVersion(ABVersionHandler finishCallback, ABUpdateMgr* parent);
    void GetVersionCallback(bool success, const std::string& content);

private:
    ABUpdateMgr* mParent = nullptr;
    ABVersionHandler mFinishCallback;
};

/// Fetches the bundle list and the packet list, each up to three times, and compares them with what is here.
class ABCompare {
public:
    void BeginCompare(ABUpdateMgr* parent, ABCompareHandler callBack);
    /// `reset` counts the tries anew.
    void GetABList(bool reset);
    void GetFileList(bool reset);

private:
    void OnGetABListCallback(bool success, const engine::Bytes& data);
    void OnGetFileListCallback(bool success, const engine::Bytes& data);
    bool TryAgain() { return mTryCount++ < 2; }
    void CompareVersion();
    void CompareFinish(bool success);

    ABUpdateMgr* mParent = nullptr;
    ABCompareHandler mFinishCallBack;
    std::string mABUrl, mFileUrl;
    int32_t mTryCount = 0;
    engine::Bytes m_bundleList;  // until the packet list is here, too
    std::unique_ptr<CompareThread> m_compare;
};

/// Passes a fetched address on.
class ABUrl {
public:
    void GetRemoteDownloadUrl(TextDownloadHandler finishCallback, ABUpdateMgr* parent);
    void GetUrlCallback(bool success, const std::string& content);
    void UpdateGetUrlProgress(float progress);

private:
    ABUpdateMgr* mParent = nullptr;
    TextDownloadHandler mFinishCallback;
};

}  // namespace Orvex::inline AB
