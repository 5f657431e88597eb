/*
 * Runs the start of the Lua scripts frame by frame and checks that the progress bar follows it
 * until the client counts as started.
 */
#include <gtest/gtest.h>

#include "client/core/MonoHelper.h"
#include "client/ui/lua/LuaInit.h"
#include "tests/support/client/ClientWorld.h"

using namespace Orvex;

namespace {
struct LuaInitTest : testing::Test, ClientWorld {};
}  // namespace

TEST_F(LuaInitTest, TheBarFollowsTheStartOfTheScriptsToItsEnd) {
    Put("Data/UpSetting.txt", "IsTestMode = 1\n");
    Put("Lua/Dispose.lua", "");
    // InitGame is not done on its first call, which also keeps the processor busy for 0.06
    // seconds, and is done on its second. In between, the bar has GetInitProgress to go by.
    Put("Lua/main.lua", R"(
        local function Wait(seconds) local e = os.clock() + seconds; while os.clock() < e do end end
        local calls = 0
        function InitGame() calls = calls + 1; if calls == 1 then Wait(0.06) end; return calls == 2 end
        function GetInitProgress() return 0.25 end
        VideoPlayerManager = {PlayVideoAtBeginningGame = function() isPlaying = true end}
    )");
    auto& bar = engine::SceneObject::CreateElement("bar").Add<UILuaInit>();
    engine::RectNode& progress = *engine::SceneObject::CreateElement("progress").GetRect();
    bar.Progress = progress;
    engine::SceneObject::Create("start").Add<LuaInit>().InitUI = bar;
    std::string widths;
    for (int frame = 0; frame < 4; ++frame) {
        Frame();
        widths += std::to_string(static_cast<int>(progress.Size().x)) + (MonoHelper::LuaInit ? " started " : " ");
    }
    // A quarter of the full 828 is 207. The bar is full on the third frame, but the start is
    // reported only on the fourth.
    EXPECT_EQ(widths, "207 207 828 828 started ") << log.All();
    EXPECT_TRUE(engine::lua::Environment::Current()->Globals().Get<bool>("isPlaying"));
}
