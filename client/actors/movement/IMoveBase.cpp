/*
 * Keeps the walking status of an actor and ties it to the actor's own state, while derived movers
 * do the steps. FrameStep passes the frame time to UpdateImpl as long as the status is Running or
 * PrepareStop. A change through SetStatus also asks the actor to run or to stand; code that writes
 * the status directly leaves the actor's state alone. Until DoInit has supplied the actor,
 * requests to it are skipped.
 */
#include "client/actors/movement/IMoveBase.h"

#include "client/actors/entity/CActorObject.h"
#include "client/actors/pathfinding/WayPointPathFinder.h"
#include "client/actors/spawn/CSConverter.h"
#include "client/core/tools/CommonTools.h"
#include "engine/core/World.h"

namespace Orvex {

// Defined here because unique_ptr needs the complete path finder type to destroy it, and the
// header only declares that type.
IMoveBase::IMoveBase() = default;
IMoveBase::~IMoveBase() = default;

void IMoveBase::DoInit(CActorObject& actor) {
    actorObj = actor;
    status = MoveStatus::Stopped;
    if (!pathFinder) pathFinder = std::make_unique<WayPointPathFinder>();
    actor.SetAutoPathFind(false);
}

void IMoveBase::FrameStep() {
    if (status == MoveStatus::Running || status == MoveStatus::PrepareStop)
        UpdateImpl(engine::World::Current().time.delta);
}

void IMoveBase::SetStatus(MoveStatus value) {
    status = value;
    OnStatusChanged();
}

void IMoveBase::OnStatusChanged() {
    // Pause requests nothing, so the actor keeps the state it had. PrepareStop counts as running:
    // the last part of the way is still to be walked.
    if (!actorObj || status == MoveStatus::Pause) return;
    bool stops = status == MoveStatus::Stopped;
    actorObj->RequestChangeState(stops ? int{AS_STAND} : int{AS_RUN});
    // Who heard of it may have ordered the next move.
    if (stops && status == MoveStatus::Stopped && actorObj) actorObj->SetAutoPathFind(false);
}

float IMoveBase::GetSpeed() const { return actorObj ? actorObj->GetSpeed() : 4; }

void IMoveBase::FaceTo(engine::SceneObject& target) {
    ACTOR_STATE state = actorObj ? actorObj->curActorState() : AS_NONE;
    if (state == AS_RUN || state == AS_RUN_TO_ATTACK) FaceTo(target.GetNode().Position());
}
void IMoveBase::FaceTo(Vec3 position) {
    if (actorObj) actorObj->FaceTo(position);
}

// Without a path finder nothing is blocked, so IsCanArrived says yes everywhere.
bool IMoveBase::IsBlocked(Vec3 position) const { return pathFinder && pathFinder->IsBlocked(position); }

void IMoveBase::SetServerPosition(Vec2 position) {
    Vec3 place = CSConverter::ConvertToClientPosition(position);
    place.y = CommonTools::GetTerrainHeight(place);
    GetNode().SetPosition(place);
    // Not through SetStatus, which would ask the actor to stand.
    status = MoveStatus::Stopped;
}
void IMoveBase::SetServerRotation(float rotation) {
    GetNode().SetRotation(CSConverter::ConvertToClientRotation(rotation, GetNode().Rotation()));
}
void IMoveBase::SetServerPositionAndRotation(Vec2 position, float rotation) {
    SetServerPosition(position);
    SetServerRotation(rotation);
}
engine::Vec2 IMoveBase::GetServerPosition() const { return CSConverter::ConvertToServerPosition(GetNode().Position()); }
float IMoveBase::GetServerRotation() const { return CSConverter::ConvertToServerRotation(GetNode().Rotation()); }
void IMoveBase::GetServerPositionAndRotation(Vec2& position, float& rotation) const {
    position = GetServerPosition();
    rotation = GetServerRotation();
}

engine::Vec3 IMoveBase::OnGround(Vec3 place) {
    // Height 0 means that no ground was found: a place at y = 7 then stays at 7, while a height of
    // 3.5 puts it at 3.5.
    if (float height = CommonTools::GetTerrainHeight(place); height != 0) place.y = height;
    return place;
}

}  // namespace Orvex
