#pragma once

#include "engine/math/Curve.h"
#include "engine/render/Camera.h"
#include "engine/render/Material.h"

namespace Orvex {

/// On a panel's full-screen RawImage: shows behind the panel what the cameras showed when it opened, blurred and grey.
class BackGroundBlur final : public engine::Component {
public:
    int blurIterations = 6;
    engine::Color m_GrayColor{0.7f, 0.7f, 0.7f, 1};

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    static void Describe(engine::TypeBuilder<BackGroundBlur>& type);

private:
    engine::Routine Capture();

    engine::AssetPtr<engine::Material> m_BlurMaterial;
    engine::AssetPtr<engine::Texture> rtTempA;
};

/// On a camera: gives interface shaders a small, blurred image of it as "_blurTexture", each time that it is asked to.
class MobileBlur final : public engine::Component {
public:
    enum class BlurType { Standard, Sgx };

    int downsample = 4;  // halves the size that often
    float blurSize = 0;
    int blurIterations = 3;
    BlurType blurType = BlurType::Standard;
    engine::AssetPtr<engine::Shader> blurShader;  // none: "Hidden/MobileBlur"
    /// Of the main camera in place of this one's interface.
    bool IsFirstPage = false;

    void BlurImp(bool open) { isOpenBlur = open; }
    void OnDo();

    void OnStart() override;
    void OnDisabled() override;
    static void Describe(engine::TypeBuilder<MobileBlur>& type);

private:
    bool isOpenBlur = false;
    engine::AssetPtr<engine::Material> m_blurMaterial;
    engine::AssetPtr<engine::Texture> cameraRenderTexture;
    engine::Ref<engine::SceneObject> shaderCamera;
};

/// Blurs its camera's image away from a point, as if the eye rushed there.
class RadialBlurFx final : public engine::Component {
public:
    engine::AssetPtr<engine::Shader> shader;  // none: "Hidden/RadialBlur"
    int iteration = 1;
    float blurStrength = 2.2f, blurWidth = 1;
    engine::Vec2 center{0.5f};  // parts of the screen

    void OnStart() override;
    void OnEnabled() override;
    void OnDisabled() override;
    static void Describe(engine::TypeBuilder<RadialBlurFx>& type);

private:
    void OnImage(const engine::AssetPtr<engine::Texture>& image, const engine::AssetPtr<engine::Texture>& result);

    engine::AssetPtr<engine::Material> m_Material;
};

/// An effect that lets the main camera's radial blur go out from itself for a while.
class RadialBlurFxControl final : public engine::Component {
public:
    engine::Curve blurStrengthCurve, blurWidthCurve;  // over 0 to 1
    float strength = 500, width = 0.5f;
    float timeStart = 0, duration = 1;  // seconds

    void OnEnabled() override;
    void OnDisabled() override;
    static void Describe(engine::TypeBuilder<RadialBlurFxControl>& type);

private:
    engine::Routine Play();

    engine::Ref<RadialBlurFx> _radialBlur;
};

}  // namespace Orvex
