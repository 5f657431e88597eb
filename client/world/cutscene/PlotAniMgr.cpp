/*
 * Turns game events into cut-scenes. A handler picks the first row of the animation table that
 * fits its event, TryPlayerCutScene drops a row that plays once and was played, and the rest run
 * as a video or a timeline. A video is handed to the scripts and not followed further. For a
 * timeline, m_CurID, m_CurAni and m_CallBack say which one is current, from Begin until End. End
 * comes from the finished report, from leaving the map, or from Watch when the scene has vanished.
 */
#include "client/world/cutscene/PlotAniMgr.h"

#include "client/actors/MainPlayer.h"
#include "client/actors/autofight/AutoFightAIMgr.h"
#include "client/actors/entity/CMonsterObject.h"
#include "client/assets/bundle/ResLoader.h"
#include "client/config/CommonDataConfig.h"
#include "client/config/ConfigDataMgr.h"
#include "client/config/MapDataConfig.h"
#include "client/core/MonoHelper.h"
#include "client/core/Tell.h"
#include "client/core/tools/CommonTools.h"
#include "client/core/tools/UiUtil.h"
#include "client/features/player/PlayerUtil.h"
#include "client/features/player/RideData.h"
#include "client/features/quests/DungeonData.h"
#include "client/features/quests/ResLevelData.h"
#include "client/features/quests/TaskMgr.h"
#include "client/net/game/Hear.h"
#include "client/net/records/Dungeons.h"
#include "client/ui/input/GamePadMgr.h"
#include "client/world/MapMgr.h"
#include "client/world/cutscene/StoryActions.h"
#include "client/world/cutscene/StoryTools.h"
#include "client/world/effects/AutoRemove.h"
#include "engine/core/Describe.h"
#include "engine/core/Tree.h"

namespace Orvex {

namespace {

// What the table's columns mean.
enum Time { TRIGGER_TIME_ONCE = 1, TRIGGER_TIME_EVERYTIME };
enum AnimationType { Timeline = 1, Video };
enum SceneEvent { SCENE_TYPE_ENTER = 1, SCENE_TYPE_POSITION };
enum MonsterEvent { MONSTER_TYPE_BORN = 1, MONSTER_TYPE_DIE };
enum DungeonEvent { DUNGEON_TYPE_ENTER = 1, DUNGEON_TYPE_COMPLETE };
enum class AniTaskStateType { None, Accept, Finish, Submit };
/// Maps whose dungeons have cut-scenes.
enum DungeonMap { BossMap = 20, ResLevelMap = 32, QuestMap = 41 };

std::string PlayedKey(const ConfigRow& row) { return "CUT_SCENE_" + std::to_string(row.Get<int>("id")); }
// Row 7 with time 1 counts as played once CUT_SCENE_7 holds 1. A row for every time never counts
// as played, whatever is stored.
bool IsPlayed(const ConfigRow& row) {
    return row.Get<int>("time") == TRIGGER_TIME_ONCE && PlayerUtil::GetInt(PlayedKey(row), 0) == 1;
}

/// The rows whose column has that value.
auto Has(const char* column, int value) {
    return [=](const ConfigRow& row) { return row.Get<int>(column) == value; };
}

// Measured on the ground, without the height. With pos "1,10,20,5" a player at x 13, z 24 is just
// inside, as 9 + 16 = 25 equals 5 * 5. Without the last number the radius is 3, and 25 is more
// than 9. Fewer than three numbers match nowhere.
bool IsAt(const ConfigRow& row, engine::Vec3 place) {
    constexpr int usualRadius = 3;
    const ConfigRow position = ConfigDataMgr::Instance().Map().GetPositionConfig(row.Get<int>("positionid"));
    const std::vector<int> pos = UiUtil::SplitNumber(position.Get<std::string>("pos"), ",");  // ?, x, z, radius
    if (pos.size() < 3) return false;
    const auto x = place.x - static_cast<float>(pos[1]), z = place.z - static_cast<float>(pos[2]);
    const auto radius = static_cast<float>(pos.size() > 3 ? pos[3] : usualRadius);
    return x * x + z * z <= radius * radius;
}

/// That the player is in; 0 for none that has cut-scenes.
int CurrentDungeon() {
    // Without a map the type counts as 0 and falls to the default. The 0 returned there finds
    // nothing, because Known() keeps no row under 0.
    const MapRow* map = MapMgr::Instance().Map();
    switch (map ? map->type : 0) {
        case BossMap:
            return BossFuBenDataMgr::Instance().EnterId;
        case ResLevelMap:
            return ResLevelData::Instance().CurID();
        case QuestMap:
            return TaskMgr::Instance().GetCurTaskFbId();
        default:
            return 0;
    }
}

void PlayVideo(const std::string& url) {
    auto* scripts = engine::lua::Environment::Current();
    const engine::lua::Table player(scripts ? scripts->Find("VideoPlayerManager") : engine::lua::Value());
    if (!url.empty())
        player.Get<engine::lua::Function<void(engine::lua::Table, std::string)>>("PlayVideoByURL")(player, url);
}

// The event counts the other way round: 0 shows the stick, 1 hides it.
void ShowStick(bool isShown) { Tell(GE_JOYSTICK_STATE, isShown ? 0 : 1, 1); }

}  // namespace

void PlotAniMgr::RegisterGameEventListener() {
    Hear<&PlotAniMgr::OnMapEntered>(GE_AFTER_LOADSCENE, this);
    Hear<&PlotAniMgr::OnDungeonEntered>(GE_AFTER_LOADSCENE, this);
    Hear<&PlotAniMgr::OnPlayerMoved>(GE_PLAYER_MOVE_POSITION, this);
    Hear<&PlotAniMgr::OnMonsterLoaded>(GE_MONSTER_LOADED, this);
    Hear<&PlotAniMgr::OnMonsterDied>(GE_MONSTER_DEATH, this);
    Hear<&PlotAniMgr::OnTaskUpdate>(GE_CC_TaskUpdate, this);
    Hear<&PlotAniMgr::OnDungeonQuest>(GE_CC_DungeonQuestUpdate, this);
    Hear<&PlotAniMgr::OnResLevelEnd>(GE_RESLEVEL_END, this);
    Hear<&PlotAniMgr::OnPlayCutScene>(GE_CUT_SCENE_PLAY, this);
    Hear<&PlotAniMgr::OnMapLeft>(GE_BEGIN_LOADSCENE, this);
}

const PlotAniMgr::Index& PlotAniMgr::Known() {
    if (m_index) return *m_index;
    m_index = std::make_unique<Index>();
    for (const auto& [id, row] : ConfigDataMgr::Instance().Common().Animations()) {
        // A 0 in the column means that the row doesn't belong in that list. A row can be in
        // several: with sceneid 5 and monsterid 12 it is under 5 for maps and under 12 for
        // monsters, and the event column tested by the handler decides.
        auto add = [&](std::map<int, Rows>& rows, const char* column) {
            if (const int key = row.Get<int>(column)) rows[key].push_back(row);
        };
        add(m_index->m_CacheMapAnimation, "sceneid");
        add(m_index->m_CacheTaskAnimation, "questid");
        add(m_index->m_CacheMonsterAnimation, "monsterid");
        if (row.Get<int>("dungeontype") != 0) add(m_index->m_CacheDungeonAnimation, "dungeonid");
    }
    return *m_index;
}

ConfigRow PlotAniMgr::Find(const std::map<int, Rows>& rows, int id, const Matches& matches) {
    const auto found = rows.find(id);
    if (found == rows.end()) return {};
    const auto row = std::ranges::find_if(found->second, matches);
    return row == found->second.end() ? ConfigRow() : *row;
}

// Whether the row was played is asked after the search, so a first match that was played isn't
// passed over for a later one.
void PlotAniMgr::PlayFirst(const std::map<int, Rows>& rows, int id, const Matches& matches) {
    if (const ConfigRow row = Find(rows, id, matches)) TryPlayerCutScene(row);
}

void PlotAniMgr::OnMapEntered() {
    PlayFirst(Known().m_CacheMapAnimation, MapMgr::Instance().EnterMapId, Has("scene", SCENE_TYPE_ENTER));
}

void PlotAniMgr::OnPlayerMoved(const EventParameter& parameter) {
    const auto* place = parameter.objParameter.As<engine::Vec3*>();
    if (!place) return;
    // The scene column is tested first, which spares other rows the position lookup and the
    // splitting of its text.
    PlayFirst(Known().m_CacheMapAnimation, MapMgr::Instance().EnterMapId,
              [&](const ConfigRow& row) { return row.Get<int>("scene") == SCENE_TYPE_POSITION && IsAt(row, *place); });
}

void PlotAniMgr::PlayOfMonster(int configId, int event) {
    // With sceneid 0 the row plays on whichever map the monster is; another number ties it to that
    // map.
    PlayFirst(Known().m_CacheMonsterAnimation, configId, [&](const ConfigRow& row) {
        const int map = row.Get<int>("sceneid");
        return row.Get<int>("monster") == event && (map == 0 || map == MapMgr::Instance().EnterMapId);
    });
}

void PlotAniMgr::OnMonsterLoaded(const EventParameter& parameter) {
    if (const auto* monster = parameter.objParameter.As<CEntity*>())
        PlayOfMonster(monster->m_ConfigID, MONSTER_TYPE_BORN);
}

void PlotAniMgr::OnMonsterDied(const EventParameter& parameter) {
    const auto* monster = parameter.goParameter ? parameter.goParameter->Get<CMonsterObject>() : nullptr;
    if (monster) PlayOfMonster(monster->m_ConfigID, MONSTER_TYPE_DIE);
}

void PlotAniMgr::OnTaskUpdate(const EventParameter& parameter) {
    auto state = AniTaskStateType::None;
    switch (static_cast<TaskMgr::TaskEnum>(parameter.intParameter)) {
        case TaskMgr::TaskEnum::add:
            state = AniTaskStateType::Accept;
            break;
        case TaskMgr::TaskEnum::finish:
            state = AniTaskStateType::Finish;
            break;
        default:
            return;
    }
    PlayFirst(Known().m_CacheTaskAnimation, parameter.intParameter1, Has("quest", static_cast<int>(state)));
}

void PlotAniMgr::PlayOfDungeon(int id, int event) {
    PlayFirst(Known().m_CacheDungeonAnimation, id, Has("dungeontype", event));
}

void PlotAniMgr::OnDungeonEntered() { PlayOfDungeon(CurrentDungeon(), DUNGEON_TYPE_ENTER); }
void PlotAniMgr::OnDungeonQuest(const MsgData_sDungeonQuestStateUpdate& quest) {
    if (quest.state == 0) PlayOfDungeon(CurrentDungeon(), DUNGEON_TYPE_COMPLETE);
}
// The stage is no longer the current one by then.
void PlotAniMgr::OnResLevelEnd(const EventParameter& parameter) {
    if (parameter.intParameter == 1) PlayOfDungeon(parameter.intParameter1, DUNGEON_TYPE_COMPLETE);
}

void PlotAniMgr::PlayCutScene(int id, Call call) {
    EventParameterPtr parameter = EventParameter::Get(id);
    parameter->objParameter = std::make_shared<Call>(std::move(call));
    Raise(GE_CUT_SCENE_PLAY, parameter);
}

void PlotAniMgr::OnPlayCutScene(const EventParameter& parameter) {
    const ConfigRow row = ConfigDataMgr::Instance().Common().GetAnimationConfig(parameter.intParameter);
    // PlayCutScene sends a Call, which is tried first; otherwise the parameter is read as a
    // script's function.
    const auto* call = parameter.objParameter.As<Call*>();
    if (row) TryPlayerCutScene(row, call ? *call : parameter.objParameter.AsScriptValue().As<Call>());
}

bool PlotAniMgr::IsHaveTaskSubmitAnimation(int taskId) {
    const ConfigRow row =
        Find(Known().m_CacheTaskAnimation, taskId, Has("quest", static_cast<int>(AniTaskStateType::Submit)));
    return row && !IsPlayed(row);
}

void PlotAniMgr::ChechSubmitTaskPlayAni(int taskId) {
    PlayFirst(Known().m_CacheTaskAnimation, taskId, Has("quest", static_cast<int>(AniTaskStateType::Submit)));
}

void PlotAniMgr::TryPlayerCutScene(const ConfigRow& row, const Call& call) {
    if (IsPlayed(row)) return;
    // Must follow the question above: marked earlier, a row that plays once would count as played
    // before its first time.
    if (row.Get<int>("time") == TRIGGER_TIME_ONCE) PlayerUtil::SetInt(PlayedKey(row), 1);
    const int kind = row.Get<int>("animationtype");
    // A video gets neither the call nor a number in m_CurID, so the cut-scene mode and End have no
    // part in it.
    if (kind == Video) PlayVideo(row.Get<std::string>("animation"));
    if (kind == Timeline) PlayTimeline(row, call);
}

void PlotAniMgr::PlayTimeline(const ConfigRow& row, const Call& call) {
    // A timeline begun at 100 with a Delay of 30 keeps others out until 130; at 130 the next may
    // begin. Videos don't come through here.
    if (engine::RealNow() < m_LastPlayStopTime) return;
    const auto path = row.Get<std::string>("animation");
    const auto original = CoreEntry::gResLoader()->LoadResource(path);
    if (!original) return LogMgr::ErrorLog("加载过场动画失败 path:{0}", path);
    engine::SceneObject& scene = engine::Instantiate(original->Root());
    auto* player = scene.Get<engine::TimelinePlayer>();
    if (!player) return LogMgr::ErrorLog("The cut-scene has no timeline, path:{0}", path);
    scene.GetOrAdd<PlayableEvent>().playbackFinished.Add(
        engine::Delegate<void(engine::TimelinePlayer&)>::Of<&PlotAniMgr::OnPlaybackFinished>(this));
    // Both are set before Begin, which sends m_CurID with the start event and starts Watch, whose
    // loop ends at 0.
    m_CurID = row.Get<int>("id");
    m_CallBack = call;
    Begin(*player);
    const auto* end = scene.Get<AutoRemove>();
    m_LastPlayStopTime = engine::RealNow() + (end ? end->Delay : 0);
}

void PlotAniMgr::Begin(engine::TimelinePlayer& player) {
    RideData::Instance().SendChangeRideStateRequest(0);
    if (CPlayerObject* rider = MainPlayer()) rider->GetDownHorse();
    ShowStick(false);
    if (m_CacheUI)
        m_CacheUI->SetActive(true);
    else
        m_CacheUI = CommonTools::AddSubChild(nullptr, UI_PATH);
    CoreEntry::gAutoAIMgr()->SetIsSuspend(true);
    // A timeline that takes over from a running one keeps the remembered places, since the first
    // may have led actors away already. This has to come before m_CurAni is set, or the list would
    // not be cleared here.
    if (!m_CurAni) ForgetActors();
    m_CurAni = player;  // one that plays already goes on to its own end, which is nobody's any more
    player.Play();
    // One watch is enough: it reads the fields afresh each frame, so one left from the last
    // cut-scene goes on with this one.
    if (!m_watch || m_watch->Done()) m_watch = MonoHelper::Instance()->StartRoutine(Watch());
    Tell(GE_CC_StoryStart, m_CurID);
}

// m_CurAni stays set, so that OnPlaybackFinished still knows the player when the report comes. As
// it no longer plays by then, the cut-scene counts as broken off.
void PlotAniMgr::SkipCutScene() {
    if (m_CurAni) m_CurAni->Stop();
}

void PlotAniMgr::OnPlaybackFinished(engine::TimelinePlayer& player) {
    engine::Destroy(player.Owner(), 0.1f);
    // A timeline that was replaced loses its scene too, but must not end the one that took its
    // place.
    if (m_CurAni == &player) End(!player.IsPlaying());
}

// Another map may have the same scene, which then stays with all that is in it.
void PlotAniMgr::OnMapLeft() {
    if (!m_CurAni) return;
    engine::Destroy(m_CurAni->Owner());
    // Ends at once instead of waiting for Watch, which then finds m_CurID at 0 and finishes.
    End(true);
}

engine::Routine PlotAniMgr::Watch() {
    // A number without a player means that the scene went away unreported. The loop goes on after
    // End, as a new cut-scene may have begun in it.
    while (m_CurID != 0) {
        if (!m_CurAni) End(true);
        co_await engine::NextFrame();
    }
}

// A listener may begin the next one.
void PlotAniMgr::End(bool isBrokenOff) {
    // The fields are emptied before anyone is told. Emptied later, they would wipe out the number,
    // call and player of a cut-scene that a listener has just begun.
    const int id = std::exchange(m_CurID, 0);
    const Call call = std::exchange(m_CallBack, {});
    m_CurAni = nullptr;
    // Clips that didn't get to run can't put back what earlier ones changed, so it is done here.
    // After a full run the actors stay where the timeline left them.
    if (isBrokenOff) {
        SendActorsHome();
        CoreEntry::gJoystickMgr()->SetEnabled(true);  // its clips may have switched it off
        StoryMgr::IsInStory = false;
    }
    ShowStick(true);
    if (m_CacheUI) m_CacheUI->SetActive(false);
    CoreEntry::gAutoAIMgr()->SetIsSuspend(false);
    // Told after the mode is off, or the lines above would switch it off for a cut-scene begun in
    // answer.
    Tell(GE_CC_StoryEnd, id);
    call();
}

void PlotAniMgr::Describe(engine::TypeBuilder<PlotAniMgr>& type) {
    type.Property<&PlotAniMgr::Instance>()
        .Property<&PlotAniMgr::CurID>()
        .Property<&PlotAniMgr::m_CurAni>()
        .Method<&PlotAniMgr::PlayCutScene, nullptr>()
        .Method<&PlotAniMgr::IsHaveTaskSubmitAnimation>()
        .Method<&PlotAniMgr::SkipCutScene>();
}

}  // namespace Orvex
