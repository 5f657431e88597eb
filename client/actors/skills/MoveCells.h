#pragma once

#include "client/actors/skills/ISkillCell.h"
#include "client/actors/states/BehitParam.h"
#include "engine/math/Math.h"

namespace Orvex {

struct OneDamageInfo;
struct PositionCellDesc;

/// Moves the skill itself: from point to point, in circles, or along with a target.
class PositionCell final : public ISkillCell {
public:
    using Vec3 = engine::Vec3;

    using ISkillCell::Init;
    void Init(const ISkillCellData& cellData, SkillBase& skillBase) override;
    bool IsUnbreakable() const override { return true; }

    void LateStep() override;
    void OnDisabled() override;
    void OnTriggerEnter(engine::Collider& other) override;

private:
    void FindTarget(CActorObject& caster);
    void PlaceSkill(CActorObject& caster);
    void Reset(const CActorObject& caster);
    /// To the target, facing it where the record says so.
    void SyncPosition();
    /// Of a point of the path; the caster's first place past its end.
    Vec3 GetPos(size_t index) const;
    /// Out of the caster's axes as they were at first.
    Vec3 GetSpacePos(Vec3 pos) const;
    Vec3 GetTargetPos() const;
    void Travel(float seconds);
    /// Around that place; false without circles.
    bool ProcessRotation(Vec3 center, float seconds);
    bool HasNext() const;

    const PositionCellDesc* cellDesc = nullptr;
    engine::LifeRef<SkillBase> m_skillBase;
    ActorRef targetTransform;
    Vec3 orgPos{0}, orgFront = engine::forwardAxis, orgRight = engine::rightAxis;
    Vec3 curMovingPos{0};   // where the path has led to
    int currentIndex = -1;  // the point last reached
    size_t currentRotationIndex = 0;
    float rotatingTimer = 0, accumlatedRotatingDuration = 0, rotatingAngle = 0;
    bool isStartMoving = false;
};

/// The dash: its caster runs ahead along the curves of the skill's clip, off walls and, if need be, up to the target.
class CurveMoveCell final : public DelayedCell {
public:
    void OnEvent(SkilCellActionType eventType, std::span<const CommonParam> valueArgs) override;
    void Preload(const ISkillCellData& cellData, SkillBase& skillBase) override;

    void LateStep() override;
    void OnDisabled() override;

protected:
    void Begin(SkillBase& skill, CActorObject& caster) override;

private:
    /// 0 when the target is in reach already.
    float Length(SkillBase& skill, CActorObject& caster) const;
    void Dash(SkillBase& skill, CActorObject& caster, float length);
    void TouchOthers();

    CurveMoveParam m_param;
    int m_uuid = -1;        // the caster's move
    ActorRef m_heldCaster;  // whom the input doesn't move until the end
    bool m_needMove = false;
};

/// Acts once on the monsters around a point ahead of the skill.
class FocusCell : public DelayedCell {
public:
    void CalculateDamage();

protected:
    void Begin(SkillBase& skill, CActorObject& caster) override;
    virtual void Move(CActorObject& monster, engine::Vec3 focus) = 0;
};

/// Throws them over the skill to the other side, whoever they are.
class ThrowCell final : public FocusCell {
    void Move(CActorObject& monster, engine::Vec3 focus) override;
};

/// Pulls the enemies among them to the point.
class FocusAttackCell final : public FocusCell {
    void Move(CActorObject& monster, engine::Vec3 focus) override;
};

}  // namespace Orvex
