/*
 * Sends the requests for the experience dungeon and the secret one, and handles the answers about
 * entering, finishing, leaving and sweeping. The requests are thin: a message id or record type, a
 * log line and the arguments. The handlers for the secret dungeon pass the message on first and
 * then report to the role log, two of them with counts from SecretDuplDataMgr. That order matters,
 * since the counts are brought up to date by the event's listeners. OnEnterDungeonResult reports
 * nothing and adds the record's time to its event.
 */
#include "client/core/LogMgr.h"
#include "client/features/quests/DungeonData.h"
#include "client/net/game/HandlerTable.h"
#include "client/net/game/NetLogicGame.h"
#include "client/net/game/Request.h"
#include "client/net/game/RoleReport.h"
#include "client/net/records/Dungeons.h"
#include "engine/core/Describe.h"

/// Dungeons: the experience dungeon, which the messages call water dungeon, the secret one, and entering any.
namespace Orvex {

// Requests without fields need no record type and go out by message id alone.
void NetLogicGame::SendReqWaterDungeonInfo() { SendEmpty(NetMsgDef::C_WaterDungeonInfo, "SendReqWaterDungeonInfo"); }
void NetLogicGame::SendReqWaterDungeonEnter() { SendEmpty(NetMsgDef::C_WaterDungeonEnter, "SendReqWaterDungeonEnter"); }
void NetLogicGame::SendReqWaterDungeonExit() { SendEmpty(NetMsgDef::C_WaterDungeonExit, "SendReqWaterDungeonExit"); }
void NetLogicGame::SendReqExpFubenCourage(int32_t type) { Send<MsgData_cReqExpFubenCourage>("", type); }

void NetLogicGame::SendReqSimpleSecrectDuplInfo() {
    SendEmpty(NetMsgDef::C_ReqSimpleSecrectDuplInfo, "SendReqReqSimpleSecrectDuplInfo");
}
void NetLogicGame::SendReqEnterSimpleSecrectDupl(int32_t id, int32_t itemId, int32_t enterType) {
    // The arguments are matched by position, both to the record and to the places in the line, so
    // their order must not change on its own.
    Send<MsgData_cReqEnterSimpleSecrectDupl>("SendReqReqEnterSimpleSecrectDupl id:{0} itemId:{1} enterType:{2}", id,
                                             itemId, enterType);
}
void NetLogicGame::SendReqExitSimpleSecrectDupl() {
    SendEmpty(NetMsgDef::C_ReqExitSimpleSecrectDupl, "SendReqReqExitSimpleSecrectDupl");
}
void NetLogicGame::SendReqBuySecrectDuplTili(int32_t type) {
    Send<MsgData_cReqBuySecrectDuplTili>("SendReqBuySecrectDuplTili type:{0}", type);
}
void NetLogicGame::SendReqJiHuoSecrectDupl(int32_t stepid, int32_t id) {
    Send<MsgData_cReqJiHuoSecrectDupl>("SendReqJiHuoSecrectDupl stepid:{0}, id:{1}", stepid, id);
}
void NetLogicGame::SendReqSecretDungeonSweep(int32_t id, int32_t num) {
    // Logged apart from Send, because the line gives num before id while the record takes id
    // before num.
    LogMgr::Log("SendReqSecretDungeonSweep num:{0}, id:{1}", num, id);
    Send<MsgData_cSecretDungeonSweep>("", id, num);
}
void NetLogicGame::SendReqSecretDungeonSweepReward(int32_t id) { Send<MsgData_cSecretDungeonSweepReward>("{0}", id); }

void handlers::OnEnterDungeonResult(const MessageHandler& row, const MsgDataPtr& message) {
    // Put together by hand instead of through Pass, so that listeners can take the time from
    // longParameter without knowing the record. The row's log line isn't written on this path.
    EventParameterPtr parameter = EventParameter::Get(message);
    // Read throws on another record, and the event is then not raised.
    parameter->longParameter = row.Read<MsgData_sEnterDungeonResult>(message).time;
    row.Raise(parameter);
}

// The reports on the secret dungeon follow the events, by which its counts are up to date.

void handlers::onResEnterSimpleSecrectDupl(const MessageHandler& row, const MsgDataPtr& message) {
    // Reported whatever the result, unlike the experience dungeon, where a refusal ends the
    // handler early; the result is part of the text. With result 0, id 3 and counts at 2 the
    // report says result 0, EnterID 3 and count 2.
    row.Pass(message);
    auto& entered = row.Read<MsgData_sResEnterSimpleSecrectDupl>(message);
    ReportRole("SingleSecret", "SingleSecret_Start",
               engine::Format(";  result:{0};  EnterID:{1};  count:{2}", entered.result, entered.id,
                              SecretDuplDataMgr::Instance().counts));
}

void handlers::onSimpleSecrectDuplCom(const MessageHandler& row, const MsgDataPtr& message) {
    // The result comes from the message itself, so this report doesn't depend on what listeners
    // did.
    row.Pass(message);
    ReportRole("SingleSecret", "SingleSecret_End",
               engine::Format(";  result:{0}", row.Read<MsgData_sSimpleSecrectDuplCom>(message).result));
}

void handlers::onResExitSimpleSecrectDupl(const MessageHandler& row, const MsgDataPtr& message) {
    // Nothing is read from the record, so its type is checked only if the row has a log line.
    row.Pass(message);
    ReportRole("SingleSecret", "SingleSecret_Exit");
}

void handlers::onSecretDungeonSweep(const MessageHandler& row, const MsgDataPtr& message) {
    // As on entering, Pass has to stay ahead of the report: counts read earlier would miss what
    // this sweep changed.
    row.Pass(message);
    auto& sweep = row.Read<MsgData_sSecretDungeonSweep>(message);
    ReportRole("SingleSecret", "SingleSecret_Swap",
               engine::Format(";  result:{0};  EnterID:{1};  count{2}", sweep.result, sweep.id,
                              SecretDuplDataMgr::Instance().counts));
}

void NetLogicGame::DescribeDungeons(engine::TypeBuilder<NetLogicGame>& type) {
    // A request missing from this list can be called from C++ but not by its name from scripts.
    type.Method<&NetLogicGame::SendReqWaterDungeonInfo>()
        .Method<&NetLogicGame::SendReqWaterDungeonEnter>()
        .Method<&NetLogicGame::SendReqWaterDungeonExit>()
        .Method<&NetLogicGame::SendReqExpFubenCourage>()
        .Method<&NetLogicGame::SendReqSimpleSecrectDuplInfo>()
        .Method<&NetLogicGame::SendReqEnterSimpleSecrectDupl>()
        .Method<&NetLogicGame::SendReqExitSimpleSecrectDupl>()
        .Method<&NetLogicGame::SendReqBuySecrectDuplTili>()
        .Method<&NetLogicGame::SendReqJiHuoSecrectDupl>()
        .Method<&NetLogicGame::SendReqSecretDungeonSweep>()
        .Method<&NetLogicGame::SendReqSecretDungeonSweepReward>();
}

}  // namespace Orvex
