#pragma once

#include <map>
#include <string>
#include <vector>

#include "client/core/GameEvent.h"
#include "engine/core/Listeners.h"
#include "engine/core/WorldValue.h"
#include "engine/math/Math.h"
#include "engine/timeline/Sequencer.h"
#include "engine/timeline/Timeline.h"

namespace Orvex {

class CActorObject;
class EventParameter;

/// Beside a timeline: its last clip tells here that the cut-scene is over.
class PlayableEvent final : public engine::Component {
public:
    engine::Ref<engine::TimelinePlayer> playableDirector;  // on the same object
    engine::Listeners<void(engine::TimelinePlayer&)> playbackFinished;

    void PlayFinished();

    void OnCreated() override;
    static void Describe(engine::TypeBuilder<PlayableEvent>& type);
};

class StoryMgr {
public:
    /// As the cut-scenes themselves say; for scripts.
    inline static engine::WorldValue<bool> IsInStory;
    static constexpr bool DebugTime = true;

    /// Close enough to be there, also on uneven ground.
    static bool IsMoveTo(engine::Vec3 pos0, engine::Vec3 pos1);

    static void Describe(engine::TypeBuilder<StoryMgr>& type);
};

/// The effects that cut-scenes have hung on actors, by the actor's number in the tables. They end with the cut-scene or
/// with the actor.
class StoryCommonDataPool final : public engine::WorldModule {
public:
    static StoryCommonDataPool& Instance() { return engine::World::Current().Module<StoryCommonDataPool>(); }

    explicit StoryCommonDataPool(engine::World&);
    StoryCommonDataPool(const StoryCommonDataPool&) = delete;

    /// In place of the one before.
    void AddActorEffectRecord(int configId, engine::SceneObject& effect);
    void RemoveActorEffectRecord(int configId);
    void ClearActorEffectRecords();
    void DataClear() { ClearActorEffectRecords(); }
    /// The actor's life ends: who has its body next is to have it bare.
    static void OnActorGone(const CActorObject& actor);

private:
    std::map<int, engine::Ref<engine::SceneObject>> m_EffectRecords;
};

/// Beside a sequence that each role is to see once: how often it did.
class StoryPlayCountSave final : public engine::Component {
public:
    static constexpr const char* KeyTag = "StoryPlayCount-";
    std::string StoryName;

    std::string GetKeyName() const;
    int Get() const;
    /// Written to the disk at once.
    void Set(int v);

    /// Nothing for a sequence with a count above 0.
    static void PlayWithCountLimit(engine::Sequencer& sequence);

    static void Describe(engine::TypeBuilder<StoryPlayCountSave>& type);
};

/// Beside a sequence: plays it when a boss is announced.
class StoryTriggerOnBossBorn final : public engine::Component {
public:
    /// All that live.
    inline static engine::WorldValue<std::vector<engine::Ref<StoryTriggerOnBossBorn>>> triggerList;

    /// The first call makes them listen, through all scenes.
    static void CheckRegister();

    void OnCreated() override;
    void OnDestroyed() override;

private:
    static void OnBossRefresh(GameEvent ge, EventParameter* parameter);
    inline static engine::WorldValue<bool> isRegister;
};

}  // namespace Orvex
