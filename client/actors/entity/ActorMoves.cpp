/*
 * Moves, turns and stops an actor, and locks its input. Moves to a point go either straight to
 * m_move or through RunTo, which asks for the running state first and then uses the automatic
 * mover if that is switched on, otherwise m_move. If the state is refused, the current state has
 * its say: an aiming actor is turned, and one whose state can move is told so through StateMove.
 * MoveToDir follows a similar path for a direction, but also obeys the input locks.
 */
#include "client/actors/entity/CActorObject.h"
#include "client/actors/movement/IMove.h"
#include "client/actors/movement/IMoveBase.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "engine/core/Describe.h"
#include "engine/core/Node.h"

namespace Orvex {

// Without a state change the result is true whatever the mover answers; with one, it comes from
// RunTo.
bool CActorObject::MoveToPos(Vec3 pos, bool bChangeState) {
    if (IsDeath() || !m_move) return false;
    if (!bChangeState) return m_move->MovePosition(pos), true;
    FaceTo(pos);
    return RunTo(pos, true);
}

// Unlike MoveToPos, this doesn't turn the actor first, and a failed search for a way doesn't put
// it back to standing.
bool CActorObject::MoveToActor(const CActorObject& actor, bool bChangeState) {
    if (IsDeath() || !m_move) return false;
    if (!bChangeState) return m_move->MovePosition(actor.GetPosition()), true;
    return RunTo(actor.GetPosition(), false);
}

bool CActorObject::RunTo(Vec3 pos, bool stopsWithoutWay) {
    bool isGranted = ChangeState(AS_RUN);
    if (!isGranted) {
        // True from the first call means that the actor is aiming: it has been turned, and that is
        // all it does.
        if (ProcessMoveDirWhenCannotMove(pos - GetPosition()) || !CanMove()) return false;
        StateMove();
    } else if (m_bAutoMove && m_AutoMove) {
        return m_AutoMove->MovePos(pos), true;
    }
    if (m_move && m_move->MovePosition(pos)) return true;
    // Only a run that was granted above is undone here; a refused one left the old state in place.
    if (!isGranted || !stopsWithoutWay) return false;
    StopMove(false);
    // A mover that stood before has nothing to stop.
    const ACTOR_STATE state = curActorState();
    if (state == AS_RUN || state == AS_RUN_ATTACK) RequestChangeState(AS_STAND);
    return false;
}

// The answer about aiming is ignored here, so an aiming actor turns and, if its state can move,
// walks as well.
void CActorObject::MoveToDir(Vec3 dir) {
    if (IsDeath() || !canBeControlledByInput || !CanBeControlledByInputFromNormalAttack || !m_move) return;
    if (!ChangeState(AS_RUN)) {
        ProcessMoveDirWhenCannotMove(dir);
        if (!CanMove()) return;
        StateMove();
    }
    if (m_move) m_move->MoveDirection(dir);
}

bool CActorObject::ProcessMoveDirWhenCannotMove(Vec3 dir) {
    if (curActorState() != AS_AIMING) return false;
    // FaceTo wants a point, not a direction, so the direction is added to the actor's own
    // position.
    if (m_move) m_move->FaceTo(GetPosition() + dir);
    return true;
}

// The flag matters to the automatic mover alone; m_move is stopped without it.
void CActorObject::StopMove(bool isSendEvent) {
    if (IsDeath() || !m_move) return;
    if (m_bAutoMove && m_AutoMove)
        m_AutoMove->Stop(isSendEvent);
    else if (m_move->Status() != MoveStatus::Stopped)
        m_move->Stop();
}

void CActorObject::SetMoveSpeed(float fSpeed) {
    if (m_bAutoMove && m_AutoMove) m_AutoMove->SetMoveSpeed(fSpeed);
}

std::vector<engine::Vec3> CActorObject::GetRestPathPos() const {
    return m_move ? m_move->GetRestPath() : std::vector<Vec3>();
}
bool CActorObject::CanArrived(Vec3 pos) const { return m_move && m_move->IsCanArrived(pos); }
void CActorObject::SetServerPosition(engine::Vec2 position) {
    if (m_move) m_move->SetServerPosition(position);
}

void CActorObject::FaceTo(Vec3 facePos) {
    ACTOR_STATE state = curActorState();
    if (state == AS_DIZZY || state == AS_DEATH || IsInEndure()) return;
    Vec3 way = facePos - GetPosition();
    // Height is dropped to keep the actor upright. A point straight above or below then leaves a
    // zero vector, which gives no direction to look in.
    way.y = 0;
    if (way == Vec3(0)) return;
    (upperPart ? *upperPart : GetNode()).SetRotation(engine::LookRotation(way));
}

// Takes radians and changes the yaw alone: 1.5708 becomes about 90 degrees, while pitch and roll
// stay.
void CActorObject::OnChangeDir(float dir) {
    Vec3 euler = engine::ToEuler(GetNode().Rotation());
    euler.y = dir * engine::degreesPerRadian;
    GetNode().SetRotation(engine::FromEuler(euler));
}

bool CActorObject::CanMove() const {
    IActorState* state = m_IActorState.Get();
    return state && state->CanMove();
}
void CActorObject::StateMove() {
    if (IActorState* state = m_IActorState.Get()) state->OnMove();
}

// Locks are counted, so each needs its own release: after two locks the first release leaves 1 and
// input stays off, the second gives it back.
void CActorObject::ReqirueCanNotBeControlledByInput() {
    if (++CanNotBeControlledByInputCounter >= 1) canBeControlledByInput = false;
}
void CActorObject::ReleaseCanNotBeControlledByInput() {
    if (--CanNotBeControlledByInputCounter > 0) return;
    // A release too many would leave -1, and the next lock would then only reach 0 and not hold.
    CanNotBeControlledByInputCounter = 0;
    canBeControlledByInput = true;
}

void CActorObject::SetAutoPathFind(bool value) {
    m_AutoPathFind = value;
    // Raised at each call for the local player, even if the value is the same as before.
    if (IsLocalPlayer()) Raise(GE_AUTO_PATH_FIND_STATE);
}

void CActorObject::DescribeMoves(engine::TypeBuilder<CActorObject>& type) {
    type.Method<&CActorObject::MoveToPos, true>()
        .Method<&CActorObject::MoveToActor, true>()
        .Method<&CActorObject::MoveToDir>()
        .Method<&CActorObject::StopMove, false>()
        .Method<&CActorObject::SetMoveSpeed>()
        .Method<&CActorObject::GetRestPathPos>()
        .Method<&CActorObject::CanArrived>()
        .Method<&CActorObject::SetServerPosition>()
        .Method<&CActorObject::FaceTo>()
        .Method<&CActorObject::OnChangeDir>()
        .Method<&CActorObject::ProcessMoveDirWhenCannotMove>()
        .Method<&CActorObject::CanMove>()
        .Method<&CActorObject::StateMove>()
        .Method<&CActorObject::ReqirueCanNotBeControlledByInput>()
        .Method<&CActorObject::ReleaseCanNotBeControlledByInput>()
        .Property<&CActorObject::AutoPathFind, &CActorObject::SetAutoPathFind>()
        .Property<&CActorObject::canBeControlledByInput>("CanBeControlledByInput")
        .Property<&CActorObject::m_move>()
        .Property<&CActorObject::m_AutoMove>()
        .Property<&CActorObject::m_bAutoMove>()
        .Property<&CActorObject::m_bRunToAttack>()
        .Property<&CActorObject::m_bRunToCollect>();
}

}  // namespace Orvex
