#pragma once

#include <functional>
#include <map>

#include "client/actors/ActorRef.h"
#include "client/core/GameEvent.h"
#include "engine/core/Component.h"

namespace engine {
struct RayHit;
}

namespace Orvex {

class CCollectionObject;
class EventParameter;

/// What the mouse points at.
enum class TargetType : int { none, handerType1, handerType2 };

/// What a tap on the world means: to walk there, to talk, to gather, or whom to select. It goes by the tag of what was
/// tapped.
class TouchMgr final : public engine::Component {
public:
    /// A tap where a finger went up or, without one, where the pointer is now.
    void CheckClick();

    /// Shows the pointer that fits; none is the system's own.
    static void ChangeMouseTexture(TargetType type);
    /// Within the two, after one whole turn at most.
    static float ClampAngle(float angle, float min, float max);

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void FrameStep() override;
    static void Describe(engine::TypeBuilder<TouchMgr>& type);

private:
    using SceneObject = engine::SceneObject;

    void OnClickOutOfUI(GameEvent, EventParameter*) { CheckClick(); }
    void ForgetNpc();
    void ClickGround(const engine::RayHit& hit);
    void ClickNpc(const engine::RayHit& hit);
    void ClickThing(CCollectionObject& thing);
    void StartGathering(CCollectionObject& thing, int castTime, const std::string& tips);
    void ClickEnemy(const SceneObject& object);
    void ClickPlayer(const engine::RayHit& hit);
    /// True within reach. Else the player walks there.
    bool IsInReach(const engine::RayHit& hit);

    double dt = 0;  // real time of the last tap that asked how far the thing is
    uint32_t mClickMask = 0;
    std::map<std::string, std::function<void(SceneObject&)>> m_TouchProcesser;  // more for a tag
    bool bCollectFinish = true;
    bool cancelAuto = false;  // the player was warned that a tap ends the automatic way
    ActorRef targetObj;       // the NPC that was talked to
};

}  // namespace Orvex
