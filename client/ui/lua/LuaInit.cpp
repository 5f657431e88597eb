#include "client/ui/lua/LuaInit.h"

#include <chrono>

#include "client/core/MonoHelper.h"
#include "client/features/player/PlayerData.h"
#include "client/features/player/RoleData.h"
#include "client/features/settings/SettingMgr.h"
#include "client/ui/lua/LuaMgr.h"
#include "client/ui/panels/MainPanelMgr.h"
#include "client/world/MapMgr.h"
#include "engine/core/Describe.h"
#include "engine/core/SceneObject.h"

namespace Orvex {

void UILuaInit::SetProgress(float value) {
    constexpr float height = 14;
    if (Progress) Progress->SetSize({engine::Lerp(ProgresXStart, ProgresXEnd, value), height});
}

void LuaInit::OnStart() {
    LuaMgr::Instance();
    StartRoutine(Run());
}

engine::Routine LuaInit::Run() {
    using Clock = std::chrono::steady_clock;
    constexpr std::chrono::milliseconds gap(50);
    auto show = [this](float value) {
        if (InitUI) InitUI->SetProgress(value);
    };
    show(0);
    auto lastTime = Clock::now();
    Clock::duration spent{};
    while (!m_LuaInitCall()) {
        // Each call counts from the slice's start: many short ones end it sooner than a long one.
        spent += Clock::now() - lastTime;
        if (spent <= gap) continue;
        lastTime = Clock::now();
        spent = {};
        show(m_LuaGetInitProCall());
        co_await engine::NextFrame();
    }
    co_await engine::NextFrame();
    show(1);
    co_await engine::NextFrame();
    InitEnd();
}

void LuaInit::InitEnd() {
    MonoHelper::LuaInit = true;
    MonoHelper::Instance();
    RoleData::Instance().RegisterNetMsg();
    PlayerData::Instance().RegisterNetMsg();
    MainPanelMgr::Instance()->InitBase();
    if (m_PlayVideoAtBeginningGameCall.Exists())
        return m_PlayVideoAtBeginningGameCall();  // the script goes on from there
    SettingMgr::Instance().SetScreenResolution();
    MapMgr::Instance().EnterLoginScene();
}

void UILuaInit::Describe(engine::TypeBuilder<UILuaInit>& type) {
    type.Field<&UILuaInit::Progress>().Field<&UILuaInit::ProgresXStart>().Field<&UILuaInit::ProgresXEnd>();
}

void LuaInit::Describe(engine::TypeBuilder<LuaInit>& type) { type.Field<&LuaInit::InitUI>(); }

}  // namespace Orvex
