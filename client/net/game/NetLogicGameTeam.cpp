/*
 * Sends requests for team rooms, team dungeons and the treasure hunt, and stores the team's target
 * and limits when the server tells them. Requests without values go through SendEmpty with a
 * message id, the others through Send with a record. TeamData links the two directions:
 * OnTeamTargetData writes the target there, and SendUpdateTeamLimit reads it back. Most methods
 * keep nothing; SendSecretTeamStart is an exception, as it notes the id it asks for.
 */
#include "client/core/LogMgr.h"
#include "client/features/quests/DungeonData.h"
#include "client/features/social/TeamData.h"
#include "client/net/game/HandlerTable.h"
#include "client/net/game/NetLogicGame.h"
#include "client/net/game/Request.h"
#include "client/net/records/Activities.h"
#include "client/net/records/Dungeons.h"
#include "client/net/records/Scene.h"
#include "client/net/records/Team.h"
#include "engine/core/Describe.h"

/// Team rooms and the treasure hunt.
namespace Orvex {

void NetLogicGame::SendCreateRoom(int32_t layer) {
    LogMgr::Log("SendCreateRoom");
    MsgData_cCreateRoom request;
    // The caller's layer travels as the dungeon's index, without any shift.
    request.dungeonIndex = layer;
    // Fixed for every room made here; callers can't turn it off.
    request.autoStart = 1;
    Send(request);
}
// There is no record to name the message, so its id from NetMsgDef is given instead.
void NetLogicGame::SendReqRoomStart() { SendEmpty(NetMsgDef::C_ReqRoomStart, "SendReqRoomStart"); }
void NetLogicGame::SendSecretTeamHeadNoticePrepare() {
    SendEmpty(NetMsgDef::C_SecretTeamHeadNoticePrepare, "SendSecretTeamHeadNoticePrepare");
}
void NetLogicGame::SendSecretTeamStart(int32_t id) {
    // Noted before the request is sent, so the id is in place when an answer comes. It is kept
    // whatever that answer is; nothing here resets it.
    SecretDuplDataMgr::Instance().EnterTeamID = id;
    Send<MsgData_cSecretTeamStart>("SendSecretTeamStart id:{0}", id);
}
// Only asks. TeamData's TargetID isn't touched here; it changes in OnTeamTargetData once the
// server sends the new target.
void NetLogicGame::SendUpdateTeamTarget(int32_t targetID) {
    Send<MsgData_cUpdateTeamTarget>("SendUpdateTeamTarget id:{0}", targetID);
}
// The limits go out together with the target that TeamData holds at that moment. If 5 is stored
// and 7 has just been asked for, this still sends 5 until the server's data has come in.
void NetLogicGame::SendUpdateTeamLimit(int32_t power, int32_t gloryLevel) {
    Send<MsgData_cUpdateTeamLimit>("SendUpdateTeamLimit", TeamData::Instance().TargetID, power, gloryLevel);
}
// Leaves the work to TeamData, whose method takes the same two values in the same order. It is
// kept here so that it can be described with the other requests.
void NetLogicGame::SendEnterTeamDungeonRequest(int32_t prepare, int32_t type) {
    TeamData::Instance().SendEnterTeamDungeonRequest(prepare, type);
}

void NetLogicGame::SendEnterTreasureDupl(int32_t id) {
    Send<MsgData_cEnterTreasureDupl>("SendEnterTreasureDupl id:{0}", id);
}
void NetLogicGame::SendQuitTreasureDupl() { SendEmpty(NetMsgDef::C_QuitTreasureDupl, "SendQuitTreasureDupl"); }
void NetLogicGame::SendReqFindTreasure(int32_t quality) {
    Send<MsgData_cFindTreasure>("SendReqFindTreasure quality:{0}", quality);
}
void NetLogicGame::SendReqFindTreasureCancel() {
    SendEmpty(NetMsgDef::C_FindTreasureCancel, "SendReqFindTreasureCancel");
}
void NetLogicGame::SendReqFindTreasureCollect() {
    SendEmpty(NetMsgDef::C_FindTreasureCollect, "SendReqFindTreasureCollect");
}
// The id and the count are both int32_t: the id goes first, and a swap would compile.
void NetLogicGame::SendReqTreasureAddTime(int32_t id, int32_t count) {
    Send<MsgData_cReqTreasureAddTime>("SendReqReqTreasureAddTime id: {0} count: {1}", id, count);
}
void NetLogicGame::SendQueryMonsterByPosition(int32_t x, int32_t y) {
    Send<MsgData_cQueryMonsterByPosition>("SendQueryMonsterByPosition x: {0} y: {1}", x, y);
}

void handlers::OnTeamTargetData(const MessageHandler& row, const MsgDataPtr& message) {
    auto& target = row.Read<MsgData_sTeamTargetData>(message);
    TeamData& team = TeamData::Instance();
    // All three fields are stored before the event is raised. The event carries no values, so
    // listeners read them from TeamData and would find old ones if the order were turned round.
    team.TargetID = target.teamTargetID;
    team.PowerLimit = target.powerLimit;
    team.GloryLevelLimit = target.gloryLevelLimit;
    row.Raise(EventParameter::Get());
}

void handlers::onQueryMonsterByPosition(const MessageHandler& row, const MsgDataPtr& message) {
    auto& found = row.Read<MsgData_sQueryMonsterByPosition>(message);
    LogMgr::LogError("onQueryMonsterByPosition : x:{0} y:{1} num:{2}", found.x, found.y, found.num);
    // The whole message goes along, so listeners can read the place as well as the number found.
    row.Raise(EventParameter::Get(message));
}

// Includes SendEnterTeamDungeonRequest, though its work is done in TeamData. The two handlers
// aren't members of NetLogicGame and so have no place here.
void NetLogicGame::DescribeTeam(engine::TypeBuilder<NetLogicGame>& type) {
    type.Method<&NetLogicGame::SendCreateRoom>()
        .Method<&NetLogicGame::SendReqRoomStart>()
        .Method<&NetLogicGame::SendSecretTeamHeadNoticePrepare>()
        .Method<&NetLogicGame::SendSecretTeamStart>()
        .Method<&NetLogicGame::SendUpdateTeamTarget>()
        .Method<&NetLogicGame::SendUpdateTeamLimit>()
        .Method<&NetLogicGame::SendEnterTeamDungeonRequest>()
        .Method<&NetLogicGame::SendEnterTreasureDupl>()
        .Method<&NetLogicGame::SendQuitTreasureDupl>()
        .Method<&NetLogicGame::SendReqFindTreasure>()
        .Method<&NetLogicGame::SendReqFindTreasureCancel>()
        .Method<&NetLogicGame::SendReqFindTreasureCollect>()
        .Method<&NetLogicGame::SendReqTreasureAddTime>()
        .Method<&NetLogicGame::SendQueryMonsterByPosition>();
}

}  // namespace Orvex
