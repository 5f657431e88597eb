/*
 * Checks how the running client reacts when the back key, the platform service or a pause
 * interrupts the game. The fixture starts the client with a small script, and the tests then feed
 * keys, raise events or pause the world. Results are read from the script's counter, the quit
 * request, the settings file and the current map type.
 */
#include <gtest/gtest.h>

#include "client/core/EventMgr.h"
#include "client/platform/SDKMgr.h"
#include "client/start/GameFunction.h"
#include "client/world/MapMgr.h"
#include "engine/input/Input.h"
#include "engine/io/Settings.h"
#include "tests/support/client/ClientWorld.h"

using namespace Orvex;

namespace {

/// The scripts count the questions instead of showing them.
struct GameFunctionTest : testing::Test, ClientWorld {
    // The settings and the dialog function have to be there before CoreEntry::Instance() and the
    // first frame. The dialog keeps its OK callback in the global ok, so that a test can answer
    // later.
    GameFunctionTest() {
        Put("Data/UpSetting.txt", "IsTestMode = 1\nuseThirdPartyLogin = 1\nthirdPartyComponent = 1\n");
        lua.Run("asked = 0; Common = {ShowTipDlg = function(_, _, onOk) asked = asked + 1; ok = onOk end}", "@test",
                lua.Globals());
        CoreEntry::Instance();
        Frame();
    }

    int Asked() { return lua.Globals().Get<int>("asked"); }

    engine::lua::Environment lua;
};

}  // namespace

TEST_F(GameFunctionTest, WithThePlatformServiceTheBackKeyAsksOnce) {
    engine::Settings::Current().SetInt("IsFirstRun", 1);
    SDKMgr::Instance().Init(engine::SceneObject::Create("ThirdPartyObj"));
    // The key is not released, so the second frame finds it still held and must not ask again.
    engine::Input::FeedKey(engine::Key::Back, true);
    Frame();
    Frame();
    EXPECT_EQ(Asked(), 1);
    EXPECT_FALSE(world.QuitRequested());
    lua.Run("ok()", "@test", lua.Globals());
    EXPECT_TRUE(world.QuitRequested());
}

TEST_F(GameFunctionTest, TheServiceMayAskOrEndTheGameAtOnce) {
    // No parameter and the value 2 do nothing, 0 asks the player, and 1 quits without a question.
    auto exit = [](EventParameterPtr parameter) {
        CoreEntry::gEventMgr()->TriggerEvent(GE_THIRDPARTY_EXIT, parameter);
    };
    exit(nullptr);
    exit(EventParameter::Get(2));
    EXPECT_EQ(Asked(), 0);
    exit(EventParameter::Get(0));
    EXPECT_EQ(Asked(), 1);
    EXPECT_FALSE(world.QuitRequested());
    exit(EventParameter::Get(1));
    EXPECT_EQ(Asked(), 1);
    EXPECT_TRUE(world.QuitRequested());
}

TEST_F(GameFunctionTest, WhatThePlayerHasSetIsKeptWhenTheGamePauses) {
    engine::Settings::Current().SetInt("chat", 1);
    world.Pause(true);
    EXPECT_TRUE(engine::files::Exists(data.Path("Settings.json")));
}

TEST_F(GameFunctionTest, ALogoutWhileAMapLoadsWaitsForIt) {
    MapMgr& map = MapMgr::Instance();
    map.CurMapType = MapMgr::Map_Common;
    // The flag is set by hand, so the load ends when the test says so: the logout leaves the map
    // type alone until the flag falls.
    map.IsLoading = true;
    CoreEntry::gEventMgr()->TriggerEvent(GE_THIRDPARTY_LOGOUT);
    Frame();
    EXPECT_EQ(map.CurMapType, MapMgr::Map_Common);
    map.IsLoading = false;
    EXPECT_TRUE(RunUntil([&] { return map.CurMapType == MapMgr::Map_Login; }));
}
