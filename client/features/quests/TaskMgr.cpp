#include "client/features/quests/TaskMgr.h"

#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/net/records/Activities.h"
#include "client/net/records/Quests.h"

namespace Orvex {

std::shared_ptr<MsgData_sQuestInfo> TaskMgr::GetCurTaskMsg(int32_t id) const {
    auto found = questList.find(id);
    return found == questList.end() ? nullptr : found->second;
}

int32_t TaskMgr::GetCurTypeTaskId(int32_t type) const {
    auto found = curTypeTaskIds.find(type);
    return found != curTypeTaskIds.end() && questList.contains(found->second) ? found->second : 0;
}

void TaskMgr::OnDungeonActivyChange(int32_t resetNum) {
    constexpr int32_t magicKeyTrial = 93;
    auto activity = dailyActivyList.find(magicKeyTrial);
    if (activity == dailyActivyList.end()) return;
    if (resetNum < 1)
        dailyActivyList.erase(activity);
    else
        activity->second->count = resetNum;
    CoreEntry::gEventMgr()->TriggerEvent(GE_CC_DailyActivyTaskUpdate, EventParameter::Get());
}

}  // namespace Orvex
