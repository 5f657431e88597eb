#pragma once

#include <string>

#include "engine/core/Component.h"
#include "engine/pool/LifeRef.h"
#include "engine/ui/Text.h"

namespace Orvex {

/// The bubble over the player's own pet, which says something now and then.
class TalkTipPet final : public engine::Component {
public:
    engine::Ref<engine::RectNode> RootRT;  // the bubble, as wide as its text
    engine::Ref<engine::Text> ContentText;

    /// Follows the node with the bubble's own name below that one, or the node itself.
    void Init(engine::Node* owner);
    void SetTalk(bool state);
    engine::Node* Speaker() const { return m_owner.Get(); }

    void FrameStep() override;
    void FollowStep() override;
    static void Describe(engine::TypeBuilder<TalkTipPet>& type);

private:
    static std::string GetRandomTalk();
    void UpdatePosition();

    engine::LifeRef<engine::Node> m_owner, BindNode;
    bool bTalk = false;
    double lastTime = 0;  // of the last change
    float talkGap = 0, talkDuration = 0;
};

}  // namespace Orvex
