/*
 * Keeps the role's rank, its points and the day's tasks and rewards, and reports their changes.
 * Each server message handled here updates the state where needed and then goes out through Tell
 * under one common event, whose number says what has changed. Rank-ups depend on the order of
 * calls: the request stores its kind in SendType, and the reply is worked out from that.
 */
#include "client/features/player/TitleMgr.h"

#include "client/core/tools/UiUtil.h"
#include "client/net/game/Hear.h"
#include "client/net/game/Request.h"
#include "client/net/records/Activities.h"
#include "engine/core/Describe.h"
#include "engine/text/Format.h"

namespace Orvex {

namespace {

// All the news share one event, so listeners must look at intParameter before they read the
// message as a certain type.
void Tell(TitleEnum what, const std::shared_ptr<MsgData>& message) {
    EventParameterPtr parameter = EventParameter::Get(message);
    parameter->intParameter = static_cast<int32_t>(what);
    Raise(GE_CC_PlayerTitleUpdate, parameter);
}

}  // namespace

TitleMgr::TitleMgr(engine::World&) {
    Hear<&TitleMgr::OnCleanup>(GE_CLEANUP_USER_DATA, this);
    Hear<&TitleMgr::OnInfo>(GE_SC_GuanZhiInfo, this);
    Hear<&TitleMgr::OnLevelUp>(GE_SC_GuanZhiLevelUp, this);
    Hear<&TitleMgr::OnContValue>(GE_SC_InterServiceContValue, this);
    Hear<&TitleMgr::OnVitality>(GE_SC_HuoYueDu, this);
    Hear<&TitleMgr::OnTaskDone>(GE_SC_HuoYueDuFinish, this);
    Hear<&TitleMgr::OnReward>(GE_SC_HuoYueReward, this);
}

// Copies the record, so that OnLevelUp can change `info` later without altering the message that
// listeners share.
void TitleMgr::OnInfo(const std::shared_ptr<MsgData_sGuanZhiInfo>& rank) {
    info = *rank;
    Tell(TitleEnum::info, rank);
}

// What `val` means depends on SendType: after a promotion it is the price in points, after adding
// it is the new progress. A failed reply changes nothing but is still passed on.
void TitleMgr::OnLevelUp(const std::shared_ptr<MsgData_sGuanZhiLevelUp>& up) {
    constexpr int add = 1, promote = 2;
    if (up->result == 0 && SendType == promote) {
        curContValue -= up->val;
        // The next rank is looked up from the present one, and progress starts again from 0.
        info.id = GetTitleTable(info.id).Get<int>("next_id");
        info.val = SendStartVital = SendEndVital = 0;
    } else if (up->result == 0 && SendType == add) {
        // Takes off only what was added: with 100 points, progress 30 before and 50 now, 100 + 30
        // - 50 leaves 80. This must come before `info.val` is overwritten. The wide type keeps the
        // difference from overflowing.
        curContValue += int64_t{info.val} - up->val;
        // Start and end hold the step just made, 30 and 50 in that example.
        SendStartVital = info.val;
        info.val = SendEndVital = up->val;
    }
    Tell(TitleEnum::levelUp, up);
}

// Only passed on; curContValue isn't changed by it.
void TitleMgr::OnContValue(const std::shared_ptr<MsgData_sInterServiceContValue>& value) {
    Tell(TitleEnum::constValue, value);
}

// The message holds the whole day, so both lists are emptied first and old tasks or rewards don't
// linger.
void TitleMgr::OnVitality(const std::shared_ptr<MsgData_sHuoYueDu>& day) {
    vitalityList.clear();
    for (const MsgData_sHuoYueDuTaskVo& task : day->list) vitalityList[task.id] = task.num;
    rewardList.clear();
    for (const MsgData_sHuoYueDuRewardVo& reward : day->rewardList) rewardList.insert(reward.id);
    curContValue = day->vitality;
    Tell(TitleEnum::huoyueInfo, day);
}

// The task's count replaces the old one, while its points are added to those at hand.
void TitleMgr::OnTaskDone(const std::shared_ptr<MsgData_sHuoYueDuFinish>& task) {
    vitalityList[task->id] = task->num;
    curContValue += task->vitality;
    Tell(TitleEnum::huoyueFinish, task);
}

// A refused reward isn't marked as taken, but listeners still hear of the refusal.
void TitleMgr::OnReward(const std::shared_ptr<MsgData_sHuoYueReward>& reward) {
    if (reward->result == 0) rewardList.insert(reward->id);
    Tell(TitleEnum::huoyueReward, reward);
}

void TitleMgr::Send_CS_ContValue() { Send<MsgData_cInterServiceContValue>(""); }
void TitleMgr::Send_CS_GuanZhiInfo() { Send<MsgData_cGuanZhiInfo>(""); }
void TitleMgr::Send_CS_GuanZhiLevelUp(int type) {
    // Stored before sending, as OnLevelUp tells the two kinds of reply apart by it alone.
    SendType = type;
    Send<MsgData_cGuanZhiLevelUp>("", type);
}
void TitleMgr::Send_CS_HuoYueReward(int id) { Send<MsgData_cHuoYueReward>("", id); }

// The brackets come only with the colour. An empty name is returned as it is, so that no empty
// pair of brackets is shown.
std::string TitleMgr::GetCurLordText(int id, bool colored) {
    const ConfigRow row = GetTitleTable(id);
    auto name = row.Get<std::string>("title_name");
    if (!colored || name.empty()) return name;
    return engine::Format("<color=#{0}>[{1}]</color>", UiUtil::GetQualitycolor(row.Get<int>("quality")), name);
}

// A task that the server hasn't listed counts as 0 and isn't added.
int TitleMgr::GetCurVitalityCount(int id) const {
    auto found = vitalityList.find(id);
    return found == vitalityList.end() ? 0 : found->second;
}

void TitleMgr::Describe(engine::TypeBuilder<TitleMgr>& type) {
    type.Property<&TitleMgr::Instance>()
        .Property<&TitleMgr::info>()
        .Property<&TitleMgr::SendType>()
        .Property<&TitleMgr::SendStartVital>()
        .Property<&TitleMgr::SendEndVital>()
        .Property<&TitleMgr::curContValue>()
        .Property<&TitleMgr::Power>()
        .Property<&TitleMgr::vitalityList>()
        .Property<&TitleMgr::rewardList>()
        .Method<&TitleMgr::Send_CS_ContValue>()
        .Method<&TitleMgr::Send_CS_GuanZhiInfo>()
        .Method<&TitleMgr::Send_CS_GuanZhiLevelUp>()
        .Method<&TitleMgr::Send_CS_HuoYueReward>()
        .Method<&TitleMgr::GetTitleTable>()
        .Method<&TitleMgr::GetCurLordText, false>()
        .Method<&TitleMgr::GetCurVitalityCount>()
        .Method<&TitleMgr::IsRewardGet>();
}

}  // namespace Orvex
