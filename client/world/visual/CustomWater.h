#pragma once

#include <map>

#include "engine/render/Camera.h"
#include "engine/render/Renderer.h"

namespace Orvex {

/// A level surface of water that mirrors what is above it, for each camera that draws it. Its material's shader reads
/// "_ReflectionTex" and the keywords that are set here.
class CustomWater final : public engine::Component {
public:
    enum class WaterMode { Simple, Reflective };

    WaterMode waterMode = WaterMode::Reflective;
    int textureSize = 256;          // of the square reflection
    float clipPlaneOffset = 0.07f;  // how far above the water mirrored things begin
    uint32_t reflectLayers = ~0u;   // one bit a layer; layer 4, the water, is never among them
    bool SoftEdge = false;
    float SoftFactor = 0.5f;
    bool Specular = false;

    void OnEnabled() override;
    void OnDisabled() override;
    static void Describe(engine::TypeBuilder<CustomWater>& type);

private:
    void OnDraw(engine::Camera& camera);
    void Prepare(engine::Material& material) const;
    void Reflect(engine::Camera& camera, engine::Material& material);
    engine::Camera& ReflectionCameraOf(engine::Camera& camera);
    void Release();

    engine::Ref<engine::Renderer> m_renderer;
    std::map<int32_t, engine::Ref<engine::Camera>> m_ReflectionCameras;  // by the drawing one's instance id
    engine::AssetPtr<engine::Texture> m_ReflectionTexture;
    inline static bool s_InsideWater = false;  // a reflection is being drawn
};

}  // namespace Orvex
