/*
 * Plays a publisher's service with local settings and question pages. Most requests go through
 * Ask(), which shows a page through `player` or picks answer 0 itself; the continuation then
 * changes the state and reports through Tell(), which posts the call to the listener. Login flag
 * and token live in the object, while member id, last login, links and push switches are kept in
 * Settings. An account given to the constructor takes the place of the stored id, login type and
 * links. `failure`, when set, stops login, linking, logout and deletion before they touch any
 * state.
 */
#include "engine/device/GuestService.h"

#include <algorithm>

#include "engine/core/Log.h"
#include "engine/core/World.h"
#include "engine/device/Application.h"
#include "engine/io/Settings.h"
#include "engine/text/Format.h"
#include "engine/ui/LocalTexts.h"

namespace engine {

namespace {

struct ServiceHolder final : WorldModule {
    explicit ServiceHolder(World&) : service(std::make_unique<GuestService>()) {}
    std::unique_ptr<PlatformService> service;
};

// What the settings keep of the member.
constexpr const char *member = "service.member", *lastLogin = "service.login", *push = "service.push",
                     *nightPush = "service.night";
const char* LinkKey(LinkingType type) { return type == LinkingType::GOOGLE ? "service.google" : "service.facebook"; }

const char* NameOf(LoginType type) {
    switch (type) {
        case LoginType::FACEBOOK:
            return "Facebook";
        case LoginType::NAVER:
            return "Naver";
        case LoginType::APPLE:
            return "Apple";
        default:
            return "Google";
    }
}

/// As stores have them.
bool IsProductId(const std::string& name) {
    // Letters, digits, dot, underscore and hyphen, up to 150 characters; the comparisons don't
    // depend on the locale.
    return name.size() <= 150 && std::ranges::all_of(name, [](char c) {
               return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z') || (c >= '0' && c <= '9') || c == '.' ||
                      c == '_' || c == '-';
           });
}

// Saves at once, so a choice the listener hears of is already written.
void Keep(const char* key, int value) {
    Settings::Current().SetInt(key, value);
    Settings::Current().Save();
}

}  // namespace

PlatformService& PlatformService::Current() { return *World::Current().Module<ServiceHolder>().service; }

void PlatformService::Use(std::unique_ptr<PlatformService> service) {
    World::Current().Module<ServiceHolder>().service = std::move(service);
}

void GuestService::setListener(ServiceListener* listener) {
    // The cast gives null for a listener that is no Object, and its id stays empty. The shared
    // target is overwritten in place, so calls already posted reach the new listener, or nobody
    // after a null.
    auto* object = dynamic_cast<Object*>(listener);
    *m_target = {listener, object ? object->Id() : ObjectId{}};
}

// The posted call holds the target, not the service. The listener is read when the call runs; one
// with an id must still be found under it, one without is called unchecked.
void GuestService::Tell(std::function<void(ServiceListener&)> call) const {
    Post([target = m_target, call = std::move(call)] {
        if (target->listener && (!target->id.slot || Find(target->id))) call(*target->listener);
    });
}

void GuestService::Ask(const std::string& page, const std::vector<const char*>& answers, const std::string& value,
                       std::function<void(size_t)> then) {
    // Without a player `then` runs inside this call. Listeners still hear of it later, as the
    // continuations report through Tell().
    if (!player) {
        log::Info("Nobody reads the service's page: " + page);
        return then(0);
    }
    // Page "login" takes its title from "service.login" and its words from "service.login.text",
    // with `value` put in.
    ServicePage shown{LocalTexts::Find("service." + page),
                      Format(LocalTexts::Find("service." + page + ".text"), value)};
    for (const char* answer : answers) shown.answers.push_back(LocalTexts::Find(answer));
    player(shown, [alive = std::weak_ptr(m_target), then = std::move(then)](size_t answer) {
        if (!alive.expired()) then(answer);
    });
}

void GuestService::login(LoginType type) {
    if (failure) return Tell([error = *failure](ServiceListener& listener) { listener.onLoginFailure(error); });
    // A guest, or the kind used last, enters without a page. With an account the last kind is
    // GUEST, so any other kind asks every time.
    if (type == LoginType::GUEST || type == lastLoginType()) return Enter(type);
    Ask("login", {"service.enter", "cancel"}, NameOf(type), [this, type](size_t answer) {
        if (answer == 0) return Enter(type);
        Tell([](ServiceListener& listener) { listener.onLoginCancel(); });
    });
}

void GuestService::Enter(LoginType type) {
    // Has to come before memberId() below, which is empty while nobody is logged in.
    m_isIn = true;
    m_token = Application::NewId();
    if (m_account.empty()) Keep(lastLogin, static_cast<int>(type));
    if (type == LoginType::GOOGLE) Keep(LinkKey(LinkingType::GOOGLE), 1);
    if (type == LoginType::FACEBOOK) Keep(LinkKey(LinkingType::FACEBOOK), 1);
    // The user is captured now, so the listener gets the id and token of this login even if a
    // logout comes before the call runs.
    Tell([user = UserInfo{memberId(), m_token}](ServiceListener& listener) { listener.onLoginSuccess(user); });
}

LoginType GuestService::lastLoginType() const {
    return m_account.empty() ? static_cast<LoginType>(Settings::Current().GetInt(lastLogin)) : LoginType::GUEST;
}

std::string GuestService::memberId() const {
    if (!m_isIn) return {};
    // The first question without an account makes the id and saves it; later logins find the same
    // one.
    return m_account.empty() ? Application::KeptId(member) : m_account;
}

std::optional<std::vector<LinkingType>> GuestService::linkedAccounts() const {
    std::vector<LinkingType> linked;
    // An account counts as linked to both, whatever the settings hold.
    for (LinkingType type : {LinkingType::GOOGLE, LinkingType::FACEBOOK})
        if (!m_account.empty() || Settings::Current().GetInt(LinkKey(type)) == 1) linked.push_back(type);
    return linked;
}

void GuestService::createLinking(LinkingType type) {
    if (failure) return Tell([error = *failure](ServiceListener& listener) { listener.onCreateLinkingFailure(error); });
    Ask("link", {"service.connect", "cancel"}, type == LinkingType::GOOGLE ? "Google" : "Facebook",
        [this, type](size_t answer) {
            if (answer != 0) return Tell([](ServiceListener& listener) { listener.onCreateLinkingCancel(); });
            Keep(LinkKey(type), 1);
            Tell([user = UserInfo{memberId(), m_token}](ServiceListener& listener) {
                listener.onCreateLinkingSuccess(user);
            });
        });
}

void GuestService::logout() {
    if (failure) return Tell([error = *failure](ServiceListener& listener) { listener.onLogoutFailure(error); });
    m_isIn = false;
    // With NONE stored, the next login by Google or the like asks again. The member id stays, so
    // the same member returns.
    Keep(lastLogin, static_cast<int>(LoginType::NONE));
    Tell([](ServiceListener& listener) { listener.onLogoutSuccess(); });
}

void GuestService::deleteMember() {
    if (failure) return Tell([error = *failure](ServiceListener& listener) { listener.onDeleteMemberFailure(error); });
    m_isIn = false;
    Settings& settings = Settings::Current();
    // Without the stored id the next login makes a new member, and without the switches
    // getPushStatus() falls back to on.
    for (const char* key :
         {member, lastLogin, push, nightPush, LinkKey(LinkingType::GOOGLE), LinkKey(LinkingType::FACEBOOK)})
        settings.Delete(key);
    settings.Save();
    Tell([](ServiceListener& listener) { listener.onDeleteMemberSuccess(); });
}

void GuestService::purchase(const std::string& productId, const std::string& uniqueId) {
    // The page names the product: any other text would be whatever its sender wants the player to believe.
    if (!IsProductId(productId))
        return Tell(
            [](ServiceListener& listener) { listener.onPurchaseFailure({2, LocalTexts::Find("service.unknown")}); });
    // The strings are copied, as the page may be answered long after the caller's references end.
    // Answer 0 pays, 1 fails with code 1, and any other cancels; code 2 above marks an unfit
    // product name.
    Ask("purchase", {"service.pay", "service.refuse", "cancel"}, productId, [=, this](size_t answer) {
        Tell([=](ServiceListener& listener) {
            if (answer == 0)
                listener.onPurchaseSuccess({productId, uniqueId});
            else if (answer == 1)
                listener.onPurchaseFailure({1, LocalTexts::Find("service.refused")});
            else
                listener.onPurchaseCancel();
        });
    });
}

void GuestService::characterInfo(const std::vector<std::pair<std::string, std::string>>& information) {
    character = information;
}

void GuestService::setPushStatus(bool on) {
    Keep(push, on);
    Tell([](ServiceListener& listener) { listener.onPushSuccess(); });
}

void GuestService::setPushNightStatus(bool on) {
    Keep(nightPush, on);
    Tell([](ServiceListener& listener) { listener.onPushNightSuccess(); });
}

PushStatus GuestService::getPushStatus() const {
    const Settings& settings = Settings::Current();
    // Both are on until switched off: a missing entry reads as 1, and setPushStatus(false) stores
    // 0.
    return {settings.GetInt(push, 1) == 1, settings.GetInt(nightPush, 1) == 1};
}

void GuestService::showAgreeDialog() {
    // There is no cancel here: every answer is reported as success, with `agree` true only for the
    // first.
    Ask("agreement", {"service.agree", "service.decline"}, "", [this](size_t answer) {
        Tell([answer](ServiceListener& listener) { listener.onAgreeDialogSuccess({answer == 0}); });
    });
}

}  // namespace engine
