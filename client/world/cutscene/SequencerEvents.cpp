/*
 * Carries out the steps of a sequence on actors and objects: walking, placing, animating, effects,
 * talk and the story flag. Each event does its work in FireEvent, mostly by way of StoryActions,
 * on an actor found by its number or on the affected object. The two walking events also start a
 * routine that looks at the end of each frame whether the walk is over, and then makes the walker
 * stand. The Describe methods at the end name the fields to the engine.
 */
#include "client/world/cutscene/SequencerEvents.h"

#include "client/actors/entity/CActorObject.h"
#include "client/actors/entity/NPCTools.h"
#include "client/actors/movement/IMove.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/assets/bundle/ResLoader.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/core/LogMgr.h"
#include "client/world/cutscene/StoryActions.h"
#include "client/world/cutscene/StoryTools.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/core/Describe.h"
#include "engine/core/Tree.h"

namespace Orvex {

using engine::Vec3;

namespace {

// FindInStory fills the {0} with the number it looked for.
constexpr const char* missing = "播放动画，找不到角色 cfgid:{0}";

void LogWay(const char* text, const engine::SequencerEvent& event, const engine::SceneObject& who) {
    const engine::Sequencer* sequence = event.Sequence();
    LogMgr::WarningLog("{0}{1} {2}", text, who.Name(), sequence ? sequence->RunningTime() : 0);
}
void LogWayBegin(const engine::SequencerEvent& event, const engine::SceneObject& who) {
    LogWay("寻路开始 : ", event, who);
}
void LogWayEnd(const engine::SequencerEvent& event, const engine::SceneObject& who) {
    LogWay("寻路结束 : ", event, who);
}

}  // namespace

void StoryMoveTo::FireEvent() {
    if (!CoreEntry::GetInitUI() || !DstPos) return;
    CActorObject* actor = FindInStory(ConfigID, missing);
    if (!actor) return;
    // Worked out once: if DstPos moves later, the walk still goes to the old place.
    const Vec3 target = GroundAt(*DstPos);
    // The walk has to begin before StopThere, which takes an actor that isn't walking as held up
    // and gives up on it.
    WalkInStory(*actor, target);
    LogWayBegin(*this, actor->Owner());
    StartRoutine(StopThere(*actor, target));
}

// Ends when the actor is gone, has arrived or has stopped elsewhere. The parameters are values
// because the routine runs on after FireEvent has returned; a reference to its locals would then
// point nowhere.
engine::Routine StoryMoveTo::StopThere(engine::LifeRef<CActorObject> actor, Vec3 target) {
    auto isThere = [&] { return StoryMgr::IsMoveTo(actor->GetPosition(), target); };
    // Who was held up may come past much later, and has then nothing to do with it any more.
    while (actor && !isThere() && WalksInStory(*actor)) co_await engine::EndOfFrame();
    if (!actor) co_return;
    LogWayEnd(*this, actor->Owner());
    // Held up on the way: the actor keeps the state that whatever stopped it has given it.
    if (!isThere()) co_return;
    actor->StopAll();
    if (actor->m_AutoMove) actor->m_AutoMove->SetAgentEnable(false);
    actor->RequestChangeState({.state = AS_STORY_STAND});
    if (actor->NavGate()) actor->SetNavGate(false);  // an NPC has no such state
}

void StoryGameObjectMoveTo::FireEvent() {
    if (!AffectedObject || !DstPos) return;
    const Vec3 target = GroundAt(*DstPos);
    RunObject(*AffectedObject, target);
    LogWayBegin(*this, *AffectedObject);
    StartRoutine(StandThere(*AffectedObject, target, DstPos->Rotation()));
}

engine::Routine StoryGameObjectMoveTo::StandThere(engine::LifeRef<engine::SceneObject> object, Vec3 target,
                                                  engine::Quat rotation) {
    // The actor is looked up again each frame. An object without one doesn't walk, so it is made
    // to stand without a wait.
    auto walks = [&] {
        auto* actor = object->Get<CActorObject>();
        return actor && !StoryMgr::IsMoveTo(actor->GetPosition(), target) && WalksInStory(*actor);
    };
    while (object && walks()) co_await engine::EndOfFrame();
    if (!object) co_return;
    // Unlike in StopThere, an object that was held up short of the target is also made to stand
    // and is turned.
    PlayRound(*object, StateParameter::ANI_NAME_STAND);
    object->GetNode().SetRotation(rotation);
    LogWayEnd(*this, *object);
}

void StorySetPositoin::FireEvent() {
    if (DstPos) PlaceInStory(ConfigID, *DstPos, "直接设置位置，找不到角色 cfgid:{0}");
}

void StoryPlayAnim::FireEvent() { ActInStory(ConfigID, AnimName, IsLoop, missing); }

void StoryGameObjectPlayAnimEvent::FireEvent() {
    auto* clips = AffectedObject ? AffectedObject->Get<engine::ClipPlayer>() : nullptr;
    // Without a clip player, a clip, or a state under the clip's name there is nothing to set, and
    // the event just logs that.
    engine::ClipState* state = clips && animationClip ? clips->State(animationClip->name) : nullptr;
    if (!state) return LogMgr::Log("{0} has nothing to play", engine::Component::Describe());
    state->wrapMode = wrapMode;
    state->speed = playbackSpeed;
    clips->Play(animationClip->name);
}

// A clip of length 3 lasts 2 at speed 1.5 and 6 at speed 0.5. A loop has no end of its own, and a
// speed of 0 can't be divided by, so both keep the duration they have.
void StoryGameObjectPlayAnimEvent::ProcessEvent(float) {
    if (animationClip && wrapMode != engine::WrapMode::Loop && playbackSpeed > 0)
        duration = animationClip->Length() / playbackSpeed;
}

void StoryAddActorEffect::FireEvent() {
    // The path is loaded only when no object was given to copy.
    const auto loaded = EffectPreloadGo ? nullptr : CoreEntry::gResLoader()->LoadResource(EffectPath);
    if (!EffectPreloadGo && !loaded) return LogMgr::ErrorLog("Effect resource is invalid, path:{0}", EffectPath);
    engine::SceneObject& effect = engine::Instantiate(loaded ? loaded->Root() : *EffectPreloadGo);
    CActorObject* actor = CoreEntry::gActorMgr()->GetActorByConfigID(ConfigId);
    if (!actor) return LogMgr::ErrorLog("Effect parent can't find attach path:{0}", AttachPath);
    // An empty path and one that leads to no node both end at the actor's own node.
    engine::Node* socket = AttachPath.empty() ? nullptr : actor->GetNode().FindChild(AttachPath);
    effect.GetNode().SetParent(socket ? socket : &actor->GetNode(), false);
    // After the change of parent, so that the effect sits right on the socket wherever its
    // template was.
    effect.GetNode().ResetLocal();
    effect.SetActive(true);
    // Recorded under the actor's number, by which StoryRemoveActorEffect asks for its removal.
    StoryCommonDataPool::Instance().AddActorEffectRecord(ConfigId, effect);
}

void StoryRemoveActorEffect::FireEvent() { StoryCommonDataPool::Instance().RemoveActorEffectRecord(ConfigId); }
void StoryBossName::FireEvent() { Raise(GE_CC_StoryBossName, EventParameter::Get()); }
void StoryNpcTalkEvent::FireEvent() { NPCTools::Instance().OpenNpcTk(NPCTalkID, 0); }
// The flag is shared with the timelines: PlotAniMgr::End clears it when one is broken off, whoever
// set it.
void SetInStory::FireEvent() { StoryMgr::IsInStory = IsIn; }

void StoryMoveTo::Describe(engine::TypeBuilder<StoryMoveTo>& type) {
    type.Base<SequencerEvent>().Field<&StoryMoveTo::ConfigID>().Field<&StoryMoveTo::DstPos>();
}
// AffectedObject isn't named here, as it comes from the base.
void StoryGameObjectMoveTo::Describe(engine::TypeBuilder<StoryGameObjectMoveTo>& type) {
    type.Base<SequencerEvent>().Field<&StoryGameObjectMoveTo::DstPos>();
}
void StorySetPositoin::Describe(engine::TypeBuilder<StorySetPositoin>& type) {
    type.Base<SequencerEvent>().Field<&StorySetPositoin::ConfigID>().Field<&StorySetPositoin::DstPos>();
}
void StoryPlayAnim::Describe(engine::TypeBuilder<StoryPlayAnim>& type) {
    type.Base<SequencerEvent>()
        .Field<&StoryPlayAnim::ConfigID>()
        .Field<&StoryPlayAnim::IsLoop>()
        .Field<&StoryPlayAnim::AnimName>();
}
void StoryGameObjectPlayAnimEvent::Describe(engine::TypeBuilder<StoryGameObjectPlayAnimEvent>& type) {
    type.Base<SequencerEvent>()
        .Field<&StoryGameObjectPlayAnimEvent::animationClip>()
        .Field<&StoryGameObjectPlayAnimEvent::wrapMode>()
        .Field<&StoryGameObjectPlayAnimEvent::playbackSpeed>();
}
void StoryAddActorEffect::Describe(engine::TypeBuilder<StoryAddActorEffect>& type) {
    type.Base<SequencerEvent>()
        .Field<&StoryAddActorEffect::EffectPreloadGo>()
        .Field<&StoryAddActorEffect::EffectPath>()
        .Field<&StoryAddActorEffect::ConfigId>()
        .Field<&StoryAddActorEffect::AttachPath>();
}
void StoryRemoveActorEffect::Describe(engine::TypeBuilder<StoryRemoveActorEffect>& type) {
    type.Base<SequencerEvent>().Field<&StoryRemoveActorEffect::ConfigId>();
}
void StoryNpcTalkEvent::Describe(engine::TypeBuilder<StoryNpcTalkEvent>& type) {
    type.Base<SequencerEvent>().Field<&StoryNpcTalkEvent::NPCTalkID>();
}
void StoryEnableJoyStick::Describe(engine::TypeBuilder<StoryEnableJoyStick>& type) {
    type.Base<SequencerEvent>().Field<&StoryEnableJoyStick::IsEnable>();
}
void SetInStory::Describe(engine::TypeBuilder<SetInStory>& type) {
    type.Base<SequencerEvent>().Field<&SetInStory::IsIn>();
}

}  // namespace Orvex
