#pragma once

#include "client/core/CoreEntry.h"
#include "client/ui/panels/PanelManager.h"

namespace Orvex {

class CameraFollow;

/// The panels of the interface, by the names of the scripts' table t_MainPanelUI.
class MainPanelMgr final : public PanelManager {
public:
    using OpenedCall = engine::Callback<void(PanelBase* panel)>;

    static engine::Ref<MainPanelMgr> Instance() { return CoreEntry::gMainPanelMgr(); }

    /// Reads the table, once the scripts have it, and loads ahead what is to be.
    void InitBase();
    /// Shows the panel that the scene begins with.
    void Init() override;
    void showFirstPanel();
    /// Which that is, for the next scene alone.
    static void gotoPanel(const std::string& name) { Instance()->m_firstPanel = name; }

    /// Panel or dialog. Null when there is none of that name.
    PanelBase* Open(const std::string& name);
    /// The same, behind a dialog that waits, once the panel's assets are there. The callback always comes, with null
    /// when the panel can't be shown; but for a name that isn't in the table.
    void OpenAsyn(const std::string& name, OpenedCall callback);
    void Close(const std::string& name);
    bool IsOpen(const std::string& name) const { return isLoadedPanel(name); }

    /// The foremost that is shown, without those that come and go quietly; `topbar` lets "CommonTopBar" count.
    PanelBase* GetTopUI(bool topbar) const;
    /// One covers the whole screen.
    bool IsHaveFullView() const;
    /// What floats over the world.
    void SetOtherUIRootState(bool active);

    engine::lua::Table m_JumpParam;  // what scripts leave for the panel that they open

    // Keys of a desktop, which scripts ask for each frame: MainPanelKeys.cpp.

    /// W, S, A and D walk.
    void UpdateMainPlayerPos();
    /// Delete turns the view around the player, PageUp and PageDown change how fast; Home and End go nearer and
    /// farther; keypad 5 lets go of the player, and the other digits then move the point in view.
    void UpdateCameraControl();
    void UpdateCameraRotate();
    void UpdateCameraFarNear();
    void UpdateCameraFocus();

    void OnCreated() override;
    void OnDestroyed() override;
    static void Describe(engine::TypeBuilder<MainPanelMgr>& type);

private:
    static constexpr float RotateSpeedDelta = 360, FarNearSpeedDelta = 1, FocusMoveSpeedDelta = 1;

    std::string m_firstPanel;
    engine::Ref<CameraFollow> m_CF;
    bool m_Rotate = false;
    float m_RotateSpeed = 45;  // degrees a second
    float m_FarNearSpeed = 10, m_FocusMoveSpeed = 10;
    bool m_walks = false;  // by the keys
};

}  // namespace Orvex
