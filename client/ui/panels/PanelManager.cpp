/*
 * Turns rows of the panels' table into loaded panels and decides which of them are shown. GetPanel
 * finds a panel in panelDic or has LoadPanel make it from its row; MakeCurrent then makes it the
 * current one, closes the dialogs of the one before and shows it. mCurPanelName names the current
 * panel, m_PanelNameStack the way back from it, mShowDlgList the open dialogs and mPullDialogs
 * those waiting to return. Showing and hiding run scripts that may call in here again, so lists
 * are copied or taken out before they are walked, and names are compared again afterwards.
 */
#include "client/ui/panels/PanelManager.h"

#include <algorithm>

#include "client/assets/bundle/ResLoader.h"
#include "client/config/LocalizeDocument.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/core/GameTimeMgr.h"
#include "client/platform/SDKMgr.h"
#include "client/ui/panels/UIAnimationMgr.h"
#include "client/world/camera/CameraMgr.h"
#include "engine/core/Describe.h"
#include "engine/core/Layers.h"
#include "engine/core/Tree.h"
#include "engine/lua/Stack.h"
#include "engine/render/Picture.h"
#include "engine/ui/Text.h"

namespace Orvex {

using engine::Ref;

namespace {

// The end of the way back: showing it empties the stack, ReturnPrePanel falls back on it, and
// CheckDestroyMemery spares it.
constexpr const char* mainPanel = "UIMain";

// Null when the template can't be loaded. The root outlasts scene changes, and the panels that
// hang under it with it.
Ref<engine::SceneObject> MakeRoot(const char* path) {
    auto original = CoreEntry::gResLoader()->LoadResource(path);
    if (!original) return nullptr;
    engine::SceneObject& root = engine::Instantiate(original->Root());
    root.SetActive(true);
    root.SurviveSceneLoads();
    return &root;
}

// Needs a panel with a row, which LoadPanel sets.
bool Pulls(const PanelBase& panel) { return panel.mCfg->needPull > 0; }

}  // namespace

void PanelManager::OnCreated() {
    // When the user's data is cleaned up, open dialogs close and the queue of those to come back
    // is emptied; the current panel stays.
    CoreEntry::gEventMgr()->AddListener(GE_CLEANUP_USER_DATA, EventFunction::Of<&PanelManager::OnCleanup>(this), false);
}

void PanelManager::Init() {
    if (!mUIRoot3d) mUIRoot3d = engine::World::Current().Find("UIRoot3D");
    if (!mUIRoot3d) {
        mUIRoot3d = MakeRoot("UI/Prefabs/root/UIRoot3D");
        // Without this root the call ends before the other one is made. Nothing is remembered of
        // the failure, so the next LoadPanel tries again.
        if (!mUIRoot3d) return;
        mUIRoot3d->SetName("UIRoot3D");
        mUIRoot3d->GetNode().SetPosition({0, 1000, 0});
    }
    if (!uUIRootObj) uUIRootObj = MakeRoot("UI/Prefabs/root/uUIRoot");
}

engine::Camera* PanelManager::uiCamera() const {
    return uUIRootObj ? uUIRootObj->GetFirstInTree<engine::Camera>() : nullptr;
}

engine::Vec2 PanelManager::GetUIScreenSize(const engine::Canvas& canvas) {
    const auto* scaler = canvas.Owner().Get<engine::CanvasScaler>();
    const engine::Vec2 pixels(engine::Picture::Current().Width(), engine::Picture::Current().Height());
    if (!scaler) return pixels;
    const engine::Vec2 reference = scaler->referenceResolution, ratio = pixels / reference;
    // With atLeast neither side falls below the reference. For 1280x720 and a picture of 2400x1080
    // the ratios are 1.875 and 1.5; the height has the smaller one and is kept, which gives 2400 /
    // 1.5 = 1600 by 720. Otherwise a match of 0 keeps the width and other values the height.
    const bool keepsHeight = scaler->atLeast ? ratio.y < ratio.x : scaler->match != 0;
    return keepsHeight ? engine::Vec2(pixels.x / ratio.y, reference.y) : engine::Vec2(reference.x, pixels.y / ratio.x);
}

void PanelManager::SetUIVisible(bool visible) {
    // Just the camera is switched: panels stay shown as far as IsShown goes, and neither scripts
    // nor events hear of it.
    if (engine::Camera* camera = uiCamera()) camera->SetEnabled(visible);
    if (visible) CoreEntry::gCameraMgr()->moveToPlayer();
}

void PanelManager::RegPanel(const UIPanelConfigPtr& config, const std::string& name) {
    if (config) mPrefabMap.try_emplace(name, config);
}

UIPanelConfigPtr PanelManager::GetPanelConfig(const std::string& name) const {
    auto found = mPrefabMap.find(name);
    return found == mPrefabMap.end() ? nullptr : found->second;
}

bool PanelManager::IsPreload(const std::string& name) const {
    auto config = GetPanelConfig(name);
    return config && config->preload;
}

PanelBase* PanelManager::GetLoadedPanel(const std::string& name) const {
    auto found = panelDic.find(name);
    return found == panelDic.end() ? nullptr : found->second.Get();
}

bool PanelManager::IsShow(const std::string& name) const {
    const PanelBase* panel = GetLoadedPanel(name);
    return panel && panel->IsShown();
}

PanelBase* PanelManager::GetPanel(const std::string& name) {
    if (PanelBase* panel = GetLoadedPanel(name)) return panel;
    auto config = GetPanelConfig(name);
    PanelBase* panel = config ? LoadPanel(config, name) : nullptr;
    if (panel) panel->Owner().SetActive(true);
    // Switching the object on can run its script, which may have destroyed the panel again; so it
    // is looked up once more instead of returning the pointer.
    return GetLoadedPanel(name);
}

void PanelManager::preLoad(const std::string& name) {
    // The panel stays inactive until Show switches it on.
    if (auto config = GetPanelConfig(name); config && !isLoadedPanel(name)) LoadPanel(config, name);
}

// Doesn't look whether the panel is loaded already and would put a second one in its place in
// panelDic; GetPanel and preLoad check that first.
PanelBase* PanelManager::LoadPanel(const UIPanelConfigPtr& config, const std::string& name) {
    if (!config) throw engine::lua::BadValue("a panel's row is missing");
    // Named with its class because Init is virtual: the override in MainPanelMgr shows the scene's
    // first panel, which would lead back into loading.
    PanelManager::Init();
    auto original = CoreEntry::gResLoader()->LoadResource(config->prefabPath);
    if (!original) {
        LogMgr::ErrorLog("没有找到 界面路径:{0}", config->prefabPath);
        return nullptr;
    }
    // The row is set further down, while PanelBase::OnCreated wants it. An active template is
    // logged but still used.
    if (original->Root().IsActive()) LogMgr::ErrorLog("保存该UI预设体时，名字左侧不能勾选保存！ name:{0}", name);
    engine::SceneObject& object = engine::Instantiate(original->Root(), uUIRootObj ? &uUIRootObj->GetNode() : nullptr);
    auto* panel = object.Get<PanelBase>();
    if (!panel) {
        LogMgr::ErrorLog("The template {0} is no panel", config->prefabPath);
        engine::Destroy(object);
        return nullptr;
    }
    object.SetName(name);
    panel->mPanelName = name;
    panel->mCfg = config;
    if (auto* canvas = panel->Canvas()) {
        canvas->mode = engine::Canvas::Mode::Camera;
        canvas->camera = uiCamera();
    }
    panel->SetLayer(config->enumLayerType + 1);
    panel->m_DefaultSortOrder = GetLayerSortOrder(config->enumLayerType);
    // A row with layer 2 and subTypeLayer 5 gets 1000 - 200 + 5 = 805, in front of one with layer
    // 3 and the same number at 705.
    panel->SetSortOrder(panel->m_DefaultSortOrder + config->subTypeLayer);
    if (engine::Node* title = object.GetNode().FindChild("Frame/Title"); title && config->title != 0)
        if (auto* label = title->Owner().Get<engine::Text>()) label->text = LocalizeDocument::GetDoc(config->title);
    panelDic[name] = panel;
    object.SetActive(false);
    panel->SetSeen(false);
    return panel;
}

bool PanelManager::ShowPanel(const std::string& name, bool, const std::function<void()>& finishCallBack) {
    if (name == "LoginPanel") SDKMgr::Instance().bLoginStatus = true;
    // Counts requests, including those that fail below. CheckDestroyMemery turns the number into
    // time that the panel may stay.
    ++m_showTimesMap[name];
    CoreEntry::gTimeMgr()->SetTimeScale(1);
    if (!HasPanel(name)) {
        LogMgr::Log("has not pannel:{0}", name);
        return false;
    }
    // Before the one that is shown goes: without a template nothing changes.
    if (!GetPanel(name)) return false;
    // This empties mCurPanelName, too, so a main panel that is current already is hidden and shown
    // anew instead of ending at the next line.
    if (name == mainPanel) ClearPanelNameStack();
    if (name == mCurPanelName && IsShow(name)) return true;
    if (name != mCurPanelName && !mCurPanelName.empty()) {
        Hide(name, mCurPanelName, finishCallBack);
        return true;
    }
    // Reached without a current panel, or when the current one is hidden, as HidePanel leaves it.
    MakeCurrent(name);
    if (finishCallBack) finishCallBack();
    return true;
}

void PanelManager::Hide(const std::string& showName, const std::string& hideName,
                        const std::function<void()>& finishCallBack) {
    const auto name = std::string(showName);  // the arguments may be of a panel that goes
    LogMgr::DebugLog("------------------" + name + "  start  --------------");
    HideLoaded(hideName);
    MakeCurrent(name);
    LogMgr::DebugLog("------------------" + name + "  end  --------------");
    // Called even if a script has put another panel in place of the wanted one.
    if (finishCallBack) finishCallBack();
}

void PanelManager::delayHide(const std::string& showName, const std::string& hideName,
                             engine::Callback<void()> finishCallBack) {
    if (isLoadedPanel(showName)) return Hide(showName, hideName, finishCallBack);
    // Captured by value, since the arguments needn't outlive this call.
    CallLater("delayHide", 0.001f, [=, this] { Hide(showName, hideName, finishCallBack); });
}

void PanelManager::MakeCurrent(const std::string& name) {
    // While the last one was closing, its script may have opened another.
    if (name != mCurPanelName) HideLoaded(mCurPanelName);
    // Closes the old panel's dialogs, whose scripts may open yet another panel. Hence the name is
    // compared before Show, and once more after it, so that dialogs aren't pulled over a panel
    // they weren't meant for.
    SetCurPanelName(name);
    PanelBase* panel = name == mCurPanelName ? GetPanel(name) : nullptr;
    if (!panel) return;
    panel->Show();
    if (Pulls(*panel) && name == mCurPanelName) PullDialog();
}

// Opening A and then B leaves the stack at [A, B] with B current. An empty name clears the current
// one and leaves the stack alone. OnChangePanel comes last, when name and stack already agree for
// the scripts it runs.
void PanelManager::SetCurPanelName(const std::string& name) {
    if (name == mCurPanelName) return;
    mCurPanelName = name;
    if (name.empty()) return;
    m_PanelNameStack.push_back(name);
    OnChangePanel();
}

void PanelManager::ClearPanelNameStack() {
    mCurPanelName.clear();
    // Taken out first, so that a panel which a closing script opens goes onto the new stack and
    // not into the list being walked.
    for (const std::string& name : std::exchange(m_PanelNameStack, {})) HideLoaded(name);
}

// From [UIMain, A, B] it takes off B and hides it, then takes off A, which MakeCurrent puts back:
// [UIMain, A] remains with A shown.
bool PanelManager::ReturnPrePanel(bool hasEffect) {
    auto pop = [this] {
        if (m_PanelNameStack.empty()) return std::string();
        std::string name = std::move(m_PanelNameStack.back());
        m_PanelNameStack.pop_back();
        return name;
    };
    if (const std::string top = pop(); IsShow(top)) {
        // Emptied before hiding, so that a name found here afterwards can only come from a script.
        mCurPanelName.clear();
        HideLoaded(top);
        if (!mCurPanelName.empty()) return true;  // its script leads somewhere else
    }
    if (!m_PanelNameStack.empty()) {
        std::string before = pop();
        // Only leads from one panel to another.
        if (before == "ModelCompound") {
            HideLoaded(before);
            before = pop();
        }
        if (before.empty()) LogMgr::ErrorLog("PrePanelName is invalid!");
        // A panel that can't be loaded isn't skipped for the one below it: the way ends at the
        // main panel.
        if (GetPanel(before)) {
            MakeCurrent(before);
            return true;
        }
    }
    ShowPanel(mainPanel, hasEffect);
    return true;
}

void PanelManager::HideLoaded(const std::string& name) {
    if (PanelBase* panel = GetLoadedPanel(name)) panel->Hide();
}

// mCurPanelName and the stack keep the name, so a later ShowPanel of it shows it again without a
// second entry on the stack.
void PanelManager::HidePanel(const std::string& name) {
    HideLoaded(name);
    CheckMaxCache();
}

void PanelManager::HideAllPanel(bool) {
    m_PanelNameStack.clear();
    mCurPanelName.clear();
    // A copy, because closing scripts may load or destroy panels. Dialogs are among the loaded
    // ones and are hidden as well.
    const auto loaded = panelDic;
    for (auto& [name, panel] : loaded) HideLoaded(name);
    CheckMaxCache();
}

PanelBase* PanelManager::ShowDialog(const std::string& name, bool, int) {
    if (!HasPanel(name)) {
        LogMgr::Log("has not pannel:{0}", name);
        return nullptr;
    }
    ++m_showTimesMap[name];
    Ref<PanelBase> dialog = GetPanel(name);
    if (!dialog) return nullptr;
    // Moves a dialog that is open already to the end, so each name is in the list once and the
    // order is that of the last opening.
    std::erase(mShowDlgList, name);
    mShowDlgList.push_back(name);
    // Asked before Show sets IsShown, so a dialog that is open already doesn't pop up again. The
    // callback holds a Ref, as the dialog may go before the animation ends.
    if (!dialog->IsShown() && dialog->mCfg->AnimationType == 1)
        UIAnimationMgr::Instance().PlayAnimation(
            dialog->Owner(), {dialog.Get(), [dialog] { dialog->AnimationDialogCallBack(); }}, 1, 0, 0);
    dialog->Show();
    return dialog.Get();
}

void PanelManager::HideDialog(const std::string& name, bool) {
    if (!isLoadedPanel(name)) return LogMgr::Log("has not pannel:{0}", name);
    // Comes before hiding: if the script opens the dialog again from its OnHide, the new entry has
    // to stay.
    std::erase(mShowDlgList, name);
    HideLoaded(name);
    CheckMaxCache();
}

void PanelManager::DestroyDialog(const std::string& name) {
    // Its CheckMaxCache may have destroyed the dialog already; DestroyPanel then finds nothing and
    // returns.
    HideDialog(name, true);
    DestroyPanel(name);
}

void PanelManager::OnChangePanel() {
    const auto open = mShowDlgList;
    for (const std::string& name : open) {
        if (std::erase(mShowDlgList, name) == 0) continue;  // closed by the one before
        PanelBase* dialog = GetLoadedPanel(name);
        if (!dialog) continue;
        dialog->Hide();
        // Say dialog D has needPull 1. If panel B without it replaces A, D waits in the queue
        // until a panel with needPull is shown, such as A on the way back. If B has it,
        // MakeCurrent brings D back over B at once.
        if (dialog->mCfg->type == UIPanelConfig::Dialog && Pulls(*dialog)) mPullDialogs.push_back(name);
    }
}

void PanelManager::HideAllDialog() {
    OnChangePanel();
    // After OnChangePanel, which has just filled the queue with what it closed.
    mPullDialogs.clear();
    CheckMaxCache();
}

void PanelManager::PullDialog() {
    // Those that are queued meanwhile wait for the next panel.
    for (const std::string& name : std::exchange(mPullDialogs, {})) ShowDialog(name, true, 0);
}

// Goes by the object being active and leaves out "CommonTopBar", whereas HasDialogShow goes by
// IsShown and counts that one unless it is excluded.
bool PanelManager::HasDialog() const {
    return std::ranges::any_of(mShowDlgList, [this](const std::string& name) {
        const PanelBase* dialog = GetLoadedPanel(name);
        return dialog && dialog->Owner().IsActive() && name != "CommonTopBar";
    });
}

bool PanelManager::HasDialogShow(const std::string& exclude) const {
    return std::ranges::any_of(mShowDlgList, [&](const std::string& name) { return IsShow(name) && name != exclude; });
}

PanelBase* PanelManager::GetDialog(const std::string& name) const {
    return std::ranges::count(mShowDlgList, name) ? GetLoadedPanel(name) : nullptr;
}

void PanelManager::CheckMaxCache() {
    int hidden = 0;
    const PanelBase* oldest = nullptr;
    for (auto& [name, panel] : panelDic) {
        if (!panel || panel->IsShown() || panel->mCfg->cache || panel->mCfg->preload) continue;
        ++hidden;
        // A time of 0 means that the panel was loaded but not yet shown: it counts towards the
        // limit but isn't chosen. For hidden ones the time is that of their Hide.
        if (panel->m_lastShowTime > 0 && (!oldest || panel->m_lastShowTime < oldest->m_lastShowTime))
            oldest = panel.Get();
    }
    // With a limit of 10 the eleventh hidden panel makes the oldest go, one in a call. Done after
    // the loop, as DestroyPanel erases from panelDic.
    if (hidden > MaxCacheNumber && oldest) DestroyPanel(oldest->mPanelName);
}

void PanelManager::CheckDestroyMemery() {
    constexpr double keepTime = 20;  // seconds for each time that it was shown
    for (auto& [name, panel] : panelDic) {
        if (!panel || name == mainPanel || panel->mCfg->preload || std::ranges::count(m_PanelNameStack, name)) continue;
        const double idle = engine::Now() - panel->m_lastShowTime;
        // Shown three times and with an m_inMemoryTime of 5, a panel may stay 20 * 3 + 5 = 65
        // seconds after its last Show or Hide.
        if (idle <= keepTime * m_showTimesMap[name] + panel->m_inMemoryTime) continue;
        // The layer tells hidden panels from shown ones. The return is needed: erasing the entry
        // ends the loop's hold on the map.
        if (panel->Owner().layer == engine::LayerIndex("outui")) return DestroyPanel(name);
    }
}

void PanelManager::DestroyPanel(const std::string& name) {
    const Ref<PanelBase> panel = GetLoadedPanel(name);
    if (!panel) return;
    const auto known = std::string(name);  // which may be the panel's own
    std::erase(mShowDlgList, known);
    // Out of the map before Hide runs the script, which then no longer finds this panel by name.
    // The Ref above still leads to it for the two lines below.
    panelDic.erase(known);
    panel->Hide();
    engine::Destroy(panel->Owner());
}

void PanelManager::Release() {
    mCurPanelName.clear();
    std::erase_if(m_PanelNameStack, [this](const std::string& name) { return !IsPreload(name); });
    std::erase_if(mShowDlgList, [this](const std::string& name) { return !IsPreload(name); });
    m_showTimesMap.clear();
    // DestroyPanel erases from panelDic, so the loop walks a copy, whose keys also stay valid as
    // arguments.
    const auto loaded = panelDic;
    for (auto& [name, panel] : loaded) {
        if (!panel || !panel->mCfg->preload) {
            DestroyPanel(name);
        } else {
            panel->Hide();
            // Hide leaves the object active, so a kept panel is switched off here, once its script
            // has run; Show switches it on again.
            panel->Owner().SetActive(false);
        }
    }
}

void PanelManager::Describe(engine::TypeBuilder<PanelManager>& type) {
    // Values after a method match its last parameters, as true and 0 do hasEffect and depth of
    // ShowDialog; a changed signature needs them changed as well.
    type.Property<&PanelManager::MaxCacheNumber>()
        .Property<&PanelManager::MaxSortOrder>()
        .Method<&PanelManager::GetLayerSortOrder>()
        .Property<&PanelManager::PreloadList>()
        .Property<&PanelManager::CurPanelName>()
        .Property<&PanelManager::uiCamera>()
        .Property<&PanelManager::UIRoot3d>()
        .Method<&PanelManager::RegPanel>()
        .Method<&PanelManager::GetPanelConfig>()
        .Method<&PanelManager::HasPanel>()
        .Method<&PanelManager::IsPreload>()
        .Method<&PanelManager::GetPanel>()
        .Method<&PanelManager::GetLoadedPanel>()
        .Method<&PanelManager::isLoadedPanel>()
        .Method<&PanelManager::IsShow>()
        .Method<&PanelManager::preLoad>()
        .Method<&PanelManager::LoadPanel>()
        .Method<&PanelManager::ShowPanel, nullptr>()
        .Method<&PanelManager::Hide, nullptr>()
        .Method<&PanelManager::delayHide, nullptr>()
        .Method<&PanelManager::HidePanel>()
        .Method<&PanelManager::HideAllPanel, false>()
        .Method<&PanelManager::ReturnPrePanel, true>()
        .Method<&PanelManager::DestroyPanel>()
        .Method<&PanelManager::ClearPanelNameStack>()
        .Method<&PanelManager::SetCurPanelName>()
        .Method<&PanelManager::getCurPanelObj>()
        .Method<&PanelManager::ShowDialog, true, 0>()
        .Method<&PanelManager::HideDialog, true>()
        .Method<&PanelManager::DestroyDialog>()
        .Method<&PanelManager::HideAllDialog>()
        .Method<&PanelManager::HasDialog>()
        .Method<&PanelManager::HasDialogShow>()
        .Method<&PanelManager::GetDialog>()
        .Method<&PanelManager::PullDialog>()
        .Method<&PanelManager::OnChangePanel>()
        .Method<&PanelManager::CheckMaxCache>()
        .Method<&PanelManager::CheckDestroyMemery>()
        .Method<&PanelManager::Release>()
        .Method<&PanelManager::GetUIScreenSize>()
        .Method<&PanelManager::SetUIVisible>();
}

}  // namespace Orvex
