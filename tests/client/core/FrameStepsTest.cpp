/*
 * Runs the client's per-frame work in a test world: actions that threads hand to the main handler,
 * and the script update behind MonoHelper. Both happen inside Frame(), so the tests compare
 * results before and after counted frames. Threads are joined first, which makes the order of
 * their actions certain.
 */
#include <gtest/gtest.h>

#include <thread>

#include "client/core/MainHandler.h"
#include "client/core/MonoHelper.h"
#include "tests/support/client/ClientWorld.h"

using namespace Orvex;

namespace {
struct FrameStepsTest : testing::Test, ClientWorld {};
}  // namespace

TEST_F(FrameStepsTest, WorkOfThreadsRunsOnceInOrderAndAFailureStopsNothing) {
    auto handler = CoreEntry::gMainHandler();
    std::string done;
    std::thread([&, &handler = *handler] {
        handler.AddAction([&] { done += "a"; });
        handler.AddAction([] { throw std::runtime_error("broken"); });
        // An action added by a running action waits for the next frame: "ab" after the first,
        // "abc" after the second, and the third shows that nothing runs twice.
        handler.AddAction([&] {
            done += "b";
            handler.AddAction([&] { done += "c"; });
        });
    }).join();
    EXPECT_EQ(done, "");
    Frame();
    EXPECT_EQ(done, "ab");
    EXPECT_EQ(log.Count({"broken"}), 1) << log.All();
    Frame();
    Frame();
    EXPECT_EQ(done, "abc");
}

TEST_F(FrameStepsTest, ThreadsFindTheHandlerWhileObjectsComeAndGo) {
    CoreEntry::gMainHandler();
    // A plain int is enough, as the actions run in Frame(), after the worker has been joined.
    int done = 0;
    std::thread worker([&] {
        for (int i = 0; i < 500; ++i) CoreEntry::gMainHandler()->AddAction([&] { ++done; });
    });
    for (int i = 0; i < 2000; ++i) engine::SceneObject::Create("passing");
    worker.join();
    Frame();
    EXPECT_EQ(done, 500);
}

TEST_F(FrameStepsTest, TheScriptsAreUpdatedOnceAFrameFromTheirStartOn) {
    engine::lua::Environment lua;
    auto updates = [&] { return lua.Globals().Get<int>("updates"); };
    auto helper = MonoHelper::Instance();
    Frame();
    MonoHelper::LuaInit = true;
    Frame();
    // Adds 2 per update: one frame gives 2, two more across the scene change give 6, and one with
    // a new helper gives 8.
    lua.Run("updates = 0; ModelManager = {by = 2, DoUpdate = function(self) updates = updates + self.by end}", "@test",
            lua.Globals());
    Frame();
    EXPECT_EQ(updates(), 2);
    world.ChangeScene("next", [] {});
    Frame();
    Frame();
    EXPECT_EQ(updates(), 6);
    EXPECT_EQ(MonoHelper::Instance(), helper);
    engine::DestroyNow(helper->Owner());
    EXPECT_TRUE(MonoHelper::Instance());
    Frame();
    EXPECT_EQ(updates(), 8);
}
