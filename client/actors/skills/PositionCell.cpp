/*
 * Steers the skill object itself, along a list of points, attached to a target or in circles
 * around its current place. Init records the caster's place and axes, puts the skill at its start
 * and sets off the delay; after that LateStep advances it each frame. Travel and SyncPosition both
 * leave their result in curMovingPos, which ProcessRotation takes as its centre. Reaching a point
 * may end the skill, so the cell checks that it still has one before going on.
 */
#include <algorithm>
#include <cmath>

#include "client/actors/ActorOf.h"
#include "client/actors/entity/CActorObject.h"
#include "client/actors/skills/MoveCells.h"
#include "client/actors/skills/SkillBase.h"
#include "client/config/SkillDisplayData.h"
#include "engine/core/World.h"
#include "engine/physics/Collider.h"

namespace Orvex {

namespace {

// Looking at the node's own place would give no direction, so the node keeps the one it has.
void Face(engine::Node& node, engine::Vec3 point) {
    if (point != node.Position()) node.LookAt(point);
}

}  // namespace

// The fields are cleared before the first return, so nothing of an earlier use remains. For a mere
// preview cellDesc stays null, which keeps LateStep and OnTriggerEnter idle.
void PositionCell::Init(const ISkillCellData& cellData, SkillBase& skillBase) {
    m_skillBase = skillBase;
    cellDesc = nullptr;
    targetTransform = nullptr;
    isStartMoving = false;
    currentIndex = -1;
    if (skillBase.m_onlyShowSkillScope) return;
    cellDesc = dynamic_cast<const PositionCellDesc*>(&cellData);
    // Otherwise SkillBase::Syncm_transform would put the skill back on its caster and undo the
    // movement made here.
    skillBase.shouldUpdatePositionToCastObj = false;
    CActorObject* caster = skillBase.m_actor.Get();
    if (!caster || !cellDesc) return;
    // Taken once, so the path neither shifts nor turns when the caster does, and before
    // SyncOwnerPosition may move the caster.
    orgPos = caster->GetPosition();
    orgFront = caster->GetNode().Forward();
    orgRight = caster->GetNode().Right();
    // Behaviour skills choose no target of their own.
    if (cellDesc->BehaviorSkillId <= 0) targetTransform = skillBase.m_hitActor;
    PlaceSkill(*caster);
    if (cellDesc->SyncOwnerPosition) caster->GetNode().SetPosition(skillBase.GetNode().Position());
    // Has to follow PlaceSkill, as it takes the skill's local position as the start of the
    // movement.
    Reset(*caster);
    // A negative delay means that the skill stays where it was placed, since isStartMoving remains
    // false.
    if (cellDesc->DelayMovingTime < 0) return;
    // The delay counts from the start of the clip: with 0.5 set and 0.2 already played, 0.3 is
    // left.
    const float left = cellDesc->DelayMovingTime - skillBase.GetCurActionTime();
    if (left <= 0)
        isStartMoving = true;
    else
        CallLater("StartToMove", left, [this] { isStartMoving = true; });
}

void PositionCell::PlaceSkill(CActorObject&) {
    engine::Node& skill = m_skillBase->GetNode();
    if (cellDesc->AttachToActor && cellDesc->SyncRotation) {
        // As a child of the target the skill follows and turns with it through the node tree, so
        // LateStep doesn't sync it. The offset is set after ResetLocal, which would wipe it.
        skill.SetParent(targetTransform ? &targetTransform->GetNode() : nullptr);
        skill.ResetLocal();
        skill.SetLocalPosition(cellDesc->AttachOffset);
    } else if (cellDesc->AttachToActor) {
        SyncPosition();
        skill.SetLocalPosition(curMovingPos);
    } else if (!cellDesc->PointList.empty()) {
        skill.SetPosition(GetPos(0));
        // The skill stands on point 0 already, so Travel heads for point 1 first.
        currentIndex = 0;
    }
}

void PositionCell::Reset(const CActorObject& caster) {
    curMovingPos = m_skillBase->GetNode().LocalPosition();
    rotatingTimer = accumlatedRotatingDuration = 0;
    currentRotationIndex = 0;
    // The circle starts opposite the caster's yaw. A yaw of 90 gives -90 degrees, where sine is -1
    // and cosine 0, so the offset before any turning is one radius towards -x.
    rotatingAngle = glm::radians(caster.GetNode().Euler().y - 180);
}

// Drops a pending StartToMove, which would set a cell in motion after its use.
void PositionCell::OnDisabled() { CancelCalls(); }

engine::Vec3 PositionCell::GetSpacePos(Vec3 pos) const {
    // A point (1, 0, 2) lies one unit to the right and two ahead of the caster as it stood in
    // Init.
    return pos.x * orgRight + pos.y * engine::upAxis + pos.z * orgFront;
}
engine::Vec3 PositionCell::GetPos(size_t index) const {
    return index < cellDesc->PointList.size() ? orgPos + GetSpacePos(cellDesc->PointList[index].Point) : orgPos;
}
engine::Vec3 PositionCell::GetTargetPos() const {
    // Without a target the skill's own place is returned, so syncing leaves it where it is.
    if (!targetTransform) return m_skillBase->GetNode().Position();
    return targetTransform->GetPosition() + GetSpacePos(cellDesc->AttachOffset);
}

void PositionCell::SyncPosition() {
    curMovingPos = GetTargetPos();
    // Facing comes before the caller moves the skill: once it stood on the point, Face would have
    // no direction to turn to.
    if (cellDesc->LookAtActor) Face(m_skillBase->GetNode(), curMovingPos);
}

bool PositionCell::HasNext() const {
    // With currentIndex at -1, no point reached yet, the first point counts as the next.
    return cellDesc && currentIndex + 1 < static_cast<int>(cellDesc->PointList.size());
}

void PositionCell::LateStep() {
    if (!isStartMoving || !m_skillBase || !cellDesc) return;
    const float seconds = engine::World::Current().time.delta;
    if (!cellDesc->AttachToActor && cellDesc->Speed > 0 && cellDesc->PointList.size() > 1 && HasNext()) {
        Travel(seconds);
        if (!m_skillBase || !cellDesc) return;  // that was the end of the skill
    }
    if (cellDesc->AttachToActor && !cellDesc->SyncRotation) SyncPosition();
    // ProcessRotation places the skill itself when there are circles; only without them is it set
    // on the path's place.
    if (!ProcessRotation(curMovingPos, seconds)) m_skillBase->GetNode().SetLocalPosition(curMovingPos);
}

void PositionCell::Travel(float seconds) {
    const auto next = static_cast<size_t>(currentIndex) + 1;
    const PointDesc& point = cellDesc->PointList[next];
    const bool isHoming = point.BackToActor && targetTransform;
    // A touch may have moved currentIndex on before the skill got to that point, and a homing
    // target wanders. Such legs start from where the skill is now, the others from the last point.
    const Vec3 from = isHoming || point.SkipWhenTouch ? curMovingPos : GetPos(static_cast<size_t>(currentIndex));
    const Vec3 to = isHoming ? GetTargetPos() : GetPos(next);
    const Vec3 leg = to - from;
    const float square = glm::dot(leg, leg);
    // Two points on the same spot would mean dividing by zero. The zero heading counts as arrival
    // at once on a plain leg.
    const Vec3 heading = square > 0 ? leg / std::sqrt(square) : Vec3(0);
    engine::Node& skill = m_skillBase->GetNode();
    Face(skill, to);
    const Vec3 made = curMovingPos + heading * seconds - from;
    // A homing leg is done within one unit of the target, and the skill is then set right on it.
    const bool hasArrived = isHoming ? square <= 1 : glm::dot(made, made) >= square;
    if (!hasArrived) {
        // Not past the point: a leg that starts where the skill is would never find back.
        curMovingPos += heading * std::min(cellDesc->Speed * seconds, glm::distance(curMovingPos, to));
        return skill.SetPosition(curMovingPos);
    }
    curMovingPos = to;
    if (heading != Vec3(0)) skill.SetForward(heading);
    skill.SetPosition(to);
    ++currentIndex;
    // Comes last, with the index already moved on, because the skill and this cell may be gone
    // afterwards.
    if (point.EndSkill) m_skillBase->SkillEnd();
}

bool PositionCell::ProcessRotation(Vec3 center, float seconds) {
    const auto& circles = cellDesc->RotationList;
    // The index stops at the last circle, so this holds only for an empty list.
    if (currentRotationIndex >= circles.size()) return false;
    const RotationDesc& circle = circles[currentRotationIndex];
    rotatingTimer += seconds;
    rotatingAngle += seconds * circle.Speed;
    const float time = rotatingTimer - accumlatedRotatingDuration;
    // From radius 1 to 3 in 2 seconds, 0.5 seconds give a part of 0.25 and a radius of 1.5. A
    // duration of 0 takes EndRadius at once, and the clamp keeps the last circle turning at its
    // EndRadius after its time.
    const float part = circle.Duration > 0 ? std::clamp(time / circle.Duration, 0.0f, 1.0f) : 1;
    const float radius = std::lerp(circle.BeginRadius, circle.EndRadius, part);
    m_skillBase->GetNode().SetLocalPosition(center +
                                            radius * Vec3(std::sin(rotatingAngle), 0, std::cos(rotatingAngle)));
    if (time >= circle.Duration && currentRotationIndex + 1 < circles.size()) {
        accumlatedRotatingDuration = circle.Duration;
        ++currentRotationIndex;
    }
    return true;
}

void PositionCell::OnTriggerEnter(engine::Collider& other) {
    if (!m_skillBase || !HasNext()) return;
    const CActorObject* touched = ActorOf(other.Owner());
    const bool skips = cellDesc->PointList[static_cast<size_t>(currentIndex) + 1].SkipWhenTouch;
    // Gives up the point ahead, so the next Travel makes for the one after it. The caster's own
    // body doesn't count, as the skill often starts there.
    if (skips && touched && m_skillBase->m_actor != touched) ++currentIndex;
}

}  // namespace Orvex
