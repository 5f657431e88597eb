#pragma once

#include <vector>

#include "client/actors/skills/ISkillCell.h"
#include "client/config/SkillDisplayData.h"

namespace Orvex {

/// Casts further skills while its own goes on, each at its time.
class CompositedSkillCell final : public ISkillCell {
public:
    using ISkillCell::Init;
    void Init(const ISkillCellData& cellData, SkillBase& skillBase) override;
    void Preload(const ISkillCellData& cellData, SkillBase& skillBase) override;
    bool HasSubSkill(int skillId) const override;
    void FrameStep() override;

private:
    void Cast(int skillId);

    engine::LifeRef<SkillBase> m_skillBase;
    const CompositedSkillCellDesc* cellDesc = nullptr;
    std::vector<SubSkillDesc> SkillList;  // those to come
    float timer = 0;
};

}  // namespace Orvex
