#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <set>
#include <string>

#include "client/config/ConfigGetters.h"
#include "client/net/records/Progression.h"
#include "engine/core/World.h"

namespace Orvex {

struct MsgData_sHuoYueDu;
struct MsgData_sHuoYueDuFinish;
struct MsgData_sHuoYueReward;
struct MsgData_sInterServiceContValue;

/// What GE_CC_PlayerTitleUpdate tells of.
enum class TitleEnum : int { info = 1, levelUp, constValue, huoyueInfo, huoyueFinish, huoyueReward };

/// The role's official rank, and the vitality that the day's tasks bring and the rank takes.
class TitleMgr final : public engine::WorldModule {
public:
    static TitleMgr& Instance() { return engine::World::Current().Module<TitleMgr>(); }

    explicit TitleMgr(engine::World&);
    TitleMgr(const TitleMgr&) = delete;

    MsgData_sGuanZhiInfo info;                     // the rank and the vitality in it
    int32_t SendType = 0;                          // of the last level-up that was asked for
    int32_t SendStartVital = 0, SendEndVital = 0;  // what the last one put into the rank
    int64_t curContValue = 0;                      // vitality that can be spent
    int64_t Power = 0;
    std::map<int32_t, int32_t> vitalityList;  // how often each task was done
    std::set<int32_t> rewardList;             // that were taken

    static void Send_CS_ContValue();
    static void Send_CS_GuanZhiInfo();
    /// 1 adds vitality to the rank, 2 rises to the next.
    void Send_CS_GuanZhiLevelUp(int type);
    static void Send_CS_HuoYueReward(int id);

    ConfigRow GetTitleTable(int id) { return m_CacheTitleFunc.Raw(id); }
    /// The rank's name; `colored` as a panel's text shows it.
    std::string GetCurLordText(int id, bool colored);
    int GetCurVitalityCount(int id) const;
    bool IsRewardGet(int id) const { return rewardList.contains(id); }

    static void Describe(engine::TypeBuilder<TitleMgr>& type);

private:
    void OnInfo(const std::shared_ptr<MsgData_sGuanZhiInfo>& rank);
    void OnLevelUp(const std::shared_ptr<MsgData_sGuanZhiLevelUp>& up);
    void OnContValue(const std::shared_ptr<MsgData_sInterServiceContValue>& value);
    void OnVitality(const std::shared_ptr<MsgData_sHuoYueDu>& day);
    void OnTaskDone(const std::shared_ptr<MsgData_sHuoYueDuFinish>& task);
    void OnReward(const std::shared_ptr<MsgData_sHuoYueReward>& reward);
    void OnCleanup() { vitalityList.clear(); }

    engine::lua::LuaFunction<GetLuaTable> m_CacheTitleFunc{"ConfigData.TitleConfig.GetGuanZhiCfg"};
};

}  // namespace Orvex
