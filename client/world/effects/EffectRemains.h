#pragma once

#include <vector>

#include "engine/core/SceneObject.h"
#include "engine/pool/LifeRef.h"
#include "engine/render/Renderer.h"

namespace Orvex {

/// After-images of the first body below its object: one is taken each frame, in place of the oldest, and they fade.
/// Each life of a pooled effect begins without any.
class EffectRemains final : public engine::Component {
public:
    int frameCount = 3;  // how many there are
    engine::AssetPtr<engine::Shader> transparentShader;

    void OnStart() override;
    void OnEnabled() override;
    void FrameStep() override;
    static void Describe(engine::TypeBuilder<EffectRemains>& type);

private:
    struct Image {
        engine::Ref<engine::SceneObject> go;
        engine::AssetPtr<engine::Mesh> mesh;
        engine::Ref<engine::MeshRenderer> meshRenderer;
        int tick = 0;  // frames since it was taken; below 0 until it is
    };
    void Rebuild();
    void Add(engine::Node& images);

    engine::LifeRef<engine::SceneObject> m_life;  // that it has begun
    engine::Ref<engine::SkinnedRenderer> m_body;
    std::vector<Image> m_images;
};

}  // namespace Orvex
