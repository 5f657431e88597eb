#pragma once

#include <cstdint>
#include <string>

#include "client/core/EventMgr.h"
#include "client/platform/ServicePageView.h"
#include "engine/core/World.h"

namespace Orvex {

class GPSDK;
struct MsgData_sCreateRole;
struct MsgData_sLogin;

/// A step of the player that the analytics services count.
enum Submit_Type : int {
    ST_NETWORK_STATE,
    ST_DOWNLOAD_BEGIN,
    ST_DOWNLOAD_PERCENT,
    ST_DOWNLOAD_HALF,
    ST_DOWNLOAD_FINISH,
    ST_LOGIN_FAIL,
    ST_REGISTER,
    ST_LOGINTYPE,
    ST_LOGIN_NEXTDAY,
    ST_CREATE,
    ST_CREATE_ENTER,
    ST_LV,
    ST_PAY_BEGIN,
    ST_PAY_SUCCESS,
    ST_PAY_FIRST,
    ST_EXIT
};

/// What the login request tells the game server of the player's account.
enum ThirdParty_ParamType : int { TP_UID, TP_TOKEN, TP_PLATFORM, TP_CHANNEL, TP_EXT, TP_TIMPSTAMP, TP_SIGN, TP_PARAM };

/// The way to the publisher's platform service and to analytics. Without the service nothing happens, and everything
/// has a fixed answer: the client logs in by itself.
class SDKMgr final : public engine::WorldModule {
public:
    explicit SDKMgr(engine::World&);
    SDKMgr(const SDKMgr&) = delete;
    static SDKMgr& Instance() { return engine::World::Current().Module<SDKMgr>(); }

    bool bLoginStatus = false;  // the login panel was shown
    bool IsSDK = false;         // players log in through the service
    float clickTime = 0;        // game time of the last purchase that was begun
    bool bFirstEnter = true;    // no main screen was there since the login
    engine::Ref<GPSDK> thirdPartySDK;
    engine::AskPlayer askPlayer = ServicePageView::Show;

    /// Adds the service's component to the object when the settings ask for one.
    void Init(engine::SceneObject& obj);
    /// Which platform service players log in with; -1 for none.
    int SDKType() const { return mSDKType; }
    bool HasService() const { return static_cast<bool>(thirdPartySDK); }

    void Login();
    /// 1 Google, 2 Facebook, 3 Naver, 4 guest, 5 Apple.
    void LoginByType(int type);
    void Logout();
    /// The account, once the player has agreed.
    void Delete();
    bool IsSDKLogin() const;
    int GetLoginType() const;
    bool IsLinked(int type) const;
    void Link(int type);

    bool IsAgree() const;
    void ShowAgreeDialog();
    void ShowTerms();
    void ShowPrivacy();
    void ShowNotice();
    void ShowHelp();
    void showRefund();
    void ShowNaverCafer();

    /// With the service, its question comes as GE_THIRDPARTY_EXIT.
    void Exit();
    bool ShowExit() const { return false; }
    /// Whether the game itself asks before it exits; the service has a question of its own.
    bool ShowExitConfirm() const { return !HasService(); }

    std::string GetExtName(ThirdParty_ParamType type) const;
    void SetExtData(Submit_Type type);

    /// Begins a purchase. A second tap within a second counts as the same.
    void Pay(int configID);
    int GetPayType() const;
    void TrackRechargeSuccessEvent(int id);
    void PayTotal(int total);
    void DiamondBuy(const std::string& itemName, int64_t value);
    void TutorialBegin();
    void TutorialComplete();

    /// 1 from the server, 2 at night, 3 by the client itself.
    void SetPushState(int type, bool state);
    bool GetPushState(int type) const;

    static void Describe(engine::TypeBuilder<SDKMgr>& type);

private:
    static void Ignore() {}

    void OnLevel(const EventParameter& before);
    void OnLogin(const MsgData_sLogin& login);
    void OnCreateRole(const MsgData_sCreateRole& role);
    void OnRoleData();
    void OnMainScreen();
    void OnCleanup() { bFirstEnter = true; }

    int mSDKType = -1;
};

}  // namespace Orvex
