/*
 * Keeps the client's copy of the role's current order and passes the server's answers on to the
 * panels and the list of quests. A full state message replaces `info`; the other handlers patch
 * that same object and then call SendMsg, which raises the events. The requests leave `info`
 * alone: a change shows only once the server has answered. The patching handlers return early
 * while `info` is empty, so the full state has to arrive first.
 */
#include "client/features/quests/TongJiMgr.h"

#include <algorithm>

#include "client/actors/autofight/AutoFightAIMgr.h"
#include "client/actors/entity/CPlayerObject.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/LocalizeDocument.h"
#include "client/core/LogMgr.h"
#include "client/features/quests/TaskMgr.h"
#include "client/net/game/Hear.h"
#include "client/net/game/Request.h"
#include "client/net/game/RoleReport.h"
#include "client/ui/panels/UITips.h"
#include "engine/core/Describe.h"
#include "engine/text/Format.h"

namespace Orvex {

namespace {

// The values that the handlers here write to `info->state`. SendMsg hands them on to the list of
// quests as plain numbers, so their order matters outside too.
enum State : int32_t { None, Accepted, Finished };

}  // namespace

TongJiMgr::TongJiMgr(engine::World&) {
    Hear<&TongJiMgr::OnTongJiInfo>(GE_SC_TongJiInfo, this);
    Hear<&TongJiMgr::OnTongJiLvlRefreshResult>(GE_SC_TongJiLvlRefreshResult, this);
    Hear<&TongJiMgr::OnAcceptTongJiResult>(GE_SC_AcceptTongJiResult, this);
    Hear<&TongJiMgr::OnFinishTongJi>(GE_SC_FinishTongJi, this);
    Hear<&TongJiMgr::OnGetTongJiReward>(GE_SC_GetTongJiReward, this);
    Hear<&TongJiMgr::OnGiveupTongJiResult>(GE_SC_GiveupTongJiResult, this);
    Hear<&TongJiMgr::OnRefreshTongJiList>(GE_SC_RefreshTongJiList, this);
    Hear<&TongJiMgr::OnGetTongJiBoxResult>(GE_SC_GetTongJiBoxResult, this);
    Hear<&TongJiMgr::OnTongJiRefreshState>(GE_SC_TongJiRefreshState, this);
}

bool TongJiMgr::IsHaveBoxId(int32_t boxId) const { return std::ranges::count(boxIds, boxId) > 0; }

void TongJiMgr::Send_CS_TongJiRefresh(int32_t type, int32_t autoBuy) {
    LogMgr::Log("请求通缉");
    Send<MsgData_cTongJiLvlRefresh>("", type, autoBuy);
}
void TongJiMgr::Send_CS_AcceptTongJi(int32_t id) {
    Send<MsgData_cAcceptTongJi>("", id);
    Report("Tongji_Accept", engine::Format(";  ID:{0}", id));
}
void TongJiMgr::Send_CS_GetTongJiReward(int32_t id, int32_t type) { Send<MsgData_cGetTongJiReward>("", id, type); }
void TongJiMgr::Send_CS_GiveUpTongJi(int32_t id) { Send<MsgData_cGiveupTongJi>("", id); }
void TongJiMgr::Send_CS_GetTongJiBox(int32_t level) {
    // OnGetTongJiBoxResult reads only a result from the answer and takes the box from here. A
    // further request before that answer overwrites the id.
    curGetBoxId = level;
    Send<MsgData_cGetTongJiBox>("", level);
}
void TongJiMgr::Send_CS_RefreshState() { Send<MsgData_cTongJiRefreshState>(""); }

void TongJiMgr::Report(std::string_view head, std::string_view values) const {
    constexpr int32_t ordersADay = 19;
    ConfigRow row = ConfigDataMgr::Instance().Consts().GetLuaTable(ordersADay);
    // Without the constants row or the state there are no totals to add, so nothing is reported.
    if (!row || !info) return;
    // The total is the row's `val2` plus the orders bought: 5 and 2 give 7. It is added up in 64
    // bits, so two large counts can't overflow.
    ReportRole("TongjiTask", head,
               engine::Format("{0};  TotalCount:{1};   finishCount:{2}", values,
                              int64_t{row.Get<int32_t>("val2")} + info->buyCount, info->finishCount));
}

void TongJiMgr::SendMsg(TongJiEnum code) {
    constexpr int32_t isShown = 1, isGone = 2;
    constexpr int64_t ordersADay = 5;
    // Both events below use this pointer, so they tell of the same state even if a listener of the
    // first one causes `info` to be replaced.
    const std::shared_ptr<MsgData_sTongJiInfo> told = info;
    EventParameterPtr update = EventParameter::Get(told);
    update->intParameter = static_cast<int32_t>(code);
    update->intParameter1 = told->id;
    RaiseGuarded(GE_CC_TongJiUpdate, update);
    // Opening a box changes neither the order nor the number of finished ones, so the list of
    // quests needn't hear of it.
    if (code == TongJiEnum::getBoxReward) return;
    // The entry stays while finished orders are below the bought ones plus 5. With 1 bought the
    // limit is 6: at 5 finished it is shown, at 6 it is gone.
    EventParameterPtr quest = EventParameter::Get(told->finishCount < told->buyCount + ordersADay ? isShown : isGone);
    quest->objParameter = std::make_shared<OtherTaskData>(
        OtherTaskData{static_cast<int32_t>(OtherTaskType::TongJi), told->id, told->state});
    Raise(GE_CC_OtherQuestIdChange, quest);
}

void TongJiMgr::OnTongJiInfo(const std::shared_ptr<MsgData_sTongJiInfo>& sent) {
    // Shares the message instead of copying it, so what later handlers patch is seen by whoever
    // else holds this object.
    info = sent;
    // `leftTime` counts from `NowTime`, so the two are set together; GetCurLeftTime works from
    // both.
    NowTime = Countdown::Now();
    leftTime = info->coolTime;
    // Built anew, so that boxes of an earlier state or another role drop out. A box that is listed
    // twice is kept once.
    boxIds.clear();
    for (const MsgData_sScoreBoxVO& box : info->boxList)
        if (!IsHaveBoxId(box.boxId)) boxIds.push_back(box.boxId);
    SendMsg(TongJiEnum::info);
}

void TongJiMgr::OnTongJiLvlRefreshResult(const MsgData_sTongJiLvlRefreshResult& result) {
    if (!info || result.result != 0) return;
    info->id = result.id;
    info->Group = result.Group;
    SendMsg(TongJiEnum::diffRefresh);
}

// There is no result to look at: the arrival alone counts as accepted, and the id stays as it was.
void TongJiMgr::OnAcceptTongJiResult() {
    if (!info) return;
    info->state = Accepted;
    SendMsg(TongJiEnum::accept);
}

void TongJiMgr::OnFinishTongJi(const MsgData_sFinishTongJi& finished) {
    if (!info) return;
    info->id = finished.id;
    info->state = Finished;
    // A dungeon's fight has an end of its own.
    if (!CPlayerObject::IsInDungeon()) AutoFightAIMgr::Stop();
    SendMsg(TongJiEnum::noticeReward);
}

void TongJiMgr::OnGetTongJiReward(const MsgData_sGetTongJiReward& reward) {
    if (!info) return;
    if (reward.result == 0) {
        info->state = None;
        SendMsg(TongJiEnum::getReward);
    }
    // Stands outside the check, so a refused reward is reported too, with its result.
    Report("Tongji_Finish", engine::Format(";  result:{0};  ID:{1}", reward.result, reward.id));
}

void TongJiMgr::OnGiveupTongJiResult(const MsgData_sGiveupTongJiResult& result) {
    if (!info || result.result != 0) return;
    // An order that is already finished keeps its state; the listeners are told of the giving up
    // either way.
    if (info->state == Accepted) info->state = None;
    SendMsg(TongJiEnum::giveup);
}

void TongJiMgr::OnRefreshTongJiList(const MsgData_sRefreshTongJiList& drawn) {
    if (!info) return;
    info->Group = drawn.Group;
    info->id = drawn.id;
    // Only the start moves. `leftTime` stays, so the countdown runs again from the length that was
    // set last.
    NowTime = Countdown::Now();
    SendMsg(TongJiEnum::listRefresh);
}

void TongJiMgr::OnGetTongJiBoxResult(const MsgData_sGetTongJiBoxResult& result) {
    if (!info || result.result != 0) return;
    ++info->count;
    // The box goes into the state that travels with the event and into `boxIds`, which IsHaveBoxId
    // searches, so both agree. Each is checked first, as a box may be there already.
    if (std::ranges::count(info->boxList, curGetBoxId, &MsgData_sScoreBoxVO::boxId) == 0)
        info->boxList.emplace_back().boxId = curGetBoxId;
    if (!IsHaveBoxId(curGetBoxId)) boxIds.push_back(curGetBoxId);
    SendMsg(TongJiEnum::getBoxReward);
}

void TongJiMgr::OnTongJiRefreshState(const MsgData_sTongJiRefreshState& result) {
    if (!info || result.result != 0) return;
    // The pause is kept twice, in the state and in `leftTime`; both are cleared so that a reader
    // of either one sees it ended.
    info->coolTime = leftTime = 0;
    NowTime = Countdown::Now();
    SendMsg(TongJiEnum::timeReset);
    UITips::ShowTips(LocalizeDocument::GetDoc(1801));
}

void TongJiMgr::Describe(engine::TypeBuilder<TongJiMgr>& type) {
    type.Property<&TongJiMgr::Instance>()
        .Property<&TongJiMgr::info>()
        .Property<&TongJiMgr::boxIds>()
        .Property<&TongJiMgr::leftTime>()
        .Method<&TongJiMgr::GetCurLeftTime>()
        .Method<&TongJiMgr::IsHaveBoxId>()
        .Method<&TongJiMgr::Send_CS_TongJiRefresh>()
        .Method<&TongJiMgr::Send_CS_AcceptTongJi>()
        .Method<&TongJiMgr::Send_CS_GetTongJiReward>()
        .Method<&TongJiMgr::Send_CS_GiveUpTongJi>()
        .Method<&TongJiMgr::Send_CS_GetTongJiBox>()
        .Method<&TongJiMgr::Send_CS_RefreshState>();
}

}  // namespace Orvex
