#pragma once

#include <functional>
#include <map>
#include <memory>
#include <vector>

#include "client/config/ConfigRow.h"
#include "engine/core/Callback.h"
#include "engine/core/World.h"
#include "engine/timeline/Timeline.h"

namespace Orvex {

class EventParameter;
struct MsgData_sDungeonQuestStateUpdate;

/// Plays the cut-scenes that the table t_animation ties to what happens in the game. While one plays, the game is in
/// its cut-scene mode: no stick, no fight of its own, no mount, and the overlay with its skip button.
class PlotAniMgr final : public engine::WorldModule {
public:
    using Call = engine::Callback<void()>;
    static constexpr const char* UI_PATH = "UI/Prefabs/Common/TipCutScene";

    static PlotAniMgr& Instance() { return engine::World::Current().Module<PlotAniMgr>(); }

    explicit PlotAniMgr(engine::World&) {}
    PlotAniMgr(const PlotAniMgr&) = delete;

    /// Once, when the scripts have started.
    void RegisterGameEventListener();

    /// By its row's number, whatever that waits for. The call comes when its timeline is over.
    static void PlayCutScene(int id, Call call);
    /// One that is still to be played.
    bool IsHaveTaskSubmitAnimation(int taskId);
    void ChechSubmitTaskPlayAni(int taskId);

    /// Stops the timeline and nothing else: who skips it then tells its PlayableEvent that it is over.
    void SkipCutScene();
    /// Of the timeline that plays; 0 without one.
    int CurID() const { return m_CurID; }

    static void Describe(engine::TypeBuilder<PlotAniMgr>& type);

private:
    using Rows = std::vector<ConfigRow>;
    struct Index {
        std::map<int, Rows> m_CacheMapAnimation, m_CacheTaskAnimation, m_CacheMonsterAnimation, m_CacheDungeonAnimation;
    };
    using Matches = std::function<bool(const ConfigRow&)>;

    // The events that cut-scenes wait for.
    void OnMapEntered();
    void OnPlayerMoved(const EventParameter& parameter);
    void OnMonsterLoaded(const EventParameter& parameter);
    void OnMonsterDied(const EventParameter& parameter);
    void OnTaskUpdate(const EventParameter& parameter);
    void OnDungeonEntered();
    void OnDungeonQuest(const MsgData_sDungeonQuestStateUpdate& quest);
    void OnResLevelEnd(const EventParameter& parameter);
    void OnPlayCutScene(const EventParameter& parameter);

    /// Read at the first question, when the scripts have their tables.
    const Index& Known();
    /// The first row under that number that matches.
    static ConfigRow Find(const std::map<int, Rows>& rows, int id, const Matches& matches);
    void PlayFirst(const std::map<int, Rows>& rows, int id, const Matches& matches);
    void PlayOfMonster(int configId, int event);
    void PlayOfDungeon(int id, int event);

    void TryPlayerCutScene(const ConfigRow& row, const Call& call = {});
    void PlayTimeline(const ConfigRow& row, const Call& call);
    void Begin(engine::TimelinePlayer& player);
    void OnPlaybackFinished(engine::TimelinePlayer& player);
    void OnMapLeft();
    void End(bool isBrokenOff);
    /// A scene that is gone can't tell that its cut-scene is over.
    engine::Routine Watch();

    std::unique_ptr<Index> m_index;
    int m_CurID = 0;
    Call m_CallBack;
    engine::Ref<engine::TimelinePlayer> m_CurAni;
    double m_LastPlayStopTime = 0;  // in real time; no timeline begins before
    engine::Ref<engine::SceneObject> m_CacheUI;
    engine::RoutineRef m_watch;
};

}  // namespace Orvex
