#pragma once

#include <span>

#include "engine/core/Component.h"
#include "engine/pool/LifeRef.h"

namespace Orvex {

class CActorObject;
class CommonParam;
class SkillBase;
struct ISkillCellData;

enum SkilCellActionType : int {
    SE_NONE,
    SE_DESTROY_ACTION_EFX,    // the cast begins: what the prepare stage shows goes
    SE_STOP_CARRYOFF_TARGET,  // a dash lets go of those it carries
    SE_MAX
};

/// One piece of what a skill does: a component on a pooled template, which the skill's data name. It becomes active
/// before Init, and goes back to the pool with its skill. The record lives as long as the skill.
class ISkillCell : public engine::Component {
public:
    virtual void Init(const ISkillCellData& /*cellData*/, SkillBase& /*skillBase*/) {}
    /// For cells that act on one actor.
    virtual void Init(const ISkillCellData& /*cellData*/, SkillBase& /*skillBase*/, CActorObject& /*actorBase*/) {}
    virtual void OnEvent(SkilCellActionType, std::span<const CommonParam>) {}
    /// Marks the cell's area on the ground.
    virtual void ShowSkillScope() {}
    /// Warms the pools with what the cell will need.
    virtual void Preload(const ISkillCellData& /*cellData*/, SkillBase& /*skillBase*/) {}

    /// Nothing breaks the cast that such a cell belongs to.
    virtual bool IsUnbreakable() const { return false; }
    /// The cell casts that skill as a part of its own.
    virtual bool HasSubSkill(int /*skillId*/) const { return false; }

    void SetAoeState(bool bIsAoe) { m_bIsAoe = bIsAoe; }

protected:
    bool m_bIsAoe = true;  // hits an area, not only the selected target
};

/// A cell that begins its work in the frame after Init, once for each use, but not for a preview of the skill. What it
/// has still to do by then or later ends with its use.
class DelayedCell : public ISkillCell {
public:
    using ISkillCell::Init;
    void Init(const ISkillCellData& cellData, SkillBase& skillBase) override;
    /// Derived cells that override these call them.
    void OnEnabled() override;
    void OnDisabled() override;

protected:
    /// Both are there; neither needs to be after anything that a cell has set off.
    virtual void Begin(SkillBase& skill, CActorObject& caster) = 0;
    /// Null once it is gone.
    CActorObject* Caster() const;
    /// Null when the template was given a record of another kind.
    template <class Record>
    const Record* Data() const {
        return dynamic_cast<const Record*>(m_cellData);
    }

    engine::LifeRef<SkillBase> m_skillBase;

private:
    const ISkillCellData* m_cellData = nullptr;
};

}  // namespace Orvex
