#pragma once

#include <vector>

#include "client/core/GameEvent.h"
#include "engine/core/Node.h"
#include "engine/core/SceneObject.h"

namespace Orvex {

class EventParameter;
class SkillButtonImpl;

/// The skill bar: binds the buttons to what the role has learned, locks those that its level hasn't opened yet, and
/// shows another row while the player has another shape.
class SkillUIParentImpl final : public engine::Component {
public:
    using Button = engine::Ref<SkillButtonImpl>;

    // Set by the template.

    engine::Ref<engine::RectNode> SillUI, SillUIHiti;  // the usual row, and that of the other shape
    std::vector<Button> SkillButton;                   // that open with the level, in the order of the levels
    std::vector<Button> SkillHetiButton;               // of the other shape
    Button SkillCell_Morph;                            // the partner's
    float delayTime = 4;                               // seconds that a new button is announced

    void OnStart() override;
    void OnEnabled() override;
    void OnDisabled() override;
    static void Describe(engine::TypeBuilder<SkillUIParentImpl>& type);

private:
    void OnEvent(GameEvent ge, EventParameter* parameter);
    void OnAttack();
    void PlaceRows();
    void delayInit();
    void Rebind();
    void ReBindLock();
    void AnnounceOpening(int levelBefore);
};

}  // namespace Orvex
