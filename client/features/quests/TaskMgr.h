#pragma once

#include <cstdint>
#include <map>
#include <memory>

#include "client/core/GameEvent.h"
#include "engine/core/World.h"
#include "engine/core/WorldValue.h"
#include "engine/math/Math.h"

namespace Orvex {

class EventParameter;
struct MsgData_sDailyActivyItem;
struct MsgData_sQuestInfo;

/// What kind of task it is.
enum class OtherTaskType : int32_t {
    none,
    Quest,
    Daily,
    Against,
    TongJi,  // a bounty
    Guild,
    DailyActivyTask,
    Branch,
    Lvup,
    Transform,
    End
};

/// A task that another feature keeps.
struct OtherTaskData {
    int32_t type = 0, id = 0, state = 0;
};

/// The role's quests.
class TaskMgr final : public engine::WorldModule {
public:
    static TaskMgr& Instance() { return engine::World::Current().Module<TaskMgr>(); }

    explicit TaskMgr(engine::World&);
    TaskMgr(const TaskMgr&) = delete;

    /// The kind of task that the player runs for; 0 for none.
    inline static engine::WorldValue<int32_t> RunTaskType;
    /// The player is on the way to a task.
    inline static engine::WorldValue<bool> bRunAndTasking;

    std::map<int32_t, std::shared_ptr<MsgData_sQuestInfo>> questList;              // by quest
    std::map<int32_t, int32_t> curTypeTaskIds;                                     // the current quest by type
    std::map<int32_t, OtherTaskData> otherQuestList;                               // one by type
    int32_t curTaskMainId = 0;                                                     // the main quest's row
    std::map<int32_t, std::shared_ptr<MsgData_sDailyActivyItem>> dailyActivyList;  // shown among the missions

    /// To a place beside that one; map 0 is the current one. Whoever waits to be put elsewhere only stops.
    static void MoveToPos(engine::Vec3 end, int32_t mapId);
    /// The player bends down for what it gathers.
    static void PlayCollectAnimation();

    engine::Vec3 goPos{0};  // where the running task leads
    int32_t goMapId = 0;    // on that map; 0: the current one

    std::shared_ptr<MsgData_sQuestInfo> GetCurTaskMsg(int32_t id) const;
    int32_t GetCurTaskMainID() const { return curTaskMainId; }
    /// 0 when the role has no such quest.
    int32_t GetCurTypeTaskId(int32_t type) const;
    /// The monster that the running task wants killed; 0 without one.
    int32_t GetCurTargetMonsterId() const;
    static int32_t GetLayer(int32_t flag) { return flag >> 16; }

    // The main quests that are handed in with that NPC. In state 2 one can be.

    /// The highest state among them; 0 without any.
    int32_t CheckNpcWithTaskState(int32_t npcId) const;
    /// The first in that state; 0 without one.
    int32_t CheckNpcWithTaskId(int32_t npcId, int32_t state) const;
    /// The magic keys' trial was reset and can be entered so many times more.
    void OnDungeonActivyChange(int32_t resetNum);

private:
    /// The server lets the player gather a thing or pass a portal, or says what is missing.
    void OnStructDefResult(GameEvent ge, EventParameter* parameter);
};

}  // namespace Orvex
