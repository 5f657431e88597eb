#pragma once

#include <string>

#include "client/actors/skills/ISkillCell.h"

namespace Orvex {

class EffectAttachPool;

/// Has the caster play a clip with its sounds and effect, and may mark an area on the ground.
class ActionCell final : public DelayedCell {
public:
    void OnEvent(SkilCellActionType eventType, std::span<const CommonParam> valueArgs) override;
    void Preload(const ISkillCellData& cellData, SkillBase& skillBase) override;

    void OnDisabled() override;
    void OnDestroyed() override;

protected:
    void Begin(SkillBase& skill, CActorObject& caster) override;

private:
    void DoAction();
    void ShowEffect(SkillBase& skill, CActorObject& caster);
    void ShowWarning(SkillBase& skill, CActorObject& caster);

    engine::Ref<engine::SceneObject> m_WarningefxObj;  // kept for uses with the same one
    std::string m_warningPath;
    engine::LifeRef<EffectAttachPool> m_actionEfx;
};

}  // namespace Orvex
