/*
 * Follows the account from the login reply to the request that enters the world. The login reply
 * fills the account's fields and empties the role list, the role list reply fills that list, and a
 * created role is appended to it. AccountGuid, taken from the login, goes into both the create and
 * the enter request, so a login has to come before either. SelectIndex points into the list while
 * RoleID names the role that enters; the role list reply sets only the first, so RoleID must be
 * set before EnterGame.
 */
#include "client/features/player/RoleMgr.h"

#include "client/assets/bundle/ABMgr.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/MapDataConfig.h"
#include "client/core/CoreEntry.h"
#include "client/core/tools/CommonTools.h"
#include "client/core/tools/UiUtil.h"
#include "client/net/NetMgr.h"
#include "client/net/game/NetLogicGame.h"
#include "client/net/game/Request.h"
#include "client/platform/SDKMgr.h"
#include "engine/core/Describe.h"

namespace Orvex {

// These three answers arrive as game events, while the cookie is a net message and is bound
// separately in RegisterNetMsg.
void RoleMgr::Init() {
    auto listen = [](GameEvent ge, EventFunction function) {
        CoreEntry::gEventMgr()->AddListener(ge, std::move(function), true);
    };
    listen(GE_LOGIN_MSG, EventFunction::Of<&RoleMgr::OnLogin>(this));
    listen(GE_SC_ROLE_INFO, EventFunction::Of<&RoleMgr::OnRoleInfo>(this));
    listen(GE_SC_CREATE_ROLE, EventFunction::Of<&RoleMgr::OnCreateRole>(this));
}

void RoleMgr::RegisterNetMsg() {
    CoreEntry::netMgr()->bindMsgHandler(NetMsgDef::S_COOKIE_UPDATE, MsgHandler::Of<&RoleMgr::OnCookieUpdate>(this));
}

// An event without a login record is ignored and changes nothing, not even IsLogin.
void RoleMgr::OnLogin(GameEvent, EventParameter* parameter) {
    auto* reply = parameter ? parameter->Message<MsgData_sLogin>() : nullptr;
    if (!reply) return;
    // Both codes count as logged in: 0 for an account that existed, -1 for one that was registered
    // just now.
    constexpr int existing = 0, justRegistered = -1;
    // Emptied before the result is looked at, so a refused login doesn't leave the former
    // account's roles behind. The account fields below, in contrast, keep their old values on a
    // refusal.
    RoleInfoList.clear();
    LogMgr::Log("GE_LOGIN_MSG: ResultCode : {0}  guid:{1} mAccountGuid:{2} serverid:{3}", reply->ResultCode,
                reply->GUID, reply->AccountGUID, reply->ServerID);
    IsLogin = reply->ResultCode == existing || reply->ResultCode == justRegistered;
    if (!IsLogin) return;
    AccountId = UiUtil::GetNetString(reply->Account);
    // The bytes are kept beside the decoded text, so that the account can be given back exactly as
    // it came.
    AccountIDBytes.assign(reply->Account.begin(), reply->Account.end());
    ServerTime = reply->ServerTime;
    ForBiddenTime = reply->ForbbidenTime;
    GUID = reply->GUID;
    ServerId = static_cast<int32_t>(reply->ServerID);
    Exts = UiUtil::GetNetString(reply->Exts);
    AccountGuid = reply->AccountGUID;
    // Server time minus the local clock: with the server at 1000 and the local clock at 990 the
    // offset is 10, which added to local time gives the server's.
    UiUtil::CSTimeOffset = ServerTime - UiUtil::ConvertTimeToTimeStamp(std::chrono::system_clock::now());
    if (reply->ResultCode == justRegistered) SDKMgr::Instance().SetExtData(ST_REGISTER);
}

// Replaces the whole list, so a pointer from GetRoleInfo or GetRoleInfoByGuid must not be kept
// across this reply.
void RoleMgr::OnRoleInfo(GameEvent, EventParameter* parameter) {
    auto* list = parameter ? parameter->Message<MsgData_sRoleInfo>() : nullptr;
    if (!list) return;
    RoleInfoList = list->Roles;
    SelectIndex = list->SelectIndex;
    LogMgr::Log("GE_SC_ROLE_INFO: count : {0}", RoleNum());
}

// A refused creation leaves the list, the selection and RoleID as they were.
void RoleMgr::OnCreateRole(GameEvent, EventParameter* parameter) {
    auto* reply = parameter ? parameter->Message<MsgData_sCreateRole>() : nullptr;
    if (!reply) return;
    LogMgr::Log("GE_SC_CREATE_ROLE: Result : {0}", reply->Result);
    if (reply->Result != 0) return;
    // The entry is built from the reply instead of asking for the list again. The level is set to
    // 1 here, and fields that aren't set, such as MapID, keep their defaults until a new list
    // comes.
    MsgData_sLoginRole role;
    role.ID = reply->ID;
    role.Job = reply->Job;
    role.Name = reply->Name;
    role.CreateTime = reply->createtime;
    role.Level = 1;
    RoleInfoList.push_back(role);
    // The new role is the last one: with two roles before it, RoleNum() is now 3 and the index 2.
    // RoleID is set as well, so EnterGame can follow directly.
    SelectIndex = RoleNum() - 1;
    RoleID = reply->ID;
    RoleName = UiUtil::GetNetString(reply->Name);
}

// The cast gives null for an empty message or one of another type, and the cookie then stays as it
// is. An update replaces the cookie and its expiry together.
void RoleMgr::OnCookieUpdate(const MsgDataPtr& message) {
    auto* update = dynamic_cast<MsgData_sCookieUpdate*>(message.get());
    if (!update) return;
    ExpiredTime = update->ExpiredTime;
    Cookie.assign(update->Cookie.begin(), update->Cookie.end());
}

// The pointer leads into RoleInfoList itself: changes through it are kept, but it is good only
// until the list grows or is replaced.
MsgData_sLoginRole* RoleMgr::GetRoleInfo(int index) {
    return index >= 0 && index < RoleNum() ? &RoleInfoList[static_cast<size_t>(index)] : nullptr;
}

MsgData_sLoginRole* RoleMgr::GetRoleInfoByGuid(int64_t guid) {
    auto found = std::ranges::find(RoleInfoList, guid, &MsgData_sLoginRole::ID);
    return found == RoleInfoList.end() ? nullptr : &*found;
}

// Goes by SelectIndex and not by RoleID, so the two must agree if the time of the entering role is
// wanted.
int64_t RoleMgr::GetCurrRoleCreateTime() {
    const MsgData_sLoginRole* role = GetRoleInfo(SelectIndex);
    return role ? role->CreateTime : UiUtil::GetNowTimeStamp();
}

// Only sends; the role enters the list when OnCreateRole gets a result of 0.
void RoleMgr::SendReqCreateRole(const std::string& roleName, int job, int icon, const std::string& channel,
                                const std::string& exts) {
    LogMgr::Log("SendReqCreateRole: roleName : {0}", roleName);
    MsgData_cCreateRole request;
    NetLogicGame::str2Bytes(roleName, request.RoleName);
    request.Job = job;
    request.Icon = icon;
    NetLogicGame::str2Bytes(channel, request.Channel);
    NetLogicGame::str2Bytes(exts, request.Exts);
    request.AccountGUID = AccountGuid;
    Send(request);
}

// Marks the request and its time before sending, then finds the role's map so that the server can
// be told about its scene.
void RoleMgr::EnterGame() {
    IsReqEnter = true;
    EnterTime = static_cast<float>(engine::Now());
    // Stays 0 when no role in the list has RoleID; the request is sent all the same.
    int map = 0;
    for (const MsgData_sLoginRole& role : RoleInfoList)
        if (role.ID == RoleID) map = role.MapID;
    // A map without a config row counts as ready and gives "0;". Only a row whose scene isn't
    // ready yet gives "1;".
    ConfigRow row = ConfigDataMgr::Instance().Map().GetMapConfig(map);
    // The server is told whether the map's scene has still to be downloaded.
    const bool isReady = !row || CommonTools::SceneIsReady(row.Get<std::string>("res"));
    SendReqEnterGame(AccountId, "", "", "", "", isReady ? "0;" : "1;", ServerId, 0, 0, 0, RoleID);
}

// The unnamed argument is the caller's login type, which isn't used. The account's AccountGuid is
// added here, so callers don't pass it.
void RoleMgr::SendReqEnterGame(const std::string& accountID, const std::string& ip, const std::string& mac,
                               const std::string& openKey, const std::string& channel, const std::string& exts,
                               int serverID, int64_t, int activityID, int pid, int64_t rid) {
    LogMgr::Log("SendReqEnterGame: accountID : {0}", accountID);
    MsgData_cEnterGame request;
    NetLogicGame::str2Bytes(accountID, request.Account);
    NetLogicGame::str2Bytes(ip, request.IP);
    NetLogicGame::str2Bytes(mac, request.MAC);
    NetLogicGame::str2Bytes(openKey, request.OpenKey);
    NetLogicGame::str2Bytes(channel, request.Channel);
    NetLogicGame::str2Bytes(exts, request.Exts);
    request.ServerID = serverID;
    request.LoginType = 1;
    request.ActivityID = activityID;
    request.PID = pid;
    request.SelectedRole = rid;
    request.AccountGUID = AccountGuid;
    // Brings RoleName in line with the role that enters. An id that isn't in the list keeps the
    // former name, and the request still goes out.
    if (const MsgData_sLoginRole* role = GetRoleInfoByGuid(rid)) RoleName = UiUtil::GetNetString(role->Name);
    Send(request);
}

bool RoleMgr::IsUpMode() { return !ABMgr::IsTestMode(); }

void RoleMgr::Describe(engine::TypeBuilder<RoleMgr>& type) {
    type.Property<&RoleMgr::Instance>()
        .Method<&RoleMgr::Init>()
        .Method<&RoleMgr::RegisterNetMsg>()
        .Method<&RoleMgr::GetRoleInfo>()
        .Method<&RoleMgr::GetRoleInfoByGuid>()
        .Method<&RoleMgr::GetCurrRoleCreateTime>()
        .Method<&RoleMgr::SendReqCreateRole>()
        .Method<&RoleMgr::EnterGame>()
        .Method<&RoleMgr::SendReqEnterGame>()
        .Method<&RoleMgr::OnCookieUpdate>()
        .Property<&RoleMgr::IsUpMode>()
        .Property<&RoleMgr::RoleNum>()
        .Property<&RoleMgr::IsLogin>()
        .Property<&RoleMgr::ExpiredTime>()
        .Property<&RoleMgr::Cookie>()
        .Property<&RoleMgr::AccountIDBytes>()
        .Property<&RoleMgr::AccountId>()
        .Property<&RoleMgr::ServerId>()
        .Property<&RoleMgr::ServerName>()
        .Property<&RoleMgr::ServerTime>()
        .Property<&RoleMgr::ForBiddenTime>()
        .Property<&RoleMgr::GUID>()
        .Property<&RoleMgr::Exts>()
        .Property<&RoleMgr::SelectIndex>()
        .Property<&RoleMgr::AccountGuid>()
        .Property<&RoleMgr::RoleName>()
        .Property<&RoleMgr::RoleID>()
        .Property<&RoleMgr::IsReqEnter>()
        .Property<&RoleMgr::EnterTime>()
        .Property<&RoleMgr::RoleInfoList>();
}

}  // namespace Orvex
