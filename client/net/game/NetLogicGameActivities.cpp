/*
 * Sends the requests for the dominate route, the personal boss and mail, and handles the answers
 * that need more than a log line and an event. Requests go from a script through the hub's methods
 * to Send or SendEmpty. Answers come from the handler table with their row, through which they
 * log, raise the event and read the record. Some also report the player's progress, and the order
 * of event and report depends on where the reported numbers come from. Handle has already refused
 * null messages by the time these handlers run.
 */
#include "client/config/ConfigDataMgr.h"
#include "client/core/LogMgr.h"
#include "client/features/quests/DungeonData.h"
#include "client/net/game/HandlerTable.h"
#include "client/net/game/NetLogicGame.h"
#include "client/net/game/Request.h"
#include "client/net/game/RoleReport.h"
#include "client/net/records/Appearance.h"
#include "client/net/records/Chat.h"
#include "client/net/records/Dungeons.h"
#include "client/net/records/StageDungeons.h"
#include "client/platform/EventLoggerMgr.h"
#include "engine/core/Describe.h"

/// Activities, mail and appearance.
namespace Orvex {

namespace {

// Level_Begin and Level_Complete must get the same name to belong together, hence one constant for
// both handlers.
const std::string expDungeon = "ExpDungeon";

// A request with a list of ids, one record each.
template <class Request>
void SendIds(const std::vector<int64_t>& ids) {
    // Request needs a list called items, whose entries have an id, and a count.
    Request request;
    for (int64_t id : ids) request.items.emplace_back().id = id;
    // The count has to agree with the list: three ids make three items and a count of 3. An empty
    // list is still sent, with count 0.
    request.count = static_cast<uint32_t>(ids.size());
    Send(request);
}

}  // namespace

void NetLogicGame::SendReqDominateRoute() { SendEmpty(NetMsgDef::C_DominateRoute, "SendReqDominateRoute"); }
void NetLogicGame::SendReqDominateRouteChallenge(int32_t id) {
    // The arguments serve twice: they fill the record and take the places {0}, {1} in the log
    // line.
    Send<MsgData_cDominateRouteChallenge>("SendReqDominateRouteChallenge : id:{0}", id);
}
void NetLogicGame::SendReqDominateRouteQuit() { SendEmpty(NetMsgDef::C_DominateRouteQuit, "SendReqDominateRouteQuit"); }
void NetLogicGame::SendReqDominateRouteRequestReward(int32_t id) {
    Send<MsgData_cDominateRouteRequestReward>("SendReqDominateRouteRequestReward : id:{0}", id);
}
void NetLogicGame::SendReqDominateRouteWipe(int32_t id, int32_t num) {
    Send<MsgData_cDominateRouteWipe>("SendReqDominateRouteWipe : id:{0} num:{1}", id, num);
}

void NetLogicGame::SendReqEnterPersonalBoss(int32_t id) {
    Send<MsgData_cEnterPersonalBoss>("SendReqEnterPersonalBoss : id:{0}", id);
}
void NetLogicGame::SendReqQuitPersonalBoss() { SendEmpty(NetMsgDef::C_QuitPersonalBoss, "SendReqQuitPersonalBoss"); }
void NetLogicGame::SendReqPersonBossOneKeySweep() {
    SendEmpty(NetMsgDef::C_PersonBossOneKeySweep, "SendReqPersonBossOneKeySweep");
}
/// The server takes it as the wish to leave, too.
void NetLogicGame::SendReqPersonalBossLoading() {
    // The same message id as in SendReqQuitPersonalBoss; just the log line tells the two apart.
    SendEmpty(NetMsgDef::C_QuitPersonalBoss, "SendReqPersonalBossLoading");
}

void NetLogicGame::SendReqGetMailList() { SendEmpty(NetMsgDef::C_GetMailList, "SendReqGetMailList"); }
void NetLogicGame::SendReqOpenMail(int64_t id) { Send<MsgData_cOpenMail>("SendReqOpenMail id:{0}", id); }
void NetLogicGame::SendReqGetMailItem(const std::vector<int64_t>& ids) {
    // Logged here because SendIds writes no line of its own.
    LogMgr::Log("SendReqGetMailItem count : {0}", ids.size());
    SendIds<MsgData_cGetMailItem>(ids);
}
void NetLogicGame::SendReqDelMail(const std::vector<int64_t>& ids) {
    LogMgr::Log("SendReqDelMail");
    SendIds<MsgData_cDelMail>(ids);
}

void handlers::OnWaterDungeonEnterResult(const MessageHandler& row, const MsgDataPtr& message) {
    // The event goes first, so that whatever its listeners change in ExpFuBenDataMgr is in the
    // report below.
    row.Pass(message);
    // A result other than 0 is a refusal: listeners have heard of it, but no level begins and
    // nothing is reported.
    if (row.Read<MsgData_sWaterDungeonEnterResult>(message).result != 0) return;
    EventLoggerMgr::Instance().Level_Begin(expDungeon);
    const ConfigRow tries = ConfigDataMgr::Instance().Consts().GetLuaTable("jingyanfubencishu");
    // Without the config row only the report is dropped; the level has begun already.
    if (!tries) return;
    // The total is the configured number of tries plus those bought: with val1 at 2 and a buyCount
    // of 1 it reports 3.
    const WaterDungeonInfo& info = ExpFuBenDataMgr::Instance().Info;
    ReportRole(expDungeon, "WaterDungeon_Challage",
               engine::Format(";  totalCount:{0};  usedCount:{1};   consumeCount:{2};  sweepCount{3}",
                              tries.Get<int>("val1") + info.buyCount, info.time, info.wave, info.sweepCount));
}

void handlers::OnWaterDungeonExitResult(const MessageHandler& row, const MsgDataPtr& message) {
    row.Pass(message);
    // A refused exit leaves the level open, so a later successful one can still complete it.
    if (row.Read<MsgData_sWaterDungeonExitResult>(message).result == 0)
        EventLoggerMgr::Instance().Level_Complete(expDungeon);
}

void handlers::OnMagicWeaponLevelUp(const MessageHandler& row, const MsgDataPtr& message) {
    // Reading first means that a wrong record throws before anything is reported or raised. The
    // report may precede the event here, as its numbers come from the message and not from data
    // that listeners update.
    auto& weapon = row.Read<MsgData_sMagicWeaponLevelUp>(message);
    if (weapon.result == 0)
        ReportRole("Shenbing", "Shenbing_Level",
                   engine::Format(";  progress:{0};  star:{1}", weapon.proficiency, weapon.lvlProficiency));
    row.Pass(message);
}

void handlers::OnPiFengLevelUp(const MessageHandler& row, const MsgDataPtr& message) {
    // Works like OnMagicWeaponLevelUp: a failed attempt isn't reported, yet its event is raised so
    // that listeners learn the result.
    auto& cape = row.Read<MsgData_sPiFengLevelUp>(message);
    if (cape.result == 0)
        ReportRole("Shengdun", "Shengdun_Level",
                   engine::Format(";  ShengdunLevel:{0};  Wish:{1};  Star:{2}", cape.level, cape.wish, cape.star));
    row.Pass(message);
}

/// Its listeners keep the parameter.
void handlers::OnUSE_ATTR_DAN(const MessageHandler& row, const MsgDataPtr& message) {
    // Raises by itself instead of through Pass, because the parameter needs changes first; the
    // row's log line is therefore not written. The message travels both as the record and as
    // objParameter.
    EventParameterPtr parameter = EventParameter::Get(message);
    parameter->objParameter = message;
    // Must be set before Raise. Otherwise the parameter could be recycled after the event while
    // listeners still hold it.
    parameter->autoRecycle = false;
    row.Raise(parameter);
}

void NetLogicGame::DescribeActivities(engine::TypeBuilder<NetLogicGame>& type) {
    // Scripts find a request by this list, so a new one has to be added here as well as in the
    // class. The handlers above are found through the table instead.
    type.Method<&NetLogicGame::SendReqDominateRoute>()
        .Method<&NetLogicGame::SendReqDominateRouteChallenge>()
        .Method<&NetLogicGame::SendReqDominateRouteQuit>()
        .Method<&NetLogicGame::SendReqDominateRouteRequestReward>()
        .Method<&NetLogicGame::SendReqDominateRouteWipe>()
        .Method<&NetLogicGame::SendReqEnterPersonalBoss>()
        .Method<&NetLogicGame::SendReqQuitPersonalBoss>()
        .Method<&NetLogicGame::SendReqPersonBossOneKeySweep>()
        .Method<&NetLogicGame::SendReqPersonalBossLoading>()
        .Method<&NetLogicGame::SendReqGetMailList>()
        .Method<&NetLogicGame::SendReqOpenMail>()
        .Method<&NetLogicGame::SendReqGetMailItem>()
        .Method<&NetLogicGame::SendReqDelMail>();
}

}  // namespace Orvex
