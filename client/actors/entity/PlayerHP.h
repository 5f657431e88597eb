#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "client/actors/ActorRef.h"
#include "client/core/ActorType.h"

namespace engine {
template <class T>
class TypeBuilder;
}

namespace Orvex {

/// What the bar over an actor's head shows, and the events that create, change and remove the bar.
class PlayerHP : public std::enable_shared_from_this<PlayerHP> {
public:
    explicit PlayerHP(CActorObject& actor);

    /// Null once its life is over.
    CActorObject* Actor() const;
    Orvex::ActorType ActorType() const;
    int64_t MaxHp() const;
    int64_t CurHp() const;
    /// 1 for an actor without HP.
    float HPProgress() const;

    void OnCreateHPBar(bool bossNormalHP);
    /// For at least that many seconds; the local player's target keeps its bar.
    void ShowHPBar(float duration);
    /// Unless forced, a bar that is shown for a time stays.
    void OnRemoveHPBar(bool force);
    void OnHPChange();
    void OnResetHP() { OnHPChange(); }
    void OnDead() { OnRemoveHPBar(true); }
    void OnHPLevelChange();
    void OnLordChange() { OnHPLevelChange(); }
    void OnPetLevelChange();
    /// The bar follows that node of the owner.
    void OnNodeChange(engine::SceneObject& owner, const std::string& name);
    void OnPKModeStatus();
    void OnHeroTitleChange(int titleId);
    void OnChangeFaction(int iCamp);
    void OnChangeBelong(int nBelongType, int64_t nBelongID);
    void Update(float dt);

    static void Describe(engine::TypeBuilder<PlayerHP>& type);

private:
    ActorRef mActor;
    float mHPBarHideCount = 0;  // seconds until the bar goes; 0 when it has no such time
};

}  // namespace Orvex
