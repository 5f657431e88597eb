#pragma once

#include <functional>
#include <string>
#include <unordered_set>
#include <vector>

#include "client/assets/update/ABHttpDownloader.h"
#include "client/assets/update/ABSizeCalc.h"
#include "client/core/EventMgr.h"

namespace Orvex::inline AB {

class ABUpdateMgr;

/// What can be done about a failure: the object that GE_DOWNLOAD_ASSET carries with it.
struct UpdateAction {
    std::function<void()> Run;
    std::string Cause;  // one that the player can do something about
};

/// Runs one phase of the download: over when none of its packets waits, is in work or has failed.
class ABDownloader {
public:
    explicit ABDownloader(ABUpdateMgr& parent);

    /// The phase that ABSizeCalc is set to. Without packets the callback comes at once.
    void BeginDownLoadAsset(std::function<void()> finishCallBack);
    /// Fetches the packet with that bundle ahead of all others.
    void TopDownloadAsset(const std::string& name);
    void OnPacketDownload(GameEvent ge, EventParameter* parameter);

private:
    void DownLoadAsset();
    void OnSuccess(const ABPacketData& packet, bool ofThisPhase);
    void OnFailure(const ABPacketDataPtr& packet, bool ofThisPhase, PacketFailure cause);
    /// The server is there no more: all that is missing waits for the player.
    void GiveUp();
    void EndIfDone();
    void DoFirstLoadError();
    void CallBackDownLoadSucess();

    ABUpdateMgr& mParent;
    std::function<void()> mFinishCallBack;
    DownLoadType mCurType = DownLoadType::FIRST_PHASE;
    std::vector<ABPacketDataPtr> mDownloadList;  // about to be queued
    std::vector<ABPacketDataPtr> mErrorList;
    size_t m_silences = 0;                           // packets in a row of which not a byte came
    bool m_wrongBundle = false, m_fullDisk = false;  // among the failures
    std::unordered_set<std::string> m_awaited;       // names of the packets without a result
};

}  // namespace Orvex::inline AB
