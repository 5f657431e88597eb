#include <gtest/gtest.h>

#include "client/assets/settings/UpSetting.h"
#include "client/platform/SDKMgr.h"
#include "client/platform/StandIns.h"
#include "client/ui/lua/LuaMgr.h"
#include "client/ui/panels/MainPanelMgr.h"
#include "client/ui/panels/UIUpdate.h"
#include "engine/ui/Button.h"
#include "tests/support/client/ClientWorld.h"

using namespace Orvex;

TEST(LoginPanelTest, ThePlayerMayTakeAnotherAccount) {
    ClientWorld client;
    StandIns::Install("", false);
    UIUpdate::AsksPlayer = false;
    UpSetting::Instance().Set("useThirdPartyLogin", "1");
    UpSetting::Instance().Set("ServerUrl", "http://127.0.0.1:1/");
    SDKMgr& service = SDKMgr::Instance();
    service.Init(engine::SceneObject::Create("ThirdPartyObj"));
    LuaMgr::Instance();
    LuaMgr::SetIsLuaInit(true);
    auto panels = MainPanelMgr::Instance();
    panels->InitBase();
    panels->Open("LoginPanel");
    auto frames = [&] {
        for (int i = 0; i < 4; ++i) client.Frame();
    };
    frames();
    service.LoginByType(1);
    frames();
    ASSERT_TRUE(service.IsSDKLogin()) << client.log.All();

    // Finds the part anew at each call instead of keeping a reference across frames. The panel
    // must be loaded and the path must exist, as neither is checked.
    auto part = [&](const char* path) -> engine::SceneObject& {
        return panels->GetLoadedPanel("LoginPanel")->GetNode().FindChild(path)->Owner();
    };
    ASSERT_TRUE(part("Frame/Leave").IsActive());
    part("Frame/Leave").Get<engine::Button>()->onClick();
    frames();
    EXPECT_FALSE(service.IsSDKLogin());
    EXPECT_FALSE(part("Frame/Leave").IsActive());
    part("Frame/Enter").Get<engine::Button>()->onClick();
    frames();
    EXPECT_TRUE(panels->IsShow("UISDKLogin")) << "the choice of an account" << client.log.All();
}
