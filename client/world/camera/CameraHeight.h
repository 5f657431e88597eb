#pragma once

#include "client/core/EventParameter.h"
#include "client/core/GameEvent.h"
#include "engine/core/Component.h"
#include "engine/core/Node.h"
#include "engine/pool/LifeRef.h"

namespace Orvex {

/// While scripts ask for it, takes the main camera over from its mode: keeps it on its line of sight, nearer or farther
/// as the player walks down or up.
class CameraHeight final : public engine::Component {
public:
    float m_OffsetLen = 15;  // how much farther it may go than it was
    float m_Speed = 0.4f;

    /// Measures anew. False without a camera that follows somebody.
    bool ResetCarmeraFollow();
    engine::Node* UpdateCamera();

    void OnCreated() override;
    void FrameStep() override;
    void OnDestroyed() override;
    static void Describe(engine::TypeBuilder<CameraHeight>& type);

private:
    void OnEvent(GameEvent ge, EventParameter* parameter);

    engine::LifeRef<engine::Node> m_transform, m_target;
    float m_MinLen = 7, m_fHeight = 7, m_MaxLen = 15;  // from the target: least, now and most
    bool m_bActive = false, m_bMove = false;
    engine::Vec3 m_LastPos{0};  // the target's
};

}  // namespace Orvex
