/*
 * Drives the scripts' start-up over several frames while a bar follows it. LuaInit starts Run,
 * which calls the step function until it answers true, passes GetInitProgress to SetProgress after
 * a slice and finishes with InitEnd. That sets up the panels, then leaves the way to the login to
 * the video script or takes it itself.
 */
#include "client/ui/lua/LuaInit.h"

#include <chrono>

#include "client/core/MonoHelper.h"
#include "client/features/settings/SettingMgr.h"
#include "client/ui/lua/LuaMgr.h"
#include "client/ui/panels/MainPanelMgr.h"
#include "client/world/MapMgr.h"
#include "engine/core/Describe.h"
#include "engine/core/SceneObject.h"

namespace Orvex {

using engine::lua::LuaFunction;

engine::Routine SlicedStart::Run(std::string step) {
    using Clock = std::chrono::steady_clock;
    constexpr std::chrono::milliseconds gap(50);
    LuaFunction<bool()> isDone(step, true);
    LuaFunction<float()> progress("GetInitProgress");
    SetProgress(0);
    auto lastTime = Clock::now();
    Clock::duration spent{};
    while (!isDone()) {
        // Each call counts from the slice's start: many short ones end it sooner than a long one.
        spent += Clock::now() - lastTime;
        // In the first slice, calls of 10 ms bring the sum to 10, 30 and 60, so the third ends it
        // after 30 ms.
        if (spent <= gap) continue;
        lastTime = Clock::now();
        spent = {};
        SetProgress(progress());
        co_await engine::NextFrame();
    }
    co_await engine::NextFrame();
    SetProgress(1);
    // Gives the full bar a frame on screen before InitEnd moves on.
    co_await engine::NextFrame();
    InitEnd();
}

void UILuaInit::SetProgress(float value) {
    constexpr float height = 14;
    if (Progress) Progress->SetSize({engine::Lerp(ProgresXStart, ProgresXEnd, value), height});
}

void LuaInit::OnStart() {
    // Called for its effect: the main script has to run before Run looks for InitGame.
    LuaMgr::Instance();
    StartRoutine(Run("InitGame"));
}

void LuaInit::SetProgress(float value) {
    if (InitUI) InitUI->SetProgress(value);
}

void LuaInit::InitEnd() {
    MonoHelper::LuaInit = true;
    MonoHelper::Instance();
    MainPanelMgr::Instance()->InitBase();
    LuaFunction<void()> playVideo("VideoPlayerManager.PlayVideoAtBeginningGame");
    if (playVideo.Exists()) return playVideo();  // the script goes on from there
    MainPanelMgr::Instance()->Release();
    SettingMgr::Instance().SetScreenResolution();
    MapMgr::Instance().EnterLoginScene();
}

void UILuaInit::Describe(engine::TypeBuilder<UILuaInit>& type) {
    type.Field<&UILuaInit::Progress>().Field<&UILuaInit::ProgresXStart>().Field<&UILuaInit::ProgresXEnd>();
}

void LuaInit::Describe(engine::TypeBuilder<LuaInit>& type) { type.Field<&LuaInit::InitUI>(); }

}  // namespace Orvex
