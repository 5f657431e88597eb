#pragma once

#include <memory>
#include <vector>

#include "client/features/quests/Countdown.h"
#include "client/net/records/Activities.h"
#include "engine/core/World.h"

namespace Orvex {

/// What GE_CC_TongJiUpdate tells.
enum class TongJiEnum : int32_t {
    info = 1,
    diffRefresh,
    accept,
    noticeReward,
    getReward,
    giveup,
    listRefresh,
    timeReset,
    getBoxReward
};

/// The role's bounties: one order at a time, drawn anew once its pause is over. A logout clears nothing: the next
/// role's state takes its place.
class TongJiMgr final : public engine::WorldModule {
public:
    static TongJiMgr& Instance() { return engine::World::Current().Module<TongJiMgr>(); }

    explicit TongJiMgr(engine::World&);
    TongJiMgr(const TongJiMgr&) = delete;

    std::shared_ptr<MsgData_sTongJiInfo> info;  // none before the server has sent it
    std::vector<int32_t> boxIds;                // the opened ones
    int32_t leftTime = 900;                     // seconds until another order can be drawn, at `NowTime`
    Countdown::Time NowTime = Countdown::Now();
    int32_t curGetBoxId = 0;  // the box that was asked for last

    int32_t GetCurLeftTime() const { return Countdown::LeftRounded(leftTime, NowTime); }
    bool IsHaveBoxId(int32_t boxId) const;

    static void Send_CS_TongJiRefresh(int32_t type, int32_t autoBuy);
    void Send_CS_AcceptTongJi(int32_t id);
    static void Send_CS_GetTongJiReward(int32_t id, int32_t type);
    static void Send_CS_GiveUpTongJi(int32_t id);
    void Send_CS_GetTongJiBox(int32_t level);
    /// Buys the pause off.
    static void Send_CS_RefreshState();

    static void Describe(engine::TypeBuilder<TongJiMgr>& type);

private:
    void OnTongJiInfo(const std::shared_ptr<MsgData_sTongJiInfo>& sent);
    // Nothing before the state that they change.
    void OnTongJiLvlRefreshResult(const MsgData_sTongJiLvlRefreshResult& result);
    void OnAcceptTongJiResult();
    void OnFinishTongJi(const MsgData_sFinishTongJi& finished);
    void OnGetTongJiReward(const MsgData_sGetTongJiReward& reward);
    void OnGiveupTongJiResult(const MsgData_sGiveupTongJiResult& result);
    void OnRefreshTongJiList(const MsgData_sRefreshTongJiList& drawn);
    void OnGetTongJiBoxResult(const MsgData_sGetTongJiBoxResult& result);
    void OnTongJiRefreshState(const MsgData_sTongJiRefreshState& result);
    /// Tells the panels, and the list of quests.
    void SendMsg(TongJiEnum code);
    void Report(std::string_view head, std::string_view values) const;
};

}  // namespace Orvex
