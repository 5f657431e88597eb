#pragma once

#include <ostream>

#include "engine/render/Picture.h"
#include "engine/render/Renderer.h"
#include "tests/support/engine/TestWorld.h"

namespace engine {
inline void PrintTo(const Color& color, std::ostream* out) { *out << std::hex << color.Packed(); }
}  // namespace engine

/// A world with a small picture that needs no display.
class TestPicture : public TestWorld {
public:
    explicit TestPicture(int width = 64, int height = 64) : picture(world.Module<engine::Picture>()) {
        engine::RegisterRenderTypes();
        picture.Open({.width = width, .height = height, .hidden = true});
    }

    /// At the origin, looking forward; it shows 10 units from the lower to the upper edge.
    engine::Camera& AddCamera(engine::Color background = {0, 0, 0, 1}) {
        auto& camera = engine::SceneObject::Create("Camera").Add<engine::Camera>();
        camera.orthographic = true;
        camera.background = background;
        return camera;
    }
    /// Unlit, without edges that face the camera askew.
    engine::MeshRenderer& AddSquare(engine::Vec3 position, float size, engine::Color color) {
        auto& square = engine::SceneObject::Create("Square").Add<engine::MeshRenderer>();
        square.GetNode().SetPosition(position);
        square.GetNode().SetLocalScale(engine::Vec3(size));
        square.mesh = engine::Mesh::Quad();
        square.SetMaterial(engine::Material::Make(engine::Shader::Plain()));
        square.GetMaterial()->SetColor(color);
        return square;
    }
    uint32_t At(int x, int y) const { return picture.PixelAt(x, y).Packed(); }

    engine::Picture& picture;
};
