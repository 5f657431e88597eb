#pragma once

#include "client/core/GameEvent.h"
#include "client/ui/lua/LuaBehaviour.h"
#include "engine/ui/Canvas.h"

namespace Orvex {

/// A row of the panels' table.
struct UIPanelConfig {
    enum Type { Panel = 1, Dialog = 2 };  // one at a time, or several over it

    int id = 0;
    std::string panelName;
    int type = 0;
    bool fullview = false;     // covers the whole screen: the world needn't be drawn behind it
    bool ignoreguide = false;  // comes and goes without an event
    bool preload = false;      // stays loaded when the scene changes
    std::string prefabPath, logicPath;
    int enumLayerType = 0, subTypeLayer = 0;  // lower layers are in front, and in one layer the higher number
};

/// At the root of a panel's template: shows and hides it. The rest is its script's, which may have OnShow, OnHide and
/// OnLoadLogic beside the functions of every script.
class PanelBase : public LuaBehaviour {
public:
    std::string mPanelName;
    std::shared_ptr<const UIPanelConfig> mCfg;  // none for a panel that nobody manages

    engine::Canvas* Canvas() const { return Owner().Get<engine::Canvas>(); }
    /// The higher ones are nearer to the camera.
    void SetLayer(int layer);
    void SetSortOrder(int order);

    /// Raises GE_UI_OPEN, and Hide GE_UI_CLOSE, unless its row says otherwise.
    void Show();
    /// It stays active, but is neither drawn nor touched.
    void Hide();
    bool IsShown() const { return isShown; }
    /// As its manager does it.
    void Close();

    void OnCreated() override;
    void OnDestroyed() override;
    static void Describe(engine::TypeBuilder<PanelBase>& type);

protected:
    virtual void OnShow() {}
    virtual void OnHide() {}

private:
    void SwitchTo(const char* layer, bool isTouched);
    void Tell(GameEvent event) const;

    bool isShown = false;
    engine::lua::Function<void()> luaOnShow, luaOnHide;
};

}  // namespace Orvex
