#include "client/features/quests/TaskMgr.h"

#include <algorithm>

#include "client/actors/MainPlayer.h"
#include "client/actors/autofight/AutoFightAIMgr.h"
#include "client/actors/pathfinding/AutoPathFindMgr.h"
#include "client/actors/pathfinding/CrossScenePathFinder.h"
#include "client/actors/spawn/CCollectionObject.h"
#include "client/actors/spawn/EntityMgr.h"
#include "client/actors/spawn/MoveMsgHub.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/LocalizeDocument.h"
#include "client/config/MapDataConfig.h"
#include "client/config/TableConfigs.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/core/ParseNumber.h"
#include "client/net/records/Activities.h"
#include "client/net/records/Quests.h"
#include "client/net/records/Scene.h"
#include "client/ui/panels/UITips.h"
#include "client/world/MapMgr.h"

namespace Orvex {

namespace {

bool EndsWith(int32_t quest, int32_t npcId) {
    return ConfigDataMgr::Instance().Task().GetMainConfig(quest).Get<int32_t>("finishNpc") == npcId;
}

}  // namespace

TaskMgr::TaskMgr(engine::World&) {
    CoreEntry::gEventMgr()->AddListener(GE_SC_STRUCT_DEFResult, EventFunction::Of<&TaskMgr::OnStructDefResult>(this),
                                        true);
}

std::shared_ptr<MsgData_sQuestInfo> TaskMgr::GetCurTaskMsg(int32_t id) const {
    auto found = questList.find(id);
    return found == questList.end() ? nullptr : found->second;
}

int32_t TaskMgr::GetCurTypeTaskId(int32_t type) const {
    auto found = curTypeTaskIds.find(type);
    return found != curTypeTaskIds.end() && questList.contains(found->second) ? found->second : 0;
}

int32_t TaskMgr::GetCurTargetMonsterId() const {
    using enum OtherTaskType;
    constexpr int32_t underWay = 1;
    constexpr int32_t killing[] = {2, 3, 10, 13};
    const auto type = static_cast<OtherTaskType>(int32_t{RunTaskType});
    if (type <= none || type >= End) return 0;
    TaskDataConfig& tasks = ConfigDataMgr::Instance().Task();
    if (type == TongJi || type == Lvup) {
        auto other = otherQuestList.find(RunTaskType);
        if (other == otherQuestList.end()) return 0;
        if (type == Lvup) return other->second.id;
        return other->second.state == underWay ? tasks.GetTongjiConfig(other->second.id).Get<int32_t>("monster_id") : 0;
    }
    const int32_t quest = GetCurTypeTaskId(RunTaskType);
    if (quest == 0) return 0;
    ConfigRow row;
    switch (type) {
        case Quest:
            row = tasks.GetMainConfig(quest);
            if (GetCurTaskMsg(quest)->state != underWay || !std::ranges::count(killing, row.Get<int32_t>("kind")))
                return 0;
            break;
        case Daily:
            row = tasks.GetDailyConfig(quest);
            break;
        case Against:
            row = tasks.GetAgainstConfig(quest);
            break;
        case Guild:
            row = tasks.GetGuildConfig(quest);
            break;
        case Transform:
            row = tasks.GetTransformConfig(quest);
            break;
        default:
            return 0;
    }
    const auto goals = row.Get<std::string>("questGoals");
    return ParseNumber<int32_t>(goals.substr(0, goals.find(','))).value_or(0);
}

int32_t TaskMgr::CheckNpcWithTaskState(int32_t npcId) const {
    int32_t highest = 0;
    for (auto& [id, quest] : questList)
        if (quest->state > highest && EndsWith(id, npcId)) highest = quest->state;
    return highest;
}

int32_t TaskMgr::CheckNpcWithTaskId(int32_t npcId, int32_t state) const {
    for (auto& [id, quest] : questList)
        if (quest->state == state && EndsWith(id, npcId)) return id;
    return 0;
}

void TaskMgr::MoveToPos(engine::Vec3 end, int32_t mapId) {
    CPlayerObject* player = MainPlayer();
    if (!player) return;
    if (MoveMsgHub::bFly) return player->StopMove(true);
    if (end == engine::Vec3(0)) return LogMgr::LogError("坐标为空");
    CoreEntry::gAutoAIMgr()->SetAutoFight(false);
    player->StopMove(true);
    const engine::Vec3 beside = AutoPathFindMgr::GetNearPoint(player->GetPosition(), end, 1);
    CrossScenePathFinder::Instance().StartPathFinder(mapId ? mapId : MapMgr::Instance().EnterMapId, beside, true);
    player->ReqRideHorse();
}

void TaskMgr::PlayCollectAnimation() {
    if (CPlayerObject* player = MainPlayer()) player->RequestChangeState(AS_COLLECT);
}

void TaskMgr::OnDungeonActivyChange(int32_t resetNum) {
    constexpr int32_t magicKeyTrial = 93;
    auto activity = dailyActivyList.find(magicKeyTrial);
    if (activity == dailyActivyList.end()) return;
    if (resetNum < 1)
        dailyActivyList.erase(activity);
    else
        activity->second->count = resetNum;
    Raise(GE_CC_DailyActivyTaskUpdate, EventParameter::Get());
}

void TaskMgr::OnStructDefResult(GameEvent, EventParameter* parameter) {
    enum Result { Done = 0, LevelTooLow = -2, PeakLevelTooLow = -3 };
    auto* message = parameter ? parameter->Message<MsgData_sStructDefResult>() : nullptr;
    if (!message) return;
    auto things = CoreEntry::gEntityMgr();
    if (message->result == Done) {
        auto* thing = dynamic_cast<CCollectionObject*>(things->GetCollectionByServerID(message->cID));
        if (!thing) return;
        thing->Collect();
        LogMgr::Log("采集完成...");
    }
    auto tell = [portal = things->GetPortalByServerID(message->cID)](int text, const char* column) {
        if (!portal) return;
        ConfigRow row = ConfigDataMgr::Instance().Map().GetPortalConfig(portal->m_ConfigID);
        UITips::ShowTips(LocalizeDocument::GetDoc(text, std::to_string(row.Get<int>(column))));
    };
    if (message->result == LevelTooLow) tell(1304, "limitLv");
    if (message->result == PeakLevelTooLow) tell(1305, "dianfengLv");
}

}  // namespace Orvex
