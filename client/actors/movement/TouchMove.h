#pragma once

#include "engine/core/Component.h"
#include "engine/lua/Script.h"
#include "engine/math/Math.h"

namespace Orvex {

/// Sends the player to where a finger touches the ground. For objects of a scene; a script gives the callback that
/// orders the move.
class TouchMove final : public engine::Component {
public:
    using gc_MoveToPos = engine::lua::Function<void(engine::Vec3 pos, bool bChangeState)>;
    void SetCallbackMoveFun(gc_MoveToPos callback) { m_callbackMove = std::move(callback); }
    static bool IsMouseOverUI();
    /// To the ground under that point of the screen.
    void MoveTo(engine::Vec2 screenPoint);
    /// Throws the player back, to look at the motion.
    static void HitBack();

    void OnStart() override;
    void FrameStep() override;
    static void Describe(engine::TypeBuilder<TouchMove>& type);

private:
    uint32_t groundLayerMask = 0;
    gc_MoveToPos m_callbackMove;
};

}  // namespace Orvex
