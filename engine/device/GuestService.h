#pragma once

#include <functional>

#include "engine/core/Ref.h"
#include "engine/device/PlatformService.h"

namespace engine {

/// Stands in for the publisher's service where there is none: every login is a guest's, and nothing can be bought. Its
/// fields say what it answers, and tell tests what it was asked.
class GuestService final : public PlatformService {
public:
    UserInfo user{"guest", "guest"};
    PushStatus push{true, true};
    std::vector<LinkingType> linked;
    bool agrees = true;
    /// Set: logins, links, logouts and deletions fail with it.
    std::optional<ServiceError> failure;
    enum class Purchase { Fails, Succeeds, IsCancelled } purchases = Purchase::Fails;

    std::vector<std::string> shown;  // pages, the latest last
    std::vector<std::pair<std::string, std::string>> character;
    std::vector<std::string> cancelledPushes;

    void initPlugin() override {}
    void setListener(ServiceListener* listener) override;
    void login(LoginType type) override;
    LoginType lastLoginType() const override { return m_lastLogin; }
    std::string memberId() const override { return m_isIn ? user.memberId : ""; }
    std::optional<std::vector<LinkingType>> linkedAccounts() const override { return linked; }
    void createLinking(LinkingType type) override;
    void logout() override;
    void deleteMember() override;
    void purchase(const std::string& productId, const std::string& uniqueId) override;
    void characterInfo(const std::vector<std::pair<std::string, std::string>>& information) override;
    void setPushStatus(bool on) override;
    void setPushNightStatus(bool on) override;
    PushStatus getPushStatus() const override { return push; }
    void cancelLocalPush(const std::string& id) override { cancelledPushes.push_back(id); }
    void showAgreeDialog() override;
    void showTerms() override { Show("terms"); }
    void showPrivacy() override { Show("privacy"); }
    void showNotice() override { Show("notice"); }
    void showCSWebView() override { Show("customer service"); }
    void showRefund() override { Show("refund"); }
    void showAppStatusPopup(const std::string& status) override { Show("status " + status); }
    void showCommunityHome() override { Show("community"); }

private:
    struct Target {
        ServiceListener* listener = nullptr;
        ObjectId id;  // of a listener that can be destroyed
    };

    /// In the next frame, if the listener is still there.
    void Tell(std::function<void(ServiceListener&)> call) const;
    void Show(const std::string& page);

    std::shared_ptr<Target> m_target = std::make_shared<Target>();
    LoginType m_lastLogin = LoginType::NONE;
    bool m_isIn = false;
};

}  // namespace engine
