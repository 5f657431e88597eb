#pragma once

#include <string>
#include <vector>

#include "client/core/EventMgr.h"
#include "client/net/NetClientThread.h"
#include "client/net/records/Login.h"
#include "engine/core/World.h"
#include "engine/io/Bytes.h"

namespace Orvex {

/// What the client learns between the login at the game server and the way into the world: the account, its roles and
/// the one that plays.
class RoleMgr final : public engine::WorldModule {
public:
    static RoleMgr& Instance() { return engine::World::Current().Module<RoleMgr>(); }

    explicit RoleMgr(engine::World&) {}
    RoleMgr(const RoleMgr&) = delete;

    /// Listens to the server's answers.
    void Init();
    /// For the cookie.
    void RegisterNetMsg();

    /// Null outside the list.
    MsgData_sLoginRole* GetRoleInfo(int index);
    MsgData_sLoginRole* GetRoleInfoByGuid(int64_t guid);
    /// Of the selected role; now, without one.
    int64_t GetCurrRoleCreateTime();
    void SendReqCreateRole(const std::string& roleName, int job, int icon, const std::string& channel,
                           const std::string& exts);
    /// As the role `RoleID`.
    void EnterGame();
    /// `loginType` is for the callers: the server always gets 1.
    void SendReqEnterGame(const std::string& accountID, const std::string& ip, const std::string& mac,
                          const std::string& openKey, const std::string& channel, const std::string& exts, int serverID,
                          int64_t loginType, int activityID, int pid, int64_t rid);

    /// Assets may come from the content server.
    static bool IsUpMode();
    int RoleNum() const { return static_cast<int>(RoleInfoList.size()); }

    bool IsLogin = false;
    int64_t ExpiredTime = 0;       // of the cookie
    engine::Bytes Cookie;          // for a reconnect; empty until the server sends one
    engine::Bytes AccountIDBytes;  // as the login reply had them
    std::string AccountId;
    int32_t ServerId = 0;
    std::string ServerName = "no";  // as the player chose it
    int64_t ServerTime = 0;         // seconds, at the login
    int32_t ForBiddenTime = 0;
    int64_t GUID = 0;
    std::string Exts;
    int32_t SelectIndex = 0;
    int64_t AccountGuid = 0;
    std::string RoleName;
    int64_t RoleID = 0;
    bool IsReqEnter = false;
    float EnterTime = 0;  // game time
    std::vector<MsgData_sLoginRole> RoleInfoList;

    static void Describe(engine::TypeBuilder<RoleMgr>& type);

private:
    void OnLogin(GameEvent ge, EventParameter* parameter);
    void OnRoleInfo(GameEvent ge, EventParameter* parameter);
    void OnCreateRole(GameEvent ge, EventParameter* parameter);
    void OnCookieUpdate(const MsgDataPtr& message);
};

}  // namespace Orvex
