/*
 * Poses a node from curves that are read at a place between 0 and 1. The node's own position,
 * rotation and scale are taken once at creation, and each pose is computed from these, so nothing
 * adds up from frame to frame. An activation poses it at 0; after that each frame moves the clock
 * on and, once the delay is over, poses it again.
 */
#include "engine/animation/CurveAnimation.h"

#include <algorithm>
#include <cmath>

#include "engine/core/Describe.h"
#include "engine/core/World.h"
#include "engine/render/Renderer.h"

namespace engine {

void CurveAnimation::OnCreated() {
    m_position = GetNode().LocalPosition();
    m_rotation = GetNode().LocalRotation();
    m_scale = GetNode().LocalScale();
    m_ownSpeed = speed;
}

void CurveAnimation::OnEnabled() {
    m_time = 0;
    Apply(0);
}

// A speed that was set for one run ends with it: the next activation has the one from creation
// again.
void CurveAnimation::OnDisabled() { speed = m_ownSpeed; }

void CurveAnimation::FrameStep() {
    m_time += World::Current().time.delta * speed;
    if (m_time < delay) return;
    // With a delay of 1, a duration of 2 and the clock at 6 this is 2.5: a loop is posed at 0.5,
    // anything else stays at 1. The lower bound keeps a duration of 0 from dividing by zero.
    float at = (m_time - delay) / std::max(duration, 1e-4f);
    Apply(loops ? at - std::floor(at) : std::min(at, 1.0f));
}

void CurveAnimation::Apply(float at) {
    auto axes = [at](const Axes& curves) { return Vec3(curves.x.At(at), curves.y.At(at), curves.z.At(at)); };
    GetNode().SetLocalPosition(m_position + axes(move));
    GetNode().SetLocalRotation(m_rotation * FromEuler(axes(turn)));
    if (size.KeyCount()) GetNode().SetLocalScale(m_scale * size.At(at));
    if (!opacity.KeyCount()) return;
    static const PropertyId tint("_TintColor");
    for (Renderer* renderer : Owner().GetAll<Renderer>()) renderer->values.SetColor(tint, {1, 1, 1, opacity.At(at)});
}

void CurveAnimation::Axes::Describe(TypeBuilder<Axes>& type) {
    type.Name("Axes").Field<&Axes::x>().Field<&Axes::y>().Field<&Axes::z>();
}

void CurveAnimation::Describe(TypeBuilder<CurveAnimation>& type) {
    type.Field<&CurveAnimation::delay>()
        .Field<&CurveAnimation::duration>()
        .Field<&CurveAnimation::speed>()
        .Field<&CurveAnimation::loops>()
        .Field<&CurveAnimation::move>()
        .Field<&CurveAnimation::turn>()
        .Field<&CurveAnimation::size>()
        .Field<&CurveAnimation::opacity>()
        .Property<&CurveAnimation::Life>("life");
}

}  // namespace engine
