#pragma once

#include "client/actors/entity/CActorObject.h"

namespace Orvex {

enum NPC_Type : int { NT_NONE = 0, NT_NORMAL = 1, NT_ACTIVITY = 12 };  // the tables know more

/// Who gives quests, keeps shops and leads to activities. It has no states, and plays its actions directly.
class CNpcObject final : public CActorObject {
public:
    void Init(int resID, int configID, int64_t entityID, const std::string& strEnterAction, bool isNpc,
              bool isSimple) override;
    void NavigateTo(Vec3 pos) override;
    float GetColliderRadius() const override { return 0.5f; }
    void ForceToRevive() override;
    void RecycleObj() override;

    using CActorObject::GetSelTarget;
    /// None, and forgotten, when the skill is for friends and the target another NPC.
    CActorObject* GetSelTarget(int nSkillID);
    NPC_Type NPCType() const { return m_Type; }

    void OnEnabled() override { HearOfQuality(true); }
    void OnDisabled() override { HearOfQuality(false); }
    void FrameStep() override;
    static void Describe(engine::TypeBuilder<CNpcObject>& type);

private:
    NPC_Type m_Type = NT_NONE;
    engine::LifeRef<engine::SceneObject> m_EffectObj;
};

}  // namespace Orvex
