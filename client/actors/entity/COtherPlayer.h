#pragma once

#include "client/actors/entity/CActorObject.h"

namespace Orvex {

struct MsgData_sSceneObjectEnterHuman;

/// Every other player; also the opponent in the arena, and carts that are escorted.
class COtherPlayer final : public CActorObject {
public:
    void Init(int resID, int configID, int64_t entityID, const std::string& strEnterAction, bool isNpc,
              bool isSimple) override;
    float GetColliderRadius() const override { return 0.5f; }
    void ForceToRevive() override;
    void RecycleObj() override;
    float GetDeathDuration() const override { return 1; }
    void ChangePKStatus(int value) override;
    void OnStealthState(bool bStealth, bool bAlwayHide) override;

    /// After Init, from what the server told at the player's entry.
    void InitAttr(const MsgData_sSceneObjectEnterHuman& es);

    // For the cap on visible players. Hidden, a mark stands in the player's place.

    void ShowModel();
    void HideModel();
    /// The same without a mark. ShowModel brings the player back.
    void StepAside();
    /// By these two; what skills or stealth hide doesn't count.
    bool IsCulled() const { return m_isCulled; }
    /// Only what decorates the body.
    void HideModelEffect();
    /// Whether effects and sounds of the player's skills are played.
    void ShowSkill() { m_ShowSkill = true; }
    void HideSkill() { m_ShowSkill = false; }
    bool IsShowSkill() const { return m_ShowSkill; }

    int PKStatus() const { return mPKStatus; }

    void OnEnabled() override { HearOfQuality(true); }
    void OnDisabled() override { HearOfQuality(false); }
    static void Describe(engine::TypeBuilder<COtherPlayer>& type);

private:
    /// Null without one.
    CActorObject* Pet() const;
    void ShowMark();

    engine::LifeRef<engine::SceneObject> m_HideEffect;
    bool m_isCulled = false;
    bool m_ShowSkill = false;
    int mPKStatus = 0;
};

}  // namespace Orvex
