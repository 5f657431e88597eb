/*
 * Runs the start-up screen of the asset update and its question dialog. OnStart begins the update,
 * whose progress comes back as events to OnUpdateProgress; this moves the bar and, depending on
 * the step in the event, asks the player through UIUpdateTip, confirms by itself or enters the
 * game by OnLogin. The dialog holds one callback at a time, for its sure button, and its other
 * buttons quit the application. Meanwhile FrameStep changes the background picture at intervals.
 */
#include "client/ui/panels/UIUpdate.h"

#include <utility>

#include "client/assets/bundle/ABMgr.h"
#include "client/assets/settings/CommonSetting.h"
#include "client/assets/update/ABUpdateMgr.h"
#include "client/core/CoreEntry.h"
#include "client/core/GameTimeMgr.h"
#include "client/world/MapMgr.h"
#include "engine/core/Describe.h"
#include "engine/device/Application.h"
#include "engine/math/Random.h"
#include "engine/text/Format.h"
#include "engine/ui/LocalTexts.h"

namespace Orvex {

using engine::Application;
using engine::LocalTexts;

namespace {

constexpr float barWidth = 698, barHeight = 8;

// Adds the button component where the object has none, so the layout needs only a plain object.
template <auto Method, class Target>
void OnClick(engine::SceneObject& object, Target* target) {
    object.GetOrAdd<engine::Button>().onClick.Add(engine::Delegate<void()>::Of<Method>(target));
}

}  // namespace

void UIUpdateTip::OnStart() {
    SureBtn->GetFirstInTree<engine::Text>(true)->text = LocalTexts::Find("ok");
    CancelBtn->GetFirstInTree<engine::Text>(true)->text = LocalTexts::Find("quit");
    TipsLabel->text = LocalTexts::Find("26");
    OnClick<&UIUpdateTip::OnSureBtnClick>(*SureBtn, this);
    OnClick<&UIUpdateTip::OnCancelBtnClick>(*CancelBtn, this);
    // Closing the dialog counts as cancelling, and so quits the application.
    OnClick<&UIUpdateTip::OnCancelBtnClick>(*CloselBtn, this);
}

void UIUpdateTip::ShowMsg(engine::Callback<void()> sureCallBack) {
    ShowByText(engine::Format(LocalTexts::Find("24"), ABSizeCalc::Instance().AllFileSize()), std::move(sureCallBack),
               false);
}

// Replaces text and callback of whatever was asked before. Without the cancel button the sure
// button moves from x 120 to 0. The dialog is activated last, when its content is complete.
void UIUpdateTip::ShowByText(const std::string& msg, engine::Callback<void()> callBack, bool hideCancel) {
    DesLabel->text = msg;
    SureCallBack = std::move(callBack);
    CancelBtn->SetActive(!hideCancel);
    SureBtn->GetRect()->SetAnchoredPosition({hideCancel ? 0 : 120, -130});
    Owner().SetActive(true);
}

void UIUpdateTip::OnSureBtnClick() {
    // Hidden before the callback runs, since the callback may show the dialog again and hiding it
    // afterwards would undo that.
    Owner().SetActive(false);
    // Calls a copy, because the callback may lead to ShowByText, which overwrites SureCallBack
    // while it is still running. An empty one just leaves the dialog closed.
    if (auto sure = SureCallBack) sure();
}

void UIUpdateTip::OnCancelBtnClick() {
    Owner().SetActive(false);
    Application::Quit();
}

void UIUpdateTip::Describe(engine::TypeBuilder<UIUpdateTip>& type) {
    type.Name("UIUpdateTip")
        .Field<&UIUpdateTip::DesLabel>()
        .Field<&UIUpdateTip::TipsLabel>()
        .Field<&UIUpdateTip::SureBtn>()
        .Field<&UIUpdateTip::CancelBtn>()
        .Field<&UIUpdateTip::CloselBtn>();
}

void UIUpdate::OnCreated() {
    // Listens from creation on, so that the handler is in place before OnStart begins the update
    // and its first events arrive.
    CoreEntry::gEventMgr()->AddListener(GE_DOWNLOAD_ASSET, EventFunction::Of<&UIUpdate::OnUpdateProgress>(this), true);
    mAssetUpdateUIMsgTips->Owner().SetActive(false);
    OnClick<&UIUpdate::OnPreClick>(PreButton->Owner(), this);
    OnClick<&UIUpdate::OnNextClick>(NextButton->Owner(), this);
    AutoRefreshImage();
}

// In test mode the update is skipped and the game entered at once.
void UIUpdate::OnStart() {
    if (ABMgr::IsTestMode())
        OnLogin();
    else
        ABUpdateMgr::Instance().BeginUpdate();
}

void UIUpdate::FrameStep() {
    mCurRefreshTime -= engine::World::Current().time.delta;
    if (mCurRefreshTime <= 0) AutoRefreshImage();
}

void UIUpdate::OnDestroyed() {
    // The event manager may be gone before this screen when the client shuts down. The function
    // given here must match the one added in OnCreated.
    if (auto events = CoreEntry::gEventMgr())
        events->RemoveListener(GE_DOWNLOAD_ASSET, EventFunction::Of<&UIUpdate::OnUpdateProgress>(this));
}

// Picks at random among the pictures other than the present one, so it doesn't repeat: with three
// pictures and index 1 the choice is between 0 and 2. A single picture that is already shown
// leaves no others, and the index stays.
void UIUpdate::AutoRefreshImage() {
    std::vector<int32_t> others;
    for (int32_t i = 0; i < static_cast<int32_t>(Images.size()); ++i)
        if (i != mCurIndex) others.push_back(i);
    if (!others.empty()) mCurIndex = others[static_cast<size_t>(engine::RandomInt(0, static_cast<int>(others.size())))];
    ManuelRefreshImage();
}

void UIUpdate::ManuelRefreshImage() {
    // Clicks come through here too, so a picture chosen by hand also gets the full time before the
    // next change.
    mCurRefreshTime = mRefreshGap;
    if (!Images.empty()) BackImage->sprite = Images.at(static_cast<size_t>(mCurIndex))->sprite;
}

void UIUpdate::OnPreClick() {
    // Wraps from the first picture to the last. With no pictures the index becomes -1, which
    // ManuelRefreshImage doesn't use as it checks for an empty list.
    if (--mCurIndex < 0) mCurIndex = static_cast<int32_t>(Images.size()) - 1;
    ManuelRefreshImage();
}

void UIUpdate::OnNextClick() {
    if (++mCurIndex >= static_cast<int32_t>(Images.size())) mCurIndex = 0;
    ManuelRefreshImage();
}

// Text and bar are updated for each event, with 0.5 giving a width of 349. The step in
// intParameter then decides whether anything more happens; one that isn't listed is progress only.
void UIUpdate::OnUpdateProgress(GameEvent, EventParameter* parameter) {
    mUILabel->text = parameter->stringParameter;
    Progress->SetSizeDelta({parameter->floatParameter * barWidth, barHeight});
    ABUpdateMgr& update = ABUpdateMgr::Instance();
    UIUpdateTip& dialog = *mAssetUpdateUIMsgTips;
    const engine::Callback<void()> confirm(&update, [&update] { update.ConfirmUpdate(); });
    auto ask = [&dialog](const char* text, engine::Callback<void()> callBack) {
        dialog.ShowByText(LocalTexts::Find(text), std::move(callBack), false);
    };
    switch (parameter->intParameter) {
        case ABUpdateMgr::ENTER_GAME:
            return OnLogin();
        // A TotalSize of 1023 is confirmed at once, 1024 is asked about.
        case ABUpdateMgr::ASK_DOWNLOAD:
            // So little is not worth a question.
            return !AsksPlayer || ABSizeCalc::Instance().TotalSize < 1024 ? confirm() : dialog.ShowMsg(confirm);
        case ABUpdateMgr::RETRY_VERSION:
            return ask("20", {&update, [&update] { update.BeginUpdate(); }});
        // Both lists use the same text and differ in the number given to CompareFile, so that the
        // retry takes up the list that failed.
        case ABUpdateMgr::RETRY_BUNDLE_LIST:
            return ask("20", {&update, [&update] { update.CompareFile(1); }});
        case ABUpdateMgr::RETRY_PACKET_LIST:
            return ask("20", {&update, [&update] { update.CompareFile(2); }});
        case ABUpdateMgr::RETRY_PACKETS: {
            auto retry = parameter->objParameter.As<std::shared_ptr<UpdateAction>>();
            std::string text = LocalTexts::Find("21");
            if (retry && !retry->Cause.empty()) text += "\n" + retry->Cause;
            // Stays empty when the event brings no action to run again; the sure button then only
            // closes the dialog.
            engine::Callback<void()> again;
            if (retry && retry->Run) again = {&update, retry->Run};
            return dialog.ShowByText(text, again, false);
        }
        case ABUpdateMgr::INSTALL_PACKAGE:
            return InstallPackage(*parameter);
        case ABUpdateMgr::SHOW_NOTICE:
            // Hides the additional hint, which doesn't belong to a notice. Here the sure button
            // quits as well, so no answer leads on into the game.
            dialog.TipsLabel->Owner().SetActive(false);
            return ask("23", {this, [] { Application::Quit(); }});
    }
}

void UIUpdate::InstallPackage(EventParameter& parameter) {
    // Takes the address out of the event, leaving an empty value behind; it can't be read from
    // there a second time.
    std::string address = std::exchange(parameter.objParameter1, {}).As<std::string>();
    mAssetUpdateUIMsgTips->TipsLabel->Owner().SetActive(false);
    // Runs from the sure button, which has already hidden the dialog. Activating it again is
    // enough, as its text and this same callback are still in place and the player can open the
    // address once more. Without an address the application quits.
    auto install = [this, address] {
        if (address.empty()) return Application::Quit();
        Application::OpenAddress(address);
        mAssetUpdateUIMsgTips->Owner().SetActive(true);  // for who comes back without the new package
    };
    mAssetUpdateUIMsgTips->ShowByText(LocalTexts::Find("22"), {this, install}, true);
}

// Reached from test mode and at the end of an update. Bundle data and client settings are renewed
// before the scene is entered, so that it starts with the updated ones.
void UIUpdate::OnLogin() {
    ABMgr::Instance().UpdateBundleConfigData();
    CommonSetting::Instance().ReLoadClientSettingData();
    // The scene manager is looked up by its id and enabled only if it is found as a component;
    // otherwise the step is passed over.
    if (auto* scenes = dynamic_cast<Component*>(engine::Find(CoreEntry::gSceneMgr().Id()))) scenes->SetEnabled(true);
    CoreEntry::gTimeMgr()->SetTimeScale(1);
    MapMgr::Instance().EnterInitScene();
}

void UIUpdate::Describe(engine::TypeBuilder<UIUpdate>& type) {
    type.Name("UIUpdate")
        .Field<&UIUpdate::Images>()
        .Field<&UIUpdate::BackImage>()
        .Field<&UIUpdate::PreButton>()
        .Field<&UIUpdate::NextButton>()
        .Field<&UIUpdate::Progress>()
        .Field<&UIUpdate::mUILabel>()
        .Field<&UIUpdate::mAssetUpdateUIMsgTips>();
}

}  // namespace Orvex
