#include "client/ui/panels/PanelBase.h"

#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/ui/panels/MainPanelMgr.h"
#include "engine/core/Describe.h"
#include "engine/core/Layers.h"

namespace Orvex {

void PanelBase::OnCreated() {
    if (m_Init) return;
    LuaBehaviour::OnCreated();
    using Call = engine::lua::Function<void()>;
    luaOnShow = scriptEnv.Get<Call>("OnShow");
    luaOnHide = scriptEnv.Get<Call>("OnHide");
    if (mCfg) scriptEnv.Get<engine::lua::Function<void(std::string)>>("OnLoadLogic")(mCfg->logicPath);
}

void PanelBase::OnDestroyed() {
    Hide();
    luaOnShow = luaOnHide = {};
    LuaBehaviour::OnDestroyed();
}

void PanelBase::SetLayer(int layer) {
    constexpr float distance = 200;
    if (auto* canvas = Canvas()) canvas->planeDistance = distance * static_cast<float>(layer);
}

void PanelBase::SetSortOrder(int order) {
    auto* canvas = Canvas();
    if (!canvas) return;
    canvas->overrideSorting = true;
    canvas->sortingOrder = order;
}

void PanelBase::Show() {
    if (isShown) return;
    isShown = true;
    SwitchTo("UI", true);
    Owner().SetActive(true);
    luaOnShow();
    OnShow();
    if (!mCfg || !mCfg->ignoreguide) Tell(GE_UI_OPEN);
}

void PanelBase::Hide() {
    if (!isShown || !mCfg) return;
    isShown = false;
    // Whatever fails in it: the panel is closed for everybody else.
    engine::World::Guarded("Hiding " + mPanelName, [this] {
        SwitchTo("outui", false);
        luaOnHide();
        OnHide();
    });
    if (!mCfg->ignoreguide) Tell(GE_UI_CLOSE);
}

void PanelBase::SwitchTo(const char* layer, bool isTouched) {
    Owner().SetLayerOfTree(engine::LayerIndex(layer));
    for (auto* raycaster : Owner().GetInTree<engine::Raycaster>(true)) raycaster->SetEnabled(isTouched);
}

void PanelBase::Tell(GameEvent event) const { Raise(event, EventParameter::Get(mPanelName)); }

void PanelBase::Close() {
    auto panels = MainPanelMgr::Instance();
    if (mCfg && panels) panels->Close(mCfg->panelName);
}

void PanelBase::Describe(engine::TypeBuilder<PanelBase>& type) {
    type.Base<LuaBehaviour>()
        .Method<&PanelBase::Show>()
        .Method<&PanelBase::Hide>()
        .Method<&PanelBase::IsShown>()
        .Method<&PanelBase::Close>();
}

}  // namespace Orvex
