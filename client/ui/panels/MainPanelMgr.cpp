#include "client/ui/panels/MainPanelMgr.h"

#include "client/core/LogMgr.h"
#include "engine/core/Describe.h"

namespace Orvex {

void MainPanelMgr::Init() {
    const std::string first = std::exchange(m_firstPanel, {});
    ShowPanel(first.empty() ? "UIMain" : first, true);
}

bool MainPanelMgr::ShowPanel(const std::string& name, bool) { return Open(name); }
bool MainPanelMgr::ShowDialog(const std::string& name, bool, int) { return Open(name); }

bool MainPanelMgr::Open(const std::string& name) {
    LogMgr::Log("has not pannel:{0}", name);
    return false;
}

void MainPanelMgr::Describe(engine::TypeBuilder<MainPanelMgr>& type) {
    type.Method<&MainPanelMgr::Init>()
        .Method<&MainPanelMgr::gotoPanel>()
        .Method<&MainPanelMgr::ShowPanel>()
        .Method<&MainPanelMgr::ShowDialog>()
        .Method<&MainPanelMgr::Open>();
}

}  // namespace Orvex
