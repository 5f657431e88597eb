#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>

#include "client/config/ConfigGetters.h"
#include "client/core/EventParameter.h"
#include "client/core/GameEvent.h"
#include "engine/core/World.h"

namespace Orvex {

struct MsgData_sDailyActivyItem;

/// The day's activities as the server has listed them, and how often each can still be entered.
class DailyMsgMgr final : public engine::WorldModule {
public:
    using Items = std::map<int32_t, std::shared_ptr<MsgData_sDailyActivyItem>>;  // by activity

    static DailyMsgMgr& Instance() { return engine::World::Current().Module<DailyMsgMgr>(); }

    explicit DailyMsgMgr(engine::World&);
    DailyMsgMgr(const DailyMsgMgr&) = delete;

    Items list;
    Items dailyTaskList;                                    // those that are shown among the missions
    std::map<int32_t, std::map<int32_t, int32_t>> listNum;  // how many are shown, by type and kind of icon

    std::shared_ptr<MsgData_sDailyActivyItem> GetActivyData(int32_t cfgId) const;
    ConfigRow GetDailyConfig(int32_t id) { return m_CacheDailyActivyFunc.Raw(id); }
    static ConfigRow GetExpConfig(int32_t level);
    /// How often the player can still enter it today.
    int32_t GetLessDailyNum(int32_t id);
    /// The experience as a share of what the role's level needs: "0.50".
    std::string GetLevelUpValue(float exp);
    int32_t GetActiveNum(int32_t typeIdx, int32_t iconTypeIdx) const;

    static void Describe(engine::TypeBuilder<DailyMsgMgr>& type);

private:
    void OnDailyActivy(GameEvent, EventParameter* parameter);
    void OnCleanup(GameEvent, EventParameter*);
    void Add(const MsgData_sDailyActivyItem& item);
    /// Of a task that is done in layers.
    static int32_t LayersLeft(int32_t most, int32_t taskType);

    engine::lua::LuaFunction<GetLuaTable> m_CacheDailyActivyFunc{"ConfigData.DailyConfig.GetDailyCfg"};
};

}  // namespace Orvex
