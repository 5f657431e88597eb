/*
 * Draws a trail of fading copies behind a skinned body. The images form a ring: in a frame step
 * one of them bakes the body's present pose into its mesh while the others grow more transparent.
 * Their objects hang below one child node, which is built anew when frameCount changes. A new life
 * of the object restarts the ring with its images hidden.
 */
#include "client/world/effects/EffectRemains.h"

#include <algorithm>

#include "engine/core/Describe.h"

namespace Orvex {

using engine::SceneObject;

void EffectRemains::OnStart() {
    if (!transparentShader) transparentShader = engine::Material::FindShader("Transparent/Diffuse");
    m_body = Owner().GetFirstInTree<engine::SkinnedRenderer>();
}

void EffectRemains::OnEnabled() {
    // Hidden and shown again it goes on as it was.
    if (m_life) return;
    m_life = Owner();
    int tick = 0;
    for (Image& image : m_images) {
        // Staggers the images as -1, -2, -3, so that they take their first poses in successive
        // frames and not all at once.
        image.tick = --tick;
        if (image.go) image.go->SetActive(false);
    }
}

void EffectRemains::FrameStep() {
    if (!m_body) return;
    constexpr int most = 100;
    // Written back to the field, so Rebuild sees the limited count too. At 0 there are no images,
    // and the remainder below is never taken with 0.
    frameCount = std::clamp(frameCount, 0, most);
    const auto count = static_cast<size_t>(frameCount);
    if (m_images.size() != count) Rebuild();
    const int images = static_cast<int>(count);
    for (Image& image : m_images) {
        // The tick advances even where the object is gone, which keeps the others' spacing. A
        // negative tick means that no pose has been taken yet.
        if (++image.tick < 0 || !image.go) continue;
        image.tick %= images;
        if (image.tick == 0) {
            m_body->Bake(*image.mesh);
            image.go->SetActive(true);
        }
        // With 3 images the ticks 0, 1 and 2 give 0.75, 0.5 and 0.25. The 1 added below the line
        // keeps even the newest from being opaque.
        const float alpha = static_cast<float>(images - image.tick) / static_cast<float>(images + 1);
        for (const auto& material : image.meshRenderer->OwnMaterials()) {
            if (!material) continue;
            engine::Color color = material->GetColor();
            color.a = alpha;
            material->SetColor(color);
        }
    }
}

void EffectRemains::Rebuild() {
    constexpr const char* name = "__imagenodes";
    // The images' objects are children of this node and go with it.
    if (engine::Node* old = GetNode().FindChild(name)) engine::DestroyNow(old->Owner());
    m_images.clear();
    if (frameCount < 1) return;
    SceneObject& images = SceneObject::Create(name, &GetNode());
    images.layer = m_body->Owner().layer;
    // Where the body's mesh is, which is baked in its own space.
    const engine::Node& body = m_body->GetNode();
    images.GetNode().SetPosition(body.Position());
    images.GetNode().SetRotation(body.Rotation());
    // Divides out the scale that the new node inherits from this one: a body at 2 below an effect
    // at 4 needs a local 0.5.
    images.GetNode().SetLocalScale(body.WorldScale() / GetNode().WorldScale());
    for (int i = 0; i < frameCount; ++i) Add(images.GetNode());
}

void EffectRemains::Add(engine::Node& images) {
    const auto index = static_cast<int>(m_images.size());
    SceneObject& object = SceneObject::Create(std::to_string(index), &images);
    object.layer = images.Owner().layer;
    // Hidden until the first bake, as its mesh is still empty.
    object.SetActive(false);
    Image image{.go = object, .mesh = std::make_shared<engine::Mesh>(object.Name()), .tick = -(index + 1)};
    image.meshRenderer = object.Add<engine::MeshRenderer>();
    image.meshRenderer->mesh = image.mesh;
    image.meshRenderer->SetMaterials(m_body->Materials());
    // The shader has to be one that heeds alpha, because FrameStep fades the image through the
    // colour of these same materials.
    for (const auto& material : image.meshRenderer->OwnMaterials())
        if (material) material->SetShader(transparentShader);
    m_images.push_back(std::move(image));
}

void EffectRemains::Describe(engine::TypeBuilder<EffectRemains>& type) {
    type.Field<&EffectRemains::frameCount>().Property<&EffectRemains::transparentShader>();
}

}  // namespace Orvex
