/*
 * Moves, places and animates actors for cut-scenes. Before an actor other than the own player is
 * led away, Cast notes where it stood; SendActorsHome takes all of them back and ForgetActors
 * drops the notes. Walking goes through a navigation agent where the actor has one in use,
 * otherwise through its own mover, so stopping and asking handle both. NPCs also have their
 * NavGate set for the length of a walk.
 */
#include "client/world/cutscene/StoryActions.h"

#include <algorithm>
#include <vector>

#include "client/actors/entity/CNpcObject.h"
#include "client/actors/movement/IMove.h"
#include "client/actors/movement/IMoveBase.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/core/CoreEntry.h"
#include "client/core/LogMgr.h"
#include "client/core/tools/CommonTools.h"
#include "client/net/game/NetLogicGame.h"
#include "engine/animation/ClipPlayer.h"
#include "engine/navigation/Navigation.h"

namespace Orvex {

using engine::Vec3;

namespace {

constexpr const char *stand = StateParameter::ANI_NAME_STAND, *run = StateParameter::ANI_NAME_RUN;

/// Those who were led away: the server knows nothing of it.
struct Cast final : engine::WorldModule {
    struct Member {
        ActorRef actor;
        Vec3 place;
        engine::Quat rotation;
    };
    explicit Cast(engine::World&) {}
    static Cast& Current() { return engine::World::Current().Module<Cast>(); }

    // Only the first place counts. An NPC led from x 5 to 10 and then on to 20 goes back to 5. The
    // own player is left out and stays where the cut-scene puts him.
    void Remember(CActorObject& actor) {
        if (actor.IsLocalPlayer()) return;
        if (std::ranges::none_of(members, [&](const Member& member) { return member.actor == &actor; }))
            members.push_back({actor, actor.GetPosition(), actor.GetNode().Rotation()});
    }

    std::vector<Member> members;
};

// Null when the actor isn't moving by agent; the callers then turn to its ordinary movement.
engine::NavMeshAgent* AgentOf(const CActorObject& actor) {
    return actor.m_bAutoMove && actor.m_AutoMove ? actor.m_AutoMove->GetNavMeshAgent() : nullptr;
}

void StopWalk(CActorObject& actor) {
    engine::NavMeshAgent* agent = AgentOf(actor);
    if (!agent) return actor.StopMove(false);
    agent->Stop();
    if (dynamic_cast<CNpcObject*>(&actor)) actor.SetNavGate(false);
}

/// Ends with the actor's life.
engine::Routine StandAtTheEnd(ActorRef npc) {
    while (npc && WalksInStory(*npc)) co_await engine::NextFrame();
    if (npc && npc->NavGate()) npc->SetNavGate(false);
}

}  // namespace

CActorObject* FindInStory(int configID, const std::string& missing) {
    CActorObject* actor = CoreEntry::gActorMgr()->GetActorByConfigID(configID);
    if (!actor) LogMgr::ErrorLog(missing, configID);
    return actor;
}

// Only x and z come from the node. One at (4, 9, 7) above terrain of height 2 gives (4, 2, 7).
Vec3 GroundAt(const engine::Node& place) {
    const Vec3 at = place.Position();
    return {at.x, CommonTools::GetTerrainHeight(at), at.z};
}

void WalkInStory(CActorObject& actor, Vec3 target) {
    // Before the walk begins, or the place noted would no longer be the one to go back to.
    Cast::Current().Remember(actor);
    auto* npc = dynamic_cast<CNpcObject*>(&actor);
    if (npc) npc->setAutoMove();
    actor.MoveToPos(target, true);
    // With the gate set already no second routine is started. One that still waits serves the new
    // walk too, since it asks again each frame.
    if (!npc || npc->NavGate()) return;
    npc->SetNavGate(true);
    npc->StartRoutine(StandAtTheEnd(*npc));
}

bool WalksInStory(const CActorObject& actor) {
    if (const engine::NavMeshAgent* agent = AgentOf(actor)) return agent->RemainingDistance() > 0;
    return actor.m_move && actor.m_move->Status() != MoveStatus::Stopped;
}

void PlaceInStory(int configID, const engine::Node& place, const std::string& missing) {
    CActorObject* actor = FindInStory(configID, missing);
    if (!actor) return;
    Cast::Current().Remember(*actor);
    // Otherwise the old walk would go on from the new place.
    StopWalk(*actor);
    const Vec3 at = GroundAt(place);
    actor->SetPosition(at);
    actor->GetNode().SetRotation(place.Rotation());
    // The server hears of the own player's jump only; the others are moved just here.
    if (configID == 0) NetLogicGame::Instance().SendReqJumpTo(at);
}

void ActInStory(int configID, const std::string& clip, bool isLoop, const std::string& missing) {
    CActorObject* actor = FindInStory(configID, missing);
    if (!actor) return;
    // Other actors get the clip by name along with a state; an NPC plays it directly below.
    if (!dynamic_cast<CNpcObject*>(actor))
        return void(actor->RequestChangeState(
            {.state = isLoop ? AS_STORY_PLAY_ANIM_LOOP : AS_STORY_PLAY_ANIM, .animInStory = clip}));
    actor->PlayAction(clip);
    auto* clips = actor->Owner().Get<engine::ClipPlayer>();
    engine::ClipState* state = clips ? clips->State(clip) : nullptr;
    if (!state) return;
    state->wrapMode = isLoop ? engine::WrapMode::Loop : engine::WrapMode::Once;
    // After a clip that plays once the NPC goes back to standing.
    if (!isLoop) clips->QueueCrossFade(stand, 0.2f);
}

void RunObject(engine::SceneObject& object, Vec3 target) {
    if (auto* actor = object.Get<CActorObject>()) WalkInStory(*actor, target);
    PlayRound(object, run);
}

void PlayRound(engine::SceneObject& object, const std::string& clip) {
    auto* clips = object.Get<engine::ClipPlayer>();
    engine::ClipState* state = clips ? clips->State(clip) : nullptr;
    if (!state) return;
    state->wrapMode = engine::WrapMode::Loop;
    clips->Play(clip);
}

// The list is emptied as it is taken, so a second call moves nobody. Actors that are gone by now
// are skipped.
void SendActorsHome() {
    for (const Cast::Member& member : std::exchange(Cast::Current().members, {})) {
        if (!member.actor) continue;
        StopWalk(*member.actor);
        member.actor->SetPosition(member.place);
        member.actor->GetNode().SetRotation(member.rotation);
    }
}

// Begin calls this when no timeline is running, so that places noted in an earlier cut-scene that
// ran to its end don't pull actors back later.
void ForgetActors() { Cast::Current().members.clear(); }

}  // namespace Orvex
