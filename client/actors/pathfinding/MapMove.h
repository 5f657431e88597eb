#pragma once

#include "client/actors/movement/GroundWalk.h"
#include "client/actors/movement/IMoveBase.h"
#include "client/actors/movement/MoveData.h"

namespace engine {
class ClipPlayer;
}

namespace Orvex {

/// Walks its object to where one clicks on the ground. For a figure of its own: no actor, no server, no path.
class MapMove final : public engine::Component {
public:
    using Vec2 = engine::Vec2;
    using Vec3 = engine::Vec3;

    void OnMoveTo(Vec2 from, Vec2 to);
    void OnSynchronize(const MoveData& data, MoveStatus state);
    void FaceTo(engine::SceneObject& target);
    void FaceTo(Vec3 position);
    void Stop() { SetStatus(MoveStatus::Stopped); }
    /// Radians.
    void OnChangeDir(float dir);

    MoveStatus Status() const { return status; }
    void SetStatus(MoveStatus value);

    void OnCreated() override;
    void FrameStep() override;

private:
    static constexpr float speed = 6;  // units a second

    void OnStatusChanged();
    void LookForClick();

    MoveStatus status = MoveStatus::Stopped;
    engine::Ref<engine::ClipPlayer> anim;
    uint32_t mClickMask = 0;
    GroundWalk m_walk;
    float yaw = 0;  // to take at the stop, in radians
};

}  // namespace Orvex
