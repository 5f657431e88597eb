/*
 * Runs short effects of a hit on the real clock, which goes on while game time is stopped. A
 * cell's Begin makes its change and calls StartFor; FrameStep or OnDisabled, whichever comes
 * first, undoes it through End and Stop. The time scale has one holder at a time, marked by a flag
 * that the cells share.
 */
#include "client/actors/skills/FrameStopCells.h"

#include "client/actors/entity/CActorObject.h"
#include "client/config/SkillDisplayData.h"
#include "client/core/CoreEntry.h"
#include "client/core/GameTimeMgr.h"
#include "engine/core/World.h"

namespace Orvex {

bool TimeScaleTool::SetValue(float value) {
    if (m_isBeSet) return false;
    CoreEntry::gTimeMgr()->SetTimeScale(value);
    return m_isBeSet = true;
}

// Does not check who calls, so it is only for the one whose SetValue returned true.
void TimeScaleTool::ResetValue() {
    // None any more when the last skill ends with the game.
    if (auto time = CoreEntry::gTimeMgr()) time->SetTimeScale(1);
    m_isBeSet = false;
}

void RealTimeCell::Init(const ISkillCellData& cellData, SkillBase& skillBase, CActorObject& actorBase) {
    Init(cellData, skillBase);
    m_actor = actorBase;
}

void RealTimeCell::StartFor(float seconds) {
    m_endTime = engine::RealNow() + seconds;
    m_isRunning = true;
}

void RealTimeCell::FrameStep() {
    if (m_isRunning && engine::RealNow() > m_endTime) End();
}

void RealTimeCell::End() {
    // Clears the flag before Stop, so each StartFor is undone once, and a cell that never started
    // undoes nothing.
    if (std::exchange(m_isRunning, false)) Stop();
}

void RealTimeCell::OnDisabled() {
    DelayedCell::OnDisabled();
    End();
}

void FrameStopCellEx::Begin(SkillBase&, CActorObject&) {
    auto* stop = Data<FrameStopCellDesc>();
    if (stop && stop->frameStopTime > 0 && TimeScaleTool::SetValue(0)) StartFor(stop->frameStopTime);
}

void FrameStopCell::Begin(SkillBase&, CActorObject&) {
    constexpr float seconds = 0.2f, speed = 1.5f;
    if (!m_actor) return;
    // Kept because the actor may be playing another action when Stop resets the speed.
    m_action = m_actor->m_curActionName;
    m_actor->SetActionSpeed(m_action, speed);
    StartFor(seconds);
}
void FrameStopCell::Stop() {
    if (m_actor) m_actor->SetActionSpeed(m_action, 1);
}

}  // namespace Orvex
