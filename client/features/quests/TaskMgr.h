#pragma once

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "client/config/ConfigRow.h"
#include "client/core/GameEvent.h"
#include "engine/core/World.h"
#include "engine/core/WorldValue.h"
#include "engine/lua/Script.h"
#include "engine/math/Math.h"

namespace Orvex {

class EventParameter;
class MsgData;
struct MsgData_sDailyActivyItem;
struct MsgData_sDailyQuestStore;
struct MsgData_sFinishQuestResult;
struct MsgData_sGiveupQuestResult;
struct MsgData_sQueryAdd;
struct MsgData_sQueryQuestResult;
struct MsgData_sQueryUpdate;
struct MsgData_sQuestDele;
struct MsgData_sQuestGoalInfo;
struct MsgData_sQuestInfo;
struct MsgData_sQuestReward;
struct MsgData_sStructDefResult;

/// What kind of task it is.
enum class OtherTaskType : int32_t {
    none,
    Quest,  // the main one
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

    static void Describe(engine::TypeBuilder<OtherTaskData>& type);
};

/// One of the day's activities that are shown among the quests.
struct DailyActivyTaskData {
    int32_t type = static_cast<int32_t>(OtherTaskType::DailyActivyTask);
    int32_t id = 0;
    std::shared_ptr<MsgData_sDailyActivyItem> info;  // as DailyMsgMgr has it
    int32_t index = 0;                               // its place

    static void Describe(engine::TypeBuilder<DailyActivyTaskData>& type);
};

/// The role's quests, as the server has them, and the way to what they ask for.
class TaskMgr final : public engine::WorldModule {
public:
    using Quest = std::shared_ptr<MsgData_sQuestInfo>;
    using Vec3 = engine::Vec3;

    /// What GE_CC_TaskUpdate tells of.
    enum class TaskEnum : int32_t { normal = 1, update, add, accept, giveup, finish, del };
    /// Ends the types of quests.
    static constexpr int32_t EndFlag = static_cast<int32_t>(OtherTaskType::End);

    static TaskMgr& Instance() { return engine::World::Current().Module<TaskMgr>(); }

    /// Asks the server for the quests.
    explicit TaskMgr(engine::World&);
    TaskMgr(const TaskMgr&) = delete;

    // The quests: TaskMgr.cpp.

    std::map<int32_t, Quest> questList;                                    // by quest
    std::map<int32_t, int32_t> curTypeTaskIds;                             // the current quest by type
    int32_t curTaskMainId = 0;                                             // by its row; stays when the role leaves
    std::map<int32_t, std::map<int32_t, int32_t>> npcList;                 // state by main quest, by who takes it back
    std::map<int64_t, std::vector<int32_t>> taskingList;                   // quests by goal
    std::map<int32_t, OtherTaskData> otherQuestList;                       // one by type
    std::map<int32_t, DailyActivyTaskData> dailyActivyList;                // by activity
    std::map<int32_t, std::shared_ptr<MsgData_sQuestReward>> sweepReward;  // what was won last, by item
    double DailyStoreExp = 0;
    bool bFinishFbQuest = false;  // a quest that leads into a dungeon was finished; the scripts clear it
    bool IsWaitDialog = false;    // for the scripts

    static void Send_CS_QueryQuest();
    static void Send_CS_AcceptQuest(int32_t id);
    static void Send_CS_GiveUpQuest(int32_t id);
    /// `multipIndex`: how many times the reward.
    void Send_CS_FinishQuest(int32_t id, int32_t multipIndex, int32_t taskType);
    static void Send_CS_DailySweepFinish(int32_t type);
    static void Send_CS_DailyDraw();
    static void Send_CS_DailyDrawConfirm();
    static void Send_CS_AgainstSweepFinish(int32_t type);
    static void Send_CS_AgainstQuestResult();
    static void Send_CS_GuildQuestSweepFinish(int32_t type);
    // The server gives these by itself.
    static void Send_CS_DailyGetReward() {}
    static void Send_CS_AgainstGetReward() {}

    /// Null when the role has no such quest.
    Quest GetCurTaskMsg(int32_t id) const;
    /// 0 when the role has none of that type.
    int32_t GetCurTypeTaskId(int32_t type) const;
    int32_t GetCurTaskMainID() const { return curTaskMainId; }
    /// The quest's round.
    static int32_t GetLayer(int32_t flag) { return flag >> 16; }
    bool IsHaveExpTask() const;
    /// The highest state among the main quests that are handed in with that NPC, or 2 if one can be; 0 without any.
    int32_t CheckNpcWithTaskState(int32_t npcId) const;
    /// The first of them in that state; 0 without one.
    int32_t CheckNpcWithTaskId(int32_t npcId, int32_t state) const;
    bool bTaskRewardOpen(int32_t type) const;
    void SetTaskRewardFalse(int32_t type);
    /// The magic keys' trial was reset and can be entered so many times more.
    void OnDungeonActivyChange(int32_t lessNum);

    static void OpenDungeon();
    /// Nothing covers the main screen.
    static bool IsNoneOpen();

    // The way to what a quest asks for: TaskRuns.cpp.

    /// The kind of task that the player runs for; 0 for none.
    inline static engine::WorldValue<int32_t> RunTaskType;
    /// The player is on the way to a task.
    inline static engine::WorldValue<bool> bRunAndTasking;
    inline static engine::WorldValue<int32_t> bMainUITasking;  // the type that ChangeToTaskPos had last
    inline static engine::WorldValue<Quest> curMsgData;        // the quest that the player runs for
    inline static engine::WorldValue<bool> bLoadSceneFinish = true;
    // For the scripts.
    inline static engine::WorldValue<bool> bRunAndTaskingPart, isWildTAsk_;
    inline static engine::WorldValue<int32_t> LastClickTaskID = -1;
    inline static engine::WorldValue<bool> UseNewAutoAI = true;

    Vec3 goPos{0};        // where the running task leads
    int32_t goMapId = 0;  // on that map; 0: the current one

    void SetAutoTaskType(Quest msg, int32_t type);
    void ResetAutoTaskType();
    int32_t GetLastRunTaskType() const { return lastRunTaskType; }
    /// The map stays that of the last run.
    void ChangeToTaskPos(Vec3 newPos, Quest cur, int32_t enumType);
    void ChangeToUnTaskPos(Vec3 newPos, int32_t mapId, int32_t enumType);
    void ResetTaskPos();
    Vec3 GetTaskToPos() const { return goPos; }
    int32_t GetTaskToMapID() const { return goMapId; }

    /// The running task's; 0 without one.
    int32_t GetCurAutoTaskState() const;
    /// The monster that the running task wants killed; 0 without one.
    int32_t GetCurTargetMonsterId() const;
    /// Where that is; (0, 0, 0) without one.
    Vec3 GetCurTargetPos() const;
    /// 1: the running main quest leads to somebody to talk to.
    int32_t GetCurTargetState() const;
    /// The dungeon that the main quest leads into; 0 without one.
    int32_t GetCurTaskFbId() const;
    static Vec3 MyPlayPos();
    /// What the player does just now, an ACTOR_STATE.
    static int32_t IsStandState();

    /// To a place beside that one; map 0 is the current one. Whoever waits to be put elsewhere only stops.
    static void MoveToPos(Vec3 end, int32_t mapId);

    /// The quest needs things of that kind.
    void LuaToCSharpWithCollectId(int64_t collectId, int32_t taskId);
    /// What the quest needs first, if there is one in the map; else 0.
    int64_t CheckCollectMsg(int32_t taskId) const;
    static bool CheckCollectInScene(int32_t collectId);
    /// Gathers the nearest thing of that kind.
    static void Send_CS_CollectData(int32_t collectId);
    /// The player bends down for what it gathers.
    static void PlayCollectAnimation();

    // The tables' words for a quest have "%s" where a name belongs, and the number of an NPC after "#". Each other "s"
    // is left out.

    static std::string GetFinishLinkStr(const std::string& finishStr, const std::string& name);
    /// Throws where there is no number.
    static int32_t GetFinishLinkId(const std::string& finishStr);
    static std::string GetUnFinishLink(const std::string& unfinishStr, const std::string& questGoals);
    static std::vector<std::string> GetFinishLinkStrs(const std::string& str);

    static void Describe(engine::TypeBuilder<TaskMgr>& type);

private:
    struct Collect {
        int64_t id;
        std::vector<int32_t> quests;
    };

    void ListenToRuns();
    /// Makes it the current one of its type. Gives the row of a main quest.
    ConfigRow Classify(int32_t quest);
    void IndexGoal(int64_t goal, int32_t quest);
    /// A quest was changed by the server: it can be handed in now.
    static void StopFighting();
    static void Tell(TaskEnum kind, std::shared_ptr<MsgData> record, int32_t quest = 0, int32_t flag = 0);
    /// Takes the quest out of the list; its flag.
    int32_t Remove(int32_t quest);

    void OnQueryResult(const std::shared_ptr<MsgData_sQueryQuestResult>& result);
    void OnAdd(const MsgData_sQueryAdd& added);
    void OnUpdate(const std::shared_ptr<MsgData_sQueryUpdate>& change);
    void OnAccept(GameEvent, EventParameter* parameter);
    void OnGiveUp(const std::shared_ptr<MsgData_sGiveupQuestResult>& result);
    void OnFinish(const std::shared_ptr<MsgData_sFinishQuestResult>& result);
    void OnDelete(const std::shared_ptr<MsgData_sQuestDele>& deleted);
    void OnReward(GameEvent, EventParameter* parameter);
    void OnDailyStore(const MsgData_sDailyQuestStore& store);
    void OnOtherQuest(const EventParameter& change);
    void OnDailyActivities();
    void OnCleanup();

    void OnStick();
    /// The server lets the player gather a thing or pass a portal, or says what is missing.
    void OnStructDefResult(const MsgData_sStructDefResult& result);
    void OnLoadBegins() { bLoadSceneFinish = false; }
    void OnLoaded() { bLoadSceneFinish = true; }

    std::map<int32_t, bool> TaskRewardList;  // by type
    std::vector<Collect> collectIds;         // in the order in which the scripts told them
    int32_t lastRunTaskType = 0;
    engine::lua::LuaFunction<void()> m_continue{"Common.AutoTaskContinue"};
};

}  // namespace Orvex
