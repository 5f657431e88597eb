#pragma once

#include "engine/core/World.h"

namespace Orvex {

/// What the device can take: picture quality and number of shown players, which the scripts choose, and the resolution.
class SettingMgr final : public engine::WorldModule {
public:
    /// The first use asks the scripts.
    static SettingMgr& Instance();

    explicit SettingMgr(engine::World&) {}
    SettingMgr(const SettingMgr&) = delete;

    /// 1 is the low quality.
    int PicSetting() const { return qualityLv; }
    void SetPicSetting(int value);
    int ActorDisplayNum() const { return displayNum; }
    void SetActorDisplayNum(int value);

    /// What the scripts don't tell stays.
    void InitDeviceQuality();
    /// By the device's memory.
    void SetScreenResolution();
    /// Level 0 draws three quarters of the screen's pixels each way.
    void setDesignContentScale(int level);
    /// From 1, a weak device, to 3.
    static int GetPhoneQuality();
    static int PhoneQuality(int megabytes) { return megabytes <= 1666 ? 1 : megabytes <= 2100 ? 2 : 3; }

    int ScreenWidth = 1136, ScreenHeight = 640;  // the real ones once the resolution was set

    static void Describe(engine::TypeBuilder<SettingMgr>& type);

private:
    bool m_asked = false;
    int qualityLv = 0;
    int displayNum = 0;
};

}  // namespace Orvex
