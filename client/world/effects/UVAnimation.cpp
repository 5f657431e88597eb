/*
 * Scrolls a texture by adding to its offset each frame. The vector vc holds the tiling in x and y
 * and the offset in z and w. OnCreated settles where it is written: to a material of the renderer
 * when there are several, otherwise to the renderer's own values.
 */
#include "client/world/effects/UVAnimation.h"

#include "engine/core/Describe.h"
#include "engine/core/World.h"

namespace Orvex {

namespace {

const engine::PropertyId tint("_TintColor");

float Wrapped(float offset) { return offset > 1 ? offset - 1 : offset < -1 ? offset + 1 : offset; }

}  // namespace

void UVAnimation::OnCreated() {
    m_renderer = Owner().Get<engine::Renderer>();
    if (!m_renderer) return SetEnabled(false);
    // With a single material mat stays empty, which is what sends the colour and the offset to the
    // renderer's values.
    if (m_renderer->Materials().size() > 1) mat = m_renderer->OwnMaterial();
    if (!mat)
        m_renderer->values.SetColor(tint, matDefaultColor);
    else if (mat->HasProperty(tint))
        mat->SetColor(tint, matDefaultColor);
}

void UVAnimation::OnStart() {
    vc = {uvDefaultTiling, uvDefaultOffset};
    // Show writes only the offset to a material, so the tiling is set here once; the other way
    // carries both in vc.
    if (mat) mat->SetMainTextureScale(uvDefaultTiling);
    Show();
}

void UVAnimation::FrameStep() {
    if (uvOffsetSpeed == engine::Vec2(0)) return;
    const engine::Time& time = engine::World::Current().time;
    // Scaled time stops with the game, unscaled time runs on.
    const engine::Vec2 way = uvOffsetSpeed * (pauseTimer ? time.delta : time.unscaledDelta);
    vc.z = Wrapped(vc.z + way.x);
    vc.w = Wrapped(vc.w + way.y);
    Show();
}

void UVAnimation::Show() {
    if (mat)
        mat->SetMainTextureOffset({vc.z, vc.w});
    else if (m_renderer)
        m_renderer->values.SetVector(engine::properties::mainTextureScaleOffset, vc);
}

void UVAnimation::Describe(engine::TypeBuilder<UVAnimation>& type) {
    type.Field<&UVAnimation::pauseTimer>()
        .Field<&UVAnimation::uvDefaultTiling>()
        .Field<&UVAnimation::uvDefaultOffset>()
        .Field<&UVAnimation::uvOffsetSpeed>()
        .Field<&UVAnimation::matDefaultColor>();
}

}  // namespace Orvex
