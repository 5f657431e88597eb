/*
 * Receives the server's movement events, turns the coordinates of moves and stops into the
 * client's, and passes them to the mover registered for the actor's server id. Init subscribes the
 * handlers, movers enter and leave through AddMoveHandler and RemoveHandler, and Find resolves the
 * id for moves, turns and stops. A change of position takes another way: it looks up the actor
 * itself and sets its place before it settles the movement. Events without a message are dropped.
 */
#include "client/actors/spawn/MoveMsgHub.h"

#include "client/actors/entity/CActorObject.h"
#include "client/actors/movement/IMoveHandler.h"
#include "client/actors/movement/MainPlayerMove.h"
#include "client/actors/spawn/ActorObjectMgr.h"
#include "client/actors/spawn/CSConverter.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/net/records/Scene.h"

namespace Orvex {

namespace {

engine::Vec2 ToClient(int32_t x, int32_t y) { return CSConverter::ConvertToClientPositionVector2({x, y}); }

CActorObject* FindActor(int64_t serverID) { return CoreEntry::gActorMgr()->GetActorByServerID(serverID); }

}  // namespace

void MoveMsgHub::Init() {
    auto listen = [](GameEvent ge, EventFunction function) {
        CoreEntry::gEventMgr()->AddListener(ge, std::move(function), true);
    };
    listen(GE_OTHER_MOVE_TO, EventFunction::Of<&MoveMsgHub::OnOtherMoveTo>(this));
    listen(GE_OTHER_CHANGE_DIR, EventFunction::Of<&MoveMsgHub::OnOtherChangeDir>(this));
    listen(GE_OTHER_MOVE_STOP, EventFunction::Of<&MoveMsgHub::OnOtherMoveStop>(this));
    listen(GE_MONSTER_MOVE_TO, EventFunction::Of<&MoveMsgHub::OnMonsterMoveTo>(this));
    listen(GE_CHANGE_POS, EventFunction::Of<&MoveMsgHub::OnChangePos>(this));
}

void MoveMsgHub::AddMoveHandler(int64_t id, IMoveHandler& handler, engine::Component& owner) {
    Entry& entry = mMoveHandlerDict[id];
    // A new id gets an empty entry from the lookup, which counts as free, as does one whose owner
    // is gone. With a live owner the call changes nothing and reports nothing.
    if (!entry.owner) entry = {&handler, owner};
}
void MoveMsgHub::RemoveHandler(int64_t id, const IMoveHandler& handler) {
    auto found = mMoveHandlerDict.find(id);
    // The address is compared so that a mover whose id has passed to a successor can leave late
    // without taking the successor's entry along.
    if (found != mMoveHandlerDict.end() && found->second.handler == &handler) mMoveHandlerDict.erase(found);
}
IMoveHandler* MoveMsgHub::Find(int64_t id) const {
    auto found = mMoveHandlerDict.find(id);
    // The handler is a bare pointer that can't tell whether its object still lives, so the owner's
    // reference is asked first. A dead entry stays in the map and answers null until it is
    // replaced or removed.
    return found != mMoveHandlerDict.end() && found->second.owner ? found->second.handler : nullptr;
}

void MoveMsgHub::OnOtherMoveTo(GameEvent, EventParameter* parameter) {
    auto* move = parameter ? parameter->Message<MsgData_sOtherMoveTo>() : nullptr;
    // Both ends are converted, so the mover learns where the move starts as well as where it goes.
    if (IMoveHandler* mover = move ? Find(move->RoleID) : nullptr)
        mover->OnMoveTo(ToClient(move->SrcX, move->SrcY), ToClient(move->DestX, move->DestY));
}

void MoveMsgHub::OnOtherChangeDir(GameEvent, EventParameter* parameter) {
    auto* turn = parameter ? parameter->Message<MsgData_sOtherChangeDir>() : nullptr;
    if (!turn) return;
    // OnChangeDir gets the server's figure unconverted, unlike OnMoveStop, which gets a client
    // rotation.
    const auto dir = static_cast<float>(turn->Dir);
    // A registered mover has precedence. Without one the actor is turned directly, but just when
    // mySelf is 1; other turns are dropped.
    if (IMoveHandler* mover = Find(turn->GUID))
        mover->OnChangeDir(dir);
    else if (CActorObject* actor = turn->mySelf == 1 ? FindActor(turn->GUID) : nullptr)
        actor->OnChangeDir(dir);
}

void MoveMsgHub::OnOtherMoveStop(GameEvent, EventParameter* parameter) {
    auto* stop = parameter ? parameter->Message<MsgData_sOtherMoveStop>() : nullptr;
    if (IMoveHandler* mover = stop ? Find(stop->RoleID) : nullptr)
        mover->OnMoveStop(ToClient(stop->StopX, stop->StopY),
                          CSConverter::ConvertToClientRotation(static_cast<float>(stop->Dir)));
}

void MoveMsgHub::OnMonsterMoveTo(GameEvent, EventParameter* parameter) {
    auto* move = parameter ? parameter->Message<MsgData_sMonsterMoveTo>() : nullptr;
    // No start is passed on here, so the mover has to set out from wherever it is.
    if (IMoveHandler* mover = move ? Find(move->RoleID) : nullptr)
        mover->OnMonsterMoveTo(ToClient(move->DestX, move->DestY));
}

// The point is in whole units, unlike those of moves.
void MoveMsgHub::OnChangePos(GameEvent, EventParameter* parameter) {
    auto* change = parameter ? parameter->Message<MsgData_sChangePos>() : nullptr;
    if (!change) return;
    // Done before the actor is looked up, so the wait for a teleport ends even when the actor
    // isn't found.
    bFly = false;
    CActorObject* actor = FindActor(change->RoleID);
    if (!actor) return;
    // First of all: the stop tells the server where the player is.
    actor->SetPosition(static_cast<float>(change->PosX), static_cast<float>(change->PosY));
    // Null when the actor's mover is of another class or absent. Such an actor takes the StopMove
    // branch, as does a player's mover that hasn't reached Stopped.
    auto* own = dynamic_cast<MainPlayerMove*>(actor->m_move.Get());
    if (own && own->Status() == MoveStatus::Stopped)
        own->ReportPlace();  // a stop that is still under way would overwrite the new place
    else
        actor->StopMove(false);
}

}  // namespace Orvex
