#pragma once

#include <deque>
#include <map>
#include <string>
#include <vector>

#include "client/ui/panels/PanelBase.h"
#include "engine/core/WorldValue.h"

namespace Orvex {

class EventParameter;

using UIPanelConfigPtr = std::shared_ptr<const UIPanelConfig>;

/// Loads the panels of the scripts' table when they are first wanted, and shows them: one panel at a time, with dialogs
/// over it. Their scripts may open and close others whenever they are told something; the last call decides.
class PanelManager : public engine::Component {
public:
    /// So many hidden panels stay loaded.
    inline static engine::WorldValue<int> MaxCacheNumber = 10;

    static constexpr int MaxSortOrder = 1000;
    /// Where the panels of a layer are drawn: those of a higher one further back.
    static int GetLayerSortOrder(int layer) { return static_cast<int>(MaxSortOrder - int64_t{100} * layer); }

    /// Makes the roots that all panels hang under, with their camera.
    virtual void Init();
    /// A name keeps its first row.
    void RegPanel(const UIPanelConfigPtr& config, const std::string& name);
    /// None for a name that isn't in the table.
    UIPanelConfigPtr GetPanelConfig(const std::string& name) const;
    bool HasPanel(const std::string& name) const { return GetPanelConfig(name) != nullptr; }
    bool IsPreload(const std::string& name) const;
    const std::vector<UIPanelConfigPtr>& PreloadList() const { return mPreloadList; }

    /// Null when there is no such panel, or its template is missing, which the log tells.
    PanelBase* GetPanel(const std::string& name);
    PanelBase* GetLoadedPanel(const std::string& name) const;
    bool isLoadedPanel(const std::string& name) const { return GetLoadedPanel(name) != nullptr; }
    bool IsShow(const std::string& name) const;
    /// Without switching it on.
    void preLoad(const std::string& name);
    PanelBase* LoadPanel(const UIPanelConfigPtr& config, const std::string& name);

    // Panels.

    /// In place of the one before and its dialogs. False, and nothing changes, when there is none to show. The callback
    /// isn't called for a panel that was shown already.
    bool ShowPanel(const std::string& name, bool hasEffect, const std::function<void()>& finishCallBack = {});
    void Hide(const std::string& showName, const std::string& hideName,
              const std::function<void()>& finishCallBack = {});
    /// The same, a moment later where the new one has still to be loaded.
    void delayHide(const std::string& showName, const std::string& hideName, engine::Callback<void()> finishCallBack);
    /// Shows nothing in its place.
    void HidePanel(const std::string& name);
    void HideAllPanel(bool disable);
    /// To the panel before this one, at last to the main one.
    bool ReturnPrePanel(bool hasEffect);
    /// Hidden at once, gone with the frame: one of its scripts may be running.
    void DestroyPanel(const std::string& name);
    void ClearPanelNameStack();
    void SetCurPanelName(const std::string& name);
    const std::string& CurPanelName() const { return mCurPanelName; }
    PanelBase* getCurPanelObj() const { return GetLoadedPanel(mCurPanelName); }

    // Dialogs. Those with `needPull` that a new panel closes come back with the next panel that has it.

    PanelBase* ShowDialog(const std::string& name, bool hasEffect, int depth);
    void HideDialog(const std::string& name, bool hasEffect);
    void DestroyDialog(const std::string& name);
    void HideAllDialog();
    bool HasDialog() const;
    /// Other than that one.
    bool HasDialogShow(const std::string& exclude) const;
    /// Null unless it is open.
    PanelBase* GetDialog(const std::string& name) const;
    void PullDialog();
    void OnChangePanel();

    // Memory.

    /// Of too many hidden panels the one that was closed first goes.
    void CheckMaxCache();
    /// One panel goes that nobody has wanted for long; the oftener it was shown, the longer it stays.
    void CheckDestroyMemery();
    /// The scene changes: all go but those that stay loaded, which are hidden.
    virtual void Release();

    engine::Camera* uiCamera() const;
    engine::SceneObject* UIRoot3d() const { return mUIRoot3d.Get(); }
    /// In units of the canvas.
    static engine::Vec2 GetUIScreenSize(const engine::Canvas& canvas);
    /// The whole interface. The view returns to the player with it.
    void SetUIVisible(bool visible);

    void OnCreated() override;
    static void Describe(engine::TypeBuilder<PanelManager>& type);

protected:
    std::map<std::string, UIPanelConfigPtr> mPrefabMap;
    std::vector<UIPanelConfigPtr> mPreloadList;
    std::map<std::string, engine::Ref<PanelBase>> panelDic;  // the loaded ones

private:
    void HideLoaded(const std::string& name);
    void MakeCurrent(const std::string& name);
    void OnCleanup(GameEvent, EventParameter*) { HideAllDialog(); }

    std::string mCurPanelName;                  // the panel that is shown; empty without one
    std::vector<std::string> m_PanelNameStack;  // the way to it; the main panel begins anew
    std::vector<std::string> mShowDlgList;      // open dialogs, the last opened at the end
    std::deque<std::string> mPullDialogs;       // that come back
    std::map<std::string, int> m_showTimesMap;  // how often each was shown
    engine::Ref<engine::SceneObject> uUIRootObj, mUIRoot3d;
};

}  // namespace Orvex
