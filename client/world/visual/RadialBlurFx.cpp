/*
 * Applies a radial blur to a camera's finished image, and runs it over time for an effect.
 * RadialBlurFx registers an image step while enabled and passes its public fields to the material
 * at each image. RadialBlurFxControl gets that component from the camera manager, keeps it off
 * until its start time, then rewrites strength, width and centre each frame and switches it off at
 * the end.
 */
#include "client/core/CoreEntry.h"
#include "client/world/camera/CameraMgr.h"
#include "client/world/visual/Blurs.h"
#include "engine/core/Describe.h"
#include "engine/render/Picture.h"

namespace Orvex {

using engine::Picture;
using Image = engine::AssetPtr<engine::Texture>;

void RadialBlurFx::OnStart() {
    if (!shader) shader = engine::Shader::Find("Hidden/RadialBlur");
    if (!Picture::Current().SupportsImageSteps() || !shader) SetEnabled(false);
}

void RadialBlurFx::OnEnabled() {
    if (auto* camera = Owner().Get<engine::Camera>())
        camera->AddImageStep(engine::Camera::ImageStep::Of<&RadialBlurFx::OnImage>(this));
}

void RadialBlurFx::OnDisabled() {
    if (auto* camera = Owner().Get<engine::Camera>())
        camera->RemoveImageStep(engine::Camera::ImageStep::Of<&RadialBlurFx::OnImage>(this));
    // OnImage makes a new one when it is next needed.
    m_Material = nullptr;
}

void RadialBlurFx::OnImage(const Image& image, const Image& result) {
    if (!shader) return;
    if (!m_Material) m_Material = engine::Material::Make(shader);
    m_Material->SetFloat("_BlurStrength", blurStrength);
    m_Material->SetFloat("_BlurWidth", blurWidth);
    m_Material->SetVector("_Center", {center, 0, 0});
    Picture& picture = Picture::Current();
    // The last pass goes to the result, so an iteration of 3 means two passes here and one below.
    // Values of 1 or less still give one pass.
    for (int i = 1; i < iteration; ++i) picture.Blit(image, image, m_Material.get());
    picture.Blit(image, result, m_Material.get());
}

void RadialBlurFxControl::OnEnabled() {
    if (!Picture::Current().SupportsImageSteps()) return SetEnabled(false);
    _radialBlur = CoreEntry::gCameraMgr()->Mode<RadialBlurFx>();
    if (!_radialBlur) return;
    // The blur must not show during the wait for timeStart.
    _radialBlur->SetEnabled(false);
    StartRoutine(Play());
}

/// An effect that ends early must not leave the blur behind.
void RadialBlurFxControl::OnDisabled() {
    if (_radialBlur) _radialBlur->SetEnabled(false);
}

engine::Routine RadialBlurFxControl::Play() {
    co_await engine::Seconds(timeStart);
    // The blur can be destroyed during any wait, so it is tested again after each one.
    if (!_radialBlur) co_return;
    _radialBlur->SetEnabled(true);
    // With a duration of 2 seconds and frames of 0.5, the curves are read at 0, 0.25, 0.5 and
    // 0.75; their value at 1 is not used.
    for (float part = 0; part < 1 && _radialBlur;) {
        _radialBlur->blurWidth = width * blurWidthCurve.At(part);
        _radialBlur->blurStrength = strength * blurStrengthCurve.At(part);
        // Worked out each frame because the effect and the camera may move. Pixel (480, 270) on a
        // screen of 1920 by 1080 becomes (0.25, 0.25). Without a main camera the last centre
        // stays.
        if (auto* camera = CoreEntry::gCameraMgr()->MainCamera())
            _radialBlur->center = engine::Vec2(camera->WorldToScreen(GetNode().Position())) /
                                  engine::Vec2(camera->PixelWidth(), camera->PixelHeight());
        co_await engine::NextFrame();
        // A duration of zero or less ends the loop after a single frame.
        part += duration > 0 ? engine::World::Current().time.delta / duration : 1;
    }
    if (_radialBlur) _radialBlur->SetEnabled(false);
}

void RadialBlurFx::Describe(engine::TypeBuilder<RadialBlurFx>& type) {
    type.Field<&RadialBlurFx::shader>()
        .Field<&RadialBlurFx::iteration>()
        .Field<&RadialBlurFx::blurStrength>()
        .Field<&RadialBlurFx::blurWidth>()
        .Field<&RadialBlurFx::center>();
}

void RadialBlurFxControl::Describe(engine::TypeBuilder<RadialBlurFxControl>& type) {
    type.Field<&RadialBlurFxControl::blurStrengthCurve>()
        .Field<&RadialBlurFxControl::blurWidthCurve>()
        .Field<&RadialBlurFxControl::strength>()
        .Field<&RadialBlurFxControl::width>()
        .Field<&RadialBlurFxControl::timeStart>()
        .Field<&RadialBlurFxControl::duration>();
}

}  // namespace Orvex
