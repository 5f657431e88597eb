#pragma once

#include <map>
#include <string>
#include <vector>

#include "client/ui/panels/PanelBase.h"

namespace Orvex {

/// Loads the panels of the scripts' table when they are first wanted, and shows them: one panel at a time, with dialogs
/// over it.
class PanelManager : public engine::Component {
public:
    /// Makes the root that all panels hang under, with their camera.
    virtual void Init();
    /// A name keeps its first row.
    void RegPanel(UIPanelConfig config);
    /// None for a name that isn't in the table.
    std::shared_ptr<const UIPanelConfig> GetPanelConfig(const std::string& name) const;
    bool HasPanel(const std::string& name) const { return GetPanelConfig(name) != nullptr; }

    /// Null when there is no such panel, or its template is missing.
    PanelBase* GetPanel(const std::string& name);
    PanelBase* GetLoadedPanel(const std::string& name) const;
    bool IsShow(const std::string& name) const;

    // False when there is no such panel, which the log tells.

    /// In place of the one before and its dialogs. The callback isn't called for a panel that was shown already.
    bool ShowPanel(const std::string& name, bool hasEffect, const std::function<void()>& finishCallBack = {});
    void HidePanel(const std::string& name);
    /// To the panel before this one, at last to the main one.
    bool ReturnPrePanel(bool hasEffect);
    PanelBase* ShowDialog(const std::string& name, bool hasEffect, int depth);
    void HideDialog(const std::string& name, bool hasEffect);
    void HideAllDialog();

    /// The scene changes: all go but those that stay loaded, which are hidden.
    void Release();
    engine::Camera* uiCamera() const;
    /// The whole interface. The view returns to the player with it.
    void SetUIVisible(bool visible);

    static void Describe(engine::TypeBuilder<PanelManager>& type);

protected:
    std::map<std::string, std::shared_ptr<const UIPanelConfig>> mPrefabMap;
    std::map<std::string, engine::Ref<PanelBase>> panelDic;  // the loaded ones

private:
    PanelBase* LoadPanel(const std::shared_ptr<const UIPanelConfig>& config);

    void SetCurPanelName(const std::string& name);
    void ClearPanelNameStack();

    std::string mCurPanelName;                  // the panel that is shown; empty without one
    std::vector<std::string> m_PanelNameStack;  // the way to it; the main panel begins anew
    engine::Ref<engine::SceneObject> uUIRootObj;
};

}  // namespace Orvex
