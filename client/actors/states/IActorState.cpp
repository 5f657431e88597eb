/*
 * Finds or creates the component for a state number, and holds the shared parts of states and
 * their parameters. GetOrAddState looks the number up in a table of functions, one for each listed
 * class, and the chosen function searches the object before it adds a component. The rule on what
 * a limited actor may still do is here too.
 */
#include "client/actors/states/IActorState.h"

#include "client/actors/entity/CActorObject.h"
#include "client/actors/states/AttackState.h"
#include "client/actors/states/BasicStates.h"
#include "client/actors/states/BehitParam.h"
#include "client/actors/states/BehitState.h"
#include "client/actors/states/ControlStates.h"
#include "client/actors/states/DeathState.h"
#include "client/actors/states/RunToStates.h"
#include "client/config/SkillRows.h"
#include "engine/core/Describe.h"

namespace Orvex {

namespace {

using Make = IActorState& (*)(engine::SceneObject&);

/// A model may carry RunToAttackState, which is a RunState too: only the very class counts.
template <class S>
IActorState& GetOrAdd(engine::SceneObject& object) {
    for (engine::Component* component : object.Components())
        if (typeid(*component) == typeid(S)) return static_cast<S&>(*component);
    return object.Add<S>();
}

template <class... S>
std::array<Make, actorStateCount> Table() {
    // Each class fills the slot of its own Number and the rest stay null. Two classes with one
    // Number would leave only the later of them reachable.
    std::array<Make, actorStateCount> table{};
    ((table[static_cast<size_t>(S::Number)] = &GetOrAdd<S>), ...);
    return table;
}

}  // namespace

IActorState* GetOrAddState(engine::SceneObject& object, ACTOR_STATE state) {
    // A new state class has to be added to this list, or its number yields null. The table is
    // built once, on the first call.
    static const auto table =
        Table<EnterState, StandState, StandAttackState, RunState, RunAttackState, DeathState, AttackState, BehitState,
              DizzyState, LimitState, SheepState, RunToAttackState, FearState, AimingState, StoneState, CollectState,
              StoryStandState, StoryPlayAnimState, StoryPlayAnimLoopState, FitState, RunToCollectState>();
    Make make = state > AS_NONE && state < actorStateCount ? table[static_cast<size_t>(state)] : nullptr;
    return make ? &make(object) : nullptr;
}

// A state derived from another one calls this after the base's OnEnter, so that its own number is
// the one that stays.
void IActorState::Stamp(ACTOR_STATE state, CActorObject& actor) {
    m_state = state;
    m_actor = actor;
}

void IActorState::Describe(engine::TypeBuilder<IActorState>& type) {
    type.Method<&IActorState::Reset>()
        .Method<&IActorState::IsEndure>()
        .Method<&IActorState::IsDeathEnd>()
        .Property<&IActorState::IsNonControl>()
        .Property<&IActorState::m_state>()
        .Property<&IActorState::CurParam>();
}
void StateParameter::Describe(engine::TypeBuilder<StateParameter>& type) {
    type.Property<&StateParameter::state>()
        .Property<&StateParameter::IsHitBack>()
        .Property<&StateParameter::skillID>()
        .Property<&StateParameter::AttackActor>()
        .Property<&StateParameter::HitActor>()
        .Property<&StateParameter::isComposeSkill>()
        .Property<&StateParameter::animInStory>()
        .Property<&StateParameter::EntityObj>();
}
void BehitParam::Describe(engine::TypeBuilder<BehitParam>& type) {
    type.Property<&BehitParam::hp>().Property<&BehitParam::displayType>();
}

// For attacks, 10 forbids both kinds, 5 the normal attack and 7 the other skills: with 5, a normal
// attack compares equal and is refused, while another skill is compared with 7 and passes. A skill
// without a row is let through whatever iState is. Of the other requests only a run under 4 is
// refused.
bool LimitParam::TestCanDo(const StateParameter& request) const {
    if (request.state != AS_ATTACK) return !(request.state == AS_RUN && iState == 4);
    const SkillRow* skill = SkillRow::Find(request.skillID);
    if (!skill) return true;
    return iState != 10 && iState != (skill->showtype == SST_NORMAL_ATTACK ? 5 : 7);
}

}  // namespace Orvex
