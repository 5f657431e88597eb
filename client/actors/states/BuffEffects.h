#pragma once

#include <memory>
#include <string>

#include "client/actors/ActorRef.h"
#include "client/actors/ActorState.h"
#include "client/actors/states/ControlParams.h"
#include "engine/math/Math.h"

/// What buffs do: show an effect on the body, and change what its owner is or may do.
namespace Orvex {

class Buff;
class EventParameter;
enum GameEvent : int;
struct BuffRow;

/// What a buff's row calls its action.
enum class BuffEffectType : int {
    SCALE = 1,
    EFFECT,
    REBORN,
    LIMIT,
    RECOVER,
    STEALTH,
    SHEEP,
    MAT,
    FEAR,
    CHARM,
    DISARM,
    ATT,
    ICE,
    FLAG,
};

/// Where an effect hangs; any other number: on the root.
enum BuffPosEnum : int { BUFF_E_TOP = 1, BUFF_E_SPINE, BUFF_E_ROOT, BUFF_E_BACK = 5 };

/// Hangs an effect on a node of the body. Base of the others, and all that some kinds do.
class BaseBuffEffect : public engine::Object {
public:
    /// Null for an action that has no effect.
    static std::shared_ptr<BaseBuffEffect> CreateBuffEffect(const BuffRow* desc, const Buff& buff);

    virtual void Init(const BuffRow& desc, CActorObject* _owner, CActorObject* _giver);
    virtual void OnEnter(Buff& _ownerBuff);
    /// Once, with the milliseconds of its buff's last frame: effects change their actor when they begin and end, and
    /// have nothing to do in between.
    virtual void Update(float) {}
    virtual void OnExit();
    virtual void OnDie() { bFinished = true; }
    virtual void OnStealth(bool bStealth);
    virtual void OnTimeOut() { bFinished = true; }
    /// The buff's life starts over.
    virtual void ReplaceBuff() {}
    /// A fresh effect of the same row takes this one's place.
    void Stacking();

    void SetFinished() { bFinished = true; }
    bool IsFinished() const { return bFinished; }

protected:
    /// How long it is to last, in milliseconds.
    float KeepTime() const;

    Buff* ownerBuff = nullptr;  // holds this effect
    ActorRef owner, giver;
    const BuffRow* effectDesc = nullptr;
    bool bFinished = false;

private:
    void Show();

    engine::LifeRef<engine::SceneObject> boneEffect;
};

/// Another size. The latest one counts, and after the last one the actor is as large as before.
class SizeBuffEffect final : public BaseBuffEffect {
public:
    void Init(const BuffRow& desc, CActorObject* _owner, CActorObject* _giver) override;
    void OnExit() override;

private:
    SizeBuffEffect* Other() const;

    engine::Vec3 fBuffScale{1}, fOldScale{1};
};

/// Revives its owner once.
class RebirthBuffEffect final : public BaseBuffEffect {
public:
    ~RebirthBuffEffect() override;
    void OnEnter(Buff& _ownerBuff) override;
    void OnExit() override;

private:
    void OnEventDie(GameEvent ge, EventParameter* parameter);
    void StopListening();
};

/// No damage counts.
class InvincibleBuffEffect final : public BaseBuffEffect {
public:
    void OnEnter(Buff& _ownerBuff) override;
    void OnExit() override;
    void ReplaceBuff() override { Protect(); }

private:
    void Protect();
};

/// No normal attacks until the time is over.
class DisarmBuffEffect final : public BaseBuffEffect {
public:
    void OnEnter(Buff& _ownerBuff) override;
    void OnExit() override;
    void ReplaceBuff() override;
};

/// Puts its owner into a state that lasts as long as the buff.
class TimeBuffEffect : public BaseBuffEffect {
public:
    void ReplaceBuff() override;
    /// Holds the owner for what is left of the time, now that nothing else does. False when nothing is left, and for
    /// one that only forbids.
    bool HoldOn();

protected:
    /// From now on, for as long as the buff lasts.
    void Begin();
    /// Puts the owner into the state for so many milliseconds.
    virtual void Hold(float keepTime) = 0;

    ACTOR_STATE RelativeState = AS_NONE;
    double m_end = 0;  // of the hold
};

/// Stunned, limited or forbidden something, by the row's `limitType`. Of several that hold their owner the latest does,
/// and after it the latest other one.
class LimitBuffEffect final : public TimeBuffEffect {
public:
    LimitBuffEffect() { RelativeState = AS_LIMIT; }

    void OnEnter(Buff& _ownerBuff) override;
    void OnExit() override;
    void ReplaceBuff() override;

private:
    /// What only forbids lets the owner do the rest, held or not.
    void Forbid();
    void Hold(float keepTime) override;
    void EndState();

    LimitParamPtr m_limit;     // that the owner is in its state by
    LimitParamPtr m_ban;       // that stays with the owner whatever its state
    bool m_hasThrown = false;  // once is enough
};

class ScareBuffEffect final : public TimeBuffEffect {
public:
    void OnEnter(Buff& _ownerBuff) override;
    void OnExit() override;

private:
    void Hold(float keepTime) override;
};

class SheepBuffEffect final : public TimeBuffEffect {
public:
    void OnEnter(Buff& _ownerBuff) override;
    void OnExit() override;
    void OnDie() override;

private:
    void Hold(float keepTime) override;

    bool m_isExit = false;
};

}  // namespace Orvex
