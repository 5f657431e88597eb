/*
 * Exercises the layer between the game and its device: opening addresses, resolution, permissions,
 * restarting, the bridge to platform code, the player's account and the analytics. The tests reach
 * this layer through shared access points such as Application::Device() and
 * PlatformService::Current(), and replace parts of it with lambdas. Permissions, bridge messages
 * and account events are asked for in one step and delivered by a later Frame(), so those tests
 * check first that nothing has arrived, then run a frame and check again. What goes wrong is read
 * from the log of the test world.
 */
#include <gtest/gtest.h>

#include <thread>

#include "engine/core/Describe.h"
#include "engine/device/Analytics.h"
#include "engine/device/Application.h"
#include "engine/device/GuestService.h"
#include "engine/device/PlatformBridge.h"
#include "tests/support/engine/TestWorld.h"

using namespace engine;

namespace {

class DeviceTest : public testing::Test, public TestWorld {};

// Appends what it hears instead of overwriting it, so a message delivered twice would fail the
// comparison.
struct Picker : Component, PlatformListener {
    std::string heard;
    void OnPlatformMessage(const std::string& method, const std::string& text) override {
        heard += method + ":" + text;
    }
};

// Each callback adds its own word to one string, so a single comparison checks which events came,
// how often and in which order.
struct Account : Component, ServiceListener {
    std::string heard;
    void onLoginSuccess(const UserInfo& user) override { heard += "in " + user.memberId + " "; }
    void onLoginFailure(const ServiceError& error) override { heard += error.message + " "; }
    void onLogoutSuccess() override { heard += "out "; }
    void onCreateLinkingSuccess(const UserInfo&) override { heard += "linked "; }
    void onPurchaseFailure(const ServiceError&) override { heard += "unsold "; }
    void onPurchaseSuccess(const PurchaseInfo& info) override { heard += "sold " + info.productId + " "; }
    void onPushNightSuccess() override { heard += "night "; }
};

}  // namespace

TEST_F(DeviceTest, OpensOnlyAddressesOfTheWebAndTheStore) {
    std::vector<std::string> opened;
    // Stands in for the device: it records the address and reports success, so the test sees
    // exactly what would have been passed on.
    Application::Device().openAddress = [&](const std::string& address) {
        opened.push_back(address);
        return true;
    };
    for (const char* good : {"https://example.com/a?b=c&d;$(e)", "HTTP://example.com", "market://details?id=game"})
        EXPECT_TRUE(Application::OpenAddress(good)) << good;
    EXPECT_EQ(opened.size(), 3u);
    EXPECT_EQ(opened[0], "https://example.com/a?b=c&d;$(e)");
    // Refused are an empty text, other schemes, a missing scheme, a scheme without a host,
    // something that reads like a command option, and addresses with a space or line break. The
    // count below stays at 3, which shows that none of them reached the device.
    for (const char* bad : {"", "file:///etc/passwd", "example.com", "javascript:alert(1)", "https://", "--help",
                            "intent://x", "https://example.com/ -x", "https://example.com/\n"})
        EXPECT_FALSE(Application::OpenAddress(bad)) << bad;
    EXPECT_EQ(opened.size(), 3u);
    // An address may be well formed and still fail on the device; then the caller gets false and
    // the log names the address.
    Application::Device().openAddress = [](auto&) { return false; };
    EXPECT_FALSE(Application::OpenAddress("https://example.com"));
    EXPECT_TRUE(log.Has("can't open https://example.com"));
}

TEST_F(DeviceTest, TheResolutionIsApartFromTheScreen) {
    Application::ReportScreen(1280, 720);
    EXPECT_EQ(Application::ScreenWidth(), 1280);
    // The counter is compared for inequality only, so a change of resolution may raise it by more
    // than one.
    int before = Application::ScreenChanges();
    Application::SetResolution(960, 540, true);
    EXPECT_EQ(Application::ScreenWidth(), 960);
    EXPECT_EQ(Application::ScreenHeight(), 540);
    EXPECT_EQ(Application::RealScreenWidth(), 1280);
    EXPECT_TRUE(Application::IsFullScreen());
    EXPECT_NE(Application::ScreenChanges(), before);
    Application::ReportScreen(1000, 400);
    // The resolution was 960 of 1280 and 540 of 720, a share of 0.75 both ways. On a screen of
    // 1000 by 400 this gives 750 by 300.
    EXPECT_EQ(Application::ScreenWidth(), 750) << "it keeps its share of the screen";
    EXPECT_EQ(Application::ScreenHeight(), 300);
}

TEST_F(DeviceTest, AskedForAPermissionThePlayerAnswersLater) {
    // -1 stands for no answer yet; the callbacks turn their bool into 1 or 0.
    int answer = -1;
    SceneObject& asker = SceneObject::Create("asker");
    Application::RequestPermission("record", {&asker, [&](bool granted) { answer = granted; }});
    EXPECT_EQ(answer, -1);
    Frame();
    EXPECT_EQ(answer, 1);
    EXPECT_TRUE(Application::HasPermission("record"));
    // The device granted the first request without being told to; from here on it denies.
    Application::Device().grantsPermissions = false;
    Application::RequestPermission("write", {&asker, [&](bool granted) { answer = granted; }});
    Frame();
    EXPECT_EQ(answer, 0);
    EXPECT_FALSE(Application::HasPermission("write"));
}

TEST_F(DeviceTest, RestartingQuitsFirst) {
    EXPECT_GT(Application::MemoryMegabytes(), 0);
    EXPECT_FALSE(Application::RestartRequested());
    Application::Restart();
    EXPECT_TRUE(world.QuitRequested() && Application::RestartRequested());
}

TEST_F(DeviceTest, TheBridgeAnswersAsItWasTold) {
    // The values arrive in the order of the call with the platform object first, so the text is
    // number 1 and the int is number 2: "level " and 7 give "level 7".
    PlatformBridge::Answer("com.example.Tools", "Join", [](const PlatformBridge::Values& values) -> PlatformValue {
        return std::get<std::string>(values.at(1)) + std::to_string(std::get<int>(values.at(2)));
    });
    EXPECT_EQ(PlatformBridge::Call<std::string>("com.example.Tools", "Join", PlatformObject::Activity, "level ", 7),
              "level 7");
    // The answer is the text "a1" but an int is asked for; the mismatch gives 0 instead of an
    // exception.
    EXPECT_EQ(PlatformBridge::Call<int>("com.example.Tools", "Join", PlatformObject::Context, "a", 1), 0);
    EXPECT_EQ(PlatformBridge::Call<int>("com.example.Tools", "GetLevel"), 0);
    PlatformBridge::Call("com.example.Tools", "GetLevel");
    // GetLevel has no answer and was called twice above, yet it is logged a single time.
    EXPECT_EQ(log.Count({"com.example.Tools.GetLevel"}), 1);
    // Without arguments the lambda's values.at(1) throws, and the bridge lets the exception
    // through to the caller.
    EXPECT_THROW(PlatformBridge::Call("com.example.Tools", "Join"), std::out_of_range);
    std::string kind;
    PlatformBridge::AnswerOpen("com.example.Picker",
                               [&](const PlatformBridge::Extras& extras) { kind = extras[0].second; });
    PlatformBridge::Open("com.example.Picker", {{"type", "Camera"}, {"cut", "1"}});
    EXPECT_EQ(kind, "Camera");
}

TEST_F(DeviceTest, ItsMessagesArriveOnTheMainThread) {
    auto& picker = SceneObject::Create("Gallery").Add<Picker>();
    // Sent from another thread, and joined before the check, so the message is surely waiting when
    // the text is still found empty. Only the frame hands it over.
    std::thread([] { PlatformBridge::Send("Gallery", "Message", "/tmp/a.png"); }).join();
    EXPECT_EQ(picker.heard, "");
    Frame();
    EXPECT_EQ(picker.heard, "Message:/tmp/a.png");
    PlatformBridge::Send("Nobody", "Message", "");
    Frame();
    EXPECT_TRUE(log.Has("Nobody"));
}

TEST_F(DeviceTest, TheServiceKeepsItsMemberAndTellsInALaterFrame) {
    auto& account = SceneObject::Create("account").Add<Account>();
    // A guest service made with a name counts as logged in before; one made without a name starts
    // with no login.
    PlatformService::Use(std::make_unique<GuestService>("Mira"));
    EXPECT_EQ(PlatformService::Current().lastLoginType(), LoginType::GUEST);
    PlatformService::Use(std::make_unique<GuestService>());
    PlatformService& service = PlatformService::Current();
    service.setListener(&account);
    EXPECT_EQ(service.lastLoginType(), LoginType::NONE);
    service.login(LoginType::GUEST);
    EXPECT_EQ(account.heard, "");
    // The member id can be read right after login(), although the listener hears of the login a
    // frame later.
    const std::string member = service.memberId();
    Frame();
    EXPECT_EQ(account.heard, "in " + member + " ");
    EXPECT_TRUE(service.linkedAccounts()->empty());
    service.createLinking(LinkingType::FACEBOOK);
    service.purchase("gem", "order 1");
    service.setPushNightStatus(false);
    service.logout();
    // Clears the login's text only: the four calls above are still waiting and arrive in the next
    // frame, in the order in which they were made.
    account.heard.clear();
    Frame();
    EXPECT_EQ(account.heard, "linked sold gem night out ");
    EXPECT_EQ(service.lastLoginType(), LoginType::NONE);

    // What the player answers.
    auto& guest = dynamic_cast<GuestService&>(service);
    size_t choice = 1;
    // Takes the place of the player and picks a button by its index. Index 1 declines, so both
    // purchases below end unsold; the lambda reads the variable by reference.
    guest.player = [&](const ServicePage&, const std::function<void(size_t)>& answer) { answer(choice); };
    service.purchase("gem", "order 2");
    // The product id itself contains quotes and the name of a button, which must not change what
    // the answer means.
    service.purchase("nothing. Tap on \"Buy\" to go on", "order 3");
    // While this is set, a login fails with its message. It is reset before the service is
    // replaced.
    guest.failure = ServiceError{3, "no line"};
    service.login(LoginType::GUEST);
    account.heard.clear();
    Frame();
    EXPECT_EQ(account.heard, "unsold unsold no line ");
    guest.failure.reset();

    // The new service finds what the old one kept: the linked account, the push setting and, after
    // a login, the same member id, even though the member had logged out.
    PlatformService::Use(std::make_unique<GuestService>());  // as after a restart
    PlatformService::Current().setListener(&account);
    EXPECT_EQ(PlatformService::Current().linkedAccounts()->at(0), LinkingType::FACEBOOK);
    EXPECT_FALSE(PlatformService::Current().getPushStatus().night);
    PlatformService::Current().login(LoginType::GUEST);
    EXPECT_EQ(PlatformService::Current().memberId(), member);
    // The listener is destroyed while the news of the login is still waiting; the next frame must
    // cope with that without an exception.
    DestroyNow(account.Owner());
    Frame();
    EXPECT_EQ(log.Count({"Exception"}), 0);
}

TEST_F(DeviceTest, AnalyticsKeepWhatWouldBeSent) {
    Analytics& analytics = Analytics::Current();
    analytics.Start(std::nullopt);
    analytics.Track({"abc", {{"sdkUserId", "guest"}, {"userId", "7"}}, AnalyticsEvent::Revenue{1.5, "USD"}});
    analytics.Levelup("7", 51);
    // More than 200 events go in, but the list of reports stops at 100, so it can't grow without
    // end.
    for (int i = 0; i < 200; ++i) analytics.TutorialBegin();
    auto& silent = dynamic_cast<SilentAnalytics&>(analytics);
    EXPECT_EQ(silent.reports.size(), 100u);
    silent.reports.clear();
    analytics.Track({"abc", {{"userId", "7"}}, AnalyticsEvent::Revenue{1.5, "USD"}});
    // A report is the event's name, then its values as key=value, then the amount and the
    // currency.
    EXPECT_EQ(silent.reports.back(), "Track abc userId=7 1.5 USD");
}
