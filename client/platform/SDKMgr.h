#pragma once

#include "engine/core/World.h"

namespace Orvex {

/// A step of the player that the platform service counts.
enum Submit_Type {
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

/// The way to the publisher's platform service. Without its component the client logs in by itself.
class SDKMgr final : public engine::WorldModule {
public:
    explicit SDKMgr(engine::World&) {}
    static SDKMgr& Instance() { return engine::World::Current().Module<SDKMgr>(); }

    bool bLoginStatus = false;

    /// Adds the platform-service component to the object when the settings ask for one and its type is known.
    void Init(engine::SceneObject& obj);
    /// Which platform service players log in with; -1 for none.
    int SDKType() const;
    /// Whether the game itself asks before it exits; the service has a question of its own.
    bool ShowExitConfirm() const { return !HasService(); }
    /// With the service, its question comes as GE_THIRDPARTY_EXIT; without it nothing happens.
    void Exit();
    /// Nothing without the service.
    void SetExtData(Submit_Type /*type*/) {}
    bool HasService() const { return static_cast<bool>(m_service); }

private:
    engine::Ref<engine::Component> m_service;
};

}  // namespace Orvex
