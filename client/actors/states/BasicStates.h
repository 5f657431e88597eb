#pragma once

#include "client/actors/states/IActorState.h"

/// Standing, running, appearing, and what cut-scenes ask for.
namespace Orvex {

class StandState final : public IActorState {
public:
    static constexpr ACTOR_STATE Number = AS_STAND;
    void OnEnter(CActorObject& actor) override;
    void FrameUpdate() override;

private:
    double lastTime = 0;  // of the last idle clip
};

class StandAttackState final : public IActorState {
public:
    static constexpr ACTOR_STATE Number = AS_STAND_ATTACK;
    void OnEnter(CActorObject& actor) override;
    void FrameUpdate() override;
};

class RunState : public IActorState {
public:
    static constexpr ACTOR_STATE Number = AS_RUN;
    void OnEnter(CActorObject& actor) override;
    void FrameUpdate() override;
    void OnExit(const StateParameter& request) override;
    bool CanChangeState(const StateParameter& request) override;

    void FrameStep() override;  // the mount runs along
    void OnDisabled() override { bEnterRun = false; }

protected:
    bool bEnterRun = false;

private:
    double lastUpdate = 0;
};

class RunAttackState final : public IActorState {
public:
    static constexpr ACTOR_STATE Number = AS_RUN_ATTACK;
    void OnEnter(CActorObject& actor) override;
    void FrameUpdate() override;
    void OnExit(const StateParameter& request) override;
};

/// The actor appears: out of control and protected until its clip is over.
class EnterState : public IActorState {
public:
    static constexpr ACTOR_STATE Number = AS_ENTER;
    void OnEnter(CActorObject& actor) override;
    void OnExit(const StateParameter& request) override;
    bool CanChangeState(const StateParameter& request) override;

    void EndEnterState();
    /// For a camera that ends the appearance of an actor that never entered the state.
    void EndEnterStateFromCamera(CActorObject& actor);

protected:
    void Appear(CActorObject& actor, float seconds);
};

/// The clip of a morph, treated like an appearance.
class FitState final : public EnterState {
public:
    static constexpr ACTOR_STATE Number = AS_FIT;
    void OnEnter(CActorObject& actor) override;
};

class StoryStandState final : public IActorState {
public:
    static constexpr ACTOR_STATE Number = AS_STORY_STAND;
    void OnEnter(CActorObject& actor) override;
    void FrameUpdate() override;
};

class StoryPlayAnimState final : public IActorState {
public:
    static constexpr ACTOR_STATE Number = AS_STORY_PLAY_ANIM;
    void OnEnter(CActorObject& actor) override;
};

class StoryPlayAnimLoopState final : public IActorState {
public:
    static constexpr ACTOR_STATE Number = AS_STORY_PLAY_ANIM_LOOP;
    void OnEnter(CActorObject& actor) override;
    void FrameUpdate() override;
};

}  // namespace Orvex
