#include "client/ui/panels/MainPanelMgr.h"

#include <algorithm>

#include "engine/core/Describe.h"

namespace Orvex {

namespace {

UIPanelConfig Read(const engine::lua::Table& row) {
    return {.id = row.Get<int>("id"),
            .panelName = row.Get<std::string>("panelName"),
            .type = row.Get<int>("type"),
            .fullview = row.Get<bool>("fullview"),
            .ignoreguide = row.Get<bool>("ignoreguide"),
            .preload = row.Get<bool>("preload"),
            .prefabPath = row.Get<std::string>("prefabPath"),
            .logicPath = row.Get<std::string>("logicPath"),
            .enumLayerType = row.Get<int>("enumLayerType"),
            .subTypeLayer = row.Get<int>("subTypeLayer")};
}

}  // namespace

void MainPanelMgr::InitBase() {
    PanelManager::Init();
    auto* scripts = engine::lua::Environment::Current();
    if (!mPrefabMap.empty() || !scripts) return;
    const engine::lua::Table rows(scripts->Find("t_MainPanelUI"));
    if (!rows) return LogMgr::ErrorLog("请检查 MainPanelUIConfig ");
    rows.ForEach([this](const engine::lua::Value&, const engine::lua::Value& row) {
        constexpr size_t shortestName = 3;
        UIPanelConfig config = Read(engine::lua::Table(row));
        if (config.panelName.size() >= shortestName) RegPanel(std::move(config));
    });
}

void MainPanelMgr::Init() {
    InitBase();
    const std::string first = std::exchange(m_firstPanel, {});
    ShowPanel(first.empty() ? "UIMain" : first, true);
}

PanelBase* MainPanelMgr::Open(const std::string& name) {
    auto config = GetPanelConfig(name);
    if (!config) return nullptr;
    if (config->type == UIPanelConfig::Dialog) return ShowDialog(name, true, 0);
    return config->type == UIPanelConfig::Panel && ShowPanel(name, true) ? GetPanel(name) : nullptr;
}

void MainPanelMgr::Close(const std::string& name) {
    auto config = GetPanelConfig(name);
    if (!config) return;
    if (config->type == UIPanelConfig::Panel) HidePanel(name);
    if (config->type == UIPanelConfig::Dialog) HideDialog(name, true);
}

bool MainPanelMgr::IsHaveFullView() const {
    return std::any_of(panelDic.begin(), panelDic.end(), [](const auto& loaded) {
        const PanelBase* panel = loaded.second.Get();
        return panel && panel->IsShown() && panel->mCfg->fullview;
    });
}

void MainPanelMgr::Describe(engine::TypeBuilder<MainPanelMgr>& type) {
    type.Base<PanelManager>()
        .Property<&MainPanelMgr::Instance>()
        .Method<&MainPanelMgr::Init>()
        .Method<&MainPanelMgr::InitBase>()
        .Method<&MainPanelMgr::gotoPanel>()
        .Method<&MainPanelMgr::Open>()
        .Method<&MainPanelMgr::Close>()
        .Method<&MainPanelMgr::IsOpen>()
        .Method<&MainPanelMgr::IsHaveFullView>();
}

}  // namespace Orvex
