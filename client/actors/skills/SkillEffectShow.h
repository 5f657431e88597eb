#pragma once

#include "client/actors/ActorRef.h"

namespace Orvex {

/// What a magic key's skill shows on its caster, who goes on with what it does.
class SkillEffectShow final : public engine::Component {
public:
    static void CreateMagicKey(CActorObject& attackObj, int skillID);
    /// Ends after the time that the skill's row tells.
    void Init(CActorObject& attackObj, int skillID);
    void HideSkillScope();
    /// The body that it burns on may go on as somebody else's.
    void OnDisabled() override { HideSkillScope(); }

private:
    ActorRef m_actor;
    int m_skillID = 0;
};

}  // namespace Orvex
