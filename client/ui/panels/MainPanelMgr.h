#pragma once

#include "client/core/CoreEntry.h"
#include "client/ui/panels/PanelManager.h"

namespace Orvex {

/// The panels of the interface, by the names of the scripts' table t_MainPanelUI.
class MainPanelMgr final : public PanelManager {
public:
    static engine::Ref<MainPanelMgr> Instance() { return CoreEntry::gMainPanelMgr(); }

    /// Reads the table, once the scripts have it.
    void InitBase();
    /// Shows the panel that the scene begins with.
    void Init() override;
    /// Which that is, for the next scene alone.
    static void gotoPanel(const std::string& name) { Instance()->m_firstPanel = name; }

    /// Panel or dialog. Null when there is none of that name.
    PanelBase* Open(const std::string& name);
    void Close(const std::string& name);
    bool IsOpen(const std::string& name) const { return GetLoadedPanel(name) != nullptr; }
    /// One covers the whole screen.
    bool IsHaveFullView() const;

    static void Describe(engine::TypeBuilder<MainPanelMgr>& type);

private:
    std::string m_firstPanel;
};

}  // namespace Orvex
