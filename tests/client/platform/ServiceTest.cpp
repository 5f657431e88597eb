/*
 * Runs the client's platform service against a simulated device, store and analytics, from
 * permissions and login to purchases, pushes and reports. A Phone is one run of the client: its
 * constructor prepares settings, Lua tables and listeners, and Start initializes the service and
 * drops what that alone produced. Results are gathered in separate places: events in heard, page
 * titles in pages, analytics in Reports, and script messages in a Lua string that Said reads. The
 * device folder belongs to the fixture, so a test can end one Phone and start another on the same
 * folder to see what was kept.
 */
#include <gtest/gtest.h>

#include <deque>
#include <optional>

#include "client/assets/settings/UpSetting.h"
#include "client/config/ConfigDataMgr.h"
#include "client/features/player/PlayerData.h"
#include "client/features/player/RoleData.h"
#include "client/features/player/RoleMgr.h"
#include "client/net/records/Login.h"
#include "client/platform/DeviceInfo.h"
#include "client/platform/EventLoggerMgr.h"
#include "client/platform/GPSDK.h"
#include "client/platform/StandIns.h"
#include "client/ui/panels/TipsDialog.h"
#include "engine/device/Application.h"
#include "engine/device/GuestService.h"
#include "engine/io/Settings.h"
#include "engine/ui/LocalTexts.h"
#include "tests/support/client/ClientWorld.h"

using namespace Orvex;

namespace {

/// One run of the client on a device, up to its platform service. The scripts note which messages they have to show.
class Phone : public ClientWorld {
public:
    explicit Phone(const std::string& device, int store = 1, const char* component = "1") {
        // The data folder is chosen before anything else, so that the settings of this run are
        // read from and written to the test's device.
        engine::files::SetDataFolder(device);
        engine::LocalTexts::SetLanguage("English");
        CoreEntry::Instance();
        UpSetting& settings = UpSetting::Instance();
        // An empty component switches the platform login off; "0" leaves it on but names component
        // 0.
        settings.Set("useThirdPartyLogin", *component ? "1" : "0");
        settings.Set("thirdPartyComponent", component);
        settings.Set("Recharge", std::to_string(store));
        // Stands in for the game's scripts. Each message is added to said, and a question also
        // leaves its two functions in yes and no, where the next question overwrites them. The
        // tokens carry the prefixes g-, o- and s-, so a report shows which store's token was
        // taken.
        lua.Run(
            "said = '' "
            "Common = {ShowTipDlg = function(title, _, ok, cancel) said = said .. title .. '? ' yes = ok no = cancel "
            "end,"
            " ShowTipSinginDlg = function(title, text) said = said .. title .. ': ' .. text .. ' ' end,"
            " ShowTips = function(text) said = said .. text .. ' ' end} "
            "t_submittoken = {} "
            "for i, name in ipairs {'loginFailMessage', 'registration', 'loginType', 'createdRole', 'upgradeRole_lv50',"
            "                       'finishGuide', 'initiatedPurchase', 'finishPurchase', 'firstTimeBuyer'} do"
            "  t_submittoken[i] = {eventname = name, googletoken = 'g-' .. name, onetoken = 'o-' .. name,"
            "                      samsungtoken = 's-' .. name} end "
            "t_diamond = {[3] = {code = 'gems', buy_android = 110000, buy_ios = 99000},"
            "             [4] = {code = 'more', buy_android = 550000, buy_ios = 495000}} "
            "ConfigData = {RechargeConfig = {GetDiamondCfg = function(id) return t_diamond[id] end}}",
            "@test", lua.Globals());
        StandIns::Install("", true);
        // Plays the player: notes the page's title and gives the next prepared answer, or 0, the
        // first button, when none is left.
        Service().player = [this](const engine::ServicePage& page, const std::function<void(size_t)>& answer) {
            pages.push_back(page.title);
            if (answers.empty()) return answer(0);
            const size_t next = answers.front();
            // Taken off the queue before the answer is given, so that a page which the answer
            // itself brings up gets the following one.
            answers.pop_front();
            answer(next);
        };
        for (GameEvent event : {GE_THIRDPARTY_INIT, GE_THIRDPARTY_LOGIN, GE_THIRDPARTY_LOGOUT, GE_THIRDPARTY_PAY})
            CoreEntry::gEventMgr()->AddListener(event, EventFunction::Of<&Phone::OnEvent>(this), false);
        Frame();
    }

    /// Without the window that explains the permissions to whoever starts for the first time.
    void Start() {
        engine::Settings::Current().SetInt("IsFirstRun", 1);
        SDKMgr::Instance().Init(engine::SceneObject::Create("ThirdPartyObj"));
        SDKMgr::Instance().askPlayer = Service().player;
        for (int i = 0; i < 4; ++i) Frame();
        // Forgets the events and reports of the start itself, so that tests see just what they
        // cause. A test that cares about the start calls Init on its own instead.
        heard.clear();
        Reports().clear();
    }
    // The cast throws if another service than the guest one is installed, so the constructor's
    // StandIns::Install has to come first.
    engine::GuestService& Service() { return dynamic_cast<engine::GuestService&>(engine::PlatformService::Current()); }
    std::deque<std::string>& Reports() {
        return dynamic_cast<engine::SilentAnalytics&>(engine::Analytics::Current()).reports;
    }
    // Reads and empties the text in one go; each check therefore sees the messages since the last
    // one.
    std::string Said() {
        auto said = lua.Globals().Get<std::string>("said");
        lua.Run("said = ''", "@test", lua.Globals());
        return said;
    }
    // Calls "yes" or "no" of the last question. One must have been asked in this run, or there is
    // no function to call.
    void Answer(const char* how) { lua.Run(std::string(how) + "()", "@test", lua.Globals()); }

    engine::lua::Environment lua;
    std::vector<std::string> pages, heard;
    std::deque<size_t> answers;  // on the pages to come

private:
    void OnEvent(GameEvent event, EventParameter* parameter) {
        // Notes the event as its name and number, such as "GE_THIRDPARTY_PAY 1". The parameter is
        // read unchecked, so these events must carry one.
        heard.push_back(std::string(GameEventName(event)) + " " + std::to_string(parameter->intParameter));
    }
};

class ServiceTest : public testing::Test {
protected:
    // Outlives the phones of a test, which is how settings get from one run to the next.
    TestFolder device;
};

using Texts = std::vector<std::string>;

// Gives null when the explanation isn't on the screen, which the tests use as their check.
UIpermissionTips* Explanation() { return engine::World::Current().First<UIpermissionTips>(); }

}  // namespace

TEST_F(ServiceTest, ItStartsOnceThePermissionsAreThere) {
    std::optional<Phone> phone(std::in_place, device.Path());
    auto& machine = engine::Application::Device();
    // The device now turns down each request, so closing the explanation leads to a refusal.
    machine.grantsPermissions = false;
    SDKMgr::Instance().Init(engine::SceneObject::Create("ThirdPartyObj"));
    auto answer = [&] {
        Explanation()->HideSelf();
        for (int i = 0; i < 4; ++i) phone->Frame();
    };
    ASSERT_TRUE(Explanation());
    const std::string why = Explanation()->txt_content->text;
    answer();
    ASSERT_TRUE(Explanation()) << "the player has refused";
    // After a refusal the window comes back with another text.
    EXPECT_NE(Explanation()->txt_content->text, why);
    // Given in the system's settings meanwhile. The microphone is still missing, but nobody needs it.
    machine.permissions.insert("android.permission.WRITE_EXTERNAL_STORAGE");
    answer();
    EXPECT_FALSE(Explanation());
    // The service reports its start once, and not before the storage permission was there.
    EXPECT_EQ(phone->heard, Texts{"GE_THIRDPARTY_INIT 1"});
    EXPECT_FALSE(phone->Reports().empty());

    // Ends the first run before the second begins, as both work with process-wide instances. The
    // second starts on the same folder without an explanation, though this test never sets
    // IsFirstRun itself.
    phone.reset();
    phone.emplace(device.Path());
    SDKMgr::Instance().Init(engine::SceneObject::Create("ThirdPartyObj"));
    EXPECT_FALSE(Explanation());
    for (int i = 0; i < 4; ++i) phone->Frame();
    EXPECT_EQ(phone->heard, Texts{"GE_THIRDPARTY_INIT 1"});
}

TEST_F(ServiceTest, WithoutTheServiceNothingHappens) {
    // Both ways of having no service: none named at all, and component 0.
    for (const char* component : {"", "0"}) {
        Phone phone(device.Path(), 1, component);
        phone.Start();
        // Calls the service through Lua, as scripts do. None of these calls may raise an error,
        // open a page or send a report.
        phone.lua.Run(
            "sdk = Orvex.SDKMgr.Instance "
            "sdk:Login() sdk:LoginByType(4) sdk:Logout() sdk:Delete() sdk:Link(1) sdk:ShowAgreeDialog() "
            "sdk:ShowTerms() "
            "sdk:ShowNotice() sdk:showRefund() sdk:EnterUserCenter() sdk:TrackGameOptLog(1, 2) sdk:Exit() "
            "sdk:SetPushState(1, false) sdk:SetExtData(1) "
            "answers = table.concat({tostring(sdk:IsAgree()), tostring(sdk:ShowExitConfirm()), "
            "tostring(sdk:IsSDKLogin()), tostring(sdk:IsLinked(1)), tostring(sdk:ShowExit()), "
            "tostring(sdk:GetPushState(3)), sdk:GetLoginType(), sdk:GetPayType(), sdk:GetExtName(0), sdk.SDKType}, ' "
            "')",
            "@test", phone.lua.Globals());
        phone.Pass(2);
        SDKMgr::Instance().Pay(3);
        phone.Frame();
        // The answers are joined by blanks in the order of the table above. Two blanks follow the
        // zeros because GetExtName(0) is empty, and the last value is -1 when no component is
        // named.
        EXPECT_EQ(phone.lua.Globals().Get<std::string>("answers"),
                  "true true false false false false 0 0  " + std::string(*component ? "0" : "-1"));
        EXPECT_EQ(phone.pages, Texts());
        EXPECT_EQ(phone.heard, Texts());
        EXPECT_TRUE(phone.Reports().empty());
        EXPECT_EQ(phone.Said(), "");
    }
}

TEST_F(ServiceTest, AGuestIsAskedUntilAnAccountIsLinked) {
    std::optional<Phone> phone(std::in_place, device.Path());
    phone->Start();
    // A pointer, because the instance has to be fetched again after each restart; one from the
    // former run must not be used.
    SDKMgr* sdk = &SDKMgr::Instance();
    // Refuses the terms the first time and agrees the second time.
    phone->answers = {1, 0};
    sdk->ShowAgreeDialog();
    phone->Frame();
    EXPECT_FALSE(sdk->IsAgree());
    sdk->ShowAgreeDialog();
    phone->Frame();
    EXPECT_TRUE(sdk->IsAgree());
    EXPECT_EQ(phone->Said(), "");
    // Logging in as guest warns the player first, and the login goes on once the question is
    // answered with yes.
    sdk->LoginByType(4);
    EXPECT_EQ(phone->Said(), "Log in as guest? ");
    phone->Answer("yes");
    phone->Frame();
    EXPECT_TRUE(sdk->IsSDKLogin());
    const std::string member = sdk->GetExtName(TP_UID);
    EXPECT_FALSE(member.empty() || sdk->GetExtName(TP_TOKEN).empty());

    phone.reset();
    phone.emplace(device.Path());
    phone->Start();
    sdk = &SDKMgr::Instance();
    // The consent and the kind of login were kept on the device: Login without a type asks the
    // guest question again.
    EXPECT_TRUE(sdk->IsAgree());
    sdk->Login();
    EXPECT_EQ(phone->Said(), "Log in as guest? ");
    phone->Answer("yes");
    phone->Frame();
    sdk->Link(1);
    phone->Frame();
    EXPECT_TRUE(sdk->IsLinked(1));

    phone.reset();
    phone.emplace(device.Path());
    phone->Start();
    sdk = &SDKMgr::Instance();
    sdk->Login();
    phone->Frame();
    // Once an account is linked the question stays away, and the player is still the same member.
    EXPECT_EQ(phone->Said(), "");
    EXPECT_EQ(sdk->GetExtName(TP_UID), member);
    phone->heard.clear();
    // Deleting asks on a page of its own. The first answer refuses and no event follows; the
    // second agrees and ends in a logout.
    phone->answers = {1, 0};
    sdk->Delete();
    phone->Frame();
    EXPECT_EQ(phone->heard, Texts()) << "a script may have asked for it";
    sdk->Delete();
    phone->Frame();
    EXPECT_EQ(phone->heard, Texts{"GE_THIRDPARTY_LOGOUT 0"});
    sdk->LoginByType(1);
    phone->Frame();
    // The deleted account isn't handed out again: the next login gets another id.
    EXPECT_NE(sdk->GetExtName(TP_UID), member);
}

TEST_F(ServiceTest, AFailureIsShownAndChangesNothing) {
    Phone phone(device.Path());
    phone.Start();
    SDKMgr& sdk = SDKMgr::Instance();
    sdk.LoginByType(1);
    phone.Frame();
    // From here on requests to the service end with this error, until failure is reset.
    phone.Service().failure = engine::ServiceError{3, "no line"};
    sdk.Logout();
    sdk.Delete();
    sdk.Link(2);
    phone.Frame();
    EXPECT_TRUE(sdk.IsSDKLogin());
    // Each failure names its action, in the order of the calls, and the player stays logged in.
    EXPECT_EQ(phone.Said(), "Log out: no line Delete the account: no line Link an account: no line ");
    // A logout that works is needed here, so that the failed login below starts from a player who
    // is logged out.
    phone.Service().failure.reset();
    sdk.Logout();
    phone.Frame();
    phone.Service().failure = engine::ServiceError{3, "no line"};
    phone.Reports().clear();
    sdk.LoginByType(1);
    phone.Frame();
    EXPECT_FALSE(sdk.IsSDKLogin());
    EXPECT_EQ(phone.Said(), "no line ");
    // The failed login is also reported. There is no member and no role yet, so the first id is
    // empty and the second is 0.
    EXPECT_EQ(phone.Reports().back(), "Track g-loginFailMessage message=no line sdkUserId= userId=0");
}

TEST_F(ServiceTest, APurchaseEndsOneWay) {
    Phone phone(device.Path());
    phone.Start();
    SDKMgr& sdk = SDKMgr::Instance();
    // Answer 0 buys and raises the event, 1 is turned down by the store with a message, and 2 ends
    // without a word.
    const struct {
        size_t answer;
        Texts heard;
        const char* said;
    } cases[] = {{0, {"GE_THIRDPARTY_PAY 1"}, ""}, {1, {}, "Purchase: The store has refused your card. "}, {2, {}, ""}};
    for (auto& c : cases) {
        // Payments that follow each other at once count as one tap. The pause of more than a
        // second lets the next case through, while the second Pay below is swallowed and just one
        // page opens.
        phone.Pass(1.1f);
        phone.heard.clear(), phone.pages.clear();
        phone.answers = {c.answer};
        sdk.Pay(3);
        sdk.Pay(3);  // the same tap
        phone.Frame();
        EXPECT_EQ(phone.pages.size(), 1u);
        EXPECT_EQ(phone.heard, c.heard);
        EXPECT_EQ(phone.Said(), c.said);
    }
}

TEST_F(ServiceTest, EachPurchaseNamesWhatWasBoughtWheneverItIsTold) {
    Phone phone(device.Path());
    phone.Start();
    SDKMgr& sdk = SDKMgr::Instance();
    // Takes the goods as the game would and reports the sale from within the event, so the report
    // has to find the right package at that moment.
    struct Till : engine::Component {
        Texts sold;
        void OnPay(GameEvent, EventParameter* bought) {
            sold.push_back(std::to_string(bought->intParameter1) + " " + bought->stringParameter);
            SDKMgr::Instance().TrackRechargeSuccessEvent(bought->intParameter1);
        }
    };
    auto& till = engine::SceneObject::Create("till").Add<Till>();
    CoreEntry::gEventMgr()->AddListener(GE_THIRDPARTY_PAY, EventFunction::Of<&Till::OnPay>(&till), false);
    std::vector<std::function<void(size_t)>> windows;
    // Replaces the answering player of the constructor: the windows stay open until the test
    // answers them, which allows two purchases at the same time.
    phone.Service().player = [&](const engine::ServicePage&, const std::function<void(size_t)>& answer) {
        windows.push_back(answer);
    };
    for (int package : {4, 3}) {
        phone.Pass(1.1f);
        sdk.Pay(package);
    }
    ASSERT_EQ(windows.size(), 2u);
    phone.Reports().clear();
    // Package 4 is paid after package 3 was begun. If the service kept just the latest package,
    // this sale would be reported as 3; the price proves otherwise, 550000 / 110000 = 5 USD.
    windows[0](0);
    phone.Frame();
    EXPECT_TRUE(phone.Reports().front().ends_with("5 USD")) << phone.Reports().front();
    windows[1](0);
    phone.Frame();
    ASSERT_EQ(till.sold.size(), 2u);
    EXPECT_TRUE(till.sold[0].starts_with("4 JQ_1_")) << till.sold[0];
    EXPECT_TRUE(till.sold[1].starts_with("3 JQ_1_")) << till.sold[1];

    // Of an earlier run, before there are tables.
    till.sold.clear();
    // Keeps the price table aside and sets t_diamond to nil. A purchase told in this state can't
    // be matched to a package, so it has to wait without an event until the table is back; then
    // the code "more" leads to package 4.
    phone.lua.Run("kept, t_diamond = t_diamond", "@test", phone.lua.Globals());
    sdk.thirdPartySDK->onPurchaseSuccess({"more", "JQ_1_7_1_5"});
    phone.Frame();
    EXPECT_EQ(till.sold, Texts());
    phone.lua.Run("t_diamond = kept", "@test", phone.lua.Globals());
    phone.Frame();
    EXPECT_EQ(till.sold, Texts{"4 JQ_1_7_1_5"});
}

TEST_F(ServiceTest, ReportsFollowTheStore) {
    const struct {
        Submit_Type type;
        int store;
        const char* report;
    } cases[] = {
        {ST_NETWORK_STATE, 1, "kq3zt8"},
        {ST_NETWORK_STATE, 4, ""},
        {ST_DOWNLOAD_FINISH, 2, "eq1vw4"},
        {ST_DOWNLOAD_FINISH, 9, "eq1vw4"},
        {ST_REGISTER, 3, "g-registration"},
        {ST_REGISTER, 9, ""},
        {ST_LOGINTYPE, 2, "o-loginType loginType=facebook"},
        {ST_PAY_BEGIN, 4, "s-initiatedPurchase"},
    };
    // Prices for package 3. Stores 2 and 4 report won, 110000 / 100 = 1100. Stores 1 and 3 report
    // dollars at 110000 to one, so store 1 gets 1 from buy_android and store 3 gets 99000 / 110000
    // = 0.9 from buy_ios.
    const struct {
        int store;
        const char* revenue;
    } prices[] = {{1, "1 USD"}, {2, "1100 KRW"}, {3, "0.9 USD"}, {4, "1100 KRW"}};
    Phone phone(device.Path());
    phone.Start();
    auto& service = *SDKMgr::Instance().thirdPartySDK;
    RoleData::Instance().serverID = 7;
    service.curLoginType = 2;
    service.curConfigId = 3;
    // Switches the store directly in the service and gives the last report, or "" when none was
    // sent.
    auto report = [&](int store, Submit_Type type) {
        phone.Reports().clear();
        service.curPayType = store;
        service.SetExtData(type);
        return phone.Reports().empty() ? "" : phone.Reports().back();
    };
    // A case with an empty name still expects a report, with two blanks after "Track"; it doesn't
    // mean that nothing is sent. The 7 at the end is the serverID set above.
    for (auto& c : cases) EXPECT_EQ(report(c.store, c.type), std::string("Track ") + c.report + " sdkUserId= userId=7");
    for (auto& c : prices) {
        EXPECT_TRUE(report(c.store, ST_PAY_SUCCESS).ends_with(c.revenue)) << phone.Reports().back();
    }
    // No package has this number, so there is no price and no report.
    service.curConfigId = 99;
    EXPECT_EQ(report(1, ST_PAY_SUCCESS), "");
    PlayerData::Instance().Attr().SetLevel(50);
    report(1, ST_LV);
    // Level 50 sends two reports with one call, first the finished guide and then the level, which
    // is why the first and the last are both checked.
    EXPECT_EQ(phone.Reports().size(), 2u);
    EXPECT_TRUE(phone.Reports().front().starts_with("Track g-finishGuide"));
    EXPECT_TRUE(phone.Reports().back().starts_with("Track g-upgradeRole_lv50"));
}

TEST_F(ServiceTest, SomeReportsComeOnce) {
    std::optional<Phone> phone;
    int sent = 0;
    auto send = [&](Submit_Type type) {
        phone->Reports().clear();
        SDKMgr::Instance().SetExtData(type);
        sent += static_cast<int>(phone->Reports().size());
    };
    // Two runs on the same device make eight calls but may send just two reports, so what was sent
    // must be remembered in the device folder and not in memory.
    for (int run = 0; run < 2; ++run) {
        phone.reset();
        phone.emplace(device.Path());
        phone->Start();
        for (int i = 0; i < 2; ++i) send(ST_DOWNLOAD_BEGIN);
        GPSDK::Percent = 50;
        for (Submit_Type type : {ST_DOWNLOAD_PERCENT, ST_DOWNLOAD_HALF}) send(type);
    }
    EXPECT_EQ(sent, 2);
    // The first payment is reported once for each role: 7 and 8 add two reports, and the return to
    // 7 adds none.
    for (int64_t role : {7, 8, 7}) {
        RoleData::Instance().serverID = role;
        send(ST_PAY_FIRST);
    }
    EXPECT_EQ(sent, 4);
}

TEST_F(ServiceTest, TheReviewIsAskedForAtTwoLevelsUntilItIsPromised) {
    Phone phone(device.Path());
    phone.Start();
    std::string opened;
    // Notes the address in place of a browser and returns true, as if it had been opened.
    engine::Application::Device().openAddress = [&](const std::string& address) { return opened = address, true; };
    RoleMgr::Instance().RoleID = 7;
    auto reach = [&](int level) {
        // The attribute gets the new level first, and the event then carries the one below it, as
        // for a rise by one.
        PlayerData::Instance().Attr().SetLevel(level);
        Raise(GE_PLAYER_LV, EventParameter::Get(level - 1));
        return phone.Said();
    };
    // Level 50 asks nothing, while 51 and 99 do. The question at 51 is left unanswered, so it
    // returns at 99; after the yes, which opens the store's page, 99 is silent.
    EXPECT_EQ(reach(50), "");
    EXPECT_EQ(reach(51), "Review? ");
    EXPECT_EQ(reach(99), "Review? ");
    phone.Answer("yes");
    EXPECT_EQ(opened, UpSetting::Instance().GetStringValue("ReviewPage1"));
    EXPECT_EQ(reach(99), "");
}

TEST_F(ServiceTest, PushSwitchesGoToTheServiceAtEachLogin) {
    Phone phone(device.Path());
    phone.Start();
    SDKMgr& sdk = SDKMgr::Instance();
    // All three switches are on as long as nothing was stored.
    for (int type : {1, 2, 3}) EXPECT_TRUE(sdk.GetPushState(type));
    sdk.thirdPartySDK->localPushIds = {"a", "b"};
    engine::Settings::Current().SetInt("nightPush", 0);
    sdk.LoginByType(1);
    phone.Frame();
    EXPECT_TRUE(sdk.GetPushState(1));
    EXPECT_FALSE(sdk.GetPushState(2));
    // The login cancels the noted pushes at the service and empties the list, so a later login
    // doesn't cancel them again.
    EXPECT_EQ(phone.Service().cancelledPushes, Texts({"a", "b"}));
    EXPECT_TRUE(sdk.thirdPartySDK->localPushIds.empty());
}

TEST_F(ServiceTest, TheDeviceIdsStayButAreNotTheMachines) {
    std::string id;
    for (int run = 0; run < 2; ++run) {
        Phone phone(device.Path());
        engine::Application::Device().battery = [] { return 37; };
        EXPECT_EQ(PlatformTool::GetBatteryLevel(), 37);
        // The id that is given out must not be the same as the other one, and it has to stay the
        // same within a run and in the next one on this device.
        EXPECT_NE(PlatformAgent::GetDeveiceId(), PlatformAgent::GetMac());
        if (run == 0) id = PlatformAgent::GetDeveiceId();
        EXPECT_EQ(PlatformAgent::GetDeveiceId(), id);
    }
}

TEST_F(ServiceTest, TheAnalyticsFrontTellsEachServiceInItsList) {
    struct Logger final : IEventLogger {
        using IEventLogger::Buy, IEventLogger::Use;
        Texts heard;
        void Login(Text account) override { heard.push_back("login " + account); }
        void CreateAccount(Text id, Text type, Text name) override { heard.push_back(id + " " + type + " " + name); }
        void Bonus(Text item, int amount) override { heard.push_back(item + " x " + std::to_string(amount)); }
        void Buy(Text item, int amount, Text shop, double) override {
            heard.push_back("buy " + item + " " + std::to_string(amount) + " " + shop);
        }
    };
    Phone phone(device.Path());
    auto logger = std::make_shared<Logger>();
    EventLoggerMgr& front = EventLoggerMgr::Instance();
    // The list may hold an empty entry, which has to be skipped without stopping the services
    // after it.
    front.loggerList = {nullptr, logger};
    // Three results are raised but two logins are heard below, so one of these codes isn't passed
    // on.
    for (int32_t result : {0, -1, 5}) {
        auto login = std::make_shared<MsgData_sLogin>();
        login->ResultCode = result;
        login->Account[0] = 'M';
        Raise(GE_LOGIN_MSG, EventParameter::Get(login));
    }
    auto role = std::make_shared<MsgData_sCreateRole>();
    role->ID = 7, role->Job = 2, role->Name[0] = 'A';
    Raise(GE_SC_CREATE_ROLE, EventParameter::Get(role));
    EventParameterPtr item = EventParameter::Get();
    item->stringParameter = "1001";
    // The amount hasn't been set yet, and this call leaves no line. The same item with an amount
    // of 3 gives "1001 x 3".
    front.Item_Get(0, item.get());
    item->intParameter2 = 3;
    front.Item_Get(0, item.get());
    // Of the two purchases one reaches the Buy that takes notes, with its arguments turned round:
    // the third becomes the item and the first the shop, so 1, 2, 3 is heard as "buy 3 2 1". The
    // remaining calls must pass without an error and add no line.
    phone.lua.Run(
        "front = Orvex.EventLoggerMgr.Instance front:Item_Buy(1, 2, 3) front:Item_Buy(1, 2, 3, 4) "
        "front:OnEvent('a') front:Coin_Use('a', 1, 2, 3) front:Register()",
        "@test", phone.lua.Globals());
    EXPECT_EQ(logger->heard, Texts({"login M", "login M", "7 2 A", "1001 x 3", "buy 3 2 1"}));
}
