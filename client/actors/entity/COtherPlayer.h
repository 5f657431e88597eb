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

    /// After Init, from what the server told at the player's entry.
    void InitAttr(const MsgData_sSceneObjectEnterHuman& es);
    // For the cap on visible players. Hidden, a mark stands in the player's place.
    void ShowModel();
    void HideModel();
    /// Only what decorates the body.
    void HideModelEffect();
    /// Whether effects and sounds of the player's skills are played.
    void ShowSkill() { m_ShowSkill = true; }
    void HideSkill() { m_ShowSkill = false; }
    bool IsShowSkill() const { return m_ShowSkill; }
    void DoRevive();
    void InitPlayerPVPAgent();
    int PKStatus() const { return mPKStatus; }
    bool NavGate() const { return m_bNavGate; }
    void SetNavGate(bool value);

    void OnEnabled() override;
    void OnDestroyed() override;
    static void Describe(engine::TypeBuilder<COtherPlayer>& type);

private:
    void OnChangeGrphicQuality(GameEvent ge, EventParameter* parameter);

    engine::LifeRef<engine::SceneObject> m_HideEffect;
    bool m_ShowSkill = false;
    bool m_bNavGate = false;
    int mPKStatus = 0;
};

}  // namespace Orvex
