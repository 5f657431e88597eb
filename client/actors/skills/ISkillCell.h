#pragma once

#include <span>

#include "engine/core/Component.h"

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
/// before Init, so it begins its work in the next frame; it goes back to the pool with its skill.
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

    void SetAoeState(bool bIsAoe) { m_bIsAoe = bIsAoe; }

protected:
    bool m_bIsAoe = true;  // hits an area, not only the selected target
};

}  // namespace Orvex
