/*
 * Checks how settings are parsed, read again and handed to scripts, and how the quality of the
 * picture is decided. Settings come from text files that a test must put in place before it first
 * asks the singleton. Changes are announced as events, which the fixture's Ear counts. For quality
 * the scripts have the last word: SettingMgr asks QualityManager in Lua, so a Lua environment has
 * to exist before SettingMgr::Instance() is called. The results end up in static values of
 * PlayerDisplayMgr and QualitySetting.
 */
#include <gtest/gtest.h>

#include "client/actors/entity/PlayerDisplayMgr.h"
#include "client/assets/settings/UpSetting.h"
#include "client/core/EventMgr.h"
#include "client/features/settings/QualitySetting.h"
#include "client/features/settings/SettingMgr.h"
#include "engine/core/Describe.h"
#include "engine/device/Application.h"
#include "engine/render/Shader.h"
#include "tests/support/client/ClientWorld.h"

using namespace Orvex;

namespace {

class SettingsTest : public testing::Test, public ClientWorld {
protected:
    struct Ear : engine::Component {
        int heard = 0;
        void Hear(GameEvent, EventParameter*) { ++heard; }
    };
    // Counts from this call on, so events raised before it don't matter. The caller keeps the Ref
    // to read the count.
    engine::Ref<Ear> ListenTo(GameEvent event) {
        engine::Ref<Ear> ear = engine::SceneObject::Create("ear").Add<Ear>();
        CoreEntry::gEventMgr()->AddListener(event, EventFunction::Of<&Ear::Hear>(ear.Get()), false);
        return ear;
    }
};

}  // namespace

TEST_F(SettingsTest, LinesArePairsOfKeyAndValue) {
    // Covers spaces and tabs around keys, Windows line ends, a line commented out, a repeated key,
    // lines without key, value or '=', a second '=' and a written \n.
    Put("Data/CommonSetting.txt",
        "one=1\r\n\ttwo  =  2 \n\n// one = 7\ntwice = 1\ntwice = 2\nword = true\nnothing =\n= 5\nno pair\n"
        "sum = a = b\nlines = first\\nsecond\nhalf = 2.5\nlow = -3\nhuge = 99999999999\nlast = end");
    CommonSetting& settings = CommonSetting::Instance();
    // A missing key and an empty value both give -1. Text that is no whole number gives 0 as an
    // int, and so does one too large for it, while the float getter still reads 2.5 and
    // 99999999999. A flag is true for a whole number other than 0, even -3, and so the word "true"
    // is false.
    struct {
        const char* key;
        bool flag;
        int whole;
        float number;
        const char* text;
    } cases[] = {{"one", true, 1, 1, "1"},
                 {"two", true, 2, 2, "2"},
                 {"twice", true, 2, 2, "2"},
                 {"word", false, 0, 0, "true"},
                 {"nothing", false, -1, -1, ""},
                 {"", false, -1, -1, ""},
                 {"no pair", false, -1, -1, ""},
                 {"sum", false, 0, 0, "a = b"},
                 {"lines", false, 0, 0, "first\nsecond"},
                 {"half", false, 0, 2.5f, "2.5"},
                 {"low", true, -3, -3, "-3"},
                 {"huge", false, 0, 99999999999.0f, "99999999999"},
                 {"last", false, 0, 0, "end"}};
    for (auto& expected : cases) {
        EXPECT_EQ(settings.GetBoolValue(expected.key), expected.flag) << expected.key;
        EXPECT_EQ(settings.GetIntValue(expected.key), expected.whole) << expected.key;
        EXPECT_EQ(settings.GetFloatValue(expected.key), expected.number) << expected.key;
        EXPECT_EQ(settings.GetStringValue(expected.key), expected.text) << expected.key;
    }
    // The fallback is used only where the key is missing, in place of the -1 of the plain getters.
    EXPECT_EQ(settings.FloatOr("missing", 5), 5);
    EXPECT_EQ(settings.IntOr("one", 5), 1);
}

TEST_F(SettingsTest, OnlyReadingAgainRaisesTheChange) {
    Put("Data/CommonSetting.txt", "a = 1");
    Put("Data/UpSetting.txt", "a = 7");
    auto ear = ListenTo(GE_MSG_CLIENTSETTINGS_CHANGE);
    CommonSetting& settings = CommonSetting::Instance();
    EXPECT_EQ(UpSetting::Instance().GetIntValue("a"), 7);
    // The event belongs to CommonSetting: neither the first reading nor a reload of UpSetting
    // raises it.
    UpSetting::Instance().ReLoadClientSettingData();
    EXPECT_EQ(ear->heard, 0);

    // The loaded text has to be let go first, or the reload would get the old one from the
    // resources and not the new file.
    engine::Resources::Current().UnloadUnused();
    Put("Data/CommonSetting.txt", "a = 2");
    settings.ReLoadClientSettingData();
    EXPECT_EQ(ear->heard, 1);
    EXPECT_EQ(settings.GetIntValue("a"), 2);
    engine::files::Delete(content.Path("Data/CommonSetting.txt"));
    engine::Resources::Current().UnloadUnused();
    settings.ReLoadClientSettingData();
    // If the file is gone, a reload keeps the values read before.
    EXPECT_EQ(settings.GetIntValue("a"), 2);
}

TEST_F(SettingsTest, ScriptsReadSettingsAndGetNilForAMissingOne) {
    Put("Data/UpSetting.txt", "Recharge = 3\nRootUrl = http://x/");
    engine::lua::Environment scripts;
    // A script gets nil for a missing text and false for a missing flag, so it can test both with
    // a plain if.
    auto results = scripts.RunAll(
        "local up = Orvex.UpSetting.Instance return up:GetIntValue('Recharge'), up:GetStringValue('RootUrl'), "
        "up:GetStringValue('none') == nil, Orvex.CommonSetting.Instance:GetBoolValue('none')",
        "@test");
    ASSERT_EQ(results.size(), 4u);
    EXPECT_EQ(results[0].As<int>(), 3);
    EXPECT_EQ(results[1].As<std::string>(), "http://x/");
    EXPECT_TRUE(results[2].As<bool>());
    EXPECT_FALSE(results[3].As<bool>(true));
}

TEST_F(SettingsTest, TheScriptsDecideOnQuality) {
    engine::lua::Environment scripts;
    // The script itself asks for the settings while it is asked.
    scripts.Run(
        "QualityManager = {InitDeviceQuality = function() seen = Orvex.SettingMgr.Instance.PicSetting end, "
        "GetQuality = function() return 3 end, GetDisplayNum = function() return 12 end, "
        "GetMaxRadius = function() return 33 end}",
        "@test");
    // Set to a value of its own to show that the script's radius of 33 goes to MAX_VISIBLE_RADUIS
    // and leaves this one alone.
    PlayerDisplayMgr::MAX_SHOW_RADUIS = 8;
    SettingMgr& settings = SettingMgr::Instance();
    // InitDeviceQuality asks for SettingMgr.Instance while SettingMgr is asking the script. This
    // has to end with the script's answer and not in a loop.
    EXPECT_EQ(settings.PicSetting(), 3);
    EXPECT_EQ(PlayerDisplayMgr::MAX_SHOW_NUM, 12);
    EXPECT_EQ(PlayerDisplayMgr::MAX_VISIBLE_RADUIS, 33);
    EXPECT_EQ(PlayerDisplayMgr::MAX_SHOW_RADUIS, 8);

    auto ear = ListenTo(GE_CC_GameGraphicSetting);
    settings.SetPicSetting(1);
    // Only the level 1 counts as low quality. Each of the two calls raises the event once.
    EXPECT_TRUE(QualitySetting::IsLowQuality());
    settings.SetPicSetting(2);
    EXPECT_FALSE(QualitySetting::IsLowQuality());
    EXPECT_EQ(ear->heard, 2);
    settings.SetActorDisplayNum(4);
    EXPECT_EQ(PlayerDisplayMgr::MAX_SHOW_NUM, 4);
}

TEST_F(SettingsTest, WhatThePlayerSetAboutThePictureStays) {
    engine::lua::Environment scripts;
    scripts.Run("Common = {Raise = function() end}", "@test");
    scripts.Run(*engine::files::ReadText("content/Lua/QualityManager.lua"), "@quality");
    SettingMgr& settings = SettingMgr::Instance();
    // Remembered before the change, since the number depends on the quality chosen at the start.
    // Only the comparison is certain: less quality shows fewer actors.
    const int shown = settings.ActorDisplayNum();
    scripts.Run("QualityManager.SetQuality(1)", "@test");
    EXPECT_EQ(settings.PicSetting(), 1);
    EXPECT_TRUE(QualitySetting::IsLowQuality());
    EXPECT_LT(settings.ActorDisplayNum(), shown);
    scripts.Run("QualityManager.SetDisplayNum(33)", "@test");
    EXPECT_EQ(PlayerDisplayMgr::MAX_SHOW_NUM, 33);

    // The next run asks anew.
    QualitySetting::SetIsLowQuality(false);
    settings.SetPicSetting(2);
    settings.SetActorDisplayNum(2);
    // The values were changed behind the script's back to 2 and 2. Apply brings back the player's
    // own choice, quality 1 and 33 actors.
    scripts.Run("QualityManager.Apply()", "@test");
    EXPECT_EQ(settings.PicSetting(), 1);
    EXPECT_TRUE(QualitySetting::IsLowQuality());
    EXPECT_EQ(settings.ActorDisplayNum(), 33);
    EXPECT_TRUE(CoreEntry::bModelShow());
    // No actors at all also switches the models off, not just their number to zero.
    scripts.Run("QualityManager.SetDisplayNum(0)", "@test");
    EXPECT_FALSE(CoreEntry::bModelShow());
}

TEST_F(SettingsTest, AWeakDeviceDrawsThreeQuartersOfItsRealScreen) {
    // The pairs stand on both sides of each limit: up to 1666 is level 1, up to 2100 level 2,
    // above that level 3.
    for (auto [memory, quality] : {std::pair{1666, 1}, {1667, 2}, {2100, 2}, {2101, 3}})
        EXPECT_EQ(SettingMgr::PhoneQuality(memory), quality) << memory;

    using engine::Application;
    // An odd width shows the rounding: three quarters of 1281 are 960.75 and become 961.
    Application::ReportScreen(1281, 720);
    SettingMgr& settings = SettingMgr::Instance();
    // Takes down the real size, from which setDesignContentScale then calculates. In the other
    // order there would be no size to start from.
    settings.SetScreenResolution();
    settings.setDesignContentScale(0);
    EXPECT_EQ(Application::ScreenWidth(), 961);
    EXPECT_EQ(Application::ScreenHeight(), 540);
    // A second time it starts from the real screen again.
    settings.SetScreenResolution();
    EXPECT_EQ(settings.ScreenWidth, 1281);
    settings.setDesignContentScale(0);
    EXPECT_EQ(Application::ScreenWidth(), 961);
    // 0 stands for the reduced size and 1 for the full one.
    settings.setDesignContentScale(1);
    EXPECT_EQ(Application::ScreenWidth(), 1281);
    // The level depends on the machine that runs the test, so the expected limit is derived from
    // it.
    EXPECT_EQ(engine::ShaderGlobals::Current().DetailLimit(), SettingMgr::GetPhoneQuality() == 1 ? 500 : 1000);
}
