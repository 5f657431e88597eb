#pragma once

#include <cstdint>
#include <set>
#include <string>
#include <vector>

#include "client/platform/SDKMgr.h"
#include "engine/core/Component.h"
#include "engine/core/WorldValue.h"
#include "engine/device/Analytics.h"
#include "engine/device/PlatformBridge.h"
#include "engine/device/PlatformService.h"

namespace Orvex {

/// The client's side of the publisher's platform service, which tells it what has come of a request. Callers go through
/// SDKMgr. Login and links are in GPSDK.cpp, the rest in a source each.
class GPSDK final : public engine::Component, public engine::ServiceListener, public engine::PlatformListener {
public:
    using Error = engine::ServiceError;

    bool isLogin = false;
    int curLoginType = 0;  // of the last login or attempt, as SDKMgr::LoginByType has them
    int curPayType = 0;    // the store: 1 Google Play, 2 ONE store, 3 Apple App Store, 4 Samsung Galaxy Store
    bool isAgree = false;  // to the terms
    bool isFirstRun = false;

    // The start: GPSDKStart.cpp.

    /// Explains and asks for the permissions, then starts the service. The device's answers go to the object of that
    /// name.
    void Init(const std::string& goName);
    void OnPlatformMessage(const std::string& method, const std::string& text) override;

    // Accounts.

    void Login();
    void LoginByType(int type);
    void Logout();
    bool IsLinked(int type) const;
    void Link(int type);
    std::string GetExtName(ThirdParty_ParamType type) const;
    /// Asks for a review at certain levels, until the role has agreed to one.
    void GotoCommit(int lastLv, int curLv);
    /// Tells the service about the role.
    void GamePotSubmit();

    // Purchases: GPSDKPurchase.cpp.

    int curConfigId = 0;  // row of the last purchase that was begun or paid: reports tell about it
    void Pay(int configID);
    /// Two of a role within one second are the same.
    static std::string GetOrderId(const std::string& severId);

    // Reports: GPSDKReports.cpp.

    inline static engine::WorldValue<int> Percent = 0;  // of the download, for ST_DOWNLOAD_PERCENT
    std::string errorMsg;                               // of the last login that failed
    void SetExtData(Submit_Type type);
    /// True once for each key, also over restarts.
    static bool IsFirst(const std::string& key);
    /// Of the table "t_submittoken"; empty without a row.
    std::string GetSbubmitEventToken(const std::string& eventName) const;
    /// Of those that are known before there are tables.
    std::string GetSubmitEventTokenEx(const std::string& eventName) const;

    // Pushes: GPSDKPush.cpp.

    std::vector<std::string> localPushIds;  // of those that are planned
    /// Gives the service the player's choices.
    void InitPush();
    void SetPushState(int type, bool state);
    bool GetPushState(int type) const;

    void onAppClose() override;
    void onNeedUpdate(const std::string& status) override;
    void onMainternance(const std::string& status) override { onNeedUpdate(status); }
    void onLoginCancel() override;
    void onLoginSuccess(const engine::UserInfo& user) override;
    void onLoginFailure(const Error& error) override;
    void onDeleteMemberSuccess() override { OnLoggedOut(); }
    void onDeleteMemberFailure(const Error& error) override;
    void onLogoutSuccess() override { OnLoggedOut(); }
    void onLogoutFailure(const Error& error) override;
    void onPurchaseSuccess(const engine::PurchaseInfo& purchase) override;
    void onPurchaseFailure(const Error& error) override;
    void onCreateLinkingSuccess(const engine::UserInfo& user) override;
    void onCreateLinkingFailure(const Error& error) override;
    void onDeleteLinkingSuccess() override { OnLoggedOut(); }
    void onPushSuccess() override;
    void onPushFailure(const Error& error) override;
    void onPushNightSuccess() override;
    void onPushNightFailure(const Error& error) override;
    void onPushAdSuccess() override;
    void onPushAdFailure(const Error& error) override;
    void onPushStatusSuccess() override;
    void onPushStatusFailure(const Error& error) override;
    void onAgreeDialogSuccess(const engine::AgreeInfo& info) override;

    static void Describe(engine::TypeBuilder<GPSDK>& type);

private:
    void Explain(const std::string& content, const std::string& title);
    void CheckPermissions();
    void PerCallback(const std::string& data);
    void InitSDK();
    void StartAnalytics() const;

    void LoginAs(engine::LoginType type);
    void WarnGuest();
    bool GetLinkState(engine::LinkingType type) const;
    void OnLoggedOut();
    /// A store may tell late, twice, and right after the start of what it sold in an earlier run.
    engine::Routine TellPurchase(engine::PurchaseInfo purchase);
    /// In the player's language; what the service says stays as it is.
    static void ShowError(const char* title, const Error& error);

    /// With whose event that is.
    void Track(engine::AnalyticsEvent event) const;
    void SetLocalPushState(bool state);

    std::string _goName;
    std::set<std::string> CurRequestBasePermissions;  // those the player has still to answer
    std::string m_token;                              // of the login
};

}  // namespace Orvex
