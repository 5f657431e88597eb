#include <gtest/gtest.h>

#include "client/core/EventMgr.h"
#include "client/ui/lua/LuaMgr.h"
#include "client/ui/panels/MainPanelMgr.h"
#include "client/world/camera/BossCameras.h"
#include "client/world/camera/CameraFollow.h"
#include "engine/core/Layers.h"
#include "engine/core/Tree.h"
#include "engine/io/Files.h"
#include "tests/support/client/ClientWorld.h"

using namespace Orvex;

namespace {

/// Two panels that cover the screen, one that doesn't, a dialog, and a row without a template.
class PanelTest : public testing::Test, public ClientWorld {
protected:
    PanelTest() {
        Put("Data/UpSetting.txt", "IsTestMode = 1");
        Put("Layers.json", R"(["Default", "ignore", "ground", "wall", "water", "UI", "outui"])");
        Put("UI/Prefabs/root/uUIRoot.json",
            R"({"name": "uUIRoot", "layer": "UI", "children": [{"name": "c", "components": [{"type": "Camera"}]}]})");
        Put("Panel.json",
            R"({"name": "p", "active": false, "rect": {}, "components": [{"type": "Canvas"}, {"type": "Raycaster"},
                {"type": "Orvex.PanelBase", "LuaPath": "Panel.lua"}], "children": [{"name": "part", "rect": {}}]})");
        Put("Panel.lua",
            "function OnLoadLogic(path) _G.said = 'load ' .. path .. ' ' end "
            "function OnShow() _G.said = said .. 'show ' end "
            "function OnHide() error('broken') end");
        engine::NameLayers({"Default", "ignore", "ground", "wall", "water", "UI", "outui"});
        Put("Lua/Dispose.lua", "");
        Put("Lua/main.lua",
            "t_MainPanelUI = {"
            "{id = 1, panelName = 'Whole', type = 1, fullview = true, prefabPath = 'Panel', logicPath = 'x'},"
            "{id = 2, panelName = 'Cover', type = 2, fullview = true, prefabPath = 'Panel', enumLayerType = 2},"
            "{id = 3, panelName = 'Small', type = 1, prefabPath = 'Panel'},"
            "{id = 4, panelName = 'Lost', type = 1, prefabPath = 'Nowhere'},"
            "{id = 5, panelName = 'No', type = 1, prefabPath = 'Panel'}}");
        LuaMgr::Instance();
        panels->InitBase();
    }
    ~PanelTest() override { engine::NameLayers({"Default"}); }
    static std::string Said() { return engine::lua::Environment::Current()->Find("said").As<std::string>(); }

    engine::Ref<MainPanelMgr> panels = MainPanelMgr::Instance();
};

}  // namespace

TEST_F(PanelTest, OnePanelAtATimeWithDialogsOverIt) {
    int shown = 0;
    EXPECT_TRUE(panels->ShowPanel("Whole", true, [&] { ++shown; }));
    EXPECT_EQ(Said(), "load x show ");
    EXPECT_TRUE(panels->ShowPanel("Whole", true, [&] { ++shown; }));
    EXPECT_EQ(shown, 1);
    PanelBase* dialog = panels->Open("Cover");
    ASSERT_TRUE(dialog);
    EXPECT_TRUE(panels->IsShow("Whole") && panels->IsShow("Cover"));
    EXPECT_EQ(dialog->Canvas()->sortingOrder, 800);
    EXPECT_EQ(dialog->Canvas()->camera.Get(), panels->uiCamera());

    panels->ShowPanel("Small", true);
    EXPECT_FALSE(panels->IsShow("Whole")) << "though its script failed";
    EXPECT_TRUE(panels->IsShow("Small"));
    EXPECT_FALSE(panels->IsShow("Cover"));
    engine::SceneObject& hidden = panels->GetLoadedPanel("Whole")->Owner();
    EXPECT_EQ(hidden.GetNode().Child(0).Owner().layer, engine::LayerIndex("outui"));
    EXPECT_FALSE(hidden.Get<engine::Raycaster>()->Enabled());

    panels->ReturnPrePanel(true);
    EXPECT_TRUE(panels->IsShow("Whole"));
    EXPECT_FALSE(panels->IsShow("Small"));
    panels->ReturnPrePanel(true);
    EXPECT_TRUE(log.Has("has not pannel:UIMain"));
    panels->ShowPanel("Small", true);
    for (const char* name : {"Lost", "No", "Nobody"}) EXPECT_FALSE(panels->ShowPanel(name, true)) << name;
    EXPECT_TRUE(log.Has("没有找到 界面路径:Nowhere"));
    EXPECT_TRUE(log.Has("has not pannel:Nobody"));
    panels->Release();
    EXPECT_FALSE(panels->IsOpen("Small") || panels->IsOpen("Cover"));
}

TEST_F(PanelTest, TheWorldIsDrawnOnlyWhereItCanBeSeen) {
    engine::SceneObject& eye = engine::SceneObject::Create("Main Camera");
    eye.tag = "MainCamera";
    auto& camera = eye.Add<engine::Camera>();
    eye.Add<CameraFollow>();
    panels->Open("Small");
    EXPECT_TRUE(camera.Enabled());
    panels->Open("Whole");
    EXPECT_FALSE(camera.Enabled());
    panels->Open("Cover");
    panels->Close("Whole");
    EXPECT_FALSE(camera.Enabled()) << "the other one covers all, too";
    panels->Release();
    EXPECT_TRUE(camera.Enabled());

    panels->Open("Whole");
    CameraBossProcess::FollowToFocus();
    EXPECT_TRUE(camera.Enabled()) << "nobody would switch it on again";
}

/// A misspelt part, field, colour or sprite only shows in the log, and then on the screen.
TEST(InterfaceTest, AllShippedTemplatesAreWhole) {
    ClientWorld world;
    engine::NameLayers({"Default", "ignore", "ground", "wall", "water", "UI", "outui"});
    for (const std::string& file : engine::files::List("content/UI"))
        if (file.ends_with(".json")) {
            std::string path = "UI/" + file.substr(0, file.size() - 5);
            EXPECT_TRUE(engine::Resources::Current().Load<engine::Template>(path)) << path;
        }
    EXPECT_EQ(world.log.lines.size(), 0u) << world.log.All();
    engine::NameLayers({"Default"});
}
