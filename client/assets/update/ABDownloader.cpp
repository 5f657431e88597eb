#include "client/assets/update/ABDownloader.h"

#include <algorithm>
#include <utility>

#include "client/assets/update/ABErrorTaskHandler.h"
#include "client/assets/update/ABHttpMgr.h"
#include "client/assets/update/ABUpdateMgr.h"
#include "client/assets/update/UpdateSteps.h"
#include "client/core/CoreEntry.h"
#include "engine/text/Format.h"
#include "engine/ui/LocalTexts.h"

namespace Orvex::inline AB {

namespace {

int Tenths(const ABSizeCalc& sizes) {
    return static_cast<int>(sizes.TotalDownloadSize * 10 / std::max<int64_t>(sizes.TotalSize, 1));
}

}  // namespace

ABDownloader::ABDownloader(ABUpdateMgr& parent) : mParent(parent) {
    CoreEntry::gEventMgr()->AddListener(GE_PACKET_DOWNLOAD, EventFunction::Of<&ABDownloader::OnPacketDownload>(this),
                                        true);
}

void ABDownloader::BeginDownLoadAsset(std::function<void()> finishCallBack) {
    mFinishCallBack = std::move(finishCallBack);
    mCurType = ABSizeCalc::Instance().CurrType;
    mDownloadList = std::exchange(ABSizeCalc::Instance().GetCurrentList(), {});
    mErrorList.clear();
    if (!mDownloadList.empty()) {
        ABHttpMgr::Instance().Start();
        if (mCurType == DownLoadType::FIRST_PHASE) mParent.UpdateProgress(engine::LocalTexts::Find("11"), 0);
    }
    DownLoadAsset();
}

void ABDownloader::DownLoadAsset() {
    m_awaited.clear();
    m_silences = 0;
    m_wrongBundle = m_fullDisk = false;
    // Nothing else would end a pause that an earlier game, or a server that was there no more, has left.
    if (mCurType == DownLoadType::FIRST_PHASE && !mDownloadList.empty()) ABHttpMgr::Instance().SetPause(false);
    // Some may have been fetched meanwhile, because something needed them.
    std::erase_if(mDownloadList, [this](const ABPacketDataPtr& packet) {
        if (ABStateMgr::Instance().GetState(packet->PacketName) != FileState::DOWNLOADED) {
            m_awaited.insert(packet->PacketName);
            return false;
        }
        ABSizeCalc::Instance().OnAssetDownLoad(*packet);
        return true;
    });
    ABHttpMgr::Instance().AddTask(std::exchange(mDownloadList, {}));
    EndIfDone();
}

void ABDownloader::OnPacketDownload(GameEvent, EventParameter* parameter) {
    auto packet = parameter ? parameter->objParameter.As<ABPacketDataPtr>() : nullptr;
    if (!packet) return;
    bool hadFailed =
        std::erase_if(mErrorList, [&](const auto& other) { return other->PacketName == packet->PacketName; }) > 0;
    bool ofThisPhase = m_awaited.erase(packet->PacketName) > 0 || hadFailed;
    if (parameter->intParameter == 1)
        OnSuccess(*packet, ofThisPhase);
    else
        OnFailure(packet, ofThisPhase, static_cast<PacketFailure>(parameter->intParameter1));
    if (ofThisPhase) EndIfDone();
}

void ABDownloader::OnSuccess(const ABPacketData& packet, bool ofThisPhase) {
    ABStateMgr::Instance().SetState(packet.PacketName, FileState::DOWNLOADED);
    if (ofThisPhase) {
        m_silences = 0;
        ABSizeCalc& sizes = ABSizeCalc::Instance();
        const int before = Tenths(sizes);
        sizes.OnAssetDownLoad(packet);
        if (mCurType == DownLoadType::FIRST_PHASE) {
            mParent.UpdateProgress(
                engine::Format(engine::LocalTexts::Find("12"), sizes.CurrentDownLoadFileSize(), sizes.AllFileSize()),
                static_cast<float>(sizes.TotalDownloadSize) /
                    static_cast<float>(std::max<int64_t>(sizes.TotalSize, 1)));
            for (int tenth = before + 1; tenth <= std::min(Tenths(sizes), 9); ++tenth)
                UpdateSteps::Current().Tell(UpdateSteps::Tenth, tenth * 10);
        }
    }
    Raise(GE_ASSET_DOWNLOAD_COMPLETE, EventParameter::Get());
}

void ABDownloader::OnFailure(const ABPacketDataPtr& packet, bool ofThisPhase, PacketFailure cause) {
    if (ofThisPhase) {
        mErrorList.push_back(packet);
        m_wrongBundle |= cause == PacketFailure::WrongBundle;
        m_fullDisk |= cause == PacketFailure::FullDisk;
        m_silences = cause == PacketFailure::Silence ? m_silences + 1 : 0;
        if (m_silences >= ABHttpMgr::maxThread && mCurType == DownLoadType::FIRST_PHASE) GiveUp();
    }
    if (mCurType == DownLoadType::BACKGROUND_PHASE) ABErrorTaskHandler::Instance().AddErrorTask(packet);
    auto failed = EventParameter::Get();
    failed->objParameter = packet;
    Raise(GE_ASSET_DOWNLOAD_ERROR, failed);
}

void ABDownloader::GiveUp() {
    for (const std::string& name : std::exchange(m_awaited, {}))
        if (ABPacketDataPtr packet = ABStateMgr::Instance().GetConfig(name)) mErrorList.push_back(packet);
    ABHttpMgr::Instance().SetPause(true);
}

void ABDownloader::EndIfDone() {
    if (!m_awaited.empty()) return;
    if (mErrorList.empty())
        CallBackDownLoadSucess();
    else if (mCurType == DownLoadType::FIRST_PHASE)
        DoFirstLoadError();
}

void ABDownloader::DoFirstLoadError() {
    auto retry = std::make_shared<UpdateAction>();
    if (m_fullDisk) retry->Cause = engine::LocalTexts::Find("25");
    // The lists may be of two versions, when one was published between them: that is so until both are fetched again.
    retry->Run = [this, wrongBundle = m_wrongBundle] {
        if (wrongBundle) return mParent.StartAgain();
        mDownloadList = std::exchange(mErrorList, {});
        DownLoadAsset();
    };
    auto question = EventParameter::Get(ABUpdateMgr::RETRY_PACKETS);
    question->stringParameter = mParent.LastText();
    question->floatParameter = mParent.LastProgress();
    question->objParameter = retry;
    Raise(GE_DOWNLOAD_ASSET, question);
}

void ABDownloader::CallBackDownLoadSucess() {
    if (auto finish = std::exchange(mFinishCallBack, {})) finish();
}

void ABDownloader::TopDownloadAsset(const std::string& name) {
    ABStateMgr& states = ABStateMgr::Instance();
    ABPacketDataPtr packet = states.GetConfig(states.GetABFileName(name));
    if (!packet || states.GetState(packet->PacketName) == FileState::DOWNLOADED) return;
    ABHttpMgr::Instance().AddTask(packet);
    // The player waits for it, in the login too, where the rest may pause.
    ABHttpMgr::Instance().SetPause(false);
}

}  // namespace Orvex::inline AB
