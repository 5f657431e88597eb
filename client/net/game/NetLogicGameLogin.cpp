/*
 * Carries the player from the login through entering a scene to logout. Both login methods gather
 * their arguments in a LoginTexts and give it to SendLogin, along with a function that says how
 * the encoded texts are to be read. The server's answers come back through OnLogin, OnEnterGame
 * and OnEnterScene, which copy the values listeners need into an event parameter and raise it. The
 * request for a scene also informs the reconnect object, if there is one.
 */
#include "client/core/LogMgr.h"
#include "client/features/player/RoleMgr.h"
#include "client/net/game/HandlerTable.h"
#include "client/net/game/NetLogicGame.h"
#include "client/net/game/NetReconnect.h"
#include "client/net/game/Request.h"
#include "client/net/records/Login.h"
#include "client/net/records/Scene.h"
#include "client/platform/SDKMgr.h"
#include "engine/core/Describe.h"
#include "engine/io/Digest.h"

/// From the login to leaving the game.
namespace Orvex {

namespace {

constexpr int gameCenter = 8;  // the platform service that gives its texts in Base64

// Holds references to the caller's strings, not copies, so it must not outlive the call it is
// built for. It is filled by position: its fields must keep the order of the lists in the two
// login methods, where most neighbours are strings and a swap would go unnoticed.
struct LoginTexts {
    const std::string &accountID, &platform, &game_name;
    uint32_t i4server_id;
    int64_t i4time;
    uint32_t i4is_adult;
    const std::string &exts, &sign, &mac, &version, &pf, &bundleId, &token;
};

// On a text that isn't Base64 it logs an error and returns an empty string. The login isn't
// stopped by this; it goes out with that text empty.
std::string Decoded(const std::string& base64) {
    if (auto bytes = engine::DecodeBase64(base64)) return std::string(engine::AsText(*bytes));
    LogMgr::ErrorLog("A text of the login isn't Base64");
    return {};
}
// Has the same signature as Decoded, so that either can be passed to SendLogin as a plain function
// pointer.
std::string AsItIs(const std::string& text) { return text; }

// Only exts, sign and token go through read. The other texts are never encoded and are copied
// directly, whichever function is given.
void SendLogin(const LoginTexts& login, std::string (*read)(const std::string&)) {
    using Hub = NetLogicGame;
    MsgData_cLogin request;
    Hub::str2Bytes(login.accountID, request.Account);
    Hub::str2Bytes(login.platform, request.Platform);
    Hub::str2Bytes(login.game_name, request.GameName);
    Hub::str2Bytes(read(login.exts), request.Exts);
    Hub::str2Bytes(read(login.sign), request.Sign);
    Hub::str2Bytes(login.mac, request.Mac);
    Hub::str2Bytes(login.version, request.Version);
    Hub::str2Bytes(login.pf, request.Channel);
    Hub::str2Bytes(login.bundleId, request.BundelID);
    request.ServerID = login.i4server_id;
    request.ClientTime = login.i4time;
    request.IsAdult = login.i4is_adult;
    // Kept in a variable because begin and end must belong to the same string; two calls of read
    // would give two. The size is taken after reading: "QUJD" gives "ABC" and a TokenSize of 3
    // with Decoded, but 4 with AsItIs.
    const std::string token = read(login.token);
    request.Token.assign(token.begin(), token.end());
    request.TokenSize = static_cast<int32_t>(token.size());
    Send(request);
}

}  // namespace

// Chooses the reading by the SDK in use at the time of the call: Base64 for the game center,
// unchanged texts for the others.
void NetLogicGame::SendReqcLogin(const std::string& accountID, const std::string& platform,
                                 const std::string& game_name, uint32_t i4server_id, int64_t i4time,
                                 uint32_t i4is_adult, const std::string& exts, const std::string& sign,
                                 const std::string& mac, const std::string& version, const std::string& pf,
                                 const std::string& bundleId, const std::string& token) {
    SendLogin({accountID, platform, game_name, i4server_id, i4time, i4is_adult, exts, sign, mac, version, pf, bundleId,
               token},
              SDKMgr::Instance().SDKType() == gameCenter ? Decoded : AsItIs);
}

// Decodes whatever type the SDK reports, for callers that already know their texts are Base64.
void NetLogicGame::SendReqcLoginGameCenter(const std::string& accountID, const std::string& platform,
                                           const std::string& game_name, uint32_t i4server_id, int64_t i4time,
                                           uint32_t i4is_adult, const std::string& exts, const std::string& sign,
                                           const std::string& mac, const std::string& version, const std::string& pf,
                                           const std::string& bundleId, const std::string& token) {
    SendLogin({accountID, platform, game_name, i4server_id, i4time, i4is_adult, exts, sign, mac, version, pf, bundleId,
               token},
              Decoded);
}

void NetLogicGame::SendGetServerList(int32_t i4server_id, const std::string& ipadd, const std::string& data) {
    MsgData_cLogin_XYList request;
    str2Bytes(ipadd, request.ipadd);
    // A fixed value; the caller can't choose it.
    request.Platform = 1;
    str2Bytes(data, request.data);
    request.serverid = i4server_id;
    Send(request);
}

void NetLogicGame::SendReqGetRechargeorder(int32_t ItemID, int32_t ItemNum, int32_t serverID, const std::string& pid,
                                           const std::string& serverName) {
    LogMgr::Log("ItemID:{0} ItemNum:{1} serverID:{2} pid:{3}  serverName: {4}", ItemID, ItemNum, serverID, pid,
                serverName);
    MsgData_cGetRechargeorder request;
    request.ItemID = ItemID;
    request.ItemNum = ItemNum;
    request.ServerID = serverID;
    request.PidSize = static_cast<int8_t>(pid.size());
    request.ServerNameSize = static_cast<int8_t>(serverName.size());
    str2Bytes(pid, request.Pid);
    str2Bytes(serverName, request.ServerName);
    Send(request);
}

void NetLogicGame::SendReqMainPlayerEnterScene(int32_t enterType) {
    // The reconnect object hears of the enter type before the request goes out, so it knows of it
    // by the time an answer can come. Without a current one the request is sent all the same.
    if (auto* reconnect = NetReconnect::Current()) reconnect->OnEnterSceneAsked(enterType);
    Send<MsgData_cMainPlayerEnterScene>("", enterType);
}
void NetLogicGame::SendReqLeaveGame() { Send<MsgData_cLeaveGame>(""); }
// The account comes from RoleMgr, not from the caller, so its AccountGuid must still be set when
// this is called.
void NetLogicGame::SendReqLogout() { Send<MsgData_cLogout>("", RoleMgr::Instance().AccountGuid); }

void handlers::OnLogin(const MessageHandler& row, const MsgDataPtr& message) {
    EventParameterPtr parameter = EventParameter::Get(message);
    // Listeners get the result as a plain number beside the message and needn't know the record to
    // tell success from failure.
    parameter->intParameter = row.Read<MsgData_sLogin>(message).ResultCode;
    row.Raise(parameter);
}

void handlers::OnEnterGame(const MessageHandler& row, const MsgDataPtr& message) {
    // Here the parameter is made from the result code alone; unlike in OnLogin, the message itself
    // isn't put in.
    row.Raise(EventParameter::Get(row.Read<MsgData_sEnterGame>(message).ResultCode));
}

void handlers::OnEnterScene(const MessageHandler& row, const MsgDataPtr& message) {
    row.Log(*message);
    auto& scene = row.Read<MsgData_sEnterScene>(message);
    // The map goes in the int field and the two times in the long ones. Listeners rely on these
    // places, so moving a value means changing them too.
    EventParameterPtr parameter = EventParameter::Get(message);
    parameter->intParameter = scene.MapID;
    parameter->longParameter = scene.ServerTime;
    parameter->longParameter1 = scene.MegerServerTime;
    row.Raise(parameter);
}

// Both login methods are listed, so a caller can choose between the SDK's reading and forced
// decoding.
void NetLogicGame::DescribeLogin(engine::TypeBuilder<NetLogicGame>& type) {
    type.Method<&NetLogicGame::SendReqcLogin>()
        .Method<&NetLogicGame::SendReqcLoginGameCenter>()
        .Method<&NetLogicGame::SendGetServerList>()
        .Method<&NetLogicGame::SendReqGetRechargeorder>()
        .Method<&NetLogicGame::SendReqMainPlayerEnterScene>()
        .Method<&NetLogicGame::SendReqLeaveGame>()
        .Method<&NetLogicGame::SendReqLogout>();
}

}  // namespace Orvex
