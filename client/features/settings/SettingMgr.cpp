/*
 * Holds the picture quality and the number of shown players, which the scripts choose on first
 * use, and sets the resolution by the device's memory. Later choices come through the setters,
 * which pass them on to QualitySetting and PlayerDisplayMgr.
 */
#include "client/features/settings/SettingMgr.h"

#include "client/actors/entity/PlayerDisplayMgr.h"
#include "client/features/settings/QualitySetting.h"
#include "engine/core/Describe.h"
#include "engine/device/Application.h"
#include "engine/lua/Script.h"
#include "engine/render/Shader.h"

namespace Orvex {

using engine::Application;
using engine::lua::LuaFunction;

// `m_asked` is set before the scripts run. A script that calls Instance meanwhile gets the object
// as it is, instead of starting the questions over without end.
SettingMgr& SettingMgr::Instance() {
    auto& settings = engine::World::Current().Module<SettingMgr>();
    // The scripts that are asked may use it in turn.
    if (!std::exchange(settings.m_asked, true)) settings.InitDeviceQuality();
    return settings;
}

void SettingMgr::SetPicSetting(int value) {
    qualityLv = value;
    // Only 1 switches to low quality; any other value switches it off.
    QualitySetting::SetIsLowQuality(value == 1);
}

void SettingMgr::SetActorDisplayNum(int value) { displayNum = PlayerDisplayMgr::MAX_SHOW_NUM = value; }

void SettingMgr::InitDeviceQuality() {
    // Hands the present value over as the fallback and then stores the answer in its place.
    auto ask = [](int& value, const char* function) { value = LuaFunction<int()>(function, value)(); };
    LuaFunction<void()>("QualityManager.InitDeviceQuality")();
    ask(qualityLv, "QualityManager.GetQuality");
    ask(displayNum, "QualityManager.GetDisplayNum");
    PlayerDisplayMgr::MAX_SHOW_NUM = displayNum;
    ask(PlayerDisplayMgr::MAX_VISIBLE_NUM, "QualityManager.GetMaxNum");
    ask(PlayerDisplayMgr::MAX_VISIBLE_RADUIS, "QualityManager.GetMaxRadius");
    ask(PlayerDisplayMgr::MAX_SHOW_RADUIS, "QualityManager.GetMaxModelRadius");
}

void SettingMgr::SetScreenResolution() {
    ScreenWidth = Application::RealScreenWidth();
    ScreenHeight = Application::RealScreenHeight();
    // Turns the qualities 1 to 3 into levels 0 to 2. A device with 1666 megabytes gets quality 1,
    // so level 0 and the lower detail limit.
    int level = GetPhoneQuality() - 1;
    setDesignContentScale(level);
    engine::ShaderGlobals::Current().SetDetailLimit(level == 0 ? 500 : 1000);
}

void SettingMgr::setDesignContentScale(int level) {
    // Whole pixels: at level 0, 1136 by 640 becomes 852 by 480. The stored size is the base, so
    // before SetScreenResolution has run these defaults are what gets scaled.
    auto scaled = [level](int pixels) { return level == 0 ? pixels - pixels / 4 : pixels; };
    Application::SetResolution(scaled(ScreenWidth), scaled(ScreenHeight), true);
}

int SettingMgr::GetPhoneQuality() { return PhoneQuality(Application::MemoryMegabytes()); }

void SettingMgr::Describe(engine::TypeBuilder<SettingMgr>& type) {
    type.Property<&SettingMgr::Instance>()
        .Property<&SettingMgr::PicSetting, &SettingMgr::SetPicSetting>()
        .Property<&SettingMgr::ActorDisplayNum, &SettingMgr::SetActorDisplayNum>()
        .Property<&SettingMgr::ScreenWidth>()
        .Property<&SettingMgr::ScreenHeight>()
        .Method<&SettingMgr::InitDeviceQuality>()
        .Method<&SettingMgr::SetScreenResolution>()
        .Method<&SettingMgr::setDesignContentScale>()
        .Method<&SettingMgr::GetPhoneQuality>();
}

}  // namespace Orvex
