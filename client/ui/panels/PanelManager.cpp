#include "client/ui/panels/PanelManager.h"

#include "client/assets/bundle/ResLoader.h"
#include "client/core/CoreEntry.h"
#include "client/world/camera/CameraMgr.h"
#include "engine/core/Describe.h"
#include "engine/core/Tree.h"

namespace Orvex {

using engine::Ref;

namespace {

constexpr const char* mainPanel = "UIMain";
constexpr int MaxSortOrder = 1000;
int GetLayerSortOrder(int layer) { return MaxSortOrder - 100 * layer; }

}  // namespace

void PanelManager::Init() {
    if (uUIRootObj) return;
    auto original = CoreEntry::gResLoader()->LoadResource("UI/Prefabs/root/uUIRoot");
    if (!original) return;
    uUIRootObj = engine::Instantiate(original->Root());
    uUIRootObj->SetActive(true);
    uUIRootObj->SurviveSceneLoads();
}

engine::Camera* PanelManager::uiCamera() const {
    return uUIRootObj ? uUIRootObj->GetFirstInTree<engine::Camera>() : nullptr;
}

void PanelManager::SetUIVisible(bool visible) {
    if (engine::Camera* camera = uiCamera()) camera->SetEnabled(visible);
    if (visible) CoreEntry::gCameraMgr()->moveToPlayer();
}

void PanelManager::RegPanel(UIPanelConfig config) {
    std::string name = config.panelName;
    mPrefabMap.try_emplace(std::move(name), std::make_shared<const UIPanelConfig>(std::move(config)));
}

std::shared_ptr<const UIPanelConfig> PanelManager::GetPanelConfig(const std::string& name) const {
    auto found = mPrefabMap.find(name);
    return found == mPrefabMap.end() ? nullptr : found->second;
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
    PanelBase* panel = GetLoadedPanel(name);
    if (panel) return panel;
    auto config = GetPanelConfig(name);
    panel = config ? LoadPanel(config) : nullptr;
    if (panel) panel->Owner().SetActive(true);
    return panel;
}

PanelBase* PanelManager::LoadPanel(const std::shared_ptr<const UIPanelConfig>& config) {
    PanelManager::Init();
    auto original = CoreEntry::gResLoader()->LoadResource(config->prefabPath);
    if (!original) {
        LogMgr::ErrorLog("没有找到 界面路径:{0}", config->prefabPath);
        return nullptr;
    }
    const std::string& name = config->panelName;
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
    panel->SetSortOrder(GetLayerSortOrder(config->enumLayerType) + config->subTypeLayer);
    object.SetActive(false);
    panelDic[name] = panel;
    return panel;
}

bool PanelManager::ShowPanel(const std::string& name, bool, const std::function<void()>& finishCallBack) {
    engine::World::Current().time.scale = 1;
    if (!HasPanel(name)) {
        LogMgr::Log("has not pannel:{0}", name);
        return false;
    }
    if (name == mainPanel) ClearPanelNameStack();
    if (name == mCurPanelName && IsShow(name)) return true;
    if (name != mCurPanelName) HidePanel(mCurPanelName);
    SetCurPanelName(name);
    PanelBase* panel = GetPanel(name);
    if (!panel) return false;
    panel->Show();
    if (finishCallBack) finishCallBack();
    return true;
}

void PanelManager::SetCurPanelName(const std::string& name) {
    if (name == mCurPanelName) return;
    mCurPanelName = name;
    if (name.empty()) return;
    m_PanelNameStack.push_back(name);
    HideAllDialog();
}

void PanelManager::ClearPanelNameStack() {
    mCurPanelName.clear();
    for (const std::string& name : std::exchange(m_PanelNameStack, {})) HidePanel(name);
}

bool PanelManager::ReturnPrePanel(bool hasEffect) {
    auto pop = [this] {
        if (m_PanelNameStack.empty()) return std::string();
        std::string name = std::move(m_PanelNameStack.back());
        m_PanelNameStack.pop_back();
        return name;
    };
    const std::string top = pop();
    if (IsShow(top)) {
        mCurPanelName.clear();
        HidePanel(top);
    }
    std::string before = pop();
    // Only leads from one panel to another.
    if (before == "ModelCompound") {
        HidePanel(before);
        before = pop();
    }
    return ShowPanel(before.empty() ? mainPanel : before, hasEffect);
}

void PanelManager::HidePanel(const std::string& name) {
    if (PanelBase* panel = GetLoadedPanel(name)) panel->Hide();
}

PanelBase* PanelManager::ShowDialog(const std::string& name, bool, int) {
    if (!HasPanel(name)) LogMgr::Log("has not pannel:{0}", name);
    PanelBase* dialog = GetPanel(name);
    if (dialog) dialog->Show();
    return dialog;
}

void PanelManager::HideDialog(const std::string& name, bool) {
    if (PanelBase* dialog = GetLoadedPanel(name))
        dialog->Hide();
    else
        LogMgr::Log("has not pannel:{0}", name);
}

void PanelManager::HideAllDialog() {
    const auto loaded = panelDic;
    for (auto& [name, panel] : loaded)
        if (panel && panel->mCfg->type == UIPanelConfig::Dialog) panel->Hide();
}

void PanelManager::Release() {
    mCurPanelName.clear();
    std::erase_if(m_PanelNameStack, [this](const std::string& name) { return !GetPanelConfig(name)->preload; });
    // Their scripts may ask for others meanwhile.
    for (auto& [name, panel] : std::exchange(panelDic, {})) {
        if (!panel) continue;
        if (panel->mCfg->preload) {
            panelDic[name] = panel;
            panel->Hide();
            panel->Owner().SetActive(false);
        } else {
            engine::DestroyNow(panel->Owner());
        }
    }
}

void PanelManager::Describe(engine::TypeBuilder<PanelManager>& type) {
    type.Property<&PanelManager::uiCamera>()
        .Method<&PanelManager::ShowPanel, nullptr>()
        .Method<&PanelManager::HidePanel>()
        .Method<&PanelManager::ReturnPrePanel, true>()
        .Method<&PanelManager::ShowDialog>()
        .Method<&PanelManager::HideDialog>()
        .Method<&PanelManager::HideAllDialog>()
        .Method<&PanelManager::GetPanel>()
        .Method<&PanelManager::HasPanel>()
        .Method<&PanelManager::IsShow>()
        .Method<&PanelManager::SetUIVisible>()
        .Method<&PanelManager::Release>();
}

}  // namespace Orvex
