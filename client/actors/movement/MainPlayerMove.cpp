#include "client/actors/movement/MainPlayerMove.h"

#include <algorithm>
#include <utility>

#include "client/actors/entity/CActorObject.h"
#include "client/actors/pathfinding/IPathFinder.h"
#include "client/actors/spawn/CSConverter.h"
#include "client/features/player/PlayerData.h"
#include "client/net/game/NetLogicGame.h"
#include "engine/core/SceneObject.h"
#include "engine/core/World.h"

namespace Orvex {

using engine::ToInt;
using engine::Vec3;

namespace {

// The cosine of 10 degrees: a stick that turns by less keeps its direction.
constexpr float toralanceDirectionError = 0.9848077f;

/// Part of the speed that is left to one who is led off the direction by so many degrees: along a wall.
float PaceAt(float degrees) {
    constexpr float free = 30, pressed = 45, least = 0.43f;
    return engine::Lerp(1, least, (degrees - free) / (pressed - free));
}
constexpr float paceChange = 2;  // a second: a wall of steps counts as an even one

}  // namespace

bool MainPlayerMove::IsReported() const { return actorObj && actorObj->IsLocalPlayer(); }

float MainPlayerMove::GetSpeed() const { return PlayerData::Instance().Attr().Speed(); }

void MainPlayerMove::DoInit(CActorObject& actor) {
    ForgetDirection();
    CornerMove::DoInit(actor);
}

void MainPlayerMove::ForgetDirection() {
    moveDirection = Vec3(0);
    m_pace = m_nextPace = 1;
}

bool MainPlayerMove::MovePosition(Vec3 destination) {
    if (actorObj) actorObj->SetAutoPathFind(false);
    if (!TakePath(destination)) return false;
    ForgetDirection();
    SetStatus(MoveStatus::Running);
    // Who heard of it may have stopped the player.
    if (status == MoveStatus::Running && actorObj) actorObj->SetAutoPathFind(true);
    return true;
}

void MainPlayerMove::OnCorner() { SendMoveTo(GetNode().Position(), currentDestination); }

void MainPlayerMove::MoveDirection(Vec3 direction) {
    if (actorObj) actorObj->SetAutoPathFind(false);
    if (glm::dot(direction, direction) < 0.001f) return;
    m_isLed = true;
    pointList.clear();
    const bool hasStood = status == MoveStatus::Stopped;
    status = MoveStatus::Running;  // the actor runs already
    const Vec3 position = GetNode().Position();
    const bool isNew = glm::dot(moveDirection, direction) < toralanceDirectionError;
    const float left = XZDistance(currentDestination, position);
    if (!isNew && left > 10) {
        currentDestination = OnGround(position);
        return Stop();
    }
    if (isNew || IsPushed()) {
        moveDirection = direction;
        currentDestination = LookAhead();
        if (hasStood && XZDistanceSqr(currentDestination, position) < 0.001f) {
            // A dead end: nobody need hear of who stays where it is.
            ForgetDirection();
            return CornerMove::Stop();
        }
        SyncMoveToServer(position, currentDestination);
    } else if (left < GetSpeed() * SyncPeriod * 0.5f) {
        const Vec3 next = LookAhead(), way = next - currentDestination;
        if (glm::dot(way, way) > 0.001f) {
            SendMoveTo(position, next);
            currentDestination = next;
        }
    }
    FaceTo(currentDestination);
}

Vec3 MainPlayerMove::LookAhead() {
    const Vec3 position = GetNode().Position();
    const Vec3 end = position + moveDirection * GetSpeed() * SyncPeriod * 2.0f;
    bool isSlide = false;
    const Vec3 next = pathFinder ? pathFinder->LineSegmentDetection(position, end, isSlide) : end;
    m_nextPace = PaceAt(engine::Angle(XZProjector(next - position), XZProjector(moveDirection)));
    return OnGround(next);
}

// The joystick looks only a little ahead, along a wall to the next cell. Within a long frame the player would come to
// the end, and stand there.
void MainPlayerMove::UpdateImpl(float deltaTime) {
    constexpr float shortFrame = 0.04f;
    for (; std::exchange(m_isLed, false) && IsSteered() && deltaTime > shortFrame; deltaTime -= shortFrame) {
        Advance(shortFrame);
        if (IsSteered()) MoveDirection(moveDirection);
    }
    if (status == MoveStatus::Running) Advance(deltaTime);
}

void MainPlayerMove::Advance(float deltaTime) {
    m_pace += std::clamp(m_nextPace - m_pace, -paceChange * deltaTime, paceChange * deltaTime);
    Walk(GetSpeed() * deltaTime * m_pace, true);
}

void MainPlayerMove::Stop() {
    // First of all: who hears of the stop may order the next move.
    pointList.clear();
    ForgetDirection();
    ReportPlace();
    CornerMove::Stop();
}

void MainPlayerMove::ReportPlace() {
    if (!IsReported()) return;
    const Vec2 place = GetServerPosition();
    NetLogicGame::Instance().SendReqMoveStop(ToInt(place.x), ToInt(place.y), ToInt(GetServerRotation()));
}

std::vector<Vec3> MainPlayerMove::GetRestPath() const {
    std::vector<Vec3> path;
    if (status == MoveStatus::Running) path.push_back(currentDestination);
    path.insert(path.end(), pointList.begin(), pointList.end());
    return path;
}

void MainPlayerMove::FaceTo(engine::SceneObject& target) { FaceTo(target.GetNode().Position()); }

void MainPlayerMove::SendDirection2Server(engine::Quat rotation) {
    if (IsReported()) NetLogicGame::Instance().SendReqChangeDir(engine::ToEuler(rotation).y * 3.141592653589793 / 180);
}

void MainPlayerMove::SyncMoveToServer(Vec3 srcPos, Vec3 destPos) {
    if (engine::Now() - lastSendMoveTime >= SyncPeriod) SendMoveTo(srcPos, destPos);
}

void MainPlayerMove::SendMoveTo(Vec3 srcPos, Vec3 destPos) {
    if (!IsReported()) return;
    const Vec2 from = CSConverter::ConvertToServerPosition(srcPos), to = CSConverter::ConvertToServerPosition(destPos);
    NetLogicGame::Instance().SendReqMoveTo(ToInt(from.x), ToInt(from.y), ToInt(to.x), ToInt(to.y));
    lastSendMoveTime = engine::Now();
}

}  // namespace Orvex
