#pragma once

#include "client/actors/skills/ISkillCell.h"

namespace Orvex {

class EventParameter;
enum GameEvent : int;

/// Lets players break its caster's wind-up by enough damage, and may show on a bar how much is left to deal.
class BreakPrepareCell final : public DelayedCell {
public:
    void OnDisabled() override;

protected:
    void Begin(SkillBase& skill, CActorObject& caster) override;

private:
    void EventFunction(GameEvent ge, EventParameter* parameter);
    void OnBreakSkill();
    void ShowBar();
    /// No longer listens, and hides the bar.
    void Stop();

    int64_t m_hadDamageValue = 0;
    int m_updateCount = 0;  // seconds that the bar has counted
    bool m_isListening = false, m_showsBar = false;
};

}  // namespace Orvex
