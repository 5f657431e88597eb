/*
 * Mirrors the role's quests as the server reports them and tells the rest of the client through
 * GE_CC_TaskUpdate. The constructor subscribes the handlers and then asks for the quests; the
 * answer fills questList, and later records add, change or remove single entries. Beside that list
 * stand indexes by type, NPC and goal, which the handlers keep up separately, so a change to
 * questList alone leaves them behind. Handlers change this state first and raise their event
 * afterwards, so that listeners read the new state; only GE_SC_QuestWillUpdate comes before the
 * change.
 */
#include "client/features/quests/TaskMgr.h"

#include <algorithm>
#include <iterator>

#include "client/actors/autofight/AutoFightAIMgr.h"
#include "client/actors/entity/CPlayerObject.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/TableConfigs.h"
#include "client/core/CoreEntry.h"
#include "client/net/game/DailyMsgMgr.h"
#include "client/net/game/Hear.h"
#include "client/net/game/Request.h"
#include "client/net/records/Activities.h"
#include "client/net/records/Quests.h"
#include "client/ui/panels/MainPanelMgr.h"
#include "engine/core/Describe.h"

namespace Orvex {

namespace {

// The order matters: CheckNpcWithTaskState takes the highest of them, and OnUpdate asks whether a
// state is above notBegun.
enum State : int32_t { notBegun, underWay, isMet };

int32_t Number(OtherTaskType type) { return static_cast<int32_t>(type); }

ConfigRow MainRow(int32_t quest) { return ConfigDataMgr::Instance().Task().GetMainConfig(quest); }

/// By the first table that has the quest; none for main quests and unknown ones.
int32_t SideTypeOf(int32_t quest) {
    // Pairs a type with the lookup of its table, so that another side type needs only one more
    // line here. The order decides if two tables should share a quest number.
    struct Table {
        OtherTaskType type;
        ConfigRow (TaskDataConfig::*row)(int quest) const;
    };
    static constexpr Table tables[] = {{OtherTaskType::Daily, &TaskDataConfig::GetDailyConfig},
                                       {OtherTaskType::Against, &TaskDataConfig::GetAgainstConfig},
                                       {OtherTaskType::Guild, &TaskDataConfig::GetGuildConfig},
                                       {OtherTaskType::Branch, &TaskDataConfig::GetBranchConfig},
                                       {OtherTaskType::Transform, &TaskDataConfig::GetTransformConfig}};
    const TaskDataConfig& tasks = ConfigDataMgr::Instance().Task();
    for (const Table& table : tables)
        if ((tasks.*table.row)(quest)) return Number(table.type);
    return Number(OtherTaskType::none);
}

// The records for a new and for a changed quest are different types with the same fields, hence
// the template. Each call makes a new object, so a Quest that somebody still holds keeps its old
// state when questList gets the next one.
template <class Change>
TaskMgr::Quest QuestOf(const Change& change) {
    auto quest = std::make_shared<MsgData_sQuestInfo>();
    quest->id = static_cast<int32_t>(change.id);
    quest->state = change.state;
    quest->flag = change.flag;
    quest->goalsList = change.goalsList;
    return quest;
}

}  // namespace

// The listeners come before the query at the end, so that its answer finds them in place.
TaskMgr::TaskMgr(engine::World&) {
    Hear<&TaskMgr::OnCleanup>(GE_CLEANUP_USER_DATA, this);
    Hear<&TaskMgr::OnQueryResult>(GE_SC_QueryQuestResult, this);
    Hear<&TaskMgr::OnAdd>(GE_SC_QuestAdd, this);
    Hear<&TaskMgr::OnUpdate>(GE_SC_QuestUpdate, this);
    Hear<&TaskMgr::OnGiveUp>(GE_SC_GiveupQuestResult, this);
    Hear<&TaskMgr::OnFinish>(GE_SC_FinishQuestResult, this);
    Hear<&TaskMgr::OnDelete>(GE_SC_QuestDel, this);
    Hear<&TaskMgr::OnDailyStore>(GE_SC_DailyQuestStore, this);
    Hear<&TaskMgr::OnOtherQuest>(GE_CC_OtherQuestIdChange, this);
    for (GameEvent change : {GE_CC_DailyActivy, GE_WaterDungeonInfo, GE_ResSimpleSecrectDuplInfo, GE_RESLEVEL_SWEEP})
        Hear<&TaskMgr::OnDailyActivities>(change, this);
    engine::Ref<EventMgr> events = CoreEntry::gEventMgr();
    // These two take the raw parameter because they pass its message or the whole parameter on.
    events->AddListener(GE_CS_AcceptQuest, EventFunction::Of<&TaskMgr::OnAccept>(this), true);
    events->AddListener(GE_SC_QuestRewardResult, EventFunction::Of<&TaskMgr::OnReward>(this), true);
    ListenToRuns();
    Send_CS_QueryQuest();
}

void TaskMgr::Send_CS_QueryQuest() { Send<MsgData_cQueryQuest>(""); }
void TaskMgr::Send_CS_AcceptQuest(int32_t id) { Send<MsgData_cAcceptQuest>("", id); }
void TaskMgr::Send_CS_GiveUpQuest(int32_t id) { Send<MsgData_cGiveUpQuest>("", id); }
// Closes the reward of that type before the request goes out, without waiting for the answer. The
// next OnUpdate for a side quest of the type opens it again.
void TaskMgr::Send_CS_FinishQuest(int32_t id, int32_t multipIndex, int32_t taskType) {
    SetTaskRewardFalse(taskType);
    Send<MsgData_cFinishQuest>("", id, multipIndex);
}
void TaskMgr::Send_CS_DailySweepFinish(int32_t type) { Send<MsgData_cDailyQuestFinish>("", type); }
void TaskMgr::Send_CS_DailyDraw() { Send<MsgData_cDailyDraw>(""); }
void TaskMgr::Send_CS_DailyDrawConfirm() { Send<MsgData_cDailyDrawConfirm>(""); }
void TaskMgr::Send_CS_AgainstSweepFinish(int32_t) { Send<MsgData_cAgainstQuestFinish>(""); }
void TaskMgr::Send_CS_AgainstQuestResult() { Send<MsgData_cAgainstQuestResult>(""); }
void TaskMgr::Send_CS_GuildQuestSweepFinish(int32_t) { Send<MsgData_cUnionQuestFinish>(""); }

TaskMgr::Quest TaskMgr::GetCurTaskMsg(int32_t id) const {
    auto found = questList.find(id);
    return found == questList.end() ? nullptr : found->second;
}

// The index may still name a quest that Remove has taken out, so the number counts only while
// questList has it.
int32_t TaskMgr::GetCurTypeTaskId(int32_t type) const {
    auto found = curTypeTaskIds.find(type);
    return found != curTypeTaskIds.end() && questList.contains(found->second) ? found->second : 0;
}

// One listed quest with a row in the daily table is enough, whatever its state.
bool TaskMgr::IsHaveExpTask() const {
    const TaskDataConfig& tasks = ConfigDataMgr::Instance().Task();
    return std::ranges::any_of(questList, [&](auto& quest) { return bool(tasks.GetDailyConfig(quest.first)); });
}

// States 0 and 1 give 1, and a single 2 ends the search, as nothing is higher. A result of 0 can
// mean no quest at all or only quests that are not begun.
int32_t TaskMgr::CheckNpcWithTaskState(int32_t npcId) const {
    auto npc = npcList.find(npcId);
    if (npc == npcList.end()) return 0;
    int32_t highest = 0;
    for (const auto& [quest, state] : npc->second) {
        if (state == isMet) return isMet;
        highest = std::max(highest, state);
    }
    return highest;
}

// The inner map is sorted by quest, so among several in that state the lowest number is given.
int32_t TaskMgr::CheckNpcWithTaskId(int32_t npcId, int32_t state) const {
    auto npc = npcList.find(npcId);
    if (npc == npcList.end()) return 0;
    auto found = std::ranges::find_if(npc->second, [state](auto& quest) { return quest.second == state; });
    return found == npc->second.end() ? 0 : found->first;
}

// A type without an entry counts as open. Main quests never get one, since only the types that
// SideTypeOf finds are entered.
bool TaskMgr::bTaskRewardOpen(int32_t type) const {
    auto found = TaskRewardList.find(type);
    return found == TaskRewardList.end() || found->second;
}
// Changes an existing entry only; it does not make one for a type that is not known yet.
void TaskMgr::SetTaskRewardFalse(int32_t type) {
    auto found = TaskRewardList.find(type);
    if (found != TaskRewardList.end()) found->second = false;
}

void TaskMgr::OpenDungeon() { MainPanelMgr::Instance()->ShowPanel("DungeonPanel", true); }
bool TaskMgr::IsNoneOpen() { return MainPanelMgr::Instance()->CurPanelName() == "UIMain"; }

// The main table is asked first, and the side tables only if it has no row. A later quest of the
// same type replaces the earlier one as the current one, so the order of the server's list counts.
// An unknown quest stays in questList without becoming current.
ConfigRow TaskMgr::Classify(int32_t quest) {
    ConfigRow row = MainRow(quest);
    const int32_t type = row ? Number(OtherTaskType::Quest) : SideTypeOf(quest);
    if (row) curTaskMainId = row.Get<int32_t>("id");
    if (type != Number(OtherTaskType::none)) curTypeTaskIds[type] = quest;
    return row;
}

// The server repeats the goals with each update, so a quest is entered once per goal. Finishing or
// deleting a quest doesn't take it out again; the index is emptied by a new query result or by
// OnCleanup.
void TaskMgr::IndexGoal(int64_t goal, int32_t quest) {
    std::vector<int32_t>& quests = taskingList[goal];
    if (!std::ranges::count(quests, quest)) quests.push_back(quest);
}

// Inside a dungeon the automatic fight goes on, even if the quest is met.
void TaskMgr::StopFighting() {
    if (!CPlayerObject::IsInDungeon()) AutoFightAIMgr::Stop();
}

// Listeners find the kind, the quest and its flag in the three numbers, in that order. Quest 0
// means that no single quest is meant.
void TaskMgr::Tell(TaskEnum kind, std::shared_ptr<MsgData> record, int32_t quest, int32_t flag) {
    EventParameterPtr parameter = EventParameter::Get(std::move(record));
    parameter->intParameter = static_cast<int32_t>(kind);
    parameter->intParameter1 = quest;
    parameter->intParameter2 = flag;
    Raise(GE_CC_TaskUpdate, parameter);
}

// Reads the flag before erasing, since the list may hold the last reference to the quest. The
// other indexes are not touched. An unknown quest gives 0, just as a flag of 0 does.
int32_t TaskMgr::Remove(int32_t quest) {
    auto found = questList.find(quest);
    if (found == questList.end()) return 0;
    const int32_t flag = found->second->flag;
    questList.erase(found);
    return flag;
}

// Also without quests the indexes are made anew. Nothing leaves the list here.
void TaskMgr::OnQueryResult(const std::shared_ptr<MsgData_sQueryQuestResult>& result) {
    // Loops over a copy, because the event raised inside runs listeners while the loop is still
    // going.
    for (const MsgData_sQuestInfo& quest : std::vector(result->questList)) {
        questList[quest.id] = std::make_shared<MsgData_sQuestInfo>(quest);
        if (ConfigRow row = Classify(quest.id))
            RaiseGuarded(GE_CC_CROWN_MAINTASKMSG, EventParameter::Get(row.Get<int32_t>("id")));
    }
    // The indexes are built only after the whole list is in place. The scripts have to tell the
    // things to gather again, as collectIds is emptied too.
    taskingList.clear();
    collectIds.clear();
    npcList.clear();
    for (const auto& [id, quest] : questList) {
        // Only quests under way are entered by goal here, whereas OnUpdate enters the goals of a
        // quest in any state.
        if (quest->state == underWay)
            for (const MsgData_sQuestGoalInfo& goal : quest->goalsList) IndexGoal(goal.goalId, id);
        if (const auto npc = MainRow(id).Get<int32_t>("finishNpc"); npc > 0) npcList[npc][id] = quest->state;
    }
    Tell(TaskEnum::normal, result);
}

// A quest can arrive with its goals already met, and then the fight ends at once. Only main quests
// raise the first event and enter the NPC index; side quests are just listed and classified.
void TaskMgr::OnAdd(const MsgData_sQueryAdd& added) {
    const Quest quest = QuestOf(added);
    if (quest->state == isMet) StopFighting();
    questList[quest->id] = quest;
    if (ConfigRow row = Classify(quest->id)) {
        RaiseGuarded(GE_CC_CROWN_MAINTASKMSG, EventParameter::Get(quest->id));
        if (const auto npc = row.Get<int32_t>("finishNpc"); npc > 0) npcList[npc][quest->id] = quest->state;
    }
    Tell(TaskEnum::add, quest, quest->id);
}

void TaskMgr::OnUpdate(const std::shared_ptr<MsgData_sQueryUpdate>& change) {
    // Raised before anything changes, so that listeners can still compare the record with the old
    // quest in questList.
    RaiseGuarded(GE_SC_QuestWillUpdate, EventParameter::Get(change));
    const Quest quest = QuestOf(*change), old = GetCurTaskMsg(quest->id);
    // The old state has to be read before the next line replaces the quest. One that was not
    // listed before has no old state and doesn't count as begun.
    const bool hasBegun = old && old->state == notBegun && quest->state > notBegun;
    questList[quest->id] = quest;
    for (const MsgData_sQuestGoalInfo& goal : change->goalsList) IndexGoal(goal.goalId, quest->id);
    const ConfigRow row = MainRow(quest->id);
    // The fight ends only for a met quest that is handed in with an NPC.
    if (const auto npc = row.Get<int32_t>("finishNpc"); npc > 0) {
        if (quest->state == isMet) StopFighting();
        npcList[npc][quest->id] = quest->state;
    }
    // News of a side quest opens the reward of its type again. The main type is needed only for
    // the comparison with RunTaskType below.
    int32_t type = SideTypeOf(quest->id);
    if (type != Number(OtherTaskType::none))
        TaskRewardList[type] = true;
    else if (row)
        type = Number(OtherTaskType::Quest);

    EventParameterPtr parameter = EventParameter::Get(quest);
    parameter->intParameter = static_cast<int32_t>(TaskEnum::update);
    parameter->intParameter1 = quest->id;
    RaiseGuarded(GE_CC_TaskUpdate, parameter);
    // Lets the script go on with a run once its quest has begun. With RunTaskType 2, a daily quest
    // going from 0 to 1 calls it; going from 1 to 2 doesn't, nor does a guild quest.
    if (hasBegun && type != Number(OtherTaskType::none) && type == RunTaskType) m_continue();
}

// The event may come without a parameter or with another message. Listeners are told all the same,
// but then get a null record.
void TaskMgr::OnAccept(GameEvent, EventParameter* parameter) {
    const bool isAnswer = parameter && parameter->Message<MsgData_sAcceptQuestResult>();
    Tell(TaskEnum::accept, isAnswer ? parameter->msgParameter : nullptr);
}

// Any result but 0 is a refusal and changes nothing. Otherwise the quest leaves questList, while
// npcList still has it.
void TaskMgr::OnGiveUp(const std::shared_ptr<MsgData_sGiveupQuestResult>& result) {
    if (result->result != 0) return;
    const auto quest = static_cast<int32_t>(result->id);
    Remove(quest);
    Tell(TaskEnum::giveup, result, quest);
}

void TaskMgr::OnFinish(const std::shared_ptr<MsgData_sFinishQuestResult>& result) {
    constexpr int32_t intoDungeon = 14;
    if (result->result != 0) return;
    bRunAndTasking = false;
    const auto quest = static_cast<int32_t>(result->id);
    // Passed on with the event, because listeners can no longer look the quest up. GetLayer reads
    // the round from its upper bits: 196611 >> 16 is 3.
    const int32_t flag = Remove(quest);
    if (MainRow(quest).Get<int32_t>("kind") == intoDungeon) bFinishFbQuest = true;
    // Stays closed until OnUpdate brings another quest of that type.
    if (const int32_t type = SideTypeOf(quest); type != Number(OtherTaskType::none)) TaskRewardList[type] = false;
    Tell(TaskEnum::finish, result, quest, flag);
}

// An NPC's entry goes only if this quest was in it and was its last. If the quest was finished or
// given up before, Remove finds nothing and the flag told is 0.
void TaskMgr::OnDelete(const std::shared_ptr<MsgData_sQuestDele>& deleted) {
    const auto quest = static_cast<int32_t>(deleted->id);
    const int32_t flag = Remove(quest);
    // First, for who hears of it asks the NPCs.
    for (auto npc = npcList.begin(); npc != npcList.end();)
        npc = npc->second.erase(quest) > 0 && npc->second.empty() ? npcList.erase(npc) : std::next(npc);
    Tell(TaskEnum::del, deleted, quest, flag);
}

// Holds the last result only. If an item is in the list twice, the later entry replaces the
// earlier one. The original parameter is passed on unchanged.
void TaskMgr::OnReward(GameEvent, EventParameter* parameter) {
    auto* result = parameter ? parameter->Message<MsgData_sQuestRewardResult>() : nullptr;
    if (!result) return;
    sweepReward.clear();
    for (const MsgData_sQuestReward& item : result->itemList)
        sweepReward[static_cast<int32_t>(item.itemId)] = std::make_shared<MsgData_sQuestReward>(item);
    Raise(GE_CC_QuestRewardResult, *parameter);
}

void TaskMgr::OnDailyStore(const MsgData_sDailyQuestStore& store) { DailyStoreExp = store.m_fStoreExp; }

// Mode 1 stores a copy of the task, and any other mode removes the one of that type. Listeners get
// the type and the mode, and read the task itself from otherQuestList.
void TaskMgr::OnOtherQuest(const EventParameter& change) {
    constexpr int32_t isSet = 1;
    auto* task = change.objParameter.As<OtherTaskData*>();
    if (!task) return;
    const int32_t type = task->type, mode = change.intParameter;
    if (mode == isSet)
        otherQuestList[type] = *task;
    else
        otherQuestList.erase(type);
    EventParameterPtr parameter = EventParameter::Get(type);
    parameter->intParameter1 = mode;
    Raise(GE_CC_OtherQuestUpdate, parameter);
}

// Made anew from DailyMsgMgr each time. The activity records are shared with it, not copied.
void TaskMgr::OnDailyActivities() {
    DailyMsgMgr& day = DailyMsgMgr::Instance();
    dailyActivyList.clear();
    for (const auto& [id, activity] : day.dailyTaskList)
        dailyActivyList[id] = {.id = id, .info = activity, .index = day.GetDailyConfig(id).Get<int32_t>("index")};
    Raise(GE_CC_DailyActivyTaskUpdate, EventParameter::Get());
}

void TaskMgr::OnDungeonActivyChange(int32_t lessNum) {
    constexpr int32_t magicKeyTrial = 93;
    auto activity = dailyActivyList.find(magicKeyTrial);
    if (activity == dailyActivyList.end()) return;
    // Below 1 the activity is no longer shown, until OnDailyActivities builds the list again.
    // Otherwise the count is written into the shared record, so DailyMsgMgr sees it as well.
    if (lessNum < 1)
        dailyActivyList.erase(activity);
    else
        activity->second.info->count = lessNum;
    Raise(GE_CC_DailyActivyTaskUpdate, EventParameter::Get());
}

void TaskMgr::OnCleanup() {
    questList.clear();
    otherQuestList.clear();
    curTypeTaskIds.clear();
    taskingList.clear();
    npcList.clear();
    collectIds.clear();
    dailyActivyList.clear();
    // Ends the run too, so that RunTaskType doesn't point at quests that are gone.
    ResetAutoTaskType();
}

void OtherTaskData::Describe(engine::TypeBuilder<OtherTaskData>& type) {
    type.Constructor<int32_t, int32_t, int32_t>()
        .Field<&OtherTaskData::type>()
        .Field<&OtherTaskData::id>()
        .Field<&OtherTaskData::state>();
}
// The constructor takes its values in the order of the struct's fields, so both have to change
// together.
void DailyActivyTaskData::Describe(engine::TypeBuilder<DailyActivyTaskData>& type) {
    type.Constructor<int32_t, int32_t, std::shared_ptr<MsgData_sDailyActivyItem>, int32_t>()
        .Field<&DailyActivyTaskData::type>()
        .Field<&DailyActivyTaskData::id>()
        .Property<&DailyActivyTaskData::info>()
        .Field<&DailyActivyTaskData::index>();
}

}  // namespace Orvex
