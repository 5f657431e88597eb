/*
 * Registers the panels listed in the scripts' t_MainPanelUI table and opens, closes and searches
 * them by name. InitBase reads the table while no panel is registered, and loads the preload
 * panels once the scripts are ready and a role is known; Init also shows the first panel. Open,
 * OpenAsyn and Close look up the configured type to choose between the calls for panels and those
 * for dialogs. GetTopUI and IsHaveFullView go through the loaded panels in panelDic.
 */
#include "client/ui/panels/MainPanelMgr.h"

#include <algorithm>

#include "client/assets/bundle/ResLoader.h"
#include "client/core/ModuleMgr.h"
#include "client/core/tools/UiUtil.h"
#include "client/features/player/PlayerData.h"
#include "client/ui/hud/FlyAttrManager.h"
#include "client/ui/lua/LuaMgr.h"
#include "client/world/MapMgr.h"
#include "engine/core/Describe.h"

namespace Orvex {

namespace {

constexpr const char* waitDialog = "UIWaitDialog";

UIPanelConfig Read(const engine::lua::Table& row) {
    // C++ wants designated initializers in the order in which UIPanelConfig declares its fields,
    // so a new column goes in at its field's place.
    return {.id = row.Get<int>("id"),
            .panelName = row.Get<std::string>("panelName"),
            .title = row.Get<int>("title"),
            .type = row.Get<int>("type"),
            .fullview = row.Get<bool>("fullview"),
            .ignoreguide = row.Get<bool>("ignoreguide"),
            .cache = row.Get<bool>("cache"),
            .preload = row.Get<bool>("preload"),
            .prefabPath = row.Get<std::string>("prefabPath"),
            .logicPath = row.Get<std::string>("logicPath"),
            .enumLayerType = row.Get<int>("enumLayerType"),
            .subTypeLayer = row.Get<int>("subTypeLayer"),
            .AnimationType = row.Get<int>("AnimationType"),
            .needPull = row.Get<int>("needPull")};
}

}  // namespace

void MainPanelMgr::InitBase() {
    PanelManager::Init();
    auto* scripts = engine::lua::Environment::Current();
    if (mPrefabMap.empty() && scripts) {
        const engine::lua::Table rows(scripts->Find("t_MainPanelUI"));
        // Nothing is registered by then, so a later call tries the table again.
        if (!rows) return LogMgr::ErrorLog("请检查 MainPanelUIConfig ");
        rows.ForEach([this](const engine::lua::Value&, const engine::lua::Value& row) {
            constexpr size_t shortestName = 3;
            auto config = std::make_shared<const UIPanelConfig>(Read(engine::lua::Table(row)));
            // A name like "UI" is too short to be registered, "Bag" is long enough.
            if (config->panelName.size() >= shortestName) RegPanel(config, config->panelName);
            if (config->preload) mPreloadList.push_back(config);
        });
        // What they need stays open.
        ABLoader::PreloadedPanels = [preloaded = mPreloadList] {
            // Works on the lambda's own copy of the list, so the call doesn't reach back into this
            // manager.
            std::vector<std::string> paths;
            for (auto& config : preloaded) paths.push_back(config->prefabPath);
            return paths;
        };
        if (!mPreloadList.empty() && !ABMgr::IsTestMode()) ABMgr::Instance().Loader().UpdateABIgnoreSet();
    }
    // The call from LuaInit comes before the login and needs just the registry; loading panels
    // waits for a role.
    if (!LuaMgr::IsLuaInit() || PlayerData::Instance().RoleID == 0) return;
    // Loading runs panel code that may come back to this class, so the loop goes over a copy that
    // such a call can't change.
    for (auto& config : std::vector(mPreloadList)) {
        if (isLoadedPanel(config->panelName)) continue;
        const PanelBase* panel = LoadPanel(config, config->panelName);
        if (!panel) continue;
        // Its script runs now.
        panel->Owner().SetActive(true);
        // Off again at once, for preloading must not leave the panel on screen.
        panel->Owner().SetActive(false);
    }
}

void MainPanelMgr::Init() {
    InitBase();
    showFirstPanel();
}

void MainPanelMgr::showFirstPanel() {
    // Taken out of the field, so it serves one call; the next shows UIMain unless a new one was
    // set.
    const std::string first = std::exchange(m_firstPanel, {});
    if (first.empty()) return void(ShowPanel("UIMain", true));
    if (MapMgr::Instance().CurMapType == MapMgr::Map_SelectRole) ShowDialog(waitDialog, true, 0);
    ShowPanel(first, true);
}

PanelBase* MainPanelMgr::Open(const std::string& name) {
    auto config = GetPanelConfig(name);
    if (!config) return nullptr;
    if (config->type == UIPanelConfig::Dialog) return ShowDialog(name, true, 0);
    // Null for a type that is neither dialog nor panel, and when ShowPanel fails.
    return config->type == UIPanelConfig::Panel && ShowPanel(name, true) ? GetPanel(name) : nullptr;
}

void MainPanelMgr::OpenAsyn(const std::string& name, OpenedCall callback) {
    auto config = GetPanelConfig(name);
    // For an unknown name neither the waiting dialog nor the callback comes.
    if (!config) return;
    // Shown before the load is asked for: if that answers at once, its HideDialog still comes
    // after this.
    ShowDialog(waitDialog, true, 0);
    auto open = [this, name, callback](bool, const engine::AssetPtr<engine::Asset>& original) {
        // The loaded asset serves just as a sign of success, and Open then finds the panel by its
        // name. After a failed load the dialog is hidden too, and the callback gets null.
        PanelBase* panel = original ? Open(name) : nullptr;
        HideDialog(waitDialog, true);
        callback(panel);
    };
    CoreEntry::gResLoader()->LoadGameObjectAsync(config->prefabPath, {this, open});
}

void MainPanelMgr::Close(const std::string& name) {
    auto config = GetPanelConfig(name);
    if (!config) return;
    if (config->type == UIPanelConfig::Panel) HidePanel(name);
    if (config->type == UIPanelConfig::Dialog) HideDialog(name, true);
}

PanelBase* MainPanelMgr::GetTopUI(bool topbar) const {
    PanelBase* top = nullptr;
    for (auto& [name, panel] : panelDic) {
        if (!panel || !panel->IsShown()) continue;
        // Panels marked ignoreguide don't count, but a caller that passes topbar gets CommonTopBar
        // considered all the same.
        if (panel->mCfg->ignoreguide && !(topbar && name == "CommonTopBar")) continue;
        // Strictly greater, so among equals the first in panelDic's order stays: orders 10, 30 and
        // 30 give the second panel.
        if (!top || panel->SortOrder() > top->SortOrder()) top = panel.Get();
    }
    return top;
}

bool MainPanelMgr::IsHaveFullView() const {
    return std::any_of(panelDic.begin(), panelDic.end(), [](const auto& loaded) {
        const PanelBase* panel = loaded.second.Get();
        return panel && panel->IsShown() && panel->mCfg->fullview;
    });
}

void MainPanelMgr::SetOtherUIRootState(bool active) {
    // Without the attribute manager its root is null, and the loop still switches the other two.
    auto attributes = ModuleMgr::MM().GFlyAttrMgr;
    for (const engine::Node* root :
         {UiUtil::GetHPBarRoot(), UiUtil::GetFlyRoot(), attributes ? attributes->FlyAttrRoot() : nullptr})
        if (root) root->Owner().SetActive(active);
}

void MainPanelMgr::OnCreated() {
    // A second manager removes its own object and returns before the base class sets anything up.
    if (auto first = Instance(); first && first != this) return engine::Destroy(Owner());
    PanelManager::OnCreated();
}

void MainPanelMgr::OnDestroyed() {
    // A second manager that OnCreated destroyed passes here too, and must not report the end of
    // the real one.
    if (Instance() != this) return;
    LogMgr::Log("[SingletonComponent] destory singleton. type={0}", engine::TypeOf<MainPanelMgr>().name);
}

void MainPanelMgr::Describe(engine::TypeBuilder<MainPanelMgr>& type) {
    type.Base<PanelManager>()
        .Property<&MainPanelMgr::Instance>()
        .Property<&MainPanelMgr::m_JumpParam>("JumpParam")
        .Method<&MainPanelMgr::Init>()
        .Method<&MainPanelMgr::InitBase>()
        .Method<&MainPanelMgr::showFirstPanel>()
        .Method<&MainPanelMgr::gotoPanel>()
        .Method<&MainPanelMgr::Open>()
        .Method<&MainPanelMgr::OpenAsyn, nullptr>()
        .Method<&MainPanelMgr::Close>()
        .Method<&MainPanelMgr::IsOpen>()
        .Method<&MainPanelMgr::GetTopUI>()
        .Method<&MainPanelMgr::IsHaveFullView>()
        .Method<&MainPanelMgr::SetOtherUIRootState>()
        .Method<&MainPanelMgr::UpdateMainPlayerPos>()
        .Method<&MainPanelMgr::UpdateCameraControl>()
        .Method<&MainPanelMgr::UpdateCameraRotate>()
        .Method<&MainPanelMgr::UpdateCameraFarNear>()
        .Method<&MainPanelMgr::UpdateCameraFocus>();
}

}  // namespace Orvex
