/*
 * Declares the actor for monsters and bosses. Its shape comes from colliders found in OnCreated,
 * its boss mark and lying time from the table row read in Init, so the getters for those mean
 * something only after these calls.
 */
#pragma once

#include "client/actors/entity/CActorObject.h"
#include "client/config/ConfigRow.h"

namespace engine {
class BoxCollider;
class CapsuleCollider;
}  // namespace engine

namespace Orvex {

struct MsgData_sSceneObjectEnterMonster;

/// Monsters and bosses.
class CMonsterObject final : public CActorObject {
public:
    // Says which collider GetCollider returns; for CT_NONE it returns null.
    enum Collider_Type : int { CT_NONE, CT_CAPSULE, CT_BOX };

    void Init(int resID, int configID, int64_t entityID, const std::string& strEnterAction, bool isNpc,
              bool isSimple) override;
    Vec3 GetBoxColliderSize() const override;
    engine::Collider* GetCollider() const override;
    float GetColliderRadius() const override;
    void RecycleObj() override;
    // The distance is ignored and no search is made: the answer is the target already held, or
    // null.
    CActorObject* AutoSelTarget(float) override { return m_SelectTargetObject.Get(); }
    // Zero until Init has read a row, and again when a row is missing.
    float GetDeathDuration() const override { return m_lyingTime; }

    void InitAttr(const MsgData_sSceneObjectEnterMonster& es);
    /// None without a row.
    ConfigRow MonsterConfig() const;
    bool IsBoss() const { return mIsBoss; }
    Collider_Type ColliderType() const { return m_colliderType; }

    /// Marks a VIP target as under attack for a while.
    void VipIsUnderAttack();
    // May also be called early: it cancels the pending call along with the mark.
    void AttackTimeOut();
    /// A place before and beside the monster, relative to it.
    Vec3 GetProtectedOffset() const;

    // Set by the model's template.
    bool IsVip = false;
    bool m_IsUpperAndBasePart = false;
    // Read at each hit as the delay of the timer, so a change counts from the next hit.
    float StandTimeWhenBehitAsVip = 3;
    float ProtectedOffset = 2;

    // Set by VipIsUnderAttack and cleared by AttackTimeOut; neither looks at IsVip.
    bool IsUnderAttackAsVip = false;

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    static void Describe(engine::TypeBuilder<CMonsterObject>& type);

private:
    void EventFunction(GameEvent ge, EventParameter* parameter);
    void HangFootEffect(const std::string& path);

    engine::Ref<engine::CapsuleCollider> m_capCollider;
    // GetBoxColliderSize reads this even when a capsule is present and decides the type.
    engine::Ref<engine::BoxCollider> m_boxCollider;
    Collider_Type m_colliderType = CT_NONE;
    bool mIsBoss = false;
    float m_lyingTime = 0;
    // Hung anew in each life that has a row; both Init and RecycleObj take it off.
    engine::LifeRef<engine::SceneObject> m_footEffect;
};

}  // namespace Orvex
