#pragma once

#include "client/net/NetClientThread.h"
#include "engine/core/World.h"
#include "engine/io/Bytes.h"

namespace Orvex {

/// What the client learned at the login to the game server.
class RoleMgr final : public engine::WorldModule {
public:
    static RoleMgr& Instance() { return engine::World::Current().Module<RoleMgr>(); }

    explicit RoleMgr(engine::World&) {}
    RoleMgr(const RoleMgr&) = delete;

    void Init() {}
    /// For the cookie.
    void RegisterNetMsg();

    bool IsLogin = false;
    engine::Bytes AccountIDBytes;  // as the login reply had them
    engine::Bytes Cookie;          // for a reconnect; empty until the server sends one
    int32_t ServerId = 0;
    int64_t AccountGuid = 0;

    static void Describe(engine::TypeBuilder<RoleMgr>& type);

private:
    void OnCookieUpdate(const MsgDataPtr& message);
};

}  // namespace Orvex
