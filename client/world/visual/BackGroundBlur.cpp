/*
 * Puts a blurred picture of the screen behind a panel. Enabling hides the node and starts a
 * routine that renders the cameras into a temporary target at the end of the frame, blurs the
 * result in several passes and shows it in the RawImage. Where the blur isn't supported, a plain
 * dark tint stands in. Disabling lets go of the picture.
 */
#include "client/assets/bundle/ResLoader.h"
#include "client/core/CoreEntry.h"
#include "client/core/tools/CommonTools.h"
#include "client/world/visual/Blurs.h"
#include "engine/core/Describe.h"
#include "engine/render/Picture.h"
#include "engine/ui/Image.h"

namespace Orvex {

using engine::Picture;

void BackGroundBlur::OnCreated() {
    m_BlurMaterial = CoreEntry::gResLoader()->Load<engine::Material>("Shaders/UI/Gaussian Blur");
}

void BackGroundBlur::OnEnabled() {
    // Hidden until the background is ready, so that the panel doesn't show up in its own capture.
    CommonTools::SetRenderActive(GetNode(), false);
    if (Picture::Current().SupportsImageSteps() && engine::Shader::Find("Unlit/Transparent Colored Gaussian Blur"))
        return void(StartRoutine(Capture()));
    auto* image = Owner().Get<engine::RawImage>();
    if (!image) return;
    image->texture = nullptr;
    // Black at 70 percent, so what lies behind still shows faintly.
    image->color = {0, 0, 0, 0.7f};
    CommonTools::SetRenderActive(GetNode(), true);
}

engine::Routine BackGroundBlur::Capture() {
    co_await engine::EndOfFrame();
    Picture& picture = Picture::Current();
    int width = picture.Width(), height = picture.Height();
    auto screen = picture.TemporaryTarget(width, height, true);
    auto cameras = picture.Cameras();
    // Cameras with a target of their own don't draw to the screen, and the reset to null below
    // would lose that target.
    std::erase_if(cameras, [](engine::Camera* camera) { return camera->target != nullptr; });
    // Lower depths first, so that later cameras draw over them; the stable sort keeps the order
    // among equals.
    std::stable_sort(cameras.begin(), cameras.end(), [](auto* a, auto* b) { return a->depth < b->depth; });
    for (engine::Camera* camera : cameras) {
        camera->target = screen;
        engine::World::Guarded("A panel's background", [&] { camera->Render(); });
        // Put back after every render: a camera left with this target would go on drawing there
        // and not to the screen.
        camera->target = nullptr;
    }
    auto* image = Owner().Get<engine::RawImage>();
    if (cameras.empty() || !image || !m_BlurMaterial) co_return;
    rtTempA = picture.TemporaryTarget(width, height);
    picture.Blit(screen, rtTempA);
    for (int i = 0; i < blurIterations; ++i) {
        // The blur widens with each round: 0, 0.9, 1.8.
        m_BlurMaterial->SetFloat("_blurSize", static_cast<float>(i) * 0.9f);
        for (int pass : {0, 1}) {
            // Each pass writes to a fresh target, because a texture can't reliably be read while
            // it is drawn into. The result becomes the source of the next pass.
            auto next = picture.TemporaryTarget(width, height);
            picture.Blit(rtTempA, next, m_BlurMaterial.get(), pass);
            rtTempA = next;
        }
    }
    image->texture = rtTempA;
    image->color = m_GrayColor;
    CommonTools::SetRenderActive(GetNode(), true);
}

void BackGroundBlur::OnDisabled() {
    // The texture goes to others now.
    auto* image = Owner().Get<engine::RawImage>();
    // Without a capture there is nothing to take back, as the plain tint uses no texture.
    if (image && rtTempA) image->texture = nullptr;
    rtTempA = nullptr;
}

void BackGroundBlur::Describe(engine::TypeBuilder<BackGroundBlur>& type) {
    type.Field<&BackGroundBlur::blurIterations>().Field<&BackGroundBlur::m_GrayColor>();
}

}  // namespace Orvex
