#pragma once

#include <string>

#include "engine/core/SceneObject.h"
#include "engine/core/Tree.h"
#include "engine/math/Curve.h"

namespace engine {
class AudioSource;
}

namespace Orvex {

class CPlayerObject;

/// A platform of the map that takes the local player along, who has stood on it for a moment. Its children are "floor",
/// "wall" and the barriers "edoor1" to "edoor3". The server and other players know nothing of it.
class CElevatorObject final : public engine::Component {
public:
    /// Sets off.
    void Open();
    void Open_the_eleavtor_door() { Open(); }
    /// Stops and hides it.
    void Close();

    void OnStart() override;
    void LateStep() override;
    static void Describe(engine::TypeBuilder<CElevatorObject>& type);

private:
    using Vec3 = engine::Vec3;

    void Wait();
    void Ride();
    void MoveOn(float part);
    void Arrive();
    /// What lies under the player; false for nothing.
    bool IsOverGround(const CPlayerObject& player, bool& isFloor) const;
    bool IsOnFloor(const CPlayerObject& player) const;
    void PullInside(CPlayerObject& player) const;
    void Show(const char* part, bool isShown) const;

    // Of each elevator.

    float m_fTime = 5;            // of a ride, in seconds
    float m_fRadius = 3;          // of the floor
    float m_fStartDelayTime = 1;  // that the player has to stand on it
    bool m_bLoop = false;         // back again
    float m_fLoopStopTime = 2;    // at each end; 0: until the player steps on again
    engine::Curve m_ElevatorXCurve, m_ElevatorYCurve, m_ElevatorZCurve;  // the way, over the part of the ride
    engine::AssetPtr<engine::Template> m_efxPrefab;                      // while it rides
    std::string m_SoundPath;

    engine::Ref<engine::SceneObject> m_efxObj;
    engine::Ref<engine::AudioSource> m_AudioSource;
    engine::Ref<engine::Node> m_floor;
    int m_iUp = 1;  // -1 on the way back
    float m_fCurrentTime = 0, m_fCurrentDelayTime = 0;
    bool m_bReset = true;  // the player has been beside it
    bool m_bActive = false;
    Vec3 m_LastPos{0};  // on the curves
};

}  // namespace Orvex
