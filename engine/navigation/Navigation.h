#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/core/SceneObject.h"
#include "engine/resource/Asset.h"

/// Walking without a path finder of one's own: over the baked mesh of the scene, round what stands on it. In a scene
/// without a mesh ways are straight, up to what lies on the layer "wall" or an obstacle.
namespace engine {

class Surface;
struct Way;

class NavMesh {
public:
    /// The ground nearest to the point, straight above or below it and no farther than that.
    static std::optional<Vec3> Nearest(Vec3 point, float distance);
    /// Where a straight walk is stopped; none when the way is free.
    static std::optional<Vec3> Raycast(Vec3 from, Vec3 to);
};

/// Walks its object to a destination. Disabled, as in the air, it forgets where it was going.
class NavMeshAgent : public Component {
public:
    float speed = 3.5f;      // units a second
    float acceleration = 8;  // that much faster each second
    float turnSpeed = 600;   // degrees a second

    /// False, with the old destination kept, while it is disabled or when there is no ground at the new one.
    bool SetDestination(Vec3 destination);
    void Stop();

    /// Its last way leads to the destination itself, and not only up to what bars it.
    bool IsPathComplete() const { return m_complete; }
    /// Along the way; 0 at its end and without one.
    float RemainingDistance() const;
    /// From the object's place to the way's end; none without a way and at its end.
    std::vector<Vec3> Corners() const;
    /// The corners of a way that it doesn't walk. Fewer than two when there is none.
    std::vector<Vec3> FindPath(Vec3 destination) const;

    void FrameStep() override;
    void OnDisabled() override { Stop(); }
    static void Describe(TypeBuilder<NavMeshAgent>& type);

private:
    Way FindWay(Vec3 destination) const;
    /// What bars the way may have come or gone, or something has pushed the agent aside.
    void CheckWay();

    std::vector<Vec3> m_ahead;  // corners of the way, the next one last
    Vec3 m_destination{0};
    int m_seenChanges = 0;   // of the mesh
    bool m_isStale = false;  // the way is to be found anew
    Vec3 m_place{0};         // where the last step led
    bool m_complete = false;
    float m_pace = 0;
};

/// A thing that ways lead round while it stands still.
class NavMeshObstacle : public Component {
public:
    float radius = 0.5f;
    Vec3 size{0};  // of a box in place of a round thing; it turns and grows with the object

    void OnEnabled() override;
    void OnDisabled() override;
    void FrameStep() override;
    static void Describe(TypeBuilder<NavMeshObstacle>& type);

private:
    void Bar(const std::shared_ptr<Surface>& surface);
    void Free();

    Mat4 m_pose{1};                   // in which it was last seen
    double m_since = 0;               // that it has it
    std::weak_ptr<Surface> m_barred;  // where it is an obstacle, under that number
    uint32_t m_number = 0;
};

/// A baked mesh as a file gives it.
class NavMeshAsset : public Asset {
public:
    NavMeshAsset(std::string name, std::shared_ptr<Surface> surface)
        : Asset(std::move(name)), surface(std::move(surface)) {}
    const std::shared_ptr<Surface> surface;
};

/// Gives the scene its mesh.
class NavMeshSurface : public Component {
public:
    AssetPtr<NavMeshAsset> mesh;

    void OnEnabled() override;
    void OnDisabled() override;
    static void Describe(TypeBuilder<NavMeshSurface>& type);
};

/// Makes agents and obstacles known to scene files and scripts.
void RegisterNavigationTypes();

}  // namespace engine
