/*
 * Leads an update from the version query through the comparison and the first download phase into
 * the game, then through the background phase to the stored version. The steps are chained by
 * callbacks, and listeners learn of them through one event object that is filled and raised again
 * each time. m_run numbers the updates, so that the late end of an earlier download is dropped.
 * The local version is written last, since later starts take it as the sign of a complete update.
 */
#include "client/assets/update/ABUpdateMgr.h"

#include "client/assets/bundle/ABMgr.h"
#include "client/assets/settings/UpSetting.h"
#include "client/assets/update/UpdateSteps.h"
#include "client/core/CoreEntry.h"
#include "client/core/MonoHelper.h"
#include "engine/io/Digest.h"
#include "engine/io/Files.h"
#include "engine/text/Split.h"
#include "engine/ui/LocalTexts.h"

namespace Orvex::inline AB {

using engine::LocalTexts;

namespace {

/// Where this variant of the application finds its new package: one of a list of Base64 texts. None when it isn't
/// there.
engine::Any PackageAddress(const std::string& userData) {
    int variant = UpSetting::Instance().GetIntValue("Recharge");
    std::vector<std::string_view> addresses = engine::Split(userData, ',');
    // The variant counts from 1: of three addresses, 2 takes the second, while 0 or 4 takes none.
    if (userData.empty() || variant < 1 || static_cast<size_t>(variant) > addresses.size()) return {};
    auto bytes = engine::DecodeBase64(addresses[static_cast<size_t>(variant) - 1]);
    if (!bytes) return {};
    std::string address(engine::AsText(*bytes));
    return address.substr(0, address.find('\0'));
}

}  // namespace

ABUpdateMgr::ABUpdateMgr(engine::World&) : mUpdateEventParam(EventParameter::Get()), mAssetDownload(*this) {
    mUpdateEventParam->autoRecycle = false;
    // Made before this one is, they outlive the comparison's thread.
    ABStateMgr::Instance();
    ABSizeCalc::Instance();
    engine::Ref<EventMgr> events = CoreEntry::gEventMgr();
    events->AddListener(GE_INIT_DATA_LOAD, EventFunction::Of<&ABUpdateMgr::OnInitData>(this), true);
    events->AddListener(GE_CLEANUP_USER_DATA, EventFunction::Of<&ABUpdateMgr::OnClearData>(this), true);
}

void ABUpdateMgr::Tell(UpdateCode code) {
    // The object keeps what earlier steps wrote, so the other fields must be set before this
    // raises it.
    mUpdateEventParam->intParameter = code;
    Raise(GE_DOWNLOAD_ASSET, mUpdateEventParam);
}

void ABUpdateMgr::UpdateProgress(const std::string& desInfo, float progress) {
    mUpdateEventParam->floatParameter = progress;
    mUpdateEventParam->stringParameter = desInfo;
    Tell(SHOW_PROGRESS);
}

void ABUpdateMgr::BeginUpdate() {
    ++m_run;
    mGetBundleVersion.GetVersion(
        [this](bool success, const std::string& version, bool reInstall, const std::string& userData) {
            OnGetVersionCallback(success, version, reInstall, userData);
        },
        this);
}

void ABUpdateMgr::StartAgain() {
    m_agreed = true;
    BeginUpdate();
}

void ABUpdateMgr::OfferNewStart() {
    UpdateProgress(LocalTexts::Find("14"), 0);
    Tell(RETRY_VERSION);
}

void ABUpdateMgr::OnGetVersionCallback(bool success, const std::string& version, bool reInstall,
                                       const std::string& userData) {
    if (!success) {
        OfferNewStart();
    } else if (reInstall) {
        mUpdateEventParam->floatParameter = 1;
        mUpdateEventParam->stringParameter.clear();
        mUpdateEventParam->objParameter1 = PackageAddress(userData);
        Tell(INSTALL_PACKAGE);
    } else if (version.empty()) {
        CompleteDownload();
    } else {
        CompareFile(0);
    }
}

void ABUpdateMgr::CompareFile(int step) {
    if (step == 0)
        mAssetVersionCompare.BeginCompare(this, [this](bool success, int list) { OnCompareCallBack(success, list); });
    else if (step == 1)
        mAssetVersionCompare.GetABList(true);
    else if (step == 2)
        mAssetVersionCompare.GetFileList(true);
}

// SetCurrentType stands first in its condition because it also counts the phase, which must happen
// whether or not the download was agreed to. The exchange uses up the agreement from StartAgain,
// so that a later comparison asks again.
void ABUpdateMgr::OnCompareCallBack(bool success, int) {
    // Without the lists the game is entered as it is, unless it is a mix of two versions. The versions stay, so that
    // the next start tries again.
    if (!success && ABCommon::ForceVersion().empty())
        OfferNewStart();
    else if (!success)
        MonoHelper::Instance()->StartRoutine(LoadScnesForTime());
    else if (ABSizeCalc::Instance().SetCurrentType(DownLoadType::FIRST_PHASE) && !std::exchange(m_agreed, false))
        ShowDownLoadAssetMsg();
    else
        ConfirmUpdate();
}

engine::Routine ABUpdateMgr::LoadScnesForTime() {
    co_await engine::Seconds(1);
    Instance().Tell(ENTER_GAME);
}

void ABUpdateMgr::ShowDownLoadAssetMsg() {
    mUpdateEventParam->floatParameter = 0;
    Tell(ASK_DOWNLOAD);
    // Tell left ASK_DOWNLOAD in the shared object; this puts the progress code back.
    mUpdateEventParam->intParameter = SHOW_PROGRESS;
}

void ABUpdateMgr::ConfirmUpdate() {
    UpdateSteps::Current().Tell(UpdateSteps::Begun);
    // What an earlier update still fetches says nothing about a later one.
    mAssetDownload.BeginDownLoadAsset([this, run = m_run] {
        // If run 1 is still fetching when BeginUpdate makes m_run 2, the comparison fails and the
        // end of run 1 is ignored.
        if (run == m_run) OnDownLoadAssetComplete();
    });
}

void ABUpdateMgr::CompleteDownload() {
    mUpdateEventParam->stringParameter = LocalTexts::Find("17");
    Tell(ENTER_GAME);
    mUpdateEventParam->intParameter = SHOW_PROGRESS;
    SetPause();
    // Has to precede ConfirmUpdate, since OnDownLoadAssetComplete tells the two phases apart by
    // CurrType. The result isn't used: an empty background phase, too, goes by way of
    // ConfirmUpdate towards FinishUpdate.
    ABSizeCalc::Instance().SetCurrentType(DownLoadType::BACKGROUND_PHASE);
    ConfirmUpdate();
}

void ABUpdateMgr::OnDownLoadAssetComplete() {
    const std::string& version = ABCommon::Instance().RootUrlVersion;
    // Both phases end here. After the first, the force version is written before the game is
    // entered; once there is one, a comparison that fails lets the game start instead of offering
    // a retry.
    if (ABSizeCalc::Instance().CurrType == DownLoadType::FIRST_PHASE) {
        ABCommon::WriteForceVersion(version);
        CompleteDownload();
    } else if (version == ABCommon::LocalVersion()) {
        FinishUpdate();
    } else {
        // No later start looks at the bundles of a complete version: they must outlive a power cut from now on.
        std::vector<std::string> bundles;
        // The names are copied here so that the thread doesn't touch allDict.
        for (auto& [name, row] : ABMgr::Instance().Loader().allDict) bundles.push_back(ABCommon::RootDir() + name);
        // Assigning to m_flush asks a flush that still runs to stop and waits for it. One that
        // sees the request returns without posting, so it doesn't lead to FinishUpdate.
        m_flush = std::jthread([this, run = m_run, bundles = std::move(bundles)](const std::stop_token& stop) {
            for (const std::string& bundle : bundles) {
                if (stop.stop_requested()) return;
                engine::files::Flush(bundle);
            }
            engine::Post([this, run] {
                if (run == m_run) FinishUpdate();
            });
        });
    }
}

void ABUpdateMgr::FinishUpdate() {
    // With damage the version stays unwritten, so that the next start compares again; the download
    // threads are ended and the step is told either way.
    if (!ABCommon::Instance().HasDamage) ABCommon::WriteLocalVersion(ABCommon::Instance().RootUrlVersion);
    ABHttpMgr::Instance().SetExit();
    UpdateSteps::Current().Tell(UpdateSteps::Finished);
}

}  // namespace Orvex::inline AB
