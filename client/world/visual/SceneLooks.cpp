/*
 * Copies colour, direction and intensity of two lights into global shader values each frame, so
 * that changes to the lights show at once.
 */
#include "client/world/visual/SceneLooks.h"

#include "engine/core/Describe.h"
#include "engine/render/Renderer.h"

namespace Orvex {

namespace {

struct LightNames {
    engine::PropertyId color, direction, intensity;
};

void Tell(const engine::Light* light, const LightNames& names) {
    // A light that isn't set leaves its globals as they were.
    if (!light) return;
    auto& globals = engine::ShaderGlobals::Current();
    globals.SetColor(names.color, light->color);
    // Negated to point against the light's forward: (0, -1, 0) is told as (0, 1, 0), with w 0 for
    // a direction.
    globals.SetVector(names.direction, engine::Vec4(-light->GetNode().Forward(), 0));
    globals.SetFloat(names.intensity, light->intensity);
}

}  // namespace

void CustomLight::FrameStep() {
    static const LightNames mainNames{"_MLightColor", "_MLightDir", "_MLightIntensity"};
    static const LightNames characterNames{"_SLightColor", "_SLightDir", "_SLightIntensity"};
    Tell(mainLight.Get(), mainNames);
    Tell(characterLight.Get(), characterNames);
}

void CustomLight::Describe(engine::TypeBuilder<CustomLight>& type) {
    type.Field<&CustomLight::mainLight>().Field<&CustomLight::characterLight>();
}

}  // namespace Orvex
