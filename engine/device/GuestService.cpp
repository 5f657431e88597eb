#include "engine/device/GuestService.h"

#include <algorithm>

#include "engine/core/Log.h"
#include "engine/core/World.h"

namespace engine {

namespace {

struct ServiceHolder final : WorldModule {
    explicit ServiceHolder(World&) : service(std::make_unique<GuestService>()) {}
    std::unique_ptr<PlatformService> service;
};

}  // namespace

PlatformService& PlatformService::Current() { return *World::Current().Module<ServiceHolder>().service; }

void PlatformService::Use(std::unique_ptr<PlatformService> service) {
    World::Current().Module<ServiceHolder>().service = std::move(service);
}

void GuestService::setListener(ServiceListener* listener) {
    auto* object = dynamic_cast<Object*>(listener);
    *m_target = {listener, object ? object->Id() : ObjectId{}};
}

void GuestService::Tell(std::function<void(ServiceListener&)> call) const {
    Post([target = m_target, call = std::move(call)] {
        if (target->listener && (!target->id.slot || Find(target->id))) call(*target->listener);
    });
}

void GuestService::login(LoginType) {
    if (failure) return Tell([error = *failure](ServiceListener& listener) { listener.onLoginFailure(error); });
    m_isIn = true;
    m_lastLogin = LoginType::GUEST;
    Tell([user = user](ServiceListener& listener) { listener.onLoginSuccess(user); });
}

void GuestService::createLinking(LinkingType type) {
    if (failure) return Tell([error = *failure](ServiceListener& listener) { listener.onCreateLinkingFailure(error); });
    if (std::find(linked.begin(), linked.end(), type) == linked.end()) linked.push_back(type);
    Tell([user = user](ServiceListener& listener) { listener.onCreateLinkingSuccess(user); });
}

void GuestService::logout() {
    if (failure) return Tell([error = *failure](ServiceListener& listener) { listener.onLogoutFailure(error); });
    m_isIn = false;
    m_lastLogin = LoginType::NONE;
    Tell([](ServiceListener& listener) { listener.onLogoutSuccess(); });
}

void GuestService::deleteMember() {
    if (failure) return Tell([error = *failure](ServiceListener& listener) { listener.onDeleteMemberFailure(error); });
    m_isIn = false;
    m_lastLogin = LoginType::NONE;
    linked.clear();
    Tell([](ServiceListener& listener) { listener.onDeleteMemberSuccess(); });
}

void GuestService::purchase(const std::string& productId, const std::string& uniqueId) {
    Tell([=, purchases = purchases](ServiceListener& listener) {
        if (purchases == Purchase::Succeeds)
            listener.onPurchaseSuccess({productId, uniqueId});
        else if (purchases == Purchase::IsCancelled)
            listener.onPurchaseCancel();
        else
            listener.onPurchaseFailure({1, "There is no store on this device"});
    });
}

void GuestService::characterInfo(const std::vector<std::pair<std::string, std::string>>& information) {
    character = information;
}

void GuestService::setPushStatus(bool on) {
    push.enable = on;
    Tell([](ServiceListener& listener) { listener.onPushSuccess(); });
}

void GuestService::setPushNightStatus(bool on) {
    push.night = on;
    Tell([](ServiceListener& listener) { listener.onPushNightSuccess(); });
}

void GuestService::showAgreeDialog() {
    Show("agreement");
    Tell([agrees = agrees](ServiceListener& listener) { listener.onAgreeDialogSuccess({agrees}); });
}

void GuestService::Show(const std::string& page) {
    log::Info("The publisher's page would open: " + page);
    shown.push_back(page);
}

}  // namespace engine
