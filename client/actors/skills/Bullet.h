#pragma once

#include <memory>
#include <vector>

#include "client/actors/ActorRef.h"
#include "engine/core/Tree.h"

namespace engine {
class Collider;
}

namespace Orvex {

class EventParameter;
class SkillBase;
enum GameEvent : int;

/// How one bullet flies. It may outlive its skill.
struct BulletParam {
    float flySpeed = 0;         // 10 units a second each
    float flyTime = 0;          // seconds until it ends by itself
    ActorRef aimTransform;      // whom it flies at; may be none
    engine::Vec3 targetpos{0};  // and where to without one; (0, 0, 0): straight on
    ActorRef castObj;
    int skillID = 0;
    engine::LifeRef<SkillBase> m_skillBase;
    std::shared_ptr<std::vector<ActorRef>> m_AttackList;  // who was hit already by any bullet of the cast
    bool bThroughFlag = false;                            // a hit doesn't end it
    float projectile = 0;                                 // strength of its arc, 0: straight
    int TanTanLeCount = 0;                                // of a bouncing one: how many it hits at most
    float TanTanLeDis = 0;                                // and how far the next one may be
    bool bTraceTarget = false;                            // after whom the skill was aimed at
    bool bAttachToSkill = false;                          // moves and ends with the skill
    bool bAttackMoreThanOnce = false;                     // hits the same actor again
    bool bEndTheSkillWhenDisappear = false;
    float maxDistance = 0;  // from its start
};

/// Flies from its caster and hits the enemies that it touches. Made for one flight and then destroyed.
class Bullet : public engine::Component {
public:
    /// Right after it was made and placed.
    virtual void Init(BulletParam param);
    /// Ends now, wherever it is.
    void AutoEnd();
    bool IsEnded() const { return bAutoEnd; }

    void OnStart() override;
    void FrameStep() override;
    void OnTriggerEnter(engine::Collider& other) override;
    static void Describe(engine::TypeBuilder<Bullet>& type);

protected:
    /// May end the skill, the caster or the target.
    void Hit(CActorObject& target);
    void ShowEfx(bool shown);

    BulletParam m_param;
    ActorRef m_aimTransform;
    float distanceToTarget = 0;

private:
    void LoadEfx();
    void Fly(float step);
    /// Nose up while the target is far, level when it is near.
    void Pitch(float distance);
    bool BreakThing(const engine::SceneObject& thing);

    engine::AssetPtr<engine::Template> m_efxPrefab;  // shown on the way; none: the skill's own effect
    float projectileAngle = 45;                      // steepest pitch of the arc
    float m_MaxDistance = 0;                         // 0: as far as its time lets it
    engine::Ref<engine::SceneObject> objEfx;
    engine::Vec3 m_StartPos{0};
    bool IsRunning = false;  // the ground no longer stops it
    bool bAutoEnd = false;
};

/// Flies on to another monster after each hit.
class TanTanLe final : public Bullet {
public:
    void Init(BulletParam param) override;
    void NextAim();

    void OnEnabled() override;
    void OnDisabled() override;
    void FrameStep() override;
    void OnTriggerEnter(engine::Collider& other) override;
    static void Describe(engine::TypeBuilder<TanTanLe>& type);

private:
    void EventFunction(GameEvent ge, EventParameter* parameter);
    /// Any in reach, those who can still run first; null without one.
    CActorObject* ChooseNext() const;
    void LoseAim();

    int hitCount = 0;  // targets left
};

}  // namespace Orvex
