#pragma once

#include <string>

#include "client/core/CoreEntry.h"

namespace Orvex {

/// Shows the interface's panels and dialogs by name. None is registered yet: each that is asked for is noted in the
/// log, and those who ask go on without it.
class MainPanelMgr final : public engine::Component {
public:
    static engine::Ref<MainPanelMgr> Instance() { return CoreEntry::gMainPanelMgr(); }

    /// Shows the panel that the scene begins with.
    void Init();
    /// Which that is, for the next scene alone.
    static void gotoPanel(const std::string& name) { Instance()->m_firstPanel = name; }

    // False when there is no such panel.
    bool ShowPanel(const std::string& name, bool hasEffect);
    bool ShowDialog(const std::string& name, bool hasEffect, int depth);
    bool Open(const std::string& name);

    /// The scene changes: what isn't kept loaded goes.
    void Release() {}

    static void Describe(engine::TypeBuilder<MainPanelMgr>& type);

private:
    std::string m_firstPanel;
};

}  // namespace Orvex
