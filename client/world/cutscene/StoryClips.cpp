/*
 * Carries out the clips of cut-scene timelines at the moment they begin. A clip that means an
 * actor hands its number to the shared story helpers, which seek the actor then and there; one
 * that means an object uses the reference set in the scene. The rest open a talk, raise an event,
 * switch the stick or write the cut-scene flag. The closing clip goes through the PlayableEvent
 * beside the timeline player, whose listeners then learn that the cut-scene is over.
 */
#include "client/world/cutscene/StoryClips.h"

#include "client/actors/entity/NPCTools.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/ui/input/GamePadMgr.h"
#include "client/world/cutscene/PlotAniMgr.h"
#include "client/world/cutscene/SequencerEvents.h"
#include "client/world/cutscene/StoryActions.h"
#include "client/world/cutscene/StoryTools.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/core/Describe.h"

namespace Orvex {

namespace {

// Shared by the clips that walk, place and animate an actor, so this text in the log doesn't tell
// which of them failed.
constexpr const char* missing = "播放动画，找不到角色 cfgid:{0}";

}  // namespace

void StoryMoveToBehaviour::Begin() {
    // Asked before the actor is sought: a clip without a place says nothing in the log about a
    // missing actor.
    if (!CoreEntry::GetInitUI() || !DstPos) return;
    // The ground is worked out once, here. A place that moves later isn't followed.
    if (CActorObject* actor = FindInStory(ConfigID, missing)) WalkInStory(*actor, GroundAt(*DstPos));
}

void StoryGameObjectMoveToBehaviour::Begin() {
    if (AffectedObject && DstPos) RunObject(*AffectedObject, GroundAt(*DstPos));
}

void StorySetPositoinBehaviour::Begin() {
    // Takes the node and not just a point, since the actor also takes over its turn.
    if (DstPos) PlaceInStory(ConfigID, *DstPos, missing);
}

void StoryFindActorPlayAnimBehaviour::Begin() { ActInStory(ConfigID, AnimName, IsLoop, missing); }

void StoryPlayAnimationBehaviour::Begin() {
    if (!animationClip || !bound) return;
    auto& clips = bound->GetOrAdd<engine::ClipPlayer>();
    const std::string& name = animationClip->name;
    // The name is the key: a second clip of the same name isn't added, and the one already there
    // plays.
    if (!clips.Has(name)) clips.Add(animationClip, name);
    // One that runs goes on undisturbed and keeps its wrap mode and speed.
    if (clips.IsPlaying(name)) return;
    // Found or added above, hence no check for null.
    engine::ClipState& state = *clips.State(name);
    state.wrapMode = wrapMode;
    state.speed = playbackSpeed;
    clips.Play(name);
}

void StoryNpcTalkEventBehaviour::Begin() { NPCTools::Instance().OpenNpcTk(NPCTalkID, 0); }

void StoryBossNameBehaviour::Begin() { Raise(GE_CC_StoryBossName, EventParameter::Get()); }

void StoryEnableJoyStickBehaviour::Begin() {
    CoreEntry::gJoystickMgr()->SetEnabled(IsEnable);
    // Runs opposite to the flag: 0 when the stick is enabled, 1 when it isn't.
    EventParameterPtr state = EventParameter::Get(IsEnable ? 0 : 1);
    state->intParameter1 = 1;
    Raise(GE_JOYSTICK_STATE, state);
}

void SetInStoryBehaviour::Begin() { StoryMgr::IsInStory = IsIn; }

void StoryTimelineDestroyBehaviour::Begin() {
    // Without a PlayableEvent on the player's object nobody hears of the end.
    auto* end = player ? player->Owner().Get<PlayableEvent>() : nullptr;
    if (end) end->PlayFinished();
}

void RegisterStoryTypes() {
    engine::RegisterTypes<PlotAniMgr, PlayableEvent, StoryMgr, StoryPlayCountSave, StoryTriggerOnBossBorn>();
    // Tracks are listed, not their clips or behaviours; a new kind of clip needs its track here.
    engine::RegisterTypes<StoryMoveToTrack, StoryGameObjectMoveToTrack, StorySetPositoinTrack,
                          StoryFindActorPlayAnimTrack, StoryPlayAnimationTrack, StoryNpcTalkEventTrack,
                          StoryBossNameTrack, StoryEnableJoyStickTrack, SetInStoryTrack, StoryTimelineDestroyTrack>();
    engine::RegisterTypes<StoryMoveTo, StoryGameObjectMoveTo, StorySetPositoin, StoryPlayAnim,
                          StoryGameObjectPlayAnimEvent, StoryAddActorEffect, StoryRemoveActorEffect, StoryBossName,
                          StoryNpcTalkEvent, StoryEnableJoyStick, SetInStory>();
}

}  // namespace Orvex
