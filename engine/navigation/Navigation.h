#pragma once

#include <optional>
#include <vector>

#include "engine/core/SceneObject.h"

/// Walking without a path finder of one's own: straight ways over the colliders of the layer "ground", up to what lies
/// on the layer "wall" or an obstacle.
namespace engine {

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
    std::optional<Vec3> m_end;  // of the way
    bool m_complete = false;
    float m_pace = 0;
};

/// A round thing that straight ways don't lead through.
class NavMeshObstacle : public Component {
public:
    float radius = 0.5f;

    void OnEnabled() override;
    void OnDisabled() override;
    static void Describe(TypeBuilder<NavMeshObstacle>& type);
};

/// Makes agents and obstacles known to scene files and scripts.
void RegisterNavigationTypes();

}  // namespace engine
