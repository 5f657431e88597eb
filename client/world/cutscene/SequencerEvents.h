#pragma once

#include "engine/animation/Clip.h"
#include "engine/pool/LifeRef.h"
#include "engine/timeline/Sequencer.h"

/// What sequences can do, beside the engine's own events. Those of the same name as a clip of StoryClips.h do as it
/// does.
namespace Orvex {

class CActorObject;

/// Stops the actor when it is there.
class StoryMoveTo final : public engine::SequencerEvent {
public:
    int ConfigID = 0;  // of the actor; 0: the own player
    engine::Ref<engine::Node> DstPos;

    void FireEvent() override;
    static void Describe(engine::TypeBuilder<StoryMoveTo>& type);

private:
    engine::Routine StopThere(engine::LifeRef<CActorObject> actor, engine::Vec3 target);
};

/// The object stands when it is there, turned as the place is.
class StoryGameObjectMoveTo final : public engine::SequencerEvent {
public:
    engine::Ref<engine::Node> DstPos;

    void FireEvent() override;
    static void Describe(engine::TypeBuilder<StoryGameObjectMoveTo>& type);

private:
    engine::Routine StandThere(engine::LifeRef<engine::SceneObject> object, engine::Vec3 target, engine::Quat rotation);
};

class StorySetPositoin final : public engine::SequencerEvent {
public:
    int ConfigID = 0;
    engine::Ref<engine::Node> DstPos;

    void FireEvent() override;
    static void Describe(engine::TypeBuilder<StorySetPositoin>& type);
};

class StoryPlayAnim final : public engine::SequencerEvent {
public:
    int ConfigID = 0;
    bool IsLoop = false;
    std::string AnimName;

    void FireEvent() override;
    static void Describe(engine::TypeBuilder<StoryPlayAnim>& type);
};

/// By the affected object's own clip player. Lasts as long as the clip, unless that goes round.
class StoryGameObjectPlayAnimEvent final : public engine::SequencerEvent {
public:
    engine::AssetPtr<engine::Clip> animationClip;
    engine::WrapMode wrapMode = engine::WrapMode::Once;
    float playbackSpeed = 1;

    void FireEvent() override;
    void ProcessEvent(float seconds) override;
    static void Describe(engine::TypeBuilder<StoryGameObjectPlayAnimEvent>& type);
};

/// Hangs an effect on an actor, for the rest of the cut-scene.
class StoryAddActorEffect final : public engine::SequencerEvent {
public:
    engine::Ref<engine::SceneObject> EffectPreloadGo;  // to be copied; none: what is at the path
    std::string EffectPath;
    int ConfigId = 0;
    std::string AttachPath;  // of a node below the actor; without one on the actor itself

    void FireEvent() override;
    static void Describe(engine::TypeBuilder<StoryAddActorEffect>& type);
};

class StoryRemoveActorEffect final : public engine::SequencerEvent {
public:
    int ConfigId = 0;

    void FireEvent() override;
    static void Describe(engine::TypeBuilder<StoryRemoveActorEffect>& type);
};

class StoryBossName final : public engine::SequencerEvent {
public:
    void FireEvent() override;
};

class StoryNpcTalkEvent final : public engine::SequencerEvent {
public:
    int NPCTalkID = 0;

    void FireEvent() override;
    static void Describe(engine::TypeBuilder<StoryNpcTalkEvent>& type);
};

/// Stands in sequences without effect: the player steers on. Only the clip of that name takes the stick away.
class StoryEnableJoyStick final : public engine::SequencerEvent {
public:
    bool IsEnable = false;

    void FireEvent() override {}
    static void Describe(engine::TypeBuilder<StoryEnableJoyStick>& type);
};

class SetInStory final : public engine::SequencerEvent {
public:
    bool IsIn = false;

    void FireEvent() override;
    static void Describe(engine::TypeBuilder<SetInStory>& type);
};

}  // namespace Orvex
