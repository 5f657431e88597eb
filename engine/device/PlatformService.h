#pragma once

#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

/// The publisher's service on the device: accounts, purchases, push messages and its own pages. Functions and
/// call-backs carry the names under which the service is known.
namespace engine {

enum class LoginType {
    NONE,
    GOOGLE,
    GOOGLEPLAY,
    FACEBOOK,
    NAVER,
    GAMECENTER,
    TWITTER,
    LINE,
    APPLE,
    GUEST,
    THIRDPARTYSDK
};

enum class LinkingType { GOOGLE = 2, FACEBOOK = 3 };

struct ServiceError {
    int code = 0;
    std::string message;
};
struct UserInfo {
    std::string memberId;
    std::string token;
};
struct PurchaseInfo {
    std::string productId;
    std::string uniqueId;
};
struct AgreeInfo {
    bool agree = false;
};
struct PushStatus {
    bool enable = false, night = false;
};

/// What the service tells, always on the main thread and never inside a call to it.
class ServiceListener {
public:
    virtual ~ServiceListener() = default;

    virtual void onAppClose() {}
    /// `status` is the service's own record, as JSON.
    virtual void onNeedUpdate(const std::string& /*status*/) {}
    virtual void onMainternance(const std::string& /*status*/) {}
    virtual void onLoginCancel() {}
    virtual void onLoginSuccess(const UserInfo&) {}
    virtual void onLoginFailure(const ServiceError&) {}
    virtual void onDeleteMemberSuccess() {}
    virtual void onDeleteMemberFailure(const ServiceError&) {}
    virtual void onLogoutSuccess() {}
    virtual void onLogoutFailure(const ServiceError&) {}
    virtual void onCouponSuccess() {}
    virtual void onCouponFailure(const ServiceError&) {}
    virtual void onPurchaseSuccess(const PurchaseInfo&) {}
    virtual void onPurchaseFailure(const ServiceError&) {}
    virtual void onPurchaseCancel() {}
    virtual void onCreateLinkingSuccess(const UserInfo&) {}
    virtual void onCreateLinkingFailure(const ServiceError&) {}
    virtual void onCreateLinkingCancel() {}
    virtual void onDeleteLinkingSuccess() {}
    virtual void onDeleteLinkingFailure(const ServiceError&) {}
    virtual void onPushSuccess() {}
    virtual void onPushFailure(const ServiceError&) {}
    virtual void onPushNightSuccess() {}
    virtual void onPushNightFailure(const ServiceError&) {}
    virtual void onPushAdSuccess() {}
    virtual void onPushAdFailure(const ServiceError&) {}
    virtual void onPushStatusSuccess() {}
    virtual void onPushStatusFailure(const ServiceError&) {}
    virtual void onAgreeDialogSuccess(const AgreeInfo&) {}
    virtual void onAgreeDialogFailure(const ServiceError&) {}
    virtual void onReceiveScheme(const std::string& /*scheme*/) {}
    virtual void onLoadAchievementSuccess(const std::vector<std::string>& /*achievements*/) {}
    virtual void onLoadAchievementFailure(const ServiceError&) {}
    virtual void onLoadAchievementCancel() {}
    virtual void onWebviewClose(const std::string& /*result*/) {}
};

class PlatformService {
public:
    virtual ~PlatformService() = default;

    /// The one in use: a GuestService until another is put in its place.
    static PlatformService& Current();
    static void Use(std::unique_ptr<PlatformService> service);

    virtual void initPlugin() = 0;
    /// One that is a component is not called once it is gone; any other must live on, or be taken back with none.
    virtual void setListener(ServiceListener* listener) = 0;

    virtual void login(LoginType type) = 0;
    virtual LoginType lastLoginType() const = 0;
    /// Empty before a login.
    virtual std::string memberId() const = 0;
    /// None while they aren't known.
    virtual std::optional<std::vector<LinkingType>> linkedAccounts() const = 0;
    virtual void createLinking(LinkingType type) = 0;
    virtual void logout() = 0;
    virtual void deleteMember() = 0;

    /// Exactly one of success, failure and cancel follows.
    virtual void purchase(const std::string& productId, const std::string& uniqueId) = 0;
    /// Keys and values in order.
    virtual void characterInfo(const std::vector<std::pair<std::string, std::string>>& information) = 0;

    virtual void setPushStatus(bool on) = 0;
    virtual void setPushNightStatus(bool on) = 0;
    virtual PushStatus getPushStatus() const = 0;
    virtual void cancelLocalPush(const std::string& id) = 0;

    virtual void showAgreeDialog() = 0;
    virtual void showTerms() = 0;
    virtual void showPrivacy() = 0;
    virtual void showNotice() = 0;
    virtual void showCSWebView() = 0;
    virtual void showRefund() = 0;
    virtual void showAppStatusPopup(const std::string& status) = 0;
    virtual void showCommunityHome() = 0;
};

}  // namespace engine
