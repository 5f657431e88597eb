#pragma once

#include "client/ui/panels/MainPanelMgr.h"
#include "tests/support/client/ClientWorld.h"

/// A dialog with nothing in it but its component, in the test's own content.
inline void AddDialog(ClientWorld& world, const std::string& name, const std::string& component = "Orvex.PanelBase") {
    world.Put(name + ".json",
              R"({"name": "dialog", "active": false, "rect": {}, "components": [{"type": ")" + component + R"("}]})");
    const Orvex::UIPanelConfig row{.panelName = name, .type = Orvex::UIPanelConfig::Dialog, .prefabPath = name};
    Orvex::MainPanelMgr::Instance()->RegPanel(std::make_shared<Orvex::UIPanelConfig>(row), name);
}
