/*
 * Tracks the task that the player runs for, and works out from the quest tables what it wants and
 * where it leads. SetAutoTaskType or the ChangeTo methods set RunTaskType, and the GetCur queries
 * on the running task combine it with the lists that the server's records fill; without a run they
 * give 0. MoveToPos does the walking, and touching the stick ends the run. The rest finds and
 * gathers things for quests, takes apart the tables' link texts and registers the class for the
 * scripts.
 */
#include <algorithm>
#include <stdexcept>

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
#include "client/core/ParseNumber.h"
#include "client/features/quests/TaskMgr.h"
#include "client/net/game/Hear.h"
#include "client/net/game/NetLogicGame.h"
#include "client/net/records/Quests.h"
#include "client/net/records/Scene.h"
#include "client/ui/panels/UITips.h"
#include "client/world/MapMgr.h"
#include "engine/core/Describe.h"
#include "engine/text/Split.h"

/// The way to what a quest asks for.
namespace Orvex {

namespace {

constexpr int32_t ofMain = static_cast<int32_t>(OtherTaskType::Quest);

// States and kinds of quests.
enum State : int32_t { underWay = 1, isMet };
// Values of the "kind" column in the main table.
enum Kind : int32_t { talking = 1, intoDungeon = 14 };
// Main quests of these kinds have a monster as their first goal; GetCurTargetMonsterId gives 0 for
// the other kinds.
constexpr int32_t killing[] = {2, 3, 10, 13};

/// A name belongs there.
bool IsPlace(const std::string& text, size_t at) {
    // The length is tested before the next letter is read, so a "%" at the very end is no place.
    return text[at] == '%' && at + 1 < text.size() && text[at + 1] == 's';
}
bool IsFormat(char letter) { return letter == '#' || letter == '%' || letter == 's'; }

}  // namespace

// Called by the constructor, before it asks for the quests.
void TaskMgr::ListenToRuns() {
    Hear<&TaskMgr::OnStick>(GE_JOYSTICK_DOWN, this);
    Hear<&TaskMgr::OnStructDefResult>(GE_SC_STRUCT_DEFResult, this);
    Hear<&TaskMgr::OnLoadBegins>(GE_BEGIN_LOADSCENE, this);
    Hear<&TaskMgr::OnLoaded>(GE_FRIST_UI_LOADED, this);
}

// A type of 0 clears the running type but leaves the last one, which GetLastRunTaskType still
// gives. Only ResetAutoTaskType sets that back to 0.
void TaskMgr::SetAutoTaskType(Quest msg, int32_t type) {
    bRunAndTasking = true;
    curMsgData = std::move(msg);
    RunTaskType = type;
    if (type > 0) lastRunTaskType = type;
}

// The position, the map and curMsgData stay as they were; ResetTaskPos is the one that clears
// them.
void TaskMgr::ResetAutoTaskType() {
    bRunAndTasking = false;
    RunTaskType = 0;
    lastRunTaskType = 0;
}

// Hands goMapId back in as the new map, which is how the map stays the same.
void TaskMgr::ChangeToTaskPos(Vec3 newPos, Quest cur, int32_t enumType) {
    ChangeToUnTaskPos(newPos, goMapId, enumType);
    bMainUITasking = enumType;
    curMsgData = std::move(cur);
}

// Leaves curMsgData and bMainUITasking alone, so both may still be those of an earlier task.
// Callers with a quest use ChangeToTaskPos.
void TaskMgr::ChangeToUnTaskPos(Vec3 newPos, int32_t mapId, int32_t enumType) {
    goPos = newPos;
    goMapId = mapId;
    bRunAndTasking = true;
    RunTaskType = enumType;
}

// The order matters: ChangeToTaskPos keeps the map and sets bRunAndTasking, so both are cleared
// after it. curMsgData becomes an empty record rather than null.
void TaskMgr::ResetTaskPos() {
    ChangeToTaskPos(Vec3(0), std::make_shared<MsgData_sQuestInfo>(), 0);
    goMapId = 0;
    bRunAndTasking = false;
}

// Goes from the running type to its current quest and from there to the state. A quest that is not
// begun gives 0 too, the same as no quest. Tasks in otherQuestList are not looked at.
int32_t TaskMgr::GetCurAutoTaskState() const {
    const Quest quest = RunTaskType > 0 ? GetCurTaskMsg(GetCurTypeTaskId(RunTaskType)) : nullptr;
    return quest ? quest->state : 0;
}

int32_t TaskMgr::GetCurTargetMonsterId() const {
    using enum OtherTaskType;
    // Anything outside the known types, such as 0 for no run, ends here.
    const auto type = static_cast<OtherTaskType>(int32_t{RunTaskType});
    if (type <= none || type >= End) return 0;
    const TaskDataConfig& tasks = ConfigDataMgr::Instance().Task();
    // These two are kept by other features, so they are in otherQuestList and not in questList.
    // For Lvup the task's id is itself the monster; a bounty names its monster in its row, and
    // only while it is under way.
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
        case OtherTaskType::Quest:
            row = tasks.GetMainConfig(quest);
            // The quest can't be missing here, since GetCurTypeTaskId gives only numbers that
            // questList has. Main quests alone are tested for state and kind; the side types below
            // give their monster in any state.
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
        // Types without a monster of their own, such as Branch, end here.
        default:
            return 0;
    }
    // The goals are parted by commas and the monster comes first: "1203,10" gives 1203. Text that
    // is no number gives 0.
    const auto goals = row.Get<std::string>("questGoals");
    return ParseNumber<int32_t>(engine::Split(goals, ',').front()).value_or(0);
}

// goPos also holds places of runs without a monster, so it is given only if there is one to kill.
engine::Vec3 TaskMgr::GetCurTargetPos() const { return GetCurTargetMonsterId() != 0 ? goPos : Vec3(0); }

// A met quest counts as well, whatever its kind, because it is to be handed in. A killing quest
// under way gives 0 and the same quest once met gives 1. Other types of runs give 0.
int32_t TaskMgr::GetCurTargetState() const {
    const Quest quest = RunTaskType == ofMain ? GetCurTaskMsg(GetCurTypeTaskId(ofMain)) : nullptr;
    if (!quest) return 0;
    const ConfigRow row = ConfigDataMgr::Instance().Task().GetMainConfig(quest->id);
    return quest->state == isMet || row.Get<int32_t>("kind") == talking;
}

// Goes by curTaskMainId and the table alone, so it needs neither a run nor the quest in questList.
// Here the goals are read as one number, without splitting at commas.
int32_t TaskMgr::GetCurTaskFbId() const {
    const ConfigRow row = ConfigDataMgr::Instance().Task().GetMainConfig(curTaskMainId);
    if (row.Get<int32_t>("kind") != intoDungeon) return 0;
    return ParseNumber<int32_t>(row.Get<std::string>("questGoals")).value_or(0);
}

engine::Vec3 TaskMgr::MyPlayPos() {
    const CPlayerObject* player = MainPlayer();
    return player ? player->GetPosition() : Vec3(0);
}

int32_t TaskMgr::IsStandState() {
    const CPlayerObject* player = MainPlayer();
    return player ? player->curActorState() : AS_NONE;
}

// Needs a player and does nothing without one. Since (0, 0, 0) stands for no place, it can't be a
// goal and is only logged.
void TaskMgr::MoveToPos(Vec3 end, int32_t mapId) {
    CPlayerObject* player = MainPlayer();
    if (!player) return;
    if (MoveMsgHub::bFly) return player->StopMove(true);
    if (end == Vec3(0)) return LogMgr::LogError("坐标为空");
    // The automatic fight and the old walk end before the new path begins, and the near point is
    // then worked out from where the player stopped.
    AutoFightAIMgr::Stop();
    player->StopMove(true);
    const Vec3 beside = AutoPathFindMgr::GetNearPoint(player->GetPosition(), end, 1);
    // Map 0 is replaced by the map that was entered last, because the path finder is given a
    // definite one.
    const int map = mapId ? mapId : MapMgr::Instance().EnterMapId;
    CrossScenePathFinder::Instance().Beside(end).StartPathFinder(map, beside, true);
    player->ReqRideHorse();
}

// The run is dropped even when there is no player to stop.
void TaskMgr::OnStick() {
    ResetAutoTaskType();
    if (CPlayerObject* player = MainPlayer()) player->PlayerStopMove();
}

// A new kind goes to the end, as CheckCollectMsg goes by the order of telling. The result of the
// insertion has to be kept, since growing the vector makes older iterators invalid. Telling the
// same pair twice changes nothing.
void TaskMgr::LuaToCSharpWithCollectId(int64_t collectId, int32_t taskId) {
    auto found = std::ranges::find(collectIds, collectId, &Collect::id);
    if (found == collectIds.end()) found = collectIds.insert(found, {collectId, {}});
    if (!std::ranges::count(found->quests, taskId)) found->quests.push_back(taskId);
}

// Only the first kind told for the quest is tried. If none of it is in the map the result is 0,
// even if a later kind could be found.
int64_t TaskMgr::CheckCollectMsg(int32_t taskId) const {
    auto first = std::ranges::find_if(
        collectIds, [taskId](const Collect& collect) { return std::ranges::count(collect.quests, taskId) > 0; });
    if (first == collectIds.end()) return 0;
    return CheckCollectInScene(static_cast<int32_t>(first->id)) ? first->id : 0;
}

bool TaskMgr::CheckCollectInScene(int32_t collectId) {
    return CoreEntry::gEntityMgr()->GetCollectionByConfigID(collectId) != nullptr;
}

void TaskMgr::Send_CS_CollectData(int32_t collectId) {
    const Vec3 place = MyPlayPos();
    const CEntity* nearest = nullptr;
    float distance = 0;
    for (const auto& item : CoreEntry::gEntityMgr()->GetAllCollections()) {
        const CEntity* thing = item.Get();
        if (!thing || thing->m_ConfigID != collectId) continue;
        const float away = glm::distance(thing->GetNode().Position(), place);
        // The first match is taken whatever its distance, as there is nothing to compare with yet.
        // Of equals the earlier stays: with things 8, 5 and 5 away, the second is chosen.
        if (nearest && away >= distance) continue;
        nearest = thing;
        distance = away;
    }
    // The request names the thing by its server number, not by its kind. With nothing of that kind
    // around, nothing is sent.
    if (nearest) NetLogicGame::Instance().SendReqStaticTrigger(nearest->serverID);
}

void TaskMgr::PlayCollectAnimation() {
    if (CPlayerObject* player = MainPlayer()) player->RequestChangeState(AS_COLLECT);
}

// The answer carries only a server number, which may be that of a thing to gather or of a portal.
// On success a portal is not found among the collections, and the method ends there.
void TaskMgr::OnStructDefResult(const MsgData_sStructDefResult& result) {
    enum Result { Done = 0, LevelTooLow = -2, PeakLevelTooLow = -3 };
    auto things = CoreEntry::gEntityMgr();
    if (result.result == Done) {
        auto* thing = dynamic_cast<CCollectionObject*>(things->GetCollectionByServerID(result.cID));
        if (!thing) return;
        thing->Collect();
        LogMgr::Log("采集完成...");
    }
    // The portal is looked up once and kept in the lambda. If the number isn't a portal's, no tip
    // is shown. The tip's text gets the level that the portal's row asks for, from the column that
    // fits the result.
    auto tell = [portal = things->GetPortalByServerID(result.cID)](int text, const char* column) {
        if (!portal) return;
        ConfigRow row = ConfigDataMgr::Instance().Map().GetPortalConfig(portal->m_ConfigID);
        UITips::ShowTips(LocalizeDocument::GetDoc(text, std::to_string(row.Get<int>(column))));
    };
    if (result.result == LevelTooLow) tell(1304, "limitLv");
    if (result.result == PeakLevelTooLow) tell(1305, "dianfengLv");
}

// Copies up to the "#" and puts the name in for "%s". With the name Ann, "Talk to %s#102" becomes
// "Talk to Ann". The "s" of the place needs no skipping, because IsFormat drops it on the next
// round.
std::string TaskMgr::GetFinishLinkStr(const std::string& finishStr, const std::string& name) {
    std::string text;
    for (size_t i = 0; i < finishStr.size() && finishStr[i] != '#'; ++i) {
        if (IsPlace(finishStr, i))
            text += name;
        else if (!IsFormat(finishStr[i]))
            text += finishStr[i];
    }
    return text;
}

int32_t TaskMgr::GetFinishLinkId(const std::string& finishStr) {
    // Without a "#", find gives npos, which substr would refuse; the minimum turns that into an
    // empty rest, and the throw below reports it.
    std::string number = finishStr.substr(std::min(finishStr.find('#'), finishStr.size()));
    // The "#" has to go first, since GetFinishLinkStr would stop at it and give nothing. "Talk to
    // %s#102" leaves "#102", then "102".
    std::erase(number, '#');
    auto id = ParseNumber<int32_t>(GetFinishLinkStr(number, ""));
    if (!id) throw std::invalid_argument("no number after \"#\": " + finishStr);
    return *id;
}

// The first goal stands in for the name and the second, if there is one, is the amount. "Defeat
// %s" with "1203,10" gives "Defeat 1203 x10". Further goals are ignored.
std::string TaskMgr::GetUnFinishLink(const std::string& unfinishStr, const std::string& questGoals) {
    const auto goals = engine::Split(questGoals, ',');
    std::string text = GetFinishLinkStr(unfinishStr, std::string(goals[0]));
    if (goals.size() > 1) text.append(" x").append(goals[1]);
    return text;
}

std::vector<std::string> TaskMgr::GetFinishLinkStrs(const std::string& str) {
    std::vector<std::string> pieces;
    std::string piece;
    int places = 0;
    for (size_t i = 0; i < str.size(); ++i) {
        if (!IsFormat(str[i])) {
            piece += str[i];
            continue;
        }
        if (IsPlace(str, i)) piece = std::to_string(places++);
        // Hands the piece over and leaves it empty for the next. For "%s" the "%" yields "0", and
        // the "s" after it finds an empty piece and adds nothing.
        if (!piece.empty()) pieces.push_back(std::exchange(piece, {}));
    }
    return pieces;
}

// Tells the scripts which members they can use. IsNoneOpen and IsStandState are functions but are
// registered as properties, so scripts read them like values. What is left out here, such as
// goPos, they reach only through its getter.
void TaskMgr::Describe(engine::TypeBuilder<TaskMgr>& type) {
    type.Property<&TaskMgr::Instance>()
        .Property<&TaskMgr::questList>()
        .Property<&TaskMgr::curTypeTaskIds>()
        .Property<&TaskMgr::npcList>()
        .Property<&TaskMgr::taskingList>()
        .Property<&TaskMgr::otherQuestList>()
        .Property<&TaskMgr::dailyActivyList>()
        .Property<&TaskMgr::sweepReward>()
        .Property<&TaskMgr::DailyStoreExp>()
        .Property<&TaskMgr::bFinishFbQuest>()
        .Property<&TaskMgr::IsWaitDialog>()
        .Constant("EndFlag", EndFlag)
        .Method<&TaskMgr::Send_CS_QueryQuest>()
        .Method<&TaskMgr::Send_CS_AcceptQuest>()
        .Method<&TaskMgr::Send_CS_GiveUpQuest>()
        .Method<&TaskMgr::Send_CS_FinishQuest>()
        .Method<&TaskMgr::Send_CS_DailySweepFinish>()
        .Method<&TaskMgr::Send_CS_DailyDraw>()
        .Method<&TaskMgr::Send_CS_DailyDrawConfirm>()
        .Method<&TaskMgr::Send_CS_AgainstSweepFinish>()
        .Method<&TaskMgr::Send_CS_AgainstQuestResult>()
        .Method<&TaskMgr::Send_CS_GuildQuestSweepFinish>()
        .Method<&TaskMgr::Send_CS_DailyGetReward>()
        .Method<&TaskMgr::Send_CS_AgainstGetReward>()
        .Method<&TaskMgr::GetCurTaskMsg>()
        .Method<&TaskMgr::GetCurTypeTaskId>()
        .Method<&TaskMgr::GetCurTaskMainID>()
        .Method<&TaskMgr::GetLayer>()
        .Method<&TaskMgr::IsHaveExpTask>()
        .Method<&TaskMgr::CheckNpcWithTaskState>()
        .Method<&TaskMgr::CheckNpcWithTaskId>()
        .Method<&TaskMgr::bTaskRewardOpen>()
        .Method<&TaskMgr::SetTaskRewardFalse>()
        .Method<&TaskMgr::OnDungeonActivyChange>()
        .Method<&TaskMgr::OpenDungeon>()
        .Property<&TaskMgr::IsNoneOpen>();
    // The state and methods of the runs. isWildTAsk_ is given its own name for the scripts, and
    // GetNearPoint is offered here although it belongs to AutoPathFindMgr.
    type.Property<&TaskMgr::RunTaskType>()
        .Property<&TaskMgr::bRunAndTasking>()
        .Property<&TaskMgr::bMainUITasking>()
        .Property<&TaskMgr::curMsgData>()
        .Property<&TaskMgr::bLoadSceneFinish>()
        .Property<&TaskMgr::bRunAndTaskingPart>()
        .Property<&TaskMgr::isWildTAsk_>("IsWildTask")
        .Property<&TaskMgr::LastClickTaskID>()
        .Property<&TaskMgr::UseNewAutoAI>()
        .Method<&TaskMgr::SetAutoTaskType>()
        .Method<&TaskMgr::ResetAutoTaskType>()
        .Method<&TaskMgr::GetLastRunTaskType>()
        .Method<&TaskMgr::ChangeToTaskPos>()
        .Method<&TaskMgr::ChangeToUnTaskPos>()
        .Method<&TaskMgr::ResetTaskPos>()
        .Method<&TaskMgr::GetTaskToPos>()
        .Method<&TaskMgr::GetTaskToMapID>()
        .Method<&TaskMgr::GetCurAutoTaskState>()
        .Method<&TaskMgr::GetCurTargetMonsterId>()
        .Method<&TaskMgr::GetCurTargetPos>()
        .Method<&TaskMgr::GetCurTargetState>()
        .Method<&TaskMgr::GetCurTaskFbId>()
        .Method<&TaskMgr::MyPlayPos>()
        .Property<&TaskMgr::IsStandState>()
        .Method<&TaskMgr::MoveToPos>()
        .Method<&AutoPathFindMgr::GetNearPoint>()
        .Method<&TaskMgr::LuaToCSharpWithCollectId>()
        .Method<&TaskMgr::CheckCollectMsg>()
        .Method<&TaskMgr::CheckCollectInScene>()
        .Method<&TaskMgr::Send_CS_CollectData>()
        .Method<&TaskMgr::PlayCollectAnimation>()
        .Method<&TaskMgr::GetFinishLinkStr>()
        .Method<&TaskMgr::GetFinishLinkId>()
        .Method<&TaskMgr::GetUnFinishLink>()
        .Method<&TaskMgr::GetFinishLinkStrs>();
}

}  // namespace Orvex
