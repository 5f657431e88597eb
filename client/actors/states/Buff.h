#pragma once

#include <array>
#include <memory>
#include <vector>

#include "client/actors/ActorRef.h"
#include "client/actors/states/BuffData.h"
#include "client/config/ConfigRow.h"

namespace Orvex {

class BaseBuffEffect;
struct BuffRow;

/// One buff on one actor: counts its life down and drives its effects. The actor's list owns it.
class Buff : public std::enable_shared_from_this<Buff> {
public:
    /// `attack` carries the buff; `targetObj` gave it.
    Buff(const BuffData& buffData, CActorObject* attack, CActorObject* targetObj);
    ~Buff();

    void OnEnter();
    /// Counts down by the frame's time.
    void Update();
    void OnExit();
    /// Ends the effects; the buff leaves its actor once they have finished.
    void OnDie();
    void OnStealth(bool bStealth);
    /// Its life starts over.
    void ReplaceBuff();
    /// The server tells anew how long it lasts, and what it does.
    void Take(const BuffData& update);
    bool IsFinished() const;
    void SetFinished() { bFinished = true; }
    void FinishEffect();
    /// One more effect of the buff's own row.
    void AddEffect();
    void RemoveEffect(BaseBuffEffect& effect);

    /// The first effect of that class; null without one.
    template <class T>
    T* GetBuffEffect() const {
        for (auto& effect : effects)
            if (auto* found = dynamic_cast<T*>(effect.get())) return found;
        return nullptr;
    }

    /// One frame of all that the actor carries.
    static void OnBuffUpdateAll(CActorObject& actor);

    int64_t mBuffId = 0;  // the server's instance
    int mBuffType = 0;    // its row
    ActorRef mAttack, mTarget;
    int mLife = 0;       // milliseconds in all; 0 or less: no end
    float BuffLife = 0;  // and what is left of them
    int mCount = 0;
    std::array<int, 3> mParam{};
    int TempParameter = 0;  // the adder's own
    /// Null for an unknown type.
    const BuffRow* desc() const;

    static void Describe(engine::TypeBuilder<Buff>& type);

private:
    ConfigRow Row() const;  // for scripts

    std::vector<std::shared_ptr<BaseBuffEffect>> effects;
    bool bFinished = false;
};
using BuffPtr = std::shared_ptr<Buff>;

}  // namespace Orvex
