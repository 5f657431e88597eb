/*
 * Shows and hides a panel, runs its script's functions on the way and raises an event at the end.
 * OnCreated takes those functions out of the script, so it has to run before Show calls them. Show
 * and Hide both go by isShown and set it before the script runs: a repeated call returns at once,
 * and a script may close its own panel from within. Close and Leave go through the manager
 * instead, which for a panel finds the one to go back to.
 */
#include "client/ui/panels/PanelBase.h"

#include <algorithm>

#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/core/LogMgr.h"
#include "client/ui/panels/GuideElement.h"
#include "client/ui/panels/MainPanelMgr.h"
#include "client/ui/panels/UIAnimationMgr.h"
#include "engine/core/Describe.h"
#include "engine/core/Layers.h"
#include "engine/ui/Button.h"

namespace Orvex {

void PanelBase::OnCreated() {
    if (m_Init) return;
    LuaBehaviour::OnCreated();
    // F is deduced from the field, so one lambda fetches functions of both signatures.
    auto bind = [this]<class F>(F& call, const char* name) {
        call = scriptEnv.Get<F>(name);
        call.name = LuaPath + " " + name;
    };
    bind(luaOnShow, "OnShow");
    bind(luaOnHide, "OnHide");
    bind(AniCallFun, "AniCallFun");
    bind(luaOnLoadLogic, "OnLoadLogic");
    // A template that wakes before LoadPanel has set its row skips this.
    if (mCfg) luaOnLoadLogic(mCfg->logicPath);
}

void PanelBase::OnDestroyed() {
    // Comes before the functions are dropped, so that a managed panel destroyed while it is shown
    // still runs its OnHide.
    Hide();
    luaOnShow = luaOnHide = AniCallFun = {};
    luaOnLoadLogic = {};
    LuaBehaviour::OnDestroyed();
}

void PanelBase::SetLayer(int layer) {
    constexpr float distance = 200;
    m_Layer = layer;
    // LoadPanel passes the row's layer plus one: layer 0 gives a distance of 200, layer 2 gives
    // 600.
    if (auto* canvas = Canvas()) canvas->planeDistance = distance * static_cast<float>(layer);
}

int PanelBase::SortOrder() const {
    const auto* canvas = Canvas();
    return canvas ? canvas->sortingOrder : 0;
}

void PanelBase::SetSortOrder(int order) {
    auto* canvas = Canvas();
    if (!canvas) return;
    canvas->overrideSorting = true;
    canvas->sortingOrder = order;
}

void PanelBase::Show() {
    if (isShown) return;
    SlideTabs();
    isShown = true;
    m_lastShowTime = engine::Now();
    // Has to precede luaOnShow: a new object may get its OnCreated, which binds that function, no
    // earlier than now.
    Owner().SetActive(true);
    SetSeen(true);
    luaOnShow();
    OnShow();
    // Its script may have closed it again.
    if (isShown && !(mCfg && mCfg->ignoreguide)) Tell(GE_UI_OPEN);
}

void PanelBase::Hide() {
    if (!isShown || !mCfg) return;
    isShown = false;
    m_lastShowTime = engine::Now();
    // Whatever fails in it: the panel is closed for everybody else.
    engine::World::Guarded("Hiding " + mPanelName, [this] {
        SetSeen(false);
        luaOnHide();
        OnHide();
    });
    if (!mCfg->ignoreguide) Tell(GE_UI_CLOSE);
}

void PanelBase::SetSeen(bool seen) {
    // More than drawing hangs on this layer: CheckDestroyMemery destroys a panel only while its
    // layer is "outui".
    Owner().SetLayerOfTree(engine::LayerIndex(seen ? "UI" : "outui"));
    for (auto* raycaster : Owner().GetInTree<engine::Raycaster>(true)) raycaster->SetEnabled(seen);
}

void PanelBase::SlideTabs() {
    constexpr int slide = 20;
    if (!mCfg || mCfg->AnimationType != 2) return;
    engine::Node* tabs = GetNode().DeepFindChild("ToggleGroup");
    if (!tabs || !tabs->AsRect()) return;
    // Kept from the first show because the slide moves the tabs. Read again in the middle of a
    // slide, the position would be off, and the tabs would come to rest there.
    if (!GroupPos) GroupPos = tabs->AsRect()->AnchoredPosition();
    UIAnimationMgr::Instance().PlayAnimation(tabs->Owner(), nullptr, slide, GroupPos->x, GroupPos->y);
}

void PanelBase::Tell(GameEvent event) const { Raise(event, EventParameter::Get(mPanelName)); }

void PanelBase::Close() {
    auto panels = MainPanelMgr::Instance();
    if (mCfg && panels) panels->Close(mCfg->panelName);
}

// Without a row or a manager this ends in Close, which then does nothing.
void PanelBase::Leave() {
    auto panels = MainPanelMgr::Instance();
    if (mCfg && panels && mCfg->type == UIPanelConfig::Panel)
        panels->ReturnPrePanel(true);
    else
        Close();
}

void PanelBase::OnReturnPrePanel(bool) { LogMgr::Log("Error! 没有实现OnReturnPrePanel"); }

void PanelBase::ConnectStart() {
    constexpr float patience = 10;  // seconds
    // ConnectSuccess cancels the call by this name, so the two strings have to stay the same.
    CallLater("ConnectTimeOut", patience, [this] { ConnectTimeOut(); });
}

GuideElement* PanelBase::GetGuideWidget(const std::string& name) const {
    const auto all = Owner().GetInTree<GuideElement>();
    auto found = std::ranges::find(all, name, &GuideElement::Name);
    return found == all.end() ? nullptr : *found;
}

void PanelBase::AddSubObject(const std::string& name) {
    // A name without a child leaves the map as it was; a known name gets the new child.
    if (engine::Node* child = GetNode().FindChild(name)) subObjects[name] = &child->Owner();
}

void PanelCloser::OnStart() {
    if (auto* button = Owner().Get<engine::Button>())
        button->onClick.Add(engine::Delegate<void()>::Of<&PanelCloser::Leave>(this));
}

void PanelCloser::Leave() {
    // Looked up at the click and not at the start, so the button leaves the panel that it lies in
    // by then.
    if (auto* panel = Owner().GetInParents<PanelBase>()) panel->Leave();
}

void UIPanelConfig::Describe(engine::TypeBuilder<UIPanelConfig>& type) {
    type.Field<&UIPanelConfig::id>()
        .Field<&UIPanelConfig::panelName>()
        .Field<&UIPanelConfig::title>()
        .Field<&UIPanelConfig::type>()
        .Field<&UIPanelConfig::fullview>()
        .Field<&UIPanelConfig::ignoreguide>()
        .Field<&UIPanelConfig::cache>()
        .Field<&UIPanelConfig::preload>()
        .Field<&UIPanelConfig::prefabPath>()
        .Field<&UIPanelConfig::logicPath>()
        .Field<&UIPanelConfig::subTypeLayer>()
        .Field<&UIPanelConfig::enumLayerType>()
        .Field<&UIPanelConfig::AnimationType>()
        .Field<&UIPanelConfig::needPull>();
}

void PanelBase::Describe(engine::TypeBuilder<PanelBase>& type) {
    // Where a property has two functions, as Layer and SetLayer, the first reads and the second
    // writes.
    type.Base<LuaBehaviour>()
        .Property<&PanelBase::mPanelName>("PanelName")
        .Property<&PanelBase::Canvas>()
        .Property<&PanelBase::Layer, &PanelBase::SetLayer>()
        .Property<&PanelBase::m_DefaultSortOrder>("DefaultSortOrder")
        .Property<&PanelBase::SortOrder, &PanelBase::SetSortOrder>()
        .Property<&PanelBase::IsShown>()
        .Property<&PanelBase::m_lastShowTime>("LastShowTime")
        .Property<&PanelBase::m_inMemoryTime>("InMemoryTime")
        .Method<&PanelBase::Show>()
        .Method<&PanelBase::Hide>()
        .Method<&PanelBase::Close>()
        .Method<&PanelBase::Leave>()
        .Method<&PanelBase::OnReturnPrePanel>()
        .Method<&PanelBase::OnMsg>()
        .Method<&PanelBase::LoadLogic>()
        .Method<&PanelBase::AnimationDialogCallBack>()
        .Method<&PanelBase::ConnectStart>()
        .Method<&PanelBase::ConnectSuccess>()
        .Method<&PanelBase::GetGuideWidget>()
        .Method<&PanelBase::AddSubObject>();
}

}  // namespace Orvex
