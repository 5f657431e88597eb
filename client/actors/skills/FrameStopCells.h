#pragma once

#include <string>

#include "client/actors/ActorRef.h"
#include "client/actors/skills/ISkillCell.h"
#include "engine/core/WorldValue.h"

namespace Orvex {

/// The game's time scale, for one at a time.
class TimeScaleTool {
public:
    /// False, and nothing changes, while somebody holds it.
    static bool SetValue(float value);
    /// Time runs as ever.
    static void ResetValue();

private:
    inline static engine::WorldValue<bool> m_isBeSet = false;
};

/// Begins in the frame after its Init, and lasts for some seconds of real time.
class RealTimeCell : public DelayedCell {
public:
    using DelayedCell::Init;
    void Init(const ISkillCellData& cellData, SkillBase& skillBase, CActorObject& actorBase) override;
    void FrameStep() override;
    void OnDisabled() override;

protected:
    void StartFor(float seconds);
    virtual void Stop() = 0;

    ActorRef m_actor;  // who was struck

private:
    void End();

    double m_endTime = 0;
    bool m_isRunning = false;
};

/// Time stands still for a moment when a hit lands.
class FrameStopCellEx final : public RealTimeCell {
    void Begin(SkillBase& skill, CActorObject& caster) override;
    void Stop() override { TimeScaleTool::ResetValue(); }
};

/// Who was struck moves faster for a moment.
class FrameStopCell final : public RealTimeCell {
    void Begin(SkillBase& skill, CActorObject& caster) override;
    void Stop() override;

    std::string m_action;
};

}  // namespace Orvex
