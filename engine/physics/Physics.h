#pragma once

#include <limits>
#include <memory>
#include <optional>
#include <vector>

#include "engine/core/World.h"
#include "engine/math/Ray.h"

namespace engine {

class Collider;

struct RayHit {
    Vec3 point{0};
    Vec3 normal{0};
    float distance = 0;  // from the ray's origin
    Collider* collider = nullptr;
    SceneObject* object = nullptr;  // the collider's
};

inline constexpr float unlimited = std::numeric_limits<float>::infinity();
inline constexpr uint32_t allLayers = ~0u;

/// Colliders, bodies and the queries over them. Queries see every object where it stands now, also when code moved it
/// since the last step. Rays meet triggers too: layers keep them apart. A ray that starts inside a collider doesn't
/// meet it.
class Physics final : public WorldModule {
public:
    explicit Physics(World& world);
    ~Physics() override;

    /// The nearest hit on the layers of the mask (`LayerMask("ground")`).
    static std::optional<RayHit> Raycast(Vec3 origin, Vec3 direction, float length = unlimited,
                                         uint32_t layers = allLayers);
    static std::optional<RayHit> Raycast(const Ray& ray, float length = unlimited, uint32_t layers = allLayers) {
        return Raycast(ray.origin, ray.direction, length, layers);
    }
    /// The nearest hit of each collider, nearest first.
    static std::vector<RayHit> RaycastAll(Vec3 origin, Vec3 direction, float length = unlimited,
                                          uint32_t layers = allLayers);
    /// A ray straight down from `above` units over the point.
    static std::optional<RayHit> RaycastDown(Vec3 point, float above, float length = unlimited,
                                             uint32_t layers = allLayers);

    /// One step by hand, beside those of the frame: bodies move, triggers report.
    static void Step(float seconds);

    struct Space;  // of the sources in this folder
    static Space& GetSpace();

private:
    std::unique_ptr<Space> m_space;
};

/// Makes colliders and bodies known to scene files and scripts.
void RegisterPhysicsTypes();

}  // namespace engine
