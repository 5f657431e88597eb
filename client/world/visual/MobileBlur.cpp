/*
 * Renders a camera's view a second time into a small texture, blurs it and publishes it to all
 * shaders. Nothing happens by itself each frame: a caller opens the blur with BlurImp and then
 * asks for one image with OnDo. The helper camera and the material are made on first use and kept
 * until the component is disabled.
 */
#include "client/core/CoreEntry.h"
#include "client/world/camera/CameraMgr.h"
#include "client/world/visual/Blurs.h"
#include "engine/core/Describe.h"
#include "engine/core/Layers.h"
#include "engine/render/Picture.h"

namespace Orvex {

using engine::Camera;
using engine::Picture;

void MobileBlur::OnStart() {
    if (!blurShader) blurShader = engine::Shader::Find("Hidden/MobileBlur");
    if (!Picture::Current().SupportsImageSteps() || !blurShader) SetEnabled(false);
}

void MobileBlur::OnDo() {
    auto* own = Owner().Get<Camera>();
    if (!isOpenBlur || !blurShader || !own) return;
    Picture& picture = Picture::Current();
    // A width of 1920 shifted by 4 gives 120. The lower limit of 1 keeps a small screen or a large
    // shift from giving an empty target.
    int width = std::max(own->PixelWidth() >> downsample, 1), height = std::max(own->PixelHeight() >> downsample, 1);
    cameraRenderTexture = picture.TemporaryTarget(width, height, true);
    if (!shaderCamera) {
        shaderCamera = engine::SceneObject::Create("ShaderCamera");
        shaderCamera->Add<Camera>().SetEnabled(false);
    }
    auto& camera = *shaderCamera->Get<Camera>();
    // Without a main camera the first page falls back to this camera and its interface layer.
    Camera* scene = IsFirstPage ? CoreEntry::gCameraMgr()->MainCamera() : nullptr;
    Camera& source = scene ? *scene : *own;
    camera.CopySettings(source);
    if (!scene) camera.cullingMask = engine::LayerMask("UI");
    camera.GetNode().SetPosition(source.GetNode().Position());
    camera.GetNode().SetRotation(source.GetNode().Rotation());
    camera.target = cameraRenderTexture;
    camera.Render();
    camera.target = nullptr;

    if (!m_blurMaterial) m_blurMaterial = engine::Material::Make(blurShader);
    // The blur size is scaled down with the image: 8 at a downsample of 4 is 8 / 16 = 0.5, and
    // three iterations then use 0.5, 1.5 and 2.5.
    float spread = blurSize / static_cast<float>(1 << downsample);
    int firstPass = blurType == BlurType::Standard ? 1 : 3;
    for (int i = 0; i < blurIterations; ++i) {
        float size = spread + static_cast<float>(i);
        m_blurMaterial->SetVector("_Parameter", {size, -size, 0, 0});
        for (int pass : {firstPass, firstPass + 1}) {
            // Each pass needs a target other than the texture it reads. With no iterations, the
            // small image is published without blur.
            auto next = picture.TemporaryTarget(width, height);
            picture.Blit(cameraRenderTexture, next, m_blurMaterial.get(), pass);
            cameraRenderTexture = next;
        }
    }
    engine::ShaderGlobals::Current().SetTexture("_blurTexture", cameraRenderTexture);
}

void MobileBlur::OnDisabled() {
    m_blurMaterial = nullptr;
    // The helper is an object of its own, so it has to be destroyed here.
    if (shaderCamera) engine::Destroy(*shaderCamera);
    shaderCamera = nullptr;
    cameraRenderTexture = nullptr;
}

void MobileBlur::Describe(engine::TypeBuilder<MobileBlur>& type) {
    type.Field<&MobileBlur::downsample>()
        .Field<&MobileBlur::blurSize>()
        .Field<&MobileBlur::blurIterations>()
        .Field<&MobileBlur::blurType>()
        .Field<&MobileBlur::blurShader>()
        .Field<&MobileBlur::IsFirstPage>()
        .Method<&MobileBlur::BlurImp>()
        .Method<&MobileBlur::OnDo>();
}

}  // namespace Orvex
