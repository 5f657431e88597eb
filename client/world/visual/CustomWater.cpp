/*
 * Draws a mirrored picture of the scene for each camera that draws the water. While the component
 * is enabled, a hook on the renderer runs OnDraw, which sets up the material and then either
 * renders the reflection or releases all that reflections need. One hidden camera is kept for each
 * drawing camera, but they share a single texture, so it is filled anew at each draw. A flag
 * common to all waters stops a reflection from starting another.
 */
#include "client/world/visual/CustomWater.h"

#include <algorithm>

#include "engine/core/Describe.h"
#include "engine/render/Picture.h"

namespace Orvex {

using engine::Camera;
using engine::Mat4;
using engine::Vec3;
using engine::Vec4;

namespace {

using DrawHook = engine::Renderer::DrawHook;

constexpr uint32_t waterLayer = 1u << 4;

/// Mirrors the world at the plane.
Mat4 Mirror(Vec4 plane) {
    // Subtracts twice the distance to the plane along its normal, which must have length 1. For
    // the plane (0, 1, 0, -3), a point at height 5 goes to -5 + 6 = 1. The last row stays as it
    // is, so w is kept.
    Mat4 mirror(1);
    for (int column = 0; column < 4; ++column)
        for (int row = 0; row < 3; ++row) mirror[column][row] -= 2 * plane[column] * plane[row];
    return mirror;
}

}  // namespace

void CustomWater::OnEnabled() {
    m_renderer = Owner().GetFirstInTree<engine::Renderer>();
    if (m_renderer) m_renderer->AddDrawHook(DrawHook::Of<&CustomWater::OnDraw>(this));
}

void CustomWater::OnDisabled() {
    if (m_renderer) m_renderer->RemoveDrawHook(DrawHook::Of<&CustomWater::OnDraw>(this));
    Release();
}

void CustomWater::Release() {
    // The cameras sit on objects of their own that OnDisabled would otherwise leave in the scene.
    for (auto& [id, camera] : m_ReflectionCameras)
        if (camera) engine::Destroy(camera->Owner());
    m_ReflectionCameras.clear();
    m_ReflectionTexture = nullptr;
}

void CustomWater::OnDraw(Camera& camera) {
    auto material = m_renderer->OwnMaterial();
    if (s_InsideWater || !material) return;
    s_InsideWater = true;
    // A shared_ptr runs its deleter even for a null pointer, so the flag is cleared on every way
    // out of this method.
    std::shared_ptr<void> leave(nullptr, [](void*) { s_InsideWater = false; });
    Prepare(*material);
    bool reflects = waterMode == WaterMode::Reflective && engine::Picture::Current().SupportsTargets();
    if (reflects)
        Reflect(camera, *material);
    else
        Release();
    material->SetKeyword("ENABLE_REFLECTIVE", reflects);
}

void CustomWater::Prepare(engine::Material& material) const {
    material.SetKeyword("ENABLE_SOFTEDGE", SoftEdge);
    material.SetKeyword("ENABLE_SPECULAR", Specular);
    if (SoftEdge) material.SetFloat("_EdgeFactor", SoftFactor);
    // Both cases are written out each time, so that switching SoftEdge off at run time brings the
    // opaque state back.
    material.SetTag("RenderType", SoftEdge ? "Transparent" : "Opaque");
    material.SetQueue(SoftEdge ? 3000 : 2000);
    // One minus the source's alpha over the source's, or nothing over all of it.
    material.SetInt("_SrcBlend", SoftEdge ? 5 : 1);
    material.SetInt("_DstBlend", SoftEdge ? 10 : 0);
    material.SetInt("_ZWrite", SoftEdge ? 0 : 1);
}

Camera& CustomWater::ReflectionCameraOf(Camera& camera) {
    auto& own = m_ReflectionCameras[camera.InstanceId()];
    // True for a camera that is new to the map, and also when the reflection camera has been
    // destroyed meanwhile.
    if (!own) {
        auto& object = engine::SceneObject::Create("Water Refl Camera id" + std::to_string(InstanceId()) + " for " +
                                                   std::to_string(camera.InstanceId()));
        own = object.Add<Camera>();
        // It must draw only when Reflect calls Render.
        own->SetEnabled(false);
    }
    return *own;
}

void CustomWater::Reflect(Camera& camera, engine::Material& material) {
    int size = std::max(textureSize, 1);
    if (!m_ReflectionTexture || m_ReflectionTexture->Width() != size)
        m_ReflectionTexture =
            engine::Texture::MakeTarget("__WaterReflection" + std::to_string(InstanceId()), size, size);

    Vec3 up = engine::upAxis, place = GetNode().Position();
    Camera& mirrored = ReflectionCameraOf(camera);
    // The copy comes first, so that it can't overwrite the target, mask and winding set after it.
    mirrored.CopySettings(camera);
    mirrored.target = m_ReflectionTexture;
    mirrored.cullingMask = reflectLayers & ~waterLayer;
    // Mirroring turns the winding of triangles round. Negating the camera's own value also suits
    // one that is already mirrored.
    mirrored.invertWinding = !camera.invertWinding;
    // World points are mirrored first and then seen by the camera. Water at height 2 with an
    // offset of 0.07 mirrors at 2.07.
    Mat4 view = camera.View() * Mirror({up, -glm::dot(up, place) - clipPlaneOffset});
    mirrored.SetView(view);
    // Must be set before ObliqueProjection is called on this camera.
    mirrored.SetProjection(camera.Projection());
    // Nothing below the water is drawn.
    Vec4 surface(up, -glm::dot(up, place + up * clipPlaneOffset));
    // The inverse transpose of the view carries a plane, not a point, from the world into view
    // space.
    mirrored.SetProjection(mirrored.ObliqueProjection(glm::transpose(glm::inverse(view)) * surface));
    mirrored.Render();
    material.SetTexture("_ReflectionTex", m_ReflectionTexture);
}

void CustomWater::Describe(engine::TypeBuilder<CustomWater>& type) {
    type.Field<&CustomWater::waterMode>()
        .Field<&CustomWater::textureSize>()
        .Field<&CustomWater::clipPlaneOffset>()
        .Field<&CustomWater::reflectLayers>()
        .Field<&CustomWater::SoftEdge>()
        .Field<&CustomWater::SoftFactor>()
        .Field<&CustomWater::Specular>();
}

}  // namespace Orvex
