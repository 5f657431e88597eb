/*
 * Collects the day's activities from the server's messages and works out how many entries the
 * player has left. OnDailyActivy hands the entries to Add, which files them in list, dailyTaskList
 * and the counters of listNum, and then passes the record on with GE_CC_DailyActivy.
 * GetLessDailyNum keeps no count itself but draws on the configuration and on other managers.
 * OnCleanup empties the three containers together, since the counters are only right as long as
 * they match list.
 */
#include "client/net/game/DailyMsgMgr.h"

#include <algorithm>

#include "client/config/ConfigDataMgr.h"
#include "client/config/ObjectDataConfig.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/features/player/PlayerData.h"
#include "client/features/quests/ArenaMgr.h"
#include "client/features/quests/DungeonData.h"
#include "client/features/quests/ResLevelData.h"
#include "client/features/quests/TaskMgr.h"
#include "client/features/quests/TongJiMgr.h"
#include "client/net/game/FubenMsgMgr.h"
#include "client/net/records/Activities.h"
#include "client/net/records/Quests.h"
#include "client/net/records/StageDungeons.h"
#include "engine/core/Describe.h"

namespace Orvex {

DailyMsgMgr::DailyMsgMgr(engine::World&) {
    engine::Ref<EventMgr> events = CoreEntry::gEventMgr();
    events->AddListener(GE_SC_DailyActivy, EventFunction::Of<&DailyMsgMgr::OnDailyActivy>(this), true);
    events->AddListener(GE_CLEANUP_USER_DATA, EventFunction::Of<&DailyMsgMgr::OnCleanup>(this), true);
}

std::shared_ptr<MsgData_sDailyActivyItem> DailyMsgMgr::GetActivyData(int32_t cfgId) const {
    auto found = list.find(cfgId);
    return found == list.end() ? nullptr : found->second;
}

void DailyMsgMgr::OnDailyActivy(GameEvent, EventParameter* parameter) {
    auto* update = parameter ? parameter->Message<MsgData_sDailyActivyList>() : nullptr;
    if (!update) return;
    // The message carries its own count, which may differ from the size of its list; the smaller
    // one bounds the loop. A count of 12 over 10 entries reads 10.
    const size_t count = std::min<size_t>(update->count, update->list.size());
    for (size_t i = 0; i < count; ++i)
        if (update->list[i].id > 0) Add(update->list[i]);
    // Raised once per message, after the entries are stored, even if none of them had a positive
    // id.
    Raise(GE_CC_DailyActivy, EventParameter::Get(parameter->msgParameter));
}

void DailyMsgMgr::Add(const MsgData_sDailyActivyItem& item) {
    // One copy is shared by list and dailyTaskList. A later update puts a new copy in place, so
    // whoever still holds the old pointer keeps the old values.
    auto held = std::make_shared<MsgData_sDailyActivyItem>(item);
    if (const ConfigRow row = GetDailyConfig(item.id)) {
        if (row.Get<int>("ShowInMission") > 0) dailyTaskList[item.id] = held;
        // Counts an activity only the first time it arrives. The test has to run before
        // list[item.id] is set below, or the id would already be there and nothing would be
        // counted.
        if (!list.contains(item.id) && row.Get<int>("hide") != 0)
            ++listNum[row.Get<int>("type")][row.Get<int>("iconTypeIdx")];
    }
    // Also reached without a configuration row: such an activity can be looked up but is missing
    // from the missions and the counters.
    list[item.id] = held;
}

void DailyMsgMgr::OnCleanup(GameEvent, EventParameter*) {
    list.clear();
    dailyTaskList.clear();
    listNum.clear();
}

int32_t DailyMsgMgr::GetActiveNum(int32_t typeIdx, int32_t iconTypeIdx) const {
    // Uses find, as a lookup by operator[] would add empty entries to listNum for types that were
    // merely asked about.
    auto type = listNum.find(typeIdx);
    if (type == listNum.end()) return 0;
    auto icon = type->second.find(iconTypeIdx);
    return icon == type->second.end() ? 0 : icon->second;
}

int32_t DailyMsgMgr::LayersLeft(int32_t most, int32_t taskType) {
    TaskMgr& tasks = TaskMgr::Instance();
    auto quest = tasks.GetCurTaskMsg(tasks.GetCurTypeTaskId(taskType));
    // The current layer still counts as open, hence the 1: with most at 10 and the quest on layer
    // 4, 7 are left. Without a current quest of that type the result is 0.
    return quest ? most - TaskMgr::GetLayer(quest->flag) + 1 : 0;
}

int32_t DailyMsgMgr::GetLessDailyNum(int32_t id) {
    constexpr int32_t dailyTask = 2, againstTask = 3;
    const int32_t most = GetDailyConfig(id).Get<int32_t>("openMaxNum");
    switch (id) {
        case 14: {
            // Bought entries add to the maximum: 5 allowed, 2 bought and 3 finished leave 4. Until
            // the info has arrived, the full maximum is given.
            auto bounty = TongJiMgr::Instance().info;
            return bounty ? most + bounty->buyCount - bounty->finishCount : most;
        }
        case 15:
            return 1;
        case 17: {
            auto arena = ArenaMgr::Instance().MeArenaInfo;
            return arena ? most - arena->ChallengeTimes : most;
        }
        case 39: {
            const WaterDungeonInfo& dungeon = ExpFuBenDataMgr::Instance().Info;
            return most + dungeon.buyCount - dungeon.time;
        }
        case 44:
            return LevelFuBenDataMgr::Instance().enterNum;
        case 88:
            return SecretDuplDataMgr::Instance().counts;
        case 93: {
            auto trial = FubenMsgMgr::Instance().fabaoInfo;
            return trial ? trial->resetNum : 0;
        }
        case 108:
            return LayersLeft(most, dailyTask);
        case 119:
            return LayersLeft(most, againstTask);
        case 131: {
            ResLevelData& levels = ResLevelData::Instance();
            return levels.GetCfgAllNum() - levels.GetAllNum();
        }
        case 215:
            return SecretDuplDataMgr::Instance().tili;
        // An id without a case reads as having no entries left, so a new activity needs its own
        // case here.
        default:
            return 0;
    }
}

ConfigRow DailyMsgMgr::GetExpConfig(int32_t level) { return ConfigDataMgr::Instance().Actor().GetLevelUpConfig(level); }

std::string DailyMsgMgr::GetLevelUpValue(float exp) {
    const auto need = GetExpConfig(PlayerData::Instance().Attr().Level()).Get<float>("exp");
    // Both values must be positive, which also rules out a division by zero. 50 of 200 gives
    // "0.25"; nothing caps the share, so 300 of 200 gives "1.50".
    return engine::Format("{0:0.00}", exp > 0 && need > 0 ? exp / need : 0.0f);
}

void DailyMsgMgr::Describe(engine::TypeBuilder<DailyMsgMgr>& type) {
    type.Property<&DailyMsgMgr::Instance>()
        .Property<&DailyMsgMgr::list>()
        .Property<&DailyMsgMgr::dailyTaskList>()
        .Property<&DailyMsgMgr::listNum>()
        .Method<&DailyMsgMgr::GetActivyData>()
        .Method<&DailyMsgMgr::GetDailyConfig>()
        .Method<&DailyMsgMgr::GetExpConfig>()
        .Method<&DailyMsgMgr::GetLessDailyNum>()
        .Method<&DailyMsgMgr::GetLevelUpValue>()
        .Method<&DailyMsgMgr::GetActiveNum>();
}

}  // namespace Orvex
