#pragma once

#include <memory>

#include "client/actors/states/ControlParams.h"
#include "client/actors/states/IActorState.h"

/// What takes an actor out of its player's hands for a time.
namespace Orvex {

/// Base of the states that last as long as their effect.
class TimerState : public IActorState {
public:
    void OnEnter(CActorObject& actor) override;
    void FrameUpdate() override;
    void OnExit(const StateParameter& request) override;
    bool CanChangeState(const StateParameter& request) override;

    /// The time starts over: the effect was renewed.
    virtual void ResetTimer();
    virtual void PreExiting();
    /// Every RunFreq seconds.
    virtual void OnRun() {}
    virtual void OnBeHit();

    /// The actor's own record of the effect: once its `iState` is 0, the effect is over.
    std::shared_ptr<TimerStateParam> Param;

protected:
    float RunFreq = 1;

private:
    void ExitingTimer();
    float deltime = 0;  // towards the next OnRun
};

class DizzyState final : public IActorState {
public:
    static constexpr ACTOR_STATE Number = AS_DIZZY;
    void OnEnter(CActorObject& actor) override;
    void FrameUpdate() override;
    void OnExit(const StateParameter& request) override;
    bool CanChangeState(const StateParameter& request) override;
    void AutoExitState();
    void ExitBehitState();
    void OnDisabled() override;

private:
    void ShowStars();
    /// The effect, its time and a hit within it.
    void End();

    DizzyParam m_dizzyParam;
    engine::LifeRef<engine::SceneObject> m_stars;
    bool m_isHit = false;  // a hit reaction plays inside the dizzy
};

class LimitState final : public TimerState {
public:
    static constexpr ACTOR_STATE Number = AS_LIMIT;
    void OnEnter(CActorObject& actor) override;
    void FrameUpdate() override {}
    void OnExit(const StateParameter& request) override;
    bool CanChangeState(const StateParameter& request) override;
    void PreExiting() override;
};

/// The actor is an animal.
class SheepState final : public TimerState {
public:
    static constexpr ACTOR_STATE Number = AS_SHEEP;
    void OnEnter(CActorObject& actor) override;
    void OnExit(const StateParameter& request) override;
    bool CanChangeState(const StateParameter& request) override;
    bool CanMove() override { return true; }
    void OnMove() override;
    bool CanShowSelf() override { return false; }
    void OnBeHit() override;
    void ShowEffect();
    /// Players can be hidden in this shape, too.
    void ShowAnimal(bool shown);
    void OnDisabled() override;

private:
    void Play(const char* clip);
    void GiveBack();

    engine::LifeRef<engine::SceneObject> m_SheepObj;
    int resID = 0;
};

/// The actor runs about at random.
class FearState final : public TimerState {
public:
    static constexpr ACTOR_STATE Number = AS_FEAR;
    void OnEnter(CActorObject& actor) override;
    void OnExit(const StateParameter& request) override;
    void OnRun() override;
};

class StoneState final : public IActorState {
public:
    static constexpr ACTOR_STATE Number = AS_STONE;
    void OnEnter(CActorObject& actor) override;
    bool CanChangeState(const StateParameter&) override { return false; }
};

}  // namespace Orvex
