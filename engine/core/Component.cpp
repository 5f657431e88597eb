/*
 * Brings a component's hooks in line with its flags and its object's state, and passes delayed
 * calls and routines on to the modules of the current world. SetEnabled changes the flag and
 * leaves the hooks to SyncHooks, which compares what should be on with what last ran. Cancelling
 * and stopping do nothing once there is no world; asking for a call or a routine needs one.
 */
#include "engine/core/Component.h"

#include "engine/core/DelayedCalls.h"
#include "engine/core/Describe.h"
#include "engine/core/SceneObject.h"
#include "engine/core/World.h"

namespace engine {

Component::~Component() = default;

Node& Component::GetNode() const { return m_owner->GetNode(); }

std::string Component::Describe() const {
    return (m_owner ? m_owner->Path() : "no object") + "/" + (m_type ? m_type->name : "?");
}

void Component::SetEnabled(bool enabled) {
    if (m_enabled == enabled || m_gone) return;
    m_enabled = enabled;
    SyncHooks();
}

bool Component::IsActiveAndEnabled() const { return m_enabled && m_owner && m_owner->IsActiveInTree(); }

void Component::SyncHooks() {
    if (!m_owner || m_gone) return;
    if (m_owner->IsActiveInTree() && !m_created) {
        // Set before the hook, so that a SetEnabled from within OnCreated comes back here without
        // creating twice.
        m_created = true;
        World::Guarded(World::Hook{*this, "OnCreated"}, [this] { OnCreated(); });
        if (m_gone) return;
    }
    // Worked out after OnCreated, which may have disabled the component: then `on` and
    // m_enabledRan are both false and OnEnabled doesn't run.
    bool on = m_created && IsActiveAndEnabled();
    if (on == m_enabledRan) return;
    m_enabledRan = on;
    m_steps = on && m_started;
    if (on) {
        if (!m_started) World::Current().m_toStart.push_back(this);
        World::Guarded(World::Hook{*this, "OnEnabled"}, [this] { OnEnabled(); });
    } else {
        World::Guarded(World::Hook{*this, "OnDisabled"}, [this] { OnDisabled(); });
    }
}

void Component::CallLater(std::string_view name, float delay, std::function<void()> call) {
    World::Current().Module<DelayedCalls>().Add(*this, name, delay, -1, std::move(call));
}

void Component::CallRepeatedly(std::string_view name, float first, float every, std::function<void()> call) {
    // A negative interval would mean a single call to Add, so -2 becomes 0, which repeats at each
    // RunDue.
    World::Current().Module<DelayedCalls>().Add(*this, name, first, std::max(every, 0.0f), std::move(call));
}

bool Component::IsPending(std::string_view name) const {
    return World::Current().Module<DelayedCalls>().IsPending(*this, name);
}

void Component::CancelCalls(std::string_view name) {
    if (World::Exists()) World::Current().Module<DelayedCalls>().Cancel(*this, &name);
}

void Component::CancelCalls() {
    if (World::Exists()) World::Current().Module<DelayedCalls>().Cancel(*this, nullptr);
}

RoutineRef Component::StartRoutine(Routine routine) {
    return World::Current().Module<RoutineRunner>().Start(*this, std::move(routine));
}

void Component::StopRoutine(const RoutineRef& routine) {
    if (routine && World::Exists()) World::Current().Module<RoutineRunner>().Stop(*routine);
}

void Component::StopRoutines() {
    if (World::Exists()) World::Current().Module<RoutineRunner>().StopAllOf(*this);
}

void Component::Describe(TypeBuilder<Component>& type) {
    type.Property<&Component::Enabled, &Component::SetEnabled>("enabled")
        .Property<&Component::Owner>("object")
        .Property<&Component::GetNode>("node");
}

}  // namespace engine
