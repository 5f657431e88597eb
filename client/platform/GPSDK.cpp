/*
 * Runs login, logout and account linking, and asks the player for a review. Requests go to
 * PlatformService, and their results come back through the on... callbacks, which keep isLogin up
 * to date and raise the GE_THIRDPARTY events for the rest of the client. Login repeats the last
 * kind of login, while LoginByType takes the player's choice; both may lead through the guest
 * warning. curLoginType is shared with the reports, so it is set before one is sent.
 */
#include "client/platform/GPSDK.h"

#include <algorithm>

#include "client/assets/settings/UpSetting.h"
#include "client/features/player/PlayerData.h"
#include "client/features/player/RoleData.h"
#include "client/features/player/RoleMgr.h"
#include "client/ui/panels/MainPanelMgr.h"
#include "client/ui/panels/UITips.h"
#include "engine/core/Describe.h"
#include "engine/device/Application.h"
#include "engine/io/Settings.h"
#include "engine/ui/LocalTexts.h"

namespace Orvex {

using engine::LinkingType, engine::LocalTexts, engine::LoginType, engine::PlatformService, engine::Settings;
using std::string, std::to_string;

namespace {

constexpr const char *loginPanel = "UISDKLogin", *guestPanel = "TipGuest";
// Positions in loginTypes below: changing one side without the other would log in with the wrong
// kind.
constexpr int google = 1, facebook = 2, guest = 4;

/// By the game's own numbers.
constexpr LoginType loginTypes[] = {LoginType::NONE,  LoginType::GOOGLE, LoginType::FACEBOOK,
                                    LoginType::NAVER, LoginType::GUEST,  LoginType::APPLE};

void ShowPanel(const char* name) { MainPanelMgr::Instance()->ShowDialog(name, true, 0); }

}  // namespace

void GPSDK::LoginAs(LoginType type) { PlatformService::Current().login(type); }

void GPSDK::Login() {
    // Agreeing to the terms also leads here, so a player who is already logged in isn't logged in
    // again.
    if (isLogin) return;
    const PlatformService& service = PlatformService::Current();
    const LoginType last = service.lastLoginType();
    if (last == LoginType::NONE) return ShowPanel(loginPanel);
    // The position in the table is the game's number, so FACEBOOK gives 2. A kind that the table
    // lacks leaves curLoginType as it was.
    if (auto known = std::ranges::find(loginTypes, last); known != std::end(loginTypes))
        curLoginType = static_cast<int>(known - std::begin(loginTypes));
    const auto linked = service.linkedAccounts();
    // Only a list that is there and empty leads to the warning. Without a list the guest login
    // goes ahead, unlike in LoginByType.
    if (last == LoginType::GUEST && linked && linked->empty()) return WarnGuest();
    LoginAs(last);
}

void GPSDK::LoginByType(int type) {
    curLoginType = type;
    const auto linked = PlatformService::Current().linkedAccounts();
    // A guest with a linked account skips the warning and takes the branch below, as 4 lies within
    // the table. Numbers outside 1 to 5 start no login.
    if (type == guest && (!linked || linked->empty()))
        WarnGuest();
    else if (type >= google && type < static_cast<int>(std::size(loginTypes)))
        LoginAs(loginTypes[type]);
    // Reads curLoginType, so it has to follow the assignment above. It reports the attempt, even
    // while the guest warning still waits for an answer.
    SetExtData(ST_LOGINTYPE);
}

// The login happens only after the player confirms; cancelling leads back to the choice of
// accounts.
void GPSDK::WarnGuest() {
    UITips::ShowTipsDialog(
        LocalTexts::Find("게스트 로그인"),
        LocalTexts::Find(
            "게스트 계정은 임시적으로 디바이스에 저장되며 게임 삭제 혹은 기기 변경 시, 게임 데이터가 삭제될 수 "
            "있으니, 데이터 보존을 위해 계정 연동을 하시기 바랍니다. 계정 연동은 게임 > 설정 > 기타에서 하실 "
            "수 있습니다."),
        LocalTexts::Find("확인"), {this, [this] { LoginAs(LoginType::GUEST); }}, LocalTexts::Find("취소"),
        {this, [] { ShowPanel(loginPanel); }});
}

void GPSDK::onLoginSuccess(const engine::UserInfo& user) {
    // Token and flag are set before the event below is raised, so its receivers can already ask
    // GetExtName for the new token.
    m_token = user.token;
    isLogin = true;
    MainPanelMgr::Instance()->HideDialog(loginPanel, true);
    // GetLinkState is false as well when the service has no list, so such a guest sees the panel
    // too.
    if (curLoginType == guest && !GetLinkState(LinkingType::GOOGLE) && !GetLinkState(LinkingType::FACEBOOK))
        ShowPanel(guestPanel);
    Raise(GE_THIRDPARTY_LOGIN, EventParameter::Get(1));
    InitPush();
    PlatformService::Current().showNotice();
}

void GPSDK::onLoginCancel() {
    isLogin = false;
    UITips::ShowTips(LocalTexts::Find("로그인이 취소 되었습니다."));
}

void GPSDK::onLoginFailure(const Error& error) {
    isLogin = false;
    // The report on the next line sends errorMsg along, so the message must be stored first.
    errorMsg = error.message;
    SetExtData(ST_LOGIN_FAIL);
    UITips::ShowTips(error.message);
}

void GPSDK::Logout() {
    // This only asks. isLogin stays true until OnLoggedOut runs, and a failed logout leaves it so.
    if (isLogin) PlatformService::Current().logout();
}

// The common end of a logout, a deleted membership and a removed link.
void GPSDK::OnLoggedOut() {
    isLogin = false;
    Raise(GE_THIRDPARTY_LOGOUT, EventParameter::Get());
}

void GPSDK::ShowError(const char* title, const Error& error) {
    UITips::ShowTipSinginDlg(LocalTexts::Find(title), error.message, nullptr);
}
void GPSDK::onLogoutFailure(const Error& error) { ShowError("로그아웃", error); }
void GPSDK::onDeleteMemberFailure(const Error& error) { ShowError("회원탈퇴", error); }

void GPSDK::onAgreeDialogSuccess(const engine::AgreeInfo& info) {
    isAgree = info.agree;
    // Kept in the settings, where InitSDK reads it at the next start. A refusal is stored too, but
    // brings neither login nor event.
    Settings::Current().SetInt("isAgree", isAgree);
    if (!isAgree) return;
    Login();
    Raise(GE_THIRDPARTY_AGREE, EventParameter::Get());
}

bool GPSDK::GetLinkState(LinkingType type) const {
    const auto linked = PlatformService::Current().linkedAccounts();
    // No list counts as not linked; otherwise a count of one or more becomes true.
    return linked && std::ranges::count(*linked, type);
}

bool GPSDK::IsLinked(int type) const {
    return (type == google && GetLinkState(LinkingType::GOOGLE)) ||
           (type == facebook && GetLinkState(LinkingType::FACEBOOK));
}

// Numbers other than 1 and 2 do nothing; the result comes through the onCreateLinking callbacks.
void GPSDK::Link(int type) {
    if (type == google) PlatformService::Current().createLinking(LinkingType::GOOGLE);
    if (type == facebook) PlatformService::Current().createLinking(LinkingType::FACEBOOK);
}

void GPSDK::onCreateLinkingSuccess(const engine::UserInfo&) {
    UITips::ShowTips(LocalTexts::Find("연동 완료"));
    Raise(GE_THIRDPARTY_BINDACCOUNT, EventParameter::Get(1));
}
void GPSDK::onCreateLinkingFailure(const Error& error) { ShowError("연동", error); }

void GPSDK::onAppClose() { engine::Application::Quit(); }
void GPSDK::onNeedUpdate(const string& status) { PlatformService::Current().showAppStatusPopup(status); }

string GPSDK::GetExtName(ThirdParty_ParamType type) const {
    switch (type) {
        case TP_UID:
            return PlatformService::Current().memberId();
        case TP_TOKEN:
            // Empty until a login has succeeded, whereas the member's id is asked of the service
            // each time.
            return m_token;
        case TP_PLATFORM:
            return "Android";
        case TP_CHANNEL:
            return "XXGP";
        default:
            return {};
    }
}

void GPSDK::GotoCommit(int /*lastLv*/, int curLv) {
    const string agreed = "isComment" + to_string(RoleMgr::Instance().RoleID);
    // The level must be exactly 51 or 99: a role that jumps from 50 to 52 isn't asked until 99.
    if (Settings::Current().GetInt(agreed) == 1 || (curLv != 51 && curLv != 99)) return;
    const bool known = curPayType == 1 || curPayType == 2 || curPayType == 4;
    // The key is copied, so the answer counts for the role that was asked. Store 4 opens
    // "ReviewPage4", while 3 and unknown stores such as 0 open "ReviewPage3". Declining stores
    // nothing, so the question can come again.
    auto review = [agreed, page = "ReviewPage" + to_string(known ? curPayType : 3)] {
        Settings::Current().SetInt(agreed, 1);
        engine::Application::OpenAddress(UpSetting::Instance().GetStringValue(page));
    };
    UITips::ShowTipsDialog(
        LocalTexts::Find("리뷰 평점"),
        LocalTexts::Find("고객님의 소중한 리뷰는 더 나은 서비스 제공에 많은 도움이 됩니다. 바로 마켓으로 "
                         "이동하시겠습니까?"),
        LocalTexts::Find("확인"), {this, review}, LocalTexts::Find("다음에"), nullptr);
}

void GPSDK::GamePotSubmit() {
    RoleMgr& roles = RoleMgr::Instance();
    const MsgData_sLoginRole* entry = roles.GetRoleInfoByGuid(roles.RoleID);
    const BaseAttr& role = PlayerData::Instance().Attr();
    int level = role.Level(), vipLevel = role.VIPLevel();
    // The role's attributes may still lack a level; then the entry from the role list serves. With
    // 0 here and 37 there, 37 is sent; with no entry, std::max below makes it 1.
    if (level < 1 && entry) level = entry->Level;
    if (vipLevel < 1 && entry) vipLevel = entry->VipLevel;
    // PLAYER_ID takes RoleData's serverID, the number that order ids and reports use for the role;
    // the server itself is roles.ServerId.
    PlatformService::Current().characterInfo({{"NAME", roles.RoleName},
                                              {"LEVEL", to_string(std::max(level, 1))},
                                              {"SERVER_ID", to_string(roles.ServerId)},
                                              {"PLAYER_ID", to_string(RoleData::Instance().serverID)},
                                              {"USERDATA", to_string(vipLevel)}});
}

void GPSDK::Describe(engine::TypeBuilder<GPSDK>&) {}

}  // namespace Orvex
