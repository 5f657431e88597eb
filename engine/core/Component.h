#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "engine/core/Ref.h"
#include "engine/core/Routine.h"

namespace engine {

class Collider;
class Node;
class SceneObject;
class TypeInfo;
template <class T>
class TypeBuilder;

/// A piece of behaviour on a scene object. Override the hooks that are needed, publicly: the others cost nothing.
/// The constructor runs before the component has an owner; set-up belongs into OnCreated.
class Component : public Object {
public:
    ~Component() override;

    /// Once, when the object is first active: inside the call that adds the component, or at a later activation.
    virtual void OnCreated() {}
    /// At each activation of the object or of the component.
    virtual void OnEnabled() {}
    /// Once, before the first step.
    virtual void OnStart() {}
    virtual void FixedStep() {}
    virtual void FrameStep() {}
    virtual void LateStep() {}
    /// After all late steps, those of cameras too: for what follows the picture, such as bars over heads.
    virtual void FollowStep() {}
    virtual void OnDisabled() {}
    /// Only for a component that was created.
    virtual void OnDestroyed() {}
    /// The application went to the background (true) or came back.
    virtual void OnPause(bool) {}
    virtual void OnQuit() {}
    virtual void OnTriggerEnter(Collider&) {}
    virtual void OnTriggerLeave(Collider&) {}

    SceneObject& Owner() const { return *m_owner; }
    Node& GetNode() const;
    const TypeInfo& Type() const { return *m_type; }
    /// "Object path/Type", for the log.
    std::string Describe() const;

    /// Switches the steps on and off; methods, delayed calls and routines go on.
    bool Enabled() const { return m_enabled; }
    void SetEnabled(bool enabled);
    bool IsActiveAndEnabled() const;
    bool IsCreated() const { return m_created; }

    /// Runs after `delay` seconds of game time at the point of delayed calls, at the earliest at the next one, also
    /// while the component is disabled or its object inactive. Ends with the component.
    void CallLater(std::string_view name, float delay, std::function<void()> call);
    void CallRepeatedly(std::string_view name, float first, float every, std::function<void()> call);
    bool IsPending(std::string_view name) const;
    /// All calls of that name.
    void CancelCalls(std::string_view name);
    void CancelCalls();

    /// Runs the routine's first stretch now, the rest at its waits. Ends with the component, or when the object is
    /// deactivated.
    RoutineRef StartRoutine(Routine routine);
    void StopRoutine(const RoutineRef& routine);
    void StopRoutines();

    static void Describe(TypeBuilder<Component>& type);

private:
    friend class SceneObject;
    friend class TreeBuilder;
    friend class World;

    /// Runs the hooks that the flags of component and object call for.
    void SyncHooks();

    SceneObject* m_owner = nullptr;
    const TypeInfo* m_type = nullptr;
    bool m_enabled = true;
    bool m_created = false;
    bool m_enabledRan = false;  // OnEnabled ran and OnDisabled has not followed
    bool m_started = false;
    bool m_steps = false;  // enabled, on an active object and started
    bool m_gone = false;
};

}  // namespace engine
