#pragma once

#include <functional>

#include "engine/core/Ref.h"
#include "engine/device/PlatformService.h"
#include "engine/resource/Asset.h"

namespace engine {

class Texture;

/// A page of the service over the game: a title, words, and the answers to choose from, the usual one first.
struct ServicePage {
    std::string title, text;
    std::vector<std::string> answers;
    AssetPtr<Texture> picture = nullptr;  // that it speaks of
};

/// Shows the player a page and tells the number of the answer.
using AskPlayer = std::function<void(const ServicePage& page, std::function<void(size_t)> answer)>;

/// Stands in for the publisher's service where there is none. The installation is one member, whose account kind, links
/// and push switches the settings keep; nothing is paid.
class GuestService final : public PlatformService {
public:
    /// With an account the member is that one, linked already and logged in by every start.
    explicit GuestService(std::string account = {}) : m_account(std::move(account)) {}

    /// Without it nobody is there, and the first answer is given.
    AskPlayer player;

    // For tests.
    /// Set: logins, links, logouts and deletions fail with it.
    std::optional<ServiceError> failure;
    std::vector<std::pair<std::string, std::string>> character;
    std::vector<std::string> cancelledPushes;

    void initPlugin() override {}
    void setListener(ServiceListener* listener) override;
    void login(LoginType type) override;
    LoginType lastLoginType() const override;
    std::string memberId() const override;
    std::optional<std::vector<LinkingType>> linkedAccounts() const override;
    void createLinking(LinkingType type) override;
    void logout() override;
    void deleteMember() override;
    void purchase(const std::string& productId, const std::string& uniqueId) override;
    void characterInfo(const std::vector<std::pair<std::string, std::string>>& information) override;
    void setPushStatus(bool on) override;
    void setPushNightStatus(bool on) override;
    PushStatus getPushStatus() const override;
    void cancelLocalPush(const std::string& id) override { cancelledPushes.push_back(id); }
    void showAgreeDialog() override;
    void showTerms() override { Show("terms"); }
    void showPrivacy() override { Show("privacy"); }
    void showNotice() override { Show("notice"); }
    void showCSWebView() override { Show("help"); }
    void showRefund() override { Show("refund"); }
    void showAppStatusPopup(const std::string& status) override { Show("status", status); }
    void showCommunityHome() override { Show("community"); }

private:
    struct Target {
        ServiceListener* listener = nullptr;
        ObjectId id;  // of a listener that can be destroyed
    };

    /// In the next frame, if the listener is still there.
    void Tell(std::function<void(ServiceListener&)> call) const;
    /// Title and words of the page, "{0}" in them, and its answers are the interface's texts of these names.
    void Ask(const std::string& page, const std::vector<const char*>& answers, const std::string& value,
             std::function<void(size_t)> then);
    void Show(const std::string& page, const std::string& value = {}) {
        Ask(page, {"ok"}, value, [](size_t) {});
    }
    void Enter(LoginType type);
    void Link(LinkingType type);

    const std::string m_account;
    std::shared_ptr<Target> m_target = std::make_shared<Target>();
    bool m_isIn = false;
    std::string m_token;  // of this login
};

}  // namespace engine
