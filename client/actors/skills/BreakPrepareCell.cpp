/*
 * Adds up the damage that the caster takes during its wind-up and breaks the skill once the total
 * reaches breakDamageHP. Begin subscribes to GE_DAMAGE_CHANGE, EventFunction counts, and
 * OnBreakSkill ends the wind-up and may play a reaction before the skill ends. Stop undoes the
 * subscription, the countdown and the bar, both after a break and when the cell is disabled.
 */
#include "client/actors/skills/BreakPrepareCell.h"

#include <algorithm>
#include <cmath>

#include "client/actors/entity/CActorObject.h"
#include "client/actors/skills/SkillBase.h"
#include "client/assets/pool/GameObjectPoolMgr.h"
#include "client/config/SkillDisplayData.h"
#include "client/core/CoreEntry.h"
#include "client/core/EventMgr.h"
#include "client/ui/input/UIEventMgr.h"

namespace Orvex {

void BreakPrepareCell::Begin(SkillBase&, CActorObject&) {
    auto* data = Data<BreakPrepareDesc>();
    // A threshold below 1 turns the cell off, which also keeps EventFunction from dividing by
    // zero.
    if (!data || data->breakDamageHP < 1) return;
    m_hadDamageValue = 0;
    m_isListening = true;
    CoreEntry::gEventMgr()->AddListener(GE_DAMAGE_CHANGE,
                                        Orvex::EventFunction::Of<&BreakPrepareCell::EventFunction>(this), true);
    if (data->isUsedUI) ShowBar();
}

void BreakPrepareCell::ShowBar() {
    const float seconds = m_skillBase->m_prepareKeepTime;
    m_showsBar = true;
    m_updateCount = 0;
    UIEventMgr::SetArg(UIEventParam::Param1, 1.0f);
    UIEventMgr::SetArg(UIEventParam::Param2, seconds);
    UIEventMgr::SendEvent("EU_DPSBAR_SHOW");
    CallRepeatedly("CountDown", 1, 1, [this, seconds] {
        // With 3.5 seconds the ticks show 2, 1, 0 and then stay at 0.
        const float left = seconds - static_cast<float>(++m_updateCount);
        UIEventMgr::SetArg(UIEventParam::Param1, std::max(0.0f, std::floor(left)));
        UIEventMgr::SendEvent("EU_DPSBAR_SET_TIME_VAULE");
    });
}

void BreakPrepareCell::EventFunction(GameEvent, EventParameter* parameter) {
    const CActorObject* caster = Caster();
    auto* data = Data<BreakPrepareDesc>();
    if (!m_isListening || !caster || !data || !parameter || parameter->intParameter != caster->m_nEntity) return;
    m_hadDamageValue += parameter->intParameter2;
    if (m_showsBar) {
        // With a threshold of 200 and 50 dealt, the bar goes to (200 - 50) / 200 = 0.75; damage
        // beyond the threshold is held at 0.
        const auto whole = static_cast<float>(data->breakDamageHP);
        UIEventMgr::SetArg(UIEventParam::Param1,
                           std::max(0.0f, (whole - static_cast<float>(m_hadDamageValue)) / whole));
        UIEventMgr::SendEvent("EU_DPSBAR_SET_PERCENT_VAULE");
    }
    if (m_hadDamageValue >= data->breakDamageHP) OnBreakSkill();
}

void BreakPrepareCell::OnBreakSkill() {
    const std::string action = Data<BreakPrepareDesc>()->behitAction;
    // Comes before the skill is broken, so that damage arriving from here on can't break it a
    // second time.
    Stop();
    m_skillBase->BreakPrepareSkill();
    // The blow that it warned of never falls.
    if (Caster()->m_WarningefxObj) CoreEntry::gGameObjPoolMgr()->Destroy(Caster()->m_WarningefxObj);
    if (action.empty()) return m_skillBase->SkillEnd();
    CActorObject& caster = *Caster();
    caster.StopAll();
    caster.PlayAction(action);
    CallLater("SkillEnd", caster.GetActionLength(action), [this] {
        if (m_skillBase) m_skillBase->SkillEnd();
    });
}

void BreakPrepareCell::Stop() {
    CancelCalls("CountDown");
    m_isListening = false;
    if (auto events = CoreEntry::gEventMgr())
        events->RemoveListener(GE_DAMAGE_CHANGE, Orvex::EventFunction::Of<&BreakPrepareCell::EventFunction>(this));
    if (std::exchange(m_showsBar, false)) UIEventMgr::SendEvent("EU_DPSBAR_HIDE");
}

void BreakPrepareCell::OnDisabled() {
    DelayedCell::OnDisabled();
    Stop();
}

}  // namespace Orvex
