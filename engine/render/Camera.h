#pragma once

#include <array>
#include <optional>
#include <vector>

#include "engine/core/Component.h"
#include "engine/core/Delegate.h"
#include "engine/math/Ray.h"
#include "engine/render/Texture.h"

namespace engine {

/// Draws what it sees along its node's forward axis, onto the screen or into a texture. Screen points are pixels from
/// the lower left corner; their z is the distance along the view direction.
class Camera : public Component {
public:
    /// What is wiped out before it draws.
    enum class Clear { Color, Depth, Nothing };

    /// The first enabled one that is tagged "MainCamera"; null without one.
    static Camera* Main();

    uint32_t cullingMask = ~0u;  // one bit for each layer
    Clear clear = Clear::Color;
    Color background{0.19f, 0.3f, 0.47f, 1};
    float nearPlane = 0.3f, farPlane = 1000;
    float fieldOfView = 60;  // from bottom to top, degrees
    bool orthographic = false;
    float orthographicSize = 5;  // half of the height
    /// Cameras draw in this order, those with a target before all others.
    float depth = 0;
    AssetPtr<Texture> target;  // none: the screen
    /// Above 0: gets a target of its own of that size when it is created.
    Vec2 targetSize{0};
    /// Turns the front of all triangles round, for mirrored pictures.
    bool invertWinding = false;

    int PixelWidth() const;
    int PixelHeight() const;
    float Aspect() const { return static_cast<float>(PixelWidth()) / static_cast<float>(PixelHeight()); }
    /// All settings but the target.
    void CopySettings(const Camera& other);

    /// From the world into the camera's space, where the view runs along -z.
    Mat4 View() const;
    Mat4 Projection() const;
    /// None goes back to what node and settings give.
    void SetView(std::optional<Mat4> view) { m_view = view; }
    void SetProjection(std::optional<Mat4> projection) { m_projection = projection; }
    /// The projection with that plane (in camera space) in place of the near one.
    Mat4 ObliqueProjection(Vec4 plane) const;

    Vec3 WorldToScreen(Vec3 point) const;
    Vec3 ScreenToWorld(Vec3 point) const;
    Ray ScreenToRay(Vec2 point) const;

    /// Draws now, whether enabled or not.
    void Render();

    /// Called with the finished image and where its successor goes, in the order of adding.
    using ImageStep = Delegate<void(const AssetPtr<Texture>& image, const AssetPtr<Texture>& result)>;
    void AddImageStep(ImageStep step) { m_imageSteps.push_back(std::move(step)); }
    void RemoveImageStep(const ImageStep& step) { std::erase(m_imageSteps, step); }

    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    static void Describe(TypeBuilder<Camera>& type);

private:
    friend class Picture;

    /// Computed again only after something that they depend on has changed.
    struct Matrices {
        uint32_t place = 0;
        std::array<float, 7> settings{};
        std::optional<Mat4> ownView, ownProjection;
        Mat4 view{1}, viewProjection{1};
    };
    const Matrices& Now() const;

    std::optional<Mat4> m_view, m_projection;
    std::vector<ImageStep> m_imageSteps;
    mutable std::optional<Matrices> m_matrices;
};

}  // namespace engine
