/*
 * Stands between the game and the publisher's service. Calls from outside go on to the component
 * that Init adds, and are skipped or answered with a default where there is none. Handlers for
 * game events, set up in the constructor, report levels, logins and new characters to the
 * analytics. Two conditions decide what runs: IsSDK comes from the settings, while thirdPartySDK
 * also needs an SDK type other than 0, so the first can hold without the second.
 */
#include "client/platform/SDKMgr.h"

#include "client/assets/settings/UpSetting.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/ConfigGetters.h"
#include "client/core/LogMgr.h"
#include "client/features/player/PlayerData.h"
#include "client/features/player/RoleData.h"
#include "client/net/game/Hear.h"
#include "client/net/records/Login.h"
#include "client/platform/EventLoggerMgr.h"
#include "client/platform/FirebaseEvent.h"
#include "client/platform/GPSDK.h"
#include "engine/core/Describe.h"
#include "engine/ui/LocalTexts.h"

namespace Orvex {

using engine::LocalTexts, engine::PlatformService;
using std::string, std::to_string;

SDKMgr::SDKMgr(engine::World&) {
    // Events are heard from here on, possibly before Init, so the handlers below check for
    // themselves whether there is a service.
    Hear<&SDKMgr::OnLevel>(GE_PLAYER_LV, this);
    Hear<&SDKMgr::OnLogin>(GE_LOGIN_MSG, this);
    Hear<&SDKMgr::OnCreateRole>(GE_SC_CREATE_ROLE, this);
    Hear<&SDKMgr::OnRoleData>(GE_PLAYER_DATA_INIT, this);
    Hear<&SDKMgr::OnMainScreen>(GE_FRIST_UI_LOADED, this);
    Hear<&SDKMgr::OnCleanup>(GE_CLEANUP_USER_DATA, this);
}

void SDKMgr::Init(engine::SceneObject& obj) {
    const UpSetting& settings = UpSetting::Instance();
    IsSDK = settings.GetBoolValue("useThirdPartyLogin");
    mSDKType = IsSDK ? settings.GetIntValue("thirdPartyComponent") : -1;
    // Type 0 counts as third-party login without a component: IsSDK stays true and thirdPartySDK
    // empty. With the login switched off, the type is -1.
    if (IsSDK && mSDKType != 0) {
        thirdPartySDK = &obj.Add<GPSDK>();
        FirebaseEvent::Init();
        thirdPartySDK->Init(obj.Name());
    }
    EventLoggerMgr::Instance().Init();
}

void SDKMgr::Login() {
    if (thirdPartySDK) thirdPartySDK->Login();
}
void SDKMgr::LoginByType(int type) {
    if (thirdPartySDK) thirdPartySDK->LoginByType(type);
}
void SDKMgr::Logout() {
    if (thirdPartySDK) thirdPartySDK->Logout();
    // The event logger is told with or without a service, just as Init starts it in both cases.
    EventLoggerMgr::Instance().Logout();
}
// Scripts may come from a server: nothing but the player's own finger gives the account up.
void SDKMgr::Delete() {
    if (!thirdPartySDK) return;
    const engine::ServicePage question{LocalTexts::Find("delete"),
                                       LocalTexts::Find("delete.text"),
                                       {LocalTexts::Find("delete.answer"), LocalTexts::Find("cancel")}};
    askPlayer(question, [](size_t answer) {
        // Answer 0 is the first button, "delete.answer"; any other leaves the account alone.
        if (answer == 0) PlatformService::Current().deleteMember();
    });
}
bool SDKMgr::IsSDKLogin() const { return thirdPartySDK && thirdPartySDK->isLogin; }
int SDKMgr::GetLoginType() const { return thirdPartySDK ? thirdPartySDK->curLoginType : 0; }
bool SDKMgr::IsLinked(int type) const { return thirdPartySDK && thirdPartySDK->IsLinked(type); }
void SDKMgr::Link(int type) {
    if (thirdPartySDK) thirdPartySDK->Link(type);
}

// Without a service there is nothing to agree to, so this one answers true where IsSDKLogin and
// IsLinked answer false.
bool SDKMgr::IsAgree() const { return !thirdPartySDK || thirdPartySDK->isAgree; }
void SDKMgr::ShowAgreeDialog() {
    // The page is opened by the platform service itself; here and in the methods below, the
    // component is just the sign that there is one.
    if (thirdPartySDK) PlatformService::Current().showAgreeDialog();
}
void SDKMgr::ShowTerms() {
    if (thirdPartySDK) PlatformService::Current().showTerms();
}
void SDKMgr::ShowPrivacy() {
    if (thirdPartySDK) PlatformService::Current().showPrivacy();
}
void SDKMgr::ShowNotice() {
    LogMgr::Log("公告");
    if (thirdPartySDK) PlatformService::Current().showNotice();
}
void SDKMgr::ShowHelp() {
    if (thirdPartySDK) PlatformService::Current().showCSWebView();
}
void SDKMgr::showRefund() {
    if (thirdPartySDK) PlatformService::Current().showRefund();
}
void SDKMgr::ShowNaverCafer() {
    if (thirdPartySDK) PlatformService::Current().showCommunityHome();
}

void SDKMgr::Exit() {
    // Ends nothing by itself; what follows is up to those who hear the event.
    if (thirdPartySDK) Raise(GE_THIRDPARTY_EXIT, EventParameter::Get(0));
}

string SDKMgr::GetExtName(ThirdParty_ParamType type) const {
    return thirdPartySDK ? thirdPartySDK->GetExtName(type) : string();
}
void SDKMgr::SetExtData(Submit_Type type) {
    if (thirdPartySDK) thirdPartySDK->SetExtData(type);
}

void SDKMgr::Pay(int configID) {
    const auto now = static_cast<float>(engine::Now());
    // Keeps a double tap from starting two purchases. After a tap at 10.0, one at 10.6 is dropped
    // without moving clickTime, so one at 11.0 goes through.
    if (now - clickTime < 1) return;
    clickTime = now;
    if (!thirdPartySDK) return;
    thirdPartySDK->Pay(configID);
    SetExtData(ST_PAY_BEGIN);
}
int SDKMgr::GetPayType() const { return thirdPartySDK ? thirdPartySDK->curPayType : 0; }

void SDKMgr::TrackRechargeSuccessEvent(int id) {
    if (!IsSDK) return;
    // Both are submitted before the package is looked up, so an unknown id still gets them but no
    // Firebase purchase.
    SetExtData(ST_PAY_SUCCESS);
    SetExtData(ST_PAY_FIRST);
    const ConfigRow package = ConfigDataMgr::Instance().Common().GetRechargeConfig(id);
    if (!package) return;
    constexpr float perDollar = 110000;
    // Pay types 1 and 2 take the Android price. Everything else takes the iOS one, including the 0
    // that GetPayType gives without a service.
    const bool isAndroid = GetPayType() == 1 || GetPayType() == 2;
    const auto price = static_cast<float>(package.Get<int>(isAndroid ? "buy_android" : "buy_ios"));
    // The configured price is divided by perDollar, so 550000 is reported as 5 USD.
    FirebaseEvent::PaySuccess(price / perDollar, "USD", "USD");
    // The key is made of serverID and an ending: 12 gives "12_fb", which keeps it apart from other
    // servers and from the "_tt" key in OnLevel.
    if (GPSDK::IsFirst(to_string(RoleData::Instance().serverID) + "_fb")) FirebaseEvent::PayFirst("firstTimeBuyer");
}
void SDKMgr::PayTotal(int total) {
    // This and the three reports below go to Firebase directly and ask for IsSDK alone, not for
    // the component.
    if (IsSDK) FirebaseEvent::PayTotal("", static_cast<float>(total), "USD", "USD");
}
void SDKMgr::DiamondBuy(const string& itemName, int64_t value) {
    if (IsSDK) FirebaseEvent::Spend(itemName, static_cast<float>(value), "diamond", "diamond");
}
void SDKMgr::TutorialBegin() {
    if (IsSDK) FirebaseEvent::TutorialBegin();
}
void SDKMgr::TutorialComplete() {
    if (IsSDK) FirebaseEvent::TutorialComplete();
}

void SDKMgr::SetPushState(int type, bool state) {
    if (thirdPartySDK) thirdPartySDK->SetPushState(type, state);
}
bool SDKMgr::GetPushState(int type) const { return thirdPartySDK && thirdPartySDK->GetPushState(type); }

void SDKMgr::OnLevel(const EventParameter& before) {
    if (!IsSDK) return;
    // The event carries the level before the change, while the new one is read from PlayerData,
    // which therefore has to be up to date when the event is raised.
    const int level = PlayerData::Instance().Attr().Level();
    const string role = to_string(RoleData::Instance().serverID);
    SetExtData(ST_LV);
    if (thirdPartySDK) thirdPartySDK->GotoCommit(before.intParameter, level);
    FirebaseEvent::Levelup(role, level);
    // A range rather than one level, so a jump from 49 to 52 still counts. IsFirst stands last and
    // is asked only for levels within it.
    if (level >= 50 && level <= 55 && GPSDK::IsFirst(role + "_tt")) FirebaseEvent::TutorialComplete();
}

void SDKMgr::OnLogin(const MsgData_sLogin& login) {
    constexpr int32_t known = 0, registered = -1;
    // Other result codes report nothing. A newly registered account is reported twice, as a
    // sign-up and then as a login; a known one just as a login.
    if (!IsSDK || (login.ResultCode != known && login.ResultCode != registered)) return;
    const string type = FirebaseEvent::GetLoginTypeName(GetLoginType());
    if (login.ResultCode == registered) FirebaseEvent::SignUp(type);
    FirebaseEvent::Login(type);
}

void SDKMgr::OnCreateRole(const MsgData_sCreateRole& role) {
    if (!IsSDK || role.Result != 0) return;
    SetExtData(ST_CREATE);
    FirebaseEvent::CustomEvent("createdRole");
}

void SDKMgr::OnRoleData() {
    if (IsSDK && thirdPartySDK) thirdPartySDK->GamePotSubmit();
}

void SDKMgr::OnMainScreen() {
    // Reads and clears the flag in one step, so later main screen events don't open the page
    // again. The flag is used up even when there is no service to show it.
    if (std::exchange(bFirstEnter, false)) ShowNaverCafer();
}

void SDKMgr::Describe(engine::TypeBuilder<SDKMgr>& type) {
    type.Property<&SDKMgr::Instance>()
        .Property<&SDKMgr::bLoginStatus>()
        .Property<&SDKMgr::IsSDK>()
        .Property<&SDKMgr::clickTime>()
        .Property<&SDKMgr::bFirstEnter>()
        .Property<&SDKMgr::SDKType>()
        .Property<&SDKMgr::HasService>()
        .Method<&SDKMgr::Login>()
        .Method<&SDKMgr::LoginByType>()
        .Method<&SDKMgr::Logout>()
        .Method<&SDKMgr::Delete>()
        .Method<&SDKMgr::IsSDKLogin>()
        .Method<&SDKMgr::GetLoginType>()
        .Method<&SDKMgr::IsLinked>()
        .Method<&SDKMgr::Link>()
        .Method<&SDKMgr::IsAgree>()
        .Method<&SDKMgr::ShowAgreeDialog>()
        .Method<&SDKMgr::ShowTerms>()
        .Method<&SDKMgr::ShowPrivacy>()
        .Method<&SDKMgr::ShowNotice>()
        .Method<&SDKMgr::ShowHelp>()
        .Method<&SDKMgr::showRefund>()
        .Method<&SDKMgr::ShowNaverCafer>()
        .Method<&SDKMgr::Exit>()
        .Method<&SDKMgr::ShowExit>()
        .Method<&SDKMgr::ShowExitConfirm>()
        .Method<&SDKMgr::GetExtName>()
        .Method<&SDKMgr::SetExtData>()
        .Method<&SDKMgr::Pay>()
        .Method<&SDKMgr::GetPayType>()
        .Method<&SDKMgr::TrackRechargeSuccessEvent>()
        .Method<&SDKMgr::PayTotal>()
        .Method<&SDKMgr::DiamondBuy>()
        .Method<&SDKMgr::TutorialBegin>()
        .Method<&SDKMgr::TutorialComplete>()
        .Method<&SDKMgr::SetPushState>()
        .Method<&SDKMgr::GetPushState>();
    // These three names all lead to the same method, Ignore, so scripts that call them find one.
    for (const char* name : {"ShowNaverHome", "EnterUserCenter", "TrackGameOptLog"}) type.Method<&SDKMgr::Ignore>(name);
}

}  // namespace Orvex
