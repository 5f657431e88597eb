#pragma once

#include <map>

#include "client/core/GameEvent.h"
#include "client/ui/lua/LuaBehaviour.h"
#include "engine/ui/Canvas.h"

namespace Orvex {

class GuideElement;

/// A row of the panels' table.
struct UIPanelConfig {
    enum Type { Panel = 1, Dialog = 2 };  // one at a time, or several over it

    int id = 0;
    std::string panelName;
    int title = 0;  // text of the frame's head; 0: as the template has it
    int type = 0;
    bool fullview = false;     // covers the whole screen: the world needn't be drawn behind it
    bool ignoreguide = false;  // comes and goes without an event
    bool cache = false;        // hidden ones beyond the limit: it stays
    bool preload = false;      // loaded ahead, and stays when the scene changes
    std::string prefabPath, logicPath;
    int enumLayerType = 0, subTypeLayer = 0;  // lower layers are in front, and in one layer the higher number
    int AnimationType = 0;                    // 1: a dialog pops up; 2: its "ToggleGroup" slides in
    int needPull = 0;                         // a panel brings back the dialogs that have it, too

    static void Describe(engine::TypeBuilder<UIPanelConfig>& type);
};

/// At the root of a panel's template: shows and hides it. The rest is its script's, which may have OnShow, OnHide,
/// OnLoadLogic and AniCallFun beside the functions of every script.
class PanelBase : public LuaBehaviour {
public:
    std::string mPanelName;
    std::shared_ptr<const UIPanelConfig> mCfg;  // none for a panel that nobody manages

    engine::Canvas* Canvas() const { return Owner().Get<engine::Canvas>(); }
    /// The higher ones are nearer to the camera.
    int Layer() const { return m_Layer; }
    void SetLayer(int layer);
    int SortOrder() const;
    void SetSortOrder(int order);
    int m_DefaultSortOrder = 0;

    /// Raises GE_UI_OPEN, and Hide GE_UI_CLOSE, unless its row says otherwise.
    virtual void Show();
    /// It stays active, but is neither drawn nor touched.
    virtual void Hide();
    bool IsShown() const { return isShown; }
    /// Draws it and lets pointers meet it, or neither; nobody is told.
    void SetSeen(bool seen);
    /// As its manager does it.
    void Close();
    /// What its close button does: back to the panel before, or a dialog away.
    void Leave();

    double m_lastShowTime = 0;  // of the last Show or Hide, in game time
    float m_inMemoryTime = 0;   // seconds that it is kept longer than others

    virtual void OnReturnPrePanel(bool hasEffect);
    virtual void OnMsg(const std::vector<engine::Any>& /*arguments*/) {}
    void LoadLogic(const std::string& path) { luaOnLoadLogic(path); }
    void AnimationDialogCallBack() { AniCallFun(); }

    // For who asks a server: without ConnectSuccess the time is out after 10 seconds.

    void ConnectStart();
    void ConnectSuccess() { CancelCalls("ConnectTimeOut"); }
    virtual void ConnectTimeOut() {}

    /// The first active one of that name; null without one.
    GuideElement* GetGuideWidget(const std::string& name) const;
    /// Keeps the direct child of that name for FindSubObject.
    void AddSubObject(const std::string& name);
    template <class T>
    T* FindSubObject(const std::string& name) const {
        auto found = subObjects.find(name);
        return found != subObjects.end() && found->second ? found->second->template Get<T>() : nullptr;
    }

    void OnCreated() override;
    void OnDestroyed() override;
    static void Describe(engine::TypeBuilder<PanelBase>& type);

protected:
    virtual void OnShow() {}
    virtual void OnHide() {}

private:
    void SlideTabs();
    void Tell(GameEvent event) const;

    bool isShown = false;
    int m_Layer = 0;
    std::optional<engine::Vec2> GroupPos;  // where the tabs stood at the first show
    std::map<std::string, engine::Ref<engine::SceneObject>> subObjects;
    engine::lua::Function<void()> luaOnShow, luaOnHide, AniCallFun;
    engine::lua::Function<void(std::string)> luaOnLoadLogic;
};

/// On a button: leaves the panel that it lies in.
class PanelCloser final : public engine::Component {
public:
    void OnStart() override;

private:
    void Leave();
};

}  // namespace Orvex
