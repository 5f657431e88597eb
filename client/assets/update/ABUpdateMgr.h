#pragma once

#include <memory>
#include <string>
#include <thread>

#include "client/assets/update/ABCompare.h"
#include "client/assets/update/ABDownloader.h"
#include "client/assets/update/ABHttpMgr.h"
#include "client/core/EventMgr.h"
#include "engine/core/World.h"

namespace Orvex::inline AB {

/// Brings the downloaded assets up to the content server's version: what play needs before it, the rest while the
/// player plays. The update screen hears of every step by GE_DOWNLOAD_ASSET:
///
///     intParameter     a code of UpdateCode
///     floatParameter   progress from 0 to 1
///     stringParameter  the line to show
///     objParameter     RETRY_PACKETS: an UpdateAction
///     objParameter1    INSTALL_PACKAGE: the address of the new package, or none
class ABUpdateMgr final : public engine::WorldModule {
public:
    enum UpdateCode {
        SHOW_PROGRESS = 0,
        ENTER_GAME = 9999,
        ASK_DOWNLOAD = 10000,
        RETRY_VERSION = 10001,
        RETRY_BUNDLE_LIST = 20000,
        RETRY_PACKETS = 20001,
        RETRY_PACKET_LIST = 20002,
        INSTALL_PACKAGE = 30000,
        SHOW_NOTICE = 40000,  // and quit
    };

    explicit ABUpdateMgr(engine::World&);
    static ABUpdateMgr& Instance() { return engine::World::Current().Module<ABUpdateMgr>(); }

    void BeginUpdate();
    /// The same for a player who has agreed to the download already.
    void StartAgain();
    /// 0: everything; 1, 2: the bundle list or the packet list once more.
    void CompareFile(int step);
    /// Downloads the current phase.
    void ConfirmUpdate();
    void UpdateProgress(const std::string& desInfo, float progress);
    const std::string& LastText() const { return mUpdateEventParam->stringParameter; }
    float LastProgress() const { return mUpdateEventParam->floatParameter; }

    void SetPause() { ABHttpMgr::Instance().SetPause(true); }
    void SetContinue() { ABHttpMgr::Instance().SetPause(false); }
    bool IsPause() const { return ABHttpMgr::Instance().IsPause(); }
    int64_t GetTotalDownloadSize() const { return ABSizeCalc::Instance().TotalSize; }
    int64_t GetCurrentDownloadSize() const { return ABSizeCalc::Instance().TotalDownloadSize; }
    int32_t GetTotalDownloadNum() const { return ABSizeCalc::Instance().TotalNum; }
    int32_t GetCurrentDownloadNum() const { return ABSizeCalc::Instance().TotalDownloadNum; }
    /// Fetches the packet with that bundle ahead of all others.
    void TopDownloadAsset(const std::string& relativePath) { mAssetDownload.TopDownloadAsset(relativePath); }

    // The rest is fetched while a map is being played.
    void OnInitData(GameEvent, EventParameter*) { SetContinue(); }
    void OnClearData(GameEvent, EventParameter*) { SetPause(); }

private:
    void OnGetVersionCallback(bool success, const std::string& version, bool reInstall, const std::string& userData);
    void OnCompareCallBack(bool success, int step);
    void OfferNewStart();
    void ShowDownLoadAssetMsg();
    void CompleteDownload();
    void OnDownLoadAssetComplete();
    void FinishUpdate();
    void Tell(UpdateCode code);
    static engine::Routine LoadScnesForTime();

    EventParameterPtr mUpdateEventParam;  // one for the whole run: a slot keeps its value until a step changes it
    ABVersion mGetBundleVersion;
    ABCompare mAssetVersionCompare;
    ABDownloader mAssetDownload;
    int m_run = 0;          // grows with each start of an update
    bool m_agreed = false;  // the download needs no question
    std::jthread m_flush;
};

}  // namespace Orvex::inline AB
