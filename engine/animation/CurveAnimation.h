#pragma once

#include "engine/core/Component.h"
#include "engine/math/Curve.h"

namespace engine {

/// Moves, turns, scales and fades its node along curves over the time from 0 to 1, as a part of an effect. Begins anew
/// with each activation.
class CurveAnimation : public Component {
public:
    struct Axes {
        Curve x, y, z;
        static void Describe(TypeBuilder<Axes>& type);
    };

    // Seconds, as they were authored; `speed` shortens both, until the effect ends.
    float delay = 0, duration = 1;
    float speed = 1;
    bool loops = false;

    Axes move;      // added to the place that the node has without it
    Axes turn;      // degrees
    Curve size;     // times its scale; no keys: unchanged
    Curve opacity;  // of the renderers on the object; no keys: unchanged

    /// From the activation to the end.
    float Life() const { return speed > 0 ? (delay + duration) / speed : 0; }

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void FrameStep() override;
    static void Describe(TypeBuilder<CurveAnimation>& type);

private:
    void Apply(float at);

    float m_time = 0;
    float m_ownSpeed = 1;
    Vec3 m_position{0}, m_scale{1};
    Quat m_rotation = noRotation;
};

}  // namespace engine
