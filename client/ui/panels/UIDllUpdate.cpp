/*
 * Brings the game's code file up to date at start-up. OnStart begins CheckDllVersion, which
 * compares the local version text with the server's and either goes on to the update scene or
 * starts LoadDll. That fetches the file and its signature, has Install check and write it, records
 * the new version and shows the restart dialog. Failures along the way end in GoOn, which enters
 * the update scene.
 */
#include "client/ui/panels/UIDllUpdate.h"

#include "client/assets/bundle/ABCommon.h"
#include "client/assets/settings/UpSetting.h"
#include "client/assets/update/CompTools.h"
#include "client/core/LogMgr.h"
#include "client/world/MapMgr.h"
#include "engine/core/Describe.h"
#include "engine/device/Application.h"
#include "engine/io/Digest.h"
#include "engine/io/Files.h"
#include "engine/io/Http.h"
#include "engine/ui/LocalTexts.h"

namespace Orvex {

namespace files = engine::files;

void UIDllUpdate::OnStart() {
    ShowProgress(0);
    DialogGo->GetFirstInTree<engine::Text>(true)->text = engine::LocalTexts::Find("27");
    OKButton->Owner().GetFirstInTree<engine::Text>(true)->text = engine::LocalTexts::Find("ok");
    DialogGo->SetActive(false);
    OKButton->onClick.Add(engine::Delegate<void()>::Of<&UIDllUpdate::OnClickOK>(this));
    localDllBase = files::DataFolder() + "/files/";
    StartRoutine(CheckDllVersion());
}

void UIDllUpdate::ShowProgress(float progress) {
    mProgress = progress;
    // Progress runs from 0 to 1 and sets the bar's width: 0.5 gives 349.
    Progress->SetSizeDelta({mProgress * 698, 8});
}

void UIDllUpdate::GoOn(const char* tip) {
    TipText->text = engine::LocalTexts::Find(tip);
    ShowProgress(1);
    MapMgr::Instance().EnterUpdateScene();
}

engine::Routine UIDllUpdate::CheckDllVersion() {
    TipText->text = engine::LocalTexts::Find("1");
    // The version file exists only once an update has been written here; until then the setting
    // tells the version.
    localDllVersion =
        files::ReadText(localDllBase + dllVersionName).value_or(UpSetting::Instance().GetStringValue("DllVersion"));
    co_await engine::EndOfFrame();
    auto version = engine::StartHttp({.url = ABCommon::RootUrl() + "Dll/" + dllVersionName});
    while (!version->IsDone()) {
        // The version takes the first 0.3 of the bar and the code file the rest. Half of the
        // version shows as 0.15, half of the code as 0.65.
        ShowProgress(version->Progress() * 0.3f);
        co_await engine::EndOfFrame();
    }
    remoteDllVerson = version->Result().Text();
    // Tests for a difference, not for a higher number, so the server can also take clients back to
    // an earlier file. A failed request counts as nothing new.
    if (!version->Result() || remoteDllVerson == localDllVersion)
        GoOn("2");
    else
        StartRoutine(LoadDll());
}

// The version is written last, after Install has succeeded. A refused file is thus never recorded
// as the current one, and the next start compares the versions again.
engine::Routine UIDllUpdate::LoadDll() {
    TipText->text = engine::LocalTexts::Find("3");
    const std::string url = ABCommon::RootUrl() + "Dll/" + dllFileName;
    auto signature = engine::StartHttp({.url = url + ".sig"});
    auto code = engine::StartHttp({.url = url});
    // Waits for both requests, as Install needs both; the bar follows the code file alone.
    while (!code->IsDone() || !signature->IsDone()) {
        ShowProgress(0.3f + code->Progress() * 0.7f);
        co_await engine::EndOfFrame();
    }
    // Without its version the file would be fetched, and a restart asked for, at each start.
    if (!code->Result() || !signature->Result() || !Install(code->Result().bytes, signature->Result().Text()) ||
        !files::WriteText(localDllBase + dllVersionName, remoteDllVerson)) {
        GoOn("4");
        co_return;
    }
    TipText->text = engine::LocalTexts::Find("4");
    ShowProgress(1);
    co_await engine::EndOfFrame();
    DialogGo->SetActive(true);
}

// Exceptions from unpacking or from the checks end here as a log line and false, so LoadDll has
// one kind of failure to handle.
bool UIDllUpdate::Install(engine::Bytes zipped, const std::string& signature) const {
    try {
        if (!files::IsInside(dllFileName)) throw std::runtime_error("it would lie elsewhere");
        // The signature covers the unpacked bytes, so unpacking has to come before the check.
        // Writing comes after it, which leaves the present file untouched when the new one is
        // refused.
        engine::Bytes code = ZipCompTool::UncompressBytes(std::move(zipped));
        auto sign = engine::DecodeBase64(signature);
        auto key = engine::DecodeBase64(UpSetting::Instance().GetStringValue("DllPublicKey"));
        if (!sign || !key || !engine::VerifySignature(code, *sign, *key))
            throw std::runtime_error("its signature isn't the publisher's");
        if (!files::Write(localDllBase + dllFileName, code)) throw std::runtime_error("it can't be written");
        return true;
    } catch (const std::exception& e) {
        LogMgr::ErrorLog("The code file " + dllFileName + " is refused: " + e.what());
        return false;
    }
}

void UIDllUpdate::OnClickOK() { engine::Application::Restart(); }

void UIDllUpdate::Describe(engine::TypeBuilder<UIDllUpdate>& type) {
    type.Name("UIDllUpdate")
        .Field<&UIDllUpdate::Progress>()
        .Field<&UIDllUpdate::TipText>()
        .Field<&UIDllUpdate::DialogGo>()
        .Field<&UIDllUpdate::OKButton>()
        .Field<&UIDllUpdate::dllFileName>();
}

}  // namespace Orvex
